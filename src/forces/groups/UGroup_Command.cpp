// Who commands a group, how many command points it has and needs, and whether it is activated.
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/ULostCommander.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "world/map/UArea.h"

namespace {

bool IsOutOfChain(const TGroup& group) {
    return group.IsPlainStack() && !group.IsNaval();
}

int ScaleOutOfChain(int points) {
    return PercentOf(points, ldrOutOfChainCmdCoeff);
}

int SumLeaderCommand(const TGroup& group) {
    return SumOver(group.Units, [&](const TUnit& unit) {
        const TSubUnit* leader = unit.GetLeader();
        return leader && leader->CanCommandKind(group.GetKind()) ? leader->GetCommand() : 0;
    });
}

/// A leader's command points include the bonus of his commander-in-chief.
void EnsureCommanderInChiefBonuses(const TGroup& group) {
    TFaction* faction = group.GetFaction();
    if (!faction || faction->Loading || faction->Military.CommanderModsKnown || !group.GetCommander()) return;
    faction->Military.CommanderModsKnown = true;
    faction->CalcCICAbilityMods();
}

int GetHelpFromGHQ(const TGroup& group) {
    const TGroup* ghq = group.IsGHQStack() ? &group : group.GetGHQGroup();
    if (!ghq || group.Loading) return 0;
    ghq->CalcCommander();
    const TSubUnit* leader = ghq->GetGHQLeader();
    if (!leader) return 0;
    if (!ghq->HasInGHQRange(group.StartSubSpace)) return 0;

    int points = leader->StrategicRating() + ldrGHQCommandModifier;
    if (const TSubUnit* chief = ghq->GetChiefOfStaff(); chief && chief->StrategicRating() >= ldrCommandGHQBonusCoSLvl)
        points += ldrCommandGHQBonusCoSVal;
    if (ghq != &group) points += ghq->GetAbiCommandBonus(OnlyTransmissible::Yes, group.StartSubSpace);
    return points;
}

bool HasSeveralNations(const TGroup& group) {
    const std::string* first = nullptr;
    for (const TUnit* unit : group.Units) {
        if (unit->GetKind() != group.GetKind()) continue;
        const std::string& tag = unit->GetUnitDef().NationTag;
        if (first && *first != tag) return true;
        first = &tag;
    }
    return false;
}

std::string GetCommandableTags(const TGroup& group) {
    const bool commanded = group.GetCommander() != nullptr;
    std::string tags = commanded && !group.Loading ? group.GetCommandNationTags() : std::string();
    if (cmdCoopTagForLeader || !commanded) tags += "|" + OwnerOf(group).GetCoopTag();
    return tags;
}

int SumCommandNeed(const TGroup& group) {
    const bool mixed = HasSeveralNations(group);
    const std::string commandable = mixed ? GetCommandableTags(group) : std::string();
    return SumOver(group.Units, [&](const TUnit& unit) {
        if (unit.GetKind() != group.GetKind()) return 0;
        const int size = unit.GetSize();
        const bool foreign = mixed && !unit.IsSupportUnit() && !ContainsStr(commandable, unit.GetUnitDef().NationTag);
        return !foreign ? size : size == 0 ? 2 : 4 * size;
    });
}

bool CommanderGives(const TGroup& group, const TSubUnit& commander, const TAbiDef& ability, int regionUID) {
    if (ability.GetParam(CommandParam::NeedsCIC) == 1) {
        const TArea* theater = group.GetGrandArea();
        const TSubUnit* chief = theater ? OwnerOf(group).GetAreaCommander(theater->UID) : &commander;
        if (!chief || chief->UID != commander.UID) return false;
        if (regionUID != NoUID && Areas.GetGrandAreaOfRegion(regionUID) != theater) return false;
    }
    if (ability.GetParam(CommandParam::NeedsGHQ) == 1 && group.GetGHQLeader() != &commander) return false;
    return ability.GetParam(CommandParam::NeedsHQ) != 1 || group.GetHQLeader() == &commander;
}

/// Its leader, when the unit may be picked.
const TSubUnit* PickableLeader(const TGroup& group, const TUnit& unit, const TLeaderPick& pick) {
    const TSubUnit* leader = unit.GetLeader();
    if (!leader || !(pick.IncludeLeadersWithTroops || unit.IsLeaderOnly())) return nullptr;
    if (pick.ExcludeStackHQUnits && (&unit == group.GetGHQUnit() || &unit == group.GetHQUnit())) return nullptr;
    if (pick.ExcludeCommandUnits && (&unit == group.GetCommanderUnit() || unit.IsHQKind())) return nullptr;
    return pick.Kind == AnyKind || leader->CanCommandKind(pick.Kind) ? leader : nullptr;
}

bool HasRank(const TSubUnit& leader, int rank) {
    return rank == -1 || leader.GetLeaderRank() == rank;
}

template <class Test>
TUnit* DrawLeaderUnit(const TGroup& group, const TLeaderPick& pick, Test qualifies) {
    TRandomPntBag<TUnit> bag;
    for (TUnit* unit : group.Units)
        if (const TSubUnit* leader = PickableLeader(group, *unit, pick); leader && qualifies(*leader))
            bag.Add(unit, pick.Weighted ? leader->GetLeaderRatingSum() : 1);
    return bag.Draw();
}

void PayForCombination(TFaction& faction, TUnit& unit) {
    if (faction.GetMoney() < combCostMoney || faction.GetWSU() < combCostWSU ||
        faction.GetConscripts() < combCostConsc) {
        faction.Events->MakeCombiUnfinishedEvent(unit.GetDisplayName(), unit.StartSubSpace);
        return;
    }
    unit.Privileged = 1;
    faction.SetMoney(faction.GetMoney() - combCostMoney);
    faction.SetWSU(faction.GetWSU() - combCostWSU);
    faction.SetConscripts(faction.GetConscripts() - combCostConsc);
}

int ChooseNATOSize(const TGroup& group) {
    const int rank = group.GetCommanderRank(), need = group.GetCommandNeed();
    if (rank >= 3 && (need >= 2 * ldrCommandMaximaRank3 || need >= cmdLargeUnit)) return 9;
    if (rank == 2 && need >= 2 * cmdLargeUnit) return 9;
    if ((rank == 3 && need >= cmdMediumUnit) || need >= cmdLargeUnit) return 7;
    if (need >= cmdMediumUnit) return 6;
    if (rank >= 2) return group.CountLeaderUnits() != group.CountLeaderOnlyUnits() ? 5 : 2;
    if (rank == 1) return std::max(2, 6 - (cmdMediumUnit - need));
    if (group.Count() >= 3) return 5;
    if (group.Count() == 2) return 4;
    return group.CountLineUnits() > 0 ? 3 : 1;
}

} // namespace

// --- The commander

TSubUnit* TGroup::GetCommander() const {
    if (!Caches.CommanderKnown) CalcCommander();
    return Caches.Commander;
}

int TGroup::GetCommanderRank() const {
    const TSubUnit* commander = GetCommander();
    return commander ? commander->GetLeaderRank() : 0;
}

TUnit* TGroup::GetCommanderUnit() const {
    const TSubUnit* commander = GetCommander();
    return commander ? commander->GetUnit() : nullptr;
}

void TGroup::CalcCommander() const {
    // Marked at once: comparing two leaders asks whether they head a stack, and so for the commander so far.
    Caches.CommanderKnown = true;
    TSubUnit*& commander = Caches.Commander;
    commander = nullptr;
    const int kind = GetKind();
    for (TSubUnit* element : Elements())
        if (element->IsLeader() &&
            (commander ? element->LeaderIsPrevalent(commander, kind, HQRule::Yes) : element->CanCommandKind(kind)))
            commander = element;
    if (!commander && Count() == 1 && Units[0]->IsLeaderOnly()) commander = Units[0]->GetLeader();
    for (TUnit* unit : Units) unit->UpdateCombinedInfo();
}

void TellOfLostCommander(TGameEvent* message, const TGroup& group, const TSubUnit& leader) {
    const bool areLeaderless =
        !AnyWhere(group.Elements(), [&](const TSubUnit* each) { return each != &leader && each->IsLeader(); });
    if (!message || !group.IsLand() || group.CountTroopUnits() == 0 || !areLeaderless) return;
    message->Name2 = group.GetName();
    message->ShowAsPage(LostCommanderStory);
}

// --- Command points

int TGroup::GetCommandCap() const {
    return IsOutOfChain(*this) ? ScaleOutOfChain(ldrCommandCap) : ldrCommandCap;
}

void TGroup::CalcCommands() const {
    Caches.CommandCapacity = 0;
    Caches.CommandNeed = NotComputed;
    if (IsEmpty()) return;
    try {
        EnsureCommanderInChiefBonuses(*this);
        const int ofLeaders = SumLeaderCommand(*this);
        Caches.CommandCapacity =
            std::min(IsOutOfChain(*this) ? ScaleOutOfChain(ofLeaders) : ofLeaders, GetCommandCap());
        Caches.CommandCapacity += GetAbiCommandBonus(OnlyTransmissible::No);
        Caches.CommandCapacity += GetHelpFromGHQ(*this);
        Caches.CommandNeed = SumCommandNeed(*this);
    } catch (const std::exception& failure) {
        LogMsg({"TGroup.CalcCommands", "Exception caught:", UID, GetName(), failure.what()}, ErrorWhenDebugging());
    }
}

int TGroup::GetCommandCapacity() const {
    if (Caches.CommandCapacity == NotComputed) CalcCommands();
    return Caches.CommandCapacity;
}

int TGroup::GetCommandNeed() const {
    if (Caches.CommandNeed == NotComputed) CalcCommands();
    return std::max(0, Caches.CommandNeed);
}

bool TGroup::IsOverCommandCap() const {
    return GetCommandNeed() > std::max(GetCommandCap(), GetCommandCapacity());
}

int TGroup::GetLeadersCommandSurplus() const {
    return SumLeaderCommand(*this) - GetCommandNeed();
}

int TGroup::GetNonCombatSize() const {
    return SumOver(Units, [](const TUnit& unit) { return unit.IsCombatUnit() ? 0 : unit.GetSize(); });
}

int TGroup::GetAbiCommandBonus(OnlyTransmissible only, int regionUID) const {
    if (!HasEntriesAt(AbilityKind::Command)) return 0;
    const bool all = only == OnlyTransmissible::No;
    int points = 0;
    try {
        for (const TAbiSubU* ability : GetCommanderAbilities(AbilityKind::Command))
            if ((all || ability->Def->GetParam(CommandParam::Transmissible) != 0) &&
                CommanderGives(*this, *GetCommander(), *ability->Def, regionUID))
                points += ability->Def->GetParam(CommandParam::Points);
        for (const TAbiSubU* ability : GetUnitAbilities(AbilityKind::Command))
            if (all || ability->Def->GetParam(CommandParam::Transmissible) == 1)
                points += ability->Def->GetParam(CommandParam::Points);
    } catch (const std::exception& failure) {
        LogMsg({"TGroup.GetAbiCommandBonus", "Exception caught:", UID, GetName(), failure.what()},
               ErrorWhenDebugging());
    }
    return points;
}

int TGroup::GetStackCmdPenalty(IncludePlanned planned) const {
    const int capacity = GetCommandCapacity() + (planned == IncludePlanned::Yes ? AI.PlannedCommandBonus : 0);
    const int need = GetCommandNeed();
    if (need == 0 || capacity >= need) return 0;
    const TFaction* faction = GetFaction();
    if (!faction || faction->GetTag() == FactionTag::Rebels) return 0;

    const int byShortfall = std::min(faction->GetAILimit(), 5 * (need - capacity));
    return capacity == 0 ? byShortfall : std::min(byShortfall, Round(100 - capacity * 100.0 / need));
}

int TGroup::GetNATOSize() const {
    if (Caches.NATOSize < 0) Caches.NATOSize = ChooseNATOSize(*this);
    return Caches.NATOSize;
}

// --- Its leaders

int TGroup::CountLeaderUnits(int rank, LoneLeadersOnly lone) const {
    return CountWhere(Units, [&](const TUnit& unit) {
        return unit.HasLeader() && HasRank(*unit.GetSubUnit(0), rank) &&
               (lone == LoneLeadersOnly::No || unit.IsLeaderOnly());
    });
}

int TGroup::CountLeaderOnlyUnits() const {
    return CountWhere(Units, &TUnit::IsLeaderOnly);
}

bool TGroup::IsLeadersOnly() const {
    return AllWhere(Units, &TUnit::IsLeaderOnly);
}

bool TGroup::CanPickLeaderUnit(int rank, const TLeaderPick& pick) const {
    return AnyWhere(Units, [&](const TUnit& unit) {
        const TSubUnit* leader = PickableLeader(*this, unit, pick);
        return leader && HasRank(*leader, rank);
    });
}

TUnit* TGroup::PickLeaderUnit(int rank, const TLeaderPick& pick) const {
    return DrawLeaderUnit(*this, pick, [&](const TSubUnit& leader) { return HasRank(leader, rank); });
}

TUnit* TGroup::PickLeaderUnitByCommand(int minCommand, const TLeaderPick& pick) const {
    return DrawLeaderUnit(
        *this, pick, [&](const TSubUnit& leader) { return minCommand == -1 || leader.GetCommand() >= minCommand; });
}

int TGroup::GetLeadershipValue() const {
    if (const TSubUnit* commander = GetCommander()) return commander->StrategicRating();
    return IsLand() ? GetDetectLand() : GetDetectSea();
}

int TGroup::GetLeaderAffinity(const TSubUnit& leader) const {
    const int row = leader.GetModel().AIAffinity;
    if (!IsIndexOf(row, AIAffinity)) return 100;
    int sum = 0, count = 0;
    for (const TSubUnit* element : Elements()) {
        if (element->IsLeader()) continue;
        const int family = element->GetFamily();
        const int affinity = IsIndexOf(family, AIAffinity[row]) ? AIAffinity[row][family] : NoAffinity;
        sum += affinity >= 0 ? affinity : leader.CanCommandKind(element->GetKind()) ? 100 : 0;
        ++count;
    }
    return Round(double(sum) / NonZero(count));
}

const TFactionDef* TGroup::GetFactionDef() const {
    const TFaction* faction = GetFaction();
    return faction ? &faction->GetDef() : nullptr;
}

std::string TGroup::GetNationTag() const {
    if (rulCommandChain == CommandChain::ByLeader || HasElementOfFamily(Family::GHQ))
        if (const TSubUnit* leader = FindElementOfFamily(Family::Leader)) return leader->GetNationTag();
    const TFaction* faction = GetFaction();
    return faction ? faction->GetTag() : std::string();
}

// --- Activation

bool TGroup::IsActivated() const {
    const TUnit* unit = IsLand() ? GetCommanderUnit() : nullptr;
    return !unit || unit->GetActivationValue() != 0;
}

void TGroup::CheckActivation(SkipRolls skip) {
    constexpr int NoActivation = 0, InactiveMayBeFixed = 2;
    const bool rolls = skip == SkipRolls::No && rulActivationLevel != NoActivation && !GameSim->IsTutorial &&
                       RegionDefs.IsLandRegion(StartSubSpace);
    for (TUnit* unit : Units) {
        if (const TSubUnit* leader = unit->GetLeader(); rolls && leader && !leader->IsNavalLeader())
            unit->RollActivation();
        else
            unit->Activated = 1;
        unit->ActedThisTurn = 0;

        if (!unit->HasCombiKind())
            unit->Privileged = 0;
        else if (unit->Privileged == 0)
            PayForCombination(OwnerOf(*this), *unit);
    }

    if (rulActivationLevel == InactiveMayBeFixed && !IsActivated() && Dice(100) <= GetFixationChance())
        for (TUnit* unit : Units)
            if (!unit->IsFixed()) unit->Fixed = 1;
    ClearSpecOrderCache();
}

int TGroup::GetFixationChance() const {
    const SupplyState supply = GetSupplyState();
    const int forWant = supply == SupplyState::PartlySupplied ? fixHARuleChancePartSupply
                        : supply == SupplyState::Unsupplied   ? fixHARuleChanceNoSupply
                                                              : 0;
    return 100 - HomeOf(*this).GetOwnerControl() * fixHARuleChanceMC / 100 - forWant;
}

void TGroup::MarkUnitsReserved() {
    for (TUnit* unit : Units) unit->ActedThisTurn = 1;
}
