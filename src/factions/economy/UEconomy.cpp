// The trade areas: reading them, who may trade in them, and what is offered there.
#include "factions/economy/UEconomy.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/economy/UAutoTrade.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* Loader = "TEcoModule.Create";

/// A line is an area and its MTB regions. Nothing when it names no area.
std::unique_ptr<TTradeAreaInfo> ReadTradeArea(std::string_view line) {
    Fields fields(line);
    const int areaUID = fields.NextInt(NotANumber);
    if (areaUID == NotANumber) {
        LogMsg({Loader, "Unable to find the UID for Trade Area of alias", line}, Error);
        return nullptr;
    }
    if (!IsInteger(Trim(GetField(line, 2))))
        LogMsg({Loader, "Unable to find the UID of the MTB for Trade Area of alias", line}, Error);
    if (!Areas.IsArea(areaUID)) {
        LogMsg({Loader, "This trade area", areaUID,
                "is not defined as an area, check that all Trade Areas are correctly defined.", line},
               Error);
        return nullptr;
    }

    auto tradeArea = std::make_unique<TTradeAreaInfo>();
    tradeArea->AreaUID = areaUID;
    tradeArea->Area = Areas.Get(areaUID);
    tradeArea->Name = tradeArea->Area->Name;
    while (!fields.AtEnd()) {
        // Region 0 is what a misspelt alias reads as.
        if (const int region = fields.NextInt(); region != 0 && RegionDefs.IsRegion(region))
            tradeArea->MTBRegions.push_back(region);
        else
            LogMsg({Loader, "Wrong alias for a MTB in string", line}, Error);
    }
    return tradeArea;
}

void UnlinkMap() {
    for (TArea* area : Areas) area->TradeArea = nullptr;
    for (TRegionDef* region : RegionDefs) {
        region->TradeArea = nullptr;
        region->IsMarket = false;
        region->TradeAreas.clear();
    }
    RegionDefs.MarketRegions.clear();
}

void LinkMap(const TEcoModule& module) {
    std::vector<int> areaUIDs;
    for (const TTradeAreaInfo* tradeArea : module.TradeAreas) areaUIDs.push_back(tradeArea->AreaUID);

    for (TTradeAreaInfo* tradeArea : module.TradeAreas) {
        const TArea& area = *tradeArea->Area;
        Areas.Get(area.UID)->TradeArea = tradeArea;
        for (const TArea* neighbour : Areas.GetAdjacentAreasAmong(area, areaUIDs, area.Hierarchy))
            tradeArea->NeighbourAreas.push_back(neighbour);
        for (int region : tradeArea->MTBRegions) {
            RegionDefs.Get(region)->IsMarket = true;
            RegionDefs.Get(region)->TradeAreas.push_back(tradeArea);
            RegionDefs.MarketRegions.push_back(region);
        }
    }
    for (TRegionDef* region : RegionDefs) region->TradeArea = module.GetTradeAreaOfRegion(region->UID);
}

const TTradeAreaInfo* TradeAreaOfCapital(const TFaction& faction) {
    const TRegion* capital = faction.Territory.CapitalRegion;
    return capital ? capital->GetDef().TradeArea : nullptr;
}

} // namespace

void TTradeAreaInfo::ListCommerceFactions(std::vector<TFaction*>& factions) const {
    for (int region : MTBRegions) GameSim->Regions->GetCommerceShipFactions(region, factions);
}

void TTradeAreaInfo::ListTradingFactions(std::vector<TFaction*>& factions) const {
    for (TFaction* faction : *GameSim->Factions)
        if (!faction->IsTribal() && faction->IsNationalOrAdjTradeArea(AreaUID) && !Contains(factions, faction))
            factions.push_back(faction);
}

int TTradeAreaInfo::GetCommerceShips(const TFaction& faction) const {
    int ships = 0;
    for (int region : MTBRegions)
        if (const TRegion* view = faction.Regions->Find(region))
            ships += view->SumCommerceShips(OnlyInCommerceZone::No);
    return ships;
}

bool TTradeAreaInfo::IsTradeAllowed(const TFaction& faction) const {
    if (GetCommerceShips(faction) > 0 || faction.IsNationalOrAdjTradeArea(AreaUID)) return true;

    // The merchants of a major that is at home here bring this market's goods to where they sail.
    const TTradeAreaInfo* home = TradeAreaOfCapital(faction);
    if (!home) return false;
    for (const TFaction* major : GameSim->Factions->OtherKindFactions)
        if (major->UID != faction.UID && TradeAreaOfCapital(*major) == this && home->GetCommerceShips(*major) != 0)
            return true;
    return false;
}

std::vector<TFaction*> TTradeAreaInfo::ListBuyersFrom(const TFaction& seller) const {
    std::vector<TFaction*> buyers;
    for (TFaction* buyer : *GameSim->Factions)
        if (buyer != &seller && TakesPartInTrade(*buyer) && !buyer->IsEnemyOf(seller) && IsTradeAllowed(*buyer))
            buyers.push_back(buyer);
    return buyers;
}

TEcoModule::TEcoModule() {
    LoadTradeAreas(Concat(EcoDataFolder, "\\TradeAreas.ini"));
}

void TEcoModule::LoadTradeAreas(std::string_view path) {
    UnlinkMap();
    TradeAreas.Clear();
    const std::optional<Lines> lines = ReadLines(path);
    if (!lines) return;
    if (lines->empty())
        LogMsg({Loader, "Trade areas definition file exists, but is empty."}, sysIsPrototype ? Reporting : Error);

    for (const std::string& written : *lines) {
        std::string line(Trim(written));
        if (line.empty()) continue;
        TFileParser::ParseLine(line);
        if (auto tradeArea = ReadTradeArea(line)) TradeAreas.Add(std::move(tradeArea));
    }
    LinkMap(*this);
}

TTradeAreaInfo* TEcoModule::Get(int index) const {
    if (TTradeAreaInfo* tradeArea = TradeAreas.TryGet(index)) return tradeArea;
    LogMsg({"TEcoModule.Get", "Index out of range (Index/MaxIndex):", index, Count() - 1}, Critical);
    return TradeAreas.TryGet(0);
}

TTradeAreaInfo* TEcoModule::GetTradeAreaByAreaUID(int areaUID) const {
    for (TTradeAreaInfo* tradeArea : TradeAreas)
        if (tradeArea->AreaUID == areaUID) return tradeArea;
    return nullptr;
}

TTradeAreaInfo* TEcoModule::GetTradeAreaOfMTB(int regionUID) const {
    for (TTradeAreaInfo* tradeArea : TradeAreas)
        if (Contains(tradeArea->MTBRegions, regionUID)) return tradeArea;
    return nullptr;
}

TTradeAreaInfo* TEcoModule::GetTradeAreaOfRegion(int regionUID) const {
    for (TTradeAreaInfo* tradeArea : TradeAreas)
        if (tradeArea->Area->ContainsRegion(regionUID)) return tradeArea;
    return GetTradeAreaOfMTB(regionUID);
}

std::vector<TEcoResourceInfos*> TEcoModule::ListOffers(int areaUID, int excludedFactionUID, CapOffers cap,
                                                       IncludeIntrinsic intrinsic) const {
    std::vector<TEcoResourceInfos*> offers;
    for (TFaction* faction : *GameSim->Factions) {
        if (faction->IsTribal() || faction->UID == excludedFactionUID) continue;
        for (TEcoResourceInfos* offer : faction->GetResourceInfos(areaUID, cap, intrinsic)) offers.push_back(offer);
    }
    return offers;
}

void TEcoModule::UpdateTradeAreaTotals() {
    if (rulEconomyMode < RuleMode::Advanced) return;
    for (TTradeAreaInfo* tradeArea : TradeAreas) {
        tradeArea->OfferTotals.Clear();
        tradeArea->RequestTotals.Clear();
    }
    auto sumInto = [&](const TEcoResources& entries, TDoubleList TTradeAreaInfo::* totals) {
        for (const TEcoResourceInfos* entry : entries)
            if (TTradeAreaInfo* tradeArea = GetTradeAreaByAreaUID(entry->AreaUID))
                (tradeArea->*totals).SetValue(entry->MerchUID, entry->Qty, Accumulate::Yes, DropBelowOne::Yes);
    };
    for (const TFaction* faction : *GameSim->Factions) {
        sumInto(*faction->Trade.BuyRequests, &TTradeAreaInfo::RequestTotals);
        sumInto(*faction->Trade.SellOffers, &TTradeAreaInfo::OfferTotals);
    }
}
