// A faction's statistics, and their saved text.
#include "factions/UFactionHistory.h"

#include "factions/UFaction.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

constexpr std::string_view SectionMark = "#FacHis#";
using TStore = std::vector<TDoubleList>;

/// The places of a turn in the two stores.
struct TPlace {
    int Turn, Year;
};

TPlace PlaceOf(int turn) {
    const int sinceStart = turn - GameSim->StartTurn;
    return {sinceStart, sinceStart / NonZero(TurnsPerYear)};
}

/// The stores have a place for every turn since the start, and a file can name any turn.
bool IsRecorded(TPlace place) {
    constexpr int MostTurns = 10'000;
    return place.Turn >= 0 && place.Turn < MostTurns;
}

struct TMemory {
    int Turns, Years;
};

TMemory MemoryOf(int factionKind) {
    if (factionKind == FactionKind::Major) return {120, 100};
    if (factionKind == FactionKind::Minor || factionKind == FactionKind::Unstable) return {24, 20};
    return {1, 10};
}

void ForgetUpTo(TStore& store, int last) {
    for (int index = std::min(last, CountOf(store) - 1); index >= 0; --index)
        if (!store[index].IsEmpty()) store[index] = TDoubleList();
}

int IndexOfTag(const TMixedDoubleList& counter, std::string_view tag) {
    return counter.IndexOfText(tag, TMixedDoubleList::CaseSensitive::No);
}

void CountByTag(TMixedDoubleList& counter, std::string_view attributes, int hits) {
    for (std::string_view entry : Fields(attributes)) {
        const std::string_view tag = entry.substr(0, entry.find(' '));
        if (const int index = IndexOfTag(counter, tag); index >= 0)
            counter.Pairs[index].Key += hits;
        else
            counter.Add(hits, tag);
    }
}

std::string PackStore(const TStore& store) {
    std::string text;
    for (const TDoubleList& entry : store) text += entry.Serialize() + '&';
    return text;
}

TStore UnpackStore(std::string_view text) {
    TStore store;
    for (std::string_view entry : Fields(text, '&', Collapse::No)) store.emplace_back().UnSerialize(entry);
    return store;
}

} // namespace

// --- By turn and year

void TFactionHistory::SetOverTurnsData(int stat, int turn, int amount, Overwrite overwrite) {
    const TPlace place = PlaceOf(turn);
    if (!IsRecorded(place) || (InOneSum && overwrite == Overwrite::No)) return;

    try {
        EnsureTurn(turn);
        PurgeData(turn, Owner.GetKind());
        if (amount == NotANumber) ++amount; // it could not be read back
        const Accumulate accumulate = overwrite == Overwrite::Yes ? Accumulate::No : Accumulate::Yes;
        TurnStore[place.Turn].SetValue(stat, amount, accumulate);
        YearStore[place.Year].SetValue(stat, amount, accumulate);
    } catch (const std::exception& failure) {
        LogMsg({"THost.TFactionHistory.SetOverTurnsData", "Exception caught:", failure.what(), Owner.UID,
                Owner.GetName(), "DataUID:", stat, "Turn:", turn, "Amount:", amount},
               Error);
    }
}

void TFactionHistory::Record(int stat, int amount) {
    SetOverTurnsData(stat, GameSim->CurrentTurn, amount);
}

void TFactionHistory::RecordForHostedTurn(int stat, int amount) {
    const THost& host = *GameSim->Host;
    SetOverTurnsData(stat, host.Hosting ? host.TurnAtStart : GameSim->CurrentTurn, amount);
}

int TFactionHistory::GetOverTurnsData(int stat, int turn) const {
    const int index = PlaceOf(turn).Turn;
    return IsIndexOf(index, TurnStore) ? TurnStore[index].GetValue(stat) : 0;
}

void TFactionHistory::PurgeData(int turn, int factionKind) {
    const TPlace place = PlaceOf(turn);
    const TMemory memory = MemoryOf(factionKind);
    ForgetUpTo(TurnStore, place.Turn - memory.Turns);
    ForgetUpTo(YearStore, place.Year - memory.Years);
}

void TFactionHistory::EnsureTurn(int turn) {
    const TPlace place = PlaceOf(turn);
    if (!IsRecorded(place)) return;
    if (place.Turn >= CountOf(TurnStore)) TurnStore.resize(place.Turn + 1);
    if (place.Year >= CountOf(YearStore)) YearStore.resize(place.Year + 1);
}

void TFactionHistory::ClearStores() {
    TurnStore.clear();
    YearStore.clear();
}

// --- This turn's battles

void TFactionHistory::AddKillsByFamily(int family, int hits) {
    KillsByFamily.SetValue(family, hits, Accumulate::Yes);
}

void TFactionHistory::AddLossesByFamily(int family, int hits) {
    LossesByFamily.SetValue(family, hits, Accumulate::Yes);
}

void TFactionHistory::AddKillsByAttribute(std::string_view attributes, int hits) {
    CountByTag(KillsByAttribute, attributes, hits);
}

void TFactionHistory::AddLossesByAttribute(std::string_view attributes, int hits) {
    CountByTag(LossesByAttribute, attributes, hits);
}

int TFactionHistory::GetKillsByFamily(int family) const {
    return KillsByFamily.GetValue(family);
}

int TFactionHistory::GetKillsByAttribute(std::string_view tag) const {
    const int index = IndexOfTag(KillsByAttribute, tag);
    return index < 0 ? 0 : KillsByAttribute.KeyAt(index);
}

void TFactionHistory::ClearCombatCounters() {
    KillsByFamily.Clear();
    LossesByFamily.Clear();
    KillsByAttribute.Clear();
    LossesByAttribute.Clear();
}

// --- The saved text

std::string TFactionHistory::Serialize() const {
    std::string text;
    for (const std::string& counter : {KillsByFamily.Serialize(), LossesByFamily.Serialize(),
                                       KillsByAttribute.Serialize(), LossesByAttribute.Serialize()})
        text += Concat(NullIfEmpty(counter), '&');
    if (TurnStore.empty()) return text;
    return Concat(text, SectionMark, PackStore(YearStore), SectionMark, PackStore(TurnStore), SectionMark);
}

bool TFactionHistory::UnSerialize(std::string_view text) {
    constexpr int counterCount = 4;
    if (CountFields(text, '&') >= counterCount) {
        Fields counters(text, '&');
        KillsByFamily.UnSerialize(counters.Next());
        LossesByFamily.UnSerialize(counters.Next());
        KillsByAttribute.UnSerialize(counters.Next());
        LossesByAttribute.UnSerialize(counters.Next());
    }
    YearStore = UnpackStore(TextBetween(text, SectionMark, 1));
    TurnStore = UnpackStore(TextBetween(text, SectionMark, 2));
    return true;
}
