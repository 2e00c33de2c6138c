// The kinds of news that the game writes by a text and up to four arguments. Texts that data files name have none.
#pragma once

#include "factions/messages/UGameEvent.h"

/// Where its message tells what. Nothing where it doesn't.
struct TNewsKind {
    std::string_view Key;
    MessageCategory Category;
    int Wordings = 0;                           ///< one of them is rolled, and its number follows the key
    std::string TGameEvent::* Force = nullptr;  ///< lines that differ only in that are joined
    std::string TGameEvent::* Losses = nullptr; ///< of the force; they are added up
    std::string TGameEvent::* Gone = nullptr;   ///< a force that is no more
    int WarFrom = 0;                            ///< so many losses weigh like the war; 1: always; 0: never
    bool EndsWithSiege = false;                 ///< no news any more once nobody besieges the place
    int Number = NoUID;                         ///< that of the wording, if it is not to be rolled

    /// For wordings that have a meaning, or were rolled before.
    constexpr TNewsKind Numbered(int number) const {
        TNewsKind chosen = *this;
        chosen.Number = number;
        return chosen;
    }
};

namespace News {
#define NEWS(name, key, category, ...)                                                                                 \
    inline constexpr TNewsKind name{.Key = key, .Category = MessageCategory::category __VA_OPT__(, ) __VA_ARGS__};
#include "factions/messages/News.inc"
#undef NEWS
} // namespace News

/// Nothing for what is only a text. Of kinds that share one, the first.
const TNewsKind* FindNewsKind(const TGameEvent& message);
bool TellsOf(const TGameEvent& message, const TNewsKind& kind);
/// A nation at war would not want to overlook it.
bool WeighsLikeWar(const TGameEvent& message, const TNewsKind& kind);

/// Some news are told in one of several wordings, which are numbered.
std::string_view WithoutNumber(std::string_view key);
