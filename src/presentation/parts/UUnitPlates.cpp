// The parts of a plate that several windows show alike.
#include "presentation/parts/UUnitPlates.h"

#include "foundation/display/UFontHandler.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekButton.h"

namespace {

constexpr int PlateNameMargin = 4;

/// Whether it works now, by the activation of the unit.
bool IsEffective(const TAbiDef& ability, const TUnit& unit) {
    const int when = ability.GetEffectivity();
    return when == Effectivity::Always || (when == Effectivity::WhenActive) == (unit.GetActivationValue() != 0);
}

std::string Describe(const TAbiModel& ability, bool isEffective) {
    const TAbiDef& def = *ability.Def;
    std::string text = def.Name;
    if (ability.Level > 1) text += Concat("  (", strLevel, " @", ability.Level, ")");
    text += "\xA7" + def.Text;
    if (!isEffective) text += " " + strNonEffective;
    return text + "\xA7" + AbilityApplyLabel(def.ModelKind());
}

/// "10th Line" for "10th Line Brigade"; nothing for a unit with a name of its own.
std::string NameInShort(const TUnit& unit) {
    if (unit.IsLeaderOnly()) return unit.GetShortName();
    std::string name = unit.GetDisplayName();
    const TUnitDef& def = unit.GetUnitDef();
    const bool isCalledStaff = name == FormatLocal(strHQUnitNameAppend, {unit.Name});
    if (isCalledStaff && ContainsStr(def.ShortName, "HQ")) name = unit.Name; // not "Army HQ HQ"
    const std::size_t place = name.rfind(def.Name);
    if (place == name.npos || def.ShortName.empty()) return {};
    return name.replace(place, def.Name.size(), def.ShortName);
}

/// A badge turns red when the ability does not help now.
TColor Redden(TColor color) {
    const TColorParts parts = SplitRGBA(color);
    return MakeRGBA(255, parts.Green, parts.Blue, parts.Alpha);
}

} // namespace

TColor GetPlateColor(const TUnitDef& def, const TFaction& owner) {
    const bool isOwn = owner.HasNativeTag(def.NationTag);
    return isOwn && def.Color != colWhite ? def.Color : owner.GetColor1();
}

std::string GetPlatePicture(const TUnit& unit) {
    const TSubUnit* first = unit.Count() > 0 ? unit.GetSubUnit(0) : nullptr;
    return first && first->IsLeader() ? first->GetModel().Portrait : unit.GetGenericName();
}

std::string GetPlatePicture(const TUnitDef& def) {
    const TModel* first = def.GetFirstModel();
    return first && first->IsLeader() ? first->Portrait : def.GetUnitName();
}

std::string GetPlateNamePicture(const TUnit& unit) {
    if (unit.HasMarkedElement()) {
        const int tenths = unit.GetFlaggedPercent() / 10;
        return Concat("unit_name_bgd_", tenths < 10 ? "0" : "", tenths, ".png");
    }
    if (unit.IsHQKind()) return "unit_name_bgd2.png";
    return unit.GetCombinedCount() > 0 || unit.HasCombiKind() ? "unit_name_bgd3.png" : "unit_name_bgd.png";
}

std::string_view GetOfferPlate(bool isPossible) {
    return isPossible ? "single_unit_back_white.png" : "single_unit_back_red.png";
}

std::string FitPlateName(std::string_view name, const TZekLabel& label) {
    // The mark would begin a control code.
    return ShortenName(RemoveChar(name, '@'), label.FontID, label.DesignWidth - PlateNameMargin);
}

std::string GetPlateName(const TUnit& unit, std::string_view fontID, int limit) {
    const auto isTooLong = [&](const TUnit& other) { return TextWidthByFont(other.GetDisplayName(), fontID) >= limit; };
    const auto isShortened = [&](const TUnit& other) {
        return isTooLong(other) && !other.IsLeaderOnly() && !NameInShort(other).empty();
    };
    // The units of a force stand side by side, and are all called in the same way.
    const TGroup* group = unit.IsLeaderOnly() ? nullptr : unit.GetParentGroup();
    const bool isShort = isTooLong(unit) || (group && AnyWhere(group->Units, isShortened));
    const std::string inShort = isShort ? NameInShort(unit) : "";
    return ShortenName(inShort.empty() ? unit.GetDisplayName() : inShort, fontID, limit);
}

std::string GetPlateName(const TUnit& unit, const TZekLabel& label) {
    return RemoveChar(GetPlateName(unit, label.FontID, label.DesignWidth - PlateNameMargin), '@');
}

TAbilityLook GetAbilityLook(const TAbiModel& ability, const TSubUnit* element) {
    const TUnit* unit = element ? element->GetUnit() : nullptr;
    const bool isEffective = !unit || IsEffective(*ability.Def, *unit);
    const bool isAbroad = element && ability.Def->Kind == AbilityKind::HomeBound && element->IsOutsideHomeArea();
    return {isEffective && !isAbroad ? ability.Def->Color : Redden(ability.Def->Color), Describe(ability, isEffective)};
}

void SetAbility(TZekImage* badge, TZekImage* sign, const TAbiModel& ability, const TSubUnit* element) {
    if (!badge || !sign) return;
    const TAbilityLook look = GetAbilityLook(ability, element);
    badge->SetImage("abi_circle.png");
    badge->Color = look.Color;
    badge->SetHint(look.Hint);
    sign->SetImage(ability.Def->ImageID);
    sign->SetHint(look.Hint);
}
