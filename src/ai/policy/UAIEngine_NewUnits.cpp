// Which units the computer requests from its force pool. The host raises them and charges for them.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "forces/UForceRules.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using AI = TAIEngine;

/// At the start of the game, and while the enemy is strong around a capital.
bool IsEmergency(const TFaction& faction) {
    constexpr double SafeRatio = 1.5;
    if (GameSim->CurrentTurn == GameSim->StartTurn) return true;
    return std::any_of(faction.Victory.KeyRegions.begin(), faction.Victory.KeyRegions.end(), [&](const auto& key) {
        const TRegion* region = faction.Regions->Fetch(key.Key);
        return region && region->AI.LocalRatio <= SafeRatio && !region->IsContested();
    });
}

/// In percent: an emergency calls for troops that are soon ready.
int EmergencyFactor(int family) {
    return family == Family::Militia ? 800 : family == Family::LineInfantry ? 500 : 100;
}

const TArea* RecruitmentArea(const TUnitDef& def) {
    const int uid = def.Area != NoUID ? def.Area : def.AltArea;
    return uid == NoUID ? nullptr : Areas.Get(uid);
}

bool IsShutOut(const TArea* area) {
    return area && GameSim->Regions->AllRegionsBlocked(*area);
}

/// What both ways of buying share.
class TBuyer {
public:
    int Bought = 0;

protected:
    TBuyer(AI& engine, TFaction& faction)
        : Engine(engine), Faction(faction), Emergency(IsEmergency(faction)), FeedsMore(AI::FeedsMoreTroops(faction)) {
        ReviewMeans();
    }

    void ReviewMeans() {
        Means = {Engine.GetMoneyLevel(Faction), Engine.GetSteelLevel(Faction), Engine.GetConscriptsLevel(Faction)};
    }
    /// No more land units than the land feeds.
    bool CanFeed(const TUnitDef& def) const { return FeedsMore || def.GetKind() != ForceKind::Land; }
    int CountHeld(const TUnitDef& def) const {
        return Faction.GetUnitDefCounts(def.UID) + Faction.GetActorCount(def.UID);
    }
    void Request(const TUnitDef& def) {
        Faction.ChangeActorCount(def.UID, 1);
        ++Bought;
    }

    AI& Engine;
    TFaction& Faction;
    const bool Emergency;
    TAssetLevels Means;

private:
    const bool FeedsMore;
};

// --- With rulRegionalBuild: the pool ratios weigh unit definitions

class TRegionalBuyer : public TBuyer {
public:
    /// `progress` always says what it is at, for the line of a failure.
    TRegionalBuyer(AI& engine, TFaction& faction, std::string& progress)
        : TBuyer(engine, faction), Progress(progress) {}

    void BuyAll() {
        AI::LogAI({"Steel Level", Means.Steel, "Amount", Faction.GetSteel() + Faction.GetWSU()});
        AI::LogAI({"Money Level", Means.Money, "Amount", Faction.GetMoney()});
        AI::LogAI({"Conscripts Level", Means.Conscripts, "Amount", Faction.GetConscripts()});
        if (Emergency) AI::LogAI({"_BNU_", "Emergency build ON"});

        TRandomBag wishes;
        int allFree = 0, allHeld = 0;
        for (const auto& entry : Faction.Military.ForcePool) {
            const TUnitDef& def = Need(UnitDefs.TryGet(entry.Key), "unit definition of the force pool");
            NoteProgress("Checking ", def);
            const int free = CountFree(def);
            allFree += free;
            allHeld += CountHeld(def);
            if (free == 0 || !CanFeed(def)) continue;
            const int weight = Weigh(def, free);
            Trace({"Adding", def.UID, def.Name, "Coeff:", weight});
            wishes.Add(def.UID, LargeBag::Yes, weight);
        }
        if (allFree == 0) return;

        int draws = CountDraws(allFree, allHeld);
        Trace({"Number of Draw", draws});
        for (; draws > 0 && !wishes.IsEmpty(); --draws) TryToBuy(*UnitDefs.Get(wishes.Draw(RemoveDrawn::Yes)));
    }

private:
    static void Trace(LogValues values) {
        if (Verbosity_AI_BNU) AI::LogAI(values);
    }

    void NoteProgress(const char* activity, const TUnitDef& def) {
        Progress = Concat(activity, def.UID, ' ', def.Name);
    }

    static const TModel& LeadingModel(const TUnitDef& def) {
        const TModel& first = Need(def.GetFirstModel(), "model of a unit definition");
        return first.IsSupport ? Need(def.GetSecondModel(), "model of a unit definition") : first;
    }

    /// A pool without an end is as large as its means are.
    int CountFree(const TUnitDef& def) const {
        int most = Faction.GetForcePoolAvailable(def.UID);
        if (most >= UnlimitedForcePool)
            most = 2 * (std::min(Means.Steel, Means.Money) + std::min(Means.Money, Means.Conscripts) +
                        std::min(Means.Steel, Means.Conscripts));
        return std::max(0, most - CountHeld(def));
    }

    int WeighShips(const TUnitDef& def, int weight) const {
        constexpr int ConfidentMorale = 95;
        const TCosts& cost = LeadingModel(def).Cost;
        if (cost.Steel + cost.WSU > 0)
            weight = PercentOf(weight, Means.Steel > Availability::High   ? 200
                                       : Means.Steel <= Availability::Low ? 50
                                                                          : 100);
        // Transports are of little use while the enemy rules the sea.
        const int own = Engine.Pass.AllOwnPowNav, enemy = Engine.Pass.AllOppPowNav;
        if (Faction.GetMorale() < ConfidentMorale && enemy > 2 * own && def.GetFamilyCount(Family::TransportShip) > 0)
            weight = Round(double(own) * weight / std::max(1, enemy));
        return weight;
    }

    int Weigh(const TUnitDef& def, int free) const {
        int weight = free * Faction.AI.PoolRatios.GetValue(def.UID, 100);
        if (def.GetKind() == ForceKind::Naval) weight = WeighShips(def, weight);
        if (Emergency) weight = PercentOf(weight, EmergencyFactor(LeadingModel(def).Family));
        return RandomRound(weight / 100.0);
    }

    int CountDraws(int free, int held) const {
        constexpr int Base = 2, Least = 5;
        const int zeal = Faction.IsInTotalWar()     ? 300
                         : Faction.IsInLimitedWar() ? 50
                         : Faction.IsAtWar()        ? 150
                         : Faction.IsThreatened()   ? 100
                                                    : 25;
        const int draws = PercentOf(Faction.CalcVPAccrual() + Base, zeal);
        // A beaten nation that earns no victory points arms itself again too.
        return std::max(Least, Round(double(draws) * free / (free + held)));
    }

    void TryToBuy(const TUnitDef& def) {
        constexpr int PurchasesPerReview = 10;
        NoteProgress("Picking ", def);
        Trace({"Picking", def.UID, def.Name});
        const int free = CountFree(def);
        Trace({"On Map", Faction.GetUnitDefCounts(def.UID), "Requested", Faction.GetActorCount(def.UID), "In Pool",
               free});
        if (free < 1) return;
        const TArea* area = RecruitmentArea(def);
        if (IsShutOut(area)) return Trace({"No possible region in recruitment area, skipped"});

        NoteProgress("Asset cost ", def);
        const bool hasBudget = rulEconomyMode >= RuleMode::Advanced;
        const TCosts cost = Faction.GetUnitDefCost(def.UID);
        if (hasBudget && !CanAffordCostRecord(Engine.Pass.MilitaryAllowance, cost, 100))
            return Trace({"Too costly compared to Military budget, skipped"});
        TCosts bill = Faction.GetRequestedActorsCosts().Cost;
        AddAssets(bill, cost);
        if (!Faction.CanChangeAssets(bill)) return ExplainShortage(bill);

        Request(def);
        const std::string family = ModelFamilyLabel(LeadingModel(def).Family);
        if (area)
            AI::LogAI({"_BNU", "Buying Unit", def.Name, "Family ID", family, "Area", area->Name});
        else
            AI::LogAI({"_BNU", "Buying Unit", def.Name, "Family ID", family, "no Area"});
        if (hasBudget)
            PayCostRecord(Engine.Pass.MilitaryAllowance, cost);
        else if (Bought % PurchasesPerReview == 0)
            ReviewMeans();
    }

    void ExplainShortage(const TCosts& bill) const {
        const int men = Faction.GetConscripts(), supplies = Faction.GetWSU(), money = Faction.GetMoney();
        Trace({"Too costly compared to National assets, skipped"});
        Trace({"Assets/Costs:", "Conscripts", men, bill.Conscripts, "WSU", supplies, bill.WSU, "Money", money,
               bill.Money});
        if (men >= bill.Conscripts && supplies >= bill.WSU && money >= bill.Money)
            AI::LogAI({"Problem", "This unit costs asset wich ARE NOT Money, Conscript, WSU/Steel"});
    }

    std::string& Progress;
};

// --- Without it: the pool ratios weigh families

class TNationalBuyer : public TBuyer {
public:
    TNationalBuyer(AI& engine, TFaction& faction) : TBuyer(engine, faction) {}

    void BuyAll() {
        constexpr int DrawsPerArea = 5, BaseDraws = 10;
        TRandomBag families = WeighFamilies();
        int draws = DrawsPerArea * Faction.Territory.TheaterAreas.Count() + BaseDraws;
        for (; draws > 0 && !families.IsEmpty(); --draws) {
            const int family = families.Draw(RemoveDrawn::Yes);
            if (!HasMeansFor(family)) continue;
            AI::LogAI({"_BNU", "Picked family", ModelFamilyLabel(family)});
            TRandomBag units = WeighUnits(family);
            if (!units.IsEmpty()) TryToBuy(*UnitDefs.Get(units.Draw()));
        }
    }

private:
    static constexpr int MaxWeight = 255;

    /// In percent: what is scarce on the map is wanted more.
    static int ScarcityFactor(int onMap, int expected) {
        if (expected <= 0) return 100;
        if (onMap == 0) return 1000;
        const double share = double(onMap) / expected;
        return share <= 0.2 ? 500 : share <= 0.5 ? 250 : share < 1.5 ? 100 : share < 2.5 ? 75 : 40;
    }

    bool HasPlentyFor(int family) const {
        using namespace Family;
        constexpr int SteelHungry[] = {MediumArtillery,  HeavyArtillery, HeavyWarship, LightWarship,
                                       HeavyCoastalShip, Carrier,        Submarine,    SubTransport};
        if (family == Militia) return Means.Conscripts > Availability::Average;
        return Contains(SteelHungry, family) && Means.Steel > Availability::Average;
    }

    TRandomBag WeighFamilies() const {
        const int elements =
            Faction.CountLandElements(SkipLeaderElements::Yes) + Faction.CountNavalElements(SkipLeaderElements::Yes);
        int allRatios = 0;
        for (const auto& entry : Faction.AI.PoolRatios) allRatios += entry.Value;

        TRandomBag families;
        for (const auto& [family, ratio] : Faction.AI.PoolRatios) {
            TFamilySet only;
            if (IsIndexOf(family, only)) only.set(family);
            const int onMap = Faction.CountElementsOfFamilies(only);
            const int expected = Round(double(ratio) * elements / std::max(allRatios, 1));
            int weight = PercentOf(ratio, ScarcityFactor(onMap, expected));
            if (HasPlentyFor(family)) weight *= 2;
            if (Emergency) weight = PercentOf(weight, EmergencyFactor(family));
            weight = std::min(MaxWeight, weight);
            AI::LogAI({"_BNU", "Adjusted Coefficient for family", ModelFamilyLabel(family), weight,
                       "[Expected:", expected, ", On Map:", onMap, "]"});
            families.Add(family, weight);
        }
        return families;
    }

    bool HasMeansFor(int family) const {
        using namespace Family;
        auto isOneOf = [&](std::initializer_list<int> families) { return Contains(families, family); };
        if (isOneOf({Leader, GHQ})) return Means.Money >= 2;
        if (family == HQDiv) return !rulCombi; // combined units need none
        if (isOneOf({EliteInfantry, LineInfantry, LightInfantry, Skirmisher, Raider, Militia, Cavalry, HeavyCavalry}))
            return Means.Conscripts >= 1;
        if (isOneOf({LightArtillery, MediumArtillery})) return Means.Steel >= 1;
        if (family == HeavyArtillery) return Means.Steel >= 2;
        if (isOneOf({Supply, Goods, Service, Engineer, NavalEngineer})) return Means.Money >= 1 && Means.Steel >= 1;
        if (isOneOf({HeavyWarship, HeavyCoastalShip})) return Means.Money >= 2 && Means.Steel >= 2;
        if (isOneOf({LightWarship, RaiderShip, TransportShip, LightCoastalShip, Submarine, SubTransport}))
            return Means.Money >= 2 && Means.Steel >= 1;
        return true;
    }

    bool HasCityIn(const TArea& area) const {
        auto isOwn = [&](int uid) { return Faction.Territory.TheaterAreas.Contains(uid); };
        return isOwn(area.UID) || std::any_of(area.SubAreas.begin(), area.SubAreas.end(), isOwn);
    }

    /// In percent: units are wanted most around a capital in danger, then where the fight is open.
    int AreaFactor(const TArea* area) const {
        constexpr double Losing = 0.5, Won = 2.5;
        if (!area) return 30;
        const double ratio = area->AI.LandRatio;
        if (Faction.HasCapitalIn(*area)) return ratio <= Losing || Emergency ? 1000 : 300;
        return ratio > Losing && ratio < Won ? 300 : 100;
    }

    TRandomBag WeighUnits(int family) const {
        TRandomBag units;
        for (const TUnitDef* def : UnitDefs) {
            const TModel* model = def->Models.empty() ? nullptr : def->GetFirstModel();
            if (!model || model->Family != family) continue;
            const int free = Faction.GetForcePoolAvailable(def->UID) - CountHeld(*def);
            if (free < 1 || !CanFeed(*def)) continue;
            const TArea* area = RecruitmentArea(*def);
            if ((area && !HasCityIn(*area)) || IsShutOut(area)) continue;
            units.Add(def->UID, std::min<double>(free * AreaFactor(area) / 100.0, MaxWeight));
        }
        return units;
    }

    void TryToBuy(const TUnitDef& def) {
        constexpr int PurchasesPerReview = 5;
        const TCosts pending = Faction.GetRequestedActorsCosts().Cost;
        TCosts bill = Faction.GetUnitDefCost(def.UID);
        AddAssets(bill, {.Money = pending.Money, .Conscripts = pending.Conscripts, .WSU = pending.WSU});
        if (!Faction.CanChangeAssets(bill)) return;
        const bool reviewDue = Bought % PurchasesPerReview == 0;
        Request(def);
        if (reviewDue) ReviewMeans();
        AI::LogAI({"_BNU", "Buying Unit", def.Name});
    }
};

constexpr TAIStep Step{"BuildNewUnits", "Entering BuildNewUnits (_BNU_)", nullptr};

void LogBought(const TBuyer& buyer, const TStopwatch& stopwatch) {
    AI::LogAI({"Ended BuildNewUnits", "Bought:", buyer.Bought, stopwatch.Milliseconds(), "ms"});
}

bool BuildByRegion(AI& engine, TFaction& faction) {
    const TStopwatch stopwatch;
    return RunStep(Step, engine.Pass, nullptr, [&] {
        if (!GameSim->IsProductionTurn())
            return AI::LogAI({"Ended BuildNewUnits, not a production turn", stopwatch.Milliseconds(), "ms"});
        std::string progress = "Init";
        try {
            TRegionalBuyer buyer(engine, faction, progress);
            buyer.BuyAll();
            LogBought(buyer, stopwatch);
        } catch (const std::exception& failure) {
            throw TFault(Concat(failure.what(), ' ', progress));
        }
    });
}

bool BuildByFamily(AI& engine, TFaction& faction) {
    constexpr int Reinforcements[] = {5103}; // the option that lets a faction raise units
    if (engine.AIPlaysOptions && !faction.HasActorPool(Reinforcements)) return true;
    if (faction.AI.PoolRatios.IsEmpty()) {
        AI::LogAI({"BuildNewUnits not possible, no Pool Ratios set (_BNU_)"});
        return true;
    }
    const TStopwatch stopwatch;
    return RunStep(Step, engine.Pass, nullptr, [&] {
        if (!GameSim->IsProductionTurn()) return AI::LogAI({"Ended BuildNewUnits", stopwatch.Milliseconds(), "ms"});
        if (faction.Territory.TheaterAreas.IsEmpty()) faction.RecalcTheaterAreas();
        if (faction.Territory.TheaterAreas.IsEmpty()) return;
        TNationalBuyer buyer(engine, faction);
        buyer.BuyAll();
        LogBought(buyer, stopwatch);
    });
}

} // namespace

bool TAIEngine::BuildReplacements(TFaction& faction) {
    const TStopwatch stopwatch;
    const bool built = faction.BuildReplacements(Pass.MilitaryAllowance);
    LogAI({"Ended BuildReplacements", stopwatch.Milliseconds(), "ms"});
    return built;
}

bool TAIEngine::BuildNewUnits(TFaction& faction) {
    return rulRegionalBuild ? BuildByRegion(*this, faction) : BuildByFamily(*this, faction);
}
