// Typing into an edit box, and the choices of check boxes and radio groups.
#include "gui/UZekInputs.h"

#include "drawing/UPalette.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "gui/UZekMainForm.h"

#include <algorithm>

namespace {

constexpr char Backspace = 8, CtrlV = 22;
constexpr int CaretPeriod = 10; ///< frames for which the caret shows, and for which it does not
/// Between the sides of an edit box and its text, and between a box or ring and its label.
constexpr int Gap = 6;
constexpr int EditBorder = 2; ///< above and below

constexpr bool IsBetween(char c, char first, char last) {
    return c >= first && c <= last;
}

} // namespace

TEditType StrToEditType(std::string_view name) {
    if (name == "edtPassword") return TEditType::Password;
    return name == "edtEmail" ? TEditType::Email : TEditType::Text;
}

// --- Edit box

TZekEditBox::TZekEditBox() {
    Background.FocusTarget = this;
    Label.Layout = TLayout::Center;
    Label.NoHighlight = true;
    Label.Wrapping = false;
}

void TZekEditBox::ReadKey(std::string_view key, std::string_view value) {
    if (key == "image")
        Background.SetDefaultImage(value);
    else if (key == "text")
        Text = Localised(value);
    else if (key == "fontid")
        Label.FontID = value;
    else if (key == "fontcolor")
        Label.FontColor = StrToRGBA(value);
    else if (key == "editboxtype")
        EditType = StrToEditType(value);
    else if (key == "maxlength")
        MaxLength = SafeStrToInt(value);
    else if (key == "passwordchar" && !value.empty())
        PasswordChar = value.front();
    else
        TZekDxComponent::ReadKey(key, value);
}

bool TZekEditBox::Accepts(char character) const {
    // The code page has letters above the characters of ASCII, which are negative here.
    if (EditType != TEditType::Email) return character >= '0' || character < 0;
    return IsBetween(character, '@', 'Z') || IsBetween(character, 'a', 'z') || IsBetween(character, '0', '9') ||
           Contains(std::string_view("-._"), character);
}

bool TZekEditBox::Paste() {
    bool changed = false;
    if (WidgetHooks.ClipboardText)
        for (const char character : WidgetHooks.ClipboardText()) changed |= KeyPress(character, true);
    return changed;
}

bool TZekEditBox::KeyPress(char character, bool pasting) {
    if (!pasting && character == CtrlV && RenderInfos.Ctrl) return Paste();

    if (Accepts(character)) {
        if (CountOf(Text) >= MaxLength) return false;
        Text += character;
        if (EditType == TEditType::Email) Text = LowerCase(Text);
    } else {
        if (character != Backspace || Text.empty()) return false;
        Text.pop_back();
    }
    if (std::string* slot = GetDatasetText()) *slot = Text;
    if (const auto handler = OnChar) handler(*this, character);
    Raise(OnChange, *this);
    return true;
}

std::string TZekEditBox::GetShownText() const {
    std::string shown = EditType == TEditType::Password ? std::string(Text.size(), PasswordChar) : Text;
    if (Focused && RenderInfos.FrameCounter / CaretPeriod % 2 == 0) shown += '|';
    return shown;
}

void TZekEditBox::Export(TListThings& list) {
    CalcAbsolutePos();
    TakeThing(list);
    Background.Hint = Hint;
    DrawPart(Background, list);

    Label.Left = Gap;
    Label.Top = EditBorder;
    Label.Width = Label.DesignWidth = Background.Width - 2 * Gap;
    Label.Height = Background.Height - 2 * EditBorder;
    Label.SetCaption(GetShownText());
    DrawPart(Label, list);
}

// --- Check box

TZekCheckBox::TZekCheckBox() {
    Button.TwoStates = true;
    Button.OnClick = [this](TZekDxComponent&) { Raise(OnClick, *this); };
    Button.OnEnter = [this](TZekDxComponent&) { Raise(OnEnter, *this); };
    Button.OnLeave = [this](TZekDxComponent&) { Raise(OnLeave, *this); };
    Label.Layout = TLayout::Center;
}

void TZekCheckBox::ReadKey(std::string_view key, std::string_view value) {
    if (key == "cbdefaultimg")
        Button.SetDefaultImage(value);
    else if (key == "cbcheckedimg")
        Button.SetDownImage(value);
    else if (key == "cbdisableimg")
        Button.SetDisabledImage(value);
    else if (key == "caption")
        SetCaption(Localised(value));
    else if (key == "fontid")
        Label.FontID = value;
    else if (key == "fontcolor")
        Label.FontColor = StrToRGBA(value);
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekCheckBox::Export(TListThings& list) {
    CalcAbsolutePos();
    TakeThing(list);
    Button.Hint = Hint;
    DrawPart(Button, list);

    Label.Left = Button.Width + Gap;
    Label.Width = Label.DesignWidth = Width - Label.Left;
    Label.Height = Button.Height;
    DrawPart(Label, list);
}

// --- Radio group

TZekRadioGroup::TZekRadioGroup() {
    Title.Alignment = TAlignment::Center;
    Title.Layout = TLayout::Center;
}

void TZekRadioGroup::ReadKey(std::string_view key, std::string_view value) {
    if (key == "background")
        Background = value;
    else if (key == "rbdefaultimg")
        DefaultImages = value;
    else if (key == "rbcheckedimg")
        CheckedImages = value;
    else if (key == "rbdisableimg")
        DisabledImages = value;
    else if (key == "caption")
        SetTitle(Localised(value));
    else if (key == "fontid")
        Title.FontID = value;
    else if (key == "fontcolor")
        Title.FontColor = StrToRGBA(value);
    else if (key == "columns")
        Columns = ReadMeasure(value);
    else if (key == "titleoffset")
        TitleOffset = TCoo::CreateFromStr(value);
    else if (key == "titlesize")
        TitleSize = TCoo::CreateFromStr(value);
    else if (key == "displaybox")
        DisplayBox = value == "True";
    else if (key == "itemindex")
        ItemIndex = SafeStrToInt(value);
    else if (key == "items.strings")
        ReadItems(value);
    else if (key == "hint")
        // Fields are the hints of the items.
        Hint = Localised(value);
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekRadioGroup::ReadItems(std::string_view texts) {
    Items.clear();
    for (const std::string_view text : SplitLines(texts)) {
        auto& item = Items.emplace_back(std::make_unique<TItem>());
        item->Label.SetCaption(Localised(text));
        item->Label.Layout = TLayout::Center;
        item->Button.TwoStates = true;
        item->Button.OnClick = [this, index = CountOf(Items) - 1](TZekDxComponent&) { Choose(index); };
    }
}

void TZekRadioGroup::FinishReading() {
    if (Columns < 1) throw TFault("No columns");
    if (Items.empty()) throw TFault("No items");
    if (ItemIndex >= GetItemCount()) ItemIndex = -1;
}

void TZekRadioGroup::SetItemIndex(int index) {
    if (index >= -1 && index < GetItemCount()) ItemIndex = index;
}

void TZekRadioGroup::Choose(int index) {
    ItemIndex = index;
    Raise(OnClick, *this);
}

/// As long as the button is held that went down on one of the items, wherever the mouse goes.
void TZekRadioGroup::FollowMouse() {
    const auto isHeld = [](const auto& item) { return item->Button.ButtonUID == RenderInfos.PressedUID; };
    if (!RenderInfos.LeftDown || std::ranges::none_of(Items, isHeld)) return;
    int nearest = 0;
    for (int index = 1; index < GetItemCount(); ++index)
        if (Items[index]->Button.Visible && Items[index]->Button.Left <= GetMouse().X - AbsoluteX) nearest = index;
    if (nearest != ItemIndex) Choose(nearest);
}

TZekGraphicButton* TZekRadioGroup::GetButton(int index) {
    return IsIndexOf(index, Items) ? &Items[index]->Button : nullptr;
}

void TZekRadioGroup::PlaceItem(int index) {
    const int rows = (GetItemCount() + Columns - 1) / Columns;
    const int rowHeight = Height / rows, columnWidth = Width / Columns;
    const int top = index / Columns * rowHeight, left = index % Columns * columnWidth;
    const auto pictureOf = [index](const std::string& names) {
        return Contains(names, '|') ? GetField(names, index + 1, '|', Collapse::No) : std::string_view(names);
    };

    auto& [button, label] = *Items[index];
    button.SetDefaultImage(pictureOf(DefaultImages));
    button.SetDownImage(pictureOf(CheckedImages));
    button.SetDisabledImage(pictureOf(DisabledImages));
    button.Hint = CountFields(Hint) == GetItemCount() ? GetField(Hint, index + 1) : Hint;
    button.Checked = index == ItemIndex;
    button.Top = top + (rowHeight - button.Height) / 2;
    button.Left = left;

    // A tab fills its column and has the text on it.
    const bool isTab = button.Width + Gap >= columnWidth;
    label.Visible = !isTab;
    if (isTab) {
        button.SetCaption(label.GetCaption());
        button.SetCaptionFont(Title.FontID);
        button.SetCaptionColor(button.Checked ? InkColor : Title.FontColor);
    }
    label.FontID = Title.FontID;
    label.FontColor = Title.FontColor;
    label.Top = top;
    label.Left = left + button.Width + Gap;
    label.Width = label.DesignWidth = columnWidth - button.Width - Gap;
    label.Height = rowHeight;
}

void TZekRadioGroup::Export(TListThings& list) {
    CalcAbsolutePos();
    TThing& thing = TakeThing(list);
    const int x = AbsoluteX - thing.X, y = AbsoluteY - thing.Y;
    if (Background != NoPicture) thing.AddImage(Background, x, y, {.HasEvent = true, .UID = GetFormUID()});
    if (DisplayBox) {
        const int right = x + Width, bottom = y + Height;
        for (const int column : {x, right}) thing.AddLine(column, y, column, bottom, Title.FontColor);
        for (const int row : {y, bottom}) thing.AddLine(x, row, right, row, Title.FontColor);
    }

    Title.Left = TitleOffset.X;
    Title.Top = TitleOffset.Y;
    Title.Width = Title.DesignWidth = TitleSize.X;
    Title.Height = TitleSize.Y;
    DrawPart(Title, list);
    for (int i = 0; i < GetItemCount(); ++i) {
        PlaceItem(i);
        if (Items[i]->Button.Visible) DrawPart(Items[i]->Label, list); // a hidden item has no text either
        DrawPart(Items[i]->Button, list);
    }
    if (IsSlider) FollowMouse();
}
