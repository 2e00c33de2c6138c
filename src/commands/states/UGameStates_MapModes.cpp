// The modes of the map: each shows other panels, and some have a sub-mode.
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UTooltips.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

struct TMapMode {
    TGameState State;
    const std::string& Status; ///< shown when it opens
    std::string_view SubModeSound;
    /// Shown when it is opened once more, which switches the sub-mode. Modes without them have no switch.
    const std::string* Name = nullptr;
    const std::string* SubModeName = nullptr;
    std::string_view ListPanel = {}; ///< begins at its top each time
};

namespace {

const TMapMode Modes[] = {
    {stMilitary, strMilitaryModeStatus, "$sndToMilitarySubState", &strMilitaryModeStatus, &strBuildingSubModeStatus,
     "STACKWIN"},
    {stEconomy, strEconomyModeStatus, "$sndToEconomySubState", &strEconomyMode, &strBuildingSubModeStatus, "ECONWIN"},
    {stCommercial, strCommerceModeStatus, "$sndToCommercialSubState"},
    {stColonial, strColonialModeStatus, "$sndToColonialSubState", &strColonialMode, &strColonialSubModeStatus,
     "COLONIALWIN"},
    {stDiplomacy, strDiplomacyModeStatus, "$sndToDiplomacySubState", &strDiplomacyMode, &strDiplomacySubModeStatus,
     "DIPLOWIN"},
    {stSocial, strSocialModeStatus, "$sndToSocialSubState", nullptr, nullptr, "SOCIALWIN"},
};

constexpr int CloseView = 50; ///< percent

std::string_view GetSubModeSound(const TMapMode& mode) {
    const TFaction* player = GameSim ? GameSim->PlayerFaction : nullptr;
    if (mode.State == stColonial && player && player->GetTag() == "USA") return "$sndToColonialSubStateUS";
    return mode.SubModeSound;
}

/// The player has opened the mode that is open already.
void SwitchSubMode(const TMapMode& mode, bool& subMode) {
    // The new windows have a panel for the units that can be raised.
    const bool hasPanel = mode.State == stMilitary && Windows.Find(stGUIRecruitPanel);
    if (hasPanel) {
        GameStates.Toggle(stGUIRecruitPanel);
    } else if (mode.Name) {
        subMode = !subMode;
        SetStatusMessage(subMode ? *mode.Name + " " + *mode.SubModeName : *mode.Name);
        ScrollToTop(mode.ListPanel); // which now shows something else
    }
    Display().PlaySound("$sndLever");
    if (hasPanel ? GameStates.IsInState(stGUIRecruitPanel) : subMode) Display().PlaySound(GetSubModeSound(mode));
    if (mode.State == stMilitary) {
        Screen.Selection.DetailElement = nullptr;
        GameStates.Show(stModelDetail, false);
    }
}

/// The windows that stand round the map in that mode.
void ArrangeMapWindows(int mode) {
    GameStates.Show(stArmyOutliner, mode == stMilitary && inoArmyOutlinerStatus > 0);
    for (const int bar : {stTopBarUpg, stGUITopLeft, stGUITopRight, stGUIBottomLeft}) GameStates.Show(bar, true);
    // Its buttons follow the mode.
    if (TGUIWindow* topBar = Windows.Find(stTopBarUpg)) topBar->Update();
    GameStates.CloseAll({stGUIStructuresPanel, stGUIRecruitPanel});
    GameStates.Show(stGUIDecisionsPanel, mode == stSocial);
    if (mode != stSocial) GameStates.BringMessagesBack();
}

/// Between two points of the map.
struct TVisit {
    TPoint From, To;
};
TVisit ColonialVisit;

/// They lie overseas: whoever sees none is shown the nearest to his capital.
void FindColonies() {
    const TRegion* home = GameSim->PlayerFaction ? GameSim->PlayerFaction->Territory.CapitalRegion : nullptr;
    if (!home) return;
    const auto distance = [home](const TRegionDef* land) { return RegionDefs.GetDistance(home->UID, land->UID); };
    const TRegionDef* nearest = nullptr;
    for (const TRegionDef* land : RegionDefs) {
        if (!GameSim->Regions->IsColonialRegion(land->UID)) continue;
        if (!RenderInfos.IsPointOutOfView(land->XC, land->YC)) return;
        if (!nearest || distance(land) < distance(nearest)) nearest = land;
    }
    if (!nearest) return;
    // In the middle between the classic bars and the list of messages.
    constexpr int bars = 92;
    const TFrontEndDef* messages = inoUseNewWindowsCW ? nullptr : FrontEnds.GetFED("MESSAGES", false);
    const int shift = messages ? (messages->GetHeight() - bars) / 2 * 100 / RenderInfos.Zoom : 0;
    Display().CentreMap(nearest->XC, nearest->YC + shift);
    if (Screen.Map.Jump) ColonialVisit = {{RenderInfos.CentreX, RenderInfos.CentreY}, Screen.Map.Jump->Middle};
}

/// Back to where he was, if he has only had a look.
void LeaveColonies() {
    constexpr int rounding = 2;
    const auto& [from, to] = std::exchange(ColonialVisit, {});
    const bool isThere =
        std::abs(RenderInfos.CentreX - to.X) <= rounding && std::abs(RenderInfos.CentreY - to.Y) <= rounding;
    if (isThere && from != to) Screen.Map.Jump = {.Middle = from};
}

} // namespace

bool TGameStatesHandler::ShowMapMode(int state, bool open) {
    const auto* mode = std::ranges::find(Modes, state, &TMapMode::State);
    if (mode == std::end(Modes)) return false;
    if (!open) {
        if (IsInState(state)) CloseMapMode(*mode);
    } else if (state == stMilitary || inoEnableMultiMode) {
        IsInState(state) ? SwitchSubMode(*mode, BuildingSubMode) : OpenMapMode(*mode);
    }
    return true;
}

void TGameStatesHandler::OpenMapMode(const TMapMode& mode) {
    if (IsInSubState())
        Display().PlaySound("$sndLever");
    else
        HoldToolTips();
    for (const TMapMode& other : Modes) ShowMapMode(other.State, false);
    OpenStates.Set(mode.State, true);
    RenderInfos.MapInput = true;
    if (mode.State != stMilitary) SetSelGroup(nullptr); // its panel belongs to the armies
    ArrangeMapWindows(mode.State);
    if (mode.State == stColonial) FindColonies();
    // The panel of decisions says itself what to do, and the line above it would lie over the map.
    if (!IsInState(stGUIDecisionsPanel)) SetStatusMessage(mode.Status);
}

void TGameStatesHandler::CloseMapMode(const TMapMode& mode) {
    OpenStates.Set(mode.State, false);
    Screen.Status.TakeBack(mode.Status);
    if (mode.State != stCommercial) BuildingSubMode = false;
    if (mode.State == stMilitary) Show(stArmyOutliner, false);
    if (mode.State == stEconomy) UnSelectStructure();
    if (mode.State == stColonial) LeaveColonies();
    if (mode.State == stSocial) Show(stGUIDecisionsPanel, false);
    ScrollToTop(mode.ListPanel);
}

bool TGameStatesHandler::IsEconomicSubState() {
    return IsInSubState() && !IsInState(stMilitary);
}

bool TGameStatesHandler::IsZoomedOut() {
    return RenderInfos.Zoom < CloseView;
}

bool TGameStatesHandler::IsZoomedIn() {
    return !IsZoomedOut();
}

TGameStatesHandler::Planning TGameStatesHandler::GetPlanning() const {
    using enum Planning;
    if (inoUseNewWindowsCW && IsInState(stGUIRecruitPanel)) return Recruits;
    if (inoUseNewWindowsCW && IsInState(stGUIDecisionsPanel)) return Decisions;
    if (!IsBuildingSubMode()) return Nothing;
    if (IsInState(stMilitary)) return Recruits;
    if (IsInState(stEconomy)) return Buildings;
    return IsInState(stColonial) || IsInState(stDiplomacy) || IsInState(stSocial) ? Decisions : Nothing;
}

void TGameStatesHandler::SetSubMode(int state) {
    if ((state == stDiplomacy || state == stSocial) && IsInState(state)) BuildingSubMode = true;
}

void TGameStatesHandler::ShowRecruits() {
    if (Windows.Find(stGUIRecruitPanel)) return Show(stGUIRecruitPanel, true);
    UnSelectGameElt(); // its units take the same place
    if (!IsInState(stMilitary)) ToState(stMilitary);
    if (GetPlanning() != Planning::Recruits) ToState(stMilitary); // once more, which switches to them
}

void TGameStatesHandler::ReturnToMap() {
    const TGameState mode = std::exchange(LeftMode, stMilitary);
    if (!IsInSubState()) ToState(mode);
}
