// Game actors are the options of the ministries: loans, drafts, replacements, policies.
#pragma once

#include "foundation/UActorRecords.h"
#include "rules/UCosts.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

/// UIDs of the complex actors. A UID below them is a unit definition that is requested as a reinforcement.
namespace Actor {
enum : int {
    FirstVolunteers = 5000,
    LastVolunteers = 5003,
    FirstDraft = 5004,
    LastDraft = 5005,
    FirstMinorityPolicy = 5006,
    LastMinorityPolicy = 5007,
    FirstFinance = 5008,
    Bonds = 5011,
    LastFinance = 5014,
    RailPurchase = 5015,
    TransportPurchase = 5016,
    FirstMoveCapital = 5017,
    LastMoveCapital = 5019,
    FirstForeignEntry = 5020,
    LastForeignEntry = 5022,
    ExchangePrisoners = 5023,
    ForeignEntrySpecial = 5024,
    FirstGenericOption = 5025,
    MultipleChoice = 5049,
    Missions = 5050,
    LastGenericOption = 5050,
    PricesOfAnswers = 5060, ///< nobody orders it: its entries, such as "Press2", hold what that answer costs besides
    Replacements = 5100,
    AreaLoyalty = 5101,
    AreaInvestment = 5102,
    LastUID = 9999,
};

/// A change of Count that removes an actor, whatever its count was.
inline constexpr int ClearCount = -1000;

constexpr bool IsComplex(int uid) {
    return uid >= FirstVolunteers && uid <= LastUID;
}

/// Those that the scenario makes up.
constexpr bool IsGenericOption(int uid) {
    return uid >= FirstGenericOption && uid <= LastGenericOption;
}
} // namespace Actor

class TFaction;
struct TNewsKind;

/// Tells a faction that nothing comes, or not yet, of what it has ordered. `name` is a text or its key. In
/// factions/politics/UFaction_Actors.cpp.
void TellOfUnpaidOrder(const TFaction& faction, const TNewsKind& news, std::string_view name);

struct TAvailableActor {
    int ActiveUID = -1;
    int LastBuiltUID = -1;
};

struct TRequestedActorsCosts {
    TCosts Cost;
    /// What drafts and loans bring. It is taken off Cost, though it comes too late to pay for anything.
    TCosts YieldInCost;
    /// What the options that the scenario makes up will bring. It comes last, and pays for nothing in Cost.
    TCosts Yield;
    std::array<int, 8> UnitsBySubType{};
    /// The share of volunteers, drafts and minority policies in Cost, which the top bar shows.
    int DraftConscripts = 0, DraftMoney = 0;
};

/// The localised texts of a faction's missions, in the same order.
struct TMissionTexts {
    std::vector<std::string> Titles, ToolStrings;
};
