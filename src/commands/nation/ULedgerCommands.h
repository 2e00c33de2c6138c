// The player's choices in the classic ledger: the options of its pages, each a game actor of his nation.
#pragma once

#include <array>
#include <string>

/// The options of the two pages on which each is signed by its name. They stand beside each other, and the pages count
/// their places from different ones.
inline constexpr int MilitaryOption = 5025, VariousOption = 5026;

/// One that has several answers: a ministry's, or that of an event.
struct TAskedOption {
    int ActorUID = -1;
    std::string Name;
};

/// What the open page shows.
struct TLedgerChoices {
    static constexpr int Groups = 4, Texts = 100;
    std::array<int, Groups> Values{};           ///< the option of each group, counted from its first
    std::array<int, Groups> Counts{};           ///< how many options each group has
    std::array<std::string, Texts> OptionTexts; ///< the names of the options on offer; whoever shows them fills it
    TAskedOption Asked;                         ///< of a ministry, while its answers are open
};
extern TLedgerChoices LedgerChoices;

/// Shows the options that stand for each group of the page.
void ChangeLedgerPage(int page);
void StepLedgerPage(int step);
/// The next option of the group; the previous one with the right button.
void CycleLedgerOption(int group);
/// That of the ministry, or else of the event that is open. Nameless when there is none.
TAskedOption GetAskedOption();
/// Its answer, from 1.
void SetEventChoice(int choice);
/// Gives the answer, or takes it back when it was given before.
void ChooseAnswer(const TAskedOption& option, int answer);

// --- Clicks on the options. The left button takes one or one more, the right button takes it back.
void RequestUnit(int unitDefUID);
void RequestReplacement(int entry);
void OrderForArea(int actorUID, int entry);
void ClickLedgerOption(int option);
/// Takes an option that has a name for this turn, or withdraws it.
void SwitchNamedOption(int actorUID, const std::string& name);
