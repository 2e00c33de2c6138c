// playcampaign GAME WORK SCENARIO SEED PLAYER [TURNS]: plays a campaign for tools/measure-campaign and prints what
// happens, one fact a line. PLAYER is the tag of a human side that gives no orders, "all" when the computer plays
// everybody, "STU=4" when it does and the League's level of difficulty is 4, or "peace" when nobody gives orders at
// all.
#include "Blunders.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UFixedSeed.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cstdlib>
#include <map>
#include <optional>

namespace {

template <class... Words>
void Tell(const Words&... words) {
    platform::PrintLine(Join({Concat(words)...}, " "));
}

using TPair = std::pair<std::string, std::string>; ///< the tags of two nations

/// What is compared from turn to turn. Hosting makes the world anew, so nothing in here may point into it.
struct TSnapshot {
    std::map<TPair, int> Wars;         ///< who began it against whom, and his war score
    std::map<int, std::string> Owners; ///< by region UID, the nation to which it lawfully belongs; so the next two
    std::map<int, int> CityLevels, Loyalties;
};

/// Loyalties that move by no more count as being at rest.
constexpr int LoyaltyAtRest = 10;

TSnapshot LookAround() {
    TSnapshot now;
    for (const TDiploObject* object : *GameSim->DiploObjects)
        if (object->Has(DiploTrait::War))
            now.Wars[{object->GetFromFaction()->GetTag(), object->GetToFaction()->GetTag()}] = object->Warscore;
    for (const TRegionCmn* region : *GameSim->Regions) {
        if (region->LegitOwner) now.Owners[region->UID] = region->LegitOwner->GetTag();
        if (const int level = GameSim->Regions->GetCityLevel(region->UID)) now.CityLevels[region->UID] = level;
        if (region->LegitOwner && !region->LegitOwner->IsRebelOrNeutral())
            now.Loyalties[region->UID] = region->LegitOwner->Regions->At(region->UID).GetLoyalty();
    }
    return now;
}

/// What the nation earns in a turn, without its trade with others.
int GetRevenue(TFaction& faction) {
    const TBalance balance = faction.GetOverallBalance({.Revenue = true, .ProdSites = true});
    return balance.Income.GetValue(AssetMerchandise[Asset::Money]);
}

class TCampaign {
public:
    explicit TCampaign(std::string player) : Player(std::move(player)), Start(LookAround()), Before(Start) {
        for (const TFaction* faction : *GameSim->Factions) MenAtStart[faction->GetTag()] = CountMen(*faction);
    }

    void CompareTurn(int hosted) {
        const TSnapshot now = LookAround();
        for (const auto& [sides, score] : now.Wars)
            if (!Before.Wars.contains(sides)) Tell("war", hosted, sides.first, sides.second);
        for (const auto& [sides, score] : Before.Wars)
            if (!now.Wars.contains(sides))
                Tell("peace", hosted, sides.first, sides.second, std::abs(score), CountMoved(sides, now));
        for (const TDiploObject* object : *GameSim->DiploObjects)
            if (object->State == DiploState::CrisisEnded && object->StartTurn + 1 == hosted)
                TellCrisis(*object, hosted);
        for (TFaction* faction : *GameSim->Factions) {
            CompareNation(*faction, hosted);
            TellPleas(*faction, hosted);
        }
        Before = now;
    }

    void TellEnd(int turns) {
        for (const TFaction* faction : *GameSim->Factions) {
            if (!faction->IsNation()) continue;
            const std::string& tag = faction->GetTag();
            const VictoryState state = faction->CheckVictory();
            const bool won = state == VictoryState::Victory || state == VictoryState::AheadOnPoints;
            Tell("nation", tag, "won", won ? 1 : 0, "points", faction->GetVP(), "revenue", Revenue[tag], "sales",
                 Sales[tag], "purchases", Purchases[tag], "upkeep", Upkeep[tag], "men", MenAtStart[tag], "most-men",
                 MostMen[tag], "money", faction->GetMoney(), "morale", faction->GetMorale());
        }
        Tell("turns", turns);
    }

    /// Who has the towns that both majors want.
    void TellPrizes() {
        for (const auto& [region, value] : GameSim->PlayerFaction->Victory.Objectives)
            if (const TFaction* holder = GameSim->Regions->GetOwner(region))
                Tell("holds", holder->GetTag(), NameOf(region));
    }

    void TellRest() {
        const TSnapshot now = LookAround();
        for (const auto& [region, level] : Start.CityLevels)
            if (const auto found = now.CityLevels.find(region); found == now.CityLevels.end() || found->second != level)
                Tell("town", NameOf(region), level, found == now.CityLevels.end() ? 0 : found->second);
        for (const auto& [region, loyalty] : Start.Loyalties) {
            const TFaction& owner = Need(GameSim->Factions->GetFactionByTag(Start.Owners.at(region)), "owner");
            if (const int moved = owner.Regions->At(region).GetLoyalty(); std::abs(moved - loyalty) > LoyaltyAtRest)
                Tell("loyalty", NameOf(region), loyalty, moved);
        }
    }

private:
    static std::string NameOf(int region) { return ReplaceEach(GameSim->Regions->GetItem(region).Name, " ", "_"); }

    static void TellCrisis(const TDiploObject& crisis, int hosted) {
        const int ours = crisis.GetCrisisDataPair(1).Value, theirs = crisis.GetCrisisDataPair(2).Value;
        Tell("crisis", hosted, crisis.GetFromFaction()->GetTag(), crisis.GetToFaction()->GetTag(),
             crisis.IsDOWCrisis() ? "war"
             : crisis.HasStake()  ? "won"
             : ours == theirs     ? "drawn"
                                  : "lost",
             ours, theirs, crisis.GetCrisisDataInt());
    }

    /// What losers offer to this winner: the war score against them, and how many regions and crowns.
    static void TellPleas(const TFaction& winner, int hosted) {
        for (const TDiploObject* request : *winner.Diplomacy.Incoming) {
            if (!request->GetDefinition()->HasAttribute("*PeaceLoseProp*")) continue;
            const TReparations money = request->GetReparations();
            Tell("plea", hosted, request->GetFromFaction()->GetTag(), winner.GetTag(), -request->Warscore,
                 request->GetClaims().size(), money.Amount * money.Payments);
        }
    }

    static int CountMen(const TFaction& faction) {
        int men = 0;
        for (const TGroup* group : faction.Groups)
            if (!group->IsNaval()) men += group->GetMenCount();
        return men;
    }

    int CountMoved(const TPair& sides, const TSnapshot& now) const {
        int moved = 0;
        for (const auto& [region, owner] : Before.Owners) {
            const auto found = now.Owners.find(region);
            const std::string newOwner = found == now.Owners.end() ? "" : found->second;
            moved += (owner == sides.first && newOwner == sides.second) ||
                     (owner == sides.second && newOwner == sides.first);
        }
        return moved;
    }

    void CompareNation(TFaction& faction, int hosted) {
        if (faction.IsRebelOrNeutral()) return;
        const std::string& tag = faction.GetTag();
        Revenue[tag] += GetRevenue(faction);
        Sales[tag] += faction.History->GetOverTurnsData(Stat::MoneyEarnedBySales, hosted);
        Purchases[tag] += faction.History->GetOverTurnsData(Stat::MoneySpentOnPurchases, hosted);
        Upkeep[tag] -= faction.History->GetOverTurnsData(Stat::MoneyUpkeep, hosted);
        MostMen[tag] = std::max(MostMen[tag], CountMen(faction));
        for (const TGameEvent* message : *faction.Events) {
            if (message->SubType == MessageType::StrucLost && hosted == GameSim->StartTurn)
                Tell("lost", tag, message->RegionUID);
            if (message->SubType == MessageType::SocialUprising) Tell("uprising", hosted, tag, message->RegionUID);
        }
        if (tag == Player) CompareHomeland(faction, hosted);
    }

    void CompareHomeland(const TFaction& faction, int hosted) {
        int invaded = 0, taken = 0;
        for (const auto& [region, owner] : Start.Owners) {
            if (owner != Player) continue;
            const TRegionCmn& land = GameSim->Regions->GetItem(region);
            taken += land.Owner && land.Owner->IsNation() && land.Owner != &faction;
            invaded += std::any_of(land.Groups.begin(), land.Groups.end(), [&](const TGroup* group) {
                const TFaction* enemy = group->GetFaction();
                return !group->IsNaval() && enemy->IsNation() && faction.IsAtWarWith(enemy);
            });
        }
        if (invaded + taken > 0) Tell("invaded", hosted, invaded, taken);
    }

    std::string Player;
    TSnapshot Start, Before;
    std::map<std::string, int> Revenue, Sales, Purchases, Upkeep, MenAtStart, MostMen;
};

/// Puts one nation on a level of difficulty of its own. The computer gives all nations the same when it begins to play
/// them, and then tells so.
class TUmpire : public TDisplay {
public:
    TUmpire(std::string_view tag, int level) : Tag(tag), Level(level) { SetDisplay(this); }
    ~TUmpire() override { SetDisplay(nullptr); }

    void SetStatusText(std::string_view, int) override {
        if (TFaction* faction = GameSim->Factions->GetFactionByTag(Tag)) faction->AILevel = Level;
    }

private:
    std::string Tag;
    int Level;
};

bool HostTurn(TBlunders& blunders) {
    const int hosted = GameSim->CurrentTurn;
    if (GameSim->EndTurn() != EndTurnResult::Hosting) return false;
    blunders.JudgeOrders(hosted);
    while (GameSim->Host->Hosting)
        if (!GameSim->Host->MakeStep()) return false;
    blunders.JudgeLandings(hosted);
    return true;
}

bool Play(const Lines& arguments) {
    if (arguments.size() < 5) throw TFault("Usage: playcampaign GAME WORK SCENARIO SEED PLAYER [TURNS]");
    const std::string &scenario = arguments.at(2), &player = arguments.at(4);
    const int mostTurns = arguments.size() > 5 ? StrToInt(arguments[5]) : 999;
    FixedSeed = StrToInt(arguments.at(3));
    if (!SetGameFolder(platform::GamePath(arguments[0]), platform::GamePath(arguments[1]))) return false;
    const OnExit closeLogs(CloseLogs);
    if (!StartProgram() || !LoadDefinitions()) return false;
    const size_t sign = player.find('=');
    std::optional<TUmpire> umpire;
    if (sign != std::string::npos) umpire.emplace(player.substr(0, sign), StrToInt(player.substr(sign + 1)));
    AllAI = player == "all" || umpire;
    AIActivated = player != "peace";

    TGameSim game;
    if (!game.OnNewGame_FilePicked(JoinPath(ScensFolder, Concat(scenario, ".", ScenarioExt)))) return false;
    const TFaction* human = game.Factions->GetFactionByTag(player);
    if (!human) human = game.Factions->GetFactionByTag("CDV");
    if (!game.OnNewGame_FactionPicked(Need(human, "the player's nation").UID)) return false;

    TCampaign campaign(player);
    TBlunders blunders;
    int turns = 0;
    while (!game.IsGameOverTurn() && turns < mostTurns) {
        const int hosted = game.CurrentTurn;
        if (!HostTurn(blunders)) return false;
        ++turns;
        campaign.CompareTurn(hosted);
    }
    if (player == "peace") campaign.TellRest();
    campaign.TellPrizes();
    campaign.TellEnd(turns);
    return true;
}

} // namespace

int main(int argc, char** argv) {
    const Lines arguments = platform::CommandLine(argc, argv);
    const bool done = Guarded({"playcampaign", Critical}, false, [&] { return Play(arguments); });
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
