// What the console draws and types, and its commands in one table.
#include "shell/UConsole.h"

#include "commands/USelection.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/UDates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "script/UScriptEngine.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr std::string_view Help[] = {
    "--------------------",
    "Quit : Quit the Console",
    "Stop: Stop current command",
    "Clear : Clear the Console if its text.",
    "--------------------",
    "RgnCoo#: Alter Region Coordinate # (0 to xxx)",
    "Doodad#: Alter Doodad Coordinate # (0 to xxx)",
    "Doodad: Alter Doodad0 Coordinate",
    "DynGx#: Alter Dyn Gx Coordinate # (0 to xxx)",
    "Harbor: Rotate the harbor sprite",
    "AutoTurn #: Set AutoTurn to this value (0 = Halt)",
    "'AIFlush ON' or 'AIFlush OFF': Set AI Flush On Calc to ON or OFF",
    "ForceDateTo YYYY/MM/DD: Set the date.",
    "ForceEvent <EventName>: Event will trigger next turn.",
    "Tech <TechUID>: Tech will trigger next turn.",
    "NoRetreat <Round>: Prevent retreat until Round+1",
    "SwitchFaction <FacTag>: Switch to this faction next turn.",
    "ChangeFaction <FacTag>: Instant change to this faction (don't host!).",
    "SpeedHosting <0, 1 or 2>: Debug mode only!",
    "RndMapJump <Int Value>: Debug mode only!",
    "RevealTI <0 or RgnUID>: Reveal a region or all (with 0).",
    "DiploAdd <FacTag1 FacTag2 DiploUID>: Add a diplo entry.",
    "ResetMilitancy <-1 or 0 to 100>: If not -1, reset militancy to this value, all regions.",
    "CleanupLoyalty : Activate or disable the cleaning up of odd loyalties on all regions.",
    "Regionsprite : Activate Region sprite edition",
    "LoadReplay : Show the replay of the last turn.",
    "QuitReplay : Leave the replay.",
    "TestSound <SndIdx> : Test a sound, index are specifieds in Sounds\\Sounds.ini.",
    "--------------------"};

/// A line as the commands read it, in upper case.
struct TLine {
    std::string Text, Argument;
    int Number = 0;
    int Index = 0; ///< right behind the word, as in RGNCOO7
};

/// Says why a command does nothing, and leaves the caption as it is.
std::string Refuse(std::string_view reason) {
    ZekShowMessage(reason);
    return {};
}

std::string RefuseWithoutFullDebug() {
    return Refuse(Concat("This needs the option \"", GetLocalString("strFullDebug"), "\""));
}

TFaction* FindFaction(std::string_view tag) {
    TFaction* faction = GameSim->Factions->GetFactionByTag(tag);
    if (!faction) ZekShowMessage(Concat("Sorry no faction found with tag ", tag));
    return faction;
}

/// A number, or the alias of one.
int ReadUID(std::string_view text, int otherwise = 0) {
    return StrToIntDef(text.starts_with('$') ? TFileParser::ResolveAlias(text) : text, otherwise);
}

bool Reveal(int region) {
    if (rulExploration != ExplorationMode::Shared) {
        ZekShowMessage("ApplyRevealTI only handle simple exploration mode.");
        return false;
    }
    for (TFaction* faction : *GameSim->Factions)
        if (region == 0)
            faction->SetAllRegionsKnown();
        else
            faction->SetRegionKnown(region);
    return true;
}

} // namespace

std::string DescribeConsoleEdits() {
    using enum TConsoleSwitches::Edit;
    const int index = Screen.Console.Index;
    switch (Screen.Console.Edits) {
    case RegionPlace: return Concat("Editing Region Coordinate ", index, "(Use 2-4-6-8 on NUMPAD)");
    case Decoration: return Concat("Editing Doodad of index ", index);
    case DynamicPicture: return Concat("Editing Dyn Graphics ", index, " (Use 2-4-6-8 on NUMPAD)");
    case Harbor: return "Rotating Harbors (Use 0-3 on NUMPAD)";
    case Sprites: return "Regional Sprite Edition is ON";
    case Nothing: break;
    }
    return {};
}

/// Each gives the new caption; an empty one changes nothing.
struct TConsoleCommands {
    using Edit = TConsoleSwitches::Edit;

    template <Edit What>
    static std::string Start(TConsole&, const TLine& line) {
        Screen.Console.Edits = What;
        Screen.Console.Index = line.Index;
        return What == Edit::Nothing ? "Console" : DescribeConsoleEdits();
    }

    /// The host's file and the orders keep their date until the turn is hosted. A scenario is not hosted.
    static std::string ForceDate(TConsole&, const TLine& line) {
        constexpr std::size_t dateLength = 10;
        const int turn = line.Argument.size() == dateLength ? DateToTurn(line.Argument) : 0;
        if (turn < (EditorMode ? 1 : GameSim->StartTurn) || turn > GameSim->LastTurn)
            return Refuse(Concat("The game has no such date, YYYY/MM/DD: ", line.Argument));
        GameSim->ForcedTurn = turn;
        if (EditorMode) GameSim->CurrentTurn = turn;
        return Concat("Date forced to: ", line.Argument, ", = turn number ", turn);
    }

    static std::string ForceEvent(TConsole&, const TLine& line) {
        Lines& events = GameSim->Script->ForcedEvents;
        events.push_back(line.Argument);
        return Concat("Forcing ", line.Argument, " Num Forced: ", events.size());
    }

    static std::string GrantResearch(TConsole&, const TLine& line) {
        const int uid = ReadUID(line.Argument);
        if (uid < 1 || uid >= ResearchDefs.Count()) return {};
        GameSim->Host->GrantedResearch.push_back(uid);
        return Concat("Tech ", ResearchDefs.Get(uid)->Name, " will be discovered next turn.");
    }

    static std::string SwitchFaction(TConsole& console, const TLine& line) {
        const TFaction* faction = FindFaction(line.Argument);
        if (!faction) return {};
        console.NextPlayer = faction->UID;
        return Concat("Switching next turn to faction ", faction->GetName());
    }

    static std::string ChangeFaction(TConsole&, const TLine& line) {
        TFaction* faction = FindFaction(line.Argument);
        if (!faction) return {};
        UnSelectGameElt();
        GameSim->PlayerFaction = faction;
        GameSim->RefreshPlayerFaction();
        if (GameStates.IsInSubState()) ShowOtherNation();
        return Concat("Instant change of faction to ", faction->GetName(), " (don't host!)");
    }

    static std::string GenerateScenario(TConsole&, const TLine& line) {
        const std::string name = line.Argument.empty() ? "script.ini" : line.Argument;
        const std::string path = JoinPath(ScriptsFolder, name);
        if (LeavesFolder(name) || !FileExists(path)) return Refuse(Concat("There is no script ", name));
        GameSim->ClearForNextScenario();
        const ScopedValue editing(EditorMode, true);
        if (GameSim->GenerateScenario(path)) GameSim->OnSaveGame();
        if (!GameSim->PlayerFaction) { // the map is always somebody's
            const TStatusLine reason = Screen.Status;
            GameStates.ToMainMenu();
            Screen.Status = reason;
        }
        return Concat("Generating scenario ", name);
    }

    static std::string RevealRegion(TConsole& console, const TLine& line) {
        const int region = ReadUID(line.Argument, NoUID);
        if (region < 0 || region >= RegionDefs.Count())
            return Refuse(Concat("The specified region is unknown ", line.Argument));
        if (!Reveal(region)) return {};
        console.RegionToReveal = region;
        return "Revealing this region (0 = all) ";
    }

    static std::string AddDiplomacy(TConsole& console, const TLine& line) {
        const std::string_view defText = GetField(line.Argument, 3, ' ');
        const TFaction* from = FindFaction(GetField(line.Argument, 1, ' '));
        const TFaction* to = from ? FindFaction(GetField(line.Argument, 2, ' ')) : nullptr;
        if (!to) return {};
        const int def = ReadUID(defText);
        if (def < 1 || def >= DiplomacyDefs.Count())
            return Refuse(Concat("Sorry this diplomacy item is not recognized", defText));
        console.DiploAdds.push_back({from->UID, to->UID, def});
        return Concat(from->GetName(), " > ", DiplomacyDefs.Get(def)->Name, " > ", to->GetName());
    }

    static std::string CleanUpLoyalty(TConsole&, const TLine&) {
        bool& active = GameSim->Regions->CleanUpLoyalty;
        active = !active;
        return Concat("Clean up loyalty ", active ? "Active" : "Disabled");
    }
};

namespace {

using Do = TConsoleCommands;
using Edit = TConsoleSwitches::Edit;

/// In this order, where a line holds several of the words and begins with none.
constexpr struct {
    std::string_view Word;
    std::string (*Run)(TConsole& console, const TLine& line);
} Commands[] = {
    {"STOP", Do::Start<Edit::Nothing>},
    {"RGNCOO", Do::Start<Edit::RegionPlace>},
    {"DOODAD", Do::Start<Edit::Decoration>},
    {"DYNGX", Do::Start<Edit::DynamicPicture>},
    {"HARBOR", Do::Start<Edit::Harbor>},
    {"REGIONSPRITE", Do::Start<Edit::Sprites>},
    {"AUTOTURN",
     [](TConsole&, const TLine& line) {
         if (!FullDebug) return RefuseWithoutFullDebug();
         aiAutoTurn = aiAutoTurnCount = line.Number;
         if (line.Number > 0) Screen.Console.Open = false; // to watch them
         return std::string("Set AutoTurn to a value");
     }},
    {"AIFLUSH",
     [](TConsole&, const TLine& line) {
         if (!FullDebug) return RefuseWithoutFullDebug();
         aiFlushOnCalc = ContainsStr(line.Text, "ON");
         return Concat("Set AI Flush on Calc to ", aiFlushOnCalc ? "ON" : "OFF");
     }},
    {"FORCEDATETO", Do::ForceDate},
    {"FORCEEVENT", Do::ForceEvent},
    {"TECH", Do::GrantResearch},
    {"NORETREAT",
     [](TConsole&, const TLine& line) {
         GameSim->NoRetreatRound = line.Number;
         return Concat("No Retreat before Round ", line.Number + 1);
     }},
    {"SWITCHFACTION", Do::SwitchFaction},
    {"CHANGEFACTION", Do::ChangeFaction},
    {"GENERATESCEN", Do::GenerateScenario},
    {"SPEEDHOSTING",
     [](TConsole&, const TLine& line) {
         GameSim->Host->SpeedHosting = line.Number;
         return Concat("Speed hosting ", line.Argument);
     }},
    {"LOADREPLAY",
     [](TConsole&, const TLine&) {
         ShowGameReplay();
         return std::string("Loading Replay");
     }},
    {"QUITREPLAY",
     [](TConsole&, const TLine&) {
         GameStates.Show(stReplay, false);
         return std::string("Quitting Replay");
     }},
    {"RNDMAPJUMP",
     [](TConsole&, const TLine& line) {
         Screen.Map.RandomJumps = line.Number;
         return Concat("Random map jump ", line.Argument);
     }},
    {"REVEALTI", Do::RevealRegion},
    {"DIPLOADD", Do::AddDiplomacy},
    {"RESETMILITANCY",
     [](TConsole&, const TLine& line) {
         twkMilitancyResetTo = line.Number;
         return Concat("Militancy will be reset to ", line.Argument);
     }},
    {"CLEANUPLOYALTY", Do::CleanUpLoyalty},
    {"TESTSOUND",
     [](TConsole&, const TLine& line) {
         Display().PlaySoundIndex(line.Number);
         return Concat("Testing Sound (as an index) ", line.Argument);
     }},
};

const auto* FindCommand(std::string_view line) {
    const auto first = std::ranges::find_if(Commands, [&](const auto& row) { return line.starts_with(row.Word); });
    if (first != std::end(Commands)) return first;
    return std::ranges::find_if(Commands, [&](const auto& row) { return ContainsStr(line, row.Word); });
}

} // namespace

bool TConsole::ExecuteCommand(std::string_view text) {
    TLine line{.Text = UpperCase(Trim(text))};
    if (line.Text == "QUIT") {
        Screen.Console.Open = false;
        return true;
    }
    if (line.Text == "CLEAR") {
        Memo.clear();
        return true;
    }
    if (line.Text == "?") {
        Memo.insert(Memo.end(), std::begin(Help), std::end(Help));
        return true;
    }
    const auto* command = FindCommand(line.Text);
    if (command == std::end(Commands)) return false;
    // The host is at work on the world that all others would change.
    if (IsHosting() && command->Word != "AUTOTURN") {
        Caption = "Not while a turn is hosted";
        return true;
    }

    const std::string_view behind =
        std::string_view(line.Text).substr(line.Text.find(command->Word) + command->Word.size());
    line.Index = StrToIntDef(behind.substr(0, behind.find_first_not_of("0123456789")), 0);
    const std::size_t blank = line.Text.find(' ');
    if (blank != line.Text.npos) line.Argument = Trim(std::string_view(line.Text).substr(blank));
    line.Number = StrToIntDef(line.Argument, 0);
    if (std::string caption = command->Run(*this, line); !caption.empty()) Caption = std::move(caption);
    return true;
}

void TConsole::Type(char character) {
    constexpr char Backspace = 8, Enter = 13;
    // These share their keys with the console's own.
    constexpr std::string_view KeysOfTheConsole = "`'\xB2";
    if (character == Backspace) {
        if (!Line.empty()) Line.pop_back();
    } else if (character == Enter) {
        const std::string line = std::exchange(Line, {});
        Memo.push_back(ExecuteCommand(line) ? line : "Unknown Command");
    } else if (static_cast<unsigned char>(character) >= ' ' && !ContainsStr(KeysOfTheConsole, {&character, 1})) {
        Line += character;
    }
}

// --- At the start of a hosted turn

void TConsole::ApplyRequests() {
    if (TFaction* next = GameSim->Factions->GetFactionByUID(std::exchange(NextPlayer, NoUID))) {
        next->Seat.Eliminated = next->Seat.Inactive = 0;
        // Who has played until now leaves his nation to the computer.
        if (GameSim->PlayerFaction) std::swap(next->AILevel, GameSim->PlayerFaction->AILevel);
        GameSim->PlayerFaction = next;
    }
    if (const int region = std::exchange(RegionToReveal, NoUID); region != NoUID) Reveal(region);

    TDiploObjectList& objects = *GameSim->DiploObjects;
    for (const TDiploAdd& wish : std::exchange(DiploAdds, {})) {
        const TFaction* from = GameSim->Factions->GetFactionByUID(wish.FromUID);
        const TFaction* to = GameSim->Factions->GetFactionByUID(wish.ToUID);
        if (from && to && !objects.FetchDiploObjectUniDir(*from, *to, wish.DefUID))
            objects.AddFromStruc(
                TDiploObjectStruc::Starting(*from, *to, *DiplomacyDefs.Get(wish.DefUID), DiploState::InEffect));
    }
    for (TFaction* faction : *GameSim->Factions) faction->UpdateRightsCaches();
}

void TConsole::ForgetRequests() {
    NextPlayer = RegionToReveal = NoUID;
    DiploAdds.clear();
}

// --- Drawing

void TConsole::Export(TListThings& list) const {
    constexpr std::string_view font = Font::Text;
    constexpr int margin = 12, lineGap = 2;
    const int lineHeight = FontHeightById(font) + lineGap;
    const int width = RenderInfos.ScreenWidth, height = RenderInfos.ScreenHeight * 3 / 4;
    const int shown = std::min(CountOf(Memo), (height - 3 * margin) / lineHeight - 2);

    TThing& thing = AddPlainGameElt(list, Level::ToolTip + 1, 0, 0, NoPicture);
    thing.AddRectangle(0, -1, width, height, CardRimColor, LimitAlpha(CardColor, 235));
    thing.AddText(Caption, font, margin, margin, CardRimColor);
    int y = 2 * margin + lineHeight;
    for (int index = CountOf(Memo) - shown; index < CountOf(Memo); ++index, y += lineHeight)
        thing.AddText(Memo[index], font, margin, y, colParchment);
    thing.AddText(Concat("> ", Line, "_"), font, margin, height - margin - lineHeight, colWhite);
}
