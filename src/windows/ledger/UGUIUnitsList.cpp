// Listing the player's units.
#include "windows/ledger/UGUIUnitsList.h"

#include "commands/UClickSounds.h"
#include "commands/forces/UForceTexts.h"
#include "commands/states/UGameStates.h"
#include "rules/UFactionDef.h"

using namespace RosterColumn;

namespace {

/// Of the filter that leaves only units with a leader.
constexpr int LeaderlessFilter = 8;

bool IsLed(const TUnit& unit) {
    return unit.IsLeaderOnly() || unit.HasTroopsWithLeader();
}

/// By the leader whom its row names: its own, or else the commander of its force.
bool IsActive(const TUnit& unit, const TGroup& group) {
    return unit.HasLeader() ? unit.GetActivationValue() != 0 : group.IsActivated();
}

/// Whoever is held in place holds his whole force.
int CountTurnsHeld(const TUnit& unit, const TGroup& group) {
    return std::max(group.GetMaxFixed(), GetTurnsInTraining(unit));
}

using THides = bool (*)(const TUnit& unit, const TGroup& group);
/// What each filter hides, in the order of their buttons.
constexpr THides Hidden[] = {
    [](const TUnit& unit, const TGroup&) { return unit.GetMainClass() == ModelClass::Ground; },
    [](const TUnit& unit, const TGroup&) { return unit.GetMainClass() == ModelClass::Air; },
    [](const TUnit& unit, const TGroup&) { return unit.GetMainClass() == ModelClass::Naval; },
    [](const TUnit& unit, const TGroup& group) { return CountTurnsHeld(unit, group) > 0; },
    [](const TUnit& unit, const TGroup& group) { return !IsActive(unit, group); },
    [](const TUnit&, const TGroup& group) { return group.IsGHQStack(); },
    [](const TUnit&, const TGroup& group) { return group.IsHQStack(); },
    [](const TUnit&, const TGroup& group) { return group.IsPlainStack(); },
    [](const TUnit& unit, const TGroup&) { return !unit.HasLeader(); },
    [](const TUnit& unit, const TGroup&) { return unit.HasLeader(); },
    [](const TUnit& unit, const TGroup&) { return unit.GetHitsPercent(HitsAgainst::Nominal) >= HighPercent; },
    [](const TUnit& unit, const TGroup&) { return unit.GetCohesionPercent() >= HighPercent; },
    [](const TUnit&, const TGroup& group) { return group.GetSupplyDays(SupplyType::General) >= HighSupply; },
    [](const TUnit& unit, const TGroup& group) { return HasMuchAmmo(group, unit.GetKind()); },
    [](const TUnit&, const TGroup&) { return false; },
    [](const TUnit& unit, const TGroup&) { return IsLed(unit); },
    [](const TUnit& unit, const TGroup&) { return !IsLed(unit); },
};

/// "Thornevale, Edric"
std::string PutSurnameFirst(const std::string& name) {
    const std::size_t blank = name.rfind(' ');
    return blank == std::string::npos ? name : Concat(name.substr(blank + 1), ", ", name.substr(0, blank));
}

/// How many whole turns the food lasts that the unit carries, as the list of forces has it for all of a force.
int CountTurnsOfFood(const TUnit& unit) {
    const int usage = unit.GetRation(SupplyType::General);
    return usage > 0 ? unit.GetTotalCurrentSupplies(SupplyType::General) / usage : TGroup::EndlessSupplyDays;
}

} // namespace

void TGUIUnitsList::Init() {
    TGUIRoster::Init();
    SetText("lbTitle", FormatLocal(GetLocalString("strGUI_UL_Title"), {GameSim->PlayerFaction->GetDef().ShortName}));
    OnClick("btnSwitchGUI", [] {
        GameStates.ForcesListStyle = 1;
        GameStates.Show(stGUIUnitsList, false);
        GameStates.Show(stForcesList, true);
        PlayTick();
    });
}

std::string TGUIUnitsList::GetNationTags() const {
    return GameSim->PlayerFaction->GetUnitNationTags();
}

bool TGUIUnitsList::IsHidden(const TUnit& unit, const TGroup& group) const {
    for (int filter = 0; filter < CountOf(Hidden); ++filter)
        if (Filters[filter] && Hidden[filter](unit, group)) return true;
    return !IsNationShown(FactionDefs.GetByTag(unit.GetUnitDef().NationTag));
}

std::string TGUIUnitsList::GetShownName(const TUnit& unit) const {
    return Filters[LeaderlessFilter] && unit.HasLeader() ? PutSurnameFirst(unit.GetLeader()->GetName())
                                                         : unit.GetDisplayName();
}

void TGUIUnitsList::CollectRows() {
    for (const TUnit* unit : GameSim->PlayerFaction->GetAllUnits()) {
        const TGroup* group = unit->GetParentGroup();
        if (!group || IsHidden(*unit, *group)) continue;
        const TSubUnit *own = unit->GetLeader(), *commander = group->GetCommander();
        TTableRow& row = Rows.emplace_back();
        TakeGroup(row, *group);
        row.UnitUID = unit->UID;
        TakeLeader(row, own ? own : commander);
        row.Texts[Nation] = unit->GetUnitDef().NationTag;
        row.Nation = FactionDefs.GetByTag(row.Texts[Nation]);
        row.Texts[Name] = GetShownName(*unit);
        TakeMovement(row, *group);
        row.Numbers[Order] = unit->HasMoved();
        row.Numbers[Power] = unit->GetPower();
        row.Numbers[Cohesion] = unit->GetCohesionPercent();
        row.Numbers[Supply] = unit->GetTotalCurrentSupplies(SupplyType::General);
        row.Numbers[Ammo] = unit->GetTotalCurrentSupplies(SupplyType::Ammo);
        row.Numbers[Autonomy] = CountTurnsOfFood(*unit);
        row.Numbers[Lock] = CountTurnsHeld(*unit, *group);
        row.Numbers[Active] = IsActive(*unit, *group);
        row.Numbers[Elements] = unit->Count();
        row.Numbers[LeadsStack] = commander && (!own || own == commander);
    }
}

std::string TGUIUnitsList::DescribeLeaders(const TSubUnit& leader, const TTableRow& row) const {
    return (row.Numbers[LeadsStack] ? GetLocalString("strGUI_UL_StackLeader") + " " : "") + DescribeLeader(leader);
}

bool TGUIUnitsList::HasPromotableLeader(const TTableRow& row) const {
    const TUnit* unit = GameSim->PlayerFaction->GetUnitByUID(row.UnitUID);
    return unit && unit->HasLeader() && unit->GetLeader()->IsPromotable();
}
