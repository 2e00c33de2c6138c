// Describing the selected force.
#include "presentation/parts/UStackTexts.h"

#include "commands/UMapForces.h"
#include "commands/forces/UForceTexts.h"
#include "factions/UFactionTypes.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "host/UPhase.h"
#include "presentation/parts/UBattleTexts.h"
#include "presentation/parts/UEnemiesSeen.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/URuleModes.h"

namespace {

bool IsShortTitle() {
    constexpr int narrowScreen = 1024;
    return Language == LanguageId::Cyrillic && RenderInfos.ScreenWidth <= narrowScreen;
}

std::string DescribeShelter(const TGroup& group) {
    const TRegion* view = group.IsSheltered() ? group.pStartRegion() : nullptr;
    const TStructure* refuge = view ? view->GetCmn().Structures.GetMainStructure() : nullptr;
    return refuge ? " " + FormatLocal(group.IsBesieged() ? strBesieged : strInCityScape, {refuge->Name}) : "";
}

/// " > Woolmark"; nothing for one that stays.
std::string DescribeGoal(const TGroup& group) {
    if (group.IsMoving()) return " > " + group.GetEndRegionName();
    const int target = group.StratRedeployTarget;
    return group.HasSpecOrder(SpecialOrder::StrategicRedeploy) && RegionDefs.IsRegion(target)
               ? " >>> " + RegionDefs.Get(target)->Name
               : "";
}

std::string DescribeQuarry(const TGroup& group) {
    const TFaction* pursued =
        group.IsMoving() ? GameSim->Factions->GetFactionByUID(group.InterceptFactionUID) : nullptr;
    const TUnit* target = pursued ? pursued->GetUnitByUID(group.InterceptUnitUID) : nullptr;
    return target && target->GetParentGroup() ? Concat(" (", GetKnownName(*target->GetParentGroup()), ")") : "";
}

/// Units and power, or men, horses and guns: from the longest text to the shortest.
Lines ListStrengthTexts(const TGroup& group, bool showsStrengths) {
    if (showsStrengths) return {" " + GetTOEFormatedString(group)};
    const std::string count = Concat(" (", group.Count(), " ", group.Count() == 1 ? strUnit : strUnits);
    const int power = group.GetStrength();
    return {Concat(count, ", ", TellPower(power, group.GetCommander()), ")"),
            Concat(count, ", ", TellPower(power, nullptr), ")"), count + ")"};
}

/// The same for where it is and goes.
Lines ListPlaceTexts(const TGroup& group) {
    if (IsShortTitle()) return {""};
    const std::string goal = DescribeGoal(group), way = Concat(" ", group.GetStartRegionName(), goal);
    return {Concat(" \x96", DescribeShelter(group), way, DescribeQuarry(group)), " \x96" + way, goal};
}

/// What the player knows of the enemies that it would attack where it stands. Empty without any.
std::string TellOdds(const TGroup& group, PostureButton posture) {
    if (!group.IsLand() || !RegionDefs.IsLandRegion(group.StartSubSpace)) return "";
    TListGroups enemies = GameSim->Regions->GetItem(group.StartSubSpace).Groups;
    std::erase_if(enemies, [&](const TGroup* other) {
        const bool isSafe = other->IsSheltered() && posture != PostureButton::Assault;
        return !other->IsLand() || isSafe || other->CountLineUnits() == 0 || !IsEnemyShown(*other);
    });
    if (enemies.empty()) return "";

    const bool isUnknown = AnyWhere(enemies, [](const TGroup* other) { return IsEnemyOfUnknownPower(*other); });
    const auto measure = [isUnknown](const TGroup& force) {
        return isUnknown ? force.GetSubUnitCount() : force.GetStrength();
    };
    const bool haveWalls = AnyWhere(enemies, [](const TGroup* other) { return other->IsSheltered(); }) &&
                           GameSim->Regions->GetSiegeState(group.StartSubSpace) != SiegeState::Breached;
    const bool areDugIn = AnyWhere(enemies, [](const TGroup* other) { return other->Entrenchment > 0; });
    Lines told{FormatLocal(GetLocalString(isUnknown ? "strOddsUnknown" : "strOdds"),
                           {SumOver(enemies, measure), measure(group)}),
               haveWalls  ? GetLocalString("strOddsInside")
               : areDugIn ? GetLocalString("strOddsDugIn")
                          : "",
               RecallBattles(*enemies.front()->GetFaction(), group.StartSubSpace)};
    std::erase(told, "");
    return "\xA7" + Join(told, " ");
}

/// The player's force has room for more, and takes it from the region before anybody moves.
bool WillFillUp(const TGroup& group, int type) {
    const TFaction* player = GameSim->PlayerFaction;
    const int region = group.StartSubSpace;
    return rulSupply >= SupplyMode::Stocks && IsSupplyTurn() && player && group.GetFaction() == player &&
           group.GetSupplyPercent(type) < 100 && GameSim->Regions->GetItem(region).GetStock(type) > 0 &&
           GameSim->Regions->HasSupplyRight(*player, region);
}

std::string DescribeStores(const TGroup& group, int type, const std::string& text) {
    return FormatLocal(text, {MarkNumber(group.GetSupplyPercent(type)), MarkNumber(group.GetTotalCurrentSupplies(type)),
                              MarkNumber(group.GetTotalSupUsage(type))}) +
           (WillFillUp(group, type) ? "\xA7" + GetLocalString("strFillsUpNextTurn") : "");
}

/// What the region can store for the player in the colonies before it spoils. Nothing is stored at sea.
std::string DescribeDepots(const TGroup& group) {
    const TFaction* faction = group.GetFaction();
    const int region = group.StartSubSpace;
    if (!rulSupplyDecay || rulColonialMode <= RuleMode::Simple || !faction || !RegionDefs.IsLandRegion(region))
        return "";
    const TRegionCmns& regions = *GameSim->Regions;
    std::string text =
        "\xA7" + FormatLocal(GetLocalString("strcolSSL"),
                             {MarkNumber(regions.GetSupplyStockLimit(region, SupplyType::General, *faction))});
    if (const int decay = regions.GetSupplyDecay(region, SupplyType::General, *faction); decay > 0)
        text += "\xA7" + FormatLocal(GetLocalString("strcolSSLDecayPerc"), {MarkNumber(decay)});
    return text;
}

/// Whether it can move, and how hard it is to catch.
std::string DescribeFreedom(const TGroup& group) {
    const std::string patrols = MarkNumber(group.GetFriendlyPatrol()), evasion = MarkNumber(group.GetEvasionValue()),
                      enemies = MarkNumber(group.GetEnemyPatrol());
    const std::string watch = FormatLocal(strOpMobilityHintNav, {patrols, evasion, enemies});
    switch (FindWhoHolds(group)) {
    case HeldBy::Itself: return Concat(GetFixedText(group), "\xA7", watch);
    case HeldBy::Enemies:
        return FormatLocal(strOpMobilityHintLand, {MarkNumber(group.GetOpMobilityNeed()), patrols, evasion, enemies});
    case HeldBy::Sally:
        return FormatLocal(GetLocalString("strMayBeHeld"), {MarkNumber(GetNeedAfterSally(group)), patrols, evasion,
                                                            MarkNumber(GetPatrolAfterSally(group))});
    case HeldBy::Nobody: break;
    }
    return group.IsLand() ? FormatLocal(strOpMobilityHintLandOK, {patrols, evasion, enemies}) : watch;
}

/// Whole parts of a list, as many as fit.
std::string FitParts(std::string text, std::string_view fontID, int room) {
    while (TextWidthByFont(text, fontID) >= room) {
        const std::size_t end = text.rfind(", ");
        if (end == text.npos) return "";
        text.erase(end);
    }
    return text;
}

} // namespace

std::string GetStackSummary(const TGroup& group, bool showsStrengths) {
    return ListStrengthTexts(group, showsStrengths).front() + ListPlaceTexts(group).front();
}

std::string FitStackSummary(const TGroup& group, bool showsStrengths, std::string_view fontID, int room) {
    const Lines strengths = ListStrengthTexts(group, showsStrengths), places = ListPlaceTexts(group);
    // Which of both texts are tried together. The place says more than the power, which the units show as well.
    constexpr std::pair<int, int> steps[] = {{0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}};
    const auto at = [](const Lines& texts, int index) { return texts[std::min(index, CountOf(texts) - 1)]; };
    for (const auto& [strength, place] : steps)
        if (const std::string text = at(strengths, strength) + at(places, place); TextWidthByFont(text, fontID) < room)
            return text;
    return FitParts(strengths.back(), fontID, room);
}

std::string TellHiding(const TGroup& group) {
    return FormatLocal(GetLocalString("strInspectorHides"), {group.GetHideValue(group.GetWeather())});
}

std::string TellSight(const TGroup& group) {
    return FormatLocal(GetLocalString("strInspectorSees"), {group.GetDetectLand(), group.GetDetectSea()});
}

std::string TellTrenches(const TGroup& group) {
    return group.Entrenchment > 0 ? FormatLocal(GetLocalString("strInspectorTrenches"), {group.Entrenchment})
                                  : GetLocalString("strInspectorNoTrenches");
}

TColor GetStackTitleColor(const TGroup& group, TColor usual) {
    if (group.Sentry != 0) return colGrey;
    switch (group.GetSupplyState()) {
    case SupplyState::PartlySupplied: return colStackMark1;
    case SupplyState::Unsupplied: return colStackMark2;
    default: return usual;
    }
}

std::string_view GetStackTabImage(const TGroup& group, bool shown) {
    if (group.IsGHQStack()) return shown ? "GroupTab_ArmyOn.png" : "GroupTab_Army.png";
    if (group.IsHQStack()) return shown ? "GroupTab_CorpsOn.png" : "GroupTab_Corps.png";
    return shown ? "GroupTabOn.png" : "GroupTab.png";
}

std::string GetStackTabSign(std::string_view sign, bool shown) {
    return Concat("Tab_Stack", sign, shown ? "On" : "", ".png");
}

std::string DescribeActivation(const TGroup& group) {
    const int need = group.GetCommandNeed();
    if (need == 0) return group.IsNaval() ? strActivatedFleet : strActivableMobile;
    const TUnit* commanding = group.GetCommanderUnit();
    if (!commanding) return FormatLocal(strActivatedLeaderless, {need});
    if (commanding->GetActivationValue() == 0) return TellHesitation(group);
    return FormatLocal(strActivatedLeader, {MarkNumber(group.GetCommandCapacity()), MarkNumber(need)});
}

std::string DescribeSupply(const TGroup& group) {
    return DescribeStores(group, SupplyType::General, strSupplyGauge) + DescribeDepots(group);
}

std::string DescribeAmmo(const TGroup& group) {
    // Ships pay for every shot, troops for a day of battle.
    return DescribeStores(group, SupplyType::Ammo, group.IsNaval() ? GetLocalString("strShotGauge") : strAmmoGauge);
}

std::string DescribeTrenches(const TGroup& group) {
    const bool digs = group.HasSpecOrder(SpecialOrder::Entrench) && !group.IsMoving();
    const int days = digs ? group.SpecOrderDays : group.GetEntrenchTime();
    const int highest = group.GetMaxEntrenchment(), withGuns = group.GetFaction()->GetMaxEntrenchLevel();
    return Concat(FormatLocal(strEntrenchLevelHint, {group.Entrenchment < highest ? Concat(days) : "--", highest}),
                  highest < withGuns ? "\xA7" + FormatLocal(GetLocalString("strDeeperWithGuns"), {withGuns}) : "");
}

HeldBy FindWhoHolds(const TGroup& group) {
    if (!GetFixedText(group).empty()) return HeldBy::Itself;
    if (!group.IsLand()) return HeldBy::Nobody;
    return group.GetOpMobilityNeed() > 0  ? HeldBy::Enemies
           : GetNeedAfterSally(group) > 0 ? HeldBy::Sally
                                          : HeldBy::Nobody;
}

std::string DescribeMobility(const TGroup& group) {
    const std::string text = DescribeFreedom(group);
    if (!group.IsLand()) return text;
    const TRegionCmns& regions = *GameSim->Regions;
    const TStructure* refuge =
        group.IsSheltered() ? regions.GetItem(group.StartSubSpace).Structures.GetMainStructure() : nullptr;
    if (!refuge) return text;
    const int garrison = regions.GetGarrisonStrength(group.StartSubSpace);
    const double worth =
        TRegionCmns::GetSiegeRatioCoeff(garrison, refuge, TRegionCmns::Firing::Garrison, TRegionCmns::InAssault::No);
    return text + "\xA7\xA7" +
           FormatLocal(
               GetLocalString("strOvercrowdingInfos"),
               {MarkNumber(garrison), MarkNumber(TRegionCmns::GetStructureDefence(*refuge)), MarkNumber(Round(worth))});
}

std::string DescribePosture(const TGroup& group, PostureButton posture) {
    const bool attacks = posture <= PostureButton::Offensive;
    const bool fights = group.CountLineUnits() > 0;
    std::string text =
        GetLocalString(attacks && !fights ? "strAttacksNobody" : Concat("strPostureMeans", static_cast<int>(posture)));
    const auto add = [&](bool applies, const char* more) {
        if (applies) text += " " + GetLocalString(more);
    };
    add(posture == PostureButton::Defensive && group.IsLand() && fights, "strDefenceInEnemyLand");
    add(posture == PostureButton::Passive && group.IsLand(), "strPassiveGuards");
    add(attacks && group.IsNaval(), "strAttackWearsShips");
    add(!attacks && group.IsNaval() && group.CanChase(), "strWarshipsHunt");
    return attacks && fights ? text + TellOdds(group, posture) : text;
}

std::string NameROE(const TGroup& group, int roe) {
    return EngagementRuleLabel(group.Posture == Posture::Offensive ? OffensiveRule::Yes : OffensiveRule::No, roe);
}

std::string DescribeROE(const TGroup& group, int roe) {
    return GetLocalString(Concat(group.Posture == Posture::Offensive ? "strROEOffMeans" : "strROEDefMeans", roe));
}
