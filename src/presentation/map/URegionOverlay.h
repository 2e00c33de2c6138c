// The overlays of the map: the themes are in URegionOverlay.cpp, what the player plans in URegionPlans.cpp, what lies
// on the tinted land in UOverlayMarks.cpp, and what tells the meaning of the colours in UMapKey.cpp.
#pragma once

#include "drawing/UThing.h"

#include <map>
#include <optional>

class TFaction;
class TRegion;
class TRegionCmn;
class TRegionDef;

/// The tint of one region. With stripes, the first colour lies in stripes over the second.
struct TFill {
    TColor Color = 0, Second = 0;
    bool IsStriped = false;
    int Meaning = NoUID, SecondMeaning = NoUID; ///< what the map's key says of the colours; see TTheme
    TColor InKey = 0;                           ///< of a colour that pulses: how the key shows it
    bool IsOfSea = false;                       ///< the meaning is one of waters alone
    bool IsPaint = false;                       ///< covers dark land, which a wash would only darken

    TFill As(int meaning) && {
        Meaning = meaning;
        return *this;
    }
    TFill InKeyAs(TColor color) && {
        InKey = color;
        return *this;
    }
};
using TMaybeFill = std::optional<TFill>;

inline constexpr int DensestWash = 200, DensestStripes = 115;
/// Of the meadows in summer and under snow, half-way.
inline constexpr TColor LandColor = MakeRGBA(222, 212, 174, 255);
/// With this picture, a colour covers the land as paint does.
inline constexpr std::string_view PaintPicture = "White32.bmp";
/// As a colour lies on the map: thin, for the names and woods of the regions are part of their pictures.
TColor ThinWash(TColor color, int densest = DensestWash);

TFill Plain(TColor color, int maxAlpha = 255);
TColor Pulsing(TColor color, int maxAlpha = 255);

/// What the themes ask of a region.
struct TShownRegion {
    TRegionCmn& Region;
    const TRegionDef& Def;
    TFaction& Player;
    const TRegion* View; ///< the player's; nothing when he has none
    bool IsLand;
};

struct TTheme {
    TMaybeFill (*Fill)(const TShownRegion& shown);
    /// The words for a colour: a function of TFill::Meaning, or the texts whose keys end in that number.
    std::string (*Name)(int meaning) = nullptr;
    std::string_view Names = {};
    std::string_view Stripes = {}; ///< what stripes say in addition
    bool AlsoUnknown = false;      ///< it tints lands that the player doesn't know
    /// On which the key shows the colour of a meaning: near to that of most such land. Else on paper.
    TColor (*Ground)(int meaning) = nullptr;
};

struct TPlan {
    const TTheme* Theme = nullptr; ///< nothing when there is no plan
    std::string_view Name = {};    ///< of what he wants to order
};
/// While the player chooses what to order, or holds it.
TPlan FindPlan();

struct TSignInKey {
    std::string Picture, Name;
};
/// Of war, decisions in force and hazards, as far as they can be seen: URegionIndicators.cpp
std::vector<TSignInKey> ListSignsInView();
/// Of the animals that lead to the decisions on colonies: UMainMap.cpp
void AddAnimalInView(std::vector<TSignInKey>& signs);

/// The card that says what the colours mean. It only tells of those in view.
class TMapKey {
public:
    explicit TMapKey(const TTheme& theme) : Theme(theme) {}

    void Note(const TFill& fill);
    /// The signs stand below the colours.
    void Draw(TListThings& list, const std::string& title, const std::vector<TSignInKey>& signs) const;

private:
    std::string GetName(int meaning) const;

    const TTheme& Theme;
    struct TTint {
        TColor Color, Ground;
        bool IsStriped = true; ///< all that is in view
    };
    std::map<int, TTint> Colors; ///< by meaning
    std::optional<TColor> Stripes;
};

/// In the place of that card, where signs and not colours need a word. One without a picture is a remark.
/// Gives its place on the screen.
TRect DrawKeyOfSigns(TListThings& list, const std::string& title, const std::vector<TSignInKey>& signs);

/// No panel lies over that place of the map.
bool IsOpenToView(TPoint onMap);

/// An overlay, a plan or the mode gives the lands colours of its own.
bool IsLandTinted();
void AddOverlayMarks(TListThings& list, int overlay, const TFaction& player);
