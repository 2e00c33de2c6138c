// Making the windows, and what concerns several of them.
#include "commands/states/UWindowRegistry.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/states/LedgerPages.h"
#include "commands/states/UGameStates.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "settings/UInterfaceSettings.h"

TZekComponentManager Windows;

namespace {

/// Side by side; where there are fewer pages than tabs, gaps between them fill the row.
void SpreadTabs(const std::vector<TZekGraphicButton*>& tabs, int start, int end) {
    int room = end - start;
    for (const TZekGraphicButton* tab : tabs) room -= tab->Width;
    const int gaps = std::max(CountOf(tabs) - 1, 1);
    for (int tab = 0, left = start; tab < CountOf(tabs); left += tabs[tab++]->Width)
        tabs[tab]->Left = left + room * tab / gaps;
}

/// Other windows are only missed when they are opened.
void ReportNoMainMenu() {
    NoteLoss(Concat(ShownPath(JoinPath(FrontEndFolder, "GUIMainMenu.dfm")), " is missing or damaged."));
    LogMsg({"TZekComponentManager.Create", DataFault()}, Critical);
}

} // namespace

void TZekComponentManager::Create() {
    if (Widgets.Count() == 0) {
        LogMsg({"TZekComponentManager.Create", "ZekDxComponentList not created !"}, Critical);
        return;
    }
    if (!inoUIBattlePlanner) rulUseBattlePlanner = false;
    for (const TWindowRow& row : Rows) {
        if (!row.IsWanted()) continue;
        Guarded("TZekComponentManager.create", [&] { Add(row.State, row.Make()); });
        if (row.State == stMainMenu && !Find(stMainMenu)) ReportNoMainMenu();
    }
}

TGUIWindow* TZekComponentManager::Find(int state) const {
    const auto found = std::ranges::find(Items, state, &TItem::State);
    return found == Items.end() ? nullptr : found->Window.get();
}

TZekMainForm* TZekComponentManager::FindOpenForm(int state) const {
    const TGUIWindow* window = OpenStates.IsInState(state) ? Find(state) : nullptr;
    return window ? window->GetRoot() : nullptr;
}

void TZekComponentManager::Refresh(std::string_view windowClass) const {
    for (const TItem& item : Items) {
        const TZekMainForm* root = item.Window->GetRoot();
        if (root && OpenStates.IsInState(item.State) && SameText(windowClass, Concat("T", root->Name)))
            item.Window->Update();
    }
}

void TZekComponentManager::RefreshAll() const {
    for (auto item = Items.rbegin(); item != Items.rend(); ++item)
        if (item->Window->GetRoot() && OpenStates.IsInState(item->State)) item->Window->Update();
}

void TZekComponentManager::RefreshFrame() {
    for (const TItem& item : Items)
        if (OpenStates.IsInState(item.State)) item.Window->OnFrame();
}

bool TZekComponentManager::UnInitDynComponents() {
    return Guarded("TZekComponentManager.UnInitDynComponents", false, [&] {
        for (const TItem& item : Items) item.Window->Reset();
        return true;
    });
}

void TZekComponentManager::SetupLedgerTabs(std::string_view formName) {
    const std::string tabName = std::string(formName) + ".imgLedgerTab";
    const auto* first = Widgets.Get<TZekGraphicButton>(tabName + "0", Missing::Ignore);
    if (!first) return;
    const int startOfRow = first->Left;
    int endOfRow = startOfRow;
    std::vector<TZekGraphicButton*> shown;
    for (int page = 0;; ++page) {
        auto* tab = Widgets.Get<TZekGraphicButton>(tabName + std::to_string(page), Missing::Ignore);
        if (!tab) break;
        const bool isInRow = first->Top == tab->Top;
        if (isInRow) endOfRow = tab->Left + tab->Width;
        if (!HasLedgerPage(page)) {
            tab->SetAllImages("blank");
            tab->SetCaption("");
            continue;
        }
        if (isInRow) shown.push_back(tab);
        tab->IndexValue = page;
        tab->SetHint(TGameStatesHandler::GetFunctionKeyName(page));
        tab->SetCaption(GetLedgerPageName(page));
        tab->OnClick = [](TZekDxComponent& sender) {
            if (IsHosting()) return;
            PlayTick();
            OpenLedgerPage(sender.IndexValue);
        };
    }
    SpreadTabs(shown, startOfRow, endOfRow);
}

void TZekComponentManager::CloseByName(std::string_view picture) {
    for (const int state : {stGUIMsgCat, stModelDetail, stGUIMsgDetail, stGUICustomReport}) {
        const TZekMainForm* form = Windows.FindOpenForm(state);
        if (!form || !SameText(form->CurrentPicture, picture)) continue;
        return state == stGUIMsgCat ? GameStates.CloseMessageList() : GameStates.Show(state, false);
    }
}
