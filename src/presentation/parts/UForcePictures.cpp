// Choosing the pictures of units.
#include "presentation/parts/UForcePictures.h"

#include "drawing/UThing.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UPictureSettings.h"

namespace {

/// Above `Over` percent, the picture has that name.
struct TStep {
    int Over;
    int Name;
};

int NameOf(std::span<const TStep> steps, int percent) {
    const TStep* found = &steps[0];
    for (const TStep& step : steps)
        if (percent > step.Over) found = &step;
    return found->Name;
}

constexpr TStep HealthSteps[] = {{-1, 0}, {10, 1}, {19, 2}, {39, 3}, {59, 4}, {79, 5}};
constexpr TStep StrengthSteps[] = {{-1, 5}, {19, 4}, {39, 3}, {59, 2}, {79, 1}};
constexpr TStep StoreSteps[] = {{-1, 0}, {10, 20}, {25, 40}, {49, 60}, {69, 80}, {89, 100}};
constexpr TStep IndicatorSteps[] = {{-1, 0}, {10, 20}, {30, 40}, {50, 60}, {70, 80}, {90, 100}};
constexpr TStep CohesionSteps[] = {{-1, 0}, {10, 1}, {30, 2}, {50, 3}, {70, 4}, {90, 5}};

int CountChevrons(int elements) {
    constexpr int most = 10;
    return std::clamp(Round(elements / double(std::max(1, inoChevronRatio))), 1, most);
}

bool IsCavalry(const TSubUnit& element) {
    return element.GetFamily() == Family::Cavalry || element.GetFamily() == Family::HeavyCavalry;
}

} // namespace

std::string GetUnitGaugeImage(int percent) {
    return Concat("Unit_Gauge_", NameOf(HealthSteps, percent), ".png");
}

std::string GetStrengthGaugeImage(int percent) {
    return Concat("symbole jauge_", NameOf(StrengthSteps, percent), ".bmp");
}

std::string GetSupplyGaugeImage(int percent) {
    return Concat("supply-gauge_", NameOf(StoreSteps, percent), ".png");
}

std::string GetSupplyIndicatorImage(int percent) {
    return Concat("SupplyIndicator_", NameOf(IndicatorSteps, percent), ".bmp");
}

std::string GetAmmoIndicatorImage(int percent) {
    return Concat("AmmoIndicator_", NameOf(IndicatorSteps, percent), ".bmp");
}

std::string GetUnitCohesionImage(int cohesion, int most) {
    constexpr int pointsPerPart = 20, parts = 5;
    const int length = std::min(parts, (std::max(1, most) - 1) / pointsPerPart + 1);
    const bool isFull = 10 * cohesion >= 9 * most;
    return Concat("Unit_Cohesion", length, "_", isFull ? length : std::min(length, NameOf(CohesionSteps, cohesion)),
                  ".png");
}

std::string GetUnitXPImage(int elements, int level) {
    constexpr int highestLevel = 3, mostPairs = 12;
    return Concat("Unit_XP", std::min(level + 1, highestLevel), "_SU",
                  std::clamp(std::min(elements / 2, subUIMaxNbPerUnit), 1, mostPairs), ".png");
}

std::string GetXPLevelImage(int level) {
    constexpr int most = 5;
    return level <= 0 ? std::string(NoPicture) : Concat("XPLevel", std::min(level + 1, most), ".png");
}

TChevronImages GetChevronImages(int fullCount, int presentCount) {
    // A division has more elements than the brigade that it grew from.
    return {Concat("ChevronWhite", CountChevrons(std::max(fullCount, presentCount)), ".png"),
            Concat("ChevronBlack", CountChevrons(presentCount), ".png")};
}

std::string GetNATOImage(const TUnitDef& def) {
    if (!def.SymbolID.empty()) return def.SymbolID;
    const TModel* model = def.GetFirstModel();
    return model ? model->ImageID : std::string(NoPicture);
}

std::string GetNATOImage(const TUnit& unit) {
    if (const std::string& own = unit.GetUnitDef().SymbolID; !own.empty()) return own;
    if (unit.Count() == 0) return std::string(NoPicture);
    const TSubUnit& first = *unit.GetSubUnit(0);
    if (unit.Count() == 1) return first.GetCounterImage();
    const bool cavalry = IsCavalry(*unit.GetSubUnit(1));
    if (unit.IsCombatUnit()) return cavalry ? nato_FormedHQWithCav : nato_FormedHQWithInf;
    if (first.IsLeader() && unit.IsLineUnit())
        return Concat(cavalry ? "symbol_MixedGeneralCav_" : "symbol_MixedGeneral_",
                      std::min(first.GetLeaderRank(), TSubUnit::MaxLeaderRank), ".png");
    const TSubUnit* shown = unit.IsLineUnit() ? unit.GetFirstNonSupportElement() : &first;
    return (shown ? shown : &first)->GetCounterImage();
}
