// The makers of messages that choose their subtype or pack something into their texts.
#include "factions/messages/UGameEvent.h"

#include "factions/UFactionTypes.h"
#include "factions/UFactions.h"
#include "factions/economy/UEconomy.h"
#include "factions/messages/UBattleNews.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "foundation/URecords.h"
#include "foundation/files/UFileParser.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr int NoSound = -1, NoMessage = -1;

/// The subtypes for one cause of losses.
struct TLossMessages {
    int Cause, Light, Naval, Land;
};

constexpr TLossMessages LossMessages[] = {
    {LossCause::Weather, MessageType::LightWeatherLoss, MessageType::NavalWeatherLoss, MessageType::LandWeatherLoss},
    {LossCause::Bombardment, MessageType::LightBombardLoss, MessageType::NavalBombardLoss,
     MessageType::LandBombardLoss},
    {LossCause::Retreat, MessageType::LightRetreatLoss, MessageType::NavalRetreatLoss, MessageType::LandRetreatLoss},
    {LossCause::Siege, MessageType::LightSiegeLoss, MessageType::NavalSiegeLoss, MessageType::LandSiegeLoss},
    {LossCause::OutOfSupply, MessageType::LightOutOfSupplyLoss, MessageType::NavalOutOfSupplyLoss,
     MessageType::LandOutOfSupplyLoss},
    {LossCause::ForcedMarch, MessageType::LightForcedMarch, NoMessage, MessageType::LandForcedMarchLoss},
};

int EcoImpactType(bool supply, bool ammo, bool warSupply) {
    if (ammo && warSupply) return supply ? MessageType::EcoImpAll : MessageType::EcoImpAmmoWSU;
    if (ammo) return supply ? MessageType::EcoImpSupplyAmmo : MessageType::EcoImpAmmo;
    if (warSupply) return supply ? MessageType::EcoImpSupplyWSU : MessageType::EcoImpWSU;
    return MessageType::EcoImpSupply;
}

int CrisisPlanningType(CrisisParty party) {
    return party == CrisisParty::Initiator ? MessageType::CrisisInitiatorPlanning : MessageType::CrisisTargetPlanning;
}

} // namespace

// --- Scripts and scenario

TGameEvent* TGameEvents::MakeScriptEventMessage(const TScriptMessage& message) {
    const TMessageArgs& args = message.Args;
    return Post(MessageType::Script,
                {.RegionUID = message.RegionUID,
                 .Importance = message.Importance == -1 ? 0 : message.Importance,
                 .DisplayKind = message.DisplayKind,
                 .SoundIndex = message.SoundIndex,
                 .Title = message.Title,
                 .Body = message.Body,
                 .Name1 = message.Picture,
                 .Arg1 = args[0],
                 .Arg2 = args[1],
                 .Arg3 = args[2],
                 .Arg4 = args[3],
                 .Detail = message.Title},
                message.Top);
}

void TGameEvents::PostEnding(int subType, std::string_view params) {
    constexpr int fieldCount = 5;
    if (CountFields(params) != fieldCount) return;

    Fields fields(params, '|', Collapse::No);
    TScriptMessage message{.Top = AtTop::Yes};
    message.Title = fields.Next();
    message.DisplayKind = fields.NextInt();
    message.Body = fields.Next();
    message.Picture = fields.Next();
    message.SoundIndex = fields.NextInt();
    MakeScriptEventMessage(message)->SubType = subType;
}

void TGameEvents::MakeVictoryMessage(std::string_view params) {
    PostEnding(MessageType::Victory, params);
}

void TGameEvents::MakeDefeatMessage(std::string_view params) {
    PostEnding(MessageType::Defeat, params);
}

TGameEvent* TGameEvents::PostPopUp(int subType, const TPopUpMessage& message) {
    return Post(subType,
                {.DisplayKind = MessageDisplay::PopUp,
                 .SoundIndex = message.SoundIndex,
                 .Title = message.Title,
                 .Body = message.Flavour,
                 .Name1 = message.Picture,
                 .Name3 = message.DisplayType},
                message.Top);
}

TGameEvent* TGameEvents::MakePopUpTextEvent(const TPopUpMessage& message) {
    return PostPopUp(MessageType::PopUpText, message);
}

TGameEvent* TGameEvents::MakePopUpAdvTextEvent(const TPopUpMessage& message) {
    return PostPopUp(MessageType::PopUpAdvText, message);
}

TGameEvent* TGameEvents::MakeMultipleChoiceEvent(std::string_view title, std::string_view eventID) {
    return Post(MessageType::MultipleChoice,
                {.DisplayKind = MessageDisplay::PopUp, .Title = title, .Name1 = eventID, .Detail = title}, AtTop::Yes);
}

void TGameEvents::MakeRenforcementEvent(std::span<const int> regionUIDs, const Lines& units) {
    constexpr int many = 5, veryMany = 14;
    const int count = CountOf(regionUIDs);
    TGameEvent& message = *Post(MessageType::Reinforcements, {.DisplayKind = MessageDisplay::PopUp});
    if (count == 1) message.RegionUID = regionUIDs.front();
    if (count > many) message.SoundIndex = SoundIndexOf(count > veryMany ? "$sndReinforce2" : "$sndReinforce1");

    if (count != CountOf(units)) return LogMsg({"TGameEvents.MakeRenforcementEvent", "Count differs"}, Error);
    for (int index = 0; index < count; ++index)
        message.Arg1 += Concat(regionUIDs[index], '|', units[index], Placeholder);
}

// --- Battles

namespace {

/// Those who still hold the town after the battle: the faction's own troops, or its enemies.
TListGroups FindGarrison(int factionUID, Relation relation, int regionUID) {
    TListGroups garrison;
    const TFaction* faction = GameSim->Factions->GetFactionByUID(factionUID);
    if (!faction || !RegionDefs.IsLandRegion(regionUID)) return garrison;
    for (TGroup* group : GameSim->Regions->GetItem(regionUID).Groups) {
        const bool belongs =
            relation == Relation::Enemy ? faction->IsEnemyOfUID(group->FactionUID) : group->FactionUID == factionUID;
        if (belongs && group->IsLand() && group->IsSheltered() && !group->IsLeadersOnly()) garrison.push_back(group);
    }
    return garrison;
}

bool WasStormed(const TGroup& group) {
    return (HasTarget(group) || group.Battle.PrevTargetFactionUID != NoUID) && !group.Battle.FledInside;
}

/// Whoever has won the field outside a town may still have to take the town. Wagons alone don't hold it in a storm.
HeldOut JudgeTown(int subType, int factionUID, int regionUID, const TListGroups& garrison) {
    const auto storms = [&](const TGroup& group) {
        return group.FactionUID == factionUID && group.HasSpecOrder(SpecialOrder::Assault);
    };
    const bool hasTroops = !AllWhere(garrison, [](const TGroup& group) { return group.IsSupportOnly(); });
    if (subType == MessageType::BattleDraw || garrison.empty()) return TownNotHeld;
    if (hasTroops && AnyWhere(garrison, WasStormed)) return TownBeatOffStorm;
    const bool isHeld = hasTroops || !AnyWhere(GameSim->Regions->GetItem(regionUID).Groups, storms);
    return subType == MessageType::BattleWon && isHeld ? TownNotStormed : TownNotHeld;
}

} // namespace

void ReviewVictories(int day) {
    for (const TFaction* faction : *GameSim->Factions)
        for (TGameEvent* message : *faction->Events) {
            if (message->SubType != MessageType::BattleWon || message->Value2 == TownBeatOffStorm) continue;
            const TFaction* owner = GameSim->Regions->GetStructureOwner(message->RegionUID);
            if (!owner || !owner->IsEnemyOf(faction) || !owner->IsAllyOfUID(message->OtherFactionUID))
                message->Value2 = TownNotHeld;
            else if (message->Day == day)
                message->Value2 = TownNotStormed;
        }
}

void TGameEvents::PostBattle(int subType, const TBattleMessage& battle, std::string_view sound) {
    const TRegionDef* region = RegionDefs.Get(battle.RegionUID);
    const std::string title = Concat(GetLocalString("strBRWindowTitle"), ": ", region ? region->Name : "");
    const int morale = subType == MessageType::BattleDraw || battle.Morale == NotANumber ? 0 : battle.Morale;
    const Relation holders = subType == MessageType::BattleWon ? Relation::Enemy : Relation::Self;
    const TListGroups garrison = FindGarrison(OwnerFactionUID, holders, battle.RegionUID);
    const HeldOut town = JudgeTown(subType, OwnerFactionUID, battle.RegionUID, garrison);
    Post(subType, {.RegionUID = battle.RegionUID,
                   .OtherFactionUID = battle.EnemyUID,
                   .Turn = battle.Turn,
                   .Day = battle.Day,
                   .Value1 = morale,
                   .Value2 = town,
                   .Value3 = SumOver(garrison, &TGroup::GetMenCount),
                   .DisplayKind = MessageDisplay::PopUp,
                   .SoundIndex = std::abs(morale) > 1 && town != TownBeatOffStorm ? SoundIndexOf(sound) : NoSound,
                   .Title = title,
                   .Detail = battle.Summary});
}

void TGameEvents::MakeBattleWonEvent(const TBattleMessage& battle) {
    PostBattle(MessageType::BattleWon, battle, "$sndVictory");
}

void TGameEvents::MakeBattleLostEvent(const TBattleMessage& battle) {
    PostBattle(MessageType::BattleLost, battle, "$sndDefeat");
}

void TGameEvents::MakeBattleDrawEvent(const TBattleMessage& battle) {
    PostBattle(MessageType::BattleDraw, battle, {});
}

void TGameEvents::MakeAirBattleEvent(int missionKind, AirReport report, int regionUID, int enemyUID, int day,
                                     int ownLosses, int enemyLosses, std::string_view summary) {
    const int mission = missionKind == 0   ? MessageType::AirMissionReco
                        : missionKind == 1 ? MessageType::AirMissionTacS
                                           : MessageType::AirMissionOther;
    Post(mission + (report == AirReport::Counter), {.RegionUID = regionUID,
                                                    .OtherFactionUID = enemyUID,
                                                    .Day = day,
                                                    .Value1 = ownLosses,
                                                    .Value2 = enemyLosses,
                                                    .DisplayKind = MessageDisplay::PopUp,
                                                    .Detail = summary});
}

void TGameEvents::MakeSiegeEvent(int subType, std::string_view otherSide, std::string_view structure, int regionUID,
                                 int count, int victoryPoints, int morale) {
    Post(subType, {.RegionUID = regionUID,
                   .Value1 = count,
                   .Value2 = victoryPoints,
                   .Value3 = morale,
                   .Name1 = otherSide,
                   .Name2 = structure});
}

void TGameEvents::MakeEvadeOwnEvent(EvadingForce force, std::string_view group, int regionUID, int chance) {
    Post(force == EvadingForce::Naval ? MessageType::EvadeNavOwn : MessageType::EvadeLandOwn,
         {.RegionUID = regionUID, .Value1 = chance, .Name1 = group});
}

void TGameEvents::MakeEvadeOppEvent(EvadingForce force, std::string_view group, int regionUID, int chance) {
    Post(force == EvadingForce::Naval ? MessageType::EvadeNavOpp : MessageType::EvadeLandOpp,
         {.RegionUID = regionUID, .Value1 = chance, .Name1 = group});
}

void TGameEvents::MakeAbortPositionEvent(AbortReason reason, std::string_view group, int regionUID) {
    Post(MessageType::AbortPosNavAmmo + static_cast<int>(reason), {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeSpecForcedEvent(ForcedMarchResult result, std::string_view group, int regionUID) {
    Post(MessageType::SpecForcedSuccess + static_cast<int>(result), {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeSpecAmbushEvent(AmbushResult result, std::string_view group, int regionUID) {
    Post(result == AmbushResult::Success ? MessageType::SpecAmbushSuccess : MessageType::SpecAmbushFail,
         {.RegionUID = regionUID, .Name1 = group});
}

void TGameEvents::MakeCapturePrisonersEvent(FromSurrender surrender, int prisoners, int regionUID) {
    Post(surrender == FromSurrender::Yes ? MessageType::CapturePrisonersSurrender : MessageType::CapturePrisoners,
         {.RegionUID = regionUID, .Value1 = prisoners});
}

void TGameEvents::FlushLossRecord(const TLoss& loss) {
    const auto describe = [&](std::string_view lost) {
        return TGameEventStruc{.RegionUID = loss.RegionUID, .Day = loss.Day, .Name1 = lost, .Name2 = loss.GroupName};
    };
    const auto report = [&](int subType, const Lines& names) {
        for (const std::string& name : names) PostOrCount(subType, describe(name));
    };

    for (const TLossMessages& types : LossMessages) {
        if (types.Cause != loss.Kind) continue;
        // Only one sort is reported. Under bombardment a sunk ship is the greater news.
        const bool ships = types.Naval != NoMessage && !loss.NavalNames.empty();
        if (ships && (loss.PlainCount <= 0 || loss.Kind == LossCause::Bombardment))
            report(types.Naval, loss.NavalNames);
        else if (loss.PlainCount > 0)
            Post(types.Light, describe(Concat(loss.PlainCount)));
        else
            report(types.Land, loss.GroundNames);
    }
}

// --- Leaders

TGameEvent* TGameEvents::MakeLeaderLostEvent(std::string_view leader, int regionUID) {
    constexpr int wordings = 6;
    return Post(MessageType::LeaderLostBatl1 + Dice(wordings) - 1, {.RegionUID = regionUID, .Name1 = leader});
}

void TGameEvents::MakeLeaderPromotionEvent(const TSubUnit& leader, int regionUID) {
    const int service = leader.IsLandLeader() + 2 * leader.IsNavalLeader();
    const std::string record =
        Concat(leader.GetNationTag(), '&', leader.StrategicRating(), '&', leader.OffensiveRating(), '&',
               leader.DefensiveRating(), '&', leader.GetLeaderRank(), '&', leader.GetSeniority(), '&', service);
    Post(MessageType::LeaderPromotable,
         {.RegionUID = regionUID,
          .Value1 = leader.UnitUID,
          .DisplayKind = inoCustomReports ? MessageDisplay::PopUp : MessageDisplay::Listed,
          .Name1 = leader.GetName(),
          .Name3 = record});
}

void TGameEvents::MakeLeaderSeniorityEvent(MessageTrend trend, std::string_view leader, int seniority, int regionUID) {
    Post(trend == MessageTrend::Gain ? MessageType::LeaderSeniorityGain : MessageType::LeaderSeniorityLost,
         {.RegionUID = regionUID, .Value1 = seniority, .Name1 = leader});
}

void TGameEvents::MakePOLCostLowerSeniorityEvent(NewCommander newCommander, std::string_view senior,
                                                 std::string_view junior, int regionUID, int victoryPoints,
                                                 int morale) {
    Post(newCommander == NewCommander::Yes ? MessageType::POLCostLowerSenNewCmd : MessageType::POLCostLowerSeniority,
         {.RegionUID = regionUID, .Value1 = victoryPoints, .Value2 = morale, .Name1 = senior, .Name2 = junior});
}

// --- Regions and diplomacy

void TGameEvents::MakeMoraleObjectiveEvent(MessageTrend trend, int tier, std::string_view place, std::string_view area,
                                           int regionUID) {
    const bool isGain = trend == MessageTrend::Gain, isGreat = tier != 1 && tier != 2;
    const int least = isGain ? MessageType::MoraleGainObjMin : MessageType::MoraleLossObjMin;
    const bool hasPage = isGain && isGreat; // that of a loss belongs to the town
    Post(least + (isGreat ? 2 : tier - 1), {.RegionUID = regionUID,
                                            .DisplayKind = hasPage ? MessageDisplay::PopUp : MessageDisplay::Listed,
                                            .Body = hasPage ? "strTownWonPage" : "",
                                            .Name1 = place,
                                            .Name2 = area});
}

void TGameEvents::MakeEcoImpactEvent(std::string_view structure, int regionUID, int supply, int ammo, int warSupply,
                                     int fourth) {
    Post(EcoImpactType(supply > 0, ammo > 0, warSupply > 0), {.RegionUID = regionUID,
                                                              .Value1 = supply,
                                                              .Value2 = ammo,
                                                              .Value3 = warSupply,
                                                              .Value4 = fourth,
                                                              .Name1 = structure});
}

/// It also says what our own market takes from them.
void TGameEvents::MakeNoUpkeepProdSiteEvent(std::string_view structure, int regionUID, int merchandiseUID) {
    const TFaction* owner = GameSim->Factions->GetFactionByUID(OwnerFactionUID);
    const TTradeAreaInfo* home = owner ? owner->Territory.CapitalTradeArea : nullptr;
    const TEcoResourceInfos* offer = home ? owner->FindSellOffer(home->AreaUID, merchandiseUID) : nullptr;
    PostOrCount(
        MessageType::NoUpkeepProdSite,
        {.RegionUID = regionUID, .Value1 = merchandiseUID, .Value2 = offer ? offer->Qty : 0, .Name1 = structure});
}

void TGameEvents::MakeCityDynamicEvent(CityChange change, std::string_view city, int regionUID, int level) {
    Post(MessageType::CityGrowth + static_cast<int>(change), {.RegionUID = regionUID, .Value1 = level, .Name1 = city});
}

void TGameEvents::MakeCrisisPlanningRegionEvent(CrisisParty party, int otherFactionUID, int regionUID, int staked) {
    Post(CrisisPlanningType(party), {.RegionUID = regionUID,
                                     .OtherFactionUID = otherFactionUID,
                                     .Value1 = staked,
                                     .DisplayKind = MessageDisplay::PopUp});
}

void TGameEvents::MakeCrisisPlanningStageEvent(CrisisParty party, int otherFactionUID, int stage, int staked) {
    Post(CrisisPlanningType(party),
         {.OtherFactionUID = otherFactionUID, .Value1 = staked, .Value2 = stage, .DisplayKind = MessageDisplay::PopUp});
}

void TGameEvents::MakeCrisisThirdPartyRegionEvent(int initiatorUID, int targetUID, int regionUID) {
    Post(MessageType::CrisisThirdPartyPlanning, {.RegionUID = regionUID,
                                                 .OtherFactionUID = initiatorUID,
                                                 .Value1 = targetUID,
                                                 .DisplayKind = MessageDisplay::PopUp});
}

void TGameEvents::MakeCrisisThirdPartyStageEvent(int initiatorUID, int targetUID, int stage) {
    Post(MessageType::CrisisThirdPartyPlanning,
         {.OtherFactionUID = initiatorUID, .Value1 = targetUID, .Value2 = stage, .DisplayKind = MessageDisplay::PopUp});
}

void TGameEvents::MakeCrisisReportEvent(int initiatorUID, int targetUID, int regionUID, int displayKind) {
    Post(MessageType::CrisisReportNew,
         {.RegionUID = regionUID, .OtherFactionUID = initiatorUID, .Value1 = targetUID, .DisplayKind = displayKind});
}
