// The economical options: more rail and river transport, and investments in the areas that are safe.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using AI = TAIEngine;

bool IsOffered(const TFaction& faction, int option) {
    return faction.HasActorPool({&option, 1});
}

void EnlargePool(const AI& engine, TFaction& faction, int option, const char* line, int most, bool needed) {
    constexpr int Comfortable = 5, Rich = 7;
    if (!IsOffered(faction, option)) return;
    const int means = engine.GetMoneyLevel(faction) + engine.GetSteelLevel(faction);
    const TRegion* capital = faction.GetCapitalRegion(NeedCity::Yes, NotContested::Yes);
    if (!capital || capital->AI.LocalRatio <= 1 || means < Comfortable) return;
    const int amount = means >= Rich || needed ? most : 1;
    faction.ChangeActorCount(option, amount);
    AI::LogAI({"_HEO_", line, amount});
}

int InvestmentIn(const TFaction& faction, int areaUID) {
    return faction.GetComplexActor(Actor::AreaInvestment, IntToStrZ(areaUID)).Count;
}

void ChangeInvestment(TFaction& faction, int areaUID, int delta) {
    TComplexActor change;
    change.SubType = IntToStrZ(areaUID);
    change.Count = delta;
    faction.ChangeComplexActorBuilt(Actor::AreaInvestment, change);
}

/// Its land power over the enemy's.
double SafetyOf(const TFaction& faction, TArea& area) {
    constexpr double Highest = 5;
    const TRegionCmns& regions = *GameSim->Regions;
    int &own = area.AI.OwnLandPower, &enemy = area.AI.OppLandPower;
    if (own == 0)
        own = std::max(1, regions.GetFactionPowerInRegions(area, faction.UID, UsualFixedWeights, ForceKind::Land));
    if (enemy == 0)
        enemy = std::max(1, regions.GetEnemyPowerInRegions(area, faction.UID, UsualFixedWeights, ForceKind::Land));
    return std::min(double(own) / enemy, Highest);
}

/// Withdraws the standing investments and chooses them anew.
void Invest(const AI& engine, TFaction& faction) {
    constexpr double SafeEnough = 1.5;
    constexpr int DrawsPercent = 7;
    auto meansLeft = [&] { return std::min(engine.GetMoneyLevel(faction), engine.GetSteelLevel(faction)); };
    int means = meansLeft();

    const TIntList& areas = faction.Territory.TheaterAreas;
    TRandomBag safeAreas;
    for (int areaUID : areas) {
        if (InvestmentIn(faction, areaUID) > 0) ChangeInvestment(faction, areaUID, Actor::ClearCount);
        const double safety = SafetyOf(faction, Need(Areas.Get(areaUID), "area of a city"));
        if (safety >= SafeEnough)
            safeAreas.Add(areaUID, GameSim->Regions->GetAvgCityLevelInArea(faction.UID, areaUID) * safety);
    }
    if (safeAreas.IsEmpty()) return;

    for (int draws = RandomRound(means * areas.Count() * DrawsPercent / 100.0); draws > 0; --draws) {
        const int areaUID = safeAreas.Draw();
        const int most = means >= Availability::High ? 3 : means >= Availability::Average ? 2 : 1;
        if (InvestmentIn(faction, areaUID) >= most) continue;
        ChangeInvestment(faction, areaUID, 1);
        AI::LogAI({"_HEO_", "Investing in", Areas.Get(areaUID)->InternalName});
        means = meansLeft();
    }
}

} // namespace

bool TAIEngine::HandleEconomicalOptions(TFaction& faction) {
    if (!AIPlaysOptions || !IsOffered(faction, Actor::AreaInvestment)) return true;
    TAIStep step{"HandleEconomicalOptions", "Entering HandleEconomicalOptions (_HEO_)",
                 "Ended HandleEconomicalOptions"};
    return RunStep(step, Pass, nullptr, [&] {
        const bool shortOfRail = faction.CountTransportRegions() > faction.GetRail();
        EnlargePool(*this, faction, Actor::RailPurchase, "Rail Pool increase (x10)", 3, shortOfRail);
        EnlargePool(*this, faction, Actor::TransportPurchase, "River Pool increase (x10)", 2, false);

        if (faction.Territory.TheaterAreas.IsEmpty()) faction.RecalcTheaterAreas();
        if (faction.Territory.TheaterAreas.IsEmpty())
            step.End = nullptr;
        else
            Invest(*this, faction);
    });
}
