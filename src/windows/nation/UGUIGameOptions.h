// The pages of the ledger on which the player signs the options of a ministry.
#pragma once

#include "windows/ledger/ULedgerPage.h"

struct TActorPoolRec;

class TGUIGameOptions final : public TLedgerPage {
public:
    TGUIGameOptions() : TLedgerPage("GUIGameOptions") {}
    /// Which ministry, the number of the open page tells.
    void OnOpen() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void ShowOption(int place, int entry);
    void ShowSigning(int place, int entry, const TActorPoolRec& option, std::string_view lack);
    void ClearPlace(int place) const;
    void ShowPageRow(bool shown) const;
    void Switch(int entry);
    void Bind(TZekImage& image, int entry);
    bool Keeps(int value) const;
    std::string Describe(const TActorPoolRec& option) const;
    TActorPoolRec GetOption(int entry) const;
    std::string GetOptionTitle(int entry, const TActorPoolRec& option) const;
    void ShowTitle() const;

    void ListEntries();

    struct TEntry {
        int Ministry, Option; ///< its place in the nation's pool
    };
    int Ministry = NoUID, First = 0, Places = 0;
    std::vector<TEntry> Entries; ///< of the open page, and after them of the others
};
