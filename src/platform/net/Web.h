// Pages from the web, and logging in to FTP servers. All of it is encrypted, and the certificates are checked.
#pragma once

#include "platform/net/Server.h"

#include <optional>
#include <string_view>
#include <vector>

namespace platform {

/// From an https address; the server may only send on to others of that kind. Nothing when it is longer than `limit`
/// bytes, or anything fails.
std::optional<std::string> FetchPage(const std::string& address, const std::string& certificates, std::size_t limit);

/// Texts are those of the server, in the game's code page.
struct FtpLogin {
    bool Connected = false, LoggedIn = false;
    std::vector<std::string> Replies{}; ///< each begins with its code
    std::string Folder{};
    int Error = 0;
    std::string ErrorText{};
};
/// Logs in, asks for the folder, and ends the session.
FtpLogin TryFtpLogin(const Server& server);

} // namespace platform
