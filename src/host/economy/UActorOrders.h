// A faction's requests for game actors, as the host carries them out.
#pragma once

#include "factions/politics/UGameActors.h"
#include "foundation/UActorRecords.h"

#include <string_view>
#include <vector>

class TFaction;

struct TActorOrder {
    int UID = NoUID;
    TComplexActor Actor; ///< Count is the level requested, Active the level in force
};

// --- The requests and their price: host/economy/UHost_Actors.cpp
/// A copy of the requests with UIDs in that range, the latest first.
std::vector<TActorOrder> ListActorOrders(const TFaction& faction, int firstUID, int lastUID);
/// Adds to the request's Count and Active.
void ChangeActorOrder(TFaction& faction, const TActorOrder& order, int count, int active = 0);
void ClearActorOrder(TFaction& faction, const TActorOrder& order);
/// The same for a request that makes no sense; with FullDebug that is an error of the segment.
void RejectActorOrder(TFaction& faction, const TActorOrder& order, std::string_view segment);
/// False, and nothing is paid, when the faction cannot afford it.
bool TryToPay(TFaction& faction, const TCosts& cost);
/// Victory points may go below 0, so they never stand in the way.
void SpendVP(TFaction& faction, int points);

// --- Forces, transport and areas: host/economy/UActorOrders_Purchases.cpp
void BuyReplacements(TFaction& faction);
void RunLoyaltyCampaigns(TFaction& faction);
void RaiseReinforcements(TFaction& faction);
void InvestInAreas(TFaction& faction);
void BuyTransportAssets(TFaction& faction);
