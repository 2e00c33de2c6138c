// The form of a window: reading it, choosing its picture and drawing it.
#include "gui/UZekMainForm.h"

#include "drawing/UHintCard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "gui/UScreenVariants.h"

#include <algorithm>

namespace {

/// The widths from which on a window shows the picture of that key.
constexpr int PictureWidths[] = {1024, 1280, 1366, 1440, 1600, 1920};

/// The letters before the names of the storage values, which sort them in a form designer.
constexpr std::string_view StorageLetters = "abcdefghijklmnop";

int StorageIndexOf(std::string_view key) {
    for (int i = 0; i < CountOf(StorageLetters); ++i)
        if (key == Concat('z', StorageLetters[i], "_storageval", i + 1)) return i;
    return -1;
}

} // namespace

void TZekMainForm::ReadKey(std::string_view key, std::string_view value) {
    if (key == "clientwidth")
        Width = ReadMeasure(value);
    else if (key == "clientheight")
        Height = ReadMeasure(value);
    else if (key == "caption")
        Name = value;
    else if (key == "top" || key == "left")
        TZekDxComponent::ReadKey(key, value);
}

void TZekMainForm::ReadDataKey(std::string_view key, std::string_view value) {
    if (key == "gamestate")
        GameState = TOpenStates::StrStateToGameState(value);
    else if (key == "layer")
        SetLayer(ReadMeasure(value));
    else if (key == "uid")
        UID = SafeStrToInt(value);
    else if (key == "offsetx")
        OffsetX = ReadMeasure(value);
    else if (key == "offsety")
        OffsetY = ReadMeasure(value);
    else if (key == "backimage")
        BackImage = value.empty() ? NoPicture : value;
    else if (key == "grows")
        GrowsWithScreen = value == "True";
    else if (key == "linkedforms")
        LinkedForms.FromStr(value);
    else if (key == "datasetidx" || key == "zekanchors") {
        TZekDxComponent::ReadKey(key, value);
        GrowsWithScreen = Anchor == TAnchor::CenterCenter || Anchor == TAnchor::CenterLeft;
    } else if (const int index = StorageIndexOf(key); index >= 0)
        StorageValues[index] = value;
    else
        for (std::size_t i = 0; i < BackImages.size(); ++i)
            if (key == Concat("bg", PictureWidths[i])) BackImages[i] = value;
}

void TZekMainForm::AddWidget(TZekDxComponent& widget) {
    const auto comesBefore = [](const std::string& a, const std::string& b) { return CompareText(a, b) < 0; };
    Items.insert(std::ranges::upper_bound(Items, widget.Name, comesBefore, &TZekDxComponent::Name), &widget);
}

int TZekMainForm::GetWindowZoom() const {
    if (!GrowsWithScreen) return NaturalSize;
    const auto getRoom = [&]() -> TSize {
        constexpr int panels = 140; // at the foot of the screen
        const int height = Height + Fold.Height;
        if (PlainBox) return {}; // it is as large as its text, which is broken to fit
        if (Anchor == TAnchor::CenterCenter) return {Width + 2 * std::abs(Left), height};
        return {Width, Anchor == TAnchor::CenterLeft ? height : Top + height + panels};
    };
    return ::GetWindowZoom({RenderInfos.ScreenWidth, RenderInfos.ScreenHeight}, getRoom());
}

std::string_view TZekMainForm::ChoosePicture() const {
    std::string_view picture = BackImage;
    for (std::size_t i = 0; i < BackImages.size(); ++i)
        if (!BackImages[i].empty() && RenderInfos.ScreenWidth >= PictureWidths[i]) picture = BackImages[i];
    return picture;
}

void TZekMainForm::TakePicture(std::string_view picture) {
    CurrentPicture = picture;
    const int width = PictureWidth(picture);
    // Without its picture a window keeps its size, so that its widgets stay where they were.
    if (width == 0) return;
    Width = width;
    Height = PictureHeight(picture) - Fold.Height;
}

void TZekMainForm::FitPicture() {
    const std::string_view picture = PlainBox ? NoPicture : ChoosePicture();
    if (picture != CurrentPicture && picture != NoPicture) TakePicture(picture);
}

void TZekMainForm::SetFold(TFold fold) {
    Height += Fold.Height - fold.Height;
    Fold = fold;
}

void TZekMainForm::Export(TListThings& list) {
    HoverTag = -1;
    FitPicture();
    CalcAbsolutePos();
    AbsoluteX += OffsetX + DragShiftX;
    AbsoluteY += OffsetY + DragShiftY;
    if (Anchor == TAnchor::CenterCenter)
        AbsoluteY += ShiftOnScreen(Top, Height, RenderInfos.ScreenHeight, GetWindowZoom()) - Top;

    TGameElt& thing = AddGameElt(list, {.UID = UID,
                                        .FrontEndUID = UID,
                                        .Subspace = UID,
                                        .Level = Layer,
                                        .X = AbsoluteX,
                                        .Y = AbsoluteY,
                                        .Picture = PlainBox ? NoPicture : ChoosePicture(),
                                        .Pickable = true});
    thing.Fold = Fold;
    if (PlainBox) AddCard(thing, Width, Height, BoxRim, BoxFill);
    SetThing(thing);
}
