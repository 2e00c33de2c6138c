// The text of a battle summary: one line of 95 fields, none of which is ever empty.
#include "combat/records/UBattleSummary.h"
#include "forces/definitions/UModel.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"

#include <tuple>

namespace {

constexpr std::string_view NoLeaders = "NoLeader", NoModels = " | |", NoStorm = "PH6";

// --- The order of the fields, for writer and reader alike

template <class Summary>
auto ModelLists(Summary& summary) {
    return std::array{&summary.Own.StartElements,   &summary.Enemy.StartElements, &summary.Enemy.LostToFire,
                      &summary.Enemy.LostInAssault, &summary.Own.LostToFire,      &summary.Own.LostInAssault};
}

template <class Summary, class Visit>
void ForEachNumber(Summary& summary, Visit visit) {
    using S = TSideSummary;
    using TFields = std::initializer_list<int S::*>;
    const auto ofSide = [&](auto& side, TFields fields) {
        for (auto field : fields) visit(side.*field);
    };
    const auto inPairs = [&](TFields fields) {
        for (auto field : fields) {
            visit(summary.Own.*field);
            visit(summary.Enemy.*field);
        }
    };
    const TFields startingState = {&S::SuppliedPercent,   &S::AmmoPercent,      &S::ShelteredPercent, &S::MeanHideValue,
                                   &S::ForceMarchPercent, &S::MeanEntrenchment, &S::LeaderModelUID};
    const TFields menHorsesAndGuns = {&S::StartMen, &S::StartHorses, &S::StartGuns,
                                      &S::MenLost,  &S::HorsesLost,  &S::GunsLost};

    ofSide(summary.Own, startingState); // fields 7 to 13
    inPairs({&S::RetreatDecisions, &S::LongestRange, &S::Elements, &S::ElementsOutOfCommand, &S::FailedQualityTests,
             &S::ElementsCaptured, &S::ElementsDefending, &S::ElementsCrossing, &S::ElementsLanding, &S::DiceSum,
             &S::GroupsCornered, &S::LowestPosture, &S::Strength, &S::FireHitsTaken, &S::AssaultHitsTaken});
    ofSide(summary.Enemy, startingState); // 44 to 50
    visit(summary.WeatherID);
    inPairs({&S::MeanNavalPosition, &S::WarSupplyLost, &S::ConscriptsLost, &S::ElementsRouted, &S::KillValue,
             &S::MoraleChange});
    ofSide(summary.Own, menHorsesAndGuns); // 64 to 69
    ofSide(summary.Enemy, menHorsesAndGuns);
    visit(summary.Result); // 76
    visit(summary.RegionUID);
    inPairs({&S::FactionDefUID});
    visit(summary.Turn);
    visit(summary.ViewX);
    visit(summary.ViewY); // 82
}

template <class Summary>
auto Totals(Summary& summary) {
    return std::array{&summary.Own.LossTotals, &summary.Enemy.LossTotals, &summary.Own.StartTotals,
                      &summary.Enemy.StartTotals};
}

constexpr int TForceTotals::* TotalFields[] = {&TForceTotals::Men,    &TForceTotals::Horses,   &TForceTotals::Guns,
                                               &TForceTotals::Planes, &TForceTotals::Armoured, &TForceTotals::Vehicles,
                                               &TForceTotals::Ships};

// --- Writing

std::string ModelsText(TModelCounts counts) {
    if (counts.Entries.empty()) return std::string(NoModels);
    std::stable_sort(counts.Entries.begin(), counts.Entries.end(), [](const auto& a, const auto& b) {
        return std::tie(a.ModelUID, a.Count) > std::tie(b.ModelUID, b.Count);
    });
    std::string text;
    for (const auto& entry : counts.Entries) text += Concat(entry.ModelUID, '|', entry.Count, '|');
    return text;
}

std::string TotalsText(const TForceTotals& totals) {
    std::string text;
    for (auto field : TotalFields) text += Concat(totals.*field, '|');
    return text + "0|0|0"; // room for three more kinds of material
}

int MeanRoll(const TSideSummary& side) {
    return Round(double(side.DiceSum) / std::max(1, side.DiceCount));
}

// --- Reading

bool ReadModels(std::string_view text, TModelCounts& counts) {
    if (CountFields(text) % 2 != 0) return false;
    for (Fields fields(text); !fields.AtEnd();) {
        const int modelUID = fields.NextInt();
        const int count = fields.NextInt();
        if (modelUID >= 0) counts.Entries.push_back({modelUID, count});
    }
    return true;
}

void ReadTotals(std::string_view text, TForceTotals& totals) {
    Fields fields(text);
    for (auto field : TotalFields) totals.*field = fields.NextInt();
}

void MoveLeaders(TModelCounts& counts, std::vector<int>& leaders) {
    for (int index = CountOf(counts.Entries) - 1; index >= 0; --index) {
        const TModel* model = Models.TryGet(counts.Entries[index].ModelUID);
        if (!model || !model->IsLeader()) continue;
        leaders.push_back(model->UID);
        counts.Entries.erase(counts.Entries.begin() + index);
    }
}

/// Reports show the leaders apart from the troops.
void SetLeadersApart(TSideSummary& side) {
    MoveLeaders(side.StartElements, side.StartLeaders);
    for (TModelCounts* losses : {&side.LostToFire, &side.LostInAssault}) {
        // An empty list reads back as the pair 0, 0.
        if (!losses->Entries.empty() && losses->Entries.front().Count == 0) losses->Entries.clear();
        MoveLeaders(*losses, side.LostLeaders);
    }
    for (int modelUID : side.StartLeaders)
        for (const TAbiModel& ability : Models.TryGet(modelUID)->Abilities)
            if (ability.Def && ability.Def->BearsOnBattle()) side.LeaderAbilities.push_back(ability.AbiUID);
}

/// Once the leaders are apart.
void CountFighting(TSideSummary& side) {
    for (const TModelCounts::TEntry& sent : side.StartElements.Entries)
        if (const TModel* model = Models.TryGet(sent.ModelUID); model && model->SubType != SubType::Supply)
            side.Fighting += sent.Count;
}

} // namespace

std::string TBattleSummary::GetText() const {
    Lines fields;
    for (const TModelCounts* counts : ModelLists(*this)) fields.push_back(ModelsText(*counts));
    ForEachNumber(*this, [&](const int& value) {
        const int shown = &value == &Own.DiceSum ? MeanRoll(Own) : &value == &Enemy.DiceSum ? MeanRoll(Enemy) : value;
        fields.push_back(IntToStrZ(shown));
    });
    for (const TSideSummary* side : {&Own, &Enemy})
        fields.emplace_back(side->LeadersText.empty() ? NoLeaders : side->LeadersText);
    fields.push_back(Log.Serialize());
    fields.push_back(PlansText);
    for (const TForceTotals* totals : Totals(*this)) fields.push_back(TotalsText(*totals));
    fields.emplace_back(StormFailed ? "1" : NoStorm);
    fields.insert(fields.end(), Placeholders.begin(), Placeholders.end());
    return Join(fields, std::string_view(&SummarySeparator, 1));
}

bool TBattleSummary::UnSerialize(std::string_view text) {
    constexpr const char* Operation = "TBattleSummary.UnSerialize";
    constexpr const char* Ordinals[] = {"First", "Second", "Third", "Fourth", "Fifth", "Sixth"};

    return Guarded({Operation, Error, MainLog, "Exception caught, the data format is erroneous:    "}, false, [&] {
        Reset();
        Fields fields(text, SummarySeparator);
        const auto lists = ModelLists(*this);
        for (int index = 0; index < CountOf(lists); ++index) {
            if (ReadModels(fields.Next(), *lists[index])) continue;
            LogMsg({Operation, Concat(Ordinals[index], " double-list don't have even number of words")}, Error);
            return false;
        }
        ForEachNumber(*this, [&](int& value) { value = fields.NextInt(); });
        Own.LeadersText = fields.Next();
        Enemy.LeadersText = fields.Next();
        Log.UnSerialize(fields.Next());
        PlansText = fields.Next();
        for (TForceTotals* totals : Totals(*this)) ReadTotals(fields.Next(), *totals);
        StormFailed = fields.NextInt() == 1;
        for (std::string& placeholder : Placeholders) placeholder = fields.Next();

        Own.Luck = Own.DiceSum;
        Enemy.Luck = Enemy.DiceSum > 0 ? 100 - Enemy.DiceSum : 0;
        for (TSideSummary* side : {&Own, &Enemy}) {
            SetLeadersApart(*side);
            CountFighting(*side);
        }
        return true;
    });
}
