// What the screen looks up in a replay.
#include "game/UReplay.h"

#include "combat/records/UBattleSummary.h"
#include "foundation/UGuard.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "world/structures/UStructures.h"

#include <chrono>

namespace {

const TRpGroup* FindHighest(const std::vector<TRpGroup>& groups, int regionUID, int ownerDefUID, OnlySheltered only,
                            int TRpGroup::* value) {
    const TRpGroup* best = nullptr;
    for (const TRpGroup& group : groups)
        if (group.RegionUID == regionUID && group.OwnerDefUID == ownerDefUID &&
            (group.InStructure || only == OnlySheltered::No) && group.*value > (best ? best->*value : 0))
            best = &group;
    return best;
}

} // namespace

std::string TReplay::FileNameFor(const TFactionDef& faction) {
    return Concat("Replay_", faction.FactionTag, ".", ReplayExt);
}

std::string TReplayInfos::GetCreationDate() const {
    using namespace std::chrono;
    constexpr double latest = 3e6; // so that no damaged file leaves the calendar
    if (!(Created >= 0 && Created < latest)) return {};
    constexpr int minutesPerDay = 24 * 60;
    const int minutes = Round(Created * minutesPerDay), minute = minutes % minutesPerDay;
    const year_month_day date = sys_days(year(1899) / December / 30) + days(minutes / minutesPerDay);
    const auto twoDigits = [](int number) { return Concat(number < 10 ? "0" : "", number); };
    return Concat(int(date.year()), "-", twoDigits(int(unsigned(date.month()))), "-",
                  twoDigits(int(unsigned(date.day()))), " ", twoDigits(minute / 60), ":", twoDigits(minute % 60));
}

std::unique_ptr<TStructures> TRpRegion::ReadStructures() const {
    auto structures = std::make_unique<TStructures>();
    ScopedValue withoutFactions(GameSim->ReplayMode, true);
    if (!StructuresText.empty()) structures->UnSerialize(SplitLines(StructuresText));
    return structures;
}

const TRpRegion* TReplayItem::FindRegion(int uid) const {
    // They are recorded in the order of their UIDs.
    const auto found = std::ranges::lower_bound(Regions, uid, {}, &TRpRegion::UID);
    return found != Regions.end() && found->UID == uid ? &*found : nullptr;
}

const TRpGroup* TReplayItem::FindMostEntrenchedGroup(int regionUID, int ownerDefUID, OnlySheltered only) const {
    return FindHighest(Groups, regionUID, ownerDefUID, only, &TRpGroup::Entrenchment);
}

const TRpGroup* TReplayItem::FindLongestRangeGroup(int regionUID, int ownerDefUID, OnlySheltered only) const {
    return FindHighest(Groups, regionUID, ownerDefUID, only, &TRpGroup::MaxRange);
}

const TRpGroup* TReplayItem::FindGroup(int uid) const {
    for (auto group = Groups.rbegin(); group != Groups.rend(); ++group)
        if (group->UID == uid) return &*group;
    return nullptr;
}

std::unique_ptr<TBattleSummary> TReplayItem::ReadBattle(int regionUID) const {
    for (const std::string& text : BattleTexts)
        if (auto battle = std::make_unique<TBattleSummary>();
            battle->UnSerialize(text) && battle->RegionUID == regionUID)
            return battle;
    return nullptr;
}
