// The marks by which the map shows its terrains: peaks, hills, trees, fields and tufts.
#pragma once

#include "makegame/pictures/kit/Pen.h"
#include "makegame/pictures/kit/Random.h"

namespace paint {

enum class Season { Summer, Winter };

/// Each stands on x, y. What differs from one to the next comes from the random numbers.
void DrawPeak(TPen& pen, double x, double y, TRandom& random, double size, bool hasSnow, Season season);
void DrawHill(TPen& pen, double x, double y, TRandom& random, const TColour& ground);
enum class TreeKind { Broadleaf, Fir, Palm };
void DrawTree(TPen& pen, double x, double y, TRandom& random, TreeKind kind, Season season);
/// Strips of farmland; x, y is the middle.
void DrawField(TPen& pen, double x, double y, TRandom& random, double turn, Season season);
enum class TuftKind { Grass, Reed, Dune };
void DrawTuft(TPen& pen, double x, double y, TRandom& random, TuftKind kind);

} // namespace paint
