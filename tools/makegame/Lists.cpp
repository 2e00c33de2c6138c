// data/lists/: one source for each list, one definition file for each of its blocks. See data/README.md.
#include "makegame/Modules.h"
#include "makegame/Nearest.h"

#include <algorithm>

namespace makegame {

namespace {

constexpr std::string_view BlockMark = "==";
constexpr std::size_t FileNameDigits = 3;
constexpr std::string_view StructureExtension = "str";

/// Key lines in their order; a key that is set again keeps its place.
class TKeys {
public:
    void Set(const TKeyLine& keyLine, const TPlace& place) {
        const TEntry entry{UpperCased(keyLine.Key), {keyLine.Key + " = " + keyLine.Value, place}};
        const auto known =
            std::find_if(Entries.begin(), Entries.end(), [&](const TEntry& other) { return other.Key == entry.Key; });
        if (known == Entries.end())
            Entries.push_back(entry);
        else
            *known = entry;
    }

    bool Remove(std::string_view key) {
        return std::erase_if(Entries, [&](const TEntry& entry) { return entry.Key == UpperCased(key); }) > 0;
    }

    /// "Key = Value", or nothing.
    const TLine* Find(const std::string& key) const {
        const auto known = std::ranges::find(Entries, key, &TEntry::Key);
        return known == Entries.end() ? nullptr : &known->Line;
    }

    void AppendTo(std::vector<TLine>& lines) const {
        for (const TEntry& entry : Entries) lines.push_back(entry.Line);
    }

private:
    struct TEntry {
        std::string Key;
        TLine Line;
    };
    std::vector<TEntry> Entries;
};

/// The keys between "{Tag}" and "{/Tag}".
struct TRecord {
    std::string Tag;
    TKeys Keys;
};

struct TBlock {
    std::string Name, Parent;
    TPlace Place;
    std::set<std::string> Dropped, Set; ///< the keys of its own lines, in capitals
    TKeys Keys;
    std::vector<TRecord> Records;
    bool HasOwnName = false;
    bool HasAlias = false; ///< the first of its name

    TRecord& Record(const std::string& tag) {
        for (TRecord& record : Records)
            if (record.Tag == tag) return record;
        return Records.emplace_back(TRecord{tag, {}});
    }
};

struct TList {
    std::string Folder, Extension, AliasPrefix;
    TBlock Common; ///< what each block has that starts from no other
    std::vector<TBlock> Blocks;
};

constexpr std::size_t FewOf = 8; ///< one in so many is an exception
constexpr std::size_t LeastDrops = 3;

class TListReader {
public:
    TList Read(const Path& file) {
        const auto needHead = [&](const TPlace& place) {
            if (List.Folder.empty() || List.Extension.empty())
                throw TSlip(place, "this file is no list, which begins with \"@folder\" and \"@extension\"");
        };
        for (const TLine& line : ReadLines(file)) {
            if (!line.Text.starts_with('@')) needHead(line.Place);
            Tolerating([&] { ReadLine(line); });
        }
        needHead({file.string()});
        Tolerating([&] { ExpectNoOpenRecord(); });
        CheckNames();
        CheckTags();
        AskForHeirlooms();
        return std::move(List);
    }

private:
    void ReadLine(const TLine& line) {
        if (line.Text.starts_with(BlockMark)) return StartBlock(line);
        if (line.Text.starts_with('=')) { // it is read all the same, or the last block would get its keys
            TNotedSlips::Add({line.Place, "a block begins with \"== Name\""});
            return StartBlock({"=" + line.Text, line.Place});
        }
        if (List.Blocks.empty()) return ReadHeadLine(line);
        if (line.Text.starts_with('{') && line.Text.ends_with('}')) return ReadTag(line);
        ReadKey(line);
    }

    void ReadHeadLine(const TLine& line) {
        const std::string word = line.Text.substr(0, line.Text.find_first_of(" \t"));
        const std::string value = Trimmed(line.Text.substr(word.size()));
        if (word == "@folder")
            List.Folder = value;
        else if (word == "@extension")
            List.Extension = value;
        else if (word == "@alias")
            List.AliasPrefix = value;
        else if (word == "@each")
            List.Common.Keys.Set(SplitKeyLine({value, line.Place}), line.Place);
        else
            throw TSlip(line.Place, "expected \"@folder\", \"@extension\", \"@alias\", \"@each\" or \"== Name\"");
    }

    void StartBlock(const TLine& line) {
        Tolerating([&] { ExpectNoOpenRecord(); });
        OpenTag = {};
        const std::string title = line.Text.substr(BlockMark.size());
        const std::size_t colon = std::min(title.find(':'), title.size());
        std::string name = Trimmed(title.substr(0, colon)),
                    parent = Trimmed(title.substr(std::min(colon + 1, title.size())));
        if (!IsName(name)) {
            TNotedSlips::Add({line.Place,
                              "a short name holds letters, digits and \"_\", and a colon stands between it and "
                              "the block that it starts from"});
            // Read on as it was most likely meant.
            const std::size_t blank = std::min(name.find(' '), name.size());
            if (parent.empty()) parent = Trimmed(name.substr(blank));
            name.resize(blank);
        }
        TBlock block = List.Common;
        HasLostKeys = !parent.empty();
        if (HasLostKeys)
            Tolerating([&] {
                block = EarlierBlock(parent, line);
                HasLostKeys = false;
            });
        block.Place = line.Place;
        block.Parent = parent;
        block.Dropped.clear();
        block.Set.clear();
        block.HasOwnName = false;
        block.Name = IsName(name) ? name : "";
        block.HasAlias = false;
        Tolerating([&] {
            Names.Add(name, line.Place);
            block.HasAlias = !block.Name.empty();
        });
        List.Blocks.push_back(std::move(block));
        OwnKeys = TUniqueNames("key");
    }

    const TBlock& EarlierBlock(const std::string& name, const TLine& line) const {
        for (const TBlock& block : List.Blocks)
            if (block.Name == name) return block;
        throw TSlip(line.Place, "no earlier block is named " + name + Perhaps(name, Names.Names()));
    }

    void ReadTag(const TLine& line) {
        const std::string tag = line.Text.substr(1, line.Text.size() - 2);
        if (tag.starts_with('/')) {
            if (tag.substr(1) != OpenTag.Text) throw TSlip(line.Place, line.Text + " closes no record");
            OpenTag = {};
            return;
        }
        Tolerating([&] { ExpectNoOpenRecord(); });
        OpenTag = {tag, line.Place};
        Tags[tag].push_back(line.Place);
        List.Blocks.back().Record(tag);
    }

    void ReadKey(const TLine& line) {
        TBlock& block = List.Blocks.back();
        TKeys& keys = OpenTag.Text.empty() ? block.Keys : block.Record(OpenTag.Text).Keys;
        if (line.Text.starts_with('-')) {
            block.Dropped.insert(UpperCased(Trimmed(line.Text.substr(1))));
            if (!keys.Remove(Trimmed(line.Text.substr(1))) && !HasLostKeys)
                throw TSlip(line.Place, "there is no such key to drop");
            return;
        }
        const TKeyLine keyLine = SplitKeyLine(line);
        if (UpperCased(keyLine.Key) == "UID") throw TSlip(line.Place, "the order of the blocks gives the UID");
        if (keyLine.Value.empty())
            throw TSlip(line.Place, keyLine.Key + " has no value; \"-" + keyLine.Key + "\" drops an inherited one");
        OwnKeys.Add(OpenTag.Text.empty() ? keyLine.Key : OpenTag.Text + "." + keyLine.Key, line.Place);
        keys.Set(keyLine, line.Place);
        block.Set.insert(UpperCased(keyLine.Key));
        block.HasOwnName |= UpperCased(keyLine.Key) == "NAME";
    }

    /// Where nearly all have a name of their own, one without it would bear that of another.
    void CheckNames() const {
        const auto isNameless = [](const TBlock& block) { return !block.HasOwnName; };
        const std::size_t nameless = std::ranges::count_if(List.Blocks, isNameless);
        if (nameless * FewOf > List.Blocks.size()) return;
        for (const TBlock& block : List.Blocks)
            if (isNameless(block)) TNotedSlips::Add({block.Place, block.Name + " has no Name of its own"});
    }

    /// The game asks for a few records by their tags, which most blocks have.
    void CheckTags() const {
        const auto isUsual = [](const auto& tag) { return tag.second.size() >= FewOf; };
        std::vector<std::string_view> usual;
        for (const auto& tag : Tags)
            if (isUsual(tag)) usual.push_back(tag.first);
        for (const auto& tag : Tags)
            if (!usual.empty() && tag.second.size() == 1)
                TNotedSlips::Add({tag.second[0], "nothing else has a record " + tag.first + Perhaps(tag.first, usual)});
    }

    /// What most blocks that start from another one drop is its very own, such as the modifiers of a king. Only what
    /// names something: the opposite of a flag is a flag.
    void AskForHeirlooms() const {
        std::map<std::pair<std::string, std::string>, int> drops; ///< by the parent and the key
        for (const TBlock& block : List.Blocks)
            for (const std::string& key : block.Dropped) ++drops[{block.Parent, key}];
        for (const auto& [heirloom, count] : drops) {
            const auto& [parent, key] = heirloom;
            std::vector<const TBlock*> heirs;
            for (const TBlock& block : List.Blocks)
                if (block.Parent == parent && !block.Dropped.contains(key) && !block.Set.contains(key))
                    heirs.push_back(&block);
            if (count < static_cast<int>(std::max(LeastDrops, 2 * heirs.size()))) continue;
            for (const TBlock* heir : heirs)
                if (const TLine* line = heir->Keys.Find(key); line && line->Text.find('$') != std::string::npos)
                    Ask(heir->Place, "is \"" + line->Text + "\" meant? It comes from " + parent +
                                         ", and all others that start from there drop it");
        }
    }

    void ExpectNoOpenRecord() const {
        if (!OpenTag.Text.empty()) throw TSlip(OpenTag.Place, "the record " + OpenTag.Text + " is not closed");
    }

    TList List;
    TLine OpenTag;
    bool HasLostKeys = false; ///< the block starts from one that is not there
    TUniqueNames Names{"name"}, OwnKeys{"key"};
    std::map<std::string, std::vector<TPlace>> Tags; ///< of the records, with their places
};

/// In an inherited value this is the name of the block that inherits it.
constexpr std::string_view OwnName = "{this}";

std::string WithName(std::string text, const std::string& name) {
    for (std::size_t at = text.find(OwnName); at != std::string::npos; at = text.find(OwnName, at))
        text.replace(at, OwnName.size(), name);
    return text;
}

std::vector<TLine> DefinitionLines(const TBlock& block, const std::string& uid) {
    std::vector<TLine> lines{{"UID = " + uid, block.Place}};
    block.Keys.AppendTo(lines);
    for (const TRecord& record : block.Records) {
        lines.push_back({"{" + record.Tag + "}", block.Place});
        record.Keys.AppendTo(lines);
        lines.push_back({"{/" + record.Tag + "}", block.Place});
    }
    for (TLine& line : lines)
        if (line.Text.find(OwnName) != std::string::npos)
            line = {WithName(line.Text, block.Name), block.Place}; // a slip is in the name, not in the line that has it
    return lines;
}

/// The lines of a block that name it, by their keys.
void NoteOwnNames(const TBlock& block, const std::string& alias, std::map<std::string, std::vector<TLine>>& lines) {
    std::vector<TLine> all;
    block.Keys.AppendTo(all);
    for (const TLine& line : all) {
        const std::size_t equals = line.Text.find('=');
        for (const std::string& part : Split(WithoutComment(line.Text.substr(equals + 1)), '|'))
            if (part == alias) lines[line.Text.substr(0, equals)].push_back(line);
    }
}

/// Nothing brings these into the game but a line that names them.
constexpr std::pair<std::string_view, std::string_view> NeedingUse[] = {
    {"mdl", "no unit is made of this model"},
    {"fmd", "nothing brings these modifiers"},
    {"rgd", "no nation has this decision; a script gives it by ChgRgnDecisionFP = $rgd{this}|3"}};

void AddList(const TList& list, TGameFolder& game) {
    const AliasEnd end = list.Extension == StructureExtension ? AliasEnd::AlsoBlank : AliasEnd::Separator;
    int count = 0;
    std::map<std::string, std::vector<TLine>> ownNames;
    for (const TBlock& block : list.Blocks) {
        const int number = count++;
        const std::string uid = std::to_string(number);
        const std::string zeros(FileNameDigits - std::min(FileNameDigits, uid.size()), '0');
        game.AddTextFile(list.Folder + "/" + zeros + uid + "." + list.Extension, DefinitionLines(block, uid),
                         block.Place, end);
        if (list.AliasPrefix.empty() || !block.HasAlias) continue;
        const std::string alias = list.AliasPrefix + block.Name;
        NoteOwnNames(block, "$" + alias, ownNames);
        game.AddAlias(alias, number, block.Place);
        for (const auto& [prefix, question] : NeedingUse)
            if (prefix == list.AliasPrefix && block.Name != "None")
                game.ExpectUse(alias, WithName(std::string(question), block.Name), block.Place);
    }
    for (const auto& [key, lines] : ownNames) // some goods stand for themselves
        if (lines.size() == 1) TNotedSlips::Add({lines[0].Place, "\"" + lines[0].Text + "\" names itself"});
}

} // namespace

void AddLists(const Path& folder, TGameFolder& game) {
    for (const Path& file : ListSources(folder)) Tolerating([&] { AddList(TListReader().Read(file), game); });
}

} // namespace makegame
