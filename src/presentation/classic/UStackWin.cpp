// The panel of the selected force in the classic interface: its title, tabs, orders, status and units.
#include "commands/USelection.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/USteps.h"
#include "presentation/classic/USpecOrderButtons.h"
#include "presentation/classic/UUnitDetail.h"
#include "presentation/classic/UUnitPlate.h"
#include "presentation/map/UMapView.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UStackTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"

namespace {

/// Texts of the panel's file.
enum Place {
    TitlePlace = 0,
    FirstOrder = 7,
    FirstPosture = 13,
    ActivationPlace = 17,
    StatusPlace,
    StatusStep,
    SeventhOrder = 22,
    FirstOrderPage = 25,
    TabPlace = 30,
    TabStep,
    TabNamePlace,
    CombinedPlace = 37,
    BannerPlace = 40,
    FirstROE = 41,
    // Only where the panel has room for words: the end of the line of its state, and of the count of its units
    StatusEnd = 45,
    CountEnd = 48
};
enum Number { TabsPerRow = 3, CombinedPerRow = 5 };

constexpr int LossGap = 12, ArrowGap = 8;

class TStackPainter {
public:
    TStackPainter(const TPanelView& panel, const TGroup& group) : Panel(panel), Group(group) {}

    void Draw() const {
        AddTabs();
        const int endOfTitle = AddTitle();
        AddPostures();
        if (rulROE) AddROE();
        AddOrderPages();
        AddOrders();
        if (!HasWords()) AddActivation();
        AddStatus();
        AddUnits();
        if (HasWords()) AddCount(endOfTitle);
    }

private:
    // --- Title and tabs

    /// Tells where it ends.
    int AddTitle() const {
        const TColor color = GetStackTitleColor(Group, GiltColor);
        constexpr std::string_view nameFont = Font::Name;
        const TPoint place = Panel.Place(TitlePlace);
        const int toBase = (FontHeightById(nameFont) - FontHeightById(Font::Text)) * 3 / 4;
        Panel.AddText(Group.GetName(), nameFont, place, color, {.Shadow = true});
        const TPoint behindName = place + TPoint{TextWidthByFont(Group.GetName(), nameFont), toBase};
        const std::string loss = GetCommandLoss(), summary = GetFittedSummary(behindName.X, loss);
        Panel.AddText(summary, Font::Text, behindName, PanelTextColor);
        const std::string banner = Group.GetFaction()->GetBottomLeftBanner();
        if (Panel.Place(BannerPlace) != TPoint{} && !banner.empty()) Panel.AddPicture(banner, BannerPlace);
        const TPoint end = behindName + TPoint{TextWidthByFont(summary, Font::Text), 0};
        if (loss.empty()) return end.X;
        Panel.AddClickedText(loss, Font::Text, end + TPoint{LossGap, 0}, BadTextColor,
                             GetSlotUID(PanelSlot::StackStatus, 0));
        return end.X + LossGap + TextWidthByFont(loss, Font::Text);
    }

    std::string GetCommandLoss() const {
        const int penalty = Group.GetStackCmdPenaltyDefault();
        return HasWords() && penalty > 0 ? FormatLocal(GetLocalString("strCommandLoss"), {penalty}) : "";
    }

    /// The summary gives way to the loss, which has to end before the arrows of the panel.
    std::string GetFittedSummary(int left, std::string_view loss) const {
        if (!HasWords()) return GetStackSummary(Group, RenderInfos.Ctrl);
        const int lossWidth = loss.empty() ? 0 : LossGap + TextWidthByFont(loss, Font::Text);
        return FitStackSummary(Group, RenderInfos.Ctrl, Font::Text,
                               Panel.Place(CountEnd).X - ArrowGap - left - lossWidth);
    }

    /// The lowest row is full, and stands on the panel.
    void AddTabs() const {
        const TRegion* view = Group.pStartRegion();
        if (!view) return;
        const int perRow = std::max(Panel.Def.GetParam(TabsPerRow, false), 1), count = CountOf(view->Groups);
        const TPoint step = Panel.Place(TabStep);
        TPoint place = Panel.Place(TabPlace) + TPoint{0, -(count - 1) / perRow * step.Y};
        for (int i = 0; i < count; ++i) {
            AddTab(*view->Groups[i], place);
            const bool endsRow = (count - i - 1) % perRow == 0;
            place = endsRow ? TPoint{Panel.Place(TabPlace).X, place.Y + step.Y} : place + TPoint{step.X, 0};
        }
    }

    void AddTab(TGroup& group, TPoint at) const {
        constexpr int nameWidth = 116, starWidth = 16;
        constexpr TPoint lockPlace{112, 6};
        const int shift = group.IsPlainStack() ? 0 : starWidth;
        const bool shown = &group == &Group;
        const TPoint place = Panel.OnScreen(at);
        TGameElt& tab = AddGameElt(Panel.List, {.UID = group.UID,
                                                .FrontEndUID = Panel.Thing.UID,
                                                .Subspace = group.StartSubSpace,
                                                .Level = Panel.Def.Z,
                                                .X = place.X,
                                                .Y = place.Y,
                                                .Picture = GetStackTabImage(group, shown),
                                                .EltType = EltType::Group,
                                                .Parent = group.FactionUID,
                                                .Pickable = true});
        const TPoint name = Panel.Place(TabNamePlace);
        const TColor color = shown ? InkColor : group.IsNaval() ? NavalColor : PanelTextColor;
        const std::string text = ShortenName(group.GetName(), Font::Small, nameWidth - shift);
        tab.AddFormattedText(text, Font::Small, name.X + shift, name.Y, color, {});
        if (group.IsTabOpen()) tab.AddImage(GetStackTabSign("Locked", shown), lockPlace.X, lockPlace.Y);
    }

    // --- Posture and rules of engagement

    void AddPostures() const {
        constexpr std::string_view names[] = {"Assault", "Offensive", "Defence", "Passive"};
        const int chosen = int(GetPostureButton(Group));
        AddGroupName("strStackPostures", FirstPosture, "Pos_Passive.bmp", PostureLabel(chosen));
        const std::string bar = GetAttackRefusal(Group), forced = GetForcedAttackText(Group);
        for (int posture = 0; posture < CountOf(names); ++posture) {
            const int uid = GetSlotUID(PanelSlot::StackPosture, posture);
            Panel.AddPicture(Concat("Pos_", names[posture], posture == chosen ? "_ON" : "", ".bmp"),
                             FirstPosture + posture, uid);
            const std::string& rule = posture <= int(PostureButton::Offensive) ? bar : posture == chosen ? forced : "";
            Panel.AddHint(
                uid, {PostureLabel(posture), rule.empty() ? DescribePosture(Group, PostureButton(posture)) : rule});
        }
    }

    /// Before the first button of a group of orders, and below it what is chosen there. A rule parts it from the group
    /// above.
    void AddGroupName(std::string_view key, int first, const std::string& button,
                      const std::string& chosen = {}) const {
        constexpr int margin = 4, up = 4;
        if (!HasWords()) return;
        const TPoint place = Panel.Place(first);
        const int left = Panel.Place(FirstOrder).X + margin;
        const int height = Media ? Media->GetImageHeight(button) : 0, line = FontHeightById(Font::Small);
        const int top = place.Y + (height - (chosen.empty() ? line : 2 * line)) / 2;
        Panel.AddText(GetLocalString(key), Font::Small, {left, top}, chosen.empty() ? PanelTextColor : MutedColor);
        Panel.AddText(ShortenName(chosen, Font::Small, place.X - left), Font::Small, {left, top + line}, GiltColor);
        if (first == FirstPosture) return;
        const int right = Panel.Row(0).value_or(place).X - 3 * margin;
        Panel.Thing.AddRectangle(left, place.Y - up, right - left, 1, colTransparent, LimitAlpha(CardRimColor, 150));
    }

    void AddROE() const {
        constexpr int rules = 4;
        const bool offensive = Group.Posture == Posture::Offensive;
        AddGroupName("strStackRules", FirstROE, "ROE_def1.png", NameROE(Group, Group.GetROE()));
        for (int roe = 0; roe < rules; ++roe) {
            const int uid = GetSlotUID(PanelSlot::StackROE, roe);
            const bool allowed = Group.IsROEAllowed(roe);
            Panel.AddPicture(Concat("ROE_", offensive ? "off" : "def", roe + 1,
                                    !allowed                ? "_OFF"
                                    : Group.GetROE() == roe ? "_ON"
                                                            : "",
                                    ".png"),
                             FirstROE + roe, uid);
            Panel.AddHint(uid,
                          {NameROE(Group, roe), allowed ? DescribeROE(Group, roe) : GetLocalString("strROE_Disabled")});
        }
    }

    // --- Special orders, in three pages

    void AddOrderPages() const {
        struct TPage {
            int Page, ShownPicture, Picture;
            const char* Hint;
        };
        AddGroupName("strStackOrders", FirstOrderPage, Panel.Def.GetStrParam(3));
        constexpr TPage pages[] = {
            {1, 3, 7, "strOrdersCommand"}, {0, 4, 8, "strOrdersCombat"}, {2, 5, 9, "strOrdersBuilding"}};
        for (int i = 0; i < CountOf(pages); ++i) {
            const TPage& page = pages[i];
            const bool shown = page.Page == Screen.Pages.SpecialOrders;
            const int uid = shown ? NoUID : GetSlotUID(PanelSlot::SpecialOrderPage, page.Page);
            Panel.AddPicture(Panel.Def.GetStrParam(shown ? page.ShownPicture : page.Picture), FirstOrderPage + i, uid);
            Panel.AddHint(uid, {GetLocalString(page.Hint)});
        }
    }

    void AddOrders() const {
        constexpr int places = 8, placesInFirstRow = 6;
        int place = 0;
        for (const TOrderButton& button : GetOrderButtons(Group)) {
            if (SpecOrder[button.PageOf] != Screen.Pages.SpecialOrders || place == places) continue;
            const TOrderFacts order = DecideOrder(Group, button.Order);
            const bool given = IsSpecOrderGiven(Group, button.Order);
            const int uid = GetSlotUID(PanelSlot::SpecialOrder, button.Order);
            Panel.AddPicture(Concat("SO_", button.Picture,
                                    given               ? "_ON"
                                    : order.IsOffered() ? ""
                                                        : "_OFF",
                                    ".bmp"),
                             place < placesInFirstRow ? FirstOrder + place : SeventhOrder + place - placesInFirstRow,
                             uid);
            if (const std::string hint = TellOrder(order); !hint.empty()) Panel.AddHint(uid, {hint});
            ++place;
        }
    }

    // --- Status

    /// Panels of other games can do without that place: their signs stand in even steps, with figures alone.
    bool HasWords() const { return Panel.Place(StatusEnd) != TPoint{}; }

    /// Where there are no words.
    void AddActivation() const {
        constexpr TPoint textFromIcon{24, 1};
        const int uid = GetSlotUID(PanelSlot::StackStatus, 0);
        const TPoint place = Panel.Place(ActivationPlace);
        Panel.AddPicture(GetActivationPicture(), place, uid);
        if (const int penalty = Group.GetStackCmdPenaltyDefault(); penalty > 0) {
            const int glow = Pulse();
            Panel.AddText(Concat("-", penalty, "%"), Font::Small, place + textFromIcon, MakeRGBA(255, glow, glow, 255),
                          {.Shadow = true});
        }
        Panel.AddHint(uid, {DescribeActivation(Group)});
    }

    std::string GetActivationPicture() const { return Group.IsActivated() ? "ActivationON.png" : "ActivationOFF.png"; }

    /// A part of the force's state: an icon with its word or figure, or a gauge with its name.
    struct TSign {
        int Slot;
        std::string Picture, Text, Hint;
        TColor Color = colWhite;
        TColor TextColor = PanelTextColor;
        bool IsGauge = false;
    };

    void AddStatus() const {
        const std::vector<TSign> signs = ListSigns();
        if (HasWords())
            AddLineOfSigns(signs);
        else
            for (const TSign& sign : signs) AddSignWithFigure(sign);
        if (Group.HasFixedUnit(0))
            Panel.AddPicture("lock.png", Panel.Place(ActivationPlace), GetSlotUID(PanelSlot::StackStatus, 0)).Color =
                LimitAlpha(colWhite, Pulse());
    }

    std::vector<TSign> ListSigns() const {
        const auto percentOf = [&](int type) { return Group.IsLeadersOnly() ? 100 : Group.GetSupplyPercent(type); };
        std::vector<TSign> signs;
        if (HasWords()) {
            const bool isReady = Group.IsActivated();
            signs.push_back({.Slot = 0,
                             .Picture = GetActivationPicture(),
                             .Text = GetLocalString(isReady ? "strStackReady" : "strStackHesitates"),
                             .Hint = DescribeActivation(Group),
                             .TextColor = isReady ? PanelTextColor : BadTextColor});
        }
        signs.push_back({.Slot = 1,
                         .Picture = GetSupplyIndicatorImage(percentOf(SupplyType::General)),
                         .Text = strGenSupply,
                         .Hint = DescribeSupply(Group),
                         .IsGauge = true});
        signs.push_back({.Slot = 2,
                         .Picture = GetAmmoIndicatorImage(percentOf(SupplyType::Ammo)),
                         .Text = strAmmoSupply,
                         .Hint = DescribeAmmo(Group),
                         .IsGauge = true});
        signs.push_back({3, "icon-hide.bmp", WithWord("strStackHides", Concat(Group.GetHideValue(Group.GetWeather()))),
                         strHideIconHint});
        signs.push_back({4, "icon-detect.bmp",
                         WithWord("strStackSees", Concat(Group.GetDetectLand(), "/", Group.GetDetectSea())),
                         strDetectIconHint});
        if (Group.Entrenchment > 0)
            signs.push_back({5, "icon-entrench.bmp", WithWord("strStackTrenches", Concat(Group.Entrenchment)),
                             DescribeTrenches(Group)});
        signs.push_back(MakeMobilitySign(signs.back().Slot + 1));
        return signs;
    }

    TSign MakeMobilitySign(int slot) const {
        constexpr const char* words[] = {"strStackFree", "strStackHeld", "strStackHindered", "strStackMayBeHeld"};
        HeldBy holder = FindWhoHolds(Group);
        if (!HasWords() && holder == HeldBy::Sally) holder = HeldBy::Nobody;
        const bool mayBeHeld = holder == HeldBy::Sally;
        TSign sign{.Slot = slot,
                   .Picture = mayBeHeld ? "icon-control4.bmp" : "icon-control2.bmp",
                   .Text = GetLocalString(words[int(holder)]),
                   .Hint = DescribeMobility(Group),
                   .TextColor = mayBeHeld ? BadTextColor : PanelTextColor};
        if (const int need = Group.IsLand() ? Group.GetOpMobilityNeed() : 0; need > 0) {
            sign.Picture = "icon-control4.bmp";
            sign.Color = MakeRGBA(255, Pulse(), Pulse(), 255);
            if (!HasWords()) sign.Text = Concat(need, "%");
        }
        return sign;
    }

    std::string WithWord(std::string_view key, const std::string& figure) const {
        return HasWords() ? FormatLocal(GetLocalString(key), {figure}) : figure;
    }

    void AddSignWithFigure(const TSign& sign) const {
        constexpr TPoint middle{0, 6}, figureFromIcon{23, 2};
        const int uid = GetSlotUID(PanelSlot::StackStatus, sign.Slot);
        const TPoint place = Panel.Place(StatusPlace) + (sign.Slot - 1) * Panel.Place(StatusStep);
        Panel.AddPicture(sign.Picture, place + (sign.IsGauge ? middle : TPoint{}), uid).Color = sign.Color;
        if (!sign.IsGauge) Panel.AddText(sign.Text, Font::Small, place + figureFromIcon, sign.TextColor);
        Panel.AddHint(uid, {sign.Hint});
    }

    /// All words stand on one line, with even gaps.
    void AddLineOfSigns(std::vector<TSign> signs) const {
        constexpr int toText = 2, toGauge = 7, beside = 4, narrowest = 6, widest = 26;
        const auto widthOf = [](const TSign& sign) { return Media ? Media->GetImageWidth(sign.Picture) : 0; };
        const TPoint start = Panel.Place(ActivationPlace);
        const int gaps = std::max(CountOf(signs) - 1, 1);
        const auto getFree = [&] {
            int free = Panel.Place(StatusEnd).X - start.X;
            for (const TSign& sign : signs) free -= widthOf(sign) + beside + TextWidthByFont(sign.Text, Font::Small);
            return free;
        };
        // In a language of long words the gauges have shorter names, or none; their hints tell what they are.
        for (const int percent : {70, 0}) {
            if (getFree() >= gaps * narrowest) break;
            for (TSign& sign : signs)
                if (const int limit = TextWidthByFont(sign.Text, Font::Small) * percent / 100; sign.IsGauge)
                    sign.Text = limit > 0 ? ShortenName(sign.Text, Font::Small, limit) : "";
        }
        const int gap = std::min(getFree() / gaps, widest);
        int x = start.X;
        for (const TSign& sign : signs) {
            const int uid = GetSlotUID(PanelSlot::StackStatus, sign.Slot);
            const int textWidth = TextWidthByFont(sign.Text, Font::Small), pictureWidth = widthOf(sign);
            const int picture = sign.IsGauge ? x + textWidth + beside : x,
                      text = sign.IsGauge ? x : x + pictureWidth + beside;
            Panel.AddPicture(sign.Picture, {picture, start.Y + (sign.IsGauge ? toGauge : 0)}, uid).Color = sign.Color;
            Panel.AddClickedText(sign.Text, Font::Small, {text, start.Y + toText}, sign.TextColor, uid);
            Panel.AddHint(uid, {sign.Hint});
            x += pictureWidth + beside + textWidth + gap;
        }
    }

    // --- Units

    /// When the last units have left, the panel scrolls back to those that still fill it.
    int GetFirstShown() const {
        const int places = Panel.CountFreeRows(), count = Group.Count();
        int first = std::clamp(Panel.Def.ScrollPos, 0, count - 1);
        while (first > 0 && first - 1 + Group.CountUnitsFitting(first - 1, places) == count) --first;
        return first;
    }

    void AddUnits() const {
        TFrontEndDef& def = Panel.Def;
        const int first = GetFirstShown(), fitting = Group.CountUnitsFitting(first, Panel.CountFreeRows());
        def.SetScrollPos(first);
        def.ItemCount = Group.Count();
        def.Capacity = std::max(fitting, 1);
        int slot = 0;
        for (int i = first; i < std::min(first + def.Capacity, Group.Count()); ++i) {
            const TUnit& unit = *Group.GetUnit(i);
            const std::optional<TPoint> place = Panel.Row(slot);
            if (!place) break;
            ExportUnit({.Panel = Panel, .Unit = unit, .Index = i, .Place = *place, .MayBeDouble = true});
            if (RenderInfos.HoveredUID == unit.UID && Screen.Drag.EltUID == NoUID && !GameStates.IsInState(stLedger))
                AddUnitHint(unit);
            slot += unit.GetUnitDef().DoubleLength ? 2 : 1;
        }
        if (AreUnitDetailsOpen()) ExportUnitDetail(Panel.List, *Screen.Selection.DetailUnit);
    }

    /// Beside the arrows, when some are out of view.
    void AddCount(int endOfTitle) const {
        const TFrontEndDef& def = Panel.Def;
        if (def.ItemCount <= def.Capacity) return;
        const std::string text =
            FormatLocal(GetLocalString("strStackShown"),
                        {def.ScrollPos + 1, std::min(def.ScrollPos + def.Capacity, def.ItemCount), def.ItemCount});
        const TPoint place = Panel.Place(CountEnd) + TPoint{-ArrowGap - TextWidthByFont(text, Font::Small), 0};
        if (place.X > endOfTitle) Panel.AddText(text, Font::Small, place, GiltColor);
    }

    void AddUnitHint(const TUnit& unit) const {
        Panel.AddHint(unit.UID, {GetUnitInfoText(unit)});
        if (unit.GetCombinedCount() == 0) return;
        const int perRow = std::max(Panel.Def.GetParam(CombinedPerRow, false), 1);
        const TPoint origin = Panel.Place(CombinedPlace);
        const auto first = Panel.Row(0), second = Panel.Row(1);
        const int step = first && second ? second->X - first->X : 0;
        int place = 0;
        const auto add = [&](const TUnitDef& def, std::string_view name) {
            ExportCombinedUnit(Panel, origin + TPoint{place % perRow * step, -(place / perRow) * step}, def, name);
            ++place;
        };
        add(unit.GetUnitDef(), unit.GetDisplayName());
        for (const TCombinedEntry& entry : unit.GetCombinedEntries())
            if (const TUnitDef* def = UnitDefs.TryGet(entry.DefUID)) add(*def, entry.Name);
    }

    const TPanelView& Panel;
    const TGroup& Group;
};

} // namespace

void ExportSelGroup(TListThings& list) {
    if (inoUseNewWindowsCW || !GameStates.IsInState(stMilitary) || GameStates.IsBuildingSubMode()) return;
    TGroup* group = GetSelGroup();
    if (!group || IsHosting()) return;
    if (group->IsEmpty()) {
        LogOnce({"TGameSim.ExportData", "The selected group has not unit, group removed."});
        return SetSelGroup(nullptr);
    }
    if (const auto panel = TPanelView::Find(list, "STACKWIN"))
        TStackPainter(*panel, *group).Draw();
    else
        LogOnce({"TGameSim.ExportData", " Target front end element not found, seeking Stack Panel"}, Critical);
}
