// The rights that factions grant each other: investment, intelligence, passage and supply.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// From this control on a faction holds a region.
constexpr int MajorityControl = 50;

/// A right is granted by an object of either party, or under the simpler rules by a good relationship.
struct TRight {
    DiploTrait Give, Get;
    int MinRelationship;
};

bool ByTreaties() {
    return rulDiplomacyMode != DiplomacyMode::AllAtWar && rulDiplomacyMode != DiplomacyMode::ByRelationship;
}

bool Grants(const TFaction& giver, const TFaction& receiver, const TRight& right) {
    if (giver.UID == receiver.UID) return true;
    if (rulDiplomacyMode == DiplomacyMode::AllAtWar) return false;
    if (!ByTreaties()) return giver.GetRelationship(receiver) >= right.MinRelationship;
    const TDiploObjectList& inEffect = *GameSim->DiploObjects;
    return inEffect.Holds(giver.UID, receiver.UID, right.Give) || inEffect.Holds(receiver.UID, giver.UID, right.Get);
}

bool IsUnclaimedColonialLand(int regionUID) {
    return rulColonialMode >= RuleMode::Simple && GameSim->Regions->IsColonialRegion(regionUID) &&
           GameSim->Colonies->GetRegionAreaStatus(regionUID) <= ColonyStatus::Influence;
}

/// The owner whose leave it needs there, and has not got.
const TFaction* FindUnwillingOwner(const TFaction& faction, int regionUID, Traveller traveller) {
    const TFaction* owner = GameSim->Regions->GetItem(regionUID).LegitOwner;
    if (!owner || owner->IsTribal() || faction.HasPassageFrom(*owner) || faction.IsAtWarWith(owner)) return nullptr;
    return traveller == Traveller::FleetOrLeader && faction.HasSupplyFrom(*owner) ? nullptr : owner;
}

/// Land that our enemies have taken from its owner is open.
bool IsTakenByEnemies(const TFaction& faction, const TFaction& owner, int regionUID) {
    return owner.Regions->At(regionUID).Control < MajorityControl &&
           GameSim->Regions->GetEnemyControl(faction, regionUID) >= MajorityControl;
}

bool IsClosedByTreaties(const TFaction& faction, int regionUID, Traveller traveller) {
    const TFaction* owner = FindUnwillingOwner(faction, regionUID, traveller);
    return owner && !IsTakenByEnemies(faction, *owner, regionUID);
}

bool IsClosedByRelationship(const TFaction& faction, int regionUID) {
    const TFaction* holder = GameSim->Regions->GetOwner(regionUID);
    if (!holder || holder->UID == faction.UID || holder->IsAtWarWith(faction)) return false;
    return holder->GetRelationship(faction) < relPassage;
}

} // namespace

bool TFaction::HasInvestmentRightIn(const TFaction& other) const {
    return other.GetKind() == FactionKind::Unstable || other.IsTribal() ||
           Grants(other, *this,
                  {DiploTrait::GiveInvestmentRight, DiploTrait::GetInvestmentRight, Relationship::Allied});
}

bool TFaction::HasCBAgainst(const TFaction& other) const {
    return other.UID != UID && rulDiplomacyMode >= DiplomacyMode::ByTreaties &&
           GameSim->DiploObjects->Joins(UID, other.UID, DiploTrait::CB);
}

bool TFaction::SharesIntelWith(const TFaction& other) const {
    return Grants(*this, other, {DiploTrait::GiveIntelRight, DiploTrait::GetIntelRight, relIntel});
}

bool TFaction::GivesPassageTo(const TFaction& other) const {
    return (ByTreaties() && other.IsTribal()) ||
           Grants(*this, other, {DiploTrait::GivePassageRight, DiploTrait::GetPassageRight, relPassage});
}

bool TFaction::GivesSupplyTo(const TFaction& other) const {
    return (ByTreaties() && IsTribal() && GetRelationship(other) >= Relationship::Allied) ||
           Grants(*this, other, {DiploTrait::GiveSupplyRight, DiploTrait::GetSupplyRight, relSupply});
}

bool TFaction::ReceivesIntelFrom(const TFaction& other) const {
    return other.UID == UID || Contains(Diplomacy.IntelFrom, other.UID);
}

bool TFaction::HasPassageFrom(const TFaction& other) const {
    return other.UID == UID || Contains(Diplomacy.PassageFrom, other.UID);
}

bool TFaction::HasSupplyFrom(const TFaction& other) const {
    return other.UID == UID || Contains(Diplomacy.SupplyFrom, other.UID);
}

void TFaction::UpdateRightsCaches() {
    if (IsTribal() || (!IsPlayerOrMajor() && IsAtPeace())) return;
    Diplomacy.IntelFrom = Diplomacy.IntelTo = Diplomacy.PassageFrom = Diplomacy.SupplyFrom = {};
    for (const TFaction* other : *GameSim->Factions) {
        if (other->UID == UID) continue;
        if (other->SharesIntelWith(*this)) Diplomacy.IntelFrom.push_back(other->UID);
        if (SharesIntelWith(*other)) Diplomacy.IntelTo.push_back(other->UID);
        if (other->GivesPassageTo(*this)) Diplomacy.PassageFrom.push_back(other->UID);
        if (other->GivesSupplyTo(*this)) Diplomacy.SupplyFrom.push_back(other->UID);
    }
}

int TFaction::GetEntryRestriction(int regionUID, Traveller traveller) const {
    if (Loading || !GameSim->Regions->Fetch(regionUID)) return 0;
    const bool closed =
        ByTreaties() ? IsClosedByTreaties(*this, regionUID, traveller) : IsClosedByRelationship(*this, regionUID);
    return closed && !IsUnclaimedColonialLand(regionUID) ? NoRightOfPassage : 0; // the dearer question comes last
}

const TFaction* TFaction::FindOwnerToMakeRoomFor(int regionUID) const {
    if (!ByTreaties() || !GameSim->Regions->Fetch(regionUID) || IsUnclaimedColonialLand(regionUID)) return nullptr;
    const TFaction* owner = FindUnwillingOwner(*this, regionUID, Traveller::Troops);
    return owner && IsTakenByEnemies(*this, *owner, regionUID) ? owner : nullptr;
}

int TFaction::GetRegionGroupModifier(int regionUID) const {
    const TRegionDef* region = RegionDefs.Get(regionUID);
    return region && region->GrandArea != NoUID ? Territory.LoyaltyCoeffs.GetValue(region->GrandArea, 100) : 100;
}
