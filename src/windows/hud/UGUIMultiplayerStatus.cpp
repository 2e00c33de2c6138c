// Asking for the orders of the others, and the sliding of the box.
#include "windows/hud/UGUIMultiplayerStatus.h"

#include "commands/program/UMultiplayer.h"
#include "commands/states/UGameStates.h"
#include "foundation/maths/UNumbers.h"
#include "rules/UFactionDef.h"

namespace {

constexpr int AwayOffset = -185, PixelsPerFrame = 2;
constexpr int LastRow = 8; ///< the host has the first one
constexpr int RowHeight = 24, Border = 6, FootHeight = 30;

/// The slots of the rows' pictures, names and lights.
constexpr int PictureSlots = 646, NameSlots = 654, LightSlots = 661;

/// What the form keeps: how it is moved on wider screens.
enum Storage { ShiftStored = 1 };

std::string_view GetAccount(const TFaction& faction) {
    return faction.Slots[Slot::MultiplayerSeat];
}

void FillRow(int row, const TFaction* faction) {
    Dataset[PictureSlots + row] = faction ? faction->GetDef().MiniFlagImage() : std::string(NoPicture);
    Dataset[NameSlots + row] = faction ? faction->GetName() : "";
    if (row == 0) return;
    Dataset[LightSlots + row] = !faction                   ? std::string(NoPicture)
                                : faction->Seat.MPOrdersIn ? "Light ON.png"
                                                           : "Light OFF.png";
}

} // namespace

TGUIMultiplayerStatus::TGUIMultiplayerStatus() : TGUIWindow("GUIMultiPStatus") {
    Timer.Interval = MPCheckDelay;
    Timer.OnTimer = [this] { OnTimer(); };
}

void TGUIMultiplayerStatus::OnOpen() {
    Update();
    Timer.SetEnabled(GameStates.IsInState(stMPStatusWin));
}

void TGUIMultiplayerStatus::OnClose() {
    Timer.SetEnabled(false);
    Reset();
}

void TGUIMultiplayerStatus::Init() {
    OnClick("BtnMove", [this] { OnMove(); });
}

void TGUIMultiplayerStatus::Fill() {
    if (!GameSim->MultiplayerGame) return GameStates.Show(stMPStatusWin, false);
    Collapsed = Offset <= AwayOffset;
    ShowPlayers(!Collapsed);

    for (int row = 0; row < LastRow; ++row) FillRow(row, nullptr);
    int next = 1;
    for (const TFaction* faction : *GameSim->Factions) {
        const bool isHost = faction->IsMPSeatTaken();
        if (GetAccount(*faction).empty() || (!isHost && next == LastRow)) continue;
        if (!isHost)
            SetHint(Concat("Status", next + 1),
                    GetLocalString(faction->Seat.MPOrdersIn ? "strMPOrdersIn" : "strMPOrdersMissing"));
        FillRow(isHost ? 0 : next++, faction);
    }
    RowCount = next;
    Place();
}

void TGUIMultiplayerStatus::ShowPlayers(bool shown) {
    SetVisible("MulitplayerText", !shown);
    SetVisible("IsHost", shown);
    SetVisible("imgFlag1", shown);
    for (int row = 2; row <= LastRow; ++row)
        for (const char* part : {"Status", "imgFlag", "lbName"}) SetVisible(Concat(part, row), shown);
}

/// As high as its players need; put away, only its foot is left below the bars.
void TGUIMultiplayerStatus::Place() {
    const int rows = RowCount * RowHeight + Border;
    Root->BackImage = Concat("MultiPStatus_", RowCount, ".png");
    Root->OffsetY = GetStorageForWidth(ShiftStored) + MulDiv(rows, std::max(Offset, AwayOffset), -AwayOffset);
    for (const char* name : {"BtnMove", "MulitplayerText"})
        if (auto* widget = Find(name)) widget->Top = rows + (FootHeight - widget->Height) / 2;
    if (auto* button = Find<TZekGraphicButton>("BtnMove")) {
        const std::string picture = Concat("MultiPStatus_", Collapsed ? "Back" : "Away");
        button->SetDefaultImage(picture + "_OFF.png");
        button->SetOverImage(picture + "_HL.png");
        button->SetDownImage(picture + "_OFF.png");
    }
}

void TGUIMultiplayerStatus::OnMove() {
    if (Moving) return;
    Step = Offset == 0 ? -PixelsPerFrame : PixelsPerFrame;
    Moving = true;
    if (auto* button = Find<TZekGraphicButton>("BtnMove")) button->Locked = true;
}

void TGUIMultiplayerStatus::OnFrame() {
    if (!Moving) return;
    Offset = std::min(Offset + Step, 0);
    if (Offset == 0 || Offset <= AwayOffset) {
        Moving = false;
        if (auto* button = Find<TZekGraphicButton>("BtnMove")) button->Locked = false;
    }
    Update();
}

void TGUIMultiplayerStatus::OnTimer() {
    for (TFaction* faction : *GameSim->Factions)
        if (!GetAccount(*faction).empty() && !faction->IsMPSeatTaken())
            faction->Seat.MPOrdersIn = TZekSqlInterface::HasOrders(GetAccount(*faction));
    Update();
}
