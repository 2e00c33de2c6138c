// Telling games and data apart, and proving whose orders are.
#include "game/UOrigin.h"

#include "foundation/files/UBlockText.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UPasswords.h"
#include "platform/Clock.h"
#include "platform/Digest.h"
#include "platform/Passwords.h"
#include "settings/USettings.h"

namespace {

constexpr std::string_view Tag = "Orders", EndOfOrders = "{/Faction}";
constexpr std::size_t LinesBeforeSignature = 3; ///< the tag, the game with its hosting, and the data

/// A file may be indented anew on its way, and get other line ends.
std::string TextToSign(LineSpan lines) {
    std::string text;
    for (std::string_view line : lines) {
        text += Trim(line);
        text += '\n';
    }
    return text;
}

/// Everybody may change how his game looks.
bool IsOnlyForLooks(std::string_view path) {
    return path.starts_with(DoodadsFolder) || path.starts_with(ParticlesFolder) ||
           ExtractFileName(path).starts_with("Fonts") || SameText(ExtractFileExt(path), ".Cached");
}

std::string DigestFiles() {
    std::string digests;
    for (const std::string& path : FindFiles(JoinPath(GameDataFolder, "*"), Recurse::Yes)) {
        if (IsOnlyForLooks(path)) continue;
        std::string bytes = ReadFileBytes(path).value_or("");
        std::erase(bytes, '\r');
        digests += Concat(LowerCase(path.substr(GameDataFolder.size())), '|', platform::Md5Hex(bytes), '\n');
    }
    return platform::Md5Hex(digests);
}

/// Older games can only be told apart by their seeds.
bool IsGameInPlay(LineSpan lines) {
    const TGameSim& game = *GameSim;
    if (!game.GameID.empty()) return lines[HeaderLine::GameID] == game.GameID;
    return RenewSeed || IntOfLine(lines, HeaderLine::Seed, 0) == game.Seed;
}

/// A turn that was hosted again is another one.
bool IsTurnInPlay(LineSpan lines) {
    const TGameSim& game = *GameSim;
    return IntOfLine(lines, HeaderLine::CurrentTurn) == game.CurrentTurn &&
           (game.HostingID.empty() || lines[HeaderLine::HostingID] == game.HostingID);
}

} // namespace

const std::string& DigestOfData() {
    static std::string folder, digest;
    if (std::exchange(folder, GameDataFolder) != GameDataFolder) digest = DigestFiles();
    return digest;
}

std::string NewGameID() {
    return platform::Md5Hex(Concat(GameSim->Seed, '|', platform::Now(), '|', platform::Milliseconds()));
}

FileOnDisk FindFileOfGame(std::string_view path) {
    if (!FileExists(path)) return FileOnDisk::Missing;
    const TTextLines lines = ReadGameHeader(path);
    if (lines.size() == 0) return FileOnDisk::OfThisTurn;
    if (!IsGameInPlay(lines)) return FileOnDisk::Missing;
    return IsTurnInPlay(lines) ? FileOnDisk::OfThisTurn : FileOnDisk::OfAnotherTurn;
}

bool IsHostedHere() {
    return FindFileOfGame(GameSim->GetHostFilePath()) != FileOnDisk::Missing;
}

std::string SealOrders(std::string orders, std::string_view lock) {
    const std::size_t end = orders.rfind(EndOfOrders);
    if (end == orders.npos) return orders;
    TBlockWriter seal;
    seal.Begin(Tag);
    seal.Texts(Concat(GameSim->GameID, '|', GameSim->HostingID), DigestOfData());
    const std::string text = TextToSign(TTextLines(orders.substr(0, end) + seal.Bytes()));
    if (const std::string key = FindOwnKey(lock); !key.empty()) seal.Line(platform::Sign(text, key));
    seal.End(Tag);
    orders.insert(end, seal.Bytes());
    return orders;
}

TOrdersOrigin ReadOrigin(LineSpan orders) {
    const std::vector<LineSpan> blocks = FindBlocks(orders, Tag);
    // Whatever comes behind it would not be signed.
    if (blocks.empty() || blocks.front().size() <= LinesBeforeSignature ||
        blocks.front().data() + blocks.front().size() + 1 != orders.data() + orders.size())
        return {};
    const LineSpan block = blocks.front();
    TOrdersOrigin origin;
    std::string game;
    TBlockReader(block).Texts(game, origin.DataDigest);
    origin.GameID = GetField(game, 1);
    origin.HostingID = GetField(game, 2);
    origin.Text = TextToSign(orders.first(orders.size() - 1 - block.size() + LinesBeforeSignature));
    origin.Signature = Trim(block[LinesBeforeSignature]);
    return origin;
}

bool TOrdersOrigin::IsSignedFor(std::string_view lock) const {
    return lock.empty() || platform::IsSigned(Text, Signature, lock);
}
