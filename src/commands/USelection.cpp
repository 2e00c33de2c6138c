// Finding the object behind an element, and selecting it.
#include "commands/USelection.h"

#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/clicks/UDrops.h"
#include "commands/forces/URegionPick.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UTooltips.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

namespace {

// --- The object behind an element

/// A force can be gone while the last frame still shows it. That is no reason to end the game, as a critical line does.
template <class Object>
Object* FoundOrReported(Object* object, const char* asker, std::string_view complaint, const TGameElt& elt,
                        LogLevel level = Warning) {
    if (!object) LogMsg({asker, complaint, elt.UID, elt.EltType, elt.Parent, elt.Supar, elt.Picture}, level);
    return object;
}

constexpr std::string_view NoFaction = "Faction not found, (GME UID/EltType/Parent/Supar/BmpID):";
constexpr std::string_view NoGroup = "Group definition not found, (GME UID/EltType/Parent/Supar/BmpID):";
constexpr std::string_view NoUnit = "Unit definition not found, (GME UID/EltType/Parent/Supar/BmpID):";
constexpr std::string_view NoStructure = "Structure definition not found, (GME UID/EltType/Parent/Supar/BmpID):";

TFaction* FactionOf(const TGameElt& elt, int uid, const char* asker) {
    return FoundOrReported(GameSim->Factions->GetFactionByUID(uid), asker, NoFaction, elt, Critical);
}

bool IsPlayer(int factionUID) {
    return GameSim->PlayerFaction && GameSim->PlayerFaction->UID == factionUID;
}

// --- Selecting

void CentreMapOn(TPoint point) {
    const TGameSim::MapExtent& bounds = GameSim->MapBounds;
    const bool inside =
        point.X > bounds.Left && point.X < bounds.Right && point.Y > bounds.Top && point.Y < bounds.Bottom;
    if (GameSim->DefaultMapBounds || inside) Display().CentreMap(point.X, point.Y);
}

int SelectGroup(TGroup* clicked) {
    if (!clicked) return NoUID;
    TGroup* group = clicked;
    if (TGroup* selected = GetSelGroup(); selected && RenderInfos.Ctrl) {
        TFaction* owner = selected->GetFaction();
        if (!owner) {
            LogMsg({"TGameSim.SelectGameElt", "Unable to fetch parent faction"}, Critical);
            return NoUID;
        }
        group = owner->GetNextGroup(*selected);
    }
    SetSelGroup(group);
    Screen.Selection.DetailUnit = group && !group->IsEmpty() ? group->GetUnit(0) : nullptr;
    Screen.Selection.UnitPicked = false; // he looks at the whole force again
    return group ? group->UID : NoUID;
}

int SelectGroupOf(const TGameElt& elt) {
    return SelectGroup(GetGroupFromGME(elt));
}

/// The first group that a click on the structure means: a fleet in its harbour, or whoever shelters in it. Those of the
/// player come before those of its owner.
TGroup* FindGroupInside(const TGameElt& elt) {
    const TStructure* harbor = GameSim->Regions->GetHarborStructure(elt.Parent);
    const bool isHarbor = harbor && harbor->UID == elt.UID;
    const auto inside = [&](const TGroup* group) { return isHarbor ? group->IsInHarbor() : group->IsSheltered(); };
    for (const TFaction* faction : {GameSim->PlayerFaction, GameSim->Factions->GetFactionByUID(elt.Supar)}) {
        const TRegion* view = faction ? faction->Regions->Find(elt.Parent) : nullptr;
        if (TGroup* group = view ? FirstWhere(view->Groups, inside) : nullptr) return group;
    }
    return nullptr;
}

void TellThatNobodyIsInside(const TGameElt& elt) {
    const TRegionCmn& region = GameSim->Regions->GetItem(elt.Parent);
    const TStructure* structure = region.Structures.FindByUID(elt.UID);
    if (!structure || !IsPlayer(elt.Supar) || GetSelGroup()) return;
    const bool isHarbor = structure == GameSim->Regions->GetHarborStructure(elt.Parent);
    SetStatusMessage(FormatLocal(GetLocalString(isHarbor ? "strNobodyInHarbour" : "strNobodyInside"),
                                 {isHarbor ? region.Name : structure->Name}));
}

void OpenStructuresOf(int region) {
    if (!inoUseNewWindowsCW) return;
    Screen.Selection.Region = GameSim->PlayerFaction->Regions->Fetch(region);
    GameStates.Show(stGUIStructuresPanel, true);
    Display().RefreshWindow("TGUIStructuresPanel");
}

int SelectStructure(const TGameElt& elt) {
    if (elt.Parent == NoUID || elt.Supar == NoUID || !GameSim->PlayerFaction) return elt.UID;
    if (RenderInfos.Ctrl) {
        OpenStructuresOf(elt.Parent);
    } else if (TGroup* group = FindGroupInside(elt)) {
        Display().PlaySound("$sndTab");
        return SelectGroup(group);
    } else {
        TellThatNobodyIsInside(elt);
    }
    return elt.UID;
}

int SelectUnit(const TGameElt& elt) {
    TUnit* unit = GetUnitFromGME(elt);
    TGroup* group = unit ? unit->GetParentGroup() : nullptr;
    if (!group) return NoUID;
    SetSelGroup(group);
    Screen.Selection.DetailUnit = unit;
    if (RenderInfos.Ctrl)
        OnMultiSelect(unit->UID);
    else if (RenderInfos.Shift)
        SelectUnitsUpTo(*unit);
    else if (IndexOfSelUnit(*unit) < 0)
        Screen.Selection.Units = {unit};
    Screen.Selection.UnitPicked = true;
    Display().RefreshWindow("TGUIStackPanel");
    Display().RefreshWindow("TGUIInspector");
    return elt.UID;
}

int SelectMessage(const TGameElt& elt) {
    TGameEvent* message = FindListedMessage(IndexOfSlot(PanelSlot::MessageRow, elt.UID));
    if (!message) return elt.UID;
    // An open question would lose what it asks.
    if (std::exchange(Screen.Selection.Message, message) != message) GameStates.Show(stMultiChEvt, false);
    if (message->GetRegionX() >= 0) CentreMapOn({message->GetRegionX(), message->GetRegionY()});
    if (elt.UID == Screen.Selection.LastClickedUID) OnMessageDoubleClic(*message);
    return elt.UID;
}

int SelectElement(const TGameElt& elt) {
    if (TSubUnit* element = GetSubUnitFromGME(elt)) ToggleUnitDetail(*element);
    return elt.UID;
}

int SelectModel(const TGameElt& elt) {
    if (inoModelDetailsStyle <= 0) return elt.UID;
    if (const TModel* model = GetSubModelFromGME(elt)) ToggleModelDetail(*model);
    return elt.UID;
}

/// While a card is dragged, the map tells where that unit can be raised.
int SelectRecruit(const TGameElt& elt) {
    if (const TUnitDef* def = UnitDefs.TryGet(GetDefOfCard(elt))) {
        Screen.Selection.Recruit = def;
        Display().RefreshWindow("TGUIRecruitPanel");
    }
    return elt.UID;
}

struct TSelectRow {
    std::string_view EltType;
    int (*Select)(const TGameElt&); ///< gives the UID that a drag carries
};

/// What a click on each kind of element selects; on all others, nothing.
constexpr TSelectRow SelectRows[] = {
    {EltType::Group, SelectGroupOf},   {EltType::Structure, SelectStructure}, {EltType::Unit, SelectUnit},
    {EltType::Message, SelectMessage}, {EltType::SubUnit, SelectElement},     {EltType::SubModel, SelectModel},
    {EltType::UnitDef, SelectRecruit},
};

// --- Whether a click selects

enum class Answer { Yes, No, Never };

/// Also in the town or port of an ally.
bool HasForcesInside(int region) {
    const TRegion* view = GameSim->PlayerFaction ? GameSim->PlayerFaction->Regions->Find(region) : nullptr;
    return view && AnyWhere(view->Groups, [](const TGroup* group) { return IsGroupInside(*group); });
}

Answer Allow(bool allowed) {
    return allowed ? Answer::Yes : Answer::No;
}

Answer MaySelectForceOf(int factionUID) {
    const TFaction *owner = GameSim->Factions->GetFactionByUID(factionUID), *player = GameSim->PlayerFaction;
    return Allow(IsPlayer(factionUID) || (player && owner && player->ReceivesIntelFrom(*owner)));
}

Answer MaySelectStructure(const TGameElt& elt) {
    if (!inoUseNewWindowsCW) return Allow(elt.Supar == NoUID || IsPlayer(elt.Supar));
    if (RenderInfos.Ctrl) return Answer::Yes;
    if (!RegionDefs.IsRegion(elt.Parent)) return Answer::No;
    const TFaction* owner = GameSim->Regions->GetStructureOwner(elt.Parent);
    return Allow((owner && owner == GameSim->PlayerFaction) || HasForcesInside(elt.Parent));
}

/// No can be overridden for debugging, Never cannot.
Answer MaySelect(const TGameElt& elt) {
    const bool isForce = elt.EltType == EltType::Group, isUnit = elt.EltType == EltType::Unit;
    if ((isForce || isUnit) && Screen.ActiveWindowUID != NoUID) return Answer::Never;
    if (isForce) return MaySelectForceOf(elt.Parent);
    if (isUnit) return Allow(IsPlayer(elt.Supar));
    if (elt.EltType == EltType::UnitDef) return Allow(elt.Supar == NoUID || IsPlayer(elt.Supar));
    return elt.EltType == EltType::Structure ? MaySelectStructure(elt) : Answer::Yes;
}

/// The messages give way to the selected group, and come back when it is left.
void ArrangeMessageWindows() {
    const bool isOnMap = GameStates.IsInSubState(), hasGroup = isOnMap && GetSelGroup();
    GameStates.Show(stGUIStackPanel, false);
    GameStates.Show(stGUIStackPanel, hasGroup);
    if (!isOnMap || hasGroup) {
        GameStates.CloseAll(MessagePanels);
        GameStates.Show(stGUICustomReport, false);
    }
    GameStates.CloseAll(PanelsBelowMap);
    if (isOnMap && !hasGroup) GameStates.BringMessagesBack();
}

/// In the panel of the selected force. The classic one stays where it is while it lists what can be raised.
void ScrollToFirstUnit() {
    const bool listsUnits = !inoUseNewWindowsCW && !GameStates.IsBuildingSubMode();
    if (TFrontEndDef* stack = listsUnits ? FrontEnds.GetFED("STACKWIN", false) : nullptr) stack->SetScrollPos(0);
    const TGUIWindow* panel = Windows.Find(stGUIStackPanel);
    if (panel && panel->GetRoot()) panel->GetRoot()->SetScrollPos(0);
}

const TGameEvent* GetMessageBeside(const TGameEvent& message, int step) {
    if (!GameSim->PlayerFaction) return nullptr;
    const TGameEvents& log = *GameSim->PlayerFaction->Events;
    const auto found = std::ranges::find(log, &message);
    if (found == log.end()) return nullptr;
    const int index = int(found - log.begin()) + step;
    return index >= 0 && index < log.Count() ? log.Get(index) : nullptr;
}

} // namespace

TGroup* GetGroupFromGME(const TGameElt& elt) {
    constexpr const char* asker = "TGameSim.GetGroupFromGME";
    const TFaction* faction = FactionOf(elt, elt.Parent, asker);
    return faction ? FoundOrReported(faction->GetGroupByUID(elt.UID), asker, NoGroup, elt) : nullptr;
}

TUnit* GetUnitFromGME(const TGameElt& elt) {
    constexpr const char* asker = "TGameSim.GetUnitFromGME";
    const TFaction* faction = FactionOf(elt, elt.Supar, asker);
    TGroup* group = faction ? FoundOrReported(faction->GetGroupByUID(elt.Parent), asker, NoGroup, elt) : nullptr;
    return group ? FoundOrReported(group->GetUnitByUID(elt.UID), asker, NoUnit, elt) : nullptr;
}

TSubUnit* GetSubUnitFromGME(const TGameElt& elt) {
    constexpr const char* asker = "TGameSim.GetSubUnitFromGME";
    const TFaction* faction = FactionOf(elt, elt.Supar, asker);
    TUnit* unit = faction ? FoundOrReported(faction->GetUnitByUID(elt.Parent), asker, NoUnit, elt) : nullptr;
    return unit ? unit->GetByUID(elt.UID) : nullptr;
}

const TModel* GetSubModelFromGME(const TGameElt& elt) {
    constexpr const char* asker = "TGameSim.GetSubUnitFromGME";
    if (!FactionOf(elt, elt.Supar, asker)) return nullptr;
    return FoundOrReported(UnitDefs.Get(elt.Parent), asker, NoUnit, elt) ? Models.Get(elt.UID) : nullptr;
}

TStructure* GetStrucFromGME(const TGameElt& elt) {
    constexpr const char* asker = "TGameSim.GetStrucFromGME";
    if (!GameSim->Factions->GetFactionByUID(elt.Supar)) {
        LogMsg({asker, "Faction not found"}, Critical);
        return nullptr;
    }
    const TRegionCmn* region = GameSim->Regions->Fetch(elt.Parent);
    return FoundOrReported(region ? region->Structures.FindByUID(elt.UID) : nullptr, asker, NoStructure, elt);
}

bool CanSelectGameElt(const TGameElt& elt) {
    // A click on the map paints what an ally is asked for.
    if (IsHosting() || GameStates.IsInState(stReplay) || GameStates.IsInState(stGUIAllyRequest)) return false;
    const Answer answer = MaySelect(elt);
    if (answer != Answer::No) return answer == Answer::Yes;
    if (!EditorMode && !AllAI && aiAutoTurnCount <= 0) return false;
    SetStatusMessage("Editor/ All AI mode : unauthorized selection overriden");
    if (elt.EltType == EltType::Group) GameSim->PlayerFaction = GameSim->Factions->GetFactionByUID(elt.Parent);
    return true;
}

int SelectGameElt(const TGameElt& elt) {
    return Guarded({"TGameSim.SelectGameElt", Critical}, NoUID, [&] {
        const auto row = std::ranges::find(SelectRows, std::string_view(elt.EltType), &TSelectRow::EltType);
        const int dragged = row == std::end(SelectRows) ? elt.UID : row->Select(elt);
        Screen.Selection.LastClickedUID = elt.UID;
        return dragged;
    });
}

void UnSelectGameElt() {
    SetSelGroup(nullptr);
    Screen.Selection.DetailUnit = nullptr;
    Screen.Selection.DetailElement = nullptr;
    Screen.Selection.Units.clear();
    Screen.Selection.DetailElementIndex = -1;
    Screen.Drag.EltUID = NoUID;
    const bool keepClosed =
        GameStates.IsEconomicSubState() ||
        (inoArmyOutlinerDefined && !GameStates.IsInState(stArmyOutliner) && GameStates.IsInState(stGUIAllyRequest));
    if (!keepClosed) GameStates.Show(stArmyOutliner, true);
    if (inoUseNewWindowsCW) GameStates.Show(stGUIStackPanel, false);
}

TGroup* GetSelGroup() {
    return Screen.Selection.Group;
}

TUnit* GetFirstSelUnit() {
    return Screen.Selection.Units.empty() ? nullptr : Screen.Selection.Units.front();
}

void SetSelGroup(TGroup* group) {
    TSelection& selection = Screen.Selection;
    if (group != selection.Group) {
        HoldToolTips(); // its panel shows
        GiveUpRegionPick();
        selection.Group = group;
        if (group && IsPlayer(group->FactionUID)) selection.LastGroupUID = group->UID;
        selection.Units.clear();
        selection.DetailUnit = nullptr;
        selection.DetailElementIndex = -1;
        ScrollToFirstUnit();
        if (group && !group->IsEmpty()) {
            Screen.Selection.UnitPicked = false;
            SelectSingleUnit(*group->GetUnit(0));
            group->CalcPathCosts();
            group->UpdateDisplay();
            for (TUnit* unit : group->Units) unit->UpdateCombinedInfo();
        }
    }
    if (inoUseNewMsgWindows) ArrangeMessageWindows();
}

void SelectSingleUnit(TUnit& unit) {
    Screen.Selection.Units = {&unit};
    Screen.Selection.DetailUnit = &unit;
}

void OnMultiSelect(int unitUID) {
    const TFaction* player = GameSim->PlayerFaction;
    TUnit* unit = player ? player->GetUnitByUID(unitUID) : nullptr;
    if (!unit) {
        LogMsg({"TGameSim.OnMultiSelect", "UID", unitUID, "is not a unit for faction", player ? player->GetName() : ""},
               Error);
        return;
    }
    std::vector<TUnit*>& units = Screen.Selection.Units;
    if (units.empty()) {
        LogMsg({"TGameSim.OnMultiSelect",
                "Erroneous logic, there must be at least one unit selected when accessing this function"},
               Error);
    } else if (!Contains(units, unit)) {
        units.push_back(unit);
        Screen.Selection.DetailUnit = unit;
    } else if (units.size() > 1) {
        std::erase(units, unit);
        Screen.Selection.DetailUnit = units.back();
    }
}

void SelectUnitsUpTo(TUnit& last) {
    std::vector<TUnit*>& selected = Screen.Selection.Units;
    const TGroup* group = last.GetParentGroup();
    if (!group || selected.empty() || selected.front()->GetParentGroup() != group) return SelectSingleUnit(last);
    TUnit* const first = selected.front();
    int from = group->Units.IndexOf(first), to = group->Units.IndexOf(&last);
    if (from > to) std::swap(from, to);
    selected = {first}; // the next range begins there as well
    for (int index = from; index <= to; ++index)
        if (TUnit* unit = group->GetUnit(index); unit != first) selected.push_back(unit);
}

bool AreUnitDetailsOpen() {
    constexpr int liesOnMap = 3;
    const TUnit* unit = Screen.Selection.DetailUnit;
    if (ArePanelsFolded() || !unit || unit->GetParentGroup() != GetSelGroup()) return false;
    TFrontEndDef* def = FrontEnds.GetFED("DETAILWIN", false);
    return Screen.Selection.UnitPicked || !def || def->GetParam(liesOnMap, false) == 0;
}

bool IsDetailLarge(const TFrontEndDef& panel, int elements) {
    constexpr int largeFrom = 1;
    const int least = panel.GetParam(largeFrom, false);
    return least > 0 && elements >= least;
}

int IndexOfSelUnit(const TUnit& unit) {
    const std::vector<TUnit*>& units = Screen.Selection.Units;
    const auto found = std::ranges::find(units, &unit);
    return found == units.end() ? -1 : int(found - units.begin());
}

const TFaction* FindForeignOwner(int region) {
    if (!RegionDefs.IsLandRegion(region)) region = RegionDefs.GetNearestLandRegion(region);
    const TFaction* owner = RegionDefs.IsRegion(region) ? GameSim->Regions->GetOwner(region) : nullptr;
    return owner == GameSim->PlayerFaction ? nullptr : owner;
}

namespace {

bool IsInPlay(const TGroup& group) {
    const TFaction* owner = group.GetFaction();
    return owner && owner->Groups.IndexOf(&group) >= 0;
}

bool IsInPlay(const TUnit& unit) {
    const TGroup* group = unit.GetParentGroup();
    return group && group->Units.IndexOf(&unit) >= 0 && IsInPlay(*group);
}

bool IsInPlay(const TSubUnit& element) {
    const TUnit* unit = element.GetUnit();
    return unit && unit->IndexOfSubUnit(element) >= 0 && IsInPlay(*unit);
}

template <class Force>
void ForgetIfGone(Force*& force) {
    if (force && !IsInPlay(*force)) force = nullptr;
}

} // namespace

void ForgetGoneForces() {
    TSelection& selection = Screen.Selection;
    ForgetIfGone(selection.DetailUnit);
    ForgetIfGone(selection.DetailElement);
    if (selection.Group && !IsInPlay(*selection.Group)) return UnSelectGameElt();
    const auto isGone = [&](const TUnit* unit) {
        return !IsInPlay(*unit) || unit->GetParentGroup() != selection.Group;
    };
    if (std::erase_if(selection.Units, isGone) == 0) return;
    if (selection.Units.empty() && !selection.Group->IsEmpty()) SelectSingleUnit(*selection.Group->GetUnit(0));
    for (std::string_view window : {"TGUIStackPanel", "TGUIInspector"}) Display().RefreshWindow(window);
}

void SetActiveWindow(int uid) {
    // Closing a dialog sets the active window as well.
    static bool closing = false;
    if (!closing && Screen.ActiveWindowUID != NoUID && GameStates.IsInSubState() &&
        Screen.ActiveWindowUID != FrontEndUID("STRINGEDIT")) {
        ScopedValue whileClosing(closing, true);
        GameStates.CloseModalDialog();
    }
    Screen.ActiveWindowUID = uid;
}

const TGameEvent* GetPrevMessage(const TGameEvent& message) {
    return GetMessageBeside(message, -1);
}

const TGameEvent* GetNextMessage(const TGameEvent& message) {
    return GetMessageBeside(message, 1);
}
