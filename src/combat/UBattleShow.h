// What the files that show a battle to the player have in common.
#pragma once

/// The same as Dice, for what is only seen or heard: the dice of the rules stay untouched.
int ShowDice(int sides);

/// While it lives, frames can be drawn without the host starting another day, and they show the region's battle.
class [[nodiscard]] TBattleOnScreen {
public:
    /// With NoUID no battle is shown.
    explicit TBattleOnScreen(int regionUID);
    ~TBattleOnScreen();
    TBattleOnScreen(const TBattleOnScreen&) = delete;
    TBattleOnScreen& operator=(const TBattleOnScreen&) = delete;

    void DrawFrames(int count) const;
};
