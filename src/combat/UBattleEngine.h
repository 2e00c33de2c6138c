// Fights the land and naval battles of a turn, one region and one day at a time. The host owns the engine.
#pragma once

#include "combat/plans/UBattlePlans.h"
#include "forces/UForceTypes.h"
#include "foundation/ULog.h"

class TRegionCmn;
class TStructure;
class TTerrainDef;
struct TNewsKind;

/// What an element can do in one round.
struct TSUBattleInfos {
    int RateOfFire = 0; ///< shots at one range
    int Initiative = 0; ///< 3 to 15; its square is the element's weight in the draw for who acts next
};

/// The elements that are committed to a round.
struct TRoundList {
    TSubUnits Elements;                 ///< one that is destroyed leaves nullptr in its place
    std::vector<TSUBattleInfos> Values; ///< one for each of them
};

/// Where and when an exchange takes place.
struct TExchangeSetting {
    int Range = 0; ///< 0: an assault
    int Round = 0;
    const TTerrainDef* Terrain = nullptr;
    int Weather = 0;
    const TStructure* Structure = nullptr; ///< the fort or city that is fought over, if any
    int GarrisonStrength = 0;
};

struct TDamage {
    int Hits = 0;
    int Cohesion = 0;
};

/// By a group that has lost heart.
struct TCalledOffAttack {
    const TFaction* Faction;
    const TGroup* Group;
    const TNewsKind* News;
    int Wording;
};

/// A stance that a battle has forced on a group.
struct TForcedStance {
    TGroup* Group;
    int Before, Forced; ///< Engagement::
};

/// The places of the cries in a speaker's sounds.
namespace BattleCry {
enum : int { Fire = 1, Charge = 3, Advance = 5, Stand = 7, Cheer = 9, Repel = 11, Flee = 13, FormSquare = 15 };
}

enum class InStructure : bool { No, Yes };

class TBattleEngine {
public:
    /// The plans of the current battle. The host clears them before and after each region.
    TBattlePlans Plans;

    /// Set anew by every battle.
    struct TBattleState {
        int Actions = 0;
        bool Fought = false; ///< an exchange took place against more than a bare leader
        int ElementCount = 0;
        int EligibleCount = 0;
        bool SkipFirstAssault = false;
        int RoundsSounded = -1;
        std::array<int, 3> SoundTimers{-50, -100, -150};
        int LastGaugeTextRound = -1;
        int QuietText = 0; ///< the last that told that nothing happened
        std::vector<TCalledOffAttack> CalledOff;
        std::vector<TForcedStance> ForcedStances;
        /// How many news each faction had before it.
        std::vector<std::pair<const TFaction*, int>> NewsBefore;
    } Battle;

    // --- A day's battle: combat/UBattleEngine.cpp
    /// Fights the day's battle of the region and leaves a summary with each of the factions that it lists in
    /// `involved`. A fault ends the battle, not the turn: false only when not even its end could be recorded.
    bool CheckBattles(int regionUID, int day, std::vector<TFaction*>& involved);
    /// Writes a line of the battle log file.
    static void Log(LogValues values, LogLevel level = Reporting, ForceFlush flush = ForceFlush::No);
    /// The same, but only with FullDebug.
    static void Trace(LogValues values);

    // --- Who takes part in a round: combat/UBattleEngine_RoundList.cpp
    /// The region's groups that have a target.
    static TListGroups GetEngagedGroups(const TRegionCmn& region);
    /// What broke, or paid for its ammunition, in an earlier battle is ready for a new one.
    static void RefreshElements(const TGroup& group);
    /// All their elements, made ready for that round.
    static TSubUnits CollectSubUnits(const TListGroups& engaged, int round);
    /// Draws the elements that the frontage has room for.
    TRoundList GetRoundSubList(const std::vector<TFaction*>& involved, const TSubUnits& elements,
                               const TTerrainDef& terrain, int regionUID, int round, int weather, int range);

    // --- Leaving the battle: combat/UBattleEngine_Retreats.cpp
    void CheckRetreats(int regionUID, int weather, int round, int day, int range);
    /// After the day's fighting. Where no enemy is left the others have won it, and there is nothing to tell.
    void TellOfCalledOffAttacks(int regionUID) const;
    /// A garrison that was driven out of its walls would else hold every other place at all costs.
    void GiveBackStances() const;
    static void KillGroup(TGroup& group);
    static void ChangeRegionControl(int regionUID, TFaction& gainer, TFaction& loser, InStructure inStructure);

    // --- Charge and choice of the defender: combat/UBattleEngine_Attack.cpp
    /// The element that receives the attack, if any. A support unit turns to the strongest unit of the target's group.
    TSubUnit* MakeAttack(TSubUnit& attacker, TUnit*& target, int range, int round);

    // --- Ground and conditions: combat/UBattleEngine_Conditions.cpp
    /// Also gives each group the terrain it fights on and the river it crosses.
    static const TTerrainDef& GetBattleTerrain(const TRegionCmn& region, const TListGroups& engaged);
    static const TTerrainDef& GetExchangeTerrain(const TGroup& acting, const TGroup& target);
    /// Whether the player sees the battle: he wants to see any, and one of `groups`, or without them any group in the
    /// region, is his.
    static bool IsBattleVisible(int regionUID, const TListGroups* groups = nullptr);
    static bool HasSkipAssaultFirstRound(const TListGroups& engaged);
    /// Ships do, and guns where the rules say so. For all others one payment lasts the day.
    static bool PaysForEachShot(const TModel& model);
    /// Whether lack of ammunition lets the element act.
    static bool CanActThisRound(const TSubUnit& element, int range);
    /// Adds victory points.
    static void ChangeFactionValue(TFaction& faction, int value);
    /// Notes a battle's change of national morale.
    static void StoreHistoryStat(TFaction& faction, int moraleChange);

    // --- One exchange: combat/UExchange.cpp, _Blows.cpp and _Aftermath.cpp
    /// The firer fires on or assaults the receiver, who strikes back in an assault. False when it was broken off.
    bool MakeDamage(TSubUnit& firer, TSubUnit& receiver, const TExchangeSetting& setting);
    /// The percent, 100 or more, by which better leadership lifts the element against this opponent.
    static double GetCommanderCoeff(const TSubUnit& element, const TSubUnit& opponent);
    /// Makes a hit on a ship a dumb or a critical one. True for a critical hit.
    static bool RollHitQuality(int round, const TFaction& faction, const TSubUnit& hit, TDamage& damage);
    /// Every 100 of `amount` move one point of national morale between the two summaries.
    static void TransferSummaryPoints(TFaction& gainer, TFaction& loser, int amount);

    // --- Start and end of a battle: combat/UBattleEngine_Outcome.cpp
    /// Gives the factions whose records it has opened.
    static std::vector<TFaction*> ResetBattleSummaries(int regionUID);
    /// For one that is drawn in when the battle is under way.
    static void OpenRecord(TFaction& faction, int regionUID);
    /// Decides who won, hands out morale, spoils and control, and tells every faction.
    void ConcludeBattle(int regionUID, int weather, int day, const std::vector<TFaction*>& involved);

    // --- What the player sees and hears: combat/UBattleEngine_Show.cpp, _Sounds.cpp and _Gauge.cpp. Their dice are
    // not those of the rules, so a battle ends the same whether it is watched or not.
    /// Opens the planner, when the player has one for this battle, and waits until it is closed.
    static void CallBattlePlanner(int regionUID);
    static void ShowBattleStart(int regionUID);
    static void ShowAirSupport(int regionUID);
    static void ShowBattleRange(int regionUID, int round, int range);
    /// Waits while the battle's report is open.
    static void ShowBattleEnd(int regionUID);
    /// Before each attack: the noise of battle, and now and then the gauge. `drawsLeft` are the attacker bag's entries.
    void PlayBattleSounds(int regionUID, const TListGroups& engaged, int round, int weather, int range,
                          const TSubUnit& acting, const TGroup& target, int drawsLeft);
    /// `chance` in percent; `cry` is a BattleCry.
    static void PlayUnitSound(int regionUID, const TSubUnit& element, int chance, int cry);
    /// One sentence about the round. It uses up one of GameSim->BattleTextEvents, when there are any.
    std::string BuildBattleText(std::string_view round, std::string_view factionName, bool naval);
    static int GetPlayerForceRatio(const TListGroups& groups);
    static TGroup* GetBiggestFriendlyGroup(int factionUID, const TListGroups& groups);
    static TGroup* GetBiggestEnemyGroup(int factionUID, const TListGroups& groups);
    /// Ships, or men.
    static int SumFriendlyStrength(int factionUID, const TListGroups& groups, bool naval);
    static int SumEnemyStrength(int factionUID, const TListGroups& groups, bool naval);

private:
    void PlayModelSounds(int round, int range, const TSubUnit& acting, const TGroup& enemy);
    void PlayGeneralNoise(bool onLand, int round, int range, const TSubUnit& acting);
    void UpdateGauge(int regionUID, const TListGroups& engaged, int round, int range, const TGroup& friendly,
                     const TGroup& enemy, int drawsLeft);

    int GaugeCountdown = 0; ///< the gauge shows when it is above 0; it runs on from battle to battle
};
