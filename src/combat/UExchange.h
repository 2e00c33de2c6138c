// One exchange: an element fires on another or assaults it, and in an assault the other strikes back.
#pragma once

#include "combat/UBattleEngine.h"
#include "combat/records/UBattleLog.h"
#include "foundation/URecords.h"

class TExchange {
public:
    /// Throws when an element lacks its unit, group or faction.
    TExchange(const TBattleEngine& engine, TSubUnit& firer, TSubUnit& receiver, const TExchangeSetting& setting);
    TExchange(const TExchange&) = delete;
    TExchange& operator=(const TExchange&) = delete;

    /// False when it was broken off.
    bool Resolve();

private:
    /// What a terrain gives an element that attacks, and one that defends.
    struct TByRole {
        int Attacking = 0, Defending = 0;

        int For(bool attacks) const { return attacks ? Attacking : Defending; }
    };

    struct TSide {
        explicit TSide(TSubUnit& element);

        TSubUnit& Element;
        const TModel& Model;
        TUnit& Unit;
        TGroup& Group;
        TFaction& Faction;
        const TBattlePlanDef* Plan = nullptr;
        TBattleBonusAbiDesc Bonuses;
        bool HoldsStructure = false;
        bool Attacks = false; ///< it uses its offensive values: by its posture, or because the walls are not its side's
        TByRole TerrainTQ;
        double Quality = 0, AssaultValue = 0;
        double ToHit = 0; ///< in percent; 0: it does not strike

        /// A value of its plan; 0 or false without a plan.
        template <class Value>
        Value Planned(Value TBattlePlanDef::* field) const {
            return Plan ? Plan->*field : Value{};
        }
    };

    /// A river or a beach.
    struct TObstacle;

    // --- Preparations and records: combat/UExchange.cpp
    void ChoosePlans();
    void CheckPresence() const;
    void AssignRoles();
    void PayAmmunition();
    void SpendCohesion();
    void GatherBonuses();

    bool IsAssault() const { return Setting.Range <= 0; }
    bool IsFirer(const TSide& side) const { return &side == &Firer; }
    TSide& OpponentOf(const TSide& side) { return IsFirer(side) ? Receiver : Firer; }
    /// These two go into the battle logs of both factions. `slot` is a CombatSample.
    void Sample(const TSide& side, int slot, int value);
    void Total(const TSide& side, TUnitTotal kind, int value);
    /// A BattleEvent about the side's element.
    void Tell(int event, const TSide& side) const;
    /// One of the cries, each a BattleCry, with that chance in percent.
    static void Cry(const TSide& side, int chance, std::initializer_list<int> cries);

    // --- The ground: combat/UExchange_Ground.cpp
    bool ReadGround();
    void ReadTerrainTables();
    void IgnoreTerrainTQ(bool own, bool opponents, const char* when);
    void StormBreach();
    void TraceGround() const;
    void ReadTrenches();
    void CrossObstacle(const TTerrainDef& terrain, int sharePercent, const TObstacle& obstacle);

    // --- The values: combat/UExchange_Values.cpp
    void CalcFire();
    void ApplyCircumstances();
    void CalcProtection();
    void CalcQuality(TSide& side);
    void CalcAssault();
    void CalcCounterAssault();
    void ExposeReceiver();
    double CommandCoeff(TSide& side);
    bool IsAmbushed() const;
    bool IsReceiverOnBoats() const;
    /// Scales the value when the firer has walked into an ambush.
    void ApplyAmbush(double& value, int percent, const char* trace);
    void TryCountercharge();
    void FireFromEmplacements();
    void ApplyAssaultAbility(TSide& side, const char* trace);
    void ApplyOvercrowding(double& value, const TSide& side, const char* crowdedText, const char* againstCrowdText);

    // --- The blows: combat/UExchange_Blows.cpp
    void CalcToHit();
    double AssaultToHit(TSide& side);
    void Strike(TSide& striker);
    void LandHit(TSide& striker, int roll);
    TDamage BaseDamage(const TSide& striker);
    void ApplyPlansToDamage(const TSide& striker, int& hits);
    bool ChargeGoesHome() const;
    int WithShock(const TSide& striker, int damage) const;
    void BookHit(TSide& striker, const TDamage& damage);
    void CheckSurrender(TSide& striker);
    void LogHit(const TSide& striker, int roll);

    // --- What comes of them: combat/UExchange_Aftermath.cpp
    void RewardHit(TSide& striker);
    void CheckRout(TSide& victim);
    void SettleDestroyed();
    void BookDestroyed(TSide& victim, int experience);
    void BookMaterialLost(TSide& victim);
    void JudgeLeaders(TSide& victim, int experience);

    const TBattleEngine& Engine;
    const TExchangeSetting Setting;
    TSide Firer, Receiver;

    bool FirerHasTheWind = false;
    TByRole TerrainFire;       ///< the firer's, in percent
    TByRole TerrainProtection; ///< the receiver's, in points
    int TrenchBonus = 0, TrenchPenalty = 0;
    double Fire = 0, Protection = 0;
};

/// A value in percent of itself, to two decimals. The order of such steps matters, since each one is rounded.
inline double PercentStep(double value, double percent) {
    constexpr double Half = 0.5 + 1e-9; // an exact half rounds up, whatever binary fractions have made of it
    constexpr double Endless = 1e15;    // what absurd numbers in a file can come to
    const double hundredths = value * percent + Half;
    if (!(hundredths > -Endless && hundredths < Endless)) return hundredths < 0 ? -Endless : Endless;
    return static_cast<double>(static_cast<long long>(hundredths)) / 100;
}
