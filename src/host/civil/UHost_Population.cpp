// Cities grow with their people; the people grow, change their class and move to where there is work.
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UMerchandise.h"
#include "rules/UTerrainTypes.h"
#include "world/regions/UPopularMood.h"

#include <cmath>

namespace {

using namespace SocialClass;

// --- Cities

/// The level of city that the region's people support.
int GetSupportedLevel(const TRegionCmn& region) {
    int people = region.GetWeightedPopulation();
    if (const TStructure* harbor = region.Structures.FindHarbor())
        people = ApplyPercent(people, harbor->Level * stcHarborModPop);
    people = PercentOf(people, region.Development);

    int level = 0;
    while (level + 1 < CountOf(CityPop) && CityPop[level + 1] <= people) ++level;
    return level;
}

/// What transport leaves of the yields around a town, by region. A town of some size gathers the traffic of its region
/// and of those next door, which may have had better roads elsewhere.
std::map<int, int> GetTransportAround(const TRegionCmn& town) {
    std::map<int, int> percents;
    const auto note = [&](int uid) {
        const TRegionCmn* region = GameSim->Regions->Fetch(uid);
        if (!region || !region->Owner || rulEconomyMode != RuleMode::Advanced) return;
        for (const TStructure* works : region->Structures)
            if (works->Faction == region->Owner && !works->IsExclusive()) {
                percents[uid] = works->GetOwnerTransportCoeff(); // the same for all
                break;
            }
    };
    note(town.UID);
    for (const TRegionLink& link : town.GetDef().Links) note(link.UID);
    return percents;
}

void TellOfOtherRoads(const TRegionCmn& town, const TStructure& city, const std::map<int, int>& before) {
    for (const auto& [uid, now] : GetTransportAround(town))
        if (const TRegionCmn& region = GameSim->Regions->GetItem(uid); now != before.at(uid))
            region.Owner->Events->AddMessage(News::TownChangesRoads, uid,
                                             {city.Name, region.Name, Concat(now), Concat(before.at(uid))});
}

void ResizeCity(const TRegionCmn& region, TStructure& city, int supported) {
    const int before = city.Level;
    const bool grows = before < supported;
    if (before == supported || (grows ? before >= stcCityMaxLevel : before <= 1)) return;
    if (!RollChance(std::abs(supported - before) * (grows ? stcCityPopGrowth : stcCityPopShrink))) return;

    const std::map<int, int> transport = GetTransportAround(region);
    city.SetLevel(before + (grows ? 1 : -1));
    if (city.Level == before) return; // as large as its kind can be
    THost::Log({"CheckCityDynamic", city.Name, "in", region.UID, region.Name,
                grows ? "has gained a level and is now level" : "has lost a level and is now level", city.Level});
    if (city.Faction && (grows || region.IsPillaged()))
        city.Faction->Events->MakeCityDynamicEvent(grows ? CityChange::Growth : CityChange::Shrink, city.Name,
                                                   region.UID, city.Level);
    TellOfOtherRoads(region, city, transport);
}

void FoundCity(const TRegionCmn& region, TFaction& founder) {
    const TStrucDef* def = StrucDefs.GetCity();
    if (!def) return;
    TStructures& structures = founder.Regions->At(region.UID).Structures;
    TStructureStruc record = InitStructureStruc(def->UID, founder.UID);
    record.Name = region.CityName.empty() ? region.Name : region.CityName;
    auto made = TStructure::Create(&structures, record);
    TStructure* city = made ? structures.AddStruc(std::move(made)) : nullptr;
    if (!city) return;
    city->SetLevel(def->MinCityLvl);
    founder.Events->MakeCityDynamicEvent(CityChange::Created, city->Name, region.UID, city->Level);
}

void AdjustCity(TRegionCmn& region) {
    const int supported = GetSupportedLevel(region);
    if (TStructure* city = region.Structures.FindCity()) return ResizeCity(region, *city, supported);
    TFaction* controller = supported > 0 ? region.Owner : nullptr;
    if (controller && RollChance(stcCityPopGrowth * supported)) FoundCity(region, *controller);
}

// --- Growth

/// Idle capital goes into whatever the world is shortest of.
void LetBusinessmenEmerge() {
    const TMerchandise* rarest = Merchandises.TryGet(GameSim->Factions->GetRarestTradedMerchandise());
    if (!rarest || rulEconomyMode < RuleMode::Advanced) return;
    for (TFaction* faction : *GameSim->Factions) {
        const int invested = faction->IsTribal() ? 0 : faction->GetBusinessmenCapital();
        if (invested <= 0) continue;
        const int quantity = Round(std::sqrt(invested) + std::int64_t{GameSim->CurrentTurn} * faction->UID % 10);
        faction->SetCapital(faction->GetCapital() - invested);
        faction->ChangeResource(rarest->UID, quantity);
        faction->Events->AddMessage(News::CompanyFounded, NoUID,
                                    {WriteFigure(quantity), rarest->Name, WriteFigure(invested)});
    }
}

void GrowPopulation(TRegionCmn& region) {
    const TFaction* faction = GameSim->Regions->GetDominantHostileFaction(region.UID);
    if (!faction) return;
    const double rate = faction->Regions->At(region.UID).GetGrowthRate();
    const int total = region.GetPopTotal();
    const int change = RandomRound(total * rate / 100);
    if (change == 0) return;
    THost::Log({"Population Variation in region", region.UID, region.Name, ":", change, "Prev Total:", total,
                "Growth Rate:", FormatFixed(rate, 2), "%"});
    region.ChangePop(change);
}

// --- Social mobility

/// How many more of each class the region has room for; below 0 it has too many.
TClassValues GetVacancies(const TRegionCmn& region, const TFaction& controller) {
    TClassValues room{};
    room[Upper] = region.GetUpperMobilityCap(KeyRegion{controller.Regions->At(region.UID).IsKeyRegion()});
    for (int socialClass : {Peasants, Workers, Middle}) room[socialClass] = region.GetClassNeeds(socialClass);
    for (int socialClass : {Peasants, Workers, Middle, Upper}) room[socialClass] -= region.Pop[socialClass];
    return room;
}

/// A budget is a chance in percent, of which each try uses up 100.
bool TriesAgain(int roll, double& budget) {
    budget -= 100;
    return roll <= budget - 100;
}

class TMobility {
public:
    TMobility(TRegionCmn& region, const TFaction& controller)
        : Region(region), Controller(controller), Room(GetVacancies(region, controller)) {}

    void Run() {
        const TClassValues& pop = Region.Pop;
        if (pop[Upper] > pop[Aristos]) MoveOne(Upper, Aristos, IfEducated(Modifier::UpperToAristos));
        if (pop[Aristos] > 0 && Room[Upper] > 0 && MoveOne(Aristos, Upper, Chance(Modifier::AristosToUpper)))
            --Room[Upper];
        if (Room[Upper] > 0 && pop[Middle] > pop[Upper] && Room[Middle] <= 0)
            MoveOne(Middle, Upper, IfEducated(Modifier::MiddleToUpper));
        if (Room[Middle] > 0 && pop[Workers] > pop[Middle] && Room[Workers] <= 0)
            MoveOne(Workers, Middle, IfEducated(Modifier::WorkersToMiddle));

        if (Room[Peasants] > 0 && Room[Workers] < 0)
            MoveMany(Workers, Peasants, Chance(Modifier::WorkersToPeasants) * Room[Peasants]);
        if (Room[Workers] > 0 && Room[Peasants] < 0)
            MoveMany(Peasants, Workers, IfEducated(Modifier::PeasantsToWorkers, Room[Workers]));
        if (Room[Workers] > 0) MoveMany(Serviles, Workers, IfEducated(Modifier::ServilesToWorkers, Room[Workers]));
        if (Room[Peasants] > 0) MoveMany(Serviles, Peasants, Chance(Modifier::ServilesToPeasants) * Room[Peasants]);
    }

private:
    double Chance(int modifier) const { return Controller.FM_GetFacModValue(modifier); }
    int IfEducated(int modifier, int places = 1) const {
        return Round(Chance(modifier) * places * Region.Education / 100);
    }

    void Move(int from, int to) {
        static constexpr std::string_view Names[] = {"Serviles",     "Peasants",    "Workers",
                                                     "Middle-Class", "Upper-Class", "Aristocrat"};
        Region.SetPop(from, Region.Pop[from] - 1);
        Region.SetPop(to, Region.Pop[to] + 1);
        THost::Log({"Social Class change in", Region.UID, Region.Name, Concat(Names[to], " gained 1"), Region.Pop[to],
                    Concat(Names[from], " lost 1"), Region.Pop[from]});
    }

    bool MoveOne(int from, int to, double chance) {
        const bool moves = RollChance(chance);
        if (moves) Move(from, to);
        return moves;
    }

    void MoveMany(int from, int to, double budget) {
        while (Region.Pop[from] > 0) {
            const int roll = Dice(100);
            if (roll <= budget) Move(from, to);
            if (!TriesAgain(roll, budget)) break;
        }
    }

    TRegionCmn& Region;
    const TFaction& Controller;
    TClassValues Room;
};

// --- Migration

struct TMigrants {
    int Class, Emigration, Immigration;
    const char* Caption;
};

constexpr TMigrants Migrants[] = {
    {Upper, Modifier::EmigrationUpper, Modifier::ImmigrationUpper, "New Upper-Class count:"},
    {Middle, Modifier::EmigrationMiddle, Modifier::ImmigrationMiddle, "New Middle-Class count:"},
    {Workers, Modifier::EmigrationWorkers, Modifier::ImmigrationWorkers, "New Worker-Class count:"},
    {Peasants, Modifier::EmigrationPeasants, Modifier::ImmigrationPeasants, "New Peasant-Class count:"},
};

struct THome {
    THome(TRegionCmn& region, const TFaction& controller)
        : Region(region), Controller(controller), Room(GetVacancies(region, controller)) {}

    TRegionCmn& Region;
    const TFaction& Controller;
    TClassValues Room;
};

void Migrate(const TMigrants& who, THome& from, THome& to) {
    int& crowding = from.Room[who.Class];
    int& room = to.Room[who.Class];
    if (room <= 0) return;
    const double chance =
        from.Controller.FM_GetFacModValue(who.Emigration) + to.Controller.FM_GetFacModValue(who.Immigration);
    double budget = chance * room;
    while (crowding < 0 && room >= 0 && from.Region.Pop[who.Class] > 0) {
        const int roll = Dice(100);
        if (roll <= budget) {
            from.Region.SetPop(who.Class, from.Region.Pop[who.Class] - 1);
            to.Region.SetPop(who.Class, to.Region.Pop[who.Class] + 1);
            THost::Log({"Population migration from", from.Region.UID, from.Region.Name, "to", to.Region.UID,
                        to.Region.Name, who.Caption, to.Region.Pop[who.Class]});
        }
        ++crowding;
        --room;
        if (!TriesAgain(roll, budget)) break;
    }
}

void Emigrate(TRegionCmn& region, const TFaction& controller) {
    THome home(region, controller);
    if (std::none_of(home.Room.begin(), home.Room.end(), [](int room) { return room < 0; })) return;

    const TRegionLinks& links = region.GetDef().Links;
    TRandomBag ways;
    for (int index = 0; index < links.Count(); ++index) ways.Add(index);
    while (!ways.IsEmpty()) {
        const TRegionLink& link = links.Get(ways.DrawOnce());
        TRegionCmn* neighbour = GameSim->Regions->Fetch(link.UID);
        if (!neighbour || link.Kind == Terrain::BarredCrossing || RegionDefs.IsWaterRegion(link.UID)) continue;
        const TFaction* host = neighbour->Owner;
        if (!host || host->IsEnemyOf(controller)) continue;
        THome abroad(*neighbour, *host);
        for (const TMigrants& who : Migrants) Migrate(who, home, abroad);
    }
}

} // namespace

bool THost::CheckCityDynamic() {
    if (!IsSocietyAlive(stcPopDynamicFreq) || !IsTurnOfPeriod(stcPopDynamicFreq)) return true;
    return Phase("CheckCityDynamic", [] {
        for (TRegionCmn* region : *GameSim->Regions) AdjustCity(*region);
    });
}

bool THost::CheckPopulationDynamic() {
    if (!IsSocietyAlive(stcPopDynamicFreq)) return true;
    if (!QuietPhase("CheckPopulationDynamic", LetBusinessmenEmerge)) return false;
    if (!IsTurnOfPeriod(stcPopDynamicFreq)) return true;
    return Phase("CheckPopulationDynamic", [] {
        ForEachLandRegion("Population Variation, Region ", GrowPopulation);
        ForEachControlledRegion("Social Mobility Region ", [](TRegionCmn& region, const TFaction& controller) {
            TMobility(region, controller).Run();
        });
        ForEachControlledRegion("Emigration Checks, Region ", Emigrate);
    });
}
