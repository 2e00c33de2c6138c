// Playing a recorded turn back on the map.
#pragma once

#include "combat/records/UBattleSummary.h"
#include "game/UReplay.h"

#include <map>
#include <utility>

class TStructures;

/// The turn that is being watched, and how far it is. Nothing of it belongs to the game in play.
class TReplayPlayer {
public:
    static constexpr int FramesPerDay = 20;
    enum class Moves { Not, Forward, Backward };

    const TReplay* GetReplay() const { return Replay.get(); }
    void Start(std::unique_ptr<const TReplay> replay);
    void Forget();
    void Play(Moves moves) { Moving = moves; }
    /// To the morning of that day; 0 is the state before the first one. A replay that plays goes on from there.
    void GoTo(int day);
    /// One frame further.
    void Advance();

    Moves GetMoves() const { return Moving; }
    int GetDay() const { return Position / FramesPerDay; }
    int CountDays() const { return CountOf(Replay->Days); }
    bool IsAtStart() const { return Position < 1; }
    bool IsAtEnd() const { return Position >= FramesPerDay * CountDays(); }

    // --- What is to be seen
    const TReplayItem& GetShot() const;
    /// In which the groups arrive. On the last day they stay where they are until it is over.
    const TReplayItem& GetNextShot() const;
    double GetShareOfDay() const { return double(Position % FramesPerDay) / FramesPerDay; }
    const TStructures& GetStructures(const TRpRegion& region);
    /// Of the shown day.
    const std::vector<TBattleSummary>& GetBattles();
    /// True once for each day with a battle, if the player wants the view to go there.
    bool TakeBattleToShow() { return std::exchange(BattleUnseen, false); }

    bool ShowsSheltered = false;

private:
    void ReadDay();

    std::unique_ptr<const TReplay> Replay;
    int Position = 0; ///< in frames
    Moves Moving = Moves::Not;
    int DayRead = -1;                                       ///< of which the two lists are
    std::map<int, std::unique_ptr<TStructures>> Structures; ///< by region
    std::vector<TBattleSummary> Battles;                    ///< one for each region
    bool BattleUnseen = false;
};
extern TReplayPlayer ReplayPlayer;

/// False: it could not be read.
bool OnReplay_FilePicked(std::string_view path);
/// That of the last turn, as the player's nation saw it.
void ShowGameReplay();

void ReplayRestart();
void ReplayPlay();
void ReplayPause();
void ReplayStop();
/// Plays from the start when the replay has not begun or is over; otherwise plays or pauses.
void ReplayToggle();
/// Shows or hides the groups that shelter in structures.
void ReplayToggleSheltered();
/// The recorded days go when the replay closes, and the player is back where he came from.
void ForgetReplay();

/// The buttons of the panel, in the order of their places.
enum class ReplayButton { FastForward, FastRewind, Forward, Pause, Play, Rewind, RewindPlay, Count };
bool IsShown(ReplayButton button);
/// A click on one of them, or on a battle of the map. False when the thing is neither.
bool ClickReplay(int uid);
