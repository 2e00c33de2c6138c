// What the files that show a battle to the player have in common.
#pragma once

/// While it lives, frames can be drawn without the host starting another day, and they show the region's battle.
class [[nodiscard]] TBattleOnScreen {
public:
    /// With NoUID no battle is shown.
    explicit TBattleOnScreen(int regionUID);
    ~TBattleOnScreen();
    TBattleOnScreen(const TBattleOnScreen&) = delete;
    TBattleOnScreen& operator=(const TBattleOnScreen&) = delete;

    /// So many for each step of HostScaleDelay.
    void DrawFrames(int count) const;
};
