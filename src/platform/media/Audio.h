// Sounds and music. Without an audio device every call is silent.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Mix_Chunk;

namespace platform {

class Audio;

/// A short sound in memory. It must not outlive its audio.
class Sound {
public:
    Sound(const Sound&) = delete;
    ~Sound();

private:
    friend Audio;
    explicit Sound(Mix_Chunk* handle) : Handle(handle) {}
    Mix_Chunk* Handle;
};

class Audio {
public:
    Audio();
    Audio(const Audio&) = delete;
    ~Audio();

    /// False, with the reason, when the machine has no sound.
    bool IsOpen(std::string* reason = nullptr) const;

    /// Nothing, with the reason, for a file that is damaged.
    std::unique_ptr<Sound> Load(std::string_view path, std::string* reason = nullptr);
    /// `level` is 0 to 100, `pan` -100 (left) to 100. Eight copies of a sound can play at once: one more stops the
    /// oldest.
    void Play(const Sound& sound, int level, int pan = 0);
    int CountPlaying(const Sound& sound) const;

    /// In place of the track that plays. Its format is told by its content, whatever its name ends in.
    bool PlayMusic(std::string_view path, int level, std::string* reason = nullptr);
    void StopMusic();
    void PauseMusic(bool pause);
    /// False while it is paused.
    bool IsMusicPlaying() const;

private:
    struct Track;
    std::vector<int> ListChannels(const Sound& sound) const;

    std::string Failure;
    std::vector<int> Starts; ///< by channel: the number of its last play
    int Plays = 0;
    std::unique_ptr<Track> Music; ///< that plays or is paused
};

} // namespace platform
