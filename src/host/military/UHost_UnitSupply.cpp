// Feeding the units: what they draw from the regions and from each other, what they pillage, and what hunger costs.
#include "factions/messages/UNews.h"
#include "forces/UForceRules.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "host/military/UMilitaryPhase.h"
#include "world/map/URegionDefs.h"
#include "world/weather/UWeather.h"

namespace {

constexpr int MaxRefillPasses = 100;
/// Percent a turn.
constexpr int PillageRecoveryChance = 33;
/// The nearest neighbours for this move type are served first.
constexpr int WagonMoveType = 6;

// --- What both sets of rules share

/// In list order. The visit must not add or remove anything.
template <class Visit>
void ForEachUnit(Visit visit) {
    for (const TFaction* faction : *GameSim->Factions)
        for (TGroup* group : faction->Groups)
            for (TUnit* unit : group->Units) visit(*unit, *group);
}

void ShareWithinGroups() {
    for (const TFaction* faction : *GameSim->Factions)
        for (TGroup* group : faction->Groups) group->ShareSupply();
}

void MarkSupplied(TUnit& unit) {
    unit.Supplied = 1;
    for (TSubUnit* element : unit.Elements) element->UnsupplyCount = 0;
}

/// False when it carries too little.
bool Eat(TUnit& unit, SkipRolls skipRolls) {
    if (!unit.HasSupplyExcess()) return false;
    unit.ConsumeSupplies(SupplyType::General, skipRolls);
    return true;
}

/// A unit eats once a turn, as soon as it carries enough. False while it is hungry.
bool EatRations(TUnit& unit) {
    if (unit.IsSupplied()) return true;
    if (!Eat(unit, SkipRolls::No)) return false;
    MarkSupplied(unit);
    return true;
}

/// Not who sits behind walls that are closed to the neighbours.
bool CanBeServed(const TGroup& group, const TRegion& source, const TRegion& view) {
    return &view == &source || !view.Contested || !group.IsSheltered();
}

/// Serves the units in `view` in random order, pass after pass, until the source is empty or nobody takes anything.
template <class HasSupply, class Serve>
void Refill(const TRegion& source, const TRegion& view, HasSupply hasSupply, Serve serve) {
    bool served = true;
    for (int pass = 0; pass < MaxRefillPasses && served && hasSupply(); ++pass) {
        TRandomPntBag<TUnit> waiting;
        for (const TGroup* group : view.Groups) {
            if (!CanBeServed(*group, source, view)) continue;
            for (TUnit* unit : group->Units)
                if (unit->NeedsSupplies()) waiting.Add(unit);
        }
        served = false;
        while (!waiting.IsEmpty() && hasSupply()) served |= serve(*waiting.DrawOnce());
    }
}

/// The neighbours with troops that wagons can get to, the nearest first. Out of a besieged port only ships are fed.
std::vector<TRegion*> NeighboursToServe(TRegion& source) {
    source.BuildNeighbourList(CreateViews::No);
    source.SortListLinks(WagonMoveType);
    std::vector<TRegion*> neighbours = source.Neighbours;
    std::erase_if(neighbours, [&](const TRegion* view) {
        const bool isShutIn = source.Contested && (!source.HarborOperating || RegionDefs.IsLandRegion(view->UID));
        return isShutIn || view->Groups.empty() || view->GetOwnerControl() < supMinCtrlForMoving ||
               source.GetFaction().IsLinkCut(source.UID, view->UID);
    });
    return neighbours;
}

/// Ships take on ammunition only where it lies.
bool GetsAmmoFrom(const TRegion& source, const TRegion& view, const TUnit& unit) {
    return &view == &source || unit.GetKind() == ForceKind::Land;
}

bool GivesSupply(const TFaction& giver, const TFaction& receiver) {
    return &giver == &receiver || giver.GivesSupplyTo(receiver);
}

bool IsPillager(const TUnit& unit) {
    return unit.HasElementWithAttribute("*pillage*") || unit.HasElementWithAttribute("*fullpillage*");
}

void RecoverFromPillage(int worstHarshness, int chance) {
    for (TRegionCmn* region : *GameSim->Regions) {
        if (region->Forage == 0 || !GameSim->Weather->IsGrowthTurn(region->UID, GameSim->CurrentTurn)) continue;
        if (GameSim->Weather->GetHarshness(region->UID) > worstHarshness || Dice(100) > chance) continue;
        region->SetForage(0);
        LogDebug({"Region", region->Name, "recovered from pillage"});
    }
}

enum class ReportHits : bool { No, Yes };

void StarveUnit(TUnit& unit, TGroup& group, ReportHits report) {
    TFaction& faction = FactionOf(group);
    const int hits = unit.ApplyUnsuppliedHitLoss(group.StartSubSpace);

    const TLossScope losses(faction, LossCause::OutOfSupply);
    if (unit.RemoveDestroyedElements(UpdateGroup::No) == DamageResult::Survives) {
        if (hits > 0 && report == ReportHits::Yes)
            faction.Events->AddMessage(News::HungerHits, group.StartSubSpace, {unit.GetDisplayName(), Concat(hits)});
        return;
    }
    faction.NoteModelSeen(unit);
    group.RemoveUnit(unit);
}

/// Asked of the first unit that eats at all: a commander needs nothing.
bool FindsSupplies(const TGroup& group) {
    const auto eats = [](const TUnit* unit) { return unit->GetTotalSupUsage(SupplyType::General) > 0; };
    const auto first = std::find_if(group.Units.begin(), group.Units.end(), eats);
    return first != group.Units.end() && (*first)->IsSupplied();
}

/// Whether each unit carries this turn's ration and the next. Then all will last for both, since nobody shares out what
/// he needs himself.
bool CarriesTwoRations(const TGroup& group) {
    const int percent = group.GetSupUsageModifier();
    return AllWhere(group.Units, [percent](TUnit& unit) {
        const int first = SumOver(unit.Elements, [&](const TSubUnit* each) {
            return Round(GetMeal(each->GetSupplyUsageRounded(), percent));
        });
        return unit.GetSupExcess(SupplyType::General, Redistribute::No) >= first;
    });
}

/// Whether all its units would eat for so many turns from what they carry, sharing it as they do.
bool WillLast(TGroup& group, int turns) {
    constexpr int TSubUnit::* Stocks[] = {&TSubUnit::SupplyGen, &TSubUnit::SupplyAmmo, &TSubUnit::SupplyPower};
    std::vector<int> before;
    for (const TSubUnit* element : group.Elements())
        for (const auto stock : Stocks) before.push_back(element->*stock);

    std::vector<TUnit*> hungry;
    const auto eat = [&] { std::erase_if(hungry, [](TUnit* unit) { return Eat(*unit, SkipRolls::Yes); }); };
    for (int turn = 1; turn <= turns && hungry.empty(); ++turn) {
        if (turn > 1) group.ShareSupply();
        hungry = group.Units.Snapshot();
        eat();
        if (turn == turns && hungry.empty()) break;
        group.ShareSupply();
        eat();
    }

    auto stored = before.begin();
    for (TSubUnit* element : group.Elements())
        for (const auto stock : Stocks) element->*stock = *stored++;
    return hungry.empty();
}

void StarveGroup(TGroup& group, ReportHits report) {
    if (group.GetSupplyState() == SupplyState::AllSupplied) return;
    const std::string name = group.GetName();
    const bool besieged = group.IsBesieged();
    TRegionCmn& region = RecordOf(group);
    TGameEvents& events = *FactionOf(group).Events;

    for (TUnit* unit : LastToFirst(group.Units))
        if (!unit->IsSupplied()) StarveUnit(*unit, group, report);

    if (RemoveIfEmpty(group)) {
        events.MakeDeadNoSupplyEvent(name, region.UID);
        region.GarrisonLost |= besieged;
        return;
    }
    group.Update(UpdateLevel::Full);
    if (FindsSupplies(group))
        events.MakePartialSupplyEvent(name, region.UID);
    else
        events.MakeOutOfSupplyEvent(name, region.UID);
}

// --- Advanced supply: stocks in the regions

void TopUp(TUnit& unit) {
    unit.AddSupplies(SupplyType::General, 20);
    unit.AddSupplies(SupplyType::Ammo, 10);
    unit.AddSupplies(SupplyType::Power, 5);
}

/// A colony feeds a few elements for each of its structures, and more of them by chance.
bool IsFedByColony(const TRegion& view, SkipRolls skipRolls) {
    constexpr int ElementsPerStructure = 3;
    const TRegionCmns& regions = *GameSim->Regions;
    if (rulColonialMode < RuleMode::Simple || !regions.IsColonialRegion(view.UID)) return false;
    const int structures = regions.CountCityScapeStructures(view.UID) + regions.CountCountrySideStructures(view.UID);
    const int fed = view.GetFaction().AILevel + ElementsPerStructure * structures;
    const int present = view.CountMatchingElements({EveryMember});
    return fed >= present || (skipRolls == SkipRolls::No && Dice(100) <= fed * 100.0 / present);
}

bool IsFedForFree(const TUnit& unit, const TGroup& group, SkipRolls skipRolls = SkipRolls::No) {
    const TRegion& view = ViewOf(group);
    const TFaction& faction = view.GetFaction();
    if (rulEasySupply ? !group.IsBesieged() && view.HasStructures() : view.GetCmn().IsBlocked()) return true;
    if (GameSim->IsTutorial || faction.IsTribal()) return true;
    if (unit.GetKind() == ForceKind::Naval && Contains(GameSim->Host->OMBRegions, view.UID) &&
        (faction.IsComputerPlayer() || OMBHandling != 0 || rulEconomyMode == RuleMode::Advanced))
        return true;
    return IsFedByColony(view, skipRolls);
}

void TestSupply(TUnit& unit, const TGroup& group) {
    if (rulEasySupply) TopUp(unit);
    if (unit.IsSupplied()) return;
    if (IsFedForFree(unit, group)) {
        if (FactionOf(group).IsTribal()) TopUp(unit);
        MarkSupplied(unit);
    } else {
        EatRations(unit);
    }
}

void RefillFromStocks(const TRegion& source, const TRegion& view) {
    TRegionCmn& stocks = source.GetCmn();
    auto serve = [&](TUnit& unit) {
        bool tookAny = false;
        for (int type = 0; type < SupplyType::Count; ++type) {
            if (type == SupplyType::Ammo && !GetsAmmoFrom(source, view, unit)) continue;
            const int room = unit.GetTotalSuppliesStorage(type) - unit.GetTotalCurrentSupplies(type);
            const int amount = std::min(room, stocks.GetStock(type));
            if (amount < 1) continue;
            unit.AddSupplies(type, amount);
            stocks.SetStock(type, stocks.GetStock(type) - amount);
            tookAny = true;
            if (&view == &source) continue;
            stocks.SupplyFlow.LandSent[type] += amount;
            view.GetCmn().SupplyFlow.LandReceived[type] += amount;
        }
        TestSupply(unit, *unit.GetParentGroup());
        return tookAny;
    };
    Refill(source, view, [&] { return GameSim->Regions->HasStock(source.UID); }, serve);
}

/// Only where no stores are at hand.
bool DrawsOnNeighbours(const TRegion& view) {
    return !view.HasSupplyStock(TRegion::Access::SupplyRight);
}

void DrawOnStocks(const TFaction& faction) {
    constexpr auto Allowed = TRegion::Access::SupplyRight;
    const std::vector<TRegion*> views = faction.Regions->Snapshot();
    for (const TRegion* view : views)
        if (!view->Groups.empty() && view->HasStocks(Allowed)) RefillFromStocks(*view, *view);
    for (TRegion* source : views) {
        if (!source->HasStocks(Allowed)) continue;
        for (const TRegion* neighbour : NeighboursToServe(*source))
            if (DrawsOnNeighbours(*neighbour)) RefillFromStocks(*source, *neighbour);
    }
}

/// The supply units of a group give a little to each receiver in turn, while the group has `ownPercent` left.
void HandOver(TGroup& giver, int type, const TListGroups& receivers, int ownPercent) {
    constexpr int PointsAtATime = 5, WellSuppliedPercent = 75;
    for (bool gave = true; gave;) {
        gave = false;
        for (TGroup* receiver : receivers) {
            if (!receiver->HasFreeStorage(type) || receiver->GetSupplyPercent(type) > WellSuppliedPercent) continue;
            const int carried = giver.GetSourceCurrentSupplies(type);
            if (carried < 1 || giver.GetSupplyPercent(type) < ownPercent) return;
            giver.TransferSupply(*receiver, type, SourcesOnly::Yes, PointsAtATime);
            gave |= giver.GetSourceCurrentSupplies(type) < carried;
        }
    }
}

bool CanReachInRegion(const TGroup& giver, const TGroup& receiver) {
    return !receiver.IsBesieged() || giver.IsSheltered();
}

/// Ships get into a besieged port.
bool CanReachNextDoor(const TGroup& giver, const TGroup& receiver) {
    const TRegion& view = ViewOf(receiver);
    return !receiver.IsNaval() && !giver.IsBesieged() && view.GetOwnerControl() >= supMinCtrlForMoving &&
           !FactionOf(giver).IsLinkCut(giver.StartSubSpace, view.UID) &&
           (!receiver.IsBesieged() || (!giver.IsLand() && view.HarborOperating));
}

struct TSharingRule {
    int RangeInLinks;
    int GiverKeepsPercent;
    bool (*CanReach)(const TGroup& giver, const TGroup& receiver);
};
constexpr TSharingRule WithinRegion{0, 26, CanReachInRegion}, WithNeighbours{1, 51, CanReachNextDoor};

void ShareBetweenGroups(const TSharingRule& rule) {
    for (const TFaction* faction : *GameSim->Factions) {
        for (TGroup* giver : faction->Groups) {
            if (giver->CountSupplySources() == 0) continue;
            TListGroups receivers = rule.RangeInLinks == 0
                                        ? RecordOf(*giver).Groups
                                        : GameSim->Regions->GetGroupsInRange(giver->StartSubSpace, AnyKind,
                                                                             Relation::Any, faction, rule.RangeInLinks);
            std::erase_if(receivers, [&](const TGroup* group) {
                return group == giver || !GivesSupply(*faction, FactionOf(*group)) || !rule.CanReach(*giver, *group);
            });
            for (int type = 0; type < SupplyType::Count; ++type)
                HandOver(*giver, type, receivers, rule.GiverKeepsPercent);
        }
    }
}

void LiveOffTheLand(TUnit& unit, const TGroup& group) {
    constexpr int ChancePerLevel = 10, BestChance = 90, LoyaltyPerLevel = 10, BaseResistance = 4;
    const bool hungry = !unit.IsSupplied();
    if ((!hungry && !IsPillager(unit)) || RegionDefs.IsWaterRegion(group.StartSubSpace)) return;

    const TRegion& view = ViewOf(group);
    const int level = view.GetSupplyLevel();
    if (hungry && level > 0 && Dice(100) <= std::min(BestChance, ChancePerLevel * level)) MarkSupplied(unit);

    TRegionCmn& region = view.GetCmn();
    if (region.IsPillaged() || !view.GetFaction().IsAtWarWith(region.Owner)) return;
    const int resistance = BaseResistance + level + (GameSim->LoyaltyRule ? view.GetLoyalty() / LoyaltyPerLevel : 0);
    if (unit.HasElementWithAttribute("*fullpillage*") || double(group.GetSupUsageFactor()) / resistance >= Dice(100))
        region.SetForage(1);
}

// --- Simple supply: each region feeds so many units a turn

void RefillFromRegion(TRegion& source, const TRegion& view) {
    constexpr int SupplyPerPoint = 5, AmmoPerPoint = 2;
    auto serve = [&](TUnit& unit) {
        const bool fromStructures = source.ConsumeSupply(1);
        if (!fromStructures && (unit.GetParentGroup()->IsBesieged() || source.GetCmn().IsPillaged())) return false;
        unit.Foraged |= !fromStructures;
        unit.AddSupplies(SupplyType::General, SupplyPerPoint);
        if (fromStructures && source.HasFillAmmoStructure() && GetsAmmoFrom(source, view, unit))
            unit.AddSupplies(SupplyType::Ammo, AmmoPerPoint);
        EatRations(unit);
        return true;
    };
    Refill(source, view, [&] { return source.GetAvailableSupply() > 0; }, serve);
}

void AskOwnerForSupply(TRegion& view) {
    const TFaction& guest = view.GetFaction();
    const TFaction* owner = view.GetCmn().Owner;
    if (!owner || owner == &guest || !owner->GivesSupplyTo(guest)) return;
    TRegion& ownersView = owner->Regions->At(view.UID);
    // An owner whose own troops are still to be served keeps half.
    const int gift = ownersView.GetStructureSupply() / (guest.UID < owner->UID ? 2 : 1);
    ownersView.ConsumeSupply(gift);
    view.ConsumeSupply(-gift);
    LogDebug({"Supply phase", owner->GetName(), "gifting", gift, "to", guest.GetName(), "in region", view.Name});
}

void DrawOnRegion(TRegion& source) {
    if (!source.Groups.empty() && source.GetAvailableSupply() < 1) AskOwnerForSupply(source);
    RefillFromRegion(source, source);
    if (source.GetAvailableSupply() < 1) return;
    for (const TRegion* neighbour : NeighboursToServe(source))
        if (neighbour->GetAvailableSupply() < 1) RefillFromRegion(source, *neighbour);
}

void PillageByForagers(const TRegion& view) {
    constexpr int SparedFromLoyalty = 75;
    if (view.Groups.empty() || !GameSim->LoyaltyRule || view.GetLoyalty() >= SparedFromLoyalty) return;
    if (!RegionDefs.IsLandRegion(view.UID)) return;
    for (const TGroup* group : view.Groups) {
        for (const TUnit* unit : group->Units) {
            if (!unit->Foraged && !IsPillager(*unit)) continue;
            if (Dice(100) > double(group->GetSupUsageFactor()) / std::max(1, view.GetSupplyLevel())) continue;
            view.GetCmn().SetForage(1);
            LogDebug({"Region", view.Name, "is pillaged"});
        }
    }
}

// --- What the next turn will bring

/// Its own stores, and what it yields before they are handed out.
int GetStoresOfNextTurn(int region) {
    return GameSim->Regions->GetItem(region).SupplyStock + GameSim->Regions->CalcProductionOf(region).Supply;
}

/// What a force lacks for a ration, once all have taken theirs who are served before it. Nations come one after the
/// other, each first with its forces in the region and then with those next door.
class TTable {
public:
    explicit TTable(const TGroup& group) : Group(group), Lacking(group.GetTotalSupUsage(SupplyType::General)) {}

    void AddStoresOf(int region) { Lacking -= ServeOthers(region, GetStoresOfNextTurn(region)); }

    bool Feeds() const { return Lacking <= 0; }

    /// What has to be brought to where it stands, since others take from that first.
    int GetLackingHere() {
        constexpr int plenty = 1'000'000'000;
        return Lacking + plenty - ServeOthers(Group.StartSubSpace, plenty);
    }

private:
    /// Gives what they leave.
    int ServeOthers(int region, int stores) {
        for (const TFaction* nation : *GameSim->Factions) {
            const bool isOwn = nation == &FactionOf(Group);
            TRegion* source = nation->Regions->Find(region);
            if (source && GameSim->Regions->HasSupplyRight(*nation, region)) {
                Serve(*source, *source, stores);
                if (!isOwn || region != Group.StartSubSpace)
                    for (const TRegion* neighbour : NeighboursToServe(*source))
                        if (IsServedFromNextDoor(*neighbour)) Serve(*source, *neighbour, stores);
            }
            if (isOwn || stores <= 0) break;
        }
        return stores;
    }

    /// The stores where the group itself stands are the first to be used up.
    bool IsServedFromNextDoor(const TRegion& view) const {
        return view.UID == Group.StartSubSpace || DrawsOnNeighbours(view);
    }

    void Serve(const TRegion& source, const TRegion& view, int& stores) {
        for (const TGroup* guest : view.Groups) {
            if (stores <= 0) return;
            if (guest == &Group || !CanBeServed(*guest, source, view)) continue;
            const auto [place, isNew] = Wanted.try_emplace(guest);
            int& wanted = place->second;
            if (isNew) wanted = GetHelping(*guest);
            const int taken = std::min(wanted, stores);
            wanted -= taken;
            stores -= taken;
        }
    }

    /// All eat, and fill up. Whoever is too hungry to have eaten before he is served fills up again after that, but
    /// only when the others of his nation have been served too.
    int GetHelping(const TGroup& guest) const {
        const int ration = guest.GetTotalSupUsage(SupplyType::General);
        const int carried = guest.GetTotalCurrentSupplies(SupplyType::General);
        const bool eatsBefore = carried >= ration || guest.FactionUID != Group.FactionUID;
        return std::max(0, guest.GetTotalSuppliesStorage(SupplyType::General) - carried + (eatsBefore ? ration : 0));
    }

    const TGroup& Group;
    std::map<const TGroup*, int> Wanted; ///< by those who are served before it
    int Lacking;
};

/// Whether it can draw on enough stores next turn, or needs none.
bool IsFedWhereItStands(const TGroup& group) {
    if (AllWhere(group.Units, [&](const TUnit& unit) { return IsFedForFree(unit, group, SkipRolls::Yes); }))
        return true;
    TRegion& view = ViewOf(group);
    TTable table(group);
    if (GameSim->Regions->HasSupplyRight(view.GetFaction(), view.UID)) table.AddStoresOf(view.UID);
    if (group.IsBesieged() || table.Feeds()) return table.Feeds();

    view.BuildNeighbourList(CreateViews::No);
    for (TRegion* source : view.Neighbours) {
        if (!GameSim->Regions->HasSupplyRight(view.GetFaction(), source->UID) ||
            GetStoresOfNextTurn(source->UID) <= 0 || !Contains(NeighboursToServe(*source), &view))
            continue;
        table.AddStoresOf(source->UID);
        if (table.Feeds()) return true;
    }
    return CanWagonsBring(table.GetLackingHere(), view);
}

/// The depots around a sea serve it only if their nation controls it, which no fleet brings about.
bool IsOutOfReachAtSea(const TGroup& group) {
    return RegionDefs.IsWaterRegion(group.StartSubSpace) && ViewOf(group).GetOwnerControl() < supMinCtrlForMoving;
}

} // namespace

void WarnOfHunger(TGroup& group) {
    if (rulSupply < SupplyMode::Stocks || !IsSupplyTurn() || group.GetSupplyState() != SupplyState::AllSupplied) return;
    if (CarriesTwoRations(group) || WillLast(group, 2) || IsFedWhereItStands(group)) return;
    const bool atSea = IsOutOfReachAtSea(group);
    const TNewsKind& warning = !WillLast(group, 1)  ? (atSea ? News::LastSeaRations : News::LastRations)
                               : group.IsBesieged() ? News::SiegeRations
                               : atSea              ? News::LowSeaRations
                                                    : News::LowRations;
    FactionOf(group).Events->AddMessage(warning, group.StartSubSpace, {group.GetName(), RecordOf(group).Name});
}

bool THost::CheckAdvResupplyUnits() {
    if (rulSupply < SupplyMode::Stocks || !IsSupplyTurn()) return true;
    return Phase("CheckAdvResupplyUnits", [] {
        ForEachUnit([](TUnit& unit, const TGroup& group) {
            unit.Supplied = 0;
            TestSupply(unit, group);
        });
        ShareWithinGroups();
        RecoverFromPillage(Harshness::Harsh, PillageRecoveryChance * NumTurnsInRow);

        for (const TFaction* faction : *GameSim->Factions) DrawOnStocks(*faction);
        ShareBetweenGroups(WithinRegion);
        ShareBetweenGroups(WithNeighbours);
        ShareWithinGroups();
        ForEachUnit(TestSupply);

        ForEachUnit(LiveOffTheLand);
        ShareWithinGroups();
        ForEachGroup([](TGroup& group) { StarveGroup(group, ReportHits::Yes); });
    });
}

bool THost::CheckUnitsSupply() {
    if (rulSupply != SupplyMode::Simple) return true;
    return Phase("CheckUnitsSupply", [] {
        ForEachUnit([](TUnit& unit, const TGroup&) {
            unit.Supplied = 0;
            unit.Foraged = false;
            EatRations(unit);
        });
        ShareWithinGroups();

        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* view : faction->Regions->Snapshot()) DrawOnRegion(*view);
        ForEachUnit([](TUnit& unit, const TGroup&) { unit.Foraged |= !EatRations(unit); });
        ShareWithinGroups();
        ForEachGroup([](TGroup& group) { StarveGroup(group, ReportHits::No); });

        RecoverFromPillage(Harshness::None, PillageRecoveryChance);
        for (const TFaction* faction : *GameSim->Factions)
            for (const TRegion* view : faction->Regions->Snapshot()) PillageByForagers(*view);
    });
}
