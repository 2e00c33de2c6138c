// How deep a group can dig itself in, and how long that takes. It digs in host/military/UHost_DailyOrders.cpp.
#include "forces/groups/UGroup_Common.h"

bool HasArtillery(const TGroup& group) {
    return group.FindElementOfSubTypes({SubType::Artillery}, SkipLoneLeaders::Yes) != nullptr;
}

int TGroup::GetMaxEntrenchment() const {
    const int limit = OwnerOf(*this).GetMaxEntrenchLevel();
    return HasArtillery(*this) ? limit : std::min(limit, cbtMaxEntrenchNotArt);
}

int TGroup::GetEntrenchTime() const {
    int days = spoBaseTimeEntrench;
    if (HarshnessOfRegion(StartSubSpace) != Harshness::None) days += spoHarshWeatherEntrench;
    if (GetTerrainType() != Terrain::Clear) days += spoNonClearEntrench;

    bool skilled = false;
    for (const TAbiSubU* ability : GetGroupAbilities(AbilityKind::Engineering)) {
        const int timePercent = ability->Def->GetParam(EngineeringParam::EntrenchTime);
        if (timePercent <= 0) continue;
        days = Round(days * std::max(25, timePercent - 5 * (ability->Value - 1)) / 100.0);
        skilled = true;
    }
    days *= Entrenchment + 1;
    if (!skilled && (HasElementMatching("*ConstEngineer*") || HasElementOfFamily(Family::Engineer)))
        days = std::max(1, days - 5);
    days += spoStrategicEntrench * StrategicRatingOf(*this);

    const int percent = std::max(0, 100 + OwnerOf(*this).FM_GetFacModValue(Modifier::EntrenchTime));
    return std::max(1, Round(percent * days / 100.0));
}
