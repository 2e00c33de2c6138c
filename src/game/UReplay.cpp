// What the screen looks up in a replay.
#include "game/UReplay.h"

#include "combat/records/UBattleSummary.h"
#include "foundation/UGuard.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "world/structures/UStructures.h"

namespace {

const TRpGroup* FindHighest(const TReplayItem& shot, int regionUID, SkipSheltered skip, int TRpGroup::* value) {
    const TRpGroup* best = nullptr;
    for (const TRpGroup* group : shot.GetGroupsIn(regionUID))
        if (!(skip == SkipSheltered::Yes && group->InStructure) && group->*value > (best ? best->*value : 0))
            best = group;
    return best;
}

} // namespace

std::string TReplay::FileNameFor(const TFactionDef& faction) {
    return Concat("Replay_", faction.FactionTag, ".", ReplayExt);
}

std::unique_ptr<TStructures> TRpRegion::ReadStructures() const {
    auto structures = std::make_unique<TStructures>();
    ScopedValue withoutFactions(GameSim->ReplayMode, true);
    if (!StructuresText.empty()) structures->UnSerialize(SplitLines(StructuresText));
    return structures;
}

std::vector<const TRpGroup*> TReplayItem::GetGroupsIn(int regionUID) const {
    std::vector<const TRpGroup*> found;
    for (const TRpGroup& group : Groups)
        if (group.RegionUID == regionUID) found.push_back(&group);
    return found;
}

const TRpGroup* TReplayItem::FindMostEntrenchedGroup(int regionUID, SkipSheltered skip) const {
    return FindHighest(*this, regionUID, skip, &TRpGroup::Entrenchment);
}

const TRpGroup* TReplayItem::FindLongestRangeGroup(int regionUID, SkipSheltered skip) const {
    return FindHighest(*this, regionUID, skip, &TRpGroup::MaxRange);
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
