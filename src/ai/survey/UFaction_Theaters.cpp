// A faction's own copies of the theaters: the forces of both sides in each, and around each region.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/policy/UAnswers.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/UProfiler.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

namespace {

using AI = TAIEngine;

double WithinBounds(double ratio) {
    return Clamp(ratio, 0.2, 5.0);
}

double WithAggressivity(double ratio) {
    constexpr int Cautious = 0, Bold = 2;
    return AIAgressivity == Cautious ? ratio * 75 / 100 : AIAgressivity == Bold ? ratio * 125 / 100 : ratio;
}

double WithGuideFactor(double ratio, int percent) {
    return percent == 100 ? ratio : ratio * percent / 100;
}

class TTheaterSurvey {
public:
    explicit TTheaterSurvey(TFaction& faction)
        : Faction(faction), Own(*faction.AI.Theaters), Regions(*GameSim->Regions),
          Quiet((faction.IsAtPeaceWithTribes() || (faction.IsAtPeace() && faction.GetKind() != FactionKind::Major)) &&
                !FacesRebels(faction)) {}

    void Run() {
        Own.Clear();
        ResetRegions();
        Faction.CalcGuidePowerSums();
        TakeTheaters();
        for (TArea* theater : Own) Widen(*theater);
        for (TArea* theater : Own) {
            theater->OverlappingAreas = Own.GetOverlappingAreas(*theater);
            CountOwnForces(*theater);
            if (!Quiet) CountEnemies(*theater);
            CalcRatios(*theater);
        }
        for (TRegion* region : Faction.Regions->Snapshot()) CalcRegionPowers(*region);
        CalcLocalRatios();
    }

private:
    /// The fronts are marked before this.
    void ResetRegions() {
        for (int regionUID = 0; regionUID < RegionDefs.Count(); ++regionUID) {
            TRegionAIValues& values = Faction.Regions->At(regionUID).AI;
            values = {.LocalRatio = 1, .IsFront = values.IsFront, .IsFrontZone = values.IsFrontZone};
        }
    }

    void TakeTheaters() {
        for (const TGroup* group : Faction.Groups)
            if (const TArea* theater = Areas.GetGrandAreaOfRegion(group->StartSubSpace))
                Occupied.AddUnique(theater->UID);
        const bool looksAbroad = Faction.GetKind() == FactionKind::Major && Faction.IsAtWar();

        for (const TArea* theater : Theaters) {
            if (Regions.AllRegionsBlocked(*theater)) continue;
            if (!Occupied.Contains(theater->UID) && !(looksAbroad && AdjoinsOccupied(*theater))) continue;
            TArea& copy = *Own.Add(std::make_unique<TArea>());
            copy.AssignInts(*theater);
            copy.AllWater = theater->AllWater;
            copy.CoreRegions = *theater;
        }
    }

    bool AdjoinsOccupied(const TArea& theater) const {
        const TArea* next =
            FirstWhere(theater.AdjacentAreas, [&](const TArea& area) { return Occupied.Contains(area.UID); });
        if (next)
            AI::LogAI({"0 unit there, but still added, as", theater.UID, theater.Name, "is adjacent to", next->UID,
                       next->Name});
        return next != nullptr;
    }

    /// On all sides, so that an army sees across the edge of its theater; but not beyond blocked regions.
    void Widen(TArea& theater) const {
        const bool far = !Quiet && Occupied.Contains(theater.UID) && GameSim->Factions->Count() < aiLotFactions;
        const int depth = (far ? 2 : 1) + (AIExtendTime ? 1 : 0);
        std::vector<bool> taken(RegionDefs.Count());
        for (int regionUID : theater) taken.at(regionUID) = true;
        for (int step = 0, next = 0; step < depth; ++step)
            for (const int end = theater.Count(); next < end; ++next) {
                if (Regions.GetItem(theater[next]).IsBlocked()) continue;
                for (const TRegionLink& link : RegionDefs.Get(theater[next])->Links) {
                    if (!IsIndexOf(link.UID, taken) || taken[link.UID]) continue;
                    taken[link.UID] = true;
                    theater.push_back(link.UID);
                }
            }
        std::erase_if(theater, [&](int regionUID) { return Regions.GetItem(regionUID).BlockState == Block::ForGood; });
        theater.RebuildListText();
    }

    void CountOwnForces(TArea& theater) const {
        TTheaterFigures& figures = theater.AI;
        const TIntList& core = theater.CoreRegions;
        const auto power = [&](RegionSpan regions, const TFixedWeights& fixed, int kind) {
            return Regions.GetFactionPowerInRegions(regions, Faction.UID, fixed, kind);
        };
        const auto elements = [&](const TCodeSet& subTypes) {
            return Regions.GetNumOfSubUnitsSubTypesInArea(core, Faction.UID, subTypes,
                                                          TRegionCmns::OnlyCallingFleet::No, FixedForces::Counted);
        };
        figures.OwnLandPower = power(theater, WithoutFixedUnits, ForceKind::Land);
        figures.OwnNavalPower = power(theater, WithoutFixedUnits, ForceKind::Naval);
        figures.OwnCoreLandPower = power(core, UsualFixedWeights, ForceKind::Land);
        figures.OwnCoreNavalPower = power(core, UsualFixedWeights, ForceKind::Naval);
        figures.OwnCoreTotalPower = power(core, WithoutFixedUnits, ForceKind::Land);
        figures.Leaders = Regions.GetNumOfSubUnitsFamiliesInArea(core, Faction.UID, {Family::Leader},
                                                                 TRegionCmns::ElementsCountAs::One);
        figures.CombatElements = elements({SubType::Regular, SubType::Irregular, SubType::Militia, SubType::Cavalry});
        figures.SupportElements = elements({SubType::Artillery, SubType::Supply});
        figures.OwnStrategicValue = Regions.SumStrategicValue(Faction, theater, ValueFor::Faction, OnlyCore::Yes);
        figures.GeneralStrategicValue =
            Regions.SumStrategicValue(Faction, theater, ValueFor::AllFactions, OnlyCore::Yes);
        figures.TransportPoints = Regions.GetTransportPointsInArea(theater, Faction.UID);
        figures.CorePowerPerElement =
            Round(double(figures.OwnCoreTotalPower) / std::max(1, figures.CombatElements + figures.SupportElements));
    }

    void CountEnemies(TArea& theater) const {
        const auto power = [&](RegionSpan regions, int kind) {
            return Regions.GetEnemyPowerInRegions(regions, Faction.UID, UsualFixedWeights, kind);
        };
        theater.AI.OppLandPower = power(theater, ForceKind::Land);
        theater.AI.OppNavalPower = power(theater, ForceKind::Naval);
        theater.AI.OppCoreLandPower = power(theater.CoreRegions, ForceKind::Land);
        theater.AI.OppCoreNavalPower = power(theater.CoreRegions, ForceKind::Naval);
    }

    void CalcRatios(TArea& theater) const {
        constexpr int CautionPercent = 85;
        TTheaterFigures& figures = theater.AI;
        const int factor = Faction.AI.Guide->GetRegionFactor(theater.UID);
        const auto ratio = [&](double own, int opposing) {
            return WithinBounds(
                WithGuideFactor(WithAggressivity(own / std::max(1, opposing) * CautionPercent / 100), factor));
        };
        figures.LandRatio = ratio(figures.OwnLandPower, figures.OppLandPower);
        figures.LandCoreRatio = ratio(figures.OwnCoreLandPower, figures.OppCoreLandPower);
        figures.NavalRatio = ratio(figures.OwnNavalPower, figures.OppNavalPower);
        figures.NavalCoreRatio = ratio(figures.OwnCoreNavalPower, figures.OppCoreNavalPower);

        AI::LogAI({"Theater:", theater.UID, theater.InternalName, "AggroCoeff from script:", factor == 0 ? 100 : factor,
                   "OwnPow Land:", figures.OwnLandPower, "OppPow Land:", figures.OppLandPower,
                   "OwnPow Nav :", figures.OwnNavalPower, "OppPow Nav :", figures.OppNavalPower});
        AI::LogAI({"Ratio Land/LandCore:", FormatFixed(figures.LandRatio, 2), FormatFixed(figures.LandCoreRatio, 2),
                   "Ratio Nav/NavCore:", FormatFixed(figures.NavalRatio, 2), FormatFixed(figures.NavalCoreRatio, 2),
                   "Reg Count:", theater.CoreRegions.Count(), ">", theater.Count()});
    }

    /// Enemy ships in a harbor, and guns on the shore, count for the water beside them.
    void CalcRegionPowers(TRegion& region) const {
        constexpr int CoastalFireFactor = 3;
        const bool land = RegionDefs.IsLandRegion(region.UID);
        if (land) region.AI.AIOwnPower = Regions.GetAlliedPower(Faction, region.UID, ForceKind::Land);
        if (Quiet) return;

        const int ships =
            Regions.GetEnemyPower(Faction, region.UID, CountTrenches::Yes, OnlySeen::No, ForceKind::Naval);
        if (!land) {
            if (int guns = 0; region.HasEnemyBombardAdjacent(&guns)) region.AI.AIOppPower += CoastalFireFactor * guns;
            region.AI.AIOppPower += ships;
            return;
        }
        region.AI.AIOppPower =
            Regions.GetEnemyPower(Faction, region.UID, CountTrenches::Yes, OnlySeen::Yes, ForceKind::Land);
        if (ships > 0)
            for (int water : RegionDefs.GetAdjWaterRegionsList(region.UID))
                Faction.Regions->At(water).AI.AIOppPower += ships;
    }

    void CalcLocalRatios() const {
        constexpr int Reach = 2;
        std::vector<const TArea*> theaterOf(RegionDefs.Count());
        for (const TArea* theater : Own)
            for (int regionUID : theater->CoreRegions)
                if (!theaterOf[regionUID]) theaterOf[regionUID] = theater;

        for (TRegion* region : *Faction.Regions) {
            if (!RegionDefs.IsLandRegion(region->UID)) continue;
            int own = 0, opposing = 0;
            for (int near : RegionDefs.GetRegionsList(region->UID, Reach)) {
                const TRegionAIValues& values = Faction.Regions->Find(near)->AI;
                if (values.AIOwnPower == 0 && values.AIOppPower == 0) continue;
                if (!RegionDefs.IsLandRegion(near) || Regions.GetItem(near).IsBlocked()) continue;
                own += values.AIOwnPower;
                opposing += values.AIOppPower;
            }
            region->AI.LocalRatio = LocalRatio(own, opposing, theaterOf[region->UID]);
        }
    }

    double LocalRatio(int own, int opposing, const TArea* theater) const {
        constexpr int Band = 3;
        // A handful of enemies does not make a region dangerous, though none of ours is near.
        double ratio = std::max(double(own) / std::max(1, opposing), 1 - (2.0 * opposing / 30) / 10);
        if (theater && theater->IsKindZero())
            ClampVar(ratio, theater->AI.LandRatio / Band, theater->AI.LandRatio * Band);
        if (theater) ratio = WithGuideFactor(ratio, Faction.AI.Guide->GetRegionFactor(theater->UID));
        return WithinBounds(WithAggressivity(ratio));
    }

    TFaction& Faction;
    TAreas& Own;
    const TRegionCmns& Regions;
    const bool Quiet;  ///< it need not look for enemies
    TIntList Occupied; ///< the theaters where it has groups
};

bool IsIdleIn(const TGroup& group, const TArea& area, int kind) {
    return group.GetKind() == kind && !group.HasFixedUnit() && area.ContainsRegion(group.StartSubSpace);
}

} // namespace

bool AIInitTheaters(TFaction& faction) {
    const TStopwatch stopwatch;
    AI::LogAI({"Entering Faction.AIInitTheaters (_FIT_)"});
    try {
        TTheaterSurvey(faction).Run();
    } catch (const std::exception& failure) {
        LogMsg({"TFaction.AIInitTheaters", "Exception caught:", faction.GetName(), failure.what()}, Error);
        return false;
    }
    AI::LogAI({"_FIT_ Ended AIInitTheaters", stopwatch.Milliseconds(), "ms"});
    return true;
}

TArea* FindAITheaterOfRegion(const TFaction& faction, int regionUID) {
    return FirstWhere(*faction.AI.Theaters, [&](const TArea& theater) { return theater.IsCoreRegion(regionUID); });
}

std::vector<int> CalcTheaterLandRatios(TFaction& faction) {
    const TRegionCmns& regions = *GameSim->Regions;
    faction.RecalcTheaterAreas();
    for (int areaUID : faction.Territory.TheaterAreas) {
        TArea& area = Need(Areas.Get(areaUID), "area of a city");
        area.AI.OwnLandPower =
            std::max(1, regions.GetFactionPowerInRegions(area, faction.UID, UsualFixedWeights, ForceKind::Land));
        area.AI.OppLandPower =
            std::max(1, regions.GetEnemyPowerInRegions(area, faction.UID, UsualFixedWeights, ForceKind::Land));
        area.AI.LandRatio = WithinBounds(double(area.AI.OwnLandPower) / area.AI.OppLandPower);
    }
    return faction.Territory.TheaterAreas;
}

void TFaction::CalcGuidePowerSums() {
    TAIFactionGuide& guide = *AI.Guide;
    guide.LandPower = guide.LandWeight = guide.NavalPower = guide.NavalTransportCapacity = 0;
    for (const TGroup* group : Groups) {
        if (!IsMobile(*group)) continue;
        if (group->IsLand()) {
            guide.LandPower += group->GetStrength();
            guide.LandWeight += group->GetWeight();
        } else if (group->IsNaval()) {
            guide.NavalPower += group->GetStrength();
            guide.NavalTransportCapacity += group->GetTransportCapacity();
        }
    }
    guide.LandPower = std::max(1, guide.LandPower);
    guide.NavalPower = std::max(1, guide.NavalPower);
}

std::vector<TRegion*> LandRegionsOf(const TFaction& faction, std::span<const int> regionUIDs) {
    std::vector<TRegion*> land;
    for (int regionUID : regionUIDs)
        if (RegionDefs.IsLandRegion(regionUID)) land.push_back(&faction.Regions->At(regionUID));
    return land;
}

bool FacesRebels(const TFaction& faction) {
    return AnyWhere(*GameSim->Regions, [&](const TRegionCmn& region) {
        return region.LegitOwner == &faction && AnyWhere(region.Groups, [](const TGroup& group) {
                   return group.IsLand() && group.GetFaction()->IsRebelOrNeutral();
               });
    });
}

int CountIdleLandGroups(const TFaction& faction, const TArea& area, int kind) {
    return CountWhere(faction.Groups, [&](const TGroup& group) { return IsIdleIn(group, area, kind); });
}

Lines ListIdleLandGroups(const TFaction& faction, const TArea& area, int kind) {
    Lines lines;
    for (const TGroup* group : faction.Groups)
        if (IsIdleIn(*group, area, kind))
            lines.push_back(Concat(group->UID, ' ', group->GetName(), " (Pow.", group->GetStrength(), ')'));
    return lines;
}

TFaction* FindStrongestMilitaryAlly(const TFaction& faction) {
    TFaction* strongest = nullptr;
    int highest = 0;
    for (TFaction* other : *GameSim->Factions) {
        if (other == &faction || !other->IsMilitaryAllyOf(faction) || IsLedByPerson(*other)) continue;
        if (const int power = other->Power.LandAir + other->Power.Naval; power > highest) {
            strongest = other;
            highest = power;
        }
    }
    return strongest;
}
