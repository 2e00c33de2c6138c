// The panel of a replay: which turn it is, how far it is, and the buttons that play it.
#include "commands/UPanelSlots.h"
#include "commands/game/UReplayCommands.h"
#include "commands/states/UGameStates.h"
#include "foundation/UDates.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/UFrontEndVars.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "rules/UFactionDef.h"

namespace {

using Moves = TReplayPlayer::Moves;

/// The places of the panel.
enum Place { Scenario, Saved, Turn, Day, Flag };

struct TButtonLook {
    ReplayButton Button;
    int Place;
    std::string_view Picture;
    const std::string& Hint;
    std::optional<Moves> Does{}; ///< it stays down meanwhile
};

const TButtonLook ButtonLooks[] = {
    {ReplayButton::FastForward, 11, "FastForward", strRpBtnFastForward},
    {ReplayButton::FastRewind, 12, "FastRewind", strRpBtnFastRewind},
    {ReplayButton::Forward, 9, "Forward", strRpBtnForward},
    {ReplayButton::Rewind, 10, "Rewind", strRpBtnRewind},
    {ReplayButton::Pause, 7, "Pause", strRpBtnPause, Moves::Not},
    {ReplayButton::Play, 6, "Play", strRpBtnPlay, Moves::Forward},
    {ReplayButton::RewindPlay, 8, "RewindPlay", strRpBtnRewindPlay, Moves::Backward},
};

void AddButton(TListThings& list, TFrontEndElt& panel, const TButtonLook& look) {
    const int uid = GetSlotUID(PanelSlot::ReplayButton, int(look.Button));
    const bool isHovered = RenderInfos.HoveredUID == uid, isDown = look.Does == ReplayPlayer.GetMoves();
    TPoint place{Unset, Unset};
    panel.Layout->GetVariousCoo(look.Place, place.X, place.Y);
    if (place.X == Unset || !IsShown(look.Button)) return;
    panel.AddImage(Concat("Rp", look.Picture,
                          isDown      ? "O"
                          : isHovered ? "H"
                                      : "N",
                          ".png"),
                   place.X, place.Y, {.HasEvent = true, .UID = uid});
    if (isHovered) ShowDelayedToolTip(list, {look.Hint}, false);
}

void Write(TFrontEndElt& panel, Place place, const std::string& text) {
    panel.AddFEETextFormatted({.CooIndex = place, .Text = text, .Color = colReplayText});
}

} // namespace

void ExportReplayPanel(TListThings& list) {
    constexpr int widestName = 185;
    if (!GameStates.IsInState(stReplay) || !ReplayPlayer.GetReplay()) return;
    TFrontEndElt* panel = FrontEnds.GetFEEByUID(FrontEndUID("REPLAY"), true);
    if (!panel) return;
    const TReplayInfos& infos = ReplayPlayer.GetReplay()->Infos;
    Write(*panel, Scenario, Concat(strRpScen, ": ", ShortenName(infos.ScenarioName, Font::Text, widestName)));
    Write(*panel, Saved, Concat(strRpSave, ": ", infos.GetCreationDate()));
    Write(*panel, Turn, TurnDateLabel(infos.Turn, WithComma::No));
    Write(*panel, Day, Concat(strDay, " ", ReplayPlayer.GetDay(), "/", ReplayPlayer.CountDays()));
    if (const TFactionDef* nation = FactionDefs.TryGet(infos.FactionDefUID))
        panel->AddSlave(Flag, nation->MiniFlagImage());
    for (const TButtonLook& look : ButtonLooks) AddButton(list, *panel, look);
}
