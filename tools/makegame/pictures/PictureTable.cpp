// Reading the table of pictures, and writing out the patterns in its rows.
#include "makegame/pictures/PictureTable.h"

#include "makegame/pictures/kit/Flags.h"
#include "makegame/pictures/kit/Painters.h"
#include "makegame/pictures/kit/Portraits.h"
#include "makegame/pictures/kit/Signs.h"
#include "makegame/pictures/kit/Words.h"

#include <algorithm>
#include <charconv>

namespace makegame {

namespace {

using TRow = std::vector<std::string>; ///< name, function, size, words, keys of the ini file
constexpr std::size_t NameColumn = 0, LeastColumns = 3, MostColumns = 5;

int WholeNumber(std::string_view text, const TPlace& place) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw TSlip(place, "\"" + std::string(text) + "\" is no number");
    return number;
}

TVariants Range(std::string_view first, std::string_view rest, const TPlace& place) {
    const std::size_t slash = rest.find('/');
    const int last = WholeNumber(rest.substr(0, slash), place);
    const int step = slash == std::string_view::npos ? 1 : WholeNumber(rest.substr(slash + 1), place);
    if (step < 1) throw TSlip(place, "a range goes up by 1 or more");
    TVariants variants;
    for (int number = WholeNumber(first, place); number <= last; number += step) {
        std::string text = std::to_string(number);
        if (first.starts_with('0')) text.insert(0, std::max(first.size(), text.size()) - text.size(), '0');
        variants.push_back({text, text});
    }
    return variants;
}

class TTable {
public:
    TTable(std::map<std::string, TVariants> sets, TPictureList& list) : Sets(std::move(sets)), List(list) {}

    void Read(const TLine& line) {
        constexpr std::string_view setMark = "@set ", flagMark = "@flag ";
        if (line.Text.starts_with(setMark)) {
            const TKeyLine set = SplitKeyLine({line.Text.substr(setMark.size()), line.Place});
            if (!Sets.emplace(set.Key, ParseVariants(set.Value, line.Place)).second)
                throw TSlip(line.Place, "the set " + set.Key + " is already given");
            SetLines.emplace(set.Key, line);
            return;
        }
        if (line.Text.starts_with(flagMark)) return SetFlag({line.Text.substr(flagMark.size()), line.Place});
        TRow row = Split(line.Text, ';');
        if (row.size() < LeastColumns || row.size() > MostColumns)
            throw TSlip(line.Place, "expected \"name ; function ; size ; words ; keys\"");
        row.resize(MostColumns);
        NoteFamilies(row[NameColumn]);
        WriteOut(row, line.Place, {});
    }

private:
    /// TAG = emblem field hat
    void SetFlag(const TLine& line) {
        const TKeyLine flag = SplitKeyLine(line);
        const std::vector<std::string> words = Split(flag.Value, ' ');
        const auto nation = std::find_if(List.Nations.begin(), List.Nations.end(),
                                         [&](const paint::TNation& known) { return known.Tag == flag.Key; });
        if (nation == List.Nations.end()) throw TSlip(line.Place, "no nation has the tag " + flag.Key);
        if (words.size() != 3)
            throw TSlip(line.Place, "expected a sign, how the flag is parted, and the ruler's hat: lion bars crown");
        try {
            paint::CheckSign(words[0]);
            paint::NeedOneOf(words[1], paint::FlagFields(), "no flag is parted");
            paint::NeedOneOf(words[2], paint::Hats(), "no ruler wears");
        } catch (const std::invalid_argument& unknown) {
            throw TSlip(line.Place, unknown.what());
        }
        nation->Emblem = words[0];
        nation->Field = words[1];
        nation->Hat = words[2];
    }

    /// One row for each variant of the first pattern, and so on until there is none.
    void WriteOut(const TRow& row, const TPlace& place, TPlace setPlace) {
        for (const std::string& column : row) {
            const std::size_t start = column.find('{'), end = column.find('}', start);
            if (start == std::string::npos) continue;
            if (end == std::string::npos) throw TSlip(place, "a \"{\" is not closed");
            const std::string pattern = column.substr(start, end + 1 - start);
            const std::string inside = column.substr(start + 1, end - start - 1);
            const std::size_t equals = inside.find('=');
            const std::string variable = inside.substr(0, equals);
            const TVariants variants =
                equals == std::string::npos ? Set(variable, place) : ParseVariants(inside.substr(equals + 1), place);
            if (const auto line = SetLines.find(variable); line != SetLines.end()) setPlace = line->second.Place;
            for (const TVariant& variant : variants)
                WriteOut(With(row, pattern, "{" + variable + "}", variant), place, setPlace);
            return;
        }
        Add(row, place, setPlace);
    }

    /// Of each set that the name holds.
    void NoteFamilies(const std::string& name) {
        for (const auto& [set, line] : SetLines) {
            const std::string pattern = "{" + set + "}";
            const std::size_t start = name.find(pattern), after = start + pattern.size();
            if (start == 0 || start == std::string::npos || name.find('{') < start) continue;
            List.Families.push_back({name.substr(0, start), name.substr(after, name.find('{', after) - after), set,
                                     Split(line.Text.substr(line.Text.find('=') + 1), '|').back(), line.Place});
        }
    }

    static TRow With(TRow row, std::string_view pattern, std::string_view variable, const TVariant& variant) {
        for (std::size_t i = 0; i < row.size(); ++i)
            for (const std::string_view from : {pattern, variable})
                ReplaceAll(row[i], from, i == NameColumn ? variant.InName : variant.Elsewhere);
        return row;
    }

    const TVariants& Set(const std::string& name, const TPlace& place) const {
        const auto set = Sets.find(name);
        if (set == Sets.end()) throw TSlip(place, "nothing says what {" + name + "} runs over");
        return set->second;
    }

    /// "172x200", or "172x200@140": the whole row is painted at 140 percent then.
    static void SetSize(TPictureOrder& order, std::string_view text) {
        const std::size_t at = std::min(text.find('@'), text.size()), times = std::min(text.find('x'), at);
        const int percent = at == text.size() ? 100 : WholeNumber(text.substr(at + 1), order.Place);
        order.Width = WholeNumber(text.substr(0, times), order.Place) * percent / 100;
        order.Height = WholeNumber(text.substr(std::min(times + 1, at), at - std::min(times + 1, at)), order.Place) *
                       percent / 100;
        if (percent != 100) order.Arguments.insert(order.Arguments.begin(), "percent=" + std::to_string(percent));
    }

    void Add(const TRow& row, const TPlace& place, const TPlace& setPlace) {
        const bool isPainted = row[1] == MapPainter || row[1] == "image" || paint::IsPainter(row[1]);
        if (!isPainted) throw TSlip(place, row[0] + ": no function is called \"" + row[1] + "\"");
        TPictureOrder order{.Name = row[0], .Function = row[1], .Place = place, .SetPlace = setPlace};
        order.Arguments = Split(row[3], ' ');
        std::erase(order.Arguments, "");
        if (!row[2].empty()) SetSize(order, row[2]);
        for (const std::string& key : Split(row[4], ','))
            if (!key.empty()) order.Keys.push_back(key);
        if (const TPictureOrder* const known = List.Find(order.Name))
            throw TSlip(place, "the picture " + order.Name + " is already given at " + known->Place.Text());
        List.Add(std::move(order));
    }

    std::map<std::string, TVariants> Sets;
    std::map<std::string, TLine> SetLines;
    TPictureList& List;
};

} // namespace

TVariants ParseVariants(std::string_view text, const TPlace& place) {
    if (const std::size_t dots = text.find(".."); dots != std::string_view::npos)
        return Range(text.substr(0, dots), text.substr(dots + 2), place);
    TVariants variants;
    for (const std::string& variant : Split(text, '|')) {
        const std::size_t colon = variant.find(':');
        variants.push_back({Trimmed(variant.substr(0, colon)),
                            colon == std::string::npos ? variant : Trimmed(variant.substr(colon + 1))});
    }
    return variants;
}

void AddPictureTable(const Path& folder, const std::map<std::string, TVariants>& sets, TPictureList& list) {
    for (const Path& file : ListSources(folder)) {
        if (file.extension() == ".png") continue; // for the painter "image"
        TTable table(sets, list);
        for (const TLine& line : ReadLines(file)) Tolerating([&] { table.Read(line); });
    }
}

} // namespace makegame
