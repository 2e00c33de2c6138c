// The page of the ledger about the people: a table of their regions, charts of the nation, what they use, and reforms.
#pragma once

#include "windows/ledger/ULedgerPage.h"

class TRegion;

class TGUIPopulation final : public TLedgerPage {
public:
    TGUIPopulation() : TLedgerPage("GUIPopulation") {}
    /// Filters and order last for the whole run.
    void OnClose() override {}

protected:
    void Init() override;
    void Fill() override;

private:
    static constexpr int Columns = 29;
    /// Sorted by the text, then by the number.
    struct TCell {
        std::string Text;
        double Number = 0;
        std::string Shown;
    };
    using TRow = std::vector<TCell>;

    static TCell MakeNumber(double number);
    static TCell MakeLevel(const class TStructure* structure);
    static TCell MakePeople(const std::string& name, int share);
    static TCell MakeMood(int behaviour);
    static TCell MakeColony(int status);
    static TCell MakeNetwork(const TRegionCmn& region);
    TRow MakeRow(const TRegion& region) const;
    /// The columns that the table shows, from the left.
    std::vector<int> ListShownColumns() const;
    void ShowPage() const;

    bool IsShown(const TRegion& region) const;
    bool IsPressed(std::string_view filter) const;
    void AlignCell(TZekStringGrid::TCell& cell, int column) const;
    void FillTable();
    void FillCharts() const;
    void FillNeeds() const;

    int Page = 0, SortColumn = 1;
    bool Ascending = true;
};
