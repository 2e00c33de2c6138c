// What the sources name in plain words, without "$": pictures, texts, events, scripts and dates. Only the running game
// would miss them, and it says nothing.
#include "makegame/GameFolder.h"
#include "makegame/Nearest.h"

#include <algorithm>

namespace makegame {

namespace {

constexpr std::string_view EventStart = "evt_", TextStart = "str";

std::vector<std::string> Words(const std::string& text) {
    const auto isOfWord = [](char character) {
        return IsNameChar(character) || std::string_view("$./").find(character) != std::string_view::npos;
    };
    std::vector<std::string> words;
    for (auto start = text.begin(); start != text.end();) {
        start = std::find_if(start, text.end(), isOfWord);
        const auto end = std::find_if_not(start, text.end(), isOfWord);
        if (start != end) words.emplace_back(start, end);
        start = end;
    }
    return words;
}

bool IsScript(std::string_view word) {
    return (word.ends_with(".sct") || word.ends_with(".inc")) && word.size() > 4;
}

bool IsDate(std::string_view word) {
    return std::ranges::count(word, '/') == 2 && word.find_first_not_of("0123456789/") == std::string_view::npos &&
           std::ranges::all_of(Split(word, '/'), [](const std::string& part) { return !part.empty(); });
}

/// "1001/05/01" or "01/05/1001"
bool IsInCalendar(const std::string& date) {
    constexpr int daysOfMonths[] = {31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const std::vector<std::string> parts = Split(date, '/');
    const std::string& day = parts.front().size() == 4 ? parts.back() : parts.front();
    const auto isUpTo = [](const std::string& part, int most) {
        return part.size() == 2 && std::stoi(part) >= 1 && std::stoi(part) <= most;
    };
    return date.size() == 10 && isUpTo(parts[1], 12) && isUpTo(day, daysOfMonths[std::stoi(parts[1]) - 1]);
}

/// The tag of a nation takes the place of these letters when a treaty runs the event.
bool HoldsTag(std::string_view event) {
    return event.find("XXX") != event.npos || event.find("YYY") != event.npos;
}

/// A unit's plate and its counter have pictures of their own, whose names end as that of the portrait does.
std::vector<std::string> PicturesBeside(const std::string& portrait) {
    const std::string ending = portrait.substr(std::min(portrait.find('_'), portrait.size()));
    return {"Unit" + ending, "Army" + ending, "Fleet" + ending};
}

/// Whether the picture in the line stands beside the text of a message or a question, as large as it is painted.
bool TellsStory(const TLine& line) {
    return KeyOf(line) == "GENTEXTMSG" || line.Text.find("TextChoice1") != std::string::npos;
}

void AskForSize(const TPictureOrder& picture) {
    constexpr int width = 260, height = 180;
    const auto sizeOf = [](int x, int y) { return std::to_string(x) + "x" + std::to_string(y); };
    if (picture.Width != width || picture.Height != height)
        Ask(picture.Place, "is " + sizeOf(picture.Width, picture.Height) +
                               " meant? A message or a question has room for " + sizeOf(width, height));
}

class TReferences {
public:
    explicit TReferences(const TGameFolder& game) : Game(game) {}

    /// An event may be named before the line that begins it.
    void NoteEvents(const TLine& line) {
        if (line.Text.ends_with(".inc")) Included.insert("Includes/" + line.Text);
        if (!line.Text.starts_with("StartEvent")) return;
        for (const std::string& word : Words(line.Text))
            if (word.starts_with(EventStart)) Events.emplace(UpperCased(word), word);
    }

    /// A part of scripts that none takes, as in a generated world, may tell of events that are not there.
    void Check(const std::string& file, const TLine& line) {
        const bool isRun = !file.starts_with("Includes/") || Included.contains(file);
        const TLine plain{WithoutComment(line.Text), line.Place};
        for (const std::string& word : Words(plain.Text)) {
            if (IsKeyOfText(word)) NeedName(word, Game.TextKeys(), "no text has the key ", line.Place);
            if (IsScript(word)) Need(HasScript(word), "there is no script " + word, line.Place);
            if (IsDate(word)) Need(IsInCalendar(word), word + " is no date: 1001/05/01 is one", line.Place);
            if (isRun && word.starts_with(EventStart) && !HoldsTag(word))
                NeedName(word, Events, "no script begins the event ", line.Place);
        }
        if (plain.Text.starts_with("SetFacDisplayColors"))
            for (const std::string& word : Words(ValueOf(plain)))
                Need(Game.Aliases().Has(word), "no alias is called " + word + Perhaps(word, Game.Aliases().Names()),
                     line.Place);
        for (const std::string& picture : NamedPictures(plain.Text)) {
            NeedPicture(picture, line.Place);
            if (const TPictureOrder* order = Game.Pictures.Find(picture); order && TellsStory(plain))
                AskForSize(*order);
            // One that is missing tells the set, which brings the others too.
            if (!plain.Text.starts_with("Portrait") || !HasPicture(picture)) continue;
            const std::vector<std::string> beside = PicturesBeside(picture);
            NeedPicture(beside[0], line.Place);
            if (!HasPicture(beside[2])) NeedPicture(beside[1], line.Place);
        }
    }

    void Finish() const {
        if (!Missing.empty()) throw TSlip(Missing);
    }

private:
    bool HasPicture(const std::string& name) const {
        return Game.Pictures.Fits(name) || Game.HasFile("Graphics/" + name);
    }

    bool HasScript(const std::string& word) const {
        return Game.HasFile("Events/" + word) || Game.HasFile("Includes/" + word);
    }

    void NeedPicture(const std::string& name, const TPlace& place) {
        if (HasPicture(name)) return;
        const std::string advice = Game.Pictures.AdviceFor(name);
        Need(false, advice.empty() ? "nothing paints the picture " + name : advice, place);
    }

    /// The names are known by their capitals.
    void NeedName(const std::string& word, const std::map<std::string, std::string>& names,
                  const std::string& complaint, const TPlace& place) {
        if (names.contains(UpperCased(word))) return;
        std::vector<std::string_view> all;
        for (const auto& [key, name] : names) all.push_back(name);
        Need(false, complaint + word + Perhaps(word, all), place);
    }

    /// All are told at once: a new model alone lacks half a dozen pictures. Inherited lines are told once.
    void Need(bool isThere, const std::string& complaint, const TPlace& place) {
        if (isThere || !Told.insert(complaint).second) return;
        Missing += std::string(Missing.empty() ? "" : "\n") + TSlip(place, complaint).what();
    }

    const TGameFolder& Game;
    std::map<std::string, std::string> Events;
    std::set<std::string> Included;
    std::set<std::string> Told;
    std::string Missing;
};

} // namespace

bool IsKeyOfText(std::string_view word) {
    return word.starts_with(TextStart) && word.size() > TextStart.size() && IsName(word) &&
           std::isupper(static_cast<unsigned char>(word[TextStart.size()]));
}

void CheckReferences(const std::map<std::string, std::vector<TLine>>& files, const TGameFolder& game) {
    TReferences references(game);
    for (const auto& [name, lines] : files)
        for (const TLine& line : lines) references.NoteEvents(line);
    for (const auto& [name, lines] : files)
        for (const TLine& line : lines) references.Check(name, line);
    references.Finish();
}

} // namespace makegame
