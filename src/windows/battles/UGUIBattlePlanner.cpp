// The choice of a deployment, and of a plan to follow it.
#include "windows/battles/UGUIBattlePlanner.h"

#include "combat/UBattleEngine.h"
#include "combat/plans/UBattlePlanDef.h"
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UMarkup.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "presentation/parts/UHintParts.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

std::string DescribePlan(const TBattlePlanDef& plan) {
    return Concat(plan.Name, "\xA7",
                  ColourSections(plan.Text, {{"strAT_Desc", "$colOrientalgreen"},
                                             {"strAT_Effects", "$colTomato"},
                                             {"strAT_Advice", "$colCyan4"}}));
}

constexpr std::string_view PlainRim = "PlanRim_Plain.png", ChosenRim = "PlanRim_Chosen.png";

/// "Later rounds: Storm the Line"
std::string NameChoice(std::string_view key, int plan) {
    return Concat(GetLocalString(key), " ", ColorWrap(BattlePlanDefs.Get(plan)->Name, GiltColor, PanelTextColor));
}

TBattlePlans& EnginePlans() {
    return GameSim->Host->BattleEngine->Plans;
}

/// Computer opponents above the usual level get a better strategic rating.
int RateGeneral(const TSubUnit& leader) {
    const int level = leader.GetFaction()->AILevel;
    const int lent = level == PlayedBy::VeryHardAI ? 2 : level == PlayedBy::HardAI ? 1 : 0;
    const bool attacks = leader.GetGroup()->Posture == Posture::Offensive;
    return leader.StrategicRating() + (attacks ? leader.OffensiveRating() : leader.DefensiveRating()) - lent;
}

} // namespace

void TGUIBattlePlanner::OnOpen() {
    EnginePlans().Clear();
    SetStatusMessage("");
    GameStates.Show(stProgress, false); // it would lie over the title; the next day brings it back
    if (!RegionDefs.IsRegion(Region)) return GameStates.Show(stGUIBattlePlanner, false);
    const TRegionDef& place = *RegionDefs.Get(Region);
    Display().CentreMap(place.XC, place.YC);
    Own = Survey(Relation::Self);
    Enemy = Survey(Relation::Enemy);
    if (!Enemy.Leader)
        LogMsg({"TGUIBattlePlanner.Update", "No enemy faction found in region", Region}, FullDebug ? Error : Reporting);
    if (Own.Groups.empty() || Enemy.Groups.empty() || !Enemy.Leader || Own.Deployments.empty())
        return GameStates.Show(stGUIBattlePlanner, false);
    Advise(Enemy);
    Update();
}

void TGUIBattlePlanner::OnClose() {
    TBattleWindow::OnClose();
    Region = NoUID;
    Own = Enemy = {};
}

void TGUIBattlePlanner::Init() {
    SetText("lbHelpText", GetLocalString("strGUI_BP_HelpText"));
    const auto bind = [&](std::string_view button, std::function<void()> action) {
        OnClick(
            button,
            [action = std::move(action)] {
                PlayTick();
                action();
            },
            WhileHosting::Answer);
    };
    bind("btnCancelDeploy", [this] { Choose(NoUID); });
    bind("btnCancelPlan", [this] { Choose(Own.Deployment); });
    bind("btnCancelSelection", [this] { Choose(NoUID); });
    bind("btnHelper", [this] {
        Advise(Own);
        Update();
    });
    bind("btnCommitSelection", [this] {
        CommitBattlePlans();
        GameStates.Show(stGUIBattlePlanner, false);
    });
}

// --- Choosing

/// The cards may not do for all: the fittest come first.
void TGUIBattlePlanner::SortByFitness(const TSide& side, std::vector<int>& plans) const {
    const TFaction& faction = *side.Leader->GetFaction();
    std::map<int, int> fitness;
    for (int plan : plans) fitness[plan] = faction.CalcBattlePlanFitnessFor(plan, Region, *side.Leader);
    std::ranges::stable_sort(plans, std::greater(), [&](int plan) { return fitness[plan]; });
}

/// Those that at least one plan can follow.
void TGUIBattlePlanner::ListDeployments(TSide& side) const {
    const TFaction& faction = *side.Leader->GetFaction();
    side.Deployments = faction.ListValidBattlePlans(Region, NoUID);
    std::erase_if(side.Deployments, [&](int deployment) {
        return std::ranges::none_of(faction.ListValidBattlePlans(Region, deployment), [&](int plan) {
            return BattlePlanDefs.Get(plan)->IsAvailable(Region, deployment, side.Leader);
        });
    });
    SortByFitness(side, side.Deployments);
}

/// Those that can follow its deployment.
std::vector<int> TGUIBattlePlanner::ListPlans(const TSide& side) const {
    return side.Leader->GetFaction()->ListValidBattlePlans(Region, side.Deployment);
}

void TGUIBattlePlanner::Advise(TSide& side) const {
    const TFaction& faction = *side.Leader->GetFaction();
    side.Deployment = faction.SelectBattlePlan(Region, side.Deployments, side.Leader);
    side.Plan = faction.SelectBattlePlan(Region, ListPlans(side), side.Leader);
}

void TGUIBattlePlanner::Choose(int deployment, int plan) {
    Own.Deployment = deployment;
    Own.Plan = plan;
    Update();
}

void TGUIBattlePlanner::CommitBattlePlans() {
    constexpr int roundsWithPlan = 5;
    if (Own.Deployment == NoUID || Own.Plan == NoUID)
        return LogMsg({"TGUIBattlePlanner.CommitBattlePlans",
                       "Invalid values for Player Battle Plans: ", Own.Deployment, " // ", Own.Plan},
                      Error);
    TBattlePlans& plans = EnginePlans();
    plans.AddPlanA(Own.Deployment);
    plans.AddPlanB(Enemy.Deployment);
    for (int round = 0; round < roundsWithPlan; ++round) {
        plans.AddPlanA(Own.Plan);
        plans.AddPlanB(Enemy.Plan);
    }
}

/// Only the better general guesses what the other is up to.
bool TGUIBattlePlanner::CanSeeEnemyChoice() const {
    return RateGeneral(*Enemy.Leader) < RateGeneral(*Own.Leader);
}

// --- Showing it

void TGUIBattlePlanner::Fill() {
    if (!Own.Leader || !Enemy.Leader) return;
    SetText("lbTitle",
            FormatLocal(GetLocalString("strGUI_BP_Title"), {RegionDefs.Get(Region)->Name, GameSim->Host->Day}));
    FillAnalysis();
    FillOwnChoice();
    if (CanSeeEnemyChoice())
        FillEnemyChoice();
    else
        HideEnemyChoice();
}

/// The first of the texts that fits into the room that the cards leave.
void TGUIBattlePlanner::TellBeside(std::string_view cards, std::string_view label, const Lines& texts) const {
    constexpr int gap = 12, leastWidth = 150;
    auto* told = Find<TZekLabel>(label);
    const auto* first = Find(Concat(cards, 0));
    if (!told || !first) return;
    const int right = told->Left + told->Width;
    told->Left = first->Left;
    ForEach<TZekGraphicButton>(cards, [&](const TZekGraphicButton& card, int) {
        if (card.Visible) told->Left = card.Left + card.Width + gap;
    });
    told->Width = right - told->Left;
    told->SetCaption("");
    for (const std::string& text : told->Width >= leastWidth ? texts : Lines()) {
        told->SetCaption(text);
        if (told->GetTextHeight() <= told->Height) return;
    }
}

void TGUIBattlePlanner::FillOwnChoice() {
    const bool deployed = Own.Deployment != NoUID, planned = Own.Plan != NoUID;
    const auto tellChance = [&](const TBattlePlanDef& plan) {
        return FormatLocal(GetLocalString("strGUI_BP_Chance"),
                           {GameSim->Regions->GetBattlePlanChance(plan, TPlanSide::A, Region)});
    };
    const auto show = [&](std::string_view family, const std::vector<int>& plans, int chosen, auto choose) {
        HidePlanCards(family, 0);
        int place = 0;
        for (int uid : plans) {
            const TBattlePlanDef& plan = *BattlePlanDefs.Get(uid);
            const auto pick = [choose, uid] {
                PlayTick();
                choose(uid);
            };
            if (!FillPlanCard(family, place++, CardSide::Left, CardSize::Medium,
                              {.Plan = &plan,
                               .Hint = Concat(DescribePlan(plan), plan.Deployments ? "\xA7" + tellChance(plan) : ""),
                               .Action = pick,
                               .RimPicture = chosen == uid ? ChosenRim : PlainRim}))
                return;
        }
    };
    show("btnOurDeploy", Own.Deployments, Own.Deployment, [this](int uid) { Choose(uid); });
    std::vector<int> plans = deployed ? ListPlans(Own) : std::vector<int>();
    SortByFitness(Own, plans);
    show("btnOurPlan", plans, Own.Plan, [this](int uid) { Choose(Own.Deployment, uid); });
    TellBeside("btnOurDeploy", "lbOurDeployTold",
               {deployed ? BattlePlanDefs.Get(Own.Deployment)->Text : GetLocalString("strGUI_BP_DeployTold")});
    if (planned) {
        const TBattlePlanDef& plan = *BattlePlanDefs.Get(Own.Plan);
        TellBeside("btnOurPlan", "lbOurPlanTold", {Concat(plan.Text, "\xA7", tellChance(plan)), tellChance(plan)});
    } else {
        TellBeside("btnOurPlan", "lbOurPlanTold", {deployed ? GetLocalString("strGUI_BP_BPTold") : ""});
    }

    SetText("lbOurDeployText", deployed ? NameChoice("strGUI_BP_DeploySelected", Own.Deployment)
                                        : GetLocalString("strGUI_BP_DeploySelect"));
    SetText("lbOurPlanText", planned    ? NameChoice("strGUI_BP_BPSelected", Own.Plan)
                             : deployed ? GetLocalString("strGUI_BP_BPSelect")
                                        : "");
    SetVisible("btnCancelDeploy", deployed);
    SetVisible("btnCancelPlan", planned);
    SetVisible("btnCommitSelection", deployed && planned);
}

void TGUIBattlePlanner::FillEnemyChoice() {
    const TBattlePlanDef& deployment = *BattlePlanDefs.Get(Enemy.Deployment);
    FillPlanCard("btnEnmDeploy", 0, CardSide::Right, CardSize::Medium,
                 {.Plan = &deployment, .Hint = DescribePlan(deployment), .RimPicture = PlainRim});
    SetText("lbEnmDeployText", NameChoice("strGUI_BP_EnemyRound", Enemy.Deployment));

    const TBattlePlanDef* ownPlan = Own.Plan == NoUID ? nullptr : BattlePlanDefs.Get(Own.Plan);
    const std::vector<int> plans = ListPlans(Enemy);
    HidePlanCards("btnEnmPlan", 0);
    int place = 0;
    Lines counters, evens;
    for (int uid : plans) {
        const TBattlePlanDef& plan = *BattlePlanDefs.Get(uid);
        const bool weCounter = ownPlan && plan.IsCounterPlan(ownPlan->UID);
        const bool theyCounter = ownPlan && ownPlan->IsCounterPlan(uid);
        if (weCounter || theyCounter)
            counters.push_back(FormatLocal(GetLocalString("strGUI_BP_Beats"),
                                           {(weCounter ? *ownPlan : plan).Name, (weCounter ? plan : *ownPlan).Name}));
        else
            evens.push_back(plan.Name);
        const std::string outcome = weCounter     ? GetLocalString("strGUI_BP_PlayerCountersAI")
                                    : theyCounter ? GetLocalString("strGUI_BP_AICountersPlayer")
                                                  : "";
        if (!FillPlanCard("btnEnmPlan", place++, CardSide::Right, CardSize::Medium,
                          {.Plan = &plan,
                           .Hint = Concat(DescribePlan(plan), LineBelow(outcome)),
                           .RimPicture = theyCounter ? "PlanRim_Bad.png"
                                         : weCounter ? "PlanRim_Good.png"
                                                     : PlainRim}))
            break;
    }
    Lines told{!ownPlan ? "" : counters.empty() ? GetLocalString("strGUI_BP_NoneBeats") : Join(counters, "\xA7")};
    if (!counters.empty() && !evens.empty()) // beside three cards there is no room for it
        told.insert(told.begin(),
                    Concat(told.front(), "\xA7", FormatLocal(GetLocalString("strGUI_BP_Even"), {Join(evens, ", ")})));
    TellBeside("btnEnmPlan", "lbEnmPlansTold", told);
    SetText("lbEnmCounters", GetLocalString(counters.empty() ? "strGUI_BP_EnemyPlans" : "strGUI_BP_Counters"));
    SetText("lbEnmPlanText",
            Concat(GetLocalString("strGUI_BP_EnemySelected"), " ", deployment.Text, "\xA7",
                   plans.size() == 1   ? GetLocalString("strGUI_BP_EnemyOneChoice")
                   : plans.size() == 2 ? GetLocalString("strGUI_BP_EnemyTwoChoices")
                                       : FormatLocal(GetLocalString("strGUI_BP_EnemyChoice"), {CountOf(plans)})));
}

void TGUIBattlePlanner::HideEnemyChoice() {
    const TPlanCard unknown{.Hint = GetLocalString("strGUI_BP_UnknownBP"), .RimPicture = PlainRim};
    for (const char* family : {"btnEnmDeploy", "btnEnmPlan"})
        for (int place = 0; FillPlanCard(family, place, CardSide::Right, CardSize::Medium, unknown);) ++place;
    SetText("lbEnmDeployText", GetLocalString("strGUI_BP_HiddenRound"));
    SetText("lbEnmCounters", GetLocalString("strGUI_BP_HiddenPlans"));
    SetText("lbEnmPlansTold", "");
    SetText("lbEnmPlanText", GetLocalString("strGUI_BP_HideEnemySel"));
}
