// Where a server is, and who asks.
#pragma once

#include <string>

namespace platform {

/// Texts in the game's code page.
struct Server {
    std::string Address;
    int Port = 0; ///< 0: the usual one
    std::string Account{}, Password{};
    /// A file with the certificates that are trusted; empty: those of the system.
    std::string Certificates{};
};

/// The file of Server::Certificates, for the libraries: platform/net/Web.cpp
std::string CertificatesFile(const std::string& certificates);

} // namespace platform
