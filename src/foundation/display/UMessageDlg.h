// Messages and questions outside the game's own windows. Without a display nobody is asked.
#pragma once

#include "foundation/UTypes.h"

enum class DialogType { Warning, Error, Information, Confirmation, Custom };

/// A button, and the answer that it gives.
enum class DialogButton { Ok = 1, Cancel, Abort, Retry, Ignore, Yes, No, All, NoToAll, YesToAll, Help };

/// A dialog as the display gets it, with its captions in the player's language.
struct TDialog {
    struct Button {
        DialogButton Result;
        std::string Caption;
    };

    DialogType Type = DialogType::Custom;
    std::string Caption, Text;
    std::vector<Button> Buttons;
};

DialogButton ZekMessageDlg(std::string_view text, DialogType type, std::initializer_list<DialogButton> buttons);
void ZekShowMessage(std::string_view text);
