// The flags, codes and small results of diplomacy, colonies and revolts.
#pragma once

#include "foundation/UTypes.h"

#include <array>

class TDiploObject;
using TDiploObjects = std::vector<TDiploObject*>;

namespace Relationship {
inline constexpr int Max = 100;
inline constexpr int Min = -100;
inline constexpr int Allied = 25;   ///< from here up
inline constexpr int Hostile = -25; ///< from here down
inline constexpr int None = -999;   ///< of a pair without a value, which reads as 0
} // namespace Relationship

enum class RelationChange : bool { Set, Add };
enum class DiploDirection : bool { OneWay, BothWays };
enum class ChargeCosts : bool { No, Yes };
enum class AtOnce : bool { No, Yes };

/// A demand of the first party on the second, or an offer of the first party.
enum class TermSide : bool { Give, Ask };

/// What an option is for.
namespace DiploKind {
enum : int { MainCrisisCard, Proposal, AlwaysOffered, NeverOffered, ThirdPartyCrisisCard };
}

enum class DiploState {
    None = -1,
    New = 0, ///< in the sender's outgoing list
    Yes = 4, ///< answered, in the receiver's incoming list
    No = 5,
    InEffect = 6,       ///< in the game's list
    AwaitingAnswer = 7, ///< in the receiver's incoming list
    CrisisPlan = 8,     ///< in the planner's outgoing list
    CrisisEnded = 9,
};

/// What stands against a diplomatic object.
enum class DiploCheck {
    BadParties = -1, ///< a party or the option is unknown, or both parties are the same
    Valid = 0,
    Expired = 1, ///< its option's duration has run out
    Duplicate = 2,
    ReverseExists = 3,
    AlreadySent = 4,
    AlreadyReceived = 5,
    Over = 6, ///< it reached its last turn, and its option has no duration or it belongs to a crisis
};

struct TReparations {
    int Amount = 0; ///< of each payment
    int Payments = 0;
};

struct TDemobilization {
    int First = 0, Second = 0;
};

// --- Crises

inline constexpr int CrisisMainAgendaSize = 6;
inline constexpr int CrisisThirdPartyAgendaSize = 2;
inline constexpr int CrisisMaxParticipants = 6;
inline constexpr int CrisisCardTypes = 6;

/// Option UIDs of the cards, in the order of play.
using TCrisisAgenda = std::array<int, CrisisMainAgendaSize>;

/// Leaves the type of the cards that a strategy aims at to chance.
inline constexpr int AnyCrisisType = -1;

enum class CrisisRole : bool { ThirdParty, MainParty };

constexpr int AgendaSize(CrisisRole role) {
    return role == CrisisRole::MainParty ? CrisisMainAgendaSize : CrisisThirdPartyAgendaSize;
}

namespace CrisisStake {
enum : int { Region, Generic };
}

struct TCrisisValues {
    int PrestigeStash = 0, Intensity = 0, StartDominance = 0, JustCause = 0;
};

/// One played round of a crisis, in the order of its saved fields.
struct TCrisisRoundSave {
    int InitiatorCard = NoUID, TargetCard = NoUID, ThirdPartyCard = NoUID, FourthPartyCard = NoUID;
    int Prestige = 0; ///< by how many victory points the initiator leads
    int Dominance = 0, JustCause = 0, Intensity = 0;
    std::array<int, 2> Control{}; ///< of the initiator and the target
    std::array<int, 5> SpareValues{};
    std::string ThirdPartyTag, FourthPartyTag; ///< who laid their cards
    std::array<std::string, 10> SpareTexts;
};

/// What the loser of a crisis hands over, besides his part of the stake.
struct TCrisisPrize {
    enum : int { Nothing, Protectorate, Influence, Diplomats, Money, Morale };
    int Kind = Nothing;
    int Amount = 0;
};

struct TCrisisDataPair {
    std::string Name;
    int Value = 0;
};

/// How a crisis ended, in the order of its saved fields.
struct TCrisisOutcome {
    int Rounds = 0;
    std::string LostControlTag; ///< who declared war, or lost control; may be empty
    bool IsWar = false;
    bool InitiatorWon = false;
    TCrisisPrize Prize;
    std::array<TCrisisDataPair, 2> TakenHome; ///< the victory points of the initiator and the target, by their tags
};

// --- Estimates

/// The power of a number of factions together.
struct TBlocPower {
    int Factions = 0; ///< without the asking faction
    int LandAir = 0, Naval = 0;
};

/// How one side stands against another; a stronger one counts as Even.
enum class Odds { Even, Outmatched, Dwarfed };

constexpr Odds OddsOf(const TBlocPower& side, const TBlocPower& other) {
    if (side.LandAir * 2.5 + side.Naval / 3.0 < other.LandAir + other.Naval / 4.0) return Odds::Dwarfed;
    if (side.LandAir * 1.5 + side.Naval / 3.0 < other.LandAir + other.Naval / 5.0) return Odds::Outmatched;
    return Odds::Even;
}

enum class IncludeSelf : bool { No, Yes };
enum class WarSide { DeclaredByUs, DeclaredOnUs, Either };
enum class NeighbourReach : bool { Homeland, Wide };
enum class OwnerHoldsLand : bool { No, Yes };
enum class GainedByWar : bool { No, Yes };

namespace StrengthKind {
enum : int { All = -1, Ground, Air, Naval };
}

enum class Traveller : bool { Troops, FleetOrLeader };

/// What GetEntryRestriction answers where a right of passage is lacking.
inline constexpr int NoRightOfPassage = 6;

// --- Revolts

enum class RevoltType { Regeneration = 1, Primary = 5, Secondary = 10, Tertiary = 15, TribalRecruitment = 20 };

struct TRevoltersInfos {
    int RevolterUID = NoUID; ///< a unit definition
    int CityRaiseChance = 0, DismissChance = 0, ConvertChance = 0;
};

struct TScorchEarthInfos {
    int SupplyLossPercent = 0, PillageChance = 0, DepotBurnChance = 0, FortBurnChance = 0, VillageBurnChance = 0;
};
