// Reading a score and playing it.
#include "makegame/sounds/Score.h"

#include "makegame/sounds/kit/Instruments.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <sstream>

namespace makegame {
namespace {

constexpr double Peak = 0.3, HallShare = 0.28, LastFade = 2.5;

const std::map<std::string, sound::Voice> Voices = {{"strings", sound::Voice::Strings},
                                                    {"harp", sound::Voice::Harp},
                                                    {"flute", sound::Voice::Flute},
                                                    {"horn", sound::Voice::Horn},
                                                    {"drum", sound::Voice::Drum}};

struct TNote {
    std::vector<double> Pitches; ///< none for a rest
    double Beats = 1;
};
struct TStaff {
    sound::Voice Voice = sound::Voice::Strings;
    double Level = 1;
    std::vector<TNote> Notes;
};
struct TScore {
    double Tempo = 60;
    std::vector<std::string> Order;
    std::map<std::string, std::vector<TStaff>> Parts;
};

/// "C#4": the name, perhaps sharp, and the octave; A4 has 440 Hertz.
double PitchOf(const std::string& name, const TPlace& place) {
    constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7}; // A to G, from C
    const bool sharp = name.size() == 3 && name[1] == '#';
    if ((name.size() != 2 && !sharp) || name[0] < 'A' || name[0] > 'G' || name.back() < '0' || name.back() > '8')
        throw TSlip(place, "\"" + name + "\" is no note");
    const int fromA4 = steps[name[0] - 'A'] + sharp - 9 + 12 * (name.back() - '4');
    return 440 * std::pow(2.0, fromA4 / 12.0);
}

TNote ReadNote(const std::string& text, const TPlace& place) {
    TNote note;
    const std::size_t colon = text.find(':');
    if (colon != text.npos) note.Beats = std::atof(text.c_str() + colon + 1);
    if (note.Beats <= 0) throw TSlip(place, "\"" + text + "\" has no length");
    if (const std::string names = text.substr(0, colon); names != "-")
        for (const std::string& name : Split(names, '+')) note.Pitches.push_back(PitchOf(name, place));
    return note;
}

TStaff ReadStaff(const TLine& line) {
    const std::vector<std::string> parts = Split(line.Text, ';');
    std::istringstream head(parts[0]), notes(parts.size() == 2 ? parts[1] : "");
    std::string voice;
    TStaff staff;
    head >> voice >> staff.Level;
    if (parts.size() != 2 || !head || !Voices.contains(voice))
        throw TSlip(line.Place, "expected \"voice level ; notes\"");
    staff.Voice = Voices.at(voice);
    for (std::string note; notes >> note;) staff.Notes.push_back(ReadNote(note, line.Place));
    return staff;
}

TScore ReadScore(const Path& file) {
    TScore score;
    std::string part;
    for (const TLine& line : ReadLines(file)) {
        std::istringstream words(line.Text);
        std::string word;
        words >> word;
        if (word == "@tempo") {
            if (!(words >> score.Tempo) || score.Tempo <= 0) throw TSlip(line.Place, "expected \"@tempo 60\"");
        } else if (word == "@play") {
            while (words >> word) score.Order.push_back(word);
        } else if (word == "==") {
            words >> part;
        } else {
            score.Parts[part].push_back(ReadStaff(line));
        }
    }
    for (const std::string& name : score.Order)
        if (!score.Parts.contains(name)) throw TSlip({file.string()}, "there is no part " + name);
    return score;
}

/// Gives the beats that it took.
double PlayStaff(const TStaff& staff, double start, double secondsPerBeat, sound::TTrack& track,
                 paint::TRandom& random) {
    double beats = 0;
    for (const TNote& note : staff.Notes) {
        for (const double pitch : note.Pitches) {
            // A player's hand is never exact.
            const double time = start + beats * secondsPerBeat + random.Between(0, 0.02);
            track.Add(time, PlayNote(staff.Voice, pitch, note.Beats * secondsPerBeat, random),
                      staff.Level * random.Between(0.85, 1));
        }
        beats += note.Beats;
    }
    return beats;
}

} // namespace

sound::TTrack PlayScore(const Path& file) {
    const TScore score = ReadScore(file);
    const double secondsPerBeat = 60 / score.Tempo;
    paint::TRandom random(1);
    sound::TTrack track;
    double start = 0.1;
    for (const std::string& name : score.Order) {
        double beats = 0;
        for (const TStaff& staff : score.Parts.at(name))
            beats = std::max(beats, PlayStaff(staff, start, secondsPerBeat, track, random));
        start += beats * secondsPerBeat;
    }
    track.Reverberate(HallShare);
    track.Finish(Peak, LastFade);
    return track;
}

} // namespace makegame
