// One battle as one faction saw it, and the text in which it travels to reports and replays.
#pragma once

#include "combat/records/UBattleLog.h"

class TModel;
class TSubUnit;

enum class TLossKind : bool { Assault, Fire };

/// How many elements there are of each model.
class TModelCounts {
public:
    struct TEntry {
        int ModelUID = 0;
        int Count = 0;
        bool operator==(const TEntry&) const = default;
    };

    void AddOne(int modelUID);
    int Total() const;
    int CountOfModel(int modelUID) const;

    std::vector<TEntry> Entries;
};

/// Men and material.
struct TForceTotals {
    int Men = 0, Horses = 0, Guns = 0, Planes = 0, Armoured = 0, Vehicles = 0;
    int Ships = 0; ///< losses count hundredths of a ship

    bool operator==(const TForceTotals&) const = default;
};

/// What a summary knows of one side. Every value is about that side: Enemy.FireHitsTaken are the hits inflicted.
struct TSideSummary {
    // --- At the start
    TModelCounts StartElements; ///< and of the reserves that marched in later, as the totals below
    int SuppliedPercent = 0;
    int AmmoPercent = 0;
    int ShelteredPercent = 0;
    int MeanHideValue = 0;
    int ForceMarchPercent = 0;
    int MeanEntrenchment = 0; ///< in hundredths of a level
    int MeanNavalPosition = 0;
    int LeaderModelUID = NoUID; ///< of the commanding leader
    /// For each leader: model UID, strategic, offensive and defensive rating, rank, experience level, each with a "|".
    std::string LeadersText;
    int Elements = 0; ///< this and the next four leave out leaders and supply
    int ElementsOutOfCommand = 0;
    int ElementsDefending = 0;
    int ElementsCrossing = 0;
    int ElementsLanding = 0;
    int LowestPosture = 2; ///< -1 when a group has the assault order
    int Strength = 0;
    int StartMen = 0, StartHorses = 0, StartGuns = 0;
    TForceTotals StartTotals;

    // --- While it is fought
    int RetreatDecisions = 0;
    int GroupsCornered = 0; ///< how often one could have left and had nowhere to go
    int LongestRange = 0;
    int FailedQualityTests = 0;
    int ElementsCaptured = 0; ///< by this side
    int ElementsRouted = 0;
    /// Own: 100 less each roll to hit; enemy: each roll. The text holds the mean, so a summary that was read has that.
    int DiceSum = 0;
    int DiceCount = 0;
    int FireHitsTaken = 0, AssaultHitsTaken = 0;
    TModelCounts LostToFire, LostInAssault;
    int MenLost = 0, HorsesLost = 0, GunsLost = 0;
    TForceTotals LossTotals;
    int WarSupplyLost = 0;  ///< at the end: what the winner took of it as spoils
    int ConscriptsLost = 0; ///< at the end: what the winner took as prisoners
    int KillValue = 0;      ///< credited to this side
    int MoraleChange = 0;
    int FactionDefUID = NoUID;

    // --- Only in a summary that was read from its text
    std::vector<int> StartLeaders, LostLeaders; ///< model UIDs, taken out of the counts above
    std::vector<int> LeaderAbilities;           ///< UIDs of the start leaders' abilities that bear on a battle
    int Fighting = 0;                           ///< as Elements, with those of allies and reserves
    int Luck = 0;                               ///< how well the dice fell for this side, 1 to 100; 0: none were rolled

    int HitsTaken() const { return FireHitsTaken + AssaultHitsTaken; }
    int CountLostOf(int modelUID) const {
        return LostToFire.CountOfModel(modelUID) + LostInAssault.CountOfModel(modelUID);
    }
    bool Attacked() const;
    /// As LowestPosture. A side that mostly held its ground did not attack because a few of its groups did, unless
    /// nobody else attacked.
    int GetPosture(const TSideSummary& enemy) const;
};

class TBattleSummary {
public:
    TSideSummary Own, Enemy;
    TBattleLog Log;
    int WeatherID = -1;
    int Result = BattleResult::Drawn;
    int RegionUID = NoUID;
    int Turn = 0;
    int ViewX = 0, ViewY = 0;         ///< where the map was scrolled to when the battle ended
    int LastRetreatMessageRound = -1; ///< not in the text
    std::string PlansText = "BPL";    ///< see TBattlePlans
    bool StormFailed = false;         ///< whoever won the battle, the town has held out
    std::array<std::string, 4> Placeholders{"PH7", "PH8", "PH9", "PH10"};

    void Reset();

    // --- Recording: combat/records/UBattleSummary.cpp
    void AddOwnStartElement(const TSubUnit& element);
    void AddEnemyStartElement(const TSubUnit& element);
    /// One element destroyed.
    void AddOwnLoss(int modelUID, TLossKind kind);
    void AddEnemyLoss(int modelUID, TLossKind kind);
    /// The men and material behind lost hits. Returns the hundredths of a ship among them.
    int AddOwnLosses(int hits, const TModel& model);
    int AddEnemyLosses(int hits, const TModel& model);

    // --- Text form: combat/records/UBattleSummary_Text.cpp
    std::string GetText() const;
    /// False, after an error line, for a text that is none.
    bool UnSerialize(std::string_view text);
};
