// Keeping the log of a battle: an entry per unit and round, and the flags that sum up how the round went for it.
#include "combat/records/UBattleLog.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"

namespace {

std::uint64_t KeyOf(int unitUID, int round) {
    return std::uint64_t(std::uint32_t(unitUID)) << 32 | std::uint32_t(round);
}

TBattleLogUnitInfo::TCondition ConditionOf(const TUnit& unit) {
    return {unit.GetTotalHits(), unit.GetTotalCohesion(), unit.GetExperienceLevel()};
}

std::string ElementsText(const TUnit& unit) {
    std::string text;
    for (const TSubUnit* element : unit.Elements) {
        std::string name = element->GetName();
        ReplaceChar(name, '{', ' ');
        text += Concat(name, '{', element->ModelUID, '{');
    }
    return text;
}

TBattleLogUnitInfo NewEntry(const TUnit& unit, int round) {
    const TGroup* group = unit.GetParentGroup();
    const TSubUnit* commander = group ? group->GetCommander() : nullptr;

    TBattleLogUnitInfo entry;
    entry.UnitUID = unit.UID;
    entry.FactionUID = unit.FactionUID;
    entry.Round = round;
    entry.UnitName = unit.GetDisplayName();
    if (group) entry.GroupName = group->GetName();
    entry.CommanderName = commander ? std::string_view(commander->GetModel().Name) : NullText;
    entry.UnitDefUID = unit.UnitType;
    entry.Start = entry.Current = ConditionOf(unit);
    if (const TSubUnit* leader = unit.GetLeader()) {
        entry.LeaderModelUID = leader->ModelUID;
        entry.LeaderStrategic = leader->StrategicRating();
        entry.LeaderOffensive = leader->OffensiveRating();
        entry.LeaderDefensive = leader->DefensiveRating();
    }
    entry.ElementCount = unit.Count();
    entry.Elements = ElementsText(unit);
    return entry;
}

/// The flag that the mean of a unit's samples earns it, if any.
std::uint32_t FlagFor(int slot, double mean) {
    const auto from = [mean](double least, std::uint32_t flag) { return mean >= least ? flag : 0u; };
    const auto above = [mean](double limit, std::uint32_t flag) { return mean > limit ? flag : 0u; };
    using namespace CombatFlag;
    // clang-format off
    switch (slot) {
    case CombatSample::ToHit:               return mean > 25 ? GoodToHit : mean > 10 ? FairToHit : PoorToHit;
    case CombatSample::Cohesion:            return mean <= 20 ? Exhausted : mean <= 35 ? Tired : 0u;
    case CombatSample::WindGauge:           return from(0.5, WindGauge);
    case CombatSample::StructureProtection: return mean > 2 ? WellSheltered : above(0, Sheltered);
    case CombatSample::EntersBreach:        return from(0.5, EntersBreach);
    case CombatSample::Entrenchment:        return mean > 3 ? WellEntrenched : above(0, Entrenched);
    case CombatSample::CrossesRiver:        return from(0.5, CrossesRiver);
    case CombatSample::Lands:               return from(0.5, Lands);
    case CombatSample::CommandCoeff:        return mean >= 125 ? SuperblyLed : from(110, WellLed);
    case CombatSample::AbilityPercent:      return mean >= 125 ? SuperbAbility : from(110, GoodAbility);
    case CombatSample::Unsupplied:          return from(0.5, Unsupplied);
    case CombatSample::OutOfAmmo:           return from(0.5, OutOfAmmo);
    case CombatSample::SupplyAtHand:        return from(0.5, SupplyAtHand);
    case CombatSample::ForceMarch:          return from(0.5, ForceMarch);
    case CombatSample::ArtilleryDugIn:      return ArtilleryDugIn;
    case CombatSample::Ambushed:            return from(0.33, Ambushed);
    case CombatSample::EasyTarget:          return from(0.33, EasyTarget);
    case CombatSample::Countercharge:       return from(0.33, Countercharge);
    case CombatSample::LowerQuality:        return from(0.5, LowerQuality);
    case CombatSample::HitRoll:             return mean <= 35 ? Lucky : from(65, Unlucky);
    case CombatSample::CriticalHitTaken:    return from(0.2, CriticalHitTaken);
    case CombatSample::TakesSurrender:      return TakesSurrender;
    case CombatSample::Kill:                return from(1, Kill);
    default:                                return 0;
    }
    // clang-format on
}

void Close(TBattleLogUnitInfo& entry) {
    const TFaction* faction = GameSim->Factions->GetFactionByUID(entry.FactionUID);
    const TUnit* unit = faction ? faction->GetUnitByUID(entry.UnitUID) : nullptr;
    entry.Current = unit ? ConditionOf(*unit) : TBattleLogUnitInfo::TCondition{};
    // Besides what the enemy takes from them, troops tire by fighting.
    entry.HitsReceived = std::max(entry.HitsReceived, entry.Start.Hits - entry.Current.Hits);
    entry.CohesionReceived = std::max(entry.CohesionReceived, entry.Start.Cohesion - entry.Current.Cohesion);

    for (int slot = 1; slot <= CombatSample::Last; ++slot) {
        const auto& samples = entry.Samples[slot];
        if (samples.Count > 0) entry.CombatFlags |= FlagFor(slot, double(samples.Sum) / samples.Count);
    }
}

} // namespace

void TBattleLog::TSide::Add(TBattleLogUnitInfo entry) {
    PlaceByUnitAndRound.emplace(KeyOf(entry.UnitUID, entry.Round), CountOf(Units));
    Units.push_back(std::move(entry));
}

int TBattleLog::TSide::PlaceOf(int unitUID, int round) const {
    const auto found = PlaceByUnitAndRound.find(KeyOf(unitUID, round));
    return found == PlaceByUnitAndRound.end() ? -1 : found->second;
}

void TBattleLog::Clear() {
    *this = TBattleLog();
}

bool TBattleLog::HasUnitEntry(const TUnit& unit, int round, TRecordSide side) const {
    return FindEntry(side, unit.UID, round) != nullptr;
}

bool TBattleLog::AddUnitEntry(const TUnit& unit, int round, TRecordSide side) {
    if (HasUnitEntry(unit, round, side)) return false;
    SideOf(side).Add(NewEntry(unit, round));
    return true;
}

TBattleLogUnitInfo* TBattleLog::FindUnitEntry(const TUnit& unit, int round, TRecordSide side) {
    const int place = SideOf(side).PlaceOf(unit.UID, round);
    return place < 0 ? nullptr : &SideOf(side).Units[place];
}

const TBattleLogUnitInfo* TBattleLog::FindEntry(TRecordSide side, int unitUID, int round) const {
    const int place = SideOf(side).PlaceOf(unitUID, round);
    return place < 0 ? nullptr : &SideOf(side).Units[place];
}

const TBattleLogUnitInfo* TBattleLog::GetNthRoundEntry(int n, int round, TRecordSide side) const {
    for (const TBattleLogUnitInfo& entry : SideOf(side).Units)
        if (entry.Round == round && n-- == 0) return &entry;
    return nullptr;
}

int TBattleLog::CountRoundEntries(int round, TRecordSide side) const {
    int count = 0;
    for (const TBattleLogUnitInfo& entry : SideOf(side).Units) count += entry.Round == round;
    return count;
}

TBattleLogUnitInfo* TBattleLog::AddUnitTotal(const TUnit& unit, int round, TRecordSide side, TUnitTotal kind,
                                             int value) {
    TBattleLogUnitInfo* entry = FindUnitEntry(unit, round, side);
    if (!entry) return nullptr;
    // clang-format off
    switch (kind) {
    case TUnitTotal::Hits:              entry->Current.Hits = value; break;
    case TUnitTotal::Cohesion:          entry->Current.Cohesion = value; break;
    case TUnitTotal::Experience:        entry->Current.ExperienceLevel = value; break;
    case TUnitTotal::HitsDone:          entry->HitsDone += value; break;
    case TUnitTotal::CohesionDone:      entry->CohesionDone += value; break;
    case TUnitTotal::HitsReceived:      entry->HitsReceived += value; break;
    case TUnitTotal::CohesionReceived:  entry->CohesionReceived += value; break;
    case TUnitTotal::Flags:             entry->CombatFlags |= std::uint32_t(value); break;
    case TUnitTotal::ElementsCommitted: entry->ElementsCommitted += value; break;
    }
    // clang-format on
    return entry;
}

TBattleLogUnitInfo* TBattleLog::UpdateUnitCbtFlag(const TUnit& unit, int round, TRecordSide side, int slot, int value) {
    TBattleLogUnitInfo* entry = FindUnitEntry(unit, round, side);
    if (slot < 1 || slot > CombatSample::Last) {
        LogMsg({"TBattleLog.UpdateUnitCbtFlag", "Erroneous CbtFlag", slot, "value", value}, Error);
    } else if (entry) {
        entry->Samples[slot].Sum += value;
        ++entry->Samples[slot].Count;
    }
    return entry;
}

void TBattleLog::CloseRound(int round) {
    for (TSide* side : {&Own, &Enemy})
        for (TBattleLogUnitInfo& entry : side->Units)
            if (entry.Round == round) Close(entry);
}
