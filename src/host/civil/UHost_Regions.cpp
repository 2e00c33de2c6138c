// The regions at the end of the turn: their shares add up again, owners get their land back, and loyalty tells.
#include "factions/diplomacy/UFreedLand.h"
#include "forces/definitions/UUnitDef.h"
#include "host/civil/UPeoplePhase.h"

namespace {

constexpr int Whole = 100;
/// The control that a legitimate owner gets back each turn from a faction that is at peace with it.
constexpr int PeacefulRecovery = 5;

// --- Shares

int RollShare(int share, int total) {
    return RandomRound(double(share) * Whole / total);
}

/// Control or loyalty: what the factions have of it in a region.
struct TShareKind {
    TFactionShares (TRegionCmns::*List)(int) const;
    int TRegion::* Value;
    void (TRegion::*Set)(int);
};

constexpr TShareKind ControlShares{&TRegionCmns::GetControlList, &TRegion::Control, &TRegion::SetControl};
constexpr TShareKind LoyaltyShares{&TRegionCmns::GetLoyaltyList, &TRegion::Loyalty, &TRegion::SetLoyalty};

/// What the rounding leaves over goes to the faction with most control. False when there is none.
bool ScaleShares(TRegionCmn& region, const TShareKind& kind, const TFactionShares& shares) {
    for (const TFaction* faction : shares.Factions) {
        if (TRegion* view = faction->Regions->Find(region.UID))
            (view->*kind.Set)(RollShare(view->*kind.Value, shares.Total));
        else if (FullDebug)
            THost::Log({"Faction", faction->GetName(), "no infos on region", region.Name}, Warning);
    }
    region.Update(Refresh::Structures);
    const int leftOver = Whole - (region.Commons.*kind.List)(region.UID).Total;
    if (leftOver == 0) return true;

    const TFaction* strongest = region.Commons.GetDominantHostileFaction(region.UID);
    if (!strongest) {
        THost::Log({"no highest controler in region", region.Name});
        return false;
    }
    const auto shareOf = [&](const TFaction* faction) { return faction->Regions->At(region.UID).*kind.Value; };
    // An occupier may have no loyalty to give back.
    if (shareOf(strongest) + leftOver < 0) strongest = *std::ranges::max_element(shares.Factions, {}, shareOf);
    (strongest->Regions->At(region.UID).*kind.Set)(std::max(0, shareOf(strongest) + leftOver));
    region.Update(Refresh::Structures);
    return true;
}

bool NormalizeControl(TRegionCmn& region) {
    const TFactionShares control = region.Commons.GetControlList(region.UID);
    if (control.Total <= Whole) return true;
    LogDebug({"Normalizing control in region", region.Name, "previous value:", control.Total});
    return ScaleShares(region, ControlShares, control);
}

void NormalizeLoyalty(TRegionCmn& region) {
    if (rulSimpleLoyalty) return ClampVar(region.Loyalty, NoLoyalty, Whole);
    const TFactionShares loyalty = region.Commons.GetLoyaltyList(region.UID);
    if (loyalty.Total == Whole || loyalty.Total <= 0) return;
    LogDebug({"Normalizing loyalties in region", region.Name, "previous value:", loyalty.Total});
    ScaleShares(region, LoyaltyShares, loyalty);
}

/// Ethnic groups or religions; the largest takes what the rounding leaves over.
void NormalizePeople(const TRegionCmn& region, TDoubleList& shares, std::string_view logText) {
    int total = 0;
    for (const auto& share : shares) total += share.Value;
    if (total == Whole || total <= 0) return;
    LogDebug({logText, region.Name, "previous value:", total});

    int leftOver = Whole;
    for (auto& share : shares) {
        share.Value = RollShare(share.Value, total);
        leftOver -= share.Value;
    }
    const auto smaller = [](const auto& first, const auto& second) { return first.Value < second.Value; };
    std::max_element(shares.begin(), shares.end(), smaller)->Value += leftOver;
}

// --- Control

void PassControl(TRegion& from, const TFaction& to, int most) {
    const int points = std::min(most, from.Control);
    if (points <= 0) return;
    TRegion& receiver = to.Regions->At(from.UID);
    from.SetControl(from.Control - points);
    receiver.SetControl(receiver.Control + points);
    GameSim->Regions->Update(from.UID);
}

/// As long as nobody holds a town there, the land is his who controls most of it.
void PassControlAndTell(TRegion& from, const TFaction& to, int most) {
    const TFaction* before = from.GetCmn().Owner;
    PassControl(from, to, most);
    from.GetCmn().TellOfNewOwner(before);
}

void TellOfRegion(const TFaction& faction, const TNewsKind& news, const TRegion& region, const TFaction& other) {
    faction.Events->AddMessage(news, region.UID, {region.Name, other.GetName()});
}

void RollForSeizure(TFaction& owner, const TRegion& view) {
    const TFaction& guest = view.GetFaction();
    const int before = view.Structures.Count();
    const int chance = before > 0 ? GetChanceOfSeizure(owner, guest, view.UID) : 0;
    if (chance == 0 || !RollChance(chance)) return;
    GameSim->Regions->TransfertStruc(owner, view.UID,
                                     {.Day = GameSim->Host->Day, .FromFaction = guest.UID, .WithMessages = true});
    if (view.Structures.Count() != before) TellOfRegion(guest, News::PropertySeized, view, owner);
}

void ReturnToLegitOwner(const TRegionCmn& region) {
    TFaction* owner = region.LegitOwner;
    if (!owner) return;
    for (const TFaction* guest : GameSim->Regions->GetFactionsInRegion(region.UID)) {
        TRegion* view = guest->Regions->Find(region.UID);
        if (guest == owner || !view) continue;
        const bool atPeace = owner->IsAtPeaceWith(guest), holdsLand = region.Owner == guest;
        const bool holdsPart = view->Control > 0 && owner->HasTreatyAttribWith(*guest, "*Military*");
        const bool givesBack = (holdsLand || holdsPart) && FreesLandFor(*guest, *owner);
        if (givesBack) {
            PassControl(*view, *owner, Whole);
            // Works that he has no concession for are not his own: he has taken them from the enemy.
            const bool worksPass = (holdsLand || !guest->HasInvestmentRightIn(*owner)) &&
                                   GameSim->Regions->TransfertStruc(
                                       *owner, region.UID, {.FromFaction = guest->UID, .Cost = CostsLoser::No});
            if (holdsLand || worksPass) {
                TellOfRegion(*owner, holdsLand ? News::LandHandedBackToUs : News::WorksHandedBackToUs, *view, *guest);
                TellOfRegion(*guest, holdsLand ? News::LandHandedBackByUs : News::WorksHandedBackByUs, *view, *owner);
            }
        } else if (atPeace) {
            PassControlAndTell(*view, *owner, PeacefulRecovery);
        }
        if (atPeace) RollForSeizure(*owner, *view);
    }
}

void ReportControlChanges(const TRegionCmn& region) {
    if (region.Groups.empty()) return;
    for (const TFaction* faction : GameSim->Regions->GetFactionsInRegion(region.UID)) {
        TRegion& view = faction->Regions->At(region.UID);
        if (view.ControlBefore == -1 || !TellOfControl(view)) continue;
        THost::Log({"Faction", faction->GetName(), "control reduced to", view.Control, "in region", region.Name});
    }
}

// --- Partisans

void LetPartisansGoHome(TFaction& faction) {
    const TRevoltersInfos partisans = faction.GetRevoltersInfos();
    if (partisans.RevolterUID == NoUID) return;
    for (TUnit* unit : LastToFirst(faction.GetAllUnits())) {
        if (unit->UnitType != partisans.RevolterUID || !RollChance(partisans.DismissChance)) continue;
        if (RollChance(partisans.ConvertChance) && unit->Count() > 0) {
            const TModel& model = unit->GetSubUnit(0)->GetModel();
            faction.ChangeRemplNumber(model.NationTag, model.Family, ReplacementList::Current, 1);
        }
        faction.Events->MakeUnitDismissedEvent(unit->GetDisplayName(), unit->GetParentGroup()->StartSubSpace);
        DismissUnit(*unit);
    }
}

void RiseInCity(TRegion& view, TFaction& occupier, const TStructure& city, int unitDefUID) {
    TFaction& faction = view.GetFaction();
    TGroup* group = faction.CreateGroupWithUnit(view.UID, unitDefUID, MarkUnit::No, FreshUnit::No);
    if (!group) return;
    group->SetInStructure(true);
    TUnit& unit = *group->GetUnit(0);
    unit.Name = Concat(city.Name, ' ', unit.GetUnitDef().Name);
    GameSim->Regions->UnshelterGroups(occupier, view.UID, TRegionCmns::WithPassageGranters::Yes);
    faction.Events->MakeOwnRevoltersEvent(view.Name, city.Name, view.UID);
    occupier.Events->MakeOppRevoltersEvent(view.Name, city.Name, view.UID);
    // Whoever is within the walls holds the town. Nobody else could take it from an occupier who has gone.
    GameSim->Regions->TransfertStruc(faction, view.UID,
                                     {.Day = GameSim->Host->Day, .FromFaction = occupier.UID, .WithMessages = true});
}

/// Where the enemy has left no troops of the line, the people take their land back.
void ResistOccupier(const TRegionCmn& region) {
    const TRegionCmns& regions = *GameSim->Regions;
    TFaction* loved = region.IsBlocked() ? nullptr : regions.GetLoyalFaction(region.UID);
    if (!loved ||
        regions.GetEnemyGroupsNb(ForceKind::Land, loved->UID, Tally::Wholes, UnitMask::ActiveLine, region.UID) > 0)
        return;
    TFaction* occupier =
        regions.GetStrongestEnemyFaction(AnyKind, region.UID, PassiveGroups::Counted, loved, WallSide::Any);
    if (!occupier) return;

    TRegion& occupied = occupier->Regions->At(region.UID);
    PassControlAndTell(occupied, *loved, Dice(6));

    const TStructure* city = occupied.FindCity();
    const TRevoltersInfos partisans = loved->GetRevoltersInfos();
    if (!city || !UnitDefs.TryGet(partisans.RevolterUID)) return;
    TRegion& view = loved->Regions->At(region.UID);
    if (RollChance(view.GetLoyalty() + partisans.CityRaiseChance + city->Level - Whole))
        RiseInCity(view, *occupier, *city, partisans.RevolterUID);
}

} // namespace

bool THost::NormalizeRegionalData() {
    return NamedPhase({"NormalizeRegionalData", "NormalizeControls", "NormalizeRegionalData"}, [] {
        const TRegionCmns& regions = *GameSim->Regions;
        for (TRegionCmn* region : regions)
            if (NormalizeControl(*region) && rulDiplomacyMode >= DiplomacyMode::ByTreaties) ReturnToLegitOwner(*region);
        ForEachLandRegion("Region ", ReportControlChanges);
        for (TRegionCmn* region : regions) NormalizeLoyalty(*region);
        for (TRegionCmn* region : regions) NormalizePeople(*region, region->Ethnics, "Normalizing ethnics in region");
        for (TRegionCmn* region : regions)
            NormalizePeople(*region, region->Religions, "Normalizing Religions in region");
    });
}

bool THost::CheckLoyaltyEffects() {
    if (!GameSim->LoyaltyRule) return true;
    return Phase("CheckLoyaltyEffects", [] {
        for (TFaction* faction : *GameSim->Factions) LetPartisansGoHome(*faction);
        ForEachLandRegion("Region ", ResistOccupier);
    });
}
