// The event that begins the war, marching until there is a battle, and the crisis.
#include "support/screen/AtWar.h"

#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "factions/diplomacy/UCrisisRounds.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "game/UGameSim.h"
#include "support/world/World.h"

namespace {

std::function<void(TGameFiles&)> AddWar(std::string_view enemy, const Lines& more,
                                        const std::function<void(TGameFiles&)>& change) {
    Lines script{Concat("AddDiploItem = ", enemy, "|$dplWar|NULL|150")};
    script.insert(script.end(), more.begin(), more.end());
    return [script, change](TGameFiles& game) {
        if (change) change(game);
        game.AddEvent(Join(script, "\r\n"));
    };
}

/// The target has one answer to all moves.
void PlayRounds(TDiploObject& crisis, std::initializer_list<std::string_view> moves, std::string_view answer) {
    using namespace CrisisSide;
    const auto find = [](std::string_view card) { return DiplomacyDefs.Get(Id(Concat("dplCard", card))); };
    TCrisisRounds rounds(crisis.GetCrisisValues(), int(moves.size()), CrisisRisk::LeftOut);
    for (const std::string_view move : moves) {
        rounds.Play(std::array{TLaidCard{find(move), Initiator}, TLaidCard{find(answer), Target}});
        TCrisisRoundSave saved{.InitiatorCard = find(move)->UID, .TargetCard = find(answer)->UID};
        rounds.NoteFigures(saved);
        crisis.AddCrisisRound(saved);
    }
    crisis.SetCrisisOutcome({.Rounds = rounds.CountPlayed(),
                             .InitiatorWon = rounds.GetWinner() == Initiator,
                             .TakenHome = {{{crisis.GetFromFaction()->GetTag(), rounds.GetShare(Initiator)},
                                            {crisis.GetToFaction()->GetTag(), rounds.GetShare(Target)}}}});
}

} // namespace

AtWar::AtWar(TSize window, std::string_view enemy, std::string_view settings, const Lines& more,
             const std::function<void(TGameFiles&)>& change)
    : Commander(
          window,
          Concat("rulActivationLevel = 0\r\nAIActivated = 0\r\nRetreatRule = 0\r\ncohMoveCoeffMilContr = -100\r\n",
                 settings),
          "Narrows", AddWar(enemy, more, change)) {
    Start();
    EndTurn();
}

bool AtWar::MarchUntil(std::string_view force, std::string_view region, const std::function<bool()>& isOver) {
    constexpr int longestMarch = 4;
    for (int march = 0; march < longestMarch && !isOver(); ++march) {
        const int turn = GameSim->CurrentTurn;
        Send(force, region);
        Press("O");
        BeginHosting();
        WaitUntil("the battle", [&] { return isOver() || (GameSim->CurrentTurn > turn && !IsHosting()); }, 8000);
        if (!isOver()) ReadNews();
    }
    return isOver();
}

Lines RaiseForce(std::string_view nation, std::string_view region, std::string_view kind,
                 std::initializer_list<std::string_view> units, std::string_view posture) {
    Lines script{Concat("SelectFaction = ", nation),
                 Concat("SelectRegion = $rgn", region),
                 "CreateGroup",
                 Concat("SetKind = ", kind),
                 Concat("Posture = $pos", posture),
                 "InCS = 0",
                 "Apply",
                 "FixType = 0"};
    for (const std::string_view unit : units)
        script.insert(script.end(), {"CreateUnit", Concat("SetType = $uni", unit), "Apply"});
    return script;
}

TGameEvent& ChallengeOverPalmreach(DiploState state) {
    TFaction &player = *GameSim->PlayerFaction, &league = Need(GameSim->Factions->GetFactionByTag("STU"), "the League");
    for (const TDiploObject* earlier : league.GetTreatyAttribWith(player, "*CrisisMain*"))
        GameSim->DiploObjects->Remove(earlier);
    TDiploObject crisis(
        TDiploObjectStruc::Starting(league, player, *DiplomacyDefs.GetByAttribute("*CrisisMain*"), state));
    crisis.Stake = Rgn("Palmreach");
    crisis.SetCrisisValues({.PrestigeStash = 45, .Intensity = 20, .StartDominance = 1, .JustCause = -1});
    if (state == DiploState::CrisisEnded) {
        crisis.StartTurn = GameSim->CurrentTurn - 2;
        PlayRounds(crisis, {"Conference", "OldCharters", "Ultimatum"}, "StandFirm");
    }
    GameSim->DiploObjects->AddFromStruc(crisis);
    player.Events->MakeCrisisPlanningRegionEvent(CrisisParty::Target, league.UID, crisis.Stake, crisis.Staked);
    TGameEvent& message = Need(FindNews(MessageType::CrisisTargetPlanning), "the message");
    if (state == DiploState::CrisisEnded) {
        message.SubType = MessageType::CrisisReportNew;
        message.Value1 = player.UID;
    }
    return message;
}
