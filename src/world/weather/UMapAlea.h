// The hazards placed in a game: which definition lies on which area, and what it does to the groups there.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UOwnedList.h"

class TFaction;
class TGroup;
class TMapAleaDef;

class TMapAlea {
public:
    /// In place of an area: every region. In place of a region: every region of the area.
    static constexpr int Everywhere = -1;

    TMapAlea() = default;
    TMapAlea(int typeUID, int areaUID, bool active);

    int TypeUID = NoUID; ///< of its TMapAleaDef
    int AreaUID = Everywhere;
    bool Active = false;
    std::string Name;
    TIntList DisabledRegions;

    // --- world/weather/UMapAlea.cpp
    std::string Serialize() const;
    bool UnSerialize(std::string_view text);

    const TMapAleaDef* GetDef() const;
    void SetActive(bool active) { Active = active; }
    /// The faction on whose behalf it acts, if its definition names one.
    TFaction* GetOwnFaction() const;
    bool IsEnabledIn(int regionUID) const;
    void SetEnabledIn(int regionUID, bool enabled);

    // --- Striking: world/weather/UMapAlea_Effects.cpp
    /// Whether it may break out there in this turn, given the season, the weather and what keeps it away.
    bool Threatens(int regionUID) const;
    /// Strikes the groups in the region, or only the given one. True when a message went out about it.
    bool ApplyEffects(int regionUID = Everywhere, const TGroup* only = nullptr) const;
    bool ApplyEffectsSingle(int regionUID, const TGroup* only) const;
};

class TMapAleas : public TOwnedList<TMapAlea> {
public:
    /// One line of a saved game.
    std::string Serialize() const;
    void UnSerialize(std::string_view text);

    /// An index outside the list is critical and gives the first hazard.
    TMapAlea* Get(int index) const;
    TMapAlea* Find(int areaUID, int typeUID) const;
    bool Exists(int areaUID, int typeUID) const { return Find(areaUID, typeUID); }
    /// The hazard is retired, since its own script may be what removes it.
    bool Remove(int areaUID, int typeUID);
};
