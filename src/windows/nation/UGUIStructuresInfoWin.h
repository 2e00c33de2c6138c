// The page of the ledger about production sites: what each uses, makes and earns, and whether it is at work.
#pragma once

#include "windows/ledger/ULedgerPage.h"

enum class Obstacle;
class TStructure;

class TGUIStructuresInfoWin final : public TLedgerPage {
public:
    TGUIStructuresInfoWin() : TLedgerPage("GUIStructuresInfoWin") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void SpreadFilters() const;
    void SelectAll(bool selected);
    void FillFilters();
    bool IsListed(const TStructure& structure) const;
    void ClearRow(int row) const;
    void FillRow(int row, TStructure& structure, Obstacle obstacle);
    /// What that side is worth.
    int ShowGoods(std::string_view images, int row, const TDoubleList& goods, std::string_view hint) const;
    void ShowState(int row, const TStructure& structure, Obstacle obstacle);
    void ShowUpgrade(int row, int path, int targetUID, TStructure& structure);
    /// Closes it, or opens it again.
    void Switch(int structureUID);
    /// Chooses that way to rebuild it, or takes back any choice.
    void Upgrade(int structureUID, int path);

    bool ByInput = false;      ///< otherwise by output, which every site has
    std::vector<int> Filtered; ///< merchandise UIDs with a button
    std::set<int> Selected;
};
