// The replacements that fill up a faction's elements: its stock, what its units could use, and buying more.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UNews.h"
#include "factions/military/UReplacements.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"

namespace {

using TRecords = std::vector<TReplacementRecord>;

constexpr int MaxReplacements = 999;

// --- The records

int SlotOf(int family) {
    return rulRPLCategories ? ReplacementFamily(family) : family;
}

bool IsFamily(int family) {
    return family >= 0 && family < TReplacementRecord::SlotCount;
}

bool CheckFamily(const TFaction& faction, int family, const char* operation, const char* complaint) {
    if (!IsFamily(family))
        LogMsg({operation, complaint, family, "while retrieving remplacements for faction", faction.GetName()},
               Critical);
    return IsFamily(family);
}

/// The record is made when it is missing.
int& PointsOf(TRecords& records, std::string_view key, int family) {
    auto record = std::find_if(records.begin(), records.end(), [&](const auto& other) { return other.Key == key; });
    if (record == records.end()) record = records.insert(record, {std::string(key)});
    return record->Slots[SlotOf(family)];
}

// --- Buying

/// The stock that the faction aims at, for so many elements.
int WantedStock(const TFaction& faction, int family, int elements) {
    constexpr int FirstTurnPercent = 4, UsualPercent = 10, MassPercent = 15, HelpStep = 5;
    const int turn = GameSim->CurrentTurn - GameSim->StartTurn;
    if (turn == 0) return std::max(0, Round(elements * FirstTurnPercent / 100.0));

    int percent = family == Family::LineInfantry || family == Family::Militia ? MassPercent : UsualPercent;
    if (!faction.IsComputerPlayer() && rulUIHelpReplace >= 1) percent += HelpStep * (rulUIHelpReplace - 1);
    if (turn == 1) percent = (FirstTurnPercent + UsualPercent) / 2;
    return std::max(1, Round(elements * percent / 100.0));
}

/// One purchase pass: the wishes are drawn by chance, so that scarce means are spread over all of them.
class TReplacementBuyer {
public:
    TReplacementBuyer(TFaction& faction, TDoubleList& budget) : Faction(faction), Budget(budget) {}

    /// The number of those that were paid straight from the stocks.
    int BuyAll() {
        if (!HasBudget) Levels = Faction.GetAssetLevels();
        ListWishes();
        while (!Bag.IsEmpty()) {
            const TWish& wish = Wishes[Bag.Draw(RemoveDrawn::Yes)];
            if (HasBudget ? TakeFromBudget(wish) : TakeFromStocks(wish)) Order(wish);
        }
        return HasBudget ? 0 : Purchases;
    }

private:
    struct TWish {
        std::string Key;
        int Family = 0;
    };

    void ListWishes() {
        Faction.RefreshUnitDefCounts();
        Faction.CalcReplacements();
        for (const TReplacementRecord& record : Faction.Military.ReplacementMaxima) {
            if (!Faction.HasNativeTag(record.Key)) continue;
            for (int family = 0; family < CountOf(record.Slots); ++family) {
                if (record.Slots[family] == 0) continue;
                const int lacking = WantedStock(Faction, family, record.Slots[family]) -
                                    Faction.GetRemplNumber(record.Key, family, ReplacementList::Current);
                Bag.Add(CountOf(Wishes), std::min(lacking, MaxBagWeight));
                Wishes.push_back({record.Key, family});
            }
        }
    }

    bool TakeFromBudget(const TWish& wish) {
        TCosts price = Faction.GetReplacementCost(wish.Key, wish.Family);
        price.Days = 0; // a time, which no budget holds
        const TDoubleList amounts = CostRecordToResourceList(price);
        for (const auto& amount : amounts)
            if (Budget.GetValue(amount.Key) < amount.Value) return false;
        if (!SetAside(price)) return false;
        for (const auto& amount : amounts) Budget.IncValue(amount.Key, -amount.Value);
        return true;
    }

    bool TakeFromStocks(const TWish& wish) {
        return LevelsAllow(wish.Family) && SetAside(Faction.GetReplacementCost(wish.Key, wish.Family));
    }

    /// The host charges for a replacement when it delivers it; here the stocks only have to cover all that is ordered.
    bool SetAside(const TCosts& price) {
        TCosts bill = Bill;
        AddAssets(bill, price);
        if (!Faction.CanChangeAssets(bill)) return false;
        Bill = bill;
        return true;
    }

    bool LevelsAllow(int family) const {
        constexpr int PurchasesBeforeThrift = 12;
        constexpr int MadeOfSteel[] = {Family::MediumArtillery, Family::HeavyArtillery,   Family::HeavyWarship,
                                       Family::LightWarship,    Family::HeavyCoastalShip, Family::Carrier,
                                       Family::Submarine,       Family::SubTransport};
        constexpr int Luxuries[] = {Family::HQDiv, Family::HeavyArtillery, Family::Engineer, Family::NavalEngineer};

        if (Purchases > PurchasesBeforeThrift && Contains(MadeOfSteel, family) && Levels.Steel < 2) return false;
        if (Contains(Luxuries, family) && Levels.Money < 4) return false;
        return Levels.Money >= 2 && Levels.Conscripts >= 1 && Levels.Steel >= 1;
    }

    /// The host delivers it in the turn that follows.
    void Order(const TWish& wish) {
        constexpr int PurchasesPerReview = 5;
        ++Purchases;
        if (!HasBudget && Purchases % PurchasesPerReview == 0) Levels = Faction.GetAssetLevels();

        TComplexActor order;
        order.SubType = wish.Key;
        order.SubKey = IntToStrZ(wish.Family);
        order.Count = 1;
        Faction.ChangeComplexActorBuilt(Actor::Replacements, order);
        LogMsg({"RPL", "Buying a replacement for", wish.Key, ModelFamilyLabel(wish.Family)}, Reporting, AILog);
    }

    TFaction& Faction;
    TDoubleList& Budget;
    const bool HasBudget = rulEconomyMode >= RuleMode::Advanced;
    TAssetLevels Levels;
    TCosts Bill;
    std::vector<TWish> Wishes;
    TRandomBag Bag; ///< indexes of the wishes
    int Purchases = 0;
};

} // namespace

int TFaction::GetRemplNumber(std::string_view key, int family, ReplacementList list) const {
    if (!CheckFamily(*this, family, "TFaction.GetRemplNumber", "Erroneous model family:")) return 0;
    for (const TReplacementRecord& record : RecordsOf(*this, list))
        if (record.Key == key) return record.Slots[SlotOf(family)];
    return 0;
}

void TFaction::SetRemplNumber(std::string_view key, int family, ReplacementList list, int value) {
    if (!CheckFamily(*this, family, "TFaction.SetRemplNumber", "Erroneous model family:")) return;
    PointsOf(RecordsOf(*this, list), key, family) = Clamp(value, 0, MaxReplacements);
}

void TFaction::ChangeRemplNumber(std::string_view key, int family, ReplacementList list, int delta) {
    if (!CheckFamily(*this, family, "TFaction.ChangeRemplNumber", "Erroneous family:")) return;
    int& points = PointsOf(RecordsOf(*this, list), key, family);
    points = Clamp(ClampToInt(std::int64_t(points) + delta), 0, MaxReplacements);
}

int CountReplacementsToBuy(const TFaction& faction, std::string_view nation, int family) {
    return faction.GetRemplNumber(nation, family, ReplacementList::Maxima) -
           faction.GetRemplNumber(nation, family, ReplacementList::Current);
}

bool TFaction::IsReplaceableModel(const TModel& model) const {
    if (model.Family == Family::Leader || (IsShipFamily(model.Family) && !rulShipsUseRepl)) return false;
    return (repAlwaysAllowCMN && model.NationTag == FactionTag::Common) || HasNativeTag(model.NationTag);
}

void TFaction::CalcMaxRempls(const TUnit* unit, const TUnitDef& def) {
    const auto add = [&](const TModel& model, int count) {
        if (model.Family < 0)
            LogMsg({"TFaction.CalcMaxRempls.AddRPLs", "Erroneous Family"}, Error);
        else
            ChangeRemplNumber(model.NationTag, model.Family, ReplacementList::Maxima, count);
    };

    std::string listedNations;
    for (const TElementQuota& quota : def.Models) {
        const TModel* model = Models.TryGet(quota.Key);
        if (!model || !IsReplaceableModel(*model)) continue;
        listedNations.append(" ").append(model->NationTag);
        add(*model, quota.Count);
    }

    // Elements of a nation that the definition does not list need replacements of their own.
    if (!unit || unit->CombiKind != 0) return;
    for (const TSubUnit* element : unit->Elements) {
        const TModel& model = element->GetModel();
        if (!ContainsStr(listedNations, model.NationTag) && IsReplaceableModel(model)) add(model, 1);
    }
}

void TFaction::CalcReplacements() {
    Military.ReplacementMaxima.clear();
    for (const TUnit* unit : GetAllUnits()) {
        CalcMaxRempls(unit, unit->GetUnitDef());
        for (const TCombinedEntry& part : unit->GetCombinedEntries())
            if (const TUnitDef* def = UnitDefs.TryGet(part.DefUID)) CalcMaxRempls(unit, *def);
    }
}

std::string TFaction::ReplacementMaximaText() const {
    std::string text;
    for (const TReplacementRecord& record : Military.ReplacementMaxima) text.append(record.Key) += '|';
    return text;
}

bool TFaction::HasReplacements(ReplacementList list) const {
    return CountReplacementEntries(list) > 0;
}

int TFaction::CountReplacementEntries(ReplacementList list) const {
    int entries = 0;
    for (const TReplacementRecord& record : RecordsOf(*this, list))
        for (int count : record.Slots) entries += count != 0;
    return entries;
}

TReplacementEntry TFaction::GetReplacementEntry(int n, ReplacementList list) const {
    TReplacementEntry entry;
    for (const TReplacementRecord& record : RecordsOf(*this, list))
        for (int slot = 0; slot < TReplacementRecord::SlotCount; ++slot)
            if (record.Slots[slot] != 0 && n-- >= 0) entry = {record.Key, record.Slots[slot], slot};
    return entry;
}

TReplacementRecord* TFaction::FindReplacementEntry(std::string_view name, ReplacementList list) {
    for (TReplacementRecord& record : RecordsOf(*this, list))
        if (record.Key == name) return &record;
    return nullptr;
}

std::vector<TReplacementRecord> TFaction::ListMissingElements(std::string_view tags) const {
    TRecords missing;
    for (const TGroup* group : Groups) {
        for (const TUnit* unit : group->Units) {
            if (unit->HasMarkedElement()) continue;
            for (const TSubUnit* element : unit->Elements) {
                const TModel& model = element->GetModel();
                const int lost = element->MaxHits() - element->Hits;
                if (lost > 0 && IsFamily(model.Family) && ContainsStr(tags, model.NationTag))
                    PointsOf(missing, model.NationTag, model.Family) += lost;
            }
        }
    }
    return missing;
}

bool TFaction::BuildReplacements(TDoubleList& budget) {
    const auto trace = [](const char* text) {
        if (!GameSim->Host->Hosting) LogMsg({text}, Reporting, AILog);
    };
    return Guarded("TAIEngine.BuildReplacements", false, [&] {
        trace("Entering BuildReplacements (_RPL_)");
        if (!GameSim->IsProductionTurn()) {
            LogMsg({"Ended BuildReplacements, not a production turn."}, Reporting, AILog);
            return true;
        }
        const int paidFromStocks = TReplacementBuyer(*this, budget).BuyAll();
        trace("Ended BuildReplacements");
        if (paidFromStocks > 0 && !IsComputerPlayer())
            Events->AddMessage(News::ReplacementsOrdered, NoUID, {IntToStrZ(paidFromStocks)});
        return true;
    });
}
