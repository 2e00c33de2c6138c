// Listing the player's forces.
#include "windows/ledger/UGUIForcesList.h"

#include "commands/UClickSounds.h"
#include "commands/forces/UForceTexts.h"
#include "commands/states/UGameStates.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

using namespace RosterColumn;

namespace {

/// At least half of its elements fly.
bool IsAirForce(const TGroup& group) {
    return 2 * group.CountElementsOfClass(ModelClass::Air) >= group.GetSubUnitCount();
}

/// What each filter hides, in the order of their buttons.
constexpr bool (*Hidden[])(const TGroup&) = {
    [](const TGroup& group) { return group.GetKind() == ForceKind::Land && !IsAirForce(group); },
    IsAirForce,
    [](const TGroup& group) { return group.GetKind() == ForceKind::Naval; },
    [](const TGroup& group) { return group.HasFixedUnit(0); },
    [](const TGroup& group) { return !group.IsActivated(); },
    [](const TGroup& group) { return group.IsGHQStack(); },
    [](const TGroup& group) { return group.IsHQStack(); },
    [](const TGroup& group) { return group.IsPlainStack(); },
    [](const TGroup& group) { return !group.GetCommander(); },
    [](const TGroup& group) { return group.GetCommander() != nullptr; },
    [](const TGroup& group) { return group.GetHitsPercent(HitsAgainst::Nominal) >= HighPercent; },
    [](const TGroup& group) { return group.GetCohesionPercent() >= HighPercent; },
    [](const TGroup& group) { return group.GetSupplyDays(SupplyType::General) >= HighSupply; },
    [](const TGroup& group) { return HasMuchAmmo(group, group.GetKind()); },
};

struct TOrderPicture {
    int Order;
    const char *Picture, *Hint;
};
/// The first that it has is shown.
constexpr TOrderPicture OrderPictures[] = {
    {SpecialOrder::StrategicRedeploy, "Roster_Redeploy.png", "strListOrderRedeploy"},
    {SpecialOrder::DistantUnload, "Roster_Riverine.png", "strListOrderRiver"},
    {SpecialOrder::RiverTransport, "Roster_Riverine.png", "strListOrderRiver"},
    {SpecialOrder::RailMove, "Roster_Rail.png", "strListOrderRail"},
    {SpecialOrder::ForcedMarch, "Roster_FM.png", "strListOrderForced"},
};

const TOrderPicture* FindOrder(const TGroup& group) {
    for (const TOrderPicture& row : OrderPictures)
        if (group.HasSpecOrder(row.Order)) return &row;
    return nullptr;
}

} // namespace

void TGUIForcesList::Init() {
    TGUIRoster::Init();
    SetText("lbTitle",
            FormatLocal(GetLocalString("$strGUIFL_MainTitle"), {GameSim->PlayerFaction->GetDef().ShortName}));
    if (inoUseNewWindowsCW)
        OnClick("btnSwitchGUI", [] {
            GameStates.ForcesListStyle = 0;
            GameStates.Show(stForcesList, false);
            GameStates.Show(stGUIUnitsList, true);
            PlayTick();
        });
}

std::string TGUIForcesList::GetNationTags() const {
    return GameSim->PlayerFaction->GetGroupNationTags();
}

bool TGUIForcesList::IsHidden(const TGroup& group) const {
    for (int filter = 0; filter < CountOf(Hidden); ++filter)
        if (Filters[filter] && Hidden[filter](group)) return true;
    return !IsNationShown(group.GetDisplayFaction());
}

void TGUIForcesList::CollectRows() {
    for (const TGroup* group : GameSim->PlayerFaction->Groups) {
        if (IsHidden(*group)) continue;
        TTableRow& row = Rows.emplace_back();
        TakeGroup(row, *group);
        TakeLeader(row, group->GetCommander());
        row.Nation = group->GetDisplayFaction();
        row.Texts[Nation] = row.Nation ? row.Nation->FactionTag : "";
        row.Texts[Name] = group->GetName();
        const TOrderPicture* order = FindOrder(*group);
        TakeMovement(row, *group);
        if (order) std::tie(row.OrderPicture, row.OrderHint) = std::tie(order->Picture, order->Hint);
        row.Numbers[Order] = order ? order->Order : group->IsMoving();
        row.Numbers[Power] = group->GetStrength();
        row.Numbers[Cohesion] = group->GetCohesionPercent();
        row.Numbers[Supply] = group->GetTotalCurrentSupplies(SupplyType::General);
        row.Numbers[Ammo] = group->GetTotalCurrentSupplies(SupplyType::Ammo);
        row.Numbers[Autonomy] = static_cast<int>(group->GetSupplyDays(SupplyType::General));
        row.Numbers[Lock] = group->GetMaxFixed();
        for (const TUnit* unit : group->Units)
            row.Numbers[Lock] = std::max(row.Numbers[Lock], GetTurnsInTraining(*unit));
        row.Numbers[Active] = group->IsActivated();
        row.Numbers[Elements] = group->GetSubUnitCount();
    }
}

/// The commander, and below him the others who lead a unit of the force.
std::string TGUIForcesList::DescribeLeaders(const TSubUnit& commander, const TTableRow& row) const {
    std::string text = DescribeLeader(commander);
    const TGroup* group = GameSim->PlayerFaction->GetGroupByUID(row.GroupUID);
    if (!group) return text;
    for (const TUnit* unit : group->Units)
        if (const TSubUnit* leader = unit->GetLeader(); leader && leader != &commander)
            text += "\xA7  " + DescribeLeader(*leader);
    return text;
}
