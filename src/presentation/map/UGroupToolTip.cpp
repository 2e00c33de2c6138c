// The hint of a counter: whose forces these are, who leads them, and what is known of their units and neighbours.
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UGroupDrop.h"
#include "commands/forces/UMarchWarnings.h"
#include "forces/UDelays.h"
#include "forces/groups/UPassengers.h"
#include "foundation/UDates.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapCounters.h"
#include "presentation/map/UMapHint.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UMoveLegs.h"
#include "presentation/map/UTipText.h"
#include "presentation/parts/UBattleTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/map/URegionDefs.h"
#include "world/weather/UWeather.h"

namespace {

const std::string EmptyLine = " ";

std::string GetStars(int count, bool isActive) {
    std::string stars;
    for (int star = 0; star < count; ++star) stars += isActive ? "@image=Rank_active.png@" : "@image=Rank_idle.png@";
    return stars;
}

std::string GetRelation(const TFaction& owner, const TFaction& player) {
    return Concat(" (", DescribeStance(owner, player), ")");
}

void WarnOfWear(TMapHint& hint, const TGroup& group, const TGroup& fleet) {
    if (const int loss = GetMonthlyLossAboard(group, fleet); loss > 0)
        hint.Warn("wave", FormatLocal(GetLocalString("strTroopsWear"), {loss}));
}

class TGroupHint {
public:
    TGroupHint(const TGroup& group, const TFaction& player)
        : Group(group), Player(player), Owner(*group.GetFaction()), Color(group.GetDisplayFaction()->SecondaryColor),
          Level(GetIntelLevel(group)), IsKnown(Level >= StackVisibility::Full) {}

    TMapHint WriteFacts() const {
        TMapHint hint;
        hint.SetHead(Owner.GetMiniFlagImage(), GetKnownName(Group), Group.GetStartRegionName());
        AddCommanderTo(hint);
        AddPowerTo(hint);
        if (IsKnown) AddStateTo(hint);
        if (Owner.IsAtWarWith(Player)) hint.Warn("sabres", GetLocalString("strFactAtWar"));
        return hint;
    }

    /// What the facts leave open.
    Lines WriteDetails() {
        if (&Owner != &Player) Add(Owner.GetName() + (Owner.IsAtWarWith(Player) ? "" : GetRelation(Owner, Player)));
        if (const TSubUnit* leader = IsKnown ? Group.GetCommander() : nullptr)
            Add(Concat(GetStars(leader->GetLeaderRank(), Group.IsActivated()), " ",
                       DescribeRatings(MarkRatings(*leader))));
        if (IsKnown)
            Add(FormatLocal(GetLocalString("strInspectorCommand"),
                            {AsNumber(Group.GetCommandCapacity()), AsNumber(Group.GetCommandNeed())}));
        for (const TUnit* unit : Group.Units)
            if (Group.Count() > 1 && !(HasLoneCommander() && unit == Group.GetCommanderUnit())) AddUnit(*unit);
        AddAbilities();
        return std::move(Result);
    }

    Lines Write() {
        AddTitle();
        AddCommander();
        if (IsKnown) AddCommand();
        Add(EmptyLine);
        for (const TUnit* unit : Group.Units) AddUnit(*unit);
        Add(EmptyLine);
        if (const int strength = Group.GetStrength(); Level >= StackVisibility::Strength && strength > 1)
            Add(Concat(strOverallStrength, " ", AsNumber(strength)));
        AddAbilities();
        return std::move(Result);
    }

private:
    void AddAbilities() {
        if (IsKnown) AddTransport();
        if (Level >= StackVisibility::Presence) AddDetection();
        if (const int weight = Group.GetWeight(); IsKnown && weight != NotTransportable)
            Add(Concat(strWeight, " ", AsNumber(weight)));
        if (Level >= StackVisibility::Presence) AddNeighbours();
    }

    // --- Facts
    void AddCommanderTo(TMapHint& hint) const {
        const TSubUnit* leader = Group.GetCommander();
        if (!leader) return;
        if (Level == 0) return hint.Add("star", GetStars(leader->GetLeaderRank(), true));
        hint.Add("star", Concat(leader->GetRankTitle(), " ", leader->GetName()));
    }

    /// He counts as a unit, and the facts name him above the others.
    bool HasLoneCommander() const {
        const TUnit* commander = Group.GetCommanderUnit();
        return commander && commander->IsLeaderOnly() && Group.Count() > 1;
    }

    std::string CountUnits() const {
        const std::string units = Emphasize(Group.Count());
        return HasLoneCommander() ? FormatLocal(GetLocalString("strFactWithCommander"), {units}) : units;
    }

    void AddPowerTo(TMapHint& hint) const {
        const int power = Group.GetStrength();
        const bool isKnown = Level >= StackVisibility::Strength;
        // Not its units: a division is one, and as large as several brigades.
        const std::string elements = Emphasize(Group.GetSubUnitCount());
        if (!isKnown)
            AddGuessTo(hint, elements);
        else if (power <= 1)
            hint.Add("swords", FormatLocal(GetLocalString("strFactUnarmed"), {CountUnits()}));
        else
            hint.Add("swords", FormatLocal(GetLocalString("strFactPower"), {Emphasize(power), elements}));
        if (const int landed = isKnown && Group.IsNaval() ? GetPowerOfTroops(Group) : 0; landed > 1)
            hint.Add("swords", FormatLocal(GetLocalString("strFactPowerLanded"), {Emphasize(landed)}));
    }

    /// Whoever has just fought them knows roughly whom he faces.
    void AddGuessTo(TMapHint& hint, const std::string& elements) const {
        hint.Add("swords", FormatLocal(GetLocalString("strFactElements"), {elements}));
        const std::string recalled = Group.IsLand() ? RecallBattles(Owner, Group.StartSubSpace) : "";
        if (!recalled.empty()) hint.Add("swords", recalled);
    }

    void AddArrivalTo(TMapHint& hint) const {
        const int days = GetDaysUntil(Group, Group.Path.Count() - 1);
        if (days < Impassable) return hint.Add("walker", TellArrival(days));
        // Ice, ships or a border have closed the way since it was ordered.
        hint.Warn("lock", Concat(Group.GetEndRegionName(), ": ", GetLocalString("strNoPassage")));
    }

    std::string TellArrival(int days) const {
        const int delay = GetLongestDelay(Group);
        const std::string region = Group.GetEndRegionName();
        if (delay > 0)
            return FormatLocal(GetLocalString("strFactArrivesLater"),
                               {region, Emphasize(days), Emphasize(days + delay)});
        if (days == 1) return FormatLocal(GetLocalString("strFactArrivesADay"), {region});
        return FormatLocal(GetLocalString(days > DaysPerTurn ? "strFactArrivesAbout" : "strFactArrives"),
                           {region, Emphasize(days)});
    }

    /// Whoever has less than a whole ration starves.
    void AddStoresTo(TMapHint& hint) const {
        if (Group.GetTotalSupUsage(SupplyType::General) == 0) return;
        const double stores = Group.GetSupplyDays(SupplyType::General);
        if (const int turns = static_cast<int>(stores); turns > 1)
            hint.Add("wheat", FormatLocal(GetLocalString("strFactSupplied"), {Emphasize(turns)}));
        else if (turns == 1)
            hint.Add("wheat", GetLocalString("strFactSuppliedATurn"));
        else
            hint.Warn("wheat", GetLocalString(stores > 0 ? "strFactShort" : "strFactStarves"));
    }

    void AddStateTo(TMapHint& hint) const {
        if (Group.IsMoving() && &Owner == &Player) {
            AddArrivalTo(hint);
            if (Group.IsCarrierWithStuckCargo() || Group.IsCarrierWithMovableCargo())
                hint.Add("hourglass",
                         FormatLocal(GetLocalString("strFactWaitsFirst"), {Group.GetLinkingGroup()->GetName()}));
            if (!GetFightOnLeavingText(Group).empty())
                hint.Warn("sabres", FormatLocal(GetLocalString("strFactFightsFirst"), {Group.GetStartRegionName()}));
        } else if (Group.Entrenchment > 0) {
            hint.Add("tower", FormatLocal(GetLocalString("strFactDugIn"), {Emphasize(Group.Entrenchment)}));
        }
        if (&Owner != &Player) return;
        if (const std::string month = TellEndOfTraining(Group); !month.empty())
            hint.Add("hourglass", FormatLocal(GetLocalString("strFactInTraining"), {Emphasize(month)}));
        if (const int goal = Group.DelayedMoveTarget; goal > 0)
            hint.Add("walker", FormatLocal(GetLocalString("strFactGoesOn"), {RegionDefs.Get(goal)->Name}));
        AddStoresTo(hint);
        WarnOfWear(hint, Group, Group);
        if (const int penalty = Group.GetStackCmdPenaltyDefault(); penalty > 0)
            hint.Warn("link", FormatLocal(GetLocalString("strFactLeaderless"), {penalty}));
    }

    void Add(std::string line) { Result.push_back(std::move(line)); }

    void AddTitle() {
        std::string title = InColor(Concat(GetKnownName(Group), " (", Group.GetStartRegionName(), ")"), Color);
        if (IsKnown && Group.IsMoving())
            title += Concat(", ", FormatLocal(strMovingTo, {Group.GetStartRegionName(), Group.GetEndRegionName()}));
        if (GameSim->Factions->Count() > 2 && &Owner != &Player)
            title += Concat(", ", Owner.GetName(), GetRelation(Owner, Player));
        Add(title);
    }

    void AddCommander() {
        const TSubUnit* commander = Group.GetCommander();
        if (!commander) return;
        const std::string name = Level > 0 ? commander->GetName() : GetStars(commander->GetLeaderRank(), true);
        Add(InColor(FormatLocal(strLedBy, {commander->GetRankTitle(), name}), Color));
    }

    void AddCommand() {
        Add(FormatLocal(strCurrentCommand, {AsNumber(Group.GetCommandNeed())}));
        const std::string capacity = AsNumber(Group.GetCommandCapacity());
        const int penalty = Group.GetStackCmdPenaltyDefault();
        Add(penalty < 1 ? FormatLocal(strMaxCommand, {capacity})
                        : FormatLocal(strMaxCommandPenalty, {capacity, AsNumber(penalty)}));
    }

    // --- Units
    static TRatingTexts MarkRatings(const TSubUnit& leader) {
        return {AsNumber(leader.StrategicRating()), AsNumber(leader.OffensiveRating()),
                AsNumber(leader.DefensiveRating())};
    }

    std::string GetLabel(const TUnit& unit) const {
        if (Level == 0) return unit.IsLeaderOnly() ? InColor(strLeader, Color) : UnitTypeLabel(unit.GetSubType());
        if (!unit.HasLeader()) return unit.GetDisplayName();
        const std::string first = InColor((*unit.Elements.begin())->GetName(), Color);
        if (!unit.HasTroopsWithLeader()) return first;
        const int combined = unit.GetCombinedCount();
        if (unit.GetSize() != 0 || combined == 1) return Concat(first, ", ", unit.GetDisplayName());
        return combined == 0 ? first : Concat(first, ", ", unit.GetFirstCombinedName());
    }

    /// Units stand below the leader whom they follow.
    std::string_view GetIndent(const TUnit& unit) const {
        const int leaders = Group.CountLeaderUnits();
        const bool isFirst = &unit == *Group.Units.begin();
        if (leaders == 0 || (unit.HasLeader() && (leaders == 1 || isFirst))) return "";
        return leaders == 1 || unit.HasLeader() ? "  " : "    ";
    }

    /// Of the unit, and of all that have joined it.
    static int GetFullPower(const TUnit& unit) {
        int power = unit.GetNominalPower();
        for (const TCombinedEntry& entry : unit.GetCombinedEntries())
            power += UnitDefs.Get(entry.DefUID)->GetPowerValue();
        return power;
    }

    void AddUnit(const TUnit& unit) {
        std::string line = Concat(GetIndent(unit), GetLabel(unit));
        if (const TSubUnit* leader = unit.GetLeader()) {
            line += Concat(" ", GetStars(leader->GetLeaderRank(), !IsKnown || unit.GetActivationValue() != 0));
            if (IsKnown) line = NameWithRatings(line, MarkRatings(*leader));
        }
        if (const int power = unit.GetCachedPower(); Level >= StackVisibility::Strength && power > 1) {
            line += Concat(": ", AsNumber(power), "/", AsNumber(std::max(power, GetFullPower(unit))));
        } else if (Level < StackVisibility::Strength && !unit.IsLeaderOnly()) {
            line += Concat(" (", CountElements(unit.Count()), ")");
        }
        Add(line);
    }

    // --- What the group can do
    void AddTransport() {
        const int load = Group.GetLocalTransportLoad(), capacity = Group.GetTransportCapacity();
        if (load == 0 && capacity == 0) return;
        const bool hasLoad = load != std::numeric_limits<int>::max();
        Add(FormatLocal(strTransportCapacity, {hasLoad ? AsNumber(load) : "-", AsNumber(capacity)}));
    }

    void AddDetection() {
        Lines parts;
        const auto add = [&](const std::string& label, int value) {
            parts.push_back(Concat(label, " ", AsNumber(value)));
        };
        const int land = Group.GetDetectLand(), sea = Group.GetDetectSea();
        if (Group.IsLand() || land != 0) add(strDetectLand, land);
        if (Group.IsNaval() || sea != 0) add(strDetectSea, sea);
        add(strHideValue, Group.GetHideValue(GameSim->Weather->GetWeather(Group.StartSubSpace)));
        Add(Join(parts, " - "));
    }

    void AddNeighbours() {
        bool isFirst = true;
        for (const TGroup* other : GameSim->Regions->GetItem(Group.StartSubSpace).Groups) {
            if (other == &Group || other->GetKind() != Group.GetKind() || !IsGroupShown(*other)) continue;
            const int level = GetIntelLevel(*other);
            if (level < StackVisibility::Presence) continue;
            if (std::exchange(isFirst, false)) {
                Add(EmptyLine);
                Add(strAlsoHere);
            }
            const int units = other->Count(), strength = other->GetStrength();
            std::string line = Concat("  ", InColor(other->GetName(), other->GetFaction()->GetColor1()), " (",
                                      AsNumber(units), " ", units == 1 ? strUnit : strUnits, ")");
            if (level >= StackVisibility::Strength && strength > 1) {
                if (const TSubUnit* commander = other->GetCommander())
                    line += Concat(", ", commander->GetName(), " ", GetStars(commander->GetLeaderRank(), true));
                line += Concat(", ", strPowerAbr, " ", AsNumber(strength));
            }
            Add(line);
        }
    }

    const TGroup& Group;
    const TFaction &Player, &Owner;
    TColor Color;
    int Level;    ///< see GetIntelLevel
    bool IsKnown; ///< wholly
    Lines Result;
};

} // namespace

Lines GetGroupHoverText(const TGroup& group) {
    return GameSim->PlayerFaction ? TGroupHint(group, *GameSim->PlayerFaction).Write() : Lines();
}

namespace {

/// The advice comes last.
void ShowHintOf(TListThings& list, const TGroup& group, const std::string& advice = "") {
    if (!IsToolTipDue()) return;
    const auto advise = [&advice](Lines lines) {
        if (!advice.empty()) lines.push_back(advice);
        return lines;
    };
    if (!inoUseNewWindowsCW) return ShowDelayedToolTip(list, advise(GetGroupHoverText(group)), true);
    TGroupHint hint(group, *GameSim->PlayerFaction);
    hint.WriteFacts().Show(list, [&] { return advise(hint.WriteDetails()); });
}

/// For troops that the mouse carries over a fleet.
void ShowBoardingHint(TListThings& list, TGroup& troops, TGroup& shown) {
    if (!IsToolTipDue() || !inoUseNewWindowsCW || !troops.IsLand() || !shown.IsNaval() ||
        shown.GetFaction() != troops.GetFaction())
        return;
    TGroupDrop drop{.Group = &troops, .Aim = {.Region = shown.StartSubSpace, .Force = &shown}};
    DecideDrop(drop);
    const TGroup& fleet = drop.Target ? *drop.Target : shown;
    TMapHint hint;
    hint.SetHead(fleet.GetFaction()->GetMiniFlagImage(), fleet.GetName(), fleet.GetStartRegionName());
    if (!drop.Refusal.empty()) {
        hint.Warn("lock", drop.Refusal);
    } else if (drop.JoinsFleet()) {
        hint.Add("check", strReleaseToLoadIntoFleet);
        WarnOfWear(hint, troops, fleet);
    } else {
        return;
    }
    hint.Show(list);
}

bool IsPointingAtGroup() {
    return Screen.Drag.EltUID == NoUID && Screen.Mouse.EltType == EltType::Group;
}

} // namespace

std::string DescribeStance(const TFaction& nation, const TFaction& player) {
    const std::string_view key = nation.IsAtWarWith(player)                         ? "strRelAtWarYou"
                                 : nation.HasTreatyAttribWith(player, "*Military*") ? "strRelAlly"
                                 : nation.IsNeutralTo(player)                       ? "strRelNeutral"
                                 : nation.IsAllyOf(player)                          ? "strRelFriendlyYou"
                                                                                    : "strRelPeaceBad";
    return GetLocalString(key);
}

void ShowGroupTabToolTip(TListThings& list) {
    if (!IsPointingAtGroup() || !IsGroupTab(RenderInfos.HoveredName) || !GameSim->PlayerFaction) return;
    if (const TGroup* group = GameSim->PlayerFaction->GetGroupByUID(RenderInfos.HoveredUID))
        ShowHintOf(list, *group, group->IsGHQStack() ? "" : GetLocalString("strTabRenames"));
}

void ShowGroupToolTip(TListThings& list, TGroup& group) {
    if (Screen.Mouse.EltType != EltType::Group || IsGroupTab(RenderInfos.HoveredName)) return;
    if (RenderInfos.HoveredUID != group.UID || Screen.Mouse.Parent != group.FactionUID) return;
    if (TGroup* carried = GetCarriedGroup())
        ShowBoardingHint(list, *carried, group);
    else if (IsPointingAtGroup())
        ShowHintOf(list, group);
}
