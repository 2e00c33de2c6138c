// The text that a message shows, and how important it is.
#include "factions/messages/UGameEvent.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UBattleNews.h"
#include "factions/messages/UJoinedNews.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

/// What can fill a placeholder.
enum class Filler {
    End,
    Name1,
    Name2,
    Name3,
    Body,
    Arg4,
    Day,
    Value1,
    Value2,
    Value3,
    Amount1, ///< Value1 without its sign
    Region,
    Place,          ///< the region's town, fort or depot, else the region
    PlaceAndRegion, ///< both
    Stormed,        ///< the same place, which whoever stood before its walls knows by name
    Other,          ///< the name of the other faction
    Faction1,       ///< the name of the faction in Value1
    Faction2,
    Goods1, ///< the name of the merchandise in Value1
    Goods2,
};
using enum Filler;

struct TMessageForm {
    int SubType = 0;
    int Importance = 0;
    /// Without a key the message shows its own title. Variants of some forms are chosen by Variant.
    std::string_view Key = {};
    std::array<Filler, 6> Fillers = {};
};

/// In the order of the subtypes.
constexpr TMessageForm Forms[] = {
    {MessageType::StrucStarted, 3, "strStrucStarted", {Region, Name1}},
    {MessageType::StrucFinished, 3, "strStrucFinished", {Name1, Region, Day}},
    {MessageType::UnitCaptured, 5, "strUnitCaptured", {Name1, Other, Region}},
    {MessageType::FleetCaptured, 5, "strFleetCaptured", {Other, Region}},
    {MessageType::GroupArrivedOld, 2, "strGroupArrived", {Name1, Region, Day}},
    {MessageType::GroupArrived, 2, "strGroupArrived", {Name1, Region, Day}},
    {MessageType::ContReduced, 4, "strContReduced", {Region, Value1, Day}},
    {MessageType::ContIncreased, 4, "strContIncreased", {Region, Value2, Value1, Day}},
    {MessageType::StrucGained, 4, "strStrucGained", {Name1, Region, Other}},
    {MessageType::StrucExchanged, 4, "strStrucExchanged", {Name1, Other, Region}},
    {MessageType::StrucNoNeed, 4, "strStrucNoNeed", {Name1, Other, Region}},
    {MessageType::StrucLost, 4, "strStrucLost", {Other, Name1, Region}},
    {MessageType::JoiningFight, 1, "strJoiningFight", {Name1, Other, Region, Day}},
    {MessageType::JoiningAlly, 1, "strJoiningAlly", {Name1, Faction1, Other, Region, Day}},
    {MessageType::StartingFight, 1, "strStartingFight", {Name1, Other, Region, Day}},
    {MessageType::FightingSince, 1, "strFightingSince", {Name1, Day, Region}},
    {MessageType::GroupDestInFight, 1, "strGroupDestInFight", {Other, Name1, Region, Day}},
    {MessageType::GroupLostInFight, 1, "strGroupLostInFight", {Other, Name1, Region, Day}},
    {MessageType::BattleWon, 1, "strBattleWon", {Other, Place, Day, Amount1}},
    {MessageType::BattleLost, 1, "strBattleLost", {Other, Place, Day, Amount1}},
    {MessageType::BattleDraw, 1, "strBattleDraw", {Other, Place, Day}},
    {MessageType::PopLiberated, 4, "strPopLiberated", {Region}},
    {MessageType::Script, 0},
    {MessageType::Reinforcements, 3, "strRenfLocation", {Region}},
    {MessageType::OwnRetreatDone, 1, "strOwnRetreatDone", {Region, Day, Value1, Value2}},
    {MessageType::OwnRetreatFail, 1, "strOwnRetreatFail", {Region, Day, Value1}},
    {MessageType::OppRetreatDone, 1, "strOppRetreatDone", {Other, Region, Day, Value1, Value2}},
    {MessageType::OppRetreatFail, 1, "strOppRetreatFail", {Other, Region, Day, Value1}},
    {MessageType::PartialSupply, 5, "strPartialSupply", {Name1, Region}},
    {MessageType::OutOfSupply, 5, "strOutOfSupply", {Name1, Region}},
    {MessageType::DeadNoSupply, 5, "strDeadNoSupply", {Name1, Region}},
    {MessageType::RplReceived, 3, "strRplReceived", {Name1, Name2}},
    {MessageType::GroupsMerged, 2, "strGroupsMerged", {Name1, Name2, Region, Day}},
    {MessageType::OrderCleared, 2, "strOrderCleared", {Name1, Region}},
    {MessageType::OrderDelayed, 2, "strOrderDelayed", {Name1, Day, Region}},
    {MessageType::SiegeSurrenderOwn, 1, "strSiegeSurrenderOwn", {Name1, Region, Value1, Value2, Value3}},
    {MessageType::SiegeSurrenderOpp, 1, "strSiegeSurrenderOpp", {Name1, Region, Value1, Value2, Value3}},
    {MessageType::SiegeBreachOwn, 1, "strSiegeBreachOwn", {Name1, Name2, Value1}},
    {MessageType::SiegeBreachOpp, 1, "strSiegeBreachOpp", {Name2, Value1}},
    {MessageType::SiegeHitsOwn, 1, "strSiegeHitsOwn", {Name1, Value1, Name2}},
    {MessageType::SiegeHitsOpp, 1, "strSiegeHitsOpp", {Value1, Name2}},
    {MessageType::SiegeNothingOwn, 1, "strSiegeNothingOwn", {Name1, Name2}},
    {MessageType::SiegeNothingOpp, 1, "strSiegeNothingOpp", {Name2}},
    {MessageType::SiegeRepairOwn, 1, "strSiegeRepairOwn", {Name2, Value1}},
    {MessageType::SiegeRepairOpp, 1, "strSiegeRepairOpp", {Name2, Value1}},
    {MessageType::LeaderLostBatl1, 1, "strLeaderLostBatl1", {Name1, Region}},
    {MessageType::LeaderLostBatl2, 1, "strLeaderLostBatl2", {Name1, Region}},
    {MessageType::LeaderLostBatl3, 1, "strLeaderLostBatl3", {Name1, Region}},
    {MessageType::LeaderLostBatl4, 1, "strLeaderLostBatl4", {Name1, Region}},
    {MessageType::LeaderLostBatl5, 1, "strLeaderLostBatl5", {Name1, Region}},
    {MessageType::LeaderLostBatl6, 1, "strLeaderLostBatl6", {Name1, Region}},
    {MessageType::OffCleared, 2, "strOffClearedLeader", {Name2, Name1, Region}},
    {MessageType::GroupUnFixed, 2, "strGroupUnFixed", {Name1, Region}},
    {MessageType::GroupBlockByFront, 2, "strGroupBlockByFront", {Name1, Region}},
    {MessageType::UnitDismissed, 3, "strUnitDismissed", {Name1, Region}},
    {MessageType::FleetDestroyed, 5, "strFleetDestroyed", {Name1, Region}},
    {MessageType::FleetDisplaced, 5, "strFleetDisplaced", {Name1, Region}},
    {MessageType::ArmyDisplaced, 5, "strArmyDisplaced", {Name1, Region}},
    {MessageType::UnitDrown, 5, "strUnitDrown", {Name1, Region}},
    {MessageType::LeaderRecover, 1, "strLeaderRecover", {Name1, PlaceAndRegion}},
    {MessageType::Victory, 0},
    {MessageType::Defeat, 0},
    {MessageType::PopUpText, 0},
    {MessageType::OwnRetBeforeDone, 1, "strOwnRetBeforeDone", {Region, Day}},
    {MessageType::OwnRetBeforeFail, 1, "strOwnRetBeforeFail", {Region, Day}},
    {MessageType::OppRetBeforeDone, 1, "strOppRetBeforeDone", {Other, Region, Day}},
    {MessageType::OppRetBeforeFail, 1, "strOppRetBeforeFail", {Other, Region, Day}},
    {MessageType::LoyaltyGain, 4, "strLoyaltyGain", {Region, Value1}},
    {MessageType::LoyaltyLoss, 4, "strLoyaltyLoss", {Region, Value1}},
    {MessageType::SpecForcedSuccess, 2, "strSpecForcedSuccess", {Name1}},
    {MessageType::SpecForcedSuccessDmg, 2, "strSpecForcedSuccessDmg", {Name1}},
    {MessageType::SpecForcedFail, 2, "strSpecForcedFail", {Name1}},
    {MessageType::SpecAmbushSuccess, 1, "strSpecAmbushSuccess", {Name1}},
    {MessageType::SpecAmbushFail, 1, "strSpecAmbushFail", {Name1}},
    {MessageType::WeatherDamages, 5, "strWeatherDamages", {Name1, Value1}},
    {MessageType::StructureOrder, 5, "strGenericDestroy", {Name2, Name1, Region}},
    {MessageType::Bombarding, 1, "strBombarding", {Name1, Name2, Value1, Value2}},
    {MessageType::Bombarded, 1, "strBombarded", {Name1, Name2, Value1, Value2}},
    {MessageType::UnitUpgraded, 3, "strUnitUpgraded", {Name2, Name1}},
    {MessageType::LeaderPromoted, 5, "strLeaderPromoted", {Name1, Name2}},
    {MessageType::OwnRouting, 1, "strOwnRouting", {Region, Day, Value1}},
    {MessageType::OppRouting, 1, "strOppRouting", {Region, Day, Value1}},
    {MessageType::EvadeLandOwn, 1, "strEvadeLandOwn", {Name1, Region, Value1}},
    {MessageType::EvadeLandOpp, 1, "strEvadeLandOpp", {Name1, Region, Value1}},
    {MessageType::EvadeNavOwn, 1, "strEvadeNavOwn", {Name1, Region, Value1}},
    {MessageType::EvadeNavOpp, 1, "strEvadeNavOpp", {Name1, Region, Value1}},
    {MessageType::POLCostDismissedArmy, 5, "strPOLCostDismissedArmy", {Name1, Value1, Value2, Region}},
    {MessageType::POLCostLowerSeniority, 5, "strPOLCostLowerSeniority", {Name1, Name2, Value1, Value2, Region}},
    {MessageType::POLCostLowerSenNewCmd, 5, "strPOLCostLowerSenNewCmd", {Name1, Name2, Value1, Value2, Region}},
    {MessageType::POLCostLowerSenNewRank,
     5,
     "strPOLCostLowerSenNewRank",
     {Name1, Name2, Name3, Value1, Value2, Region}},
    {MessageType::LeaderSeniorityLost, 5, "strLeaderSeniorityLost", {Name1, Value1}},
    {MessageType::LeaderSeniorityGain, 5, "strLeaderSeniorityGain", {Name1, Value1}},
    {MessageType::LeaderPromotable, 5, "strLeaderSeniorityGainProm", {Name1}},
    {MessageType::MoraleGainObjMin, 4, "strMoraleGainObjMin", {Name1, Name2}},
    {MessageType::MoraleGainObjMed, 4, "strMoraleGainObjMed", {Name1, Name2}},
    {MessageType::MoraleGainObjHigh, 4, "strMoraleGainObjHigh", {Name1, Name2}},
    {MessageType::MoraleLossObjMin, 4, "strMoraleLossObjMin", {Name1, Name2}},
    {MessageType::MoraleLossObjMed, 4, "strMoraleLossObjMed", {Name1, Name2}},
    {MessageType::MoraleLossObjHigh, 4, "strMoraleLossObjHigh", {Name1, Name2}},
    {MessageType::SupplyCaptured, 4, "strSupplyCaptured", {Name1, Value1, Value2}},
    {MessageType::SupplyBurned, 4, "strSupplyBurned", {Name1, Value1, Value2}},
    {MessageType::CaptureEquipments, 1, "strCaptureEquipments", {Value1}},
    {MessageType::CapturePrisoners, 1, "strCapturePrisoners", {Value1}},
    {MessageType::OwnRevolters, 4, "strOwnRevolters", {Name1, Name2}},
    {MessageType::OppRevolters, 4, "strOppRevolters", {Name2}},
    {MessageType::EcoImpSupply, 3, "strEcoImpSupply", {Name1, Value1}},
    {MessageType::EcoImpAmmo, 3, "strEcoImpAmmo", {Name1, Value2}},
    {MessageType::EcoImpWSU, 3, "strEcoImpWSU", {Name1, Value3}},
    {MessageType::EcoImpSupplyAmmo, 3, "strEcoImpSupplyAmmo", {Name1, Value1, Value2}},
    {MessageType::EcoImpSupplyWSU, 3, "strEcoImpSupplyWSU", {Name1, Value1, Value3}},
    {MessageType::EcoImpAmmoWSU, 3, "strEcoImpAmmoWSU", {Name1, Value2, Value3}},
    {MessageType::EcoImpAll, 3, "strEcoImpAll", {Name1, Value1, Value2, Value3}},
    {MessageType::UnitTrained, 3, "strUnitTrained", {Name1, PlaceAndRegion}},
    {MessageType::UnitBuilt, 3, "strUnitBuilt", {Name1, PlaceAndRegion}},
    {MessageType::DefenceRunning, 2, "strDefenceRunning", {Name1, Name2}},
    {MessageType::SeaExchange, 1, "strSeaExchange", {Name1, Name2, Value1, Value2}},
    {MessageType::OMWRunnersIncome, 1, "strOMWRunnersIncome", {Region, Value1, Value2}},
    {MessageType::OMWMerchantIncome, 5, "strOMWMerchantIncRaiders", {Region, Value1, Value2, Value3}},
    {MessageType::OMWMerIncRaidersFeedback, 1, "strOMWMerIncRaidersFeedback", {Value1, Value2, Region}},
    {MessageType::CombiUnfinished, 3, "strCombiUnfinished", {Name1}},
    {MessageType::PopUpAdvText, 0},
    {MessageType::CapturePrisonersSurrender, 1, "strCapturePrisonersSurrender", {Value1}},
    {MessageType::EngagementPtsLoss, 1, "strEngagementPtsLoss", {Value1}},
    {MessageType::EngagementPtsGain, 1, "strEngagementPtsGain", {Value1}},
    {MessageType::EPtsGainCorsairs, 1, "strEPtsGainCorsairs", {Value1, Value2}},
    {MessageType::EPtsLossCorsairs, 1, "strEPtsLossCorsairs", {Value1, Value2}},
    {MessageType::EPtsGainRunner, 1, "strEPtsGainRunner", {Region, Value1}},
    {MessageType::EPtsGainMerchant, 1, "strEPtsGainMerchant", {Region, Value1}},
    {MessageType::ShipsScuttled, 3, "strShipsScuttled", {Name1, Region}},
    {MessageType::GunsSpiked, 3, "strGunsSpiked", {Name1, Region}},
    {MessageType::MilitiaDismissed, 3, "strMilitiaDismissed", {Name1, Region}},
    {MessageType::UnitDisbanded, 3, "strUnitDisbanded", {Name1, Region}},
    {MessageType::GeneralDismissed, 3, "strGeneralDismissed", {Name1, Region}},
    {MessageType::Surrender, 1, "strSurrender", {Name1, Region}},
    {MessageType::AcceptSurrender, 1, "strAcceptSurrender", {Name1, Region}},
    {MessageType::SurrenderGains, 1, "strSurrenderGains", {Region, Value1, Value2}},
    {MessageType::TechKnown, 5, "strTechKnown", {Body}},
    {MessageType::TechMastered, 5, "strTechMastered", {Body}},
    {MessageType::LinkInterdicted, 2, "strLinkInterdicted", {Name1, Region}},
    {MessageType::NoCPForProdSite, 6, "strNoCPForProdSite", {Name1, Region}},
    {MessageType::NoUpkeepProdSite, 6, "strNoUpkeepProdSite", {Name1, Region, Goods1, Value2}},
    {MessageType::IsolatedProdSite, 6, "strIsolatedProdSite", {Name1, Region}},
    {MessageType::LandOutOfSupplyLoss, 2, "strLandOutOfSupplyLoss", {Name1, Region}},
    {MessageType::NavalOutOfSupplyLoss, 2, "strNavalOutOfSupplyLoss", {Name1, Region}},
    {MessageType::LightOutOfSupplyLoss, 2, "strLightOutOfSupplyLoss", {Name1, Region}},
    {MessageType::LandBombardLoss, 1, "strLandBombardLoss", {Name1, Region}},
    {MessageType::NavalBombardLoss, 1, "strNavalBombardLoss", {Name1, Region}},
    {MessageType::LightBombardLoss, 1, "strLightBombardLoss", {Name1, Region}},
    {MessageType::LandWeatherLoss, 2, "strLandWeatherLoss", {Name1, Region}},
    {MessageType::NavalWeatherLoss, 2, "strNavalWeatherLoss", {Name1, Region}},
    {MessageType::LightWeatherLoss, 2, "strLightWeatherLoss", {Name1, Region}},
    {MessageType::LandRetreatLoss, 1, "strLandRetreatLoss", {Name1, Region}},
    {MessageType::NavalRetreatLoss, 1, "strNavalRetreatLoss", {Name1, Region}},
    {MessageType::LightRetreatLoss, 1, "strLightRetreatLoss", {Name1, Region}},
    {MessageType::LandForcedMarchLoss, 2, "strLandForcedMarchLoss", {Name1, Region}},
    {MessageType::LightForcedMarch, 2, "strLightForcedMarch", {Name1, Region}},
    {MessageType::LandSiegeLoss, 1, "strLandSiegeLoss", {Name1, Region}},
    {MessageType::NavalSiegeLoss, 1, "strNavalSiegeLoss", {Name1, Region}},
    {MessageType::LightSiegeLoss, 1, "strLightSiegeLoss", {Name1, Name2, Region}},
    {MessageType::ResourcesSold, 6, "strResourcesSold", {Value1, Goods2, Other, Value3}},
    {MessageType::ResourcesBought, 6, "strResourcesBought", {Value1, Goods2, Other, Value3}},
    {MessageType::CrisisStartInitiator, 5, "strCrisisStartInitiatorWithMediator", {Other, Faction2}},
    {MessageType::CrisisStartReceiver, 5, "strCrisisStartReceiverWithMediator", {Other, Faction2}},
    {MessageType::CrisisStartMediator, 5, "strCrisisStartMediator", {Other, Faction2}},
    {MessageType::AbortPosNavAmmo, 1, "strAbortPosNavAmmo", {Name1, Region}},
    {MessageType::AbortPosNavCoh, 1, "strAbortPosNavCoh", {Name1, Region}},
    {MessageType::AbortPosLndCoh, 1, "strAbortPosLndCoh", {Name1, Region}},
    {MessageType::CityGrowth, 7, "strCityGrowth", {Region, Name1, Value1}},
    {MessageType::CityShrink, 7, "strCityShrink", {Region, Name1, Value1}},
    {MessageType::CityCreated, 7, "strCityCreated", {Region, Name1, Value1}},
    {MessageType::CrisisResultInitiator, 5, "strCrisisResultInitiator", {Other}},
    {MessageType::CrisisResultReceiver, 5, "strCrisisResultReceiver", {Other}},
    {MessageType::CrisisResultMediator, 5, "strCrisisResultMediator", {Other, Faction2}},
    {MessageType::OnStrikeProdSite, 6, "strOnStrikeProdSite", {Name1, Region}},
    {MessageType::StockpilePlundered, 7, "strStockpilePlundered", {Region, Value1}},
    {MessageType::SocialUprising, 7, "strSocialUprising", {Region}},
    {MessageType::NationalMarketResult, 6, "strNationalMarketResult", {Value1, Value2, Arg4}},
    {MessageType::ColonialMarketResult, 6, "strColonialMarketResult", {Value1, Value2}},
    {MessageType::ExportMarketResult, 6, "strExportMarketResult", {Value1, Value2, Value3}},
    {MessageType::MultipleChoice, 0},
    {MessageType::DiploReqReceive, 7, "strDiploReqReceive", {Other}},
    {MessageType::DiploReqSend, 7, "strDiploReqSend", {Other}},
    {MessageType::DiploReqSuccessSender, 7, "strDiploReqSuccessSender", {Other}},
    {MessageType::DiploReqSuccessRecipient, 7, "strDiploReqSuccessRecipient", {Other}},
    {MessageType::DiploReqFailureSender, 7, "strDiploReqFailureSender", {Other}},
    {MessageType::DiploReqFailureRecipient, 7, "strDiploReqFailureRecipient", {Other}},
    {MessageType::Generic, 0},
    {MessageType::GenericCombat, 1},
    {MessageType::GenericMovement, 2},
    {MessageType::GenericForces, 3},
    {MessageType::GenericRegions, 4},
    {MessageType::GenericSupply, 5},
    {MessageType::GenericEconomy, 6},
    {MessageType::GenericPolitics, 7},
    {MessageType::DiploTradeReqReceive, 7, "strDiploTradeReqReceive", {Other}},
    {MessageType::AirMissionReco, 1, "strGUIAB_MessageMissionReco", {Day, Region, Other, Value1, Value2}},
    {MessageType::AirCounterReco, 1, "strGUIAB_MessageCounterReco", {Day, Region, Other, Value1, Value2}},
    {MessageType::AirMissionTacS, 1, "strGUIAB_MessageMissionTacS", {Day, Region, Other, Value1, Value2}},
    {MessageType::AirCounterTacS, 1, "strGUIAB_MessageCounterTacS", {Day, Region, Other, Value1, Value2}},
    {MessageType::AirMissionOther, 1, "strGUIAB_MessageMissionOther", {Day, Region, Other, Value1, Value2}},
    {MessageType::AirCounterOther, 1, "strGUIAB_MessageCounterOther", {Day, Region, Other, Value1, Value2}},
    {MessageType::CrisisInitiatorPlanning, 7, "strCrisisInitiatorPlanningRegion", {Other, Region, Value1}},
    {MessageType::CrisisTargetPlanning, 7, "strCrisisTargetPlanningRegion", {Other, Region, Value1}},
    {MessageType::CrisisThirdPartyPlanning, 7, "strCrisisThirdPartyPlanningRegion", {Other, Faction1, Region}},
    {MessageType::CrisisReportNew, 7, "strCrisisReportNew", {Other, Faction1}},
    {MessageType::ArmyHierarchySummary, 1, "strMsgArmyHierarchySummary", {Value1, Value2, Value3}},
    {MessageType::FMSummary, 1, "strFMSummary", {Value1}},
};

const TMessageForm* FormOf(int subType) {
    const auto* form = std::partition_point(std::begin(Forms), std::end(Forms),
                                            [&](const TMessageForm& each) { return each.SubType < subType; });
    return form != std::end(Forms) && form->SubType == subType ? form : nullptr;
}

/// Numbers that are set aside for further messages.
int ImportanceWithoutForm(int subType) {
    if ((subType >= 204 && subType <= 217) || (subType >= 226 && subType <= 229) || subType == 231) return 1;
    return subType == 232 || subType == 233 ? 2 : 0;
}

// --- The values

const char* const Unnamed = "InvalidString";

std::string RegionName(const TGameEvent& message) {
    return RegionDefs.IsRegion(message.RegionUID) ? RegionDefs.Get(message.RegionUID)->Name : Unnamed;
}

std::string PlaceName(const TGameEvent& message) {
    if (!RegionDefs.IsRegion(message.RegionUID)) return Unnamed;
    const TFaction* owner = GameSim->Factions->GetFactionByUID(message.FactionUID, IfMissing::Log);
    const TRegion* view = owner ? owner->Regions->Find(message.RegionUID) : nullptr;
    const TStructure* main = view ? view->Structures.GetMainStructure() : nullptr;
    return main && main->IsExclusive() && !main->IsHarbor() ? main->Name : RegionName(message);
}

/// A town is often named after its region.
std::string PlaceAndRegionName(const std::string& place, const std::string& region) {
    return place == region ? place : place + ", " + region;
}

std::string FactionName(int uid) {
    constexpr int highestUID = 2000000;
    const TFaction* faction =
        uid < 0 || uid > highestUID ? nullptr : GameSim->Factions->GetFactionByUID(uid, IfMissing::Log);
    return faction ? faction->GetName() : Unnamed;
}

/// Whoever fights for no nation is a rebel on land and a pirate at sea.
std::string OpponentName(const TGameEvent& message) {
    const TFaction* other = GameSim->Factions->GetFactionByUID(message.OtherFactionUID);
    const bool isPirate = other && other->GetTag() == FactionTag::Rebels && RegionDefs.IsWaterRegion(message.RegionUID);
    return isPirate ? GetLocalString("strPiratesAtSea") : FactionName(message.OtherFactionUID);
}

std::string MerchandiseName(int uid) {
    const TMerchandise* merchandise = Merchandises.Get(uid);
    return merchandise ? merchandise->Name : Unnamed;
}

std::string TextOf(Filler filler, const TGameEvent& message) {
    switch (filler) {
    case Name1: return ReadForces(message.Name1);
    case Name2: return message.Name2;
    case Name3: return message.Name3;
    case Body: return message.Body;
    case Arg4: return message.Arg4;
    case Day: return Concat(message.Day);
    case Value1: return WriteFigure(message.Value1);
    case Value2: return WriteFigure(message.Value2);
    case Value3: return WriteFigure(message.Value3);
    case Amount1: return WriteFigure(std::abs(message.Value1));
    case Region: return RegionName(message);
    case Place: return PlaceName(message);
    case PlaceAndRegion: return PlaceAndRegionName(PlaceName(message), RegionName(message));
    case Stormed:
        return RegionDefs.IsRegion(message.RegionUID) ? GameSim->Regions->GetPlaceName(message.RegionUID)
                                                      : PlaceName(message);
    case Other: return OpponentName(message);
    case Faction1: return FactionName(message.Value1);
    case Faction2: return FactionName(message.Value2);
    case Goods1: return MerchandiseName(message.Value1);
    case Goods2: return MerchandiseName(message.Value2);
    case End: break;
    }
    return {};
}

// --- The texts

std::string Filled(const TGameEvent& message, std::string_view key, const std::array<Filler, 6>& fillers) {
    Lines values;
    for (Filler filler : fillers)
        if (filler != End) values.push_back(TextOf(filler, message));
    return FormatLocal(GetLocalString(key), values);
}

std::string OwnTitle(const TGameEvent& message) {
    Lines values;
    if (message.SubType != MessageType::MultipleChoice)
        for (const std::string* argument : {&message.Arg1, &message.Arg2, &message.Arg3, &message.Arg4})
            if (!argument->empty()) values.push_back(ReadForces(*argument));
    const std::string_view title = message.Title;
    return FormatLocal(GetLocalString(title.substr(title.starts_with('$'))), values);
}

std::string Levies(const TGameEvent& message) {
    const int units = CountChar(message.Arg1, '&');
    return Concat(GetLocalString("strRenfLevies"), " (", units, ' ',
                  GetLocalString(units == 1 ? "strUnit" : "strUnits"), ").");
}

/// Empty unless the message's values call for another text than its form's.
std::string Variant(const TGameEvent& message, const TMessageForm& form) {
    const bool hasRegion = message.RegionUID != NoUID;
    const auto filled = [&](bool applies, std::string_view key, const std::array<Filler, 6>& fillers) {
        return applies ? Filled(message, key, fillers) : std::string();
    };
    const auto withSequel = [&](std::string_view key) {
        return message.Name3.empty()
                   ? std::string()
                   : Concat(Filled(message, form.Key, form.Fillers), " ", Filled(message, key, {Name3}));
    };
    const auto atStage = [&](std::string_view stem) { return Concat(stem, message.Value2); };

    switch (message.SubType) {
    case MessageType::BattleWon:
    case MessageType::BattleLost:
        if (message.Value2 == TownBeatOffStorm)
            return message.SubType == MessageType::BattleWon
                       ? Filled(message, "strStormFailed", {Stormed, Day, Other, Value3})
                       : Filled(message, "strStormBeatenOff", {Other, Stormed, Day, Value3});
        if (rulNationalMorale < 0) return Filled(message, form.Key, {Other, Place, Day});
        return filled(std::abs(message.Value1) <= 1, Concat(form.Key, "Singular"), form.Fillers);
    case MessageType::SiegeHitsOwn: return filled(message.Value1 == 0, "strSiegeNothingOwn", {Name1, Name2});
    case MessageType::SiegeHitsOpp: return filled(message.Value1 == 0, "strSiegeNothingOpp", {Name2});
    case MessageType::GroupsMerged: return withSequel("strNowCalled");
    case MessageType::Reinforcements: return hasRegion ? std::string() : Levies(message);
    case MessageType::OffCleared: return filled(message.Name2.empty(), "strOffClearedNoLeader", {Name1, Region});
    case MessageType::FleetDisplaced:
    case MessageType::ArmyDisplaced:
        return message.Name2.empty() ? withSequel("strIsNowIn")
                                     : Filled(message, "strNoLeaveToStay", {Region, Name2, Name1, Name3});
    case MessageType::OMWMerchantIncome:
        return filled(message.Value3 == 0, "strOMWMerchantIncome", {Region, Value1, Value2});
    // Game folders without a text for it have always shown this one.
    case MessageType::SurrenderGains: return filled(GetLocalString(form.Key) == form.Key, "strTechKnown", form.Fillers);
    case MessageType::CrisisStartInitiator: return filled(message.Value2 == NoUID, "strCrisisStartInitiator", {Other});
    case MessageType::CrisisStartReceiver: return filled(message.Value2 == NoUID, "strCrisisStartReceiver", {Other});
    case MessageType::CrisisInitiatorPlanning:
        return filled(!hasRegion, atStage("strCrisisInitiatorPlanningPP"), {Other, Value1});
    case MessageType::CrisisTargetPlanning:
        return filled(!hasRegion, atStage("strCrisisTargetPlanningPP"), {Other, Value1});
    case MessageType::CrisisThirdPartyPlanning:
        return filled(!hasRegion, atStage("strCrisisThirdPartyPlanningPP"), {Other, Faction1});
    default: return {};
    }
}

std::string Wording(const TGameEvent& message) {
    const TMessageForm* form = FormOf(message.SubType);
    if (!form) return {};
    if (form->Key.empty()) return OwnTitle(message);

    const bool aboutLoyalty =
        message.SubType == MessageType::LoyaltyGain || message.SubType == MessageType::LoyaltyLoss;
    if (aboutLoyalty && !GameSim->Factions->GetFactionByUID(message.FactionUID)) return {};

    const std::string variant = Variant(message, *form);
    const std::string text = variant.empty() ? Filled(message, form->Key, form->Fillers) : variant;
    const bool isSequel = message.TownHeldOut() && message.Value2 != TownBeatOffStorm;
    return isSequel ? Concat(text, " ", Filled(message, "strBattleWonOutside", {Stormed})) : text;
}

} // namespace

int TGameEvent::GetImportance() const {
    constexpr int highest = 5;
    if (Importance != 0) return std::clamp(Importance, 0, highest); // scripts may give any number
    const TMessageForm* form = FormOf(SubType);
    return form ? std::min(form->Importance, highest) : ImportanceWithoutForm(SubType);
}

bool TellsOfBattle(const TGameEvent& message) {
    return message.SubType >= MessageType::BattleWon && message.SubType <= MessageType::BattleDraw;
}

bool TGameEvent::TownHeldOut() const {
    return (SubType == MessageType::BattleWon && Value2 != TownNotHeld) ||
           (SubType == MessageType::BattleLost && Value2 == TownBeatOffStorm);
}

bool TGameEvent::TellsOfTown() const {
    return SubType == MessageType::StrucLost || SubType == MessageType::MoraleGainObjHigh;
}

std::string TGameEvent::GetDisplayText() const {
    const std::string text = Wording(*this);
    return text.empty() ? FormatLocal(GetLocalString("strEventUnknown"), {Concat(SubType)}) : text;
}
