// The page of the ledger that tells how the player stands: time, victory points, objectives, and the other nations.
#pragma once

#include "windows/ledger/ULedgerPage.h"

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
    const TFaction* FindChosen() const;
    std::vector<const TFaction*> ListSeekers() const;
    std::vector<int> ListObjectives() const;
    int GetMostPointsATurn(int region) const;
    void FillProgress() const;
    void FillObjectives();
    void PlaceObjectives(int count);
    void ShowObjective(TZekImage& flag, int place, int regionUID);
    void FillNations();
    void ShowNation(int row, const TFaction& nation);

    bool EnemyObjectives = false;
    int ChosenUID = NoUID; ///< the nation whose goals are shown in place of those
    bool HasNotes = false; ///< below the objectives, while there is room for them
};
