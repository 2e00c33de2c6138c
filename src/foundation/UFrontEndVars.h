// The colours and font numbers that the whole interface shares.
#pragma once

#include "foundation/USettingKinds.h"

#include <string_view>

constexpr std::uint32_t PackColor(std::uint32_t red, std::uint32_t green, std::uint32_t blue, std::uint32_t alpha) {
    return red | green << 8 | blue << 16 | alpha << 24;
}

// The colours that a settings file can replace.
#define SETTING DECLARE_SETTING
#include "foundation/keys/Colors.inc"
#undef SETTING

/// Pixels of this colour are see-through in pictures without an alpha channel.
inline constexpr std::uint32_t colTransparentKey = 0x00FF00FF;

inline constexpr std::uint32_t colTransparent = PackColor(0, 0, 0, 0);
inline constexpr std::uint32_t colDialogText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colDialogAltText = PackColor(244, 226, 171, 255);
inline constexpr std::uint32_t colWhite = PackColor(255, 255, 255, 255);
inline constexpr std::uint32_t colBlack = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colBlue = PackColor(0, 0, 255, 255);
inline constexpr std::uint32_t colRed = PackColor(255, 0, 0, 255);
inline constexpr std::uint32_t colDarkRed = PackColor(128, 0, 0, 255);
inline constexpr std::uint32_t colParchment = PackColor(244, 226, 171, 255);
inline constexpr std::uint32_t colGold = PackColor(213, 172, 99, 255);
inline constexpr std::uint32_t colSkyBlue = PackColor(0, 128, 255, 255);
inline constexpr std::uint32_t colDarkGrey = PackColor(64, 64, 64, 255);
inline constexpr std::uint32_t colGrey = PackColor(128, 128, 128, 255);
inline constexpr std::uint32_t colSilver = PackColor(192, 192, 192, 255);
inline constexpr std::uint32_t colLightGrey = PackColor(230, 230, 230, 255);
inline constexpr std::uint32_t colGreen = PackColor(0, 128, 0, 255);
inline constexpr std::uint32_t colDarkGreen = PackColor(0, 92, 0, 255);
inline constexpr std::uint32_t colBrown = PackColor(128, 64, 0, 255);
inline constexpr std::uint32_t colDarkBrown = PackColor(74, 47, 30, 255);
inline constexpr std::uint32_t colTextShadow = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colSlaveThingTint = PackColor(255, 255, 255, 150);
inline constexpr std::uint32_t colTerrainFaded = PackColor(122, 176, 79, 90);
inline constexpr std::uint32_t colMessageText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colMessageAlert = PackColor(255, 0, 0, 255);
inline constexpr std::uint32_t colMessageTextLight = PackColor(255, 255, 255, 255);
inline constexpr std::uint32_t colHoverText = PackColor(255, 255, 255, 255);
inline constexpr std::uint32_t colStackMark1 = PackColor(219, 95, 84, 180);
inline constexpr std::uint32_t colStackMark2 = PackColor(219, 95, 84, 210);
inline constexpr std::uint32_t colHoverBack = PackColor(255, 255, 255, 160);
inline constexpr std::uint32_t colFrontEndAlert = PackColor(255, 0, 0, 255);
inline constexpr std::uint32_t colStructureMarkRed = PackColor(255, 0, 0, 125);
inline constexpr std::uint32_t colStructureMarkBlue = PackColor(0, 0, 255, 125);
inline constexpr std::uint32_t colProgressBarText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colBattleReportOrange = PackColor(243, 141, 29, 255);
inline constexpr std::uint32_t colOverlayPale = PackColor(250, 216, 143, 255);
inline constexpr std::uint32_t colOverlayWhite = PackColor(249, 244, 232, 255);
inline constexpr std::uint32_t colBattleReportBlue = PackColor(108, 145, 219, 255);
inline constexpr std::uint32_t colOverlayGreen = PackColor(145, 185, 104, 255);
inline constexpr std::uint32_t colOverlayOrange = PackColor(255, 107, 57, 255);
inline constexpr std::uint32_t colOverlayRed = PackColor(255, 74, 7, 255);
inline constexpr std::uint32_t colPanelText = PackColor(255, 255, 255, 255);
inline constexpr std::uint32_t colReportText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colBattleReportText = PackColor(48, 48, 48, 255);
inline constexpr std::uint32_t colBattleReportTitle = PackColor(48, 48, 48, 255);
inline constexpr std::uint32_t colEventWindowText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colEventWindowSmallText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colTradeBoxOff = PackColor(255, 128, 128, 196);
inline constexpr std::uint32_t colReplayText = PackColor(0, 0, 0, 255);
inline constexpr std::uint32_t colMainBarText = PackColor(182, 138, 98, 255);

// Numbers of font definitions, as the texts that the display takes.
extern std::string ToolTipFontID; ///< The tooltip window replaces it, and colToolTip, by those of its label.
inline constexpr std::string_view TurnFontID = "4";
inline constexpr std::string_view PanelTextFontID = "0";
inline constexpr std::string_view PanelTitleFontID = "6";
inline constexpr std::string_view ReportTextFontID = "0";
inline constexpr std::string_view BattleReportFontID = "2";
inline constexpr std::string_view BattleReportTitleFontID = "4";
inline constexpr std::string_view BattleReportBigFontID = "6";
inline constexpr std::string_view EventWindowFontID = "2";
inline constexpr std::string_view EventWindowSmallFontID = "0";
inline constexpr std::string_view MainBarFontID = "0";
inline constexpr std::string_view OptionsFontID = "1";
