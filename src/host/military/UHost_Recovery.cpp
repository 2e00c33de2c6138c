// Elements regain lost hits, and those that are being raised fill their ranks.
#include "factions/military/UShipRepairs.h"
#include "foundation/texts/UFigures.h"
#include "host/military/UMilitaryPhase.h"

namespace {

/// Percent of the hits in a turn, by ModelClass or, which is the same, by ForceKind.
using TRates = std::array<int, ModelClass::Count>;

// --- The simple rule

constexpr double SupplyPerRecovery[] = {0.20, 0.20, 0.40};
constexpr int SiegeReservePercent = 50;

/// `supply` is what the region has left. Without the supply rule nobody asks for any.
void RecoverSimply(const TGroup& group, TRegion& view, const TRates& rates, int& supply) {
    const bool usesSupply = rulSupply != SupplyMode::None;
    const bool cutOff = view.FindCityScape() && !view.CanHandOutSupply();
    const auto isSpent = [&] {
        return supply < 1 || (cutOff && view.GetStructureSupply() * SiegeReservePercent / 100.0 > supply);
    };
    for (TSubUnit* element : group.Elements()) {
        if (usesSupply && isSpent()) return;
        const int kind = element->GetKind(), maximum = element->MaxHits();
        if (!IsIndexOf(kind, rates) || rates[kind] <= 0 || element->Hits >= maximum) continue;
        if (element->GetUnit()->IsNewRecruit()) continue;
        element->SetHits(std::min(maximum, element->Hits + PercentOf(maximum, rates[kind])));
        if (!usesSupply) continue;
        const int used = RandomRound(SupplyPerRecovery[kind]);
        view.ConsumeSupply(used);
        supply -= used;
    }
}

void RecoverSimplyIn(TRegion& view) {
    TRates rates{};
    for (const TStructure* structure : view.Structures)
        if (const int kind = structure->GetDef().RecovKind; IsIndexOf(kind, rates))
            rates[kind] = std::max(rates[kind], GetRecoveryValue(*structure) * NumTurnsInRow);
    int supply = view.GetAvailableSupply();
    for (const TGroup* group : view.Groups) RecoverSimply(*group, view, rates, supply);
}

// --- The advanced rule

/// On land and in the air. Those of ships follow from their harbour.
constexpr TRates BaseRates{5, 5, 0}, TribalRates{25, 15, 0};
constexpr int RatePerIrregular = 10;
constexpr int BaseRegionWeight = 10, WeightPerInfluence = 20;
constexpr int ReplacementUsePercent = 50, DilutionPercent = 25;
constexpr int FreeForeignGroundChance = 35, FreeForeignOtherChance = 20;
/// At this percentage of its cohesion a new element has all its hits.
constexpr int GroundFullAtCohesion = 50, NavalFullAtCohesion = 75;

int WeightOf(const TRegion& view) {
    const double supplyPerPoint = rulSupply == SupplyMode::Stocks ? 100 : 5;
    const double supply = view.GetAvailableSupply();
    int weight = BaseRegionWeight;
    for (const TGroup* group : view.Groups)
        weight += Round(group->GetSubUnitCount() * supply / supplyPerPoint) +
                  InfluenceOfCommander(*group) * WeightPerInfluence;
    return weight;
}

/// One faction's elements in one region.
class TConvalescence {
public:
    /// What repairs of ships cost is added to `repairs`.
    TConvalescence(TRegion& view, TCosts& repairs) : View(view), Faction(view.GetFaction()), Repairs(repairs) {
        for (const TStructure* structure : View.Structures)
            if (const int kind = structure->GetDef().RecovKind; IsIndexOf(kind, Rates))
                Rates[kind] += GetRecoveryValue(*structure);
        Rates[ModelClass::Ground] = RandomRound(Faction.GetRecoverRate() * Rates[ModelClass::Ground] / 100.0);
        for (int index = 0; index < ModelClass::Count; ++index)
            Rates[index] =
                std::min(100, (Rates[index] + (Faction.IsTribal() ? TribalRates[index] : 0)) * NumTurnsInRow);
        Rates[ModelClass::Naval] = GetShipRepairRate(View);
    }

    void Run() {
        const bool heals = rulRecoverHit == AdvancedRecovery;
        if (heals)
            THost::Log({"Advanced RecoverHits", "Region", View.UID, View.Name,
                        "will probably replace some losses, with coeffs. land/Nav/Air", Rates[ModelClass::Ground],
                        Rates[ModelClass::Naval], Rates[ModelClass::Air]});
        for (TGroup* group : View.Groups) {
            if (group->IsBesieged() && !View.HarborOperating) continue;
            for (TSubUnit* element : group->Elements()) {
                if (!element->GetUnit()->IsSupplied()) continue;
                // Recruits are paid for under every rule of recovery.
                if (!IsPaidFor(*element->GetUnit(), *group)) continue;
                if (heals && element->Refit == 1)
                    Form(*element);
                else if (heals && element->Hits < element->MaxHits())
                    Heal(*element);
            }
        }
    }

private:
    bool HasReplacementFor(const TSubUnit& element) const {
        return Faction.GetRemplNumber(element.GetModel().NationTag, element.GetFamily(), ReplacementList::Current) > 0;
    }

    void UseReplacementFor(const TSubUnit& element) {
        Faction.ChangeRemplNumber(element.GetModel().NationTag, element.GetFamily(), ReplacementList::Current, -1);
    }

    // Elements that are being raised

    void DraftPeople(int conscripts) {
        TRegionCmn& region = View.GetCmn();
        if (rulSocialMode < RuleMode::Simple) return;
        for (int chance = conscripts * popConscriptChanceCost; chance >= 0 && region.GetPopTotal() > 0; chance -= 100)
            if (chance >= Dice(100)) region.ChangePop(-1);
    }

    bool PayForRecruits(TUnit& unit, TGroup& group) {
        const TCosts cost = Faction.GetUnitDefCost(unit.UnitType);
        if (!Faction.CanChangeAssets(cost)) return false;
        BookStocks(Faction, Stat::ChangeByReinforcements, -1);
        Faction.PayAssets(cost);
        BookStocks(Faction, Stat::ChangeByReinforcements, +1);
        DraftPeople(cost.Conscripts);
        unit.NewRecruit = 0;
        if (group.IsLand() && View.FindCityScape()) group.SetInStructure(true);
        return true;
    }

    /// Once for all its elements.
    void TellOfUnpaid(const TUnit& unit) {
        if (std::exchange(Unpaid, &unit) != &unit)
            Faction.Events->AddMessage(News::RecruitsUnpaid, View.UID, {unit.GetDisplayName(), View.Name});
    }

    bool IsPaidFor(TUnit& unit, TGroup& group) {
        if (!unit.IsNewRecruit()) return true;
        if (!PayForRecruits(unit, group)) {
            TellOfUnpaid(unit);
            return false;
        }
        for (TSubUnit* element : unit.Elements)
            element->SetExperience(element->GetModifier(element->IsGroundClass()  ? Modifier::RebuiltExperienceLand
                                                        : element->IsNavalClass() ? Modifier::RebuiltExperienceNaval
                                                                                  : Modifier::RebuiltExperienceAir));
        return true;
    }

    void Form(TSubUnit& element) {
        // Only an upgrade draws on the pool: a new unit has been paid for in full.
        const bool fromPool = element.Upgraded == 1;
        if (element.IsAirClass() || (fromPool && !HasReplacementFor(element))) return;

        const int before = element.Hits, maximum = element.MaxHits();
        const double fullAt = element.IsGroundClass() ? GroundFullAtCohesion : NavalFullAtCohesion;
        element.SetHits(std::min(maximum, std::max(1, Round(element.GetCohesionPercent() * maximum / fullAt))));
        if (fromPool && element.Hits < before && Dice(100) >= Round(100.0 * (before - element.Hits) / maximum))
            UseReplacementFor(element);
    }

    // Elements that have lost hits

    void PayForRepairs(const TSubUnit& ship, double share) {
        const TRepairPrice price = GetRepairPrice(ship, share);
        TCosts cost;
        cost.Conscripts = std::min(Faction.GetConscripts(), RandomRound(price.Conscripts));
        cost.Money = std::min(Faction.GetMoney(), RandomRound(price.Money));
        cost.WSU = std::min(Faction.GetWSU(), RandomRound(price.WSU));
        Faction.PayAssets(cost, 0, ForcePayment::Yes);
        AddAssets(Repairs, cost);
    }

    /// The percent of an element that the pool has to give for these hits; locals and foreigners may come for nothing.
    int DrawOnPool(const TSubUnit& element, int hits) const {
        int share = Round(100.0 * hits / element.MaxHits());
        if (element.IsGroundClass() && element.GetSubType() == SubType::Irregular) {
            share = PercentOf(share, 100 - View.GetLoyalty());
            if (share >= Dice(100)) share = 0;
        }
        if (Faction.IsTribal()) return 0;
        const int freeChance = element.IsGroundClass() ? FreeForeignGroundChance : FreeForeignOtherChance;
        return !Faction.HasNativeTag(element.GetNationTag()) && RollChance(freeChance) ? 0 : share;
    }

    void Heal(TSubUnit& element) {
        if (element.IsNavalClass() && !FindsDock(element, View)) return;
        int& rate = Rates.at(element.GetModelClass());
        if (element.IsGroundClass() && element.GetSubType() == SubType::Irregular) rate += RatePerIrregular;
        const int maximum = element.MaxHits();
        const int hits = Clamp(RandomRound(maximum * rate / 100.0), 1, maximum - element.Hits);
        const int share = DrawOnPool(element, hits);

        if (element.IsNavalClass() && !rulShipsUseRepl) {
            PayForRepairs(element, 1.0 * hits / maximum);
        } else {
            if (!HasReplacementFor(element) && (share != 0 || !element.IsGroundClass())) return;
            if (share * ReplacementUsePercent / 100.0 >= Dice(100)) UseReplacementFor(element);
            if (const int experience = element.Experience; experience > 0)
                element.SetExperience(Round(experience - experience * DilutionPercent / 100.0 * hits / maximum));
        }
        element.SetHits(element.Hits + hits);
    }

    TRegion& View;
    TFaction& Faction;
    TCosts& Repairs;
    TRates Rates = BaseRates;
    const TUnit* Unpaid = nullptr; ///< the last of them
};

} // namespace

bool THost::SimpleRecoverHits() {
    if (rulSupply >= SupplyMode::Stocks || rulRecoverHit != SimpleRecovery) return true;
    return NamedPhase({"SimpleRecoverHits", "Simple RecoverHits", "SimpleRecoverHits"}, [] {
        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* view : faction->Regions->Snapshot())
                if (view->HasStructures() && !view->Groups.empty()) RecoverSimplyIn(*view);
    });
}

bool THost::AdvancedRecoverHits() {
    return Phase("Advanced RecoverHits", [] {
        for (const TFaction* faction : *GameSim->Factions) {
            // The pool may run dry: large, well supplied and well led forces have the best chance to come first.
            TRandomPntBag<TRegion> regions;
            for (TRegion* view : faction->Regions->Snapshot())
                if (!view->Groups.empty()) regions.Add(view, LargeBag::Yes, WeightOf(*view));
            TCosts repairs;
            while (TRegion* view = regions.DrawOnce()) TConvalescence(*view, repairs).Run();
            if (repairs.Money + repairs.WSU + repairs.Conscripts > 0)
                faction->Events->AddMessage(
                    News::ShipsRepaired, NoUID,
                    {WriteFigure(repairs.Money), WriteFigure(repairs.WSU), WriteFigure(repairs.Conscripts)});
        }
    });
}
