// The pictures, sounds and music of the game, known everywhere by their names.
#pragma once

#include "drawing/UFold.h"
#include "foundation/display/UFrontEndVars.h"
#include "foundation/maths/UGeometry.h"

#include <map>
#include <memory>

namespace platform {
class Canvas;
class Sound;
class Texture;
} // namespace platform

/// A picture of the graphics folder and what its ini file says of it.
struct TMediaInfo {
    std::string Name; ///< without folder and extension
    std::string Path;
    int Frames = 1;
    int Facings = 1; ///< rows of frames, one for each direction: 1, 4 or 8
    bool Animated = false;
    bool Tiled = false;
    int TileWidth = 0, TileHeight = 0;
    int Pace = 100;    ///< percent
    int Solidity = 31; ///< what has less alpha lets the mouse through
    int OffsetX = 0, OffsetY = 0;
    bool Preload = false;

    /// The frame that is shown at that tick, which may be negative, and in that direction (0 to 7).
    int AnimFrame(int animTick, int facing) const;
};

/// How a picture is drawn.
struct TPictureLook {
    TColor Color = colWhite; ///< multiplied with the picture
    int AnimTick = 0;
    int Facing = 0; ///< direction 0 to 7
    int Scale = 100;
    bool Mirror = false;
    bool Filtered = false;
    TFold Fold;    ///< in the pixels of its natural size
    TPoint Corner; ///< in the same pixels: pictures with a common far edge keep it, however they are rounded
};

/// The one media library. Names may have any letter case, a folder and an extension, and end in "|" and a frame number.
/// Without a canvas it knows sizes and draws nothing. "Flag@125.png" and "Flag@150.png" are the same picture painted at
/// that percentage: they are drawn in place of "Flag.png" where that is wanted larger.
class TMediaLibrarian {
public:
    /// Lists the pictures of the folder. `progress` is called now and then with what is done, in percent.
    TMediaLibrarian(platform::Canvas* canvas, std::string_view graphicsFolder, void (*progress)(int) = nullptr);
    TMediaLibrarian(const TMediaLibrarian&) = delete;
    ~TMediaLibrarian();

    // --- Pictures: drawing/UMediaLibrarian.cpp
    /// A name without a picture: logged once, and the empty picture.
    const TMediaInfo* GetMediaInfo(std::string_view name);
    /// Asks quietly.
    bool HasImage(std::string_view name);
    /// Of one frame.
    int GetImageWidth(std::string_view name);
    int GetImageHeight(std::string_view name);
    TPoint GetOffsets(std::string_view name);
    /// The layout for a window of that width: 1024, 1152, 1280, 1440 or 1600.
    static int GetScreenClass(int width);

    // --- Drawing them: drawing/UMediaLibrarian_Draw.cpp
    void Draw(std::string_view name, int x, int y, const TPictureLook& look);
    /// The picture is stretched along each side of the outline.
    void DrawPoly(std::string_view name, const TListCoo& outline, TPoint offset, int thickness, TColor color, int zoom);
    void DrawSegments(const TSegments& segments, int thickness, bool firstImageOnly);
    /// The picture is a dot that is drawn out along each line.
    void DrawStrokes(const TSegments& segments, int thickness);
    /// Nothing when it cannot be made.
    const platform::Texture* GetTexture(std::string_view name);
    /// Reads a picture that is likely to be wanted soon, or keeps it for longer. False when there was nothing to read,
    /// memory is short, or nothing is painted.
    bool ReadAhead(std::string_view name);
    bool FreeTexture(std::string_view name);
    /// Those that were not used for so many milliseconds.
    void FreeIdleTextures(int patience);
    void FreeOldTextures();
    /// Whether the mouse falls through the picture at that point of its frame; a point outside counts as the nearest.
    /// It never falls through a ".bmp", and always through what cannot be drawn.
    bool IsTransparentAt(std::string_view name, int x, int y, int animTick, int facing);
    /// The part of its first frame in which anything is seen; all of it when that is nothing.
    TRect GetInk(std::string_view name);

    // --- Sounds, music and voices: drawing/UMediaLibrarian_Sound.cpp
    bool InitializeSounds(std::string_view folder);
    bool InitializeMusics(std::string_view folder);
    bool InitializeVoices(std::string_view folder);
    void PlaySoundIndex(int number);
    void PlaySound(std::string_view alias); ///< "$sndTick"
    void PlayMusic(int number, int level);
    void StopAllMusic();
    bool IsMusicPlaying() const;
    void PauseMusic(bool pause);
    std::string GetMusicName(int number) const;
    int GetMusicCount() const;
    /// A track for that nation, or one for all; -1 when there is none.
    int RandomMusic(std::string_view prefix, bool war, bool peace) const;
    int HarborSound(bool steam) const;
    int SeaSound(bool steam, bool sea) const;
    void ArtillerySound(int elements);
    void NavalFireSound(int range);
    void NavalArmorSound(int protection);
    void CloseCombatSound(bool tribal);
    void MusketrySound();
    void PlayCombatVoice(int eventKind, std::string_view speaker, bool firstSide);

private:
    void Play(int number, int pan);
    const platform::Sound* FetchSound(int number);

    struct Entry;
    struct Loaded; ///< drawing/UMediaEntries.h
    Entry* Find(std::string_view name);
    Entry& FindOrReport(std::string_view name);
    platform::Texture* Load(Entry& entry);
    struct TPainted {
        Entry* Picture;
        int Percent;
    };
    /// The same picture, painted so large or the next size above.
    TPainted FindPainted(Entry& entry, int scale);
    std::unique_ptr<Loaded> Own;
};

/// Nothing before the media are loaded, as when a turn is hosted without a display.
extern TMediaLibrarian* Media;

/// Each colour channel by a percentage, or by an amount, held within the limits; alpha stays.
TColor ShadeColor(TColor color, int amount, int low = 0, int high = 255, bool absolute = false);
