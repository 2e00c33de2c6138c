// What keeps the selected force from acting, or helps it: command, stores, hiding, trenches and mobility.
#include "commands/UMapForces.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UMarchWarnings.h"
#include "commands/forces/USpecialOrders.h"
#include "factions/UFactionTypes.h"
#include "forces/groups/UPassengers.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UStackTexts.h"
#include "windows/hud/UGUIInspector.h"

namespace {

constexpr int SignWidth = 20;

std::string Tell(std::string_view key, std::initializer_list<TLocalArgument> values) {
    return FormatLocal(GetLocalString(key), values);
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
    const bool isLedAlone = commander->GHQStrBonus == 0 && commander->GHQOffBonus == 0 && commander->GHQDefBonus == 0;
    const std::string text =
        FormatLocal(isLedAlone ? strParentGHQNoBonusYet : strParentGHQVariousInfos,
                    {army->GetName(), army->GetStartRegionName(), MarkNumber(commander->GHQStrBonus),
                     MarkNumber(commander->GHQOffBonus), MarkNumber(commander->GHQDefBonus)});
    return Concat(text, "\xA7", TellReach(*army));
}

/// The generals whom a fleet carries do not command it.
std::string DescribePassengers(const TGroup& fleet) {
    Lines names;
    for (const TSubUnit* element : fleet.Elements())
        if (element->IsLeader() && element->IsLandLeader()) names.push_back(element->GetName());
    return names.empty() ? "" : Tell("strInspectorAboard", {Join(names, ", ")});
}

std::string DescribeCommander(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return commander ? Concat(commander->GetRankTitle(), " ", commander->GetName())
                     : GetLocalString(group.IsNaval() ? "strInspectorNoAdmiral" : "strInspectorNoLeader");
}

} // namespace

void TGUIInspector::SetFigure(int row, std::string_view picture, std::string_view text, std::string_view hint) const {
    const auto parts = GetRow(row);
    if (!parts) return;
    SetPicture(*parts, picture, SignWidth);
    parts->Picture->SetHint(hint);
    parts->Text->SetCaption(text);
}

void TGUIInspector::SetGauge(int row, std::string_view picture, std::string_view gauge, std::string_view text,
                             std::string_view hint) const {
    const auto parts = GetRow(row);
    if (!parts) return;
    SetFigure(row, picture, text, hint);
    parts->Back->SetAllImages(picture);
    parts->Back->SetHint(hint);
    parts->Picture->SetAllImages(gauge);
    parts->Picture->Left = parts->Text->Left + parts->Text->DesignWidth - PictureWidth(gauge);
    parts->Picture->Top = parts->Back->Top + (PictureHeight(picture) - PictureHeight(gauge)) / 2;
}

void TGUIInspector::ShowStackStatus(const TGroup& group) const {
    const TSubUnit* commander = group.GetCommander();
    SetBack(0);
    auto* header = Find<TZekImage>("imgHeader", Missing::Ignore);
    if (group.IsPlainStack()) header = nullptr;
    SetTitles(RemoveChar(group.GetName(), '@'), DescribeCommander(group),
              commander ? DescribeRatings(*commander) : DescribePassengers(group), header ? header->Width : 0);
    if (auto* ratings = Find<TZekLabel>("lbTitle3"); ratings && header && !group.IsGHQStack())
        ratings->SetHint(DescribeCorps(group)); // by whom they have risen
    if (header) {
        header->SetImage(group.IsGHQStack() ? "Inspector_Army.png" : "Inspector_Corps.png");
        header->SetHint(group.IsGHQStack() ? DescribeArmy(group) : DescribeCorps(group));
    }
    ShowCommand(group);
    ShowStores(group);
    SetFigure(3, "icon-hide.bmp", TellHiding(group), strHideIconHint);
    SetFigure(4, "icon-detect.bmp", TellSight(group), strDetectIconHint);
    int row = 5;
    if (group.IsLand()) SetFigure(row++, "icon-entrench.bmp", TellTrenches(group), DescribeTrenches(group));
    const auto warn = [&](const std::string& text, const std::string& hint) {
        SetFigure(row, "icon-control4.bmp", text, hint);
        if (const auto place = GetRow(row++)) Warn(*place);
    };
    if (const int wear = group.IsNaval() ? ForecastWearOfShips(group) : 0; wear > 0)
        warn(GetLocalString("strInspectorWears"), Tell("strInspectorWearsHint", {wear}));
    if (const int loss = GetMonthlyLossAboard(group, group); loss > 0)
        warn(Tell("strTroopsWear", {loss}), GetLocalString("strTroopsWearHint"));
    ShowMobility(row++, group);
    ShowBehaviour(row, group);
}

void TGUIInspector::ShowCommand(const TGroup& group) const {
    const int need = group.GetCommandNeed(), has = group.GetCommandCapacity();
    const int penalty = group.GetStackCmdPenaltyDefault();
    SetFigure(0,
              !group.IsActivated() ? "ActivationOFF.png"
              : penalty > 0        ? "ActivationShort.png"
                                   : "ActivationON.png",
              penalty > 0 ? Tell("strInspectorCommandShort", {has, need, penalty})
              : need > 0  ? Tell("strInspectorCommand", {has, need})
                          : GetLocalString("strInspectorNoCommand"),
              DescribeActivation(group));
    if (const auto row = GetRow(0); row && penalty > 0) Warn(*row);
}

void TGUIInspector::ShowStores(const TGroup& group) const {
    const auto percentShown = [&](int type) { return group.IsLeadersOnly() ? 100 : group.GetSupplyPercent(type); };
    const auto tell = [&](std::string_view name, int type) {
        return Concat(GetLocalString(name), " ", percentShown(type), "%");
    };
    SetGauge(1, "icon-supply.bmp", GetSupplyIndicatorImage(percentShown(SupplyType::General)),
             tell("strGenSupply", SupplyType::General), DescribeSupply(group));
    SetGauge(2, "icon-ammo.bmp", GetAmmoIndicatorImage(percentShown(SupplyType::Ammo)),
             tell("strAmmoSupply", SupplyType::Ammo), DescribeAmmo(group));
}

void TGUIInspector::ShowMobility(int row, const TGroup& group) const {
    const HeldBy holder = FindWhoHolds(group);
    SetFigure(row, holder == HeldBy::Nobody ? "icon-control2.bmp" : "icon-control4.bmp",
              holder == HeldBy::Itself    ? GetLocalString("strInspectorHeld")
              : holder == HeldBy::Enemies ? Tell("strInspectorHindered", {group.GetOpMobilityNeed()})
              : holder == HeldBy::Sally   ? GetLocalString("strInspectorMayBeHeld")
                                          : GetLocalString("strInspectorFree"),
              DescribeMobility(group));
}

/// The signs are those of the buttons that are pressed.
void TGUIInspector::ShowBehaviour(int row, const TGroup& group) const {
    const PostureButton button = GetPostureButton(group);
    const int posture = static_cast<int>(button), rule = group.GetROE();
    const bool attacks = group.Posture == Posture::Offensive;
    const std::string forced = GetForcedAttackText(group);
    const bool hesitates = forced.empty() && !group.IsActivated() && !group.IsLeadersOnly();
    SetFigure(row, Concat("icon-posture", posture, ".bmp"),
              hesitates        ? GetLocalString("strInspectorHesitates")
              : forced.empty() ? Tell("strInspectorPosture", {LowerCase(PostureLabel(posture))})
                               : GetLocalString("strInspectorMustAttack"),
              hesitates ? TellHesitation(group)
                        : Concat(GetLocalString("strInspectorPostureHint"), "\xA7",
                                 forced.empty() ? DescribePosture(group, button) : forced));
    if (const auto place = GetRow(row); place && (hesitates || !forced.empty())) Warn(*place);
    SetFigure(row + 1, Concat("icon-roe", attacks ? "off" : "def", rule, ".bmp"),
              Tell(attacks ? "strInspectorAttacks" : "strInspectorAttacked", {LowerCase(NameROE(group, rule))}),
              Concat(GetLocalString("strInspectorRuleHint"), "\xA7", DescribeROE(group, rule)));
}
