// Describing the selected force.
#include "presentation/parts/UStackTexts.h"

#include "commands/UForceTexts.h"
#include "commands/UMapForces.h"
#include "factions/UFactionTypes.h"
#include "forces/groups/UPassengers.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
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

std::string DescribePlace(const TGroup& group) {
    if (group.IsMoving()) {
        std::string text = Concat(group.GetStartRegionName(), " > ", group.GetEndRegionName());
        const TFaction* pursued = GameSim->Factions->GetFactionByUID(group.InterceptFactionUID);
        const TUnit* target = pursued ? pursued->GetUnitByUID(group.InterceptUnitUID) : nullptr;
        if (target && target->GetParentGroup()) text += Concat(" (", GetKnownName(*target->GetParentGroup()), ")");
        return text;
    }
    const int target = group.StratRedeployTarget;
    if (group.HasSpecOrder(SpecialOrder::StrategicRedeploy) && RegionDefs.IsRegion(target))
        return Concat(group.GetStartRegionName(), " >>> ", RegionDefs.Get(target)->Name);
    return group.GetStartRegionName();
}

std::string DescribeStores(const TGroup& group, int type, const std::string& text) {
    return FormatLocal(text, {MarkNumber(group.GetSupplyPercent(type)), MarkNumber(group.GetTotalCurrentSupplies(type)),
                              MarkNumber(group.GetTotalSupUsage(type))});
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
                      enemies = MarkNumber(group.GetEnemyPatrol()), held = GetFixedText(group);
    if (held.empty() && group.IsLand()) {
        const int need = group.GetOpMobilityNeed(), laterNeed = GetNeedAfterSally(group);
        return need != 0 ? FormatLocal(strOpMobilityHintLand, {MarkNumber(need), patrols, evasion, enemies})
               : laterNeed != 0
                   ? FormatLocal(GetLocalString("strMayBeHeld"), {MarkNumber(laterNeed), patrols, evasion, enemies})
                   : FormatLocal(strOpMobilityHintLandOK, {patrols, evasion, enemies});
    }
    const std::string watch = FormatLocal(strOpMobilityHintNav, {patrols, evasion, enemies});
    return held.empty() ? watch : Concat(held, "\xA7", watch);
}

} // namespace

std::string GetStackSummary(const TGroup& group, bool showsStrengths) {
    const std::string text = showsStrengths ? " " + GetTOEFormatedString(group)
                                            : Concat(" (", group.Count(), " ", group.Count() == 1 ? strUnit : strUnits,
                                                     ", ", TellPower(group.GetStrength(), group.GetCommander()), ")");
    return IsShortTitle() ? text : Concat(text, " \x96", DescribeShelter(group), " ", DescribePlace(group));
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
    return FormatLocal(commanding->GetActivationValue() != 0 ? strActivatedLeader : strUnActivated,
                       {MarkNumber(group.GetCommandCapacity()), MarkNumber(need)});
}

std::string DescribeSupply(const TGroup& group) {
    return DescribeStores(group, SupplyType::General, strSupplyGauge) + DescribeDepots(group);
}

std::string DescribeAmmo(const TGroup& group) {
    return DescribeStores(group, SupplyType::Ammo, strAmmoGauge);
}

std::string DescribeTrenches(const TGroup& group) {
    const bool digs = group.HasSpecOrder(SpecialOrder::Entrench) && !group.IsMoving();
    const int days = digs ? group.SpecOrderDays : group.GetEntrenchTime();
    const int highest = group.GetMaxEntrenchment();
    return FormatLocal(strEntrenchLevelHint, {group.Entrenchment < highest ? Concat(days) : "--", highest});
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
    const std::string text = GetLocalString(Concat("strPostureMeans", static_cast<int>(posture)));
    if (posture == PostureButton::Defensive && group.IsLand())
        return Concat(text, " ", GetLocalString("strDefenceInEnemyLand"));
    const bool hunts = posture >= PostureButton::Defensive && group.IsNaval() && CanChase(group);
    return hunts ? Concat(text, " ", GetLocalString("strWarshipsHunt")) : text;
}
