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
    /// A head that is a strip has no room for it.
    void AddPortrait() const;
    /// The arrows of a page that has pages of its own, and "Page 2/3".
    void AddPageArrows(int page, int lastPage) const;

private:
    /// The panel has a dark strip as its head, as windows do.
    bool IsOnStrip() const;
};

void ExportForces(const TLedgerView& ledger);          // ULedger_Forces.cpp
void ExportReplacementPage(const TLedgerView& ledger); // ULedger_Pages.cpp, as all that follow
void ExportObjectivesPage(const TLedgerView& ledger);
void ExportBackgroundPage(const TLedgerView& ledger);
void ExportDraftsPage(const TLedgerView& ledger);
void ExportPoliticsPage(const TLedgerView& ledger);
