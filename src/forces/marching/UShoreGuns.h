// Guns on the shore and the ships that they reach: forces/marching/UGroup_ShoreGuns.cpp
#pragma once

class TFaction;
class TGroup;
class TStructure;

/// The hits of one salvo at such targets. It takes ammunition.
int FireGuns(TGroup& group, int range, int targetKind);

/// The fort of an enemy whose guns reach the faction's ships between the two regions. Nothing without one.
const TStructure* FindFortOnStrait(const TFaction& faction, int from, int to);
