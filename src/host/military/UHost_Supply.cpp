// The regions' stocks of supply: what is produced, where it is sent by land and by sea, and what spoils.
#include "factions/messages/UNews.h"
#include "factions/military/UPathProbe.h"
#include "factions/military/USupplyTransport.h"
#include "forces/groups/UGroup.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "host/military/UMilitaryPhase.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

using TByType = std::array<int, SupplyType::Count>;

/// From so far away stores are sent by land.
constexpr int SupplyReachInLinks = 5;
constexpr int Unreachable = 3000;
/// What becomes of a travel time, in percent, once the trains or the river boats are used up.
constexpr int WithoutRail = 200, WithoutRiver = 150;
/// The value of rulSupply under which the way is searched anew instead.
constexpr int ExactSupplyWays = 3;

constexpr int LargestShortfall = 256;
/// A shipment takes one part in so many of the source's spare stock on top of what is needed.
constexpr int SpareStockParts = 20;

constexpr const char* TypeNames[] = {"Gen. Supply", "Ammos", "Power"};

bool StocksAreMoved() {
    return rulSupply >= SupplyMode::Stocks && !GameSim->AirWarTest && IsSupplyTurn();
}

bool TracesSupply() {
    return FullDebug && Verbosity_Supp;
}

void DumpStocks(LogValues heading) {
    if (!TracesSupply()) return;
    THost::Log({""});
    THost::Log(heading);
    for (const std::string& line : GameSim->Regions->GetRegionSupplyList()) THost::Log({line});
}

void ChangeStock(TRegionCmn& region, int type, int change) {
    region.SetStock(type, region.GetStock(type) + change);
}

// --- By land

/// A region, or the supply units of a group in it.
struct TReceiver {
    TRegionCmn& Region;
    TGroup* Group = nullptr;

    int Call(int type) const {
        return Group ? Group->GetSourceSupplyShare(type) : GameSim->Regions->GetWantCapacity(Region.UID, type);
    }

    /// Gives what it found room for.
    int Take(int type, int amount) const {
        if (Group) return amount - Group->AddSupplyPoints(type, amount, SourcesOnly::Yes);
        ChangeStock(Region, type, amount);
        return amount;
    }
};

void CountCall(TRegionCmn& source, const TReceiver& receiver, int sign) {
    for (int type = 0; type < SupplyType::Count; ++type) source.SupplyWantSums[type] += sign * receiver.Call(type);
}

/// The stock is divided in proportion to the calls.
TByType SharesOf(const TRegionCmn& source, const TReceiver& receiver) {
    TByType shares{};
    for (int type = 0; type < SupplyType::Count; ++type) {
        const int stock = source.GetStock(type), allCalls = source.SupplyWantSums[type];
        if (allCalls < 1 || stock < 1) continue;
        // Calls out of reach leave the total in every round, so that one call can come to exceed it.
        shares[type] = std::min(stock, Round(double(receiver.Call(type)) * stock / allCalls));
        if (receiver.Group) shares[type] = std::min(shares[type], receiver.Group->GetSourceFreeStorage(type));
    }
    return shares;
}

/// One faction's deliveries by land, for the length of the phase.
class TSupplyService {
public:
    explicit TSupplyService(TFaction& faction) : Faction(faction) {
        Faction.BuildAccessMap();
        if (!Faction.Slots[Slot::AssetUnitDefs].empty()) WagonDefUID = Faction.GetSupplyNetworkUnitUID();
        if (!UnitDefs.TryGet(WagonDefUID)) TPathProbe::ReportNoAssetUnit("THost.MakeSupplyDistribution");
        RailRounds = Faction.GetRailSupplyIterations();
        RiverRounds = Faction.GetTransportSupplyIterations();
    }

    bool CanSendFrom(int region) const {
        return UnitDefs.TryGet(WagonDefUID) && GameSim->Regions->HasStock(region) &&
               !Faction.Regions->At(region).NoNetStockLeft() && IsInNetwork(region);
    }

    void SendFrom(TRegionCmn& source, int round) {
        if (!CanSendFrom(source.UID)) return;
        if (!source.SupplyListBuilt) ListReceivers(source);

        TRandomBag waiting;
        for (const TSupplyInfo& info : source.SupplyInfos)
            for (int member : info.Members)
                if (info.Distance <= supMaxDistanceInDays && member != source.UID) waiting.Add(member);
        while (!waiting.IsEmpty()) Serve(source, FindReceiver(waiting.DrawOnce()), round);
    }

    bool CanReceive(const TRegion& view) const { return IsInNetwork(view.UID) && !view.GetCmn().IsBlocked(); }

    /// In the first round.
    bool IsInTime(const TRegionCmn& source, int target) {
        TSupplyInfo way;
        way.RegionUID = target;
        MeasureWay(source, way, 1);
        return way.Distance <= supMaxDistanceInDays;
    }

private:
    bool IsInNetwork(int regionUID) const { return Faction.Caches.MoveRegions[regionUID]; }

    void ListReceivers(TRegionCmn& source) const {
        source.SupplyListBuilt = true;
        CountCall(source, {source}, +1);
        for (int regionUID : RegionDefs.GetRegionsList(source.UID, SupplyReachInLinks)) {
            const TRegion* view = Faction.Regions->Find(regionUID);
            if (!view || !CanReceive(*view)) continue;
            auto enlist = [&](TGroup* group) {
                CountCall(source, {view->GetCmn(), group}, +1);
                source.SupplyInfos.Find(regionUID, CreateMissing::Yes)
                    ->Members.push_back(group ? group->UID : regionUID);
            };
            if (view->StocksBelowNeeds()) enlist(nullptr);
            for (TGroup* group : view->Groups)
                if (group->GetName() != "SupplyDistribution" && group->HasSourceFreeStorage()) enlist(group);
        }
    }

    TReceiver FindReceiver(int member) const {
        if (TRegionCmn* region = GameSim->Regions->Fetch(member)) return {*region};
        TGroup& group = Need(Faction.GetGroupByUID(member), "group that calls for supply");
        return {RecordOf(group), &group};
    }

    void Serve(TRegionCmn& source, const TReceiver& receiver, int round) {
        const TByType shares = SharesOf(source, receiver);
        if (*std::max_element(shares.begin(), shares.end()) < 1) return;

        TSupplyInfo& way = Need(source.SupplyInfos.Find(receiver.Region.UID, CreateMissing::No), "way of the supply");
        MeasureWay(source, way, round);
        if (way.Distance > supMaxDistanceInDays) return CountCall(source, receiver, -1);

        for (int type = 0; type < SupplyType::Count; ++type) {
            if (shares[type] < 1) continue;
            const int moved = receiver.Take(type, shares[type]);
            ChangeStock(source, type, -moved);
            if (&receiver.Region != &source) {
                source.SupplyFlow.LandSent[type] += moved;
                receiver.Region.SupplyFlow.LandReceived[type] += moved;
            }
            if (TracesSupply())
                THost::Log({" ", moved, TypeNames[type], source.UID, source.Name, ">",
                            receiver.Group ? receiver.Group->UID : receiver.Region.UID,
                            receiver.Group ? receiver.Group->GetName() : receiver.Region.Name});
        }
    }

    /// Trains and river boats only last for the first rounds.
    void MeasureWay(const TRegionCmn& source, TSupplyInfo& way, int round) {
        const bool rail = round <= RailRounds, river = round <= RiverRounds;
        const bool known = way.Distance != NotComputed;
        if (known && way.Rail == rail && way.River == river) return;

        if (!known || rulSupply == ExactSupplyWays) {
            if (!Wagon) Wagon.emplace(Faction, source.UID, WagonDefUID, "HostUnit");
            Wagon->Element().Probe.PFSeaCrossing = rail;
            Wagon->Element().Probe.PFRiverTransport = river;
            way.Distance = Wagon->FindWay(source.UID, way.RegionUID).value_or(Unreachable);
        } else if (way.Distance != Unreachable) {
            if (way.Rail && !rail) way.Distance = MulDiv(way.Distance, WithoutRail, 100);
            if (way.River && !river) way.Distance = MulDiv(way.Distance, WithoutRiver, 100);
        }
        way.Rail = rail;
        way.River = river;
    }

    TFaction& Faction;
    int WagonDefUID = NoUID;
    int RailRounds = 0, RiverRounds = 0;
    std::optional<TPathProbe> Wagon;
};

/// Fewer at the start of a scenario, whose stocks lie where its maker wanted them.
int CountLandRounds() {
    const int turnsToStart = GameSim->StartTurn - GameSim->CurrentTurn;
    const int spared = turnsToStart == 0 ? 2 : turnsToStart == 1 ? 1 : 0;
    return (spared > 0 ? std::max(1, supNbIter - spared) : supNbIter) * NumTurnsInRow;
}

bool DistributesSupply(const TFaction& faction) {
    return !faction.IsTribal() &&
           (!faction.IsComputerPlayer() || faction.GetKind() == FactionKind::Major || faction.IsAtWar());
}

/// The faction that sends stores from there.
TFaction* GetSender(int region) {
    TFaction* owner = GameSim->Regions->GetStructureOwner(region);
    return owner && GameSim->Regions->IsSupplySource(region) && DistributesSupply(*owner) ? owner : nullptr;
}

void DistributeByLand() {
    constexpr int RegionsBetweenMessages = 100;
    std::vector<std::optional<TSupplyService>> services(GameSim->Factions->Count());
    for (int round = 1, rounds = CountLandRounds(); round <= rounds; ++round) {
        for (TRegionCmn* region : *GameSim->Regions) {
            if (region->UID % RegionsBetweenMessages == 0) Display().ProcessMessages();
            TFaction* owner = GetSender(region->UID);
            if (!owner) continue;
            std::optional<TSupplyService>& service = services.at(GameSim->Factions->IndexOf(owner));
            if (!service) service.emplace(*owner);
            service->SendFrom(*region, round);
        }
        DumpStocks({"Dumping supply stocks after Repartition #", round});
    }
}

// --- By sea

int CountElementsIn(const TRegion& view) {
    return view.CountMatchingElements({EveryMember});
}

/// What its structures call for beyond its spare stock.
int ShortfallOf(const TRegion& view, int type) {
    return GameSim->Regions->GetWantCapacity(view.UID, type) - view.GetNetStock(type);
}

bool LiesOn(const TRegion& view, const TArea& sea) {
    for (int water : RegionDefs.GetAdjWaterRegionsList(view.UID))
        if (RegionDefs.Get(water)->GrandArea == sea.UID) return true;
    return false;
}

/// The harbours around the capital are listed a second time, and so are drawn more often.
TRandomBag ListLoadingPorts(TFaction& faction, const TArea& sea) {
    TRandomBag ports;
    auto consider = [&](const TRegion& view, const TStructure& harbor) {
        if (view.NoNetStockLeft() || !LiesOn(view, sea)) return;
        ports.Add(view.UID, harbor.Level + 1);
        LogDebug({"is located in", sea.Name, ", Region", view.UID, view.Name, "has harbor & spare supply"});
    };
    for (const TRegion* view : faction.Regions->Snapshot())
        if (view->HarborOperating && view->FindHarbor()) consider(*view, *view->FindHarbor());

    const TRegion* capital = faction.GetCapitalRegion();
    if (!capital || !Areas.IsArea(capital->GetDef().MidArea)) return ports;
    for (const TStructure* harbor :
         GameSim->Regions->GetOwnedHarborsInArea(capital->GetDef().MidArea, TRegionCmns::OnlyOperating::Yes, faction))
        consider(Need(harbor->GetRegion(), "region of the harbor"), *harbor);
    return ports;
}

bool WaitsForShips(const TRegion& view) {
    if (!view.FindHarbor() && !view.FindDepot()) return false;
    return view.Structures.FindExclusive() && RegionDefs.IsLandRegion(view.UID) && !view.GetCmn().IsBlocked() &&
           !view.HasBlockadedHarbor() && RegionDefs.HasNeighbour(view.UID) &&
           (view.GetNetStock(SupplyType::General) < 1 || view.GetNetStock(SupplyType::Ammo) < 1);
}

TRandomBag ListLandings(const TFaction& faction, const TArea& sea) {
    TRandomBag landings;
    for (const TArea* shore : sea.AdjacentAreas) {
        for (int regionUID : *shore) {
            const TRegion* view = faction.Regions->Find(regionUID);
            if (!view || !WaitsForShips(*view) || landings.CountOf(regionUID) > 0) continue;
            const int shortfall =
                std::max(ShortfallOf(*view, SupplyType::General), ShortfallOf(*view, SupplyType::Ammo));
            const int urgency = CountElementsIn(*view) + std::min(LargestShortfall, shortfall);
            if (urgency <= 0) continue;
            landings.Add(regionUID, LargeBag::Yes, urgency);
            LogDebug({"This region can receive:", regionUID, view->Name, ",Supply call value:", urgency});
        }
    }
    return landings;
}

void Ship(const TRegion& port, const TRegion& landing, int largestLoad, int& capacityLeft) {
    constexpr const char* Cargoes[] = {"supply from", "ammo from", "fuel from"};
    for (int type = 0; type < SupplyType::Count; ++type) {
        const int spare = port.GetNetStock(type);
        const int wanted = ShortfallOf(landing, type) + CountElementsIn(landing) + spare / SpareStockParts;
        const int load = std::min({wanted, spare, capacityLeft, largestLoad});
        if (load < 1) continue;
        ChangeStock(port.GetCmn(), type, -load);
        ChangeStock(landing.GetCmn(), type, load);
        port.GetCmn().SupplyFlow.NavalSent[type] += load;
        landing.GetCmn().SupplyFlow.NavalReceived[type] += load;
        capacityLeft -= load;
        LogDebug({"DstRegion", landing.UID, landing.Name, "receiving", load, Cargoes[type], port.UID, port.Name,
                  "Naval Pool at", capacityLeft});
    }
}

/// `pool` counts in the faction's commerce zones.
void UseShippingPool(TFaction& faction, int pool) {
    const int capacity = SupplyPerShipCapacity * faction.GetSeaSupplyCapacity(pool);
    if (capacity <= 0) return;
    const int zoneUID = faction.Trade.CommerceZones.KeyAt(pool);
    LogDebug({"Naval Pool", faction.GetName(), zoneUID, "can transport up to", capacity, "supply points"});
    const int seaUID = faction.GetSeaSupplyArea(pool);
    if (!Areas.IsArea(seaUID)) return;

    TRandomBag ports = ListLoadingPorts(faction, *Areas.Get(seaUID));
    if (ports.IsEmpty()) return;
    TRandomBag landings = ListLandings(faction, *Areas.Get(seaUID));
    int capacityLeft = capacity;
    while (!ports.IsEmpty() && !landings.IsEmpty() && capacityLeft > 0) {
        const TRegion& port = faction.Regions->At(ports.Draw(RemoveDrawn::Yes));
        if (port.NoNetStockLeft()) continue;
        const TRegion& landing = faction.Regions->At(landings.Draw(RemoveDrawn::Yes));
        if (&landing != &port) Ship(port, landing, capacity / 2, capacityLeft);
    }
    if (capacityLeft < capacity)
        faction.Events->AddMessage(
            News::SuppliesShipped, zoneUID,
            {GameSim->Regions->GetItem(zoneUID).Name, WriteFigure(capacity - capacityLeft), WriteFigure(capacity)});
}

void DistributeBySea() {
    LogDebug({"***** Sea Resupplying - Start *****"});
    for (TFaction* faction : *GameSim->Factions) {
        if (faction->IsTribal()) continue;
        for (int pool = 0; pool < faction->Trade.CommerceZones.Count(); ++pool) UseShippingPool(*faction, pool);
    }
    LogDebug({"***** Sea Resupplying - End *****"});
    DumpStocks({"Dumping supply stocks after Naval Resupply"});
}

// --- Decay

void DecaySupplyIn(TRegionCmn& region) {
    // Worked out once for each faction, before its first loss changes the sum that the percentage depends on.
    TDoubleList percents;
    auto percentFor = [&](const TFaction& faction) {
        if (!percents.HasKey(faction.UID))
            percents.Add(faction.UID, GameSim->Regions->GetSupplyDecay(region.UID, SupplyType::General, faction));
        return percents.GetValue(faction.UID);
    };
    for (TGroup* group : TListGroups(region.Groups))
        if (const int percent = percentFor(FactionOf(*group))) group->ApplySupplyDecay(percent);
    if (const TFaction* owner = GameSim->Regions->GetStructureOwner(region.UID))
        ChangeStock(region, SupplyType::General,
                    -Round(double(region.SupplyStock) * percentFor(*owner) / 100 * NumTurnsInRow));
}

} // namespace

bool CanWagonsBring(int lacking, const TRegion& view) {
    TFaction& nation = view.GetFaction();
    if (!DistributesSupply(nation) || !view.StocksBelowNeeds()) return false;
    struct TDepot {
        int Region, Spare;
    };
    std::vector<TDepot> depots;
    int inReach = 0;
    for (const int region : RegionDefs.GetRegionsList(view.UID, SupplyReachInLinks)) {
        if (region == view.UID || GetSender(region) != &nation) continue;
        const int spare = nation.Regions->At(region).GetNetStock(SupplyType::General);
        if (spare <= 0) continue;
        depots.push_back({region, spare});
        inReach += spare;
    }
    if (inReach < lacking) return false; // whatever the ways are like, which take long to find

    TSupplyService service(nation);
    if (!service.CanReceive(view)) return false;
    for (const auto& [region, spare] : depots) {
        if (service.CanSendFrom(region) && service.IsInTime(GameSim->Regions->GetItem(region), view.UID))
            lacking -= spare;
        if (lacking <= 0) return true;
    }
    return false;
}

bool THost::RenewSimpleSupply() {
    if (rulSupply != SupplyMode::Simple) return true;
    return Phase("RenewSimpleSupply", [] {
        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* view : faction->Regions->Snapshot()) view->RefreshSupplyCaches();
    });
}

bool THost::CheckSupplyProduction() {
    if (!StocksAreMoved()) return true;
    return Phase("CheckSupplyProduction", [] {
        DumpStocks({"Dumping initial supply stocks before production"});
        GameSim->Regions->AddRegionProduction();
        DumpStocks({"Dumping initial supply stocks after production"});
    });
}

bool THost::MakeSupplyDistribution() {
    constexpr int ProfilerSlot = 6;
    if (!StocksAreMoved()) return true;
    if (GameSim->IsTutorial) {
        LogPhaseStart("MakeSupplyDistribution");
        return true;
    }
    return Phase("MakeSupplyDistribution", [] {
        ProfilerStart(ProfilerSlot);
        for (TRegionCmn* region : *GameSim->Regions) {
            region->SupplyInfos.clear();
            region->SupplyListBuilt = false;
            region->SupplyWantSums = {};
            region->SupplyFlow = {};
        }
        DistributeByLand();
        DistributeBySea();
        for (const TRegionCmn* region : *GameSim->Regions) GameSim->Regions->CutExcessStocks(region->UID);
        for (const TFaction* faction : *GameSim->Factions) faction->Caches.MoveRegions.clear();
        ProfilerStop(ProfilerSlot, "MakeSupplyDistribution");
    });
}

bool THost::CheckSupplyDecay() {
    if (!rulSupplyDecay || !IsSupplyTurn()) return true;
    return Phase("CheckSupplyDecay", [] {
        for (TRegionCmn* region : *GameSim->Regions) DecaySupplyIn(*region);
    });
}
