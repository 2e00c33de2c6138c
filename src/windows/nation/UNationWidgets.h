// What the windows of the nation share.
#pragma once

#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"

/// One of several tabs of which one is shown; that one is of paper, and has dark letters.
inline void ShowTab(TZekGraphicButton& tab, bool isShown) {
    tab.Checked = isShown;
    tab.SetCaptionColor(isShown ? InkColor : PanelTextColor);
}

/// Where a place of the map lies on a small picture of it, which may be of another shape, and the other way round.
inline TPoint MapToPicture(TPoint onMap, const TZekImage& picture) {
    return {Round(double(onMap.X) * picture.Width / std::max(sysGameSimWidth, 1)),
            Round(double(onMap.Y) * picture.Height / std::max(sysGameSimHeight, 1))};
}
inline TPoint PictureToMap(TPoint onPicture, const TZekImage& picture) {
    return {Round(double(onPicture.X) * sysGameSimWidth / std::max(picture.Width, 1)),
            Round(double(onPicture.Y) * sysGameSimHeight / std::max(picture.Height, 1))};
}

/// Pictures that lie on a row which is a button itself: that one takes the mouse.
inline void LetMouseThrough(const TZekMainForm& form, std::initializer_list<std::string_view> families) {
    for (TZekDxComponent* widget : form.GetWidgets())
        if (auto* image = dynamic_cast<TZekImage*>(widget))
            for (const std::string_view family : families)
                if (image->Name.find(family) != std::string::npos) image->ImageUID = NoUID;
}

/// Without them the host sells and buys nothing.
inline bool HasMarkets() {
    return rulEconomyMode >= RuleMode::Advanced && rulCommerceMode >= RuleMode::Advanced;
}
