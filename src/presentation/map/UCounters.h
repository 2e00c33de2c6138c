// The counters of the map: the picture that stands for a stack of groups, in each of its looks.
#pragma once

#include "drawing/UThing.h"

#include <optional>

class TFactionDef;
class TFrontEndDef;
class TGroup;
class TUnitDef;
struct TRpGroup;

struct TCounterStruc {
    TPoint Place;         ///< of its corner, on the map
    int Region = NoUID;   ///< in which it counts as standing
    int Level = 0;        ///< while it is dragged it lies on top
    int StackedCount = 1; ///< the groups that it stands for
    int Strength = 0;     ///< that it tells
    bool HasMore = false; ///< of which the player does not know how much
    TColor Color = colWhite;
};

struct TCounterElt {
    TGameElt* Elt = nullptr; ///< nothing when this look draws none
    bool Wide = false;       ///< it takes the room of two
};

/// In the look that the settings choose.
TCounterElt ExportGroupCounter(TListThings& list, const TGroup& group, const TCounterStruc& from);

// --- The looks
TCounterElt ExportGroupCounterNATO(TListThings& list, const TGroup& group, const TCounterStruc& from);
TCounterElt ExportGroupSymbolNATO(TListThings& list, const TGroup& group, const TCounterStruc& from);
TCounterElt ExportGroupCounterClassic(TListThings& list, const TGroup& group, const TCounterStruc& from);
TCounterElt ExportGroupCounter3D(TListThings& list, const TGroup& group, const TCounterStruc& from);

/// On the classic counter and the one with a model: UCounters_Classic.cpp
std::string GetClassicFlag(const TFactionDef& nation, bool isLand);
/// The pictures of the classic counter, and the places of the panel MAINMAP that are its own.
struct TClassicLook {
    std::string_view Shadow, Frame, HoveredFrame, Back;
    int Activation, Bullets;
};
inline constexpr TClassicLook ArmyLook{"Army_Shadow.png", "Army_Frame.png", "Army_Frame_HL.png", "Army_Back.png", 3, 8},
    FleetLook{"Fleet_Shadow.png", "Fleet_Frame.png", "Fleet_Frame_HL.png", "Fleet_Back.png", 4, 9};

/// Badges for the posture and the orders of the group: UCounterOrders.cpp
void ExportGroupIndicatorsOnMap(const TGroup& group, const TCounterElt& counter);
void ExportGroupIndicatorsOnMap3D(const TGroup& group, const TCounterElt& counter);

/// A force of a replay, as a square or a classic counter: UCounters_Replay.cpp
void ExportReplayCounter(TListThings& list, const TRpGroup& group, const TFactionDef& owner, TPoint place);

/// The places of the panel MAINMAP for the layers of the square counters.
namespace CounterPlace {
enum : int {
    Body = 6,
    Nationality = 10,
    Figure = 12,
    Activation = 19,
    Size = 28,
    Strength = 29,
    Gauges = 30,
    Penalty = 31,
    Rank = 32,
    Trench = 42
};
}
/// `name` as in the pictures, such as "health".
std::string GetCounterGauge(std::string_view name, int percent);

// --- What the looks share: UCounters.cpp
/// A place of the panel MAINMAP. Nothing without it, or when it is switched off by -999.
std::optional<TPoint> FindCounterPlace(const TFrontEndDef* panel, int index);

/// The strength at the foot of a square counter. A long number takes the place of the flag: the card's colour tells the
/// nation as well.
struct TStrengthPlace {
    int X = 0;
    bool TakesFlag = false;
};
/// `shift` is how far a wide counter has moved its right side.
TStrengthPlace FindStrengthPlace(const TFrontEndDef* panel, int textWidth, int shift = 0);

/// Paints one counter, layer by layer. The mouse can hit each of them.
class TCounterPainter {
public:
    TCounterPainter(TListThings& list, const TGroup& group, const TCounterStruc& from);

    /// The first layer, which is the element itself. `place` is a place of the panel MAINMAP, or -1 for the corner.
    TGameElt& Begin(int place, std::string_view picture);
    /// At a place of the panel, if there is one.
    void AddLayer(int place, std::string_view picture, TColor color, TPoint shift = {});
    void AddLayerAt(TPoint place, std::string_view picture, TColor color);
    std::optional<TPoint> FindPlace(int index) const { return FindCounterPlace(Panel, index); }
    const TFrontEndDef* GetPanel() const { return Panel; }

    TColor Color; ///< of the picture as a whole
    int Level;
    bool IsHovered, IsDragged;
    bool IsUnderCarried; ///< and shows through the other counter, which is half clear then
    TGameElt* Elt = nullptr;

private:
    TListThings& List;
    const TGroup& Group;
    const TCounterStruc& From;
    const TFrontEndDef* Panel;
};

/// The colour of the nation, as the part of a counter that is tinted shows it.
TColor GetNationColorOf(const TGroup& group, const TUnitDef* def, TColor counterColor);
/// The same, but red while the group belongs to the selected army: for counters without a rim of their own.
TColor GetPulsingColorOf(const TGroup& group, const TUnitDef* def, TColor counterColor);
/// One is the headquarters of the other's army, and that one is selected.
bool BelongsToSelectedArmy(const TGroup& group);
/// Of what is selected: darker for a moment, again and again.
TColor Pulsing(TColor color);
/// "Army..." or "Fleet..." by the troops that it shows, or how they travel.
std::string GetCounterFigure(const TGroup& group, const TUnitDef* def);
bool IsOwn(const TGroup& group); ///< the player's
bool IsRiverMove(const TGroup& group);
bool IsRailMove(const TGroup& group);
/// In percent: its hits, or its supplies while their overlay is open.
int GetShownCondition(const TGroup& group);
/// By size and condition.
std::string GetStrengthBulletsPicture(const TGroup& group);
/// One to five of them, coloured by the percentage.
std::string GetBulletsPictureOf(int count, int percent);
std::string GetStrengthBullets3DPicture(const TGroup& group);
