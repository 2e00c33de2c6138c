// The pages of the classic ledger, which share one panel.
#pragma once

#include "presentation/classic/UPanelView.h"

/// Texts and pictures of the file LEDGER that more than one page uses.
namespace LedgerPlace {
enum : int { Title = 10, Remark, LeftPage = 16, RightPage, LineStep = 18, Portrait = 23, ArrowBack = 27, ArrowOn };
}

class TLedgerView {
public:
    explicit TLedgerView(const TPanelView& panel) : Panel(panel) {}

    const TPanelView& Panel;
    void AddTitle(std::string_view text) const;
    /// Below the title: "Page 2/3" and the like.
    void AddRemark(std::string_view text) const;
    void AddPortrait() const;
    /// The arrows of a page that has pages of its own, and "Page 2/3".
    void AddPageArrows(int page, int lastPage) const;

private:
    /// The panel has a dark strip as its head, as windows do. Then all pages have the portrait there.
    bool IsOnStrip() const;
    void DrawPortrait() const;
};

/// A town is better known than the region round it.
std::string NameOfPlace(int region);
/// Who holds an objective, for the player or as an ally; nobody while the player has no firm hold on one of his own.
const TFaction* FindObjectiveHolder(int region);
/// The victory points that the next turn brings; none once the game is over.
int ForecastVPGain(const TFaction& nation);
/// How many objectives it holds, and how many it needs to win.
std::string DescribeObjectivesHeld(const TFaction& nation);
/// Whether its objectives and towns would win the game if this were the last turn.
bool HoldsEnoughToWin(const TFaction& nation);
/// What its towns bring in each turn, and what they must bring to win.
std::string DescribeTownsHeld(const TFaction& nation);

void ExportForces(const TLedgerView& ledger);          // ULedger_Forces.cpp
void ExportReplacementPage(const TLedgerView& ledger); // ULedger_Pages.cpp, as all that follow
void ExportObjectivesPage(const TLedgerView& ledger);
void ExportBackgroundPage(const TLedgerView& ledger);
void ExportDraftsPage(const TLedgerView& ledger);
void ExportPoliticsPage(const TLedgerView& ledger);
