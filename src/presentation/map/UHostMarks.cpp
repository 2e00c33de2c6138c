// What shows how a turn is going: the balance of the battle that is being fought, guns that fire from ship and shore,
// and how much of each nation's trade is blockaded.
#include "combat/UBattleTypes.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UTipText.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The pictures go in steps of 5 percent.
constexpr int Step = 5;

std::string GetHostingScalePicture() {
    const int ratio = GameSim->BattleDisplay.ForceRatio;
    return Concat("hosting_scale", std::min((ratio + Step - 1) / Step * Step, 100), ".png");
}

// --- The classic panels of a battle

void WriteNumbers(TFrontEndElt& panel, const TFrontEndDef& def) {
    enum Place { Day = 5, Range, Friends, Enemies };
    const TCombatGaugeInfos& battle = GameSim->BattleDisplay;
    const bool onLand = RegionDefs.IsLandRegion(battle.DisplayedRegion);
    const auto write = [&](Place place, const std::string& text, std::string_view font) {
        panel.AddFEETextFormatted({.CooIndex = place,
                                   .Text = text,
                                   .FontID = std::string(font),
                                   .Color = PanelTextColor,
                                   .Centre = true,
                                   .Width = def.GetParam(place - Day)});
    };
    write(Day, FormatLocal(GetLocalString("strBattleDay"), {battle.Day}), Font::Button);
    write(Range,
          battle.Range > 0 ? FormatLocal(GetLocalString("strBattleRange"), {battle.Range})
          : onLand         ? strLandCloseRange
                           : strNavCloseRange,
          Font::Large);
    const std::string strength = GetLocalString(onLand ? "strBattleMen" : "strBattleShips");
    write(Friends, FormatLocal(strength, {battle.Friendly.Strength}), Font::Large);
    write(Enemies, FormatLocal(strength, {battle.Enemy.Strength}), Font::Large);
}

void WriteReport() {
    constexpr int indent = 10;
    const TFrontEndDef* def = FrontEnds.GetFED("MESSAGES", false);
    TFrontEndElt* messages = def ? FrontEnds.GetFEEByUID(def->UID, true) : nullptr;
    if (!messages) return;
    const TCombatGaugeInfos& battle = GameSim->BattleDisplay;
    int line = 0;
    for (const auto* round : {&battle.CurrentTexts, &battle.PreviousTexts, &battle.OlderTexts})
        for (const std::string& text : *round) {
            if (line >= def->Capacity) return;
            const TCoo& place = messages->GetCooElt(line++);
            messages->AddText(text, Font::Text, place.X + indent, place.Y, PanelTextColor);
        }
}

void ShowInPanels(TListThings& list) {
    constexpr int inPanel = 1;
    const TCombatGaugeInfos& battle = GameSim->BattleDisplay;
    const TFrontEndDef* def = FrontEnds.GetFED("HOSTSCALE", false);
    TFrontEndElt* panel = def ? FrontEnds.GetFEEByUID(def->UID, true) : nullptr;
    const bool isFought = battle.ForceRatio != 0 && RegionDefs.IsRegion(battle.DisplayedRegion);
    if (!panel || !isFought) return;
    panel->AddSlave(0, battle.Friendly.Flag);
    panel->AddSlave(1, battle.Enemy.Flag);
    if (InoCombatGauge != inPanel) {
        AddPlainGameElt(list, panel->Level - 1, panel->X, panel->Y, GetHostingScalePicture());
        return;
    }
    panel->AddSlave(2, GetHostingScalePicture());
    panel->AddSlave(3, battle.Friendly.Portrait);
    panel->AddSlave(4, battle.Enemy.Portrait);
    WriteNumbers(*panel, *def);
    WriteReport();
}

} // namespace

void ExportHostBattleAnim(TListThings& list) {
    constexpr int inWindow = 2;
    if (!GameStates.IsInState(stHostScale)) return;
    if (InoCombatGauge == inWindow)
        Display().RefreshWindow("TGUICombatGauge");
    else
        ShowInPanels(list);
}

void ExportHostBombardAnim(TListThings& list) {
    constexpr int level = 15;
    TMapLook& map = Screen.Map;
    if (map.BombardFrame < 1 || map.BombardFrame > TMapLook::BombardFrames) return;
    const TPoint place = map.BombardPlace;
    if (map.BombardFrame++ == 1) {
        Display().PlaySound("$sndBroadsides");
        Display().CentreMap(place.X, place.Y);
    }
    AddPlainGameElt(list, level, place.X, place.Y, Use3D ? "map_navalbomb_3D.png" : "map_navalbomb.png");
}

void ExportBlockadePercentage(TListThings& list) {
    constexpr int pictureName = 1;
    const TFrontEndDef* def = FrontEnds.GetFED("MAINMAP", false);
    if (!def || !rulBlockade || !GameStates.IsInSubState()) return;
    const int uid = GetSlotUID(PanelSlot::RegionMark, int(RegionMark::BlockedTrade));
    for (const TFaction* faction : *GameSim->Factions) {
        const int percent = Round(double(faction->Trade.BlockadePercent) / Step) * Step;
        const std::string picture = FormatLocal(def->GetStrParam(pictureName), {percent});
        for (const TCoo& place : faction->GetBlockadeCoo()) {
            const int region = RegionDefs.FindRegionAt(place.X, place.Y);
            if (region == NoUID) continue; // beyond the edge of a smaller map
            const TGameElt& bar = AddGameElt(list, {.UID = uid,
                                                    .FrontEndUID = def->UID,
                                                    .Subspace = region,
                                                    .Level = AboveTowns,
                                                    .X = place.X,
                                                    .Y = place.Y,
                                                    .Picture = picture,
                                                    .Pickable = true});
            if (IsMarkHovered(bar)) ShowDelayedToolTip(list, {DescribeBlockedTrade(*faction)}, true);
        }
    }
}
