// The regions that make up a nation, those that it claims, and its front.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "rules/UEthnic.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "world/map/URegionCollector.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// A colony that is wholly loyal, all but wholly controlled and settled by the nation's own people comes of age.
void IntegrateIfRipe(TRegion& view, bool ownPeople) {
    constexpr int ripePoints = 95;
    if (!ownPeople || view.GetLoyalty() != 100 || view.ColonialCP < ripePoints ||
        view.ColonialStatus >= ColonyStatus::Controlled)
        return;
    view.SetColonialCP(FullColonialCP);
    view.SetColonialStatus(ColonyStatus::Controlled);
}

/// The regions that would be national if they were joined to the nation.
std::vector<int> NationalCandidates(const TFaction& faction, int nationality, const TRegionCollector& national) {
    std::vector<int> candidates;
    for (TRegion* view : faction.Regions->Snapshot()) {
        if (national.Has(view->UID)) continue;
        const bool ownPeople = GameSim->Regions->GetTopEntry(view->UID) == nationality;
        IntegrateIfRipe(*view, ownPeople);
        if (view->ColonialCP != FullColonialCP) continue;

        if (view->ColonialStatus != ColonyStatus::National) view->SetColonialStatus(ColonyStatus::Controlled);
        if (ownPeople || view->GetLoyalty() >= natMinPercNational) candidates.push_back(view->UID);
    }
    return candidates;
}

bool Touches(int region, const TRegionCollector& national) {
    for (const TRegionLink& link : RegionDefs.Get(region)->Links)
        if (national.Has(link.UID) && RegionDefs.RegionAreLinked(region, link.UID, {.Barred = true})) return true;
    return false;
}

void GrowNation(TRegionCollector& national, const std::vector<int>& candidates) {
    constexpr int maxPasses = 36;
    bool grown = true;
    for (int pass = 0; pass < maxPasses && grown; ++pass) {
        grown = false;
        for (auto region = candidates.rbegin(); region != candidates.rend(); ++region) {
            if (national.Has(*region) || !Touches(*region, national)) continue;
            national.Add(*region);
            grown = true;
        }
    }
}

bool IsClaimable(const TFaction& faction, int nationality, int region) {
    if (rulSimpleLoyalty)
        return GameSim->Regions->GetEthnicShare(region, nationality) >= natMinPercEthClaimed ||
               faction.IsObjectiveRegion(region);
    const TRegion* view = faction.Regions->Find(region);
    return view && view->GetLoyalty() >= natMinPercClaimed;
}

void ReportFailure(const char* operation, const std::exception& failure, const TFaction& faction, const char* stage) {
    LogMsg({operation, "Exception caught:", failure.what(), faction.UID, faction.GetName(), stage}, Critical);
}

} // namespace

// --- The nation

const TIntList& TFaction::GetNationalRegions() const {
    // A view whose colonial status changes asks for the list, also while it is being made.
    if (Caches.NationalRgns.IsEmpty() && !Caches.FindingNationalRgns) CalcNationalRgns();
    return Caches.NationalRgns;
}

void TFaction::CalcLoyalRgns() const {
    Caches.NationalRgns.Clear();
    for (const TRegion* view : *Regions)
        if (view->GetLoyalty() >= natMinPercNational) Caches.NationalRgns.push_back(view->UID);
}

void TFaction::CalcNationalRgns() const {
    if (rulSimpleLoyalty) return Caches.NationalRgns.Clear();
    if (rulSocialMode != RuleMode::Advanced || IsTribal()) return CalcLoyalRgns();

    const ScopedValue finding(Caches.FindingNationalRgns, true);
    const char* stage = "Init";
    try {
        Caches.NationalRgns.Clear();
        const int nationality = GetNationality();
        if (nationality == NoUID) return;
        TRegionCollector national(Caches.NationalRgns, RegionDefs.Count());
        national.AddAll(Territory.NationalRgnsScript);

        stage = "Capital";
        if (const TRegion* capital = GetCapitalRegion()) national.Add(capital->UID);

        stage = "Temp Adds";
        const std::vector<int> candidates = NationalCandidates(*this, nationality, national);

        stage = "Final Adds";
        GrowNation(national, candidates);
        for (int region : Caches.NationalRgns) Regions->At(region).SetColonialStatus(ColonyStatus::National);
    } catch (const std::exception& failure) {
        ReportFailure("TFaction.CalcNationalRgns", failure, *this, stage);
    }
}

bool TFaction::IsHomeland(int region) const {
    constexpr int majority = 50;
    const TRegionCmns& regions = *GameSim->Regions;
    const int own = regions.GetEthnicShare(region, GetNationality());
    if (own <= 0) return regions.GetTopEntry(region) == NoUID && GetNationalRegions().Contains(region);
    return own > majority || !AnyWhere(*GameSim->Factions, [&](const TFaction& other) {
               return regions.GetEthnicShare(region, other.GetNationality()) > own;
           });
}

int TFaction::GetNationality() const {
    if (GetDef().StateEthnic != NoUID) return GetDef().StateEthnic;
    const TRegion* capital = GetCapitalRegion();
    return capital ? std::max(0, GameSim->Regions->GetTopEntry(capital->UID)) : NoUID;
}

void TFaction::UpdateNationalEthnics() {
    for (int region : GetNationalRegions())
        if (const int ethnic = GameSim->Regions->GetTopEntry(region); ethnic != NoUID)
            Territory.NationalEthnics.AddUnique(ethnic);

    Territory.ForeignEthnics.Clear();
    for (const TEthnic* ethnic : Ethnics)
        if (!Territory.NationalEthnics.Contains(ethnic->UID)) Territory.ForeignEthnics.push_back(ethnic->UID);
}

// --- Claims

const TIntList& TFaction::GetClaimedRegions() const {
    if (Caches.ClaimedRgns.IsEmpty()) CalcClaimedRgns();
    return Caches.ClaimedRgns;
}

void TFaction::CalcClaimedRgns() const {
    const char* stage = "Init";
    try {
        const int nationality = GetNationality();
        Caches.ClaimedRgns.Clear();
        TRegionCollector claimed(Caches.ClaimedRgns, RegionDefs.Count());
        claimed.AddAll(Territory.ClaimedRgnsScript);
        claimed.AddAll(Territory.DeJureRgnsScript);

        stage = "Secondary adds";
        for (int region = 0; region < RegionDefs.Count(); ++region)
            if (IsClaimable(*this, nationality, region)) claimed.Add(region);
        if (rulUIExtClaims > 0 || rulSocialMode != RuleMode::Advanced)
            for (int region : Territory.LegitRgns) claimed.AddAll(RegionDefs.GetAdjLandRegionsList(region));

        const TIntList& national = GetNationalRegions();
        std::erase_if(Caches.ClaimedRgns, [&](int region) { return national.Contains(region); });
    } catch (const std::exception& failure) {
        ReportFailure("TFaction.CalcClaimedRgns", failure, *this, stage);
    }
}

// --- The front, and single regions

const TIntList& TFaction::GetFrontRegions() const {
    constexpr int held = 50;
    if (!Caches.FrontRgns.IsEmpty()) return Caches.FrontRgns;

    for (const TRegion* view : Regions->Snapshot()) {
        if (view->Control < held) continue;
        const std::vector<int> neighbours = RegionDefs.GetAdjLandRegionsList(view->UID);
        if (std::any_of(neighbours.begin(), neighbours.end(),
                        [&](int region) { return Regions->At(region).Control < held; }))
            Caches.FrontRgns.push_back(view->UID);
    }
    return Caches.FrontRgns;
}

void TFaction::ClearFrontRegions() {
    Caches.FrontRgns.Clear();
}

TFaction* TFaction::GetRegionNativeFaction(int regionUID) {
    const TFactionDef* def = FactionDefs.TryGet(Territory.RegionNativeDefs.GetValue(regionUID, NoUID));
    TFaction* native = def && def->UID != DefUID ? OwnerTable->GetFactionByDef(*def) : nullptr;
    return native ? native : this;
}

int TFaction::GetRegionKeyMark(int regionUID) const {
    constexpr int none = 0, besideKey = 1, key = 2;
    int& mark = GameSim->Regions->GetItem(regionUID).ViewStatusCache;
    if (mark != NotComputed) return mark;

    const auto isKey = [&](int region) {
        const TRegion* view = Regions->Find(region);
        return view && view->IsCapitalOrKey(OnlyUncontested::No);
    };
    if (!Regions->Find(regionUID)) return mark = none;
    if (isKey(regionUID)) return mark = key;
    for (const TRegionLink& link : RegionDefs.Get(regionUID)->Links)
        if (isKey(link.UID)) return mark = besideKey;
    return mark = none;
}
