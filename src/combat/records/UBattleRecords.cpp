// Noting what happens in a battle in the summaries of both sides and in the events of the round.
#include "combat/records/UBattleRecords.h"

#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "world/views/URegion.h"

void CountFor(TFaction& faction, TFaction* opponent, int TSideSummary::* counter, int amount) {
    faction.Battle.Summary->Own.*counter += amount;
    if (opponent) opponent->Battle.Summary->Enemy.*counter += amount;
}

void CountForces(TSideSummary& side, const TGroup& group) {
    for (const TSubUnit* element : group.Elements()) side.StartElements.AddOne(element->ModelUID);
    TForceTotals& totals = side.StartTotals;
    side.StartMen = totals.Men += group.GetMenCount();
    side.StartHorses = totals.Horses += group.GetHorsesCount();
    side.StartGuns = totals.Guns += group.GetGunsCount();
    totals.Planes += group.GetPlanesCount();
    totals.Armoured += group.GetArmouredCount();
    totals.Vehicles += group.GetVehiclesCount();
    totals.Ships += group.GetShipCount();
}

void CountReserve(const TGroup& group) {
    const TFaction* owner = group.GetFaction();
    for (TFaction* faction : *GameSim->Factions) {
        if (faction->IsAllyOf(owner)) CountForces(faction->Battle.Summary->Own, group);
        if (faction->IsEnemyOf(owner)) CountForces(faction->Battle.Summary->Enemy, group);
    }
}

void CountLoss(TFaction& faction, TFaction& opponent, int modelUID, int range) {
    const TLossKind kind = IsAssault(range) ? TLossKind::Assault : TLossKind::Fire;
    faction.Battle.Summary->AddOwnLoss(modelUID, kind);
    opponent.Battle.Summary->AddEnemyLoss(modelUID, kind);
}

void CountForUnit(TFaction& faction, const TUnit& unit, TFaction& opponent, int round, TUnitTotal kind, int value) {
    faction.Battle.Summary->Log.AddUnitTotal(unit, round, TRecordSide::Own, kind, value);
    opponent.Battle.Summary->Log.AddUnitTotal(unit, round, TRecordSide::Enemy, kind, value);
}

void CountMaterialLost(TFaction& faction, TFaction& opponent, const TModel& model, int hits) {
    faction.Victory.LossPoints += model.MenPerHit * hits;
    faction.Battle.Summary->AddOwnLosses(hits, model);
    opponent.Battle.Summary->AddEnemyLosses(hits, model);
}

void CountSurrender(TFaction& faction, const TSubUnit& element, TFaction& victor, const TUnit& taker, int round) {
    const int hits = element.Hits;
    CountMaterialLost(faction, victor, element.GetModel(), hits);
    CountForUnit(faction, *element.GetUnit(), victor, round, TUnitTotal::HitsReceived, hits);
    CountForUnit(victor, taker, faction, round, TUnitTotal::HitsDone, hits);
}

bool CanLoseMoreMorale(const TFaction& faction) {
    return faction.Battle.Summary->Own.MoraleChange > -faction.GetMorale() / 10;
}

void AddBattleEvent(int event, int round, const TFaction& faction, std::string_view subject) {
    std::string text = Concat(round, '|', faction.GetName());
    if (!subject.empty()) text += Concat('|', subject);
    GameSim->BattleTextEvents.Add(event, text);
}

void AddBattleEventOnce(int event, int round, const TFaction& faction, std::string_view subject) {
    if (!GameSim->BattleTextEvents.HasKey(event)) AddBattleEvent(event, round, faction, subject);
}

TListGroups GroupsOf(const TFaction& faction, int regionUID) {
    const TRegion* view = faction.Regions->Find(regionUID);
    return view ? view->Groups : TListGroups();
}
