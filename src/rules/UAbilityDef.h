// Abilities: the special capacities of elements, as defined, as a model lists them and as an element holds them.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UAbilityTypes.h"
#include "rules/UDefList.h"

#include <array>

/// `Kind` is an AbilityKind and decides what the parameters mean.
class TAbiDef : public TUIDObject {
public:
    static constexpr int ParamCount = 32, EffectivityParam = 30, AreaParam = 31;
    /// In the first list parameter or as the area: no restriction.
    static constexpr int Any = -999;

    std::array<int, ParamCount> Params{};
    std::array<std::string, 8> StrParams;
    std::array<TIntList, 8> ListParams;
    std::string ImageID;
    int Appliance = ::Appliance::Self;
    int Family = 0, Level = 1, ProgRate = 0, MaxUse = 0;
    TColor Color{};

    /// False for a file without a kind.
    bool Read(const TDefFile& file);
    static int ApplianceFromText(std::string_view text);

    int GetParam(int index) const { return Params[std::clamp(index, 0, ParamCount - 1)]; }
    int GetParam0() const { return Params[0]; }
    /// One of Effectivity.
    int GetEffectivity() const { return Params[EffectivityParam]; }
    /// It is one for battles, sieges, surprise or retreat.
    bool BearsOnBattle() const;
    /// The appliance as players are told it, which for command abilities names the headquarters they need.
    int ModelKind() const;

    /// The first list parameter, mostly terrains, is empty, holds the value or holds Any.
    bool AllowsValue(int value) const;
    /// That list parameter is empty or holds the value.
    bool InList1(int value) const { return InList(1, value); }
    bool InList2(int value) const { return InList(2, value); }
    bool InList3(int value) const { return InList(3, value); }
    /// Needs the areas: world/map/UAbilityDef_Area.cpp
    bool AllowsRegion(int regionUID) const;

    bool HasStrParam0() const { return !StrParams[0].empty(); }
    bool HasStrParam6() const { return !StrParams[6].empty(); }
    bool HasStrParam7() const { return !StrParams[7].empty(); }
    const std::string& GetStrParam0() const { return StrParams[0]; }
    const std::string& GetStrParam6() const { return StrParams[6]; }

private:
    bool InList(int list, int value) const;
};

/// An ability as a model lists it.
struct TAbiModel {
    int AbiUID = NoUID;
    const TAbiDef* Def = nullptr;
    int Level = 0, MaxUse = 0, ProgRate = 0;

    void Assign(const TAbiModel& source) { *this = source; }
};

/// An ability as an element holds it.
struct TAbiSubU : TAbiModel {
    std::string_view AbiName; ///< the definition's
    const TAbiModel* Source = nullptr;
    int Spare = 0;
    mutable int Value = 0;    ///< the level with experience, worked out anew by every query
    mutable int UsesLeft = 0; ///< likewise
};

class TAbiDefs : public TDefList<TAbiDef> {
public:
    TAbiDefs();
    void Load();
    void LoadFromFile(std::string_view folder);

    /// Nothing for a negative index; also, and critical, for one that is too high or where the UIDs have a gap.
    const TAbiDef* Get(int index) const;

    // Scratch space with one ability for each family; every use starts with ClearFamilies. The rules do not share it:
    // each query has a TAbilityList of its own.
    void ClearFamilies() { Families.fill(nullptr); }
    const TAbiSubU* GetFamily(int index) const;
    void SetFamily(int index, const TAbiSubU* ability);

private:
    std::array<const TAbiSubU*, AbilityFamilyCount> Families{};
};

extern TAbiDefs AbilityDefs;
