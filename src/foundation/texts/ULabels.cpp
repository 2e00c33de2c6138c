// The labels of the game's codes.
#include "foundation/texts/ULabels.h"

#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

struct TLabel {
    int Code;
    const std::string* Text;
};

struct TWord {
    int Code;
    std::string_view Text;
};

std::string LabelOf(int code, std::span<const TLabel> labels) {
    for (const TLabel& label : labels)
        if (label.Code == code) return *label.Text;
    return strUnknown;
}

std::string WordOf(int code, std::span<const TWord> words) {
    for (const TWord& word : words)
        if (word.Code == code) return std::string(word.Text);
    return strUnknown;
}

/// For words that are keys of texts.
std::string KeyedLabelOf(int code, std::span<const TWord> keys) {
    for (const TWord& key : keys)
        if (key.Code == code) return GetLocalString(key.Text);
    return strUnknown;
}

} // namespace

std::string UnitTypeLabel(int type) {
    static constexpr TLabel labels[] = {{0, &strRegularType}, {1, &strIrregularType}, {2, &strMiliciaType},
                                        {3, &strCavalryType}, {4, &strArtilleryType}, {5, &strSupplyType},
                                        {6, &strShipType}};
    return LabelOf(type, labels);
}

std::string MovementTypeLabel(int moveType) {
    static constexpr TLabel labels[] = {
        {MoveType::Skirmisher, &strMoveSkirm},          {MoveType::LightFoot, &strMoveLitFoot},
        {MoveType::MediumFoot, &strMoveMedFoot},        {MoveType::HeavyFoot, &strMoveHvyFoot},
        {MoveType::MediumHorse, &strMoveMedHorse},      {MoveType::HeavyHorse, &strMoveHvyHorse},
        {MoveType::Wheeled, &strMoveWheeled},           {MoveType::Ocean, &strMoveOcean},
        {MoveType::Shallow, &strMoveShallow},           {MoveType::AllWater, &strMoveAllWater},
        {MoveType::CoastalWater, &strMoveCoastalWater}, {MoveType::LightHorse, &strMoveLitHorse},
        {MoveType::RailBound, &strRailBound},           {MoveType::Tracked, &strTracked}};
    return LabelOf(moveType, labels);
}

std::string PassabilityLabel(int moveType) {
    static constexpr TWord words[] = {{Passability::Nimble, "strPassNimble"},
                                      {Passability::Average, "strPassAverage"},
                                      {Passability::Poor, "strPassPoor"},
                                      {Passability::Ship, "strPassShip"}};
    return KeyedLabelOf(PassabilityClass(moveType), words);
}

std::string PostureLabel(int posture) {
    static constexpr TLabel labels[] = {
        {0, &strPostureAssault}, {1, &strPostureAgressive}, {2, &strPostureDefensive}, {3, &strPosturePassive}};
    return LabelOf(posture, labels);
}

std::string EngagementRuleLabel(OffensiveRule offensive, int level) {
    const bool attacks = offensive == OffensiveRule::Yes;
    switch (level) {
    case 0: return attacks ? strROEOff1 : strROEDef1;
    case 1: return attacks ? strROEOff2 : strROEDef2;
    case 2: return attacks ? strROEOff3 : strROEDef3;
    default: return attacks ? strROEOff4 : strROEDef4;
    }
}

std::string CivilisationLevelLabel(int level) {
    static constexpr TLabel labels[] = {
        {0, &strCivLevelWild}, {1, &strCivLevelCleared}, {2, &strCivLevelCivilized}, {3, &strCivLevelCivRoad}};
    return LabelOf(level, labels);
}

std::string ColonialTypeLabel(int status) {
    static constexpr TLabel labels[] = {
        {-3, &strColTypeUnknown},    {-2, &strColTypeWild},   {-1, &strColTypeUnclaimed}, {0, &strColTypeInfluenced},
        {1, &strColTypeProtectorat}, {2, &strColTypeColony},  {3, &strColTypeVassal},     {4, &strColTypeDominion},
        {5, &strColTypeOtherNonNat}, {6, &strColTypeNational}};
    return LabelOf(status, labels);
}

std::string NetworkLabel(int network) {
    static constexpr TLabel labels[] = {{0, &strNoNetwork},
                                        {1, &strTrack},
                                        {2, &strRoad},
                                        {3, &strRailRoad},
                                        {4, &strDRailRoad},
                                        {5, &strMajorRoad},
                                        {131, &strRailRoadDestroy},
                                        {132, &strDRailRoadDestroy}};
    return LabelOf(network, labels);
}

std::string UnitFilterLabel(int filter) {
    static constexpr TLabel labels[] = {
        {501, &strFilLand},        {502, &strFilNaval},       {503, &strFilLowSupply}, {504, &strFilLowAmmo},
        {505, &strFilLowHealth},   {506, &strFilLowCohesion}, {507, &strFilCPPenalty}, {508, &strFilInCommandChain},
        {509, &strFilIndependent}, {510, &strFilUnfixed},     {511, &strFilFixed}};
    return LabelOf(filter, labels);
}

std::string AbilityApplyLabel(int appliance) {
    static constexpr TWord words[] = {{0, "strabiApplySelf"},
                                      {1, "strabiApplyUnit"},
                                      {2, "strabiApplyGroup"},
                                      {3, "strabiApplyLeader"},
                                      {5, "strabiApplyAllTheaterIfCIC"},
                                      {6, "strabiApplyStackIfGHQ"},
                                      {7, "strabiApplyStackIfHQ"}};
    return KeyedLabelOf(appliance, words);
}

std::string AvailabilityLabel(int level) {
    static constexpr TWord words[] = {{0, "strAvailNone"},     {1, "strAvailVeryLow"}, {2, "strAvailLow"},
                                      {3, "strAvailAverage"},  {4, "strAvailHigh"},    {5, "strAvailVeryHigh"},
                                      {6, "strAvailPlentyful"}};
    return KeyedLabelOf(level, words);
}

std::string DiploRequestStatusLabel(int status) {
    static constexpr TWord words[] = {{0, "strDiploRequestNew"},
                                      {4, "strDiploRequestAnsweredYes"},
                                      {5, "strDiploRequestAnsweredNo"},
                                      {6, "strDiploTreatyInEffect"},
                                      {7, "strDiploRequestNotAnswered"}};
    return KeyedLabelOf(status, words);
}

std::string MessageCategoryLabel(int category) {
    static constexpr TWord words[] = {{0, "Event"},   {1, "Battle"}, {2, "Move"},     {3, "Production"},
                                      {4, "Control"}, {5, "System"}, {6, "Economic"}, {7, "Diplomacy"}};
    return WordOf(category, words);
}

std::string FactionKindLabel(int) {
    return strUnknown;
}

std::string ModelFamilyLabel(int family) {
    static constexpr TLabel labels[] = {{Family::Leader, &strFamLeader},
                                        {Family::GHQ, &strFamGHQ},
                                        {Family::HQDiv, &strFamHQDiv},
                                        {Family::RegularCategory, &strRegularType},
                                        {Family::EliteInfantry, &strFamEliteInf},
                                        {Family::LineInfantry, &strFamLineInfantry},
                                        {Family::IrregularCategory, &strFamIrregular},
                                        {Family::LightInfantry, &strFamLightInf},
                                        {Family::Skirmisher, &strFamSkirmisher},
                                        {Family::Raider, &strFamRaider},
                                        {Family::MilitiaCategory, &strMiliciaType},
                                        {Family::Militia, &strFamMilitia},
                                        {Family::CavalryCategory, &strCavalryType},
                                        {Family::Cavalry, &strFamCavalry},
                                        {Family::HeavyCavalry, &strFamHvyCavalry},
                                        {Family::LightVehicle, &strFamLightVehicle},
                                        {Family::MediumVehicle, &strFamMedVehicle},
                                        {Family::HeavyVehicle, &strFamHvyVehicle},
                                        {Family::SuperHeavyVehicle, &strFamSHvyVehicle},
                                        {Family::ArtilleryCategory, &strArtilleryType},
                                        {Family::LightArtillery, &strFamLightArtillery},
                                        {Family::MediumArtillery, &strFamMedArtillery},
                                        {Family::HeavyArtillery, &strFamHvyArtillery},
                                        {Family::SuperHeavyArtillery, &strFamSHvyArtillery},
                                        {Family::ArmoredTrain, &strFamArmoredTrain},
                                        {Family::SupportCategory, &strFamSupport},
                                        {Family::Supply, &strFamSupply},
                                        {Family::Goods, &strFamGoods},
                                        {Family::Service, &strFamService},
                                        {Family::Engineer, &strFamEngineer},
                                        {Family::NavalEngineer, &strFamNavalEng},
                                        {Family::ShipCategory, &strShipType},
                                        {Family::HeavyWarship, &strFamHvyWarship},
                                        {Family::LightWarship, &strFamLightWarship},
                                        {Family::RaiderShip, &strFamRaiderShip},
                                        {Family::TransportShip, &strFamTransportShip},
                                        {Family::HeavyCoastalShip, &strFamHvyCoastalShip},
                                        {Family::LightCoastalShip, &strFamLitCoastalShip},
                                        {Family::Carrier, &strFamCarrierShip},
                                        {Family::Submarine, &strFamSubmarine},
                                        {Family::SubTransport, &strFamSubTransport},
                                        {Family::AirRecon, &strFamAirRecon},
                                        {Family::AirFighter, &strFamAirFighter},
                                        {Family::AirFighterBomber, &strFamAirFightBomb},
                                        {Family::AirNightFighter, &strFamAirNightFighter},
                                        {Family::AirDiveBomber, &strFamAirDiveBomber},
                                        {Family::AirNavalBomber, &strFamAirNavBomber},
                                        {Family::AirLevelBomber, &strFamAirLevelBomber},
                                        {Family::AirStratBomber, &strFamAirStratBomber},
                                        {Family::AirNukeBomber, &strFamAirNukeBomber},
                                        {Family::AirTransport, &strFamAirTransport},
                                        {Family::InfantryPool, &strRegularType},
                                        {Family::CavalryPool, &strCavalryType},
                                        {Family::ArtilleryPool, &strArtilleryType},
                                        {Family::ServicePool, &strFamService},
                                        {Family::ShipPool, &strShipType},
                                        {Family::NavalLeader, &strIsNavLdr},
                                        {Family::None, &strFamNone},
                                        {Family::AllLand, &strFamAllLand},
                                        {Family::AllNaval, &strFamAllNaval},
                                        {Family::AllAir, &strFamAllAir}};
    return LabelOf(family, labels);
}

std::string StructureFamilyLabel(int family) {
    static constexpr TLabel labels[] = {{0, &strStructFamCereal},
                                        {1, &strStructFamRice},
                                        {2, &strStructFamVineyard},
                                        {3, &strStructFamFish},
                                        {4, &strStructFamCotton},
                                        {5, &strStructFamRubber},
                                        {6, &strStructFamSugar},
                                        {7, &strStructFamTobbaco},
                                        {8, &strStructFamCoffee},
                                        {9, &strStructFamTropicalFruit},
                                        {10, &strStructFamTea},
                                        {11, &strStructFamSilk},
                                        {12, &strStructFamOpium},
                                        {13, &strStructFamCattle},
                                        {14, &strStructFamWool},
                                        {15, &strStructFamWood},
                                        {16, &strStructFamFruits},
                                        {17, &strStructFamRum},
                                        {30, &strStructFamIron},
                                        {31, &strStructFamCoal},
                                        {32, &strStructFamMinerals},
                                        {33, &strStructFamNitrates},
                                        {34, &strStructFamGold},
                                        {35, &strStructFamGems},
                                        {36, &strStructFamDyes},
                                        {37, &strStructFamOil},
                                        {50, &strStructFamSteel},
                                        {51, &strStructFamTextile},
                                        {52, &strStructFamChemical},
                                        {53, &strStructFamElectrical},
                                        {54, &strStructFamMechanical},
                                        {55, &strStructFamAutomobile},
                                        {56, &strStructFamAirplane},
                                        {57, &strStructFamShipbuilding},
                                        {58, &strStructFamArms},
                                        {59, &strStructFamAmmo},
                                        {60, &strStructFamGoods},
                                        {61, &strStructFamLuxury},
                                        {62, &strStructFamMilitaryGear},
                                        {63, &strStructFamFurniture},
                                        {64, &strStructFamCannedFood},
                                        {StrucFamily::Harbor, &strStructFamHarbor},
                                        {StrucFamily::Various, &strStructFamVarious},
                                        {StrucFamily::City, &strStructFamCity},
                                        {StrucFamily::Fort, &strStructFamFort},
                                        {StrucFamily::ColonialMinor, &strStructFamColonialMinor},
                                        {StrucFamily::ColonialMajor, &strStructFamColonialMajor},
                                        {StrucFamily::ColonialFort, &strStructFamColonialFort},
                                        {StrucFamily::Depot, &strStructFamDepot},
                                        {StrucFamily::Railroad, &strStructFamRailroad},
                                        {StrucFamily::CollectionPoint, &strStructFamCollectionPoint},
                                        {StrucFamily::Academy, &strStructFamAcedemy},
                                        {StrucFamily::HarborUpgrade, &strStructFamHarborUpg},
                                        {StrucFamily::FortUpgrade, &strStructFamFortUpg},
                                        {StrucFamily::DepotUpgrade, &strStructFamDepotUpg},
                                        {StrucFamily::LandAcademy, &strStructFamLandAcademy},
                                        {StrucFamily::NavalAcademy, &strStructFamNavalAcademy}};
    return LabelOf(family, labels);
}
