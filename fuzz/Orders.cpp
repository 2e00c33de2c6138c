// Orders files. Whatever a player sends is refused before the hosting begins, or the turn is hosted and the game goes
// on.
#include "game/UGameFile.h"
#include "host/UHost.h"
#include "host/UOrdersFiles.h"
#include "platform/FileSystem.h"
#include "support/Games.h"
#include "support/LineMutator.h"
#include "support/Sample.h"

using namespace fuzz;

namespace {

/// The start tag and the sender's UID.
constexpr std::size_t KeptLines = 2;

std::string HostText;

std::string OrdersOf(TFaction& faction) {
    if (!THost::WriteOrders(faction)) Fail("The orders were not written.");
    return ReadBytes(platform::RealPath(THost::GetOrdersPath(faction)));
}

/// What the computer would order for each nation, as a player's orders.
void WriteSeeds() {
    const TFreshGame fresh;
    const ScopedValue allAI(AllAI, true);
    if (!LoadAsHost(HostText) || !GameSim->Host->LoadHostFile()) Fail("The computer gave no orders.");
    for (TFaction* faction : *GameSim->Factions) {
        faction->AILevel = PlayedBy::Human;
        if (faction->Groups.IsEmpty()) continue;
        AddSeed(faction->GetTag(), OrdersOf(*faction));
        GiveRareOrders(*faction);
        if (faction->IsActive()) AddSeed(faction->GetTag() + "Rare", OrdersOf(*faction));
    }
}

TFaction& SenderOf(std::string_view orders) {
    TFaction* named = GameSim->Factions->GetFactionByUID(TFaction::PeekBlockUID(TTextLines(std::string(orders))));
    return named ? *named : *GameSim->PlayerFaction;
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    StartSample();
    {
        const TFreshGame fresh;
        PlayScenario("Narrows", 1);
        // Their proposals wait for an answer.
        for (const char* tag : {"CDV", "STU"}) GiveRareOrders(*GameSim->Factions->GetFactionByTag(tag));
        if (!HostTurn(Days::All)) Fail("The sample was not hosted.");
        BringArmiesTogether();
        HostText = ShortGameText();
    }
    WriteSeedsIfAsked(WriteSeeds);
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned seed) {
    return MutateLines(data, size, maxSize, seed, KeptLines);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view orders = AsText(data, size);
    TChoices choices(orders);
    const TFreshGame fresh;
    if (!LoadAsHost(HostText)) Fail("The game did not load.");
    TFaction& sender = SenderOf(orders);
    const std::string path = THost::GetOrdersPath(sender);
    WriteBytes(platform::RealPath(path), orders);
    if (ReadWholeOrders(path, sender).Fit == OrdersFit::Unusable) return 0;

    if (choices.OneIn(16)) {
        // A player's own program reads them back.
        GameSim->PlayerFaction = &sender;
        if (GameSim->LoadPlayerOrders(path)) GameSim->OnSaveGame();
        if (!LoadAsHost(HostText)) Fail("The game did not load.");
    }
    const ScopedValue strict(CriticalLinesAreFindings, true);
    {
        const ScopedValue computer(AIActivated, false), replays(inoReplay, choices.OneIn(8));
        const ScopedValue oneFileForAll(sysNFS, !choices.OneIn(8));
        if (!HostTurn(choices.OneIn(3) ? Days::All : Days::FirstAndLast)) Fail("The orders stopped the turn.");
    }
    if (choices.OneIn(3)) {
        const ScopedValue allAI(AllAI, true);
        if (!HostTurn(Days::FirstAndLast)) Fail("The orders stopped the next turn.");
    }
    return 0;
}
