// Buttons and pictures.
#pragma once

#include "gui/UZekLabel.h"

class TZekGraphicButton : public TZekDxComponent {
public:
    TZekGraphicButton();
    ~TZekGraphicButton() override;

    int Tag = -1; ///< free for the window; the form's HoverTag while the mouse is on the button
    int ButtonUID;
    bool TwoStates = false;
    bool CheckBoxMode = false;
    bool Checked = false;
    bool Locked = false; ///< a two-state button that does not toggle
    int ModalResult = 0; ///< 2 closes the window
    bool HintWhenDisabled = false;
    TZekEditBox* FocusTarget = nullptr;
    TZekGraphicButton* Mirror = nullptr; ///< shows this button's state

    void SetDefaultImage(std::string_view name);
    void SetOverImage(std::string_view name);
    void SetDownImage(std::string_view name);
    void SetDisabledImage(std::string_view name);
    void SetAllImages(std::string_view name);
    void ClearImages();
    const std::string& GetDefaultImage() const { return Images[Normal]; }
    void SetTint(TColor color) { Tint = color; }
    void SetCaption(std::string_view text);
    const std::string& GetCaption() const { return Caption.GetCaption(); }
    void SetFont(std::string_view fontID, TColor color);

    /// For rows that are used again: no pictures, click, tag or hint.
    void Reset();
    /// It can then be picked, dragged and dropped like that object's counter on the map.
    void BindGameObject(int uid, std::string_view eltType, int parent, int supar);

    /// The disabled look. The window must see to it that a click does nothing.
    void ShowDisabled() { Forced = Disabled; }
    void ShowNormal() { Forced = NotForced; }
    bool IsShownDisabled() const { return Forced == Disabled; }

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    enum Look { Normal, Over, Down, Disabled, NotForced };

    void SetImage(Look look, std::string_view name);
    void TakeDatasetImages();
    void CheckButtonStatus();
    void CheckTwoStates();
    void CheckPush();
    bool IsValid() const;

    std::array<std::string, 4> Images;
    TColor Tint = colWhite;
    std::string DatasetImages;
    TZekLabel Caption;
    std::string EltType = std::string(::EltType::None);
    int Parent = NoUID, Supar = NoUID;
    Look State = Normal, Forced = NotForced;
    bool Latched = false, Dragging = false;
    TPoint DragStart;
};

class TZekImage : public TZekDxComponent {
public:
    TZekImage();

    int Tag = -1;
    int ImageUID;     ///< NoUID: the mouse does not see it
    TColor Color = 0; ///< 0 is no tint
    int AnimTick = DeriveTick;
    bool CannotMove = false; ///< stays when the form's offsets change

    /// A "$" key is localised. The widget takes the picture's size.
    void SetImage(std::string_view name);
    const std::string& GetImage() const { return Image; }
    void Clear();

    bool ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    void TakeDatasetImage();
    void CheckMouse();

    std::string Image = std::string(NoPicture);
    bool Latched = false;
};
