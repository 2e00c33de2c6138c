// The definitions of technologies and inventions: who may research them, how fast, and to what effect.
#pragma once

#include "foundation/lists/ULists.h"
#include "rules/UCosts.h"
#include "rules/UDefList.h"

#include <array>

/// Progress for each faction of some sort that has mastered the research, up to a cap. A monopoly ignores the cap.
struct TResearchFacMod {
    int Value = 0, Cap = 0;
};

/// Progress by the levels of a faction's attributes, which are named by their codes, 10 to 120.
class TResearchFacAttMod {
public:
    /// 0 for level -1, and for a level that the attribute does not have.
    int Get(int code, int level) const;
    void Set(int code, int level, int value);

private:
    std::array<std::array<int, 4>, 12> Values{};
};

/// Progress is in hundredths of a percentage point unless said otherwise. A key that holds no integer leaves
/// NotANumber, so sums are made in 64 bits.
class TResearchDef {
public:
    int UID = NoUID;
    std::string Name, ShortName, Text;
    std::string IconImage, ImageRI, ImageLarge;
    int Kind = 0;
    int Category = 0; ///< the field of research, 0 to 4
    bool IsInvention() const { return Kind == 0; }

    // Who may research it. An empty list asks for nothing; letter case does not count in tags.
    std::string MinDate, MaxDate;
    TIntList FactionKindMustBe, FactionKindMustNotBe;
    Lines FactionTagMustBe, FactionTagMustNotBe;
    TIntList RIMustMaster, RIMustNotMaster, RIMustNotKnow;

    int BasePerc = 0;         ///< the percentage at which it becomes known
    bool Progressive = false; ///< else the percentage is one chance to master it, or to forget it
    int MinPerc = 0, MaxPerc = 100;
    int BaseProg = 0, MinProg = 0;

    TResearchFacMod ModByFriendlyFaction, ModByCooperativeFaction, ModByFriendlyMonopol;
    TResearchFacMod ModByHostileFactionOnly, ModByHostileMonopol;
    TResearchFacMod ModByNeutralMonopol, ModByNeutralFaction;
    TResearchFacAttMod ModByFacAttribute;
    /// These four in ten-thousandths of a point for each percent; the lists by the UID of the class or group.
    int ModByEducation = 0;
    TDoubleList ModBySocialClass, ModByEthnic, ModByReligion;
    TStr3IntList ModByStrucLevel;      ///< structure attribute, progress per level, cap, least level
    TMixedDoubleList ModByMaxStruc;    ///< (progress per level of the highest structure, its attribute)
    TDoubleList ModBySUFamilyNb;       ///< model family -> progress per element
    TMixedDoubleList ModBySUAttrNb;    ///< (progress per element, its attribute)
    TMixedDoubleList ModBySUAttribCbt; ///< (progress per hit dealt this turn, the attribute of who dealt it)
    TDoubleList ModBySUFamilyCbt;      ///< model family -> progress per hit dealt this turn

    std::string AutoGiveDate; ///< from then on, whoever may research it masters it
    int BoostBonus = 0;
    TCosts BoostCost;

    // What mastering it does
    std::string Triggers, TemplateFile; ///< an event, and its file in the Events folder
    TIntList FacModAdd, FacModRem;

    void Read(const TDefFile& file);
    TIntList GetPrerequisites() const { return RIMustMaster; }
    /// The effects of the modifier groups that mastering it adds.
    std::string GetFacModTexts() const;
    /// The researches that need this one.
    TIntList GetUnlocked() const;
};

class TResearchDefs : public TDefList<TResearchDef> {
public:
    TResearchDefs();

    /// Reads the game folder's definitions; without rulResearches the list stays empty.
    void Load();
    void LoadFromFile(std::string_view folder);
    /// A UID past the end is logged.
    const TResearchDef* GetByUID(int uid) const;
    const TResearchDef* Last() const { return TryGet(Count() - 1); }
};

extern TResearchDefs ResearchDefs;
