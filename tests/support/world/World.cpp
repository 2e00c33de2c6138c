// Setting up the little world of the tests.
#include "support/world/World.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "platform/FileSystem.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int TestSeed = 4711;
constexpr std::int64_t Noon = 1'000'036'800;

struct Homeland {
    const char* Tag;
    const char *First, *Last, *Capital;
    std::vector<const char*> Towns, Harbours;
};

const Homeland Homelands[] = {
    {"CDV", "Gullspire", "Straitguard", "Crownharbour", {"Millbend", "Ferrygate"}, {"Crownharbour", "Sandstep"}},
    {"ORM", "Amberfold", "Lanternbay", "Riverseat", {}, {"Lanternbay"}},
    {"MRV", "Redferry", "Cutwater", "Dustmarket", {"Redferry"}, {}},
    {"STU", "Gatehorn", "Sunhook", "Greathaven", {"Glassquay"}, {"Greathaven", "Gatehorn"}},
    {"IXR", "Palmreach", "Redclay", "Palmreach", {}, {}},
};

void Settle(const Homeland& land) {
    TFaction& nation = Nation(land.Tag);
    for (int region = Rgn(land.First); region <= Rgn(land.Last); ++region) {
        Own(land.Tag, region);
        nation.Territory.NationalRgnsScript.push_back(region);
        TRegionCmn& record = GameSim->Regions->GetItem(region);
        record.LegitOwnerUID = nation.UID;
        record.Pop = {0, 400, 100, 40, 10, 2};
        record.Contentment = 60;
        record.Education = 30;
        record.SetDevelopment(60);
    }
    Build(land.Tag, Rgn(land.Capital), "City", 6);
    nation.SetCapital(Rgn(land.Capital), 1);
    for (const char* town : land.Towns) Build(land.Tag, Rgn(town), "City", 3);
    for (const char* harbour : land.Harbours) Build(land.Tag, Rgn(harbour), "Harbor", 3);
    for (const char* stock : {"Money", "Capital", "Conscripts", "Officers", "WarSupplies", "Steel", "Coal", "Goods"})
        nation.SetResource(Id(Concat("mer", stock)), 1000);
    nation.SetMorale(100);
    nation.SetVP(100);
}

} // namespace

int Id(std::string_view alias) {
    const std::string* value = TFileParser::FindAlias(alias);
    if (!value) throw TFault(Concat("The sample has no alias ", alias));
    return StrToInt(*value);
}

int Rgn(std::string_view name) {
    return Id(Concat("rgn", name));
}

TFaction& Nation(std::string_view tag) {
    return Need(GameSim->Factions->GetFactionByTag(tag), "nation");
}

void Own(std::string_view tag, int region) {
    TFaction& owner = Nation(tag);
    owner.Regions->Fetch(region);
    for (const TFaction* faction : *GameSim->Factions) {
        TRegion* view = faction->Regions->Find(region);
        if (!view) continue;
        view->SetControl(faction == &owner ? 100 : 0);
        view->SetLoyalty(faction == &owner ? 100 : 0);
    }
    GameSim->Regions->Update(region);
}

TStructure& Build(std::string_view tag, int region, std::string_view structure, int level) {
    TRegion& view = Nation(tag).Regions->At(region);
    TStructureStruc record = InitStructureStruc(Id(Concat("stc", structure)), Nation(tag).UID);
    record.Level = level;
    TStructure& built = Need(view.AddStructure(TStructure::Create(&view.Structures, record)), "structure");
    GameSim->Regions->Update(region);
    return built;
}

TGroup& Raise(std::string_view tag, int region, std::initializer_list<std::string_view> units) {
    TFaction& nation = Nation(tag);
    const int kind = UnitDefs.Get(Id(Concat("uni", *units.begin())))->GetKind();
    TGroup& group =
        Need(nation.CreateGroup(nation.Regions->At(region), NewUID, Posture::Defensive, Shelter::No, 0, kind, GenName),
             "group");
    for (std::string_view unit : units) Need(group.CreateUnit(Id(Concat("uni", unit))), "unit").Reinforce();
    group.Update(UpdateLevel::Full);
    GameSim->Regions->Update(region, Refresh::Groups);
    return group;
}

bool SendTo(TGroup& group, int region) {
    if (!group.PathExists(region)) return false;
    group.SetDestination(region);
    return true;
}

void DeclareWar(std::string_view attacker, std::string_view defender) {
    const TDiplomacyDef& war = Need(DiplomacyDefs.GetByAttribute("*War*"), "war");
    GameSim->DiploObjects->AddFromStruc(
        TDiploObjectStruc::Starting(Nation(attacker), Nation(defender), war, DiploState::InEffect));
    Nation(attacker).AlterRelationship(Nation(defender), Relationship::Min, RelationChange::Set);
    for (TFaction* faction : *GameSim->Factions) faction->UpdateRightsCaches();
    GameSim->CalcRegionCommons();
}

int CountMessages(const TFaction& nation, int subType) {
    return CountWhere(*nation.Events, [&](const TGameEvent& message) { return message.SubType == subType; });
}

int CountMessages(const TFaction& nation, std::string_view title) {
    return CountWhere(*nation.Events, [&](const TGameEvent& message) { return message.Title.starts_with(title); });
}

std::multiset<int> ElementUIDs(const TFaction& nation) {
    std::multiset<int> uids;
    for (const TGroup* group : nation.Groups)
        for (const TSubUnit* element : group->Elements()) uids.insert(element->UID);
    return uids;
}

void SettleNations() {
    for (const Homeland& land : Homelands) Settle(land);
    GameSim->Regions->UpdateLegitOwners();
    for (TFaction* faction : *GameSim->Factions) {
        faction->Caches.NationalRgns.clear();
        faction->Regions->AddNeighbourViews();
        faction->ResetPrecalcData();
    }
    GameSim->CalcRegionCommons();
}

std::string SavedGameText() {
    ScopedValue whole(GameSim->Host->Serializing, true);
    TBlockWriter out;
    GameSim->Serialize(out);
    return out.TakeBytes();
}

void SaveAndLoad() {
    if (!GameSim->UnSerialize(TTextLines(SavedGameText()))) throw TFault("The saved game did not load");
}

World::World() {
    ResetFoundation();
    ResetSettings();
    ClearLocalStrings();
    SetGameFolder(platform::GamePath((BuildDir() / "sample").string()), Folder.GamePath());
    if (!StartProgram() || !LoadDefinitions()) throw TFault("The sample did not load");
    // The game notes the last game played among the options; the sample is shared by all tests.
    SettingsFolder = Folder.GamePath("Settings");
    Folder.Write("Settings/General.opt", "");
    platform::FixClock(Noon);
    RenewSeed = false;
    AIActivated = false;
    // Off until a scenario is started.
    rulUnitMaintainance = 0;
    aiUsesFronts = false;

    Game = std::make_unique<TGameSim>();
    Game->GameFileKind = GameFile::Host;
    Game->GameFilePath = JoinPath(SavesFolder, "Test\\Test.hst");
    Game->ScenarioName = "Test";
    Game->StartTurn = Game->CurrentTurn = 1;
    Game->LastTurn = 48;
    Game->LoyaltyRule = true;
    RandSeed = Game->Seed = TestSeed;
    for (const char* tag : {"NON", "REB", "CDV", "STU", "ORM", "MRV", "IXR"}) Game->AddFactionByTag(tag);
    for (TFaction* faction : *Game->Factions) {
        faction->AILevel = PlayedBy::Human;
        faction->SetAllRegionsKnown();
    }
    Game->Factions->RebuildKindLists();
    Game->PlayerFaction = &Nation("CDV");
    Game->GameLoaded = true;
    Game->CalcRegionCommons();
}

World::~World() {
    Game.reset();
    ResetFoundation();
}

std::string World::StartGame(std::string_view playerTag) {
    const std::string folder = JoinPath(SavesFolder, "Test");
    const std::string turnFile = JoinPath(folder, THost::GetTurnFileName("Test", playerTag));
    GameSim->PlayerFaction = &Nation(playerTag);
    if (!CreateFolders(folder) || !GameSim->Host->GenerateTurnFiles(folder) ||
        !GameSim->OnLoadGame_FilePicked(turnFile))
        throw TFault("The game did not start");
    return turnFile;
}

std::string World::StartScenario(std::string_view name, std::string_view playerTag) {
    rulUnitMaintainance = 1;
    aiUsesFronts = true;
    if (!GameSim->OnNewGame_FilePicked(JoinPath(ScensFolder, Concat(name, ".scn"))) ||
        !GameSim->OnNewGame_FactionPicked(Nation(playerTag).UID))
        throw TFault("The scenario did not start");
    return GameSim->GameFilePath;
}

bool World::HostTurn() {
    AllowLog("is EMPTY!"); // the nations of this world begin without rulers
    if (GameSim->EndTurn() != EndTurnResult::Hosting) return false;
    while (GameSim->Host->Hosting)
        if (!GameSim->Host->MakeStep()) return false;
    return true;
}
