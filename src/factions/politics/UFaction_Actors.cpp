// The game actors that a faction may request and has requested, and what the requests will cost.
#include "factions/UFaction.h"

#include "factions/politics/UOptionPrice.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

#include <cmath>

namespace {

/// Of each of these runs of UIDs only one actor can be built at a time.
constexpr struct {
    int First, Last;
} ActorGroups[] = {
    {Actor::FirstVolunteers, Actor::LastVolunteers},
    {Actor::FirstDraft, Actor::LastDraft},
    {Actor::FirstMinorityPolicy, Actor::LastMinorityPolicy},
    {Actor::FirstFinance, Actor::Bonds - 1},
    {Actor::Bonds, Actor::Bonds},
    {Actor::Bonds + 1, Actor::LastFinance},
    {Actor::FirstMoveCapital, Actor::LastMoveCapital},
    {Actor::FirstForeignEntry, Actor::LastForeignEntry},
    {Actor::ExchangePrisoners, Actor::ExchangePrisoners},
    {Actor::ForeignEntrySpecial, Actor::ForeignEntrySpecial},
};

/// Empty for an actor that is in no group.
std::vector<int> GroupOf(int actorUID) {
    std::vector<int> members;
    for (const auto& group : ActorGroups)
        if (actorUID >= group.First && actorUID <= group.Last)
            for (int member = group.First; member <= group.Last; ++member) members.push_back(member);
    return members;
}

int IndexOfBuilt(const TMixedDoubleList& built, int actorUID, std::string_view subType, std::string_view subKey) {
    for (int index = 0; index < built.Count(); ++index) {
        if (built.KeyAt(index) != actorUID) continue;
        const TComplexActor actor = TFaction::ParseComplexActor(built.TextAt(index));
        if (actor.SubType == EmptyIfNull(subType) && actor.SubKey == EmptyIfNull(subKey)) return index;
    }
    return -1;
}

int IndexInPool(const TMixedDoubleList& pool, int actorUID, std::string_view subType) {
    for (int index = 0; index < pool.Count(); ++index)
        if (pool.KeyAt(index) == actorUID &&
            (!HasText(subType) || TFaction::ParseActorPool(pool.TextAt(index)).SubType == subType))
            return index;
    return -1;
}

/// Replaces, adds or removes the entry that stands, or does not stand, at an index.
void Store(TMixedDoubleList& list, int index, int actorUID, bool keep, std::string_view text) {
    if (!keep)
        list.Delete(index);
    else if (index >= 0)
        list.TextAt(index) = text;
    else
        list.Add(actorUID, text);
}

void AddTimes(TCosts& sum, const TCosts& cost, int times) {
    for (int slot = 0; slot < Cost::Count; ++slot) sum[slot] = ClampToInt(sum[slot] + std::int64_t{cost[slot]} * times);
}

/// Adds up the requests. Each Add... answers false for an entry that makes no sense and is to be dropped.
class TActorBill {
public:
    explicit TActorBill(const TFaction& faction) : Faction(faction) {
        AddTimes(Total.Cost, {.Money = combCostMoney, .Conscripts = combCostConsc, .WSU = combCostWSU},
                 faction.CountCombiUnits());
        Total.Cost.Rail = faction.GetRailInUse();
        Total.Cost.Transport = faction.GetTransportInUse();
    }

    bool Add(int actorUID, std::string_view text) {
        if (const TUnitDef* def = UnitDefs.TryGet(actorUID)) return AddUnits(*def, SafeStrToInt(text));
        if (actorUID == Actor::RailPurchase || actorUID == Actor::TransportPurchase) {
            const TAssetUnitCosts cost =
                actorUID == Actor::RailPurchase ? Faction.GetRiverAssetCosts() : Faction.GetSecondAssetCosts();
            AddTimes(Total.Cost, {.Money = cost.Money, .WSU = cost.WSU}, SafeStrToInt(text));
            return true;
        }
        return AddComplex(actorUID, TFaction::ParseComplexActor(text));
    }

    TRequestedActorsCosts Total;

private:
    static constexpr const char* CostsLabel = "TFaction.GetRequestedActorsCosts";
    static constexpr const char* InfosLabel = "TFaction.GetRequestedActorsInfos";

    bool AddUnits(const TUnitDef& def, int count) {
        if (count < 1) {
            LogMsg({CostsLabel, "This Simple Game Actor", def.UID, "is referenced but requested number is", count},
                   Error);
            return false;
        }
        if (def.Models.empty()) {
            LogMsg({CostsLabel, "This Simple Game Actor", def.UID, "has no model"}, Error);
        } else if (!IsIndexOf(def.GetSubType(), Total.UnitsBySubType)) {
            LogMsg({InfosLabel, "This Simple Game Actor", def.UID, "has a model with an unknown subtype"}, Error);
        } else {
            Total.UnitsBySubType[def.GetSubType()] += count;
            AddTimes(Total.Cost, Faction.GetUnitDefCost(def.UID), count);
        }
        return true;
    }

    bool AddComplex(int actorUID, const TComplexActor& actor) {
        if (actor.Count < 1) {
            LogMsg(
                {InfosLabel, "This Complex Game Actor", actorUID, "is referenced but requested number is", actor.Count},
                Error);
            return false;
        }
        if (const std::vector<int> group = GroupOf(actorUID); !group.empty()) return AddGrouped(actorUID, group);
        if (Actor::IsGenericOption(actorUID)) {
            const auto [price, yield] = SplitAssets(GetPriceOfOption(Faction, actorUID, actor));
            AddAssets(Total.Cost, price);
            AddAssets(Total.Yield, yield);
        } else if (actorUID == Actor::Replacements)
            AddTimes(Total.Cost, Faction.GetReplacementCost(actor.SubType, SafeStrToInt(actor.SubKey)), actor.Count);
        else if (actorUID == Actor::AreaInvestment)
            AddAssets(Total.Cost, Faction.GetAreaActorCost(SafeStrToInt(actor.SubType), actor.Count));
        return true;
    }

    bool AddGrouped(int actorUID, std::span<const int> group) {
        const TAvailableActor state = Faction.FindAvailableActor(group);
        if (state.ActiveUID != NoUID) return true;
        if (state.LastBuiltUID != actorUID) {
            LogMsg({InfosLabel, "Erroneous logic while checking cost of Actor", actorUID}, Error);
            return false;
        }
        const TCosts cost = Faction.GetGroupedActorCost(actorUID);
        if (actorUID <= Actor::LastMinorityPolicy) {
            Total.DraftConscripts += cost.Conscripts;
            Total.DraftMoney += cost.Money;
        }
        AddAssets(Total.Cost, cost);
        AddAssets(Total.YieldInCost, SplitAssets(cost).Yield);
        return true;
    }

    const TFaction& Faction;
};

} // namespace

void TellOfUnpaidOrder(const TFaction& faction, const TNewsKind& news, std::string_view name) {
    if (HasText(name)) faction.Events->AddMessage(news, NoUID, {GetLocalString(name)});
}

void TFaction::ChangeActorCount(int actorUID, int delta) {
    const int count = GetActorCount(actorUID) + delta;
    Store(Economy.BuiltActors, Economy.BuiltActors.IndexOfKey(actorUID), actorUID, count > 0, IntToStrZ(count));
}

int TFaction::GetActorCount(int actorUID) const {
    return Economy.BuiltActors.GetTextAsInt(Economy.BuiltActors.IndexOfKey(actorUID));
}

void TFaction::ChangeComplexActorBuilt(int actorUID, const TComplexActor& change) {
    if (actorUID == NoUID) {
        LogMsg({"TFaction.ChangeComplexActorBuilt", "ActorUID is not initialized."}, Error);
        return;
    }
    const TComplexActor before = GetComplexActor(actorUID, change.SubType, change.SubKey);
    TComplexActor after = change;
    after.Count = ClampToInt(std::int64_t{after.Count} + before.Count);
    after.Active += before.Active;
    const int index = IndexOfBuilt(Economy.BuiltActors, actorUID, change.SubType, change.SubKey);
    Store(Economy.BuiltActors, index, actorUID, after.Count > 0, ComplexActorText(after));
}

TComplexActor TFaction::GetComplexActor(int actorUID, std::string_view subType, std::string_view subKey) const {
    if (const int index = IndexOfBuilt(Economy.BuiltActors, actorUID, subType, subKey); index >= 0)
        return ParseComplexActor(Economy.BuiltActors.TextAt(index));
    TComplexActor none;
    none.SubType = EmptyIfNull(subType);
    none.SubKey = EmptyIfNull(subKey);
    return none;
}

void TFaction::SetActorPool(int actorUID, const TActorPoolRec& pool) {
    Store(Economy.ActorPool, IndexInPool(Economy.ActorPool, actorUID, pool.SubType), actorUID, pool.MaxUse > 0,
          ActorPoolText(pool));
}

TActorPoolRec TFaction::GetActorPool(int actorUID, std::string_view subType) const {
    const int index = IndexInPool(Economy.ActorPool, actorUID, subType);
    return index < 0 ? TActorPoolRec() : ParseActorPool(Economy.ActorPool.TextAt(index));
}

std::vector<int> TFaction::ListActorPoolIndexes(int actorUID) const {
    std::vector<int> indexes;
    for (int index = 0; index < Economy.ActorPool.Count(); ++index)
        if (Economy.ActorPool.KeyAt(index) == actorUID) indexes.push_back(index);
    return indexes;
}

TMissionTexts TFaction::ListActorPoolTexts() const {
    TMissionTexts texts;
    for (int index : ListActorPoolIndexes(Actor::Missions)) {
        const TActorPoolRec mission = ParseActorPool(Economy.ActorPool.TextAt(index));
        texts.Titles.push_back(GetLocalString(mission.Title));
        texts.ToolStrings.push_back(GetLocalString(mission.ToolString));
    }
    return texts;
}

bool TFaction::HasActorPool(std::span<const int> actorUIDs) const {
    return std::any_of(actorUIDs.begin(), actorUIDs.end(), [&](int uid) { return GetActorPool(uid).MaxUse > 0; });
}

bool TFaction::IsActorRequested(int actorUID, std::string_view subType, std::string_view subKey) const {
    const TActorPoolRec pool = GetActorPool(actorUID, subType);
    if (pool.MaxUse == 0) return false;
    if (Actor::IsGenericOption(actorUID)) return GetComplexActor(actorUID, subType, subKey).Count < pool.MaxChoices;
    const std::vector<int> group = GroupOf(actorUID);
    return std::none_of(group.begin(), group.end(), [&](int member) { return GetComplexActor(member).Count > 0; });
}

TAvailableActor TFaction::FindAvailableActor(std::span<const int> actorUIDs, std::string_view subType,
                                             std::string_view subKey) const {
    TAvailableActor found;
    for (int uid : actorUIDs) {
        const TComplexActor actor = GetComplexActor(uid, subType, subKey);
        if (actor.Active > 0) return {uid, uid};
        if (actor.Count > 0) found.LastBuiltUID = uid;
    }
    return found;
}

int TFaction::CalcDraftActorFactor(int basePercent) const {
    const double cityLevels = GameSim->Regions->SumCityLevelsOfFaction(UID, BlockedRegions::Ignored);
    const int conscripts = Round(cityLevels * std::max(basePercent + GetMorale(), 0) / 100);
    for (int policy : {Actor::LastMinorityPolicy, Actor::FirstMinorityPolicy})
        if (GetComplexActor(policy).Count > 0) return ApplyPercent(conscripts, GetActorPool(policy).Param1);
    return conscripts;
}

int TFaction::CalcIncomeActorGain(int confidenceDivisor, int mostPercent, const TCosts& price) const {
    const int base = GameSim->Regions->SumCityLevelsOfFaction(UID, BlockedRegions::Ignored) + CalcVPAccrual();
    const double confidence = Round(std::pow(std::max(0, GetVP() - price.VP), 0.8)) + GetMorale() - price.Morale;
    return Round(base * std::min(mostPercent / 100.0, confidence / std::max(confidenceDivisor, 1)));
}

TCosts TFaction::GetGroupedActorCost(int actorUID) const {
    const TActorPoolRec pool = GetActorPool(actorUID);
    TCosts cost{.Money = std::max(0, pool.Cost.Money), // foreign help may be marked -999, as free
                .Inflation = pool.Cost.Inflation,
                .Morale = pool.Cost.Morale,
                .VP = pool.Cost.VP};
    if (actorUID <= Actor::LastDraft) {
        const int conscripts = CalcDraftActorFactor(pool.Param1);
        cost.Money = ApplyPercent(conscripts * cost.Money, GetInflation());
        cost.WSU = pool.Cost.WSU * conscripts;
        cost.Conscripts = -conscripts;
    } else if (actorUID <= Actor::LastMinorityPolicy) {
        cost.WSU = pool.Cost.WSU;
    } else if (actorUID <= Actor::LastFinance) {
        cost.Money = -CalcIncomeActorGain(pool.Param1, pool.Param2, pool.Cost);
    }
    return cost;
}

TRequestedActorsCosts TFaction::GetRequestedActorsCosts() {
    TActorBill bill(*this);
    TMixedDoubleList& built = Economy.BuiltActors;
    for (int index = 0; index < built.Count();) {
        if (bill.Add(built.KeyAt(index), built.TextAt(index)))
            ++index;
        else
            built.Delete(index);
    }
    return bill.Total;
}
