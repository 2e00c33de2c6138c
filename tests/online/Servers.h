// The servers of tests/online/servers.py. They start with the first test that asks for them and end with the program.
#pragma once

#include "support/Support.h"

#include "platform/net/Server.h"

class Servers {
public:
    static const Servers& Get();

    /// Its accounts, "game" in the database and on the FTP server, and who has certified them. "localhost" is the name
    /// in the certificate.
    static constexpr const char *SqlPassword = "Sesame-1", *FtpPassword = "Sesame-2";
    std::string Trusted() const { return Files.GamePath("trusted.pem"); }
    std::string Stranger() const { return Files.GamePath("stranger.pem"); }
    int Port(const std::string& name) const { return Ports.at(name); }

    /// The settings of a player who knows all servers. Of two lines with one key the first counts, so `more` comes
    /// first.
    std::string Settings(const std::string& more = {}) const;

    /// Runs statements as the owner of the database "zek". Gives the rows, with tabs between the columns.
    std::string Sql(const std::string& statements) const;
    /// Puts a page on the HTTPS server.
    std::string Publish(const std::string& name, std::string_view text) const;
    std::string Address(const std::string& page) const;

    /// What the servers keep: "statements" (of the database), "ftp", and what each trap was told.
    const TempFolder Files;

private:
    Servers();
    std::unique_ptr<FILE, int (*)(FILE*)> Script;
    std::map<std::string, int> Ports;
};
