// What the rules ask of the screen while they work, and tell it.
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UParticles.h"
#include "drawing/UTextDrawer.h"
#include "foundation/UGuard.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekButton.h"
#include "platform/System.h"
#include "platform/media/Font.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"
#include "shell/UMain.h"
#include "shell/UMessageBox.h"
#include "windows/battles/UGUIBattlePlanner.h"

// --- The map

void TMain::ClearSelection() {
    UnSelectGameElt();
}

namespace {

/// The middle of a view of that size, as near to the place as leaves no room beside the map. A map that fits into the
/// view lies in its middle.
int KeepOnMap(int place, int viewSize, int mapSize) {
    return viewSize < mapSize ? std::clamp(place, viewSize / 2, mapSize - viewSize / 2) : mapSize / 2;
}

} // namespace

void TMain::CentreMap(int x, int y) {
    constexpr int sides = 380, top = 120, bottom = 320; // of the window: panels, and the place's own force
    int width = 0, height = 0;
    for (const TRegionDef* region : RegionDefs) {
        width = std::max(width, region->PolyMaxX);
        height = std::max(height, region->PolyMaxY);
    }
    const TRect view = RenderInfos.GetViewRect();
    const int viewWidth = view.Right - view.Left, viewHeight = view.Bottom - view.Top;
    const auto reach = [](int length, int covered) {
        return std::max(length / 2 - covered * 100 / RenderInfos.Zoom, 0);
    };
    const TRect room{x - reach(viewWidth, sides), y - reach(viewHeight, bottom), x + reach(viewWidth, sides),
                     y + reach(viewHeight, top)};
    Screen.Map.Jump = {.Middle = {std::clamp(KeepOnMap(x, viewWidth, width), room.Left, room.Right),
                                  std::clamp(KeepOnMap(y, viewHeight, height), room.Top, room.Bottom)},
                       .Room = room};
}

void TMain::ShowBombardment(int x, int y) {
    Screen.Map.BombardFrame = 1;
    Screen.Map.BombardPlace = {x, y};
    ShowFrames(TMapLook::BombardFrames);
}

void TMain::ShowPlanes(int x, int y) {
    constexpr int planes = 4, aboveForces = 40, runUp = 60;
    TParticle* flight = MapParticles.AddParticle(planes, aboveForces, float(x - runUp), float(y));
    if (!flight) return;
    flight->Speed = 2;
    flight->Trajectory = TDriftEquation();
}

void TMain::FocusOnBattle(int x, int y) {
    CentreMap(x, y);
}

void TMain::AddParticle(int definition, int x, int y, int level) {
    MapParticles.AddParticle(definition, level, float(x), float(y));
}

std::string TMain::GetMainMapImage() const {
    return FrontEnds.MapTexture;
}

std::optional<TRect> TMain::GetVisibleMapArea() const {
    return RenderInfos.GetViewRect();
}

namespace {

/// How much further the map is shifted at this zoom than at 100 %, with the same place in the middle. An offset that is
/// kept is that of 100 %, since the zoom isn't kept.
TMapOffset GetShiftOfZoom() {
    const auto shift = [](int size) { return Round(size / 2 * 100.0 / RenderInfos.Zoom) - size / 2; };
    return {shift(RenderInfos.ScreenWidth), shift(RenderInfos.ScreenHeight)};
}

} // namespace

std::optional<TMapOffset> TMain::GetMapOffset() const {
    if (!GameStates.IsInSubState()) return std::nullopt;
    const TMapOffset shift = GetShiftOfZoom();
    return TMapOffset{RenderInfos.OffsetX - shift.X, RenderInfos.OffsetY - shift.Y};
}

void TMain::SetMapOffset(TMapOffset offset) {
    const TMapOffset shift = GetShiftOfZoom();
    Renderer->MoveTo({offset.X + shift.X, offset.Y + shift.Y});
}

// --- States and windows

void TMain::OpenState(int state) {
    if (state == stHostScale && !GameStates.IsInState(stHostScale)) GaugeOpened = RenderInfos.FrameCounter;
    GameStates.ToState(state);
}

void TMain::CloseState(int state) {
    if (state == stHostScale) LetGaugeBeRead();
    GameStates.OutState(state);
}

/// Some battles are over sooner than their gauge can be read.
void TMain::LetGaugeBeRead() {
    if (!GameStates.IsInState(stHostScale)) return;
    const int leastFrames = 50 * HostScaleDelay;
    ShowFrames(GaugeOpened + leastFrames - RenderInfos.FrameCounter);
}

bool TMain::IsStateOpen(int state) const {
    return GameStates.IsInState(state);
}

int TMain::GetOpenMapState() const {
    return GameStates.GetOpenSubState();
}

void TMain::OpenBattlePlanner(int, int regionUID) {
    if (auto* planner = ::Window<TGUIBattlePlanner>) planner->SetBattle(regionUID);
    GameStates.Show(stGUIBattlePlanner, true);
}

void TMain::RefreshWindow(std::string_view window) {
    Windows.Refresh(window);
}

WidgetAnswer TMain::AlterWidget(std::string_view name, WidgetChange change) {
    TZekDxComponent* widget = Widgets.GetComponentByName(name, Missing::Ignore);
    if (!widget) return WidgetAnswer::UnknownWidget;
    if (change == WidgetChange::Show || change == WidgetChange::Hide) {
        widget->Show(change == WidgetChange::Show);
        return WidgetAnswer::Done;
    }
    auto* button = dynamic_cast<TZekGraphicButton*>(widget);
    if (!button) return WidgetAnswer::NotAButton;
    if (change == WidgetChange::Enable)
        button->ShowNormal();
    else
        button->ShowDisabled();
    return WidgetAnswer::Done;
}

namespace {

/// In a game that was never saved on the map.
void LookAtCapital() {
    const TFaction* player = GameSim->PlayerFaction;
    if (!player || player->Seat.ViewX != 0 || player->Seat.ViewY != 0) return;
    const TRegion* capital = player->GetCapitalRegion();
    if (!capital) return;
    const TRegionDef& place = *RegionDefs.Get(capital->UID);
    Display().CentreMap(place.XC, place.YC);
}

} // namespace

void TMain::Notify(GameMoment moment) {
    switch (moment) {
    case GameMoment::WorldEmptied: Screen.ForgetWorld(); break;
    case GameMoment::WorldLoaded:
        Screen.Map.BordersChanged = Screen.Map.LanesChanged = true;
        RenderInfos.ViewReset = true;
        IsMapNew = true;
        Windows.UnInitDynComponents();
        break;
    case GameMoment::MapOpened:
        if (StartPreloading()) return;
        GameStates.Show(stMainMenu, false);
        if (IsMapNew && !GameStates.IsInState(stMilitary)) GameStates.ToState(stMilitary);
        GameStates.ReturnToMap();
        if (std::exchange(IsMapNew, false)) {
            Console.ForgetRequests();
            LookAtCapital();
        }
        // The first frame of the map shows that place already.
        if (const auto jump = std::exchange(Screen.Map.Jump, std::nullopt)) {
            const TPoint view = ClearOfPlates(*jump);
            Renderer->CentreOn(view.X, view.Y);
        }
        break;
    case GameMoment::HostingStarted: Console.ApplyRequests(); break;
    case GameMoment::HostingEnded: IsMapNew = false; break; // the player has looked at it all the time
    case GameMoment::WrongPassword:
    case GameMoment::HostingAborted: GameStates.ToMainMenu(); break;
    default: break;
    }
    FollowTurn(moment);
}

void TMain::SetStatusText(std::string_view text, int milliseconds) {
    StatusChanged = StatusChanged || text != Screen.Status.Text;
    SetStatusMessage(text, milliseconds);
}

void TMain::SetProgress(int done, int total) {
    Screen.Status.Progress = total > 0 ? done * 100 / total : 0;
}

// --- The cursor

void TMain::ShowCursor(int cursor) {
    Cursor = cursor;
    if (Window) Window->SetCursor(cursor);
}

void TMain::PushCursor(int cursor) {
    CursorsBefore.push_back(Cursor);
    ShowCursor(cursor);
}

void TMain::PopCursor() {
    if (CursorsBefore.empty()) return;
    ShowCursor(CursorsBefore.back());
    CursorsBefore.pop_back();
}

MouseCursor TMain::GetCursor() const {
    if (Cursor == curDefault) return MouseCursor::Default;
    return Cursor == platform::Window::WaitCursor ? MouseCursor::Wait : MouseCursor::Other;
}

void TMain::SetCursor(MouseCursor cursor) {
    switch (cursor) {
    case MouseCursor::Default: return ShowCursor(curDefault);
    case MouseCursor::Wait: return ShowCursor(platform::Window::WaitCursor);
    case MouseCursor::Other: return ShowCursor(Screen.Cursor);
    }
}

TSize TMain::DesktopSize() const {
    const auto [width, height] = platform::DesktopSize();
    return {width, height};
}

// --- Sounds, pictures and texts

void TMain::PlaySound(std::string_view name) {
    if (Media) Media->PlaySound(name);
}

void TMain::PlaySoundIndex(int sound) {
    if (Media) Media->PlaySoundIndex(sound);
}

void TMain::PlayBattleNoise(BattleNoise noise, int measure) {
    if (!Media) return;
    switch (noise) {
    case BattleNoise::Musketry: return Media->MusketrySound();
    case BattleNoise::CloseQuarters: return Media->CloseCombatSound(false);
    case BattleNoise::TribalCloseQuarters: return Media->CloseCombatSound(true);
    case BattleNoise::Artillery: return Media->ArtillerySound(measure);
    case BattleNoise::NavalFire: return Media->NavalFireSound(measure);
    case BattleNoise::NavalArmour: return Media->NavalArmorSound(measure);
    }
}

void TMain::PlayCombatVoice(int cry, std::string_view speaker, bool firstSide) {
    if (Media) Media->PlayCombatVoice(cry, speaker, firstSide);
}

std::optional<TSize> TMain::ImageSize(std::string_view name) const {
    if (!Media || !Media->HasImage(name)) return std::nullopt;
    return TSize{Media->GetImageWidth(name), Media->GetImageHeight(name)};
}

TSize TMain::MeasureText(const TZKFont& font, std::string_view text) const {
    return MeasureDrawnText(font, text);
}

bool TMain::HasFontFace(std::string_view face) const {
    return platform::Font::HasFace(face);
}

void TMain::AddFontFile(std::string_view path) {
    platform::Font::AddFile(path);
}

// --- Questions

DialogButton TMain::ShowDialog(const TDialog& dialog) {
    // The box may itself find something to tell, as of a missing picture.
    static bool isAsking = false;
    if (Renderer && !isAsking && !dialog.Buttons.empty() && platform::HasDisplay()) {
        platform::PrintError(dialog.Text);
        const ScopedValue asking(isAsking, true);
        return TMessageBox(*Window, *Canvas, dialog).Ask();
    }
    std::vector<std::string> captions;
    for (const TDialog::Button& button : dialog.Buttons) captions.push_back(button.Caption);
    const auto chosen = platform::AskInBox(dialog.Caption, Trim(dialog.Text), captions);
    if (chosen) return dialog.Buttons.at(*chosen).Result;
    // Some desktops show no boxes, as where the old fonts of the X server are missing.
    ShowNotice(Trim(dialog.Text));
    return TDisplay::ShowDialog(dialog);
}
