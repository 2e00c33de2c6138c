// Before a large battle the player chooses how to deploy and what to try; the host waits for him.
#pragma once

#include "combat/records/UBattleSummary.h"
#include "factions/military/UMilitaryTypes.h"
#include "forces/groups/UGroup.h"
#include "windows/battles/UBattleWindow.h"
#include "world/URegionTypes.h"

class TGUIBattlePlanner final : public TBattleWindow {
public:
    TGUIBattlePlanner() : TBattleWindow("GUIBattlePlanner") {}

    /// Before it opens.
    void SetBattle(int region) { Region = region; }
    /// With nobody to plan against, or for, it closes at once: the host never waits in vain.
    void OnOpen() override;
    void OnClose() override;

protected:
    void Init() override;
    void Fill() override;

private:
    struct TSide {
        const TSubUnit* Leader = nullptr;
        int Deployment = NoUID, Plan = NoUID;
        std::vector<int> Deployments{}; ///< that he can choose
        // What the player sees of it
        TListGroups Groups{}; ///< that open the battle on land
        TArmCounts Arms{};
        TSideSummary Stand{};
        int HeldBack = 0; ///< the power of those who may join it later
        int Posture = -1; ///< of the largest group
    };

    // --- The choice
    void SortByFitness(const TSide& side, std::vector<int>& plans) const;
    void ListDeployments(TSide& side) const;
    std::vector<int> ListPlans(const TSide& side) const;
    void Advise(TSide& side) const;
    void Choose(int deployment, int plan = NoUID);
    void CommitBattlePlans();
    bool CanSeeEnemyChoice() const;

    void TellBeside(std::string_view cards, std::string_view label, const Lines& texts) const;
    void FillOwnChoice();
    void FillEnemyChoice();
    void HideEnemyChoice();

    // --- The two sides: windows/battles/UGUIBattlePlanner_Sides.cpp
    TSide Survey(Relation relation) const;
    void FillAnalysis() const;
    void FillLeader(std::string_view side, const TSubUnit& leader) const;
    void FillStaff(std::string_view side, const TSide& own) const;
    void NameStaff(std::string_view side, const std::vector<const TSubUnit*>& staff) const;

    int Region = NoUID;
    TSide Own, Enemy; ///< while it is open
};
