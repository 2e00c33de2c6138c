// Holds each test against what was logged while it ran.
#include "support/Support.h"

namespace {

struct Expectation {
    std::string Text;
    bool Met;
};

std::vector<Expectation> Expectations;
std::vector<std::string> Logged;

void Hear(LogLevel level, LogChannel, std::string_view line) {
    Logged.emplace_back(line);
    bool expected = level == Reporting;
    for (Expectation& expectation : Expectations)
        if (line.find(expectation.Text) != line.npos) expected = expectation.Met = true;
    if (!expected) ADD_FAILURE() << "Unexpected log line: " << line;
}

class LogWatcher : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        Expectations.clear();
        Logged.clear();
        SetLogListener(Hear);
    }

    void OnTestEnd(const testing::TestInfo&) override {
        SetLogListener(nullptr);
        for (const Expectation& expectation : Expectations)
            if (!expectation.Met) ADD_FAILURE() << "Never logged: " << expectation.Text;
    }
};

} // namespace

void ExpectLog(std::string text) {
    Expectations.push_back({std::move(text), false});
}

void AllowLog(std::string text) {
    Expectations.push_back({std::move(text), true});
}

int CountLogged(std::string_view text) {
    return std::ranges::count_if(Logged, [&](const std::string& line) { return line.find(text) != line.npos; });
}

void WatchLogs() {
    testing::UnitTest::GetInstance()->listeners().Append(new LogWatcher);
}
