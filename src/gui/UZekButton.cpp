// Buttons and pictures: how they look, and what a click on them does.
#include "gui/UZekButton.h"

#include "foundation/UGuard.h"
#include "foundation/display/UColors.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileParser.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"

#include <algorithm>

namespace {

constexpr int CloseWindow = 2; ///< a modal result
/// A caption is drawn that far above the place of its label.
constexpr int CaptionLift = 1, CaptionShift = 1;
constexpr int BesideTick = 25;    ///< where a caption begins that stands beside a tick box
constexpr int FadedCaption = 120; ///< the opacity of that of a disabled button

constexpr bool IsPicture(std::string_view name) {
    return !name.empty() && name != NoPicture;
}

} // namespace

TZekGraphicButton::TZekGraphicButton() : ButtonUID(MakeSystemUID()), OwnUID(ButtonUID) {
    Images.fill(std::string(NoPicture));
    Caption.Alignment = TAlignment::Center;
    Caption.Layout = TLayout::Center;
    Caption.Wrapping = false;
    Caption.FontColor = colBlack;
}

// --- Looks

void TZekGraphicButton::SetImage(Looks look, std::string_view name) {
    if (!IsPicture(name)) return;
    Images[look] = name;
    if (!IsValid()) return;
    Width = PictureWidth(Images[Normal]);
    Height = PictureHeight(Images[Normal]);
}

void TZekGraphicButton::SetDefaultImage(std::string_view name) {
    if (!IsPicture(name)) return;
    for (const Looks look : {Over, Down})
        if (!IsPicture(Images[look])) Images[look] = name;
    SetImage(Normal, name);
}

void TZekGraphicButton::SetAllImages(std::string_view name) {
    for (const Looks look : {Over, Down, Disabled, Normal}) SetImage(look, name);
}

void TZekGraphicButton::ClearImages() {
    Images.fill(std::string(NoPicture));
    Tint = colWhite;
}

bool TZekGraphicButton::IsValid() const {
    return IsPicture(Images[Normal]) && IsPicture(Images[Over]) && IsPicture(Images[Down]);
}

void TZekGraphicButton::TakeDatasetImages() {
    const std::string* slot = GetDatasetText();
    if (!slot || slot->empty() || DatasetImages == *slot) return;
    DatasetImages = *slot;
    ClearImages();
    Fields fields(*slot, ';', Collapse::No);
    SetDefaultImage(fields.Next());
    SetDownImage(fields.Next());
    SetOverImage(fields.Next());
    SetDisabledImage(fields.Next());
    if (!fields.AtEnd()) Tint = StrToRGBA(fields.Next());
}

void TZekGraphicButton::Reset() {
    ClearImages();
    OnClick = OnRightClick = OnEnter = OnLeave = nullptr;
    LateHint = nullptr;
    Tag = -1;
    SetHint("");
    BindGameObject(OwnUID, ::EltType::None, NoUID, NoUID);
}

void TZekGraphicButton::BindGameObject(int uid, std::string_view eltType, int parent, int supar) {
    ButtonUID = uid;
    EltType = eltType;
    Parent = parent;
    Supar = supar;
}

// --- Reading

void TZekGraphicButton::ReadKey(std::string_view key, std::string_view value) {
    if (key == "defaultimage")
        SetDefaultImage(GetLocalString(value));
    else if (key == "overimage")
        SetOverImage(GetLocalString(value));
    else if (key == "downimage")
        SetDownImage(GetLocalString(value));
    else if (key == "disaimage")
        SetDisabledImage(GetLocalString(value));
    else if (key == "caption")
        SetCaption(GetLocalString(value));
    else if (key == "fontid")
        SetCaptionFont(value);
    else if (key == "fontcolor")
        SetCaptionColor(StrToRGBA(value));
    else if (key == "captionalign")
        Caption.Alignment = StrToAlignment(value);
    else if (key == "modalresult")
        ModalResult = SafeStrToInt(value);
    else if (key == "twostates")
        TwoStates = value == "True";
    else if (key == "checked")
        Checked = value == "True";
    else
        TZekDxComponent::ReadKey(key, value);
}

// --- The mouse. The state changes before an event is raised: its handler may draw frames itself.

void TZekGraphicButton::CheckButtonStatus() {
    // The object that it stands for may also lie on the map.
    const bool isHere = ButtonUID == OwnUID || IsMouseInside();
    const bool over = isHere && RenderInfos.HoveredUID == ButtonUID;
    if (over) Form->HoverTag = Tag;
    if (TwoStates)
        CheckTwoStates(over);
    else
        CheckPush(over);
}

void TZekGraphicButton::CheckTwoStates(bool over) {
    SetMouseOver(over);
    const bool pressed = over && RenderInfos.IsPressed(ButtonUID);
    if (!pressed) {
        Latched = Latched && RenderInfos.LeftDown;
    } else if (!Latched && !Locked) {
        Latched = true;
        Checked = !Checked;
        Raise(OnClick, *this);
    }
    State = Checked ? Down : Normal;
}

void TZekGraphicButton::CheckPush(bool over) {
    // A press is forgotten when the window closes under it.
    const bool wasDown = State == Down && Forced == NotForced && PressFrame + 1 >= RenderInfos.FrameCounter;
    const TPoint mouse = GetMouse();
    if (over && RenderInfos.IsPressed(ButtonUID)) {
        State = Down;
        PressFrame = RenderInfos.FrameCounter;
        SetMouseOver(true);
        if (!std::exchange(Dragging, true)) DragStart = mouse;
        if (const TDragEvent handler = OnDrag) handler(*this, DragStart, mouse);
        return;
    }
    const bool wasDragging = std::exchange(Dragging, false);
    State = over ? Over : Normal;
    SetMouseOver(over);
    if (over && wasDown && !RenderInfos.LeftDown) Click();
    if (wasDragging) Raise(over ? OnDragEnd : OnDragOut, *this);
}

void TZekGraphicButton::Click() {
    Raise(OnClick, *this);
    if (FocusTarget) FocusTarget->Focused = true;
    if (ModalResult == CloseWindow && WidgetHooks.CloseState) WidgetHooks.CloseState(Form->GameState);
}

// --- Drawing

void TZekGraphicButton::Export(TListThings& list) {
    TakeDatasetImages();
    if (!IsValid()) return;
    CheckButtonStatus();
    if (Mirror) Mirror->Forced = GetLook();
    if (MouseOver && (GetLook() != Disabled || HintWhenDisabled)) {
        if (LateHint) SetHint(std::exchange(LateHint, nullptr)());
        ShowHint(list, Hint);
    }
    CalcAbsolutePos();
    DrawPicture(list);
    if (TThing* thing = Word && Word->Visible && !Word->GetCaption().empty() ? GetThing() : nullptr) {
        constexpr int lineHeight = 20, margin = 8; // of what the mouse hits there
        const int lines = std::max(1, Round(double(Word->Height) / lineHeight));
        const int top = Word->AbsoluteY - thing->Y + (Word->Height - lines * lineHeight) / 2;
        for (int line = 0; line < lines; ++line)
            thing->AddSupport(ButtonUID, Word->AbsoluteX - thing->X - margin, top + line * lineHeight,
                              Word->Width + 2 * margin);
    }
    DrawCaption(list);
}

void TZekGraphicButton::DrawPicture(TListThings& list) {
    const std::string& picture = Images[GetLook()];
    // What stands for an object of the game needs a thing of its own, or it could not be dragged.
    TThing* window = EltType == ::EltType::None ? GetOwnersThing() : nullptr;
    if (window) {
        SetThing(*window);
        TSlaveThing& shown = window->AddImage(picture, AbsoluteX - window->X, AbsoluteY - window->Y,
                                              {.HasEvent = ButtonUID != NoUID, .UID = ButtonUID, .Color = Tint});
        shown.Fold = Fold;
        return;
    }
    TGameElt& shown = AddOwnThing(list, {.UID = ButtonUID,
                                         .Picture = picture,
                                         .EltType = EltType,
                                         .Parent = Parent,
                                         .Supar = Supar,
                                         .Pickable = ButtonUID != NoUID,
                                         .Color = Tint});
    shown.Fold = Fold;
    SetThing(shown);
}

void TZekGraphicButton::DrawCaption(TListThings& list) {
    const int indent = Caption.Alignment == TAlignment::Left ? BesideTick : 0;
    Caption.Left = indent - CaptionShift;
    Caption.Top = -CaptionLift;
    Caption.Width = Caption.DesignWidth = Width - indent;
    Caption.Height = Height;
    // Over the labels of the window, and always over the button.
    Caption.LevelOffset = std::max(2 - LevelOffset, 0);
    const int alpha = GetLook() == Disabled ? FadedCaption : 255;
    const ScopedValue ink(Caption.FontColor, LimitAlpha(Caption.FontColor, alpha));
    DrawPart(Caption, list);
}

// --- Pictures

TZekImage::TZekImage() : ImageUID(MakeSystemUID()) {}

void TZekImage::SetImage(std::string_view name) {
    Image = name.starts_with('$') ? GetLocalString(name) : std::string(name);
    if (!HasImage()) return;
    Width = PictureWidth(Image);
    Height = PictureHeight(Image);
}

void TZekImage::Clear() {
    Image = NoPicture;
    Marks.clear();
    Tag = -1;
    OnClick = nullptr;
}

void TZekImage::ReadKey(std::string_view key, std::string_view value) {
    if (key == "image")
        SetImage(value);
    else if (key == "color")
        Color = StrToRGBA(value);
    else if (key == "cannotmove")
        CannotMove = value == "1";
    else if (key == "mirror")
        Mirror = value == "1";
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekImage::FinishReading() {
    AnimTick = 0;
}

void TZekImage::TakeDatasetImage() {
    const std::string* slot = GetDatasetText();
    if (!slot || DatasetText == *slot) return;
    DatasetText = *slot;
    Fields fields(*slot, ';', Collapse::No);
    const std::string_view name = fields.Next();
    if (!fields.AtEnd()) {
        Color = StrToRGBA(fields.Next());
        AnimTick = fields.NextInt();
    }
    if (name != Image) SetImage(name);
}

void TZekImage::CheckMouse() {
    const bool over = RenderInfos.HoveredUID == ImageUID && ImageUID != NoUID;
    const bool held = RenderInfos.LeftDown || RenderInfos.RightDown;
    SetMouseOver(over);
    if (over && held && RenderInfos.PressedUID == ImageUID) {
        if (!std::exchange(Latched, true)) Raise(OnClick, *this);
        return;
    }
    Latched = Latched && held;
    // Windows take this as "not pressed", so it comes in every frame.
    Raise(OnLeave, *this);
}

void TZekImage::Export(TListThings& list) {
    TakeDatasetImage();
    if (!HasImage()) return;
    if (!PlainHint && Contains(Hint, '$')) Hint = TFileParser::GetAlias(Hint, EmptyWhenAbsent::Yes);
    CalcAbsolutePos();
    if (CannotMove) {
        AbsoluteX -= Form->OffsetX;
        AbsoluteY -= Form->OffsetY;
    }

    const bool isSeen = ImageUID != NoUID;
    const TThing::Image look{.HasEvent = isSeen,
                             .UID = ImageUID,
                             .Scale = ScalePercent == 0 ? NaturalSize : ScalePercent,
                             .Mirror = Mirror,
                             .AnimTick = AnimTick,
                             .Color = Color == 0 ? colWhite : Color};
    const auto draw = [&](TThing& thing, int x, int y) {
        thing.AddImage(Image, x, y, look).Fold = Fold;
        for (const TPaintedBox& mark : Marks)
            thing.AddRectangle(x + mark.X, y + mark.Y, mark.Width, mark.Height, mark.Color, mark.Color);
    };
    if (TThing* window = GetOwnersThing()) {
        SetThing(*window);
        draw(*window, AbsoluteX - window->X, AbsoluteY - window->Y);
    } else {
        // The picture of a thing itself can't be scaled here.
        TGameElt& elt = AddOwnThing(list, {.UID = ImageUID, .Pickable = isSeen});
        draw(elt, 0, 0);
        SetThing(elt);
    }

    CheckMouse();
    if (MouseOver) ShowHint(list, Hint);
}
