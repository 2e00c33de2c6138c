// The order of the cards, and the replacements of each family.
#include "windows/nation/UGUIMilitaryProduction.h"

#include "commands/forces/UForceTexts.h"
#include "commands/nation/ULedgerCommands.h"
#include "forces/units/UUnit.h"
#include "game/UGameSim.h"

namespace {

/// Units that are ready in one of the next turns, in the year after, and later begin a row each.
constexpr int SectionTurns[] = {11, 23};
constexpr const char* SectionTexts[] = {"strMilProdOneYear", "strMilProdTwoYears"};

int GetSection(const TUnit& unit) {
    return static_cast<int>(
        std::ranges::count_if(SectionTurns, [&](int last) { return GetTurnsInTraining(unit) > last; }));
}

} // namespace

void TGUIMilitaryProduction::Init() {
    TProductionPage::Init();
    BindArrows("btnProdOptionLeft", "btnProdOptionRight", FirstOption);
}

void TGUIMilitaryProduction::Fill() {
    FillCards(ListCards());
    FillDetails();
    FillOptionRow(MilitaryOption);
    FillNations();
    FillReplacements();
}

std::vector<TProductionPage::TCard> TGUIMilitaryProduction::ListCards() const {
    std::vector<TCard> cards;
    int section = 0;
    for (const TUnit* unit : GameSim->PlayerFaction->ListUnitsInBuild()) {
        if (GetSection(*unit) > section) {
            section = GetSection(*unit);
            while (CountOf(cards) % CardColumns != 0) cards.push_back({});
            cards.push_back({.Text = GetLocalString(SectionTexts[section - 1])});
        }
        AddCard(cards, *unit);
    }
    return cards;
}

void TGUIMilitaryProduction::FillReplacements() {
    std::vector<int> families;
    for (const int family : ModelFamilies)
        if (!Nation.empty() && GameSim->PlayerFaction->GetRemplNumber(Nation, family, ReplacementList::Maxima) > 0)
            families.push_back(family);
    // Those that lack men come first.
    std::ranges::stable_sort(families, std::greater(), [this](int family) { return GetMissingHits(Nation, family); });
    int place = 0;
    for (const int family : families)
        if (place < ReplacementPlaces) ShowReplacement(++place, Nation, family);
    while (place < ReplacementPlaces) ClearReplacement(++place);
}

void TGUIMilitaryProduction::BindReplacement(TZekGraphicButton& cell, const std::string& nation, int family) {
    OnClick(cell, [this, nation, family] { OrderReplacement(nation, family, 1); });
    cell.OnRightClick = MakeEvent([this, nation, family] { OrderReplacement(nation, family, -1); });
}
