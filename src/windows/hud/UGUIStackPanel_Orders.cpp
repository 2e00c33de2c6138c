// Posture, rules of engagement and the three pages of special orders.
#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "drawing/UPalette.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/map/UTipText.h"
#include "presentation/parts/UStackTexts.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UGUIStackPanel.h"

namespace {

constexpr std::string_view PageButtons[] = {"btnStackActionCbt", "btnStackActionOrg", "btnStackActionBld"};
constexpr std::string_view PageWords[] = {"lbStackActionCbt", "lbStackActionOrg", "lbStackActionBld"};
constexpr std::string_view ItemKeys[] = {"A", "O", "D", "P"}; ///< of postures, and with Shift of engagements

struct TOrderKey {
    int Order;
    std::string_view Key;
};

constexpr TOrderKey OrderKeys[] = {
    {SpecialOrder::EnterStructure, "Shift+T"}, {SpecialOrder::BuildFort, "Shift+F"},
    {SpecialOrder::Sortie, "Shift+S"},         {SpecialOrder::ForcedMarch, "Shift+M"},
    {SpecialOrder::DestroyDepot, "Shift+B"},   {SpecialOrder::RailMove, "Shift+R"},
    {SpecialOrder::Bombard, "Shift+B"},        {SpecialOrder::CombineUnits, "Ctrl+C"},
    {SpecialOrder::SplitUnit, "Ctrl+D"},
};

std::string WithKey(const std::string& text, std::string_view key) {
    return key.empty() ? text : Concat(text, " (", key, ")");
}

/// What can be ordered begins in green. What cannot is named, since only the reason against it follows.
std::string ColorHint(const TOrderFacts& facts, bool usable) {
    const auto* found = std::ranges::find(OrderKeys, facts.Order, &TOrderKey::Order);
    const std::string_view key = found == std::end(OrderKeys) ? "" : found->Key;
    const std::string hint = TellOrder(facts);
    const std::size_t end = hint.find('\xA7');
    const std::string first = hint.substr(0, end), rest = end == std::string::npos ? "" : hint.substr(end);
    if (usable) return InColor(WithKey(first, key), GoodColor) + rest;
    return Concat(WithKey(GetLocalString(Concat("strOrderName", facts.Order)), key), "\xA7",
                  InColor("! " + first, BadColor), rest);
}

bool HasFleetPicture(const TGroup& group, const std::string& picture) {
    constexpr int leastWidth = 10;
    const auto size = group.IsNaval() ? Display().ImageSize("fleet_" + picture) : std::nullopt;
    return size && size->Width > leastWidth;
}

std::string ROEFamily(const TGroup& group) {
    return group.Posture == Posture::Offensive ? "off" : "def";
}

} // namespace

void TGUIStackPanel::BindOrders() {
    ForEach<TZekGraphicButton>("btnSubPosture", [&](TZekGraphicButton& item, int posture) {
        OnClick(item, [this, posture] {
            PlaySoftTick();
            ToggleMenu(NoMenu);
            SetPostureButton(static_cast<PostureButton>(posture));
        });
    });
    ForEach<TZekGraphicButton>("btnSubROE", [&](TZekGraphicButton& item, int roe) {
        ROEPlaces.push_back(item.Left);
        OnClick(item, [this, roe] {
            PlaySoftTick();
            ToggleMenu(NoMenu);
            SetROEButton(roe);
        });
    });
    const auto bindMenu = [&](std::string_view button, Menu menu) {
        OnClick(button, [this, menu] {
            PlaySoftTick();
            ToggleMenu(menu);
        });
    };
    bindMenu("btnStackPosture", PostureMenu);
    bindMenu("btnStackROE", ROEMenu);
    for (const Page page : {CombatPage, CommandPage, BuildingPage})
        OnClick(PageButtons[page], [this, page] { TurnToPage(page); });
}

// --- Posture and engagement: all in the open, or each behind a button that unfolds them in the first column

void TGUIStackPanel::LayOutMenus() {
    ForEach<TZekGraphicButton>("btnSubROE", [&](TZekGraphicButton& item, int roe) {
        const TZekGraphicButton* posture = Button("btnSubPosture", roe);
        item.Left = inoFlatUI || !posture ? ROEPlaces.at(roe) : posture->Left;
    });
    ToggleMenu(NoMenu);
}

void TGUIStackPanel::ToggleMenu(Menu menu) {
    OpenMenu = OpenMenu == menu ? NoMenu : menu;
    ShowCommands();
}

/// The forces of allies can only be looked at.
void TGUIStackPanel::ShowCommands() const {
    const bool obeys = GetCommandedGroup();
    for (std::string_view part : {"btnSentry", "btnStackSplit", "imgOrdersLine"}) SetVisible(part, obeys);
    for (std::string_view part : {"imgArrowsLine", "lbPostureHead", "lbROEHead"})
        if (auto* widget = Find(part, Missing::Ignore)) widget->Show(obeys && inoFlatUI);
    for (const Page page : {CombatPage, CommandPage, BuildingPage}) {
        SetVisible(PageButtons[page], obeys);
        if (auto* button = Find<TZekGraphicButton>(PageButtons[page]))
            PlaceWord(PageWords[page], *button, RoomOfPages[page]);
    }
    for (std::string_view button : {"btnStackPosture", "btnStackROE"}) SetVisible(button, obeys && !inoFlatUI);
    const auto show = [&](std::string_view family, Menu of) {
        const bool unfolds = obeys && (inoFlatUI || OpenMenu == of);
        ForEach<TZekGraphicButton>(family, [&](TZekGraphicButton& item, int) { item.Show(unfolds); });
    };
    show("btnSubPosture", PostureMenu);
    show("btnSubROE", ROEMenu);
}

void TGUIStackPanel::ShowWord(std::string_view family, int item, const std::string& word, bool isChosen,
                              bool isAllowed) const {
    const bool hasRoom = HasWords || (RoomOfWords > 0 && family == "lbPosture");
    auto* label = Find<TZekLabel>(Concat(family, item), Missing::Ignore);
    if (!label) return;
    label->SetCaption(hasRoom && GetCommandedGroup() ? word : "");
    label->FontColor = isChosen ? GiltColor : isAllowed ? PanelTextColor : MutedColor;
    label->FontID = isChosen ? Font::SmallBold : Font::Small;
}

void TGUIStackPanel::UpdatePosture(const TGroup& group) const {
    const int chosen = static_cast<int>(GetPostureButton(group));
    const std::string prefix = inoFlatUI ? "SmlStackPosture" : "StackPosture";
    if (auto* menu = Find<TZekGraphicButton>("btnStackPosture", Missing::Ignore)) {
        menu->SetAllImages(Concat("StackPosture", chosen, ".png"));
        menu->SetHint(PostureLabel(chosen));
    }
    const std::string bar = GetAttackRefusal(group);
    ForEach<TZekGraphicButton>("btnSubPosture", [&](TZekGraphicButton& item, int posture) {
        const bool isBarred = posture <= static_cast<int>(PostureButton::Offensive) && !bar.empty();
        item.SetAllImages(Concat(prefix, posture, posture == chosen ? "ON" : "", ".png"));
        item.SetTint(isBarred ? FaintTint : colWhite);
        ShowWord("lbPosture", posture, PostureLabel(posture), posture == chosen, !isBarred);
        item.SetHint(Concat(WithKey(PostureLabel(posture), ItemKeys[posture]), "\xA7",
                            isBarred ? bar : DescribePosture(group, PostureButton(posture))));
    });
}

void TGUIStackPanel::UpdateROE(const TGroup& group) const {
    const int chosen = group.GetROE();
    const std::string family = ROEFamily(group), prefix = (inoFlatUI ? "SmlStackROE" : "StackROE") + family;
    if (auto* head = Find<TZekLabel>("lbROEHead", Missing::Ignore)) {
        head->SetCaption(GetLocalString(family == "off" ? "strROEHeadOff" : "strROEHeadDef"));
        PlaceHead("lbROEHead", "btnSubROE");
    }
    if (auto* menu = Find<TZekGraphicButton>("btnStackROE", Missing::Ignore)) {
        menu->SetAllImages(Concat("StackROE", family, chosen, ".png"));
        menu->SetHint(NameROE(group, chosen));
    }
    ForEach<TZekGraphicButton>("btnSubROE", [&](TZekGraphicButton& item, int roe) {
        const bool isAllowed = rulROE && group.IsROEAllowed(roe);
        item.SetAllImages(Concat(prefix, roe, roe == chosen ? "ON" : "", ".png"));
        item.SetTint(isAllowed ? colWhite : FaintTint);
        ShowWord("lbROE", roe, NameROE(group, roe), roe == chosen, isAllowed);
        item.SetHint(Concat(WithKey(NameROE(group, roe), Concat("Shift+", ItemKeys[roe])), "\xA7",
                            isAllowed ? DescribeROE(group, roe) : GetLocalString("strROE_Disabled")));
    });
}

// --- Special orders

/// On all but the narrowest screens the pages have their words beside them. Places count from the right.
void TGUIStackPanel::SpreadPages() {
    constexpr int wideEnough = 1366, gaps = 12;
    int shift = 0;
    for (const Page page : {BuildingPage, CommandPage, CombatPage}) {
        auto* button = Find<TZekGraphicButton>(PageButtons[page]);
        const auto* word = Find<TZekLabel>(PageWords[page], Missing::Ignore);
        if (!button || !word) continue;
        const bool isWide = RenderInfos.ScreenWidth >= wideEnough;
        const int room = isWide ? TextWidthByFont(word->GetCaption(), word->FontID) + gaps : 0;
        shift += room - std::exchange(RoomOfPages[page], room);
        button->Left += shift;
    }
    for (std::string_view family : {"btnOrder", "btnOrderFrame"})
        ForEach<TZekGraphicButton>(family, [&](TZekGraphicButton& button, int) { button.Left += shift; });
    if (auto* word = Find<TZekLabel>("lbOrders")) word->Left += shift;
}

void TGUIStackPanel::TurnToPage(Page page) {
    PlaySoftTick();
    OrdersShown = page != std::exchange(OrderPage, page) || !OrdersShown;
    if (const TGroup* group = GetSelGroup()) UpdateSpecialOrders(*group);
}

void TGUIStackPanel::UpdateSpecialOrders(const TGroup& group) {
    for (const Page page : {CombatPage, CommandPage, BuildingPage})
        if (auto* button = Find<TZekGraphicButton>(PageButtons[page]))
            button->Checked = OrdersShown && page == OrderPage;

    std::vector<TOrderFacts> shown;
    const TCodeSet allowed = TGroup::GetPanelOrderSet(group.GetKind());
    for (int order = 0; OrdersShown && order < SpecialOrder::Count; ++order) {
        if (!allowed.Has(order) || SpecOrder[order] != OrderPage) continue;
        const TOrderFacts facts = DecideOrder(group, order);
        if (facts.IsOffered() || !TGroup::IsHiddenWhenUnusable(order)) shown.push_back(facts);
    }

    const int places = CountFamily("btnOrder");
    FirstOrder = std::max(places - CountOf(shown), 0);
    for (int place = 0; place < places; ++place) {
        TZekGraphicButton &button = *Button("btnOrder", place), *frame = Button("btnOrderFrame", place);
        Clear(button);
        if (frame) Clear(*frame);
        if (place < FirstOrder) continue;
        const TOrderFacts& facts = shown[place - FirstOrder];
        const int order = facts.Order;
        const bool given = IsSpecOrderGiven(group, order);
        const std::string picture = Concat("SO", order);
        const std::string prefix = HasFleetPicture(group, picture + "_ON.png") ? "fleet_" + picture : picture;
        button.SetDefaultImage(prefix + (given ? "_ON.png" : "_OFF.png"));
        button.SetOverImage(prefix + "_HL.png");
        button.SetDownImage(prefix + "_ON.png");
        button.SetDisabledImage(prefix + "_DIS.png");
        if (given && frame) frame->SetAllImages("SO_Frame_Red3.png");
        button.PlainHint = button.HintWhenDisabled = true;
        const bool usable = facts.IsOffered() || given;
        button.SetHint(ColorHint(facts, usable));
        usable ? button.ShowNormal() : button.ShowDisabled();
        if (usable) OnClick(button, [order] { ToggleSpecOrder(order); });
    }
    UpdateTitle(group);
}
