// The end of the turn for the forces: which generals will obey in the next one, and the housekeeping that readies it.
#include "factions/economy/UEconomy.h"
#include "factions/messages/UJoinedNews.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/UPassengers.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFigures.h"
#include "host/civil/UPeoplePhase.h"
#include "host/civil/UReverses.h"
#include "host/economy/UEconomyPhase.h"
#include "host/military/UMilitaryPhase.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int RailRepairBonusByAILevel[] = {0, 10, 20, 25, 30};
constexpr int RailRepairPerEngineer = 10;
constexpr int MinTestAirMissions = 4;
constexpr int PrisonerAttritionPercent = 1;

// --- Generals

bool IsKnownToHesitate(const TGroup& group) {
    return rulActivationLevel != HiddenActivation && !group.IsActivated();
}

/// Where it stands or marches to; null when no enemy holds it.
const TStructure* FindTownToStorm(const TGroup& group) {
    const int region = group.IsMoving() ? group.EndSubSpace : group.StartSubSpace;
    const TFaction* owner = GameSim->Regions->GetStructureOwner(region);
    const bool isHostile = group.IsLand() && owner && owner->IsAtWarWith(FactionOf(group));
    return isHostile ? GameSim->Regions->GetMainStructure(region) : nullptr;
}

/// Its player knows then that the attack is over, and why.
bool HasReadOfAttack(const TGroup& group) {
    return AnyWhere(*FactionOf(group).Events, [&](const TGameEvent& message) {
        if (message.RegionUID != group.StartSubSpace) return false;
        if (message.SubType == MessageType::AbortPosLndCoh) return message.Name1 == group.GetName();
        const TNewsKind* kind = FindNewsKind(message);
        return kind && kind->Category == MessageCategory::Combat && kind->Force &&
               message.*kind->Force == group.GetName();
    });
}

/// The order to storm ends with the attack, and when a general hesitates.
const TNewsKind* FindNewsOfStorm(const TGroup& group) {
    const bool storms = group.HasSpecOrder(SpecialOrder::Assault);
    if (!storms && (!group.Turn.WasToStorm || HasReadOfAttack(group))) return nullptr;
    if (IsKnownToHesitate(group)) return &News::StormHeldUp;
    return storms ? nullptr : &News::StormIsOver;
}

/// When the turn opens, the player finds it on the defensive (`ReviewPosture`), and it stays so unless it must fight
/// for its place.
void TellOfReadiness(const TGroup& group) {
    if (!group.GetCommander()) return;
    const auto tell = [&](const TNewsKind& news, std::string_view town) {
        FactionOf(group).Events->AddMessage(news, group.StartSubSpace, {group.GetName(), town});
    };
    const TStructure* town = FindTownToStorm(group);
    if (const TNewsKind* news = town ? FindNewsOfStorm(group) : nullptr)
        tell(*news, town->Name);
    else if (group.Posture == Posture::Offensive && IsKnownToHesitate(group))
        tell(News::CommanderHesitates, "");
}

void TellOfLostOrders(TGroup& group) {
    if (std::exchange(group.Turn.LostOrders, false))
        FactionOf(group).Events->AddMessage(News::OrdersLostInBattle, group.StartSubSpace,
                                            {group.GetName(), group.GetStartRegionName()});
}

/// Its general has fallen, or that of its army. From a fleet that carried it, it has only gone ashore.
void TellOfLostArmy(const TGroup& group) {
    if (!group.Turn.WasInArmy || !group.IsPlainStack() || group.IsNaval()) return;
    FactionOf(group).Events->AddMessage(News::NeedsArmy, group.StartSubSpace, {group.GetName()});
}

/// Its general has fallen, or its headquarters is no more.
void EndStepWithoutArmy(TGroup& group) {
    if (CanKeepStep(group) || !group.HasSpecOrder(SpecialOrder::SynchMove)) return;
    group.SetSpecOrder(SpecialOrder::SynchMove, false);
    FactionOf(group).Events->AddMessage(News::StepEndsWithoutArmy, group.StartSubSpace, {group.GetName()});
}

/// Whoever stays in place for another turn has not been released.
void TakeBackReleases(const TGroup& group) {
    TGameEvents& events = *FactionOf(group).Events;
    for (const TUnit* unit : group.Units) {
        if (!unit->IsFixed()) continue;
        for (const std::string& name : {unit->GetDisplayName(), group.GetName()})
            events.TakeBackRelease(name, group.StartSubSpace);
    }
}

// --- Railways

void TryRailRepair(TRegionCmn& region, double chance, const TNewsKind& news) {
    if (Dice(100) > chance) return;
    RepairRailway(region);
    if (region.Owner) region.Owner->Events->AddMessage(news, region.UID, {region.Name});
}

void LetCiviliansRepair(TRegionCmn& region) {
    if (!region.HasBrokenRailway()) return;
    const int level = region.Owner ? region.Owner->AILevel : PlayedBy::Human;
    const int bonus = IsIndexOf(level, RailRepairBonusByAILevel) ? RailRepairBonusByAILevel[level] : 0;
    TryRailRepair(region, region.Development / 10.0 + bonus, News::RailsRepairedByCivilians);
}

void LetEngineersRepair(const TGroup& group) {
    TRegionCmn& region = RecordOf(group);
    if (!region.HasBrokenRailway()) return;
    TryRailRepair(region,
                  group.CountElementsWithAttribute("*RailRepair*") +
                      RailRepairPerEngineer * group.CountElementsOfFamilies({Family::Engineer}),
                  News::RailsRepairedByEngineers);
}

// --- Groups

void DropSpentOrders(TGroup& group) {
    using namespace SpecialOrder;
    const int region = group.StartSubSpace;
    group.SetSpecOrder(ForcedMarch, false);
    if (group.HasSpecOrder(RebuildRail) && !group.CanUseSpecOrder(RebuildRail)) group.SetSpecOrder(RebuildRail, false);
    if (!group.IsMoving()) {
        group.SetSpecOrder(RailMove, false);
        if (RegionDefs.IsShipBarrier(region, group.GetWeather())) group.SetSpecOrder(RiverTransport, false);
    }
    group.SetSpecOrder(Delayed, false);
    if (group.IsSheltered()) {
        group.SetSpecOrder(EnterStructure, false);
        if (!GameSim->Regions->HasSpecialStructure(region)) group.SetInStructure(false);
    }
    if (!group.HasAnySpecOrder()) group.SpecOrderDays = 0;
}

/// It lies in wait for another turn, unless others have joined it who can't hide.
void ReviewAmbush(TGroup& group) {
    if (!group.HasSpecOrder(SpecialOrder::Ambush)) return;
    group.SetPosture(group.InitialPosture);
    if (group.EndVainAmbush())
        FactionOf(group).Events->AddMessage(News::AmbushIsOver, group.StartSubSpace, {group.GetName()});
}

void ForgetTheTurn(TGroup& group) {
    ReviewAmbush(group);
    group.RegainOwnStance();
    if (group.IsNaval()) {
        group.SetInStructure(false);
        group.SetEntrenchment(0);
    }
    group.Turn.HarshnessHits = 0;
    group.Battle.Surprise = 0;
    group.Reserve.LastDay = 0;
    group.Reserve.LastRegion = group.Battle.LastInterceptRegion = group.Disengage = NoUID;
    group.Battle.HasBombarded = false;
}

void ReadyUnit(TUnit& unit, int shelterRegion) {
    unit.ShelterRegion = shelterRegion;
    unit.UpdateCombinedInfo();
    unit.RedeployRegion = NoUID;
    for (TSubUnit* element : unit.Elements)
        element->AirMissions = std::max(element->GetAirMissionNb(), sysTestAirWar ? MinTestAirMissions : 0);
}

/// The less a nation believes in itself, the less its troops hold together.
void LimitCohesion(TGroup& group) {
    for (TSubUnit* element : group.Elements())
        element->SetCohesion(std::min(element->Cohesion, element->MaxCohesion()));
}

void ReadyGroup(TGroup& group) {
    if (RemoveIfEmpty(group)) return;
    DropSpentOrders(group);
    ForgetTheTurn(group);
    LetEngineersRepair(group);
    constexpr int worthTelling = 2;
    if (const int losses = std::exchange(group.AttritionLosses, 0); losses >= worthTelling)
        FactionOf(group).Events->AddMessage(News::Attrition, group.StartSubSpace,
                                            {WriteFigure(losses), group.GetName()});

    const int besiegedIn = group.IsBesieged() ? group.StartSubSpace : NoUID;
    for (TUnit* unit : group.Units) ReadyUnit(*unit, besiegedIn);
    if (group.Count() == 1) group.UpdateName();
}

// --- Factions

void ReadyForces(TFaction& faction) {
    faction.Military.StratRedeploysUsed = 0;
    faction.ClearReplacementCostCache();
    faction.CompactForcePool();
    faction.Listed.GroupGrid.clear();
    faction.SplitAllCombinedUnits();
    faction.ClearFrontRegions();
    faction.ResetPrecalcData();
    ForEachGroupOf(faction.Groups, ReadyGroup);
}

void LosePrisoners(TFaction& faction) {
    const std::string keys = faction.GetKeysList();
    const int before = faction.SumKeyValues();
    for (std::string_view key : Fields(keys))
        faction.AddPrisonersOf(key, -RandomRound(faction.GetPrisonersOf(key) * PrisonerAttritionPercent / 100.0));
    if (const int lost = before - faction.SumKeyValues(); lost > 0)
        faction.Events->AddMessage(News::PrisonersLost, NoUID, {WriteFigure(lost * cbtMenPerConscriptPt)});
}

void SettleNation(TFaction& faction) {
    if (faction.CheckVictory() != VictoryState::Undecided) return;
    SwayForeignEntry(faction);
    SettleMorale(faction);
    faction.History->Record(Stat::VPDecay, 0);
    EaseInflation(faction);
    if (Verbosity_AIAssets)
        GameSim->Economy->DumpResourceList(
            Concat(faction.GetName(), " (after turn processing)"), faction.GetResourcesList(), AppendToFile::Yes,
            NonZeroOnly::Yes, JoinPath(LogsFolder, Concat("T", GameSim->CurrentTurn - 1, "-Resources.csv")));
}

/// Their power sinks from month to month, which hardly shows on the map.
void WarnOfWornShips(const TGroup& group) {
    constexpr int worn = 70;
    const bool isAtSea = group.IsNaval() && !group.IsInHarbor() && group.CountLineUnits() > 0;
    if (!isAtSea || group.GetCohesionPercent() >= worn || ForecastWearOfShips(group) <= 0) return;
    group.GetFaction()->Events->AddMessage(
        News::WornAtSea, group.StartSubSpace,
        {group.GetName(), group.GetStartRegionName(), Concat(group.GetCohesionPercent())});
}

} // namespace

bool THost::CalcGroupsActivations() {
    return Phase("CalcGroupsActivations", [] {
        ForEachGroup([](TGroup& group) {
            group.CheckActivation(SkipRolls::No);
            TellOfReadiness(group);
            TellOfLostOrders(group);
            TellOfLostArmy(group);
            EndStepWithoutArmy(group);
            TakeBackReleases(group);
            WarnOfHunger(group);
            WarnOfWornShips(group);
            if (FullDebug && group.GetCommander())
                Log({"Strategic Rating Roll:", group.GetName(), group.IsActivated() ? "Activable" : "not Activable"});
        });
    });
}

bool THost::UpdateVariousGameObjects() {
    return Phase("UpdateVariousGameObjects", [] {
        const TFactions& factions = *GameSim->Factions;
        for (TRegionCmn* region : *GameSim->Regions) LetCiviliansRepair(*region);
        for (TFaction* faction : factions) ReadyForces(*faction);
        ForEachGroup([](TGroup& group) {
            if (!group.CheckLockedInstantMove()) FactionOf(group).KillGroup(group, KillWhen::Always);
        });
        for (TFaction* faction : factions) faction->DisembarkMixedGroups(HostLog);
        for (TFaction* faction : factions) WearOutTransport(*faction);
        for (TFaction* faction : factions) LosePrisoners(*faction);
        for (TFaction* faction : factions) faction->RecountHeldObjectives();
        for (TFaction* faction : factions) {
            SettleNation(*faction);
            faction->CalcCICAbilityMods(); // others may command now, and hold the troops together less
        }
        ForEachGroup(LimitCohesion);
        for (TFaction* faction : factions) {
            if (RegroupArmies) faction->RegroupArmies();
            faction->CalcBlockadePerc();
            faction->Victory.TurnBattleValues.clear();
            faction->History->ClearCombatCounters();
        }
        for (const TFaction* faction : factions) TakeBackNewsOfSieges(*faction);
        ShareExploration();
        TellOfReverses();
        for (const TFaction* faction : factions) JoinNewsOfForces(*faction->Events);
    });
}
