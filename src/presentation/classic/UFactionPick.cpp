// The classic list of the sides of a game that was loaded.
#include "commands/UScreen.h"
#include "commands/game/UPickers.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The places of the panel.
enum Place { Name, Frame, Description, Title, FlagOnPlate };
enum Picture { Plate = 1 };

std::string GetFlag(const TFaction& faction, bool isHovered) {
    if (!inoFactionAutocalcImgName && faction.GetDef().FactionPickFlag.empty()) return faction.GetMiniFlagImage();
    return isHovered ? faction.GetFactionPickHLImage() : faction.GetFactionPickImage();
}

/// Whether the panel has a place for it.
bool Write(TListThings& list, const TFrontEndElt& panel, const std::string& text) {
    constexpr int width = 880;
    TPoint block{Unset, Unset};
    panel.Layout->GetVariousCoo(Description, block.X, block.Y);
    if (block.X == Unset) return false;
    AddTextBlock(list, {text},
                 {.X = panel.X + block.X,
                  .Y = panel.Y + block.Y,
                  .Level = panel.Level + 1,
                  .Color = PanelTextColor,
                  .Room = width});
    return true;
}

/// The side under the mouse, above all sides. Where the panel has no place for it, it is a hint.
void Explain(TListThings& list, const TFrontEndElt& panel, const TFaction* hovered) {
    const std::string text = GetLocalString(hovered ? hovered->GetDef().Text : "strPickSideAdvice");
    if (!text.empty() && !Write(list, panel, text) && hovered) ShowDelayedToolTip(list, {text}, false);
}

/// Some panels have a plate for the flag and the name, which lights up under the mouse.
std::string GetPlate(bool isHovered) {
    const TFrontEndDef* panel = FrontEnds.GetFED("FACTIONPICK", false);
    if (!panel || !IsIndexOf(Plate, panel->StrParams)) return "";
    return FormatLocal(panel->StrParams[Plate], {isHovered ? "HL" : "OFF"});
}

void AddSide(TListThings& list, TFrontEndElt& panel, const TCoo& place, const TFaction& faction) {
    const bool isHovered = RenderInfos.HoveredUID == faction.UID;
    const std::string plate = GetPlate(isHovered), flag = GetFlag(faction, isHovered);
    TGameElt& side = AddPanelRow(list, panel, place, faction.UID, plate.empty() ? flag : plate, EltType::Faction);
    TPoint at{Unset, Unset};
    if (!plate.empty()) {
        panel.Layout->GetVariousCoo(FlagOnPlate, at.X, at.Y);
        side.AddImage(flag, at.X, at.Y);
    }
    panel.Layout->GetVariousCoo(Name, at.X, at.Y);
    if (at.X != Unset) side.AddText(faction.GetName(), Font::Large, at.X, at.Y, isHovered ? colToolTip : colParchment);
}

/// Below its plate, where no other follows: who rules there, and what the nation is like.
void Introduce(TListThings& list, TFrontEndElt& panel, const TCoo& plate, const TFaction& faction) {
    constexpr int plateWidth = 440, plateHeight = 110, textWidth = 420, gap = 32;
    const TFactionDef& nation = faction.GetDef();
    const std::string portrait = Concat("NewGame_Portrait_", nation.DisplayTag, "_OFF.png");
    if (!Media || !Media->HasImage(portrait)) return;
    int y = plate.Y + plateHeight + gap;
    panel.AddImage(portrait, plate.X + (plateWidth - Media->GetImageWidth(portrait)) / 2, y);
    y += Media->GetImageHeight(portrait) + gap;
    AddTextBlock(list, {GetLocalString(nation.Text)},
                 {.X = panel.X + plate.X,
                  .Y = panel.Y + y,
                  .Level = panel.Level + 1,
                  .FontID = Font::Large,
                  .Color = PanelTextColor,
                  .Room = textWidth});
}

} // namespace

void ExportFactionsList(TListThings& list) {
    if (!GameStates.IsInState(stFactionPick)) return;
    TFrontEndElt* panel = FrontEnds.GetFEEByUID(FrontEndUID("FACTIONPICK"), true);
    if (!panel) return;
    panel->AddFEETextFormatted({.CooIndex = Title,
                                .Text = GetLocalString("$strGUINS_SelectSide"),
                                .FontID = Font::Title,
                                .Color = GiltColor,
                                .Shadow = true});
    const std::vector<const TFaction*> sides = ListSides();
    constexpr int inFirstRow = 2;
    const bool hasRoom = CountOf(sides) <= inFirstRow && !GetPlate(false).empty();
    const int most = std::min(panel->Capacity, panel->ElementCoords.Count());
    const TFaction* hovered = nullptr;
    for (int slot = 0; slot < std::min(CountOf(sides), most); ++slot) {
        const TFaction& faction = *sides[slot];
        AddSide(list, *panel, panel->GetCooElt(slot), faction);
        if (hasRoom) Introduce(list, *panel, panel->GetCooElt(slot), faction);
        if (RenderInfos.HoveredUID == faction.UID) hovered = &faction;
    }
    if (hasRoom)
        Write(list, *panel, GetLocalString("strPickIntroducedSide"));
    else
        Explain(list, *panel, hovered);
}
