// Noticing orders that were given since the last save, and asking about them.
#include "commands/game/UUnsavedOrders.h"

#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "host/UOrdersFiles.h"
#include "settings/USettings.h"

namespace {

std::optional<std::size_t> SavedOrders;

bool CanHoldOrders() {
    return GameSim->GameLoaded && GameSim->GameInProgress && GameSim->PlayerFaction && !EditorMode &&
           GameSim->GameFileKind == GameFile::Turn && !GameSim->Host->Hosting;
}

/// To look elsewhere is no order, and a password is none.
std::size_t FingerprintOfOrders() {
    TFaction& player = *GameSim->PlayerFaction;
    const ScopedValue kind(GameSim->GameFileKind, GameFile::None); // so that it does not take over the view
    const ScopedValue viewX(player.Seat.ViewX, 0), viewY(player.Seat.ViewY, 0);
    const ScopedValue password(Password, {}), stored(player.Slots[Slot::GamePassword], {});
    std::string text = OrdersText(player);
    constexpr std::string_view strength = "#CbtPower#"; // which is worked out anew now and then
    for (std::size_t at = text.find(strength); at != text.npos; at = text.find(strength, at))
        text.erase(at, text.find('\n', at) - at);
    return std::hash<std::string>()(text);
}

} // namespace

void NoteSavedOrders() {
    if (CanHoldOrders()) SavedOrders = FingerprintOfOrders();
}

void NoteLoadedOrders() {
    if (!SavedOrders) NoteSavedOrders();
}

void ForgetSavedOrders() {
    SavedOrders.reset();
}

bool HasUnsavedOrders() {
    return SavedOrders && CanHoldOrders() && FingerprintOfOrders() != *SavedOrders;
}

bool MayLeaveGame() {
    if (!HasUnsavedOrders()) return true;
    using enum DialogButton;
    const std::string& game = GameSim->GameFilePath;
    const std::string question =
        FormatLocal(GetLocalString("strAskToSaveOrders"), {TitleOfGame(game, GameSim->ReadScenInfos(game))});
    const DialogButton answer = ZekMessageDlg(question, DialogType::Confirmation, {Yes, No, Cancel});
    return answer == No || (answer == Yes && GameSim->OnSaveGame());
}
