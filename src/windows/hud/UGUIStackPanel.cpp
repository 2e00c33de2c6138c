// The frame of the panel: title, tabs, scrolling, and going from force to force.
#include "windows/hud/UGUIStackPanel.h"

#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/forces/UNextForce.h"
#include "commands/forces/USendingForces.h"
#include "commands/forces/USpecialOrders.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UStackTexts.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UGUIInspector.h"

namespace {

/// What the form keeps for this window.
enum Storage { PlatesStored = 1, TabsStored = 3, TabColorsStored = 4 };

constexpr std::string_view RemarkFontID = Font::Large;
/// The room that they take.
constexpr int PostureWords = 76, EngagementWords = 122, AllWords = PostureWords + EngagementWords;

/// Of names that players type; the mark would begin a control code.
std::string WithoutCodes(std::string_view name) {
    return RemoveChar(name, '@');
}

/// Marks for where the force is, and as much of its name as there is room for. The tab of a headquarters begins with a
/// star, which belongs to its picture, and the last one ends with the number of those that have none.
std::string TabText(const TGroup& group, const TZekLabel& label, bool shown, int without) {
    constexpr int star = 16;
    const bool hasStar = group.IsGHQStack() || group.IsHQStack();
    const std::string indent(hasStar ? star / std::max(1, TextWidthByFont(" ", label.FontID)) : 0, ' ');
    std::string text;
    int room = label.DesignWidth - (hasStar ? star : 0);
    const auto mark = [&](bool applies, std::string_view sign) {
        if (!applies) return;
        const std::string picture = GetStackTabSign(sign, shown);
        text += Concat("@image=", picture, "@");
        room -= PictureWidth(picture);
    };
    const bool inFort = group.IsSheltered() && GameSim->Regions->GetItem(group.StartSubSpace).Structures.FindFort();
    mark(group.IsMoving() || group.HasSpecOrder(SpecialOrder::StrategicRedeploy), "Moving");
    mark(inFort, "Fort");
    mark(group.IsSheltered() && !inFort, "Structure");
    mark(group.IsInHarbor(), "Anchor");
    mark(group.IsTabOpen(), "Locked");
    if (!text.empty()) {
        constexpr int gap = 4;
        text += " ";
        room -= gap;
    }
    const std::string more = without > 0 ? Concat(" +", without) : "";
    room -= TextWidthByFont(more, label.FontID);
    return indent + text + ShortenName(WithoutCodes(group.GetName()), label.FontID, room) + more;
}

} // namespace

TGUIStackPanel::TGUIStackPanel() : TGUIWindow("GUIStackPanel") {
    const auto* title = Find<TZekLabel>("lbArmyTitle");
    TitleColor = title ? title->FontColor : colWhite;
    BindScrolling();
    BindCommands();
    BindOrders();
}

TZekGraphicButton* TGUIStackPanel::Button(std::string_view family, int index) const {
    return Find<TZekGraphicButton>(Concat(family, index), Missing::Ignore);
}

void TGUIStackPanel::BindCommands() {
    const auto scroll = [this](int plates) {
        return [this, plates] {
            PlaySoftTick();
            Scroll(plates);
        };
    };
    Bind({
        {"btnDbleArrowLeft", "$strPrevLandGrpHint", PrevGroupClick},
        {"btnArrowLeft", "$ScrollLeft", scroll(-1)},
        {"btnDbleArrowRight", "$strNextLandGrpHint", NextGroupClick},
        {"btnArrowRight", "$ScrollRight", scroll(1)},
        {"btnSentry", "$strSentryOneTurnHint",
         [this] {
             SentryOneTurn();
             Update();
         }},
        {"btnStackSplit", "$strSplitHint", DetachSelected},
    });
}

void TGUIStackPanel::OnOpen() {
    Screen.Selection.UnitPicked = false;
    Update();
}

void TGUIStackPanel::Reset() {
    TGUIWindow::Reset();
    ShowsStrengths = false;
}

/// What the player carries over the map may be meant for the land below: until he lets go, only the tabs stay, since a
/// force can be dropped on them.
void TGUIStackPanel::OnFrame() {
    const bool isOutside = RenderInfos.MouseY < Root->AbsoluteY || RenderInfos.MouseX < Root->AbsoluteX ||
                           RenderInfos.MouseX > Root->AbsoluteX + Root->Width;
    IsSunk = Screen.Drag.EltUID != NoUID && (IsSunk || isOutside);
    const TZekGraphicButton* tab = Button("btnTab", 0);
    Root->DragShiftY = IsSunk && tab ? Root->Height - tab->Height : 0;
    if (const auto* inspector = Window<TGUIInspector>)
        inspector->GetRoot()->DragShiftY = IsSunk ? RenderInfos.ScreenHeight : 0;
}

void TGUIStackPanel::Init() {
    VisiblePlates = GetStorageForWidth(PlatesStored);
    VisibleTabs = GetStorageForWidth(TabsStored);
    constexpr int wideEnough = 1600, platesInTheirPlace = 2, worthAllWords = 6;
    const int needed = VisiblePlates > worthAllWords ? AllWords : PostureWords;
    if (inoFlatUI && RenderInfos.ScreenWidth >= wideEnough)
        VisiblePlates -= platesInTheirPlace;
    else if (inoFlatUI && GetFreeRoom(VisiblePlates) < needed)
        --VisiblePlates;
    SpreadOrders(VisiblePlates);
    SpreadPages();
}

/// Between the arrows behind that many plates and the orders.
int TGUIStackPanel::GetFreeRoom(int plates) const {
    Root->FitPicture();
    const TZekGraphicButton *first = Button("btnBack", 0), *second = Button("btnBack", 1);
    const TZekDxComponent *line = Find("imgOrdersLine"), *arrow = Find("btnArrowRight");
    if (!first || !second || !line || !arrow) return 0;
    const int endOfPlates = first->Left + plates * (second->Left - first->Left) + arrow->Width;
    return Root->Width - line->Left - line->Width + RoomOfWords - endOfPlates;
}

/// Each posture has its word beside it, and each engagement where that many plates leave room for it.
void TGUIStackPanel::SpreadOrders(int plates) {
    constexpr int besideButton = 6;
    HasWords = inoFlatUI && GetFreeRoom(plates) >= AllWords;
    const auto place = [&](std::string_view family, int shift) {
        ForEach<TZekGraphicButton>(family, [&](TZekGraphicButton& button, int) { button.Left += shift; });
    };
    const int room = inoFlatUI * PostureWords + HasWords * EngagementWords;
    const int shift = room - std::exchange(RoomOfWords, room);
    place("btnSubPosture", shift);
    LayOutMenus(); // puts the engagements where the form has them, or over the postures
    place("btnSubROE", HasWords * EngagementWords);
    if (auto* line = Find<TZekImage>("imgOrdersLine")) line->Left += shift;
    PlaceRightArrows();
    const auto placeWords = [&](std::string_view family, std::string_view buttons, int width) {
        ForEach<TZekLabel>(family, [&](TZekLabel& label, int item) {
            TZekGraphicButton* button = Button(buttons, item);
            label.Width = label.DesignWidth = width - besideButton;
            if (!button) return;
            label.Left = button->Left - width;
            button->Word = &label;
        });
    };
    placeWords("lbROE", "btnSubROE", EngagementWords);
    placeWords("lbPosture", "btnSubPosture", PostureWords);
    PlaceHead("lbPostureHead", "btnSubPosture");
    PlaceHead("lbROEHead", "btnSubROE");
}

/// Above the first button, or to the left where it would leave the panel.
void TGUIStackPanel::PlaceHead(std::string_view name, std::string_view buttons) const {
    constexpr int edge = 16;
    const TZekGraphicButton* first = Button(buttons, 0);
    auto* head = Find<TZekLabel>(name, Missing::Ignore);
    if (!head || !first) return;
    head->Width = head->DesignWidth = TextWidthByFont(head->GetCaption(), head->FontID) + 1;
    head->Left = std::max(first->Left + first->Width - head->Width, edge);
}

/// That the force takes up, or at least some.
int TGUIStackPanel::CountPlates() const {
    constexpr int fewest = 4;
    const TGroup* group = GetSelGroup();
    return std::clamp(group ? group->Count() : 0, std::min(fewest, VisiblePlates), VisiblePlates);
}

/// They stand beside the last plate, also of a small force. Their places count from the right.
void TGUIStackPanel::PlaceRightArrows() const {
    Root->FitPicture();
    const TZekGraphicButton *first = Button("btnBack", 0), *second = Button("btnBack", 1);
    if (!first || !second) return;
    const int left = first->Left + CountPlates() * (second->Left - first->Left);
    for (std::string_view name : {"btnArrowRight", "btnDbleArrowRight", "imgArrowsLine", "btnSentry", "btnStackSplit"})
        if (auto* part = Find(name, Missing::Ignore)) part->Left = Root->Width - left - part->Width;
    const TZekDxComponent* line = Find("imgOrdersLine");
    for (const auto& [label, name] : {std::pair{"lbSentry", "btnSentry"}, {"lbStackSplit", "btnStackSplit"}})
        if (auto* button = Find<TZekGraphicButton>(name); button && line)
            PlaceWord(label, *button, button->Left - line->Left - line->Width);
}

/// To the right of the button, if it has room there and does not touch what follows.
void TGUIStackPanel::PlaceWord(std::string_view name, TZekGraphicButton& button, int room) const {
    constexpr int gap = 6;
    auto* label = Find<TZekLabel>(name, Missing::Ignore);
    if (!label) return;
    label->Width = label->DesignWidth = TextWidthByFont(label->GetCaption(), label->FontID);
    label->Left = button.Left - gap - label->Width;
    button.Word = label;
    label->Show(GetCommandedGroup() && 2 * gap + label->Width <= room);
}

void TGUIStackPanel::Fill() {
    ClearPlates();
    TGroup* group = GetSelGroup();
    if (!group || group->IsEmpty()) return;
    if (std::exchange(ShownGroupUID, group->UID) != group->UID) OrdersShown = false;
    FillRows(VisiblePlates, group->Count(), [&](int plate, int unit) {
        if (unit >= 0) FillPlate(plate, *group->GetUnit(unit));
    });
    inoFlatUI ? SpreadOrders(CountPlates()) : PlaceRightArrows();
    UpdateArrows();
    UpdateSelectors();
    ShowCommands();
    UpdateSpecialOrders(*group);
    UpdateTabs(*group);
    UpdatePosture(*group);
    UpdateROE(*group);
    Display().RefreshWindow("TGUIInspector"); // tells of the same force
}

/// As much of it as the orders leave room for. The word beside their buttons gives way to it.
void TGUIStackPanel::UpdateTitle(const TGroup& group) const {
    auto* title = Find<TZekLabel>("lbArmyTitle");
    const TZekGraphicButton *order = Button("btnOrderFrame", FirstOrder),
                            *page = Find<TZekGraphicButton>("btnStackActionCbt");
    const TZekGraphicButton* next = order ? order : page;
    if (!title || !next) return;
    constexpr int gap = 8;
    const std::string name = WithoutCodes(group.GetName());
    const int nameWidth = TextWidthByFont(name, title->FontID),
              room = Root->Width - next->Left - next->Width - gap - title->Left - nameWidth;
    const std::string rest = WithoutCodes(FitStackSummary(group, ShowsStrengths, RemarkFontID, room));
    title->SetCaption(Concat(name, "@fontid=", RemarkFontID, "@", rest));
    title->FontColor = GetStackTitleColor(group, TitleColor);
    title->Show(room >= 0);
    if (auto* word = Find<TZekLabel>("lbOrders")) {
        const int end = title->Left + nameWidth + TextWidthByFont(rest, RemarkFontID) + gap,
                  start = Root->Width - word->Left - TextWidthByFont(word->GetCaption(), word->FontID);
        word->Show(!OrdersShown && GetCommandedGroup() && end <= start);
    }
}

void TGUIStackPanel::UpdateArrows() const {
    const auto allow = [&](std::string_view name, bool usable) {
        if (auto* arrow = Find<TZekGraphicButton>(name)) usable ? arrow->ShowNormal() : arrow->ShowDisabled();
    };
    allow("btnArrowLeft", Root->ScrollPos > 0);
    allow("btnArrowRight", Root->ScrollPos + Root->VisibleRows < Root->RowCount);
    allow("btnStackSplit", Screen.Selection.Units.size() < std::size_t(Root->RowCount));
}

TColor TGUIStackPanel::GetTabColor(int number) const {
    constexpr int partsOfColor = 4;
    const auto part = [&](int index) { return Root->GetStorageInt(TabColorsStored, number * partsOfColor + index); };
    return MakeRGBA(part(1), part(2), part(3), part(4));
}

void TGUIStackPanel::FillTab(TZekGraphicButton& tab, TZekLabel& label, const TGroup& force, bool isShown, int without) {
    tab.SetAllImages(GetStackTabImage(force, isShown));
    tab.BindGameObject(force.UID, EltType::Group, force.FactionUID, NoUID);
    tab.SetHint(force.GetName());
    OnClick(tab, [uid = force.UID] {
        TGroup* clicked = GameSim->PlayerFaction->GetGroupByUID(uid);
        if (!clicked) return;
        PlaySoftTick();
        SetSelGroup(clicked);
    });
    label.SetCaption(TabText(force, label, isShown, without));
    label.FontColor = GetTabColor(isShown ? 2 : force.IsNaval() ? 1 : 0);
    label.PulseComponent = isShown ? TZekLabel::Pulse::Alpha : TZekLabel::Pulse::None;
}

void TGUIStackPanel::UpdateTabs(const TGroup& group) {
    const TRegion* view = group.pStartRegion();
    // Where there are more forces than tabs, the last one is for the force that is shown. It stays when another tab is
    // pressed, whose force may be on its way to it.
    const int last = VisibleTabs - 1;
    const auto hasNoTab = [&](int uid) {
        return view && std::ranges::find(view->Groups, uid, &TGroup::UID) - view->Groups.begin() >= last;
    };
    if (hasNoTab(group.UID)) LastTabUID = group.UID;
    const auto forceAt = [&](int index) -> const TGroup* {
        if (!view || index >= std::min(VisibleTabs, CountOf(view->Groups))) return nullptr;
        const auto kept = std::ranges::find(view->Groups, LastTabUID, &TGroup::UID);
        return index == last && hasNoTab(LastTabUID) && kept != view->Groups.end() ? *kept : view->Groups[index];
    };
    ForEach<TZekGraphicButton>("btnTab", [&](TZekGraphicButton& tab, int index) {
        auto* label = Find<TZekLabel>(Concat("lbTab", index));
        if (!label) return;
        Clear(tab);
        if (const TGroup* force = forceAt(index))
            FillTab(tab, *label, *force, force == &group, index == last ? CountOf(view->Groups) - VisibleTabs : 0);
        else
            label->SetCaption("");
    });
}
