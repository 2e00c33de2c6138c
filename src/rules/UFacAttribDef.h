// The twelve attributes of a faction's character: what each value brings, and overrides that force a value.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UDefList.h"

/// The attribute kinds; each has the values 0 to 3.
namespace FacAttrib {
enum : int {
    Tech = 10,
    Trade = 20,
    Government = 30,
    Social = 40,
    Religion = 50,
    Economy = 60,
    Military = 70,
    Projection = 80,
    Education = 90,
    NationIdent = 100,
    Bureaucracy = 110,
    Organization = 120
};
}

/// The value `SubType` of the attribute `Kind`.
struct TFacAttribDef : TUIDObject {
    int SubType = 0;
    std::string ImageSmall, ImageMedium, ImageLarge;
    int ElectionRuler = 0, ElectionCabinet = 0; ///< above 0: under this government the post is elected
    TIntList Modifiers;                         ///< UIDs of FactionMods

    void Read(const TDefFile& file);
};

class TFacAttribDefs : public TDefList<TFacAttribDef> {
public:
    TFacAttribDefs();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }

    const TFacAttribDef* Find(int kind, int subType) const;
};

/// Forces the attribute `Kind` to `Value` under a ruler whose administration is below the priority.
struct TFacAttribsOverride : TUIDObject {
    static constexpr int MaxPriority = 10;
    int Priority = 0;

    void Read(const TDefFile& file);
};

class TFacAttribsOverrides : public TDefList<TFacAttribsOverride> {
public:
    TFacAttribsOverrides();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }
};

extern TFacAttribDefs FacAttribDefs;
extern TFacAttribsOverrides FacAttribsOverrides;
