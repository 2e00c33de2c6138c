// The small services that several military phases need.
#include "host/military/UMilitaryPhase.h"

#include "rules/UMerchandise.h"

TGroup& RaiseGroup(TRegion& view, int kind, Shelter shelter, int entrenchment) {
    return Need(view.GetFaction().CreateGroup(view, NewUID, Posture::Defensive, shelter, entrenchment, kind, GenName),
                "new group");
}

TUnit& RaiseUnit(TGroup& group, int unitDefUID) {
    TUnit& unit = Need(group.CreateUnit(unitDefUID), "new unit");
    unit.Reinforce();
    group.Update(UpdateLevel::Full);
    GameSim->Regions->Update(group.StartSubSpace);
    return unit;
}

int InfluenceOfCommander(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return commander ? commander->GetLeaderRank() * Round((200 - std::min(100, commander->GetSeniority())) / 100.0) : 0;
}

void DismissUnit(TUnit& unit) {
    TGroup& group = Need(unit.GetParentGroup(), "group of the unit");
    group.RemoveUnit(unit);
    if (RemoveIfEmpty(group)) return;
    group.Update(UpdateLevel::Full);
    GameSim->Regions->Update(group.StartSubSpace);
}

void JoinSortie(TGroup& group) {
    if (!group.HasSpecOrder(SpecialOrder::Sortie) || !ViewOf(group).HasFieldLandGroup(Posture::Offensive)) return;
    // He may have made peace, or marched off.
    if (!GameSim->Regions->HasHostileTroops(group.FactionUID, group.StartSubSpace)) return;
    group.SetSpecOrder(SpecialOrder::Sortie, false);
    group.SetInStructure(false);
    group.SetPosture(Posture::Offensive);
}

bool RepairRailway(TRegionCmn& region) {
    if (!region.HasBrokenRailway()) return false;
    region.TransportLvl -= Transport::Destroyed;
    return true;
}

void ChangeStanding(TFaction& faction, int victoryPoints, int vpStat, int morale, int moraleStat) {
    faction.SetVP(faction.GetVP() + victoryPoints);
    faction.SetMorale(faction.GetMorale() + morale);
    faction.History->Record(vpStat, victoryPoints);
    faction.History->Record(moraleStat, morale);
}

void BookStocks(TFaction& faction, int firstStat, int sign) {
    for (int merchandise = 0; merchandise < Merchandises.Count(); ++merchandise)
        faction.History->Record(firstStat + merchandise, sign * faction.GetResource(merchandise));
}

void TArrivals::Add(const TUnit& unit, int regionUID) {
    Regions.push_back(regionUID);
    Units.push_back(Concat(unit.UnitType, "&", unit.GetDisplayName()));
}

void TArrivals::TellOwner(TFaction& faction) const {
    if (!Regions.empty()) faction.Events->MakeRenforcementEvent(Regions, Units);
}
