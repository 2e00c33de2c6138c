// Finding, sorting and describing the units that can be raised.
#include "presentation/parts/URecruits.h"

#include "factions/UFaction.h"
#include "factions/military/UTraining.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

bool IsOfType(const TUnitDef& def, auto&& isWanted) {
    const TModel *first = def.GetFirstModel(), *second = def.GetSecondModel();
    return first && second && (isWanted(first->SubType) || isWanted(second->SubType));
}

bool IsSupport(const TUnitDef& def) {
    const TModel *first = def.GetFirstModel(), *second = def.GetSecondModel();
    return first && second && def.GetKind() != ForceKind::Naval && def.IsSupportOnly() &&
           first->SubType != SubType::Artillery && second->Class != ModelClass::Air;
}

bool IsStatic(const TUnitDef& def) {
    constexpr int slow = 35; // percent
    const TModel* first = def.GetFirstModel();
    return first && def.GetKind() != ForceKind::Naval && first->MoveRatio <= slow;
}

/// Foot, horse and guns, then ships and planes; last, those who serve the others.
int GetArmPlace(const TUnitDef& def) {
    enum : int { Planes = SubType::Count, Services };
    const TModel* first = def.GetFirstModel();
    if (!first) return Services;
    if (first->Class == ModelClass::Air) return Planes;
    return first->SubType == SubType::Supply ? Services : first->SubType;
}

void SortRecruits(std::vector<TRecruit>& recruits) {
    std::ranges::sort(recruits, {},
                      [](const TRecruit& recruit) { return std::pair(GetArmPlace(*recruit.Def), recruit.Def->UID); });
}

std::string DescribeName(const TUnitDef& def) {
    const TFactionDef* nation = FactionDefs.GetByTag(def.NationTag);
    if (!nation) return def.Name;
    const bool adjectiveFirst = Language != LanguageId::French && Language != LanguageId::Spanish;
    return adjectiveFirst ? Concat(nation->AdjectiveM, " ", def.Name) : Concat(def.Name, " [", nation->AdjectiveM, "]");
}

std::string DescribeTraining(const TUnitDef& def, const TFaction& player, int plainDays) {
    const std::optional<TTrainingDays> days = rulCohesion ? ForecastTraining(player, def) : std::nullopt;
    return days ? WriteSpan(days->Soonest, days->Latest) : std::to_string(plainDays);
}

} // namespace

const TTroopFilter TroopFilters[TroopFilterCount] = {
    {"$strRecFilterAll", "btnflt_all", [](const TUnitDef&) { return true; }},
    {"$strRecFilterInfantry", "btnflt_inf",
     [](const TUnitDef& def) { return IsOfType(def, [](int type) { return type < SubType::Cavalry; }); }},
    {"$strRecFilterCavalry", "btnflt_cav",
     [](const TUnitDef& def) { return IsOfType(def, [](int type) { return type == SubType::Cavalry; }); }},
    {"$strRecFilterArtillery", "btnflt_art",
     [](const TUnitDef& def) {
         const TModel* first = def.GetFirstModel();
         return first && first->SubType == SubType::Artillery;
     }},
    {"$strRecFilterStatic", "btnflt_frt", IsStatic},
    {"$strRecFilterOther", "btnflt_oth", IsSupport},
    {"$strRecFilterShip", "btnflt_nav", [](const TUnitDef& def) { return def.GetKind() == ForceKind::Naval; }},
};

const TTroopFilter PlaneFilter = {"$strRecFilterPlanes", "btnflt_air", [](const TUnitDef& def) {
                                      const TModel* second = def.GetSecondModel();
                                      return second && second->Class == ModelClass::Air;
                                  }};

std::string DescribeRecruitPrice(const TUnitDef& def, const TFaction& player, int merchandise, int amount) {
    return merchandise == AssetMerchandise[Asset::Day] ? DescribeTraining(def, player, amount) : WriteFigure(amount);
}

std::string DescribeRecruit(const TUnitDef& def, const TFaction& player) {
    const int onMap = player.GetUnitDefCounts(def.UID), pool = player.GetForcePoolAvailable(def.UID);
    const std::string left = pool == UnlimitedForcePool ? "--" : MarkNumber(pool - onMap);
    const TModel* first = def.GetFirstModel(); // what it is there for
    std::string text =
        Concat(DescribeName(def), "\xA7\xA7", first && !first->Text.empty() ? first->Text + "\xA7\xA7" : "",
               GetLocalString("strRecOnMap"), " @", onMap, "\xA7", GetLocalString("strRecAvailable"), " ", left, "\xA7",
               strOverallStrength, ": @", def.GetPowerValue(), "\xA7\xA7", GetLocalString("strRecConstructionCosts"));
    for (const auto& [merchandise, amount] : player.GetUnitDefCostResources(def.UID))
        text += Concat("\xA7  ", GetLocalString(Merchandises.Get(merchandise)->DisplayName), ": @",
                       DescribeRecruitPrice(def, player, merchandise, amount));
    if (pool != UnlimitedForcePool && pool <= onMap) return text;
    return Concat(text, "\xA7\xA7",
                  GetLocalString(inoUseNewWindowsCW ? "strGUI_RP_FocusProcedure" : "strRecDragProcedure"));
}

std::vector<TRecruit> ListRecruits(const TFaction& player) {
    std::vector<TRecruit> recruits;
    for (const auto& [uid, left] : player.GetUnitsCurrentForcePool())
        if (left > 0) recruits.push_back({UnitDefs.Get(uid), left});
    SortRecruits(recruits);
    return recruits;
}

void AddKindsAtTheirLimit(std::vector<TRecruit>& recruits, const TFaction& player) {
    for (const auto& [uid, limit] : player.Military.ForcePool)
        if (const int own = player.GetUnitDefCounts(uid);
            own > 0 && player.GetForcePoolAvailable(uid, IgnorePeace::Yes) <= own)
            recruits.push_back({UnitDefs.Get(uid), 0});
    SortRecruits(recruits);
}
