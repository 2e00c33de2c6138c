// Putting troops aboard a fleet. Of a force that is too heavy, a balanced part goes: line units first, and with them
// their supplies, guns and leaders.
#include "ai/sea/UAINaval.h"

namespace {

bool BoardIfFits(TGroup& troops, TGroup& fleet) {
    return fleet.GetFreeTransportCapacity() >= troops.GetWeight() && fleet.AddGroup(troops, FreeEmpty::Yes);
}

bool BoardDetachment(TGroup& troops, TGroup& fleet) {
    TGroup* detachment = troops.Split({.LineCount = ldrCommandMaximaRank1,
                                       .LineKeep = 1,
                                       .ArtilleryCount = 1,
                                       .ArtilleryKeep = 1,
                                       .SupplyCount = 1,
                                       .SupplyKeep = 1});
    if (!detachment) return false;
    if (BoardIfFits(*detachment, fleet)) return true;
    troops.AddGroup(*detachment, FreeEmpty::Yes);
    return false;
}

/// Units drawn from the troops one by one, as long as they fit.
struct TBoardingParty {
    TGroup &Troops, &Party;
    int Room;

    bool Take(TUnit* unit) {
        if (!unit || unit->GetTotalWeight() > Room || !Party.AddUnit(*unit, UpdateLevel::Full)) return false;
        Room -= unit->GetTotalWeight();
        return true;
    }
    bool TakeLineUnit() { return Take(Troops.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::No)); }
    void TakeSupport(int subType) {
        Take(Troops.PickUnitOfSubTypes({subType}, SkipLoneLeaders::Yes, PickCriterion::Equal));
    }
    void TakeLeader(int rank) {
        Take(Troops.PickLeaderUnit(rank, {.ExcludeStackHQUnits = true, .Kind = ForceKind::Land}));
    }

    void TakeBrigade(int batteries, int seniorRank) {
        bool anyLineUnit = false;
        for (int draw = 0; draw < ldrCommandMaximaRank1; ++draw) anyLineUnit |= TakeLineUnit();
        if (!anyLineUnit) return;
        TakeSupport(SubType::Supply);
        for (int draw = 0; draw < batteries; ++draw) TakeSupport(SubType::Artillery);
        TakeLeader(1);
        if (Party.GetCommandSurplus() < 0 && Party.GetCommandNeed() < Party.GetCommandCap()) TakeLeader(seniorRank);
    }

    void Fill() {
        TakeBrigade(1, 2);
        TakeBrigade(ldrCommandMaximaRank1, 3);
        while (TakeLineUnit()) TakeSupport(SubType::Artillery);
    }
};

bool BoardUnitByUnit(TFaction& faction, TGroup& troops, TGroup& fleet) {
    TGroup& party = CreateGroupBeside(troops);
    TBoardingParty{troops, party, fleet.GetFreeTransportCapacity()}.Fill();
    if (!party.IsEmpty()) return fleet.AddGroup(party, FreeEmpty::Yes);
    faction.KillGroup(party);
    return false;
}

} // namespace

bool TAIEngine::LoadIntoFleet(TGroup& troops, TGroup& fleet) {
    if (troops.GetWeight() < 0) return false;
    TFaction& faction = Need(troops.GetFaction(), "faction of a group");
    bool loaded = BoardIfFits(troops, fleet);
    if (!loaded) {
        loaded = BoardDetachment(troops, fleet);
        if (!troops.IsEmpty()) loaded |= BoardUnitByUnit(faction, troops, fleet);
        if (troops.IsEmpty()) faction.KillGroup(troops);
    }
    GameSim->Regions->Update(fleet.StartSubSpace);
    return loaded;
}
