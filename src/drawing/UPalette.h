// The colours of texts and signs, by what they tell the player.
#pragma once

#include "foundation/display/UColors.h"

/// On dark panels texts are light, on paper they are dark.
inline constexpr TColor PanelTextColor = MakeRGBA(242, 234, 211, 255), InkColor = MakeRGBA(42, 33, 25, 255),
                        InkTitleColor = MakeRGBA(74, 47, 30, 255), InkWarningColor = MakeRGBA(142, 31, 36, 255);

/// Of remarks and of what counts less: on dark panels, and on paper.
inline constexpr TColor MutedColor = MakeRGBA(169, 166, 146, 255), InkPaleColor = MakeRGBA(122, 100, 72, 255);

/// Of signs and arrows that can't be used now.
inline constexpr TColor FaintTint = MakeRGBA(255, 255, 255, 90);

/// A dark card that lies on the map: its ground, through which no name of the map shines, and its rim.
inline constexpr TColor CardColor = MakeRGBA(17, 23, 27, 255), CardRimColor = MakeRGBA(184, 151, 90, 255);

/// On dark panels; hints darken them for their paper.
inline constexpr TColor GoodColor = MakeRGBA(134, 173, 98, 255), BadColor = MakeRGBA(210, 87, 63, 255);
/// Small letters on slate need a clearer red than signs.
inline constexpr TColor BadTextColor = MakeRGBA(240, 138, 112, 255);

/// Of titles, and between good and bad; and a card of paper.
inline constexpr TColor GiltColor = MakeRGBA(235, 212, 154, 255), AmberColor = MakeRGBA(224, 172, 69, 255),
                        PaperColor = MakeRGBA(239, 227, 196, 255), PaperRimColor = MakeRGBA(91, 69, 45, 255);

/// The names of fleets and of those who command them, on dark panels.
inline constexpr TColor NavalColor = MakeRGBA(150, 200, 228, 255);
