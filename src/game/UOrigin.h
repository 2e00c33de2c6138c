// Where files come from: the game that they belong to, the data that they were made with, and whose they are.
#pragma once

#include "foundation/UTypes.h"

/// Of the files in GameData by which the rules go. Whoever plays with other ones sees other prices and strengths.
const std::string& DigestOfData();

/// Tells games apart, also those of one scenario.
std::string NewGameID();

/// Of the game in play. A guest may have one of his own under the same name: that is another. A damaged file is the
/// host's to refuse.
enum class FileOnDisk { Missing, OfThisTurn, OfAnotherTurn };
FileOnDisk FindFileOfGame(std::string_view path);

/// Whoever has the host file of the game in play ends its turns; all others are guests.
bool IsHostedHere();

/// Adds to the text of an orders file what ReadOrigin finds there. The lock is that by which the host will judge them.
std::string SealOrders(std::string orders, std::string_view lock);

struct TOrdersOrigin {
    std::string GameID, HostingID, DataDigest; ///< empty in an older file
    std::string Text, Signature;               ///< the second proves that whoever wrote the first knows the password

    bool IsSignedFor(std::string_view lock) const;
};
TOrdersOrigin ReadOrigin(LineSpan orders);
