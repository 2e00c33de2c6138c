// The birth, emptying and end of the game root.
#include "game/UGameSim.h"

#include "combat/air/UAirModule.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/economy/UEconomy.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/USymMatrix.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "host/UHost.h"
#include "rules/UFactionDef.h"
#include "script/UEventStates.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

TGameSim* GameSim = nullptr;

namespace {

/// The rules walk an area without asking whether each of its entries is a region.
void CheckAreas() {
    const auto isUnknown = [](int region) { return !RegionDefs.IsRegion(region); };
    for (TArea* area : Areas) {
        for (int region : *area)
            if (isUnknown(region))
                LogMsg({"TGameSim.Create", "The Area", area->Name, "reference an unknown region:", region,
                        "please check if the region file is OK"},
                       Error);
        std::erase_if(*area, isUnknown);
    }
    Areas.FindAdjacentTheaters();
}

} // namespace

TGameSim::TGameSim() {
    GameSim = this;
    Randomize();
    Factions = std::make_unique<TFactions>();
    CurrentFactions = Factions.get();
    Host = std::make_unique<THost>();
    Script = std::make_unique<TScriptEngine>();
    Weather = std::make_unique<TWeather>();
    Weather->Load();
    EventStates = std::make_unique<TEventStates>();
    Relations = std::make_unique<TIntSymMatrix>();
    Treaties = std::make_unique<TTreatyMatrix>();
    DiploObjects = std::make_unique<TDiploObjectList>(DiploLookup::Yes);
    Regions = std::make_unique<TRegionCmns>();
    Regions->Reset();
    Economy = std::make_unique<TEcoModule>();
    Air = std::make_unique<TAirModule>();
    Colonies = std::make_unique<TColonialModule>();
    Diplomacy = std::make_unique<TDiplomacy>();
    MapAleas = std::make_unique<TMapAleas>();
    UseDefaultMapBounds();
    CheckAreas();
}

TGameSim::~TGameSim() {
    if (Host->Hosting) Host->DeleteComputerOrders(); // the program has been closed meanwhile
    // Factions look for the region records as they go.
    Host->RequestFactions->Clear();
    Factions->Clear();
    ReleaseRetired();
    GameSim = nullptr;
}

void TGameSim::Flush() {
    Guarded("TGameSim.Flush", [&] {
        Display().Notify(GameMoment::WorldEmptied);
        GameLoaded = false;
        PlayerFaction = LeadingFaction = SecondFaction = nullptr;
        ResetGameUID();
        DiploObjects->Clear();
        Factions->Clear();
        Relations->Clear();
        Treaties->Clear();
        MapAleas->Clear();
        EventStates->Clear();
        Economy->Prices.Clear();
        Colonies->ClearRevoltRisks();
        DistantBlockades.Clear();
        DecisionLookups.clear();
        Regions->Reset();
    });
}

void TGameSim::UseDefaultMapBounds() {
    MapBounds = {-sysGameSimBorder, -sysGameSimBorder, sysGameSimWidth + sysGameSimBorder,
                 sysGameSimHeight + sysGameSimBorder};
    DefaultMapBounds = true;
}

void TGameSim::RenewGameSeed() {
    Seed = 10000 + static_cast<std::int32_t>(RandSeed) % 2048;
}

bool TGameSim::AddFactionByTag(std::string_view anyCaseTag) {
    constexpr int NoRelationYet = -999;
    const std::string tag = UpperCase(anyCaseTag);
    const TFactionDef* def = FactionDefs.GetByTag(tag);
    if (!def || Factions->GetFactionByTag(tag)) return false;
    TFaction* faction = Factions->CreateFromDef(def->UID);
    if (!faction) return false;
    if (rulDiplomacyMode > DiplomacyMode::AllAtWar) {
        Relations->AddColumn(faction->UID, NoRelationYet);
        Treaties->AddFaction(faction->UID);
    }
    // A nation that is born during a game has no player.
    if (GameFileKind != GameFile::Scenario) faction->AILevel = PlayedBy::HardAI;
    return true;
}

int TGameSim::IsGameOverTurn() const {
    constexpr int GameOver = 4;
    const auto decided = [](const TFaction* faction) { return faction->Victory.State != VictoryState::Undecided; };
    return CurrentTurn - 1 > LastTurn || std::any_of(Factions->begin(), Factions->end(), decided) ? GameOver : 0;
}

bool TGameSim::IsProductionTurn() const {
    if (rulProductionIndexes.size() < 2) return true;
    for (Fields indexes(rulProductionIndexes, ' '); !indexes.AtEnd();)
        if (indexes.NextInt() == TurnInYear(CurrentTurn)) return true;
    return false;
}
