// The document of versions, the patch page and the updater.
#include "commands/program/UUpdate.h"

#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "platform/CodePage.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "platform/net/Web.h"
#include "platform/net/Xml.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UNetworkSettings.h"

namespace {

constexpr std::string_view OwnProduct = "PYR";

std::string WithSlashes(std::string_view address) {
    std::string text(address);
    std::ranges::replace(text, '\\', '/');
    return text;
}

bool IsSecure(std::string_view address) {
    return StartsWithText(address, "https://");
}

void Complain() {
    ZekMessageDlg(GetLocalString("strUpdateCanNotCheck"), DialogType::Error, {DialogButton::Ok});
}

const TVersion* FindNewVersion(const std::vector<TVersion>& versions) {
    const auto found = std::ranges::find_if(versions, [](const TVersion& version) {
        return version.Name == OwnProduct && version.Version != strVersionUpd;
    });
    return found == versions.end() ? nullptr : &*found;
}

/// Only the one that is installed beside the program. It waits for the program's end, and starts it again.
bool StartUpdater(std::string_view download) {
    const std::string inFolder = JoinPath(ExeFolder, "Updater");
    const std::string folder = FolderExists(inFolder) ? inFolder : ExeFolder;
    return platform::StartProgram(platform::RealPath(JoinPath(folder, "Updater.exe")),
                                  {platform::WesternToUtf8(download), platform::RealPath(ExeFolder), "/exec",
                                   platform::RealProgramPath(), "/wait", std::to_string(platform::ThreadNumber())},
                                  platform::RealPath(folder));
}

void Install(const TVersion& version) {
    if (!IsSecure(version.Url)) return OpenPatchPage();
    if (!StartUpdater(version.Url)) return Complain();
    Display().RequestTermination();
}

} // namespace

bool OpenWebPage(std::string_view address) {
    const std::string page = WithSlashes(address);
    return (IsSecure(page) || StartsWithText(page, "http://")) && platform::OpenInBrowser(page);
}

void OpenPatchPage() {
    if (sysPatchURL.empty()) {
        ShowNotice(GetLocalString("strNoWebPage"));
    } else if (!OpenWebPage(sysPatchURL)) {
        ZekMessageDlg(GetLocalString("strCannotOpenWebPage"), DialogType::Error, {DialogButton::Ok});
    }
}

bool CanLaunchUpdater() {
    return !(sysSimpleUpdate ? sysPatchURL : sysVersionsURL).empty();
}

void LaunchUpdater() {
    if (sysSimpleUpdate) return OpenPatchPage();
    TRSSParser document;
    if (!document.Parse()) return Complain();
    const TVersion* version = FindNewVersion(document.GetEntries());
    if (!version) {
        ZekMessageDlg(GetLocalString("strUpdateVersionNotAv"), DialogType::Information, {DialogButton::Ok});
        return;
    }
    const std::string question = Concat(GetLocalString("strUpdateVersionAvail"), "\n\r", version->Version);
    if (ZekMessageDlg(question, DialogType::Information, {DialogButton::Yes, DialogButton::No}) == DialogButton::Yes)
        Install(*version);
}

bool TRSSParser::Parse() {
    constexpr std::size_t longest = 65536;
    constexpr int deepest = 8;
    const std::string address = WithSlashes(sysVersionsURL);
    if (!IsSecure(address)) return false;
    const TBusyCursor cursor(curWait);
    const auto bytes = platform::FetchPage(address, sysCertificates, longest);
    const auto document = bytes ? platform::ReadXml(*bytes, deepest) : std::nullopt;
    if (!document) return false;

    const auto root = std::ranges::find(document->Children, "Pellix", &platform::XmlElement::Name);
    for (const platform::XmlElement& product : root == document->Children.end() ? document->Children : root->Children) {
        TVersion& entry = Entries.emplace_back(TVersion{product.Name, {}, {}});
        for (const platform::XmlElement& value : product.Children) {
            if (value.Name == "version") entry.Version = value.Text;
            if (value.Name == "url") entry.Url = value.Text;
        }
    }
    return true;
}
