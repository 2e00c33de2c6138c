// The page of the ledger that shows a figure of a nation over the last ten turns, and how others compare.
#pragma once

#include "windows/ledger/ULedgerPage.h"

class TGUIHistory final : public TLedgerPage {
public:
    TGUIHistory();
    /// The chosen figure stays; the nation is the player's again.
    void OnOpen() override;
    void Reset() override;

protected:
    void Fill() override;

private:
    const TFaction& GetNation() const;
    static std::vector<TFaction*> ListNations();
    static std::string DescribeMissing();
    void ShowNation(int uid);
    std::vector<int> ListValues(const TFaction& nation, int first) const;

    /// Of a nation to compare with.
    struct TLine {
        const TFaction* Nation;
        std::vector<int> Values;
    };
    void SpreadColumns(int turns);
    void FillChart(const TFaction& nation);
    void FillLines(std::vector<TLine>& lines, int top);
    void DrawLines(TZekImage& chart, const std::vector<TLine>& lines, int top) const;
    void FlagLines(const TZekImage& chart, const std::vector<TLine>& lines, int top);
    void FillFlags();
    int GetValue(const TFaction& nation, int turn) const;

    int NationUID = NoUID, Figure;
    std::vector<int> Places; ///< of the bars in the form, from the left
    struct {
        int First, Width, Count;
    } Columns{}; ///< of the turns that the chart shows now
};
