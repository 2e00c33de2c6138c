// What each button does, and how it looks.
#include "commands/clicks/UButtonCommands.h"

#include "commands/UClickSounds.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/clicks/UDialogs.h"
#include "commands/clicks/UMapClicks.h"
#include "commands/clicks/UOverlayButtons.h"
#include "commands/forces/UNextForce.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/game/UPickers.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/program/UOptionTable.h"
#include "commands/program/UUpdate.h"
#include "commands/states/LedgerPages.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UArrivals.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

namespace {

// --- The commands of the buttons

/// Whoever turns to the map wants to see it. False when the mode was only covered by a page.
bool UncoverMapFor(int mode) {
    if (!IsLargeWindowOpen()) return true;
    GameStates.ClearMap(stArmyOutliner);
    return !GameStates.IsInState(mode);
}

void OpenMilitaryMode() {
    if (UncoverMapFor(stMilitary)) GameStates.ToState(stMilitary);
}

void OpenPeacefulMode(int state) {
    if (!UncoverMapFor(state)) return;
    UnSelectGameElt();
    GameStates.ToState(state);
}

/// Beside the new windows the panels of cards turn as those do: by a page, of which one card stays in view.
void ScrollByArrow(int frontEndUID, int direction) {
    const TFrontEndDef* panel = FrontEnds.GetFEDByUID(frontEndUID);
    const bool turnsPages = panel && inoUseNewWindowsCW && std::ranges::any_of(CardPanels, [&](std::string_view name) {
                                return FrontEndUID(name) == frontEndUID;
                            });
    ScrollFrontEnd(frontEndUID, direction * (turnsPages ? std::max(panel->Capacity - 1, 1) : 1));
}

void ToggleSocialMode() {
    if (!UncoverMapFor(stSocial)) return;
    if (GameStates.IsInState(stSocial)) return GameStates.ToState(stMilitary);
    GameStates.ToState(stSocial);
    GameStates.SetSubMode(stSocial);
}

void SeeAIFiles() {
    Screen.Pages.SeeAIFiles = !Screen.Pages.SeeAIFiles;
    Screen.Files = {}; // to be listed anew
    TFileParser::WriteValue(JoinPath(SettingsFolder, "Display.opt"), "SeeAIFiles", Screen.Pages.SeeAIFiles ? "1" : "0");
}

/// The number at the end of its name chooses the page.
void OpenLedger(const TButtonDef& button) {
    if (HasWindowForEachPage()) return GameStates.Toggle(stForcesList);
    const std::string_view name = button.UpAction;
    const bool choosesPage = !name.empty() && name.back() >= '0' && name.back() <= '9';
    if (!choosesPage && GameStates.IsInState(stLedger)) return GameStates.Show(stLedger, false);
    if (TFrontEndDef* ledger = FrontEnds.GetFED("LEDGER", false)) ledger->SetScrollPos(0);
    if (choosesPage) Screen.Pages.Ledger = std::clamp(name.back() - '0', 0, std::max(ledBookmarkNb - 1, 0));
    GameStates.Show(stLedger, true);
    Screen.Pages.GroupsListed = !GameSim->IsTutorial;
}

void ChangeOptionsPage(const TButtonDef& button) {
    if (const int page = FirstIntInString(button.UpAction); page >= 0) Screen.Pages.Options = page;
}

void RestoreShownOptions() {
    RestoreOptions(OptionPage(Screen.Pages.Options));
    KeepOptions();
}

struct TCommand {
    /// One click can run one command of each.
    enum Group { Game, Windows, Map } In;
    std::string_view Name;
    void (*Run)(const TButtonDef& button);
    /// Such a name only has to occur in that of the button, mostly with a number behind it.
    enum class Match { Whole, Part } Match = Match::Whole;

    bool Fits(std::string_view name) const { return Match == Match::Whole ? name == Name : ContainsStr(name, Name); }
};
constexpr auto Part = TCommand::Match::Part;

/// In this order. A command without a row does nothing.
constexpr TCommand Commands[] = {
    {TCommand::Game, "GeneralOptions", [](auto&) { GameStates.Show(stOptions, true); }},
    {TCommand::Game, "SaveGame", [](auto&) { OnSaveGame(RenderInfos.Ctrl ? AskForName::Yes : AskForName::No); }},
    {TCommand::Game, "QuitGame", [](auto&) { GameSim->GameLoaded ? AskWhetherToQuit() : QuitWithSplash(); }},
    {TCommand::Game, "Update", [](auto&) { LaunchUpdater(); }},
    {TCommand::Game, "ContinueGame", [](auto&) { ContinueGame(); }},
    {TCommand::Game, "NewGame", [](auto&) { PickFile(PickFor::NewGame); }},
    {TCommand::Game, "LoadGame", [](auto&) { PickFile(PickFor::LoadGame); }},
    {TCommand::Game, "SwitchMilitary", [](auto&) { OpenMilitaryMode(); }},
    {TCommand::Game, "SwitchEconomy", [](auto&) { OpenPeacefulMode(stEconomy); }},
    {TCommand::Game, "SwitchDiplomacy", [](auto&) { OpenPeacefulMode(stDiplomacy); }},
    {TCommand::Game, "SwitchColonial",
     [](auto&) {
         if (rulColonialMode == RuleMode::Advanced) OpenPeacefulMode(stColonial);
     }},
    {TCommand::Game, "EndTurn", [](auto&) { EndTurn(); }},
    {TCommand::Game, "ToVerdict", [](auto&) { ReturnToVerdict(); }},
    {TCommand::Game, "PlayOn", [](auto&) { PlayOn(); }},
    {TCommand::Game, "ToNewGames", [](auto&) { ShowNewGames(); }},
    {TCommand::Game, "ScrollLeft", [](auto& button) { ScrollByArrow(button.FrontEndUID, -1); }},
    {TCommand::Game, "ScrollRight", [](auto& button) { ScrollByArrow(button.FrontEndUID, 1); }},
    {TCommand::Game, "SeeAIFiles", [](auto&) { SeeAIFiles(); }},
    {TCommand::Game, "ToMainMenu", [](auto&) { GameStates.ToState(stMainMenu); }},
    {TCommand::Game, "ToSocial", [](auto&) { ToggleSocialMode(); }, Part},
    {TCommand::Windows, "ToLedger", OpenLedger, Part},
    {TCommand::Windows, "ToBuildMode", [](auto&) { GameStates.ToState(stMilitary); }, Part},
    {TCommand::Windows, "CancelAction", [](auto& button) { GameStates.Cancel(button.UID); }},
    {TCommand::Map, "MiniMapClick", [](auto&) { OnMinimapClick(); }},
    {TCommand::Map, "PolMiniMapClick", [](auto&) { OnMinimapClick(); }},
    {TCommand::Map, "ToFilter", [](auto& button) { SelectOverlay(button.UpAction); }, Part},
    {TCommand::Map, "ToUnitFilter", [](auto& button) { SelectMapFilter(button.UpAction); }, Part},
    {TCommand::Map, "Replay", [](auto&) { PickFile(PickFor::Replay); }},
    {TCommand::Map, "ToReplay", [](auto&) { ShowGameReplay(); }},
    {TCommand::Map, "StringEditOpen", [](auto&) { GameStates.Show(stStringEdit, true); }},
    {TCommand::Map, "ChangeOptionTab", ChangeOptionsPage, Part},
    {TCommand::Map, "RestoreOptions", [](auto&) { RestoreShownOptions(); }},
    {TCommand::Map, "PrevPageLedger", [](auto&) { StepLedgerPage(-1); }},
    {TCommand::Map, "NextPageLedger", [](auto&) { StepLedgerPage(1); }},
    {TCommand::Map, "Credits", [](auto&) { GameStates.Show(stCredits, true); }},
    {TCommand::Map, "Progress", [](auto&) { GameStates.Show(stProgress, true); }},
    {TCommand::Map, "ToBattleLog",
     [](auto&) {
         ReplayPause();
         GameStates.Show(stBattleLog, true);
     }},
    {TCommand::Map, "PrevGroupClick", [](auto&) { PrevGroupClick(); }, Part},
    {TCommand::Map, "NextGroupClick", [](auto&) { NextGroupClick(); }, Part},
    {TCommand::Map, "FoldPanels", [](auto&) { FoldPanels(true); }},
    {TCommand::Map, "UnfoldPanels", [](auto&) { FoldPanels(false); }},
    {TCommand::Map, "SentryOneTurn", [](auto&) { SentryOneTurn(); }, Part},
};

/// The host draws its frames from inside its loops, so the world must not change under it.
constexpr std::string_view CommandsWhileHosting[] = {"CancelAction", "ToBattleLog"};

void RunCommand(int uid) {
    if (uid < 0 || !Buttons.IsButton(uid)) return;
    const TButtonState state = GetBtnState(uid);
    if (state == TButtonState::Disabled || state == TButtonState::Hidden) return;
    const TButtonDef& button = *Buttons.Fetch(uid);
    if (IsHosting() && !Contains(CommandsWhileHosting, button.UpAction)) return;

    Display().PlaySoundIndex(button.ClickSound);
    for (const auto group : {TCommand::Game, TCommand::Windows, TCommand::Map}) {
        const auto found = std::ranges::find_if(
            Commands, [&](const TCommand& command) { return command.In == group && command.Fits(button.UpAction); });
        if (found != std::end(Commands)) found->Run(button);
    }
}

// --- Clicks on the places of the panels and of the map

struct TSlotCommand {
    PanelSlot Slot;
    After (*Run)(int index);
};

After ShowCapital(int) {
    const TFaction* player = GameSim->PlayerFaction;
    if (!player || !player->Territory.CapitalRegion) return After::Commands;
    GameStates.ShowOnMap(player->Territory.CapitalRegion->GetDef());
    PlayTick();
    return After::Stop;
}

After GoToNation(int region) {
    const TFaction* nation = FindForeignOwner(region);
    if (!GameStates.IsInState(stGUIDiplomacy)) Screen.Selection.DiplomacyTarget = nation ? nation->UID : NoUID;
    if (nation) {
        PlayTick();
        GameStates.Show(stGUIDiplomacy, true);
    } else if (Screen.Mouse.Button == 1 && GameStates.IsInState(stDiplomacy)) {
        GameStates.SetSubMode(stDiplomacy);
    } else {
        GameStates.ToState(stDiplomacy);
    }
    return After::Stop; // the selected force stays where it is
}

/// Nothing answers there while the ledger is closed.
template <auto Click>
After InLedger(int index) {
    if (GameStates.IsInState(stLedger)) Click(index);
    return After::Commands;
}

/// In the ledger, the UID of a definition stands for one more unit of it.
void ClickUnitDef(int uid) {
    if (GameStates.IsInState(stLedger) && UnitDefs.TryGet(uid)) RequestUnit(uid);
}

After ClickUnitName(int index) {
    const TGroup* group = GetCommandedGroup(); // that of an ally can be selected, but not its units
    if (!group || !IsIndexOf(index, group->Units)) return After::Stop;
    PlayTick();
    OnMultiSelect(group->GetUnit(index)->UID);
    return After::Stop;
}

/// The model window shows its elements one after the other, and closes after the last.
After ClickUnitSign(int index) {
    const TGroup* group = GetSelGroup();
    if (!group || !IsIndexOf(index, group->Units)) return After::Stop;
    TUnit& unit = *group->GetUnit(index);
    TSelection& selection = Screen.Selection;
    const int next = selection.DetailUnit == &unit ? selection.DetailElementIndex + 1 : 0;
    SelectSingleUnit(unit);
    selection.DetailElementIndex = next < unit.Count() ? next : -1;
    selection.DetailElement = nullptr;
    Display().PlaySound("$sndTab");
    if (selection.DetailElementIndex == -1)
        GameStates.Show(stModelDetail, false);
    else
        ToggleUnitDetail(*unit.GetSubUnit(next));
    return After::Stop;
}

template <auto Give>
After GiveOrder(int index) {
    PlayTick();
    Give(index);
    return After::Commands;
}

After ShowRecruitsFromTop() {
    if (TFrontEndDef* panel = FrontEnds.GetFED("STACKWIN", false)) panel->SetScrollPos(0);
    PlayTick();
    return After::Stop;
}

/// From the page that tells of reinforcements.
After GoToArrival(int row) {
    const TGameEvent* message = Screen.Selection.Message;
    const TFrontEndDef* page = FrontEnds.GetFED("EVENTWINDOW", false);
    if (!message || !page || message->SubType != MessageType::Reinforcements) return After::Commands;
    const std::vector<TArrival> arrivals = ListArrivals(*message);
    if (!IsIndexOf(row + page->ScrollPos, arrivals)) return After::Commands;
    GameStates.ShowOnMap(*RegionDefs.Get(arrivals[row + page->ScrollPos].Region));
    return After::Stop;
}

/// `choose` gives the new step.
template <typename T>
After SetOption(int row, const T& choose) {
    const auto options = GetShownOptions(OptionPage(std::clamp(Screen.Pages.Options, 0, int(OptionPage::System))));
    if (!GameStates.IsInState(stOptions) || !IsIndexOf(row, options)) return After::Commands;
    const TMenuOption& option = *options[row];
    option.SetStep(choose(option) % option.Steps);
    KeepOptions();
    PlayTick();
    return After::Stop;
}

After StepOption(int row) {
    return SetOption(row, [](const TMenuOption& option) { return option.GetStep() + 1; });
}

After ChooseOptionStep(int place) {
    return SetOption(place / MostOptionSteps, [&](const TMenuOption&) { return place % MostOptionSteps; });
}

// --- The ledger

/// The list is made anew, from its top.
void SortAgain() {
    TPanelPages& pages = Screen.Pages;
    (pages.GroupsListed ? pages.GroupsScroll : pages.UnitsScroll) = 0;
    if (TFrontEndDef* ledger = FrontEnds.GetFED("LEDGER", false)) ledger->SetScrollPos(0);
    if (GameSim->PlayerFaction) {
        GameSim->PlayerFaction->Listed.UnitsList.clear();
        GameSim->PlayerFaction->Listed.GroupsList.clear();
    }
    Display().PlaySound("$sndTab");
}

/// A second click sorts by name: the names themselves lead to the forces.
template <TListOrder TPanelPages::* List>
void SortBy(int column) {
    int& chosen = (Screen.Pages.*List).Column;
    static_assert(int(UnitSort::Name) == int(GroupSort::Name));
    chosen = chosen == column ? int(UnitSort::Name) : column;
    SortAgain();
}

/// A filter is taken off by a second click.
template <TListOrder TPanelPages::* List>
void FilterBy(int filter) {
    int& chosen = (Screen.Pages.*List).Filter;
    chosen = chosen == filter ? -1 : filter;
    SortAgain();
}

void ShowForcesList(int list) {
    TPanelPages& pages = Screen.Pages;
    pages.GroupsListed = list == 0;
    if (TFrontEndDef* ledger = FrontEnds.GetFED("LEDGER", false))
        ledger->SetScrollPos(pages.GroupsListed ? pages.GroupsScroll : pages.UnitsScroll);
}

/// Of the pages that have pages of their own.
void TurnSubPage(int direction) {
    TPanelPages& pages = Screen.Pages;
    const int step = direction == 0 ? -1 : 1;
    if (pages.Ledger == ledReplacements) pages.Replacements += step;
    if (pages.Ledger == ledMilOptions) pages.MilitaryOptions += step;
    if (pages.Ledger == ledVarOptions) pages.VariousOptions += step;
    Display().PlaySound("$sndTab");
}

/// The sign and the name of a force in the ledger lead to it; so does the flag of a region.
After GoToListed(int uid) {
    const TFaction* player = GameSim->PlayerFaction;
    if (!GameStates.IsInState(stLedger) || !player) return After::Commands;
    if (Screen.Pages.Ledger == ledObjectives && RegionDefs.IsRegion(uid)) {
        GameStates.ShowOnMap(*RegionDefs.Get(uid));
        return After::Stop;
    }
    TUnit* unit = Screen.Pages.Ledger == ledForcesList ? player->GetUnitByUID(uid) : nullptr;
    if (!unit) return After::Commands;
    GameStates.Show(stLedger, false);
    GoToForce(unit->GetParentGroup());
    SelectSingleUnit(*unit);
    Screen.Selection.UnitPicked = true;
    return After::Stop;
}

/// The first place that holds the UID takes the click.
constexpr TSlotCommand SlotCommands[] = {
    {PanelSlot::SeaTradeBox,
     [](int) {
         GameStates.Show(stSeaTradeBox, true);
         Display().PlaySound("$sndToSea");
         return After::Commands;
     }},
    {PanelSlot::ColonialMode,
     [](int) {
         if (rulColonialMode == RuleMode::Advanced) GameStates.ToState(stColonial);
         return After::Commands;
     }},
    {PanelSlot::YesNoValidate,
     [](int) {
         OnYesNoDialogValidate();
         return After::Commands;
     }},
    {PanelSlot::StringEditValidate,
     [](int) {
         OnStringEditValidate();
         return After::Commands;
     }},
    {PanelSlot::MessageText,
     [](int row) {
         PlayTick();
         TGameEvent* message = FindListedMessage(row);
         if (!message) return After::Stop;
         if (message != Screen.Selection.Message) CloseMessage(); // and only its own sign closes the one that is open
         OpenMessage(*message);
         return After::Stop;
     }},
    {PanelSlot::MessageFilter,
     [](int category) {
         PlayTick();
         ToggleListedCategory(category);
         return After::Stop;
     }},
    {PanelSlot::Capital, ShowCapital},
    {PanelSlot::CapitalMark, GoToNation},
    {PanelSlot::ListRow, ClickListRow},
    {PanelSlot::StructureSwitch, SwitchStructure},
    {PanelSlot::StructureUpgrade, UpgradeStructure},
    {PanelSlot::StructureAltUpgrade, UpgradeStructureOtherwise},
    {PanelSlot::BuildFilter, FilterBuildings},
    {PanelSlot::MoveLeg, EndMarchAt},
    {PanelSlot::DecisionMark, TakeBackDecision},
    {PanelSlot::EventChoice,
     [](int choice) {
         SetEventChoice(choice);
         return After::Commands;
     }},
    {PanelSlot::EventRegion, GoToArrival},
    {PanelSlot::UnitName, ClickUnitName},
    {PanelSlot::UnitSign, ClickUnitSign},
    {PanelSlot::StackPosture, GiveOrder<[](int posture) { SetPostureButton(PostureButton(posture)); }>},
    {PanelSlot::StackROE, GiveOrder<SetROEButton>},
    {PanelSlot::SpecialOrder, GiveOrder<ToggleSpecOrder>},
    {PanelSlot::RecruitFilter,
     [](int kind) {
         Screen.Pages.RecruitKind = kind;
         return ShowRecruitsFromTop();
     }},
    {PanelSlot::RecruitNation,
     [](int nation) {
         if (IsIndexOf(nation, Screen.Rows.Nations)) Screen.Pages.RecruitNation = Screen.Rows.Nations[nation];
         return ShowRecruitsFromTop();
     }},
    {PanelSlot::OptionRow, StepOption},
    {PanelSlot::OptionStep, ChooseOptionStep},
    {PanelSlot::SpecialOrderPage,
     [](int page) {
         Screen.Pages.SpecialOrders = page;
         Display().PlaySound("$sndTab");
         return After::Stop;
     }},
    {PanelSlot::LedgerTab, InLedger<[](int page) {
         if (!ToggleLedgerWindow(page)) ChangeLedgerPage(page);
         Display().PlaySound("$sndTab");
     }>},
    {PanelSlot::UnitColumn, InLedger<SortBy<&TPanelPages::Units>>},
    {PanelSlot::GroupColumn, InLedger<SortBy<&TPanelPages::Groups>>},
    {PanelSlot::UnitFilterButton, InLedger<FilterBy<&TPanelPages::Units>>},
    {PanelSlot::GroupFilterButton, InLedger<FilterBy<&TPanelPages::Groups>>},
    {PanelSlot::ListSwitch, InLedger<ShowForcesList>},
    {PanelSlot::PageArrow, InLedger<TurnSubPage>},
    {PanelSlot::LedgerPicker, InLedger<CycleLedgerOption>},
    {PanelSlot::LedgerReplacement, InLedger<RequestReplacement>},
    {PanelSlot::LedgerInvestment, InLedger<[](int entry) { OrderForArea(Actor::AreaInvestment, entry); }>},
    {PanelSlot::LedgerLoyalty, InLedger<[](int entry) { OrderForArea(Actor::AreaLoyalty, entry); }>},
    {PanelSlot::LedgerOption, InLedger<ClickLedgerOption>},
};

/// Stop, when the click is used up.
After ClickSlot(int uid) {
    // A region, a definition and a model beside the ledger can have the same number.
    if (Screen.Mouse.EltType != EltType::SubModel) {
        if (GoToListed(uid) == After::Stop) return After::Stop;
        ClickUnitDef(uid);
    }
    for (const TSlotCommand& command : SlotCommands)
        if (const int index = IndexOfSlot(command.Slot, uid); index >= 0) return command.Run(index);
    return After::Commands;
}

// --- How the buttons look

TButtonState StateByMouse(int uid) {
    if (RenderInfos.HoveredUID != uid) return TButtonState::Normal;
    return RenderInfos.IsPressed(uid) ? TButtonState::Pressed : TButtonState::Hovered;
}

TButtonState PressedIf(bool pressed) {
    return pressed ? TButtonState::Pressed : TButtonState::Normal;
}

bool IsNumbered(std::string_view name, std::string_view start, int number) {
    return name.starts_with(start) && name.substr(start.size()) == std::to_string(number);
}

/// The two minimaps share a place; these overlays are political.
bool ShowsPoliticalMinimap() {
    return Screen.Map.Overlay == MapOverlay::Provinces || Screen.Map.Overlay == MapOverlay::Theaters;
}

/// The button of the map mode that is open stays down.
bool IsOpenMode(std::string_view command) {
    constexpr std::pair<std::string_view, TGameState> modes[] = {
        {"SwitchMilitary", stMilitary}, {"SwitchEconomy", stEconomy}, {"SwitchDiplomacy", stDiplomacy},
        {"SwitchColonial", stColonial}, {"ToSocial", stSocial},
    };
    return std::ranges::any_of(
        modes, [&](const auto& mode) { return mode.first == command && GameStates.IsInState(mode.second); });
}

struct TStateRule {
    std::string_view Command;
    TButtonState State;
    bool (*Holds)();
};

/// Beside the cards of what can be raised, the arrows would seem to lead to the last ones, and not to the next force.
bool AreCardsShown() {
    return GameStates.IsBuildingSubMode();
}

bool Always() {
    return true;
}

/// The first that holds counts.
constexpr TStateRule StateRules[] = {
    {"InternetGame", TButtonState::Hidden, Always},
    {"SeeTutoFiles", TButtonState::Hidden, Always}, // lists always have the lessons
    {"SeeAIFiles", TButtonState::Hidden, [] { return GetPickPurpose() != PickFor::LoadGame; }},
    {"SeeAIFiles", TButtonState::Pressed, [] { return Screen.Pages.SeeAIFiles; }},
    {"SeeAIFiles", TButtonState::Normal, Always},
    {"Update", TButtonState::Hidden, [] { return !CanLaunchUpdater(); }},
    {"Update", TButtonState::Disabled, [] { return !TGameStatesHandler::IsMainMenuOnly(); }},
    {"ContinueGame", TButtonState::Disabled, [] { return !GameSim->CanContinue(); }},
    {"EndTurn", TButtonState::Hidden, [] { return !!FindVerdict(); }}, // the way back to it has its place
    {"ToVerdict", TButtonState::Hidden, [] { return !FindVerdict(); }},
    {"PrevGroupClick", TButtonState::Hidden, AreCardsShown},
    {"NextGroupClick", TButtonState::Hidden, AreCardsShown},
    {"FoldPanels", TButtonState::Hidden, [] { return AreCardsShown() || ArePanelsFolded(); }},
    {"UnfoldPanels", TButtonState::Hidden, [] { return AreCardsShown() || !ArePanelsFolded(); }},
    {"PolMiniMapClick", TButtonState::Hidden, [] { return inoUseNewWindowsCW || !ShowsPoliticalMinimap(); }},
    {"PolMiniMapClick", TButtonState::Normal, Always},
    {"MiniMapClick", TButtonState::Hidden, [] { return !inoUseNewWindowsCW && ShowsPoliticalMinimap(); }},
    {"MiniMapClick", TButtonState::Normal, Always},
};

/// Where there is no list, and on the large panels beside one that fits.
bool IsArrowHidden(const TButtonDef& button, const TFrontEndDef& panel) {
    const bool isLedger = panel.UID == FrontEndUID("LEDGER") && GameStates.IsInState(stLedger);
    if (isLedger && Screen.Pages.Ledger != ledForcesList) return true;
    if (panel.ItemCount == 0 && panel.UID == FrontEndUID("EVENTWINDOW")) return true;
    const bool isLarge = isLedger || button.FrontEndUID == FrontEndUID("FILEPICK");
    return isLarge && panel.ScrollPos == 0 && panel.ItemCount <= panel.Capacity;
}

/// A panel's arrows are disabled at the ends of its list.
TButtonState StateOfArrow(const TButtonDef& button, bool forward) {
    const TFrontEndDef* panel = FrontEnds.GetFEDByUID(button.FrontEndUID);
    if (!panel) return TButtonState::Disabled;
    if (IsArrowHidden(button, *panel)) return TButtonState::Hidden;
    const bool atEnd = forward ? panel->ScrollPos + panel->Capacity >= panel->ItemCount : panel->ScrollPos == 0;
    return atEnd ? TButtonState::Disabled : StateByMouse(button.UID);
}

/// Another window has the input, or it would open an empty page.
bool IsUseless(const TButtonDef& button) {
    if (AreButtonsTaken() && Screen.ActiveWindowUID != button.FrontEndUID) return true;
    const bool listsBattles = button.FrontEndUID == FrontEndUID("REPLAY") && button.UpAction == "ToBattleLog";
    return listsBattles && ReplayPlayer.GetBattles().empty();
}

} // namespace

int FindRightClicked(int uid) {
    const TGroup* group = inoUseNewWindowsCW ? nullptr : GetSelGroup();
    if (!group) return uid;
    int index = IndexOfSlot(PanelSlot::UnitName, uid);
    for (int i = 0; index < 0 && i < group->Count(); ++i)
        if (group->GetUnit(i)->UID == uid) index = i;
    return index < 0 ? uid : GetSlotUID(PanelSlot::UnitSign, index);
}

void DispatchEvent(int uid) {
    if (GameStates.IsInState(stReplay)) {
        if (!ClickReplay(uid)) RunCommand(uid);
        return;
    }
    if (ClickPicker(uid)) return;
    const bool isFree = IsHosting() || (ClickSlot(uid) == After::Commands && ClickMap(uid) == After::Commands);
    if (isFree) RunCommand(uid);
}

TButtonState GetBtnState(int uid) {
    if (uid < 0) {
        LogMsg({"TGameSim.GetBtnState", "Erroneous Button UID"}, Critical);
        return TButtonState::Disabled;
    }
    if (!Buttons.IsButton(uid)) {
        LogMsg({"TGameSim.GetBtnState", "Not a Button (UID):", uid}, Critical);
        return TButtonState::Disabled;
    }
    const TButtonDef& button = *Buttons.Fetch(uid);
    const std::string_view name = button.UpAction;
    if (name == "ScrollLeft" || name == "ScrollRight") return StateOfArrow(button, name == "ScrollRight");
    if (IsNumbered(name, "ToFilter", Screen.Map.Overlay)) return TButtonState::Pressed;
    const auto* rule =
        std::ranges::find_if(StateRules, [&](const TStateRule& each) { return each.Command == name && each.Holds(); });
    if (rule != std::end(StateRules)) return rule->State;
    if (IsUseless(button)) return TButtonState::Disabled;
    if (IsOpenMode(name)) return TButtonState::Pressed;
    if (ContainsStr(name, "ChangeOptionTab"))
        return PressedIf(IsNumbered(name, "ChangeOptionTab", Screen.Pages.Options));
    return StateByMouse(uid);
}

void ScrollFrontEnd(int frontEndUID, int rows) {
    TFrontEndDef* panel = FrontEnds.GetFEDByUID(frontEndUID);
    if (!panel) return;
    panel->SetScrollPos(std::clamp(panel->ScrollPos + rows, 0, std::max(panel->ItemCount - panel->Capacity, 0)));
}
