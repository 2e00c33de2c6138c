// What all windows share, and their registry.
#include "windows/Screens.h"

#include "host/UHost.h"

using testing::ElementsAre;

namespace {

/// Rows of labels "lbRow0" and so on, a button, and tabs of the ledger.
struct TListWindow : TGUIWindow {
    TListWindow() : TGUIWindow("GUIList") {}
    void Init() override {
        ++Inits;
        BindScrolling();
        OnClick("btnGo", [this] { ++Clicks; });
        OnClick("btnPlan", [this] { ++Plans; }, WhileHosting::Answer);
    }
    void Fill() override {
        FillRows(CountFamily("lbRow"), Entries,
                 [&](int row, int entry) { SetText(Concat("lbRow", row), entry == -1 ? "" : std::to_string(entry)); });
    }
    std::string Rows() const {
        std::string rows;
        ForEach<TZekLabel>("lbRow", [&](TZekLabel& label, int) { rows += label.GetCaption() + "|"; });
        return rows;
    }
    using TGUIWindow::Find;
    int Entries = 5, Inits = 0, Clicks = 0, Plans = 0;
};

} // namespace

class ListWindow : public Screens {
protected:
    ListWindow() {
        std::string form = "object F: TMainForm\n  Caption = 'GUIList'\n";
        const auto add = [&](std::string_view name, std::string_view kind) {
            form += Concat("object ", name, ": ", kind, "\nend\n");
        };
        for (const char* row : {"lbRow0", "lbRow1", "lbRow2", "lbRow4"}) add(row, "TZekLabelD");
        for (const char* button : {"btnGo", "btnPlan"}) add(button, "TZekButtonD");
        for (int tab = 0; tab < 4; ++tab) add(Concat("imgLedgerTab", tab), "TZekButtonD");
        form += "object Data: TZekDxFormDataD\n  GameState = stNone\n  BackImage = List.png\n  UID = 50300\nend\n";
        Folder.Write("List/List.dfm", form);
        Windows.Destroy();
        Widgets.Load(Folder.GamePath("List"), 1024);
    }
};

TEST_F(ListWindow, ScrollsItsRows) {
    TListWindow window;
    window.Update();
    EXPECT_EQ(window.Rows(), "0|1|2|") << "the family ends at its first gap";
    window.Scroll(1);
    EXPECT_EQ(window.Rows(), "1|2|3|");
    window.Scroll(16);
    EXPECT_EQ(window.Rows(), "2|3|4|");
    window.Entries = 1;
    window.Update();
    EXPECT_EQ(window.Rows(), "0|||");
    EXPECT_EQ(window.Inits, 1);
    window.Reset();
    window.Update();
    EXPECT_EQ(window.Inits, 2);
}

TEST_F(ListWindow, ClicksWaitWhileATurnIsHosted) {
    TListWindow window;
    window.Update();
    for (const bool hosting : {true, false}) {
        GameSim->Host->Hosting = hosting;
        for (const char* button : {"btnGo", "btnPlan"}) Raise(window.Find(button)->OnClick, *window.Find(button));
    }
    EXPECT_EQ(window.Clicks, 1);
    EXPECT_EQ(window.Plans, 2);
}

TEST_F(ListWindow, AWindowWithoutItsFormIsLeftOut) {
    Widgets.Clear();
    EXPECT_THROW(TListWindow(), std::exception);
    EXPECT_FALSE(Window<TListWindow>);
}

TEST_F(ListWindow, TabsOfTheLedgerTellTheirKeys) {
    inoHasZEKComponents = 2;
    ledBookmarkNb = 3;
    ledGovernment = -1;
    ledResearch = 2;
    rulResearches = false;
    TZekComponentManager::SetupLedgerTabs("GUIList");
    const auto tab = [](int index) { return Widgets.Get<TZekGraphicButton>(Concat("GUIList.imgLedgerTab", index)); };
    EXPECT_EQ(tab(1)->Hint, "F2");
    EXPECT_EQ(tab(1)->GetCaption(), GetLocalString("strGUI_Ledger2"));
    EXPECT_TRUE(tab(1)->OnClick);
    for (const int missing : {2, 3}) {
        EXPECT_EQ(tab(missing)->GetCaption(), "");
        EXPECT_FALSE(tab(missing)->OnClick) << "neither a page without its window nor one too many";
    }
}

TEST_F(Screens, AClickOnItsBackgroundClosesTheListOfMessages) {
    GameStates.MsgCatKeptClosed = false;
    Open({stGUIMsgCat});
    TZekMainForm* root = Windows.Find(stGUIMsgCat)->GetRoot();
    root->CurrentPicture = "MsgCat_Back.png";
    Windows.CloseByName("Other.png");
    EXPECT_TRUE(IsOpen(stGUIMsgCat));
    Windows.CloseByName("msgcat_back.png");
    EXPECT_FALSE(IsOpen(stGUIMsgCat));
    EXPECT_TRUE(IsOpen(stGUIMsgBar));
    GameStates.BringMessagesBack();
    EXPECT_FALSE(IsOpen(stGUIMsgCat)) << "it stays closed";
}
