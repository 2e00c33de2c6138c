// Map hazard definitions: storms, fevers and the like. Those placed in a game are in world/weather/UMapAlea.h.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

class TFaction;
class TGroup;

/// The fields are named after the keys of the file.
class TMapAleaDef : public TUIDObject {
public:
    /// In place of a weather bound: none.
    static constexpr int AnyWeather = -1;

    TColor Color{};
    std::string ImageSmall, ImageMedium;
    TAttributes Attributes;

    // When and where it strikes
    int TurnProba = 0;
    std::string TurnIndexes; ///< turns of the year from 0, separated by bars; empty for all
    int MinSUTrigger = 0, RegionProba = 0;
    int RgnProbaChgPerSU = 0; ///< hundredths of a percent point for each element in the region
    int MinWeather = AnyWeather, MaxWeather = 99;
    std::string LocalEnable_Attrib;
    int LocalEnable_MaxAttrib = 999, LocalEnable_MinAttrib = 0, LocalEnable_Range = 0;

    // On the map
    std::string Region_Icon, Region_Tooltip;
    int Sound_Over = -1, SoundProba_Over = 0, SoundRare_Over = -1;

    // What it does
    bool Effect_OnlyIfAttrib = false, Effect_CanKill = false;
    int Effect_CohLossPerc = 0, Effect_HitLossPerc = 0, Effect_SupLossPerc = 0;
    int Effect_MaxOccurs = 9999, Effect_LockDuration = 0;
    std::string Effect_AreaDesc, Effect_UnitDesc, Effect_ScriptFileName, Effect_ScriptName, Effect_OwnFaction;

    void Read(const TDefFile& file);
    bool IsInSeason(int turn) const;
    bool AllowsWeather(int weather) const;

    // --- In a game: world/UTriggeredScript.cpp
    /// The faction that Effect_OwnFaction names, if it is in play.
    TFaction* GetOwnFaction() const;
    /// Runs the event for a struck group; true when its actions ran.
    bool TriggerScript(int regionUID, TGroup& group) const;
};

class TMapAleaDefs : public TDefList<TMapAleaDef> {
public:
    TMapAleaDefs();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }
};

extern TMapAleaDefs MapAleaDefs;
