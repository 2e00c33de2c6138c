// Who is at war, at peace or allied with whom, under each of the diplomacy rules.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/USymMatrix.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr int PressureMorale = 50;
constexpr int PressureRange = 2;
/// The friendly forces around the homeland must be so much stronger than the enemy's.
constexpr double SafeSuperiority = 1.25;

bool AllAtWar() {
    return rulDiplomacyMode == DiplomacyMode::AllAtWar;
}

bool ByRelationship() {
    return rulDiplomacyMode == DiplomacyMode::ByRelationship;
}

template <class Test>
bool AnyFaction(Test test) {
    return std::any_of(GameSim->Factions->begin(), GameSim->Factions->end(), test);
}

bool DislikesAnybody(const TFaction& faction) {
    return AnyFaction([&](const TFaction* other) { return faction.GetRelationship(*other) < 0; });
}

bool IsInWarOfKind(const TFaction& faction, DiploTrait kind) {
    if (AllAtWar()) return true;
    if (ByRelationship()) return DislikesAnybody(faction);
    return !faction.IsTribal() && GameSim->DiploObjects->JoinsAnybody(faction.UID, kind);
}

void StoreRelationship(const TFaction& first, const TFaction& second, int value, RelationChange change) {
    if (value != Relationship::None) {
        const std::int64_t base = change == RelationChange::Add ? first.GetRelationship(second) : 0;
        value = Clamp(ClampToInt(base + value), Relationship::Min, Relationship::Max);
    }
    GameSim->Relations->SetValueByUID(value, first.UID, second.UID);
}

TDiploObjects AtLevel(TDiploObjects objects, std::string_view attribute, int minLevel) {
    if (minLevel != 1)
        std::erase_if(objects, [&](const TDiploObject* object) {
            return object->GetDefinition()->GetAttributeLevel(attribute) < minLevel;
        });
    return objects;
}

} // namespace

bool TFaction::IsRebelOrNeutral() const {
    const std::string_view tag = GetTag();
    return tag == FactionTag::Rebels || tag == FactionTag::Neutral;
}

int TFaction::GetRelationship(const TFaction& other) const {
    if (&other == this) return Relationship::Max;
    if (IsRebelOrNeutral() || other.IsRebelOrNeutral()) return Relationship::Min;
    if (rulSimpleLoyalty) return IsEnemyOf(other) ? Relationship::Min : Relationship::Max;

    const int value = GameSim->Relations->GetValueByUID(UID, other.UID, Relationship::None);
    if (value == Relationship::None) return 0;
    if (value < Relationship::Min || value > Relationship::Max)
        LogMsg({"TFaction.GetRelationship", "Wrong relationship value:", value}, Critical);
    return value;
}

int TFaction::GetRelationshipByTag(std::string_view tag) const {
    const TFaction* other = GameSim->Factions->GetFactionByTag(tag);
    return other ? GetRelationship(*other) : Relationship::None;
}

void TFaction::AlterRelationship(const TFaction& other, int value, RelationChange change) {
    if (other.UID != UID) StoreRelationship(*this, other, value, change);
}

void TFaction::AlterRelationshipByTag(std::string_view tag, int value, RelationChange change) {
    if (const TFaction* other = GameSim->Factions->GetFactionByTag(tag, IfMissing::Log))
        StoreRelationship(*this, *other, value, change);
}

bool TFaction::IsAtWarWith(const TFaction* other) const {
    if (!other || other == this) return false;
    if (rulSimpleLoyalty) return Side != other->Side;
    if (AllAtWar() || IsRebelOrNeutral() || other->IsRebelOrNeutral()) return true;
    if (ByRelationship()) return GetRelationship(*other) < 0;
    // Tribes declare no wars: they fight whom they dislike.
    if ((IsTribal() || other->IsTribal()) && GetRelationship(*other) < 0) return true;
    return GameSim->DiploObjects->Joins(UID, other->UID, DiploTrait::War);
}

bool TFaction::IsEnemyOf(const TFaction* other) const {
    return other && other->UID != UID && IsAtWarWith(other);
}

bool TFaction::IsEnemyOfUID(int otherUID) const {
    return otherUID != UID && IsEnemyOf(GameSim->Factions->GetFactionByUID(otherUID));
}

bool TFaction::IsAllyOf(const TFaction* other) const {
    if (!other) return false;
    if (other->UID == UID) return true;
    if (rulSimpleLoyalty) return Side == other->Side;
    return !AllAtWar() && GetRelationship(*other) >= Relationship::Allied && IsAtPeaceWith(other);
}

bool TFaction::IsAllyOfUID(int otherUID) const {
    return IsAllyOf(GameSim->Factions->GetFactionByUID(otherUID));
}

bool TFaction::IsNeutralTo(const TFaction* other) const {
    if (!other || other->UID == UID) return false;
    if (rulSimpleLoyalty) return Side == other->Side;
    if (AllAtWar()) return false;
    const int relationship = GetRelationship(*other);
    return relationship > Relationship::Hostile && relationship < Relationship::Allied && !IsAtWarWith(other);
}

bool TFaction::IsMilitaryAllyOf(const TFaction* other) const {
    if (!other) return false;
    if (rulSimpleLoyalty) return Side == other->Side;
    if (AllAtWar()) return false;
    if (ByRelationship()) return GetRelationship(*other) >= Relationship::Allied;
    return GameSim->DiploObjects->Joins(UID, other->UID, DiploTrait::Military);
}

bool TFaction::IsAtWar() const {
    if (AllAtWar()) return true;
    if (ByRelationship() || IsTribal()) return DislikesAnybody(*this);
    return GameSim->DiploObjects->JoinsAnybody(UID, DiploTrait::War);
}

bool TFaction::IsAtPeaceWithTribes() const {
    return !IsAtWar() && !AnyFaction([&](const TFaction* other) {
        return (IsTribal() || other->IsTribal()) && GetRelationship(*other) < 0;
    });
}

bool TFaction::IsInLimitedWar() const {
    return IsInWarOfKind(*this, DiploTrait::LimitedWar);
}

bool TFaction::IsInTotalWar() const {
    return IsInWarOfKind(*this, DiploTrait::TotalWar);
}

void TFaction::NoteWarState() {
    Diplomacy.AtWar = IsAtWar();
    Diplomacy.AtPeace = !Diplomacy.AtWar;
    Diplomacy.UnderPressure = IsUnderPressure();
    Diplomacy.Threatened = Diplomacy.AtPeace && IsThreatened();
}

bool TFaction::IsUnderPressure() const {
    if (!IsAtWar()) return false;
    if (GetMorale() <= PressureMorale) return true;

    std::vector<bool> counted(RegionDefs.Count());
    double allied = 0, enemy = 0;
    for (int national : GetNationalRegions()) {
        for (int region : RegionDefs.GetRegionsList(national, PressureRange)) {
            if (counted.at(region)) continue;
            counted[region] = true;
            for (const TGroup* group : GameSim->Regions->GetItem(region).Groups) {
                const TFaction& owner = *group->GetFaction();
                if (owner.IsMilitaryAllyOf(this))
                    allied += group->GetStrength();
                else if (owner.IsAtWarWith(this))
                    enemy += group->GetStrength();
            }
        }
    }
    return allied < SafeSuperiority * enemy;
}

bool TFaction::HasTreatyAttribWith(const TFaction& other, std::string_view attributes, int minLevel,
                                   DiploDirection direction) const {
    return !GetTreatyAttribWith(other, attributes, minLevel, direction).empty();
}

TDiploObjects TFaction::GetTreatyAttribWith(const TFaction& other, std::string_view attributes, int minLevel,
                                            DiploDirection direction) const {
    const TDiploObjectList& inEffect = *GameSim->DiploObjects;
    return AtLevel(direction == DiploDirection::BothWays
                       ? inEffect.FetchDiploObjectsBiDirWithAttrib(*this, other, attributes)
                       : inEffect.FetchDiploObjectsUniDirWithAttrib(*this, other, attributes),
                   attributes, minLevel);
}

TDiploObjects TFaction::GetTreatyAttribWithAny(std::string_view attribute, int minLevel) const {
    return AtLevel(GameSim->DiploObjects->FetchAllDiploObjectsThisAttrib(*this, attribute), attribute, minLevel);
}
