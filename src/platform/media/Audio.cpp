// Playing sounds and music.
#include "platform/media/Audio.h"

#include "platform/FileSystem.h"

#include <SDL.h>
#include <SDL_mixer.h>
#include <algorithm>

namespace platform {
namespace {

constexpr int Rate = 44100, Speakers = 2, BufferSize = 1024;
constexpr int Channels = 32, MostCopies = 8;

int VolumeOf(int level) {
    return std::clamp(level, 0, 100) * MIX_MAX_VOLUME / 100;
}

void TellWhy(std::string* reason) {
    if (reason) *reason = SDL_GetError();
}

} // namespace

Sound::~Sound() {
    Mix_FreeChunk(Handle);
}

/// The library reads the file's bytes while it plays.
struct Audio::Track {
    explicit Track(std::string file)
        : File(std::move(file)), Handle(Mix_LoadMUS_RW(SDL_RWFromConstMem(File.data(), int(File.size())), 1)) {}
    Track(const Track&) = delete;
    ~Track() {
        if (!Handle) return;
        Mix_HaltMusic();
        Mix_FreeMusic(Handle);
    }

    const std::string File;
    Mix_Music* const Handle;
};

Audio::Audio() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        Failure = SDL_GetError();
    } else if (Mix_OpenAudio(Rate, AUDIO_S16SYS, Speakers, BufferSize) != 0) {
        Failure = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    } else {
        Starts.resize(Mix_AllocateChannels(Channels));
    }
}

Audio::~Audio() {
    if (!IsOpen()) return;
    StopMusic();
    Mix_CloseAudio();
    Mix_Quit();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool Audio::IsOpen(std::string* reason) const {
    if (reason) *reason = Failure;
    return Failure.empty();
}

// --- Sounds

std::unique_ptr<Sound> Audio::Load(std::string_view path, std::string* reason) {
    if (!IsOpen(reason)) return nullptr;
    const std::string file = ReadFile(path).value_or("");
    Mix_Chunk* chunk = Mix_LoadWAV_RW(SDL_RWFromConstMem(file.data(), int(file.size())), 1);
    if (chunk) return std::unique_ptr<Sound>(new Sound(chunk));
    TellWhy(reason);
    return nullptr;
}

/// The oldest play first.
std::vector<int> Audio::ListChannels(const Sound& sound) const {
    std::vector<int> channels;
    for (int channel = 0; channel < int(Starts.size()); ++channel)
        if (Mix_Playing(channel) && Mix_GetChunk(channel) == sound.Handle) channels.push_back(channel);
    std::ranges::sort(channels, {}, [this](int channel) { return Starts[channel]; });
    return channels;
}

void Audio::Play(const Sound& sound, int level, int pan) {
    if (!IsOpen()) return;
    const std::vector<int> copies = ListChannels(sound);
    const int wanted = int(copies.size()) >= MostCopies ? copies.front() : -1;
    const int channel = Mix_PlayChannel(wanted, sound.Handle, 0);
    if (channel < 0) return; // all are busy
    Starts[channel] = ++Plays;
    Mix_Volume(channel, VolumeOf(level));
    const int right = (std::clamp(pan, -100, 100) + 100) * 255 / 200;
    if (pan == 0)
        Mix_SetPanning(channel, 255, 255);
    else
        Mix_SetPanning(channel, Uint8(255 - right), Uint8(right));
}

int Audio::CountPlaying(const Sound& sound) const {
    return IsOpen() ? int(ListChannels(sound).size()) : 0;
}

// --- Music

bool Audio::PlayMusic(std::string_view path, int level, std::string* reason) {
    if (!IsOpen(reason)) return false;
    StopMusic();
    auto track = std::make_unique<Track>(ReadFile(path).value_or(""));
    if (!track->Handle || Mix_PlayMusic(track->Handle, 1) != 0) {
        TellWhy(reason);
        return false;
    }
    Music = std::move(track);
    Mix_VolumeMusic(VolumeOf(level));
    return true;
}

void Audio::StopMusic() {
    Music.reset();
}

void Audio::PauseMusic(bool pause) {
    if (!Music) return;
    if (pause)
        Mix_PauseMusic();
    else
        Mix_ResumeMusic();
}

bool Audio::IsMusicPlaying() const {
    return Music && Mix_PlayingMusic() && !Mix_PausedMusic();
}

} // namespace platform
