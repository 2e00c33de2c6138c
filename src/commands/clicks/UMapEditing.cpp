// Moving what stands in the region under the mouse, and writing it into the region's file.
#include "commands/clicks/UMapEditing.h"

#include "commands/UScreen.h"
#include "foundation/display/UMessageDlg.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "platform/media/Window.h"
#include "world/map/URegionFiles.h"

namespace {

constexpr int PlaceStep = 5, PictureStep = 1;
constexpr int ShownFor = 60'000; ///< milliseconds

TRegionDef* GetEditedRegion() {
    return RegionDefs.IsRegion(Screen.Mouse.HoveredRegion) ? RegionDefs.Get(Screen.Mouse.HoveredRegion) : nullptr;
}

/// Nothing for any other key.
TPoint GetStep(int key, int length) {
    switch (key - platform::Key::Numpad0) {
    case 2: return {0, length};
    case 4: return {-length, 0};
    case 6: return {length, 0};
    case 8: return {0, -length};
    default: return {};
    }
}

template <class Place>
void Move(Place& place, TPoint step) {
    place.X += step.X;
    place.Y += step.Y;
}

int ToPercent(int coordinate) {
    return Round(100.0 * coordinate / (sysMapCoordinatesCoeff < 1 ? 100 : sysMapCoordinatesCoeff));
}

} // namespace

void ShowRegionPlace(int region, int slot, TPoint place) {
    TCoo& shown = RegionDefs.Get(region)->DisplaySlots.at(slot);
    shown.X = place.X;
    shown.Y = place.Y;
    if (const TRegionCmn* record = GameSim->Regions->Fetch(region))
        for (TGroup* group : record->Groups) group->ResetCounterPositions();
}

void WriteRegionPlace(int region, int slot) {
    const TCoo& place = RegionDefs.Get(region)->DisplaySlots.at(slot);
    RegionDefs.EditDisplaySlot(region, slot, ToPercent(place.X), ToPercent(place.Y));
}

void MoveRegionCooSlot(int slot, int key) {
    const TRegionDef* region = GetEditedRegion();
    if (!region || !IsIndexOf(slot, region->DisplaySlots)) return;
    TPoint place{region->DisplaySlots[slot].X, region->DisplaySlots[slot].Y};
    Move(place, GetStep(key, PlaceStep));
    ShowRegionPlace(region->UID, slot, place);
    WriteRegionPlace(region->UID, slot);
}

void MoveDoodad(int index, int key) {
    TRegionDef* region = GetEditedRegion();
    if (!region || !IsIndexOf(index, region->Doodads)) return;
    TDoodad& doodad = region->Doodads[index];
    Move(doodad, GetStep(key, PlaceStep));
    const std::string path = FindRegionFile(*region);
    if (FileExists(path))
        TFileParser::WriteValue(path, Concat("Doodad", index),
                                Concat(doodad.DefUID, '|', ToPercent(doodad.X), '|', ToPercent(doodad.Y)));
    else
        ZekShowMessage("File " + path + " does not exist, can't edit doodad.");
}

void MoveDynGx(int index, int key) {
    const TRegionDef* region = GetEditedRegion();
    TRegionCmn* record = region ? GameSim->Regions->Fetch(region->UID) : nullptr;
    if (!record || index < 0) return;
    if (!IsIndexOf(index, record->DynImages))
        return SetStatusMessage(Concat("Only ", record->DynImages.size(), " Dyn Gx exists in region ", region->UID,
                                       " , so you can't edit index ", index),
                                ShownFor);
    TDynImage& image = record->DynImages[index];
    Move(image, GetStep(key, PictureStep));
    SetStatusMessage(Concat("DynGx Idx ", index, " x: ", image.X, "y: ", image.Y), ShownFor);
}

void SetHarborFacing(int facing) {
    constexpr int facings = 4;
    TRegionDef* region = GetEditedRegion();
    if (!region || facing < 0 || facing >= facings) return;
    region->SprFacing = facing;
    if (const std::string path = region->GetEditorFilePath(); FileExists(path))
        TFileParser::WriteValue(path, "SprFacing", std::to_string(facing));
}
