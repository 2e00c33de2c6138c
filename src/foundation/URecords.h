// Small records that several subsystems fill and read.
#pragma once

#include "foundation/lists/ULists.h"

#include <array>
#include <deque>

class TAbiDef;

/// What one group lost in one region to one cause, until it becomes a message.
struct TLoss {
    int GroupUID = NoUID;
    std::string GroupName;
    int RegionUID = NoUID;
    int Day = 0;
    /// The cause, 0 to 5.
    int Kind = 0;
    int LostCount = 0;
    /// Elements of too little worth to be named.
    int PlainCount = 0;
    Lines NavalNames{}, GroundNames{}, AirNames{};

    bool HasKind(int kind) const { return Kind == kind; }
};

class TLossList : public std::vector<TLoss> {
public:
    int Count() const { return CountOf(*this); }
    TLoss& Add(TLoss loss) { return emplace_back(std::move(loss)); }
    /// Outside the list: a critical line, and the first loss or nothing.
    TLoss* Get(int index);
};

/// The way from a region into a neighbour.
struct TRegionLink {
    /// The neighbour.
    int UID = NoUID;
    /// The terrain type of what is crossed (a river, a pass); -1 for none.
    int Kind = -1;
};

class TRegionLinks : public std::vector<TRegionLink> {
public:
    using vector::vector;

    int Count() const { return CountOf(*this); }
    const TRegionLink& Get(int index) const { return at(index); }
    TRegionLink& AddLink(int regionUID, int kind = -1) { return emplace_back(TRegionLink{regionUID, kind}); }
    /// The first link to the region, or nothing.
    const TRegionLink* FindByUID(int regionUID) const;
    TRegionLink* FindByUID(int regionUID);
};

/// One region that a supply source can reach.
struct TSupplyInfo {
    int RegionUID = NoUID;
    /// The region itself when it can take supply, and the groups in it that can.
    TIntList Members;
    /// In days; -1 until it is known.
    int Distance = -1;
    /// What was allowed when the distance was measured.
    bool Rail = false, River = false;
};

enum class CreateMissing : bool { No, Yes };

/// Entries stay where they are when more are added.
class TSupplyInfos : public std::deque<TSupplyInfo> {
public:
    int Count() const { return CountOf(*this); }
    TSupplyInfo& AddNew(int regionUID);
    TSupplyInfo* Find(int regionUID, CreateMissing create);
};

/// What abilities change for an element in battle.
struct TBattleBonusAbiDesc {
    /// Percentages.
    int Off = 100, Def = 100, Aslt = 100, LandingPerc = 100, CrossingPerc = 100;
    /// Points that are added.
    int Init = 0, ROF = 0, Prot = 0, DiscTQ = 0, ChargerMod = 0, CChargeMod = 0;
    const TAbiDef* Ability = nullptr;
    /// The unit that it is bound to; NoUID for the whole group.
    int UnitUID = NoUID;

    void Reset() { *this = {}; }
    bool IsModified() const;
};

/// The ability modifiers that the commanders of a theater give.
struct TCICAbiMods {
    int AreaUID = NoUID;
    std::array<int, 40> Values{};
};

/// Replacements by model family.
struct TRempls {
    std::array<int, 200> Counters{};

    bool IsEmpty() const;
};

/// Where a merchandise can be bought.
struct TTradeAvail {
    int MerchUID = NoUID, AreaUID = NoUID;
    bool TradeAllowed = false;
    int Offered = 0, Requested = 0;
    /// The asking faction's share of what is requested.
    int OwnRequest = 0;
};
