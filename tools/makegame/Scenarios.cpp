// The scripts that set up the scenarios. They are the game's own scripts, but for four kinds of table rows, each of
// which stands for a few dozen lines.
#include "makegame/Modules.h"
#include "makegame/map/MapPlan.h"

#include <algorithm>
#include <sstream>
#include <tuple>

namespace makegame {

namespace {

/// An entry of a list such as "City 3 Aldmill, Fort": a short name, a number that is 1 unless given, and perhaps a
/// title.
struct TEntry {
    std::string Name;
    int Number = 1;
    std::string Title;
};

std::vector<TEntry> ReadEntries(const std::string& cell, const TPlace& place) {
    std::vector<TEntry> entries;
    if (cell.empty()) return entries;
    for (const std::string& text : Split(cell, ',')) {
        std::istringstream words(text);
        TEntry& entry = entries.emplace_back();
        const bool read = words >> entry.Name && (words.eof() || words >> entry.Number);
        if (!read || entry.Number < 0) throw TSlip(place, "expected a name and perhaps a number: " + text);
        std::getline(words >> std::ws, entry.Title);
    }
    return entries;
}

/// "@works Gullspire ; City 2, Harbor 2" gives its first word and its cells.
std::pair<std::string, std::vector<std::string>> SplitRow(const std::string& text) {
    const std::size_t blank = std::min(text.find_first_of(" \t"), text.size());
    return {text.substr(0, blank), Split(text.substr(blank), ';')};
}

class TRowWriter {
public:
    TRowWriter(const TLine& row, std::vector<TLine>& script) : Place(row.Place), Script(script) {
        std::tie(Kind, Cells) = SplitRow(row.Text);
        Region = "$rgn" + ShortName(Cells[0]);
    }

    void Write() {
        Add("SelectRegion", Region);
        if (Kind == "@land")
            WriteLand();
        else if (Kind == "@people")
            WritePeople();
        else if (Kind == "@works")
            WriteWorks();
        else if (Kind == "@force")
            WriteForce();
        else
            throw TSlip(Place, "expected @land, @people, @works or @force");
    }

private:
    void WriteLand() {
        NeedCells(5, 5, "region ; loyalty ; development ; transport ; victory points");
        Add("ChangeRgnOwner", "ALL"); // for a nation that rises on the land of another
        Add("AddNationalRegions", Region);
        Add("SetControl", "100");
        Add("SetLoyalty", Cells[1]);
        Add("Development", Cells[2]);
        Add("Transport", "$trs" + Cells[3]);
        Add("VP", Cells[4]);
    }

    void WritePeople() {
        NeedCells(6, 6, "region ; six classes ; contentment ; education ; ethnic groups ; religions");
        std::istringstream counts(Cells[1]);
        for (const std::string name : {"Serviles", "Peasants", "Workers", "Middle", "Upper", "Aristos"}) {
            int count = 0;
            if (!(counts >> count) || count < 0) throw TSlip(Place, "expected the number of " + name + ", from 0 on");
            Add("ChgPop" + name, std::to_string(count));
        }
        if (std::string more; counts >> more) throw TSlip(Place, "there are six classes, and no place for " + more);
        Add("PopContentPerc", Cells[2]);
        Add("PopEducationPerc", Cells[3]);
        for (const std::string& shares : {Cells[4], Cells[5]}) {
            int sum = 0;
            for (const TEntry& share : Entries(shares)) sum += share.Number;
            if (sum != 100)
                throw TSlip(Place, "these shares add up to " + std::to_string(sum) + ", and not 100: " + shares);
        }
        AddPairs("ChgPopEthnics", "$eth", Cells[4]);
        AddPairs("ChgPopReligions", "$rel", Cells[5]);
    }

    void WriteWorks() {
        NeedCells(3, 4, "region ; structures ; known resource sites [; hidden ones]");
        AddPairs("ChgResSites", "$mer", Cells[2]);
        AddPairs("DiscoverResSites", "$mer", Cells[2]);
        if (Cells.size() > 3) AddPairs("ChgResSites", "$mer", Cells[3]);
        for (const TEntry& structure : ReadEntries(Cells[1], Place)) {
            Add("CreateStruc");
            Add("SetType", "$stc" + structure.Name);
            Add("SetLevel", std::to_string(structure.Number));
            if (!structure.Title.empty())
                Add("SetName", structure.Title);
            else if (structure.Name == "City")
                Add("SetName", Cells[0]);
            else if (structure.Name == "Fort")
                Add("SetName", "Fort " + Cells[0]);
            Add("Apply");
        }
    }

    void WriteForce() {
        NeedCells(4, 5, "region ; name ; land or sea, and how it stands ; units [; GHQ, HQ or combine n]");
        const std::vector<TEntry> traits = Entries(Cells[2]);
        const auto trait = [&](std::string_view name) {
            const auto found = std::ranges::find(traits, name, &TEntry::Name);
            return found == traits.end() ? 0 : found->Number;
        };
        for (const TEntry& given : traits)
            if (std::ranges::count(Traits, given.Name) == 0) throw TSlip(Place, "a force cannot be " + given.Name);

        Add("CreateGroup");
        if (!Cells[1].empty()) Add("SetName", Cells[1]);
        Add("SetKind", trait("sea") ? "Nav" : "Land");
        Add("Posture", trait("offensive") ? "$posOffensive" : trait("passive") ? "$posPassive" : "$posDefensive");
        Add("InCS", std::to_string(trait("inside")));
        Add("SetEntrench", std::to_string(trait("entrenched")));
        Add("Apply");
        Add("FixType", std::to_string(trait("fixed")));

        std::vector<std::string> units;
        for (const TEntry& unit : Entries(Cells[3])) units.insert(units.end(), unit.Number, unit.Name);
        if (units.empty()) throw TSlip(Place, "this force has no units");
        for (const std::string& unit : units) {
            Add("CreateUnit");
            Add("SetType", "$uni" + unit);
            if (&unit == &units.back() && Cells.size() > 4) WriteCommit(Cells[4]);
            Add("Apply");
        }
    }

    /// What becomes of the force once its last unit is there.
    void WriteCommit(const std::string& cell) {
        const std::string word = cell.substr(0, cell.find(' '));
        const auto mode = std::ranges::find(Commits, word);
        if (mode == std::end(Commits)) throw TSlip(Place, "expected GHQ, HQ or combine");
        Add("SetCommit", std::to_string(mode - std::begin(Commits) + 1));
        if (word != cell) Add("GMEParam", Trimmed(cell.substr(word.size())));
    }

    void NeedCells(std::size_t least, std::size_t most, const std::string& form) const {
        if (Cells.size() < least || Cells.size() > most) throw TSlip(Place, "expected " + Kind + " " + form);
    }

    std::vector<TEntry> Entries(const std::string& cell) const {
        std::vector<TEntry> entries = ReadEntries(cell, Place);
        for (const TEntry& entry : entries)
            if (!entry.Title.empty()) throw TSlip(Place, "expected a comma or the end after " + entry.Name);
        return entries;
    }

    void AddPairs(const std::string& keyword, const std::string& aliasPrefix, const std::string& cell) {
        std::string pairs;
        for (const TEntry& entry : Entries(cell))
            pairs += (pairs.empty() ? "" : "|") + aliasPrefix + entry.Name + "|" + std::to_string(entry.Number);
        if (!pairs.empty()) Add(keyword, pairs);
    }

    void Add(const std::string& keyword) { Script.push_back({keyword, Place}); }
    void Add(const std::string& keyword, const std::string& value) { Add(keyword + " = " + value); }

    static constexpr std::string_view Traits[] = {"land",   "sea",        "offensive", "passive",
                                                  "inside", "entrenched", "fixed"};
    static constexpr std::string_view Commits[] = {"GHQ", "HQ", "combine"};

    TPlace Place;
    std::vector<TLine>& Script;
    std::string Kind, Region;
    std::vector<std::string> Cells;
};

/// What a line of a script says of the keyword, if it is one of that, however it is spaced.
std::optional<std::string> ValueOf(std::string_view keyword, const TLine& line) {
    if (KeyOf(line) != UpperCased(keyword)) return std::nullopt;
    return ValueOf(line);
}

/// A region's people would be added up, and its land would change hands, so one scenario has each of these rows once,
/// whichever of its files it stands in. A town needs both.
class TRowsOfScenario {
public:
    void Check(const Path& file) {
        Read(file);
        const auto need = [](bool isThere, const std::string& region, const std::string& lack, const TPlace& place) {
            if (!isThere) TNotedSlips::Add({place, region + lack + region});
        };
        for (const auto& [region, place] : Towns) {
            need(Rows.Has("@land " + region) || Given.contains("$rgn" + region), region,
                 " belongs to nobody: this scenario has no row @land ", place);
            need(Rows.Has("@people " + region), region, " has no people: this scenario has no row @people ", place);
        }
        for (const auto& [region, nation, place] : Forces)
            if (const auto owner = Owners.find(region); owner != Owners.end() && owner->second != nation)
                Ask(place, "is " + region + " meant? It belongs to " + owner->second + ", and this force to " + nation);
    }

private:
    void Read(const Path& file) {
        if (!Files.insert(file).second) return; // it includes itself, or serves each nation
        std::string selected;
        for (const TLine& line : ReadLines(file, "//")) {
            if (const auto region = ValueOf("SelectRegion", line)) selected = *region;
            if (const auto tag = ValueOf("SelectFaction", line)) Nation = *tag;
            if (ValueOf("SetControl", line)) Given.insert(selected);
            if (line.Text.ends_with(".inc") && exists(file.parent_path() / line.Text))
                Read(file.parent_path() / line.Text);
            const auto [kind, cells] = SplitRow(line.Text);
            const std::string region = ShortName(cells[0]), row = kind + " " + region;
            if (kind == "@people" || kind == "@land") Tolerating([&] { Rows.Add(row, line.Place); });
            if (kind == "@land") Owners.emplace(region, Nation);
            if (kind == "@force") Forces.push_back({region, Nation, line.Place});
            if (kind == "@works" && cells.size() > 1 && cells[1].starts_with("City")) Towns.emplace(region, line.Place);
        }
    }

    struct TForce {
        std::string Region, Nation;
        TPlace Place;
    };

    std::set<Path> Files;
    std::string Nation; ///< that is selected
    std::map<std::string, std::string> Owners;
    std::vector<TForce> Forces;
    std::map<std::string, TPlace> Towns;
    std::set<std::string> Given; ///< the regions that a nation gets without a row
    TUniqueNames Rows{"row"};
};

std::vector<TLine> Expanded(const Path& file) {
    std::vector<TLine> script;
    for (const TLine& line : ReadAllLines(file))
        if (Trimmed(line.Text).starts_with('@'))
            Tolerating([&] { TRowWriter({Trimmed(line.Text), line.Place}, script).Write(); });
        else
            script.push_back(line);
    return script;
}

} // namespace

std::map<std::string, TSettlement> ReadSettlements(const Path& scenarios) {
    std::map<std::string, TSettlement> settlements;
    for (const Path& file : ListSources(scenarios)) {
        std::string nation;
        for (const TLine& line : ReadLines(file, "//")) {
            if (const auto tag = ValueOf("SelectFaction", line)) nation = *tag;
            if (!line.Text.starts_with('@')) continue;
            const auto [kind, cells] = SplitRow(line.Text);
            TSettlement& settlement = settlements[ShortName(cells[0])];
            if (kind == "@land" && settlement.Nation.empty()) settlement.Nation = nation;
            if (kind != "@works" || cells.size() < 2) continue;
            if (settlement.Builder.empty()) settlement.Builder = nation;
            Tolerating([&, &works = cells[1]] {
                for (const TEntry& entry : ReadEntries(works, line.Place)) {
                    (entry.Name == "Harbor" ? settlement.HasHarbour : settlement.HasTown) = true;
                    if (entry.Name == "Railway") settlement.HasRailway = true;
                }
            });
        }
    }
    return settlements;
}

void AddScenarios(const Path& folder, TGameFolder& game) {
    std::vector<TLine> batch;
    const auto addScript = [&](const Path& file) {
        const std::string name = file.filename().string();
        const TPlace place{file.string()};
        const bool isScenario = file.extension() == ".ini";
        if (!isScenario && file.extension() != ".inc")
            throw TSlip(place, std::string("expected a file that ends in .ini or .inc") +
                                   (file.extension() == ".sct" ? "; events stand in data/files/Events" : ""));
        const std::vector<TLine> script = Expanded(file);
        if (isScenario && script.empty()) throw TSlip(place, "the script is empty");
        game.AddTextFile((isScenario ? "Scripts/" : "Includes/") + name, script, place, AliasEnd::AlsoBlank);
        if (!isScenario) return;
        batch.push_back({name, place});
        TRowsOfScenario().Check(file);
    };
    for (const Path& file : ListSources(folder)) Tolerating([&] { addScript(file); });
    if (!batch.empty()) game.AddTextFile("Scripts/scriptbatch.ini", batch, {folder.string()});
}

} // namespace makegame
