// What keeps the selected force from acting, or helps it: command, stores, hiding, trenches and mobility.
#include "factions/UFactionTypes.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/panels/UForcePictures.h"
#include "settings/URuleModes.h"
#include "windows/hud/UGUIInspector.h"

namespace {

/// Marked for the colour of numbers.
std::string At(int number) {
    return Concat("@", number);
}

constexpr TColor PenaltyColor = MakeRGBA(210, 87, 63, 255);

std::string DescribeActivation(const TGroup& group) {
    const int need = group.GetCommandNeed();
    if (need == 0) return group.IsNaval() ? strActivatedFleet : strActivableMobile;
    const TUnit* commanding = group.GetCommanderUnit();
    if (!commanding) return FormatLocal(strActivatedLeaderless, {need});
    return FormatLocal(commanding->GetActivationValue() != 0 ? strActivatedLeader : strUnActivated,
                       {At(group.GetCommandCapacity()), At(need)});
}

std::string DescribeArmy(const TGroup& army) {
    std::string text = FormatLocal(strChildStackLocations, {army.GetName()});
    for (const TGroup* corps : army.Chain.ChildHQStacks)
        text += Concat("\xA7", corps->GetName(), " - ", corps->GetStartRegionName());
    return text;
}

std::string DescribeCorps(const TGroup& corps) {
    const TGroup* army = corps.GetGHQGroup();
    const TSubUnit* commander = corps.GetCommander();
    if (!army || !commander) return "";
    if (commander->GHQStrBonus == 0 && commander->GHQOffBonus == 0 && commander->GHQDefBonus == 0)
        return FormatLocal(strParentGHQNoBonusYet, {army->GetName(), army->GetStartRegionName()});
    return FormatLocal(strParentGHQVariousInfos,
                       {army->GetName(), army->GetStartRegionName(), At(commander->GHQStrBonus),
                        At(commander->GHQOffBonus), At(commander->GHQDefBonus)});
}

std::string DescribeStores(const TGroup& group, int type, const std::string& text) {
    return FormatLocal(text, {At(group.GetSupplyPercent(type)), At(group.GetTotalCurrentSupplies(type)),
                              At(group.GetTotalSupUsage(type))});
}

/// What the region can store for the player in the colonies.
std::string DescribeDepots(const TGroup& group) {
    const TFaction* faction = group.GetFaction();
    if (rulColonialMode <= RuleMode::Simple || !faction) return "";
    const TRegionCmns& regions = *GameSim->Regions;
    const int region = group.StartSubSpace;
    std::string text = "\xA7" + FormatLocal(GetLocalString("strcolSSL"),
                                            {At(regions.GetSupplyStockLimit(region, SupplyType::General, *faction))});
    if (const int decay = regions.GetSupplyDecay(region, SupplyType::General, *faction); decay > 0)
        text += "\xA7" + FormatLocal(GetLocalString("strcolSSLDecayPerc"), {At(decay)});
    return text;
}

std::string DescribeMobility(const TGroup& group) {
    const std::string patrols = At(group.GetFriendlyPatrol()), evasion = At(group.GetEvasionValue()),
                      enemies = At(group.GetEnemyPatrol());
    if (!group.IsLand()) return FormatLocal(strOpMobilityHintNav, {patrols, evasion, enemies});
    const int need = group.GetOpMobilityNeed();
    std::string text = need != 0 ? FormatLocal(strOpMobilityHintLand, {At(need), patrols, evasion, enemies})
                                 : FormatLocal(strOpMobilityHintLandOK, {patrols, evasion, enemies});
    const TRegionCmns& regions = *GameSim->Regions;
    const TStructure* refuge =
        group.IsSheltered() ? regions.GetItem(group.StartSubSpace).Structures.GetMainStructure() : nullptr;
    if (!refuge) return text;
    const int garrison = regions.GetGarrisonStrength(group.StartSubSpace);
    const double worth =
        TRegionCmns::GetSiegeRatioCoeff(garrison, refuge, TRegionCmns::Firing::Garrison, TRegionCmns::InAssault::No);
    return text + "\xA7\xA7" +
           FormatLocal(GetLocalString("strOvercrowdingInfos"),
                       {At(garrison), At(TRegionCmns::GetStructureDefence(*refuge)), At(Round(worth))});
}

} // namespace

void TGUIInspector::SetFigure(int row, std::string_view picture, std::string_view name, std::string_view value,
                              std::string_view hint) const {
    constexpr int pictureWidth = 60;
    const auto parts = GetRow(row);
    if (!parts) return;
    SetPicture(*parts, picture, pictureWidth);
    parts->Picture->SetHint(hint);
    parts->Text->SetCaption(Concat(GetLocalString(name), " ", value));
}

void TGUIInspector::ShowStackStatus(const TGroup& group) const {
    const TSubUnit* commander = group.GetCommander();
    SetTitles(RemoveChar(group.GetName(), '@'),
              commander ? Concat(commander->GetRankTitle(), " ", commander->GetName()) : "",
              commander ? Concat(strCmdRatings, " ", commander->StrategicRating(), " - ", commander->OffensiveRating(),
                                 " - ", commander->DefensiveRating())
                        : "");
    if (auto* header = Find<TZekImage>("imgHeader", Missing::Ignore); header && !group.IsPlainStack()) {
        header->SetImage(group.IsGHQStack() ? "Inspector_Army.png" : "Inspector_Corps.png");
        header->SetHint(group.IsGHQStack() ? DescribeArmy(group) : DescribeCorps(group));
    }
    ShowCommand(group);
    ShowStores(group);
    SetFigure(3, "icon-hide.bmp", "strInspectorHides", Concat(group.GetHideValue(group.GetWeather())), strHideIconHint);
    SetFigure(4, "icon-detect.bmp", "strInspectorSees", Concat(group.GetDetectLand(), "/", group.GetDetectSea()),
              strDetectIconHint);
    const int daysToDig = group.HasSpecOrder(SpecialOrder::Entrench) ? group.SpecOrderDays : group.GetEntrenchTime();
    SetFigure(5, "icon-entrench.bmp", "strInspectorTrenches", Concat(group.Entrenchment),
              FormatLocal(strEntrenchLevelHint, {daysToDig, group.GetMaxEntrenchment()}));
    ShowMobility(group);
}

void TGUIInspector::ShowCommand(const TGroup& group) const {
    const int penalty = group.GetStackCmdPenaltyDefault();
    const std::string loss = penalty > 0 ? Concat(" -", penalty, "%") : "";
    SetFigure(0, group.IsActivated() ? "ActivationON.png" : "ActivationOFF.png", "strInspectorCommand",
              Concat(group.GetCommandNeed(), " (", group.GetCommandCapacity(), ")", loss), DescribeActivation(group));
    if (const auto row = GetRow(0); row && penalty > 0) row->Text->FontColor = PenaltyColor;
}

void TGUIInspector::ShowStores(const TGroup& group) const {
    const auto percentShown = [&](int type) { return group.IsLeadersOnly() ? 100 : group.GetSupplyPercent(type); };
    SetFigure(1, GetSupplyIndicatorImage(percentShown(SupplyType::General)), "strGenSupply",
              Concat(group.GetSupplyPercent(SupplyType::General), "%"),
              DescribeStores(group, SupplyType::General, strSupplyGauge) + DescribeDepots(group));
    SetFigure(2, GetAmmoIndicatorImage(percentShown(SupplyType::Ammo)), "strAmmoSupply",
              Concat(group.GetSupplyPercent(SupplyType::Ammo), "%"),
              DescribeStores(group, SupplyType::Ammo, strAmmoGauge));
}

void TGUIInspector::ShowMobility(const TGroup& group) const {
    const int need = group.GetOpMobilityNeed();
    SetFigure(6, need != 0 ? "icon-control4.bmp" : "icon-control2.bmp",
              need != 0 ? "strInspectorHindered" : "strInspectorFree", need != 0 ? Concat(need, "%") : "",
              DescribeMobility(group));
}
