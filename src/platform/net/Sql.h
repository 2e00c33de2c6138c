// A connection to an SQL server. Only an encrypted one to a server whose certificate is in order gets the password.
#pragma once

#include "platform/net/Server.h"

#include <memory>
#include <optional>
#include <vector>

namespace platform {

struct SqlAnswer {
    using Row = std::vector<std::optional<std::string>>; ///< nothing for NULL
    std::vector<Row> Rows{};
    int Matched = 0; ///< rows that an update found
};

/// Texts in the game's code page. Once the server has gone or was too slow, every call fails at once.
class SqlConnection {
public:
    /// Loads the client library when it is first needed.
    SqlConnection();
    SqlConnection(const SqlConnection&) = delete;
    ~SqlConnection();

    /// False when the library is missing.
    bool IsReady() const { return Link != nullptr; }
    bool Connect(const Server& server, const std::string& database);
    /// One statement, with a "?" for each value.
    std::optional<SqlAnswer> Run(const std::string& statement, const std::vector<std::string>& values);
    bool Ping();

    struct Failure {
        int Number = 0;
        std::string Text{};
    };
    /// Of the last call that failed.
    const Failure& LastFailure() const { return Last; }

    /// For tests: under another name it is not found.
    static inline std::string Library = "libmariadb.so.3";

private:
    struct TLink;
    template <class Work>
    auto Ask(Work work);

    /// Shared with the thread that waits for the server.
    std::shared_ptr<TLink> Link;
    Failure Last;
};

} // namespace platform
