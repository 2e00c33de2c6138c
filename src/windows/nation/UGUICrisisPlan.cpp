// Choosing the moves of a crisis, and giving them as orders.
#include "windows/nation/UGUICrisisPlan.h"

#include "commands/UScreen.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "windows/nation/UCrisisCards.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr const char* Operation = "TGUICrisisPlan.Update";
constexpr TColor NotTold = MakeRGBA(255, 110, 90, 255);

} // namespace

void TGUICrisisPlan::Reset() {
    TLedgerPage::Reset();
    InitiatorUID = NoUID;
    Cards.clear();
    Chosen.clear();
    AreOrdersGiven = true;
}

void TGUICrisisPlan::Init() {
    Reset();
    SetText("lbTitle", GetLocalString("strGUICrP_Title"));
    for (const char* label : {"lbStake", "lbPrestigeStash", "lbJustCause", "lbIntensity", "lbStartDominance"})
        SetText(label, "");
    for (auto* button : FindFamily<TZekGraphicButton>("btnStrat")) button->OnClick = nullptr;
    auto* orders = Find<TZekGraphicButton>("btValidate");
    if (!orders) return;
    orders->OnClick = nullptr;
    orders->SetCaption(GetLocalString("strGUI_CrisisPlan_Validate"));
    orders->SetHint(GetLocalString("strGUI_CrisisPlan_ValidateHint"));

    const TDiploObject* crisis = FindCrisis();
    if (!crisis) return;
    ShowCrisis(*crisis);
    ReadOrders(*crisis);
    BindOrders();
}

/// Nothing when the player has no part in one.
const TDiploObject* TGUICrisisPlan::FindCrisis() {
    const TGameEvent* message = Screen.Selection.Message;
    const TFaction& player = *GameSim->PlayerFaction;
    if (!message) return nullptr;
    if (message->SubType < MessageType::CrisisInitiatorPlanning ||
        message->SubType > MessageType::CrisisThirdPartyPlanning) {
        LogMsg({Operation, "Wrong event type, found type", message->SubType}, Error);
        return nullptr;
    }
    const bool isOurs = message->SubType == MessageType::CrisisInitiatorPlanning;
    const TFaction* initiator = isOurs ? &player : GameSim->Factions->GetFactionByUID(message->OtherFactionUID);
    if (!initiator) return nullptr;
    const TDiploObject* crisis = GameSim->Diplomacy->GetCrisisInEffect(*initiator);
    if (!CanShowCrisis(Operation, crisis, *initiator)) return nullptr;
    const bool isMain = player.UID == crisis->FromFactionUID || player.UID == crisis->ToFactionUID;
    if (!isMain && !crisis->IsParticipant(player)) {
        LogMsg({Operation, "We are not part of the crisis involving", crisis->GetFromFaction()->GetName(),
                crisis->GetToFaction()->GetName()},
               Error);
        return nullptr;
    }
    InitiatorUID = initiator->UID;
    Role = CrisisRole{isMain};
    return crisis;
}

void TGUICrisisPlan::ShowCrisis(const TDiploObject& crisis) {
    const std::string &initiator = crisis.GetFromFaction()->GetName(), &target = crisis.GetToFaction()->GetName();
    const std::string text = TellStake(crisis, "strGUI_CrisisPlan_Title");
    SetText("lbStake", crisis.StakeKind == CrisisStake::Region
                           ? FormatLocal(text, {initiator, RegionDefs.Get(crisis.Stake)->Name, target})
                           : FormatLocal(text, {initiator, target}));
    const TCrisisValues values = crisis.GetCrisisValues();
    struct TFigure {
        const char *Name, *Hint;
        int Value;
    };
    for (const TFigure& figure :
         {TFigure{"PrestigeStash", "strGUI_CrisisPlan_PrestigeStashHint", values.PrestigeStash},
          TFigure{"JustCause", "strGUI_CrisisPlan_JCHint", values.JustCause},
          TFigure{"Intensity", "strGUI_CrisisPlan_CIHint", values.Intensity},
          TFigure{"StartDominance", "strGUI_CrisisPlan_DominanceHint", values.StartDominance}}) {
        SetText(Concat("lb", figure.Name), std::to_string(figure.Value));
        SetHint(Concat("img", figure.Name), GetLocalString(figure.Hint));
    }
}

void TGUICrisisPlan::ReadOrders(const TDiploObject& crisis) {
    const TFaction& player = *GameSim->PlayerFaction;
    for (const TDiplomacyDef* card : player.GetCrisisCards(crisis, Role)) Cards.push_back(card->UID);
    const TDiploObject* plan = player.FindCrisisPlanWith(*GameSim->Factions->GetFactionByUID(InitiatorUID));
    for (int move = 1; plan && move <= CrisisMainAgendaSize; ++move)
        if (const TDiplomacyDef* card = plan->GetPlanOption(move)) Chosen.push_back(card->UID);
    FreeEmptyPlaces();
}

void TGUICrisisPlan::BindOrders() {
    int strategy = 0;
    for (auto* button : FindFamily<TZekGraphicButton>("btnStrat")) {
        button->SetHint(GetLocalString(Concat("strGUI_CrisisPlan_Strategy", strategy + 1)));
        OnClick(*button, [this, strategy] { TakeAdvice(strategy); });
        ++strategy;
    }
    OnClick("btValidate", [this] { GiveOrders(); });
}

void TGUICrisisPlan::Fill() {
    std::vector<int> free = Cards;
    std::erase_if(free, [&](int card) { return Contains(Chosen, card); });
    for (int place = 0; place < CountOf(FindFamily<TZekGraphicButton>("imgAgenda")); ++place) {
        const int card = place < CountOf(free) ? free[place] : NoUID;
        ShowCard("Agenda", place + 1, card, [this, card] { Choose(card); });
        SetText(Concat("lbAgendaText", place + 1), card == NoUID ? "" : DiplomacyDefs.Get(card)->Text);
    }
    for (int place = 0; place < CrisisMainAgendaSize; ++place)
        ShowCard("Slot", place + 1, place < CountOf(Chosen) ? Chosen[place] : NoUID, [this, place] {
            Chosen.erase(Chosen.begin() + place);
            Change();
        });
    SetText("lbSlotsRemark", CountOf(Chosen) < GetMostMoves()
                                 ? GetLocalString("strCrisisMovesRemark")
                                 : FormatLocal(GetLocalString("strCrisisMovesFull"), {GetMostMoves()}));
    if (auto* orders = Find<TZekGraphicButton>("btValidate"))
        orders->SetCaptionColor(AreOrdersGiven ? PanelTextColor : NotTold);
}

void TGUICrisisPlan::ShowCard(std::string_view place, int number, int card, std::function<void()> action) {
    const TDiplomacyDef* def = DiplomacyDefs.TryGet(card);
    SetText(Concat("lb", place, number), def ? def->Name : "");
    auto* button = Find<TZekGraphicButton>(Concat(place == "Slot" ? "btn" : "img", place, number));
    if (!button) return;
    Clear(*button);
    if (!def) return;
    ShowCrisisCard(*button, *def);
    OnClick(*button, std::move(action));
}

int TGUICrisisPlan::GetMostMoves() const {
    return Role == CrisisRole::MainParty ? CrisisMainAgendaSize : CrisisThirdPartyAgendaSize;
}

void TGUICrisisPlan::Choose(int card) {
    if (CountOf(Chosen) >= GetMostMoves() || Contains(Chosen, card)) return;
    Chosen.push_back(card);
    Change();
}

void TGUICrisisPlan::TakeAdvice(int strategy) {
    const TFaction* initiator = GameSim->Factions->GetFactionByUID(InitiatorUID);
    const TDiploObject* crisis = initiator ? GameSim->Diplomacy->GetCrisisInEffect(*initiator) : nullptr;
    if (!crisis) return;
    const ScopedValue dice(RandSeed, RandSeed); // advice is no order: the turn must come out as without it
    const TCrisisAgenda advice = GameSim->PlayerFaction->PlanCrisisStrategy(*initiator, *crisis, Role, strategy);
    Chosen.assign(advice.begin(), advice.end());
    if (Role == CrisisRole::ThirdParty) Chosen.resize(CrisisThirdPartyAgendaSize);
    FreeEmptyPlaces();
    Change();
}

/// What only fills up the agenda is no move, and would keep out another.
void TGUICrisisPlan::FreeEmptyPlaces() {
    std::erase_if(Chosen, [](int card) {
        const TDiplomacyDef* def = DiplomacyDefs.TryGet(card);
        return !def || def->HasAttribute("*CrisisPH*");
    });
}

void TGUICrisisPlan::GiveOrders() {
    const TFaction* initiator = GameSim->Factions->GetFactionByUID(InitiatorUID);
    if (!initiator) return;
    TCrisisAgenda agenda;
    agenda.fill(NoUID);
    std::ranges::copy(Chosen, agenda.begin());
    AreOrdersGiven = GameSim->PlayerFaction->FillUpCrisisAgenda(*initiator, agenda) != nullptr;
    Display().PlaySound("$sndTab");
    Update();
}

void TGUICrisisPlan::Change() {
    AreOrdersGiven = false;
    Display().PlaySound("$sndTab");
    Update();
}
