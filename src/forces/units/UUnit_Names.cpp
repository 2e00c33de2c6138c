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
    if (Elements.IsEmpty()) return Name;
    TSubUnit& first = *Elements[0];
    if (IsLeaderOnly()) return first.Name = Name;
    if (IsIdleHeadquarters(*this))
        return ContainsStr(Name, "HQ") || ContainsStr(Name, "QG") ? Name : Localized("strHQUnitNameAppend", Name);

    const TFaction* faction = GetFaction();
    if (!faction) return Name;
    const bool isDivision = IsCombatUnit();
    if (isDivision && first.IsLeader() && faction->GetDef().LdrNameInHQ)
        return Localized("strCombinedUnitWithLeader", first.GetModel().ShortName);

    if (isDivision && !CombinedInfo.empty() && !HasElementOfType12()) {
        if (CombiName.empty()) {
            // The search for a free name may ask this unit for its own.
            CombiName = Name;
            const std::string title = GetLeaderTitle();
            const bool titleIsFree = !title.empty() && title != Name && !faction->IsNameInUse(title);
            CombiName = titleIsFree ? title : faction->GetCombiUnitName(DivisionCombiKind);
            if (CombiName.empty()) CombiName = Name;
        }
        return CombiName;
    }

    const TUnitDef& def = GetUnitDef();
    const bool captured = first.CapturedFromFactionUID > 0 && !faction->HasNativeTag(def.NationTag);
    return captured ? Localized("strCapturedAppend", def.Name) : Name;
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
    return Caches.NationDef = nation ? nation : &owner;
}
