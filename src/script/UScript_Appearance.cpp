// Actions on what players see: pictures on the map, a faction's names and colours, the minimap and widgets.
#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "script/UActionParams.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// --- Pictures on the map

/// The region of the first parameter, where -1 is the current one.
TRegionCmn* ReadPictureRegion(TCall& call, bool countIsRight, std::string_view syntax) {
    if (!call.Check(countIsRight, {syntax}) || (call.Int(0) == NoUID && !call.NeedRegion(call.Keyword))) return nullptr;
    const int uid = call.Int(0) == NoUID ? call.Region().UID : call.Int(0);
    TRegionCmn* region = GameSim->Regions->Fetch(uid);
    call.Check(region, {"=>", call.Keyword, "command, unknown region", uid});
    return region;
}

void AddDynGraphic(TCall& call) {
    TRegionCmn* region =
        ReadPictureRegion(call, call.Count() == 7 || call.Count() == 8,
                          "=> AddDynamicGraphic, Wrong number of parameters, syntax is: AddDynGraphic = "
                          "<RgnUID_or_-1>;<ImageName>;<AltWeatherImgName>;<TerrainUID>;<CooX>;<CooY>;<Tooltip>");
    if (!region) return;
    TDynImage image{.Image = std::string(call.Text(1)),
                    .AltImage = std::string(call.Text(2)),
                    .Terrain = call.Text(3) == NullText ? NoUID : call.Int(3),
                    .X = call.Int(4),
                    .Y = call.Int(5),
                    .Tooltip = std::string(call.Text(6))};
    if (call.Count() == 8) image.Layer = call.Int(7);
    // The picture's terrain becomes the region's, and every rule looks that up.
    if (!call.Check(image.Terrain == NoUID || TerrainDefs.TryGet(image.Terrain),
                    {"=> AddDynamicGraphic, unknown terrain", image.Terrain}))
        return;
    region->AddDynGraphic(image);
    call.Report({"AddDynamicGraphic", region->UID, region->Name, "Dynamic Graphic is now:",
                 Concat(image.Image, ", ", image.AltImage, ", ", image.Terrain, ", ", image.X, ", ", image.Y, ", ",
                        image.Tooltip, "Layer ", image.Layer)});
}

void RemDynGraphic(TCall& call) {
    TRegionCmn* region = ReadPictureRegion(
        call, call.Count() == 2,
        "=> RemDynamicGraphic, Wrong number of parameters, syntax is: RemDynGraphic = <RgnUID_or_-1>;<Image>");
    if (!region) return;
    region->RemoveDynGraphics(call.Text(1));
    call.Report({"RemDynamicGraphic", region->UID, region->Name, "All Dynamic Graphics using this image:", call.Text(1),
                 "in the region deleted."});
}

void SetCustomMM(TCall& call) {
    if (!call.Check(call.Count() == 4,
                    {"=> SetCustomMM, need to have exactly 4 parameters: SetCustomMM = <Minimap file Name> ; <Scale "
                     "Factor in hundredth> ; <Starting X position> : <Starting Y position>"}))
        return;
    GameSim->CustomMinimap = {std::string(call.Text(0)), call.Int(1), call.Int(2), call.Int(3)};
    call.Report({"SetCustomMM", "Parameters are:", call.Text(0), "Scale:", call.Text(1), "Start X:", call.Text(2),
                 "Start Y:", call.Text(3)});
}

// --- A faction's names and colours

void ChgFacDisplayTag(TCall& call) {
    constexpr int TagLength = 3;
    if (!call.Check(call.Count() == 1,
                    {"=> ChgFacDisplayTag, Wrong number of parameters, syntax is: ChgFacDisplayTag = <NewTag>"}) ||
        !call.NeedFaction("ChgFacDisplayTag") ||
        !call.Check(CountOf(call.Text(0)) == TagLength,
                    {"=> ChgFacDisplayTag command, Display Tag is not a 3 characters string."}))
        return;
    call.Faction().Slots[Slot::DisplayTag] = call.Text(0);
    call.Report({"ChgFacDisplayTag", call.Faction().GetName(), "Display Tag is now", call.Text(0)});
}

/// Gives the new text of the slot.
std::string Override(TCall& call, Slot::Live slot) {
    call.Faction().SetDisplayOverride(slot, ParamsText(call, "|"));
    return call.Faction().Slots[slot];
}

void SetFacDisplayNames(TCall& call) {
    if (!CheckFaction(call) ||
        !call.Check(call.Count() == CountOf(call.Faction().Caches.Names),
                    {"=> SetFacDisplayNames: The correct syntax is SetFacDisplayNames = "
                     "Name|ShortName|Text|AdjectiveM|AdjectiveF|PopName. Also you should not use aliases (no $)."}))
        return;
    const std::string names = Override(call, Slot::DisplayNames);
    call.Report({"SetFacDisplayNames:", call.Faction().GetName(), "has now these data for its 6 DisplayNames", names});
}

void SetFacDisplayFrcNames(TCall& call) {
    if (!CheckFaction(call)) return;
    if (!call.Check(
            call.Count() == CountOf(call.Faction().Caches.ForceNames),
            {"=> SetFacDisplayFrcNames: The correct syntax is SetFacDisplayFrcNames = "
             "LandHQSName|LandFrcName|LandDetName|NavFrcName|NavLdrName|Leader3Force|Leader2Force|Leader1Force|"}))
        return call.Report({"=> "
                            "Leader3ColoForce|Leader2ColoForce|Leader1ColoForce|ColoName|SmallCombiName|MedCombiName|"
                            "LargeCombiName. Also you should not use aliases (no $)."});
    const std::string names = Override(call, Slot::DisplayForceNames);
    call.Report(
        {"SetFacDisplayFrcNames:", call.Faction().GetName(), "has now these data for its 15 DisplayForceNames", names});
}

void SetFacDisplayColors(TCall& call) {
    if (!CheckFaction(call) ||
        !call.Check(
            call.Count() == CountOf(call.Faction().Caches.Colors),
            {"=> SetFacDisplayColors: The correct syntax is SetFacDisplayColors = Color|SecColor|MinimapColor. Also "
             "you should use unparsable aliases (no $) and no data as in 150|25|175|255 to indicate a color."}))
        return;
    const std::string colors = Override(call, Slot::DisplayColors);
    call.Report({"SetFacDisplayColors:", call.Faction().GetName(), colors});
}

// --- Windows and messages

std::optional<WidgetChange> ReadWidgetChange(std::string_view word) {
    if (SameText(word, "ENABLE")) return WidgetChange::Enable;
    if (SameText(word, "DISABLE")) return WidgetChange::Disable;
    if (SameText(word, "SHOW")) return WidgetChange::Show;
    if (SameText(word, "HIDE")) return WidgetChange::Hide;
    return std::nullopt;
}

void AlterComponent(TCall& call) {
    const auto change = ReadWidgetChange(call.Text(1));
    if (!call.Check(
            call.Count() == 2,
            {"=> AlterComponent, need to have exactly two parameter: AlterComponent = <ComponentName><State>"}) ||
        !call.Check(
            change.has_value(),
            {"=> AlterComponent, Improper state, it must be one of these keywords: Enable, Disable, Show, Hide"}))
        return;
    const WidgetAnswer answer = Display().AlterWidget(call.Text(0), *change);
    call.Check(answer != WidgetAnswer::UnknownWidget,
               {"=> AlterComponent, this component is not referenced in the game:", call.Text(0),
                "You need also to specify the parent window, e.g GUITopLeft.btn_act_ToDecision"});
    call.Check(answer != WidgetAnswer::NotAButton,
               {"=> AlterComponent, You have tried to enable or disable a component which is not a button, in this "
                "case only hide and show can work."});
}

void MsgNeedRegion(TCall& call) {
    if (!call.Check(call.Count() == 1, {"=> MsgNeedRegion: Syntax is MsgNeedRegion = [1 or 0]"})) return;
    call.Engine.MsgNeedRegion = call.Flag(0);
    call.Report({"MsgNeedRegion set to ", call.Engine.MsgNeedRegion});
}

constexpr TKeyword Keywords[] = {
    {"AddDynGraphic", InActions, AddDynGraphic},
    {"RemDynGraphic", InActions, RemDynGraphic},
    {"SetCustomMM", InActions, SetCustomMM},
    {"ChgFacDisplayTag", InActions, ChgFacDisplayTag},
    {"SetFacDisplayNames", InActions, SetFacDisplayNames},
    {"SetFacDisplayFrcNames", InActions, SetFacDisplayFrcNames},
    {"SetFacDisplayColors", InActions, SetFacDisplayColors},
    {"AlterComponent", InActions, AlterComponent},
    {"MsgNeedRegion", Anywhere, MsgNeedRegion},
};

} // namespace

std::span<const TKeyword> AppearanceKeywords() {
    return Keywords;
}
