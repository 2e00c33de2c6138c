// Noting for a replay what a faction sees of the world.
#include "factions/military/UKnowledge.h"
#include "forces/UForceRules.h"
#include "foundation/files/UBlockText.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "game/UReplay.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"

#include <chrono>

namespace {

constexpr double UnitsPerBullet = 5;

double DaysSince1899(const platform::DateTime& time) {
    using namespace std::chrono;
    const days whole = sys_days(year(time.Year) / time.Month / time.Day) - sys_days(year(1899) / December / 30);
    return whole.count() + (time.Hour + (time.Minute + time.Second / 60.0) / 60) / 24;
}

std::string StructuresTextOf(const TRegionCmn& region) {
    constexpr std::string_view Tag = "StrucList";
    TBlockWriter out;
    out.Begin(Tag);
    out.Line(region.UID);
    for (const TStructure* structure : region.Structures) {
        TStructure shown = *structure;
        shown.Style = shown.GetStyle(); // who watches has no nation to ask for it
        shown.Serialize(out);
    }
    out.End(Tag);
    return out.TakeBytes();
}

const std::string& NameOnTheMap(const TRegionCmn& region, const TFaction& faction) {
    for (const TStructure* place :
         {region.Structures.FindCity(), region.Structures.FindFort(), region.Structures.FindDepot()})
        if (place && place->Name != place->GetDef().Name) return place->Name;
    const TRegion* view = faction.Regions->Find(region.UID);
    return view ? view->Name : region.Name;
}

TRpRegion Record(const TRegionCmn& region, const TFaction& faction) {
    const TRegionCmns& regions = *GameSim->Regions;
    TRpRegion shot;
    shot.UID = region.UID;
    shot.OwnerDefUID = region.Owner ? region.Owner->DefUID : NoUID;
    shot.Weather = WeatherOfRegion(region.UID);
    shot.Hidden = regions.GetNeighbourhoodValue(region.UID, faction, ForceKind::Land) <= 0 &&
                  regions.GetNeighbourhoodValue(region.UID, faction, ForceKind::Naval) <= 0;
    shot.StructuresText = StructuresTextOf(region);
    if (region.Structures.FindCity()) {
        shot.ObjectiveHeld = regions.IsObjectiveHeld(faction, region.UID);
        shot.ObjectiveNotHeld = !shot.ObjectiveHeld && faction.IsObjectiveRegion(region.UID);
        const TFaction* holder = region.Structures.GetStructure(0)->Faction;
        shot.Capital = holder && holder->IsCapital(region.UID);
    }
    shot.Name = NameOnTheMap(region, faction);
    shot.Known = faction.IsRegionKnown(region.UID);
    shot.Development = region.Development;
    shot.CityStyle = region.CityStyle;
    shot.SpriteFacing = region.GetDef().SprFacing;
    shot.WSUProd = region.WSUProd;
    shot.SupplyStock = region.SupplyStock;
    shot.AmmoStock = region.AmmoStock;
    shot.ConscriptProd = region.ConsProd;
    return shot;
}

const TUnitDef* DefinitionOnCounter(const TGroup& group) {
    if (const TUnit* commander = group.GetCommanderUnit()) {
        const TUnit& first = *group.GetUnit(0);
        if (first.GetCombinedCount() > 0) return UnitDefs.TryGet(first.GetCombiUnitType());
        if (LeaderOnTop && group.IsLand()) return &commander->GetUnitDef();
    }
    return UnitDefs.TryGet(group.GetStrongestUnitDefUID(group.GetKind()));
}

TRpGroup Record(TGroup& group, const TFaction& viewer) {
    const TFaction& owner = Need(group.GetFaction(), "faction of the group");
    TRpGroup shot;
    shot.UID = group.UID;
    shot.Name = group.GetName();
    // The path is only read: whether anybody records the turn must not change it.
    const TCounterPos place =
        group.Path.Count() > 1 ? group.GetMovingPos(group.Path[1]) : TCounterPos{group.StartX, group.StartY};
    shot.X = place.X;
    shot.Y = place.Y;
    shot.RegionUID = group.StartSubSpace;
    if (const TUnitDef* def = DefinitionOnCounter(group)) shot.Picture = def->GetArmyOrFleetName();
    shot.StackedCount = group.Display.StackedCount;
    shot.Kind = group.GetKind();
    shot.OwnerDefUID = owner.DefUID;
    shot.InStructure = group.IsSheltered();
    if (viewer.GetStackVisibility(group) >= StackVisibility::Strength) shot.Strength = group.GetStrength();
    shot.HitsPercent = group.GetHitsPercent();
    shot.CohesionPercent = group.GetCohesionPercent();
    shot.SupplyPercent = group.GetSupplyPercent(SupplyType::General);
    shot.CommandPenalty = group.GetStackCmdPenaltyDefault();
    if (group.GetCommander()) shot.CommanderRank = group.GetCommanderRank();
    shot.Entrenchment = group.Entrenchment;
    shot.MaxRange = group.GetMaxRange();
    shot.ArtilleryUnits = group.CountUnitsOfSubTypes({SubType::Artillery});
    if (group.IsHQStack()) shot.Command = TRpGroup::Headquarters::HQ;
    if (group.IsGHQStack()) shot.Command = TRpGroup::Headquarters::GHQ;
    shot.OwnerUID = owner.UID;
    shot.Bullets = Round((group.CountLineUnits() + group.CountSupportUnits()) / UnitsPerBullet);
    return shot;
}

} // namespace

TReplayInfos TReplayInfos::OfThisTurn(const TFaction& faction) {
    return {.Created = DaysSince1899(platform::LocalTime()),
            .Turn = GameSim->CurrentTurn,
            .ScenarioName = GetLocalString(GameSim->Scenario.DisplayName),
            .FactionDefUID = faction.DefUID,
            .OffsetX = faction.Seat.ViewX,
            .OffsetY = faction.Seat.ViewY,
            .Lock = faction.Slots[Slot::GamePassword]};
}

void TReplayItem::NoteBattles(const TRegionCmn& region, const TFaction& faction) {
    const auto isOwn = [&](const TBattleItem& report) { return report.FactionUID == faction.UID; };
    const bool took = std::any_of(region.BattleItems.begin(), region.BattleItems.end(), isOwn);
    for (const TBattleItem& report : region.BattleItems)
        if (!took || isOwn(report)) BattleTexts.push_back(report.Text);
}

void TReplayItem::TakeShot(int day, const TFaction& faction) {
    Day = day;
    int regionUID = NoUID;
    try {
        for (const TRegionCmn* region : *GameSim->Regions) {
            regionUID = region->UID;
            if (Regions.emplace_back(Record(*region, faction)).Hidden) continue;
            for (TGroup* group : region->Groups)
                if (!group->IsEmpty() && KnowsOfForce(faction, *group)) Groups.push_back(Record(*group, faction));
            NoteBattles(*region, faction);
        }
    } catch (const std::exception& failure) {
        LogMsg({"TReplayItem.TakeShot", "Exception caught:", failure.what(), "Day:", day, "Faction:", faction.GetName(),
                "RegionCmn:", regionUID},
               Error);
    }
}
