// Choosing what opens by itself, and asking what has no answer yet.
#include "commands/messages/UTurningPoints.h"

#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"
#include "settings/UInterfaceSettings.h"

namespace {

// --- Messages

/// Victories, defeats and lessons.
bool MustBeRead(const TGameEvent& message) {
    return message.SubType >= MessageType::Victory && message.SubType <= MessageType::PopUpText;
}

bool TellsHowGameEnded(const TGameEvent& message) {
    const bool isEnding = message.SubType == MessageType::Victory || message.SubType == MessageType::Defeat;
    return isEnding && message.DisplayKind == MessageDisplay::PopUp;
}

bool IsAnswered(std::string_view question) {
    return GameSim->PlayerFaction->GetComplexActor(Actor::MultipleChoice, question).Count != 0;
}

bool IsQuestion(const TGameEvent& message) {
    return message.SubType == MessageType::MultipleChoice && !IsAnswered(message.Name1);
}

/// A beaten enemy pleads for peace more than once. Next to nothing, little more than was refused before, what a nation
/// without land still offers, and what events have overtaken stays among the news.
bool IsIdlePlea(const TDiploObject& request) {
    constexpr double notablyMore = 1.5;
    if (!request.Has(DiploTrait::PeaceLoseProp)) return false;
    const TFaction* sender = request.GetFromFaction();
    return !request.OffersMore() || request.GetWorthOfTerms() < notablyMore * request.GetWorthRefused() || !sender ||
           !sender->OwnsAnyRegion() || request.HasWarTurned();
}

bool AwaitsAnswer(const TDiploObject& request) {
    return request.State == DiploState::AwaitingAnswer && !IsIdlePlea(request);
}

/// That has no answer yet. The page of one may have brought that to another as well.
bool IsProposal(const TGameEvent& message) {
    return TellsOf(message, News::ProposalReceived) &&
           std::ranges::any_of(*GameSim->PlayerFaction->Diplomacy.Incoming, [&](const TDiploObject* request) {
               return AwaitsAnswer(*request) && request->IsFrom(message.OtherFactionUID, message.Value4);
           });
}

/// The player is to say what his diplomats shall do.
bool IsCrisis(const TGameEvent& message) {
    return message.SubType >= MessageType::CrisisInitiatorPlanning &&
           message.SubType <= MessageType::CrisisThirdPartyPlanning && Windows.Find(stCrisisPlan);
}

bool TellsHowCrisisEnded(const TGameEvent& message) {
    return message.SubType == MessageType::CrisisReportNew && Windows.Find(stCrisisReport);
}

/// Who began the quarrel that it tells of.
const TFaction* GetInitiator(const TGameEvent& message) {
    return message.SubType == MessageType::CrisisInitiatorPlanning
               ? GameSim->PlayerFaction
               : GameSim->Factions->GetFactionByUID(message.OtherFactionUID);
}

/// A page that the maker of the scenario has written for this turn.
bool IsStory(const TGameEvent& message) {
    return message.SubType == MessageType::Script;
}

bool TellsOfWarOrPeace(const TGameEvent& message) {
    return TellsOf(message, News::OurWarBegins) || TellsOf(message, News::TheirWarBegins) ||
           TellsOf(message, News::PeaceIsMade);
}

/// The report of the crisis tells then how it came to it.
bool TellsOfWarByCrisis(const TGameEvent& message) {
    return TellsOfWarOrPeace(message) && AnyWhere(*GameSim->PlayerFaction->Events, [](const TGameEvent& other) {
               return TellsHowCrisisEnded(other) && other.DisplayKind == MessageDisplay::PopUp;
           });
}

/// There are only a few months in which to stop it.
bool TellsOfClaim(const TGameEvent& message) {
    return TellsOf(message, News::ClaimBegun);
}

/// Great enough to open beside whatever else the turn brings.
bool TellsOfNewEra(const TGameEvent& message) {
    return TellsOf(message, News::NationFallen) || TellsOf(message, News::RulerReplaced);
}

/// A loss that was made good in the same month stays among the news.
bool TellsOfTown(const TGameEvent& message) {
    const bool isBack = message.SubType == MessageType::StrucLost &&
                        GameSim->Regions->GetCityOwner(message.RegionUID) == GameSim->PlayerFaction;
    return message.TellsOfTown() && !isBack;
}

/// A story often tells of the same war.
struct TOpening {
    bool (*Fits)(const TGameEvent& message);
    int MostBefore; ///< the messages that may have opened before it in this turn
};
constexpr TOpening Openings[] = {
    {IsQuestion, 99},       {TellsOfWarByCrisis, 99}, {TellsHowCrisisEnded, 99}, {IsCrisis, 99},
    {TellsOfNewEra, 99},    {IsProposal, 1},          {TellsOfClaim, 1},         {IsStory, 1},
    {TellsOfWarOrPeace, 0}, {TellsOfTown, 1}};

bool IsUnread(const TGameEvent& message) {
    return message.DisplayKind == MessageDisplay::PopUp && !message.Dismissed;
}

/// Where messages, questions and reports are read.
constexpr int Pages[] = {stTutorWin,     stMultiChEvt,      stEvtWindow,          stGUIMsgDetail,
                         stScoreWin,     stGUIDiplomacy,    stGUIBattleSummary,   stBattleReport,
                         stCrisisReport, stGUICustomReport, stGUIAdvBattleReport, stCrisisPlan};

/// The lesson that comes back; of this turn's log.
const TGameEvent* KeptLesson = nullptr;

TGameEvent* FindUnread(int opened) {
    const TGameEvents& log = *GameSim->PlayerFaction->Events;
    const auto opens = [](const TGameEvent* message) { return message->DisplayKind == MessageDisplay::PopUp; };
    // The first of all, or in the classic interface the first that can be opened, whatever its list is filtered by.
    const auto first = inoUseNewWindowsCW ? log.begin() : std::ranges::find_if(log, opens);
    if (opened == 0 && first != log.end() && MustBeRead(**first) && !(*first)->Dismissed) return *first;
    // What has opened before he saved his orders can be read again from its icon.
    if (GameSim->IsTutorial || FindVerdict() || Screen.Messages.WereSeenBefore) return nullptr;

    for (const TOpening& opening : Openings) {
        const auto fits = [&](const TGameEvent* message) { return IsUnread(*message) && opening.Fits(*message); };
        const auto found = std::ranges::find_if(log, fits);
        if (found != log.end() && opened <= opening.MostBefore) return *found;
    }
    return nullptr;
}

// --- Questions

/// What has been put to the player again at the end of this turn.
Lines Asked;

bool AskOnce(const std::string& question) {
    if (Contains(Asked, question)) return false;
    Asked.push_back(question);
    return true;
}

void Show(int state, std::string_view notice) {
    GameStates.Show(state, false);
    GameStates.Show(state, true);
    ShowNotice(notice);
}

bool AskQuestion(const TFaction& player) {
    for (const int index : player.ListActorPoolIndexes(Actor::MultipleChoice)) {
        const std::string name = TFaction::ParseActorPool(player.Economy.ActorPool.TextAt(index)).SubType;
        if (IsAnswered(name) || !AskOnce(name)) continue;
        GameStates.Show(stMultiChEvt, false); // it forgets what it has asked
        LedgerChoices.Asked = {Actor::MultipleChoice, name};
        Show(stMultiChEvt, GetLocalString("strQuestionIsOpen"));
        return true;
    }
    return false;
}

bool AskProposal(const TFaction& player) {
    for (const TDiploObject* request : *player.Diplomacy.Incoming) {
        const TFaction* sender = request->GetFromFaction();
        if (!AwaitsAnswer(*request) || !sender ||
            !AskOnce(Concat("proposal ", request->DefUID, " of ", sender->GetTag())))
            continue;
        Screen.Selection.DiplomacyTarget = sender->UID;
        Screen.Selection.DiplomacyOption = request->DefUID;
        if (Windows.Find(stGUIDiplomacy))
            Show(stGUIDiplomacy, FormatLocal(GetLocalString("strProposalIsOpen"), {sender->GetName()}));
        return Windows.Find(stGUIDiplomacy) != nullptr;
    }
    return false;
}

bool AskCrisis(const TFaction& player) {
    GameStates.Show(stCrisisPlan, false); // what he has chosen there becomes his orders
    for (TGameEvent* message : *player.Events) {
        const TFaction* initiator = IsCrisis(*message) ? GetInitiator(*message) : nullptr;
        if (!initiator || !GameSim->Diplomacy->GetCrisisInEffect(*initiator) || player.FindCrisisPlanWith(*initiator) ||
            !AskOnce(Concat("crisis of ", initiator->GetTag())))
            continue;
        Screen.Selection.Message = message;
        Show(stCrisisPlan, GetLocalString("strCrisisIsOpen"));
        return true;
    }
    return false;
}

} // namespace

TGameEvent* FindMessageOfCrisis(const TDiploObject& crisis) {
    const bool isOver = crisis.State == DiploState::CrisisEnded;
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if ((isOver ? TellsHowCrisisEnded : IsCrisis)(*message) && GetInitiator(*message) == crisis.GetFromFaction())
            return message;
    return nullptr;
}

TGameEvent* FindMessageToOpen(int opened) {
    if (EditorMode) return nullptr;
    const TGameEvents& log = *GameSim->PlayerFaction->Events;
    if (const auto lesson = std::ranges::find(log, std::exchange(KeptLesson, nullptr)); lesson != log.end())
        return *lesson;
    return FindUnread(opened);
}

bool IsReadingPage() {
    return std::ranges::any_of(Pages, [](int state) { return GameStates.IsInState(state); });
}

TGameEvent* FindVerdict() {
    if (!GameSim->PlayerFaction || Screen.Messages.PlaysOn || AllAI || EditorMode) return nullptr;
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (TellsHowGameEnded(*message)) return message;
    return nullptr;
}

bool ReturnToVerdict() {
    TGameEvent* verdict = FindVerdict();
    if (verdict) OnMessageDoubleClic(*verdict);
    return verdict != nullptr;
}

void PlayOn() {
    Screen.Messages.PlaysOn = Screen.Messages.OpenImportant = true;
    GameStates.Show(stScoreWin, false);
    Display().RefreshWindow("TGUITopRight");
}

void KeepLesson(const TGameEvent& opening) {
    const TGameEvent* lesson = Screen.Selection.Message;
    const bool isOpen = GameSim->IsTutorial && GameStates.IsInState(stTutorWin);
    if (!isOpen || !lesson || lesson->SubType != MessageType::PopUpText || MustBeRead(opening)) return;
    KeptLesson = lesson;
    Screen.Messages.OpenImportant = true;
}

void TellWhereLessonIs() {
    const TGameEvent* lesson = inoUseNewMsgWindows ? Screen.Selection.Message : nullptr;
    const TGameEvent* next = lesson ? GetNextMessage(*lesson) : nullptr;
    if (next && next->SubType == MessageType::PopUpText && !next->Dismissed)
        ShowNotice(GetLocalString("strLessonGoesOn"));
}

bool TurnToUnreadPage() {
    const TMessageWatch& watch = Screen.Messages;
    const bool isReading = IsReadingPage() || IsLargeWindowOpen();
    if (!watch.OpenImportant || !isReading || !GameSim->PlayerFaction || AllAI || EditorMode) return false;
    TGameEvent* page = FindUnread(watch.OpenedByThemselves);
    if (!page) return false;
    ++Screen.Messages.OpenedByThemselves;
    GameStates.CloseAll(Pages);
    OnMessageDoubleClic(*page);
    ShowNotice(GetLocalString("strPageIsUnread"));
    return true;
}

bool AskWhatIsOpen() {
    const TFaction* player = GameSim->PlayerFaction;
    return player && !AllAI && !EditorMode && (AskQuestion(*player) || AskCrisis(*player) || AskProposal(*player));
}

void ForgetWhatWasAsked() {
    Asked.clear();
    KeptLesson = nullptr;
}
