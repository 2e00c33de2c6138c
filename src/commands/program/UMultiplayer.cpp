// Talking to the servers of multiplayer games.
#include "commands/program/UMultiplayer.h"

#include "commands/states/UGameStates.h"
#include "foundation/display/UMessageDlg.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "platform/Clock.h"
#include "platform/Digest.h"
#include "platform/FileSystem.h"
#include "platform/net/Web.h"
#include "settings/UNetworkSettings.h"
#include "settings/USettings.h"

#include <chrono>

namespace {

using User = TZekMultiPlayerUser;

/// What a server sends must not make lines of its own in a log.
std::string OnOneLine(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string line;
    for (const char character : text) {
        const unsigned char code = character;
        if (code >= ' ' && code != 0x7F)
            line += character;
        else
            line += {'\\', 'x', digits[code >> 4], digits[code & 0xF]};
    }
    return line;
}

// --- The table of accounts

struct TColumn {
    const char* Name;
    std::variant<int User::*, bool User::*, double User::*, std::string User::*, Lines User::*> Field;
};

const TColumn Columns[] = {
    {"user_id", &User::ID},
    {"user_active", &User::Active},
    {"user_email", &User::Email},
    {"user_password", &User::Password},
    {"user_regdate", &User::RegDate},
    {"user_lastvisit", &User::LastVisit},
    {"user_timezone", &User::TimeZone},
    {"user_lang", &User::Lang},
    {"user_birthdate", &User::BirthDate},
    {"user_realname", &User::FullName},
    {"user_pseudo", &User::Pseudonym},
    {"user_playedgames", &User::GamesPlayed},
    {"user_wingames", &User::GamesWon},
    {"user_losedgames", &User::GamesLost},
    {"user_country", &User::Country},
    {"user_level", &User::Level},
    {"user_key_list", &User::Keys},
};
/// It is only written.
constexpr const char* LastConnection = "user_last_connection";

void Read(std::string_view text, int& field) {
    field = StrToIntDef(text, 0);
}
void Read(std::string_view text, bool& field) {
    field = StrToBool1(text);
}
void Read(std::string_view text, double& field) {
    field = ParseFloat(text).value_or(0);
}
void Read(std::string_view text, std::string& field) {
    field = text;
}
void Read(std::string_view text, Lines& field) {
    field = SplitToList(text);
}

std::string Write(int field) {
    return std::to_string(field);
}
std::string Write(bool field) {
    return std::string(BoolToStr1(field));
}
std::string Write(double field) {
    return FloatToStr(field);
}
std::string Write(const std::string& field) {
    return field;
}
std::string Write(const Lines& field) {
    return Join(field, "|");
}

/// Days since 30 December 1899, with fractions.
double GetMoment() {
    using namespace std::chrono;
    const platform::DateTime now = platform::LocalTime();
    const sys_days today = year(now.Year) / now.Month / now.Day, first = year(1899) / 12 / 30;
    constexpr double secondsPerDay = 86400;
    return (today - first).count() + (now.Hour * 3600 + now.Minute * 60 + now.Second) / secondsPerDay;
}

bool IsDigest(std::string_view text) {
    constexpr std::size_t length = 32;
    return text.size() == length && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

} // namespace

// --- The database

TZekSqlInterface::TZekSqlInterface() {
    LogMsg({"TZekSqlInterface", "Initializing MySQL DLL"});
    if (!Connection.IsReady()) {
        LogMsg({"TZekSqlInterface", "failed ro initialize libmysql.dll"}, Error);
        return;
    }
    LogMsg({"TZekSqlInterface", "libmysql.dll loaded"});
    if (MPSqlServer.empty()) {
        LogMsg({"TZekSqlInterface", "No server is set (MPSqlServer)"}, Error);
        return;
    }
    Connected =
        Connection.Connect({MPSqlServer, MPSqlPort, MPSqlAccount, MPSqlPassword, sysCertificates}, MPSqlDatabase);
    if (!Connected) {
        LogLastError();
        return;
    }
    LogMsg({"TZekSqlInterface", "SQL Connection Done"});
    constexpr int minute = 60000;
    Timer.Interval = minute;
    Timer.OnTimer = [this] { KeepAlive(); };
    Timer.SetEnabled(true);
}

TZekSqlInterface::~TZekSqlInterface() {
    LogMsg({"TZekSqlInterface", "Free MySQL DLL"});
}

void TZekSqlInterface::LogLastError() {
    const auto& [number, text] = Connection.LastFailure();
    LogMsg({"TZekSqlInterface", Concat("Error ", number, " : ", OnOneLine(text))}, Error);
    // A server that has gone is asked no more, and complained of once.
    if (Connection.IsReady()) return;
    Connected = false;
    Timer.SetEnabled(false);
}

std::optional<platform::SqlAnswer> TZekSqlInterface::RunQuery(const std::string& statement, const Lines& values) {
    if (!Connected) return std::nullopt;
    auto answer = Connection.Run(statement, values);
    if (!answer) LogLastError();
    return answer;
}

void TZekSqlInterface::KeepAlive() {
    constexpr int slow = 1000;
    const std::int64_t start = platform::Milliseconds();
    if (!Connection.Ping()) return LogLastError();
    if (const std::int64_t time = platform::Milliseconds() - start; time > slow)
        LogMsg({"TZekSqlInterface", Concat("Attention your internet connection is slow : ", time)}, Warning);
}

bool TZekSqlInterface::Finds(const std::string& statement, std::string_view value) {
    if (value.empty()) return false;
    const auto answer = RunQuery(statement, {std::string(value)});
    return answer && !answer->Rows.empty();
}

bool TZekSqlInterface::FindGameByKey(std::string_view key) {
    return ZekSql && ZekSql->Finds("SELECT 1 FROM zek_game_list WHERE LOCATE(?, list_keys) > 0 LIMIT 1", key);
}

bool TZekSqlInterface::HasOrders(std::string_view userKey) {
    return ZekSql && ZekSql->Finds("SELECT 1 FROM zek_ord_list WHERE userkey = ? LIMIT 1", userKey);
}

// --- The account

bool TZekMultiPlayerUser::LoadByEmail(std::string_view email) {
    const auto answer = ZekSql
                            ? ZekSql->RunQuery("SELECT * FROM zek_user_list WHERE user_email = ?", {std::string(email)})
                            : std::nullopt;
    if (!answer) return false;
    for (const platform::SqlAnswer::Row& row : answer->Rows) {
        if (row.size() < std::size(Columns)) {
            LogMsg({"TZekMultiPlayerUser", "Incorrect User email :", OnOneLine(email)}, Error);
            return false;
        }
        for (std::size_t column = 0; column < std::size(Columns); ++column)
            std::visit([&](auto field) { Read(row[column].value_or(""), this->*field); }, Columns[column].Field);
    }
    return !answer->Rows.empty();
}

std::string TZekMultiPlayerUser::FieldText(int column) const {
    if (!IsIndexOf(column, Columns)) return FloatToStr(GetMoment());
    return std::visit([&](auto field) { return ::Write(this->*field); }, Columns[column].Field);
}

bool TZekMultiPlayerUser::Save() const {
    if (!ZekSql || Email.empty()) return false;
    std::string statement = "UPDATE zek_user_list SET ";
    Lines values;
    for (const TColumn& column : Columns) {
        statement += Concat(column.Name, " = ?, ");
        values.push_back(FieldText(CountOf(values)));
    }
    statement += Concat(LastConnection, " = ? WHERE user_email = ?");
    values.push_back(FieldText(CountOf(values)));
    values.push_back(Email);
    const auto answer = ZekSql->RunQuery(statement, values);
    return answer && answer->Matched > 0;
}

bool TZekMultiPlayerUser::CheckPassword(std::string_view text, Given given) const {
    const std::string digest = given == Given::Digest ? std::string(text) : platform::Md5Hex(text);
    return IsDigest(digest) && IsDigest(Password) && SameText(digest, Password);
}

// --- The server of the turn files

TLogMsg::TLogMsg() : Path(JoinPath(LogsFolder, "ftp.log")) {
    if (!WriteFileBytes(Path, "")) LogMsg({"TLogMsg", "Cannot write", Path}, Warning);
}

void TLogMsg::Write(std::string_view text) const {
    // A log that cannot be written must not stop the session.
    static_cast<void>(
        AppendFileBytes(Path, Concat(platform::DateText(), ' ', platform::TimeText(), ": ", OnOneLine(text), "\r\n")));
}

namespace {

/// The one with that code, else the last one.
std::string FindReply(const Lines& replies, std::string_view code) {
    const auto found = std::ranges::find_if(replies, [&](const std::string& reply) { return reply.starts_with(code); });
    return found != replies.end() ? *found : replies.empty() ? "" : replies.back();
}

} // namespace

TZekFtpInterface::TZekFtpInterface() {
    Log.Write("!! Client Created");
    Log.Write("!! Client Init Done");
    if (MPFtpServer.empty()) {
        Log.Write("No server is set (MPFtpServer)");
        return;
    }
    const platform::FtpLogin login =
        platform::TryFtpLogin({MPFtpServer, MPFtpPort, MPFtpAccount, MPFtpPassword, sysCertificates});
    Reachable = login.LoggedIn;
    const auto report = [&](int request, std::string_view code) {
        const std::string reply = FindReply(login.Replies, code);
        Log.Write(Concat("-> Request ", request, " Done."));
        Log.Write(Concat("-> StatusCode = ", reply.substr(0, code.size())));
        Log.Write(Concat("-> LastResponse was : '", reply, "'"));
        Log.Write(Reachable ? "No error" : Concat("Error = ", login.Error, " (", login.ErrorText, ")"));
    };
    /// By these numbers the log calls the two requests.
    constexpr int askFolder = 4, connect = 5;
    Log.Write(Concat("!! Session Connected, error = ", login.Connected ? 0 : login.Error));
    report(connect, "230");
    if (!Reachable) return;
    report(askFolder, "257");
    Log.Write(Concat("-> Directory is \"", login.Folder, "\""));
    Log.Write("!! Session Closed, error = 0");
}

// --- Logging in and out

namespace {

bool Remember(std::string_view login, std::string_view digest) {
    MultiplayerLogin = login;
    MultiplayerPass = digest;
    const std::string options = JoinPath(SettingsFolder, "General.opt");
    if (!digest.empty() && !platform::MakePrivate(options)) return false;
    const std::pair<std::string, std::string> values[] = {{"MultiplayerLogin", MultiplayerLogin},
                                                          {"MultiplayerPass", MultiplayerPass}};
    return TFileParser::WriteValues(options, values);
}

bool ReachServers() {
    if (!ZekSql || !ZekSql->IsConnected()) {
        ZekSql.reset();
        ZekSql = std::make_unique<TZekSqlInterface>();
    }
    if (!ZekSql->IsConnected()) return false;
    if (!ZekFtp || !ZekFtp->IsReachable()) ZekFtp = std::make_unique<TZekFtpInterface>();
    return ZekFtp->IsReachable();
}

bool Refuse(const char* reason) {
    ZekUser.Clear();
    ZekMessageDlg(reason, DialogType::Error, {DialogButton::Ok});
    return false;
}

} // namespace

bool LogIn(std::string_view email, std::string_view password, User::Given given, RememberMe remember) {
    ZekUser.Clear();
    if (!ReachServers()) {
        MultiplayerShutdown(Parting::NoServer);
        return false;
    }
    if (!ZekUser.LoadByEmail(email)) return Refuse("User email not registered !");
    if (!ZekUser.CheckPassword(password, given)) return Refuse("Incorrect Password !");
    if (remember == RememberMe::Yes && !Remember(email, ZekUser.Password))
        LogMsg({"TZekMultiPlayerUser", "The login cannot be remembered"}, Warning);
    return true;
}

void LogOut() {
    MultiplayerShutdown(Parting::LoggedOut);
    if (!Remember("", "")) LogMsg({"TZekMultiPlayerUser", "The login cannot be forgotten"}, Warning);
    GameStates.Show(stYesNoDialog, false);
}

void MultiplayerShutdown(Parting reason) {
    constexpr const char* mode = "#LOC-Multiplayer Mode";
    switch (reason) {
    case Parting::UnknownError: LogMsg({mode, "An Unknown Error Occurs !"}, Error); break;
    case Parting::NoServer:
        LogMsg({mode, "No response from the server !\n\rPlease verify your internet connexion"}, Error);
        break;
    case Parting::WrongPassword: LogMsg({mode, "Invalid Password !"}, Error); break;
    case Parting::LoggedOut: break;
    }
    ZekSql.reset();
    ZekFtp.reset();
    ZekUser.Clear();
    if (reason != Parting::LoggedOut) GameStates.CloseAllStates();
}
