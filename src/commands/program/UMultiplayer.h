// The client of multiplayer games: the player's account, and who has handed in his orders, in an SQL database
// (docs/multiplayer.sql); and a login to the FTP server of the turn files.
#pragma once

#include "commands/program/UThreadTimer.h"
#include "foundation/UTypes.h"
#include "platform/net/Sql.h"

/// Off in the program, since nothing moves turn files yet. The tests turn it on before it starts.
inline bool MultiplayerMode = false;

class TZekSqlInterface {
public:
    /// Connects. Failures end in the log, and every question is answered with no.
    TZekSqlInterface();
    ~TZekSqlInterface();

    bool IsConnected() const { return Connected; }
    /// With a "?" for each value.
    std::optional<platform::SqlAnswer> RunQuery(const std::string& statement, const Lines& values);

    // --- Both are false without a connection
    /// Whether it is among the keys of a game, also as part of another key.
    static bool FindGameByKey(std::string_view key);
    static bool HasOrders(std::string_view userKey);

private:
    void KeepAlive();
    void LogLastError();
    bool Finds(const std::string& statement, std::string_view value);

    platform::SqlConnection Connection;
    bool Connected = false;
    TThreadTimer Timer;
};

/// The account of the player who is logged in.
class TZekMultiPlayerUser {
public:
    void Clear() { *this = {}; }
    /// False when there is none.
    bool LoadByEmail(std::string_view email);
    /// False when no row was written.
    bool Save() const;
    enum class Given { Password, Digest };
    bool CheckPassword(std::string_view text, Given given) const;
    /// By its column in the table; the last one is the moment of asking.
    std::string FieldText(int column) const;

    int ID = 0;
    bool Active = false;
    std::string Email{}, Password{}; ///< the password's MD5 digest
    double RegDate = 0, LastVisit = 0, TimeZone = 0;
    int Lang = 0;
    double BirthDate = 0;
    std::string FullName{}, Pseudonym{};
    int GamesPlayed = 0, GamesWon = 0, GamesLost = 0;
    std::string Country{};
    int Level = 0;
    Lines Keys{};
};

/// "ftp.log", begun anew for each session.
class TLogMsg {
public:
    TLogMsg();
    void Write(std::string_view text) const;

private:
    std::string Path;
};

class TZekFtpInterface {
public:
    /// Logs in once to see whether it works.
    TZekFtpInterface();
    bool IsReachable() const { return Reachable; }

private:
    TLogMsg Log;
    bool Reachable = false;
};

inline std::unique_ptr<TZekSqlInterface> ZekSql;
inline std::unique_ptr<TZekFtpInterface> ZekFtp;
inline TZekMultiPlayerUser ZekUser;

enum class RememberMe : bool { No, Yes };
/// The player is told why not.
bool LogIn(std::string_view email, std::string_view password, TZekMultiPlayerUser::Given given, RememberMe remember);
void LogOut();

enum class Parting { UnknownError, LoggedOut, NoServer, WrongPassword };
/// Says why, and drops the connections and the account. After an error the player is back in the main menu.
void MultiplayerShutdown(Parting reason);
