// The treaties by which one faction lends its army or its fleet to another.
#pragma once

#include "factions/UFactionTypes.h"
#include "factions/messages/UNews.h"
#include "forces/UForceTypes.h"

class TFaction;

/// The attributes and messages for lending one arm.
struct TLending {
    int Kind;
    PowerSide Power;
    int Flags;
    std::string_view Get, Give, GetBack, GiveBack;
    const TNewsKind &Sent, &Returned;
};

inline constexpr TLending Lendings[] = {
    {ForceKind::Land, PowerSide::LandAndAir, LendFlag::KeepSeniorCommand | LendFlag::KeepCapitalGuard, "*GetExpForces*",
     "*GiveExpForces*", "*GetBackExpForces*", "*GiveBackExpForces*", News::TroopsLent, News::TroopsReturned},
    {ForceKind::Naval, PowerSide::Naval, 0, "*GetExpFleets*", "*GiveExpFleets*", "*GetBackExpFleets*",
     "*GiveBackExpFleets*", News::ShipsLent, News::ShipsReturned},
};

// --- factions/military/UFaction_Lending.cpp

/// Whether units of the owner serve with the holder.
bool HasForcesOf(const TFaction& holder, const TFaction& owner, int kind);
