// The names and numbers that a faction gives to its groups, units, elements and structures.
#include "factions/UFaction.h"

#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <unordered_set>

namespace {

/// Letter case does not count.
using TNameSet = std::unordered_set<std::string, TextHash, TextEqual>;

std::string Numbered(int number, bool inDigits, std::string_view name) {
    return inDigits ? NumberedName(number, name) : Concat(IntToRoman(number), ". ", name);
}

/// The first name with one of the two keys that nobody bears; empty when there is none.
std::string FirstFreeName(const TMixedDoubleList& names, int key, int otherKey, const TNameSet& taken) {
    for (const auto& [nameKey, text] : names)
        if ((nameKey == key || nameKey == otherKey) && !taken.contains(Trim(text))) return std::string(Trim(text));
    return {};
}

/// Its own, that of the division that it leads, and those that the others in it get back when they part.
Lines NamesOf(const TUnit& unit) {
    Lines names{unit.Name};
    if (!unit.CombiName.empty()) names.push_back(unit.CombiName);
    for (const TCombinedEntry& entry : unit.GetCombinedEntries()) names.push_back(entry.Name);
    return names;
}

TNameSet UnitNames(const TFaction& faction) {
    TNameSet names;
    for (const TGroup* group : faction.Groups)
        for (const TUnit* unit : group->Units)
            for (const std::string& name : NamesOf(*unit)) names.insert(name);
    return names;
}

void AddTag(std::string& tags, std::string_view tag) {
    if (tags.find(tag) == std::string::npos) tags += Concat(tag, '|');
}

/// Words the name of a group. A group of another nation's troops is named in that nation's way.
class TGroupNamer {
public:
    TGroupNamer(const TFaction& owner, const TGroup& group)
        : Owner(owner), Group(group), Commander(group.GetCommander()), Foreign(group.GetDisplayFaction()) {
        if (Foreign && Foreign->UID == owner.DefUID) Foreign = nullptr;
    }

    std::string ArmyName() const {
        const std::string& staff = Foreign ? Foreign->HQStackName : Owner.GetHQStackName();
        if (Group.IsHQStack() && (Commander || !Contains(staff, Placeholder))) return WithCommander(staff);
        if (Group.Count() == 1) {
            const TUnit& unit = *Group.GetUnit(0);
            return unit.IsLeaderOnly() && Commander ? Commander->GetModel().Name : unit.GetDisplayName();
        }
        return WithCommander(GameSim->Regions->IsColonialRegion(Group.StartSubSpace) ? ColonialForce() : HomeForce());
    }

    std::string FleetName() const {
        if (Commander) return WithCommander(Owner.GetLeaderFleetName());
        return Group.Count() == 1 ? Group.GetUnit(0)->GetDisplayName() : Owner.GetFleetName();
    }

    /// Only stacks of the faction's own troops that do not bear a commander's name.
    bool GetsNumber() const {
        if (Group.Count() <= 1) return false;
        if (Group.IsHQStack() ? Contains(Owner.GetHQStackName(), Placeholder) : Commander != nullptr) return false;
        for (const TSubUnit* first : Group.Elements()) return Owner.HasNativeTag(first->GetModel().NationTag);
        return false;
    }

private:
    std::string WithCommander(const std::string& text) const {
        return Commander ? FormatLocal(text, {Commander->GetModel().Name}) : text;
    }

    bool IsSmall() const { return Group.GetCommandNeed() < ldrCommandMaximaRank2; }

    const std::string& ColonialForce() const {
        if (!Commander) return IsSmall() ? Owner.GetColoName() : Owner.GetForceName();
        switch (Commander->GetLeaderRank()) {
        case 1: return Owner.GetLeader1ColoForce();
        case 2: return Owner.GetLeader2ColoForce();
        default: return Owner.GetLeader3ColoForce();
        }
    }

    const std::string& HomeForce() const {
        if (!Commander && IsSmall()) return Foreign ? Foreign->DetachName : Owner.GetDetachName();
        if (!Commander) return Foreign ? Foreign->ForceName : Owner.GetForceName();
        switch (Commander->GetLeaderRank()) {
        case 1: return Foreign ? Foreign->Leader1Force : Owner.GetLeader1Force();
        case 2: return Foreign ? Foreign->Leader2Force : Owner.GetLeader2Force();
        default: return Foreign ? Foreign->Leader3Force : Owner.GetLeader3Force();
        }
    }

    const TFaction& Owner;
    const TGroup& Group;
    const TSubUnit* Commander;
    const TFactionDef* Foreign;
};

} // namespace

// --- Groups

int TFaction::GetNextGroupNumber(const TGroup& group) const {
    const bool amongHQs = group.IsHQStack();
    TIntList taken;
    for (const TGroup* other : Groups)
        if (other != &group && other->GetKind() == group.GetKind() && (!amongHQs || other->IsHQStack()))
            taken.push_back(other->GetNumberFromName());
    return taken.FirstFreeNumber();
}

std::string TFaction::GetGroupDisplayName(const TGroup& group, NameAsLand asLand) const {
    const TGroupNamer namer(*this, group);
    const std::string name = asLand == NameAsLand::Yes || !group.IsNaval() ? namer.ArmyName() : namer.FleetName();
    const auto isTaken = [&](const std::string& wanted) {
        return AnyWhere(Groups, [&](const TGroup* other) { return other != &group && other->GetName() == wanted; });
    };
    // Two borrowed fleets would both be called Squadron.
    const bool isShared = group.Count() > 1 && !group.GetCommander() && isTaken(name);
    if (!namer.GetsNumber() && !isShared) return name;
    const auto withNumber = [&](int number) { return Numbered(number, GetGroupNumbering() != 0, name); };
    // It keeps its number when a lower one becomes free.
    const std::string own = withNumber(group.GetNumberFromName());
    return own == group.GetName() && !isTaken(own) ? own : withNumber(GetNextGroupNumber(group));
}

void TFaction::UpdateGroupNames() {
    for (TGroup* group : Groups) group->UpdateName();
}

std::string TFaction::GetGroupNationTags() const {
    std::string tags;
    for (const TGroup* group : Groups)
        if (const TFactionDef* nation = group->GetDisplayFaction()) AddTag(tags, nation->FactionTag);
    return tags;
}

// --- Units

int TFaction::GetNextUnitNumber(int kind) const {
    const bool inDigits = GetUnitNumbering() != 0;
    TIntList taken;
    for (const TGroup* group : Groups) {
        for (const TUnit* unit : group->Units) {
            if (unit->Count() == 0 || unit->GetKind() != kind) continue;
            for (const std::string& name : NamesOf(*unit))
                taken.push_back(inDigits ? FirstIntInString(name) : RomanToInt(LeadingRomanNumeral(name)));
        }
    }
    return taken.FirstFreeNumber();
}

Lines TFaction::GetNamesInUse() const {
    const TNameSet names = UnitNames(*this);
    Lines sorted(names.begin(), names.end());
    std::sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return CompareText(a, b) < 0; });
    return sorted;
}

bool TFaction::IsNameInUse(std::string_view name) const {
    return UnitNames(*this).contains(name);
}

std::string TFaction::GetCombiUnitName(int combiKind) const {
    if (combiKind != DivisionCombiKind) {
        LogMsg({"TFaction.GetCombiUnitName", "This combination kind", combiKind, "is not handled yet."}, Error);
        return {};
    }
    const TNameSet taken = UnitNames(*this);
    for (std::string_view name : Fields(GetLargeCombiName()))
        if (!taken.contains(name)) return std::string(name);
    return {};
}

std::string TFaction::GetNewUnitName(const TUnitDef& def) const {
    const int areaUID = def.Area != NoUID ? def.Area : def.AltArea;
    if (!def.CustomNames.IsEmpty())
        if (std::string name = FirstFreeName(def.CustomNames, areaUID, NoUID, UnitNames(*this)); !name.empty())
            return name;

    const TModel* first = def.GetFirstModel();
    if (!first || first->Family == Family::GHQ || first->Family == Family::HQDiv) return def.Name;
    return Numbered(GetNextUnitNumber(def.GetKind()), GetUnitNumbering() != 0, def.Name);
}

std::string TFaction::GetUnitNationTags() const {
    std::string tags;
    for (const TGroup* group : Groups)
        for (const TUnit* unit : group->Units) AddTag(tags, unit->GetUnitDef().NationTag);
    return tags;
}

// --- Elements and structures

std::string TFaction::GetNewElementName(const TModel& model, int areaUID) const {
    if (model.CustomNames.IsEmpty() || model.IsLeader()) return model.Name;

    TNameSet taken;
    for (const TGroup* group : Groups)
        for (const TSubUnit* element : group->Elements())
            if (const TModel& its = element->GetModel();
                its.SubType == model.SubType && its.NationTag == model.NationTag)
                taken.insert(element->GetName());
    return FirstFreeName(model.CustomNames, areaUID, NoUID, taken);
}

std::string TFaction::GetNewStrucName(const TStrucDef& def) const {
    if (!Economy.StrucNames.HasKey(def.Family)) return def.Name;

    TNameSet taken;
    for (const TRegion* view : *Regions)
        for (const TStructure* structure : view->Structures)
            if (structure->GetDef().Family == def.Family) taken.insert(structure->Name);
    if (std::string name = FirstFreeName(Economy.StrucNames, def.Family, def.Family, taken); !name.empty()) return name;

    LogMsg(
        {"TFaction.GetNewStrucName", "No valid name found for ", GetName(), " for structure Def:", def.UID, def.Name});
    return def.Name;
}

void TFaction::mdlStrucCustName(int family, std::string_view name) {
    if (!name.empty()) Economy.StrucNames.Add(family, name);
}
