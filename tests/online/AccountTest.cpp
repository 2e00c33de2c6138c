// The player's account, on a real database and FTP server, and on some that mean no good.
#include "commands/clicks/UDialogs.h"
#include "commands/program/UMultiplayer.h"
#include "commands/states/UGameStates.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "gui/UOpenStates.h"
#include "online/Servers.h"
#include "platform/Clock.h"
#include "platform/Digest.h"
#include "platform/FileSystem.h"
#include "platform/net/Patience.h"
#include "settings/UNetworkSettings.h"
#include "settings/USettings.h"
#include "support/screen/Player.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using Given = TZekMultiPlayerUser::Given;

namespace {

constexpr const char* Ann = "ann@example.org";

void PutAccounts(const Servers& servers) {
    servers.Sql(
        Concat("DELETE FROM zek_user_list; INSERT INTO zek_user_list VALUES (7, 1, '", Ann, "', '",
               platform::Md5Hex("Zo\xEB's secret"),
               "', 45000.5, 45001, -3.5, 2, 30000, 'Ann \xC3\x89mile', 'ann', 5, 3, 2, 'C\xC3\xB4te', 4,"
               " 'CDV-1|STU-9', 0), (8, 0, 'bob@example.org', '', 0, 0, 0, 0, 0, 'Bob', '', 0, 0, 0, '', 0, '', 0);"));
}

bool IsPrivate(const std::string& path) {
    namespace fs = std::filesystem;
    const fs::perms others = fs::perms::group_all | fs::perms::others_all;
    return (fs::status(platform::RealPath(path)).permissions() & others) == fs::perms::none;
}

std::string Option(std::string_view key) {
    return TFileParser::GetValue(JoinPath(SettingsFolder, "General.opt"), key);
}

TEST(Account, IsReadChangedAndRemembered) {
    const Servers& servers = Servers::Get();
    PutAccounts(servers);
    Player p({1024, 768}, servers.Settings());
    EXPECT_TRUE(IsPrivate(JoinPath(SettingsFolder, "Zzz.opt"))); // that holds the passwords

    p.ExpectBox("User email not registered !", DialogButton::Ok);
    EXPECT_FALSE(LogIn("nobody@example.org", "", Given::Password, RememberMe::Yes));
    p.ExpectBox("Incorrect Password !", DialogButton::Ok);
    EXPECT_FALSE(LogIn(Ann, "secret", Given::Password, RememberMe::Yes));
    // His digest is empty, as that of the empty text read as one.
    p.ExpectBox("Incorrect Password !", DialogButton::Ok);
    EXPECT_FALSE(LogIn("bob@example.org", "", Given::Digest, RememberMe::Yes));
    EXPECT_TRUE(p.HasSeenBoxes());
    EXPECT_EQ(ZekUser.Email, "");
    EXPECT_EQ(Option("MultiplayerPass"), "");

    ASSERT_TRUE(LogIn(Ann, "Zo\xEB's secret", Given::Password, RememberMe::Yes));
    const Lines loaded{
        "7", "1", Ann, ZekUser.Password, "45000.5", "45001",      "-3.5", "2", "30000", "Ann \xC9mile", "ann",
        "5", "3", "2", "C\xF4te",        "4",       "CDV-1|STU-9"};
    for (int column = 0; column < CountOf(loaded); ++column) EXPECT_EQ(ZekUser.FieldText(column), loaded[column]);

    // What is remembered logs in again.
    EXPECT_EQ(Option("MultiplayerLogin"), Ann);
    EXPECT_EQ(Option("MultiplayerPass"), platform::Md5Hex("Zo\xEB's secret"));
    EXPECT_TRUE(IsPrivate(JoinPath(SettingsFolder, "General.opt")));
    EXPECT_TRUE(LogIn(MultiplayerLogin, MultiplayerPass, Given::Digest, RememberMe::No));

    const std::string others = servers.Sql("SELECT * FROM zek_user_list WHERE user_id <> 7");
    ZekUser.ID = 70;
    ZekUser.FullName = "Ann \xDC' WHERE 1 --";
    ZekUser.TimeZone = 5.75;
    ZekUser.Keys = {"CDV-1", "ORM-2"};
    EXPECT_TRUE(ZekUser.Save());
    EXPECT_THAT(servers.Sql("SELECT * FROM zek_user_list WHERE user_id = 70"),
                testing::StartsWith(Concat("70\t1\t", Ann, "\t", ZekUser.Password,
                                           "\t45000.5\t45001\t5.75\t2\t30000\tAnn \xC3\x9C' WHERE 1 --\tann\t5\t3\t2\t"
                                           "C\xC3\xB4te\t4\tCDV-1|ORM-2\t37")));
    EXPECT_EQ(servers.Sql("SELECT * FROM zek_user_list WHERE user_id <> 70"), others);

    const std::string log = *platform::ReadFile(JoinPath(LogsFolder, "ftp.log"));
    EXPECT_THAT(log, AllOf(HasSubstr("!! Session Connected, error = 0"), HasSubstr("-> Directory is \"/\""),
                           HasSubstr("'230 Welcome'"), HasSubstr("No error")));

    // The server is asked every minute whether it is still there.
    platform::Sleep(60'000);
    p.Wait(2);
    EXPECT_TRUE(ZekSql->IsConnected());
    ExpectLog("TZekSqlInterface Error ");
    servers.Sql("KILL USER game");
    platform::Sleep(60'000);
    p.Wait(2);
    EXPECT_FALSE(ZekSql->IsConnected());

    // No log tells a password.
    LogFlush(MainLog);
    for (const std::string& file : FindFiles(JoinPath(LogsFolder, "*"), Recurse::Yes))
        EXPECT_THAT(*ReadFileBytes(file), AllOf(Not(HasSubstr("Sesame")), Not(HasSubstr("secret")))) << file;

    GameStates.Show(stYesNoDialog, true);
    GameStates.YesNoKind = Question::Logout;
    p.Wait(2);
    p.Screenshot("logout");
    p.Click("YesNoDialog.BtnOk");
    EXPECT_FALSE(OpenStates.IsInState(stYesNoDialog));
    EXPECT_EQ(ZekSql, nullptr);
    EXPECT_EQ(ZekUser.Email, "");
    EXPECT_EQ(Option("MultiplayerLogin") + Option("MultiplayerPass"), "");
    EXPECT_FALSE(ZekUser.Save());
}

// --- Questions to the database, without the program

class Database : public testing::Test {
protected:
    Database() {
        ResetSettings();
        LogsFolder = Logs.GamePath();
        MPSqlServer = MPFtpServer = "localhost";
        MPSqlPort = Server.Port("sql");
        MPFtpPort = Server.Port("ftp");
        MPSqlDatabase = "zek";
        MPSqlAccount = MPFtpAccount = "game";
        MPSqlPassword = Servers::SqlPassword;
        MPFtpPassword = Servers::FtpPassword;
        sysCertificates = Server.Trusted();
    }
    ~Database() override {
        ZekSql.reset();
        ZekUser.Clear();
        ResetSettings();
    }
    static bool Connect() {
        ZekSql.reset();
        ZekSql = std::make_unique<TZekSqlInterface>();
        return ZekSql->IsConnected();
    }

    const Servers& Server = Servers::Get();
    const TempFolder Logs;
};

TEST_F(Database, AnswersFromItsRows) {
    Server.Sql("DELETE FROM zek_game_list; INSERT INTO zek_game_list (list_keys) VALUES ('CDV-11|STU-9');"
               "DELETE FROM zek_ord_list; INSERT INTO zek_ord_list (userkey) VALUES ('STU-9'), ('STU-9'), ('');");
    ASSERT_TRUE(Connect());
    const struct {
        const char* Key;
        bool InGame, HasOrders;
    } cases[] = {
        {"STU-9", true, true},
        {"CDV-1", true, false},
        {"ORM-1", false, false},
        {"", false, false},
        {"%", false, false},
        {"_", false, false},
        {"' OR 1=1 -- ", false, false},
        {"stu-9", false, false},
        {"STU-9 ", false, false},
        {"\\", false, false},
        {"' UNION SELECT 1 -- ", false, false},
    };
    for (const auto& [key, inGame, hasOrders] : cases) {
        SCOPED_TRACE(key);
        EXPECT_EQ(TZekSqlInterface::FindGameByKey(key), inGame);
        EXPECT_EQ(TZekSqlInterface::HasOrders(key), hasOrders);
        TZekMultiPlayerUser user;
        EXPECT_FALSE(user.LoadByEmail(key));
    }
}

TEST_F(Database, MayHoldNonsense) {
    AllowLog("TZekMultiPlayerUser");
    AllowLog("TZekSqlInterface");
    const std::string columns =
        "(a TEXT, b TEXT, user_email TEXT, c TEXT, d TEXT, e TEXT, f TEXT, g TEXT, h TEXT, i TEXT, "
        "j TEXT, k TEXT, l TEXT, m TEXT, n TEXT, o TEXT, p TEXT, q TEXT)";
    Server.Sql(
        Concat("CREATE OR REPLACE TABLE odd.zek_user_list ", columns,
               "; INSERT INTO odd.zek_user_list (a, user_email, d, g, p) VALUES ('many', 'words', 'soon', '', '||x'),"
               " (NULL, 'nulls', NULL, NULL, NULL);"));
    MPSqlDatabase = "odd";
    ASSERT_TRUE(Connect());
    TZekMultiPlayerUser user;
    EXPECT_TRUE(user.LoadByEmail("words"));
    EXPECT_EQ(user.ID, 0);
    EXPECT_EQ(user.RegDate, 0);
    EXPECT_TRUE(user.LoadByEmail("nulls"));
    EXPECT_EQ(user.Password, "");
    EXPECT_FALSE(user.CheckPassword("", Given::Digest));
    EXPECT_FALSE(user.Save()); // there is no column "user_id"

    Server.Sql("CREATE OR REPLACE TABLE odd.zek_user_list (user_id INT, user_email TEXT);"
               "INSERT INTO odd.zek_user_list VALUES (1, 'short');");
    EXPECT_FALSE(user.LoadByEmail("short"));
    // Other questions are still answered.
    EXPECT_TRUE(ZekSql->RunQuery("SELECT 1", {}));
}

TEST_F(Database, IsLeftAloneWhenItMeansNoGoodOrDoesNotAnswer) {
    AllowLog("TZekSqlInterface");
    const ScopedValue patience(platform::Patience, std::chrono::milliseconds(1000));
    const struct {
        const char* Name;
        std::function<void()> Change;
    } cases[] = {
        {"no address", [] { MPSqlServer = ""; }},
        {"nobody there", [&] { MPSqlPort = Server.Port("closed"); }},
        {"a silent server", [&] { MPSqlPort = Server.Port("be_silent"); }},
        {"a server that never ends its greeting", [&] { MPSqlPort = Server.Port("drip"); }},
        {"no encryption", [&] { MPSqlPort = Server.Port("plain_sql"); }},
        {"a stranger's certificate", [&] { sysCertificates = Server.Stranger(); }},
        {"another name than in the certificate",
         [&] {
             MPSqlServer = "127.0.0.2";
             MPSqlPort = Server.Port("impostor");
         }},
        {"a wrong password", [] { MPSqlPassword = "Sesame"; }},
        {"no client library", [] { platform::SqlConnection::Library = "libnone.so"; }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        const std::string library = platform::SqlConnection::Library;
        const ScopedValue server(MPSqlServer, MPSqlServer), password(MPSqlPassword, MPSqlPassword),
            certificates(sysCertificates, sysCertificates), loaded(platform::SqlConnection::Library, library);
        const ScopedValue port(MPSqlPort, MPSqlPort);
        change();
        const auto start = std::chrono::steady_clock::now();
        const int lines = CountLogged("TZekSqlInterface");
        EXPECT_FALSE(Connect());
        EXPECT_GT(CountLogged("TZekSqlInterface"), lines);
        EXPECT_FALSE(TZekSqlInterface::HasOrders("STU-9"));
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    }
    // Nothing but the wish for encryption, if that.
    EXPECT_THAT(Server.Files.Read("plain_sql"), Not(HasSubstr("game")));
}

TEST_F(Database, GetsNoFileAndMayDieMidway) {
    AllowLog("TZekSqlInterface");
    {
        const ScopedValue port(MPSqlPort, Server.Port("steal_file"));
        ASSERT_TRUE(Connect());
        const ScopedValue patience(platform::Patience, std::chrono::milliseconds(1000));
        EXPECT_FALSE(TZekSqlInterface::HasOrders("STU-9"));
        EXPECT_THAT(Server.Files.Read("steal_file"), AllOf(HasSubstr("asked"), Not(HasSubstr("diary"))));
    }
    Server.Sql("DELETE FROM zek_ord_list; INSERT INTO zek_ord_list (userkey) VALUES ('STU-9')");
    ASSERT_TRUE(Connect());
    EXPECT_TRUE(TZekSqlInterface::HasOrders("STU-9"));
    Server.Sql("KILL USER game");
    EXPECT_FALSE(TZekSqlInterface::HasOrders("STU-9"));
    // It is complained of once.
    const int lines = CountLogged("TZekSqlInterface");
    for (int tick = 0; tick < 100; ++tick) EXPECT_FALSE(TZekSqlInterface::HasOrders("STU-9"));
    EXPECT_EQ(CountLogged("TZekSqlInterface"), lines);
}

TEST_F(Database, TurnFilesComeFromATrustedServerOnly) {
    const auto reach = [&] { return TZekFtpInterface().IsReachable(); };
    EXPECT_TRUE(reach());
    const struct {
        const char* Name;
        std::function<void()> Change;
    } cases[] = {
        {"no address", [] { MPFtpServer = ""; }},
        {"nobody there", [&] { MPFtpPort = Server.Port("closed"); }},
        {"a silent server", [&] { MPFtpPort = Server.Port("be_silent"); }},
        {"no encryption", [&] { MPFtpPort = Server.Port("plain_ftp"); }},
        {"a stranger's certificate", [&] { sysCertificates = Server.Stranger(); }},
        {"another name than in the certificate", [] { MPFtpServer = "127.0.0.1"; }},
        {"a wrong password", [] { MPFtpPassword = "Sesame"; }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        const ScopedValue server(MPFtpServer, MPFtpServer), password(MPFtpPassword, MPFtpPassword),
            certificates(sysCertificates, sysCertificates);
        const ScopedValue port(MPFtpPort, MPFtpPort);
        const ScopedValue patience(platform::Patience, std::chrono::milliseconds(1000));
        change();
        EXPECT_FALSE(reach());
        EXPECT_GE(std::ranges::count(Logs.Read("ftp.log"), '\n'), 3);
    }
    EXPECT_THAT(Server.Files.Read("plain_ftp"), AllOf(HasSubstr("AUTH"), Not(HasSubstr("game"))));

    // What a server says stays on its line.
    MPFtpAccount = "forger";
    EXPECT_TRUE(reach());
    const std::string log = Logs.Read("ftp.log");
    for (const char character : log) EXPECT_TRUE(character >= ' ' || character == '\r' || character == '\n');
    EXPECT_THAT(log, Not(HasSubstr("\rForged")));
}

} // namespace
