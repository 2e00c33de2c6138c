// One nation or side of a game: its forces, its view of the regions, its messages and all its national state.
#pragma once

#include "combat/UBattleTypes.h"
#include "combat/UMilitaryTypes.h"
#include "factions/UFactionAtt.h"
#include "factions/UFactionTypes.h"
#include "factions/UModifierTable.h"
#include "foundation/ULists.h"
#include "foundation/UOwnedList.h"
#include "rules/UCosts.h"

#include <unordered_map>

class TAIFactionGuide;
class TAdvRevolts;
class TArea;
class TAreas;
class TBalanceDetails;
class TBattleSummary;
class TDiploObjectList;
class TEcoResources;
class TFactionDef;
class TFactionHistory;
class TFactions;
class TGameEvents;
class TGroup;
class TListRegions;
class TLoss;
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
struct TDamageOrder;
struct TGHQInfo;
struct TGroupLinks;
struct TPoint;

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

    /// Saved texts that are read where they are needed:  faction.Slots[Slot::GarrisonRules]
    std::array<std::string, Slot::Count> Slots;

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

        TDoubleList RulerActiveStates; ///< ruler definition -> 0 or 1, in place of its IsActive
    } Politics;

    struct TEconomy {
        // Saved
        TDoubleList Stocks;            ///< the national resources: merchandise UID -> stock
        TDoubleList TaxLevels;         ///< by Tax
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
        int DeferredInflation = 0;           ///< the inflation while the game actors are being paid
        int PowerUse = 0;
        std::vector<int> StrucCounts, StrucFamilyCounts; ///< by structure definition, and by family
        TCosts RegionsProduction, SecondSummary, RegionsIncome;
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

        TDoubleList TradeAreaStates; ///< area UID -> how well it is reached
    } Trade;

    struct TPopulation {
        TDoubleList PopMarketPercs; ///< saved: merchandise UID -> percent of the stock released to the people
        TDoubleList PopNationalPurchases, PopColonialPurchases; ///< merchandise UID -> quantity
    } Population;

    struct TDiplomacyState {
        // Saved
        std::unique_ptr<TDiploObjectList> Outgoing, Incoming;
        TDoubleList SpheresOfInfluence; ///< colonial area UID -> level
        std::unique_ptr<TAdvRevolts> Revolts;
        int PotentialSatellite = 0;

        TFaction* MasterFaction = nullptr;
        TFaction* StrongestEnemy = nullptr; ///< as the game was loaded
        /// Noted by the host before each turn's game logic.
        bool AtWar = false, AtPeace = false, UnderPressure = false, Threatened = false;
        std::vector<int> NationalValues; ///< by region UID, from the spheres of influence
        int ColonialValue = 0;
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
        TZEKStringList KeyValues;       ///< prisoners by faction tag, and what scripts count
        int MaxEntrenchBase = 0;
        int StratRedeploysUsed = 0;
        int PrisonersRegion = 0; ///< where its captured leaders are held; none when below 1

        std::vector<TReplacementRecord> ReplacementMaxima;
        TIntList FreeHQNames;                           ///< indexes into the definition's GHQ entries
        std::vector<std::vector<int>> TheaterKnowledge; ///< per theater, what detection knows
        std::vector<bool> KnownRegions;                 ///< Slots[Slot::KnownRegions], by region UID
        bool CommandsDirty = false;
        /// The group that is made for one path test, or for the distribution of supply.
        TGroup* RedeployGroup = nullptr;
    } Military;

    /// Filled by CalcPowerValues, or from Slots[Slot::PowerTotals].
    struct TPower {
        int LandAir = 0, Naval = 0, Ground = 0, Air = 0;
    } Power;

    /// Destroyed elements on their way to becoming messages.
    struct TLosses {
        int Cause = LossCause::NotRecorded; ///< set around whatever destroys elements
        TOwnedList<TLoss> Pending;
    } Losses;

    struct TBattle {
        std::unique_ptr<TBattleSummary> Summary;

        // Of the battle being fought
        int Result = BattleResult::Drawn;
        std::string OpponentTag;
        bool Routed = false;
        TCommitState CommitState = TCommitState::Unchecked;
        int GuardWeight = 0, RoundsHeld = 0;
        int CohesionMod = 0; ///< added to the cohesion of all its elements
        int LineQuotaUsed = 0, SupportQuotaUsed = 0, LineCommitted = 0, SupportCommitted = 0;
        int AirBattleSide = AirSide::Mission;
    } Battle;

    struct TComputer {
        TDoubleList PoolRatios; ///< saved: the weights of its purchases
        // Shared pointers, since they can be destroyed without knowing the classes of ai/.
        std::shared_ptr<TAIFactionGuide> Guide; ///< saved
        std::shared_ptr<TAreas> Theaters;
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
        std::vector<bool> Connectivity;    ///< by region UID: open to rail movement; ResetPrecalcData
        std::vector<bool> MoveRegions;     ///< by region UID: open to redeployment and recruits
        std::vector<int> UnitDefCounts;    ///< by unit definition; FillUnitsList
        int SupplyDecay = NotComputed;     ///< the host, each turn
        TMixedDoubleList StockRegionLinks; ///< the richest stocks and their nearest fellows, for the map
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
    /// What diplomacy weighs: of a major, a quarter of the land and air power or half of the naval power.
    int GetPowerValue(PowerSide side) const;
    bool IsActive() const { return Seat.Inactive == 0; }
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
    static int PeekBlockAILevel(LineSpan block);
    static int PeekBlockTurn(LineSpan block);
    /// Whether all its groups go into the file being written.
    bool SeesEverything() const;
    /// Takes the national orders of an orders file: taxes, offers, actors, decisions, diplomacy, guidance.
    void TakeOverOrderSlots(const TFaction& request);

    // --- Definition, names and pictures: factions/UFaction_Identity.cpp
    const TFactionDef& GetDef() const;
    int GetKind() const { return Attributes.Kind; } ///< a FactionKind
    void SetKind(int kind) { Attributes.Kind = kind; }
    const std::string& GetTag() const;
    const std::string& GetDisplayTag() const;
    const std::string& GetGroupTag() const; ///< the nation tags that count as its own
    const std::string& GetCoopTag() const;
    const std::string& GetFileID() const;
    /// The text contains its group tag, or its cooperation tag.
    bool HasNativeTag(std::string_view text) const;
    bool HasCoopTag(std::string_view text) const;
    /// Whether the text contains the tag of the nations that it has captured. No rule names any yet.
    bool HasOwnTagText(std::string_view text) const;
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
    const std::vector<TPoint>& GetBlockadeCoo() const;
    /// The GHQ entries of its definition for that nation tag; all for an empty one.
    int CountGHQ(std::string_view nationTag) const;
    TGHQInfo GetGHQ(int index) const;

    /// Replaces Slot::DisplayNames, DisplayForceNames or DisplayColors, and forgets what was read from it.
    void SetDisplayOverride(int slot, std::string_view keys);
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

    // --- Assets, taxes and counted values: factions/UFaction_Assets.cpp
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
    /// From rulEconomyMode 2 on, these two read what its cities and harbours carry, not the stock.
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
    /// What a year adds.
    int GetDiplomatsGain() const;

    /// A level never set is a third of the ceiling, and is stored when read. No income tax outside total war.
    int GetTax(Tax tax) const;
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

    /// The key "XXX" stands for all keys together.
    int GetKeyValue(std::string_view key) const;
    /// Adds to the key; for "XXX", to every key in proportion to its value.
    void SetKeyValue(std::string_view key, int amount);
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
    int GetTradePercA() const; ///< percent, for selling
    int GetTradePercB() const; ///< percent, for buying

    /// Modifiers that scripts set for the coming turn. `areaUID` -1 is everywhere; ResetAmount removes the entry.
    void SetOneTurnMod(std::string_view id, std::string_view tags, int areaUID, int amount);
    /// The bonus to forced marches of that nation in that grand area.
    int GetOneTurnMod(std::string_view tag, int areaUID) const;
    void ResetOneTurnMods();

    // --- Elections and succession: factions/UFaction_Elections.cpp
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

    // --- Research: factions/UResearch.cpp
    /// `percent` -1 is the definition's BasePerc. At 100 the research takes effect.
    void GiveResearch(int researchUID, AddToCurrent add, int percent, RunScript script);
    TCosts GetResearchBoostCost() const;

    // --- Objectives, capitals and victory: factions/UFaction_Victory.cpp
    void RecountHeldObjectives() const;
    int GetHeldRegionVP() const;   ///< the victory points of all regions that it controls
    int GetObjectivesHeld() const; ///< how many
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

    // --- Ranking: factions/UFaction_Ranking.cpp
    /// The first call after loading ranks all factions.
    const TRanking& GetRanking() const;

    // --- National and claimed regions: factions/UFaction_Territory.cpp
    const TIntList& GetNationalRegions() const;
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

    // --- Finding, making and removing: factions/UFaction_Forces.cpp
    TGroup* GetGroup(int index) const { return Groups[index]; }
    TGroup* GetGroupByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    TUnit* GetUnitByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    TSubUnit* GetSubUnitByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    TSubUnit* GetSubUnitByModel(int modelUID, IfMissing ifMissing = IfMissing::Silent, int regionUID = NoUID) const;
    TSubUnit* GetSubUnitByName(std::string_view name, IfMissing ifMissing = IfMissing::Silent) const;

    /// Takes the group and makes it and its units known to the look-ups. The caller attaches it to its region.
    TGroup* AddGroup(std::unique_ptr<TGroup> group);
    /// The reverse, for a group that goes to another faction. The caller detaches it from its region.
    std::unique_ptr<TGroup> ExtractGroup(TGroup& group);
    /// Whatever puts a unit into one of the faction's groups calls this, or GetUnitByUID will not find it.
    void RegisterUnit(const TUnit& unit, const TGroup& group);
    /// Whatever takes a unit out of the game calls this.
    void ForgetUnit(const TUnit& unit);

    /// An empty group in the region. Nothing when it cannot be made; so with the next two.
    TGroup* CreateGroup(TRegion& region, int uid, int posture, Shelter shelter, int entrenchment, int kind,
                        std::string_view name);
    /// An empty group with the settings of `source`, for units that are split off it.
    TGroup* CreateGroupFrom(int regionUID, int destinationUID, TGroup& source, const TGroupLinks& links);
    TGroup* CreateGroupWithUnit(int regionUID, int unitDefUID, MarkUnit mark, FreshUnit fresh);
    /// Takes the group off the map and out of every list. The object lives until the step or command ends.
    bool KillGroup(TGroup& group, KillWhen when = KillWhen::OnlyIfEmpty);
    /// True when the group was destroyed.
    bool DamageGroup(TGroup& group, const TDamageOrder& order);
    /// Also removes a unit or group that this leaves empty. True when the group is gone.
    bool RemoveSubUnit(TSubUnit& element);
    void FlushLossEvents();
    void SplitAllCombinedUnits();

    // --- Lending: factions/UFaction_Lending.cpp. `flags` are LendFlag bits; `kind` may be AnyKind.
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

    // --- Names for groups, units, elements and structures: factions/UFaction_Naming.cpp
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

    // --- Upkeep, recruits and fuel: factions/UFaction_Upkeep.cpp
    float GetConscriptDecayPercent() const;
    float GetOfficerDecayPercent() const;
    int GetConscriptDecay() const; ///< how many are lost this turn
    int GetOfficerDecay() const;
    int GetConscriptProduction() const;
    int GetOfficerProduction() const;
    TUnitUpkeep GetUnitUpkeep() const;
    /// Gives the number of units reached.
    int ApplyUpkeepShock(const TUpkeepShock& shock);
    float GetPowerCoefficient() const;
    int GetAllPowerUsage() const; ///< the fuel that fleets and railways need
    void RefuelFleetsInPort();

    // --- Transport and redeployment: factions/UFaction_Redeployment.cpp
    int GetMaxEntrenchLevel() const;
    int GetRedeployMax() const; ///< per turn
    int GetRedeploysLeft() const { return GetRedeployMax() - Military.StratRedeploysUsed; }
    bool CanRedeployAsUnit(const TUnit& unit) const;
    bool CanRedeployGroupSimple(const TGroup& group) const;
    bool CanRedeployGroup(const TGroup& group) const;
    int GetRailInUse() const;
    int GetTransportInUse() const;
    int GetTotalSupplyStock() const;
    int GetTotalAmmoStock() const;
    int GetTotalPowerStock() const;
    /// The regions with a railway that it can use.
    int CountTransportRegions() const;
    /// Whether a group of the kind is free to move and has no order.
    bool HasMobileGroupOfKind(int kind) const;
    TPathFinder& GetPathFinder() const;

    // --- The lists of the list windows: factions/UFaction_Lists.cpp
    /// Every unit, region by region.
    std::vector<TUnit*> GetAllUnits() const;
    /// Fills Listed.UnitsList, highest value first. `filter` is a UnitFilter or a model family.
    void FillUnitsList(UnitSort sort = UnitSort::Region, int filter = UnitFilter::All);
    void FillGroupsList(GroupSort sort = GroupSort::Region, GroupFilter filter = GroupFilter::All);
    bool HasReplacements(ReplacementList list) const;
    int CountReplacementEntries(ReplacementList list) const;
    /// The n-th count that is not 0, from 0; the last for a larger n.
    TReplacementEntry GetReplacementEntry(int n, ReplacementList list) const;
    TReplacementRecord* FindReplacementEntry(std::string_view name, ReplacementList list);

    // --- Counters on the map: factions/UFaction_Counters.cpp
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

    // ================================================================================================================
    // Diplomacy, colonies and revolts
    // ================================================================================================================

    // ================================================================================================================
    // Military administration
    // ================================================================================================================

    // ================================================================================================================
    // Computer opponent
    // ================================================================================================================

private:
    friend struct TFactionBlock;

    /// What the block holds that no rule reads. It is written back as it came.
    struct TCarried {
        int StoredKind = 0;
        std::array<int, 60> Numbers{}; ///< by their place in the block
        TDoubleList SpareTable, SpareOrdersTable1, SpareOrdersTable2;
    } Carried;

    TModifierTable FacMods;
    std::unordered_map<int, TGroup*> GroupsByUID;
    /// Unit UID -> the UID of the group that it last joined. Checked on use, so it may be out of date.
    std::unordered_map<int, int> UnitHomes;
};
