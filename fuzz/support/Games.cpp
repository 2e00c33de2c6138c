// Playing, storing and hosting the fuzzers' games.
#include "support/Games.h"

#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/economy/UEcoResources.h"
#include "foundation/UDates.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "game/UGameFile.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "support/Sample.h"

#include <set>

namespace fs = std::filesystem;

namespace {

constexpr std::string_view SomeYearsLater = "1003/03/01"; ///< when events can happen that need time
constexpr int FirstDays = 3;
constexpr int KeptUnits = 4, KeptElements = 2;
constexpr int MarketOrders = 6;

/// Forces are most of a game, and a second one of a kind shows nothing new.
void ThinOut(TFaction& faction) {
    std::set<int> unitTypes;
    for (TGroup* group : faction.Groups.Snapshot()) {
        for (TUnit* unit : group->Units.Snapshot()) {
            while (unit->Count() > KeptElements) unit->RemoveSubUnit(*unit->GetSubUnit(unit->Count() - 1));
            const bool first = unitTypes.insert(unit->UnitType).second;
            if (!first && (group->Count() > KeptUnits || !group->GetCommander())) group->RemoveUnit(*unit);
        }
        if (group->IsEmpty()) faction.KillGroup(*group);
    }
}

TGroup* StrongestArmy(std::string_view tag) {
    TGroup* strongest = nullptr;
    for (TGroup* group : GameSim->Factions->GetFactionByTag(tag)->Groups)
        if (group->IsLand() && (!strongest || group->GetStrength() > strongest->GetStrength())) strongest = group;
    return strongest;
}

/// Whether the sample's own events begin one is a matter of chance.
void BeginWar(TFaction& attacker, TFaction& defender) {
    const TDiplomacyDef& war = Need(DiplomacyDefs.GetByAttribute("*War*"), "war");
    GameSim->DiploObjects->AddFromStruc(TDiploObjectStruc::Starting(attacker, defender, war, DiploState::InEffect));
    for (TFaction* faction : *GameSim->Factions) faction->UpdateRightsCaches();
}

void LinkTroopsAndFleet(TFaction& faction) {
    for (TGroup* fleet : faction.Groups)
        for (TGroup* troops : faction.Groups)
            if (fleet->IsNaval() && troops->IsLand() && fleet->StartSubSpace == troops->StartSubSpace)
                return fleet->MakeLinking(*troops);
}

void OrderOptions(TFaction& faction) {
    TComplexActor once;
    once.Count = 1;
    for (const auto& option : faction.Economy.ActorPool) faction.ChangeComplexActorBuilt(option.Key, once);
    once.SubType = "1";
    for (int inArea : {Actor::AreaLoyalty, Actor::AreaInvestment}) faction.ChangeComplexActorBuilt(inArea, once);
    for (int bought : {Actor::RailPurchase, Actor::TransportPurchase}) faction.ChangeActorCount(bought, 1);
    for (const TGroup* group : faction.Groups) faction.ChangeActorCount(group->GetUnit(0)->UnitType, 1);
}

void BuyAndSell(TFaction& faction) {
    faction.CalcTradeAreas();
    if (faction.Trade.NationalTradeAreas.empty()) return;
    int entries = 0;
    for (const TMerchandise* merchandise : Merchandises) {
        if (!merchandise->CanTrade || ++entries > MarketOrders) continue;
        TEcoResources& list = (entries + faction.UID) % 2 ? *faction.Trade.SellOffers : *faction.Trade.BuyRequests;
        list.Fetch(merchandise->UID, faction.Trade.NationalTradeAreas.front(), faction.UID).Qty = 2;
    }
}

void ProposeEverything(TFaction& faction) {
    for (const TFaction* other : *GameSim->Factions)
        if (other != &faction)
            for (const TDiplomacyDef* option : faction.GetAvailableDiploObjects(*other, DiploKind::Proposal))
                faction.Diplomacy.Outgoing->AddFromStruc(
                    TDiploObjectStruc::Starting(faction, *other, *option, DiploState::New));
}

} // namespace

/// The sanitizer's usual quarantine makes each input pay for fresh pages from the system.
extern "C" const char* __asan_default_options() {
    return "quarantine_size_mb=32:allocator_release_to_os_interval_ms=-1:malloc_context_size=8";
}

fs::path fuzz::SavedGameDir() {
    return GameDir() / "Saves" / "Game";
}

fs::path fuzz::HostFile() {
    return SavedGameDir() / "Game.hst";
}

fuzz::TFreshGame::TFreshGame() {
    // A saved game may bring its own rules and calendar.
    static const std::string sampleRules = TGameSim::WriteOptionFlags();
    const ScopedValue readRules(rulReadFromScen, true);
    TGameSim::ReadOptionFlags(sampleRules);
    UseCalendar(0);
    fs::remove_all(GameDir() / "Saves");
}

void fuzz::PlayScenario(std::string_view name, int turns) {
    const ScopedValue allAI(AllAI, true);
    GameSim->GameName = "Game";
    if (!GameSim->OnNewGame_FilePicked(JoinPath(ScensFolder, Concat(name, ".", ScenarioExt))))
        Fail("The scenario did not load.");
    if (!GameSim->IsTutorial) GameSim->CurrentTurn = DateToTurn(SomeYearsLater);
    for (TFaction* faction : *GameSim->Factions) ThinOut(*faction);
    if (!GameSim->OnNewGame_FactionPicked(GameSim->Factions->GetFactionByTag("CDV")->UID))
        Fail("The scenario did not start.");
    for (int turn = 0; turn < turns; ++turn)
        if (!HostTurn(Days::All)) Fail("The sample was not hosted.");
}

void fuzz::BringArmiesTogether() {
    TGroup &attacker = Need(StrongestArmy("CDV"), "attacker"), &defender = Need(StrongestArmy("STU"), "defender");
    BeginWar(*attacker.GetFaction(), *defender.GetFaction());
    attacker.CancelMove();
    defender.CancelMove();
    attacker.GetFaction()->Regions->At(defender.StartSubSpace).SetGroupHome(attacker);
    attacker.SetDestination(attacker.StartSubSpace);
    attacker.SetPosture(Posture::Offensive);
    defender.SetInStructure(false);
    defender.SetPosture(Posture::Offensive);
    GameSim->CalcRegionCommons();
}

void fuzz::GiveRareOrders(TFaction& faction) {
    for (int order = 1; order <= SpecialOrder::Count && !faction.Groups.IsEmpty(); ++order)
        faction.Groups[order % faction.Groups.Count()]->SpecOrders.AddUnique(order);
    LinkTroopsAndFleet(faction);
    OrderOptions(faction);
    BuyAndSell(faction);
    ProposeEverything(faction);
}

std::string fuzz::ShortGameText() {
    std::set<int> types;
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGameEvent* message : faction->Events->Snapshot())
            if (!types.insert(message->SubType).second) faction->Events->Extract(message);
    const ScopedValue whole(GameSim->Host->Serializing, true);
    TBlockWriter out;
    GameSim->Serialize(out);
    return out.TakeBytes();
}

bool fuzz::LoadAsHost(std::string_view bytes) {
    WriteBytes(HostFile(), bytes);
    GameSim->GameFileKind = GameFile::Host;
    GameSim->GameFilePath = platform::GamePath(HostFile().string());
    return GameSim->UnSerialize(ReadGameFile(GameSim->GameFilePath));
}

bool fuzz::HostTurn(Days days) {
    THost& host = *GameSim->Host;
    if (!host.StartProcess()) return false;
    while (host.Hosting) {
        if (days == Days::FirstAndLast && host.Day == FirstDays) host.Day = DaysPerTurn - 1;
        if (!host.MakeStep()) return false;
    }
    if (!LoadAsHost(ReadBytes(HostFile()))) Fail("The new turn does not load.");
    return true;
}
