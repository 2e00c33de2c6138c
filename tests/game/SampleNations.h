// The campaign "The Narrows" at a table of players, for the tests that show its civil rules at work in hosted turns.
#pragma once

#include "SampleTurns.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileNames.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

/// Every nation has a player. What a test does to one before Play counts only as far as its orders file can say it;
/// any other change to the world must be followed by Arrange.
class SampleNations : public SampleTurns {
protected:
    /// With this roll nothing happens that is left to chance, and fractions are dropped.
    static constexpr int Unlucky = 100;

    SampleNations() { Begin("Narrows"); }
    ~SampleNations() override { SetLoadedDice(nullptr); }

    void Begin(std::string_view scenario, std::string_view playerTag = "CDV") {
        StartScenario(scenario, playerTag);
        SeatPlayers();
        NoteForces();
    }

    /// Arranges, with the calendar moved to that date.
    static void ArrangeOn(std::string_view date) {
        GameSim->CurrentTurn = DateToTurn(date);
        Arrange();
    }

    /// All players hand in their orders, and the turn is hosted. Every die of 100 shows `percentile`, and every die of
    /// 10,000 `rare`; the others roll freely.
    void Play(int percentile = Unlucky, int rare = 10'000) {
        static int hundred, tenThousand;
        hundred = percentile;
        tenThousand = rare;
        for (TFaction* nation : *GameSim->Factions)
            if (!THost::WriteOrders(*nation)) throw TFault("No orders were written");
        SetLoadedDice([](int sides) {
            return sides == 100 ? hundred : sides == 10'000 ? tenThousand : Random(sides) + 1;
        });
        HostAndReopen();
    }

    static int Mer(std::string_view name) { return Id(Concat("mer", name)); }

    /// By its name on the first day: a force of one unit soon takes the name of that.
    TGroup* FindForce(std::string_view tag, std::string_view name) const {
        return Nation(tag).GetGroupByUID(ForceUIDs.at(Concat(tag, name)));
    }
    TGroup& Force(std::string_view tag, std::string_view name) const { return Need(FindForce(tag, name), "force"); }
    void NoteForces() {
        for (const TFaction* nation : *GameSim->Factions)
            for (const TGroup* group : nation->Groups)
                ForceUIDs[Concat(nation->GetTag(), group->GetName())] = group->UID;
    }

    /// The nation's messages with that key, as its player reads them.
    static Lines Told(std::string_view tag, std::string_view key) { return TextsOf(News(tag, key)); }
    static Lines Told(std::string_view tag, int messageType) { return TextsOf(News(tag, messageType)); }

    /// A figure of the nation's ledger for the turn just played.
    static int Booked(std::string_view tag, int stat) {
        return Nation(tag).History->GetOverTurnsData(stat, GameSim->CurrentTurn - 1);
    }

    static void Propose(std::string_view from, std::string_view to, std::string_view option) {
        Nation(from).CreatePlanObject(Nation(to), Id(Concat("dpl", option)));
    }

    /// Of a multiple-choice event, by the number of the answer.
    static void Answer(std::string_view tag, std::string_view question, int answer) {
        Nation(tag).ChangeComplexActorBuilt(Actor::MultipleChoice, {.SubType = std::string(question), .Count = answer});
    }

    /// Takes a regional decision that the game offers there.
    static void Decide(std::string_view tag, std::string_view decision, std::string_view region) {
        const int uid = Id(Concat("rgd", decision)), turn = GameSim->CurrentTurn;
        TFaction& nation = Nation(tag);
        nation.UpdateBalance();
        EXPECT_GT(nation.GetDecisionsLeft(uid), 0) << decision;
        EXPECT_EQ(nation.CanTakeRegionDecision(Rgn(region), uid, turn, DecisionCheck::NewRequest), DecisionCode::Valid)
            << decision;
        nation.AddTakenDecision(Rgn(region), uid, turn);
    }

    /// Gone from the game itself, since orders make nobody vanish.
    void Disband(std::string_view tag, std::string_view force) const {
        Nation(tag).KillGroup(Force(tag, force), KillWhen::Always);
        Arrange();
    }

    /// All forces there are gone.
    static void Clear(std::string_view place) {
        for (TGroup* group : TListGroups(Region(place).Groups))
            group->GetFaction()->KillGroup(*group, KillWhen::Always);
    }
    static void Conquer(std::string_view tag, std::string_view town) {
        TRegionCmn& region = Region(town);
        Clear(town);
        GameSim->Regions->TransferRegion(Nation(tag), *region.Owner, region.UID, {.WithStructures = true});
        Own(tag, region.UID);
    }

    static int Occurrences(std::string_view event) {
        const TEventState* state = GameSim->EventStates->FindByName(event);
        return state ? state->Occurences : 0;
    }

private:
    std::map<std::string, int> ForceUIDs;
};
