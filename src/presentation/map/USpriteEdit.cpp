// The signs of a region's places, which whoever makes maps drags to where its town, forces, harbour and marks belong.
// The console's REGIONSPRITE shows them.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/clicks/UMapEditing.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/UMessageDlg.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"

namespace {

enum class Place { Town, Enemy, Harbor, Pillage };

int GetSlotOf(Place place) {
    const int slots[] = {riCityscape, riEnemyForce, riHarbor, riPillage};
    return slots[int(place)];
}

int GetSignUID(Place place) {
    return GetSlotUID(PanelSlot::RegionMark, int(RegionMark::FirstSign) + int(place));
}

/// The sign that was chosen, and where the mouse has taken it.
struct TEditing {
    std::optional<Place> Chosen;
    int Region = NoUID, RegionBefore = NoUID;
    int ChosenFrame = 0;
    TPoint Mouse;
    bool IsDragged = false; ///< the region's file has the old place
} Editing;

bool IsOn() {
    return Screen.Console.Edits == TConsoleSwitches::Edit::Sprites;
}

/// With Shift it stays the one before, also when its signs lie in another.
int GetEditedRegion() {
    if (RenderInfos.Shift && Editing.RegionBefore != NoUID) return Editing.RegionBefore;
    return Editing.Region != NoUID ? Editing.Region : Screen.Mouse.HoveredRegion;
}

void KeepPlace() {
    if (std::exchange(Editing.IsDragged, false)) WriteRegionPlace(Editing.Region, GetSlotOf(*Editing.Chosen));
}

void LetGo() {
    if (Editing.Region != NoUID) Editing.RegionBefore = Editing.Region;
    Editing.Region = NoUID;
    Editing.Chosen.reset();
}

void Choose(Place place, int region) {
    if (Editing.Region != NoUID) Editing.RegionBefore = Editing.Region;
    Editing.Region = region;
    Editing.Chosen = place;
    Editing.ChosenFrame = RenderInfos.FrameCounter;
}

/// The first frames leave it where it is, or a click would move it.
void Follow(TPoint way) {
    constexpr int framesOfAClick = 10;
    const TRegionDef& region = *RegionDefs.Get(Editing.Region);
    const int slot = GetSlotOf(*Editing.Chosen);
    if (RenderInfos.FrameCounter <= Editing.ChosenFrame + framesOfAClick || way == TPoint{} ||
        !IsIndexOf(slot, region.DisplaySlots))
        return;
    const TCoo& place = region.DisplaySlots[slot];
    ShowRegionPlace(Editing.Region, slot, {place.X + way.X, place.Y + way.Y});
    Editing.IsDragged = true;
}

void HandleMouse(int region) {
    const TPoint mouse{RenderInfos.MapMouseX, RenderInfos.MapMouseY}, before = std::exchange(Editing.Mouse, mouse);
    if (!RenderInfos.LeftDown || RenderInfos.RightDown) KeepPlace();
    if (RenderInfos.RightDown) return LetGo();
    if (!RenderInfos.LeftDown) return;
    if (Editing.Chosen) {
        if (RenderInfos.PressedUID == GetSignUID(*Editing.Chosen)) Follow({mouse.X - before.X, mouse.Y - before.Y});
        return;
    }
    for (const Place place : {Place::Town, Place::Enemy, Place::Harbor, Place::Pillage})
        if (RenderInfos.PressedUID == GetSignUID(place)) return Choose(place, region);
}

// --- What is drawn

TColor GetColor(Place place) {
    const int pulse = Pulse() * 155 / 255 + 100;
    if (Editing.Chosen) return Editing.Chosen == place ? MakeRGBA(0, 255, 0, pulse) : colWhite;
    return RenderInfos.HoveredUID == GetSignUID(place) ? MakeRGBA(255, 0, 0, pulse) : colWhite;
}

void AddSign(TListThings& list, int region, Place place, std::string_view picture, TPoint corner) {
    constexpr int level = 3;
    AddGameElt(list, {.UID = GetSignUID(place),
                      .FrontEndUID = FrontEndUID("MAINMAP"),
                      .Subspace = region,
                      .Level = level,
                      .X = corner.X,
                      .Y = corner.Y,
                      .Picture = picture,
                      .Pickable = true,
                      .Color = GetColor(place)});
}

void AddSigns(TListThings& list, int region) {
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    if (!owner) owner = GameSim->PlayerFaction;
    const auto at = [&](int kind) { return GameSim->GetCoo(owner, region, kind); };
    const TPoint town = at(Indicator::Cityscape);
    AddSign(list, region, Place::Town, "Edit_City.png", inoCSE_RecenterSprite ? GetTownCorner(town) : town);
    AddSign(list, region, Place::Town, "Edit_Army_Owner.png", at(ForceKind::Land));
    if (const TFaction* enemy = owner->FindStrongestEnemy(StrengthKind::All))
        AddSign(list, region, Place::Enemy, "Edit_Army_Enemy.png", GameSim->GetCoo(enemy, region, ForceKind::Land));
    AddSign(list, region, Place::Harbor, "Edit_Harbor.png", GetCornerOf("Edit_Harbor.png", at(Indicator::Harbor)));
    AddSign(list, region, Place::Pillage, "Edit_Pillage.png", at(Indicator::Pillage));
}

void AddInstructions(TListThings& list) {
    constexpr int step = 15, margin = 8, width = 545;
    constexpr TColor ink = colSilver, ground = LimitAlpha(CardColor, 230);
    constexpr std::string_view lines[] = {
        "Region Edit Instructions:",
        "No sprite colored: move the mouse over the sprite of your choice.",
        "A sprite pulsates in red: this will be the one selected if you left click.",
        "A sprite pulsates in green: this is the working sprite, drag it around.",
        "Deselecting a sprite: right click.",
        "You can't select a sprite if there is one selected, unselect before (on purpose).",
        "This allow positionning the green sprite even on top of others sprites.",
        "You can force the region to stay the same as the one previously selected with Shift.",
        "This is particularly useful when trying to select a sprite totally outside its region.",
        "Saving is done in real time."};
    TGameElt& box = AddPlainGameElt(list, Level::FirstOnScreen, RenderInfos.ScreenWidth * 6 / 10,
                                    RenderInfos.ScreenHeight / 8, NoPicture);
    box.AddRectangle(-margin, -margin, width, step * CountOf(lines) + 2 * margin, ink, ground);
    for (int line = 0; line < CountOf(lines); ++line) box.AddText(lines[line], Font::Text, 0, step * line, ink);
}

} // namespace

bool IsBeingEdited(int region) {
    return IsOn() && region == GetEditedRegion();
}

void ExportConsoleSpriteEdit(TListThings& list) {
    if (!IsOn()) {
        KeepPlace();
        Editing = {};
        return;
    }
    if (!FullDebug) {
        Screen.Console.Edits = TConsoleSwitches::Edit::Nothing;
        return ZekShowMessage("Disabling Sprite Edit, not in Full debug");
    }
    if (!GameStates.IsInSubState() || !GameSim->PlayerFaction) return;
    const int region = GetEditedRegion();
    if (!RegionDefs.IsRegion(region)) return;
    HandleMouse(region);
    AddSigns(list, region);
    AddInstructions(list);
}
