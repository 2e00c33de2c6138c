// One nation or side of a game: its forces, its view of the regions, its messages and all its national state.
#pragma once

#include "combat/UBattleTypes.h"
#include "factions/UFactionAtt.h"
#include "factions/UFactionTypes.h"
#include "factions/UModifierTable.h"
#include "factions/diplomacy/UDiplomacyTypes.h"
#include "factions/economy/UEconomyTypes.h"
#include "factions/military/UMilitaryTypes.h"
#include "factions/politics/UGameActors.h"
#include "foundation/UGlobConst.h"
#include "foundation/ULog.h"
#include "foundation/URecords.h"
#include "foundation/lists/ULists.h"
#include "foundation/lists/UOwnedList.h"
#include "rules/UCosts.h"

#include <optional>
#include <unordered_map>

class TAIFactionGuide;
class TAdvRevolts;
class TArea;
class TAreas;
class TBalanceDetails;
class TBattleSummary;
class TColonialArea;
class TDiploObjectList;
class TDiplomacyDef;
class TEcoResources;
class TFactionDef;
class TFactionHistory;
class TFactions;
class TGameEvents;
class TGroup;
class TListCoo;
class TListRegions;
class TModel;
class TPathFinder;
class TRegion;
class TResearchItem;
class TResearchList;
class TRulerDef;
class TRulerList;
class TStrucDef;
class TStructure;
class TSubUnit;
class TTradeAreaInfo;
class TUnit;
class TUnitDef;
struct TDamageRecord;
struct TEcoResourceInfos;
struct TGHQInfo;
enum class HQRule : bool;

class TFaction {
public:
    /// An empty faction, for a block to be read into. TFactions::CreateEmpty and CreateFromDef also add it to the
    /// table.
    explicit TFaction(TFactions& owner, int uid = NewUID);
    ~TFaction();
    /// A new faction as its definition describes it.
    static std::unique_ptr<TFaction> Create(TFactions& owner, int defUID);

    // ================================================================================================================
    // State. "Saved" marks what the faction's block holds; the rest is derived.
    // ================================================================================================================

    int UID = NoUID;
    int DefUID = NoUID;
    int AILevel = PlayedBy::Human;
    int Side = 0; ///< under rulSimpleLoyalty the factions of one side are allies; -1 is no side
    TFactions* OwnerTable = nullptr;
    bool IsRequest = false; ///< it stands for an orders file
    bool Loading = false;   ///< its block is being read

    TOwnedList<TGroup> Groups;             ///< changed only through AddGroup, KillGroup and ExtractGroup
    std::unique_ptr<TListRegions> Regions; ///< its own views of the regions
    std::unique_ptr<TGameEvents> Events;   ///< the message log
    std::unique_ptr<TFactionHistory> History;
    std::unique_ptr<TRulerList> Rulers;
    std::unique_ptr<TResearchList> Research;
    TFactionAtt Attributes;

    TFactionSlots Slots; ///< what is saved as a text and has no object

    /// Who plays it, and how. Saved.
    struct TSeat {
        int Eliminated = 0; ///< 1: passive, out of the game
        int Inactive = 0;   ///< 1: no player may choose it, and it gets no turn file
        int SavedTurn = 0;  ///< the turn at which the block was written
        int ViewX = 0, ViewY = 0;
        int MPSeatTaken = 0, MPOrdersIn = 0;
        int FacStyle = 0; ///< read through GetFacStyle
    } Seat;

    struct TVictory {
        // Saved
        VictoryState State = VictoryState::Undecided;
        TDoubleList Objectives; ///< region UID -> victory points
        TDoubleList KeyRegions; ///< the capitals: region UID -> priority
        int ObjectivesToWin = 0;
        int VictoryEveryTurn = 0; ///< 1: sudden death
        int MoraleWinLevel = 0, MoraleLoseLevel = 0;
        int PettyWar = 0;
        int LossPoints = 0; ///< the loss values of its elements destroyed in battle

        int VPRank = 0, VPRankMajors = 0; ///< as the game was loaded
        mutable TRanking Ranking;         ///< read through GetRanking
        TIntList TurnBattleValues;        ///< the morale change of each battle of this turn
    } Victory;

    struct TTerritory {
        // Saved
        TIntList NationalRgnsScript, ClaimedRgnsScript, DeJureRgnsScript; ///< as scripts have declared them
        TDoubleList RegionNativeDefs; ///< region UID -> definition of the sub-faction that lives there
        TDoubleList LoyaltyCoeffs;    ///< grand area UID -> percent of the loyalty changes; 100 when absent

        TIntList LegitRgns;    ///< filled by the regions' legitimate-owner update
        TIntList TheaterAreas; ///< filled by RecalcTheaterAreas
        TRegion* CapitalRegion = nullptr;
        TTradeAreaInfo* CapitalTradeArea = nullptr;
        TIntList NationalEthnics, ForeignEthnics;
        TIntList NationalReligions, ForeignReligions;
    } Territory;

    struct TPolitics {
        // Saved
        std::array<int, RulerPosition::Count> ElectionCountdown{}; ///< turns to the next vote, by position
        TDoubleList ElectionCandidates;                            ///< position -> ruler definition; a key may repeat
        TDoubleList ElectionResults;                               ///< ruler definition -> percent
        TIntList FacModGroups;                                     ///< the active groups of modifiers
        TIntList FAOverrides;                                      ///< the active attribute overrides
        TDoubleList RulerActiveStates;                             ///< ruler definition -> 0 or 1, for its IsActive
    } Politics;

    struct TEconomy {
        // Saved
        TDoubleList Stocks;            ///< the national resources: merchandise UID -> stock
        mutable TDoubleList TaxLevels; ///< by Tax
        std::array<int, 4> PHAssets{}; ///< the pools that the last four places of a cost record draw on
        int PendingFEChange = 0;
        int EconomicCrisis = 0;          ///< above 0 while the crisis lasts
        TDoubleList IntrinsicProd;       ///< merchandise UID -> coefficient
        TDoubleList ResDiscovery;        ///< merchandise UID -> percent
        TDoubleList ConversionPercs;     ///< merchandise UID -> percent
        TDoubleList StructurePool;       ///< structure definition -> how many it may have
        TMixedDoubleList StrucNames;     ///< structure family -> a name for the next one built
        TMixedDoubleList BuiltActors;    ///< actor UID -> count, or the text of a complex actor
        TMixedDoubleList ActorPool;      ///< actor UID -> the text of a pool record
        TDoubleList DecisionLimits;      ///< regional decision -> how often it may be taken
        TMixedDoubleList TakenDecisions; ///< region UID -> "decision&turn"
        TIntList DecisionExcludedAreas;

        TDoubleList TurnStartStocks; ///< the stocks when the turn's game logic began
        TDoubleList Balance;         ///< the stocks less the costs already committed
        std::unique_ptr<TBalanceDetails> BalanceDetails;
        TDoubleList ResourceLevels;          ///< merchandise UID -> 1 to 6
        mutable int MissingResource = NoUID; ///< what the last test of a price found short
        int DeferredInflation = 0;           ///< gathered while the game actors are paid; no rule reads it
        int PowerUse = 0;
        std::vector<int> StrucCounts, StrucFamilyCounts; ///< by structure definition, and by family
        TCosts RegionsProduction, AssetsWithRegionStocks, RegionsIncome;
        std::array<int, 4> OtherTaxes{};
        int ActorValue = 0;
    } Economy;

    struct TTrade {
        // Saved
        std::unique_ptr<TEcoResources> TradeProduction, SellOffers, BuyRequests, UnsoldProduction;
        TDoubleList CommerceZones; ///< sea region UID -> interest
        TDoubleList BlockadeZones;
        TDoubleList HarborOpenMods, HarborBlockedMods; ///< region UID -> change of the blockade percentage
        int BlockadePercent = 0;

        // Filled by CalcTradeAreas; all by area UID
        std::vector<int> NationalTradeAreas; ///< those that hold a national region
        std::vector<int> AdjTradeAreas;      ///< their other neighbours
        std::vector<TCollectionPoints> CollectionPoints;
        std::vector<int> SeaExportAreas;
        TDoubleList TradeAreaStates; ///< area UID -> TradeAreaState
    } Trade;

    struct TPopulation {
        TDoubleList PopMarketPercs; ///< saved: merchandise UID -> percent of the stock released to the people
        TDoubleList PopNationalPurchases, PopColonialPurchases; ///< merchandise UID -> quantity
        TPopNeeds Needs;                                        ///< filled by CalcPopNeeds
    } Population;

    struct TDiplomacyState {
        // Saved
        std::unique_ptr<TDiploObjectList> Outgoing, Incoming;
        TDoubleList SpheresOfInfluence; ///< colonial area UID -> level
        std::unique_ptr<TAdvRevolts> Revolts;
        int PotentialSatellite = 0;

        TFaction* MasterFaction = nullptr; ///< its strongest enemy, as the game was loaded
        /// Noted by the host before each turn's game logic.
        bool AtWar = false, AtPeace = false, UnderPressure = false, Threatened = false;
        bool HeldLand = false, HadBuyers = false;
        std::vector<int> NationalValues; ///< by region UID, from the spheres of influence
        int ColonialValue = 0;
        /// Faction UIDs, filled by UpdateRightsCaches.
        std::vector<int> IntelFrom, IntelTo, PassageFrom, SupplyFrom;
    } Diplomacy;

    struct TMilitary {
        // Saved
        TDoubleList ForcePool; ///< unit definition -> how many it may have
        std::vector<TReplacementRecord> Replacements;
        TDoubleList LeadersPool;  ///< rank (naval ranks plus 10) -> how many it may have
        TIntList ProvidedLeaders; ///< unit definitions of leaders that may join without its group tag
        TDoubleList ModelsSeen;   ///< model UID -> the turn it first appeared
        int AutoRaiseOn = 0;
        TDoubleList AutoRaise;          ///< unit definition -> the most that loyalty raises
        TIntList AutoRaiseDismissPercs; ///< one for each pair of AutoRaise
        Lines OnAttackRecords;          ///< pairs of lines: an area, and the event that an attack there runs
        TZEKStringList KeyValues;       ///< prisoners by faction tag
        int MaxEntrenchBase = 0;
        int StratRedeploysUsed = 0;
        int PrisonersRegion = 0; ///< where its captured leaders are held; none when below 1

        std::vector<TReplacementRecord> ReplacementMaxima;
        TIntList FreeHQNames;                           ///< indexes into the definition's GHQ entries
        std::vector<std::vector<int>> TheaterKnowledge; ///< per theater, what detection knows
        mutable std::vector<bool> KnownRegions;         ///< Slots[Slot::KnownRegions], by region UID; filled on use
        std::vector<TCICAbiMods> CommanderMods;
        bool CommanderModsKnown = false;
    } Military;

    /// Filled by CalcPowerValues, or from Slots[Slot::PowerTotals].
    struct TPower {
        int LandAir = 0, Naval = 0, Ground = 0, Air = 0;
        /// By a StrengthKind. Any other number is logged under the operation's name and gives 0.
        int Of(int strengthKind, const char* operation) const;
        std::string Text() const; ///< as Slot::PowerTotals holds it
    } Power;

    /// Destroyed elements on their way to becoming messages.
    struct TLosses {
        int Cause = LossCause::NotRecorded; ///< set around whatever destroys elements
        TLossList Pending;
    } Losses;

    struct TBattle {
        std::unique_ptr<TBattleSummary> Summary;

        // Of the battle being fought
        int Result = BattleResult::Drawn;
        std::string OpponentTag;
        bool Routed = false;
        TCommitState CommitState = TCommitState::Unchecked;
        int GuardWeight = 100, RoundsHeld = 0;
        int CohesionMod = 0; ///< added to the cohesion of all its elements
        int AirBattleSide = AirSide::Mission;

        int LossesTowardsMorale = 0; ///< every 100 cost a point of morale; runs on from battle to battle
    } Battle;

    struct TComputer {
        TDoubleList PoolRatios;                 ///< saved: the weights of its purchases
        std::unique_ptr<TAIFactionGuide> Guide; ///< saved
        std::unique_ptr<TAreas> Theaters;
    } AI;

    /// What the list windows and the map show. Removed groups and units leave these lists at once.
    struct TListed {
        std::vector<TUnit*> UnitsList;   ///< by FillUnitsList
        std::vector<TGroup*> GroupsList; ///< by FillGroupsList
        std::vector<TGroup*> GroupGrid;  ///< the counters, in drawing order
    } Listed;

    /// Filled on first use. Each says what empties it; nothing does where nothing is said.
    struct TCaches {
        int HeldRegionVP = NotComputed, ObjectivesHeld = NotComputed; ///< RecountHeldObjectives
        TIntList NationalRgns, ClaimedRgns;
        TIntList FrontRgns; ///< ClearFrontRegions
        bool FindingNationalRgns = false;
        std::array<int, 3> StockTotals{NotComputed, NotComputed, NotComputed}; ///< supply, ammunition, power
        int CommerceShipping = NotComputed;
        int RailInUse = NotComputed, TransportInUse = NotComputed; ///< CalcTransportUse
        int RailCapacity = 0, SeaTransportCapacity = 0;            ///< ResetPrecalcData
        std::vector<bool> Connectivity;                   ///< by region UID: open to rail movement; ResetPrecalcData
        std::vector<bool> MoveRegions;                    ///< by region UID: open to redeployment and recruits
        std::vector<int> UnitDefCounts;                   ///< by unit definition; FillUnitsList
        int SupplyDecay = NotComputed;                    ///< the host, each turn
        std::vector<TReplacementPrice> ReplacementPrices; ///< ClearReplacementCostCache
        std::unique_ptr<TPathFinder> PathFinder;
        std::array<std::string, 6> Names;       ///< SetDisplayOverride
        std::array<std::string, 15> ForceNames; ///< SetDisplayOverride
        std::array<std::uint32_t, 3> Colors{};  ///< SetDisplayOverride
    };
    mutable TCaches Caches;

    // ================================================================================================================
    // The nation
    // ================================================================================================================

    // --- Recalculation and power: factions/UFaction.cpp
    /// Recomputes what is derived from the saved state; after reading a block and after the map has changed.
    void ResetPrecalcData();
    /// Sets Territory.CapitalRegion and CapitalTradeArea.
    void LocateCapital();
    /// What diplomacy weighs: of a major, a quarter of the land and air power or half of the naval power.
    int GetPowerValue(PowerSide side) const;
    bool IsActive() const { return Seat.Inactive == 0; }
    /// The computer alone plays the others.
    bool IsOpenToPlayers() const { return IsActive() && Seat.Eliminated == 0; }
    bool IsComputerPlayer() const { return AILevel != PlayedBy::Human; }
    bool IsPlayerOrMajor() const;
    bool IsMPSeatTaken() const { return Seat.MPSeatTaken == 1; }
    void SetMPSeatTaken(bool taken) { Seat.MPSeatTaken = taken; }
    bool IsMPOrdersIn() const { return Seat.MPOrdersIn == 1; }
    void SetMPOrdersIn(bool in) { Seat.MPOrdersIn = in; }

    // --- The saved block: factions/UFaction_Save.cpp
    /// While the host writes another faction's turn file, leaves out what that faction may not see.
    void Serialize(TBlockWriter& out);
    /// The faction is in its table by now: its groups look for it there.
    bool UnSerialize(LineSpan block);
    /// NotANumber when the line holds no integer.
    static int PeekBlockUID(LineSpan block);
    static int PeekBlockDef(LineSpan block);
    static int PeekBlockAILevel(LineSpan block);
    static int PeekBlockTurn(LineSpan block);
    /// With a line too many or too few before its forces, all behind that would be read in the wrong place.
    static bool HasAllLines(LineSpan block);
    /// Whether there is a verdict on it.
    static bool PeekBlockIsDecided(LineSpan block);
    /// Nothing when it has no such merchandise.
    static std::optional<int> PeekBlockStock(LineSpan block, int merchUID);
    /// Whether all its groups go into the file being written.
    bool SeesEverything() const;
    /// Takes the national orders of an orders file: taxes, offers, actors, decisions, diplomacy, requests to allies.
    void TakeOverOrderSlots(const TFaction& request);
    /// The history as its block told it, whatever has been summed up since.
    void RestoreHistory();
    /// Whether its block named markets. What is derived from them forgets those that it does not find.
    bool WasSavedWithMarkets() const;

    // --- Definition, names and pictures: factions/UFaction_Identity.cpp
    const TFactionDef& GetDef() const;
    int GetKind() const { return Attributes.Kind; } ///< a FactionKind
    bool IsTribal() const { return GetKind() == FactionKind::Tribal; }
    void SetKind(int kind) { Attributes.Kind = kind; }
    const std::string& GetTag() const;
    const std::string& GetDisplayTag() const;
    const std::string& GetGroupTag() const; ///< the nation tags that count as its own
    bool HasNativeTag(std::string_view nationTag) const;
    const std::string& GetCoopTag() const;
    const std::string& GetFileID() const;
    int GetGroupNumbering() const; ///< 0: Roman numerals
    int GetUnitNumbering() const;
    int GetCSFlagNb() const;
    int GetMaxCapitalNb() const;
    int GetForeignEntryKind() const;
    int GetResilience() const;
    int GetWarWeariness() const;
    int GetRecoverRate() const;
    int GetFacStyle() const { return std::max(1, Seat.FacStyle); }
    const std::string& GetCapitalSymbol() const;
    const TListCoo& GetBlockadeCoo() const;
    /// The GHQ entries of its definition for that nation tag; all for an empty one.
    int CountGHQ(std::string_view nationTag) const;
    const TGHQInfo& GetGHQ(int index) const;

    /// Replaces Slot::DisplayNames, DisplayForceNames or DisplayColors, and forgets what was read from it.
    void SetDisplayOverride(Slot::Live slot, std::string_view keys);
    const std::string& GetName() const;
    const std::string& GetShortName() const;
    const std::string& GetNameField4() const; ///< the masculine adjective
    const std::string& GetNameField5() const; ///< the feminine adjective
    const std::string& GetNameField6() const; ///< the name of its people
    const std::string& GetHQStackName() const;
    const std::string& GetForceName() const;
    const std::string& GetDetachName() const;
    const std::string& GetFleetName() const;
    const std::string& GetLeaderFleetName() const;
    const std::string& GetLeader1Force() const;
    const std::string& GetLeader2Force() const;
    const std::string& GetLeader3Force() const;
    const std::string& GetLeader1ColoForce() const;
    const std::string& GetLeader2ColoForce() const;
    const std::string& GetLeader3ColoForce() const;
    const std::string& GetColoName() const;
    const std::string& GetLargeCombiName() const;
    std::uint32_t GetColor1() const;
    std::uint32_t GetColor2() const;
    std::uint32_t GetColor3() const; ///< on the minimap

    std::string GetMiniFlagImage() const;
    std::string GetCSFlagImage() const;
    std::string GetFactionPickImage() const;
    std::string GetFactionPickHLImage() const;
    std::string GetBattleLeftFlag() const;
    std::string GetBattleRightFlag() const;
    std::string GetLedgerImage() const;
    std::string GetSignatureImage() const;
    std::string GetSignatureSmallImage() const;
    std::string GetEventBackImage() const;
    std::string GetInspectorImage() const;
    std::string GetCursorImage() const;
    std::string GetTopLeftBanner() const;
    std::string GetBottomLeftBanner() const;
    std::string GetArmyBullet() const;
    std::string GetCounterImage() const;

    // --- Assets, taxes and counted values: factions/economy/UFaction_Assets.cpp
    const TDoubleList& GetResourcesList() const { return Economy.Stocks; }
    int GetMoney() const;
    void SetMoney(int stock);
    int GetCapital() const;
    void SetCapital(int stock);
    int GetSteel() const;
    void SetSteel(int stock);
    int GetCoal() const;
    void SetCoal(int stock);
    int GetMfg() const;
    void SetMfg(int stock);
    int GetMineral() const;
    void SetMineral(int stock);
    int GetRare() const;
    void SetRare(int stock);
    int GetOil() const;
    void SetOil(int stock);
    int GetInflation() const;
    void SetInflation(int stock);
    int GetVP() const;
    void SetVP(int stock);
    int GetMorale() const;
    void SetMorale(int stock);
    int GetConscripts() const;
    void SetConscripts(int stock);
    int GetOfficers() const;
    void SetOfficers(int stock);
    int GetWSU() const;
    void SetWSU(int stock);
    int GetEP() const;
    void SetEP(int stock);
    int GetDiplomats() const;
    void SetDiplomats(int stock);
    /// Under the advanced economy these two read what its cities and harbours carry, not the stock.
    int GetRail() const;
    int GetTrspt() const;
    void SetRail(int stock);
    void SetTrspt(int stock);
    /// Foreign entry. Reading applies a pending change.
    int GetFE();
    /// Keeps within the bounds; once at a bound, only ResetAmount moves it, to 0.
    void SetFE(int value);
    static int GetMinFEValue();
    static int GetFEMaximum();
    int GetMaxDiplomats() const;
    /// What a year adds to those at hand.
    int GetDiplomatsGain(int stock) const;

    /// A level never set is a third of the ceiling, and is stored when read. No income tax outside total war.
    int GetTax(Tax tax) const;
    /// 0 for a level in the lowest third of its range, 1 in the middle one, else 2.
    int GetTaxBand(Tax tax) const;
    void SetTax(Tax tax, int level);
    /// The ceiling, from the modifiers.
    int GetMaxTax(Tax tax) const;
    int GetPopTax() const { return GetTax(Tax::Pop); }
    void SetPopTax(int level) { SetTax(Tax::Pop, level); }
    int GetCorpTax() const { return GetTax(Tax::Corp); }
    void SetCorpTax(int level) { SetTax(Tax::Corp, level); }
    int GetExciseTax() const { return GetTax(Tax::Excise); }
    void SetExciseTax(int level) { SetTax(Tax::Excise, level); }
    int GetTariffTax() const { return GetTax(Tax::Tariff); }
    void SetTariffTax(int level) { SetTax(Tax::Tariff, level); }
    int GetIncomeTax() const { return GetTax(Tax::Income); }
    void SetIncomeTax(int level) { SetTax(Tax::Income, level); }
    int GetTransportTaxLevel() const { return GetTax(Tax::Transport); }
    void SetTransportTax(int level) { SetTax(Tax::Transport, level); }

    /// The prisoners taken from the nation with that group tag; "XXX" stands for all together.
    int GetPrisonersOf(std::string_view tag) const { return GetKeyValue(tag); }
    /// For "XXX", every nation's change in proportion to their number. A negative amount takes away.
    void AddPrisonersOf(std::string_view tag, int amount) { SetKeyValue(tag, amount); }
    int GetKeyValue(std::string_view key) const;
    void SetKeyValue(std::string_view key, int amount); ///< in spite of its name it adds
    int SumKeyValues() const;
    std::string GetKeysList() const; ///< each key followed by "|"

    // --- Modifiers: factions/UFaction_Modifiers.cpp
    /// `scope` is a model family, a structure family or a merchandise, as the modifier asks.
    int FM_GetFacModValue(int modifier, int scope = Modifier::Unscoped) const;
    /// Rebuilds the values from the active groups.
    void CalcFactionModifiers();
    void AddFacModGroup(int groupUID, Recalc recalc);
    void RemFacModGroup(int groupUID, Recalc recalc);
    int GetFacModGroupCount() const;
    const TIntList& GetFacModGroups() const { return Politics.FacModGroups; }
    /// Sets the attributes of a head of state, or of the overrides that outrank him, and adds their groups.
    /// This and the next three leave the rebuilding to the caller.
    void FM_AddFactionModifiersFromRuler(const TRulerDef& newRuler, const TRulerDef* oldRuler, RemoveOld removeOld);
    void FM_RemFactionModifiersFromRuler(const TRulerDef* ruler);
    void RemoveOverrideGroups();
    void ApplyResearchModifierGroups(const TResearchItem& item);
    void SetFAOverride(int overrideUID);
    void RemFAOverride(int overrideUID);
    int GetMaxEntrenchLevel() const;
    int GetTradePercA() const; ///< percent, for selling
    int GetTradePercB() const; ///< percent, for buying

    /// Modifiers that scripts set for the coming turn. `areaUID` -1 is everywhere; ResetAmount removes the entry.
    void SetOneTurnMod(std::string_view id, std::string_view tags, int areaUID, int amount);
    /// The bonus to forced marches of that nation in that grand area.
    int GetOneTurnMod(std::string_view tag, int areaUID) const;
    void ResetOneTurnMods();

    // --- Elections and succession: factions/politics/UFaction_Elections.cpp
    bool IsElectivePosition(int position) const;
    bool IsPositionEmpty(int position) const;
    void AssignRuler(int rulerUID, int position);
    bool IsElectionDue(int position) const;
    bool IsElectionPreAdvise(int position) const;
    void ReduceElectionCounter(int position);
    void RestartElectionCounter(int position);
    void SetNextElection(int position, int turns);
    void SetRulerActiveState(int rulerUID, int state);
    void FillCandidates(int position);
    void ClearCandidates(int position);
    void ClearElectionResults(int position);
    void HoldElection(int position);
    int GetElectionFitness(int rulerUID);
    bool CheckRulerDeath(int position) const;
    void ReplaceRuler(int position);
    /// The ratings of both rulers together.
    int GetRulerImperialism() const;
    int GetRulerDiplomacy() const;
    int GetRulerAdministration() const;

    // --- Research: factions/politics/UResearch.cpp
    /// `percent` -1 is the definition's BasePerc. At 100 the research takes effect.
    void GiveResearch(int researchUID, AddToCurrent add, int percent, RunScript script);
    TCosts GetResearchBoostCost() const;

    // --- Objectives, capitals and victory: factions/politics/UFaction_Victory.cpp
    void RecountHeldObjectives() const;
    int GetHeldRegionVP() const;     ///< the victory points of all regions that it controls
    int GetHeldObjectivesVP() const; ///< what the objectives that it holds bring in each turn
    int GetObjectivesHeld() const;   ///< how many
    bool IsObjectiveRegion(int regionUID) const;
    /// A capital counts as many times as its priority says.
    int GetObjectiveValue(int regionUID) const;
    int GetObjectivesCount() const;
    int GetObjective(int index) const; ///< the region; -1 past the end
    int GetObjectiveVPByIndex(int index) const;
    /// A value below 1 removes the objective.
    void SetObjective(int regionUID, int value);
    /// What this faction's objectives in the other's hands are worth.
    int GetObjectiveVPHeldBy(const TFaction& other, AsTiers asTiers) const;
    VictoryState CheckVictory() const;
    int GetVPRank(RankAmong among) const; ///< from 1
    int GetRequiredVP() const;
    int CalcVPAccrual() const; ///< what its objectives earn this turn
    int CalcEngagementPointsGain() const;
    int ScaleByVP(int value) const;
    int GetMoraleEfficiency() const; ///< percent
    /// The loyal objective with a city that is worth most.
    TRegion* FindBestObjectiveCity(std::span<TRegion* const> excluded, SkipCapitals skipCapitals) const;
    /// The best of them but for the capitals, best first.
    std::vector<TRegion*> FillBestObjectiveCities(int count) const;
    /// A priority below 1 removes the capital.
    void SetCapital(int regionUID, int priority);
    struct TCapital {
        TRegion* Region = nullptr;
        int Priority = 0;
    };
    TCapital FindCapitalRegion(NeedCity needCity, NotContested notContested) const;
    TRegion* GetCapitalRegion(NeedCity needCity = NeedCity::No, NotContested notContested = NotContested::No) const;
    TStructure* GetCapitalCity(NeedCity needCity = NeedCity::No, NotContested notContested = NotContested::No) const;
    bool IsCapital(int regionUID) const;
    bool HasCapitalIn(const TIntList& regionUIDs) const;
    void RecalcTheaterAreas();

    // --- Ranking: factions/politics/UFaction_Ranking.cpp
    /// The first call after loading ranks all factions.
    const TRanking& GetRanking() const;

    // --- National and claimed regions: factions/UFaction_Territory.cpp
    const TIntList& GetNationalRegions() const;
    /// Where no other nation has more people. Conquered ones can grow loyal, and their land be ceded, but they stay who
    /// they are.
    bool IsHomeland(int region) const;
    const TIntList& GetClaimedRegions() const;
    const TIntList& GetDeJureRegions() const { return Territory.DeJureRgnsScript; }
    const TIntList& GetLegitRegions() const { return Territory.LegitRgns; }
    /// The regions that it controls beside land that it does not.
    const TIntList& GetFrontRegions() const;
    void ClearFrontRegions();
    /// Also raises the colonial status of its views of the national regions.
    void CalcNationalRgns() const;
    /// The simple rule: every loyal region is national.
    void CalcLoyalRgns() const;
    void CalcClaimedRgns() const;
    /// An ethnic group; -1 without one.
    int GetNationality() const;
    void UpdateNationalEthnics();
    /// The sub-faction that lives in the region, else this faction.
    TFaction* GetRegionNativeFaction(int regionUID);
    /// 2 for a key region, 1 beside one, else 0.
    int GetRegionKeyMark(int regionUID) const;

    // ================================================================================================================
    // Its forces
    // ================================================================================================================

    // --- Finding, making and removing: factions/military/UFaction_Forces.cpp
    TGroup* GetGroup(int index) const { return Groups[index]; }
    TGroup* GetGroupByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    TUnit* GetUnitByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    TSubUnit* GetSubUnitByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    TSubUnit* GetSubUnitByModel(int modelUID, IfMissing ifMissing = IfMissing::Silent, int regionUID = NoUID) const;
    TSubUnit* GetSubUnitByName(std::string_view name, IfMissing ifMissing = IfMissing::Silent) const;
    /// Every unit, region by region.
    std::vector<TUnit*> GetAllUnits() const;

    /// Takes the group and makes it and its units known to the look-ups. The caller attaches it to its region.
    TGroup* AddGroup(std::unique_ptr<TGroup> group);
    /// The reverse, for a group that goes to another faction. The caller detaches it from its region.
    std::unique_ptr<TGroup> ExtractGroup(TGroup& group);
    /// Gives one of its groups another UID, under which the look-ups find it from now on.
    void RenumberGroup(TGroup& group, int uid);
    /// Whatever puts a unit into one of the faction's groups calls this, or GetUnitByUID will not find it.
    void RegisterUnit(const TUnit& unit, const TGroup& group);
    /// Whatever takes a unit out of the game calls this.
    void ForgetUnit(const TUnit& unit);

    /// An empty group in the region. Nothing when it cannot be made; so with the next two.
    TGroup* CreateGroup(TRegion& region, int uid, int posture, Shelter shelter, int entrenchment, int kind,
                        std::string_view name);
    /// An empty group with the settings of `source`, for units that are split off it.
    TGroup* CreateGroupFrom(int regionUID, int destinationUID, TGroup& source, const TCounterPlaces& places = {});
    TGroup* CreateGroupWithUnit(int regionUID, int unitDefUID, MarkUnit mark, FreshUnit fresh);
    /// Takes the group off the map and out of every list. The object lives until the step or command ends.
    bool KillGroup(TGroup& group, KillWhen when = KillWhen::OnlyIfEmpty);
    /// True when the group was destroyed.
    bool DamageGroup(TGroup& group, TDamageRecord& order);
    /// Also removes a unit or group that this leaves empty. True when the group is gone.
    bool RemoveSubUnit(TSubUnit& element);
    void FlushLossEvents();
    void SplitAllCombinedUnits();

    // --- Lending: factions/military/UFaction_Lending.cpp. `flags` are LendFlag bits; `kind` may be AnyKind.
    struct TLease {
        std::vector<TGroup*> Groups; ///< the receiver's new groups; in a dry run, those that would go
        int UnitsMoved = 0;
    };
    /// Hands over groups whose strength adds up to about `strength`.
    TLease LeaseGroups(TFaction& receiver, int strength, int flags, int kind, DryRun dryRun);
    bool CanLendForces(TFaction& receiver, int kind, int strength, int minimum, int flags);
    /// Hands over all that may go. This and the next give the number of units moved.
    int LeaseUnits(TFaction& receiver, int kind, int flags);
    int GetBackUnits(TFaction& holder, int kind);
    /// The power of the owner's units that serve in this faction's groups.
    int GetLentPower(const TFaction& owner, int kind) const;

    // --- Names for groups, units, elements and structures: factions/military/UFaction_Naming.cpp
    int GetNextGroupNumber(const TGroup& group) const;
    int GetNextUnitNumber(int kind) const;
    std::string GetGroupDisplayName(const TGroup& group, NameAsLand asLand = NameAsLand::No) const;
    void UpdateGroupNames();
    /// Of its units and their parts, sorted.
    Lines GetNamesInUse() const;
    bool IsNameInUse(std::string_view name) const;
    /// Empty when all names are taken. Only large combined units have names.
    std::string GetCombiUnitName(int combiKind) const;
    std::string GetNewUnitName(const TUnitDef& def) const;
    /// Empty when the model has names, and all those for this area are taken.
    std::string GetNewElementName(const TModel& model, int areaUID) const;
    std::string GetNewStrucName(const TStrucDef& def) const;
    /// Adds a name for structures of the family.
    void mdlStrucCustName(int family, std::string_view name);
    /// The nations that its groups, or its units, belong to, each followed by "|".
    std::string GetGroupNationTags() const;
    std::string GetUnitNationTags() const;

    // --- Upkeep, recruits and fuel: factions/military/UFaction_Upkeep.cpp
    float GetConscriptDecayPercent(int conscripts) const;
    float GetOfficerDecayPercent() const;
    int GetConscriptDecay(int conscripts) const; ///< how many of them go home in a turn
    int GetOfficerDecay() const;
    int GetConscriptProduction() const;
    int GetOfficerProduction() const;
    TUnitUpkeep GetUnitUpkeep() const;
    /// The part of that sum which an element at such a price adds; without a group it stands in the open.
    double GetMoneyUpkeep(const TModel& model, const TCosts& price, const TGroup* group) const;
    /// Gives the number of units that have lost something.
    int ApplyUpkeepShock(const TUpkeepShock& shock);
    float GetPowerCoefficient() const;
    int GetAllPowerUsage() const; ///< the fuel that fleets and railways need
    void RefuelFleetsInPort();

    // --- Raising and disbanding units: factions/military/UFaction_Recruitment.cpp
    /// A RecruitRefusal; 0 when the unit can be raised there.
    int CanRecruitUnitIn(int regionUID, int unitDefUID) const;
    /// What the units being raised in the region take of its capacity for a class; for all classes with -1.
    int GetUsedBuildCapacity(int regionUID, int unitClass) const;
    /// Nothing when the unit is refused or too dear.
    TUnit* RecruitUnit(int regionUID, int unitDefUID, CheckRecruit check, PayRecruit pay);
    /// The units with an element that is being raised, and those that were ordered this turn; soonest ready first.
    std::vector<TUnit*> ListUnitsInBuild() const;
    std::vector<TUnit*> ListUnitsBeingRaised() const;
    /// Where the unit could be raised to reach the target: region UID -> days on the way, fewest first.
    TDoubleList CalcListRecruitRegions(int unitDefUID, int targetUID, LandTransport transport);
    /// A place for a unit that is raised without an order, if there is one.
    TRegion* ChooseRecruitRegion(const TUnitDef& def);
    /// The capital, the objectives held and the depots where its senior generals stand.
    std::vector<int> ListDeploymentRegions(int maxCount) const;
    /// Raises that share of what is left in the pool, free of cost. `filter` names attributes; empty takes all.
    void Mobilize(int percent, std::string_view filter);
    /// Disbands that share of its units and refunds them. Gives their number.
    int Demobilize(int percent, std::string_view filter);
    /// The same for its ships or for all else, as a peace demands it. Leaders stay, and ships with troops aboard.
    int Disarm(int kind, int percent);

    // --- The force pool: factions/military/UFaction_ForcePool.cpp
    /// Its units of the definition, with the parts of combined units.
    int GetUnitDefCounts(int unitDefUID, Rebuild rebuild = Rebuild::IfEmpty) const;
    void AddUnitDefCount(int unitDefUID, int delta);
    /// Gives the number of unit definitions.
    int RefreshUnitDefCounts() const;
    /// How many units of the definition it may have in all, up to UnlimitedForcePool.
    int GetForcePoolAvailable(int unitDefUID, IgnorePeace ignorePeace = IgnorePeace::No) const;
    /// Unit definition -> how many more it can raise now.
    TDoubleList GetUnitsCurrentForcePool(IgnorePeace ignorePeace = IgnorePeace::No) const;
    TPoolFillRatios GetForcePoolFillRatios() const;
    /// With both, an entry that falls below 1 leaves the pool.
    void AddToForcePool(int unitDefUID, int amount);
    void SetForcePool(int unitDefUID, int amount);
    /// Joins entries of the same definition and drops the empty ones.
    void CompactForcePool();
    const TUnitDef* DrawPoolUnitDefByAttribute(std::string_view attribute) const;
    /// `amount` -1 is all. True when anything moved.
    bool TransferForcePool(int oldDefUID, int newDefUID, int amount);
    /// True when the pool held a definition of that generation.
    bool UpgradeForcePoolGeneration(std::string_view generation, PoolUpgrade upgrade);

    // --- Prices of units and replacements: factions/military/UFaction_UnitCosts.cpp
    TCosts GetModelCost(const TModel& model, CostFamily family = CostFamily::Own) const;
    TVariableCostFactors GetVariableCostFactors(int unitDefUID) const;
    TCosts GetUnitDefCost(int unitDefUID) const;
    /// The same as merchandise UID -> amount.
    TDoubleList GetUnitDefCostResources(int unitDefUID) const;
    /// One point of the family for the models of that nation tag.
    TCosts GetReplacementCost(std::string_view key, int family) const;
    void ClearReplacementCostCache();
    /// The price of investing `amount` in the cities of an area.
    TCosts GetAreaActorCost(int areaUID, int amount) const;

    // --- Replacements: factions/military/UFaction_Replacements.cpp. A `key` is a nation tag; counts stay within 0
    // and 999.
    int GetRemplNumber(std::string_view key, int family, ReplacementList list) const;
    void SetRemplNumber(std::string_view key, int family, ReplacementList list, int value);
    void ChangeRemplNumber(std::string_view key, int family, ReplacementList list, int delta);
    bool HasReplacements(ReplacementList list) const;
    int CountReplacementEntries(ReplacementList list) const;
    /// The n-th count that is not 0, from 0; the last for a larger n.
    TReplacementEntry GetReplacementEntry(int n, ReplacementList list) const;
    TReplacementRecord* FindReplacementEntry(std::string_view name, ReplacementList list);
    /// Recomputes the maxima from its units.
    void CalcReplacements();
    void CalcMaxRempls(const TUnit* unit, const TUnitDef& def);
    bool IsReplaceableModel(const TModel& model) const;
    /// The keys of the maxima, each followed by "|".
    std::string ReplacementMaximaText() const;
    /// The hits that its elements lack, for the nation tags that occur in `tags`.
    std::vector<TReplacementRecord> ListMissingElements(std::string_view tags) const;
    /// Orders replacements on a production turn. Under the advanced economy, what they cost is taken out of `budget`.
    bool BuildReplacements(TDoubleList& budget);

    // --- Automatic garrisons: factions/military/UFaction_Garrisons.cpp. An area or a type of -1 is any.
    /// Replaces the rule for the same area and type.
    void AddGarrisonsInfos(int areaUID, int strucType, int chance, int unitDefUID);
    void ClearGarrisons();
    int GetGarrisonsCount() const;
    TGarrisonInfo GetGarrisonInfo(int regionUID, int strucType, GarrisonMatch match) const;

    // --- The chain of command: factions/military/UFaction_Command.cpp
    void CalcFreeHQNames();
    /// The nearest GHQ stack that has room for another HQ.
    TGroup* FindNearestGHQ(int regionUID, std::string_view nationText, WithinGHQRange within) const;
    /// The unused GHQ entry of that nation tag whose home is nearest; -1 when there is none.
    int FindNearestFreeGHQInfo(int regionUID, std::string_view nationTag) const;
    /// The foremost of the leaders of the same nation who would take command over this one.
    TSubUnit* FindPrevalentLeader(const TSubUnit& leader, int kind, HQRule rule, ExcludeGHQ exclude) const;
    /// `excluded` holds UIDs of elements.
    TSubUnit* FindSeniorLeader(std::string_view nationTag, int rank, std::span<const int> excluded, int kind) const;
    TSubUnit* GetAreaCommander(int areaUID) const;
    void RefreshHQAttachments();
    void RerollRandomGenerals();
    /// `combiKind` is 1 to 3. What is left may be below 0.
    int GetCombiAllowance(int combiKind) const;
    int GetCombiUnitsLeft(int combiKind) const;
    int CountCombiUnits() const;
    /// 9999 when the scenario sets no limit.
    int GetHQAllowance(CommandLevel level) const;
    int GetHQStacksLeft(CommandLevel level) const;
    TCommandStackCounts CountCommandStacks() const;
    /// Each GHQ leader with those under him, then the leaders of the other combined units.
    std::vector<TSubUnit*> ListCommanders() const;
    /// Remembers when the unit's leader first appeared, so that he is not brought into the game again.
    void NoteModelSeen(const TUnit& unit);
    void CalcCICAbilityMods();
    /// What the commanders-in-chief of the theater with that area add to value `index`, 0 to 39.
    int GetCICAbilityMod(int areaUID, int index) const;
    /// The highest command penalty that its stacks can suffer.
    int GetAILimit() const;

    // --- Power and its history: factions/military/UFaction_Power.cpp
    void CalcPowerValues();
    /// From Slots[Slot::PowerTotals].
    void LoadPowerValues();
    /// Also notes this turn's order of battle in the history.
    void CalcPowerAndOOBHistory();

    // --- Chores and counts over all its forces: factions/military/UFaction_Counts.cpp
    /// Lands the troops of fleets that lie in a harbour.
    void DisembarkMixedGroups(LogChannel channel);
    void SnapshotElementCohesion();
    void SetMapOffsetX(int offset) { Seat.ViewX = offset; }
    /// Whether a group of the kind is free to move and has no order.
    bool HasMobileGroupOfKind(int kind) const;
    int CountLandElements(SkipLeaderElements skip) const;
    int CountNavalElements(SkipLeaderElements skip) const;
    int CountElementsOfFamilies(const TFamilySet& families) const;
    /// An empty filter counts all.
    int CountElementsMatching(std::string_view filter) const;

    // --- Fog of war: factions/military/UFaction_Knowledge.cpp
    /// Any UID outside the map counts as known.
    bool IsRegionKnown(int regionUID) const;
    void SetRegionKnown(int regionUID);
    void SetRegionUnknown(int regionUID);
    void SetAllRegionsKnown();
    /// What it learns so is not saved, and is forgotten when its own knowledge next changes.
    void MergeKnownRegions(const TFaction& other);
    /// A StackVisibility, 0 to 3.
    int GetStackVisibility(const TGroup& group) const;
    void CalcTheaterIntelMods();
    /// What its spymaster in the theater adds to the detection of elements of a sub type; 0 without one.
    int GetTheaterIntelMod(int theaterIndex, int subType) const;

    // --- Where it can move: factions/military/UFaction_Links.cpp, factions/military/UStraits.cpp
    TPathFinder& GetPathFinder() const;
    /// Whether enemy ships close the crossing this turn.
    bool IsLinkCut(int fromUID, int toUID) const;
    /// These two fill and empty the neighbours of the path finder's nodes, when it has been given any.
    void RebuildPathfinderLinks() const;
    void ClearPFLinks() const;
    bool LinkExists(int fromUID, int toUID) const;
    /// Fills Caches.MoveRegions.
    void BuildAccessMap() const;
    /// Fills Caches.Connectivity.
    void BuildRailMap() const;
    /// Whether a railway joins two neighbours. With UsableRail::Yes the faction must also control both.
    bool AreRegionsConnected(int fromUID, int toUID, UsableRail usable) const;
    static bool IsDirectionalLinkOpen(int fromUID, int toUID);

    // --- Rail, shipping and the asset units: factions/military/UFaction_Transport.cpp
    /// Unit definitions; -1, and an error, when the faction has none.
    int GetRiverAssetUnitUID() const;  ///< stands for rail capacity
    int GetSecondAssetUnitUID() const; ///< stands for river and sea transport
    int GetSupplyNetworkUnitUID() const;
    int GetNavalUnitUID() const;
    void SetTransportAssetsUnitDef(int riverUID, int secondUID, int supplyNetworkUID, int navalUID);
    TAssetUnitCosts GetRiverAssetCosts() const;
    TAssetUnitCosts GetSecondAssetCosts() const;
    /// -1 when the rules know no such movement.
    int GetRailPool() const;
    int GetTransportPool() const;
    int GetRailInUse() const;
    int GetTransportInUse() const;
    int GetFreeRail(RawCapacity raw = RawCapacity::No) const;
    int GetFreeTransport(RawCapacity raw = RawCapacity::No) const;
    /// Sums what its groups have asked for, and cancels the orders for which nothing is left.
    void CalcTransportUse() const;
    /// What lies in its depots.
    int GetTotalSupplyStock() const;
    int GetTotalAmmoStock() const;
    int GetTotalPowerStock() const;
    /// The capacity that one round of supply distribution takes.
    int GetSupplyCostUnit(TransportMeans means) const;
    int GetRailSupplyIterations() const;
    /// While fewer trains are free, no supplies go by rail.
    int GetLeastTrainsForSupply() const;
    int GetTransportSupplyIterations() const;
    /// `index` counts in Trade.CommerceZones; -1 gives the total.
    int GetSeaSupplyCapacity(int index) const;
    /// The grand area of that zone; -1 when there is none.
    int GetSeaSupplyArea(int index) const;
    /// The regions with a railway that it can use.
    int CountTransportRegions() const;
    /// The percent of its production that a region with that transport network delivers.
    int GetTransportProdCoeff(int network) const;

    // --- Strategic redeployment: factions/military/UFaction_Redeployment.cpp
    int GetRedeployMax() const; ///< per turn
    int GetRedeploysLeft() const { return GetRedeployMax() - Military.StratRedeploysUsed; }
    bool CanRedeployElement(const TSubUnit& element) const;
    bool CanRedeployAsUnit(const TUnit& unit) const;
    bool CanRedeployGroupSimple(const TGroup& group) const;
    bool CanRedeployGroup(const TGroup& group) const;
    bool CanRedeployGroupTo(const TGroup& group, int regionUID);
    /// The unit is there at once, but out of action for `days`.
    void RedeployUnitInstantly(TUnit& unit, int regionUID, int days);

    // --- The lists of the classic ledger: factions/display/UFaction_Lists.cpp
    /// Fills Listed.UnitsList, highest value first. `filter` is a UnitFilter or a model family.
    void FillUnitsList(UnitSort sort = UnitSort::Region, int filter = UnitFilter::All);
    void FillGroupsList(GroupSort sort = GroupSort::Region, GroupFilter filter = GroupFilter::All);

    // --- Groups that stand on one spot: factions/display/UFaction_GroupGrid.cpp
    /// Its groups that stand on the same spot as this one, which is among them.
    std::vector<TGroup*> GetGridListGroups(const TGroup& group) const;
    int CountGridGroups(const TGroup& group) const;
    /// The next of them by name, round and round.
    TGroup* GetNextGroup(TGroup& group) const;
    /// Fills Listed.GroupGrid as the faction's own player sees it.
    void BuildGroupGrid(TGroup* selected);
    /// Fills it as others see it: the weightiest group of each kind in each region.
    void FillTopGroupsGrid(Rebuild rebuild);
    void RegroupArmies();
    void ClearSentries();
    void SetLandGroupsFlag(bool value);
    static bool IsWeakStack(int count);

    // ================================================================================================================
    // Economy
    // ================================================================================================================

    // --- Stocks and payment: factions/economy/UFaction_Stocks.cpp

    /// 0 for what the faction lacks. Only victory points, inflation and foreign entry can be below 0.
    int GetResource(int merchUID) const;
    void SetResource(int merchUID, int value);
    void ChangeResource(int merchUID, int delta);
    /// All stocks are national: the trade area makes no difference.
    void ChangeResourceFrom(int merchUID, int delta, int /*areaUID*/) { ChangeResource(merchUID, delta); }
    /// Adds to the target, or else to the stocks, dropping whatever falls below 1.
    void AddResourcesList(const TDoubleList& amounts, TDoubleList* target = nullptr);
    bool HasResource(int merchUID, int amount) const;
    /// Notes the first merchandise that is short as MissingResource.
    bool HasResourcesList(const TDoubleList& amounts) const;
    /// Pays all or nothing. An amount of inflation is added.
    bool PayResourcesList(const TDoubleList& amounts);

    /// These read the stocks less this turn's orders, as of the last UpdateBalance.
    int GetBalanceValue(int merchUID) const;
    TCosts GetBalanceAsCosts() const;
    bool HasBalance(int merchUID, int amount) const;
    bool HasBalanceList(const TDoubleList& amounts) const;
    bool HasResourcesFor(const TCosts& cost) const;

    TCosts GetAssets() const;
    /// Whether the stocks cover the cost and leave `margin` of money and of capital.
    bool CanChangeAssets(const TCosts& cost, int margin = 0) const;
    /// Unless forced, logs and pays nothing when CanChangeAssets says no.
    void PayAssets(const TCosts& cost, int margin = 0, ForcePayment force = ForcePayment::No,
                   DeferInflation defer = DeferInflation::No);
    /// The gain's inflation is always deferred.
    void AddAssets(const TCosts& gain);
    int GetMoneyReserve() const { return 0; }

    void SetCurrentConversionPercentage(int merchUID, int percent);
    int GetCurrentConversionPercentage(int merchUID) const;
    void ChangeResDiscoveryPerc(int merchUID, int delta);
    int GetResDiscoveryPerc(int merchUID) const;
    void ChangeIntrinsicProdCoeff(int merchUID, int delta);
    int GetIntrinsicProdCoeff(int merchUID) const;

    int GetTradeableStockValue() const;
    /// The capital that turns into businessmen each turn, once what was ordered before has been paid.
    int GetBusinessmenCapital(int paidBefore = 0) const;
    /// Sums over the faction's regions in an area (NoUID: all): money, conscripts and war supply produced;
    TCosts GetRegionsProduction(int areaUID) const;
    /// supply, ammunition and power produced;
    TCosts SumRegionIncomeInArea(int areaUID) const;
    /// the assets, with the supply, ammunition and power in stock.
    TCosts GetAssetsWithRegionStocks(int areaUID) const;

    // --- Production: factions/economy/UFaction_Production.cpp

    /// The turn's production in an area (NoUID: everywhere): structures pay their upkeep and add to `output`.
    void CalcStructuresProduction(TEcoResources& output, int areaUID);
    /// Adds what the structures would produce to `output`, and pays nothing.
    void CalcProduction(TEcoResources& output, int areaUID, WhichStructures which) const;
    TDoubleList GetStructuresUpkeep(int areaUID) const;
    /// The structures' upkeep as Costs and their output as Income; Net is without the stocks.
    TBalance GetProdSitesEconomics() const;
    /// What the land gives by itself.
    TDoubleList GetIntrinsicProds() const;
    int GetIntrinsicProd(int merchUID) const;
    int GetIntrinsicBase(IntrinsicFor purpose) const;
    /// The size of the economy, from its cities and production sites.
    int GetEcoBase() const;
    /// The percentage of the national market that goes to foreign sellers.
    int GetInternalMarketPenalty() const;

    // --- Balance: factions/economy/UFaction_Balance.cpp

    /// What the faction will gain and spend in a turn. Also fills BalanceDetails.
    TBalance GetOverallBalance(const TBalanceScope& scope);
    /// To be called whenever an order commits or frees resources.
    void UpdateBalance();

    // --- Conversion, wastage and resource levels: factions/economy/UFaction_Conversion.cpp

    /// Nothing is converted without a capital that is free of enemies.
    bool CanConvertMerchandises() const;
    /// What is used up as negative amounts, what is made of it as positive ones.
    TDoubleList ConvertMerchandises(StockBase base, StockEffect effect);
    /// What is lost, as positive amounts.
    TDoubleList CalcResourcesWastage(StockBase base, StockEffect effect, EcoLog log = EcoLog::None);
    void CalcResourceLevels(StockTarget target, EcoLog log);
    /// A level of Availability, as of the last CalcResourceLevels.
    int GetResourceLevel(int merchUID) const;
    /// In percent of the economic base.
    int GetStockpileTarget(int merchUID) const;
    int GetMaintainTarget(int merchUID) const;

    // --- Trade areas and blockade: factions/economy/UFaction_TradeAreas.cpp

    /// Runs the five steps below.
    bool CalcTradeAreas();
    void CalcNationalTradeAreasMembership();
    void CalcNationalTradeAreasAdjMembership();
    void CalcAllTradeAreasCollectionPoints(WithLinks links);
    void CalcTradeAreasWithSeaExport();
    void CalcTradeAreaStates();
    /// A value of TradeAreaState.
    int GetTradeAreaState(int areaUID) const;
    bool IsNationalOrAdjTradeArea(int areaUID) const;
    bool HasStructuresInArea(const TArea& area, WithOutputOnly outputOnly) const;
    bool IsCapitalTradeArea(int areaUID) const;
    void CalcBlockadePerc();
    /// The percentage of production that the blockade leaves.
    int GetBlockadeFactor() const;

    // --- Offers and requests: factions/economy/UFaction_Markets.cpp

    /// `price` may be MarketPrice. False where the faction may not trade, unless forced.
    bool ChangeResourceBought(int areaUID, int merchUID, int delta, int price, ForceRequest force);
    /// A capped offer is at most what the faction has in that area.
    bool ChangeResourceSold(int areaUID, int merchUID, int delta, int price, CapOffers cap);
    void UpdateMarketOffers(CapOffers cap, RefreshPrices refresh, CountDown countDown);
    /// The sell offers in an area, the last one first. Capping changes the offers themselves.
    std::vector<TEcoResourceInfos*> GetResourceInfos(int areaUID, CapOffers cap, IncludeIntrinsic intrinsic);
    void RemoveForbiddenBuyRequests();
    /// Where the merchandise is offered, the largest offer first.
    std::vector<TTradeAvail> GetTradeAvailability(int merchUID, RefreshPrices refresh) const;
    /// The change of the stocks, capital included, if `percent` of the requests or offers went through.
    TDoubleList GetExpectedPurchases(int percent) const;
    /// Of a person's offers, only what there will be and others are likely to buy.
    TDoubleList GetExpectedSales(int percent) const;
    /// Asked of the seller: sets the Weight of other factions' buy requests.
    void SetBuyerWeights(std::span<TEcoResourceInfos* const> requests, const TTradeAreaInfo& tradeArea) const;
    TEcoResourceInfos* FindBuyRequest(int areaUID, int merchUID) const;
    TEcoResourceInfos* FindSellOffer(int areaUID, int merchUID) const;
    TEcoResourceInfos* FindBuyRequestOf(int merchUID, int areaUID) const { return FindBuyRequest(areaUID, merchUID); }
    TEcoResourceInfos* FindSellOfferOf(int merchUID, int areaUID) const { return FindSellOffer(areaUID, merchUID); }
    int GetBuyRequestsTotal(int merchUID) const;
    int GetSellOffersTotal(int merchUID) const;
    /// NoUID: in all areas.
    int GetTradeProduction(int merchUID, int areaUID) const;
    static int GetEntryQty(const TEcoResources& entries, int areaUID, int merchUID);
    std::vector<TEcoResourceInfos*> ListBuyRequestsInArea(int areaUID) const;
    /// Refills UnsoldProduction with the area's production that is not offered yet.
    void CopyUnsoldProduction(int areaUID);
    /// Puts the tradeable stocks on the market of the capital's trade area.
    void AddStocksToTradeProduction(ZeroStocks zero);
    /// Brings back what was not sold, where it can reach the nation.
    void TradeProductionToStock();

    // --- Automatic taxes and trade: factions/economy/UFaction_AutoTrade.cpp. Their log is EcoLog::AI or None.

    void Helper_AlterTaxes(EcoLog log);
    /// Looks at the `count` scarcest and the `count` most plentiful merchandises.
    TResourceNeeds IdentifyResourcesNeeds(int count, TradeableOnly tradeable, RecalcLevels recalc);
    /// Spreads buy requests over the trade areas; gives the quantity requested.
    int AddNewTrades(int merchUID, int quantity, EcoLog log);
    void SellSurplus(int merchUID, int quantity, EcoLog log);
    /// These give what is left of the quantity.
    int ReduceSellTransactions(int merchUID, int quantity);
    int ReduceBuyTransactions(int merchUID, int quantity);
    /// Gives the number of units sent.
    int RedeployCommerceFleet(EcoLog log);
    int CountCommerceShips() const;

    // --- Regional decisions: factions/politics/UFaction_Decisions.cpp, factions/politics/UFaction_DecisionChecks.cpp

    void ChangeDecisionLimit(int decisionUID, int delta);
    int GetDecisionsLeft(int decisionUID, DecisionCount count = DecisionCount::Left) const;
    /// False when the region has that decision already.
    bool AddTakenDecision(int regionUID, int decisionUID, int turn);
    bool RemoveTakenDecision(int regionUID, int decisionUID);
    bool RemoveTakenDecisionWithAttrib(int regionUID, std::string_view attribute);
    /// These two give -1 for a decision that is not taken there.
    int IndexOfTakenDecision(int regionUID, int decisionUID) const;
    int GetTakenDecisionTurn(int regionUID, int decisionUID) const;
    /// Decision UIDs; kind -1 is any.
    std::vector<int> ListTakenDecisions(int regionUID, int kind = -1, TakenWhen when = TakenWhen::AnyTurn) const;
    bool IsDecisionTaken(int regionUID, int decisionUID, TakenWhen when = TakenWhen::AnyTurn) const;
    bool HasTakenDecisionWithAttrib(int regionUID, std::string_view attribute, TakenWhen when) const;
    int RandomRegionWithDecisionAttrib(std::string_view attribute, TakenWhen when) const;
    bool HasTakenDecision(int regionUID) const;
    TTakenDecision GetTakenDecisionAt(int index) const;
    std::vector<TTakenDecision> GetTakenDecisions() const;
    TCosts GetDecisionInputCost(int regionUID, int decisionUID) const;
    TCosts GetDecisionOutputGain(int regionUID, int decisionUID) const;
    /// The percentage of a decision's relative costs and gains that applies in the region.
    int GetDecisionRelBase(int regionUID, int decisionUID) const;
    /// The costs and gains in loyalty and control.
    void ApplyDecisionSpecialInputCost(int regionUID, int decisionUID);
    void ApplyDecisionSpecialOutputGain(int regionUID, int decisionUID);
    TDoubleList GetThisTurnDecisionCosts() const;
    /// What decisions will yield before this turn's payments, without those that may fail.
    TDoubleList GetDecisionGainsOfThisTurn() const;
    /// The first test that fails. `turn` only matters for a continuation.
    DecisionCode CanTakeRegionDecision(int regionUID, int decisionUID, int turn, DecisionCheck check) const;
    /// Rolls whether hostile natives end the decision: HostileNatives or Valid.
    DecisionCode CheckHostileRemoval(int regionUID, int decisionUID) const;

    // --- Population: factions/economy/UFaction_Population.cpp

    void CalcPopNeeds();
    /// Fills the two lists of purchases; the stocks stay as they are.
    void CalcPopBuyAllMarkets(StockBase base);
    TPurchaseValues GetNationalPurchaseValues() const;
    TByGoodsKind GetColonialPurchaseValues() const;
    /// The quantity that the population must get of a merchandise to be content with it.
    int GetFoodsThreshold(int merchUID) const;
    int GetGoodsThreshold(int merchUID) const;
    int GetLuxuriesThreshold(int merchUID) const;
    /// -1 is any merchandise, any kind, or both markets (PopMarket).
    int SumPopPurchases(int merchUID, int kind, int market = -1) const;
    int GetAvgEducationPerc(PopRegions regions) const;
    int GetAvgMilitantismPerc(PopRegions regions) const;
    int GetAvgContentmentPerc(PopRegions regions) const;
    int GetAvgSocialPerc(int socialClass, PopRegions regions) const;
    int GetAvgEthnicPerc(int ethnicUID, PopRegions regions) const;
    int GetAvgReligionPerc(int religionUID, PopRegions regions) const;
    int SumPopulation(const TPopFilter& filter) const;
    TByClass GetClassPopulations(const TPopFilter& filter) const;
    int GetRecruitablePopulation() const;
    /// In the national regions that the faction owns. Hundredths are rounded at random in each.
    void ChangeContentment(int delta, ContentmentUnit unit);
    /// -1 without a capital.
    int GetCapitalReligion() const;
    void CalcNationalReligions();

    // --- Structure pool, costs and lists: factions/economy/UFaction_Structures.cpp

    /// `regionUID` may be NoUID.
    TCosts GetStructureCost(int strucDefUID, int regionUID, CountNewOne countNew) const;
    TDoubleList GetStructureCostList(int strucDefUID, int regionUID, CountNewOne countNew) const;
    /// Towards UpgradeTo1 and UpgradeTo2; amounts may be negative.
    TDoubleList GetUpgradeCost1(int strucDefUID) const;
    TDoubleList GetUpgradeCost2(int strucDefUID) const;
    /// Along an UpgradePath; nothing along none.
    TDoubleList GetUpgradeCost(int strucDefUID, int path) const;
    bool CanUpgradeStrucDef(int strucDefUID) const;
    void ChangeStructurePool(int strucDefUID, int delta);
    /// An amount of -1 moves all. False when nothing was moved.
    bool MoveStructurePool(int fromDefUID, int toDefUID, int amount);
    int GetStructurePoolMax(int strucDefUID) const;
    int GetFamilyPoolMax(int strucDefUID) const;
    /// The counts are those of the last RecountStructures.
    int GetStructuresLeftToBuild(int strucDefUID, HideUnlisted hide) const;
    int GetFamilyLeftToBuild(int strucDefUID, HideUnlisted hide) const;
    int CountStructures(int strucDefUID, CountBy by) const;
    void RecountStructures();
    void CountNewStructure(const TStrucDef& def);
    TStructure* GetStructureByUID(int structureUID) const;
    std::vector<TStructure*> ListStructures() const;
    std::vector<TStructure*> ListStructuresOfSubKind(int subKind, ActiveOrUnbuiltOnly only) const;
    std::vector<TStructure*> ListStructureBuildRequests() const;
    std::vector<TStructure*> ListStructureUpgradeRequests() const;
    TDoubleList GetPriceOfUpgrades() const; ///< of all those requests
    /// Those that produce the merchandise.
    std::vector<TStructure*> GetStructuresUsingMerch(int merchUID) const;
    void SetStructuresActive(const TStructureSwitch& which);

    // --- Building: factions/economy/UFaction_Building.cpp

    /// The first test that fails for a new structure, or for one that stands or is ordered.
    BuildCode CanBuildStructure(int regionUID, const TStrucDef& def, BuildCheck check = BuildCheck::Full,
                                AlreadyExists exists = AlreadyExists::No) const;
    BuildCode CanBuildStructure(int regionUID, const TStructure& existing, BuildCheck check,
                                AlreadyExists exists = AlreadyExists::Yes) const;
    /// Pays nothing. Gives nothing when the check or the region refuses it. The name may be "_genName".
    TStructure* BuildStructure(int strucDefUID, int regionUID, std::string_view name, BuildEffects effects,
                               CheckFirst check, int percentBuilt, int level);

    // --- Choosing production sites: factions/economy/UFaction_SitePlanning.cpp

    void SwitchOffWastefulProduction();
    /// Structure definition UIDs with their worth, the best first. `budget` is a list of stocks, or missing.
    TDoubleList IdentifyProductionStrucsBuild(int maxCount, EcoLog log, RecalcLevels recalc, const TDoubleList* budget);
    /// Region UIDs with their score, the best first.
    TDoubleList ListBuildRegionsForStruc(int strucDefUID) const;

    // --- Taxes: factions/economy/UFaction_Taxes.cpp

    int GetMaxPopTax() const { return GetMaxTax(Tax::Pop); }
    int GetMaxCorpTax() const { return GetMaxTax(Tax::Corp); }
    int GetMaxExciseTax() const { return GetMaxTax(Tax::Excise); }
    int GetMaxTariffTax() const { return GetMaxTax(Tax::Tariff); }
    int GetMaxIncomeTax() const { return GetMaxTax(Tax::Income); }
    int GetMaxTransportTax() const { return GetMaxTax(Tax::Transport); }
    TTaxContentment GetTaxContentmentMatrix() const;
    TPopTaxRevenue GetPopTaxRevenue() const;
    int GetMaritimeTaxRevenue() const;
    /// What foreigners' structures produce in the national regions. Rolls dice.
    TForeignInvestments GetForeignInvestmentsValue() const;

    // --- Game actors: factions/politics/UFaction_Actors.cpp, factions/politics/UGameActors.cpp. An empty key and
    // "NULL" are the same.

    void ChangeActorCount(int actorUID, int delta);
    int GetActorCount(int actorUID) const;
    /// Adds the change's Count and Active to the entry with its keys, and takes its other fields as they are.
    void ChangeComplexActorBuilt(int actorUID, const TComplexActor& change);
    TComplexActor GetComplexActor(int actorUID, std::string_view subType = {}, std::string_view subKey = {}) const;
    static std::string ComplexActorText(const TComplexActor& actor);
    static TComplexActor ParseComplexActor(std::string_view text);
    static std::string ActorPoolText(const TActorPoolRec& pool);
    /// Texts that were empty read as "NULL".
    static TActorPoolRec ParseActorPool(std::string_view text);
    /// A MaxUse of 0 removes the entry.
    void SetActorPool(int actorUID, const TActorPoolRec& pool);
    /// Without a sub-type: the first entry of the actor. MaxUse is 0 when there is none.
    TActorPoolRec GetActorPool(int actorUID, std::string_view subType = {}) const;
    std::vector<int> ListActorPoolIndexes(int actorUID) const;
    TMissionTexts ListActorPoolTexts() const;
    bool HasActorPool(std::span<const int> actorUIDs) const;
    /// Whether the actor may still be requested: it is in the pool and none of its group is built.
    bool IsActorRequested(int actorUID, std::string_view subType = {}, std::string_view subKey = {}) const;
    TAvailableActor FindAvailableActor(std::span<const int> actorUIDs, std::string_view subType = {},
                                       std::string_view subKey = {}) const;
    /// The conscripts of a draft and the money of a financial option, from the parameters of its pool entry.
    int CalcDraftActorFactor(int basePercent) const;
    /// The price is paid first, and lowers the confidence of those who lend.
    int CalcIncomeActorGain(int confidenceDivisor, int mostPercent, const TCosts& price = {}) const;
    /// What a draft, a loan or another grouped option costs; what it brings is negative.
    TCosts GetGroupedActorCost(int actorUID) const;
    /// Also drops requests that make no sense.
    TRequestedActorsCosts GetRequestedActorsCosts();

    // ================================================================================================================
    // Diplomacy, colonies and revolts
    // ================================================================================================================

    // --- War, peace and alliance: factions/diplomacy/UFaction_Relations.cpp. A faction that is missing is nothing to
    // anybody.

    /// These two are everybody's enemies.
    bool IsRebelOrNeutral() const;
    /// Neither they nor a tribe.
    bool IsNation() const { return !IsTribal() && !IsRebelOrNeutral(); }
    /// -100 to 100.
    int GetRelationship(const TFaction& other) const;
    /// Relationship::None when no faction has the tag.
    int GetRelationshipByTag(std::string_view tag) const;
    void AlterRelationship(const TFaction& other, int value, RelationChange change);
    void AlterRelationshipByTag(std::string_view tag, int value, RelationChange change);
    bool IsAtWarWith(const TFaction* other) const;
    bool IsAtPeaceWith(const TFaction* other) const { return !IsAtWarWith(other); }
    bool IsEnemyOf(const TFaction* other) const;
    bool IsEnemyOfUID(int otherUID) const;
    /// A faction is its own ally.
    bool IsAllyOf(const TFaction* other) const;
    bool IsAllyOfUID(int otherUID) const;
    bool IsAllyOfOther(const TFaction* other) const { return other != this && IsAllyOf(other); }
    bool IsNeutralTo(const TFaction* other) const;
    bool IsMilitaryAllyOf(const TFaction* other) const;
    bool IsAtWarWith(const TFaction& other) const { return IsAtWarWith(&other); }
    bool IsAtPeaceWith(const TFaction& other) const { return IsAtPeaceWith(&other); }
    bool IsEnemyOf(const TFaction& other) const { return IsEnemyOf(&other); }
    bool IsAllyOf(const TFaction& other) const { return IsAllyOf(&other); }
    bool IsAllyOfOther(const TFaction& other) const { return IsAllyOfOther(&other); }
    bool IsNeutralTo(const TFaction& other) const { return IsNeutralTo(&other); }
    bool IsMilitaryAllyOf(const TFaction& other) const { return IsMilitaryAllyOf(&other); }
    bool IsAtWar() const;
    bool IsAtPeace() const { return !IsAtWar(); }
    bool IsAtPeaceWithTribes() const;
    bool IsInLimitedWar() const;
    bool IsInTotalWar() const;
    /// No rule makes a faction feel threatened.
    bool IsThreatened() const { return false; }
    bool IsAtPeaceAndSafe() const { return IsAtPeace() && !IsThreatened(); }
    /// At war, and low in morale or outnumbered around the homeland.
    bool IsUnderPressure() const;
    bool IsAtWarAndHolding() const { return IsAtWar() && !IsUnderPressure(); }
    /// Stores in Diplomacy whether it is at war, at peace, under pressure or threatened now.
    void NoteWarState();
    /// `attributes` are entries joined by "|", of which the option must have one. One way is from this faction.
    bool HasTreatyAttribWith(const TFaction& other, std::string_view attributes, int minLevel = 1,
                             DiploDirection direction = DiploDirection::BothWays) const;
    TDiploObjects GetTreatyAttribWith(const TFaction& other, std::string_view attributes, int minLevel = 1,
                                      DiploDirection direction = DiploDirection::BothWays) const;
    TDiploObjects GetTreatyAttribWithAny(std::string_view attribute, int minLevel = 1) const;

    // --- Treaties and partners: factions/diplomacy/UFaction_Treaties.cpp

    /// Ends the war with the other faction; false when there is none.
    bool MakeWhitePeaceWith(TFaction& other) { return DeclareWarTo(other); }
    bool DeclareWarTo(TFaction& other); ///< in spite of its name it makes that peace
    /// These add the first option with the attribute, unless the faction has such a thing already.
    bool GiveCBAgainst(const TFaction& other, std::string_view optionAttribute);
    bool GiveDefTreatyWith(const TFaction& other, std::string_view optionAttribute);
    TDiploObject* GetWarObject(const TFaction& other) const;
    std::vector<TFaction*> GetDipSupporters() const;
    std::vector<TFaction*> GetMilitaryAllies() const;
    std::vector<TFaction*> GetWarOpponents() const;
    std::vector<TFaction*> GetWarEnemies(WarSide side, int minLevel = 1) const;
    /// Land and air power.
    int SumSupportersPower() const;
    int SumMilitaryAlliesPower() const;
    TBlocPower SumWarOpponentsPower() const;
    TBlocPower SumAlliancePower(IncludeSelf self) const;
    /// One less than its military treaties.
    int CountExtraMilitaryTreaties() const;
    int CountNonWarObjectsWith(const TFaction& other) const;
    /// Those of this turn, then those that wait for an answer.
    TDiploObjects GetSentRequests() const;
    /// Puts a new request into the outgoing list.
    TDiploObject& CreatePlanObject(const TFaction& other, int optionUID);
    /// The war begins once this turn ends.
    bool IsDeclaringWarOn(const TFaction* other) const;
    /// At sea it begins before any ship has sailed.
    bool IsFoeAtSea(const TFaction* other) const { return IsAtWarWith(other) || IsDeclaringWarOn(other); }
    bool OwnsAnyRegion() const;
    /// By a StrengthKind.
    TFaction* FindStrongestEnemy(int strengthKind) const;

    // --- Rights: factions/diplomacy/UFaction_Rights.cpp

    bool HasInvestmentRightIn(const TFaction& other) const;
    bool HasCBAgainst(const TFaction& other) const;
    /// What this faction grants the other, as things stand.
    bool SharesIntelWith(const TFaction& other) const;
    bool GivesPassageTo(const TFaction& other) const;
    bool GivesSupplyTo(const TFaction& other) const;
    /// What the other grants this faction, as of the last UpdateRightsCaches.
    bool ReceivesIntelFrom(const TFaction& other) const;
    bool HasPassageFrom(const TFaction& other) const;
    bool HasSupplyFrom(const TFaction& other) const;
    void UpdateRightsCaches();
    /// 0, or NoRightOfPassage. A right of supply is enough for fleets and for leaders on their own.
    int GetEntryRestriction(int regionUID, Traveller traveller = Traveller::Troops) const;
    /// Its troops may drive their enemies out of his land there, but not stay.
    const TFaction* FindOwnerToMakeRoomFor(int regionUID) const;
    /// The percentage of a change of loyalty that takes effect in the region's grand area.
    int GetRegionGroupModifier(int regionUID) const;

    // --- Proposals: factions/diplomacy/UFaction_Proposals.cpp

    /// The options of a DiploKind that the faction may propose to the target now.
    std::vector<const TDiplomacyDef*> GetAvailableDiploObjects(const TFaction& target, int kind) const;
    bool IsSubduedMinor() const;

    // --- Crisis plans: factions/diplomacy/UFaction_CrisisPlans.cpp

    std::vector<const TDiplomacyDef*> GetCrisisCards(const TDiploObject& crisis, CrisisRole role) const;
    /// Draws cards near a CrisisType (-1: a random one). All are NoUID when the game has no placeholder card.
    TCrisisAgenda PlanCrisisStrategy(const TFaction& opponent, const TDiploObject& crisis, CrisisRole role,
                                     int aimedType) const;
    /// Stores the cards as this turn's plan for the initiator's crisis.
    TDiploObject* FillUpCrisisAgenda(const TFaction& initiator, const TCrisisAgenda& cards);
    TDiploObject* FindCrisisPlanWith(const TFaction& initiator) const;
    /// The faction's elements of a ForceKind in the region and next to it.
    int GetPresenceAround(int regionUID, int kind) const;

    // --- Tension: factions/diplomacy/UFaction_Tension.cpp

    /// At most 100; may be negative.
    int GetChanceDOWAgainst(const TFaction& other) const;
    /// Codes with their weights. Players read the text "strContentiousMatter" and the code.
    TDoubleList GetContentiousMatters(const TFaction& other) const;
    /// 0 when there is none.
    int PickContentiousMatter(const TFaction& other) const;
    int GetTension(const TFaction& other) const;
    std::vector<TFaction*> GetNeighbourFactions(NeighbourReach reach) const;

    // --- What its history betrays of a build-up: factions/diplomacy/UFaction_Buildup.cpp

    bool IsMassingOnFronts() const;
    bool IsMassingForLandings() const;
    bool IsGrowingLandPower() const;
    bool IsGrowingNavalPower() const;
    bool IsGrowingReplacements() const;
    bool IsGrowingGunCount() const;
    bool IsGrowingNavalGroupA() const; ///< capital ships
    bool IsGrowingNavalGroupB() const; ///< raiders and submarines
    bool IsGrowingTransportFleet() const;
    bool IsGrowingCommerceFleet() const;

    // --- What peace terms are worth: factions/diplomacy/UFaction_PeaceTerms.cpp

    /// Region UIDs with their worth to the holder.
    TDoubleList GetClaimableRegions(const TFaction& holder) const;
    std::vector<TColonialArea*> GetColoniesHeldBy(const TFaction& holder) const;
    std::vector<TFaction*> GetFreeableNations(const TFaction& holder) const;
    int GetRegionWorth(int regionUID, OwnerHoldsLand holdsLand, GainedByWar byWar = GainedByWar::No) const;
    int SumRegionsValue(std::span<const int> regionUIDs) const;
    /// 9999 without a nation or without its capital.
    int GetCapitalWorth(const TFaction* nation) const;
    int GetWealth() const;
    int GetPayableAmount(int amount) const;
    /// The war score that reparations and a demobilisation cost.
    int CalcDiminishingCost(int amount, int payments) const;
    int GetDemobilizationCost(int first, int second) const;

    // --- Colonies and spheres of influence (SOI): factions/colonies/UFaction_Colonies.cpp

    void BuildSOIArray();
    int GetRegionSOIValue(int regionUID) const;
    int GetRegionColonialGain(int regionUID) const;
    int GetColonialVPGain() const;
    std::vector<TColonialArea*> GetOwnedColonialAreas() const;
    std::vector<TColonialArea*> GetInfluencedAreas() const;
    /// Areas that are nobody's colony yet, where both have at least that average of colonial points.
    std::vector<TColonialArea*> GetContestedAreas(const TFaction& other, int minAverageCP) const;
    std::vector<TRegion*> GetRegionsAtRevoltRisk(int minRisk);

    // --- Revolts and uprisings: factions/colonies/UFaction_Revolts.cpp

    /// Raises units for this faction by `revolt`, which may be another faction's. The centre may be NoUID.
    /// False when there was no unit to draw.
    bool TriggerAdvRevolt(TAdvRevolts& revolt, int centreUID, RevoltType type);
    /// Region UIDs with the faction's loyalty there.
    TDoubleList GetRegionsInRevoltReach(int centreUID, int maxDistance) const;
    void SetRevoltersInfos(const TRevoltersInfos& infos);
    TRevoltersInfos GetRevoltersInfos() const;
    void SetUprisingInfos(int cityUnitUID, int wildUnitUID, int otherUnitUID, int receiverDefUID, int popPerUnit);
    void SetScorchEarthInfos(const TScorchEarthInfos& infos);
    TScorchEarthInfos GetScorchEarthInfos() const;
    int GetAutoRaiseMax(int unitDefUID) const;
    int GetAutoRaiseDismiss(int unitDefUID) const;
    void SetAutoRaise(int unitDefUID, int maximum, int dismissPercent);
    void ChangeAutoRaise(int unitDefUID, int maximumChange, int dismissChange);
    std::vector<TGroup*> GetOwnGroupsInRange(int regionUID, int range, int kind) const;

    // --- Obsolete generations: factions/politics/UFaction_Generations.cpp

    void AddObsoleteModelGen(std::string_view tag);
    void AddObsoleteStrucGen(std::string_view tag);
    bool IsObsoleteModelGen(std::string_view tag) const;
    bool IsObsoleteStrucGen(std::string_view tag) const;
    bool IsModelObsolete(const TModel& model) const;
    /// The model itself, or the first one along its TechUpg chain that is not obsolete.
    const TModel& GetUpgradedModel(const TModel& model) const;
    /// Model UIDs with their counts.
    TDoubleList GetUpgradedModelList(const TUnitDef& unitDef) const;
    /// Whether the replacements suffice for the unit's obsolete elements.
    bool CanUpgradeUnit(const TUnit& unit) const;

    // ================================================================================================================
    // Its battles
    // ================================================================================================================

    // --- Staying in a battle or leaving it: combat/UFaction_Stance.cpp
    /// `round` counts from 0.
    TCombatStance CheckCombatStance(int regionUID, int round);
    /// Counts the decision in its own summary and in those of the factions that it fights.
    void NoteRetreatDecision(int regionUID);
    /// HeldBack when a leader keeps the guard in reserve, else Unchecked. The caller stores it.
    TCommitState CheckCommitGuard(int regionUID);
    /// Throws a guard that is held back into the battle, when its time has come or when forced.
    void UpdateCommitGuard(int regionUID, int rounds, ForceCommit force);
    /// Lets the events that are tied to an attack in the region's areas run once more.
    void TriggerRulesOnAttack(int regionUID);

    // --- Before a battle: combat/UFaction_BattleStart.cpp
    /// Writes the starting state of both sides into the battle summary.
    void StoreInitialCombatInfos(int regionUID);
    bool UsesBattlePlanner(int regionUID) const;
    /// The plans that its commander can follow after that deployment; with -1, the deployments.
    std::vector<int> ListValidBattlePlans(int regionUID, int deployment) const;
    /// The fittest of the plans; 0 when there is none, or no commander.
    int SelectBattlePlan(int regionUID, const std::vector<int>& plans, const TSubUnit* commander) const;
    int CalcBattlePlanFitness(int plan, int regionUID, const TArmCounts& arms, const TSubUnit& commander) const;
    int CalcBattlePlanFitnessFor(int plan, int regionUID, const TSubUnit& commander) const;

    // ================================================================================================================
    // Computer opponent
    // ================================================================================================================

    // --- Rest: ai/UFaction_Dormancy.cpp
    /// In a game of many nations, one at peace is played only every few turns.
    bool IsDormant() const;
    /// True every `period` turns; which ones differs from faction to faction and from key to key.
    bool IsKeyTurn(int period, std::string_view key) const;

    // --- Theaters and power: ai/survey/UFaction_Theaters.cpp
    void CalcGuidePowerSums();

    // --- Means: ai/policy/UFaction_Means.cpp
    /// What is left once the spending that is planned has been paid.
    TAssetLevels GetAssetLevels() const;

private:
    friend struct TFactionBlock;

    void ForgetDisplayOverrides();
    void IndexGroup(TGroup& group);
    void UnindexGroup(const TGroup& group);

    /// What the block holds that no rule reads. It is written back as it came.
    struct TCarried {
        int StoredKind = 0;
        std::array<int, 60> Numbers{};              ///< by their place in the block
        TDoubleList UnreadOrders55, UnreadOrders65; ///< named by their slots
    } Carried;

    TModifierTable FacMods;
    std::unordered_map<int, TGroup*> GroupsByUID;
    /// Unit UID -> the UID of the group that it last joined. Checked on use, so it may be out of date.
    std::unordered_map<int, int> UnitHomes;
};
