// What a faction holds against another, and how likely it is to go to war over it.
#include "factions/UFaction.h"

#include "ai/UAIFactionGuide.h"
#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

/// Relationships from which a faction overlooks the other's strength, and then its character too.
constexpr int Friendly = 50, Cordial = 75;
constexpr int UsualWeight = 100;
/// A lesser nation with fewer national regions looks only as far as its next neighbours.
constexpr int SmallNationRegions = 10;

namespace Matter {
enum : int {
    None = 0,
    BadBlood = 1,
    Overbearing = 2, ///< by its might or by its tariffs
    ThreatAtBorder = 3,
    Distrust = 5,
    HostileToProtege = 7,
    HostileToAlly = 8,
    Ideology = 9,
    Envy = 10,
    Landings = 11,
    Army = 12,
    Navy = 13,
    Guns = 14,
    CapitalShips = 15,
    Raiders = 16,
    MerchantFleet = 17,
    Reserves = 18,
    Transports = 19,
    MassingElsewhere = 20,
};
}

constexpr struct {
    bool (TFaction::*Shows)() const;
    int Code;
    bool WorriesSeaPowersOnly;
} Buildups[] = {
    {&TFaction::IsMassingForLandings, Matter::Landings, true},
    {&TFaction::IsGrowingLandPower, Matter::Army, false},
    {&TFaction::IsGrowingNavalPower, Matter::Navy, true},
    {&TFaction::IsGrowingReplacements, Matter::Reserves, false},
    {&TFaction::IsGrowingGunCount, Matter::Guns, false},
    {&TFaction::IsGrowingNavalGroupA, Matter::CapitalShips, true},
    {&TFaction::IsGrowingTransportFleet, Matter::Transports, true},
    {&TFaction::IsGrowingCommerceFleet, Matter::MerchantFleet, true},
    {&TFaction::IsGrowingNavalGroupB, Matter::Raiders, true},
};

bool IsOutweighed(const TFaction& faction, const TFaction& other, int landFactor) {
    return faction.Power.LandAir * double(landFactor) + faction.Power.Naval / 2.0 <
           other.Power.LandAir + other.Power.Naval / 4.0;
}

/// Governments 0 and 1 are of one camp, 2 and 3 of the other.
bool HaveOpposedGovernments(const TFaction& faction, const TFaction& other) {
    const int own = faction.Attributes.GetValue(FacAttrib::Government);
    const int theirs = other.Attributes.GetValue(FacAttrib::Government);
    return own >= 0 && theirs >= 0 && own / 2 != theirs / 2;
}

void AddFriendsQuarrels(TDoubleList& matters, const TFaction& faction, const TFaction& other, std::string_view bond,
                        int code, int baseWeight) {
    for (const TDiploObject* object : faction.GetTreatyAttribWithAny(bond))
        if (const int relationship = object->GetOtherSide(faction)->GetRelationship(other); relationship < 0)
            matters.Add(code, baseWeight - relationship);
}

Odds OddsOf(int side, int other) {
    return side * 2.0 < other ? Odds::Dwarfed : side * 1.5 < other ? Odds::Outmatched : Odds::Even;
}

/// Weakness always deters; strength only tempts a faction that has no liking for the other.
template <class Strength>
int OddsModifier(const Strength& own, const Strength& theirs, int relationship) {
    constexpr int Deterrence[] = {0, -8, -12}, Temptation[] = {0, 10, 15};
    const int weakness = static_cast<int>(OddsOf(own, theirs)), strength = static_cast<int>(OddsOf(theirs, own));
    return Deterrence[weakness] + (relationship <= 0 ? Temptation[strength] : 0);
}

int CasusBelliBonus(const TFaction& faction, const TFaction& other, int relationship) {
    if (!GameSim->DiploObjects->Holds(faction.UID, other.UID, DiploTrait::CB)) return 0;
    if (!faction.HasTreatyAttribWith(other, "*AutoCBPen*", 1, DiploDirection::OneWay)) return 5;
    return relationship < 0 ? 40 : relationship < Relationship::Allied ? 25 : 15;
}

} // namespace

int TFaction::GetChanceDOWAgainst(const TFaction& other) const {
    if (GameSim->DiploObjects->Joins(UID, other.UID, DiploTrait::Military) || IsUnderPressure()) return 0;
    const TDiplomacyDef* declaration = DiplomacyDefs.GetByAttribute("*DOW*");
    if (!declaration) {
        LogMsg({"TFaction.GetChanceDOWAgainst", "Unable to find Declaration of War in DB."}, Error);
        return 0;
    }
    auto frontStrength = [](const TFaction& faction) {
        return faction.History->GetOverTurnsData(Stat::FrontStrength, GameSim->CurrentTurn - 1);
    };
    const int relationship = GetRelationship(other);
    const int motive = -relationship / 6 +
                       OddsModifier(SumAlliancePower(IncludeSelf::Yes), SumWarOpponentsPower(), relationship) +
                       OddsModifier(frontStrength(*this), frontStrength(other), relationship) +
                       GetObjectiveVPHeldBy(other, AsTiers::Yes) + CasusBelliBonus(*this, other, relationship);

    const int tension = std::min(300, Round(std::pow(std::max(0, GetTension(other)), 0.8)));
    const std::string_view family = declaration->GetMainFamily();
    const int bias = family.empty() ? AI.Guide->GetFactionFactor(other) : AI.Guide->GetDiploItemBias(other, family);
    // A strong bias rules a war out. It must not turn liking into a reason for one.
    const int readiness = std::max(0, tension + 100 - bias);
    return std::min(100, PercentOf(motive, readiness));
}

TDoubleList TFaction::GetContentiousMatters(const TFaction& other) const {
    const int relationship = GetRelationship(other);
    const bool allied = GameSim->DiploObjects->Joins(UID, other.UID, DiploTrait::Military);
    const bool watchful = !allied || relationship < Relationship::Allied;
    TDoubleList matters;

    if (relationship <= Relationship::Hostile) matters.Add(Matter::BadBlood, -relationship);

    bool strongNeighbour = false;
    if (IsOutweighed(*this, other, 2) && !allied && relationship < Friendly) {
        strongNeighbour = Contains(GetNeighbourFactions(NeighbourReach::Homeland), &other);
        if (strongNeighbour && other.IsMassingOnFronts()) matters.Add(Matter::ThreatAtBorder, 3 * UsualWeight);
        if (!strongNeighbour && IsOutweighed(*this, other, 3)) matters.Add(Matter::Overbearing, UsualWeight);
    }
    if (watchful) {
        if (!strongNeighbour && other.IsMassingOnFronts()) matters.Add(Matter::MassingElsewhere, UsualWeight);
        for (const auto& buildup : Buildups)
            if ((!buildup.WorriesSeaPowersOnly || Power.Naval > 0) && (other.*buildup.Shows)())
                matters.Add(buildup.Code, UsualWeight);
    }
    const bool trades = rulEconomyMode == RuleMode::Advanced && !IsTribal();
    if (trades && other.GetTariffTax() * 3 > GetMaxTariffTax())
        matters.Add(Matter::Overbearing, 2 * other.GetTariffTax());
    if (relationship < Cordial) {
        if (const int liking = AI.Guide->GetFactionFactor(other); liking < 100)
            matters.Add(Matter::Distrust, 2 * (100 - liking));
        if (const int ambition = other.GetRulerImperialism() - 4; ambition > 0)
            matters.Add(Matter::Distrust, 20 * ambition);
    }
    AddFriendsQuarrels(matters, *this, other, "*Military*", Matter::HostileToAlly, UsualWeight);
    AddFriendsQuarrels(matters, *this, other, "*DipSupport*", Matter::HostileToProtege, 35);
    if (watchful && HaveOpposedGovernments(*this, other)) matters.Add(Matter::Ideology, UsualWeight);
    if (relationship < Cordial && GetVP() * 3.0 < other.GetVP()) matters.Add(Matter::Envy, UsualWeight);
    return matters;
}

int TFaction::PickContentiousMatter(const TFaction& other) const {
    TRandomBag bag;
    for (const auto& [code, weight] : GetContentiousMatters(other)) bag.Add(code, LargeBag::Yes, weight);
    return bag.IsEmpty() ? Matter::None : bag.Draw();
}

int TFaction::GetTension(const TFaction& other) const {
    int tension = 0;
    for (const auto& matter : GetContentiousMatters(other)) tension += matter.Value;
    return tension;
}

std::vector<TFaction*> TFaction::GetNeighbourFactions(NeighbourReach reach) const {
    std::vector<TFaction*> neighbours;
    auto lookAround = [&](int centre, int steps) {
        for (int region : RegionDefs.GetRegionsList(centre, steps)) {
            TFaction* owner = GameSim->Regions->GetOwner(region);
            if (owner && owner->UID != UID && !Contains(neighbours, owner) && !owner->IsRebelOrNeutral())
                neighbours.push_back(owner);
        }
    };

    if (rulSocialMode != RuleMode::Advanced) {
        for (const TRegion* view : *Regions)
            if (view->HasStructures() && view->GetLoyalty() >= 50) lookAround(view->UID, 2);
        return neighbours;
    }
    const TIntList& homeland = GetNationalRegions();
    const int steps = GetKind() != FactionKind::Major && homeland.Count() < SmallNationRegions ? 1 : 2;
    for (int region : homeland) lookAround(region, steps);
    if (reach == NeighbourReach::Wide || homeland.IsEmpty())
        for (const TRegion* view : *Regions)
            if (view->HasStructures() || !view->Groups.empty()) lookAround(view->UID, 1);
    return neighbours;
}
