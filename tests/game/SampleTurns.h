// What the tests that play the sample's scenarios turn by turn have in common.
#pragma once

#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

class SampleTurns : public World {
protected:
    /// Hosts the turn, takes away any loaded dice, and opens the new turn as its player would.
    void HostAndReopen() {
        const bool hosted = HostTurn();
        SetLoadedDice(nullptr);
        if (!hosted || !GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)))
            throw TFault("The turn was not hosted");
    }

    static TRegionCmn& Region(std::string_view name) { return GameSim->Regions->GetItem(Rgn(name)); }
    static TRegion& View(std::string_view tag, std::string_view region) { return Nation(tag).Regions->At(Rgn(region)); }
};
