// Collecting the files of the game folder, checking their aliases, and writing them out.
#include "makegame/GameFolder.h"

#include "makegame/Nearest.h"

#include <algorithm>
#include <sstream>

namespace makegame {

namespace {

constexpr const char* LineEnd = "\r\n";

/// Lists what the last run wrote, so that only our own files are ever removed.
constexpr const char* ManifestName = ".generated";

bool HoldsPlayerOptions(std::string_view name) {
    return name == "Settings/General.opt" || name == "Settings/Display.opt";
}

std::string AliasNameAt(std::string_view rest, AliasEnd end) {
    if (end == AliasEnd::AlsoBlank) return {rest.begin(), std::find_if_not(rest.begin(), rest.end(), IsNameChar)};
    const std::size_t bar = rest.find('|');
    return Trimmed(rest.substr(0, bar != std::string_view::npos ? bar : rest.find(';')));
}

void WriteIfChanged(const Path& file, const std::string& bytes) {
    if (exists(file) && ReadBytes(file) == bytes) return;
    create_directories(file.parent_path());
    WriteBytes(file, bytes);
}

} // namespace

void TUniqueNames::Add(const std::string& name, const TPlace& place) {
    const auto [entry, isNew] = Uses.emplace(UpperCased(name), TUse{name, place});
    if (!isNew) throw TSlip(place, "the " + Kind + " " + name + " is already given at " + entry->second.Place.Text());
}

std::vector<std::string_view> TUniqueNames::Names() const {
    std::vector<std::string_view> names;
    for (const auto& [key, use] : Uses) names.push_back(use.Name);
    return names;
}

void TGameFolder::AddFile(const std::string& name, std::string bytes, const TPlace& place) {
    FileNames.Add(name, place);
    Contents[name] = std::move(bytes);
}

void TGameFolder::AddTextFile(const std::string& name, const std::vector<TLine>& lines, const TPlace& place,
                              AliasEnd end) {
    std::string bytes;
    for (const TLine& line : lines) {
        bytes += line.Text + LineEnd;
        if (line.Text.find('$') != std::string::npos) AliasUses.push_back({line, end});
    }
    AddFile(name, std::move(bytes), place);
    TextFiles[name] = lines.empty() ? std::vector<TLine>{{"", place}} : lines; // an empty one has a place as well
}

void TGameFolder::AddAlias(const std::string& name, const std::string& value, const TPlace& place) {
    if (!IsName(name)) throw TSlip(place, "the name \"" + name + "\" may only hold letters, digits and \"_\"");
    if (value.empty()) throw TSlip(place, "the alias " + name + " has no value");
    CheckAliases({value, place});
    AliasNames.Add(name, place);
    AliasFile += "$" + name + " = " + value + LineEnd;
}

void TGameFolder::AddAlias(const std::string& name, int number, const TPlace& place) {
    AddAlias(name, std::to_string(number), place);
    Numbered.push_back({name, number, place});
}

void TGameFolder::CheckAliases(const TLine& line, AliasEnd end) const {
    if (!HasAllNames) return;
    const std::string text = WithoutComment(line.Text);
    std::string unknown;
    for (std::size_t at = text.find('$'); at != std::string::npos; at = text.find('$', at + 1)) {
        const std::string_view rest = std::string_view(text).substr(at + 1);
        const std::string name = AliasNameAt(rest, end);
        if (AliasNames.Has(name)) continue;
        std::string plain(rest.substr(0, rest.find_first_of("|;")));
        const bool isPlain = std::erase_if(plain, [](char letter) { return !IsNameChar(letter); }) == 0;
        const std::string complaint = IsKeyOfText(name) ? "no text has the key " : "unknown alias $",
                          advice =
                              !isPlain && AliasNames.Has(plain)
                                  ? "; write $" + plain + ", as an alias has only digits and letters without accents"
                              : name.find(' ') == name.npos ? Perhaps(name, AliasNames.Names())
                                                            : " (end an alias with \"|\")";
        unknown += std::string(unknown.empty() ? "" : "\n") + TSlip(line.Place, complaint + name + advice).what();
    }
    if (!unknown.empty()) throw TSlip(unknown);
}

void TGameFolder::AskForUnused() const {
    std::set<std::string> used;
    for (const TAliasUse& use : AliasUses)
        for (std::size_t at = use.Line.Text.find('$'); at != std::string::npos; at = use.Line.Text.find('$', at + 1))
            used.insert(UpperCased(AliasNameAt(std::string_view(use.Line.Text).substr(at + 1), AliasEnd::AlsoBlank)));
    for (const TExpectedUse& expected : ExpectedUses)
        if (!used.contains(expected.Alias)) Ask(expected.Place, expected.Question);
}

void TGameFolder::Finish(const Path& sources) {
    for (const TAliasUse& use : AliasUses) Tolerating([&] { CheckAliases(use.Line, use.End); });
    AskForUnused();
    CheckHabits(TextFiles);
    if (HasAllNames) Tolerating([&] { CheckReferences(TextFiles, *this); });
    CheckTriggeredEvents(TextFiles);
    // One file, so that the order in which aliases are read does not depend on names of files.
    AddFile(AliasesName, AliasFile, {});

    std::string list;
    for (const auto& [name, lines] : TextFiles) {
        if (lines.empty() || lines.front().Place.File.empty()) continue;
        list += name + ";" + Path(lines.front().Place.File).lexically_relative(sources).string() + ";";
        for (const TLine& line : lines) list += std::to_string(line.Place.Line) + " ";
        list += "\n";
    }
    AddFile(SourceListName, std::move(list), {});
}

void TGameFolder::Write(const Path& folder, PlayerOptions options) const {
    const auto isKept = [&](const std::string& name) {
        return options == PlayerOptions::Keep && HoldsPlayerOptions(name) && exists(folder / name);
    };

    std::istringstream earlier(exists(folder / ManifestName) ? ReadBytes(folder / ManifestName) : "");
    for (std::string name; std::getline(earlier, name);)
        if (!name.empty() && !Contents.contains(name) && !isKept(name)) remove(folder / name);

    std::string manifest;
    for (const auto& [name, bytes] : Contents) manifest += name + "\n";
    WriteIfChanged(folder / ManifestName, manifest);
    for (const auto& [name, bytes] : Contents)
        if (!isKept(name)) WriteIfChanged(folder / name, bytes);
}

} // namespace makegame
