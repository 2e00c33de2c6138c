// What SetCommit makes of a group once its last unit is built: a GHQ stack, an HQ stack, or one combined unit.
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "forces/groups/UGroup_Common.h"
#include "foundation/texts/UConvert.h"
#include "rules/UFactionDef.h"
#include "script/UKeywords.h"
#include "script/forces/UBuilds.h"
#include "settings/USettings.h"
#include "world/views/URegion.h"

namespace {

namespace Commit {
enum : int { Nothing, GHQStack, HQStack, Recombine };
}
constexpr int GHQRank = 3, HQRank = 2;

bool FirstTwoUnitsHold(const TGroup& group, int family) {
    for (int index = 0; index < std::min(2, group.Count()); ++index)
        if (group.GetUnit(index)->CountElementsOfType(family) > 0) return true;
    return false;
}

/// Empty when nothing speaks against it.
std::string_view GHQRefusal(const TGroup& group) {
    const bool needsGHQUnit = rulCommandChain == CommandChain::ByStaffUnit;
    if (needsGHQUnit && group.Count() < 2) return "not enough units declared";
    if (needsGHQUnit && !FirstTwoUnitsHold(group, Family::GHQ)) return "First or second unit must have a GHQ,";
    if (!FirstTwoUnitsHold(group, Family::Leader)) return "First or Second unit must be a Leader,";
    if (group.GetCommanderRank() < GHQRank) return "leader is of too low rank,";
    if (!group.GetFaction() || !FactionDefs.TryGet(group.GetFaction()->DefUID)) return "Unreferenced FactionDef,";
    return {};
}

/// The entry that GMEParam names, else the nearest free one; -1 after an error line.
int ChooseGHQEntry(TCall& call, TFaction& faction) {
    faction.CalcFreeHQNames();
    if (const int named = faction.GetDef().FindGHQ(call.Engine.GMEParam); named != -1) return named;

    call.Report({"ApplyCreateUnit command, Fetching closest valid free GHQ info."});
    const TUnit& unit = *call.Engine.CurUnit;
    const TRegion* region = call.Engine.CurRegion;
    const bool anyFree = !faction.Military.FreeHQNames.IsEmpty();
    const int nearest =
        anyFree && region ? faction.FindNearestFreeGHQInfo(region->UID, unit.GetSubUnit(0)->GetNationTag()) : -1;
    call.Check(nearest != -1, {"=> ApplyCreateUnit command,",
                               anyFree ? "Search failed, No valid free GHQ for unit" : "No free GHQ for unit",
                               unit.GetDisplayName(), "for GHQGroup subcommand"});
    return nearest;
}

bool MakeGHQStack(TCall& call, TGroup& group) {
    const std::string_view refusal = GHQRefusal(group);
    if (!call.Check(refusal.empty(), {"=> ApplyCreateUnit command,", refusal, "for GHQGroup subcommand"})) return false;
    const int entry = ChooseGHQEntry(call, *group.GetFaction());
    if (entry == -1 ||
        !call.Check(group.CreateGHQStack(entry), {"=> ApplyCreateUnit command, One or more error(s) occured when "
                                                  "creating the GHQ, for GHQGroup subcommand"}))
        return false;
    call.Report({"ApplyCreateUnit command, GHQStack Status", group.UID, group.GetName(), group.GetStartRegionName()});
    call.Engine.LastGroup = &group;
    return true;
}

bool MakeHQStack(TCall& call, TGroup& group) {
    if (!call.Check(group.GetCommander(), {"=> ApplyCreateUnit command, no leader declared, for HQGroup subcommand"}) ||
        !call.Check(group.GetCommanderRank() >= HQRank,
                    {"=> ApplyCreateUnit command, leader is of too low rank, for HQGroup subcommand"}))
        return false;
    const HQCreation result = group.CreateHQStack(call.Engine.LastGroup, AllowCombined::No, WithinGHQRange::No);
    if (result != HQCreation::Done) {
        call.Error({"=> ApplyCreateUnit command, Error when creating the HQ, for HQGroup subcommand:",
                    result == HQCreation::NotAllowed   ? "Can't be HQ Stack"
                    : result == HQCreation::NoGHQStack ? "No GHQ found"
                                                       : "Update Error"});
        return false;
    }
    const TGroup* ghq = group.GetGHQGroup();
    call.Report({"ApplyCreateUnit command, HQStack Status", group.UID, group.GetName(), group.GetStartRegionName(),
                 "subordinated to", ghq ? ghq->GetName() : ""});
    return true;
}

/// They are merged all the same.
void ReportExcess(TCall& call, const TUnit& base, std::span<TUnit* const> others) {
    int elements = base.Count();
    for (const TUnit* other : others)
        if (elements + other->Count() <= subMaxNbPerUnit)
            elements += other->Count();
        else
            call.Error({"=> ApplyCreateUnit command, the unit", call.Engine.CurUnit->GetDisplayName(),
                        "can't be merged with unit", other->GetDisplayName(),
                        "the total SU exceeds the max number allowed."});
}

bool Recombine(TCall& call, TGroup& group) {
    const int count = std::min(ReadNumber(call.Engine.GMEParam), group.Count());
    if (!call.Check(
            count >= 2,
            {"=> ApplyCreateUnit command, not enough units declared or possible for the recombination:", count}))
        return false;
    call.Engine.GMEParam = std::to_string(NotANumber);

    TUnit& base = *group.GetUnit(group.Count() - count);
    const std::vector<TUnit*> others(group.Units.end() - (count - 1), group.Units.end());
    ReportExcess(call, base, others);
    base.Combine(others, RecordEntries::Yes, SkipCombineTest::Yes);
    if (rulCombi && base.HasLeader() && count > 2) {
        base.CombiKind = DivisionCombiKind;
        base.Privileged = 1;
        if (const std::string title = base.GetLeaderTitle(); !title.empty()) base.SetName(title);
    }
    return true;
}

} // namespace

bool CommitGroup(TCall& call) {
    int& mode = call.Engine.CommitMode;
    if (mode < Commit::GHQStack || mode > Commit::Recombine) return true;
    TGroup& group = *call.Engine.CurGroup;
    switch (std::exchange(mode, Commit::Nothing)) {
    case Commit::GHQStack: return MakeGHQStack(call, group);
    case Commit::HQStack: return MakeHQStack(call, group);
    default: return Recombine(call, group);
    }
}
