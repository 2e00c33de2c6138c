// Opening a recorded turn, playing its days, and leaving it again.
#include "commands/game/UReplayCommands.h"

#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "game/UPasswords.h"
#include "settings/UInterfaceSettings.h"
#include "world/map/URegionDefs.h"
#include "world/structures/UStructures.h"

TReplayPlayer ReplayPlayer;

// --- The days

void TReplayPlayer::Start(std::unique_ptr<const TReplay> replay) {
    Forget();
    Replay = std::move(replay);
}

void TReplayPlayer::Forget() {
    *this = TReplayPlayer();
    Screen.ReplayBattle = nullptr; // it was one of these
}

void TReplayPlayer::GoTo(int day) {
    Position = std::clamp(day, 0, CountDays()) * FramesPerDay;
}

void TReplayPlayer::Advance() {
    const int step = Moving == Moves::Forward ? 1 : Moving == Moves::Backward ? -1 : 0;
    Position = std::clamp(Position + step, 0, FramesPerDay * CountDays());
    if ((Moving == Moves::Forward && IsAtEnd()) || (Moving == Moves::Backward && IsAtStart())) Moving = Moves::Not;
}

const TReplayItem& TReplayPlayer::GetShot() const {
    const int day = GetDay();
    return day == 0 ? Replay->FirstShot : Replay->Days[day - 1];
}

const TReplayItem& TReplayPlayer::GetNextShot() const {
    const int day = GetDay();
    const bool staysPut = CountDays() == 0 || (day > 0 && day >= CountDays() - 1);
    return staysPut ? GetShot() : Replay->Days[day];
}

void TReplayPlayer::ReadDay() {
    if (DayRead == GetDay()) return;
    DayRead = GetDay();
    Structures.clear();
    Screen.ReplayBattle = nullptr;
    Battles.clear();
    for (const std::string& text : GetShot().BattleTexts) {
        TBattleSummary battle;
        if (battle.UnSerialize(text) && RegionDefs.IsRegion(battle.RegionUID) &&
            std::ranges::find(Battles, battle.RegionUID, &TBattleSummary::RegionUID) == Battles.end())
            Battles.push_back(std::move(battle));
    }
    BattleUnseen = ReplayCenterOnBattle && !Battles.empty();
}

const TStructures& TReplayPlayer::GetStructures(const TRpRegion& region) {
    ReadDay();
    std::unique_ptr<TStructures>& found = Structures[region.UID];
    if (!found) found = region.ReadStructures();
    return *found;
}

const std::vector<TBattleSummary>& TReplayPlayer::GetBattles() {
    ReadDay();
    return Battles;
}

// --- Opening and closing it

namespace {

/// Where the player watches from, and goes back to.
bool CameFromMap = false;

bool OpenReplay(const std::string& path) {
    const auto refuse = [](std::string_view reason) {
        ShowNotice(GetLocalString(reason));
        return false;
    };
    if (!inoReplay) return refuse("strReplaysOff");
    const TBusyCursor busy(curWait);
    auto replay = std::make_unique<TReplay>();
    if (!replay->Load(path)) return refuse("strReplayUnreadable");
    const TReplayInfos infos = replay->Infos;
    if (!KnowsPassword(infos.Lock)) return refuse("strZipWarningMessage");
    if (!GameStates.IsInState(stReplay)) { // the console can open another over it
        CameFromMap = GameStates.IsInSubState();
        Screen.Map.RememberView();
    }
    ReplayPlayer.Start(std::move(replay));
    GameStates.Show(stReplay, true);
    if (!GameStates.IsInState(stReplay)) {
        ReplayPlayer.Forget();
        return refuse("strReplayUnreadable");
    }
    GameStates.OutState(stFilePick);
    GameStates.OutState(stMainMenu);
    if (infos.OffsetX != 0 || infos.OffsetY != 0) Display().SetMapOffset({infos.OffsetX, infos.OffsetY});
    return true;
}

} // namespace

bool OnReplay_FilePicked(std::string_view path) {
    return !IsHosting() && OpenReplay(std::string(path));
}

void ShowGameReplay() {
    const TFaction* player = GameSim->PlayerFaction;
    if (IsHosting() || !player) return;
    const std::string path = JoinPath(ExtractFileDir(GameSim->GameFilePath), TReplay::FileNameFor(player->GetDef()));
    if (!FileExists(path)) return ShowNotice(GetLocalString("strReplayMissing"));
    if (OpenReplay(path)) Screen.Console.Open = false;
}

void ForgetReplay() {
    ReplayPlayer.Forget();
    Screen.Map.RestoreView(); // also for a game that is continued from the main menu
    // The main menu can also open over the replay.
    if (GameStates.IsInState(stMainMenu)) return;
    if (CameFromMap && GameSim->PlayerFaction)
        GameStates.ToState(stMilitary);
    else
        GameStates.ToMainMenu();
}

// --- Playing it

void ReplayRestart() {
    ReplayStop();
    ReplayPlay();
}

void ReplayPlay() {
    ReplayPlayer.Play(TReplayPlayer::Moves::Forward);
}

void ReplayPause() {
    ReplayPlayer.Play(TReplayPlayer::Moves::Not);
}

void ReplayStop() {
    if (!ReplayPlayer.GetReplay()) return;
    ReplayPause();
    ReplayPlayer.GoTo(0);
}

void ReplayToggle() {
    if (ReplayPlayer.IsAtStart() || ReplayPlayer.IsAtEnd()) return ReplayRestart();
    ReplayPlayer.GetMoves() == TReplayPlayer::Moves::Not ? ReplayPlay() : ReplayPause();
}

void ReplayToggleSheltered() {
    ReplayPlayer.ShowsSheltered = !ReplayPlayer.ShowsSheltered;
}

bool IsShown(ReplayButton button) {
    switch (button) {
    case ReplayButton::FastForward:
    case ReplayButton::Forward:
    case ReplayButton::Play: return !ReplayPlayer.IsAtEnd();
    case ReplayButton::FastRewind:
    case ReplayButton::Rewind:
    case ReplayButton::RewindPlay: return !ReplayPlayer.IsAtStart();
    default: return true;
    }
}

namespace {

void Press(ReplayButton button) {
    const int day = ReplayPlayer.GetDay();
    switch (button) {
    case ReplayButton::FastForward: return ReplayPlayer.GoTo(ReplayPlayer.CountDays());
    case ReplayButton::FastRewind: return ReplayPlayer.GoTo(0);
    case ReplayButton::Forward: return ReplayPlayer.GoTo(day + 1);
    case ReplayButton::Pause: return ReplayPause();
    case ReplayButton::Play: return ReplayPlay();
    case ReplayButton::Rewind: return ReplayPlayer.GoTo(day - 1);
    case ReplayButton::RewindPlay: return ReplayPlayer.Play(TReplayPlayer::Moves::Backward);
    default: return;
    }
}

/// The battle stays until another day is shown.
void OpenBattle(const TBattleSummary& battle) {
    ReplayPause();
    Screen.ReplayBattle = &battle;
    GameStates.Show(inoUseNewWindowsCW ? stGUIBattleSummary : stBattleReport, true);
}

} // namespace

bool ClickReplay(int uid) {
    if (const int button = IndexOfSlot(PanelSlot::ReplayButton, uid); button >= 0) {
        PlayTick();
        if (IsShown(ReplayButton(button))) Press(ReplayButton(button));
        return true;
    }
    const int mark = IndexOfSlot(PanelSlot::ReplayBattle, uid);
    if (mark < 0) return false;
    if (const auto& battles = ReplayPlayer.GetBattles(); IsIndexOf(mark, battles)) OpenBattle(battles[mark]);
    return true;
}
