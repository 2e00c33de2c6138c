// The order in which the lists of definitions are loaded.
#include "rules/URules.h"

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

void LoadBaseRules() {
    TerrainDefs.Load();
    AbilityDefs.Load();
    StrucDefs.Load();
    FactionDefs.Load();
    DoodadDefs.Load();
}

void LoadGameRules() {
    Merchandises.Load();
    Ethnics.Load();
    Religions.Load();
    RulerDefs.Load();
    MapAleaDefs.Load();
    AIAgentDefs.Load();
    FactionMods.Load();
    FacAttribDefs.Load();
    FacAttribsOverrides.Load();
    RgnDecisionDefs.Load();
}
