// The page of the ledger that tells how the player stands: time, victory points, objectives, and the other nations.
#pragma once

#include "windows/lists/ULedgerPage.h"

class TGUIObjectives final : public TLedgerPage {
public:
    TGUIObjectives() : TLedgerPage("GUIObjectives") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void FillTime() const;
    void FillCapital();
    void FillStanding() const;
    void FillPrisoners() const;
    std::vector<int> ListObjectives() const;
    bool IsSought(const TFaction& nation, int region) const;
    int GetMostPointsATurn(int region) const;
    void FillProgress() const;
    void FillObjectives();
    void PlaceObjectives(int count);
    void ShowObjective(TZekImage& flag, int place, int regionUID);
    void FillNations() const;
    void ShowNation(int row, const TFaction& nation) const;

    bool EnemyObjectives = false;
    bool HasNotes = false; ///< below the objectives, while there is room for them
};
