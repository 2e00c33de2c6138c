// What a force spends on a structure that it builds, by the types of TStrucDef::Elements.
#pragma once

/// Lower numbers are sub types of units.
namespace StrucNeed {
enum : int { Money = 50, Conscripts, WarSupply };
}
