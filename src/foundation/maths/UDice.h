// All chance of the rules. The same seed gives the same rolls on every machine.
#pragma once

#include "foundation/UTypes.h"

/// The whole state of the generator: write it to seed, read it to save.
extern std::uint32_t RandSeed;
/// Seeds the generator from the clock.
void Randomize();

/// 0 to count - 1; 0 for a count below 1.
int Random(int count);
/// The same, but it hangs on these numbers alone: who asks again gets the same answer, and nothing is rolled.
int RollFor(std::initializer_list<int> numbers, int count);

/// 1 to sides; 1 for fewer than one side. Rolls of 100 come from the pre-rolled list when there is one.
int Dice(int sides);

/// Yes rolls from the high-resolution counter and leaves the generator alone. Such a roll cannot be repeated:
/// it is for what is shown or heard, never for what decides a turn.
enum class Precise : bool { No, Yes };
int Dice(int sides, Precise precise);
inline int ShowDice(int sides) {
    return Dice(sides, Precise::Yes);
}

/// Toward zero, or with the chance of the fraction away from it. Always rolls one Dice(100).
int RandomRound(double value);
/// -1 or 1.
int RandomSign();

/// A second generator for blurred figures: set LcgSeed from what is shown and the blur stays the same.
extern int LcgSeed;
/// 0 to count - 1.
int LcgRandom(int count);

/// Finished rolls of 100, and the place of the one used last (-1: no list).
extern std::vector<int> PreRolledDice;
extern int PreRolledIndex;
/// One roll a line; a line that is no integer gets a fresh roll.
void LoadPreRolledDice(std::string_view path);

/// Lets a test load the dice: while one is set, it answers every Dice(sides). The one before is returned.
using LoadedDice = int (*)(int sides);
LoadedDice SetLoadedDice(LoadedDice dice);
