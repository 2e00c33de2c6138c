// Widgets that take a text or a choice.
#pragma once

#include "gui/UZekButton.h"

enum class TEditType { Text, Password, Email };
TEditType StrToEditType(std::string_view name);

/// A click on it gives it the keyboard, and a click elsewhere takes that away.
class TZekEditBox : public TZekDxComponent {
public:
    TZekEditBox();

    bool Focused = false;
    TEditType EditType = TEditType::Text;
    int MaxLength = 0; ///< 0: nothing can be typed
    char PasswordChar = '\x95';
    std::function<void(TZekEditBox&, char)> OnChar;
    TWidgetEvent OnChange;

    const std::string& GetText() const { return Text; }
    void SetText(std::string_view text) { Text = text; }
    /// True when the text changed. Ctrl+V pastes.
    bool KeyPress(char character, bool pasting = false);

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    bool Accepts(char character) const;
    bool Paste();
    std::string GetShownText() const;

    std::string Text;
    TZekLabel Label;
    TZekGraphicButton Background;
};

class TZekCheckBox : public TZekDxComponent {
public:
    TZekCheckBox();

    bool IsChecked() const { return Button.Checked; }
    void SetCaption(std::string_view text) { Label.SetCaption(text); }
    TZekGraphicButton& GetButton() { return Button; }
    const TZekGraphicButton& GetButton() const { return Button; }

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    TZekGraphicButton Button;
    TZekLabel Label;
};

class TZekRadioGroup : public TZekDxComponent {
public:
    TZekRadioGroup();

    int GetItemIndex() const { return ItemIndex; }
    /// -1 chooses none; what is no item is ignored.
    void SetItemIndex(int index);
    int GetItemCount() const { return CountOf(Items); }
    bool IsSlider = false; ///< whose knob can be dragged from item to item
    /// Nothing outside the group.
    TZekGraphicButton* GetButton(int index);
    void SetTitle(std::string_view text) { Title.SetCaption(text); }
    /// One picture for all items, or one for each, separated by "|".
    void SetItemImages(std::string_view names) { DefaultImages = names; }
    void SetItemDownImages(std::string_view names) { CheckedImages = names; }

    void ReadKey(std::string_view key, std::string_view value) override;
    /// Throws without columns or items.
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    struct TItem {
        TZekGraphicButton Button;
        TZekLabel Label;
    };
    void ReadItems(std::string_view texts);
    void PlaceItem(int index);
    void Choose(int index);
    void FollowMouse();

    std::vector<std::unique_ptr<TItem>> Items;
    TZekLabel Title;
    int ItemIndex = -1, Columns = 0;
    std::string Background = std::string(NoPicture), DefaultImages, CheckedImages, DisabledImages;
    TCoo TitleOffset, TitleSize;
    bool DisplayBox = false;
};
