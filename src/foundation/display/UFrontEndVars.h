// The colours and font numbers that the whole interface shares.
#pragma once

#include "foundation/USettingKinds.h"
#include "foundation/display/UColors.h"

#include <string_view>

// The colours that a settings file can replace.
#define SETTING DECLARE_SETTING
#include "foundation/keys/Colors.inc"
#undef SETTING

/// Pixels of this colour are see-through in pictures without an alpha channel.
inline constexpr TColor colTransparentKey = 0x00FF00FF;

inline constexpr TColor colTransparent = MakeRGBA(0, 0, 0, 0);
inline constexpr TColor colDialogText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colDialogAltText = MakeRGBA(244, 226, 171, 255);
inline constexpr TColor colWhite = MakeRGBA(255, 255, 255, 255);
inline constexpr TColor colBlack = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colBlue = MakeRGBA(0, 0, 255, 255);
inline constexpr TColor colRed = MakeRGBA(255, 0, 0, 255);
inline constexpr TColor colDarkRed = MakeRGBA(128, 0, 0, 255);
inline constexpr TColor colParchment = MakeRGBA(244, 226, 171, 255);
inline constexpr TColor colGold = MakeRGBA(213, 172, 99, 255);
inline constexpr TColor colSkyBlue = MakeRGBA(0, 128, 255, 255);
inline constexpr TColor colDarkGrey = MakeRGBA(64, 64, 64, 255);
inline constexpr TColor colGrey = MakeRGBA(128, 128, 128, 255);
inline constexpr TColor colSilver = MakeRGBA(192, 192, 192, 255);
inline constexpr TColor colLightGrey = MakeRGBA(230, 230, 230, 255);
inline constexpr TColor colGreen = MakeRGBA(0, 128, 0, 255);
inline constexpr TColor colDarkGreen = MakeRGBA(0, 92, 0, 255);
inline constexpr TColor colBrown = MakeRGBA(128, 64, 0, 255);
inline constexpr TColor colDarkBrown = MakeRGBA(74, 47, 30, 255);
inline constexpr TColor colTextShadow = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colSlaveThingTint = MakeRGBA(255, 255, 255, 150);
inline constexpr TColor colTerrainFaded = MakeRGBA(122, 176, 79, 90);
inline constexpr TColor colMessageText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colMessageAlert = MakeRGBA(255, 0, 0, 255);
inline constexpr TColor colMessageTextLight = MakeRGBA(255, 255, 255, 255);
inline constexpr TColor colHoverText = MakeRGBA(255, 255, 255, 255);
inline constexpr TColor colStackMark1 = MakeRGBA(219, 95, 84, 180);
inline constexpr TColor colStackMark2 = MakeRGBA(219, 95, 84, 210);
inline constexpr TColor colHoverBack = MakeRGBA(255, 255, 255, 160);
inline constexpr TColor colFrontEndAlert = MakeRGBA(255, 0, 0, 255);
inline constexpr TColor colStructureMarkRed = MakeRGBA(255, 0, 0, 125);
inline constexpr TColor colStructureMarkBlue = MakeRGBA(0, 0, 255, 125);
inline constexpr TColor colProgressBarText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colBattleReportOrange = MakeRGBA(243, 141, 29, 255);
inline constexpr TColor colOverlayPale = MakeRGBA(250, 216, 143, 255);
inline constexpr TColor colOverlayWhite = MakeRGBA(249, 244, 232, 255);
inline constexpr TColor colBattleReportBlue = MakeRGBA(108, 145, 219, 255);
inline constexpr TColor colOverlayGreen = MakeRGBA(145, 185, 104, 255);
inline constexpr TColor colOverlayOrange = MakeRGBA(255, 107, 57, 255);
inline constexpr TColor colOverlayRed = MakeRGBA(255, 74, 7, 255);
inline constexpr TColor colPanelText = MakeRGBA(255, 255, 255, 255);
inline constexpr TColor colReportText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colBattleReportText = MakeRGBA(48, 48, 48, 255);
inline constexpr TColor colBattleReportTitle = MakeRGBA(48, 48, 48, 255);
inline constexpr TColor colEventWindowText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colEventWindowSmallText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colTradeBoxOff = MakeRGBA(255, 128, 128, 196);
inline constexpr TColor colReplayText = MakeRGBA(0, 0, 0, 255);
inline constexpr TColor colMainBarText = MakeRGBA(182, 138, 98, 255);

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
