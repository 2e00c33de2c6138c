// Landing the troops of a fleet that lies off a coast.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

constexpr std::string_view Tag = "_PFD_ PrepareForDisembark";

bool CarriesTroopsAtSea(const TGroup& fleet) {
    return fleet.HasLandAndNavalUnits() && RegionDefs.IsWaterRegion(fleet.StartSubSpace) &&
           fleet.HasUnitOfKind(ForceKind::Land, SkipLoneLeaders::Yes) && fleet.CountLeaderUnits() < fleet.Count();
}

/// A transport whose goal has got out of reach is given up.
bool IsBoundElsewhere(AI& engine, TGroup& fleet) {
    TAIAgendas& agendas = fleet.GetAgendas();
    const TAIAgenda* operation = agendas.BestOfKind(Goal::AmphibiousOperation);
    if (operation && operation->TargetRegion != fleet.StartSubSpace) return true;
    const TAIAgenda* transport = agendas.BestOfKind(Goal::Transport);
    if (!transport) return false;
    if (engine.GetPathCost(fleet, transport->TargetRegion, RefreshCost::Yes) < Impassable)
        return transport->TargetRegion != fleet.StartSubSpace;
    AI::LogAI(
        {Tag, fleet.UID, fleet.GetDebugText(),
         "a previous landing was planned, but objective can't be reached anymore, recalculating another objective"});
    agendas.RemoveKinds({Goal::Transport});
    return false;
}

enum class CutOff : bool { No, Yes };

/// In the last turns of the game an objective is worth a greater risk, and so is any shore to who can't get home.
bool IsTooDefended(const TFaction& faction, const TRegion& beach, const TGroup& troops, CutOff cutOff) {
    const bool lastChance =
        GameSim->CurrentTurn + 2 >= GameSim->LastTurn && GameSim->Regions->IsObjectiveRegion(faction, beach.UID);
    const double mostPercent = cutOff == CutOff::Yes ? 100 : lastChance ? 60 : 35;
    return beach.AI.AIOppPower - beach.AI.AIOwnPower > troops.GetStrength() * mostPercent / 100;
}

struct TBeaches {
    TRandomBag Friendly, Others;

    bool IsEmpty() const { return Friendly.IsEmpty() && Others.IsEmpty(); }
};

TBeaches FindBeaches(const TFaction& faction, const std::vector<int>& coast, const TGroup& troops, CutOff cutOff) {
    TBeaches beaches;
    for (int regionUID : coast) {
        const TRegion& beach = faction.Regions->At(regionUID);
        if (!troops.CanAllUnitsMove(regionUID, WithPartner::Yes) || IsTooDefended(faction, beach, troops, cutOff))
            continue;
        const bool friendly = faction.IsAllyOf(beach.GetCmn().Owner);
        if (!friendly && beach.AI.AIOwnPower == 0 && troops.CountLineUnits() == 0) continue; // a staff takes no town
        (friendly ? beaches.Friendly : beaches.Others).Add(regionUID, std::max(1, beach.AI.PickVal));
    }
    return beaches;
}

/// One that is worth something itself, or leads to something.
TRegion* DrawBeachOf(const TFaction& faction, TRandomBag& beaches) {
    constexpr int LeastPickVal = 5;
    const std::vector<int>& planned = faction.AI.Guide->LandingOps.PlannedRegions;
    const auto isOfInterest = [&](int regionUID) {
        return faction.Regions->At(regionUID).AI.PickVal >= LeastPickVal || Contains(planned, regionUID);
    };
    while (!beaches.IsEmpty()) {
        const int beach = beaches.DrawOnce();
        const std::vector<int> inland = RegionDefs.GetAdjLandRegionsList(beach);
        if (isOfInterest(beach) || std::any_of(inland.begin(), inland.end(), isOfInterest))
            return faction.Regions->Fetch(beach);
    }
    return nullptr;
}

/// Nobody sails out to invade his own country, so that only counts where there is nothing else.
TRegion* DrawBeach(const TFaction& faction, TBeaches& beaches) {
    TRegion* beach = DrawBeachOf(faction, beaches.Others);
    return beach ? beach : DrawBeachOf(faction, beaches.Friendly);
}

void OrderLanding(TGroup& fleet, TGroup& troops, TRegion& beach) {
    fleet.MakeLinking(troops);
    const int fitness = beach.AI.LocalRatio > 1 ? Round(100 / beach.AI.LocalRatio) : 100;
    const TAIAgenda& landing =
        AI::AddRegionAgenda(troops, beach.UID, Goal::Landing, beach.AI.AISelfVal, LockLevel::Strong, fitness);
    AI::ApplyLandingToRegion(beach, troops, landing);
    AI::LogAI({"_PFD_ Prepare for Disembark", troops.GetDebugText(), "will land in", beach.UID, beach.Name, "from",
               fleet.UID, fleet.GetName()});
    AI::LogAI({landing.GetDebugText()});
    if (fleet.GetAgendas().BestOfKinds({Goal::AmphibiousOperation}))
        fleet.GetAgendas().RemoveKinds({Goal::AmphibiousOperation});
}

bool Disembark(AI& engine, TFaction& faction, TGroup& fleet) {
    if (!CarriesTroopsAtSea(fleet)) return false;
    const std::vector<int> coast = RegionDefs.GetAdjLandRegionsList(fleet.StartSubSpace);
    if (coast.empty() || IsBoundElsewhere(engine, fleet)) return false;

    TGroup* troops = fleet.SplitLandFromNav(AILog);
    if (!troops) return false;
    bool landing = false;
    const OnExit backAboard([&] {
        if (!landing) fleet.AddGroup(*troops, FreeEmpty::Yes);
    });
    troops->UpdateName();

    TBeaches beaches = FindBeaches(faction, coast, *troops, CutOff::No);
    if (beaches.IsEmpty() && !engine.PickFleetPort(fleet, AI::PortFor::Docking))
        beaches = FindBeaches(faction, coast, *troops, CutOff::Yes);
    if (beaches.IsEmpty()) {
        AI::LogAI({Tag, "Landing aborted:", fleet.GetDebugText(), "all regions are too defended."});
    } else if (TRegion* beach = DrawBeach(faction, beaches)) {
        OrderLanding(fleet, *troops, *beach);
        landing = true;
    } else {
        AI::LogAI({"PrepareForDisembark", "Landing aborted:", fleet.GetDebugText(), "no region has any interest."});
    }
    return landing;
}

} // namespace

bool TAIEngine::PrepareForDisembark(TFaction& faction, TGroup& fleet) {
    try {
        return Disembark(*this, faction, fleet);
    } catch (const std::exception& failure) {
        LogMsg({"TAIEngine.PrepareForDisembark", "Exception caught:", failure.what(), "Faction", faction.GetName(),
                "Group", fleet.UID, fleet.GetName()},
               Error);
        return false;
    }
}

void TAIEngine::ApplyLandingToRegion(TRegion& region, const TGroup& troops, const TAIAgenda& landing) {
    const int value = region.AI.AISelfVal, strength = troops.GetStrength();
    region.AI.AISelfVal =
        Clamp(Trunc(double(value) / (landing.Fitness + 50) * 100), value - strength, value + strength);
    region.AI.AINeed = std::max(0, region.AI.AINeed - strength);
}
