// Towns, forts, harbours and works on the map: what their four looks share. See UMapStructures.cpp for the choice.
#pragma once

#include "drawing/UThing.h"

class TFaction;
class TFactionDef;
class TRegion;
class TRegionCmn;
class TStructure;
class TStructureList;

/// The nation whose colours a region's town shows. It need not be in play.
struct TNativeNation {
    const TFaction* Faction = nullptr;
    const TFactionDef* Def = nullptr;

    const std::string& GetName() const;
    const std::string& GetTag() const;
    TColor GetColor1() const;
    TColor GetColor2() const;
};
TNativeNation GetNativeNation(const TFaction& owner, int region);

/// A region with structures that the player has explored.
struct TTown {
    TRegionCmn& Region;
    TFaction& Owner; ///< of what stands here
    TRegion& View;   ///< the owner's
    TStructure *Main, *City, *Fort, *Depot, *Harbor;
    TNativeNation Native;

    explicit operator bool() const { return City || Fort || Depot; }
    /// Of the city, else of the fort, else of the depot.
    int GetLevel() const;
    bool IsCapital() const;
    /// Of the player: a region with victory points, or one that he has to take.
    bool IsObjective() const;
    bool IsObjectiveHeld() const;
    bool IsProminent() const { return IsObjective() || IsCapital(); }
    /// Of others he doesn't know what lies in their stores.
    bool IsPlayers() const;
};
/// Whether the region's slots have a place for that kind of marks; see Indicator.
bool HasLayer(int kind);
/// Calls `draw` for all of them that are in view.
void ForEachTown(const char* step, void (*draw)(TListThings& list, const TTown& town), TListThings& list);

// --- Its parts. `structure` is whose element it is.
struct TStructureElt {
    const TStructure& Structure;
    TPoint Place; ///< of the corner
    int Level = 0;
    std::string_view Picture;
    std::string_view EltType = ::EltType::Structure;
    int Facing = 225;
};
TGameElt& AddStructureElt(TListThings& list, const TTown& town, const TStructureElt& from);
/// A layer that the mouse can hit, for the same structure or another.
TSlaveThing& AddStructureLayer(TGameElt& elt, std::string_view picture, TPoint place = {}, int structureUID = NoUID);

/// The place of a kind of marks in the region; see Indicator.
TPoint GetTownSlot(const TTown& town, int kind);
/// The corner of a town's picture, whose middle lies on the place.
TPoint GetTownCorner(TPoint place);
TPoint GetCornerOf(std::string_view picture, TPoint middle);
/// It lies below the counters while one of the groups in it is selected.
int GetTownLevel(const TTown& town, const TStructure& structure);
/// The selected force stands here, and another of the player's fleets in the harbour would take it in.
bool HasFleetForSelection(const TTown& town);
/// The flag of the nation, by the level of the town; empty without one.
std::string GetTownFlag(const TFactionDef& nation, int townLevel);
/// For the plate of the town: 0 where the flag tells the level already.
int GetPlateLevel(const TFactionDef& nation, int townLevel);
void AddRegionFlag(TGameElt& elt, const TTown& town);

// --- The plate with its name, which keeps its size
struct TPlateElt {
    TGameElt* Elt = nullptr; ///< nothing when none is shown
    TPoint Place;            ///< of its corner, on the map
    int LabelWidth = 0;      ///< in pixels
};
struct TPlateLook {
    int TownLevel = 0; ///< stands before the name; see GetPlateLevel
    TColor Color = colWhite;
    bool WhiteWords = false;
    bool Low = false;               ///< the town's picture reaches further down
    std::vector<TRect> Beside = {}; ///< on that picture: what the name makes way for, to the right
};
/// `corner` is that of the town's picture.
TPlateElt AddNamePlate(TListThings& list, const TPlateLook& look, TPoint corner, int level, const std::string& name);
TPlateElt AddNamePlate(TListThings& list, const TTown& town, TPoint corner, int level, const std::string& name,
                       std::vector<TRect> beside = {});
void AddObjectiveStar(TListThings& list, const TPlateElt& plate, const TTown& town);
void AddStar(const TPlateElt& plate, int x, std::string_view picture);
/// In the classic interface it is the way to the nation.
void AddStar(TListThings& list, const TPlateElt& plate, const TTown& town, int x, std::string_view picture);
/// A click on it deals with the nation.
void AddCapitalMark(TListThings& list, const TTown& town, TPoint place, int level, std::string_view picture);
/// The font of names, by the zoom.
std::string_view GetNameFont();
bool AreNamePlatesShown();
inline constexpr int LowestZoomOfControlNames = 80;
/// The first colour of the nation, under white words, for capitals and objectives; else the second one, under black.
TColor GetPlateColor(const TTown& town);
/// By the width of the name in pixels.
std::string GetNamePlateImage(int labelWidth);
int GetNamePlateWidth(int labelWidth);
std::string GetObjectiveStarImage(int labelWidth, bool held, bool capital, bool showNotHeld);

/// The definition of native settlements, which have pictures of their own.
inline constexpr int NativeCityDef = 4;

// --- Towns by size and fort, also in a replay: UMapStructures_Modular.cpp
struct TTownPicture {
    const TStructure* Structure = nullptr; ///< nothing: none is shown
    std::string Picture;
    bool Modular = false; ///< stores and forces lie on it
};
TTownPicture ChooseTownPicture(const TStructureList& structures, int cityStyle, int weather);
std::string GetHarborPicture(const TStructure& harbor, int facing, int weather);
/// For windows that show a region: its town in summer, and the middle of it on the map. Empty where none is known.
struct TTownOnMap {
    std::string Picture;
    TPoint Middle;
};
TTownOnMap FindTownOnMap(int region);
/// What the town means to the player, beside its name.
enum class Renown { None, Objective, ObjectiveHeld, Capital };
/// Empty for a town without renown.
std::string_view GetTownSymbol(Renown renown, const TFactionDef& owner);

// --- Towns put together from the pictures of their parts, also in a replay: UMapStructures_Parts.cpp
struct TTownState {
    const TStructure *Main, *City, *Fort, *Depot, *Harbor;
    bool StoresAreKnown = true;          ///< to the player; others look as usual
    int Supply = 0, Ammo = 0;            ///< in store
    int WarSupplies = 0, Conscripts = 0; ///< made or raised here
    int Entrenchment = 0;                ///< the deepest
    bool HasHeavyGuns = false;           ///< which reach the ships
    bool HasArtillery = false;
};
/// An element of the map, and what lies on it from the back to the front.
struct TTownPiece {
    const TStructure* Structure;
    int Above = 0; ///< the town's level
    std::string Picture;
    Lines Layers{};
};
/// The first one carries flag and badges.
std::vector<TTownPiece> ListTownPieces(TTownState town);

// --- Who is in there: UGroupsInside.cpp
enum class GroupsIn { Town, Harbor };
struct TShelteredGroups {
    int Groups = 0, Units = 0;
};
TShelteredGroups CountGroupsInside(const TTown& town, GroupsIn where);
/// Pips for their number, coloured by their condition; NoPicture for nobody.
std::string GetStructureBulletsImage(const TTown& town, GroupsIn where);

/// While the mouse is on that structure: UStructureToolTip.cpp
bool ShowStructureToolTip(TListThings& list, const TTown& town, const TStructure* structure);

// --- The looks
void ExportHarborsAndCityScapes(TListThings& list);
void ExportStructures(TListThings& list);
void ExportStructures_SplMod(TListThings& list);
void ExportStructures_AdvMod(TListThings& list);
