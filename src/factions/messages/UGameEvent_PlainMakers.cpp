// The makers of messages that only put their arguments in place.
#include "factions/messages/UGameEvent.h"

#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UText.h"

namespace {

enum class SameNames : bool { No, Yes };

/// A line of the same kind about that place, day and nation.
TGameEvent* FindAlike(const TGameEvents& log, int subType, const TGameEventStruc& fields, SameNames sameNames) {
    return FirstWhere(log, [&](const TGameEvent* message) {
        return message->SubType == subType && message->RegionUID == fields.RegionUID && message->Day == fields.Day &&
               message->OtherFactionUID == fields.OtherFactionUID &&
               (sameNames == SameNames::No || (message->Name1 == fields.Name1 && message->Name2 == fields.Name2));
    });
}

/// The works of a town change hands together, and one line tells of them all, of each kind once.
TGameEvent* AddToCapture(const TGameEvents& log, int subType, const TGameEventStruc& fields) {
    TGameEvent* capture = FindAlike(log, subType, fields, SameNames::No);
    const auto enclosed = [](std::string_view names) { return Concat(", ", names, ", "); };
    if (capture && !ContainsStr(enclosed(capture->Name1), enclosed(fields.Name1)))
        capture->Name1 += Concat(", ", fields.Name1);
    return capture;
}

std::string NameWithCount(std::string_view name, int count) {
    return count > 1 ? Concat(name, " (", count, ")") : std::string(name);
}

} // namespace

void TGameEvents::PostOrCount(int subType, const TGameEventStruc& fields) {
    for (TGameEvent* message : *this) {
        int& count = message->Value4;
        if (message->SubType != subType || message->RegionUID != fields.RegionUID ||
            message->OtherFactionUID != fields.OtherFactionUID || message->Value1 != fields.Value1 ||
            message->Name1 != NameWithCount(fields.Name1, count))
            continue;
        count = std::max(count, 1) + 1;
        message->Name1 = NameWithCount(fields.Name1, count);
        return;
    }
    Post(subType, fields);
}

// --- Structures and regions

void TGameEvents::MakeStrucStartedEvent(std::string_view structure, int regionUID) {
    Post(MessageType::StrucStarted, {.RegionUID = regionUID, .Name1 = structure});
}

void TGameEvents::MakeStrucFinishedEvent(std::string_view structure, int regionUID, int day) {
    Post(MessageType::StrucFinished, {.RegionUID = regionUID, .Day = day, .Name1 = structure});
}

void TGameEvents::MakeStrucGainedEvent(std::string_view structure, int formerOwnerUID, int regionUID, int day) {
    const TGameEventStruc fields{
        .RegionUID = regionUID, .OtherFactionUID = formerOwnerUID, .Day = day, .Name1 = structure};
    if (!AddToCapture(*this, MessageType::StrucGained, fields)) Post(MessageType::StrucGained, fields);
}

void TGameEvents::MakeStrucExchangedEvent(std::string_view structure, int formerOwnerUID, int regionUID, int day) {
    Post(MessageType::StrucExchanged,
         {.RegionUID = regionUID, .OtherFactionUID = formerOwnerUID, .Day = day, .Name1 = structure});
}

void TGameEvents::MakeStrucNoNeedEvent(std::string_view structure, int formerOwnerUID, int regionUID, int day) {
    Post(MessageType::StrucNoNeed,
         {.RegionUID = regionUID, .OtherFactionUID = formerOwnerUID, .Day = day, .Name1 = structure});
}

TGameEvent* TGameEvents::MakeStrucLostEvent(std::string_view structure, int newOwnerUID, int regionUID, int day) {
    const TGameEventStruc fields{
        .RegionUID = regionUID, .OtherFactionUID = newOwnerUID, .Day = day, .Name1 = structure};
    TGameEvent* capture = AddToCapture(*this, MessageType::StrucLost, fields);
    return capture ? capture : Post(MessageType::StrucLost, fields);
}

void TGameEvents::MakeStructureOrderEvent(std::string_view structure, std::string_view doneBy, int regionUID, int day) {
    Post(MessageType::StructureOrder, {.RegionUID = regionUID, .Day = day, .Name1 = structure, .Name2 = doneBy});
}

void TGameEvents::MakeControlReducedEvent(int regionUID, int control, int day) {
    Post(MessageType::ContReduced, {.RegionUID = regionUID, .Day = day, .Value1 = control});
}

void TGameEvents::MakeControlIncreasedEvent(int regionUID, int from, int control, int day) {
    Post(MessageType::ContIncreased, {.RegionUID = regionUID, .Day = day, .Value1 = control, .Value2 = from});
}

void TGameEvents::MakeSupplyCapturedEvent(std::string_view place, int regionUID, int supply, int ammo) {
    Post(MessageType::SupplyCaptured, {.RegionUID = regionUID, .Value1 = supply, .Value2 = ammo, .Name1 = place});
}

void TGameEvents::MakeSupplyBurnedEvent(std::string_view place, int regionUID, int supply, int ammo) {
    Post(MessageType::SupplyBurned, {.RegionUID = regionUID, .Value1 = supply, .Value2 = ammo, .Name1 = place});
}

void TGameEvents::MakeOwnRevoltersEvent(std::string_view region, std::string_view city, int regionUID) {
    Post(MessageType::OwnRevolters, {.RegionUID = regionUID, .Name1 = region, .Name2 = city});
}

void TGameEvents::MakeOppRevoltersEvent(std::string_view region, std::string_view city, int regionUID) {
    Post(MessageType::OppRevolters, {.RegionUID = regionUID, .Name1 = region, .Name2 = city});
}

void TGameEvents::MakeStockpilePlunderedEvent(int regionUID, int stocks) {
    Post(MessageType::StockpilePlundered, {.RegionUID = regionUID, .Value1 = stocks});
}

void TGameEvents::MakeSocialUprisingEvent(int regionUID) {
    Post(MessageType::SocialUprising, {.RegionUID = regionUID});
}

void TGameEvents::MakeEngagementPtsLossEvent(int points) {
    Post(MessageType::EngagementPtsLoss, {.Value1 = points});
}

void TGameEvents::MakeEngagementPtsGainEvent(int points) {
    Post(MessageType::EngagementPtsGain, {.Value1 = points});
}

// --- Movement and supply

void TGameEvents::MakeGroupArrivedEvent(std::string_view group, int regionUID, int day) {
    Post(MessageType::GroupArrived, {.RegionUID = regionUID, .Day = day, .Name1 = group});
}

void TGameEvents::MakeGroupsMergedEvent(std::string_view joining, std::string_view joined, int regionUID, int day,
                                        std::string_view newName) {
    Post(MessageType::GroupsMerged,
         {.RegionUID = regionUID, .Day = day, .Name1 = joining, .Name2 = joined, .Name3 = newName});
}

void TGameEvents::MakeOrderDelayedEvent(std::string_view group, int regionUID, int days) {
    Post(MessageType::OrderDelayed, {.RegionUID = regionUID, .Day = days, .Name1 = group});
}

void TGameEvents::MakeOffClearedEvent(std::string_view group, std::string_view leader, int regionUID) {
    Post(MessageType::OffCleared, {.RegionUID = regionUID, .Name1 = group, .Name2 = leader});
}

void TGameEvents::MakeSubtype57Event(std::string_view group, int regionUID) {
    Post(MessageType::GroupUnFixed, {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::TakeBackRelease(std::string_view force, int regionUID) {
    const auto release = std::ranges::find_if(*this, [&](const TGameEvent* event) {
        return event->SubType == MessageType::GroupUnFixed && event->RegionUID == regionUID && event->Name1 == force;
    });
    if (release != end()) Extract(*release);
}

void TGameEvents::MakeGroupBlockByFrontEvent(std::string_view group, int regionUID) {
    Post(MessageType::GroupBlockByFront, {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeLinkInterdictedEvent(std::string_view group, int regionUID) {
    Post(MessageType::LinkInterdicted, {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeDefenceRunningEvent(std::string_view group, std::string_view structure, int regionUID) {
    const TGameEventStruc fields{.RegionUID = regionUID, .Name1 = group, .Name2 = structure};
    if (!FindAlike(*this, MessageType::DefenceRunning, fields, SameNames::Yes))
        Post(MessageType::DefenceRunning, fields);
}

void TGameEvents::MakeFleetDestroyedEvent(std::string_view fleet, int regionUID) {
    Post(MessageType::FleetDestroyed, {.RegionUID = regionUID, .Name1 = fleet});
}

void TGameEvents::MakeFleetDisplacedEvent(std::string_view fleet, int regionUID, const TRefuge& refuge) {
    Post(MessageType::FleetDisplaced,
         {.RegionUID = regionUID, .Name1 = fleet, .Name2 = refuge.Forbidder, .Name3 = refuge.Place});
}

void TGameEvents::MakeArmyDisplacedEvent(std::string_view army, int regionUID, const TRefuge& refuge) {
    Post(MessageType::ArmyDisplaced,
         {.RegionUID = regionUID, .Name1 = army, .Name2 = refuge.Forbidder, .Name3 = refuge.Place});
}

void TGameEvents::MakeUnitDrownEvent(std::string_view unit, int regionUID) {
    Post(MessageType::UnitDrown, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakePartialSupplyEvent(std::string_view group, int regionUID) {
    Post(MessageType::PartialSupply, {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeOutOfSupplyEvent(std::string_view group, int regionUID) {
    Post(MessageType::OutOfSupply, {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeDeadNoSupplyEvent(std::string_view group, int regionUID) {
    Post(MessageType::DeadNoSupply, {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeWeatherDamagesEvent(std::string_view group, int regionUID, int hits) {
    Post(MessageType::WeatherDamages, {.RegionUID = regionUID, .Value1 = hits, .Name1 = group});
}

// --- Battles

void TGameEvents::MakeJoiningFightEvent(std::string_view group, int enemyUID, int regionUID, int day) {
    const TGameEventStruc fields{.RegionUID = regionUID, .OtherFactionUID = enemyUID, .Day = day, .Name1 = group};
    for (const int told : {MessageType::StartingFight, MessageType::JoiningFight})
        if (FindAlike(*this, told, fields, SameNames::Yes)) return; // it fights already
    Post(MessageType::JoiningFight, fields);
}

void TGameEvents::MakeStartingFightEvent(std::string_view group, int enemyUID, int regionUID, int day) {
    const TGameEventStruc fields{.RegionUID = regionUID, .OtherFactionUID = enemyUID, .Day = day, .Name1 = group};
    if (!FindAlike(*this, MessageType::StartingFight, fields, SameNames::Yes)) Post(MessageType::StartingFight, fields);
}

void TGameEvents::MakeOwnRetBeforeDoneEvent(int regionUID, int day) {
    Post(MessageType::OwnRetBeforeDone, {.RegionUID = regionUID, .Day = day});
}

void TGameEvents::MakeOppRetBeforeDoneEvent(int enemyUID, int regionUID, int day) {
    Post(MessageType::OppRetBeforeDone, {.RegionUID = regionUID, .OtherFactionUID = enemyUID, .Day = day});
}

void TGameEvents::MakeOwnRetreatDoneEvent(int regionUID, int day, int round, int pursuitLosses) {
    Post(MessageType::OwnRetreatDone, {.RegionUID = regionUID, .Day = day, .Value1 = round, .Value2 = pursuitLosses});
}

void TGameEvents::MakeOwnRetreatFailEvent(int regionUID, int day, int round) {
    Post(MessageType::OwnRetreatFail, {.RegionUID = regionUID, .Day = day, .Value1 = round});
}

void TGameEvents::MakeOppRetreatDoneEvent(int enemyUID, int regionUID, int day, int round, int pursuitLosses) {
    Post(MessageType::OppRetreatDone,
         {.RegionUID = regionUID, .OtherFactionUID = enemyUID, .Day = day, .Value1 = round, .Value2 = pursuitLosses});
}

void TGameEvents::MakeOppRetreatFailEvent(int enemyUID, int regionUID, int day, int round) {
    Post(MessageType::OppRetreatFail,
         {.RegionUID = regionUID, .OtherFactionUID = enemyUID, .Day = day, .Value1 = round});
}

void TGameEvents::MakeOwnRoutingEvent(int regionUID, int day, int pursuitLosses) {
    Post(MessageType::OwnRouting, {.RegionUID = regionUID, .Day = day, .Value1 = pursuitLosses});
}

void TGameEvents::MakeOppRoutingEvent(int regionUID, int day, int pursuitLosses) {
    Post(MessageType::OppRouting, {.RegionUID = regionUID, .Day = day, .Value1 = pursuitLosses});
}

void TGameEvents::MakeUnitCapturedEvent(std::string_view unit, int otherFactionUID, int regionUID) {
    PostOrCount(MessageType::UnitCaptured, {.RegionUID = regionUID, .OtherFactionUID = otherFactionUID, .Name1 = unit});
}

void TGameEvents::MakeFleetCapturedEvent(int otherFactionUID, int regionUID) {
    Post(MessageType::FleetCaptured, {.RegionUID = regionUID, .OtherFactionUID = otherFactionUID});
}

void TGameEvents::MakeCaptureEquipmentsEvent(int amount, int regionUID) {
    Post(MessageType::CaptureEquipments, {.RegionUID = regionUID, .Value1 = amount});
}

void TGameEvents::MakeBombardingEvent(std::string_view firer, std::string_view target, int regionUID, int firstHits,
                                      int secondHits) {
    Post(MessageType::Bombarding,
         {.RegionUID = regionUID, .Value1 = firstHits, .Value2 = secondHits, .Name1 = firer, .Name2 = target});
}

void TGameEvents::MakeBombardedEvent(std::string_view firer, std::string_view target, int regionUID, int firstHits,
                                     int secondHits) {
    Post(MessageType::Bombarded,
         {.RegionUID = regionUID, .Value1 = firstHits, .Value2 = secondHits, .Name1 = firer, .Name2 = target});
}

void TGameEvents::MakeSeaExchangeEvent(std::string_view hunter, std::string_view target, int regionUID, int hunterHits,
                                       int targetHits) {
    const TGameEventStruc fields{
        .RegionUID = regionUID, .Value1 = hunterHits, .Value2 = targetHits, .Name1 = hunter, .Name2 = target};
    if (TGameEvent* before = FindAlike(*this, MessageType::SeaExchange, fields, SameNames::Yes)) {
        before->Value1 += hunterHits;
        before->Value2 += targetHits;
    } else {
        Post(MessageType::SeaExchange, fields);
    }
}

void TGameEvents::MakeSurrenderEvent(std::string_view unit, int regionUID) {
    PostOrCount(MessageType::Surrender, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeAcceptSurrenderEvent(std::string_view unit, int regionUID) {
    PostOrCount(MessageType::AcceptSurrender, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeTechKnownRegionEvent(int regionUID, int victoryPoints, int morale) {
    Post(MessageType::SurrenderGains, {.RegionUID = regionUID, .Value1 = victoryPoints, .Value2 = morale});
}

// --- Units and leaders

void TGameEvents::MakeUnitTrainedEvent(std::string_view unit, int regionUID) {
    Post(MessageType::UnitTrained, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeUnitBuiltEvent(std::string_view unit, int regionUID) {
    Post(MessageType::UnitBuilt, {.RegionUID = regionUID, .Name1 = unit});
}

/// One line for all regiments of a kind, wherever they are.
void TGameEvents::MakeUnitUpgradedEvent(std::string_view unit, std::string_view before, int regionUID) {
    const bool isTold = AnyWhere(*this, [&](const TGameEvent* message) {
        return message->SubType == MessageType::UnitUpgraded && message->Name1 == unit && message->Name2 == before;
    });
    if (!isTold) Post(MessageType::UnitUpgraded, {.RegionUID = regionUID, .Name1 = unit, .Name2 = before});
}

void TGameEvents::MakeRplReceivedEvent(std::string_view unit, std::string_view element, int regionUID) {
    Post(MessageType::RplReceived, {.RegionUID = regionUID, .Name1 = unit, .Name2 = element});
}

void TGameEvents::MakeCombiUnfinishedEvent(std::string_view unit, int regionUID) {
    Post(MessageType::CombiUnfinished, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeUnitDismissedEvent(std::string_view unit, int regionUID) {
    Post(MessageType::UnitDismissed, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeUnitDisbandedEvent(std::string_view unit, int regionUID) {
    Post(MessageType::UnitDisbanded, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeShipsScuttledEvent(std::string_view unit, int regionUID) {
    Post(MessageType::ShipsScuttled, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeGunsSpikedEvent(std::string_view unit, int regionUID) {
    Post(MessageType::GunsSpiked, {.RegionUID = regionUID, .Name1 = unit});
}

void TGameEvents::MakeGeneralDismissedEvent(std::string_view leader, int regionUID) {
    Post(MessageType::GeneralDismissed, {.RegionUID = regionUID, .Name1 = leader});
}

void TGameEvents::MakeLeaderRecoverEvent(std::string_view leader, int regionUID) {
    Post(MessageType::LeaderRecover, {.RegionUID = regionUID, .Name1 = leader});
}

void TGameEvents::MakeLeaderPromotedEvent(std::string_view leader, std::string_view rank, int regionUID) {
    Post(MessageType::LeaderPromoted, {.RegionUID = regionUID, .Name1 = leader, .Name2 = rank});
}

void TGameEvents::MakePOLCostDismissedArmyEvent(std::string_view leader, int regionUID, int victoryPoints, int morale) {
    Post(MessageType::POLCostDismissedArmy,
         {.RegionUID = regionUID, .Value1 = victoryPoints, .Value2 = morale, .Name1 = leader});
}

void TGameEvents::MakePOLCostLowerSenNewRankEvent(std::string_view angered, std::string_view promoted,
                                                  std::string_view rank, int regionUID, int victoryPoints, int morale) {
    Post(MessageType::POLCostLowerSenNewRank, {.RegionUID = regionUID,
                                               .Value1 = victoryPoints,
                                               .Value2 = morale,
                                               .Name1 = angered,
                                               .Name2 = promoted,
                                               .Name3 = rank});
}

void TGameEvents::MakeArmyHierarchySummaryEvent(int ghqStacks, int hqStacks, int combinedUnits) {
    Post(MessageType::ArmyHierarchySummary,
         {.Value1 = ghqStacks, .Value2 = hqStacks, .Value3 = combinedUnits, .DisplayKind = MessageDisplay::PopUp});
}

// --- Economy and research

void TGameEvents::MakeNoCPForProdSiteEvent(std::string_view structure, int regionUID) {
    PostOrCount(MessageType::NoCPForProdSite, {.RegionUID = regionUID, .Name1 = structure});
}

void TGameEvents::MakeIsolatedProdSiteEvent(std::string_view structure, int regionUID) {
    PostOrCount(MessageType::IsolatedProdSite, {.RegionUID = regionUID, .Name1 = structure});
}

void TGameEvents::MakeOnStrikeProdSiteEvent(std::string_view structure, int regionUID) {
    PostOrCount(MessageType::OnStrikeProdSite, {.RegionUID = regionUID, .Name1 = structure});
}

void TGameEvents::MakeResourcesSoldEvent(int buyerUID, int quantity, int merchandiseUID, int price) {
    Post(MessageType::ResourcesSold,
         {.OtherFactionUID = buyerUID, .Value1 = quantity, .Value2 = merchandiseUID, .Value3 = price});
}

void TGameEvents::MakeResourcesBoughtEvent(int sellerUID, int quantity, int merchandiseUID, int price) {
    Post(MessageType::ResourcesBought,
         {.OtherFactionUID = sellerUID, .Value1 = quantity, .Value2 = merchandiseUID, .Value3 = price});
}

void TGameEvents::MakeNationalMarketResultEvent(int quantity, int money, std::string_view price) {
    Post(MessageType::NationalMarketResult, {.Value1 = quantity, .Value2 = money, .Arg4 = price});
}

void TGameEvents::MakeColonialMarketResultEvent(int quantity, int money) {
    Post(MessageType::ColonialMarketResult, {.Value1 = quantity, .Value2 = money});
}

void TGameEvents::MakeOMWRunnersIncomeEvent(int regionUID, int money, int warSupply) {
    Post(MessageType::OMWRunnersIncome, {.RegionUID = regionUID, .Value1 = money, .Value2 = warSupply});
}

void TGameEvents::MakeOMWMerchantIncRaidersEvent(int regionUID, int money, int warSupply, int raiders) {
    Post(MessageType::OMWMerchantIncome,
         {.RegionUID = regionUID, .Value1 = money, .Value2 = warSupply, .Value3 = raiders});
}

void TGameEvents::MakeOMWMerIncRaidersFeedbackEvent(int regionUID, int money, int warSupply) {
    Post(MessageType::OMWMerIncRaidersFeedback, {.RegionUID = regionUID, .Value1 = money, .Value2 = warSupply});
}

void TGameEvents::MakeEPtsGainCorsairsEvent(int regionUID, int shipsLost, int points) {
    Post(MessageType::EPtsGainCorsairs, {.RegionUID = regionUID, .Value1 = shipsLost, .Value2 = points});
}

void TGameEvents::MakeEPtsLossCorsairsEvent(int regionUID, int shipsLost, int points) {
    Post(MessageType::EPtsLossCorsairs, {.RegionUID = regionUID, .Value1 = shipsLost, .Value2 = points});
}

void TGameEvents::MakeEPtsGainRunnerEvent(int regionUID, int points) {
    Post(MessageType::EPtsGainRunner, {.RegionUID = regionUID, .Value1 = points});
}

void TGameEvents::MakeEPtsGainMerchantEvent(int regionUID, int points) {
    Post(MessageType::EPtsGainMerchant, {.RegionUID = regionUID, .Value1 = points});
}

void TGameEvents::MakeTechKnownEvent(std::string_view research) {
    Post(MessageType::TechKnown, {.Body = research});
}

void TGameEvents::MakeTechMasteredEvent(std::string_view research) {
    Post(MessageType::TechMastered, {.Body = research});
}

void TGameEvents::MakeFMSummaryEvent(int groups) {
    Post(MessageType::FMSummary, {.Value1 = groups, .DisplayKind = MessageDisplay::PopUp});
}
