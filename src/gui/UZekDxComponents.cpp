// What all widgets share, and the list of them.
#include "drawing/UMediaLibrarian.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UZekBars.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "platform/media/Window.h"

#include <algorithm>
#include <typeinfo>
#include <unordered_set>

std::array<std::string, DatasetSlots> Dataset;
TZekDxComponentList Widgets;
TWidgetHooks WidgetHooks{.ClipboardText = platform::ClipboardText};

namespace {

/// A handler may draw frames while another frame is being made. Each has a number of its own, so that no widget draws
/// into a thing of another frame.
int CurrentFrame = 0, LastFrame = 0;

/// Each is told once: a window of somebody's own may lack a whole column, and works without it.
std::unordered_set<std::string, TextHash, TextEqual> ToldMissing;

constexpr std::pair<std::string_view, TAnchor> Anchors[] = {
    {"aaTopCenter", TAnchor::TopCenter},     {"aaTopRight", TAnchor::TopRight},
    {"aaCenterLeft", TAnchor::CenterLeft},   {"aaCenterCenter", TAnchor::CenterCenter},
    {"aaCenterRight", TAnchor::CenterRight}, {"aaDownLeft", TAnchor::DownLeft},
    {"aaDownCenter", TAnchor::DownCenter},   {"aaDownRight", TAnchor::DownRight},
};

/// In one direction: where a widget begins within its room.
struct TRoom {
    int Size;
    int DesignSize; ///< 0: unknown

    int Place(int side, int offset, int size) const {
        if (side == 0) return offset;
        if (side == 1) return Size / 2 - size / 2 + offset;
        return Size - size - (DesignSize == 0 ? offset : DesignSize - offset);
    }
};

/// The compiler's name of a class is its length and the name.
std::string_view ClassNameOf(const TZekDxComponent& widget) {
    const std::string_view name = typeid(widget).name();
    return name.substr(name.find_first_not_of("0123456789"));
}

} // namespace

TAnchor StrToAnchor(std::string_view name) {
    for (const auto& [known, anchor] : Anchors)
        if (name == known) return anchor;
    return TAnchor::TopLeft;
}

int ReadMeasure(std::string_view value) {
    constexpr int Most = 16384;
    return Clamp(SafeStrToInt(value), -Most, Most);
}

std::string Localised(std::string_view text) {
    if (!Contains(text, '$')) return std::string(text);
    Lines fields;
    for (std::string_view field : Fields(text, '|', Collapse::No))
        fields.push_back(field.starts_with('$') ? GetLocalString(field) : std::string(field));
    return Join(fields, "|");
}

int PictureWidth(std::string_view name) {
    return Media ? Media->GetImageWidth(name) : 0;
}

int PictureHeight(std::string_view name) {
    return Media ? Media->GetImageHeight(name) : 0;
}

// --- One widget

void TZekDxComponent::SetHint(std::string_view text) {
    if (PlainHint) {
        Hint = text;
        return;
    }
    const std::string shown = Localised(text);
    const bool isPair = CountFields(shown) >= 2;
    Hint = isPair ? GetField(shown, 1) : shown;
    SecondHint = isPair ? GetField(shown, 2) : "";
}

void TZekDxComponent::SetSecondHint(std::string_view text) {
    SecondHint = Localised(text);
}

void TZekDxComponent::SetOwner(TZekDxComponent& owner) {
    Owner = &owner;
    Form = owner.Form;
    Layer = owner.Layer;
    if (!ContainsStr(Name, owner.Name)) Name = Concat(owner.Name, '.', Name);
}

bool TZekDxComponent::IsInCurrentState() const {
    return Form && OpenStates.IsInState(Form->GameState);
}

int TZekDxComponent::GetFormUID() const {
    return Form ? Form->UID : NoUID;
}

int TZekDxComponent::GetZoom() const {
    return Form ? Form->GetWindowZoom() : NaturalSize;
}

TPoint TZekDxComponent::GetMouse() const {
    const int zoom = GetZoom();
    return {MulDiv(RenderInfos.MouseX, NaturalSize, zoom), MulDiv(RenderInfos.MouseY, NaturalSize, zoom)};
}

TRect TZekDxComponent::GetPlaceOnScreen() const {
    const auto onScreen = [zoom = GetZoom()](int length) { return MulDiv(length, zoom, NaturalSize); };
    return {onScreen(AbsoluteX), onScreen(AbsoluteY), onScreen(AbsoluteX + Width), onScreen(AbsoluteY + Height)};
}

void TZekDxComponent::Draw(TListThings& list) {
    if (!Visible) return;
    try {
        Export(list);
    } catch (const std::exception& failure) {
        LogMsg({"TZekDxComponent.Draw", "Exception caught:", failure.what(), "Class:", ClassNameOf(*this),
                "Component:", Name},
               Error);
    }
}

void TZekDxComponent::ReadKey(std::string_view key, std::string_view value) {
    if (key == "top")
        Top = ReadMeasure(value);
    else if (key == "left")
        Left = ReadMeasure(value);
    else if (key == "width")
        Width = ReadMeasure(value);
    else if (key == "height")
        Height = ReadMeasure(value);
    else if (key == "datasetidx")
        DatasetIdx = SafeStrToInt(value);
    else if (key == "leveloffset")
        LevelOffset = ReadMeasure(value);
    else if (key == "hint")
        SetHint(value);
    else if (key == "zekanchors")
        Anchor = StrToAnchor(value);
}

// --- Where and into what it draws

void TZekDxComponent::CalcAbsolutePos() {
    TRoom across{MulDiv(RenderInfos.ScreenWidth, NaturalSize, GetZoom()), 0},
        down{MulDiv(RenderInfos.ScreenHeight, NaturalSize, GetZoom()), 0};
    if (Owner) {
        across.Size = std::min(across.Size, Owner->Width);
        down.Size = std::min(down.Size, Owner->Height);
    }
    if (Owner && Owner == Form) {
        across.DesignSize = Form->DesignWidth;
        down.DesignSize = Form->DesignHeight;
    }
    AbsoluteX = across.Place(static_cast<int>(Anchor) % 3, Left, Width);
    const int top = Owner && Owner == Form ? Form->GetFold().Fold(Top) : Top;
    AbsoluteY = down.Place(static_cast<int>(Anchor) / 3, top, Height);
    if (!Owner) return;

    AbsoluteX += KeepOnScreen ? std::max(Owner->AbsoluteX, 0) : Owner->AbsoluteX;
    AbsoluteY += KeepOnScreen ? std::max(Owner->AbsoluteY, 0) : Owner->AbsoluteY;
}

TThing* TZekDxComponent::GetThing() const {
    return ThingFrame == CurrentFrame ? Thing : nullptr;
}

void TZekDxComponent::SetThing(TThing& thing) {
    Thing = &thing;
    thing.Zoom = GetZoom();
    ThingFrame = CurrentFrame;
}

TThing* TZekDxComponent::GetOwnersThing() const {
    return Owner && LevelOffset == 0 ? Owner->GetThing() : nullptr;
}

TThing& TZekDxComponent::TakeThing(TListThings& list) {
    TThing* thing = GetOwnersThing();
    if (!thing) thing = &AddOwnThing(list, {.UID = GetFormUID(), .Pickable = true});
    SetThing(*thing);
    return *thing;
}

TGameElt& TZekDxComponent::AddOwnThing(TListThings& list, TGameEltStruc look) const {
    look.FrontEndUID = look.Subspace = GetFormUID();
    look.Level = Layer + LevelOffset;
    look.X = AbsoluteX;
    look.Y = AbsoluteY;
    return AddGameElt(list, look);
}

void TZekDxComponent::DrawPart(TZekDxComponent& part, TListThings& list) {
    part.Owner = this;
    part.Form = Form;
    part.Layer = Layer + LevelOffset;
    part.PlainHint = PlainHint;
    part.Draw(list);
}

// --- The mouse and the keys

bool TZekDxComponent::IsMouseInside() const {
    const TPoint mouse = GetMouse();
    const int x = mouse.X - AbsoluteX, y = mouse.Y - AbsoluteY;
    return x > 0 && x < Width && y > 0 && y < Height;
}

void TZekDxComponent::SetMouseOver(bool over) {
    if (MouseOver == over) return;
    MouseOver = over;
    Raise(over ? OnEnter : OnLeave, *this);
}

void TZekDxComponent::ShowHint(TListThings& list, std::string_view text) const {
    if (text.empty() || !WidgetHooks.ShowDelayedToolTip) return;
    const auto lines = SplitLines(text);
    WidgetHooks.ShowDelayedToolTip(list, Lines(lines.begin(), lines.end()), PlainHint);
}

std::string* TZekDxComponent::GetDatasetText() const {
    return DatasetIdx > 0 && DatasetIdx < DatasetSlots ? &Dataset[DatasetIdx] : nullptr;
}

// --- The list

void TZekDxComponentList::Clear() {
    Forms.clear();
    Newcomers.clear();
    ByName.clear();
    ToldMissing.clear();
    Items.clear();
}

TZekDxComponent* TZekDxComponentList::GetComponentByName(std::string_view name, Missing missing) const {
    if (const auto found = ByName.find(name); found != ByName.end()) return found->second;
    if (missing == Missing::Report && ToldMissing.emplace(name).second)
        LogMsg({"TZekDxComponentList.GetComponentByName", name, "is missing."}, Warning);
    return nullptr;
}

TZekMainForm* TZekDxComponentList::GetFormByUID(int uid) const {
    const auto found = std::ranges::find(Forms, uid, &TZekMainForm::UID);
    return found == Forms.end() ? nullptr : *found;
}

/// The first widget of that kind in the open windows for which the test holds.
template <class Widget, class Test>
static Widget* FindOpen(const std::vector<TZekMainForm*>& forms, Test&& test) {
    for (const TZekMainForm* form : forms) {
        if (!form->IsInCurrentState()) continue;
        for (TZekDxComponent* item : form->GetWidgets())
            if (auto* widget = dynamic_cast<Widget*>(item); widget && widget->Visible && test(*widget)) return widget;
    }
    return nullptr;
}

TZekTrackBar* TZekDxComponentList::GetTrackBarUnderMouse() const {
    return FindOpen<TZekTrackBar>(Forms, [](const TZekTrackBar& bar) { return bar.CheckOver(); });
}

TZekEditBox* TZekDxComponentList::GetFocusedEditBox() const {
    return FindOpen<TZekEditBox>(Forms, [](const TZekEditBox& box) { return box.Focused; });
}

int TZekDxComponentList::FindHeldBy(int uid) const {
    const auto* part = FindOpen<TZekDxComponent>(Forms, [uid](const TZekDxComponent& each) {
        if (each.GripOfUID == NoUID) return false;
        const auto* button = dynamic_cast<const TZekGraphicButton*>(&each);
        const auto* image = dynamic_cast<const TZekImage*>(&each);
        return (button && button->ButtonUID == uid) || (image && image->ImageUID == uid);
    });
    return part ? part->GripOfUID : uid;
}

bool TZekDxComponentList::RightClick(int uid) const {
    auto* button = FindOpen<TZekGraphicButton>(
        Forms, [&](const TZekGraphicButton& each) { return each.ButtonUID == uid && each.OnRightClick; });
    if (!button) return false;
    Raise(button->OnRightClick, *button);
    return true;
}

void TZekDxComponentList::ClearEditFocus() {
    if (TZekEditBox* box = GetFocusedEditBox()) box->Focused = false;
}

void TZekDxComponentList::Join(std::unique_ptr<TZekDxComponent> widget, TZekMainForm& form) {
    widget->SetOwner(form);
    ByName.emplace(widget->Name, widget.get());
    Newcomers.push_back(widget.get());
    Items.push_back(std::move(widget));
}

void TZekDxComponentList::TakeNewcomers() {
    for (TZekDxComponent* widget : std::exchange(Newcomers, {})) widget->Form->AddWidget(*widget);
}

void TZekDxComponentList::Export(TListThings& list) {
    TakeNewcomers();
    const int frame = ++LastFrame;
    const ScopedValue current(CurrentFrame, frame);
    for (TZekMainForm* form : Forms) {
        if (!form->IsInCurrentState()) continue;
        form->Draw(list);
        for (TZekDxComponent* widget : form->GetWidgets()) {
            widget->Draw(list);
            // A handler has drawn frames, so nobody will see this one; and the widgets may have changed.
            if (LastFrame != frame) return;
            if (!form->IsInCurrentState()) break;
        }
    }
}
