// The values of the settings that choose between sets of rules, for comparing them by name.
#pragma once

/// Of rulEconomyMode, rulCommerceMode, rulColonialMode, rulSocialMode and rulPoliticalMode.
namespace RuleMode {
inline constexpr int None = 0, Simple = 1, Advanced = 2;
}

/// Of rulDiplomacyMode.
namespace DiplomacyMode {
inline constexpr int AllAtWar = 0, ByRelationship = 1, ByTreaties = 2;
}

/// Of rulExploration: who learns what one faction has explored.
namespace ExplorationMode {
inline constexpr int None = 0, Shared = 1, EachForItself = 2;
}
