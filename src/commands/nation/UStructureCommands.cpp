// Orders to the structures of a region, and the clicks in the panels that list them and what can be built.
#include "commands/nation/UStructureCommands.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/nation/UShortfall.h"
#include "commands/states/UGameStates.h"
#include "factions/UOrderChecks.h"
#include "foundation/display/UDisplay.h"
#include "gui/UFrontEnd.h"
#include "rules/URegionDecisionsDef.h"

bool MayTearDown(const TStructure& structure) {
    const TFaction* player = GameSim->PlayerFaction;
    return player && CanTearDown(*player, structure);
}

void ToggleDestroyOrder(TStructure& structure) {
    if (IsHosting() || !MayTearDown(structure)) return;
    if (structure.IsNotStarted()) {
        if (Screen.Selection.Structure == &structure) Screen.Selection.Structure = nullptr;
        GameSim->PlayerFaction->Regions->At(structure.GetRegionUID()).RemoveStructure(structure);
        GameSim->PlayerFaction->RecountStructures();
        Display().PlaySound("$sndDestroyRailOrder");
    } else {
        structure.SetToBeRazed(!structure.IsToBeRazed());
        Display().PlaySound(structure.IsToBeRazed() ? "$sndDestroyRailOrder" : TickSound);
    }
    UpdateAfterOrder();
}

TStructure* FindOrderedStructure(int region) {
    TStructure* last = nullptr;
    if (RegionDefs.IsRegion(region))
        for (TStructure* structure : GameSim->Regions->GetItem(region).Structures)
            if (structure->Faction == GameSim->PlayerFaction && structure->IsNotStarted()) last = structure;
    return last;
}

bool TakeBackStructure(int region) {
    TStructure* structure = FindOrderedStructure(region);
    if (IsHosting() || !structure) return false;
    const std::string name = structure->Name;
    UnSelectStructure();
    ToggleDestroyOrder(*structure);
    SetStatusMessage(FormatLocal(GetLocalString("strStrucTakenBack"), {name, RegionDefs.Get(region)->Name}));
    return true;
}

// --- Which one is meant

void SelectStructure(TStructure& structure) {
    Screen.Selection.Structure = &structure;
    Screen.Selection.Region = GameSim->PlayerFaction->Regions->Fetch(structure.GetRegionUID());
    if (!IsInShownPart(structure)) Screen.Pages.Countryside = !Screen.Pages.Countryside;
}

void UnSelectStructure() {
    Screen.Selection.Structure = nullptr;
    Screen.Selection.Region = nullptr;
    GameStates.Show(stGUIStructuresPanel, false); // it lists what stands in that region
}

bool IsInShownPart(const TStructure& structure) {
    return Screen.Pages.Countryside ? !structure.IsInCityScape() : !structure.IsInCountrySide();
}

void LookAtStructuresOf(int region) {
    const TFaction* player = GameSim->PlayerFaction;
    UnSelectStructure();
    if (!player || !RegionDefs.IsRegion(region) || !player->IsRegionKnown(region)) return;
    const TStructureList& structures = GameSim->Regions->GetItem(region).Structures;
    if (TStructure* main = structures.GetMainStructure()) SelectStructure(*main);
}

// --- Clicks in the panels

namespace {

/// The lists are of definitions; which of them shows depends on the mode of the map.
template <class Defs, class Def>
void ChooseDef(const std::vector<int>& rows, int row, const Defs& defs, const Def*& chosen) {
    if (IsIndexOf(row, rows))
        chosen = defs.TryGet(rows[row]);
    else
        LogMsg({"TGameSim.DispatchEvent", "Erroneous logic for WidgetSelect"}, Error);
}

TStructure* FindStructureOfRow(int row) {
    const std::vector<int>& shown = Screen.Rows.Structures;
    const TRegion* region = Screen.Selection.Region;
    return region && IsIndexOf(row, shown) ? region->GetCmn().Structures.FindByUID(shown[row]) : nullptr;
}

/// Only the player's own; it is selected at once.
TStructure* TakeStructureOfRow(int row) {
    TStructure* structure = FindStructureOfRow(row);
    if (!IsLeftClick() || !structure || structure->Faction != GameSim->PlayerFaction) return nullptr;
    SelectStructure(*structure);
    return structure;
}

After OrderUpgradeOfRow(int row, int path) {
    if (TStructure* structure = TakeStructureOfRow(row)) OrderUpgrade(*structure, path);
    return After::Stop;
}

} // namespace

void OrderUpgrade(TStructure& structure, int path) {
    TFaction& player = *GameSim->PlayerFaction;
    const bool isOrdered = structure.UpgradeOrder == path;
    const TDoubleList price = player.GetUpgradeCost(structure.DefUID, path);
    if (!isOrdered && !player.HasBalanceList(price))
        return RefuseToPay(GetLocalString("strNotEnoughAssetsUpgrade"), ResourceListToCostRecord(price));
    structure.UpgradeOrder = isOrdered ? UpgradePath::None : path;
    UpdateAfterOrder();
    PlayTick();
}

After ClickListRow(int row) {
    TSelection& selection = Screen.Selection;
    const TPanelRows& rows = Screen.Rows;
    const bool isChoosing = GameStates.IsBuildingSubMode();
    PlayTick();
    if (GameStates.IsInState(stEconomy) && !isChoosing) {
        if (TStructure* structure = FindStructureOfRow(row)) SelectStructure(*structure);
    } else if (GameStates.IsInState(stEconomy)) {
        ChooseDef(rows.Buildings, row, StrucDefs, selection.Building);
    } else if (GameStates.IsInState(stMilitary)) {
        ChooseDef(rows.Recruits, row, UnitDefs, selection.Recruit);
    } else {
        ChooseDef(rows.Decisions, row, RgnDecisionDefs, selection.Decision);
    }
    return After::Stop;
}

After SwitchStructure(int row) {
    TStructure* structure = TakeStructureOfRow(row);
    if (!structure) return After::Stop;
    if (!structure->IsBuilt() || structure->IsToBeRazed()) {
        const int region = structure->GetRegionUID();
        ToggleDestroyOrder(*structure);
        if (!Screen.Selection.Structure) LookAtStructuresOf(region);
    } else if (structure->GetPopBehaviourProdCoeff() == 0) {
        SetStatusMessage(GetLocalString("strStrucNoReactivateStrike"));
        PlayTick();
    } else {
        structure->UpdateActiveState(structure->IsActive() ? Activate::No : Activate::Yes);
        UpdateAfterOrder();
        PlayTick();
    }
    return After::Stop;
}

After UpgradeStructure(int row) {
    return OrderUpgradeOfRow(row, UpgradePath::First);
}

After UpgradeStructureOtherwise(int row) {
    return OrderUpgradeOfRow(row, UpgradePath::Second);
}

After FilterBuildings(int filter) {
    if (GameStates.IsBuildingSubMode())
        Screen.Pages.Buildings = filter;
    else
        Screen.Pages.Countryside = filter == 1;
    if (TFrontEndDef* panel = FrontEnds.GetFED("ECONWIN", false)) panel->SetScrollPos(0);
    PlayTick();
    return After::Stop;
}
