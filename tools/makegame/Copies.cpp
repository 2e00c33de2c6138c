// The sources that are already in the game's own formats: aliases, settings, and all of data/files/.
#include "makegame/Modules.h"
#include "makegame/Nearest.h"

namespace makegame {

void AddAliases(const Path& folder, TGameFolder& game) {
    for (const Path& file : ListSources(folder))
        for (const TLine& line : ReadLines(file, "//"))
            Tolerating([&] {
                const TKeyLine alias = SplitKeyLine(line);
                if (!alias.Key.starts_with('$')) throw TSlip(line.Place, "expected \"$Name = Value\"");
                game.AddAlias(alias.Key.substr(1), WithoutComment(alias.Value), line.Place);
            });
}

namespace {

void AddSettingsOf(const Path& folder, TGameFolder& game) {
    TUniqueNames keys("setting");
    for (const Path& file : ListSources(folder)) {
        for (const TLine& line : ReadLines(file, "//"))
            Tolerating([&] {
                keys.Add(SplitKeyLine(line).Key, line.Place);
                game.CheckAliases(line);
            });
        game.AddTextFile("Settings/" + file.lexically_relative(folder).string(), ReadAllLines(file), {file.string()});
    }
}

} // namespace

void AddSettings(const Path& folder, TGameFolder& game) {
    AddSettingsOf(folder, game);
    if (game.PlayedWith == Interface::Classic)
        AddSettingsOf(folder.parent_path() / ClassicSources / folder.filename(), game);
}

void AddCopiedFiles(const Path& folder, TGameFolder& game) {
    constexpr std::string_view texts[] = {".sct", ".ini", ".opt"};
    const std::vector<std::string_view> data{"GameData/TradeAreas.ini", "GameData/ColonialAreas.ini",
                                             "GameData/PRDices.ini"};
    for (const Path& file : ListSources(folder)) {
        const std::string name = file.lexically_relative(folder).string();
        if (file.parent_path() == folder / "GameData" && std::ranges::count(data, UpperCased(name), UpperCased) == 0)
            TNotedSlips::Add({{file.string()}, "nothing reads this file" + Perhaps(name, data)});
        if (name.starts_with("Events/") && file.extension() != ".sct")
            TNotedSlips::Add({{file.string()}, "expected a file that ends in .sct"});
        std::string bytes = ReadBytes(file);
        const bool isBinary =
            std::ranges::count(texts, file.extension().string()) == 0 && bytes.find('\0') != std::string::npos;
        if (isBinary)
            game.AddFile(name, std::move(bytes), {file.string()});
        else
            game.AddTextFile(name, ReadAllLines(file), {file.string()}, AliasEnd::AlsoBlank);
    }
}

} // namespace makegame
