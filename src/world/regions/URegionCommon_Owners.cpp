// Who controls a region, to whom it is loyal, who colonises it, and who sees into it.
#include "factions/UFaction.h"
#include "foundation/lists/URandomBag.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using Standing = int TRegionInfos::*;

/// The first entry of the highest value above 0, among those that pass the test.
template <class Test>
const TRegionInfos* FindLeader(const TRegionCmn& record, Standing value, Test test) {
    const TRegionInfos* leader = nullptr;
    for (const TRegionInfos& infos : record.Infos)
        if (infos.*value > (leader ? leader->*value : 0) && test(infos)) leader = &infos;
    return leader;
}

template <class Test>
const TRegionInfos* FindRunnerUp(const TRegionCmn& record, Standing value, Test test) {
    const TRegionInfos* first = FindLeader(record, value, test);
    if (!first) return nullptr;
    return FindLeader(record, value,
                      [&](const TRegionInfos& infos) { return infos.*value < first->*value && test(infos); });
}

TFaction* FactionOf(const TRegionInfos* infos) {
    return infos ? infos->Faction : nullptr;
}

template <class Test>
int SumOf(const TRegionCmn& record, Standing value, Test test) {
    int sum = 0;
    for (const TRegionInfos& infos : record.Infos)
        if (infos.*value != 0 && test(*infos.Faction)) sum += infos.*value;
    return sum;
}

TFactionShares ListShares(const TRegionCmn& record, Standing value) {
    TFactionShares shares;
    for (const TRegionInfos& infos : record.Infos)
        if (infos.*value > 0) {
            shares.Factions.push_back(infos.Faction);
            shares.Total += infos.*value;
        }
    return shares;
}

auto EnemiesOf(int factionUID) {
    return [=](const TRegionInfos& infos) { return factionUID == NoUID || infos.Faction->IsEnemyOfUID(factionUID); };
}

const TRegionInfos* FindColonialRival(const TRegionCmn& record, const TFaction* except) {
    return FindLeader(record, &TRegionInfos::ColonialCP,
                      [&](const TRegionInfos& infos) { return infos.Faction != except; });
}

} // namespace

const TRegionInfos* TRegionCmns::GetRegionInfos(int region, const TFaction& faction) const {
    if (const TRegionCmn* record = FetchOrReport("TRegionCmns.GetRegionInfos", region))
        for (const TRegionInfos& infos : record->Infos)
            if (infos.Faction == &faction) return &infos;
    return nullptr;
}

int TRegionCmns::GetMilitaryControl(int region, const TFaction& faction) const {
    const TRegionInfos* infos = GetRegionInfos(region, faction);
    return infos ? infos->Control : 0;
}

int TRegionCmns::GetAlliedControl(const TFaction& faction, int region) const {
    return SumOf(GetItem(region), &TRegionInfos::Control,
                 [&](const TFaction& other) { return other.IsAllyOf(faction); });
}

int TRegionCmns::GetEnemyControl(const TFaction& faction, int region) const {
    return SumOf(GetItem(region), &TRegionInfos::Control,
                 [&](const TFaction& other) { return other.IsEnemyOf(faction); });
}

TFactionShares TRegionCmns::GetControlList(int region) const {
    return ListShares(GetItem(region), &TRegionInfos::Control);
}

TFactionShares TRegionCmns::GetLoyaltyList(int region) const {
    return ListShares(GetItem(region), &TRegionInfos::Loyalty);
}

TFactionShares TRegionCmns::GetColPenList(int region) const {
    return ListShares(GetItem(region), &TRegionInfos::ColonialCP);
}

TFaction* TRegionCmns::GetDominantHostileFaction(int region, const TFaction* faction) const {
    return FactionOf(FindLeader(GetItem(region), &TRegionInfos::Control, [&](const TRegionInfos& infos) {
        return !faction || infos.Faction->IsAtWarWith(faction);
    }));
}

TFaction* TRegionCmns::GetSecondControlFaction(int region) const {
    return FactionOf(FindRunnerUp(GetItem(region), &TRegionInfos::Control, [](const TRegionInfos&) { return true; }));
}

TFaction* TRegionCmns::GetMostLoyalEnemyFaction(int region, int factionUID) const {
    return FactionOf(FindLeader(GetItem(region), &TRegionInfos::Loyalty, EnemiesOf(factionUID)));
}

TFaction* TRegionCmns::GetSecondLoyalEnemyFaction(int region, int factionUID) const {
    return FactionOf(FindRunnerUp(GetItem(region), &TRegionInfos::Loyalty, EnemiesOf(factionUID)));
}

TFaction* TRegionCmns::DrawLoyalFaction(int region, int exceptUID) const {
    TRandomPntBag<TFaction> bag;
    for (const TRegionInfos& infos : GetItem(region).Infos)
        if (infos.Faction->UID != exceptUID) bag.Add(infos.Faction, infos.Loyalty);
    return bag.Draw();
}

TFaction* TRegionCmns::GetTopColonialRival(int region, const TFaction* except) const {
    return FactionOf(FindColonialRival(GetItem(region), except));
}

int TRegionCmns::GetMaxRivalColonialPoints(int region, const TFaction* except) const {
    const TRegionInfos* rival = FindColonialRival(GetItem(region), except);
    return rival ? rival->ColonialCP : 0;
}

TFaction* TRegionCmns::GetTopColonialFaction(int region) const {
    const TRegionCmn& record = GetItem(region);
    // Whoever has ceded a region keeps his claim to it, which may equal that of the new owner.
    const auto outranks = [&](const TRegionInfos& infos, const TRegionInfos& other) {
        if (infos.ColonialStatus != other.ColonialStatus) return infos.ColonialStatus > other.ColonialStatus;
        if (infos.ColonialCP != other.ColonialCP) return infos.ColonialCP > other.ColonialCP;
        return infos.Faction == record.LegitOwner;
    };
    const TRegionInfos* top = nullptr;
    for (const TRegionInfos& infos : record.Infos)
        if (infos.ColonialStatus >= ColonyStatus::None && (!top || outranks(infos, *top))) top = &infos;
    return FactionOf(top);
}

int TRegionCmns::GetMaxColonialStatus(int region) const {
    int highest = ColonyStatus::Unknown;
    for (const TRegionInfos& infos : GetItem(region).Infos) highest = std::max(highest, infos.ColonialStatus);
    return highest;
}

int TRegionCmns::GetFriendlyColonialPoints(const TFaction& faction, int region) const {
    return SumOf(GetItem(region), &TRegionInfos::ColonialCP,
                 [&](const TFaction& other) { return !faction.IsEnemyOf(other); });
}

TFaction* TRegionCmns::GetColonialOwner(int region) const {
    if (rulColonialMode == RuleMode::None) return GetOwner(region);
    TFaction* top = GetTopColonialFaction(region);
    return top && top->Regions->At(region).ColonialStatus > ColonyStatus::Dominion ? top : nullptr;
}

bool TRegionCmns::IsColonialRegion(int region) const {
    return rulColonialMode != RuleMode::None && RegionDefs.IsLandRegion(region) &&
           GetMaxColonialStatus(region) <= ColonyStatus::Dominion;
}

int TRegionCmns::GetDetectValue(int region, const TFaction& faction, int kind) const {
    const TRegionInfos* infos = GetRegionInfos(region, faction);
    if (infos && kind == ForceKind::Land) return infos->GetLandDetect();
    return infos && kind == ForceKind::Naval ? infos->GetNavalDetect() : 0;
}

int TRegionCmns::GetNeighbourhoodValue(int region, const TFaction& faction, int kind) const {
    int detection = GetDetectValue(region, faction, kind);
    if (!RegionDefs.IsRegion(region)) return detection;
    for (const TRegionLink& link : RegionDefs.Get(region)->Links)
        detection = std::max(detection, GetDetectValue(link.UID, faction, kind) - 1);
    return detection + GetAirReconModifier(region, faction);
}

int TRegionCmns::GetAirReconModifier(int region, const TFaction& faction) const {
    return faction.Regions->At(region).AirRecoMod;
}
