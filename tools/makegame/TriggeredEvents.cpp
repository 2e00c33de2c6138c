// The events that decisions, hazards, research, structures and treaties run. Each names a file of events and an event
// in it. Where the two don't fit, the game finds nothing to run, and the plan comes to nothing as if by bad luck.
#include "makegame/GameFolder.h"

#include <algorithm>

namespace makegame {

namespace {

constexpr std::string_view ListFolder = "GameData/", EventFolder = "Events/", ScriptFolder = "Scripts/";

/// The keys that name the file, and the event.
constexpr std::pair<std::string_view, std::string_view> Triggers[] = {{"EFFECT_SCRIPTFILENAME", "EFFECT_SCRIPTNAME"},
                                                                      {"TEMPLATEFILE", "TRIGGERS"},
                                                                      {"SCRIPTFILENAME", "SCRIPTNAME"},
                                                                      {"SCRIPTFILENAMER", "SCRIPTNAMER"}};

struct TEvent {
    TPlace Place;
    bool HasConditions = false;
};

/// The events of a file and what it includes, all by their names in capitals.
struct TEventFile {
    std::map<std::string, TEvent> Events;
    std::map<std::string, TPlace> Includes;
};

TEventFile ReadEvents(const std::vector<TLine>& lines) {
    TEventFile file;
    TEvent* event = nullptr;
    for (const TLine& line : lines) {
        const std::string word = KeyOf({WithoutComment(line.Text), line.Place});
        if (word == "STARTEVENT")
            event = &file.Events.emplace(UpperCased(Split(ValueOf(line), '|')[0]), TEvent{line.Place}).first->second;
        if (word == "CONDITIONS" && event) event->HasConditions = true;
        if (word.ends_with(".SCT")) file.Includes.emplace(word, line.Place);
    }
    return file;
}

class TTriggeredEvents {
public:
    explicit TTriggeredEvents(const std::map<std::string, std::vector<TLine>>& files) {
        for (const auto& [name, lines] : files) {
            if (name.starts_with(EventFolder))
                Files.emplace(UpperCased(name.substr(EventFolder.size())), ReadEvents(lines));
            if (!name.starts_with(ScriptFolder)) continue;
            for (const TLine& line : lines)
                if (KeyOf(line) == "SCENNAME")
                    Histories.insert(UpperCased(Path(ValueOf(line)).stem().string()) + ".SCT");
        }
    }

    void Check(const std::vector<TLine>& definition) const {
        const auto find = [&](std::string_view key) {
            const auto line = std::ranges::find(definition, key, KeyOf);
            return line == definition.end() ? nullptr : &*line;
        };
        for (const auto& [fileKey, eventKey] : Triggers)
            if (const TLine *file = find(fileKey), *event = find(eventKey); file && event) Check(*file, *event);
    }

private:
    void Check(const TLine& fileLine, const TLine& eventLine) const {
        const std::string name = ValueOf(fileLine), event = ValueOf(eventLine);
        const auto file = Files.find(UpperCased(name));
        if (file == Files.end() || event.empty()) return; // what does not exist at all is told with the references
        if (const TEvent* found = Find(file->first, UpperCased(event), 0))
            return found->HasConditions ? void() : CheckHistories(file->first, event, found->Place);
        for (const auto& [other, events] : Files)
            if (const auto found = events.Events.find(UpperCased(event)); found != events.Events.end()) {
                // The block's own line, when it inherits the other.
                const TPlace& place = fileLine.Place.Line > eventLine.Place.Line ? fileLine.Place : eventLine.Place;
                return TNotedSlips::Add({place, "the event " + event + " is not in " + name +
                                                    ", where this looks for it, but at " + found->second.Place.Text() +
                                                    ": move it to " + name});
            }
    }

    const TEvent* Find(const std::string& file, const std::string& event, int depth) const {
        constexpr int deepest = 8;
        const auto found = Files.find(file);
        if (found == Files.end() || depth > deepest) return nullptr;
        const auto& [events, includes] = found->second;
        if (const auto own = events.find(event); own != events.end()) return &own->second;
        for (const auto& [included, place] : includes)
            if (const TEvent* other = Find(included, event, depth + 1)) return other;
        return nullptr;
    }

    /// A history runs all that it holds as soon as their conditions allow it.
    void CheckHistories(const std::string& file, const std::string& event, const TPlace& place) const {
        const std::string advice = "; an event that a decision, hazard or research runs belongs in a file that no "
                                   "history takes in, such as Regions.sct";
        if (Histories.contains(file) && !TNotedSlips::Has(place))
            TNotedSlips::Add({place, event + " has no conditions, and this history would run it by itself" + advice});
        for (const auto& [name, other] : Files)
            if (const auto include = other.Includes.find(file);
                Histories.contains(name) && include != other.Includes.end() && !TNotedSlips::Has(include->second))
                TNotedSlips::Add({include->second,
                                  "this history would run " + event + " by itself, which has no conditions" + advice});
    }

    std::map<std::string, TEventFile> Files; ///< by their names in capitals
    std::set<std::string> Histories;         ///< the names that the events of a scenario have
};

} // namespace

void CheckTriggeredEvents(const std::map<std::string, std::vector<TLine>>& files) {
    const TTriggeredEvents events(files);
    for (const auto& [name, lines] : files)
        if (name.starts_with(ListFolder)) events.Check(lines);
}

} // namespace makegame
