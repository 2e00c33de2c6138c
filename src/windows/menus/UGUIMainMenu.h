// The main menu: the first screen, to which the player comes back from a game.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMainMenu final : public TGUIWindow {
public:
    TGUIMainMenu();

    void Reset() override {}
    /// While one of its pages is open the buttons are dead and the logo steps back.
    void LockButtons(bool locked) override;
    void OnFrame() override;

private:
    int GetRowAt(int place) const;
    void LeaveOut(std::string_view name);
    void ShowCaptions() const;

    bool HasGame = true; ///< there is one to continue
    bool IsLocked = false;
    std::string LookedFor; ///< in the last frame
};
