// The plates on which windows show units: their colour, picture, name band and abilities.
#pragma once

#include "rules/UAbilityDef.h"

class TFaction;
class TSubUnit;
class TUnit;
class TUnitDef;
class TZekImage;
class TZekLabel;

/// That of its nation, unless the definition gives its own troops another.
TColor GetPlateColor(const TUnitDef& def, const TFaction& owner);
/// A leader's portrait, or the troops.
std::string GetPlatePicture(const TUnit& unit);
std::string GetPlatePicture(const TUnitDef& def);
/// Behind the name: it tells headquarters, combined units, and how far a new unit is raised.
std::string GetPlateNamePicture(const TUnit& unit);

/// Behind the name of what can be raised or built: red where it can't be now.
std::string_view GetOfferPlate(bool isPossible);

/// Shortened until it fits into the label.
std::string FitPlateName(std::string_view name, const TZekLabel& label);
/// "3rd Frigates" where there is no room for "3rd Frigate Squadron".
std::string GetPlateName(const TUnit& unit, const TZekLabel& label);
std::string GetPlateName(const TUnit& unit, std::string_view fontID, int limit);

/// Where a form with plates stores how many abilities one shows.
inline constexpr int AbilitiesStored = 2;
/// An ability that stands for several others hides them. When there are too many, only such ones are shown.
template <class Ability>
std::vector<const Ability*> ChooseAbilities(const std::vector<Ability>& abilities, int places) {
    const auto isComposite = [](const Ability& ability) { return ability.Def->Kind == AbilityKind::Composite; };
    const auto isHidden = [&](const Ability& ability) {
        return std::ranges::any_of(abilities, [&](const Ability& other) {
            const auto named = std::span(other.Def->Params).first(TAbiDef::EffectivityParam);
            return isComposite(other) && ability.AbiUID > 0 && Contains(named, ability.AbiUID);
        });
    };
    std::vector<const Ability*> chosen;
    for (const Ability& ability : abilities) {
        if (CountOf(chosen) == places) break;
        if (!isHidden(ability) && (CountOf(abilities) <= places || isComposite(ability))) chosen.push_back(&ability);
    }
    return chosen;
}

struct TAbilityLook {
    TColor Color; ///< of the badge; red when the ability does not help now
    std::string Hint;
};
/// Without an element it is that of a model.
TAbilityLook GetAbilityLook(const TAbiModel& ability, const TSubUnit* element);

/// Its coloured badge and the sign on it. Without an element it is that of a model.
void SetAbility(TZekImage* badge, TZekImage* sign, const TAbiModel& ability, const TSubUnit* element = nullptr);
