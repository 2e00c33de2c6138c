// Which special orders the classic panel of a force offers, and their pictures.
#include "presentation/classic/USpecOrderButtons.h"

#include "factions/UFactionTypes.h"
#include "settings/URuleModes.h"

using namespace SpecialOrder;

namespace {

void AddNaval(std::vector<TOrderButton>& buttons) {
    for (const TOrderButton& button : {TOrderButton{Bombard, "NavalBomb"},
                                       {BuildDepot, "BuildDepot"},
                                       {BuildFort, "BuildFort"},
                                       {NavalIntercept, "NavIntercept"},
                                       {Destruct, "Destruct"},
                                       {DistantUnload, "DistantUnload"}})
        buttons.push_back(button);
}

void AddBuilding(const TGroup& group, const TRegionCmn& region, std::vector<TOrderButton>& buttons) {
    const TStructureList& structures = region.Structures;
    if (structures.FindFort())
        buttons.push_back({DestroyFort, "DesFort", BuildFort});
    else
        buttons.push_back({BuildFort, "BuildFort"});
    if ((structures.FindDepot() || structures.FindCity()) && !group.CanBuildStruc(BuildDepot))
        buttons.push_back({DestroyDepot, "DesStruc", BuildDepot});
    else
        buttons.push_back({BuildDepot, "BuildDepot"});
}

void AddLand(const TGroup& group, std::vector<TOrderButton>& buttons) {
    const TRegionCmn& region = GameSim->Regions->GetItem(group.StartSubSpace);
    AddBuilding(group, region, buttons);
    if (group.IsSheltered())
        buttons.push_back({Sortie, "OutCS", EnterStructure});
    else
        buttons.push_back({EnterStructure, "InCS"});
    for (const TOrderButton& button : {TOrderButton{Ambush, "Ambush"},
                                       {ForcedMarch, "ForceMarch"},
                                       {RailMove, "MoveRail"},
                                       {RiverTransport, "MoveRiver"},
                                       {CreateGHQ, "CreateArmy"},
                                       {DismissGHQ, "DismissArmy"},
                                       {AttachToGHQ, "Attach"},
                                       {DetachFromGHQ, "Detach"},
                                       {CombineUnits, "Combine"},
                                       {Recruit, "Recruit"},
                                       {SplitUnit, "Split"},
                                       {SynchMove, "SynchMove"}})
        buttons.push_back(button);
    if (region.HasRailway())
        buttons.push_back({DestroyRail, "DesRail", RebuildRail});
    else
        buttons.push_back({RebuildRail, "BuildRail"});
    if (rulExtFortFiring && (group.HasSpecOrder(Bombard) || group.CanUseSpecOrder(Bombard)))
        buttons.push_back({Bombard, "NavalBomb"});
    if (rulStratRedeploy == RedeployMode::Simple) buttons.push_back({StrategicRedeploy, "RelocateUnit"});
    if (group.IsBesieged())
        buttons.push_back({Surrender, "Surrender"});
    else
        buttons.push_back({Destruct, "Destruct"});
}

} // namespace

std::vector<TOrderButton> GetOrderButtons(const TGroup& group) {
    std::vector<TOrderButton> buttons;
    if (group.IsNaval())
        AddNaval(buttons);
    else if (group.IsLand())
        AddLand(group, buttons);
    buttons.push_back({PromoteLeader, "PromoteLeader"});
    buttons.push_back({EvadeCombat, group.IsLand() ? "Evade" : "EvadeNav"});
    if (rulStratRedeploy == RedeployMode::ByRail) buttons.push_back({StrategicRedeploy, "RelocateUnit"});
    for (TOrderButton& button : buttons)
        if (button.PageOf == TOrderButton::NoOrder) button.PageOf = button.Order;
    return buttons;
}
