// What the nation's scholars and inventors work at, and how far they are.
#pragma once

#include "windows/ledger/ULedgerPage.h"

class TResearchItem;

class TGUIResearchWin final : public TLedgerPage {
public:
    TGUIResearchWin();

    /// The details follow the mouse.
    void OnFrame() override;
    void Reset() override;

protected:
    void Init() override;
    void Fill() override;

private:
    static constexpr int FieldCount = 5;
    enum class Sort { None, ByDate, ByField, ByProgress };

    std::vector<TResearchItem*> ListItems() const;
    void FillRow(int row, TResearchItem* item);
    void FillNext(int above);
    void BindFilter(std::string_view button, bool& isShown, std::string_view name);
    void BindSort(std::string_view button, Sort order);
    void ShowDetails(int defUID);
    void Boost(int defUID);

    bool ShowsApplied = true, ShowsInventions = true;
    std::array<bool, FieldCount> ShownFields;
    Sort Order = Sort::ByProgress;
    int Detailed = NoUID;
    TPoint NextMoved; ///< from where the form has it
};
