// The web and FTP through libcurl.
#include "platform/net/Web.h"

#include "platform/CodePage.h"
#include "platform/FileSystem.h"
#include "platform/net/Patience.h"

#include <curl/curl.h>

namespace platform {
namespace {

/// One transfer with what holds for all of them.
class TTransfer {
public:
    TTransfer(const std::string& address, const char* protocol, const std::string& certificates)
        : Handle(curl_easy_init(), curl_easy_cleanup), Certificates(CertificatesFile(certificates)) {
        Set(CURLOPT_URL, address.c_str());
        Set(CURLOPT_PROTOCOLS_STR, protocol);
        Set(CURLOPT_REDIR_PROTOCOLS_STR, protocol);
        Set(CURLOPT_CAINFO, Certificates.c_str());
        Set(CURLOPT_SSL_VERIFYPEER, 1L);
        Set(CURLOPT_SSL_VERIFYHOST, 2L);
        Set(CURLOPT_TIMEOUT_MS, long(Patience.count()));
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_NETRC, long(CURL_NETRC_IGNORED));
    }

    template <class Value>
    void Set(CURLoption option, Value value) {
        if (Handle) curl_easy_setopt(Handle.get(), option, value);
    }
    template <class Value>
    Value Get(CURLINFO info) const {
        Value value{};
        if (Handle) curl_easy_getinfo(Handle.get(), info, &value);
        return value;
    }
    CURLcode Run() { return Handle ? curl_easy_perform(Handle.get()) : CURLE_FAILED_INIT; }

private:
    std::unique_ptr<CURL, void (*)(CURL*)> Handle;
    std::string Certificates;
};

struct TPage {
    std::string Bytes;
    std::size_t Limit;
};

/// Taking less than there is ends the transfer.
std::size_t TakePage(const char* bytes, std::size_t, std::size_t count, void* target) {
    TPage& page = *static_cast<TPage*>(target);
    if (count > page.Limit - page.Bytes.size()) return 0;
    page.Bytes.append(bytes, count);
    return count;
}

/// Of a server that talks without end only the first replies.
std::size_t TakeReply(const char* bytes, std::size_t, std::size_t count, void* target) {
    constexpr std::size_t mostReplies = 100, longestReply = 500;
    auto& replies = *static_cast<std::vector<std::string>*>(target);
    std::string_view reply(bytes, count);
    while (reply.ends_with('\n') || reply.ends_with('\r')) reply.remove_suffix(1);
    if (replies.size() < mostReplies) replies.push_back(Utf8ToWestern(reply.substr(0, longestReply)));
    return count;
}

std::size_t DropBytes(const char*, std::size_t, std::size_t count, void*) {
    return count;
}

} // namespace

std::string CertificatesFile(const std::string& certificates) {
    return certificates.empty() ? "/etc/ssl/certs/ca-certificates.crt" : RealPath(certificates);
}

std::optional<std::string> FetchPage(const std::string& address, const std::string& certificates, std::size_t limit) {
    TTransfer transfer(WesternToUtf8(address), "https", certificates);
    TPage page{.Bytes = {}, .Limit = limit};
    transfer.Set(CURLOPT_FOLLOWLOCATION, 1L);
    transfer.Set(CURLOPT_MAXREDIRS, 5L);
    transfer.Set(CURLOPT_FAILONERROR, 1L);
    transfer.Set(CURLOPT_WRITEFUNCTION, TakePage);
    transfer.Set(CURLOPT_WRITEDATA, &page);
    if (transfer.Run() != CURLE_OK) return std::nullopt;
    return std::move(page.Bytes);
}

FtpLogin TryFtpLogin(const Server& server) {
    TTransfer transfer("ftp://" + WesternToUtf8(server.Address) + "/", "ftp", server.Certificates);
    std::vector<std::string> replies;
    if (server.Port > 0) transfer.Set(CURLOPT_PORT, long(server.Port));
    transfer.Set(CURLOPT_USE_SSL, long(CURLUSESSL_ALL));
    transfer.Set(CURLOPT_FTPSSLAUTH, long(CURLFTPAUTH_TLS));
    transfer.Set(CURLOPT_USERNAME, WesternToUtf8(server.Account).c_str());
    transfer.Set(CURLOPT_PASSWORD, WesternToUtf8(server.Password).c_str());
    transfer.Set(CURLOPT_NOBODY, 1L);
    transfer.Set(CURLOPT_HEADERFUNCTION, TakeReply);
    transfer.Set(CURLOPT_HEADERDATA, &replies);
    transfer.Set(CURLOPT_WRITEFUNCTION, DropBytes);

    const CURLcode result = transfer.Run();
    const char* folder = transfer.Get<const char*>(CURLINFO_FTP_ENTRY_PATH);
    return {.Connected = transfer.Get<long>(CURLINFO_PRIMARY_PORT) != 0,
            .LoggedIn = result == CURLE_OK,
            .Replies = std::move(replies),
            .Folder = Utf8ToWestern(folder ? folder : ""),
            .Error = int(result),
            .ErrorText = result == CURLE_OK ? "" : curl_easy_strerror(result)};
}

} // namespace platform
