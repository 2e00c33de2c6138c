// The indexes and the values worked out on first use only save time: the computer's turns do not depend on them.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

#include <functional>
#include <map>

namespace {

/// The host lets the display handle its messages after every phase.
class TAfterEveryPhase : public TDisplay {
public:
    explicit TAfterEveryPhase(std::function<void()> action) : Action(std::move(action)) { SetDisplay(this); }
    ~TAfterEveryPhase() override { SetDisplay(nullptr); }
    void ProcessMessages() override {
        if (!testing::Test::HasFailure()) Action();
    }

private:
    std::function<void()> Action;
};

class Shortcuts : public World {
protected:
    /// Gives the saved game.
    std::string PlayCampaign(std::function<void()> afterEveryPhase) {
        constexpr int Turns = 16; // long enough for a war to end
        StartScenario("Narrows");
        AIActivated = AllAI = true;
        GameSim->Seed = 10001;
        {
            ScopedValue asHost(GameSim->GameFileKind, GameFile::Host);
            EXPECT_TRUE(GameSim->Host->GenerateTurnFiles(ExtractFileDir(GameSim->GameFilePath)));
        }
        const TAfterEveryPhase display(std::move(afterEveryPhase));
        for (int turn = 0; turn < Turns; ++turn) EXPECT_TRUE(HostTurn());
        return SavedGameText();
    }
};

/// Asks for every UID that was ever in `groups` or `units`: what has left the game must not be found any more.
void CheckForceIndexes(std::map<int, const TGroup*>& groups, std::map<int, const TUnit*>& units) {
    for (auto& [uid, group] : groups) group = nullptr;
    for (auto& [uid, unit] : units) unit = nullptr;
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups) {
            groups[group->UID] = group;
            for (const TUnit* unit : group->Units) units[unit->UID] = unit;
        }
    for (const auto& [uid, group] : groups) ASSERT_EQ(GameSim->Factions->GetGroupByUID(uid), group) << uid;
    for (const auto& [uid, unit] : units) ASSERT_EQ(GameSim->Factions->GetUnitByUID(uid), unit) << uid;
}

void CheckTreatyIndex(int from, int to) {
    const TDiploObjectList& objects = *GameSim->DiploObjects;
    for (unsigned bit = 1; bit <= static_cast<unsigned>(DiploTrait::GiveSupplyRight); bit <<= 1) {
        const bool held = AnyWhere(objects, [&](const TDiploObject& object) {
            return object.FromFactionUID == from && object.ToFactionUID == to && object.Has(DiploTrait{bit});
        });
        ASSERT_EQ(objects.Holds(from, to, DiploTrait{bit}), held) << from << " to " << to << ", trait " << bit;
    }
}

void CheckViewIndex(const TListRegions& views) {
    for (int region = 0; region < RegionDefs.Count(); ++region)
        ASSERT_EQ(views.Find(region), FirstWhere(views, [&](const TRegion& view) { return view.UID == region; }));
}

void ForgetWhatWasWorkedOut() {
    for (TRegionDef* def : RegionDefs) def->RegionListCache = {};
    if (GameSim->DiploObjects->HasLookup()) {
        GameSim->DiploObjects->SetLookup(DiploLookup::No);
        GameSim->DiploObjects->SetLookup(DiploLookup::Yes);
    }
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups) group->CalcTransportLoads();
}

} // namespace

TEST_F(Shortcuts, EveryIndexFindsWhatASearchFinds) {
    std::map<int, const TGroup*> groups;
    std::map<int, const TUnit*> units;
    PlayCampaign([&] {
        CheckForceIndexes(groups, units);
        for (TFaction* faction : *GameSim->Factions) {
            ASSERT_EQ(GameSim->Factions->GetFactionByUID(faction->UID), faction);
            CheckViewIndex(*faction->Regions);
            for (const TFaction* other : *GameSim->Factions) CheckTreatyIndex(faction->UID, other->UID);
        }
        for (const TEventState* state : GameSim->EventStates->Items())
            ASSERT_EQ(GameSim->EventStates->FindByName(state->Name), state);
    });
    EXPECT_TRUE(std::any_of(groups.begin(), groups.end(), [](const auto& entry) { return !entry.second; }));
}

TEST_F(Shortcuts, ForgettingThemAfterEveryPhaseGivesTheSameGame) {
    const std::string remembering = PlayCampaign([] {});
    EXPECT_TRUE(PlayCampaign(ForgetWhatWasWorkedOut) == remembering);
}
