// The balance of the battle that is being fought.
#include "windows/battles/UGUICombatGauge.h"

#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"

namespace {

std::string GetGaugeImage(int ratio) {
    constexpr int step = 5, highest = 100;
    if (ratio == 0) return "NothingBitmap.bmp";
    const int band = std::clamp((ratio + step - 1) / step * step, 0, highest);
    return Concat("CombatGauge_", band < 10 ? "00" : band < 100 ? "0" : "", band, ".png");
}

} // namespace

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
    FillSide("Left", battle.Friendly, atSea);
    FillSide("Right", battle.Enemy, atSea);
    std::string texts;
    for (const auto* round : {&battle.CurrentTexts, &battle.PreviousTexts})
        for (const std::string& text : *round)
            if (!text.empty()) texts += Concat(text, "\xA7");
    SetText("lbTexts", texts);
}

void TGUICombatGauge::FillSide(std::string_view side, const TCombatGaugeInfos::TSide& infos, bool atSea) const {
    SetImage(Concat("img", side, "Flag"), infos.Flag);
    SetImage(Concat("img", side, "Portrait"), infos.Portrait.empty() ? "NothingBitmap.bmp" : infos.Portrait);
    SetText(Concat("lb", side, "Name"), infos.Name);
    SetText(Concat("lb", side, "Strength"),
            FormatLocal(GetLocalString(atSea ? "strBattleShips" : "strBattleMen"), {infos.Strength}));
    SetText(Concat("lb", side, "Trench"),
            infos.Entrenchment > 0 ? FormatLocal(GetLocalString("strBattleEntrenched"), {infos.Entrenchment}) : "");
}
