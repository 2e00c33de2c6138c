// Orders files: each holds the block of one faction as its player left it. They come from other people's machines.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/UUIDs.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

/// Nothing is left of a request that could not be read.
bool ReadRequest(TFactions& requests, LineSpan block) {
    ScopedValue frozen(GameUIDFrozen, true);
    ScopedValue lookups(GameSim->CurrentFactions, &requests);
    TFaction* request = requests.CreateEmpty(NoUID);
    request->IsRequest = true;
    if (request->UnSerialize(block)) return true;
    requests.Delete(requests.IndexOf(request));
    return false;
}

/// The computer's orders need no file, and no checks.
bool ReadHandedInOrders(TFactions& requests, const TFaction& faction, std::string ofComputer) {
    if (!ofComputer.empty()) return ReadRequest(requests, TTextLines(std::move(ofComputer)));
    const std::string path = THost::GetOrdersPath(faction);
    const TOrders orders = ReadOrders(path, faction);
    if (orders.Fit == OrdersFit::Missing || orders.Fit == OrdersFit::OtherTurn) return false;
    const bool isUsable = orders.Fit == OrdersFit::Good || orders.Fit == OrdersFit::OfComputer;
    if (isUsable && ReadRequest(requests, WithoutBlankEnds(orders.Lines))) return true;
    LogMsg(
        {"THost.PreHostProcess", "Orders file is damaged or not this faction's, and is ignored:", path, orders.Fault},
        Error);
    return false;
}

void CopyAsRequest(THost& host, TFaction& faction) {
    ScopedValue current(host.CurrentFactionUID, faction.UID);
    TBlockWriter out;
    faction.Serialize(out);
    if (!ReadRequest(*host.RequestFactions, TTextLines(out.TakeBytes())))
        throw TFault("Unable to copy the faction " + faction.GetTag());
}

} // namespace

void THost::ReadOrdersFiles() {
    RequestFactions->Clear();
    const OnExit spent([this] { ComputerOrders.clear(); });
    for (TFaction* faction : *GameSim->Factions) {
        if (!ReadHandedInOrders(*RequestFactions, *faction, std::move(ComputerOrders[faction->UID])))
            CopyAsRequest(*this, *faction);
        // This is how a player hands his faction to the computer.
        const int level = RequestFactions->Get(RequestFactions->Count() - 1)->AILevel;
        if (level >= PlayedBy::Human && level <= PlayedBy::VeryHardAI) faction->AILevel = level;
        Display().ProcessMessages();
    }
}

std::string THost::GetOrdersPath(const TFaction& faction) {
    return JoinPath(ExtractFileDir(GameSim->GameFilePath), GetOrderFileName(GameSim->GameFilePath, faction.GetTag()));
}

bool THost::HasOrders(const TFaction& faction) {
    return ReadOrders(GetOrdersPath(faction), faction).Fit == OrdersFit::Good;
}

namespace {

std::string OrdersText(TFaction& faction) {
    ScopedValue asRequest(faction.IsRequest, true);
    TBlockWriter out;
    faction.Serialize(out);
    return out.TakeBytes();
}

} // namespace

bool THost::WriteOrders(TFaction& faction) {
    return WriteGameFile(GetOrdersPath(faction), OrdersText(faction), UsualWrapping());
}

bool THost::WriteComputerOrders(TFaction& faction) {
    const std::string path = GetOrdersPath(faction);
    const std::string& text = ComputerOrders[faction.UID] = OrdersText(faction);
    return ReadOrders(path, faction).AreOfPerson() || WriteGameFile(path, text, UsualWrapping());
}
