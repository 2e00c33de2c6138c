// Orders files: each holds the block of one faction as its player left it. They come from other people's machines, and
// whatever keeps one from being carried out is told before the hosting begins.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/UOrderChecks.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UOrigin.h"
#include "host/UHost.h"
#include "host/UOrdersFiles.h"
#include "host/UTurnDrafts.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"

namespace {

/// Nothing is left of a request that could not be read.
TFaction* ReadRequest(TFactions& requests, LineSpan block) {
    ScopedValue frozen(GameUIDFrozen, true);
    ScopedValue lookups(GameSim->CurrentFactions, &requests);
    TFaction* request = requests.CreateEmpty(NoUID);
    request->IsRequest = true;
    if (request->UnSerialize(block)) return request;
    requests.Delete(requests.IndexOf(request));
    return nullptr;
}

/// Orders are for the game as it stands, so everything that they name must be known here.
TOrders JudgeRequest(const TFaction& faction, const TFaction* request, std::string_view loss) {
    if (!loss.empty())
        return {OrdersFit::Unusable,
                {},
                FormatLocal(GetLocalString("strOrdersDontFitData"), {loss.substr(0, loss.size() - 1)})};
    if (!request || !HasReadableNames(*request)) return {OrdersFit::Unusable, {}, GetLocalString("strFileIsDamaged")};
    if (!KnowsTroopsOf(faction, *request)) return {OrdersFit::Unusable, {}, GetLocalString("strOrdersOfAnotherGame")};
    if (const TUnit* unit = FindMisplacedUnit(faction, *request))
        return {
            OrdersFit::OtherState, {}, FormatLocal(GetLocalString("strOrdersMisplaceUnit"), {unit->GetDisplayName()})};
    return {OrdersFit::Good, {}, {}};
}

/// Reads what a nation has handed in as one more request, and judges it by what that says. Only good orders stay there.
TOrders ReadAsRequest(TFactions& requests, std::string_view path, const TFaction& faction) {
    TOrders orders = ReadOrders(path, faction);
    if (orders.AreOfPerson() && !faction.IsOpenToPlayers() && &faction != GameSim->PlayerFaction)
        return {OrdersFit::InVain, {}, GetLocalString("strOrdersInVain")};
    if (orders.Fit != OrdersFit::Good) return orders;
    const TLossWatch watch;
    const ScopedValue loading(GameSim->Loading, true);
    const TFaction* request = ReadRequest(requests, WithoutBlankEnds(orders.Lines));
    TOrders verdict = JudgeRequest(faction, request, watch.GetLoss());
    if (verdict.Fit == OrdersFit::Good) return orders;
    if (request) requests.Delete(requests.IndexOf(request));
    return verdict;
}

std::string TellUnusable(const TFaction& faction, std::string_view path, std::string_view fault) {
    return FormatLocal(GetLocalString("strOrdersUnusable"), {faction.GetName(), Concat(ShownPath(path), " ", fault)});
}

/// The computer's orders need no file, and no checks.
bool ReadHandedInOrders(TFactions& requests, const TFaction& faction, std::string ofComputer, bool& isLost) {
    if (!ofComputer.empty()) return ReadRequest(requests, TTextLines(std::move(ofComputer)));
    const std::string path = THost::GetOrdersPath(faction);
    const TOrders orders = ReadAsRequest(requests, path, faction);
    if (orders.Fit != OrdersFit::Unusable) return orders.Fit == OrdersFit::Good;
    // It was sound when the hosting began.
    const std::string reason = TellUnusable(faction, path, orders.Fault);
    LogMsg({"THost.PreHostProcess", reason}, Error);
    isLost = !AllAI;
    if (isLost) NoteLoss(reason);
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

bool THost::ReadOrdersFiles() {
    bool isAnyLost = false;
    RequestFactions->Clear();
    const OnExit spent([this] { ComputerOrders.clear(); });
    for (TFaction* faction : *GameSim->Factions) {
        if (ComputerOrders[faction->UID].empty()) NoteOrdersFile(*faction);
        if (!ReadHandedInOrders(*RequestFactions, *faction, std::move(ComputerOrders[faction->UID]), isAnyLost))
            CopyAsRequest(*this, *faction);
        const TFaction& request = *RequestFactions->Get(RequestFactions->Count() - 1);
        // This is how a player hands his faction to the computer.
        const int level = request.AILevel;
        if (level >= PlayedBy::Human && level <= PlayedBy::VeryHardAI) faction->AILevel = level;
        // The new turn begins where he was.
        faction->Seat.ViewX = request.Seat.ViewX;
        faction->Seat.ViewY = request.Seat.ViewY;
        Display().ProcessMessages();
    }
    return !isAnyLost;
}

std::string THost::GetOrdersPath(const TFaction& faction) {
    return JoinPath(ExtractFileDir(GameSim->GameFilePath), GetOrderFileName(GameSim->GameFilePath, faction.GetTag()));
}

bool THost::HasOrders(const TFaction& faction) {
    return ReadWholeOrders(GetOrdersPath(faction), faction).Fit == OrdersFit::Good;
}

std::string OrdersText(TFaction& faction) {
    ScopedValue asRequest(faction.IsRequest, true);
    TBlockWriter out;
    faction.Serialize(out);
    return out.TakeBytes();
}

bool THost::WriteOrders(TFaction& faction) {
    const std::string lock = faction.Slots[Slot::GamePassword];
    // The text may order another one for the next turn.
    const ScopedValue ofThisTurn(faction.Slots[Slot::GamePassword], lock);
    return WriteGameFile(GetOrdersPath(faction), SealOrders(OrdersText(faction), lock), UsualWrapping());
}

bool THost::WriteComputerOrders(TFaction& faction) {
    const std::string path = GetOrdersPath(faction);
    std::string& text = ComputerOrders[faction.UID];
    text = OrdersText(faction);
    text.shrink_to_fit(); // there was room in it for a whole game, and many nations wait for the host
    if (ReadOrders(path, faction).AreOfPerson()) return true;
    const bool isWritten = WriteGameFile(path, text, UsualWrapping());
    if (isWritten) NoteOrdersFile(faction);
    return isWritten;
}

void THost::NoteOrdersFile(const TFaction& faction) {
    const std::string path = GetOrdersPath(faction);
    KnownOrders[path] = DigestOfFile(path);
}

void THost::DeleteComputerOrders() {
    for (const auto& [path, digest] : std::exchange(KnownOrders, {}))
        if (FileExists(path) && AreOrdersOfComputer(path)) DeleteFile(path);
}

TOrders ReadWholeOrders(std::string_view path, const TFaction& faction) {
    TFactions trial;
    return ReadAsRequest(trial, path, faction);
}

bool CanUseOrdersOfPlayer() {
    const TFaction* player = GameSim->PlayerFaction;
    if (!player || AllAI) return true;
    const std::string path = THost::GetOrdersPath(*player);
    const TOrders orders = ReadWholeOrders(path, *player);
    if (orders.Fit == OrdersFit::Good) return true;
    const std::string reason = TellUnusable(*player, path, orders.Fault);
    LogMsg({"THost.LoadHostFile", reason}, Error);
    NoteLoss(reason);
    return false;
}

// --- What keeps the host from beginning

namespace {

/// A browser calls the second of two downloads "Narrows~STU (1).ord", some mail programs add ".txt", and who has given
/// his game another name sends "Duel~STU.ord".
std::string FindOrdersUnderAnotherName(const TFaction& faction, std::string_view path) {
    const std::string own = ReadFileBytes(path).value_or("");
    const std::string anyName = Concat(StripLastExtension(THost::GetOrderFileName("*", faction.GetTag())), "*");
    for (const std::string& other : FindFiles(JoinPath(ExtractFileDir(path), anyName)))
        if (!SameText(other, path) && ContainsText(other, Concat(".", OrdersExt)) &&
            PeekOrdersTurn(other) == GameSim->CurrentTurn && ReadOrders(other, faction).AreOfPerson() &&
            ReadFileBytes(other) != own)
            return other;
    return {};
}

bool IsAwaited(const TFaction& faction) {
    const TGameSim& game = *GameSim;
    if (game.SkipOrdersCheck || game.IsTutorial || !AIActivated) return false;
    // Who ends his turn in the window has just saved them.
    if (&faction == game.PlayerFaction) return game.Host->Unattended;
    // One file for all is mostly a game without other players.
    return !faction.IsComputerPlayer() && (game.CurrentTurn != game.StartTurn || !sysNFS);
}

/// Whoever handed them in is not to lose them; empty when there are none, or all is well.
std::string FindFaultOfOrders(const TFaction& faction, std::string_view path, const TOrders& orders) {
    if (const std::string other = FindOrdersUnderAnotherName(faction, path); !other.empty())
        return FormatLocal(GetLocalString(FileExists(path) ? "strOrdersTwice" : "strOrdersUnderOtherName"),
                           {ShownPath(other), faction.GetName(), ExtractFileName(path)});
    if (orders.Fit != OrdersFit::Unusable) return {};
    return TellUnusable(faction, path, orders.Fault);
}

bool AreMissing(const TFaction& faction, const TOrders& orders) {
    // The computer has played for who joins late, and his first orders may have come too late.
    const bool areLate = orders.Fit == OrdersFit::OtherTurn || orders.Fit == OrdersFit::OtherState;
    const bool areAskedFor = areLate && !GameSim->SkipOrdersCheck && AIActivated;
    return orders.Fit != OrdersFit::Good && (areAskedFor || IsAwaited(faction));
}

/// A turn file does not tell the locks of others, but whoever hosts has the whole game.
void FetchLocks() {
    const TGameSim& game = *GameSim;
    if (game.GameFileKind != GameFile::Turn || sysNFS) return;
    const TTextLines lines = ReadGameFile(game.GetHostFilePath());
    for (LineSpan block : FindBlocks(lines, "Faction"))
        if (TFaction* faction = game.Factions->GetFactionByUID(TFaction::PeekBlockUID(block)))
            faction->Slots[Slot::GamePassword] = PeekLock(block);
}

} // namespace

TLateOrders FindLateOrders() {
    if (AllAI) return {};
    FetchLocks();
    Lines missing; // each nation with its file
    for (const TFaction* faction : *GameSim->Factions) {
        if (!faction->IsOpenToPlayers()) continue;
        const std::string path = THost::GetOrdersPath(*faction);
        const TOrders orders = ReadWholeOrders(path, *faction);
        if (std::string fault = FindFaultOfOrders(*faction, path, orders); !fault.empty())
            return {std::move(fault), true};
        if (AreMissing(*faction, orders))
            missing.push_back(
                FormatLocal(GetLocalString("strMissingOrders"), {faction->GetName(), ShownPath(path), orders.Fault}));
    }
    if (missing.empty()) return {};
    return {FormatLocal(GetLocalString("strNoOrdersYet"), {Join(missing, "; ")})};
}
