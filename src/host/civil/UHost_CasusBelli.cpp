// What diplomacy is given to work with: causes for war, diplomats and engagement points.
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploObject.h"
#include "host/civil/UPeoplePhase.h"

namespace {

constexpr std::string_view AutomaticCause = "*AutoCB*";
constexpr int TurnsBetweenDiplomats = 12, TurnsBetweenMinorCauses = 6;
constexpr int ChanceOfIncident = 1;

TFaction* HolderOf(int regionUID) {
    const TRegionCmn* region = regionUID != 0 ? GameSim->Regions->Fetch(regionUID) : nullptr;
    return region ? region->Owner : nullptr;
}

/// Nobody needs a cause for a war that he fights, as everybody does with rebels, or that his peace treaty forbids him.
bool NeedsCauseAgainst(const TFaction& faction, const TFaction& other) {
    return !faction.HasCBAgainst(other) && !faction.IsAtWarWith(other) &&
           !GameSim->DiploObjects->Joins(faction.UID, other.UID, DiploTrait::PeaceIE);
}

void ClaimRegion(TFaction& faction, int regionUID) {
    const TFaction* holder = HolderOf(regionUID);
    if (!holder || holder == &faction || holder->IsTribal() || !NeedsCauseAgainst(faction, *holder)) return;
    if (faction.GiveCBAgainst(*holder, AutomaticCause))
        TGameEvents::AddMessageToAll(News::CauseByClaim, regionUID,
                                     {GameSim->Regions->GetItem(regionUID).Name, holder->GetName(), faction.GetName()});
}

bool HasTitleTo(const TFaction& faction, int regionUID) {
    return faction.GetDeJureRegions().Contains(regionUID) || faction.GetNationalRegions().Contains(regionUID);
}

void ClaimRegions(TFaction& faction) {
    for (int regionUID : faction.GetDeJureRegions()) ClaimRegion(faction, regionUID);
    for (int regionUID : TIntList(faction.GetNationalRegions()))
        if (!faction.GetDeJureRegions().Contains(regionUID)) ClaimRegion(faction, regionUID);
    for (int regionUID : TIntList(faction.GetClaimedRegions())) {
        const TFaction* holder = HolderOf(regionUID);
        if (holder && !HasTitleTo(faction, regionUID) && !HasTitleTo(*holder, regionUID))
            ClaimRegion(faction, regionUID);
    }
}

/// A major quarrels with any nation, the lesser ones only with each other.
void RollIncidents(TFaction& faction) {
    const bool major = faction.GetKind() == FactionKind::Major;
    for (const TFaction* other : *GameSim->Factions) {
        if (other == &faction || other->IsTribal() || (!major && other->GetKind() == FactionKind::Major)) continue;
        if (!RollChance(ChanceOfIncident) || other->GetRelationship(faction) > Relationship::Hostile ||
            !NeedsCauseAgainst(faction, *other) || (!major && !other->OwnsAnyRegion()))
            continue;
        if (faction.GiveCBAgainst(*other, AutomaticCause))
            TGameEvents::AddMessageToAll(News::CauseByIncident, NoUID, {other->GetName(), faction.GetName()});
    }
}

} // namespace

bool THost::GiveCasusBelli() {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return true;
    return Phase("GiveCasusBelli", [] {
        for (TFaction* faction : *GameSim->Factions) {
            const bool due = faction->GetKind() == FactionKind::Major || IsTurnOfPeriod(TurnsBetweenMinorCauses);
            if (faction->IsTribal() || !due || !faction->OwnsAnyRegion()) continue;
            ClaimRegions(*faction);
            RollIncidents(*faction);
        }
    });
}

bool THost::MakeDiplomatsGain() {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties || !IsTurnOfPeriod(TurnsBetweenDiplomats)) return true;
    return Phase("MakeDiplomatsGain", [] {
        for (TFaction* faction : *GameSim->Factions)
            faction->SetDiplomats(faction->GetDiplomats() + faction->GetDiplomatsGain(faction->GetDiplomats()));
    });
}

bool THost::CheckEngagementPtsGain() {
    return Phase("CheckEngagementPtsGain", [] {
        for (TFaction* faction : *GameSim->Factions) {
            if (!faction->IsPlayerOrMajor()) continue;
            const int before = faction->GetEP();
            faction->SetEP(before + faction->CalcEngagementPointsGain());
            faction->History->Record(Stat::EPMainIncome, faction->GetEP() - before);
        }
    });
}
