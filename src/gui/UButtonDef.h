// The buttons of the panels, from the records of the panels' files.
#pragma once

#include "foundation/UTypes.h"
#include "foundation/display/UColors.h"

#include <memory>

/// How a button looks, and whether a click counts: Disabled and Hidden ones take none.
enum class TButtonState { Pressed, Normal, Hovered, Disabled, Hidden };

/// The command of a button, or the state of a panel, that has none.
inline constexpr std::string_view NoAction = "NoActionCoded";

struct TButtonDef {
    int UID = NoUID;
    int FrontEndUID = NoUID;
    std::string FrontEndName;
    std::string Image, OverImage, DownImage, DisaImage, OverMask;
    std::string Hint, Caption, FontID;
    std::string UpAction = std::string(NoAction); ///< the command that a click gives
    int ClickSound = -1;
    int CapX = 0, CapY = 0;
    TColor CapColor = MakeRGBA(0, 0, 0, 255);

    const std::string& GetImage(TButtonState state) const;
    int GetImageWidth() const;
    int GetImageHeight() const;
};

class TListButtons {
public:
    void Load(std::string_view folder, int screenWidth);

    TButtonDef* Fetch(int uid) const;
    bool IsButton(int uid) const;
    enum class By { UpAction = 1, Hint = 2 };
    int GetUIDFromAction(int frontEndUID, std::string_view text, By kind) const;
    std::string GetHint(int uid) const;
    std::string GetUpAction(int uid, bool quiet = false) const;
    int GetParent(int uid) const;

    int Count() const { return CountOf(Items); }
    TButtonDef& Get(int index) const { return *Items.at(index); }

private:
    TButtonDef* Seek(int uid) const;

    std::vector<std::unique_ptr<TButtonDef>> Items; ///< by UID
};

extern TListButtons Buttons;
