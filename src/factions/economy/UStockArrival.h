// Which goods reach a faction's stocks, and which works will find their materials there.
#pragma once

#include "foundation/lists/ULists.h"

#include <vector>

class TEcoResources;
class TFaction;
class TStrucDef;
class TStructure;
class TTradeAreaInfo;
struct TEcoResourceInfos;

// --- The way home: factions/economy/UFaction_TradeAreas.cpp

/// The TradeAreaState that an area will have for the faction as soon as something of its own stands there.
int ForecastTradeAreaState(const TFaction& faction, const TTradeAreaInfo& tradeArea);

// --- What comes home, and what is spare there: factions/economy/UFaction_Markets.cpp

/// What is material needs a way home; without one it is lost where it was produced.
bool ReachesStocks(const TFaction& faction, const TEcoResourceInfos& produced);

/// Whether what a new work would make comes home, also from where the faction has none yet.
bool WillReachStocks(const TFaction& faction, int merchUID, const TTradeAreaInfo& tradeArea);

/// The most that can be sold at home of each good, before the works and forces that use it go short: the market keeps
/// nothing back for them. Goods of which the land gives them enough are left out.
struct TSpareGoods {
    TDoubleList Needed; ///< what they take of it in a turn
    TDoubleList Once;   ///< so that they find their materials when the next turn begins
    /// What each turn leaves when they have taken theirs; below 0 where they use more than comes in.
    TDoubleList Gained;
    /// So that they find their materials in every later turn too.
    int GetEachTurn(int good) const;
    /// How soon they go short if that much is sold each turn: 1 for the next turn, 0 for never.
    int CountTurnsUntilShort(int good, int sold) const;
};
TSpareGoods ListSpareGoods(TFaction& player);

// --- What the works find and make: factions/economy/UFaction_Production.cpp

/// What forecasts begin with: what the player's orders leave, by his balance of now. Those of the others are known when
/// the turn is hosted.
int GetStockAfterOrders(const TFaction& faction, int merchUID);

/// Why a site that is not closed will make nothing.
enum class Obstacle {
    None,
    Besieged,
    Strike,
    CutOff, ///< its trade area has no way to the markets
    Remote, ///< no collection point is near
    NoRights,
    NoResource,
    NoWorkers,
    TornRailway,
    NoYield, ///< its workers are too few, or the roads too bad
    NoMaterials
};

struct TFedWorks {
    std::vector<const TStructure*> Works; ///< a few of them may still make nothing
    int NewCapital = 0;                   ///< that the banks create, as without it some would stand idle
    TDoubleList Missing;                  ///< what the idle ones use of goods of which there is too little

    /// None for a site that will be at work.
    Obstacle WhyIdle(const TStructure& site) const;
    bool Runs(const TStructure& site) const { return WhyIdle(site) == Obstacle::None; }
};
/// The works that will have their materials, as far as the stocks go round after the orders. The host serves them in
/// random order, so that others may stand idle.
TFedWorks ListFedWorks(const TFaction& faction);

/// What the faction can't give now to a work of that kind, which uses so much in a turn.
TDoubleList ListMissingMaterials(const TFaction& faction, const TStrucDef& def, const TDoubleList& inputs);

/// Adds what the works of an area will make this turn: those that lack their materials make nothing.
void ForecastProduction(const TFaction& faction, TEcoResources& output, int areaUID);
