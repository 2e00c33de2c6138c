// The classic ledger: its tabs, and the page that is open.
#include "presentation/classic/ULedger.h"

#include "commands/UScreen.h"
#include "commands/states/LedgerPages.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/USteps.h"
#include "settings/UInterfaceSettings.h"

namespace {

enum Place { FirstTab = 0, TabStep, TabName, NextTab = 4, NextTabStep };
enum Number { TitleWidth = 6, HasStrip = 8 };
enum Picture { TabPicture = 0, NextTabPicture = 4, OpenTabPicture, BackPicture = 8, OnPicture };

struct TLedgerRow {
    const int& Page;
    const std::string& Name;
    void (*Export)(const TLedgerView& ledger);
};

const TLedgerRow Pages[] = {
    {ledForcesList, strForcesListTitle, ExportForces},
    {ledReplacements, strRPLsListTitle, ExportReplacementPage},
    {ledMilOptions, strLedgerTitleDrafts, ExportDraftsPage},
    {ledVarOptions, strLedgerTitlePolitics, ExportPoliticsPage},
    {ledObjectives, strVPCountTitle, ExportObjectivesPage},
    {ledBackground, strLedgerTitleBackground, ExportBackgroundPage},
};

const TLedgerRow* FindPage(int page) {
    const auto found = std::ranges::find_if(Pages, [&](const TLedgerRow& row) { return row.Page == page; });
    return found == std::end(Pages) ? nullptr : found;
}

/// The tab of the open page may have a picture of its own. Otherwise it looks like those that have been turned.
std::string GetTabPicture(const TFrontEndDef& ledger, int page) {
    const int open = Screen.Pages.Ledger;
    const bool standsOut = IsIndexOf(OpenTabPicture, ledger.StrParams) && ledger.StrParams[OpenTabPicture] != NullText;
    return ledger.GetStrParam(page == open && standsOut ? OpenTabPicture : page <= open ? TabPicture : NextTabPicture);
}

/// Only where the panel gives it a place: other tabs show a sign.
void AddTabName(const TPanelView& panel, int page, TPoint tab, std::string_view picture) {
    constexpr std::string_view font = Font::Small;
    if (panel.Place(TabName) == TPoint{}) return;
    const std::string name = GetLedgerPageName(page);
    panel.AddText(name, font, tab + panel.Place(TabName) + ToMiddleOf(picture, name, font),
                  page == Screen.Pages.Ledger ? InkColor : PanelTextColor);
}

/// Those of the pages that have been turned lie on the other side. Without a step they join, each as wide as its
/// picture.
void AddTabs(const TPanelView& panel) {
    std::vector<int> pages;
    for (int page = 0; page < ledBookmarkNb; ++page)
        if (HasLedgerPage(page)) pages.push_back(page);
    int before = 0; // the width of those to the left
    for (int tab = 0; tab < CountOf(pages); ++tab) {
        const int page = pages[tab];
        const bool turned = page <= Screen.Pages.Ledger;
        const TPoint first = panel.Place(turned ? FirstTab : NextTab),
                     step = panel.Place(turned ? TabStep : NextTabStep);
        const int uid = GetSlotUID(PanelSlot::LedgerTab, page);
        const std::string picture = FormatLocal(GetTabPicture(panel.Def, page), {page + 1});
        const TPoint place = first + (step == TPoint{} ? TPoint{before, 0} : tab * step);
        before += Media ? Media->GetImageWidth(picture) : 0;
        panel.AddPicture(picture, place, uid);
        AddTabName(panel, page, place, picture);
        const TLedgerRow* row = FindPage(page);
        panel.AddHint(uid, {Concat(row ? row->Name : GetLedgerPageName(page), " (",
                                   TGameStatesHandler::GetFunctionKeyName(page), ")")});
    }
}

} // namespace

bool TLedgerView::IsOnStrip() const {
    return Panel.Def.GetParam(HasStrip, false) > 0;
}

void TLedgerView::AddTitle(std::string_view text) const {
    if (!IsOnStrip())
        return Panel.AddCentredText(text, Font::Heading, LedgerPlace::Title, InkTitleColor,
                                    Panel.Def.GetParam(TitleWidth, false));
    Panel.AddText(text, Font::Title, Panel.Place(LedgerPlace::Title), GiltColor, {.Shadow = true});
}

void TLedgerView::AddRemark(std::string_view text) const {
    if (IsOnStrip())
        Panel.AddText(text, Font::Note, Panel.Place(LedgerPlace::Remark), MutedColor);
    else
        Panel.AddCentredText(text, Font::Italic, LedgerPlace::Remark, InkTitleColor,
                             Panel.Def.GetParam(TitleWidth, false));
}

void TLedgerView::AddPortrait() const {
    if (IsOnStrip()) return;
    if (const std::string picture = GameSim->PlayerFaction->GetLedgerImage(); !picture.empty())
        Panel.AddPicture(picture, LedgerPlace::Portrait);
}

void TLedgerView::AddPageArrows(int page, int lastPage) const {
    if (lastPage > 0) AddRemark(Concat(strPage, " ", page + 1, "/", lastPage + 1));
    if (page > 0)
        Panel.AddPicture(Panel.Def.GetStrParam(BackPicture), LedgerPlace::ArrowBack,
                         GetSlotUID(PanelSlot::PageArrow, 0));
    if (page < lastPage)
        Panel.AddPicture(Panel.Def.GetStrParam(OnPicture), LedgerPlace::ArrowOn, GetSlotUID(PanelSlot::PageArrow, 1));
}

void ExportLedger(TListThings& list) {
    if (!GameStates.IsInState(stLedger) || !GameSim->PlayerFaction) return;
    const auto panel = TPanelView::Find(list, "LEDGER");
    if (!panel) return;
    AddTabs(*panel);
    if (const TLedgerRow* row = FindPage(Screen.Pages.Ledger)) row->Export(TLedgerView(*panel));
}
