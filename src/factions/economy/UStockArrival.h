// Which goods reach a faction's stocks, and which works will find their materials there.
#pragma once

class TDoubleList;
class TEcoResources;
class TFaction;
class TStrucDef;
class TStructure;
struct TEcoResourceInfos;

/// What is material needs a way home; without one it is lost where it was produced.
bool ReachesStocks(const TFaction& faction, const TEcoResourceInfos& produced);

/// Whether the structure will have its materials: the land gives its yield before the works take theirs.
bool WillBeFed(const TStructure& structure, const TDoubleList& landYield);

/// What a work of that kind uses in a turn and the faction can't give it now.
TDoubleList ListMissingMaterials(const TFaction& faction, const TStrucDef& def);

/// Adds what the works of an area will make this turn: those that lack their materials make nothing.
void ForecastProduction(const TFaction& faction, TEcoResources& output, int areaUID);
