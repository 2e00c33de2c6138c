// The messages that tell a player what happened during the turn, and a faction's log of them.
#pragma once

#include "factions/messages/UMessageTypes.h"
#include "foundation/lists/UOwnedList.h"

#include <array>

class TFaction;
class TSubUnit;
struct TLoss;
struct TNewsKind;

/// What a maker fills in; the fields are those of TGameEvent.
struct TGameEventStruc {
    int RegionUID = NoUID, OtherFactionUID = NoUID;
    int Turn = 0, Day = 0;
    int Value1 = 0, Value2 = 0, Value3 = 0, Value4 = -1;
    int Importance = 0;
    int DisplayKind = MessageDisplay::Listed;
    int SoundIndex = -1;
    std::string_view Title = {}, Body = {}, Name1 = {}, Name2 = {}, Name3 = {};
    std::string_view Arg1 = {}, Arg2 = {}, Arg3 = {}, Arg4 = {}, Detail = {};
};

/// What the names and values mean depends on the subtype. The text is put together when it is shown.
class TGameEvent {
public:
    TGameEvent() = default;
    TGameEvent(int subType, int factionUID, const TGameEventStruc& fields);

    int UID = 0;
    int Importance = 0; ///< 1 to 5; 0 stands for the subtype's own
    int SubType = 0;    ///< a MessageType
    int RegionUID = 0;
    int FactionUID = 0; ///< whose log holds it
    int OtherFactionUID = 0;
    int Turn = 0, Day = 0;
    int Value1 = 0, Value2 = 0, Value3 = 0, Value4 = 0;
    int DisplayKind = 0; ///< a MessageDisplay
    int SoundIndex = 0;
    std::string Title, Body;
    std::string Name1, Name2, Name3;
    std::string Arg1, Arg2, Arg3, Arg4;
    std::string Detail; ///< the title once more, or the report of a battle
    int Spare = 0;
    std::array<std::string, 8> SpareTexts;

    // Kept by the screen; not saved.
    std::string ShortText;
    int ShortTextFont = 0;
    bool Dismissed = false;

    // --- factions/messages/UGameEvent.cpp
    /// The message opens a window of its own, with that text.
    void ShowAsPage(std::string_view story);
    void Serialize(TBlockWriter& out) const;
    /// A block that is refused leaves the message as it was.
    bool UnSerialize(LineSpan block);
    struct TReinforcements {
        Lines Fields; ///< a region UID and "definition&name" by turns; empty texts at the end
        int UnitCount = 0;
    };
    TReinforcements GetRenforcementList() const;
    /// The centre of its region; -1 without one.
    int GetRegionX() const;
    int GetRegionY() const;

    // --- factions/messages/UGameEvent_Text.cpp
    int GetImportance() const;
    std::string GetDisplayText() const;
    /// A battle was won outside a town that the enemy still holds.
    bool TownHeldOut() const;
    /// A town that the nation has lost, or is proud to have won.
    bool TellsOfTown() const;
};

/// The texts that fill the placeholders of a generic message; empty ones are passed over.
using TMessageArgs = std::array<std::string_view, 4>;

/// A message of an event script or of the scenario.
struct TScriptMessage {
    std::string_view Title = {}, Body = {}, Picture = {};
    int DisplayKind = MessageDisplay::Listed;
    int RegionUID = NoUID;
    int SoundIndex = -1;
    AtTop Top = AtTop::No;
    TMessageArgs Args = {};
    int Importance = -1; ///< -1: the subtype's own
};

struct TPopUpMessage {
    std::string_view Title = {}, DisplayType = {}, Flavour = {}, Picture = {};
    int SoundIndex = -1;
    AtTop Top = AtTop::No;
};

/// Where a force is that could not stay, and whose land it was if it had no leave to.
struct TRefuge {
    std::string Place, Forbidder;
};

struct TBattleMessage {
    int RegionUID = NoUID, EnemyUID = NoUID;
    int Day = 0, Turn = 0;
    std::string_view Summary = {};
    int Morale = NotANumber; ///< what the battle gained or cost; NotANumber without the morale rule
};

///     faction.Events->MakeGroupArrivedEvent(name, regionUID, day);
///     faction.Events->AddMessage(News::RailsRepaired, regionUID, {name});
class TGameEvents : public TOwnedList<TGameEvent> {
public:
    explicit TGameEvents(int ownerFactionUID) : OwnerFactionUID(ownerFactionUID) {}

    int OwnerFactionUID;

    // --- The log, and generic messages: factions/messages/UGameEvent.cpp
    /// Throws for an index outside the log.
    TGameEvent* Get(int index) const { return (*this)[index]; }
    void MoveLastTo(int position);
    /// For texts from outside the code. `title` is a text key, or a text with placeholders.
    TGameEvent* AddMessage(std::string_view title, int regionUID, MessageCategory category,
                           const TMessageArgs& args = {});
    static void AddMessageToAll(std::string_view title, int regionUID, MessageCategory category,
                                const TMessageArgs& args = {});
    static void AddMessageToAllBut(std::string_view title, int regionUID, MessageCategory category,
                                   const TMessageArgs& args, const TFaction* skipped,
                                   const TFaction* alsoSkipped = nullptr, AtTop top = AtTop::No);

    // --- The game's own news: factions/messages/UNews.cpp
    TGameEvent* AddMessage(const TNewsKind& kind, int regionUID, const TMessageArgs& args = {});
    static void AddMessageToAll(const TNewsKind& kind, int regionUID, const TMessageArgs& args = {});
    static void AddMessageToAllBut(const TNewsKind& kind, int regionUID, const TMessageArgs& args,
                                   const TFaction* skipped, const TFaction* alsoSkipped = nullptr,
                                   AtTop top = AtTop::No);

    // --- Makers that choose or pack something: factions/messages/UGameEvent_ComplexMakers.cpp
    TGameEvent* MakeScriptEventMessage(const TScriptMessage& message);
    /// From "Title|DisplayType|Text|Bitmap|Sound"; anything else makes no message.
    void MakeVictoryMessage(std::string_view params);
    void MakeDefeatMessage(std::string_view params);
    TGameEvent* MakePopUpTextEvent(const TPopUpMessage& message);
    TGameEvent* MakePopUpAdvTextEvent(const TPopUpMessage& message);
    TGameEvent* MakeMultipleChoiceEvent(std::string_view title, std::string_view eventID);
    /// One region and one "definition UID&name" for each unit that has arrived.
    void MakeRenforcementEvent(std::span<const int> regionUIDs, const Lines& units);

    void MakeBattleWonEvent(const TBattleMessage& battle);
    void MakeBattleLostEvent(const TBattleMessage& battle);
    void MakeBattleDrawEvent(const TBattleMessage& battle);
    /// `missionKind`: 0 reconnaissance, 1 tactical support, else another mission.
    void MakeAirBattleEvent(int missionKind, AirReport report, int regionUID, int enemyUID, int day, int ownLosses,
                            int enemyLosses, std::string_view summary);
    /// `subType` is one of the MessageType::Siege... values; those ending in Own go to the besieged. `count` is of
    /// units for a surrender, else of breaches or hits; only a surrender has victory points and morale.
    void MakeSiegeEvent(int subType, std::string_view otherSide, std::string_view structure, int regionUID,
                        int count = 0, int victoryPoints = 0, int morale = 0);
    void MakeEvadeOwnEvent(EvadingForce force, std::string_view group, int regionUID, int chance);
    void MakeEvadeOppEvent(EvadingForce force, std::string_view group, int regionUID, int chance);
    void MakeAbortPositionEvent(AbortReason reason, std::string_view group, int regionUID);
    void MakeSpecForcedEvent(ForcedMarchResult result, std::string_view group, int regionUID);
    void MakeSpecAmbushEvent(AmbushResult result, std::string_view group, int regionUID);
    void MakeCapturePrisonersEvent(FromSurrender surrender, int prisoners, int regionUID);
    /// Turns one record of destroyed elements into messages.
    void FlushLossRecord(const TLoss& loss);

    /// Rolls a die for the wording.
    TGameEvent* MakeLeaderLostEvent(std::string_view leader, int regionUID);
    /// The leader may now be promoted.
    void MakeLeaderPromotionEvent(const TSubUnit& leader, int regionUID);
    void MakeLeaderSeniorityEvent(MessageTrend trend, std::string_view leader, int seniority, int regionUID);
    void MakePOLCostLowerSeniorityEvent(NewCommander newCommander, std::string_view senior, std::string_view junior,
                                        int regionUID, int victoryPoints, int morale);

    /// `tier` is 1 to 3.
    void MakeMoraleObjectiveEvent(MessageTrend trend, int tier, std::string_view place, std::string_view area,
                                  int regionUID);
    void MakeEcoImpactEvent(std::string_view structure, int regionUID, int supply, int ammo, int warSupply, int fourth);
    void MakeCityDynamicEvent(CityChange change, std::string_view city, int regionUID, int level);
    void MakeCrisisPlanningRegionEvent(CrisisParty party, int otherFactionUID, int regionUID, int staked);
    void MakeCrisisPlanningStageEvent(CrisisParty party, int otherFactionUID, int stage, int staked);
    void MakeCrisisThirdPartyRegionEvent(int initiatorUID, int targetUID, int regionUID);
    void MakeCrisisThirdPartyStageEvent(int initiatorUID, int targetUID, int stage);
    void MakeCrisisReportEvent(int initiatorUID, int targetUID, int regionUID, int displayKind);

    // --- Makers that only put their arguments in place: factions/messages/UGameEvent_PlainMakers.cpp

    // Structures and regions
    void MakeStrucStartedEvent(std::string_view structure, int regionUID);
    void MakeStrucFinishedEvent(std::string_view structure, int regionUID, int day);
    void MakeStrucGainedEvent(std::string_view structure, int formerOwnerUID, int regionUID, int day);
    void MakeStrucExchangedEvent(std::string_view structure, int formerOwnerUID, int regionUID, int day);
    void MakeStrucNoNeedEvent(std::string_view structure, int formerOwnerUID, int regionUID, int day);
    /// Gives the line that tells of it: its own, or that of the town that fell with it.
    TGameEvent* MakeStrucLostEvent(std::string_view structure, int newOwnerUID, int regionUID, int day);
    void MakeStructureOrderEvent(std::string_view structure, std::string_view doneBy, int regionUID, int day);
    void MakeControlReducedEvent(int regionUID, int control, int day);
    void MakeControlIncreasedEvent(int regionUID, int from, int control, int day);
    void MakeSupplyCapturedEvent(std::string_view place, int regionUID, int supply, int ammo);
    void MakeSupplyBurnedEvent(std::string_view place, int regionUID, int supply, int ammo);
    void MakeOwnRevoltersEvent(std::string_view region, std::string_view city, int regionUID);
    void MakeOppRevoltersEvent(std::string_view region, std::string_view city, int regionUID);
    void MakeStockpilePlunderedEvent(int regionUID, int stocks);
    void MakeSocialUprisingEvent(int regionUID);
    void MakeEngagementPtsLossEvent(int points);
    void MakeEngagementPtsGainEvent(int points);

    // Movement and supply
    void MakeGroupArrivedEvent(std::string_view group, int regionUID, int day);
    /// `newName` is what they are called together, if that is new.
    void MakeGroupsMergedEvent(std::string_view joining, std::string_view joined, int regionUID, int day,
                               std::string_view newName = {});
    void MakeOrderDelayedEvent(std::string_view group, int regionUID, int days);
    void MakeOffClearedEvent(std::string_view group, std::string_view leader, int regionUID);
    void MakeSubtype57Event(std::string_view group, int regionUID);
    /// The news that it can move again, which no longer holds.
    void TakeBackRelease(std::string_view force, int regionUID);
    void MakeGroupBlockByFrontEvent(std::string_view group, int regionUID);
    void MakeLinkInterdictedEvent(std::string_view group, int regionUID);
    void MakeDefenceRunningEvent(std::string_view group, std::string_view structure, int regionUID);
    void MakeFleetDestroyedEvent(std::string_view fleet, int regionUID);
    void MakeFleetDisplacedEvent(std::string_view fleet, int regionUID, const TRefuge& refuge);
    void MakeArmyDisplacedEvent(std::string_view army, int regionUID, const TRefuge& refuge);
    void MakeUnitDrownEvent(std::string_view unit, int regionUID);
    void MakePartialSupplyEvent(std::string_view group, int regionUID);
    void MakeOutOfSupplyEvent(std::string_view group, int regionUID);
    void MakeDeadNoSupplyEvent(std::string_view group, int regionUID);
    void MakeWeatherDamagesEvent(std::string_view group, int regionUID, int hits);

    // Battles
    void MakeJoiningFightEvent(std::string_view group, int enemyUID, int regionUID, int day);
    void MakeStartingFightEvent(std::string_view group, int enemyUID, int regionUID, int day);
    void MakeOwnRetBeforeDoneEvent(int regionUID, int day);
    void MakeOppRetBeforeDoneEvent(int enemyUID, int regionUID, int day);
    void MakeOwnRetreatDoneEvent(int regionUID, int day, int round, int pursuitLosses);
    void MakeOwnRetreatFailEvent(int regionUID, int day, int round);
    void MakeOppRetreatDoneEvent(int enemyUID, int regionUID, int day, int round, int pursuitLosses);
    void MakeOppRetreatFailEvent(int enemyUID, int regionUID, int day, int round);
    void MakeOwnRoutingEvent(int regionUID, int day, int pursuitLosses);
    void MakeOppRoutingEvent(int regionUID, int day, int pursuitLosses);
    void MakeUnitCapturedEvent(std::string_view unit, int otherFactionUID, int regionUID);
    void MakeFleetCapturedEvent(int otherFactionUID, int regionUID);
    void MakeCaptureEquipmentsEvent(int amount, int regionUID);
    void MakeBombardingEvent(std::string_view firer, std::string_view target, int regionUID, int firstHits,
                             int secondHits);
    void MakeBombardedEvent(std::string_view firer, std::string_view target, int regionUID, int firstHits,
                            int secondHits);
    void MakeSeaExchangeEvent(std::string_view hunter, std::string_view target, int regionUID, int hunterHits,
                              int targetHits);
    void MakeSurrenderEvent(std::string_view unit, int regionUID);
    void MakeAcceptSurrenderEvent(std::string_view unit, int regionUID);
    void MakeTechKnownRegionEvent(int regionUID, int victoryPoints, int morale);

    // Units and leaders
    void MakeUnitTrainedEvent(std::string_view unit, int regionUID);
    void MakeUnitBuiltEvent(std::string_view unit, int regionUID);
    void MakeUnitUpgradedEvent(std::string_view unit, std::string_view before, int regionUID);
    void MakeRplReceivedEvent(std::string_view unit, std::string_view element, int regionUID);
    void MakeCombiUnfinishedEvent(std::string_view unit, int regionUID);
    void MakeUnitDismissedEvent(std::string_view unit, int regionUID);
    void MakeUnitDisbandedEvent(std::string_view unit, int regionUID);
    void MakeShipsScuttledEvent(std::string_view unit, int regionUID);
    void MakeGunsSpikedEvent(std::string_view unit, int regionUID);
    void MakeGeneralDismissedEvent(std::string_view leader, int regionUID);
    void MakeLeaderRecoverEvent(std::string_view leader, int regionUID);
    void MakeLeaderPromotedEvent(std::string_view leader, std::string_view rank, int regionUID);
    void MakePOLCostDismissedArmyEvent(std::string_view leader, int regionUID, int victoryPoints, int morale);
    void MakePOLCostLowerSenNewRankEvent(std::string_view angered, std::string_view promoted, std::string_view rank,
                                         int regionUID, int victoryPoints, int morale);
    void MakeArmyHierarchySummaryEvent(int ghqStacks, int hqStacks, int combinedUnits);

    // Economy and research
    void MakeNoCPForProdSiteEvent(std::string_view structure, int regionUID);
    void MakeNoUpkeepProdSiteEvent(std::string_view structure, int regionUID, int merchandiseUID);
    void MakeIsolatedProdSiteEvent(std::string_view structure, int regionUID);
    void MakeOnStrikeProdSiteEvent(std::string_view structure, int regionUID);
    void MakeResourcesSoldEvent(int buyerUID, int quantity, int merchandiseUID, int price);
    void MakeResourcesBoughtEvent(int sellerUID, int quantity, int merchandiseUID, int price);
    void MakeNationalMarketResultEvent(int quantity, int money, std::string_view price);
    void MakeColonialMarketResultEvent(int quantity, int money);
    void MakeOMWRunnersIncomeEvent(int regionUID, int money, int warSupply);
    void MakeOMWMerchantIncRaidersEvent(int regionUID, int money, int warSupply, int raiders);
    void MakeOMWMerIncRaidersFeedbackEvent(int regionUID, int money, int warSupply);
    void MakeEPtsGainCorsairsEvent(int regionUID, int shipsLost, int points);
    void MakeEPtsLossCorsairsEvent(int regionUID, int shipsLost, int points);
    void MakeEPtsGainRunnerEvent(int regionUID, int points);
    void MakeEPtsGainMerchantEvent(int regionUID, int points);
    void MakeTechKnownEvent(std::string_view research);
    void MakeTechMasteredEvent(std::string_view research);
    void MakeFMSummaryEvent(int groups);

private:
    TGameEvent* Post(int subType, const TGameEventStruc& fields, AtTop top = AtTop::No);
    /// Of several things with one name in a region a single line tells: "Steelworks (2)".
    void PostOrCount(int subType, const TGameEventStruc& fields);
    TGameEvent* PostPopUp(int subType, const TPopUpMessage& message);
    void PostBattle(int subType, const TBattleMessage& battle, std::string_view sound);
    void PostEnding(int subType, std::string_view params);
};
