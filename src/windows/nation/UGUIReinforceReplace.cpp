// The replacements of the four arms, and how they are ordered.
#include "windows/nation/UGUIReinforceReplace.h"

#include "forces/units/UUnit.h"
#include "game/UGameSim.h"

namespace {

constexpr int Arms[] = {Family::InfantryPool, Family::CavalryPool, Family::ArtilleryPool, Family::ServicePool};
constexpr int Many = 5, HelpLevels = 4;

} // namespace

void TGUIReinforceReplace::Init() {
    TProductionPage::Init();
    OnChoice("btnTransactionRepl", [this] { FiveAtOnce = !FiveAtOnce; });
    OnChoice("btnAISwitch", [] { rulUIHelpReplace = (rulUIHelpReplace + 1) % HelpLevels; });
}

void TGUIReinforceReplace::Fill() {
    const std::vector<TUnit*> units = GameSim->PlayerFaction->ListUnitsInBuild();
    std::vector<TCard> cards;
    for (const TUnit* unit : units) AddCard(cards, *unit);
    FillCards(cards);
    FillDetails();
    FillNations();
    // All whose flags are shown have their rows, and none is chosen.
    for (TZekGraphicButton* flag : FindFamily<TZekGraphicButton>("img_ProdStocksFacBtn")) {
        flag->Checked = false;
        OnClick(*flag, [this] { Update(); });
    }
    FillReplacements();
    FillSwitches();
}

/// Of each nation whose flag is shown.
void TGUIReinforceReplace::FillReplacements() {
    int place = 0;
    if (rulRPLCategories)
        for (const std::string& nation : ShownNations)
            for (const int arm : Arms)
                if (place < ReplacementPlaces) ShowReplacement(++place, nation, arm);
    while (place < ReplacementPlaces) ClearReplacement(++place);
}

void TGUIReinforceReplace::BindReplacement(TZekGraphicButton& cell, const std::string& nation, int family) {
    OnClick(cell, [this, nation, family] { OrderReplacement(nation, family, FiveAtOnce ? Many : 1); });
    cell.OnRightClick = MakeEvent([this, nation, family] { OrderReplacement(nation, family, -Many); });
}

void TGUIReinforceReplace::FillSwitches() const {
    if (auto* button = Find<TZekGraphicButton>("btnTransactionRepl")) {
        button->SetCaption(GetLocalString(FiveAtOnce ? "strReinfFive" : "strReinfOne"));
        button->SetHint(GetLocalString(FiveAtOnce ? "$strGUIReinfTransaction5" : "$strGUIReinfTransaction1"));
    }
    const bool canHelp = rulEconomyMode == RuleMode::Simple;
    SetVisible("btnAISwitch", canHelp);
    SetText("lbAIHelp", canHelp ? GetLocalString(Concat("strUIHelpReplace", rulUIHelpReplace)) : std::string());
}
