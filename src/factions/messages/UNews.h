// News that the game recognises again: to join their lines, to weigh them, or to say nothing twice. All others are only
// texts, and go without a kind.
#pragma once

#include "factions/messages/UGameEvent.h"

/// Where its message tells what. Nothing where it doesn't.
struct TNewsKind {
    std::string_view Key;
    MessageCategory Category;
    std::string TGameEvent::* Force = nullptr;  ///< lines that differ only in that are joined
    std::string TGameEvent::* Losses = nullptr; ///< of the force; they are added up
    std::string TGameEvent::* Gone = nullptr;   ///< a force that is no more
    int WarFrom = 0; ///< from so many losses on it weighs like the war, or always if it counts none; 0: never
};

namespace News {
#define NEWS(name, key, category, ...)                                                                                 \
    inline constexpr TNewsKind name{.Key = key, .Category = MessageCategory::category __VA_OPT__(, ) __VA_ARGS__};
#include "factions/messages/News.inc"
#undef NEWS
} // namespace News

/// Nothing for what is only a text.
const TNewsKind* FindNewsKind(const TGameEvent& message);
bool TellsOf(const TGameEvent& message, const TNewsKind& kind);
/// A nation at war would not want to overlook it.
bool WeighsLikeWar(const TGameEvent& message, const TNewsKind& kind);

/// Some news are told in one of several wordings, which are numbered.
std::string_view WithoutNumber(std::string_view key);
