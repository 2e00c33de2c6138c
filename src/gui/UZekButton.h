// Buttons and pictures.
#pragma once

#include "gui/UZekLabel.h"

class TZekGraphicButton : public TZekDxComponent {
public:
    TZekGraphicButton();

    int Tag = -1; ///< free for the window; the form's HoverTag while the mouse is on the button
    int ButtonUID;
    bool TwoStates = false; ///< each press switches Checked
    bool Checked = false;
    bool Locked = false; ///< a two-state button that does not switch
    int ModalResult = 0; ///< 2 closes the window
    bool HintWhenDisabled = false;
    TFold Fold;                            ///< of its pictures
    std::function<std::string()> LateHint; ///< writes the hint once it is to be shown, when that takes long
    TWidgetEvent OnRightClick;             ///< without one a right click lets go of what is selected
    TZekEditBox* FocusTarget = nullptr;    ///< a click lets the player type there
    TZekLabel* Word = nullptr;             ///< stands beside it, and answers to the mouse as the button does
    TZekGraphicButton* Mirror = nullptr;   ///< takes this button's look

    // --- Looks. The empty name and NoPicture change nothing. Without a default picture the button is not there.
    /// Also the look under the mouse and when pressed, until these are set.
    void SetDefaultImage(std::string_view name);
    void SetOverImage(std::string_view name) { SetImage(Over, name); }
    void SetDownImage(std::string_view name) { SetImage(Down, name); }
    void SetDisabledImage(std::string_view name) { SetImage(Disabled, name); }
    void SetAllImages(std::string_view name);
    void ClearImages();
    const std::string& GetDefaultImage() const { return Images[Normal]; }
    void SetTint(TColor color) { Tint = color; }

    /// One line in the middle of the button.
    void SetCaption(std::string_view text) { Caption.SetCaption(text); }
    const std::string& GetCaption() const { return Caption.GetCaption(); }
    void SetCaptionFont(std::string_view fontID) { Caption.FontID = fontID; }
    void SetCaptionColor(TColor color) { Caption.FontColor = color; }

    /// For rows that are used again: no pictures, events, tag, hint or object of the game.
    void Reset();
    /// It can then be picked, dragged and dropped like that object's counter on the map.
    void BindGameObject(int uid, std::string_view eltType, int parent, int supar);

    /// The disabled look. A click does nothing then, but a two-state button still switches: lock that too.
    void ShowDisabled() { Forced = Disabled; }
    void ShowNormal() { Forced = NotForced; }
    bool IsShownDisabled() const { return Forced == Disabled; }
    bool IsPressed() const { return State == Down; }

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    enum Looks { Normal, Over, Down, Disabled, NotForced };

    void SetImage(Looks look, std::string_view name);
    bool IsValid() const;
    void TakeDatasetImages();
    void CheckButtonStatus();
    void CheckTwoStates(bool over);
    void CheckPush(bool over);
    void Click();
    Looks GetLook() const { return Forced == NotForced ? State : Forced; }
    void DrawPicture(TListThings& list);
    void DrawCaption(TListThings& list);

    const int OwnUID;
    std::array<std::string, 4> Images;
    TColor Tint = colWhite;
    std::string DatasetImages;
    TZekLabel Caption;
    std::string EltType = std::string(::EltType::None);
    int Parent = NoUID, Supar = NoUID;
    Looks State = Normal, Forced = NotForced;
    bool Latched = false, Dragging = false;
    int PressFrame = 0; ///< the last one in which it was pressed
    TPoint DragStart;
};

/// A filled box over a picture, from its corner: bars and lines as exact as the screen, for which no set of pictures
/// would do.
struct TPaintedBox {
    int X = 0, Y = 0, Width = 0, Height = 0;
    TColor Color = colWhite;
};

class TZekImage : public TZekDxComponent {
public:
    TZekImage();

    std::vector<TPaintedBox> Marks; ///< until the image is cleared

    int Tag = -1;
    int ImageUID;              ///< NoUID: the mouse does not see it
    TColor Color = 0;          ///< 0 is no tint
    int ScalePercent = 0;      ///< 0 is natural size
    TFold Fold;                ///< of its picture
    int AnimTick = DeriveTick; ///< pictures of a widget file show their first frame
    bool CannotMove = false;   ///< stays when the form's offsets change
    bool Mirror = false;       ///< faces the other way

    /// A "$" key is localised. The widget takes the picture's size.
    void SetImage(std::string_view name);
    const std::string& GetImage() const { return Image; }
    bool HasImage() const { return !Image.empty() && Image != NoPicture; }
    void Clear();

    void ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    void TakeDatasetImage();
    void CheckMouse();

    std::string Image = std::string(NoPicture);
    std::optional<std::string> DatasetText; ///< taken last
    bool Latched = false;
};
