// look: plays the program by the steps of the command line and writes pictures of it, to see a thing without a test.
#include "commands/UScreen.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/UGuard.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "gui/UOpenStates.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "platform/System.h"
#include "support/screen/Player.h"

#include <cstdlib>

namespace {

constexpr std::string_view Usage =
    "Usage: look [--classic] [--size 1366x768] [--game Lesson1] [--set \"inoReplay = 1\"] [--event \"AddDiploItem = "
    "...\"] STEP...\n"
    "\n"
    "  --game Lesson1   \"Continue\" leads to the first tutorial, in place of The Narrows\n"
    "  --event          a line of the script that runs at the end of the first turn\n"
    "  --click NAME     a widget (GUIMainMenu.btnContinue), a panel's button by its command (MAPMENU.EndTurn),\n"
    "                   \"region Lockspan\", \"group First Army\", or 400,300 in pixels\n"
    "  --right NAME     the same with the right button;  --double NAME  twice;  --point NAME  only moves the mouse "
    "there\n"
    "  --drag NAME NAME;  --carry NAME NAME  the same without letting go\n"
    "  --press Ctrl+F9  --type TEXT  --wheel -3  --hold Shift  for the clicks to come; ''  lets go\n"
    "  --look-at NAME   scrolls the map to a region or a group\n"
    "  --open stWarmap  opens a state by its name;  --close stWarmap\n"
    "  --turns 3        ends so many turns, and prints the news of each\n"
    "  --wait 25        frames;  --wait-for NAME  until it is drawn\n"
    "  --texts NAME     prints the texts of a window or panel, and in brackets those of its buttons\n"
    "  --shot NAME      writes screenshots/NAME.png in the build folder\n"
    "\n"
    "Warnings of the log are printed, with missing pictures and widgets. The program begins at the main menu.";

void PrintWarnings(LogLevel level, LogChannel, std::string_view line) {
    if (level > Reporting) platform::PrintError(Concat("LOG: ", line));
}

Player::Target ParseTarget(const std::string& text) {
    if (text.starts_with("region ")) return Player::Region(ReplaceEach(text.substr(7), " ", "")); // as the map has it
    if (text.starts_with("group ")) return Player::Group(text.substr(6));
    if (text.find_first_not_of("0123456789,") == text.npos)
        return TPoint{StrToIntDef(GetField(text, 1, ','), 0), StrToIntDef(GetField(text, 2, ','), 0)};
    return text;
}

constexpr int FramesBetween = 20;

/// The pages that open by themselves, one after the other. The last one stays.
void ReadPages(Player& player) {
    constexpr int pages[] = {stMultiChEvt,   stEvtWindow,    stGUIMsgDetail, stScoreWin,
                             stGUIDiplomacy, stCrisisReport, stCrisisPlan,   stTutorWin};
    const TGameEvent* last = nullptr;
    for (player.Wait(FramesBetween); IsReadingPage() && Screen.Selection.Message != last; player.Wait(FramesBetween)) {
        last = Screen.Selection.Message;
        platform::PrintLine(Concat("  opens: ", last ? last->GetDisplayText() : "a page"));
        for (const int page : pages) GameStates.Show(page, false);
    }
}

/// Questions stay open, and reports unread.
void PlayTurn(Player& player) {
    if (!GameSim->GameInProgress) throw TFault("No game is open: --click GUIMainMenu.btnContinue");
    constexpr int mostTries = 10;
    int tries = 0;
    for (const int turn = GameSim->CurrentTurn; GameSim->CurrentTurn == turn; player.Wait(FramesBetween)) {
        if (!GameSim->Host->Hosting) {
            if (FindVerdict()) PlayOn();
            if (++tries > mostTries) throw TFault("The turn does not end: close the menu or window over the map");
            player.Press("Ctrl+F9");
        }
        for (const int state :
             {stMultiChEvt, stGUIBattlePlanner, stGUIBattleSummary, stGUIAdvBattleReport, stBattleReport})
            GameStates.Show(state, false);
    }
    platform::PrintLine(Concat("Turn ", GameSim->CurrentTurn));
    for (const TGameEvent* message : *GameSim->PlayerFaction->Events)
        platform::PrintLine(Concat("  ", message->GetDisplayText()));
    ReadPages(player);
}

/// "[Save]" for each that shows a text.
void PrintButtons(std::string_view window) {
    const auto* form = Widgets.Get<TZekMainForm>(window, Missing::Ignore);
    if (!form || !form->IsInCurrentState()) return;
    for (TZekDxComponent* widget : form->GetWidgets())
        if (const auto* button = dynamic_cast<TZekGraphicButton*>(widget);
            button && !button->GetCaption().empty() && button->Visible && button->GetDefaultImage() != NoPicture)
            platform::PrintLine(Concat("[", button->GetCaption(), "]"));
}

struct TStep {
    std::string_view Name;
    int Values;
    void (*Run)(Player& player, const std::string* values);
};

constexpr TStep Steps[] = {
    {"--click", 1, [](Player& player, const std::string* values) { player.Click(ParseTarget(values[0])); }},
    {"--right", 1,
     [](Player& player, const std::string* values) { player.Click(ParseTarget(values[0]), Player::Button::Right); }},
    {"--double", 1, [](Player& player, const std::string* values) { player.DoubleClick(ParseTarget(values[0])); }},
    {"--point", 1,
     [](Player& player, const std::string* values) {
         player.Point(ParseTarget(values[0]));
         player.Wait(30); // for its hint
     }},
    {"--drag", 2,
     [](Player& player, const std::string* values) { player.Drag(ParseTarget(values[0]), ParseTarget(values[1])); }},
    {"--carry", 2,
     [](Player& player, const std::string* values) { player.Carry(ParseTarget(values[0]), ParseTarget(values[1])); }},
    {"--press", 1, [](Player& player, const std::string* values) { player.Press(values[0]); }},
    {"--hold", 1, [](Player& player, const std::string* values) { player.Hold(values[0]); }},
    {"--type", 1, [](Player& player, const std::string* values) { player.Type(values[0]); }},
    {"--wheel", 1, [](Player& player, const std::string* values) { player.Wheel(StrToIntDef(values[0], 0)); }},
    {"--look-at", 1, [](Player& player, const std::string* values) { player.LookAt(ParseTarget(values[0])); }},
    {"--open", 1,
     [](Player& player, const std::string* values) {
         GameStates.ToStateByName(values[0]);
         player.Wait(2);
     }},
    {"--close", 1,
     [](Player& player, const std::string* values) {
         GameStates.OutStateByName(values[0]);
         player.Wait(2);
     }},
    {"--wait", 1, [](Player& player, const std::string* values) { player.Wait(StrToIntDef(values[0], 1)); }},
    {"--wait-for", 1, [](Player& player, const std::string* values) { player.WaitFor(ParseTarget(values[0])); }},
    {"--turns", 1,
     [](Player& player, const std::string* values) {
         for (int turn = StrToIntDef(values[0], 1); turn > 0; --turn) PlayTurn(player);
     }},
    {"--texts", 1,
     [](Player& player, const std::string* values) {
         for (const std::string& text : player.Texts(values[0])) platform::PrintLine(text);
         PrintButtons(values[0]);
     }},
    {"--shot", 1, [](Player& player, const std::string* values) { platform::PrintLine(player.Screenshot(values[0])); }},
};

constexpr std::string_view Options[] = {"--size", "--game", "--set", "--event"};

const TStep& FindStep(const Lines& arguments, std::size_t index) {
    for (const TStep& step : Steps)
        if (arguments[index] == step.Name && index + step.Values < arguments.size()) return step;
    const std::string_view reason = Contains(Options, arguments[index]) ? "stands before all steps" : "is no step";
    throw TFault(Concat(Usage, "\n\n", arguments[index], ' ', reason, ", or lacks its value."));
}

void Look(Lines arguments) {
    TSize size{1366, 768};
    std::string settings, event, scenario; ///< which need not wait there, unless it is named
    const bool classic = !arguments.empty() && arguments[0] == "--classic";
    if (classic) arguments.erase(arguments.begin());
    while (arguments.size() > 2 && Contains(Options, arguments[0])) {
        const std::string& value = arguments[1];
        if (arguments[0] == "--size")
            size = {StrToIntDef(GetField(value, 1, 'x'), size.Width),
                    StrToIntDef(GetField(value, 2, 'x'), size.Height)};
        else if (arguments[0] == "--game")
            scenario = value;
        else
            (arguments[0] == "--set" ? settings : event) += value + "\r\n";
        arguments.erase(arguments.begin(), arguments.begin() + 2);
    }
    if (arguments.empty() || arguments[0] == "--help") throw TFault(std::string(Usage));
    for (std::size_t index = 0; index < arguments.size(); index += FindStep(arguments, index).Values + 1)
        FindStep(arguments, index);

    if (!std::filesystem::exists(BuildDir() / "started/Saves" / scenario))
        throw TFault(
            Concat("No game of ", scenario,
                   " has begun: leave out --game, and begin one from the main menu. Until there is a game, its "
                   "first button, GUIMainMenu.btnContinue, is \"New game\""));
    if (scenario.empty()) scenario = "Narrows";
    SetLogListener(PrintWarnings);
    const auto change = [&](TGameFiles& game) {
        if (classic) game.TakeClassicPanels();
        if (!event.empty()) game.AddEvent(event);
    };
    Player player(size, settings, change, scenario);
    for (std::size_t index = 0; index < arguments.size();) {
        const TStep& step = FindStep(arguments, index);
        step.Run(player, &arguments[index] + 1);
        index += step.Values + 1;
    }
}

} // namespace

int main(int argc, char** argv) {
    try {
        Look({argv + 1, argv + argc});
        return EXIT_SUCCESS;
    } catch (const std::exception& failure) {
        platform::PrintError(failure.what());
        return EXIT_FAILURE;
    }
}
