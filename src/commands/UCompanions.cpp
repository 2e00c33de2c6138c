// Who goes along with a force.
#include "commands/UCompanions.h"

#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "factions/messages/UJoinedNews.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"

#include <map>

namespace {

/// The key of the reason. Null for one that goes along with others.
const char* FindWhyAlone(const TGroup& group) {
    return group.HasFixedUnit(0)           ? "strAloneAsFixed"
           : group.IsTabOpen()             ? "strAloneAsLocked"
           : group.LinkedGroupUID != NoUID ? "strAloneAsLinked"
           : group.GetCommander()          ? "strAloneAsLed"
           : group.IsGHQStack()            ? "strAloneAsHeadquarters"
                                           : nullptr;
}

/// Empty for one that goes along with others.
std::string TellWhyAlone(const TGroup& group) {
    const char* reason = FindWhyAlone(group);
    return reason ? GetLocalString(reason) : "";
}

bool MayGoAlong(const TGroup& group) {
    return !group.IsEmpty() && !FindWhyAlone(group);
}

template <class Suits>
std::vector<TGroup*> ListOthers(const TGroup& group, Suits suits) {
    std::vector<TGroup*> others;
    for (TGroup* other : GameSim->Regions->GetItem(group.StartSubSpace).Groups)
        if (other != &group && other->FactionUID == group.FactionUID && other->IsNaval() == group.IsNaval() &&
            suits(*other))
            others.push_back(other);
    return others;
}

/// By the counter or the number that stands for all of them.
bool IsCarriedWithOthers(const TGroup& group) {
    return Screen.Drag.WithOthers && Screen.Drag.EltUID == group.UID;
}

/// Of three or more whom the same holds only the first is named.
std::string TellWhoStaysBecause(const std::string& reason, const Lines& names) {
    constexpr int mostNamed = 2;
    Lines texts;
    for (const std::string& name : names)
        texts.push_back(FormatLocal(GetLocalString("strStaysBehind"), {name, reason}));
    if (CountOf(names) > mostNamed)
        texts = {texts.front(), FormatLocal(GetLocalString("strSoDoOthers"), {CountOf(names) - 1})};
    return Join(texts, " ");
}

} // namespace

TGroup* FindFirstToLeave(TGroup& inside) {
    if (!inside.HasFixedUnit(0)) return &inside;
    const auto others =
        ListOthers(inside, [](const TGroup& other) { return IsGroupInside(other) && !other.HasFixedUnit(0); });
    return others.empty() ? &inside : others.front();
}

std::vector<TGroup*> ListNeighbours(const TGroup& group) {
    const bool isInside = IsGroupInside(group);
    return ListOthers(group, [&](const TGroup& other) {
        return !other.IsEmpty() && IsGroupInside(other) == isInside && (isInside || AreOnOneSpot(group, other));
    });
}

std::vector<TGroup*> ListCompanions(const TGroup& group) {
    if (!MayGoAlong(group)) return {};
    std::vector<TGroup*> companions = ListNeighbours(group);
    std::erase_if(companions,
                  [&](const TGroup* other) { return !MayGoAlong(*other) || other->EndSubSpace != group.EndSubSpace; });
    return companions;
}

bool IsCarriedByTab(const TGroup& group) {
    return GetCarriedGroup() == &group && !Screen.Drag.WithOthers;
}

std::vector<TGroup*> ListCarriedWith(const TGroup& group) {
    return IsCarriedWithOthers(group) ? ListCompanions(group) : std::vector<TGroup*>();
}

TLeavingOthers::TLeavingOthers(const TGroup& group) : Group(group) {
    if (group.IsMoving() || !IsCarriedWithOthers(group)) return;
    WhyAlone = TellWhyAlone(group);
    Others = ListNeighbours(group);
    for (const TGroup* companion : ListCompanions(group)) std::erase(Others, companion);
}

std::string TLeavingOthers::TellWhoStays() const {
    if (Group.Killed || !Group.IsMoving()) return "";
    Lines names, texts;
    std::map<std::string, Lines> held;
    for (const TGroup* other : Others) {
        // Whoever guards a town is not expected to leave it.
        if (other->Killed || other->IsMoving() || (IsGroupInside(*other) && other->HasFixedUnit(0))) continue;
        const std::string reason = TellWhyAlone(*other);
        names.push_back(other->GetName());
        if (!reason.empty()) held[reason].push_back(names.back());
    }
    for (const auto& [reason, those] : held) texts.push_back(TellWhoStaysBecause(reason, those));
    if (WhyAlone.empty() || names.empty()) return Join(texts, " ");
    const bool leadsCorps = AnyWhere(Group.ListFollowers(), &TGroup::IsMoving);
    return FormatLocal(GetLocalString(leadsCorps ? "strGoesWithCorps" : "strGoesAlone"),
                       {Group.GetName(), WhyAlone, NameForces(names)});
}
