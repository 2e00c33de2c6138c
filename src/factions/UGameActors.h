// Game actors are the options of the ministries: loans, drafts, replacements, policies. These are their records.
#pragma once

#include "rules/UCosts.h"

#include <array>
#include <string>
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
    Replacements = 5100,
    AreaLoyalty = 5101,
    AreaInvestment = 5102,
};

/// A change of Count that removes an actor, whatever its count was.
inline constexpr int ClearCount = -1000;
} // namespace Actor

/// An actor that a faction has requested or in force.
struct TComplexActor {
    std::string SubType, SubKey; ///< tell the entries of one actor UID apart
    int Count = 0;               ///< the number or level requested
    int Active = 0;              ///< above 0: carried out, and in force
    std::string Text1, Text2, Text3;
    int Value1 = 0, Value2 = 0, Value3 = 0, Value4 = 0, Value5 = 0, Value6 = 0;

    bool operator==(const TComplexActor&) const = default;
};

/// What a faction may request of an actor, and at what cost.
struct TActorPoolRec {
    /// The text form has no place for rare goods, officers, rail, transport and foreign entry.
    TCosts Cost;
    int MaxUse = 0; ///< 0: cannot be requested
    int MaxChoices = 0;
    int ResetFreq = 0;
    std::string ImageID, Title, MsgString, ToolString, SubType;
    int Param1 = 0, Param2 = 0, Param3 = 0;
    std::string SParam1, SParam2, SParam3;
    std::array<std::string, 4> TextChoice, ToolChoice;
};

struct TAvailableActor {
    int ActiveUID = -1;
    int LastBuiltUID = -1;
};

struct TRequestedActorsCosts {
    TCosts Cost;
    std::array<int, 8> UnitsBySubType{};
    /// The share of volunteers, drafts and minority policies in Cost, which the top bar shows.
    int DraftConscripts = 0, DraftMoney = 0;
};

/// The localised texts of a faction's missions, in the same order.
struct TMissionTexts {
    std::vector<std::string> Titles, ToolStrings;
};
