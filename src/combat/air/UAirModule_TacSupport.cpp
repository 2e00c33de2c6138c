// Planes over a battlefield: the two sides fight for the sky, and those that get through bomb the troops or ships
// below.
#include "combat/UBattleEngine.h"
#include "combat/air/UAirModule.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

int TerrainProtectionOf(const TSubUnit& target, int weather) {
    const TBattleTerrain ground = target.GetGroup()->GetBattleTerrain();
    return Need(ground.Terrain, "terrain").GetDEFProt(weather, target.GetSubType(), ground.Cover);
}

/// The range at which a loss counts as one by fire.
constexpr int ByFire = 1;

/// One side's planes, what they may bomb, and what they have done.
struct TAirForce {
    TFaction* Leader = nullptr;
    TSubUnits Planes;
    TRandomPntBag<TSubUnit> Targets;
    int Bombers = 0, Hits = 0, Disruptions = 0;

    bool IsAgainst(const TFaction* faction) const { return Leader && Leader->IsEnemyOf(faction); }

    void AddTarget(TSubUnit& element) {
        constexpr int MaxWeight = 256;
        Targets.Add(&element, std::min(MaxWeight, element.GetModel().CbtSignature * element.Hits / 100));
    }

    void Bomb(int regionUID, int weather) {
        for (TSubUnit* plane : Planes) {
            if (Targets.IsEmpty()) return;
            const int bombs = plane->AirBombing();
            if (bombs == 0) continue;
            ++Bombers;
            plane->ChangeCohesion(airTacBmbCohSpending);
            TAirModule::SpendMissions(*plane, regionUID);

            TSubUnit& target = *Targets.DrawOnce();
            Attack(target, bombs, weather);
            if (target.Hits > 0) {
                AddTarget(target);
                continue;
            }
            TAirModule::Trace({"Target destroyed:", target.UID, target.GetName()});
            TFaction& victim = Need(target.GetFaction(), "faction of the target");
            CountLoss(victim, *Leader, target.ModelUID, ByFire);
            victim.RemoveSubUnit(target);
        }
    }

    /// One roll decides both effects; every full hundred of a chance is one more success.
    void Attack(TSubUnit& target, int bombs, int weather) {
        const int cover =
            CompoundPercent(100 - airTacBmbProtCoeff, TerrainProtectionOf(target, weather) + target.Protection());
        const int trenches = CompoundPercent(100 - airTacBmbTrenchCoeff, target.GetGroup()->Entrenchment);
        const int roll = Dice(100);
        const auto chanceWith = [&](int coeff) {
            return RandomRound(double(bombs) * coeff * cover / 100 * trenches / 100);
        };
        const auto successes = [&](int chance) { return chance < roll ? 0 : (chance - roll) / 100 + 1; };

        const int hitChance = chanceWith(airTacBmbHitCoeff), hits = std::min(target.Hits, successes(hitChance));
        target.SetHits(target.Hits - hits);
        Hits += hits;
        TFaction& victim = Need(target.GetFaction(), "faction of the target");
        CountFor(victim, Leader, &TSideSummary::FireHitsTaken, hits);
        CountMaterialLost(victim, *Leader, target.GetModel(), hits);
        TAirModule::Trace({hits > 0 ? "Perform a hit!" : "Failed to hit", "Chance", hitChance, "%, DiceRoll", roll,
                           hits > 0 ? "Health now at" : "Health remains at", target.Hits});

        const int disruptChance = chanceWith(airTacBmbCohCoeff), disruptions = successes(disruptChance);
        if (disruptions > 0) target.ChangeCohesion(-disruptions);
        Disruptions += disruptions;
        TAirModule::Trace({disruptions > 0 ? "Disrupt target succeed!" : "Failed to disrupt", "Chance", disruptChance,
                           "%, DiceRoll", roll, disruptions > 0 ? "Cohesion now at" : "Cohesion remains at",
                           target.GetEffectiveCohesion()});
    }

    void Report(TFaction& reader, const TRegionCmn& region, const TNewsKind& success, const TNewsKind& failure) const {
        if (Bombers == 0) return;
        if (Hits + Disruptions > 0)
            reader.Events->AddMessage(success, region.UID,
                                      {region.Name, IntToStrZ(Bombers), IntToStrZ(Hits), IntToStrZ(Disruptions)});
        else
            reader.Events->AddMessage(failure, region.UID, {region.Name, IntToStrZ(Bombers)});
    }
};

class TTacSupport {
public:
    TTacSupport(TAirModule& air, int regionUID, const std::vector<TFaction*>& factions)
        : Air(air), Region(GameSim->Regions->GetItem(regionUID)), Weather(GameSim->Weather->GetWeather(regionUID)),
          Factions(factions) {}

    bool Fly(int turn, int day) {
        if (!GatherPlanes()) return false;
        FormSides();
        if (!First.Planes.empty() && !Second.Planes.empty()) {
            Air.Trace({"Air Combat between", First.Leader->GetName(), Second.Leader->GetName()});
            Air.MakeAirBattle(Region.UID, turn, day, First.Planes, Second.Planes, TAirBattleKind::TacticalSupport);
            Air.Trace({"Air Combat finished", CountOf(First.Planes), CountOf(Second.Planes)});
        }
        if (!FindTargets()) return false;

        First.Bomb(Region.UID, Weather);
        Second.Bomb(Region.UID, Weather);
        for (TFaction* faction : Factions) Report(*faction);
        return true;
    }

private:
    /// Also chooses the leaders of the sides, by chance and by their numbers. False when nobody has a plane.
    bool GatherPlanes() {
        const bool overLand = RegionDefs.IsShipBarrier(Region.UID, Weather);
        Air.Trace({overLand ? "Land Bombing mission in" : "Naval Bombing mission in", Region.UID, Region.Name});

        TRandomBag leaders; // indexes of the factions
        Available.resize(Factions.size());
        for (int index = 0; index < CountOf(Factions); ++index) {
            const TFaction& faction = *Factions[index];
            TAirCandidates& planes = Available[index];
            for (int mission : {overLand ? AirMission::LandBombing : AirMission::NavalBombing, AirMission::Fighter})
                Air.CollectAirElements(planes, mission, faction, faction.Regions->At(Region.UID), airMaxSeekRangeAbs);
            const int count = CountOf(planes.Primary) + CountOf(planes.Secondary) + CountOf(planes.Tertiary);
            if (count > 0) Air.Trace({faction.GetName(), "at most", count, "will be engaged"});
            leaders.Add(index, count);
        }
        if (leaders.IsEmpty()) return false;

        First.Leader = Factions[leaders.Draw(RemoveDrawn::Yes)];
        Air.Trace({First.Leader->GetName(), "will be first side leader"});
        while (!Second.Leader && !leaders.IsEmpty())
            if (TFaction* drawn = Factions[leaders.Draw(RemoveDrawn::Yes)]; First.IsAgainst(drawn))
                Second.Leader = drawn;
        if (Second.Leader) Air.Trace({Second.Leader->GetName(), "will be second side leader"});
        return true;
    }

    /// Nothing for a friend of both leaders, or of neither.
    TAirForce* SideOf(const TFaction& faction) {
        if (&faction == First.Leader) return &First;
        if (&faction == Second.Leader) return &Second;
        const bool withFirst = faction.IsAllyOf(First.Leader),
                   withSecond = Second.Leader && faction.IsAllyOf(Second.Leader);
        return withFirst == withSecond ? nullptr : withFirst ? &First : &Second;
    }

    /// The planes that suit the mission least only go up for a side that is outnumbered.
    void FormSides() {
        for (auto category : {&TAirCandidates::Primary, &TAirCandidates::Secondary, &TAirCandidates::Tertiary}) {
            for (int index = 0; index < CountOf(Factions); ++index) {
                TAirForce* side = SideOf(*Factions[index]);
                if (!side) continue;
                const TAirForce& other = side == &First ? Second : First;
                if (category == &TAirCandidates::Tertiary && side->Planes.size() >= other.Planes.size()) continue;
                const TSubUnits& planes = Available[index].*category;
                side->Planes.insert(side->Planes.end(), planes.begin(), planes.end());
            }
        }
    }

    /// The groups that are fighting; when none is, the enemies that can be seen.
    bool FindTargets() {
        TListGroups groups = TBattleEngine::GetEngagedGroups(Region);
        if (groups.empty()) {
            const auto spots = [](const TAirForce& side, const TGroup& group) {
                return side.IsAgainst(group.GetFaction()) && group.IsSeenBy(*side.Leader);
            };
            for (TGroup* group : Region.Groups)
                if (spots(First, *group) || spots(Second, *group)) groups.push_back(group);
        }
        if (groups.empty()) {
            Air.Trace({"Air support aborted, no involved, no spotted target."});
            return false;
        }

        for (const TGroup* group : groups) {
            TAirForce& attacker = First.IsAgainst(group->GetFaction()) ? First : Second;
            if (!attacker.IsAgainst(group->GetFaction())) continue;
            for (TSubUnit* element : group->Elements())
                if (!element->IsLeader() && !Contains(First.Planes, element) && !Contains(Second.Planes, element))
                    attacker.AddTarget(*element);
        }
        Air.Trace({"Number of Targets for side 1", First.Targets.Count(), "for side 2", Second.Targets.Count()});
        return true;
    }

    void Report(TFaction& reader) const {
        const bool againstFirst = First.IsAgainst(&reader);
        // A side that has the sky to itself has no opposing leader to be known by.
        const bool withFirst = Second.Leader ? Second.IsAgainst(&reader) : reader.IsAllyOf(First.Leader);
        if (!againstFirst && !withFirst) return;
        (againstFirst ? Second : First).Report(reader, Region, News::OurBombsHit, News::OurBombsMiss);
        (againstFirst ? First : Second).Report(reader, Region, News::TheirBombsHit, News::TheirBombsMiss);
    }

    TAirModule& Air;
    const TRegionCmn& Region;
    const int Weather;
    const std::vector<TFaction*>& Factions;
    std::vector<TAirCandidates> Available; ///< one for each of the factions
    TAirForce First, Second;
};

} // namespace

bool TAirModule::PerformTacSupport(int regionUID, int turn, int day, const std::vector<TFaction*>& battleFactions) {
    const bool bombed = Guarded("THost.PerformTacSupport", false,
                                [&] { return TTacSupport(*this, regionUID, battleFactions).Fly(turn, day); });
    GameSim->Regions->Update(regionUID);
    return bombed;
}
