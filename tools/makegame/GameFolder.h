// The game folder while it is being made: its files in memory, and the aliases that they define and use.
#pragma once

#include "makegame/pictures/PictureList.h"

#include <map>
#include <set>

namespace makegame {

/// Names that may be given only once, whatever their letter case.
class TUniqueNames {
public:
    explicit TUniqueNames(std::string kind) : Kind(std::move(kind)) {}

    /// A second use is a slip that names both places.
    void Add(const std::string& name, const TPlace& place);
    bool Has(std::string_view name) const { return Uses.contains(UpperCased(name)); }
    /// As they were written.
    std::vector<std::string_view> Names() const;

private:
    struct TUse {
        std::string Name;
        TPlace Place;
    };
    std::string Kind;
    std::map<std::string, TUse> Uses;
};

/// The game ends the name of an alias at "|", ";" or the end of the line; only structures and scripts also at a blank.
enum class AliasEnd : bool { Separator, AlsoBlank };

/// Whether the files that the game writes its options to are left as they are.
enum class PlayerOptions : bool { Replace, Keep };

/// The list of the pictures, in the game folder.
inline constexpr const char* PictureListName = ".pictures";

/// Where the lines of the text files come from, for the tools that find slips in them: "file;source;12 13 17".
inline constexpr const char* SourceListName = ".sources";

/// The file that defines the aliases, in the game folder.
inline constexpr const char* AliasesName = "Aliases/All.ini";

/// In a draft of the game folder: the slips that have been told already.
inline constexpr const char* ToldSlipsName = ".slips";

/// The same game is made twice: for the windows, and for the panels that a player of the classic interface uses.
enum class Interface : bool { Windows, Classic };

/// Where data/ has the settings and panels that only the classic game gets.
inline constexpr const char* ClassicSources = "classic";

class TGameFolder {
public:
    explicit TGameFolder(Interface playedWith = Interface::Windows) : PlayedWith(playedWith) {}
    const Interface PlayedWith;

    /// False when some could not be read: then each use of them would look like a slip.
    bool HasAllNames = true;

    /// What paintgame will paint.
    TPictureList Pictures;

    /// Names are relative to the game folder and written with "/". Both add a file only once.
    void AddFile(const std::string& name, std::string bytes, const TPlace& place);

    /// The aliases that the lines use are checked by Finish, so they may be defined later.
    void AddTextFile(const std::string& name, const std::vector<TLine>& lines, const TPlace& place,
                     AliasEnd end = AliasEnd::Separator);

    /// Those of a file that AddTextFile has added.
    const std::vector<TLine>& LinesOf(const std::string& name) const { return TextFiles.at(name); }

    /// The name is without its "$". The value can only use aliases that were added before.
    void AddAlias(const std::string& name, const std::string& value, const TPlace& place);
    /// The same for what bears the number of its place in a list, by which saved games know it.
    void AddAlias(const std::string& name, int number, const TPlace& place);

    struct TNumbered {
        std::string Alias;
        int Number;
        TPlace Place;
    };
    /// List by list, in their order.
    const std::vector<TNumbered>& AllNumbered() const { return Numbered; }

    /// Finish asks for it unless a line uses the alias.
    void ExpectUse(const std::string& alias, const std::string& question, const TPlace& place) {
        ExpectedUses.push_back({UpperCased(alias), question, place});
    }

    /// A name that the game itself makes an alias of, as it does with the keys of strings.
    void ReserveAlias(const std::string& name, const TPlace& place) { AliasNames.Add(name, place); }

    const TUniqueNames& Aliases() const { return AliasNames; }

    /// Texts that windows show by their keys.
    void AddText(const std::string& key) { Texts.emplace(UpperCased(key), key); }
    bool HasText(std::string_view key) const { return Texts.contains(UpperCased(key)); }
    const std::map<std::string, std::string>& TextKeys() const { return Texts; }

    /// In any letter case.
    bool HasFile(const std::string& name) const { return FileNames.Has(name); }

    /// A slip unless all aliases in the line are known by now.
    void CheckAliases(const TLine& line, AliasEnd end = AliasEnd::Separator) const;

    /// Checks all uses of aliases and what else the lines name, and adds the file that defines the aliases and the list
    /// of the sources.
    void Finish(const Path& sources);

    const std::map<std::string, std::string>& Files() const { return Contents; }

    /// Writes what has changed and removes what an earlier run wrote and this one does not. Leaves all else alone.
    void Write(const Path& folder, PlayerOptions options) const;

private:
    struct TAliasUse {
        TLine Line;
        AliasEnd End;
    };

    struct TExpectedUse {
        std::string Alias, Question; ///< the alias in capitals
        TPlace Place;
    };

    void AskForUnused() const;

    std::map<std::string, std::string> Contents;
    TUniqueNames FileNames{"file"}, AliasNames{"alias"};
    std::string AliasFile;
    std::vector<TNumbered> Numbered;
    std::vector<TAliasUse> AliasUses;
    std::vector<TExpectedUse> ExpectedUses;
    std::map<std::string, std::vector<TLine>> TextFiles;
    std::map<std::string, std::string> Texts; ///< by their keys in capitals
};

/// "strTutorialName"
bool IsKeyOfText(std::string_view word);

/// A slip for each picture, text, event and script that a line names and the game lacks (References.cpp).
void CheckReferences(const std::map<std::string, std::vector<TLine>>& files, const TGameFolder& game);

/// A slip for each decision, research and the like whose event is not where it looks for it (TriggeredEvents.cpp).
void CheckTriggeredEvents(const std::map<std::string, std::vector<TLine>>& files);

/// A slip for each value that is of another kind than those that the same key has elsewhere (Habits.cpp).
void CheckHabits(const std::map<std::string, std::vector<TLine>>& files);

/// A slip for each list of the new game that numbers something otherwise than the saved games in the folder do
/// (SavedNumbers.cpp).
void CheckSavedNumbers(const Path& folder, const TGameFolder& game);

} // namespace makegame
