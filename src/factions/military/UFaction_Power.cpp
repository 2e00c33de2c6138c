// How strong a faction's forces are, and the order of battle that its history keeps turn by turn.
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "forces/groups/UGroup.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDef.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

namespace {

constexpr int Majority = 50; ///< of control or loyalty

void AddPower(TFaction::TPower& totals, const TUnit& unit, int power) {
    const int unitClass = unit.GetMainClass();
    (unitClass == ModelClass::Naval ? totals.Naval : totals.LandAir) += power;
    if (unitClass == ModelClass::Ground) totals.Ground += power;
    if (unitClass == ModelClass::Air) totals.Air += power;
}

/// The statistics from Stat::LandPower to Stat::ReplacementEntries, as they stand now.
class TOrderOfBattle {
public:
    explicit TOrderOfBattle(const TFaction& faction) : Front(faction.GetFrontRegions()) {
        for (const TRegion* view : faction.Regions->Snapshot()) CountRegion(*view);
        for (const TGroup* group : faction.Groups) {
            const TRegion* view = group->pStartRegion();
            if (!view) continue;
            if (group->IsLand()) CountArmy(*group, *view);
            for (const TUnit* unit : group->Units)
                if (unit->Count() > 0) CountUnit(*unit, *view);
        }

        Of(Stat::Elements) = Of(Stat::ElementsInLoyalRegions) + Of(Stat::ElementsInHostileRegions);
        Of(Stat::SupplyPerElement) = Supply / std::max(1, Of(Stat::Elements));
        Of(Stat::AmmoPerElement) = Ammo / std::max(1, Of(Stat::Elements));
        Of(Stat::ReplacementEntries) = faction.CountReplacementEntries(ReplacementList::Current);
    }

    void Store(TFactionHistory& history) {
        constexpr std::pair<int, int> RunsInSavedOrder[] = {
            {Stat::LandPower, Stat::RaiderShips},
            {Stat::ReplacementEntries, Stat::ReplacementEntries},
            {Stat::Elements, Stat::ElementsInHostileRegions},
            {Stat::LandLeadersRank1, Stat::NavalLeadersRank3},
            {Stat::SupplyPerElement, Stat::HarborLevels},
            {Stat::ControlledRegions, Stat::LoyalRegions},
        };
        for (const auto& run : RunsInSavedOrder)
            for (int stat = run.first; stat <= run.second; ++stat)
                history.SetOverTurnsData(stat, GameSim->CurrentTurn, Of(stat), Overwrite::Yes);
    }

    TFaction::TPower Power;

private:
    int& Of(int stat) { return Values[stat - Stat::LandPower]; }

    void CountRegion(const TRegion& view) {
        const auto levelOf = [](const TStructure* structure) { return structure ? structure->Level : 0; };
        Of(Stat::HarborLevels) += levelOf(view.FindHarbor());
        Of(Stat::CityLevels) += levelOf(view.FindCity());
        Of(Stat::FortLevels) += levelOf(view.FindFort());
        Of(Stat::DepotLevels) += levelOf(view.FindDepot());
        if (view.Control >= Majority) {
            ++Of(Stat::ControlledRegions);
            if (view.GetLoyalty() >= Majority) ++Of(Stat::LoyalRegions);
        }
        if (view.FindCityScape()) {
            Supply += view.GetCmn().SupplyStock;
            Ammo += view.GetCmn().AmmoStock;
        }
    }

    void CountArmy(const TGroup& group, const TRegion& view) {
        if (view.HarborOperating && view.SumTransportCapacity(OnlyInCommerceZone::No) > 0)
            Of(Stat::EmbarkableStrength) += group.GetStrength();
        if (IsAtTheFront(view)) Of(Stat::FrontStrength) += group.GetStrength();
        Of(Stat::Men) += group.GetMenCount();
        Of(Stat::Horses) += group.GetHorsesCount();
        Of(Stat::Guns) += group.GetGunsCount();
        Supply += group.GetTotalCurrentSupplies(SupplyType::General);
        Ammo += group.GetTotalCurrentSupplies(SupplyType::Ammo);
    }

    void CountUnit(const TUnit& unit, const TRegion& view) {
        Of(view.GetLoyalty() >= Majority ? Stat::ElementsInLoyalRegions : Stat::ElementsInHostileRegions) +=
            unit.Count();
        if (const TSubUnit* leader = unit.GetLeader()) {
            const int rank = leader->GetLeaderRank();
            if (rank >= 1 && rank <= TSubUnit::MaxLeaderRank)
                ++Of((leader->IsLandLeader() ? Stat::LandLeadersRank1 : Stat::NavalLeadersRank1) + rank - 1);
        }

        const int power = unit.GetPower();
        AddPower(Power, unit, power);
        if (unit.GetKind() == ForceKind::Land) {
            Of(Stat::LandPower) += power;
            return;
        }
        Of(Stat::NavalPower) += power;
        if (view.HasBlockadedHarbor()) Of(Stat::BlockadedNavalPower) += power;
        CountShips(unit);
    }

    void CountShips(const TUnit& unit) {
        const auto isMostly = [&](const TCodeSet& families) {
            const int count = unit.CountElementsOfFamilies(families);
            return count > 0 && count >= unit.Count() / 2;
        };
        const int ships = unit.GetShipCount();
        if (unit.GetTransportCapacity() > 0) Of(Stat::TransportShips) += ships;
        if (unit.CountMatchingFilter(CommerceShipTag) > 0) Of(Stat::CommerceShips) += ships;
        if (isMostly({Family::HeavyWarship, Family::HeavyCoastalShip, Family::Carrier}))
            Of(Stat::HeavyShips) += ships;
        else if (isMostly({Family::RaiderShip, Family::Submarine}))
            Of(Stat::RaiderShips) += ships;
        else
            Of(Stat::LightShips) += ships;
    }

    /// In a front region, or in a safe one right behind it.
    bool IsAtTheFront(const TRegion& view) const {
        if (Front.Contains(view.UID)) return true;
        const TRegionLinks& links = view.GetDef().Links;
        return view.Control >= Majority && std::any_of(links.begin(), links.end(), [&](const TRegionLink& link) {
                   return Front.Contains(link.UID);
               });
    }

    const TIntList& Front;
    std::array<int, Stat::ReplacementEntries - Stat::LandPower + 1> Values{};
    int Supply = 0, Ammo = 0;
};

} // namespace

void TFaction::CalcPowerValues() {
    Power = {};
    for (const TGroup* group : Groups)
        for (const TUnit* unit : group->Units) AddPower(Power, *unit, unit->GetPower());
}

int TFaction::TPower::Of(int strengthKind, const char* operation) const {
    switch (strengthKind) {
    case StrengthKind::All: return Ground + Air + Naval;
    case StrengthKind::Ground: return Ground;
    case StrengthKind::Air: return Air;
    case StrengthKind::Naval: return Naval;
    }
    LogMsg({operation, "Erroneous entry parameter.", strengthKind}, Error);
    return 0;
}

std::string TFaction::TPower::Text() const {
    return Concat(LandAir, '|', Naval, '|', Ground, '|', Air);
}

void TFaction::LoadPowerValues() {
    Fields totals(Slots[Slot::PowerTotals]);
    for (int* total : {&Power.LandAir, &Power.Naval, &Power.Ground, &Power.Air}) *total = totals.NextInt();
}

void TFaction::CalcPowerAndOOBHistory() {
    TOrderOfBattle orderOfBattle(*this);
    Power = orderOfBattle.Power;
    // Turn files leave out the forces that a player may not see, so they carry the totals.
    if (sysNFS) Slots[Slot::PowerTotals] = Power.Text();
    orderOfBattle.Store(*History);
}
