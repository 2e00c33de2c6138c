// Troops that appear without an order: replacements for lost elements, and the garrisons of towns and forts.
#include "foundation/texts/ULabels.h"
#include "host/military/UMilitaryPhase.h"

namespace {

/// The values of rulAutoGarrison.
constexpr int PermanentGarrisons = 1, TemporaryGarrisons = 2;
constexpr int SupplyPerWeight = 10;
constexpr int SupplyForGarrison = 25, ControlForGarrison = 51;

// --- Replacements

bool TakesReplacements(const TGroup& group) {
    const TRegion& region = ViewOf(group);
    if (!region.GetFaction().IsComputerPlayer() && HardAttrition > 0 && !region.FindDepot()) return false;
    if (group.IsNaval() && (group.IsMoving() || !region.HarborOperating ||
                            (rulSupply >= SupplyMode::Stocks && group.Posture != Posture::Passive)))
        return false;
    // Irregulars find their men anywhere.
    return region.CanRecoverKind(group.GetKind()) || !AnyWhere(group.Units, [](TUnit* unit) {
               return !unit->IsLeaderOnly() && unit->GetSubType() != SubType::Irregular;
           });
}

int ClaimOf(const TUnit& unit, const TGroup& group) {
    const int claim = std::max(Round(1.0 * ViewOf(group).GetAvailableSupply() / SupplyPerWeight),
                               unit.GetLeaderRank() * unit.GetReplacementFactor());
    // A region that has nothing to spare must not keep a unit out of the draw altogether.
    return std::max(1, claim) * std::max(1, InfluenceOfCommander(group));
}

int ReplacementsPerTurn(const TUnit& unit, const TFaction& faction) {
    constexpr int ModifierByClass[] = {Modifier::ReplacementsLand, Modifier::ReplacementsAir,
                                       Modifier::ReplacementsNaval};
    const int modelClass = unit.GetUnitDef().GetClass();
    return 1 + (IsIndexOf(modelClass, ModifierByClass) ? faction.FM_GetFacModValue(ModifierByClass[modelClass]) : 0);
}

/// Gives the number of elements that it got.
int Refill(TUnit& unit, TFaction& faction) {
    const int limit = ReplacementsPerTurn(unit, faction);
    int received = 0;
    for (int family = 0; family < TReplacementRecord::SlotCount && received < limit; ++family) {
        const TModel* model = IsValidModelFamily(family) ? Models.TryGet(unit.GetMissingModel(family)) : nullptr;
        if (!model || faction.GetRemplNumber(model->NationTag, family, ReplacementList::Current) <= 0) continue;
        TSubUnit* element = unit.ReinforceFamily(family);
        if (!element) continue;
        ++received;
        faction.ChangeRemplNumber(model->NationTag, family, ReplacementList::Current, -1);
        if (rulEconomyMode < RuleMode::Advanced)
            faction.Events->MakeRplReceivedEvent(unit.GetDisplayName(), element->GetName(), unit.StartSubSpace);
        if (element->IsNavalClass() && rulSupply >= SupplyMode::Stocks) {
            element->SetHits(1);
            element->SetCohesion(1);
            unit.SetElementsMarked(true);
        }
    }
    if (received > 0) unit.GetParentGroup()->Update(UpdateLevel::Values);
    return received;
}

void HandOutReplacements(TFaction& faction) {
    const auto poolLasts = [&] { return faction.HasReplacements(ReplacementList::Current); };
    if (!poolLasts()) return;
    int received = 0;
    for (int posture : {Posture::Passive, Posture::Defensive, Posture::Offensive}) {
        TRandomPntBag<TUnit> claimants;
        for (const TGroup* group : faction.Groups) {
            if (group->Posture != posture || !TakesReplacements(*group)) continue;
            for (TUnit* unit : group->Units)
                if (unit->IsSupplied() && unit->HasMissingElements())
                    claimants.Add(unit, LargeBag::Yes, ClaimOf(*unit, *group));
        }
        while (!claimants.IsEmpty() && poolLasts()) received += Refill(*claimants.DrawOnce(), faction);
    }
    if (const TRegion* capital = faction.Territory.CapitalRegion;
        capital && received > 0 && rulEconomyMode >= RuleMode::Advanced)
        faction.Events->AddMessage(News::ReplacementsReceived, capital->UID, {Concat(received)});
}

/// Whoever has no replacements ready learns it before his army has bled out.
void WarnOfEmptyPool(TFaction& faction) {
    constexpr int HitsWorthAWarning = 60;
    if (faction.IsComputerPlayer() || rulEconomyMode < RuleMode::Advanced) return;
    faction.CalcReplacements();
    std::set<std::string> lacking; // the troops of two nations have the same names
    for (const TReplacementRecord& missing : faction.ListMissingElements(faction.ReplacementMaximaText()))
        for (int family = 0; family < TReplacementRecord::SlotCount; ++family)
            if (missing.Slots[family] >= HitsWorthAWarning &&
                faction.GetRemplNumber(missing.Key, family, ReplacementList::Current) == 0)
                lacking.insert(ModelFamilyLabel(family));
    if (!lacking.empty())
        faction.Events->AddMessage(News::ReplacementsLacking, NoUID,
                                   {Join(Lines(lacking.begin(), lacking.end()), ", ")});
}

// --- Garrisons

TGarrisonInfo GarrisonRuleFor(const TStructure& structure, const TFaction& faction, int regionUID) {
    const TGarrisonInfo rule = faction.GetGarrisonInfo(regionUID, structure.GetKind(), GarrisonMatch::Strict);
    if (rule.UnitDefUID != NoUID && rule.Chance >= 1) return rule;
    return faction.GetGarrisonInfo(regionUID, structure.GetKind(), GarrisonMatch::AnyType);
}

bool CanFeedGarrison(const TRegionCmn& region) {
    return rulSupply < SupplyMode::Stocks || region.SupplyStock >= SupplyForGarrison;
}

bool MayGetPermanentGarrison(const TRegion& view) {
    return view.HasStructures() && !view.GetCmn().IsBlocked() && view.GetOwnerControl() >= ControlForGarrison &&
           !view.Contested && CanFeedGarrison(view.GetCmn());
}

const TStructure* FindPlaceToGuard(const TRegion& view) {
    const TStructure* place = view.FindFort() ? view.FindFort() : view.FindCity();
    return place && place->Level >= stcCityMaxLevel / 3 ? place : view.FindDepot();
}

bool IsGuarded(const TRegion& view, const TUnitDef& garrison) {
    return view.CountUnitsOfDef(garrison, TRegion::WithCombined::No) > 0 ||
           AnyWhere(view.Groups, [](TGroup* group) { return group->HasFixedUnit() && group->CountLineUnits() > 0; });
}

void RaisePermanentGarrison(TRegion& view, TArrivals& arrivals) {
    TFaction& faction = view.GetFaction();
    const TStructure* place = FindPlaceToGuard(view);
    const TGarrisonInfo rule = place ? GarrisonRuleFor(*place, faction, view.UID) : TGarrisonInfo{};
    const TUnitDef* def = UnitDefs.TryGet(rule.UnitDefUID);
    if (!def || rule.Chance < 1 || IsGuarded(view, *def)) return;
    if (def->Models.empty())
        return LogMsg({"THost.CheckPermAutoGarrisons", "UnitDef", def->UID, def->Name, "has no model!"}, Error);

    const TModel& model = Need(def->GetFirstModel(), "model");
    const int pool = faction.GetRemplNumber(model.NationTag, model.Family, ReplacementList::Current);
    if (pool == 0) return;
    const int roll = Dice(100);
    THost::Log({"CheckPermAutoGarrisons", "Checking Unit creation:", def->UID, def->Name,
                "Chance per RPL:", rule.Chance, "RPL total:", pool, "Dice Rolled:", roll});
    if (pool * rule.Chance < roll) return;

    TGroup& group = RaiseGroup(view, ForceKind::Land, Shelter::InStructure, Round(faction.GetMaxEntrenchLevel() / 2.0));
    TUnit& unit = RaiseUnit(group, def->UID);
    group.SetUnitsFixed(FixedForGood);
    faction.ChangeRemplNumber(model.NationTag, model.Family, ReplacementList::Current, -1);
    THost::Log({"Created Unit:", unit.GetName(), "in group", group.GetName()});
    arrivals.Add(unit, view.UID);
}

bool IsHarborThreatened(const TStructure* harbor, int regionUID) {
    return harbor && harbor->Faction && GameSim->Regions->HasEnemyNavalPresence(*harbor->Faction, regionUID);
}

bool CallsOutMilitia(const TStructure& structure, const TFaction& faction, const TRegionCmn& region) {
    const TRegionCmns& regions = *GameSim->Regions;
    if (region.GarrisonLost && (structure.IsExclusive() || region.Owner == &faction)) return false;
    const bool threatened = regions.GetEnemyPower(faction, region.UID, CountTrenches::No, OnlySeen::No, AnyKind) >= 1 ||
                            (structure.IsHarbor() && IsHarborThreatened(&structure, region.UID));
    return threatened && (CanFeedGarrison(region) || regions.IsColonialRegion(region.UID));
}

/// A garrison value of 100 is one unit.
int RollMusterSize(const TStructure& structure) {
    constexpr int MostUnits = 100;
    const int value = std::min(structure.GetGarrison() * (structure.IsFort() ? structure.Level : 1), 100 * MostUnits);
    return value / 100 + (value % 100 > 0 && value % 100 >= Dice(100) ? 1 : 0);
}

TGroup& MusterPlace(TRegion& view, const TStructure& structure, int day) {
    const auto isMuster = [](TGroup* group) { return !group->IsEmpty() && group->GetUnit(0)->IsTemporaryGarrison(); };
    if (TGroup* group = FirstWhere(view.Groups, isMuster)) return *group;
    TFaction& faction = view.GetFaction();
    faction.Events->AddMessage(News::GarrisonMusters, view.UID, {structure.Name, view.Name, Concat(day)});
    return RaiseGroup(view, ForceKind::Land, Shelter::InStructure, faction.GetMaxEntrenchLevel());
}

void Muster(const TStructure& structure, TFaction& faction, int regionUID, int day) {
    const TGarrisonInfo rule = GarrisonRuleFor(structure, faction, regionUID);
    const TUnitDef* def = UnitDefs.TryGet(rule.UnitDefUID);
    if (!def) return;
    if (def->UID == 0 && FullDebug)
        LogMsg({"THost.CheckTemporaryAutoGarrisons", "This structure generates an unknown garrison", structure.Name,
                "for nation", faction.GetName()},
               Error);
    const int count = Dice(100) < structure.Level * rule.Chance ? RollMusterSize(structure) : 0;
    if (count <= 0) return;

    TGroup& group = MusterPlace(faction.Regions->At(regionUID), structure, day);
    for (int number = 1; number <= count; ++number) {
        TUnit& unit = RaiseUnit(group, def->UID);
        unit.SetName(Concat(number, ".", def->Name, " ", structure.Name));
        unit.ShelterStructureUID = structure.UID;
        unit.Fixed = FixedForGood;
    }
    group.ClearSpecOrderCache();
    group.SetName(Concat(faction.GetDetachName(), " ", structure.Name));
    THost::Log({"CheckTempAutoGarrisons", "Created", count, "Unit(s) of type:", def->UID, def->Name, "in group",
                group.UID, group.GetName()});
}

void RaiseTemporaryGarrisons(const TRegionCmn& region, int day) {
    if (region.Structures.IsEmpty() || region.IsBlocked()) return;
    if (region.Groups.empty() && !IsHarborThreatened(region.Structures.FindHarbor(), region.UID)) return;
    if (region.Owner && region.Owner->Regions->At(region.UID).WasBesieged == 1) return;

    TIntList mustered;
    for (const TGroup* group : region.Groups)
        if (AnyWhere(group->Units, [](TUnit* unit) { return unit->IsTemporaryGarrison(); }))
            mustered.AddUnique(group->FactionUID);
    for (const TStructure* structure : region.Structures.Snapshot()) {
        TFaction* faction = structure->Faction;
        if (structure->GetGarrison() > 0 && faction && faction->GetGarrisonsCount() > 0 &&
            !mustered.Contains(faction->UID) && CallsOutMilitia(*structure, *faction, region))
            Muster(*structure, *faction, region.UID, day);
    }
}

void SendMilitiaHome(TGroup& group) {
    const auto isMilitia = [](TUnit* unit) { return unit->IsTemporaryGarrison(); };
    if (!group.IsLand() || !AnyWhere(group.Units, isMilitia)) return;
    const TRegionCmn& region = RecordOf(group);
    if (GameSim->Regions->GetEnemyPower(FactionOf(group), region.UID, CountTrenches::No, OnlySeen::No,
                                        ForceKind::Land) > 0 ||
        IsHarborThreatened(region.Structures.FindHarbor(), region.UID))
        return;
    for (TUnit* unit : LastToFirst(group.Units))
        if (isMilitia(unit)) DismissUnit(*unit);
}

} // namespace

bool THost::CheckReplacements() {
    return Phase("CheckReplacements", [] {
        for (int turn = 0; turn < NumTurnsInRow; ++turn)
            for (TFaction* faction : *GameSim->Factions) HandOutReplacements(*faction);
        for (TFaction* faction : *GameSim->Factions) WarnOfEmptyPool(*faction);
    });
}

bool THost::CheckPermAutoGarrisons() {
    if (rulAutoGarrison != PermanentGarrisons) return true;
    return Phase("CheckPermAutoGarrisons", [] {
        for (TFaction* faction : *GameSim->Factions) {
            if (!faction->HasReplacements(ReplacementList::Current) || faction->GetGarrisonsCount() == 0) continue;
            TRandomPntBag<TRegion> candidates;
            for (TRegion* view : faction->Regions->Snapshot())
                if (MayGetPermanentGarrison(*view)) candidates.Add(view);
            TArrivals arrivals;
            while (TRegion* view = candidates.DrawOnce()) RaisePermanentGarrison(*view, arrivals);
            arrivals.TellOwner(*faction);
        }
    });
}

bool THost::CheckTempAutoGarrisons() {
    if (rulAutoGarrison != TemporaryGarrisons) return true;
    return Phase("CheckTempAutoGarrisons", [&] {
        for (const TRegionCmn* region : *GameSim->Regions) RaiseTemporaryGarrisons(*region, Day);
    });
}

bool THost::CleanupTempGarrisons() {
    return Phase("CleanupTempGarrisons", [] {
        for (const TFaction* faction : *GameSim->Factions)
            if (faction->GetGarrisonsCount() > 0) ForEachGroupOf(faction->Groups, SendMilitiaHome);
    });
}
