// Counting a battle's forces and losses into its summary.
#include "combat/records/UBattleSummary.h"

#include "forces/definitions/UModel.h"
#include "forces/elements/USubUnit.h"
#include "foundation/maths/UNumbers.h"

namespace {

void AddLoss(TSideSummary& side, int modelUID, TLossKind kind) {
    (kind == TLossKind::Fire ? side.LostToFire : side.LostInAssault).AddOne(modelUID);
}

int AddLosses(TSideSummary& side, int hits, const TModel& model) {
    side.MenLost += hits * model.MenPerHit;
    side.HorsesLost += hits * model.HorsesPerHit;
    side.GunsLost += hits * model.GunsPerHit;

    const int shipHundredths = model.HitsPerShip == 0 ? 0 : Round(hits * 100.0 / model.HitsPerShip);
    TForceTotals& totals = side.LossTotals;
    totals.Men += hits * model.MenPerHit;
    totals.Horses += hits * model.HorsesPerHit;
    totals.Guns += hits * model.GunsPerHit;
    totals.Planes += hits * model.PlanesPerHit;
    totals.Armoured += hits * model.ArmouredPerHit;
    totals.Vehicles += hits * model.VehiclesPerHit;
    totals.Ships += shipHundredths;
    return shipHundredths;
}

} // namespace

void TModelCounts::AddOne(int modelUID) {
    for (TEntry& entry : Entries) {
        if (entry.ModelUID != modelUID) continue;
        ++entry.Count;
        return;
    }
    Entries.push_back({modelUID, 1});
}

int TModelCounts::Total() const {
    int total = 0;
    for (const TEntry& entry : Entries) total += entry.Count;
    return total;
}

int TModelCounts::CountOfModel(int modelUID) const {
    const auto entry = std::ranges::find(Entries, modelUID, &TEntry::ModelUID);
    return entry == Entries.end() ? 0 : entry->Count;
}

bool TSideSummary::Attacked() const {
    return LowestPosture < Posture::Offensive ||
           (LowestPosture == Posture::Offensive && 2 * ElementsDefending <= Elements);
}

int TSideSummary::GetPosture(const TSideSummary& enemy) const {
    return LowestPosture == Posture::Offensive && !Attacked() && enemy.Attacked() ? int(Posture::Defensive)
                                                                                  : LowestPosture;
}

void TBattleSummary::Reset() {
    *this = TBattleSummary();
}

void TBattleSummary::AddOwnStartElement(const TSubUnit& element) {
    Own.StartElements.AddOne(element.ModelUID);
}

void TBattleSummary::AddEnemyStartElement(const TSubUnit& element) {
    Enemy.StartElements.AddOne(element.ModelUID);
}

void TBattleSummary::AddOwnLoss(int modelUID, TLossKind kind) {
    AddLoss(Own, modelUID, kind);
}

void TBattleSummary::AddEnemyLoss(int modelUID, TLossKind kind) {
    AddLoss(Enemy, modelUID, kind);
}

int TBattleSummary::AddOwnLosses(int hits, const TModel& model) {
    return AddLosses(Own, hits, model);
}

int TBattleSummary::AddEnemyLosses(int hits, const TModel& model) {
    return AddLosses(Enemy, hits, model);
}
