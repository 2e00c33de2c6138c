// The fixture of the tests that run single civil phases on the settled sample world.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

class CivilPhases : public World {
protected:
    CivilPhases() { SettleNations(); }
    ~CivilPhases() override { SetLoadedDice(nullptr); }

    static THost& Host() { return *GameSim->Host; }
    static TRegionCmn& Region(std::string_view name) { return GameSim->Regions->GetItem(Rgn(name)); }
    static TRegion& View(std::string_view tag, std::string_view region) { return Nation(tag).Regions->At(Rgn(region)); }

    /// Every die shows this, or its highest side.
    template <int Roll>
    static void AlwaysRoll() {
        SetLoadedDice([](int sides) { return std::min(sides, Roll); });
    }

    static int CountMessages(std::string_view tag, std::string_view title) {
        return ::CountMessages(Nation(tag), title);
    }

    static void Share(std::string_view tag, std::string_view region, int control, int loyalty) {
        View(tag, region).SetControl(control);
        View(tag, region).SetLoyalty(loyalty);
        GameSim->Regions->Update(Rgn(region));
    }
};
