// The check for a newer version, against an HTTPS server.
#include "commands/program/UUpdate.h"

#include "foundation/files/UPaths.h"
#include "online/Servers.h"
#include "platform/net/Patience.h"
#include "settings/UNetworkSettings.h"
#include "settings/USettings.h"
#include "support/screen/Player.h"

#include <thread>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::string MakeDocument(std::string_view version, std::string_view url) {
    return Concat("<?xml version=\"1.0\"?><Pellix><OTHER><version>7</version></OTHER><PYR><version>", version,
                  "</version><url>", url, "</url></PYR></Pellix>");
}

/// A program that only writes down with what it was started, and where.
class Recorder {
public:
    explicit Recorder(const std::string& name) : Name(name) {
        Folder.Write(name, "#!/bin/sh\n{ printf '%s\\n' \"$@\"; pwd; } >\"$0.new\"\nmv \"$0.new\" \"$0.started\"\n");
        std::filesystem::permissions(Folder.Path() / name, std::filesystem::perms::owner_all);
    }
    bool HasStarted() const { return Folder.Has(Name + ".started"); }
    /// Waits for it. Its folder comes last.
    Lines TakeArguments() const {
        for (int tries = 0; !HasStarted() && tries < 1000; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Lines lines;
        std::istringstream text(Folder.Read(Name + ".started"));
        for (std::string line; std::getline(text, line);) lines.push_back(line);
        std::filesystem::remove(Folder.Path() / (Name + ".started"));
        return lines;
    }
    const TempFolder Folder;

private:
    std::string Name;
};

struct Browser : Recorder {
    Browser() : Recorder("xdg-open"), Path(getenv("PATH")) {
        setenv("PATH", Concat(Folder.Path().string(), ":", Path).c_str(), 1);
    }
    ~Browser() { setenv("PATH", Path.c_str(), 1); }
    std::string Path;
};

TEST(Update, LeadsToThePatchPageOrTheInstalledUpdater) {
    const Servers& servers = Servers::Get();
    const Browser browser;
    const Recorder updater("Updater.exe");
    const TempFolder empty;
    Player p({1366, 768}, servers.Settings("sysSimpleUpdate = 1\r\nsysPatchURL = https:\\\\example.org\\patches"));
    const ScopedValue program(ExeFolder, empty.GamePath() + "\\");
    const auto click = [&] {
        p.Click("MAINMENU.Update");
        EXPECT_TRUE(p.HasSeenBoxes());
        EXPECT_FALSE(updater.HasStarted());
    };
    click();
    EXPECT_EQ(browser.TakeArguments().at(0), "https://example.org/patches");
    // A program or file that is named there must not run.
    for (const char* address : {"/bin/true", "file:///bin/true", "javascript:alert(1)", "--help"}) {
        SCOPED_TRACE(address);
        sysPatchURL = address;
        p.ExpectBox("The game's page on the web could not be opened.", DialogButton::Ok);
        click();
    }
    sysPatchURL.clear();
    p.Wait(2);
    EXPECT_ANY_THROW(p.Find("MAINMENU.Update")) << "it could find nothing";

    sysSimpleUpdate = false;
    p.Wait(2);
    servers.Publish("versions.xml", MakeDocument("1.0", "https://example.org/new"));
    p.ExpectBox("You have the newest version.", DialogButton::Ok);
    click();

    const std::string newer = MakeDocument("1.1", "https://example.org/new version\" /exec \"/bin/sh");
    servers.Publish("versions.xml", newer);
    p.ExpectBox("A newer version is available. Fetch it now?\n\r1.1", DialogButton::No);
    click();

    // None is installed.
    p.ExpectBox("1.1", DialogButton::Yes);
    p.ExpectBox("The check for a newer version failed.", DialogButton::Ok);
    click();

    ExeFolder = updater.Folder.GamePath() + "\\";
    sysPatchURL = "http://example.org";
    servers.Publish("versions.xml", MakeDocument("1.1", "http://example.org/new"));
    p.ExpectBox("1.1", DialogButton::Yes);
    click();
    EXPECT_EQ(browser.TakeArguments().at(0), "http://example.org");

    servers.Publish("versions.xml", newer);
    p.ExpectBox("1.1", DialogButton::Yes);
    p.Click("MAINMENU.Update");
    EXPECT_TRUE(p.HasQuit());
    const std::string folder = updater.Folder.Path();
    EXPECT_THAT(updater.TakeArguments(),
                ElementsAre("https://example.org/new version\" /exec \"/bin/sh", folder + "/", "/exec",
                            HasSubstr("online_tests"), "/wait", testing::MatchesRegex("[0-9]+"), folder));
}

TEST(Update, BelievesNoBadDocument) {
    const Servers& servers = Servers::Get();
    ResetSettings();
    sysCertificates = servers.Trusted();
    std::string deep;
    for (int level = 0; level < 5000; ++level) deep += "<PYR>";
    for (int level = 0; level < 5000; ++level) deep += "</PYR>";
    const std::string document = MakeDocument("2", "");
    const auto at = [&](const std::string& port, const std::string& name) {
        return Concat("https://localhost:", servers.Port(port), "/", name);
    };
    const std::string good = servers.Publish("good.xml", document);
    const struct {
        const char* Name;
        std::string Address;
    } cases[] = {
        {"no address", ""},
        {"not encrypted", Concat("http://localhost:", servers.Port("http"), "/good.xml")},
        {"another name than in the certificate", Concat("https://127.0.0.1:", servers.Port("https"), "/good.xml")},
        {"a local file", "file://" + (servers.Files.Path() / "web/good.xml").string()},
        {"missing", servers.Address("none.xml")},
        {"empty", servers.Publish("empty.xml", "")},
        {"no XML", servers.Publish("text.xml", "Version 2")},
        {"malformed", servers.Publish("open.xml", "<Pellix><PYR><version>2</version>")},
        {"deeply nested", servers.Publish("deep.xml", Concat("<Pellix>", deep, "</Pellix>"))},
        {"too long", servers.Publish("long.xml", Concat("<Pellix>", std::string(100'000, ' '), "</Pellix>"))},
        {"endless", servers.Address("endless")},
        {"cut off", servers.Address("cut")},
        {"silent", servers.Address("silent")},
        {"moved to an open page",
         servers.Address(Concat("moved-to/http://localhost:", servers.Port("http"), "/good.xml"))},
        {"moved to a file",
         servers.Address(Concat("moved-to/file://", (servers.Files.Path() / "web/good.xml").string()))},
        {"nobody there", at("closed", "good.xml")},
        {"no encryption at the other end", at("http", "good.xml")},
    };
    for (const auto& [name, address] : cases) {
        SCOPED_TRACE(name);
        const ScopedValue patience(platform::Patience, std::chrono::milliseconds(1000));
        sysVersionsURL = address;
        EXPECT_FALSE(TRSSParser().Parse());
    }
    sysVersionsURL = good;
    EXPECT_TRUE(TRSSParser().Parse());
    sysVersionsURL = servers.Address(Concat("moved-to/", good));
    EXPECT_TRUE(TRSSParser().Parse());
    sysCertificates = servers.Stranger();
    EXPECT_FALSE(TRSSParser().Parse());
    ResetSettings();
}

TEST(Update, ReadsEntriesAsTheyStand) {
    const Servers& servers = Servers::Get();
    ResetSettings();
    sysCertificates = servers.Trusted();
    sysVersionsURL = servers.Publish("entries.xml",
                                     "<!DOCTYPE Pellix [<!ENTITY a \"aaaa\"><!ENTITY f SYSTEM \"file:///etc/passwd\">]>"
                                     "<Pellix><ONE><version/><url>\xC3\xA9 &amp; &a;</url></ONE><!-- none -->"
                                     "<PYR><url>&f;</url><version>2</version></PYR></Pellix>");
    TRSSParser parser;
    ASSERT_TRUE(parser.Parse());
    ASSERT_EQ(parser.GetEntries().size(), 2);
    EXPECT_EQ(parser.GetEntries()[0].Version, "");
    EXPECT_EQ(parser.GetEntries()[0].Url, "\xE9 & &a;");
    EXPECT_EQ(parser.GetEntries()[1].Name, "PYR");
    EXPECT_EQ(parser.GetEntries()[1].Version, "2");
    EXPECT_EQ(parser.GetEntries()[1].Url, "&f;");
    ResetSettings();
}

} // namespace
