// The people of a region as one faction counts on them: their loyalty, their numbers, their growth and their kinship.
#include "factions/UFaction.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

Kinship KinshipOf(int largest, int own, const TIntList& accepted) {
    if (largest == own) return Kinship::Own;
    return accepted.Contains(largest) ? Kinship::Accepted : Kinship::Foreign;
}

bool IsOwner(const TRegion& view) {
    return view.GetCmn().Owner == &view.GetFaction();
}

} // namespace

int TRegion::GetLoyalty() const {
    return rulSimpleLoyalty ? GetSimpleLoyalty() : Loyalty;
}

int TRegion::GetSimpleLoyalty() const {
    if (!rulSimpleLoyalty) {
        LogMsg({"TRegion.GetSimpleLoyalty", "Simple loyalty should only be called if the rule is active"}, Error);
        return 0;
    }
    if (!GameSim->LoyaltyRule) return 100;
    const int shared = GetCmn().GetLoyalty(), side = GetFaction().Side;
    if (shared == NoLoyalty || side == 0) return shared;
    return side == 1 ? 100 - shared : 0;
}

int TRegion::GetFactionPopulation() const {
    return GetOwnerWeightedPopulation() + GetControlledRestPopulation();
}

int TRegion::GetOwnerWeightedPopulation() const {
    return IsOwner(*this) ? GetCmn().GetWeightedPopulation() : 0;
}

int TRegion::GetControlledRestPopulation() const {
    return PercentOf(GetCmn().GetNonWeightedPopulation(), Control);
}

int TRegion::GetClassShare(int socialClass) const {
    const double total = GetCmn().GetPopTotal();
    const int percent = GetCmn().GetClassPerc(socialClass), weight = TRegionCmn::GetOwnerWeight(socialClass);
    const int asOwner = IsOwner(*this) ? Round(total * percent / 100 * weight / 100) : 0;
    return asOwner + Round(total * Control / 100 * percent / 100 * (100 - weight) / 100);
}

double TRegion::GetGrowthRate() const {
    const TRegionCmn& record = GetCmn();
    auto byShortfall = [](int percent, int perTenPoints) { return (100 - percent) * perTenPoints / 10.0; };
    double hundredths = popGR_BasePerc + byShortfall(GetLoyalty(), popGR_LoyaltyModPer10) +
                        byShortfall(record.Education, popGR_EducationModPer10) +
                        byShortfall(record.Contentment, popGR_ContentmentModPer10) +
                        byShortfall(record.Development, popGR_DevelopmentModPer10);
    if (record.IsPillaged()) hundredths += popGR_PillageMod;
    hundredths += GetFaction().FM_GetFacModValue(Modifier::GrowthByReligion + static_cast<int>(GetReligionRelation()));
    hundredths +=
        GetFaction().FM_GetFacModValue(Modifier::GrowthByNationality + static_cast<int>(GetNationalityRelation()));
    return hundredths / 100;
}

bool TRegion::IsMilitancyHigh() const {
    const int government = GetFaction().Attributes.GetValue(FacAttrib::Government);
    return GetCmn().Militancy >= (government == 3 ? 1 : government == 2 ? 10 : 30);
}

Kinship TRegion::GetNationalityRelation() const {
    TFaction& faction = GetFaction();
    if (faction.Territory.NationalEthnics.IsEmpty()) faction.UpdateNationalEthnics();
    return KinshipOf(GameSim->Regions->GetTopEntry(UID), faction.GetNationality(), faction.Territory.NationalEthnics);
}

Kinship TRegion::GetReligionRelation() const {
    TFaction& faction = GetFaction();
    if (faction.Territory.NationalReligions.IsEmpty()) faction.CalcNationalReligions();
    return KinshipOf(GameSim->Regions->GetTopEntryExcept(UID), faction.GetCapitalReligion(),
                     faction.Territory.NationalReligions);
}
