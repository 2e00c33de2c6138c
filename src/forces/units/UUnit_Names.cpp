// What a unit is called, and the pictures and colours that it is shown with.
#include "forces/UForceRules.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UFactionDef.h"

namespace {

/// A staff that does not head a stack of its level.
bool IsIdleHeadquarters(const TUnit& unit) {
    if (!unit.CombinedInfo.empty() || unit.IsLineUnit()) return false;
    return (unit.HasElementOfType12() && !unit.IsHQUnit()) || (unit.HasFamily11Element() && !unit.IsGHQUnit());
}

/// Troops that a staff has taken in bear a name of their own, unless the nation calls them after their leader.
bool IsNamedDivision(const TUnit& unit) {
    if (unit.CombinedInfo.empty() || !unit.IsCombatUnit() || unit.HasElementOfType12()) return false;
    return !unit.GetSubUnit(0)->IsLeader() || !unit.GetFaction()->GetDef().LdrNameInHQ;
}

std::string FindDivisionName(const TUnit& unit, const TFaction& faction) {
    const std::string title = unit.GetLeaderTitle();
    if (!title.empty() && title != unit.Name && !faction.IsNameInUse(title)) return title;
    const std::string free = faction.GetCombiUnitName(DivisionCombiKind);
    return free.empty() ? unit.Name : free;
}

std::string Localized(std::string_view key, const std::string& argument) {
    return FormatLocal(GetLocalString(key), {argument});
}

const TModel* ModelOnCounter(const TUnit& unit) {
    const TModel& first = unit.GetSubUnit(0)->GetModel();
    const bool isStaff = (first.Family == Family::GHQ || first.Family == Family::HQDiv) && unit.IsSupportUnit();
    if (isStaff || first.Family == Family::Leader) return &first;

    std::vector<TElementQuota> counts = unit.FillModelCounts();
    if (unit.GetKind() == ForceKind::Naval)
        std::erase_if(counts,
                      [](const TElementQuota& quota) { return Models.Get(quota.Key)->Class == ModelClass::Air; });
    return FindLeadingModel(counts);
}

std::string_view ShownNationTag(const TUnitDef& def, const TFactionDef& owner) {
    if (ContainsStr(owner.NativeTag, def.NationTag)) return def.NationTag;
    for (std::string_view tag : Fields(def.OverrideTag))
        if (ContainsStr(owner.NativeTag, tag)) return tag;
    return {};
}

} // namespace

std::string TUnit::GetDisplayName() const {
    if (Elements.IsEmpty() || IsLeaderOnly()) return Name;
    const TSubUnit& first = *Elements[0];
    if (IsIdleHeadquarters(*this))
        return ContainsStr(Name, "HQ") || ContainsStr(Name, "QG") ? Name : Localized("strHQUnitNameAppend", Name);

    const TFaction* faction = GetFaction();
    if (!faction) return Name;
    if (IsCombatUnit() && first.IsLeader() && faction->GetDef().LdrNameInHQ)
        return Localized("strCombinedUnitWithLeader", first.GetModel().ShortName);
    if (IsNamedDivision(*this)) return CombiName.empty() ? FindDivisionName(*this, *faction) : CombiName;

    const TUnitDef& def = GetUnitDef();
    const bool captured = first.CapturedFromFactionUID > 0 && !faction->HasNativeTag(def.NationTag);
    return captured ? Localized("strCapturedAppend", def.Name) : Name;
}

void TUnit::SettleNames() {
    const TFaction* faction = GetFaction();
    if (Elements.IsEmpty() || !faction || faction->Loading) return;
    if (IsLeaderOnly())
        Elements[0]->Name = Name;
    else if (CombiName.empty() && IsNamedDivision(*this))
        CombiName = FindDivisionName(*this, *faction);
}

std::string TUnit::GetShortName() const {
    constexpr std::size_t LongestShortName = 17;
    const std::string& ofDef = GetUnitDef().ShortName;
    const TSubUnit* leader = GetLeader();
    const std::string& name =
        leader ? (ofDef.empty() ? leader->GetModel().ShortName : ofDef) : (ShortName.empty() ? ofDef : ShortName);
    return name.empty() ? GetDisplayName().substr(0, LongestShortName) : name;
}

std::string TUnit::GetLeaderTitle() const {
    const TSubUnit* first = Elements.TryGet(0);
    if (!IsHQKind() || !first || !first->IsLeader()) return LeaderTitle;
    return first->GetRankTitle() + " " + first->GetModel().ShortName;
}

const std::string& TUnit::GetGenericSuffix() const {
    if (const std::string& bitmap = GetUnitDef().Bitmap; !bitmap.empty()) return bitmap;
    if (Caches.GenericSuffix.empty() && !Elements.IsEmpty())
        if (const TModel* model = ModelOnCounter(*this)) Caches.GenericSuffix = model->GetPortraitSuffix();
    return Caches.GenericSuffix;
}

std::string TUnit::GetGenericName() const {
    const std::string& bitmap = GetUnitDef().Bitmap;
    return bitmap.empty() ? "Unit" + GetGenericSuffix() : bitmap;
}

std::string TUnit::GetArmyImageName() const {
    return (GetKind() == ForceKind::Land ? "Army" : "Fleet") + GetGenericSuffix();
}

const TFactionDef* TUnit::GetNationDef() const {
    const TFaction* faction = Caches.NationDef ? nullptr : GetFaction();
    if (!faction) return Caches.NationDef;

    const TFactionDef& owner = faction->GetDef();
    const TUnitDef& def = GetUnitDef();
    const std::string_view tag = def.NationTag == owner.FactionTag ? "" : ShownNationTag(def, owner);
    const TFactionDef* nation = tag.empty() ? nullptr : FactionDefs.GetByTag(tag);
    return Caches.NationDef = nation && nation != FactionDefs.Common ? nation : &owner;
}
