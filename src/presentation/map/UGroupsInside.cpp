// The groups that shelter in a town or lie in a harbour: how many they are, and in what condition.
#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapStructures.h"
#include "settings/UInterfaceSettings.h"

namespace {

bool IsIn(const TGroup& group, GroupsIn where) {
    return group.IsNaval() == (where == GroupsIn::Harbor) && IsGroupInside(group) && IsGroupShown(group) &&
           !IsGroupHiddenByMapFilter(group);
}

} // namespace

TShelteredGroups CountGroupsInside(const TTown& town, GroupsIn where) {
    TShelteredGroups found;
    for (const TGroup* group : town.Region.Groups) {
        if (!IsIn(*group, where)) continue;
        ++found.Groups;
        found.Units += group->Count();
    }
    return found;
}

std::string GetStructureBulletsImage(const TTown& town, GroupsIn where) {
    int units = 0, condition = 0;
    for (const TGroup* group : town.Region.Groups) {
        if (!IsIn(*group, where)) continue;
        const int own = group->CountLineUnits() + group->CountSupportUnits();
        // Scouts could not count them: a counter says "??" then.
        if (own > 0 && GetIntelLevel(*group) < StackVisibility::Strength) return std::string(NoPicture);
        units += own;
        condition += own * GetShownCondition(*group);
    }
    if (units == 0) return std::string(NoPicture);
    const int bullets =
        std::clamp(Round(double(units) / std::max(inoCSE_UnitsPerBullets, 1)), 1, std::max(inoCSE_MaxBulletsNb, 1));
    const int average = condition / units;
    const std::string_view color = where == GroupsIn::Harbor        ? "Blue"
                                   : average >= 34 && average <= 66 ? "Orange"
                                   : average > 66 && average <= 100 ? "Green"
                                                                    : "Red";
    return Concat("CityBullets_", color, "_", bullets, ".png");
}
