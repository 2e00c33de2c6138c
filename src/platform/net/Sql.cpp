// SQL through the client library of MariaDB.
#include "platform/net/Sql.h"

#include "platform/CodePage.h"
#include "platform/net/Patience.h"

#include <algorithm>
#include <dlfcn.h>
#include <mysql.h>
#include <mysqld_error.h>

namespace platform {
namespace {

// clang-format off: it moves these lines anew each time
#define SQL_FUNCTIONS(F)                                                                                               \
    F(mysql_init)                                                                                                      \
    F(mysql_options)                                                                                                   \
    F(mysql_real_connect)                                                                                              \
    F(mysql_close)                                                                                                     \
    F(mysql_ping)                                                                                                      \
    F(mysql_errno)                                                                                                     \
    F(mysql_error)                                                                                                     \
    F(mysql_stmt_init)                                                                                                 \
    F(mysql_stmt_prepare)                                                                                              \
    F(mysql_stmt_param_count)                                                                                          \
    F(mysql_stmt_bind_param)                                                                                           \
    F(mysql_stmt_execute)                                                                                              \
    F(mysql_stmt_affected_rows)                                                                                        \
    F(mysql_stmt_field_count)                                                                                          \
    F(mysql_stmt_bind_result)                                                                                          \
    F(mysql_stmt_fetch)                                                                                                \
    F(mysql_stmt_errno)                                                                                                \
    F(mysql_stmt_error)                                                                                                \
    F(mysql_stmt_close)
// clang-format on

/// Its functions under their own names.
struct TClient {
#define MEMBER(name) decltype(&::name) name = nullptr;
    SQL_FUNCTIONS(MEMBER)
#undef MEMBER
};

/// It stays loaded.
const TClient* LoadClient() {
    static TClient client;
    void* library = dlopen(SqlConnection::Library.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library) return nullptr;
    bool complete = true;
#define LOAD(name)                                                                                                     \
    client.name = reinterpret_cast<decltype(client.name)>(dlsym(library, #name));                                      \
    complete = complete && client.name;
    SQL_FUNCTIONS(LOAD)
#undef LOAD
    return complete ? &client : nullptr;
}

/// More than any honest server sends.
constexpr unsigned MostColumns = 64;
constexpr std::size_t MostRows = 1000, LongestText = 65535;

struct TStatementCloser {
    const TClient* Client;
    void operator()(MYSQL_STMT* statement) const { Client->mysql_stmt_close(statement); }
};
using TStatement = std::unique_ptr<MYSQL_STMT, TStatementCloser>;

MYSQL_BIND BindText(std::string& text, unsigned long& length) {
    MYSQL_BIND bind{};
    bind.buffer_type = MYSQL_TYPE_STRING;
    bind.buffer = text.data();
    bind.buffer_length = length = text.size();
    bind.length = &length;
    return bind;
}

bool IsGone(int error) {
    constexpr int gone[] = {2006, 2013, 2026, 2055}; // and what is wrong with the encryption
    return std::ranges::find(gone, error) != std::end(gone);
}

} // namespace

struct SqlConnection::TLink {
    explicit TLink(const TClient& client) : Client(client), Handle(client.mysql_init(nullptr)) {}
    TLink(const TLink&) = delete;
    ~TLink() {
        if (Handle) Client.mysql_close(Handle);
    }

    bool Fail(int number, std::string text) {
        Last = {number, Utf8ToWestern(text)};
        return false;
    }

    bool Connect(const Server& server, const std::string& database) {
        const unsigned seconds = std::max<unsigned>(1, std::chrono::ceil<std::chrono::seconds>(Patience).count());
        const unsigned tcp = MYSQL_PROTOCOL_TCP, no = 0;
        const my_bool yes = 1;
        const std::string certificates = CertificatesFile(server.Certificates);
        const std::pair<mysql_option, const void*> options[] = {{MYSQL_OPT_PROTOCOL, &tcp},
                                                                {MYSQL_OPT_LOCAL_INFILE, &no},
                                                                {MYSQL_OPT_SSL_ENFORCE, &yes},
                                                                {MYSQL_OPT_SSL_VERIFY_SERVER_CERT, &yes},
                                                                {MYSQL_OPT_SSL_CA, certificates.c_str()},
                                                                {MYSQL_SET_CHARSET_NAME, "utf8mb4"},
                                                                {MYSQL_OPT_CONNECT_TIMEOUT, &seconds},
                                                                {MYSQL_OPT_READ_TIMEOUT, &seconds},
                                                                {MYSQL_OPT_WRITE_TIMEOUT, &seconds}};
        for (const auto& [option, value] : options)
            if (Client.mysql_options(Handle, option, value) != 0)
                return Fail(-1, "An option is unknown to the library");
        return Client.mysql_real_connect(Handle, WesternToUtf8(server.Address).c_str(),
                                         WesternToUtf8(server.Account).c_str(), WesternToUtf8(server.Password).c_str(),
                                         WesternToUtf8(database).c_str(), server.Port, nullptr,
                                         CLIENT_COMPRESS | CLIENT_SSL | CLIENT_FOUND_ROWS) ||
               Fail(Client.mysql_errno(Handle), Client.mysql_error(Handle));
    }

    std::optional<SqlAnswer> Run(const std::string& text, std::vector<std::string> values) {
        const TStatement statement(Client.mysql_stmt_init(Handle), {&Client});
        SqlAnswer answer;
        if (statement && Execute(*statement, text, values) && Fetch(*statement, answer)) return answer;
        if (statement && Client.mysql_stmt_errno(statement.get()) != 0)
            Fail(Client.mysql_stmt_errno(statement.get()), Client.mysql_stmt_error(statement.get()));
        return std::nullopt;
    }

    bool Execute(MYSQL_STMT& statement, const std::string& text, std::vector<std::string>& values) {
        if (Client.mysql_stmt_prepare(&statement, text.data(), text.size()) != 0) return false;
        if (Client.mysql_stmt_param_count(&statement) != values.size())
            return Fail(-1, "The server counts other values in the statement");
        std::vector<MYSQL_BIND> binds;
        std::vector<unsigned long> lengths(values.size());
        for (std::size_t index = 0; index < values.size(); ++index) {
            values[index] = WesternToUtf8(values[index]);
            binds.push_back(BindText(values[index], lengths[index]));
        }
        return (binds.empty() || Client.mysql_stmt_bind_param(&statement, binds.data()) == 0) &&
               Client.mysql_stmt_execute(&statement) == 0;
    }

    bool Fetch(MYSQL_STMT& statement, SqlAnswer& answer) {
        const unsigned columns = Client.mysql_stmt_field_count(&statement);
        if (columns == 0) {
            answer.Matched = static_cast<int>(Client.mysql_stmt_affected_rows(&statement));
            return true;
        }
        if (columns > MostColumns) return Fail(-1, "The server sends too many columns");
        std::vector<std::string> texts(columns, std::string(LongestText, '\0'));
        std::vector<unsigned long> lengths(columns);
        std::vector<my_bool> nulls(columns);
        std::vector<MYSQL_BIND> binds;
        for (unsigned column = 0; column < columns; ++column) {
            binds.push_back(BindText(texts[column], lengths[column]));
            binds.back().is_null = &nulls[column];
        }
        if (Client.mysql_stmt_bind_result(&statement, binds.data()) != 0) return false;
        while (true) {
            const int got = Client.mysql_stmt_fetch(&statement);
            if (got == MYSQL_NO_DATA) return true;
            if (got != 0 && got != MYSQL_DATA_TRUNCATED) return false;
            if (answer.Rows.size() == MostRows) return Fail(-1, "The server sends too many rows");
            SqlAnswer::Row& row = answer.Rows.emplace_back(columns);
            for (unsigned column = 0; column < columns; ++column)
                if (!nulls[column])
                    row[column] = Utf8ToWestern(
                        std::string_view(texts[column]).substr(0, std::min<std::size_t>(lengths[column], LongestText)));
        }
    }

    const TClient& Client;
    MYSQL* Handle;
    Failure Last;
};

SqlConnection::SqlConnection() {
    if (const TClient* client = LoadClient()) Link = std::make_shared<TLink>(*client);
    if (Link && !Link->Handle) Link.reset();
}

SqlConnection::~SqlConnection() {
    // Saying goodbye can take as long as anything else.
    if (Link)
        DoWithPatience([link = std::move(Link)]() mutable {
            link.reset();
            return true;
        });
}

/// What the work gives, or as much as false: after a failure that tells of a dead connection there is none any more.
template <class Work>
auto SqlConnection::Ask(Work work) {
    using Result = std::invoke_result_t<Work, TLink&>;
    if (!Link) return Result();
    const std::optional<Result> result = DoWithPatience([link = Link, work = std::move(work)] { return work(*link); });
    if (!result) {
        Last = {-1, "The server does not answer in time"};
        Link.reset();
        return Result();
    }
    if (*result) return *result;
    Last = Link->Last;
    if (IsGone(Last.Number)) Link.reset();
    return *result;
}

bool SqlConnection::Connect(const Server& server, const std::string& database) {
    return Ask([=](TLink& link) { return link.Connect(server, database); });
}

std::optional<SqlAnswer> SqlConnection::Run(const std::string& statement, const std::vector<std::string>& values) {
    return Ask([=](TLink& link) { return link.Run(statement, values); });
}

bool SqlConnection::Ping() {
    return Ask([](TLink& link) {
        return link.Client.mysql_ping(link.Handle) == 0 ||
               link.Fail(link.Client.mysql_errno(link.Handle), link.Client.mysql_error(link.Handle));
    });
}

} // namespace platform
