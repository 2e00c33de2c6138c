// What an orders file may say of taxes, markets, options and regional decisions, and where its troops may stand.
#include "factions/UOrderChecks.h"

#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "factions/military/UReplacements.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <unordered_map>
#include <utility>

namespace {

std::unordered_map<int, const TSubUnit*> ListElements(const TFaction& faction) {
    std::unordered_map<int, const TSubUnit*> elements;
    for (const TGroup* group : faction.Groups)
        for (const TSubUnit* element : group->Elements()) elements.emplace(element->UID, element);
    return elements;
}

/// An orders file speaks only for its own faction, of things that can be traded, and once for each on a market.
void VetMarketOrders(TEcoResources& entries, int factionUID) {
    constexpr int LargestQuantity = 1'000'000; // keeps the sums of a market within an int
    for (TEcoResourceInfos* entry : entries.Snapshot()) {
        entry->FactionUID = factionUID;
        entry->Qty = std::min(entry->Qty, LargestQuantity);
        const TMerchandise* merchandise = Merchandises.TryGet(entry->MerchUID);
        if (!merchandise || !merchandise->CanTrade || entry->Qty < 1 ||
            entries.Find(entry->MerchUID, entry->AreaUID) != entry)
            entries.Remove(entry);
    }
}

/// A level above a ceiling that has fallen since may stay, but not rise.
void VetTaxes(TFaction& faction, const TDoubleList& known) {
    auto& levels = faction.Economy.TaxLevels.Pairs;
    std::erase_if(levels, [](const auto& level) { return !IsIndexOf(level.Key, AllTaxes); });
    for (auto& level : levels)
        level.Value =
            Clamp(level.Value, 0, std::max(faction.GetMaxTax(AllTaxes[level.Key]), known.GetValue(level.Key)));
}

void VetPercentages(TFaction& faction) {
    for (auto& released : faction.Population.PopMarketPercs.Pairs) released.Value = Clamp(released.Value, 0, 100);
    for (auto& converted : faction.Economy.ConversionPercs.Pairs) {
        const TMerchandise* merchandise = Merchandises.TryGet(converted.Key);
        converted.Value = Clamp(converted.Value, 0, merchandise ? merchandise->MaxConversionPerc : 0);
    }
}

bool StaysInForce(int actorUID) {
    return actorUID >= Actor::FirstVolunteers && actorUID < Actor::FirstGenericOption &&
           actorUID != Actor::RailPurchase && actorUID != Actor::TransportPurchase;
}

/// Only as the game writes it: "07" would be one more choice of 7.
int ReadKey(const std::string& key) {
    const int number = SafeStrToInt(key, NoUID);
    return IntToStrZ(number) == key ? number : NoUID;
}

/// As high as its page goes; 0 for what is on no page. A named option must be on offer: scripts take it that nobody can
/// choose another, and such a one has no price.
int GetMostChoices(const TFaction& faction, int actorUID, const TComplexActor& choice) {
    if (actorUID == Actor::Replacements) {
        const int family = ReadKey(choice.SubKey);
        const bool isFamily = family >= 0 && family < TReplacementRecord::SlotCount;
        return isFamily && CountReplacementsToBuy(faction, choice.SubType, family) > 0 ? choice.Count : 0;
    }
    if (!choice.SubKey.empty()) return 0;
    if (actorUID == Actor::AreaLoyalty || actorUID == Actor::AreaInvestment)
        return Areas.IsArea(ReadKey(choice.SubType)) ? GetMostChoicesOfArea(faction, actorUID) : 0;
    if (!Actor::IsGenericOption(actorUID)) return 0;
    const TActorPoolRec pool = faction.GetActorPool(actorUID, choice.SubType);
    return pool.MaxUse > 0 ? pool.MaxChoices : 0;
}

/// What is chosen anew each month can be chosen once.
bool MayBeChosen(const TFaction& faction, int actorUID, const TComplexActor& choice) {
    if (UnitDefs.TryGet(actorUID)) return true;
    if (actorUID == Actor::RailPurchase || actorUID == Actor::TransportPurchase)
        return faction.HasActorPool({&actorUID, 1});
    return choice.Count > 0 && choice.Count <= GetMostChoices(faction, actorUID, choice) &&
           faction.GetComplexActor(actorUID, choice.SubType, choice.SubKey).Count == 0;
}

/// An option that is in force stays so until its renewal, and bars the others of its group.
void VetActors(TFaction& faction, const TMixedDoubleList& known) {
    TMixedDoubleList& built = faction.Economy.BuiltActors;
    if (built == known) return;
    const TMixedDoubleList ordered = std::exchange(built, {});
    faction.CalcReplacements();
    for (const auto& entry : known)
        if (StaysInForce(entry.Key) && TFaction::ParseComplexActor(entry.Text).Active > 0)
            built.Add(entry.Key, entry.Text);

    for (const auto& entry : ordered) {
        TComplexActor change = TFaction::ParseComplexActor(entry.Text);
        if (!StaysInForce(entry.Key)) {
            if (MayBeChosen(faction, entry.Key, change)) built.Add(entry.Key, entry.Text);
            continue;
        }
        const TComplexActor held = faction.GetComplexActor(entry.Key);
        if (!change.SubType.empty() || !change.SubKey.empty() ||
            (held.Active < 1 && !faction.IsActorRequested(entry.Key)))
            continue;
        change.Count = Clamp(change.Count, 0, faction.GetActorPool(entry.Key).MaxUse) - held.Count;
        change.Active = 0;
        if (change.Count > 0) faction.ChangeComplexActorBuilt(entry.Key, change);
    }
}

/// Land that was within the limit when it was ordered may develop beyond that before the works begin.
bool IsTooFarForWorks(const TFaction& faction, const TTakenDecision& ordered) {
    return faction.CanTakeRegionDecision(ordered.RegionUID, ordered.DecisionUID, GameSim->CurrentTurn,
                                         DecisionCheck::NewRequest) == DecisionCode::Development;
}

/// One that the game knows can be given up, but stays as it was. Any other begins now, and so is tested and paid for.
void VetDecisions(TFaction& faction, const TMixedDoubleList& known) {
    const std::vector<TTakenDecision> ordered = faction.GetTakenDecisions();
    faction.Economy.TakenDecisions = known;
    for (const TTakenDecision& begun : faction.GetTakenDecisions())
        if (std::ranges::none_of(ordered, [&](const TTakenDecision& taken) {
                return taken.RegionUID == begun.RegionUID && taken.DecisionUID == begun.DecisionUID;
            }))
            faction.RemoveTakenDecision(begun.RegionUID, begun.DecisionUID);

    for (const TTakenDecision& taken : ordered)
        if (RegionDefs.IsRegion(taken.RegionUID) && RgnDecisionDefs.TryGet(taken.DecisionUID) &&
            faction.GetDecisionsLeft(taken.DecisionUID) > 0 && !IsTooFarForWorks(faction, taken))
            faction.AddTakenDecision(taken.RegionUID, taken.DecisionUID, GameSim->CurrentTurn);
}

} // namespace

TKnownOrders::TKnownOrders(const TFaction& faction)
    : TaxLevels(faction.Economy.TaxLevels), BuiltActors(faction.Economy.BuiltActors),
      TakenDecisions(faction.Economy.TakenDecisions) {}

int GetMostChoicesOfArea(const TFaction& faction, int actorUID) {
    if (!faction.HasActorPool({&actorUID, 1})) return 0;
    return actorUID == Actor::AreaInvestment ? 3 : 2;
}

bool CanTearDown(const TFaction& faction, const TStructure& structure) {
    if (structure.Faction != &faction) return false;
    if (structure.IsNotStarted()) return true;
    if (!structure.IsBelowNoRazeLevel()) return false;
    const int region = structure.GetRegionUID();
    const TFaction* owner = GameSim->Regions->GetStructureOwner(region);
    if (!owner) owner = GameSim->Regions->GetDominantHostileFaction(region); // with no faction given: whoever it is
    return !owner || !owner->IsAtWarWith(faction) || faction.GetLegitRegions().Contains(region);
}

bool CanReceiveUnits(const TFaction& faction, int regionUID) {
    const TRegion* view = RegionDefs.IsLandRegion(regionUID) ? faction.Regions->Find(regionUID) : nullptr;
    return view && view->Control >= ControlToReceive;
}

bool CanRedeployUnits(const TFaction& faction, int fromUID, int toUID) {
    const TRegion* from = faction.Regions->Find(fromUID);
    return rulStratRedeploy == RedeployMode::Simple && from && from->Control >= trsMinCtrlForRailMv &&
           CanReceiveUnits(faction, toUID);
}

bool HasReadableNames(const TFaction& request) {
    constexpr std::size_t longest = 200;
    const auto isReadable = [](const std::string& name) { return name.size() <= longest; };
    return AllWhere(request.Groups, [&](const TGroup* group) {
        return isReadable(group->Name) && isReadable(group->CustomName) && isReadable(group->DebugName) &&
               isReadable(group->NameSeed) && AllWhere(group->Units, [&](const TUnit* unit) {
                   return isReadable(unit->Name) && isReadable(unit->ShortName) && isReadable(unit->LeaderTitle) &&
                          isReadable(unit->CreationName) && isReadable(unit->CombiName) && isReadable(unit->GHQText) &&
                          isReadable(unit->HQLink) && isReadable(unit->ForceName) && isReadable(unit->SpareText1) &&
                          AllWhere(unit->Elements, [&](const TSubUnit* element) { return isReadable(element->Name); });
               });
    });
}

bool KnowsTroopsOf(const TFaction& faction, const TFaction& request) {
    const auto known = ListElements(faction), listed = ListElements(request);
    return known.empty() || std::ranges::any_of(listed, [&](const auto& each) { return known.contains(each.first); }) ||
           std::ranges::all_of(listed, [](const auto& each) { return each.second->Refit == 1; });
}

const TUnit* FindMisplacedUnit(const TFaction& faction, const TFaction& request) {
    const auto known = ListElements(faction);
    int redeployed = 0;
    const auto standsWhereItCan = [&](const TUnit* requested) {
        const int region = requested->StartSubSpace, from = requested->RedeployRegion;
        // Nothing for one that was just formed.
        const TUnit* unit = faction.GetUnitByUID(requested->UID);
        if (unit ? unit->StartSubSpace == region && unit->RedeployRegion == from : from == NoUID) return true;
        return (!unit || unit->StartSubSpace == from) && CanRedeployUnits(faction, from, region) &&
               AllWhere(requested->Elements,
                        [&](const TSubUnit* listed) {
                            const auto element = known.find(listed->UID);
                            return element == known.end() || faction.CanRedeployElement(*element->second);
                        }) &&
               ++redeployed <= faction.GetRedeploysLeft();
    };
    const auto units = request.GetAllUnits();
    const auto misplaced = std::ranges::find_if_not(units, standsWhereItCan);
    return misplaced == units.end() ? nullptr : *misplaced;
}

void VetNationalOrders(TFaction& faction, const TKnownOrders& known) {
    VetMarketOrders(*faction.Trade.SellOffers, faction.UID);
    VetMarketOrders(*faction.Trade.BuyRequests, faction.UID);
    VetTaxes(faction, known.TaxLevels);
    VetPercentages(faction);
    VetActors(faction, known.BuiltActors);
    VetDecisions(faction, known.TakenDecisions);
}
