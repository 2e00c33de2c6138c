// The fixture of the tests of economy and diplomacy: the little world with its nations settled.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/economy/UEconomy.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

class Nations : public World {
protected:
    Nations() { SettleNations(); }
    ~Nations() override { SetLoadedDice(nullptr); }

    static TFaction& Cdv() { return Nation("CDV"); }
    static TFaction& Stu() { return Nation("STU"); }
    static TFaction& Orm() { return Nation("ORM"); }
    static TFaction& Mrv() { return Nation("MRV"); }
    static TFaction& Ixr() { return Nation("IXR"); }

    static int Mer(std::string_view name) { return Id(Concat("mer", name)); }
    static TRegionCmn& Region(std::string_view name) { return GameSim->Regions->GetItem(Rgn(name)); }
    static TRegion& View(TFaction& faction, std::string_view region) { return faction.Regions->At(Rgn(region)); }

    static void RollLow() {
        SetLoadedDice([](int) { return 1; });
    }
    static void RollHigh() {
        SetLoadedDice([](int sides) { return sides; });
    }

    static const TDiplomacyDef& Option(std::string_view name) { return *DiplomacyDefs.Get(Id(Concat("dpl", name))); }
    static TDiploObjectList& InEffect() { return *GameSim->DiploObjects; }
    /// Puts a treaty into effect without its side effects.
    static TDiploObject& Sign(const TFaction& from, const TFaction& to, std::string_view option) {
        return InEffect().AddFromStruc(TDiploObjectStruc::Starting(from, to, Option(option), DiploState::InEffect));
    }
};
