// Within a round the sides close in step by step. At each range the elements act one at a time, the quick ones sooner.
#include "combat/UDayBattle.h"
#include "combat/records/UBattleRecords.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr int RoundOver = -1;
constexpr int ShipsOnly = ForceKind::Naval; ///< as a model's TargetType

} // namespace

void TDayBattle::FightAllRanges() {
    FleetsKeptApart = false;
    Reaches.clear();
    for (const TSubUnit* element : Committed.Elements) Reaches.push_back(ReachOf(*element));

    for (; Range != RoundOver; Range = NextRange()) {
        BeginRangeStep();
        while (TSubUnit* actor = DrawActor()) Act(*actor);
    }
}

TDayBattle::TReach TDayBattle::ReachOf(const TSubUnit& element) const {
    const TModel& model = element.GetModel();
    if (element.IsLeaderOnly() || (OnLand && model.TargetType == ShipsOnly)) return {};
    if (model.Kind == ForceKind::Naval && !Navigable) return {};

    const int range = std::min(MaxRange, element.Range(RangeBand::Long) + RangeMod);
    const bool afloat = model.Kind == ForceKind::Land && !OnLand;
    return {.Fire = !afloat || element.HasAttribute("*CanFireWater*") ? range : 0,
            .Assaults = range >= 0 && !element.IsSupport() && (!afloat || element.HasAttribute("*CanAssaultWater*"))};
}

void TDayBattle::BeginRangeStep() {
    Engine.Log({""});
    Engine.Log({"Round:", Round, "Battle is now at range", Range});
    for (TSubUnit* element : Committed.Elements)
        if (element && element->Battle.FireCount > 0) --element->Battle.FireCount; // time to reload once
    Engine.ShowBattleRange(RegionUID, Round, Range);
}

bool TDayBattle::CanAct(int place) const {
    const TSubUnit* element = Committed.Elements[place];
    if (!element) return false;
    const bool ready = IsAssault(Range) ? Reaches[place].Assaults && !element->Battle.AssaultDone
                                        : Reaches[place].Fire >= Range &&
                                              element->Battle.FireCount < Committed.Values[place].RateOfFire;
    const TGroup* group = ready ? element->GetGroup() : nullptr;
    if (!group || group->TargetFactionUID == NoUID) return false;

    if (!Engine.CanActThisRound(*element, Range)) {
        Engine.Trace({element->GetName(), "bypassed, not enough ammos"});
        return false;
    }
    return !rulCohesion || (!element->Battle.BattleOut && !element->GetUnit()->IsHalfOutOfBattle());
}

/// Nothing when everybody has done what he can at this range.
TSubUnit* TDayBattle::DrawActor() {
    Engaged = Engine.GetEngagedGroups(Region);
    if (CountOf(Engaged) < 2) Committed = {};

    int eligible = 0, totalWeight = 0;
    DrawWeights.assign(Committed.Elements.size(), 0);
    for (int place = 0; place < CountOf(DrawWeights); ++place) {
        if (!CanAct(place)) continue;
        const int initiative = Committed.Values[place].Initiative;
        DrawWeights[place] = initiative * initiative;
        totalWeight += DrawWeights[place];
        ++eligible;
    }
    Engine.Battle.EligibleCount = eligible;
    Engine.Trace({"There are", eligible, "SU eligibles to attack at this range (", Range, ")."});
    if (totalWeight == 0) return nullptr;

    int place = 0;
    for (int lot = Random(totalWeight); lot >= DrawWeights[place]; ++place) lot -= DrawWeights[place];
    DrawsLeft = totalWeight - 1;
    return Committed.Elements[place];
}

int TDayBattle::NextRange() {
    // Fleets that do not grapple fire one more broadside, then draw off.
    if (Navigable && Range == 1) {
        if (FleetsKeptApart) return RoundOver;
        FleetsKeptApart = !FleetsCloseIn();
        if (FleetsKeptApart) {
            Engine.Log({"Naval Battle, range remained same"});
            return Range;
        }
    }

    const bool holdsBack = Range == 1 && Round == 0 && Engine.Battle.SkipFirstAssault;
    if (IsAssault(Range) || holdsBack) {
        Engine.Log({"Round", Round, "ended"});
        return RoundOver;
    }
    Engine.Log({"Changing range"});
    if (Navigable && Range == 1) Engine.Log({"Prepare to grapple!"});
    return Range - 1;
}

/// The admiral who has the wind decides.
bool TDayBattle::FleetsCloseIn() {
    const TGroup* windward = GameSim->Regions->GetBestInitiativeGroup(RegionUID);
    const TSubUnit* admiral = windward ? windward->GetCommander() : nullptr;
    if (!admiral) return false;
    if (!admiral->HasAttribute("*NavCloseRange*")) return Dice(cbtBoardingDiceSides) <= admiral->OffensiveRating();
    Engine.Log({"Naval Battle, range changed"});
    return true;
}
