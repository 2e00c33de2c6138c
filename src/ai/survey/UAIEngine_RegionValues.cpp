// What a land region is worth to the faction being played, and what it thinks the region is worth to its owner.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

#include <cmath>

namespace {

const TFaction* DominantIn(int regionUID) {
    return GameSim->Regions->GetDominantHostileFaction(regionUID);
}

/// Both values go by the tuning of the faction being played.
class TValuation {
public:
    TValuation(const TArea& theater, const TFaction& faction, const TRegion& region)
        : Faction(faction), Region(region), Record(region.GetCmn()), Tuning(faction.AI.Guide->Tuning),
          Owner(Record.Owner), OwnersView(Owner ? &Owner->Regions->At(region.UID) : nullptr),
          Dominant(DominantIn(region.UID)), CoreRatio(theater.AI.LandCoreRatio),
          Ratio((region.AI.LocalRatio + CoreRatio) / 2) {}

    TAIEngine::TRegionWorth Run() {
        AddToBoth(Tuning.aiLRV_RegionBaseVal);
        for (const TStructure* structure : Record.Structures) AddStructure(*structure);
        AddStocksAndProduction();
        AddPeople();
        AddToBoth(TransportValue());
        ToSelf += VictoryValue(Faction);
        if (Owner) ToOwner += VictoryValue(*Owner);

        WeighByHold(&TRegion::GetOwnerControl, Tuning.aiLRV_HighControl);
        if (GameSim->LoyaltyRule) WeighByHold(&TRegion::GetCurrentLoyalty, 0);
        const bool foughtOver = Owner && GameSim->Regions->HasHostileGroups(Region.UID);
        ToSelf = WeighedByPosition(ToSelf, &Faction, foughtOver);
        ToOwner = WeighedByPosition(ToOwner, Owner, foughtOver);
        WeighByOdds(foughtOver);
        WeighByInterest();

        ToSelf = std::max(ToSelf, 1.0);
        if (Owner) ToOwner = Owner == &Faction ? ToSelf : std::max(ToOwner, 1.0);
        return {ToSelf, ToOwner};
    }

private:
    void AddToBoth(double value) {
        ToSelf += value;
        ToOwner += value;
    }

    void AddStructure(const TStructure& structure) {
        const double level = std::min(Tuning.aiLRV_MaxLevel, structure.Level);
        double ifOwn = level * Tuning.aiLRV_OwnStrucVal, ifForeign = level * Tuning.aiLRV_OppStrucVal;
        if (structure.IsFort() || structure.IsHarbor() || structure.IsDepot()) {
            const int percent = structure.IsFort()     ? Tuning.aiLRV_FortValCoef
                                : structure.IsHarbor() ? Tuning.aiLRV_HarborValCoef
                                                       : Tuning.aiLRV_DepotValCoef;
            ifOwn = percent * ifOwn / 100 * std::min(CoreRatio, 1.0);
            ifForeign = percent * ifForeign / 100;
        }
        ToSelf += structure.FactionUID == Faction.UID ? ifOwn : ifForeign;
        if (Owner) ToOwner += structure.FactionUID == Owner->UID ? ifOwn : ifForeign;
    }

    void AddStocksAndProduction() {
        if (rulSupply >= SupplyMode::Stocks)
            AddToBoth((double(Record.SupplyStock) + Record.AmmoStock + Record.PowerStock) * Tuning.aiLRV_ValSupply /
                      100);
        if (!OwnersView) return;
        const TCosts made = OwnersView->GetAssetsProduction(TRegion::OnlyWhenDue::Yes);
        AddToBoth(double(Tuning.aiLRV_Conscript) * made.Conscripts + double(Tuning.aiLRV_Money) * made.Money +
                  double(Tuning.aiLRV_WSU) * made.WSU);
    }

    void AddPeople() {
        ToSelf += Round(double(Region.GetFactionPopulation()) * Tuning.aiLRV_OwnPopVal / 1000);
        if (OwnersView) ToOwner += Round(double(OwnersView->GetFactionPopulation()) * Tuning.aiLRV_OppPopVal / 1000);
    }

    int TransportValue() const {
        if (Record.HasRailway()) return Tuning.aiLRV_RailVal;
        if (Record.HasBrokenRailway()) return Tuning.aiLRV_DestRailVal;
        switch (Record.TransportLvl) {
        case Transport::Track: return Tuning.aiLRV_TrackVal;
        case Transport::Road: return Tuning.aiLRV_RoadVal;
        case Transport::MajorRoad: return Tuning.aiLRV_MRoadVal;
        default: return 0;
        }
    }

    /// Objectives gain with every turn as the end of the game comes near.
    double VictoryValue(const TFaction& whose) const {
        const double points = double(Record.VP) * Tuning.aiLRV_VPValue;
        if (!whose.IsObjectiveRegion(Region.UID)) return points;
        const double lateTurns = double(GameSim->CurrentTurn) + Tuning.aiLRV_VPTurnBonusStart - GameSim->LastTurn;
        if (lateTurns < 0) return points + Tuning.aiLRV_ObjValue;
        const double tier = TRegionCmns::GetValueTier(whose.GetObjectiveValue(Region.UID));
        return points + Round(tier * Tuning.aiLRV_ObjValue * (lateTurns * Tuning.aiLRV_VPEndBonus + 100) / 100);
    }

    int HoldBonus(int percent, bool full) const {
        return Round(double(percent) / std::max(1, Tuning.aiLRV_ControlVal)) + (full ? Tuning.aiLRV_FullControl : 0);
    }

    /// By control or by loyalty. The side with the upper hand also covets what the enemy holds firmly.
    void WeighByHold(int (TRegion::*holdOf)() const, int forDominantEnemy) {
        const auto percentFor = [&](const TRegion& view) {
            const int hold = (view.*holdOf)();
            return 100 + HoldBonus(hold, hold == 100) + (Dominant == &view.GetFaction() ? Tuning.aiLRV_HighControl : 0);
        };
        int percent = percentFor(Region);
        if (OwnersView) {
            ToOwner = percentFor(*OwnersView) * ToOwner / 100;
            if (Ratio > 1 && Faction.IsAtWarWith(Owner)) {
                const int hold = (OwnersView->*holdOf)();
                const int withoutAllies = holdOf == &TRegion::GetOwnerControl ? OwnersView->Control : hold;
                percent += HoldBonus(withoutAllies, hold == 100) + (Dominant == Owner ? forDominantEnemy : 0);
            }
        }
        ToSelf = percent * ToSelf / 100;
    }

    /// More among one's own regions or when it is one's own and fought over, less when it is cut off from them.
    double WeighedByPosition(double value, const TFaction* whose, bool foughtOver) const {
        int percent = 100;
        bool adjoins = false;
        if (whose)
            for (const TRegionLink& link : Region.GetDef().Links) {
                if (DominantIn(link.UID) == whose) percent += Tuning.aiLRV_AdjBonusVal;
                adjoins |= GameSim->Regions->GetOwner(link.UID) == whose;
            }
        value = percent * value / 100;
        if (foughtOver && whose == Owner) value = Tuning.aiLRV_OppControlPerc * value / 100;
        return adjoins ? value : Tuning.aiLRV_NoAdjPerc * value / 100;
    }

    /// The weaker side cares for its own land, the stronger for the enemy's.
    void WeighByOdds(bool foughtOver) {
        const double before = ToSelf;
        if (Owner == &Faction && (Ratio < 1 || !foughtOver))
            ToSelf /= Ratio;
        else if (Owner && Owner->IsAtWarWith(Faction))
            ToSelf *= Ratio > 1 ? std::sqrt(Ratio) : Ratio;
        if (GameSim->Regions->GetStrategicValue(Faction, Region.UID, ValueFor::Faction) > 0)
            ToSelf = std::max(Tuning.aiLRV_PrevalMaxReducPerc * before / 100, ToSelf);
    }

    void WeighByInterest() {
        constexpr int BehindTheFrontPercent = 10;
        ToSelf = Round(Faction.AI.Guide->GetInterest(Region.UID) * ToSelf / 100);
        if (Owner && Owner->IsEnemyOf(Faction) && !TAIEngine::IsNearFront(Faction, Region.UID))
            ToSelf = Round(ToSelf * BehindTheFrontPercent / 100);
    }

    const TFaction& Faction;
    const TRegion& Region;
    const TRegionCmn& Record;
    const TAITuning& Tuning;
    const TFaction* const Owner;
    const TRegion* const OwnersView;
    const TFaction* const Dominant;
    const double CoreRatio;
    const double Ratio; ///< of the forces, halfway between those nearby and those of the theater
    double ToSelf = 0, ToOwner = 0;
};

} // namespace

TAIEngine::TRegionWorth TAIEngine::CalcLandRegionValues(const TArea& theater, const TFaction& faction,
                                                        const TRegion& region) {
    try {
        return region.GetCmn().IsBlocked() ? TRegionWorth{} : TValuation(theater, faction, region).Run();
    } catch (const std::exception& failure) {
        LogMsg({"TAIEngine.CalcLandRegionValues", "Exception caught:", failure.what(), faction.GetName(), region.UID,
                region.Name},
               Critical);
        return {};
    }
}
