// What can tell for or against a side in a battle. Both battle reports of the classic interface show these marks: one
// as pictures that hints explain, the other with words.
#pragma once

#include "combat/records/UBattleSummary.h"
#include "foundation/display/UFrontEndVars.h"
#include "settings/USettings.h"

enum class Ground { Any, Land, Sea };

/// A mark with words tells what helped or hindered that side. Without words it only stands in the comparison of both.
struct TMarkWords {
    const char* Text = nullptr;
    int Weight = 100; ///< percent: how much its value has told beside that of the others
    const char* ForAll = nullptr;
};

/// A plate for each side, lit where it told.
struct TPlate {
    std::string_view Picture; ///< lit or dark
    int Place;                ///< the enemy's is the next
    int TSideSummary::* Value;
    const char* Hint;
    TMarkWords Words;
    Ground Where = Ground::Any;
    bool ShowsValue = false;
    bool IsBad = false;
    const bool* Rule = nullptr; ///< without it there is nothing to tell
    bool OnlyForTheBetter = false;
};

inline constexpr TPlate Plates[] = {
    {"supply", 14, &TSideSummary::SuppliedPercent, "strCbtIndicSupply", {"strBRSupply"}},
    {"ammo", 16, &TSideSummary::AmmoPercent, "strCbtIndicAmmo", {"strBRAmmo"}},
    {"ambush", 18, &TSideSummary::MeanHideValue, "strCbtIndicSurprise", {"strBRSurprise"}, Ground::Land},
    {"navalsurprise", 18, &TSideSummary::MeanHideValue, "strCbtIndicSurprise", {"strBRSurprise"}, Ground::Sea},
    {"city", 20, &TSideSummary::ShelteredPercent, "strCbtIndicCs", {"strBRCs", 100, "strBRCsAll"}, Ground::Land, true},
    {"navalweather",
     20,
     &TSideSummary::MeanNavalPosition,
     "strCbtIndicWind",
     {"strBRWind"},
     Ground::Sea,
     false,
     false,
     nullptr,
     true},
    {"entranch", 22, &TSideSummary::MeanEntrenchment, "strCbtIndicTrench", {"strBRTrench", 50}, Ground::Land},
    {"march", 24, &TSideSummary::ForceMarchPercent, "strCbtIndicMarch", {"strBRMarch"}, Ground::Land, false, true},
    {"prisoners",
     73,
     &TSideSummary::ConscriptsLost,
     "strCbtIndicPrisoners",
     {},
     Ground::Land,
     true,
     true,
     &rulPrisoners},
    {"rout", 75, &TSideSummary::ElementsRouted, "strCbtIndicRouted", {}, Ground::Land, true, true, &rulCohesion},
    {"capture", 77, &TSideSummary::WarSupplyLost, "strCbtIndicWSUCapt", {}, Ground::Land, true, true, &rulCaptureWSU},
};

/// A figure in which the sides are compared: the worse one is marked by a warning colour.
struct TMark {
    std::string_view Picture;
    int TSideSummary::* Value;
    const char* Hint; ///< "Own" or "Opp" follows; its words as well
    enum { MoreIsBetter, MoreIsWorse } Better;
    enum { Always, OnLand, IfAny } Shown = Always; ///< at sea what counts on land is only shown if there is any
    TColor Warning = colOverlayRed, Other = colBattleReportBlue;
    int Weight = 0; ///< as that of a plate, of the elements that it touched; 0: it only stands in the comparison
};

inline constexpr TMark Marks[] = {
    {"retreat", &TSideSummary::RetreatDecisions, "strCbtIndicRetreat", TMark::MoreIsWorse, TMark::IfAny,
     colBattleReportOrange, colOverlayGreen},
    {"range", &TSideSummary::LongestRange, "strCbtIndicMaxRng", TMark::MoreIsBetter},
    {"SUnumber", &TSideSummary::Fighting, "strCbtIndicSUNumber", TMark::MoreIsBetter},
    {"underCom", &TSideSummary::ElementsOutOfCommand, "strCbtIndicUnderCmd", TMark::MoreIsWorse, TMark::IfAny,
     colOverlayRed, colBattleReportBlue, 100},
    {"MissedCheck", &TSideSummary::FailedQualityTests, "strCbtIndicTQFailed", TMark::MoreIsWorse, TMark::Always,
     colOverlayRed, colBattleReportBlue, 40},
    {"capture", &TSideSummary::ElementsCaptured, "strCbtIndicCaptured", TMark::MoreIsBetter, TMark::IfAny},
    {"terrain", &TSideSummary::ElementsDefending, "strCbtIndicTerrain", TMark::MoreIsBetter, TMark::OnLand,
     colBattleReportOrange, colOverlayGreen, 100},
    {"cross", &TSideSummary::ElementsCrossing, "strCbtIndicCrossing", TMark::MoreIsWorse, TMark::IfAny,
     colBattleReportOrange, colOverlayGreen, 100},
    {"beach", &TSideSummary::ElementsLanding, "strCbtIndicLanding", TMark::MoreIsWorse, TMark::IfAny,
     colBattleReportOrange, colOverlayGreen, 100},
    {"luck", &TSideSummary::Luck, "strCbtIndicLuck", TMark::MoreIsBetter, TMark::IfAny},
    {"surround", &TSideSummary::GroupsCornered, "strCbtIndicSurround", TMark::MoreIsWorse, TMark::IfAny,
     colBattleReportOrange, colOverlayGreen, 100},
};

struct TPostureMark {
    std::string_view Picture;
    const char* Hint;
    TColor Color;
    bool IsBad;
};
inline constexpr TPostureMark Postures[] = {{"assault", "strCbtIndicPosAss", colOverlayRed, true}, // from -1 on
                                            {"offensive", "strCbtIndicPosOff", colBattleReportOrange, true},
                                            {"defensive", "strCbtIndicPosDef", colOverlayGreen, false},
                                            {"passive", "strCbtIndicPosPas", colBattleReportBlue, false}};

/// Whether there is anything to tell of it, on that ground and by the rules of the game.
bool CanTell(const TPlate& plate, bool isNaval);
bool CanTell(const TMark& mark, const TBattleSummary& battle);
int ValueOf(const TPlate& plate, const TSideSummary& ours, const TSideSummary& theirs);
/// What a side was ordered to; nothing when it's not known.
const TPostureMark* FindPosture(const TSideSummary& ours, const TSideSummary& theirs);
std::string GetSign(std::string_view mark);
std::string GetMarkText(std::string_view hint, bool isOwn);
