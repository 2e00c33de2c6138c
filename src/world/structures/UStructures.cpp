// Creating a structure, what its definition says of it, and its state.
#include "world/structures/UStructures.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UGuard.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// Cities and forts get a larger picture every so many levels.
constexpr int LevelsPerPicture = 7;

} // namespace

TStructureStruc InitStructureStruc(int defUID, int factionUID) {
    TStructureStruc record;
    record.DefUID = defUID;
    record.FactionUID = factionUID;
    return record;
}

std::unique_ptr<TStructure> TStructure::Create(TStructures* owner, const TStructureStruc& record) {
    const TStrucDef* def = StrucDefs.Get(record.DefUID);
    if (!def) return nullptr;
    if (record.FactionUID < 0 || (record.UID < 0 && record.UID != NewUID)) {
        LogMsg({"TStructure.Create", record.FactionUID < 0
                                         ? "Initialization failure on structure creation, FactionUID data"
                                         : "Initialization failure on structure creation, UID data"},
               Critical);
        return nullptr;
    }

    auto structure = std::make_unique<TStructure>();
    structure->DefUID = record.DefUID;
    structure->FactionUID = record.FactionUID;
    structure->LinkFaction();
    structure->Style = structure->GetStyle();
    if (!structure->Faction) {
        LogMsg({"TStructure.Create", "Faction not found, for UID", record.FactionUID}, Error);
        return nullptr;
    }

    structure->Owner = owner;
    structure->Supplied = 1;
    structure->SetLevel(record.Level);
    structure->BuildDaysLeft =
        record.NotStarted ? def->Cost.Days : Round((100.0 - record.BuiltPercent) * def->Cost.Days / 100);
    structure->Name = record.Name == GenName ? structure->Faction->GetNewStrucName(*def) : record.Name;
    structure->SecondText = record.SecondText;
    structure->UID = MakeGameUID(record.UID);
    if (structure->Name == "InvalidString")
        LogMsg({"TStructure.Create", "Incomplete initialization on structure creation, no name"}, Warning);
    return structure;
}

std::unique_ptr<TStructure> TStructure::Clone(const TStructure& source) {
    auto copy = std::make_unique<TStructure>(source);
    copy->UID = MakeGameUID();
    copy->Owner = nullptr;
    copy->DestroyMark = false;
    copy->FittedName.clear();
    copy->LinkFaction();
    return copy;
}

const TStrucDef& TStructure::GetDef() const {
    return Need(StrucDefs.Get(DefUID), "structure definition");
}

void TStructure::SetFaction(int factionUID) {
    if (factionUID == FactionUID) return;
    FactionUID = factionUID;
    LinkFaction();
    Style = GetStyle();
}

void TStructure::LinkFaction() {
    Faction = FactionUID == 0 ? GameSim->PlayerFaction : GameSim->Factions->GetFactionByUID(FactionUID);
    if (Faction) FactionDefUID = Faction->DefUID;
}

int TStructure::GetRegionUID() const {
    return Owner ? Owner->RegionUID : NoUID;
}

TRegion* TStructure::GetRegion() const {
    if (GetRegionUID() == NoUID) return nullptr;
    TRegion* view = Faction ? Faction->Regions->Find(GetRegionUID()) : nullptr;
    if (!view) LogMsg({"TStructure.GetRegion", "Erroneous Logic, no region found"}, Error);
    return view;
}

TRegionCmn& TStructure::GetRecord() const {
    return Need(GameSim->Regions->Fetch(GetRegionUID()), "region of the structure");
}

int TStructure::GetStyle() {
    return Faction && FactionUID != NoUID && !GameSim->ReplayMode ? Faction->GetFacStyle() : Style;
}

std::string TStructure::GetImageName(int style) {
    if (style == -1) {
        const TRegionCmn* record = GameSim->Regions->Fetch(GetRegionUID());
        style = record ? record->CityStyle : 0;
    }
    const std::string styleText = Concat(style <= 9 ? "0" : "", style);
    const std::string& pattern = inoUseNewWindowsCW ? GetDef().PanelImage : GetDef().Bitmap;
    if (IsCity()) return FormatLocal(pattern, {styleText, Level / LevelsPerPicture + 1, GetStyle()});
    if (IsFort()) return FormatLocal(pattern, {styleText});
    return FormatLocal(pattern, {IsDepot() || IsHarbor() ? Level : style});
}

const std::string& TStructure::GetFittedName(std::string_view font, int width) const {
    if (FittedName.empty()) FittedName = FitTextToWidth(Name, font, width);
    return FittedName;
}

bool TStructure::IsNotStarted() const {
    return BuildDaysLeft > 0 && BuildDaysLeft == GetDef().Cost.Days;
}

bool TStructure::IsUnderConstruction() const {
    return !IsBuilt() && !IsNotStarted();
}

bool TStructure::IsFullyBreached() const {
    return IsFort() ? Breaches >= Level : Breaches > 0;
}

bool TStructure::IsBelowNoRazeLevel() const {
    return Level < GetDef().NoRazeLevel;
}

void TStructure::SetLevel(int level) {
    Level = Clamp(level, 1, GetDef().MaxLevel);
}

bool TStructure::IsActive() const {
    if (GetDef().IsSpecial()) Active = 1;
    return Active == 1;
}

void TStructure::UpdateActiveState(Activate activate) {
    if (GetDef().IsSpecial() || (activate == Activate::Yes && IsBuilt()))
        Active = 1;
    else if (activate == Activate::No)
        Active = 0;
}
