// Widgets that take a text or a choice.
#pragma once

#include "gui/UZekButton.h"

enum class TEditType { Text, Password, Email };
TEditType StrToEditType(std::string_view name);

class TZekEditBox : public TZekDxComponent {
public:
    TZekEditBox();

    bool Focused = false;
    TEditType EditType = TEditType::Text;
    int MaxLength = 0;
    char PasswordChar = '\x95';
    std::function<void(TZekEditBox&, char)> OnChar;
    TWidgetEvent OnChange;

    const std::string& GetText() const { return Text; }
    void SetText(std::string_view text);
    /// True when the text changed. Ctrl+V pastes.
    bool KeyPress(char character, bool pasting = false);

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    std::string Text;
    TZekLabel Label;
    TZekGraphicButton Background;
    bool Caret = false;
};

class TZekCheckBox : public TZekDxComponent {
public:
    TZekCheckBox();

    bool IsChecked() const { return Button.Checked; }
    void SetChecked(bool checked) { Button.Checked = checked; }
    void SetCaption(std::string_view text);
    TZekGraphicButton& GetButton() { return Button; }

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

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
    /// Ignored outside -1 .. the last item.
    void SetItemIndex(int index);
    int GetItemCount() const { return CountOf(Items); }
    void SetItems(Lines items);
    TZekGraphicButton* GetButton(int index);
    void SetTitle(std::string_view text);

    bool ReadKey(std::string_view key, std::string_view value) override;
    /// Throws without columns or items.
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    struct Item {
        TZekGraphicButton Button;
        TZekLabel Label;
    };
    void LayOut();

    std::vector<std::unique_ptr<Item>> Items;
    Lines ItemTexts;
    TZekLabel Title;
    int ItemIndex = -1, Columns = 0;
    std::string Background, DefaultImages, CheckedImages, DisabledImages, FontID;
    TColor FontColor = colBlack;
    TCoo TitleOffset, TitleSize;
    bool DisplayBox = false;
};
