// Starting the servers and talking to them behind the game's back.
#include "online/Servers.h"

#include "foundation/texts/UText.h"

#include <fstream>
#include <poll.h>

const Servers& Servers::Get() {
    static const Servers servers;
    return servers;
}

/// They end when this program closes their input, or dies.
Servers::Servers()
    : Script(popen(Concat("exec /usr/bin/python3 '", (SourceDir() / "tests/online/servers.py").string(), "' '",
                          Files.Path().string(), "' '", (SourceDir() / "docs/multiplayer.sql").string(), "'")
                       .c_str(),
                   "we"),
             pclose) {
    constexpr int pause = 20, minute = 60'000;
    pollfd input{fileno(Script.get()), 0, 0}; // has an error once nobody reads it
    for (int waited = 0; !Files.Has("ports"); waited += pause)
        if (poll(&input, 1, pause) > 0 || waited > minute) throw std::runtime_error("The servers do not start");
    std::ifstream ports(Files.Path() / "ports");
    std::string name;
    for (int port = 0; ports >> name >> port;) Ports[name] = port;
}

std::string Servers::Settings(const std::string& more) const {
    return Concat(more, "\r\nsysSimpleUpdate = 0\r\nsysCertificates = ", Trusted(),
                  "\r\nsysVersionsURL = ", Address("versions.xml"),
                  "\r\nMPSqlServer = localhost\r\nMPSqlPort = ", Port("sql"),
                  "\r\nMPSqlDatabase = zek\r\nMPSqlAccount = game\r\nMPSqlPassword = ", SqlPassword,
                  "\r\nMPFtpServer = localhost\r\nMPFtpPort = ", Port("ftp"),
                  "\r\nMPFtpAccount = game\r\nMPFtpPassword = ", FtpPassword);
}

std::string Servers::Sql(const std::string& statements) const {
    Files.Write("own.sql", statements);
    const std::string folder = Files.Path();
    const std::string command = Concat("mariadb --no-defaults --default-character-set=utf8mb4 --socket='", folder,
                                       "/socket' --user=admin --skip-ssl --batch --skip-column-names zek <'", folder,
                                       "/own.sql' >'", folder, "/rows' 2>&1");
    const bool done = std::system(command.c_str()) == 0;
    const std::string rows = Files.Read("rows");
    if (!done) throw std::runtime_error(rows);
    return rows;
}

std::string Servers::Publish(const std::string& name, std::string_view text) const {
    Files.Write("web/" + name, text);
    return Address(name);
}

std::string Servers::Address(const std::string& page) const {
    return Concat("https://localhost:", Port("https"), "/", page);
}
