// An air battle: for a few rounds the planes pair off in duels, and those that are hit turn back.
#include "combat/air/UAirModule.h"
#include "combat/air/UComplexReport.h"
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "forces/definitions/UModel.h"
#include "forces/elements/USubUnit.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UWeather.h"

namespace {

TFaction& OwnerOf(const TSubUnit& plane) {
    return Need(plane.GetFaction(), "faction of a plane");
}

std::string FactionText(const TSubUnit& plane) {
    return Concat(OwnerOf(plane).DefUID, '|', OwnerOf(plane).GetName());
}

void Tell(int event, const TSubUnit& plane) {
    GameSim->BattleTextEvents.Add(event, Concat(FactionText(plane), '|', plane.GetName()));
}

void Tell(int event, const TSubUnit& winner, const TSubUnit& loser) {
    GameSim->BattleTextEvents.Add(
        event, Concat(FactionText(winner), '|', winner.GetName(), '|', OwnerOf(loser).GetName(), '|', loser.GetName()));
}

/// The planes of one side in one round, by how fit they are for a dogfight.
class TFormation {
public:
    explicit TFormation(const TSubUnits& planes) {
        for (TSubUnit* plane : planes)
            Bags[static_cast<int>(plane->GetAirMissionStatus(AirMission::Fighter, 1)) - 1].Add(plane);
    }

    int CountFit() const { return Bags[0].Count() + Bags[1].Count() + Bags[2].Count(); }
    int Count() const { return CountFit() + Bags[3].Count(); }
    TSubUnit& DrawFittest() { return DrawFrom({0, 1, 2, 3}); }
    TSubUnit& DrawSpare() { return DrawFrom({2, 1, 0}); }

private:
    TSubUnit& DrawFrom(std::initializer_list<int> categories) {
        for (int category : categories)
            if (!Bags[category].IsEmpty()) return *Bags[category].DrawOnce();
        throw TFault("Erroneous logic while picking airplanes");
    }

    std::array<TRandomPntBag<TSubUnit>, 4> Bags;
};

/// One plane in one duel.
struct TDuellist {
    TSubUnit& Plane;
    int InitiativeDie = 0, Initiative = 0, Combat = 0, CombatDie = 0, Score = 0;

    double HalfInitiative() const { return Plane.Initiative(RangeBand::Medium) / 2.0; }

    void RollCombat() {
        CombatDie = Dice(CombatDieSides());
        const int ace = Plane.GetAceBonus();
        Score = CombatDie + (CombatDie == 1 ? RandomRound(ace * airCombatAceFumbleCoeff / 100.0) : ace);
    }
    int CombatDieSides() const { return std::max(1, Combat - Plane.GetAceBonus()); }

    void Report() const {
        if (InitiativeDie == 1) Tell(BattleEvent::AirPoorStart, Plane);
        if (InitiativeDie == Round(Initiative / 2.0)) Tell(BattleEvent::AirGoodStart, Plane);
        if (CombatDie == 1) Tell(BattleEvent::AirFumble, Plane);
        if (CombatDie > 1 && CombatDie == CombatDieSides()) Tell(BattleEvent::AirMasterStroke, Plane);

        TAirModule::Trace({Plane.GetName(), "Final AirCbt:", Score, "Dice Roll:", CombatDie, "Hit&Coh:", Plane.Hits,
                           Plane.GetEffectiveCohesion()});
        const int ace = Plane.GetAceBonus();
        if (ace > 0 && CombatDie == 1)
            TAirModule::Trace(
                {"Ace Fumbles!", "Full Ace bonus was:", ace, "only", airCombatAceFumbleCoeff, "% of it used."});
        else if (ace > 0)
            TAirModule::Trace({"Ace presents!", "Ace bonus", ace});
    }
};

class TAirBattle {
public:
    TAirBattle(int regionUID, TSubUnits& mission, TSubUnits& interceptors)
        : RegionUID(regionUID), Mission(mission), Interceptors(interceptors) {}

    void Fight(int turn, int day, TAirBattleKind kind) {
        GameSim->BattleTextEvents.Clear();
        ListParticipants(Mission, AirSide::Mission, "Mission Side");
        ListParticipants(Interceptors, AirSide::Intercept, "Intercept Side");
        if (!FindSideLeaders()) return;
        AddPlanesToReports(&TComplexReport::AddStartPlane);

        const int rounds = Dice(airRndCbtNbDiceAdd) + airBaseRndCbtNb;
        while (RoundsFought < rounds && !Mission.empty() && !Interceptors.empty()) FightRound();

        THost::Log({"Storing complex report"});
        AddPlanesToReports(&TComplexReport::AddInsertPlane);
        SendHitPlanesHome();
        AddPlanesToReports(&TComplexReport::AddEndPlane);
        for (TParticipant& participant : Participants) PostReport(participant, turn, day, kind);
        GameSim->Regions->Update(RegionUID);
    }

private:
    struct TParticipant {
        TFaction* Faction = nullptr;
        int Planes = 0;
        TComplexReport Report{};
    };

    // --- The sides

    void ListParticipants(const TSubUnits& planes, int side, const char* label) {
        for (const TSubUnit* plane : planes) {
            TFaction& faction = OwnerOf(*plane);
            auto listed = std::find_if(Participants.begin(), Participants.end(),
                                       [&](const TParticipant& other) { return other.Faction == &faction; });
            if (listed == Participants.end()) {
                listed = Participants.insert(listed, {&faction});
                faction.Battle.AirBattleSide = side;
                THost::Log({label, faction.GetName(), "is involved"});
            }
            ++listed->Planes;
        }
    }

    /// The one with the most planes: of all, or of the enemies of a faction.
    const TFaction* Strongest(const TFaction* against) const {
        const TParticipant* best = nullptr;
        for (const TParticipant& other : Participants)
            if ((!against || against->IsEnemyOf(other.Faction)) && (!best || other.Planes > best->Planes))
                best = &other;
        return best ? best->Faction : nullptr;
    }

    bool FindSideLeaders() {
        TAirModule::Trace({"Air combat in region", RegionUID, GameSim->Regions->GetItem(RegionUID).Name,
                           CountOf(Participants), "factions involved."});
        FirstLeader = Strongest(nullptr);
        SecondLeader = Strongest(FirstLeader);
        if (!SecondLeader) {
            LogMsg({"TAirModule.MakeAirBattle", "Erroneous logic, only one side found for battle in", RegionUID},
                   Error);
            return false;
        }
        TAirModule::Trace({"Side1", FirstLeader->GetName(), "Side2", SecondLeader->GetName()});
        return true;
    }

    // --- The fighting

    /// Every plane of the smaller side gets an opponent. The fit planes that are left over help their side in the
    /// duels.
    void FightRound() {
        constexpr int NotableExcess = 4;
        ++RoundsFought;
        TAirModule::Trace(
            {"Round", RoundsFought, CountOf(Mission), "mission planes vs.", CountOf(Interceptors), "counter planes."});
        const bool missionIsSmaller = Mission.size() < Interceptors.size();
        TFormation smaller(missionIsSmaller ? Mission : Interceptors),
            larger(missionIsSmaller ? Interceptors : Mission);

        const int excess = larger.CountFit() - smaller.Count();
        double help = 0;
        for (int spare = 0; spare < excess; ++spare) help += larger.DrawSpare().AirCombat() * airCbtXsWorthPerc / 100.0;
        help /= larger.Count();
        TAirModule::Trace({"Excess plane(s):", excess, "Excess in counters?", missionIsSmaller, "ExcessWorth:", help});

        while (smaller.Count() > 0) {
            TSubUnit& outnumbered = smaller.DrawFittest();
            TSubUnit& opponent = larger.DrawFittest();
            if (excess > NotableExcess && smaller.Count() < excess && !std::exchange(OddsTold, true))
                GameSim->BattleTextEvents.Add(BattleEvent::AirOutnumbering, FactionText(opponent));
            Duel({outnumbered}, {opponent}, help);
        }
        THost::Log({"Combat Round ", RoundsFought, "done"});
    }

    void Duel(TDuellist first, TDuellist second, double helpForSecond) {
        const std::array both{&first, &second};
        for (TDuellist* side : both) side->InitiativeDie = Dice(std::max(1, RandomRound(side->HalfInitiative())));
        for (TDuellist* side : both) {
            side->Initiative = RandomRound(side->HalfInitiative() + side->InitiativeDie);
            side->Combat = side->Plane.AirCombat();
        }
        if (first.Initiative != second.Initiative) {
            int& combat = (first.Initiative > second.Initiative ? first : second).Combat;
            combat = RandomRound(combat * (100 + airCbtModHighInit) / 100.0);
        }
        if (helpForSecond > 0) second.Combat += RandomRound(helpForSecond);
        for (TDuellist* side : both) side->RollCombat();

        TAirModule::Trace({"Duel between:", OwnerOf(first.Plane).GetName(), first.Plane.UID, first.Plane.GetName(),
                           "vs.", OwnerOf(second.Plane).GetName(), second.Plane.UID, second.Plane.GetName()});
        TAirModule::Trace(
            {"Init and AirCbt:", first.Initiative, first.Combat, "vs.", second.Initiative, second.Combat});
        for (const TDuellist* side : both) side->Report();

        if (first.Score > second.Score) Defeat(first.Plane, second.Plane, first.Score - second.Score);
        if (second.Score > first.Score) Defeat(second.Plane, first.Plane, second.Score - first.Score);
        for (const TDuellist* side : both) {
            TSubUnit& plane = side->Plane;
            TAirModule::Trace({plane.GetName(), "Remaining Hits & Coh:", plane.Hits, plane.GetEffectiveCohesion(),
                               plane.Hits == 0 ? "Shot down!" : ""});
            if (plane.Hits == 0) ShootDown(plane);
        }
    }

    void Defeat(TSubUnit& winner, TSubUnit& loser, int margin) {
        const int hits = std::min(loser.Hits, RandomRound(margin * airCombatHealthPerHitH / 100.0));
        loser.SetHits(loser.Hits - hits);
        HitsLost[OwnerOf(loser).Battle.AirBattleSide] += hits;
        loser.ChangeCohesion(-RandomRound(margin * airCombatCohesionPerHitH / 100.0));
        for (TSubUnit* plane : {&winner, &loser}) plane->ChangeCohesion(airCombatCohesionDogfight);
        HitPlanes.push_back(&loser);

        const bool wasAce = winner.GetAceBonus() > 0, killed = loser.Hits == 0;
        const double lesson = killed ? loser.GetModel().GetPowerValue() : margin;
        winner.AddExperience(RandomRound(lesson * expXpGainCoeff / 100));
        if (killed)
            Tell(loser.GetAceBonus() > 0 ? BattleEvent::AirAceShotDown : BattleEvent::AirShotDown, winner, loser);
        else
            Tell(BattleEvent::AirPlaneHit, winner, loser);
        if (!wasAce && winner.GetAceBonus() > 0) Tell(BattleEvent::AirNewAce, winner);
    }

    void ShootDown(TSubUnit& plane) {
        Withdraw(&plane);
        TFaction& owner = OwnerOf(plane);
        owner.Events->AddMessage(News::PlaneShotDown, RegionUID,
                                 {plane.GetName(), GameSim->Regions->GetItem(RegionUID).Name});
        owner.RemoveSubUnit(plane);
    }

    void Withdraw(const TSubUnit* plane) {
        std::erase(Mission, plane);
        std::erase(Interceptors, plane);
    }

    void SendHitPlanesHome() {
        const auto tell = [](int event) { GameSim->BattleTextEvents.Add(event, NullText); };
        THost::Log({"Aborting Planes"});
        const bool missionWipedOut = Mission.empty();
        if (missionWipedOut)
            tell(BattleEvent::AirMissionWipedOut);
        else if (Interceptors.empty())
            tell(BattleEvent::AirInterceptorsWipedOut);

        for (const TSubUnit* plane : HitPlanes) Withdraw(plane);
        if (!missionWipedOut && Mission.empty()) tell(BattleEvent::AirMissionAborted);
    }

    // --- The reports

    void AddPlanesToReports(void (TComplexReport::*add)(const TSubUnit&, OwnSide)) {
        for (TParticipant& reader : Participants)
            for (const TSubUnits* planes : {&Mission, &Interceptors})
                for (const TSubUnit* plane : *planes)
                    (reader.Report.*add)(*plane,
                                         OwnerOf(*plane).IsEnemyOf(reader.Faction) ? OwnSide::No : OwnSide::Yes);
    }

    void PostReport(TParticipant& reader, int turn, int day, TAirBattleKind kind) const {
        TFaction& faction = *reader.Faction;
        const TFaction* enemy = faction.IsEnemyOf(FirstLeader) ? FirstLeader : SecondLeader;
        if (!faction.IsEnemyOf(enemy)) return;

        auto& numbers = reader.Report.Integers;
        numbers[ReportInt::RegionUID] = RegionUID;
        numbers[ReportInt::Turn] = turn;
        numbers[ReportInt::Weather] = GameSim->Weather->GetWeather(RegionUID);
        numbers[ReportInt::RoundsFought] = RoundsFought;

        const bool onMission = faction.Battle.AirBattleSide == AirSide::Mission;
        faction.Events->MakeAirBattleEvent(static_cast<int>(kind), onMission ? AirReport::Mission : AirReport::Counter,
                                           RegionUID, enemy->UID, day, HitsLost[faction.Battle.AirBattleSide],
                                           HitsLost[onMission ? AirSide::Intercept : AirSide::Mission],
                                           reader.Report.Serialize());
    }

    const int RegionUID;
    TSubUnits &Mission, &Interceptors;
    std::vector<TParticipant> Participants;
    const TFaction *FirstLeader = nullptr, *SecondLeader = nullptr;
    TSubUnits HitPlanes;
    std::array<int, 2> HitsLost{}; ///< by AirSide
    int RoundsFought = 0;
    bool OddsTold = false;
};

} // namespace

void TAirModule::MakeAirBattle(int regionUID, int turn, int day, TSubUnits& missionPlanes, TSubUnits& interceptPlanes,
                               TAirBattleKind kind) {
    if (!missionPlanes.empty() && !interceptPlanes.empty())
        TAirBattle(regionUID, missionPlanes, interceptPlanes).Fight(turn, day, kind);
}
