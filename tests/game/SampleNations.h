// The campaign "The Narrows" at a table of players, for the tests that show its civil rules at work in hosted turns.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/UGameEvent.h"
#include "forces/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/UDice.h"
#include "foundation/UFileNames.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/URegion.h"
#include "world/URegionCommon.h"

/// What a test does to a nation before Play are its player's orders. All else must be followed by Arrange.
class SampleNations : public World {
protected:
    /// With this roll nothing happens that is left to chance, and fractions are dropped.
    static constexpr int Unlucky = 100;

    SampleNations() {
        StartScenario("Narrows");
        for (const char* tag : {"STU", "ORM", "MRV"}) Nation(tag).AILevel = PlayedBy::Human;
        Arrange();
    }
    ~SampleNations() override { SetLoadedDice(nullptr); }

    /// The world as it stands becomes the game on disk, and is loaded from there.
    static void Arrange() {
        const std::string turnFile = GameSim->GameFilePath;
        GameSim->GameFileKind = GameFile::Host;
        if (!GameSim->Host->GenerateTurnFiles(ExtractFileDir(turnFile)) || !GameSim->OnLoadGame_FilePicked(turnFile))
            throw TFault("The game was not stored");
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
            if (!nation->IsComputerPlayer() && !THost::WriteOrders(*nation)) throw TFault("No orders were written");
        SetLoadedDice([](int sides) {
            return sides == 100 ? hundred : sides == 10'000 ? tenThousand : Random(sides) + 1;
        });
        const bool hosted = HostTurn();
        SetLoadedDice(nullptr);
        if (!hosted || !GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)))
            throw TFault("The turn was not hosted");
    }

    static TRegionCmn& Region(std::string_view name) { return GameSim->Regions->GetItem(Rgn(name)); }
    static TRegion& View(std::string_view tag, std::string_view region) { return Nation(tag).Regions->At(Rgn(region)); }
    static int Mer(std::string_view name) { return Id(Concat("mer", name)); }

    static TGroup* FindForce(std::string_view tag, std::string_view name) {
        for (TGroup* group : Nation(tag).Groups)
            if (group->GetName() == name) return group;
        return nullptr;
    }
    static TGroup& Force(std::string_view tag, std::string_view name) { return Need(FindForce(tag, name), "force"); }

    /// The nation's messages with that key, as its player reads them.
    static Lines Told(std::string_view tag, std::string_view key) {
        Lines texts;
        for (const TGameEvent* message : *Nation(tag).Events)
            if (message->Title == key) texts.push_back(message->GetDisplayText());
        return texts;
    }
    static Lines Told(std::string_view tag, int messageType) {
        Lines texts;
        for (const TGameEvent* message : *Nation(tag).Events)
            if (message->SubType == messageType) texts.push_back(message->GetDisplayText());
        return texts;
    }

    static int Occurrences(std::string_view event) {
        const TEventState* state = GameSim->EventStates->FindByName(event);
        return state ? state->Occurences : 0;
    }
};
