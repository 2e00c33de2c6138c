// The balance of the battle that is being fought.
#include "windows/battles/UGUICombatGauge.h"

#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "presentation/parts/UBattleTexts.h"
#include "world/map/URegionDefs.h"

namespace {

/// The pictures go up to three to one in steps of 5. The last stands for all that is more.
constexpr int GaugeStep = 5, HighestGauge = 100;

int GetGaugeBand(int ratio) {
    return std::clamp((ratio + GaugeStep - 1) / GaugeStep * GaugeStep, 0, HighestGauge);
}

std::string GetGaugeImage(int ratio) {
    if (ratio == 0) return std::string(NoPicture);
    const int band = GetGaugeBand(ratio);
    return Concat("CombatGauge_", band < 10 ? "00" : band < 100 ? "0" : "", band, ".png");
}

/// As the picture shows it.
std::string DescribePower(int ratio) {
    constexpr int even = 33;
    return GetGaugeBand(ratio) == HighestGauge
               ? GetLocalString("strBattlePowerMost")
               : FormatLocal(GetLocalString("strBattlePower"), {GetPercentOfBoth(ratio, even)});
}

/// "Round 3, Sethuane League: the guard broke off." or "Round 3: smoke hid the lines."
struct TToldText {
    std::string Round, Whose, Deed;
};
TToldText TakeApart(const std::string& text) {
    const std::size_t colon = text.find(": ");
    if (colon == std::string::npos) return {.Deed = text};
    const std::string head = text.substr(0, colon), deed = text.substr(colon + 2);
    const std::size_t comma = head.find(", ");
    if (comma == std::string::npos) return {.Round = head, .Deed = deed};
    return {head.substr(0, comma), head.substr(comma + 2), deed};
}

} // namespace

void TGUICombatGauge::Init() {
    StandBesideMinimap();
}

void TGUICombatGauge::Fill() {
    const TCombatGaugeInfos& battle = GameSim->BattleDisplay;
    if (!RegionDefs.IsRegion(battle.DisplayedRegion)) return;
    const bool atSea = RegionDefs.IsWaterRegion(battle.DisplayedRegion);
    SetText("lbTitle",
            FormatLocal(GetLocalString("strGUIBG_MainTitle"), {RegionDefs.Get(battle.DisplayedRegion)->Name}));
    SetText("lbDay", FormatLocal(GetLocalString("strBattleDay"), {battle.Day}));
    SetText("lbRange", battle.Range > 0 ? FormatLocal(GetLocalString("strBattleRange"), {battle.Range})
                                        : GetLocalString(atSea ? "strNavCloseRange" : "strLandCloseRange"));
    SetImage("imgGauge", GetGaugeImage(battle.ForceRatio));
    SetText("lbPower", DescribePower(battle.ForceRatio));
    FillSide("Left", battle.Friendly, atSea);
    FillSide("Right", battle.Enemy, atSea);
    FillTexts(battle.CurrentTexts.front().empty() ? battle.PreviousTexts : battle.CurrentTexts);
}

void TGUICombatGauge::FillTexts(const TCombatGaugeInfos::TTexts& texts) const {
    std::string heading, whose, lines;
    for (const std::string& text : texts) {
        const TToldText told = TakeApart(text);
        if (!told.Round.empty()) heading = told.Round;
        const bool isSame = !told.Whose.empty() && told.Whose == whose;
        lines += Concat(isSame || told.Whose.empty() ? "" : Concat(told.Whose, ": "), told.Deed, "\xA7");
        whose = told.Whose;
    }
    SetText("lbRound", heading);
    SetText("lbTexts", lines);
}

void TGUICombatGauge::FillSide(std::string_view side, const TCombatGaugeInfos::TSide& infos, bool atSea) const {
    SetImage(Concat("img", side, "Flag"), infos.Flag);
    SetImage(Concat("img", side, "Portrait"), infos.Portrait.empty() ? NoPicture : infos.Portrait);
    SetText(Concat("lb", side, "Name"), infos.Name);
    SetText(Concat("lb", side, "Strength"),
            FormatLocal(GetLocalString(atSea ? "strBattleShips" : "strBattleMen"), {infos.Strength}));
    SetText(Concat("lb", side, "Trench"),
            infos.Entrenchment > 0 ? FormatLocal(GetLocalString("strBattleEntrenched"), {infos.Entrenchment}) : "");
}
