// Loading all definition lists.
#include "game/UDefinitions.h"

#include "ai/UAIAgenda.h"
#include "combat/plans/UBattlePlanDef.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/politics/UResearchDef.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "rules/UAIAgentDef.h"
#include "rules/UAbilityDef.h"
#include "rules/UDoodadDef.h"
#include "rules/UEthnic.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMapAleaDef.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "rules/URulerDef.h"
#include "rules/UStrucDef.h"
#include "rules/UTerrainDef.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

/// Most lists log their faults and stay usable; those whose Load has a result say when they do not.
template <auto& List>
bool Load() {
    if constexpr (std::is_void_v<decltype(List.Load())>) {
        List.Load();
        return true;
    } else {
        return List.Load();
    }
}

bool FillTheaters() {
    Theaters.Fill(Areas);
    return true;
}

constexpr struct {
    const char* Name;
    bool (*Load)();
} Lists[] = {
    {"TerrainDefs", Load<TerrainDefs>},
    {"Areas", Load<Areas>},
    {"Theaters", FillTheaters},
    {"AbiDefs", Load<AbilityDefs>},
    {"StrucDefs", Load<StrucDefs>},
    {"FactionDefs", Load<FactionDefs>},
    {"DoodadDefs", Load<DoodadDefs>},
    {"RegionDefs", Load<RegionDefs>},
    {"Merchandises", Load<Merchandises>},
    {"Models", Load<Models>},
    {"UnitDefs", Load<UnitDefs>},
    {"Ethnics", Load<Ethnics>},
    {"Religions", Load<Religions>},
    {"ResearchDefs", Load<ResearchDefs>},
    {"DiplomacyDefs", Load<DiplomacyDefs>},
    {"RulerDefs", Load<RulerDefs>},
    {"AgendaDefs", Load<AgendaDefs>},
    {"MapAleaDefs", Load<MapAleaDefs>},
    {"AIAgentDefs", Load<AIAgentDefs>},
    {"FactionMods", Load<FactionMods>},
    {"FacAttribDefs", Load<FacAttribDefs>},
    {"FacAttribsOverrides", Load<FacAttribsOverrides>},
    {"RgnDecisionDefs", Load<RgnDecisionDefs>},
    {"BattlePlanDefs", Load<BattlePlanDefs>},
};

} // namespace

bool LoadDefinitions(void (*announce)(const char* list)) {
    for (const auto& list : Lists) {
        if (announce) announce(list.Name);
        if (!list.Load()) return false;
    }
    return true;
}
