// The gauge that the player watches during a battle: the two sides, and three sentences about each round.
#include "combat/UBattleEngine.h"
#include "combat/UBattleShow.h"
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

// --- The sentences

struct TEventText {
    const std::string* Text;
    int Weight; ///< how much it is worth telling
    int Fields = 3;
};

/// By BattleEvent, from 1.
const TEventText EventTexts[] = {
    {&strCbtEventCommitHelp, 50, 4},      {&strCbtEventCommitEnemy, 50, 4},
    {&strCbtEventCommitOpRsv, 50},        {&strCbtEventFactionRout, 50},
    {&strCbtEventFactionAutoRetreat, 50}, {&strCbtEventGroupRetreatOK, 50},
    {&strCbtEventGroupRetreatFail, 50},   {&strCbtEventLeaderWounded, 50},
    {&strCbtEventUnitDestroyed, 50},      {&strCbtEventUnitSunk, 50},
    {&strCbtEventGroupDestroyed, 50},     {&strCbtEventUnitCaptured, 50},
    {&strCbtEventWindGauge, 5},           {&strCbtEventEnterBreach, 5},
    {&strCbtEventMakeCrossing, 5},        {&strCbtEventMakeLanding, 5},
    {&strCbtEventUnsupplied, 5},          {&strCbtEventOutofAmmo, 5},
    {&strCbtEventDrawingAmmo, 5},         {&strCbtEventExhaustMarch, 5},
    {&strCbtEventPrePosArty, 5},          {&strCbtEventAmbushing, 10},
    {&strCbtEventMajorShipSunk, 10},      {&strCbtEventDumbHit, 50},
    {&strCbtEventCriticalHit, 50},        {&strCbtEventLightHit, 5},
    {&strCbtEventDevastatingHit, 10},
};
static_assert(std::size(EventTexts) == BattleEvent::DevastatingHit);

/// For when nothing has happened.
const std::string* const QuietOnLand[] = {&strCbtEventLandNone1, &strCbtEventLandNone2, &strCbtEventLandNone3,
                                          &strCbtEventLandNone4, &strCbtEventLandNone5, &strCbtEventLandNone6};
const std::string* const QuietAtSea[] = {&strCbtEventNavNone1, &strCbtEventNavNone2, &strCbtEventNavNone3,
                                         &strCbtEventNavNone4, &strCbtEventNavNone5, &strCbtEventNavNone6};

/// Its place in the list; -1 when there is nothing to tell.
int DrawEvent(const TMixedDoubleList& events) {
    const auto weightOf = [](int event) { return IsIndexOf(event - 1, EventTexts) ? EventTexts[event - 1].Weight : 0; };
    int total = 0;
    for (const auto& event : events) total += weightOf(event.Key);
    if (total == 0) return -1;

    int place = 0;
    for (int lot = ShowDice(total); lot > weightOf(events.KeyAt(place)); ++place) lot -= weightOf(events.KeyAt(place));
    return place;
}

// --- The sides

using TSideTest = bool (*)(const TGroup&, int factionUID);

TGroup* Biggest(const TListGroups& groups, TSideTest belongs, int factionUID, int leastStrength) {
    const auto strengthOf = [&](const TGroup* group) { return std::max(leastStrength, group->GetStrength()); };
    TGroup* biggest = nullptr;
    for (TGroup* group : groups)
        if (belongs(*group, factionUID) && (!biggest || strengthOf(group) > strengthOf(biggest))) biggest = group;
    return biggest;
}

int SumShipsOrMen(const TListGroups& groups, TSideTest belongs, int factionUID, bool naval) {
    int sum = 0;
    for (const TGroup* group : groups)
        if (belongs(*group, factionUID)) sum += naval ? group->GetShipCount() : group->GetMenCount();
    return sum;
}

/// Shows the best leader that the faction has for the group, under the flag of his own nation.
TCombatGaugeInfos::TSide DescribeSide(const TFaction& faction, const TGroup& group, std::string flag,
                                      std::string TFactionDef::* nationsFlag) {
    TCombatGaugeInfos::TSide side;
    side.Flag = std::move(flag);
    side.Name = faction.GetName();
    side.Entrenchment = group.Entrenchment;
    if (const TSubUnit* leader = faction.Regions->At(group.StartSubSpace).FindSubUnitInGroups(group.GetKind())) {
        side.Portrait = leader->GetModel().Portrait;
        side.Name = leader->GetModel().ShortName;
        if (const TFactionDef* nation = FactionDefs.GetByTag(leader->GetNationTag())) side.Flag = nation->*nationsFlag;
    }
    return side;
}

void ShiftTexts(TCombatGaugeInfos& gauge, int round) {
    gauge.OlderTexts = round >= 2 ? gauge.PreviousTexts : TCombatGaugeInfos::TTexts();
    gauge.PreviousTexts = round >= 1 ? gauge.CurrentTexts : TCombatGaugeInfos::TTexts();
    gauge.CurrentTexts = {};
}

} // namespace

void TBattleEngine::UpdateGauge(int regionUID, const TListGroups& engaged, int round, int range, const TGroup& friendly,
                                const TGroup& enemy, int drawsLeft) {
    constexpr int FramesPerReplaceStep = 200, CountdownHeadStart = 14;
    const TFaction &friends = *friendly.GetFaction(), &foes = *enemy.GetFaction();
    const bool naval = !enemy.IsLand();
    const TBattleOnScreen onScreen(regionUID);
    Display().OpenState(ScreenState::HostScale);

    TCombatGaugeInfos& gauge = GameSim->BattleDisplay;
    gauge.ForceRatio = GetPlayerForceRatio(engaged);
    gauge.Day = GameSim->Host->Day;
    gauge.Range = range;
    gauge.Friendly =
        DescribeSide(*GameSim->PlayerFaction, friendly, friends.GetBattleLeftFlag(), &TFactionDef::LeftFlagImg);
    gauge.Enemy = DescribeSide(foes, enemy, foes.GetBattleRightFlag(), &TFactionDef::RightFlagImg);
    gauge.Friendly.Strength = SumFriendlyStrength(friends.UID, engaged, naval);
    gauge.Enemy.Strength = SumEnemyStrength(friends.UID, engaged, naval);

    if (Battle.LastGaugeTextRound < round) {
        ShiftTexts(gauge, round);
        if (Battle.EligibleCount < drawsLeft / 2) {
            for (std::string& text : gauge.CurrentTexts)
                text = BuildBattleText(IntToStrZ(round + 1), (ShowDice(2) == 1 ? friends : foes).GetName(), naval);
            Battle.LastGaugeTextRound = round;
        }
    }

    if (gauge.ForceRatio > 0) onScreen.DrawFrames(BRSmallStep + inoBattleGaugeReplaceMode * FramesPerReplaceStep);
    GaugeCountdown = inoBattleDelayCoeff - CountdownHeadStart;
}

std::string TBattleEngine::BuildBattleText(std::string_view round, std::string_view factionName, bool naval) {
    TMixedDoubleList& events = GameSim->BattleTextEvents;
    const int place = DrawEvent(events);
    if (place < 0) {
        constexpr int mostSkipped = 2; // so the texts of a round all differ
        Battle.QuietText = (Battle.QuietText + ShowDice(mostSkipped)) % CountOf(QuietOnLand);
        return FormatLocal(*(naval ? QuietAtSea : QuietOnLand)[Battle.QuietText], {round, factionName});
    }

    const int event = events.KeyAt(place);
    const std::string text = events.TextAt(place);
    const TEventText& told = EventTexts[event - 1];
    Lines fields = SplitToList(text);
    fields.resize(told.Fields);
    fields.front() = IntToStrZ(StrToIntDef(fields.front(), 0) + 1); // players count the rounds from 1
    for (int other = events.Count() - 1; other >= 0; --other)       // what has happened twice is told once
        if (events.KeyAt(other) == event && events.TextAt(other) == text) events.Delete(other);
    return FormatLocal(*told.Text, std::span<const std::string>(fields));
}

int TBattleEngine::GetPlayerForceRatio(const TListGroups& groups) {
    constexpr int Unopposed = 300;
    if (!GameSim->PlayerFaction) return 0;
    int friendly = 0, enemy = 0;
    for (const TGroup* group : groups)
        (IsAllyOf(*group, GameSim->PlayerFaction->UID) ? friendly : enemy) += group->GetStrength();
    return enemy == 0 ? Unopposed : std::max(1, Round(100.0 * friendly / enemy) / 3);
}

TGroup* TBattleEngine::GetBiggestFriendlyGroup(int factionUID, const TListGroups& groups) {
    return Biggest(groups, IsAllyOf, factionUID, 1);
}

TGroup* TBattleEngine::GetBiggestEnemyGroup(int factionUID, const TListGroups& groups) {
    return Biggest(groups, IsEnemyOf, factionUID, 0);
}

int TBattleEngine::SumFriendlyStrength(int factionUID, const TListGroups& groups, bool naval) {
    return SumShipsOrMen(groups, IsAllyOf, factionUID, naval);
}

int TBattleEngine::SumEnemyStrength(int factionUID, const TListGroups& groups, bool naval) {
    return SumShipsOrMen(groups, IsEnemyOf, factionUID, naval);
}
