// Map decorations: their kinds, and one placed in a region.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UDefList.h"

struct TDoodadDef : TUIDObject {
    int Layer = -1;
    std::string ImageID, AltImageID;
};

/// Unlike the other lists, its UIDs may have gaps: use Fetch.
class TDoodadDefs : public TDefList<TDoodadDef> {
public:
    TDoodadDefs();
    void Load();
    void LoadFromFile(std::string_view folder);
    bool IsLoaded() const { return Loaded; }

    /// An unknown UID is critical and gives nothing.
    const TDoodadDef* Fetch(int uid) const;

private:
    bool Loaded = false;
};

extern TDoodadDefs DoodadDefs;

struct TDoodad {
    TDoodad(int defUID, int x, int y);

    int DefUID, X, Y;
    const TDoodadDef* Def = nullptr;
};

using TDoodads = std::vector<TDoodad>;
