// Placing the widgets of a window, and the slips that the game would pass over in silence.
#include "makegame/forms/Placement.h"

#include "makegame/GameFolder.h"
#include "makegame/forms/Layout.h"

#include <algorithm>

namespace makegame {

namespace {

// Levels above the window. A button draws its text on the third.
constexpr int LabelLevel = 2, HighestCaptionedLevel = 2, HighestLevel = 4;

[[noreturn]] void Fail(const TPlacedWidget& widget, const std::string& what) {
    throw TSlip(widget.Element->Place, widget.Element->Name + " " + what);
}

bool IsOfFamily(std::string_view name, std::string_view family) {
    return name.size() > family.size() && name.starts_with(family) &&
           std::all_of(name.begin() + family.size(), name.end(), [](char c) { return c >= '0' && c <= '9'; });
}

const TElement& SharedOwner(const TPlacedWidget& a, const TPlacedWidget& b) {
    const auto [end, unused] = std::ranges::mismatch(a.Owners, b.Owners);
    return **(end - 1);
}

/// Widgets of one level are drawn in the order of their names, and the first takes the click.
void ChooseLevel(TPlacedWidget& widget, int least) {
    const TElement& element = *widget.Element;
    if (widget.IsLabel()) {
        widget.LevelOffset = element.Number("level", least > LabelLevel ? least - 1 : 0);
        widget.DrawLevel = widget.LevelOffset == 0 ? LabelLevel : widget.LevelOffset + 1;
    } else {
        // The picture of a slider would otherwise be drawn in the corner of the window.
        widget.LevelOffset = element.Number("level", std::max(least, element.Kind == "track" ? 1 : 0));
        widget.DrawLevel = widget.LevelOffset;
    }
    if (widget.DrawLevel > HighestLevel) Fail(widget, "lies on too many others");
    if (element.Kind == "button" && element.Has("text") && widget.LevelOffset > HighestCaptionedLevel)
        Fail(widget, "would cover its own text; the level of a button with a text is at most 2");
}

} // namespace

TPlacement::TPlacement(TElement& window, TLooks& looks) : Window(window) {
    CollectWidgets(Window, {});
    LayOutForAllWidths(looks);
    CheckNames();
    for (std::size_t i = 0; i < Widgets.size(); ++i) CheckPlace(i);
}

void TPlacement::CollectWidgets(const TElement& element, std::vector<const TElement*> owners) {
    if (FindKind(element.Kind)->Use == TUse::PanelPart)
        throw TSlip(element.Place, "only a panel has a " + element.Kind);
    if (element.IsWidget()) Widgets.push_back({.Element = &element, .Owners = owners});
    owners.push_back(&element);
    for (const TElement& child : element.Children) CollectWidgets(child, owners);
}

void TPlacement::LayOutForAllWidths(TLooks& looks) {
    if (Window.Has("widths"))
        for (const std::string& width : Split(Window.Text("widths"), '|'))
            Widths.push_back(ToNumber(width, Window.Place));
    if (!Widths.empty() && Widths.size() != std::size(ScreenWidths))
        throw TSlip(Window.Place, "expected six widths, for screens of 1024, 1280, 1366, 1440, 1600 and 1920 pixels");
    if (Widths.empty()) Widths.push_back(0);
    for (const int width : Widths) {
        LayOut(Window, width);
        const int screen = width == 0 ? 0 : ScreenWidths[Backs.size()];
        const std::string suffix = screen == 0 ? "" : std::to_string(screen);
        Backs.push_back(looks.OrderBack(Window.Name + "_Back" + suffix + ".png", Window));
        for (TPlacedWidget& widget : Widgets) widget.Boxes.push_back(widget.Element->Box);
        if (screen != WidthWithoutClass) CountWhatFits();
    }
    for (TPlacedWidget& widget : Widgets) Follow(widget);
}

/// "store1=@btnUnit" stores how many of btnUnit0, btnUnit1 ... there is room for at each width.
void TPlacement::CountWhatFits() {
    for (int i = 1; i <= StorageValues; ++i) {
        const std::string family = Window.Text("store" + std::to_string(i));
        if (!family.starts_with('@')) continue;
        const auto fits = [&](const TPlacedWidget& widget) {
            const auto clip = std::ranges::find_if(widget.Owners, &TElement::IsClipped);
            return IsOfFamily(widget.Element->Name, family.substr(1)) &&
                   (clip == widget.Owners.end() || (*clip)->Box.Holds(widget.Element->Box));
        };
        std::string& counts = FitCounts[i];
        counts += (counts.empty() ? "" : "|") + std::to_string(std::ranges::count_if(Widgets, fits));
    }
}

/// A widget stays with the left or the right edge when the window is wider on wider screens.
void TPlacement::Follow(TPlacedWidget& widget) const {
    const std::vector<TRect>& boxes = widget.Boxes;
    widget.Box = boxes.back();
    for (const TRect& box : boxes) widget.Box.Width = std::min(widget.Box.Width, box.Width);
    const auto isSteady = [&](auto&& place) {
        for (std::size_t i = 0; i < boxes.size(); ++i)
            if (place(i) != place(0)) return false;
        return true;
    };
    if (isSteady([&](std::size_t i) { return boxes[i].X; })) return;
    widget.FromRight = isSteady([&](std::size_t i) { return Widths[i] - boxes[i].Right(); });
    if (!widget.FromRight) Fail(widget, "follows neither the left nor the right edge of the window");
    widget.Box.X = boxes.back().Right() - widget.Box.Width;
}

void TPlacement::CheckNames() const {
    TUniqueNames names("widget");
    for (const TPlacedWidget& widget : Widgets) {
        const TElement& element = *widget.Element;
        if (!IsName(element.Name))
            throw TSlip(element.Place, "a " + element.Kind + " needs a name of letters and digits");
        names.Add(element.Name, element.Place);
        // The game would take it for a full name, and leave it without its window.
        if (UpperCased(element.Name).find(UpperCased(Window.Name)) != std::string::npos)
            Fail(widget, "must not hold the name of its window");
    }
}

void TPlacement::CheckPlace(std::size_t index) {
    TPlacedWidget& widget = Widgets[index];
    if (widget.Box.Width < 1 || widget.Box.Height < 1) Fail(widget, "needs a width and a height");
    if (!Window.Box.Holds(widget.Box)) Fail(widget, "is outside its window");
    int highest = -1;
    for (std::size_t i = 0; i < index; ++i) {
        const TPlacedWidget& below = Widgets[i];
        if (!below.Box.Overlaps(widget.Box) || below.Element->Kind == "grip" || widget.Element->Kind == "grip")
            continue;
        if (SharedOwner(below, widget).Kind != "over")
            Fail(widget, "lies on " + below.Element->Name + "; put both into \"over\" if that is meant");
        highest = std::max(highest, below.DrawLevel);
    }
    ChooseLevel(widget, highest + 1);
}

} // namespace makegame
