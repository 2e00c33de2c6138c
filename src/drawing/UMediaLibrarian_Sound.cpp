// Sounds, music and voices, and the choice among several that fit.
#include "drawing/UMediaEntries.h"
#include "foundation/UBaseSettings.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

#include <cmath>

namespace {

/// The values of Sound0, Sound1 and so on, up to the first that is missing. Nothing without the file.
std::optional<Lines> ReadNumbered(std::string_view folder, std::string_view fileName, std::string_view key) {
    const std::string path = JoinPath(folder, fileName);
    if (!FileExists(path)) return std::nullopt;
    const DataFile file(path);
    Lines values;
    while (const auto value = file.Find(Concat(key, values.size()))) values.emplace_back(Trim(*value));
    return values;
}

/// The first row whose limit the number does not pass.
struct TChoice {
    int UpTo;
    const char* Alias;
};
const char* Choose(std::initializer_list<TChoice> choices, int number) {
    for (const TChoice& choice : choices)
        if (number <= choice.UpTo) return choice.Alias;
    return (choices.end() - 1)->Alias;
}
constexpr int Any = std::numeric_limits<int>::max();

} // namespace

// --- Reading the lists

bool TMediaLibrarian::InitializeSounds(std::string_view folder) {
    const auto names = ReadNumbered(folder, "Sounds.ini", "Sound");
    if (!names) {
        LogMsg({"TMediaLibrarian.InitializeSounds", "Failed to find ini file for sounds"}, Critical);
        return false;
    }
    Own->Audio = std::make_unique<platform::Audio>();
    if (std::string reason; !Own->Audio->IsOpen(&reason)) LogMsg({"TZekAudio", "No sound:", reason});
    for (const std::string& name : *names) {
        Own->Sounds.push_back({.Path = JoinPath(folder, name), .Sample = nullptr});
        if (FileExists(Own->Sounds.back().Path)) continue;
        LogMsg({"TZekAudio.LoadSound", Concat("File ", Own->Sounds.back().Path, " not found.")}, Error);
        Own->Sounds.back().Damaged = true;
    }
    LogMsg({"TMediaLibrarian.InitializeSounds", names->size(), "sounds loaded."});
    return true;
}

bool TMediaLibrarian::InitializeMusics(std::string_view folder) {
    const auto names = ReadNumbered(folder, "Musics.ini", "Music");
    if (!names) {
        LogMsg({"TMediaLibrarian.InitializeMusics", "Failed to find ini file for musics"}, Critical);
        return false;
    }
    for (const std::string& name : *names) {
        const std::string path = JoinPath(folder, ContainsText(name, ".mp3") ? name : name + ".mp3");
        Own->Musics.push_back({std::string(FileNameNoExt(path)), path});
        if (FileExists(path)) continue;
        LogMsg({"TZekAudio.LoadMusic", Concat("File ", path, " not found.")}, Error);
        Own->Musics.back().Damaged = true;
    }
    LogMsg({"TMediaLibrarian.InitializeMusics", names->size(), "Musics loaded."});
    return true;
}

bool TMediaLibrarian::InitializeVoices(std::string_view folder) {
    if (inoCombatVoices <= 1) return true;
    const std::string path = JoinPath(folder, "Voices.ini");
    if (!FileExists(path)) {
        LogMsg({"TMediaLibrarian.InitializeVoices", "Failed to find ini file for voices"}, Critical);
        return false;
    }
    for (const std::string& line : DataFile(path).GetLines()) {
        const std::size_t equals = line.find('=');
        if (equals == line.npos) continue;
        Own->Voices.push_back({std::string(Trim(std::string_view(line).substr(0, equals))),
                               SafeStrToInt(Trim(std::string_view(line).substr(equals + 1)))});
    }
    LogMsg({"TMediaLibrarian.InitializeVoices", Own->Voices.size(), "Voice Languages loaded."});
    return true;
}

// --- Sounds

/// Nothing, and one line in the log, for a sound that cannot be played.
const platform::Sound* TMediaLibrarian::FetchSound(int number) {
    if (number < 0 || number >= CountOf(Own->Sounds)) {
        LogMsg({"TZekAudio.PlaySound", "Index out of bound", number}, FullDebug ? Error : Reporting);
        return nullptr;
    }
    TZekSound& sound = Own->Sounds[number];
    if (!sound.Sample && !sound.Damaged && Own->Audio->IsOpen()) {
        std::string reason;
        sound.Sample = Own->Audio->Load(sound.Path, &reason);
        sound.Damaged = !sound.Sample;
        if (sound.Damaged)
            LogMsg({"TZekAudio.PlaySound", "Sound not loaded", sound.Path, reason}, FullDebug ? Error : Reporting);
    }
    return sound.Sample.get();
}

void TMediaLibrarian::Play(int number, int pan) {
    constexpr int level = 100;
    if (const platform::Sound* sound = FetchSound(number)) Own->Audio->Play(*sound, level, pan);
}

void TMediaLibrarian::PlaySoundIndex(int number) {
    if (LoadSounds && Own->Audio && number != -1) Play(number, 0);
}

void TMediaLibrarian::PlaySound(std::string_view alias) {
    if (FullDebug && Verbosity_Sounds) LogMsg({"TMediaLibrarian.PlaySound", alias});
    const int number = SoundIndexOf(alias);
    if (number == -1 && FullDebug) LogMsg({"This sound alias is not set but was used", alias}, Error);
    PlaySoundIndex(std::max(number, 0));
}

// --- Music

void TMediaLibrarian::PlayMusic(int number, int level) {
    if (!MusicOn || !Own->Audio || number < 0 || number >= CountOf(Own->Musics)) return;
    TZekMusic& music = Own->Musics[number];
    std::string reason;
    if (music.Damaged || Own->Audio->PlayMusic(music.Path, level, &reason) || !Own->Audio->IsOpen()) return;
    music.Damaged = true;
    LogMsg({"TZekAudio.PlayMusic", "Error while playing music", reason}, Error);
}

void TMediaLibrarian::StopAllMusic() {
    if (Own->Audio) Own->Audio->StopMusic();
}

bool TMediaLibrarian::IsMusicPlaying() const {
    return Own->Audio && Own->Audio->IsMusicPlaying();
}

void TMediaLibrarian::PauseMusic(bool pause) {
    if (Own->Audio) Own->Audio->PauseMusic(pause);
}

/// As people say it: without the nation and the mood in front.
std::string TMediaLibrarian::GetMusicName(int number) const {
    if (number < 0 || number >= CountOf(Own->Musics)) return "";
    const std::string& name = Own->Musics[number].Name;
    return name.substr(name.rfind('_') + 1);
}

int TMediaLibrarian::GetMusicCount() const {
    return CountOf(Own->Musics);
}

int TMediaLibrarian::RandomMusic(std::string_view prefix, bool war, bool peace) const {
    if (!MusicOn || GetMusicCount() == 1) return -1;
    constexpr std::size_t moodPlace = 4;
    std::vector<int> candidates;
    for (int number = 0; number < GetMusicCount(); ++number) {
        const std::string_view name = Own->Musics[number].Name;
        const auto hasMood = [&](std::string_view mood) {
            return name.find(mood) == moodPlace || name.find("ALL") == moodPlace;
        };
        if (!name.starts_with("CMN") && !name.starts_with(prefix)) continue;
        if (war ? hasMood("WAR") : !peace || hasMood("PCE")) candidates.push_back(number);
    }
    return candidates.empty() ? -1 : candidates[ShowDice(CountOf(candidates)) - 1];
}

// --- One of several sounds

int TMediaLibrarian::HarborSound(bool steam) const {
    return SoundIndexOf(
        steam ? Choose({{2, "$sndToHarbor2"}, {7, "$sndToHarbor3"}, {9, "$sndToHarbor4"}, {10, "$sndToHarbor"}},
                       ShowDice(10))
              : Choose({{6, "$sndToHarbor2"}, {10, "$sndToHarbor"}}, ShowDice(10)));
}

int TMediaLibrarian::SeaSound(bool steam, bool sea) const {
    if (steam) return SoundIndexOf(sea ? "$sndSteamSea" : "$sndSteamRiver");
    return SoundIndexOf(Choose({{5, "$sndToSea2"}, {10, "$sndToSea"}}, ShowDice(10)));
}

void TMediaLibrarian::ArtillerySound(int elements) {
    const int noise = Round(std::pow(std::max(elements, 0), 0.8)) + ShowDice(25);
    PlaySound(Choose({{15, "$sndArtillery1"},
                      {29, "$sndArtillery2"},
                      {45, "$sndArtillery3"},
                      {60, "$sndArtillery6"},
                      {75, "$sndArtillery7"},
                      {90, "$sndArtillery4"},
                      {Any, "$sndArtillery5"}},
                     noise));
}

void TMediaLibrarian::NavalFireSound(int range) {
    const int noise = range + ShowDice(3);
    PlaySound(Choose({{2, "$sndNavalFire4"},
                      {7, "$sndNavalFire1"},
                      {8, "$sndNavalFire2"},
                      {9, "$sndNavalFire3"},
                      {Any, "$sndNavalFire4"}},
                     noise));
}

void TMediaLibrarian::NavalArmorSound(int protection) {
    const int noise = protection + ShowDice(2);
    PlaySound(Choose({{0, "$sndNavalArmor3"}, {5, "$sndNavalArmor1"}, {7, "$sndNavalArmor2"}, {Any, "$sndNavalArmor3"}},
                     noise));
}

void TMediaLibrarian::CloseCombatSound(bool tribal) {
    PlaySound(Choose({{1, tribal ? "$sndMuskInds" : "$sndCloseQ"},
                      {2, "$sndCloseQ1"},
                      {3, "$sndCloseQ2"},
                      {4, "$sndCloseQ3"},
                      {5, "$sndCloseQ4"}},
                     ShowDice(5)));
}

void TMediaLibrarian::MusketrySound() {
    PlaySound(Choose({{1, "$sndMusket1"},
                      {2, "$sndRifle2"},
                      {3, "$sndRifle3"},
                      {4, "$sndRifle4"},
                      {5, "$sndMusket2"},
                      {6, "$sndMusket3"}},
                     ShowDice(6)));
}

void TMediaLibrarian::PlayCombatVoice(int eventKind, std::string_view speaker, bool firstSide) {
    constexpr int noises = 9, lastKind = 15, sidePan = 60;
    if (!LoadSounds || !Own->Audio || inoCombatVoices == 0) return;
    if (inoCombatVoices == 1) return PlaySound(Concat("$sndBattleSound", ShowDice(noises)));
    const auto voice = std::ranges::find_if(
        Own->Voices, [&](const TVoice& candidate) { return SameText(candidate.Speaker, speaker); });
    if (voice == Own->Voices.end() || eventKind < 1 || eventKind > lastKind || eventKind % 2 == 0) return;
    const int number = voice->FirstSound + eventKind - 1 + ShowDice(2) - 1;
    const platform::Sound* sound = FetchSound(number);
    if (sound && Own->Audio->CountPlaying(*sound) == 0) Play(number, firstSide ? -sidePan : sidePan);
}
