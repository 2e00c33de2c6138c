// What the media library keeps; only its own files read this.
// Its functions: drawing/UMediaLibrarian*.cpp
#pragma once

#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "foundation/texts/UText.h"
#include "platform/media/Audio.h"
#include "platform/media/Canvas.h"

#include <future>
#include <optional>
#include <unordered_map>
#include <unordered_set>

struct TMediaLibrarian::Entry {
    TMediaInfo Info;
    std::optional<platform::PixelSize> Size; ///< of the whole file, once it was asked for
    std::unique_ptr<platform::Texture> Picture;
    bool Damaged = false;
    std::int64_t LastUse = 0;
    std::map<int, TPainted> Larger; ///< what is drawn at that percentage, once it was asked for

    platform::PixelSize GetSize();
    platform::PixelSize GetFrameSize();
    /// The place of a frame in the file; one past the last is the last.
    platform::PixelRect GetFrame(int frame);
};

/// A sound effect; it is read when it is first played.
struct TZekSound {
    std::string Path;
    std::unique_ptr<platform::Sound> Sample;
    bool Damaged = false;
};
struct TZekMusic {
    std::string Name, Path;
    bool Damaged = false; ///< or cannot be played on this machine
};
struct TVoice {
    std::string Speaker;
    int FirstSound = 0;
};

struct TMediaLibrarian::Loaded {
    platform::Canvas* Canvas = nullptr;
    std::unordered_map<std::string, Entry, TextHash, TextEqual> Pictures;
    std::unordered_set<std::string, TextHash, TextEqual> Missing;
    std::unordered_map<std::string, TRect, TextHash, TextEqual> Inks; ///< as they were asked for
    Entry Nothing;                                                    ///< where even the empty picture is missing
    std::int64_t LastMemoryCheck = 0;
    bool WasMemoryShort = false; ///< at the last check

    /// What a thread reads, while the frames go on.
    Entry* Ahead = nullptr;
    std::future<std::optional<platform::Picture>> AheadPicture;

    std::unique_ptr<platform::Audio> Audio; ///< before what it plays
    std::vector<TZekSound> Sounds;
    std::vector<TZekMusic> Musics;
    std::vector<TVoice> Voices;

    // The name that was asked for last, and what it gave.
    std::string LastName;
    Entry* LastFound = nullptr;
};

/// "Graphics\Flag.png|3" is frame 3 of "Flag"; without a number the frame is -1.
struct TPictureName {
    explicit TPictureName(std::string_view name);
    std::string_view Key;
    int Frame = -1;
};
