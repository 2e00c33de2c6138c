// The panels that are open, their pictures and buttons, the status line and the progress of a hosted turn.
#include "commands/UScreen.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UHintCard.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/UDates.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/UReadingTime.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekLabel.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UPictureSettings.h"

namespace {

// --- The panels

void UpdateVisibility(TFrontEndDef& panel) {
    using Mode = TGameStatesHandler::FrontEndMode;
    const Mode mode = GameStates.GetFrontEndMode(panel.Name);
    if (mode != Mode::Leave) panel.Visible = mode == Mode::Show;
}

TFrontEndElt& AddPanel(TListThings& list, const TFrontEndDef& panel) {
    const ScopedValue zoom(list.Zoom, panel.Zoom);
    TFrontEndElt& thing = list.Add<TFrontEndElt>({.X = panel.X,
                                                  .Y = panel.Y,
                                                  .UID = panel.UID,
                                                  .FrontEndUID = panel.ParentUID,
                                                  .Subspace = panel.ParentUID,
                                                  .Picture = panel.Bitmap,
                                                  .Level = panel.Z,
                                                  .Pickable = true,
                                                  .Color = MakeRGBA(255, 255, 255, panel.Opacity)});
    thing.KindTag = panel.DragDrop;
    thing.Capacity = panel.Capacity;
    thing.ElementCoords = panel.ElementCoords;
    thing.Name = panel.Name;
    thing.Layout = &panel;
    return thing;
}

void TileMenuBackground(TThing& thing) {
    const int size = sysMenuBackTexSize;
    if (size <= 0) return;
    for (int x = 0; x < RenderInfos.ScreenWidth; x += size)
        for (int y = 0; y < RenderInfos.ScreenHeight; y += size) thing.AddSprite(x, y, FrontEnds.MenuBackTexture);
}

/// The window has the size of any desktop, and its picture has one.
void CoverWindow(TThing& thing, const std::string& picture) {
    const int width = Media ? Media->GetImageWidth(picture) : 0, height = Media ? Media->GetImageHeight(picture) : 0;
    if (width <= 0 || height <= 0) return;
    const auto percentFor = [](int wanted, int length) { return (wanted * NaturalSize + length - 1) / length; };
    const int scale =
        std::max(percentFor(RenderInfos.ScreenWidth, width), percentFor(RenderInfos.ScreenHeight, height));
    thing.AddImage(picture, (RenderInfos.ScreenWidth - MulDiv(width, scale, NaturalSize)) / 2,
                   (RenderInfos.ScreenHeight - MulDiv(height, scale, NaturalSize)) / 2, {.Scale = scale});
}

/// The one that loses least where it covers the window.
const std::string* FindPictureOfSameShape(const std::vector<std::string>& pictures) {
    const auto misfit = [](const std::string& picture) {
        const int width = Media ? Media->GetImageWidth(picture) : 0,
                  height = Media ? Media->GetImageHeight(picture) : 0;
        return std::abs(width * RenderInfos.ScreenHeight - height * RenderInfos.ScreenWidth) /
               static_cast<double>(std::max(height, 1));
    };
    const auto best = std::ranges::min_element(pictures, {}, misfit);
    return best == pictures.end() ? nullptr : &*best;
}

/// A dialog that would cover a part of the menu takes its place.
bool IsMenuCovered(const TFrontEndDef& panel) {
    if (panel.UID != FrontEndUID("MAINMENU")) return false;
    if (IsMenuPageOpen()) return true;
    constexpr std::string_view dialogs[] = {"FILEPICK", "FACTIONPICK", "OPTIONS",    "CREDITS",
                                            "PROGRESS", "STRINGEDIT",  "YESNODIALOG"};
    return std::ranges::any_of(dialogs, [&](std::string_view name) {
        const TFrontEndDef* dialog = FrontEnds.GetFED(name, false);
        return dialog && dialog->Visible && dialog->X < panel.X + panel.GetWidth() &&
               panel.X < dialog->X + dialog->GetWidth() && dialog->Y < panel.Y + panel.GetHeight() &&
               panel.Y < dialog->Y + dialog->GetHeight();
    });
}

constexpr TColor WaitingTint = MakeRGBA(110, 110, 110, 255);

void AddPictures(TThing& thing, const TFrontEndDef& panel) {
    if (panel.UID == FrontEndUID("MAINMENUBACK")) {
        if (const std::string* picture = FindPictureOfSameShape(panel.SlaveImages)) CoverWindow(thing, *picture);
        return;
    }
    const auto isOpen = [](std::string_view name) {
        const TFrontEndDef* picker = FrontEnds.GetFED(name, false);
        return picker && picker->Visible;
    };
    const bool hidesLogo = panel.UID == FrontEndUID("MAINMENU") && (isOpen("FILEPICK") || isOpen("FACTIONPICK"));
    for (std::size_t index = 0; index < panel.SlaveImages.size(); ++index) {
        if (hidesLogo && panel.SlaveImages[index] == "Logo.png") continue;
        TSlaveThing& picture =
            thing.AddImage(panel.SlaveImages[index], panel.SlaveCoords[index].X, panel.SlaveCoords[index].Y);
        // As faint as the buttons below it, which wait for a dialog.
        if (panel.UID == FrontEndUID("MAINMENU") && AreButtonsTaken()) picture.Color = WaitingTint;
    }
}

// --- The buttons

bool IsChosenPage(const TButtonDef& button) {
    const int number = FirstIntInString(button.UpAction);
    return (GameStates.IsInState(stOptions) && ContainsStr(button.UpAction, "ChangeOptionTab") &&
            number == Screen.Pages.Options) ||
           (ContainsStr(button.UpAction, "ToFilter") && number == Screen.Map.Overlay);
}

void AddCaption(TThing& thing, const TButtonDef& button, const TCoo& place, bool disabled) {
    const std::string_view caption = Trim(button.Caption);
    if (caption.empty()) return;
    constexpr int lineHeight = 10, fadedInk = 120; // as faint as on the buttons of windows
    const bool chosen = IsChosenPage(button);
    const int x = place.X + (button.GetImageWidth() - TextWidthByFont(caption, button.FontID)) / 2 + button.CapX;
    const int y = place.Y + (button.GetImageHeight() - lineHeight) / 2 + button.CapY;
    const TColor ink = chosen ? colToolTip : LimitAlpha(button.CapColor, disabled ? fadedInk : 255);
    thing.AddFormattedText(caption, button.FontID, x, y, ink, {});
}

void AddButtons(TThing& thing, const TFrontEndDef& panel) {
    const ScopedValue zoom(TextZoom, panel.Zoom);
    for (std::size_t index = 0; index < panel.ButtonUIDs.size(); ++index) {
        const int uid = panel.ButtonUIDs[index];
        if (uid == NoUID) continue;
        const TButtonDef& button = *Buttons.Fetch(uid);
        TCoo place = panel.ButtonCoords[index];
        place.Y = thing.Fold.Fold(place.Y);
        const TButtonState state = GetBtnState(uid);
        if (state == TButtonState::Hidden) continue;
        thing.AddImage(button.GetImage(state), place.X, place.Y, {.HasEvent = true, .UID = uid});
        if (state == TButtonState::Hovered && button.OverMask != NoPicture)
            thing.AddImage(button.OverMask, place.X, place.Y);
        AddCaption(thing, button, place, state == TButtonState::Disabled);
    }
}

// --- The status line

void DropOldStatus() {
    constexpr int lingering = 2000; // milliseconds
    TStatusLine& status = Screen.Status;
    if (status.WaitsForReader && RenderInfos.LastInputTime <= status.Expiry) return;
    if (std::exchange(status.WaitsForReader, false))
        status.Expiry = platform::Milliseconds() + ReadingTime(status.Text);
    if (platform::Milliseconds() <= status.Expiry + lingering) return;
    status.Text.clear();
    status.Image.clear();
}

/// Windows may have come and gone since the frame began, so it is placed anew.
void ShowStatusWindow() {
    static std::string shown;
    const TStatusLine& status = Screen.Status;
    const bool wanted = !status.Text.empty() || !status.Image.empty(), wasOpen = GameStates.IsInState(stGUIStatusMsg);
    if (wanted != wasOpen) GameStates.Show(stGUIStatusMsg, wanted);
    const bool isNew = std::exchange(shown, status.Text) != status.Text;
    TGUIWindow* window = wanted && GameStates.IsInState(stGUIStatusMsg) ? Windows.Find(stGUIStatusMsg) : nullptr;
    if (!window) return;
    if (wasOpen && isNew) window->Update();
    window->OnFrame();
}

struct TNotice {
    static constexpr std::string_view Font = ::Font::Small;
    static constexpr int LineHeight = 34, Padding = 20;
    Lines Text;
    TRect Place;
};

struct TSpan {
    int Left, Right;
};

/// Below the bars at the top: beside the picture of the land, which would cover a notice, and the menu.
TSpan FindRoomBelowBars(const TFrontEndElt& screen) {
    constexpr int margin = 8;
    const TFrontEndElt* menu = FrontEnds.GetFEEByUID(FrontEndUID("MAPMENU"), true);
    return {std::max(screen.X, FindLandPictureEnd()) + margin,
            (menu ? menu->X : screen.X + RenderInfos.ScreenWidth) - margin};
}

/// On the screen, of the open window of the menus.
std::optional<int> FindFootOfMenuWindow() {
    for (const char* name : {"FILEPICK", "FACTIONPICK", "OPTIONS"})
        if (const TFrontEndElt* window = FrontEnds.GetFEEByUID(FrontEndUID(name), true))
            return MulDiv(window->Y + window->GetHeight(), window->Zoom, NaturalSize);
    return std::nullopt;
}

/// Between the bars where there is room, so that it covers no town, and otherwise just below the lower one. The windows
/// of the menus have their titles there: in the middle below those then.
TPoint PlaceStatusBox(const TFrontEndElt& screen, TSpan room, int width, int height) {
    constexpr int belowBars = 52, edge = 2;
    const TFrontEndElt* bar = FrontEnds.GetFEEByUID(FrontEndUID("MAINBAR"), true);
    const TFrontEndElt* menu = FrontEnds.GetFEEByUID(FrontEndUID("MAPMENU"), true);
    const int gap = bar && menu ? menu->X - bar->X - bar->GetWidth() : 0;
    if (gap >= width) return {menu->X - (gap + width) / 2, bar->Y + std::max((bar->GetHeight() - height) / 2, 0)};
    const int middle = screen.X + (RenderInfos.ScreenWidth - width) / 2;
    const int lowest = RenderInfos.ScreenHeight - height - edge;
    if (const auto foot = FindFootOfMenuWindow()) return {middle, std::min((*foot + lowest) / 2, lowest)};
    return {std::max(std::min(middle, room.Right - width), room.Left), screen.Y + belowBars};
}

Lines BreakStatus(std::string_view text, int room) {
    constexpr int leastWidth = 200, mostWidth = 555;
    TZekLabel label;
    label.FontID = TNotice::Font;
    label.MultiLines = true;
    label.Width = GetEvenWidth(text, TNotice::Font, std::clamp(room, leastWidth, mostWidth));
    label.SetCaption(text);
    return label.GetShownLines();
}

std::optional<TNotice> LayOutNotice() {
    const TFrontEndElt* screen = FrontEnds.GetFEEByUID(FrontEndUID("VIRTUALSCR"), true);
    if (!screen || Screen.Status.Text.empty()) return std::nullopt;
    const TSpan room = FindRoomBelowBars(*screen);
    const Lines lines = BreakStatus(Screen.Status.Text, room.Right - room.Left - 2 * TNotice::Padding);
    const int height = TNotice::LineHeight + (CountOf(lines) - 1) * LineStepById(TNotice::Font);
    int width = 0;
    for (const std::string& line : lines)
        width = std::max(width, TextWidthByFont(line, TNotice::Font) + 2 * TNotice::Padding);
    const TPoint place = PlaceStatusBox(*screen, room, width, height);
    return TNotice{lines, {place.X, place.Y, place.X + width, place.Y + height}};
}

void DrawStatusLine(TListThings& list) {
    constexpr int imageTop = 150;
    TFrontEndElt* screen = FrontEnds.GetFEEByUID(FrontEndUID("VIRTUALSCR"), true);
    if (!screen) return;
    const int middle = screen->X + RenderInfos.ScreenWidth / 2;
    // Above the pages of the ledger and the lists of the menus: what is done there has nothing else to tell how it
    // went. A hint that finds no room beside it can be read again later.
    constexpr int level = Level::ToolTip + 1;
    if (const auto notice = LayOutNotice()) {
        const TRect& place = notice->Place;
        TGameElt& box = AddPlainGameElt(list, level, place.Left, place.Top, NoPicture);
        AddCard(box, place.Right - place.Left, place.Bottom - place.Top, CardRimColor, CardColor);
        int top = (TNotice::LineHeight - FontHeightById(TNotice::Font)) / 2;
        for (const std::string& line : notice->Text) {
            box.AddFormattedText(line, TNotice::Font, TNotice::Padding, top, colToolTip, {});
            top += LineStepById(TNotice::Font);
        }
    }
    if (const std::string& image = Screen.Status.Image; !image.empty() && Media)
        AddPlainGameElt(list, level, middle - Media->GetImageWidth(image) / 2, screen->Y + imageTop, image);
}

// --- The progress of a hosted turn, in the classic panels

void DrawProgress(TListThings& list, const TThing& thing, const TFrontEndDef& messages, int percent) {
    constexpr std::string_view back = "ProgressBackAlone.png", bar = "ProgressBar2.png";
    constexpr int backPlace = 16, barPlace = 17;
    int x = 0, y = 0, barX = 0, barY = 0;
    messages.GetVariousCoo(backPlace, x, y);
    messages.GetVariousCoo(barPlace, barX, barY);
    if (x == Unset || barX == Unset || percent <= 0 || !Media) return;
    x += thing.X + (RenderInfos.ScreenWidth - Media->GetImageWidth(back)) / 2;
    y += thing.Y;
    AddPlainGameElt(list, thing.Level + 1, x, y, back);
    TGameElt& steps = AddPlainGameElt(list, thing.Level + 1, x + barX, y + barY, NoPicture);
    for (int step = 0; step < percent; ++step) steps.AddSprite(step * Media->GetImageWidth(bar), 0, bar);
}

struct TRowText {
    const std::string& Text;
    TColor Color;
    int Room; ///< of a line
};

void WriteInRow(TListThings& list, const TFrontEndElt& panel, int row, const TRowText& text) {
    if (row >= CountOf(panel.ElementCoords)) return;
    constexpr int margin = 10, top = 2;
    const TCoo& place = panel.ElementCoords[row];
    if (place.X == -1 && place.Y == -1) return;
    const ScopedValue zoom(list.Zoom, panel.Zoom);
    AddTextBlock(list, {text.Text},
                 {.X = panel.X + place.X + margin,
                  .Y = panel.Y + place.Y + top,
                  .Level = panel.Level + 1,
                  .Color = text.Color,
                  .Room = text.Room});
}

void DrawHosting(TListThings& list) {
    if (!GameStates.IsInSubState() || inoUseNewMsgWindows) return;
    const TFrontEndDef* messages = FrontEnds.GetFED("MESSAGES", false);
    const TFrontEndElt* thing = messages ? FrontEnds.GetFEEByUID(messages->UID, true) : nullptr;
    if (!thing) return;
    const int room = messages->GetParam(0, false);
    const bool onScale = InoCombatGauge <= 1 && GameStates.IsInState(stHostScale);
    if (!onScale) { // The news of a battle take the place of the tip and the bar.
        constexpr int tipRow = 2;
        const int percent =
            Screen.Status.Progress >= 0 ? Screen.Status.Progress : MulDiv(GameSim->Host->Day, 100, DaysPerTurn);
        DrawProgress(list, *thing, *messages, percent);
        WriteInRow(list, *thing, tipRow, {.Text = GetTip(), .Color = colParchment, .Room = room});
    }
    const TFrontEndElt* target = onScale ? FrontEnds.GetFEEByUID(FrontEndUID("HOSTSCALE"), true) : thing;
    if (target) WriteInRow(list, *target, 0, {.Text = Screen.Status.Text, .Color = colPanelText, .Room = room});
}

void ExportMessages(TListThings& list) {
    DropOldStatus();
    if (inoUseNewWindowsCW)
        ShowStatusWindow();
    else if (IsHosting())
        DrawHosting(list);
    else
        DrawStatusLine(list);
}

} // namespace

std::optional<TRect> FindNotice() {
    const auto notice = inoUseNewWindowsCW || IsHosting() ? std::nullopt : LayOutNotice();
    return notice ? std::optional(notice->Place) : std::nullopt;
}

void ExportFrontEnds(TListThings& list) {
    FrontEnds.Things = &list;
    if (UseTexOnly) FrontEnds.MapTexture = NoPicture;
    const int map = FrontEndUID("MAINMAP"), menu = FrontEndUID("MAINMENUBACK");
    for (const auto& panel : FrontEnds) UpdateVisibility(*panel);
    GameStates.ArrangePanels();
    for (const auto& panel : FrontEnds) {
        if (!panel->Visible || IsMenuCovered(*panel)) continue;
        TFrontEndElt& thing = AddPanel(list, *panel);
        if (panel->UID == menu) TileMenuBackground(thing);
        if (panel->UID == map && !GameStates.IsInState(stReplay)) ExportMainMap(thing, list);
        AddPictures(thing, *panel);
    }
    ExportMessages(list);
}

void ExportVisibleButtons() {
    for (const auto& panel : FrontEnds) // one that a click has just opened comes with the next frame
        if (TFrontEndElt* thing = panel->Visible ? FrontEnds.GetFEEByUID(panel->UID, true) : nullptr)
            AddButtons(*thing, *panel);
}
