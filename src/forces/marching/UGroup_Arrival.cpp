// What happens when a group enters a region, when it has to attack, and what it can assault or raid.
#include "factions/UFactionHistory.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/marching/UArrival.h"
#include "game/UGameSim.h"

namespace {

/// The land of a faction of this name is never foraged.
constexpr std::string_view UnforagedOwner = "ee";
constexpr int ForagingVP = 2;

void ForageEnemyLand(const TGroup& group) {
    TRegionCmn& region = GameSim->Regions->GetItem(group.StartSubSpace);
    TFaction& faction = OwnerOf(group);
    if (group.Posture == Posture::Passive || group.CountUnitsOfSubTypes({SubType::Irregular}) == 0) return;
    if (!region.Owner || region.Owner->GetName() == UnforagedOwner || !region.Owner->IsAtWarWith(faction)) return;
    if (region.Forage != 0 || !RegionDefs.IsLandRegion(region.UID) || GameSim->Regions->HasHostileGroups(region.UID))
        return;

    region.SetForage(1);
    if (faction.Victory.PettyWar == 1 && GameSim->Regions->HasStructures(region.UID)) {
        faction.SetVP(faction.GetVP() + ForagingVP);
        faction.History->Record(Stat::VPPettyWar, ForagingVP);
    }
}

void ShelterAsOrdered(TGroup& group) {
    if (!group.IsLand() || group.IsMoving() || !group.HasSpecOrder(SpecialOrder::EnterStructure)) return;
    const TRegionCmns& regions = *GameSim->Regions;
    if (!group.HasShelterAtHand()) return;
    if (regions.GetEnemyGroupsNb(ForceKind::Land, group.FactionUID, Tally::Wholes,
                                 UnitMask::Fighting | UnitMask::Outside, group.StartSubSpace) > 0)
        return;
    group.SetInStructure(true);
    group.Entrenchment = 0;
    group.SetPosture(Posture::Defensive);
}

/// Troops are passive at sea only as their ships are: ashore they hold what they fight for.
void HoldShoreAfterwards(TGroup& group) {
    std::optional<TStance>& own = group.Turn.OwnStance;
    if (own && own->Posture == Posture::Passive && RegionDefs.IsWaterRegion(group.PrevSubSpace))
        own = {Posture::Defensive, Engagement::Normal};
}

/// The ships wait for it next door.
bool GoesAboard(const TGroup& group) {
    return group.IsBeingLoaded() && group.Path.Count() == 2;
}

/// Those may stay in hostile country without fighting for it.
bool IsLight(const TUnit& unit) {
    return unit.IsLeaderOnly() || TCodeSet{SubType::Irregular, SubType::Cavalry}.Has(unit.GetSubType());
}

/// As may ships in its ports.
bool MayStayAnywhere(const TGroup& group) {
    return !group.IsLand() || AllWhere(group.Units, IsLight);
}

/// Who comes from one region into another, where his side holds too little to come unopposed.
ArrivalStatus GetWayIn(const TGroup& group, int from, int into) {
    const bool offBoats =
        group.HasSpecOrder(SpecialOrder::RiverTransport) && RegionDefs.IsNavigableWater(from, WeatherOfRegion(from));
    if (offBoats || !group.CanAllUnitsMove(from, WithPartner::No)) return ArrivalStatus::Landing;

    constexpr std::array Contestable{Terrain::MinorRiverCrossing, Terrain::MajorRiverCrossing, Terrain::StraitCrossing,
                                     Terrain::FerryCrossing};
    return Contains(Contestable, RegionDefs.GetCrossingType(from, into)) ? ArrivalStatus::OverCrossing
                                                                         : ArrivalStatus::Normal;
}

bool LacksBreach(const TGroup& group, int fortRegionUID) {
    if (fortRegionUID == NoUID || rulBreachForAssault <= 0) return false;
    const TStructure* fort = GameSim->Regions->GetFortStructure(fortRegionUID);
    if (!fort || fort->IsFullyBreached() || fort->Level < rulBreachForAssault) return false;
    const auto stormsAnyway = [](const TSubUnit* leader) { return leader && leader->HasAttribute("*Assault*"); };
    return !stormsAnyway(group.GetCommander()) && !stormsAnyway(HomeOf(group).FindSubUnitInGroups(group.GetKind()));
}

AssaultCheck JudgeAssault(const TGroup& group, int fortRegionUID) {
    if (LacksBreach(group, fortRegionUID)) return AssaultCheck::NoBreach;
    const TSubUnit* commander = group.GetCommander();
    if (group.GetCohesionPercent() < 50 - (commander ? 5 * commander->OffensiveRating() : 0))
        return AssaultCheck::LowCohesion;
    const int troops = group.GetSubUnitCount() - group.CountLeaderOnlyUnits();
    return 4 * group.CountElementsMatching("*SkipAssault*") >= 3 * troops ? AssaultCheck::UnfitTroops
                                                                          : AssaultCheck::GoesOn;
}

} // namespace

/// Whoever attacks already does so as he was told, and whoever leaves by ship need not fight for the land.
bool IsForcedToAttack(const TGroup& group) {
    if (group.Posture == Posture::Offensive || GoesAboard(group)) return false;
    if (group.HasSpecOrder(SpecialOrder::Assault)) return true;
    const bool staysInside = group.IsSheltered() && !group.IsMoving();
    if (!staysInside && group.HasUnitShelteredIn(group.StartSubSpace)) return true; // it sallies

    const ReasonToAttack reason =
        FindReasonToAttack(group, staysInside ? NoUID : GetContestedWayIn(group), HomeOf(group));
    return reason == ReasonToAttack::WayIn || (reason == ReasonToAttack::Foothold && !group.IsSheltered());
}

int GetContestedWayIn(const TGroup& group) {
    const bool goesBack = group.Path.Count() >= 2 && group.Path[1] == group.PrevSubSpace;
    return goesBack ? NoUID : group.PrevSubSpace;
}

ReasonToAttack FindReasonToAttack(const TGroup& group, int from, const TRegion& view) {
    if (MayStayAnywhere(group) || !RegionDefs.IsLandRegion(view.UID)) return ReasonToAttack::None;
    const int control = view.GetOwnerControl();
    if (RegionDefs.IsRegion(from) && control < ctlNoBeachHead &&
        GetWayIn(group, from, view.UID) != ArrivalStatus::Normal)
        return ReasonToAttack::WayIn;
    const bool wantsLand = group.Posture != Posture::Passive && group.CountLineUnits() > 0;
    return wantsLand && control < ctlContested ? ReasonToAttack::Foothold : ReasonToAttack::None;
}

bool HaveToFightAshore(const std::vector<TUnit*>& troops, const TRegion& shore) {
    return shore.GetOwnerControl() < ctlNoBeachHead && !AllWhere(troops, IsLight);
}

bool TGroup::TriggerGameRulesOnArrival() {
    ForageEnemyLand(*this);
    ApplyPostureRules();
    HoldShoreAfterwards(*this);
    ShelterAsOrdered(*this);
    Battle.RetreatChecked = false;
    if (!IsMoving() && CanDisembark()) SplitLandFromNav();
    CheckForMapAlea();
    return Killed || StraitCrossingFire(ForceAction::No);
}

ArrivalStatus TGroup::GetArrivalStatus() const {
    if (StartGameSpace != MainMapUID || !IsLand()) return ArrivalStatus::NotApplicable;
    if (!RegionDefs.IsRegion(PrevSubSpace)) return ArrivalStatus::Normal;
    if (const TRegion& home = HomeOf(*this); home.GetOwnerControl() >= ctlNoBeachHead && !home.IsContested())
        return ArrivalStatus::Normal;

    return GetWayIn(*this, PrevSubSpace, StartSubSpace);
}

void TGroup::ApplyPostureRules() {
    if (IsSheltered() && !IsMoving() && Posture == Posture::Offensive) {
        SetPosture(Posture::Defensive);
        SetSpecOrder(SpecialOrder::Assault, false);
    }
    if (IsForcedToAttack(*this)) {
        ForceToAttack();
        SetROE(Engagement::Normal);
    }
}

void TGroup::ForceToAttack() {
    const bool isOwnWill = Posture == Posture::Offensive || HasSpecOrder(SpecialOrder::Assault);
    if (!isOwnWill && !Turn.OwnStance) Turn.OwnStance = {Posture, GetROE()};
    SetPosture(Posture::Offensive);
}

void TGroup::RegainOwnStance() {
    const std::optional<TStance> own = std::exchange(Turn.OwnStance, std::nullopt);
    if (!own || Posture == Posture::Passive) return; // a beaten force rests
    SetPosture(own->Posture);
    SetROE(own->ROE);
}

AssaultCheck TGroup::CheckAssaultOrder(int fortRegionUID) {
    if (!HasSpecOrder(SpecialOrder::Assault) || (IsMoving() && GetROE() != Engagement::AllOut))
        return AssaultCheck::GoesOn;
    const AssaultCheck verdict = JudgeAssault(*this, fortRegionUID);
    if (verdict != AssaultCheck::GoesOn) SetSpecOrder(SpecialOrder::Assault, false);
    return verdict;
}

bool IsRedeployed(const TGroup& group) {
    return !group.IsEmpty() && AllWhere(group.Units, [](const TUnit& unit) { return unit.RedeployRegion != NoUID; });
}

int GetTrenchesInside(const TGroup& group) {
    return group.Turn.InStructureAtStart && !IsRedeployed(group) ? std::max(0, group.Turn.EntrenchmentAtStart) : 0;
}

void ShareStartOfTurn(TGroup& group, const TGroup& others) {
    group.Turn.EntrenchmentAtStart = others.Turn.EntrenchmentAtStart;
    group.Turn.InStructureAtStart = others.Turn.InStructureAtStart;
}

void TGroup::EnterCity() {
    if (!GameSim->Regions->GetCityStructure(StartSubSpace) || !HasShelterAtHand()) return;
    SetInStructure(true);
    Entrenchment = GetTrenchesInside(*this);
    SetOrderList({SpecialOrder::Delayed});
}

// --- Raids

bool TGroup::CanTakeMainStructure(int regionUID) const {
    const TStructure* structure = GameSim->Regions->GetMainStructure(regionUID);
    if (!structure || (GameSim->LoyaltyRule && HomeOf(*this).GetLoyalty() >= popLoyaltyStratControl)) return true;
    return AnyWhere(Units, [&](const TUnit& unit) {
        return unit.IsLineUnit() && (structure->GetDef().PillagerCanCapture || !unit.CannotCapture());
    });
}

bool TGroup::CanRaidRegion(int regionUID) const {
    if (!GameSim->Regions->GetMainStructure(regionUID)) return false;
    const TStructureList& structures = GameSim->Regions->GetItem(regionUID).Structures;
    if (!structures.GetStructure(structures.Count() - 1)->IsBelowNoRazeLevel()) return false;
    if (const TSubUnit* commander = GetCommander())
        if (commander->GetModel().AIRole_Raider == 0 && commander->GetModel().AIRole_Skirmisher == 0) return false;
    return AnyWhere(Units, [](const TUnit& unit) { return unit.IsLineUnit() && unit.CanPillage(); });
}
