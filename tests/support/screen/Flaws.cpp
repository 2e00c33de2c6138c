// Looking for cut, overlapping and untranslated texts, and for buttons out of reach.
#include "support/screen/Flaws.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "foundation/UGuard.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"

namespace {

struct TPaintedText {
    std::string Text;
    TRect Box;
    int Order;
    int Ground = 0; ///< the order of the surface on which it begins
};
/// What is large enough to carry a text: a window, a panel, a button, a plate.
struct TSurface {
    TRect Box;
    int Order;
};

bool Holds(const TRect& box, TPoint point) {
    return point.X >= box.Left && point.X < box.Right && point.Y >= box.Top && point.Y < box.Bottom;
}

/// The frame as it is painted, without the map and what stands on it.
class TPainting {
public:
    explicit TPainting(const TListThings& things) {
        for (const auto& thing : things) {
            if (thing->Level < Level::FirstOnScreen) continue;
            Zoom = thing->Zoom;
            AddPicture(thing->Picture, {thing->X, thing->Y}, NaturalSize);
            for (const TSlaveThing& part : thing->Slaves) Add(part, {thing->X + part.X, thing->Y + part.Y});
        }
        for (TPaintedText& text : Texts) text.Ground = FindGround(text).Order;
    }

    Lines Judge() const {
        Lines flaws;
        for (std::size_t index = 0; index < Texts.size(); ++index) {
            const TPaintedText& text = Texts[index];
            if (IsCovered(text)) continue;
            if (IsKey(text.Text)) flaws.push_back(Concat("a bare key: ", text.Text));
            if (StandsOut(text)) flaws.push_back(Concat("does not fit: ", text.Text));
            for (std::size_t other = index + 1; other < Texts.size(); ++other)
                if (RunsInto(text, Texts[other]) && !IsCovered(Texts[other]))
                    flaws.push_back(Concat("\"", text.Text, "\" runs into \"", Texts[other].Text, "\""));
        }
        return flaws;
    }

private:
    TRect OnScreen(TPoint place, int width, int height) const {
        const auto scaled = [this](int length) { return length * Zoom / NaturalSize; };
        return {scaled(place.X), scaled(place.Y), scaled(place.X + width), scaled(place.Y + height)};
    }

    void AddSurface(int x, int y, int width, int height) {
        constexpr int leastWidth = 70, leastHeight = 22;
        ++Order;
        if (width >= leastWidth && height >= leastHeight) Surfaces.push_back({OnScreen({x, y}, width, height), Order});
    }

    void Add(const TSlaveThing& part, TPoint place) {
        if (const auto* text = std::get_if<TDrawText>(&part.Drawing)) {
            if (Trim(text->Text).empty()) return;
            const ScopedValue zoom(TextZoom, Zoom);
            const int width = TextWidthByFont(Trim(text->Text), text->FontID), height = FontHeightById(text->FontID);
            Texts.push_back({text->Text, OnScreen(place, width, height), ++Order});
        } else if (const auto* box = std::get_if<TDrawRectangle>(&part.Drawing)) {
            AddSurface(place.X, place.Y, box->Width, box->Height);
        } else {
            AddPicture(part.Picture, place, part.Scale);
        }
    }

    /// A frame or an area for clicks carries nothing.
    void AddPicture(const std::string& picture, TPoint place, int scale) {
        constexpr int anyFacing = 225;
        if (picture == NoPicture || !Media) return;
        const int width = Media->GetImageWidth(picture), height = Media->GetImageHeight(picture);
        if (!Media->IsTransparentAt(picture, width / 2, height / 2, 0, anyFacing))
            AddSurface(place.X, place.Y, width * scale / NaturalSize, height * scale / NaturalSize);
    }

    static bool IsKey(const std::string& text) {
        constexpr char placeholder = '\xA4';
        const std::string_view key = "str";
        return text.find(placeholder) != text.npos || text.starts_with("$") ||
               (text.starts_with(key) && text.size() > key.size() && std::isupper(text[key.size()]));
    }

    bool IsCovered(const TPaintedText& text) const {
        const TPoint middle{(text.Box.Left + text.Box.Right) / 2, (text.Box.Top + text.Box.Bottom) / 2};
        return std::ranges::any_of(Surfaces, [&](const TSurface& surface) {
            return surface.Order > text.Order && Holds(surface.Box, middle);
        });
    }

    /// What its first letter stands on.
    TSurface FindGround(const TPaintedText& text) const {
        TSurface ground{{0, 0, RenderInfos.ScreenWidth, RenderInfos.ScreenHeight}, 0};
        for (const TSurface& surface : Surfaces)
            if (surface.Order < text.Order &&
                Holds(surface.Box, {text.Box.Left + 1, (text.Box.Top + text.Box.Bottom) / 2}))
                ground = surface;
        return ground;
    }

    /// Over the edge of its ground, or of the screen.
    bool StandsOut(const TPaintedText& text) const {
        constexpr int tolerance = 10;
        const int right = std::min(FindGround(text).Box.Right, RenderInfos.ScreenWidth);
        return text.Box.Left < 0 || text.Box.Right > right + tolerance;
    }

    /// "Royal Army" and " (6 units)" are one sentence in two fonts, as are "(" and "Mountains".
    static bool GoesOnWith(const TPaintedText& one, const TPaintedText& other) {
        const bool isFirst = one.Box.Left < other.Box.Left;
        const std::string &begun = isFirst ? one.Text : other.Text, &next = isFirst ? other.Text : one.Text;
        return begun.ends_with('(') || !std::isalnum(static_cast<unsigned char>(next.front()));
    }

    /// Or touches it. Copies of a text that lie beside it are its shadow.
    static bool RunsInto(const TPaintedText& one, const TPaintedText& other) {
        constexpr int down = 6, leastGap = 2, kerning = 3;
        const int across = GoesOnWith(one, other) ? kerning : -leastGap;
        const auto shared = [](int from, int to, int otherFrom, int otherTo) {
            return std::min(to, otherTo) - std::max(from, otherFrom);
        };
        return one.Text != other.Text && one.Ground == other.Ground &&
               shared(one.Box.Left, one.Box.Right, other.Box.Left, other.Box.Right) > across &&
               shared(one.Box.Top, one.Box.Bottom, other.Box.Top, other.Box.Bottom) > down;
    }

    std::vector<TPaintedText> Texts;
    std::vector<TSurface> Surfaces;
    int Order = 0, Zoom = NaturalSize; ///< of the thing that is looked at
};

bool IsShown(const TZekDxComponent& widget) {
    for (const TZekDxComponent* part = &widget; part; part = part->Owner)
        if (!part->Visible) return false;
    return true;
}

/// Only the first words of a text show that is too long for its line.
bool IsCut(TZekLabel& label) {
    const auto countLetters = [](std::string_view text) {
        return std::ranges::count_if(text, [](unsigned char c) { return std::isalnum(c); });
    };
    return !label.MultiLines && countLetters(label.GetShownLines().front()) < countLetters(label.GetCaption());
}

/// Its last lines stand on what is below it. Hints grow with their texts.
bool IsTooHigh(TZekLabel& label) {
    constexpr int tolerance = 4;
    if (!label.MultiLines || label.AdvText) return false;
    const ScopedValue zoom(TextZoom, label.GetZoom());
    const int steps = CountOf(label.GetShownLines()) - 1;
    return LetterHeightById(label.FontID) + steps * LineStepById(label.FontID) > label.Height + tolerance;
}

} // namespace

Lines FindFlaws(const Player& player, const std::string& window) {
    Lines flaws = TPainting(player.GetThings()).Judge();
    const auto* form = window.empty() ? nullptr : Widgets.Get<TZekMainForm>(window, Missing::Ignore);
    if (!form) return flaws;
    for (TZekDxComponent* widget : form->GetWidgets()) {
        if (auto* label = dynamic_cast<TZekLabel*>(widget); label && IsShown(*label)) {
            if (IsCut(*label)) flaws.push_back(Concat("cut: ", label->GetCaption()));
            if (IsTooHigh(*label)) flaws.push_back(Concat("has more lines than room: ", label->GetCaption()));
        }
        const auto* button = dynamic_cast<const TZekGraphicButton*>(widget);
        if (!button || !button->OnClick || button->IsShownDisabled() || !IsShown(*button)) continue;
        try {
            player.Find(button->Name);
        } catch (const std::exception& reason) {
            flaws.push_back(reason.what());
        }
    }
    return flaws;
}
