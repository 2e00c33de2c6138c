// Listing regional decisions by what they are about.
#include "windows/hud/UGUIDecisionsPanel.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "presentation/parts/UDecisionCards.h"
#include "rules/URegionDecisionsDef.h"

namespace {

constexpr int UnlimitedDecisions = 999;

struct TDecisionFilter {
    const char* Hint;
    std::string_view Picture;
    int SubType;
};
constexpr int AnySubType = -1;

/// By the buttons of the menu.
constexpr TDecisionFilter Filters[] = {
    {"$strGUI_RGDP_FilterAll", "btnflt_all", AnySubType}, {"$strGUI_RGDP_FilterLoyalty", "btnflt_loyal", 0},
    {"$strGUI_RGDP_FilterEconomy", "btnflt_indus", 1},    {"$strGUI_RGDP_FilterDevelopment", "btnflt_works", 2},
    {"$strGUI_RGDP_FilterMControl", "btnflt_frt", 3},     {"$strGUI_RGDP_FilterMAction", "btnflt_milit", 4},
    {"$strGUI_RGDP_FilterVarious", "btnflt_various", 5},
};

bool IsLeft(const TRgnDecisionDef& decision) {
    return GameSim->PlayerFaction->GetDecisionsLeft(decision.UID) > 0;
}

} // namespace

void TGUIDecisionsPanel::Init() {
    TCardPanel::Init();
    Screen.Selection.Decision = nullptr;
    Filter = 0;
    Listed.clear();
    ForEach<TZekLabel>("lbNote", [](TZekLabel& price, int) { price.CloseLines = true; });
    BindMenu("btnFilterMenu", "btnFilter");
    ForEach<TZekGraphicButton>("btnFilter", [&](TZekGraphicButton& button, int filter) {
        if (!IsIndexOf(filter, Filters)) return;
        SetLooks(button, Filters[filter].Picture);
        button.SetHint(Filters[filter].Hint);
        OnClick(button, [this, filter] {
            PlaySoftTick();
            ShowMenu("btnFilter", false);
            Filter = filter;
            Update();
        });
    });
}

/// One that has been used up stays on its card until the panel closes: another one would come under the mouse.
std::vector<const TRgnDecisionDef*> TGUIDecisionsPanel::ListDecisions() {
    std::vector<const TRgnDecisionDef*> shown;
    const int subType = Filters[Filter].SubType;
    for (const int uid : RgnDecisionDefs.ListOfKind(DecisionKind::Social)) {
        const TRgnDecisionDef* decision = RgnDecisionDefs.Get(uid);
        const bool isListed = Contains(Listed, decision);
        if (!isListed && !IsLeft(*decision)) continue;
        if (!isListed) Listed.push_back(decision);
        if (subType == AnySubType || subType == decision->SubType) shown.push_back(decision);
    }
    return shown;
}

void TGUIDecisionsPanel::Fill() {
    if (!GameSim->PlayerFaction) return;
    const std::vector<const TRgnDecisionDef*> decisions = ListDecisions();
    SetMenuLooks("btnFilterMenu", "btnFilter", Filters[Filter].Picture, Filter != 0, Filters[Filter].Hint);
    SetText("lbKind", GetLocalString(Filters[Filter].Hint));
    SetText("lbDragging", GetLocalString(decisions.empty() ? "strDecisionNone" : "strDecisionByDragging"));
    SetTitle("lbPanelTitle", GetLocalString("strDecisionsTitleDiplomacy"), CountOf(decisions));
    AllowArrows(CountOf(decisions));
    const TRgnDecisionDef*& selected = Screen.Selection.Decision;
    if (!Contains(decisions, selected) || !IsLeft(*selected)) selected = FindMostPossible(decisions);
    if (selected) {
        const int entry = int(std::ranges::find(decisions, selected) - decisions.begin());
        selected = decisions[KeepInView(entry, CountOf(decisions))];
        if (!IsLeft(*selected)) selected = nullptr;
    }
    FillRows(VisibleCards, CountOf(decisions), [&](int place, int entry) {
        ClearCard(place);
        if (entry >= 0) FillCard(place, *decisions[entry]);
    });
    if (selected)
        TellBesideCards(CountOf(decisions), selected->Name, selected->Text, selected->GetSummary());
    else
        TellBesideCards(CountOf(decisions), "", "", {});
}

void TGUIDecisionsPanel::FillCard(int place, const TRgnDecisionDef& decision) {
    const TFaction& player = *GameSim->PlayerFaction;
    const int left = player.GetDecisionsLeft(decision.UID);
    const std::string count = left < UnlimitedDecisions ? std::to_string(left) : "--";
    ShowCard(place,
             {.Picture = decision.ImagePanel,
              .Plate = "single_rgd_back_white.png",
              .Name = decision.ShortName,
              .Hint = Concat(decision.Name, "\xA7\xA7", decision.Text, "\xA7\xA7", decision.GetDescription()),
              .Note = Join(DescribeDecisionPrice(decision), "\xA7"),
              .Back = player.GetColor1(),
              .IsSelected = &decision == Screen.Selection.Decision,
              .IsSpent = left <= 0},
             [this, &decision] { Select(decision); });
    if (left > 0) {
        BindToThing(place, decision.UID, EltType::RegionDecision);
        OnHover(place, [this, &decision] {
            if (&decision != Screen.Selection.Decision) Select(decision);
        });
    }
    SetText(Concat("lbRGD_FP", place), count);
    if (auto* back = Find<TZekImage>(Concat("imgRGDback_FP", place))) {
        back->SetImage("rgd_back_fp.png");
        back->Color = player.GetColor1();
        back->SetHint(FormatLocal(
            GetLocalString(decision.Effect_RemoveFromFP ? "strRGDForcePoolNoReturn" : "strRGDForcePoolReturn"),
            {count}));
    }
}

void TGUIDecisionsPanel::Select(const TRgnDecisionDef& decision) {
    if (!IsLeft(decision)) return;
    PlaySoftTick();
    Screen.Selection.Decision = &decision;
    Update();
}
