// Named bundles of changes to a faction's modifier table, as rulers, attributes, research and events bring them.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"
#include "rules/UModifiers.h"

/// What the scope of a bundle lists.
namespace FacModKind {
enum : int { None = -1, Military = 0, Industrial = 1, Commercial = 2 };
}

/// Numbers and scopes stay as the file has them, also those that lie outside the table.
struct TFactionMod : TUIDObject {
    std::string ImageSmall, ImageMedium;
    TAttributes Attributes;
    TIntList Scope;        ///< model families, structure families or merchandises; empty for the whole faction
    TDoubleList Modifiers; ///< Modifier number to value, in file order

    void Read(const TDefFile& file);
    /// The localised list of its changes.
    std::string GetEffectText() const;
};

class TFactionMods : public TDefList<TFactionMod> {
public:
    TFactionMods();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }
};

extern TFactionMods FactionMods;
