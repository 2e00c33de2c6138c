// The table of a game's factions, and the questions that span them all.
#include "factions/UFactions.h"

#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "rules/UFactionDef.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/views/URegion.h"

namespace {

template <class Test>
TFaction* FindFirst(const TFactions& factions, Test test) {
    const auto found = std::find_if(factions.begin(), factions.end(), test);
    return found == factions.end() ? nullptr : *found;
}

bool StandsSo(const TFaction& faction, TFactions::Relation relation, const TFaction& reference) {
    switch (relation) {
    case TFactions::Relation::Ally: return faction.IsAllyOf(reference);
    case TFactions::Relation::Neutral: return faction.IsNeutralTo(reference);
    case TFactions::Relation::Enemy: return faction.IsEnemyOf(reference);
    default: return true;
    }
}

/// Kept apart, so that the usual look-up is small enough for the compiler to put it where it is asked.
[[gnu::noinline]] TFaction* SearchByUID(const TFactions& factions, int uid, IfMissing ifMissing) {
    const auto hasUID = [uid](const TFaction* faction) { return faction->UID == uid; };
    if (TFaction* found = uid == NoUID ? nullptr : FindFirst(factions, hasUID)) return found;
    if (ifMissing == IfMissing::Log)
        LogMsg({"TFactions.GetFactionByUID", "The faction of UID", uid, "was not found"}, Critical);
    return nullptr;
}

} // namespace

TFactions::TFactions() = default;
TFactions::~TFactions() = default;

// --- Filling and emptying

TFaction* TFactions::Add(std::unique_ptr<TFaction> faction) {
    return Items.Add(std::move(faction));
}

TFaction* TFactions::CreateEmpty(int uid) {
    return Add(std::make_unique<TFaction>(*this, uid));
}

TFaction* TFactions::CreateFromDef(int defUID) {
    return Add(TFaction::Create(*this, defUID));
}

void TFactions::Delete(int index) {
    const std::unique_ptr<TFaction> faction = Items.ExtractAt(index);
    if (!faction) return;
    faction->Regions->Clear();
    std::erase_if(Holders, [&](const auto& entry) { return entry.second == faction.get(); });
    for (auto* list : {&OtherKindFactions, &MinorFactions, &UnstableFactions, &TribalFactions})
        std::erase(*list, faction.get());
}

void TFactions::Clear() {
    for (TFaction* faction : Items) faction->Regions->Clear();
    Holders.clear();
    Items.Clear();
    RebuildKindLists();
}

void TFactions::RebuildKindLists() {
    OtherKindFactions = MinorFactions = UnstableFactions = TribalFactions = {};
    for (TFaction* faction : Items) {
        switch (faction->GetKind()) {
        case FactionKind::Minor: MinorFactions.push_back(faction); break;
        case FactionKind::Unstable: UnstableFactions.push_back(faction); break;
        case FactionKind::Tribal: TribalFactions.push_back(faction); break;
        default: OtherKindFactions.push_back(faction);
        }
    }
}

// --- Look-ups

TFaction* TFactions::GetFactionByUID(int uid, IfMissing ifMissing) const {
    // A game numbers its nations one after the other, so nearly all stand where their number says.
    const std::int64_t place = Items.IsEmpty() ? NoUID : std::int64_t{uid} - (*begin())->UID;
    if (place >= 0 && place < Count() && begin()[place]->UID == uid) return begin()[place];
    return SearchByUID(*this, uid, ifMissing);
}

TFaction* TFactions::GetFactionByTag(std::string_view tag, IfMissing ifMissing) const {
    TFaction* found = FindFirst(*this, [&](const TFaction* faction) { return faction->GetTag() == tag; });
    if (!found && ifMissing == IfMissing::Log)
        LogMsg({"TFactions.GetFactionByTag", "The faction with Tag ", tag, "was not found"}, Critical);
    return found;
}

TFaction* TFactions::GetFactionByName(std::string_view name, IfMissing ifMissing) const {
    TFaction* found = FindFirst(*this, [&](const TFaction* faction) { return SameText(faction->GetName(), name); });
    if (!found && ifMissing == IfMissing::Log)
        LogMsg({"TFactions.GetFactionByName", "The faction with Name ", name, "was not found"}, Critical);
    return found;
}

TFaction* TFactions::GetFactionByDef(const TFactionDef& def) const {
    return FindFirst(*this, [&](const TFaction* faction) { return faction->DefUID == def.UID; });
}

TFaction* TFactions::GetRebelFaction() const {
    const std::string_view tags[] = {popDefaultTagLoyalty, FactionTag::Slaves, FactionTag::Neutral, FactionTag::Rebels};
    for (std::string_view tag : tags)
        if (TFaction* faction = GetFactionByTag(tag)) return faction;
    return nullptr;
}

TGroup* TFactions::GetGroupByUID(int uid) const {
    const auto holder = Holders.find(uid);
    return holder == Holders.end() ? nullptr : holder->second->GetGroupByUID(uid);
}

TUnit* TFactions::GetUnitByUID(int uid) const {
    const auto holder = Holders.find(uid);
    return holder == Holders.end() ? nullptr : holder->second->GetUnitByUID(uid);
}

// --- Questions about all

void TFactions::RestorePowerTotals() {
    for (TFaction* faction : Items) faction->LoadPowerValues();
}

void TFactions::FindStrongests(TDoubleList& ranked, Relation relation, const TFaction& reference, int strengthKind,
                               int limit) const {
    int candidates = 0;
    for (int index = 0; index < Count() && candidates < limit; ++index) {
        const TFaction& faction = *Get(index);
        if (&faction == &reference || !StandsSo(faction, relation, reference)) continue;
        if (faction.GetTag() == FactionTag::Neutral || faction.GetTag() == FactionTag::Rebels) continue;
        if (ranked.HasKey(index)) continue;

        ++candidates;
        if (const int power = faction.Power.Of(strengthKind, "TFactions.FindStrongests"); power != 0)
            ranked.Add(index, power);
    }
    ranked.Sort(Descending::Yes, ByValue::Yes);
}

int TFactions::GetRarestTradedMerchandise() const {
    TDoubleList totals;
    for (const TFaction* faction : Items) {
        if (faction->IsTribal()) continue;
        for (const auto& [merchUID, stock] : faction->Economy.Stocks) {
            const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
            if (stock != 0 && merchandise && merchandise->CanTrade)
                totals.SetValue(merchUID, stock, Accumulate::Yes, DropBelowOne::Yes);
        }
    }
    totals.Sort(Descending::Yes, ByValue::Yes);
    return totals.IsEmpty() ? NoUID : totals.Pairs.back().Key;
}

bool TFactions::HasAtMostOneHuman() const {
    const auto isHumanInPlay = [](const TFaction* faction) {
        return !faction->IsComputerPlayer() && faction->Seat.Eliminated == 0;
    };
    return std::count_if(begin(), end(), isHumanInPlay) <= 1;
}
