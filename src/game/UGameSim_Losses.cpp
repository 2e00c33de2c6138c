// What a saved game refers to, and whether the data still have it.
#include "ai/UAIAgenda.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "factions/politics/URuler.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "platform/FileSystem.h"
#include "rules/UEthnic.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMapAleaDef.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "rules/URulerDef.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UMapAlea.h"

namespace {

template <auto& Definitions>
bool IsEmpty() {
    return Definitions.IsEmpty();
}

bool AnyNation(bool (*test)(const TFaction&)) {
    return std::ranges::any_of(*GameSim->Factions, [test](const TFaction* faction) { return test(*faction); });
}

bool AnyRegion(bool (*test)(const TRegionCmn&)) {
    return std::ranges::any_of(*GameSim->Regions, [test](const TRegionCmn* region) { return test(*region); });
}

bool HasAttributes(const TFaction& nation) {
    return nation.Attributes.GetValue(FacAttrib::Government) > 0;
}

bool HasColonies(const TFaction& nation) {
    return std::ranges::any_of(*nation.Regions,
                               [](const TRegion* view) { return view && IsColonyStatus(view->ColonialStatus); });
}

/// What stays in the game without its definition, and does nothing there. A game that never had such things does
/// without the folder; one from which the maker has taken a few of many is his to mend.
constexpr struct {
    const std::string& Folder;
    bool (*HasNoDefinitions)();
    bool (*IsInGame)();
} References[] = {
    {ResearchFolder, IsEmpty<ResearchDefs>,
     [] { return AnyNation([](const TFaction& nation) { return nation.Research->Count() > 0; }); }},
    {RulersFolder, IsEmpty<RulerDefs>,
     [] {
         // Only with treaties are there rulers at all.
         return rulDiplomacyMode >= DiplomacyMode::ByTreaties &&
                AnyNation([](const TFaction& nation) { return nation.Rulers->Count() > 0; });
     }},
    {FacAttribsFolder, IsEmpty<FacAttribDefs>, [] { return AnyNation(HasAttributes); }},
    {FacAttOverrideFolder, IsEmpty<FacAttribsOverrides>,
     [] { return AnyNation([](const TFaction& nation) { return !nation.Politics.FAOverrides.empty(); }); }},
    {FacModsFolder, IsEmpty<FactionMods>,
     [] { return AnyNation([](const TFaction& nation) { return !nation.Politics.FacModGroups.empty(); }); }},
    {RgnDecisionsFolder, IsEmpty<RgnDecisionDefs>,
     [] {
         return AnyNation([](const TFaction& nation) {
             return !nation.Economy.DecisionLimits.IsEmpty() || !nation.Economy.TakenDecisions.IsEmpty();
         });
     }},
    {MerchandisesFolder, IsEmpty<Merchandises>,
     [] { return AnyNation([](const TFaction& nation) { return !nation.Economy.Stocks.IsEmpty(); }); }},
    {EthnicsFolder, IsEmpty<Ethnics>,
     [] { return AnyRegion([](const TRegionCmn& region) { return !region.Ethnics.IsEmpty(); }); }},
    {ReligionsFolder, IsEmpty<Religions>,
     [] { return AnyRegion([](const TRegionCmn& region) { return !region.Religions.IsEmpty(); }); }},
    {AgendasFolder, IsEmpty<AgendaDefs>, [] { return AIActivated; }},
    {MapAleasFolder, IsEmpty<MapAleaDefs>, [] { return GameSim->MapAleas->Count() > 0; }},
};

bool HasEventScript(std::string_view name) {
    const std::string path = JoinPath(EventsFolder, Concat(name, '.', ScriptExt));
    if (!IsPlainFileName(name) || !FileExists(path)) return false;
    if (platform::IsRefused(path)) NoteUnreadable(path);
    return true;
}

/// The events that research, decisions and hazards run stand in other files, so their counts tell nothing of this one.
void CheckEventScript(TGameSim& game) {
    // Guests get no counts of events, and need no script.
    if (game.GameFileKind == GameFile::Turn) return;
    const bool isThere = HasEventScript(game.ScenarioName) || HasEventScript(FileNameNoExt(game.GameFilePath));
    if (game.EventStates->HasScript && !isThere)
        NoteLoss(Concat(ShownPath(EventsFolder), " lacks ", game.ScenarioName, ".", ScriptExt,
                        ", whose events the game has had."));
    game.EventStates->HasScript |= isThere;
}

} // namespace

void NoteMissingReferences() {
    for (const auto& reference : References)
        if (reference.HasNoDefinitions() && reference.IsInGame()) NoteNothingIn(reference.Folder);
    if (RegionDefs.MarketRegions.empty() && rulEconomyMode == RuleMode::Advanced &&
        AnyNation([](const TFaction& nation) { return nation.WasSavedWithMarkets(); }))
        NoteNothingIn(Concat(EcoDataFolder, "\\TradeAreas.ini"));
    if (GameSim->Colonies->Count() == 0 && rulColonialMode == RuleMode::Advanced && AnyNation(HasColonies))
        NoteNothingIn(Concat(ColonialDataFolder, "\\ColonialAreas.ini"));
    CheckEventScript(*GameSim);
}
