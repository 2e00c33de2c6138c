// The words of hints can be read on their paper cards, whatever colours their texts ask for.
#include "drawing/UHintCard.h"

#include <gmock/gmock.h>

namespace {

TEST(HintCard, EveryColourBecomesADarkInkOfItsHue) {
    const std::pair<TColor, char> palePanelColours[] = {{MakeRGBA(255, 129, 45, 255), 'R'},
                                                        {MakeRGBA(134, 173, 98, 255), 'G'},
                                                        {MakeRGBA(108, 145, 219, 255), 'B'},
                                                        {MakeRGBA(243, 226, 184, 255), 'R'}};
    for (const auto& [color, hue] : palePanelColours) {
        const TColorParts ink = SplitRGBA(InkOnPaper(color));
        const int strongest = std::max({ink.Red, ink.Green, ink.Blue});
        EXPECT_LT((ink.Red + ink.Green + ink.Blue) / 3, 120) << RGBAToStr(color);
        EXPECT_EQ(strongest, hue == 'R' ? ink.Red : hue == 'G' ? ink.Green : ink.Blue) << RGBAToStr(color);
    }
    EXPECT_EQ(InkOnPaper(colWhite), InkOnPaper(colToolTip));
    EXPECT_EQ(InkOnPaper(colDarkRed), colDarkRed);
}

} // namespace
