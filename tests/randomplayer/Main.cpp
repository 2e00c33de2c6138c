// randomplayer: plays the program at random and finds what breaks. tools/random-player runs it.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "platform/System.h"
#include "support/screen/Haste.h"
#include "support/screen/Player.h"

#include <cstdlib>
#include <fstream>
#include <random>

namespace {

constexpr std::string_view Usage =
    "Usage: randomplayer [--seed 1] [--steps 2000] [--size 1366x768] [--panels classic] [--turns files]\n"
    "                    [--diary FILE]\n"
    "\n"
    "With turn files the player sees what his nation knows, and not the whole game.\n"
    "The diary tells each step before it is taken, so that its end names the one that crashed the program.";

// --- Findings

std::ofstream Diary;
std::deque<std::string> LastSteps;
std::set<std::string, std::less<>> Findings;

void Find(std::string_view what) {
    constexpr int mostFindings = 20;
    if (!Findings.emplace(what).second) return;
    platform::PrintError(Concat("FOUND: ", what));
    for (const std::string& step : LastSteps) platform::PrintError("    " + step);
    if (CountOf(Findings) >= mostFindings) throw TFault("Too much is found to go on");
}

void Note(std::string step) {
    constexpr std::size_t remembered = 8;
    if (GameSim && GameSim->GameLoaded) step = Concat("turn ", GameSim->CurrentTurn, ": ", step);
    Diary << step << std::endl;
    LastSteps.push_back(std::move(step));
    if (LastSteps.size() > remembered) LastSteps.pop_front();
}

void Hear(LogLevel level, LogChannel, std::string_view line) {
    // The sample has no address to ask for updates, nobody plays the other side of a game with turn files, and who
    // loads another game is asked about his orders.
    constexpr std::string_view usual[] = {"The check for a newer version failed.", "No orders yet from ",
                                          "Your last orders in "};
    const bool isUsual = std::ranges::any_of(usual, [&](std::string_view text) { return ContainsStr(line, text); });
    if (level > Reporting && !isUsual) Find(line);
}

// --- What no click may change

/// Each element of the player, and whether it was recruited in this turn: those come and go.
std::map<int, bool> ListElements() {
    std::map<int, bool> elements;
    for (const TGroup* group : GameSim->PlayerFaction->Groups) {
        if (group->IsEmpty()) Find(Concat("An empty force: ", group->UID));
        for (const TUnit* unit : group->Units) {
            if (unit->GetParentGroup() != group) Find(Concat("A unit does not know its force: ", unit->UID));
            for (const TSubUnit* element : unit->Elements)
                if (!elements.emplace(element->UID, unit->IsNewRecruit()).second)
                    Find(Concat("There are two elements of UID ", element->UID));
        }
    }
    return elements;
}

void CheckSelection() {
    const TSelection& selection = Screen.Selection;
    const TGroup* group = selection.Group;
    const auto isHeld = [&](const TFaction* faction) { return Contains(faction->Groups, group); };
    if (group && std::ranges::none_of(*GameSim->Factions, isHeld)) Find("The selected force has left the game");
    for (const TUnit* unit : selection.Units)
        if (!group || !Contains(group->Units, unit)) Find("A selected unit is not in the selected force");
}

class TForcesWatch {
public:
    void Check() {
        const bool isStill = GameSim && GameSim->PlayerFaction && GameSim->GameLoaded && !IsHosting();
        if (!isStill) return Forget();
        CheckSelection();
        std::map<int, bool> now = ListElements();
        if (Turn == GameSim->CurrentTurn && Player == GameSim->PlayerFaction->UID) {
            ReportMissing(Before, now, "is lost");
            ReportMissing(now, Before, "has come from nowhere");
        }
        Before = std::move(now);
        Turn = GameSim->CurrentTurn;
        Player = GameSim->PlayerFaction->UID;
    }
    void Forget() { Turn = -1; }

private:
    static void ReportMissing(const std::map<int, bool>& in, const std::map<int, bool>& from, const char* complaint) {
        for (const auto& [uid, isRecruit] : in)
            if (!isRecruit && !from.contains(uid)) Find(Concat("The element ", uid, " ", complaint));
    }

    std::map<int, bool> Before;
    int Turn = -1, Player = NoUID;
};

// --- The player

/// As somebody who plays with a friend sets it.
void UseTurnFiles(TGameFiles& game) {
    const std::string options = "Settings/Game.opt";
    game.Write(options, ReplaceEach(game.Read(options), "sysNFS = 1", "sysNFS = 0"));
}

class TRandomPlayer {
public:
    TRandomPlayer(int seed, TSize size, bool classic, bool hasTurnFiles)
        : Chance(seed), Size(size), Change([=](TGameFiles& game) {
              if (classic) ClassicPanels(game);
              if (hasTurnFiles) UseTurnFiles(game);
          }),
          Continue(classic ? "MAINMENU.ContinueGame" : "GUIMainMenu.btnContinue") {
        Start();
    }

    void Play(int steps) {
        for (int step = 0; step < steps; ++step) {
            if (Hands->HasQuit(0)) Start();
            Forces.Check();
            (this->*PickHabit().Do)();
        }
    }

private:
    struct THabit {
        int Weight;
        void (TRandomPlayer::*Do)();
    };
    /// To teach it more, add a row.
    static const std::vector<THabit> Habits;

    void Start() {
        Forces.Forget();
        Hands.reset();
        Note("The program starts");
        Hands = std::make_unique<Player>(Size, "FocusDelay = 0", Change);
        Hands->Click(Continue);
        Hands->Wait(5);
    }

    int Roll(int count) { return std::uniform_int_distribution<int>(0, std::max(count, 1) - 1)(Chance); }
    const THabit& PickHabit() {
        int weight = 0;
        for (const THabit& habit : Habits) weight += habit.Weight;
        auto habit = Habits.begin();
        for (int roll = Roll(weight); roll >= habit->Weight; ++habit) roll -= habit->Weight;
        return *habit;
    }

    struct TSpot {
        TPoint Place;
        std::string What;
    };
    TSpot Anywhere() {
        const TPoint place{Roll(Size.Width), Roll(Size.Height)};
        return {place, Concat(place.X, ",", place.Y)};
    }
    static TPoint GetMiddle(const TThing& thing) {
        const TPoint middle{thing.X + thing.GetWidth() / 2, thing.Y + thing.GetHeight() / 2};
        if (thing.Level >= Level::FirstOnScreen) return middle;
        return {(middle.X + RenderInfos.OffsetX) * RenderInfos.Zoom / 100,
                (middle.Y + RenderInfos.OffsetY) * RenderInfos.Zoom / 100};
    }
    bool IsInside(TPoint place) const {
        return place.X >= 0 && place.Y >= 0 && place.X < Size.Width && place.Y < Size.Height;
    }
    /// Something drawn, or any place when there is nothing of that kind.
    TSpot Pick(auto isWanted) {
        std::vector<TSpot> spots;
        for (const auto& thing : Hands->GetThings()) {
            const TPoint place = GetMiddle(*thing);
            if (IsInside(place) && isWanted(*thing))
                spots.push_back({place, Concat(GetKind(*thing), " ", thing->Picture, " ", thing->UID, " at ", place.X,
                                               ",", place.Y)});
        }
        return spots.empty() ? Anywhere() : spots[Roll(CountOf(spots))];
    }
    static std::string_view GetKind(const TThing& thing) {
        const auto* elt = dynamic_cast<const TGameElt*>(&thing);
        return elt ? elt->EltType : EltType::None;
    }
    TSpot Something() {
        return Pick([](const TThing& thing) { return thing.Pickable; });
    }
    TSpot SomethingOfTheGame() {
        return Pick([](const TThing& thing) {
            const std::string_view kind = GetKind(thing);
            return thing.Pickable && kind != EltType::None && kind != EltType::GroupMM;
        });
    }

    void Click(const TSpot& spot, Player::Button button) {
        Note(Concat(button == Player::Button::Left ? "click " : "right click ", spot.What));
        Hands->Click(spot.Place, button);
    }
    void ClickSomething() { Click(Something(), Player::Button::Left); }
    /// Panels keep what can be clicked as parts. Those of a folded one may lie below the screen.
    void ClickPart() {
        std::vector<TSpot> spots;
        for (const auto& thing : Hands->GetThings())
            for (const TSlaveThing& part : thing->Slaves) {
                const TPoint place{thing->X + part.X + 5, thing->Y + part.Y + 5};
                if (part.HasEvent && thing->Level >= Level::FirstOnScreen && IsInside(place))
                    spots.push_back({place, Concat(part.Picture, " ", part.UID)});
            }
        Click(spots.empty() ? Anywhere() : spots[Roll(CountOf(spots))], Player::Button::Left);
    }
    void ClickOfTheGame() { Click(SomethingOfTheGame(), Player::Button::Left); }
    void ClickAnywhere() { Click(Anywhere(), Player::Button::Left); }
    void RightClick() { Click(Something(), Player::Button::Right); }
    void DoubleClick() {
        const TSpot spot = Something();
        Note("double click " + spot.What);
        Hands->DoubleClick(spot.Place);
    }
    void Drag() {
        const TSpot from = SomethingOfTheGame(), to = Roll(3) == 0 ? SomethingOfTheGame() : Anywhere();
        Note(Concat("drag ", from.What, " to ", to.What));
        Hands->Drag(from.Place, to.Place);
    }
    void ClickWithKey() {
        constexpr const char* modifiers[] = {"Ctrl", "Shift", "Alt", "Ctrl+Shift"};
        const std::string held = modifiers[Roll(std::size(modifiers))];
        Note("hold " + held);
        Hands->Hold(held);
        if (Roll(2) == 0)
            Drag();
        else
            ClickSomething();
        Hands->Hold("");
    }
    std::string PickKey() {
        constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
        constexpr const char* others[] = {"Escape", "Enter", "Space", "Delete", "Tab",     "Up",       "Down",
                                          "Left",   "Right", "End",   "F1",     "F2",      "F5",       "F9",
                                          "F11",    "Home",  "`",     "Insert", "Page Up", "Page Down"};
        constexpr const char* with[] = {"", "", "", "Ctrl+", "Shift+", "Alt+"};
        const std::string key =
            Roll(3) == 0 ? others[Roll(std::size(others))] : std::string(1, letters[Roll(CountOf(letters))]);
        return with[Roll(std::size(with))] + key;
    }
    void Press() {
        const std::string key = PickKey();
        Note("press " + key);
        Hands->Press(key);
    }
    /// The click is meant for what the key may take away.
    void Hurry() {
        const TSpot spot = SomethingOfTheGame();
        Click(spot, Player::Button::Left);
        if (Hands->HasQuit(0)) return;
        Hands->Point(spot.Place);
        const std::string key = Roll(2) == 0 ? "Delete" : PickKey();
        Note(Concat("press ", key, " and click at once"));
        StrikeAndClick(key);
        Hands->Wait(3);
    }
    void Turn() {
        Note("wheel");
        Hands->Wheel(Roll(2) == 0 ? 1 : -1);
    }
    void LookElsewhere() {
        if (!GameSim || GameSim->Regions->Count() == 0) return;
        const int region = Roll(RegionDefs.Count());
        Note(Concat("look at region ", region));
        Hands->LookAt({"a region", NoUID, region});
    }
    void Save() {
        Note("save");
        Hands->Press("Ctrl+Shift+S");
    }
    void EndTurn() {
        Note("end the turn");
        Hands->Press("Ctrl+F9");
        Hands->Wait(50);
    }
    void GoOn() {
        if (!GameStates.IsInState(stMainMenu) || !Hands->IsDrawn(Continue)) return Hands->Wait(3);
        Note("continue");
        GameStates.CloseOtherWindows(stNone);
        Hands->Press("Escape");
        if (Hands->IsDrawn(Continue)) Hands->Click(Hands->Find(Continue));
    }

    std::mt19937 Chance;
    TSize Size;
    std::function<void(TGameFiles&)> Change;
    std::string Continue;
    std::unique_ptr<Player> Hands;
    TForcesWatch Forces;
};

const std::vector<TRandomPlayer::THabit> TRandomPlayer::Habits = {
    {25, &TRandomPlayer::ClickSomething}, {15, &TRandomPlayer::ClickPart},
    {10, &TRandomPlayer::ClickOfTheGame}, {10, &TRandomPlayer::ClickAnywhere},
    {8, &TRandomPlayer::RightClick},      {30, &TRandomPlayer::Drag},
    {8, &TRandomPlayer::ClickWithKey},    {3, &TRandomPlayer::DoubleClick},
    {20, &TRandomPlayer::Press},          {3, &TRandomPlayer::Turn},
    {6, &TRandomPlayer::LookElsewhere},   {1, &TRandomPlayer::Save},
    {1, &TRandomPlayer::EndTurn},         {10, &TRandomPlayer::GoOn},
    {5, &TRandomPlayer::Hurry},
};

int Run(const Lines& arguments) {
    std::map<std::string, std::string, std::less<>> options{{"--seed", "1"},        {"--steps", "2000"},
                                                            {"--size", "1366x768"}, {"--panels", ""},
                                                            {"--turns", ""},        {"--diary", "/dev/null"}};
    for (std::size_t index = 0; index < arguments.size(); index += 2) {
        if (!options.contains(arguments[index]) || index + 1 == arguments.size()) throw TFault(std::string(Usage));
        options[arguments[index]] = arguments[index + 1];
    }
    const auto number = [&](std::string_view text) { return StrToIntDef(text, 1); };
    const std::string& size = options["--size"];
    Diary.open(options["--diary"]);
    SetLogListener(Hear);
    TRandomPlayer player(number(options["--seed"]), {number(GetField(size, 1, 'x')), number(GetField(size, 2, 'x'))},
                         options["--panels"] == "classic", options["--turns"] == "files");
    player.Play(number(options["--steps"]));
    return Findings.empty() ? EXIT_SUCCESS : EXIT_FAILURE;
}

} // namespace

int main(int argc, char** argv) {
    try {
        return Run({argv + 1, argv + argc});
    } catch (const std::exception& failure) {
        platform::PrintError(failure.what());
        return EXIT_FAILURE;
    }
}
