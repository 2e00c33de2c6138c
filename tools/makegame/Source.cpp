// Reading the hand-written sources in data/.
#include "makegame/Source.h"

#include "platform/CodePage.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace makegame {

namespace {

std::vector<std::string> Noted, Questions;

void AddOnce(const std::string& line, std::vector<std::string>& lines) {
    if (std::ranges::find(lines, line) == lines.end()) lines.push_back(line);
}

std::string InGameCodePage(std::string_view text, const TPlace& place) {
    if (auto western = platform::TryUtf8ToWestern(text)) return *std::move(western);
    TNotedSlips::Add({place, "a character is outside the Western code page, or the file is not UTF-8"});
    return platform::Utf8ToWestern(text);
}

} // namespace

TSlip::TSlip(const TPlace& place, const std::string& what)
    : runtime_error(place.Text() + ": " + platform::WesternToUtf8(what)) {}

void TNotedSlips::Add(const TSlip& slip) {
    AddOnce(slip.what(), Noted);
}

bool TNotedSlips::Has(const TPlace& place) {
    return std::ranges::any_of(Noted, [&](const std::string& slip) { return slip.starts_with(place.Text() + ":"); });
}

std::string TNotedSlips::Take() {
    std::string text;
    for (const std::string& slip : std::exchange(Noted, {})) text += (text.empty() ? "" : "\n") + slip;
    return text;
}

void Ask(const TPlace& place, const std::string& question) {
    AddOnce(place.Text() + ": question: " + platform::WesternToUtf8(question), Questions);
}

std::string TakeQuestions() {
    std::string text;
    for (const std::string& question : std::exchange(Questions, {})) text += question + "\n";
    return text;
}

std::vector<Path> ListSources(const Path& folder) {
    std::vector<Path> files;
    if (!is_directory(folder)) return files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && !entry.path().filename().string().starts_with('.'))
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

std::string ReadBytes(const Path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error("Cannot read " + file.string());
    std::ostringstream bytes;
    bytes << stream.rdbuf();
    return bytes.str();
}

void WriteBytes(const Path& file, const std::string& bytes) {
    const Path draft = file.string() + ".new";
    std::ofstream stream(draft, std::ios::binary);
    stream << bytes;
    stream.close();
    if (!stream) throw std::runtime_error("Cannot write " + draft.string());
    rename(draft, file);
}

std::vector<TLine> ReadAllLines(const Path& file) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    std::string bytes = ReadBytes(file);
    // Without them UTF-16 can be read, and nothing else seems to be missing.
    const bool isWide = std::erase(bytes, '\0') > 0;
    if (isWide) {
        TNotedSlips::Add({{file.string()}, "this is no text in UTF-8; save the file as one"});
        bytes.erase(0, bytes.find_first_not_of("\xFF\xFE"));
    }
    if (bytes.starts_with(byteOrderMark)) bytes.erase(0, byteOrderMark.size());

    std::vector<TLine> lines;
    std::istringstream stream(bytes);
    TPlace place{file.string()};
    for (std::string text; std::getline(stream, text); ++place.Line) {
        if (text.ends_with('\r')) text.pop_back();
        lines.push_back({isWide ? text : InGameCodePage(text, place), place});
    }
    return lines;
}

std::vector<TLine> ReadLines(const Path& file, std::string_view commentMark) {
    std::vector<TLine> lines = ReadAllLines(file);
    for (TLine& line : lines) line.Text = Trimmed(line.Text);
    std::erase_if(lines, [&](const TLine& line) { return line.Text.empty() || line.Text.starts_with(commentMark); });
    return lines;
}

TKeyLine SplitKeyLine(const TLine& line) {
    const std::size_t equals = line.Text.find('=');
    if (equals == std::string::npos || equals == 0) throw TSlip(line.Place, "expected \"Key = Value\"");
    return {Trimmed(line.Text.substr(0, equals)), Trimmed(line.Text.substr(equals + 1))};
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
    for (std::size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find(separator, start), text.size());
        parts.push_back(Trimmed(text.substr(start, end - start)));
        start = end + 1;
    }
    return parts;
}

std::string Trimmed(std::string_view text) {
    const std::size_t first = text.find_first_not_of(" \t");
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(" \t") - first + 1));
}

std::string UpperCased(std::string_view text) {
    std::string result(text);
    for (char& character : result)
        if (character >= 'a' && character <= 'z') character += 'A' - 'a';
    return result;
}

std::string WithoutComment(std::string_view text) {
    return Trimmed(text.substr(0, text.find("//")));
}

std::string KeyOf(const TLine& line) {
    return UpperCased(Trimmed(line.Text.substr(0, line.Text.find('='))));
}

std::string ValueOf(const TLine& line) {
    const std::size_t equals = line.Text.find('=');
    return equals == std::string::npos ? "" : WithoutComment(line.Text.substr(equals + 1));
}

bool IsNameChar(char character) {
    return std::isalnum(static_cast<unsigned char>(character)) || character == '_';
}

bool IsName(std::string_view text) {
    return !text.empty() && std::all_of(text.begin(), text.end(), IsNameChar);
}

} // namespace makegame
