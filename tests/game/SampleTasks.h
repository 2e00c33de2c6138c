// What "The Narrows" asks of a nation in its later years, for the tests that try out each task.
#pragma once

#include "SampleNations.h"

class SampleTasks : public SampleNations {
protected:
    explicit SampleTasks(std::string_view tag) : Tag(tag) { Begin("Narrows", tag); }

    static void RunEvents() {
        if (!GameSim->Host->CheckEvents()) throw TFault("The events have not run");
    }
    static void RunEventsOf(std::string_view date) {
        GameSim->CurrentTurn = DateToTurn(date);
        RunEvents();
    }

    struct TTask {
        std::string_view Asked, Date;
        std::function<void()> Before, Fulfil, Fail;
        std::string_view Done, Missed, Deadline;
        bool IsJudgedAtTheEnd = false;
    };
    static void Nothing() {}
    /// Each on its own, from the first day on.
    void TryOut(std::span<const TTask> tasks) const {
        RunEvents(); // a condition fails that asks for an event which was never reached
        const std::string firstDay = SavedGameText();
        for (const TTask& task : tasks) {
            SCOPED_TRACE(task.Asked);
            Rewind(firstDay);
            task.Before();
            const Lines others = ListTasks();
            RunEventsOf(task.Date);
            EXPECT_EQ(Occurrences(task.Asked), 1);
            Lines listed = ListTasks();
            std::erase_if(listed, [&](const std::string& title) { return Contains(others, title); });
            ASSERT_THAT(listed, testing::Not(IsEmpty()));
            const std::string asked = SavedGameText();

            task.Fulfil();
            task.IsJudgedAtTheEnd ? RunEventsOf(task.Deadline) : RunEvents();
            EXPECT_EQ(Occurrences(task.Done), 1);
            const auto isOpen = [&](const std::string& title) { return Contains(ListTasks(), title); };
            EXPECT_EQ(std::ranges::count_if(listed, isOpen), CountOf(listed) - 1);

            Rewind(asked);
            task.Fail();
            RunEventsOf(task.Deadline);
            EXPECT_EQ(Occurrences(task.Done), 0);
            EXPECT_EQ(Occurrences(task.Missed), 1);
        }
    }

    /// Out of the harbour, and there at once.
    void Post(std::string_view fleet, std::string_view sea) const { View(Tag, sea).MoveGroupInto(Force(Tag, fleet)); }

    static void LeaveToTheComputer(std::string_view tag) { Nation(tag).AILevel = PlayedBy::NormalAI; }
    /// The turn is hosted, and the computer plays the nations that are left to it.
    void PlayAgainstTheComputer() {
        for (TFaction* nation : *GameSim->Factions)
            if (!nation->IsComputerPlayer() && !THost::WriteOrders(*nation)) throw TFault("No orders were written");
        HostAndReopen();
    }

private:
    Lines ListTasks() const { return Nation(Tag).ListActorPoolTexts().Titles; }

    const std::string Tag;
};
