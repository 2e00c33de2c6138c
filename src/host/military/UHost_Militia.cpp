// Militia that comes and goes by itself: raised by the loyalty of its home area, and dismissed once a year.
#include "host/military/UMilitaryPhase.h"
#include "script/UScriptEngine.h"
#include "world/map/UArea.h"

#include <map>

namespace {

/// TUnitDef::AutoRaise: what makes men take up arms.
namespace RaiseRule {
enum : int { None = -1, Militia, Reserves, Volunteers, Partisans, Loyalists, CityLoyalists };
}

constexpr int PercentPerAbilityLevel = 5;
constexpr int DesertionPercent = 125; ///< of the chance, for each hardship
constexpr int MaxHomeGarrison = 2;

/// The regions of an area with victory points and a city, by who holds them.
struct TCityCount {
    int Friendly = 0, Enemy = 0;
};

TCityCount CountCities(const TArea& area, const TFaction& faction) {
    const TCityCount cities{CountOf(GameSim->Regions->GetFriendlyCitiesInArea(area.UID, OnlyVPHeld::Yes, faction.UID)),
                            CountOf(GameSim->Regions->GetEnemyCitiesInArea(area.UID, OnlyVPHeld::Yes, faction.UID))};
    LogDebug({"Friendly VP in Area", area.Name, ":", cities.Friendly});
    LogDebug({"Enemy VP in Area", area.Name, ":", cities.Enemy});
    return cities;
}

// --- Raising

bool IsRaisingTurn() {
    const int turn = GameSim->CurrentTurn % NonZero(TurnsPerYear);
    switch (TurnsPerYear) {
    case 12: return turn == 1 || turn == 6;
    case 24: return turn == 3 || turn == 14;
    case 48: return turn == 5 || turn == 25;
    default: return true;
    }
}

int PatriotBonus(const TArea& area, const TFaction& faction) {
    const TSubUnit* patriot = GameSim->Regions->GetLeaderByAbiInArea(area.UID, faction.UID, AbilityKind::HomeBonus);
    if (!patriot) return 0;
    const TAbiSubU* ability = patriot->GetBestAbility(Appliance::Leader, AbilityKind::HomeBonus);
    if (!ability) THost::Log({"While checking leader value: erroneous logic"});
    const int base = ability ? ability->Def->GetParam0() : 0;
    return base == 0 ? 0 : base + (ability->Value - 1) * PercentPerAbilityLevel;
}

/// How things stand for a faction in an area.
class TMood {
public:
    TMood(const TArea& area, const TFaction& faction)
        : EnemyPower(GameSim->Regions->GetEnemyPowerInRegions(area, faction.UID, UsualFixedWeights, AnyKind)),
          AlliedPower(GameSim->Regions->GetAlliedPowerInRegions(area, faction.UID, UsualFixedWeights, AnyKind)),
          Cities(CountCities(area, faction)), People(GameSim->Regions->GetLoyaltyPoints(area.UID)),
          Patriot(PatriotBonus(area, faction)) {}

    /// The percent of the allowed units that turn out.
    int TurnOut(int rule) const {
        const int percent = ByRule(rule);
        if (percent <= 0 || Patriot == 0) return percent;
        LogDebug({"Patriotic leader in area", "base adjusted by", Patriot});
        return percent + Patriot;
    }

private:
    int ByRule(int rule) const {
        switch (rule) {
        case RaiseRule::Militia: return ByInvasion({.Occupied = 12, .Losing = 25, .Holding = 37, .Quiet = 25});
        case RaiseRule::Volunteers: return ByInvasion({.Occupied = 10, .Losing = 30, .Holding = 40, .Quiet = 50});
        case RaiseRule::Reserves: return OfReserves();
        case RaiseRule::Partisans: return ByLoyalty() + PartisansByCities() + PartisansByPower();
        case RaiseRule::Loyalists:
        case RaiseRule::CityLoyalists: return ByLoyalty() + LoyalistsByCities() + LoyalistsByPower();
        default: return 0;
        }
    }

    bool IsOccupied() const { return Cities.Enemy > 0 && Cities.Friendly == 0; }
    bool IsFree() const { return Cities.Enemy == 0 && Cities.Friendly > 0; }

    struct TPercents {
        int Occupied, Losing, Holding, Quiet;
    };
    int ByInvasion(TPercents percents) const {
        if (IsOccupied()) return People.Loyal < People.Disloyal ? 0 : percents.Occupied;
        if (Cities.Enemy > 0) return Cities.Enemy > Cities.Friendly ? percents.Losing : percents.Holding;
        if (EnemyPower == 0) return percents.Quiet;
        return IsFree() ? 50 : 100;
    }

    int OfReserves() const {
        if (AlliedPower == 0) return 50;
        if (Cities.Enemy > Cities.Friendly) return IsOccupied() ? 40 : 30;
        return Cities.Friendly > Cities.Enemy ? 20 : 100;
    }

    int ByLoyalty() const {
        if (People.Loyal < People.Disloyal) return 3 * People.Loyal < People.Disloyal ? -40 : -20;
        return 3 * People.Disloyal < People.Loyal ? 40 : 20;
    }

    int PartisansByCities() const {
        if (IsFree()) return -10;
        if (IsOccupied()) return 40;
        if (3 * Cities.Friendly < Cities.Enemy) return 30;
        return Cities.Enemy > Cities.Friendly ? 20 : 0;
    }

    int PartisansByPower() const {
        if (3 * AlliedPower < EnemyPower || 3 * EnemyPower < AlliedPower) return -10;
        return AlliedPower < EnemyPower ? 20 : 0;
    }

    int LoyalistsByCities() const {
        if (IsFree()) return 30;
        if (IsOccupied()) return -90;
        return 3 * Cities.Friendly < Cities.Enemy ? -30 : 0;
    }

    int LoyalistsByPower() const {
        if (3 * AlliedPower < EnemyPower) return -40;
        return AlliedPower < EnemyPower ? -20 : 0;
    }

    int EnemyPower, AlliedPower;
    TCityCount Cities;
    TLoyaltyPoints People;
    int Patriot;
};

TRegion* FindMusterRegion(TFaction& faction, const TUnitDef& def) {
    if (def.AutoRaise == RaiseRule::Partisans)
        return TScriptEngine::SelectRegionInArea(faction, def.Area, "WildTerrains;NotEnemy");

    std::vector<std::string_view> filters{"OwnedVPCities;NotEnemy", "OwnedCities;NotEnemy;Squared"};
    if (def.AutoRaise == RaiseRule::Reserves) filters.pop_back();
    if (def.AutoRaise == RaiseRule::CityLoyalists) filters = {"OwnedVPCities;NotEnemy;Squared"};
    for (int area : {def.Area, def.AltArea})
        for (std::string_view filter : filters)
            if (TRegion* region =
                    Areas.IsArea(area) ? TScriptEngine::SelectRegionInArea(faction, area, filter) : nullptr)
                return region;
    return nullptr;
}

class TLevy {
public:
    explicit TLevy(TFaction& faction) : Faction(faction), Serving(faction.GetAllUnits()) {}

    void Run() {
        BookStocks(Faction, Stat::ChangeByAutoRaise, -1);
        for (const TUnitDef* def : UnitDefs)
            if (def->AutoRaise != RaiseRule::None && def->ForcePool != 0) Raise(*def, RollNumber(*def));
        BookStocks(Faction, Stat::ChangeByAutoRaise, +1);
        Arrivals.TellOwner(Faction);
    }

private:
    int RollNumber(const TUnitDef& def) {
        int allowed = Faction.GetAutoRaiseMax(def.UID), poolPercent = 100;
        if (allowed != 0 && def.ForcePool > 0) {
            const int serving = CountWhere(Serving, [&](TUnit* unit) { return unit->UnitType == def.UID; });
            allowed = std::min(allowed, std::max(0, def.ForcePool - serving));
            poolPercent = RandomRound(100.0 * (def.ForcePool - std::min(serving, def.ForcePool - 1)) / def.ForcePool);
        }
        if (allowed == 0) return 0;
        if (!Areas.IsArea(def.Area)) {
            THost::Log({"Unknown area for unit", def.UID, def.Name, "Area ID", def.Area});
            return 0;
        }
        const TArea& area = *Areas.Get(def.Area);
        const int turnOut = Moods.try_emplace(area.UID, area, Faction).first->second.TurnOut(def.AutoRaise);
        LogDebug({"AutoRaise coeff in Area", area.Name, "for", Faction.GetName(), def.Name, turnOut,
                  "%:", "PoolCoeff:", poolPercent, "MaxNb:", allowed});
        return RandomRound(1.0 * allowed * turnOut / 100 * poolPercent / 100);
    }

    void Raise(const TUnitDef& def, int count) {
        constexpr int MostInOneTurn = 256;
        TGroup* group = nullptr;
        for (count = std::min(count, MostInOneTurn); count > 0; --count) {
            TRegion* region = FindMusterRegion(Faction, def);
            if (!region) return;
            LogDebug({"Region", region->Name, "will be used for UnitDef", def.Name});
            if (!group || group->StartSubSpace != region->UID) group = &RaiseGroup(*region, def.GetKind());
            const TUnit& unit = RaiseUnit(*group, def.UID);
            Arrivals.Add(unit, region->UID);
            LogDebug({"Raising", Faction.GetName(), " - ", unit.GetName(), "in region", region->Name});
        }
    }

    TFaction& Faction;
    const std::vector<TUnit*> Serving;
    std::map<int, TMood> Moods; ///< by area
    TArrivals Arrivals;
};

// --- Dismissal

class TDismissal {
public:
    explicit TDismissal(TFaction& faction) : Faction(faction) {}

    void Consider(TUnit& unit) {
        if (unit.HasLeader()) return;
        if (unit.GetUnitDef().HasAttribute("*Mobilize*") && Faction.IsAtPeaceAndSafe()) return Demobilize(unit);
        const int baseChance = Faction.GetAutoRaiseDismiss(unit.UnitType);
        if (baseChance < 1) return;

        const TSubUnit* commander = unit.GetParentGroup()->GetCommander();
        const int discipline = commander ? DisciplineOf(*commander) : 0;
        const int chance = Trunc(LongingForHome(unit, baseChance)) + discipline;
        if (Dice(100) > chance) return;
        if (commander) LogDebug({"Dismissal reduction from", commander->GetName(), "Coefficient (%)", discipline});
        LogDebug({"Dismissing", unit.GetDisplayName(), "in region", unit.GetParentGroup()->GetStartRegionName(),
                  "% chance:", chance});
        SendHome(unit);
    }

private:
    static int DisciplineOf(const TSubUnit& commander) {
        const TAbiSubU* ability = commander.GetBestAbility(Appliance::Leader, AbilityKind::Discipline);
        return ability && ability->Def->GetParam0() != 0 ? -(ability->Value - 1) * PercentPerAbilityLevel : 0;
    }

    static bool GuardsItsHome(const TGroup& group, const TArea& home) {
        return home.ContainsRegion(group.StartSubSpace) && group.IsSheltered() && RecordOf(group).VP > 0 &&
               group.CountUnitsOfSubTypes({SubType::Militia}) <= MaxHomeGarrison;
    }

    double LongingForHome(const TUnit& unit, double chance) {
        if (!unit.IsSupplied()) chance = chance * DesertionPercent / 100;
        if (!Areas.IsArea(unit.GetUnitDef().Area)) return chance;
        const TArea& home = *Areas.Get(unit.GetUnitDef().Area);
        if (!Cities.contains(home.UID)) Cities[home.UID] = CountCities(home, Faction);
        if (Cities[home.UID].Enemy > Cities[home.UID].Friendly) chance = chance * DesertionPercent / 100;
        return GuardsItsHome(*unit.GetParentGroup(), home) ? 0 : chance;
    }

    void Demobilize(TUnit& unit) {
        for (const TSubUnit* element : unit.Elements) {
            Faction.SetConscripts(Faction.GetConscripts() + element->GetModel().Cost.Conscripts);
            Faction.SetOfficers(Faction.GetOfficers() + element->GetModel().Cost.Officers);
        }
        SendHome(unit);
    }

    void SendHome(TUnit& unit) {
        Faction.Events->MakeUnitDismissedEvent(unit.GetDisplayName(), unit.GetParentGroup()->StartSubSpace);
        DismissUnit(unit);
    }

    TFaction& Faction;
    std::map<int, TCityCount> Cities; ///< by area
};

} // namespace

bool THost::CheckAutoRaise() {
    if (!IsRaisingTurn()) return true;
    if (!rulSimpleLoyalty) {
        Log({"THost.CheckAutoRaise", "Autoraise can only work with Simple Loyalty, exiting"},
            sysIsPrototype ? Warning : Reporting);
        return true;
    }
    return Phase("CheckAutoRaise", [] {
        for (TFaction* faction : *GameSim->Factions)
            if (faction->Military.AutoRaiseOn != 0) TLevy(*faction).Run();
    });
}

bool THost::CheckAutoDismiss() {
    if (GameSim->CurrentTurn % NonZero(TurnsPerYear) != 0) return true;
    return NamedPhase({"CheckAutoDismiss", "CheckAutoDismiss", "  CheckAutoDismiss"}, [] {
        for (TFaction* faction : *GameSim->Factions) {
            TDismissal dismissal(*faction);
            for (TUnit* unit : LastToFirst(faction->GetAllUnits())) dismissal.Consider(*unit);
        }
    });
}
