// The window objects of the program. The settings decide which of them exist.
#pragma once

#include "commands/states/UWindow.h"

using TWindowPtr = std::unique_ptr<TGUIWindow, void (*)(TGUIWindow*)>;

/// Window<W> is the new window for as long as it lives.
template <class W>
TWindowPtr MakeWindow() {
    auto made = std::make_unique<W>();
    Window<W> = made.get();
    return TWindowPtr(made.release(), [](TGUIWindow* gone) {
        Window<W> = nullptr;
        delete gone;
    });
}

/// One row of the table in windows/Windows.cpp.
struct TWindowRow {
    int State;
    bool (*IsWanted)();
    TWindowPtr (*Make)();
};

class TZekComponentManager {
public:
    /// All that there could be, with the states that open them. The ledger goes by them too, whatever has been made.
    void SetRows(std::span<const TWindowRow> rows) { Rows = rows; }
    std::span<const TWindowRow> GetRows() const { return Rows; }
    /// After the widgets are loaded. A window that fails is logged and left out.
    void Create();
    void Destroy() { Items.clear(); }
    void Add(int state, TWindowPtr window) { Items.push_back({state, std::move(window)}); }

    /// The window of that state; nothing when there is none.
    TGUIWindow* Find(int state) const;
    /// Its form, while it is open.
    TZekMainForm* FindOpenForm(int state) const;
    /// By its class, if it is open: "TGUITopLeft".
    void Refresh(std::string_view windowClass) const;
    /// All that are open, the bars above the map last: they also tell what the pages have forecast.
    void RefreshAll() const;
    /// Once per frame, for the open windows that follow the mouse or the clock.
    void RefreshFrame();
    /// After a game has been loaded: no window keeps anything of the game before. False when one failed.
    bool UnInitDynComponents();

    /// The tabs that lead from one page of the ledger to the others: imgLedgerTab0 and so on of that form.
    static void SetupLedgerTabs(std::string_view formName);
    /// On every release of a mouse button, with the picture under the mouse: a few windows close by a click on their
    /// background.
    static void CloseByName(std::string_view picture);

private:
    struct TItem {
        int State;
        TWindowPtr Window;
    };
    std::vector<TItem> Items;
    std::span<const TWindowRow> Rows;
};

extern TZekComponentManager Windows;
