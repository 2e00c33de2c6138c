// The rules by which a faction's structures raise garrisons of their own. They are kept as the text that is saved.
#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

namespace {

constexpr char RuleEnd = '&';
constexpr int Any = -1;

struct TGarrisonRule {
    int AreaUID = Any, StrucType = Any, UnitDefUID = NoUID, Chance = 0;

    static TGarrisonRule Read(std::string_view text) {
        Fields fields(text);
        return {fields.NextInt(), fields.NextInt(), fields.NextInt(), fields.NextInt()};
    }
    std::string Text() const {
        return Concat(AreaUID, '|', StrucType, '|', UnitDefUID, '|', Chance, "|Gar1|Gar2|Gar3|Gar4");
    }
};

/// An alias that a script could not resolve reads as 0. One such value may be meant; several are not.
void ReportUnresolvedAliases(std::string_view rules, const TGarrisonRule& added) {
    const auto check = [&](int value, int& found, const char* text) {
        if (value != 0) return;
        if (found > 0)
            LogMsg({"AddGarrisonsInfos", "Aliases seem to be not parsed correctly", "Found", found, text,
                    "check the Script Command for these values:", "UnitDef:", added.UnitDefUID, "Area:", added.AreaUID,
                    "CheckChance:", added.Chance},
                   Error);
        ++found;
    };
    int areas = 0, units = 0;
    for (std::string_view text : Fields(rules, RuleEnd)) {
        const TGarrisonRule rule = TGarrisonRule::Read(text);
        check(rule.AreaUID, areas, "occurences of Area UID 0 used!");
        check(rule.UnitDefUID, units, "occurences of Unit UID 0 used!");
    }
}

} // namespace

void TFaction::AddGarrisonsInfos(int areaUID, int strucType, int chance, int unitDefUID) {
    std::string rules;
    bool replaced = false;
    for (std::string_view text : Fields(Slots[Slot::GarrisonRules], RuleEnd)) {
        const TGarrisonRule rule = TGarrisonRule::Read(text);
        if (!replaced && rule.AreaUID == areaUID && rule.StrucType == strucType)
            replaced = true;
        else
            rules.append(text) += RuleEnd;
    }
    const TGarrisonRule added{areaUID, strucType, unitDefUID, chance};
    Slots[Slot::GarrisonRules] = rules + added.Text() + RuleEnd;

    if (FullDebug && (areaUID == 0 || unitDefUID == 0)) ReportUnresolvedAliases(Slots[Slot::GarrisonRules], added);
}

void TFaction::ClearGarrisons() {
    Slots[Slot::GarrisonRules].clear();
}

int TFaction::GetGarrisonsCount() const {
    return CountChar(Slots[Slot::GarrisonRules], RuleEnd);
}

TGarrisonInfo TFaction::GetGarrisonInfo(int regionUID, int strucType, GarrisonMatch match) const {
    for (std::string_view text : Fields(Slots[Slot::GarrisonRules], RuleEnd)) {
        const TGarrisonRule rule = TGarrisonRule::Read(text);
        const bool typeFits = rule.StrucType == Any ? match == GarrisonMatch::AnyType : rule.StrucType == strucType;
        if (typeFits && (rule.AreaUID == Any || Areas.RegionInList(rule.AreaUID, regionUID)))
            return {rule.UnitDefUID, rule.Chance};
    }
    return {};
}
