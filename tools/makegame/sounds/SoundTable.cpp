// Reading the table of sounds, and playing its rows.
#include "makegame/sounds/SoundTable.h"

#include "makegame/GameFolder.h"
#include "makegame/sounds/Score.h"
#include "makegame/sounds/kit/Instruments.h"
#include "platform/FileSystem.h"

#include <charconv>
#include <sstream>

namespace makegame {
namespace {

constexpr const char* TableName = "Sounds.txt";
constexpr double LoudestPeak = 0.42; // below -6 dB

/// "drum at=.2 level=.5 pitch=.8 long=2 times=4 every=.3"
struct TEvent {
    std::string Instrument;
    sound::TTouch Touch;
    int Times = 1;
    double Every = 0.1;
};

double ReadNumber(const std::string& text, const TPlace& place) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) throw TSlip(place, "\"" + text + "\" is no number");
    return number;
}

TEvent ReadEvent(const std::string& text, const TPlace& place) {
    TEvent event;
    std::istringstream words(text);
    words >> event.Instrument;
    for (std::string word; words >> word;) {
        const std::size_t equals = word.find('=');
        const std::string key = word.substr(0, equals);
        const double value = ReadNumber(equals == word.npos ? "" : word.substr(equals + 1), place);
        if (value < 0) throw TSlip(place, key + " can't be below 0");
        if (key == "at")
            event.Touch.Start = value;
        else if (key == "level")
            event.Touch.Level = value;
        else if (key == "pitch")
            event.Touch.Pitch = value;
        else if (key == "long")
            event.Touch.Length = value;
        else if (key == "times")
            event.Times = int(value);
        else if (key == "every")
            event.Every = value;
        else
            throw TSlip(place, "unknown key " + key);
    }
    return event;
}

/// Nobody marches or fires like a machine.
void PlayEvent(const TEvent& event, const TPlace& place, sound::TTrack& track, paint::TRandom& random) {
    sound::TTouch touch = event.Touch;
    for (int time = 0; time < event.Times; ++time) {
        if (!sound::Play(event.Instrument, touch, track, random))
            throw TSlip(place, "there is no instrument " + event.Instrument);
        touch.Start = event.Touch.Start + (time + 1 + random.Between(-0.08, 0.08)) * event.Every;
        touch.Level = event.Touch.Level * random.Between(0.75, 1.1);
        touch.Pitch = event.Touch.Pitch * random.Between(0.95, 1.05);
    }
}

sound::TTrack PlayRow(const TSoundRow& row, std::uint32_t seed) {
    paint::TRandom random(seed);
    sound::TTrack track;
    if (row.Recipe != "-")
        for (const std::string& event : Split(row.Recipe, '+'))
            PlayEvent(ReadEvent(event, row.Place), row.Place, track, random);
    track.Samples.resize(std::max(track.Samples.size(), std::size_t(sound::Rate / 20)));
    track.Finish(LoudestPeak * row.Loudness);
    return track;
}

/// Other builds may be using the folder.
void Write(const Path& file, const std::string& bytes) {
    if (!platform::ReplaceFile(platform::GamePath(absolute(file).string()), bytes))
        throw std::runtime_error("Cannot write " + file.string());
}

} // namespace

std::vector<TSoundRow> ReadSoundTable(const Path& folder) {
    std::vector<TSoundRow> rows;
    TUniqueNames names("sound");
    if (!exists(folder / TableName)) return rows;
    const auto readRow = [&](const TLine& line) {
        const std::vector<std::string> parts = Split(line.Text, ';');
        if (parts.size() < 2 || parts.size() > 3 || !IsName(parts[0]))
            throw TSlip(line.Place, "expected \"Name ; what is heard\"");
        names.Add(parts[0], line.Place);
        const double loudness = parts.size() > 2 ? ReadNumber(parts[2], line.Place) : 100;
        if (loudness < 1 || loudness > 100) throw TSlip(line.Place, "the loudness is no share from 1 to 100");
        rows.push_back({parts[0], parts[1], loudness / 100, line.Place});
    };
    for (const TLine& line : ReadLines(folder / TableName)) Tolerating([&] { readRow(line); });
    return rows;
}

void MakeSounds(const Path& sources, const Path& folder) {
    std::string sounds, musics;
    int number = 0;
    const std::vector<TSoundRow> rows = ReadSoundTable(sources);
    if (const std::string slips = TNotedSlips::Take(); !slips.empty()) throw TSlip(slips);
    for (const TSoundRow& row : rows) {
        Write(folder / (row.Name + ".wav"), PlayRow(row, std::uint32_t(number + 1)).Wav());
        sounds += "Sound" + std::to_string(number++) + " = " + row.Name + ".wav\r\n";
    }
    number = 0;
    for (const Path& score : ListSources(sources / "music")) {
        const std::string name = score.stem().string() + ".mp3"; // whatever it holds
        Write(folder / name, PlayScore(score).Wav());
        musics += "Music" + std::to_string(number++) + " = " + name + "\r\n";
    }
    Write(folder / "Sounds.ini", sounds);
    Write(folder / "Musics.ini", musics);
}

} // namespace makegame
