// What the tests that play the sample's scenarios turn by turn have in common.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/UGuard.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileNames.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

class SampleTurns : public World {
protected:
    /// Hosts the turn, takes away any loaded dice, and opens the new turn as its player would.
    void HostAndReopen() {
        const bool hosted = HostTurn();
        SetLoadedDice(nullptr);
        if (!hosted || !GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)))
            throw TFault("The turn was not hosted");
    }

    /// The world as it stands becomes the game on disk, and is loaded from there.
    static void Arrange() {
        const std::string turnFile = GameSim->GameFilePath;
        GameSim->GameFileKind = GameFile::Host;
        if (!GameSim->Host->GenerateTurnFiles(ExtractFileDir(turnFile)) || !GameSim->OnLoadGame_FilePicked(turnFile))
            throw TFault("The game was not stored");
    }

    /// Every nation gets a player, also those that nobody can choose.
    static void SeatPlayers() {
        for (TFaction* nation : *GameSim->Factions) nation->Seat.Inactive = 0;
        Arrange();
    }

    /// Goes back to a SavedGameText, to play the same turn in another way, or with other dice.
    static void Rewind(const std::string& game, std::optional<int> seed = std::nullopt) {
        if (!GameSim->UnSerialize(TTextLines(game))) throw TFault("The saved game did not load");
        if (seed) GameSim->Seed = *seed;
        Arrange();
    }

    // --- The nation's messages of the last turn played that have this subtype, or this title
    using Messages = std::vector<const TGameEvent*>;
    template <class Test>
    static Messages NewsWhere(std::string_view tag, Test test) {
        Messages found;
        for (const TGameEvent* message : *Nation(tag).Events)
            if (test(*message)) found.push_back(message);
        return found;
    }
    static Messages News(std::string_view tag, int subType) {
        return NewsWhere(tag, [&](const TGameEvent& message) { return message.SubType == subType; });
    }
    static Messages News(std::string_view tag, std::string_view title) {
        return NewsWhere(tag, [&](const TGameEvent& message) { return message.Title == title; });
    }
    /// As the player reads them.
    static Lines TextsOf(const Messages& messages) {
        Lines texts;
        for (const TGameEvent* message : messages) texts.push_back(message->GetDisplayText());
        return texts;
    }

    static TRegionCmn& Region(std::string_view name) { return GameSim->Regions->GetItem(Rgn(name)); }
    static TRegion& View(std::string_view tag, std::string_view region) { return Nation(tag).Regions->At(Rgn(region)); }
};
