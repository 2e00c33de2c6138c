// The colours and font numbers that the whole interface shares.
#pragma once

#include "foundation/UColor.h"
#include "foundation/USettingKinds.h"

// The colours that a settings file can replace.
#define SETTING DECLARE_SETTING
#include "foundation/keys/Colors.inc"
#undef SETTING

/// Pixels of this colour are see-through in pictures without an alpha channel.
inline constexpr std::uint32_t colTransparentKey = 0x00FF00FF;

inline constexpr std::uint32_t colTransparent = MakeRGBA(0, 0, 0, 0);
inline constexpr std::uint32_t colDialogText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colDialogAltText = MakeRGBA(244, 226, 171, 255);
inline constexpr std::uint32_t colWhite = MakeRGBA(255, 255, 255, 255);
inline constexpr std::uint32_t colBlack = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colBlue = MakeRGBA(0, 0, 255, 255);
inline constexpr std::uint32_t colRed = MakeRGBA(255, 0, 0, 255);
inline constexpr std::uint32_t colDarkRed = MakeRGBA(128, 0, 0, 255);
inline constexpr std::uint32_t colParchment = MakeRGBA(244, 226, 171, 255);
inline constexpr std::uint32_t colGold = MakeRGBA(213, 172, 99, 255);
inline constexpr std::uint32_t colSkyBlue = MakeRGBA(0, 128, 255, 255);
inline constexpr std::uint32_t colDarkGrey = MakeRGBA(64, 64, 64, 255);
inline constexpr std::uint32_t colGrey = MakeRGBA(128, 128, 128, 255);
inline constexpr std::uint32_t colSilver = MakeRGBA(192, 192, 192, 255);
inline constexpr std::uint32_t colLightGrey = MakeRGBA(230, 230, 230, 255);
inline constexpr std::uint32_t colGreen = MakeRGBA(0, 128, 0, 255);
inline constexpr std::uint32_t colDarkGreen = MakeRGBA(0, 92, 0, 255);
inline constexpr std::uint32_t colBrown = MakeRGBA(128, 64, 0, 255);
inline constexpr std::uint32_t colDarkBrown = MakeRGBA(74, 47, 30, 255);
inline constexpr std::uint32_t colTextShadow = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colSlaveThingTint = MakeRGBA(255, 255, 255, 150);
inline constexpr std::uint32_t colTerrainFaded = MakeRGBA(122, 176, 79, 90);
inline constexpr std::uint32_t colMessageText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colMessageAlert = MakeRGBA(255, 0, 0, 255);
inline constexpr std::uint32_t colMessageTextLight = MakeRGBA(255, 255, 255, 255);
inline constexpr std::uint32_t colHoverText = MakeRGBA(255, 255, 255, 255);
inline constexpr std::uint32_t colStackMark1 = MakeRGBA(219, 95, 84, 180);
inline constexpr std::uint32_t colStackMark2 = MakeRGBA(219, 95, 84, 210);
inline constexpr std::uint32_t colHoverBack = MakeRGBA(255, 255, 255, 160);
inline constexpr std::uint32_t colFrontEndAlert = MakeRGBA(255, 0, 0, 255);
inline constexpr std::uint32_t colStructureMarkRed = MakeRGBA(255, 0, 0, 125);
inline constexpr std::uint32_t colStructureMarkBlue = MakeRGBA(0, 0, 255, 125);
inline constexpr std::uint32_t colProgressBarText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colBattleReportOrange = MakeRGBA(243, 141, 29, 255);
inline constexpr std::uint32_t colOverlayPale = MakeRGBA(250, 216, 143, 255);
inline constexpr std::uint32_t colOverlayWhite = MakeRGBA(249, 244, 232, 255);
inline constexpr std::uint32_t colBattleReportBlue = MakeRGBA(108, 145, 219, 255);
inline constexpr std::uint32_t colOverlayGreen = MakeRGBA(145, 185, 104, 255);
inline constexpr std::uint32_t colOverlayOrange = MakeRGBA(255, 107, 57, 255);
inline constexpr std::uint32_t colOverlayRed = MakeRGBA(255, 74, 7, 255);
inline constexpr std::uint32_t colPanelText = MakeRGBA(255, 255, 255, 255);
inline constexpr std::uint32_t colReportText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colBattleReportText = MakeRGBA(48, 48, 48, 255);
inline constexpr std::uint32_t colBattleReportTitle = MakeRGBA(48, 48, 48, 255);
inline constexpr std::uint32_t colEventWindowText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colEventWindowSmallText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colTradeBoxOff = MakeRGBA(255, 128, 128, 196);
inline constexpr std::uint32_t colReplayText = MakeRGBA(0, 0, 0, 255);
inline constexpr std::uint32_t colMainBarText = MakeRGBA(182, 138, 98, 255);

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
