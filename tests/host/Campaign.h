// Two neighbours at war, for the tests of the military phases.
#pragma once

#include "host/military/UMilitaryPhase.h"
#include "support/world/World.h"

#include <deque>

class Campaign : public World {
protected:
    Campaign() {
        SettleNations();
        DeclareWar("CDV", "MRV");
        Host().Hosting = true;
        Host().Day = 1;
    }
    ~Campaign() override { SetLoadedDice(nullptr); }

    static THost& Host() { return *GameSim->Host; }
    static TRegion& View(std::string_view tag, int region) { return Nation(tag).Regions->At(region); }
    static TRegionCmn& Record(int region) { return GameSim->Regions->GetItem(region); }

    static void Send(TGroup& group, int region) {
        ASSERT_TRUE(group.PathExists(region));
        group.SetDestination(region);
    }

    /// All phases of these days.
    static void PassDays(int first, int last) {
        for (Host().Day = first; Host().Day <= last; ++Host().Day)
            for (const TPhaseRow& phase : THost::PhasesOfADay()) ASSERT_TRUE(phase.Run(Host())) << phase.Label;
    }

    /// One phase on each of these days.
    static void Repeat(bool (THost::*phase)(), int first, int last) {
        for (Host().Day = first; Host().Day <= last; ++Host().Day) ASSERT_TRUE((Host().*phase)());
    }

    /// By their kind or title.
    static int CountMessages(std::string_view tag, auto which) { return ::CountMessages(Nation(tag), which); }

    /// The next dice show these numbers, and all later ones the last of them, as far as they have the sides.
    static void Roll(std::deque<int> numbers) {
        static std::deque<int> coming;
        coming = std::move(numbers);
        SetLoadedDice([](int sides) {
            const int number = coming.front();
            if (coming.size() > 1) coming.pop_front();
            return Clamp(number, 1, sides);
        });
    }

    /// Open plains side by side; Millbend has a town of Caldrevin's.
    const int Millbend = Rgn("Millbend"), Grainheart = Rgn("Grainheart"), Ferrygate = Rgn("Ferrygate");
};
