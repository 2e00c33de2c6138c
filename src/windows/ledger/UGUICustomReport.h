// Reports that open from a message: leaders who can be promoted, the chain of command, or the nation's modifiers.
#pragma once

#include "windows/ledger/UGUITable.h"

class TSubUnit;
struct TFactionMod;

class TGUICustomReport final : public TGUITable {
public:
    TGUICustomReport();
    /// Every report begins in its own order.
    void OnClose() override;

protected:
    void Init() override;
    void Fill() override;
    void CollectRows() override;
    void ShowRow(const std::string& place, const TTableRow& row) override;
    int GetVisibleRows() const override;

private:
    enum class Report { Promotions, Hierarchy, Modifiers };
    static Report GetReportOfMessage();

    void BindHeads();
    void LayOutColumns() const;
    void LayOutRows();
    void DrawTree() const;
    void CollectLeaders();
    void CollectCommanders();
    void CollectCommander(const TSubUnit& leader);
    void CollectModifiers();
    void ShowLeader(const std::string& place, const TTableRow& row);
    void ShowCommander(const std::string& place, const TTableRow& row);
    void ShowModifier(const std::string& place, const TTableRow& row);
    void ShowEffects(const TFactionMod& modifier, TZekLabel& label) const;
    void ShowCells(const std::string& place, std::initializer_list<std::string> texts) const;
    void ShowPlace(const std::string& place, const TTableRow& row, std::string_view hint);
    void SetNameInk(const std::string& place, TColor color) const;
    void FillPages();
    bool IsTree() const;

    Report Shown = Report::Hierarchy; ///< until it closes, whatever message is clicked meanwhile
    int LineCount = 0, RowHeight = 0;
    TColor NameInk = 0;
};
