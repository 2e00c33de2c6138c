// Diplomatic objects (proposals, treaties, wars, rights, crises) and the lists that hold them.
#pragma once

#include "factions/diplomacy/UDiplomacyTypes.h"
#include "foundation/lists/UOwnedList.h"

class TDiplomacyDef;
class TDiploObjectList;
class TFaction;
enum class DiploTrait : unsigned;

/// All that is saved of a diplomatic object, and what one is made from.
struct TDiploObjectStruc {
    /// The parties and the option are what a list finds an object by: they stay as they are while it is in one.
    int FromFactionUID = NoUID; ///< who proposes, declares or holds it
    int ToFactionUID = NoUID;
    int StartTurn = -1;
    int EndTurn = -1;
    int DefUID = NoUID;
    DiploState State = DiploState::None;
    int Reserved7 = -1;
    int SendMargin = 0;
    int ReplyMargin = 0;
    int Warscore = 0; ///< positive in favour of the first party
    int StakeKind = CrisisStake::Region;
    int Stake = 0;        ///< a region UID, or the number of a generic stake
    int CrisisItem = 0;   ///< 0: the crisis itself
    int Staked = 0;       ///< the victory points that each side of a crisis has paid for it; 0 in games from before
    int RefusedOffer = 0; ///< of a war: what the best refused plea was worth; negative when the first party had made it
    int LandLost = 0;     ///< of a plea: what CountLandLost was when it was sent
    std::string Participants; ///< joined by "&": the tags of a crisis's third parties, or the cards of a plan
    std::string CrisisRounds;
    std::string Terms;
    std::string CrisisData;

    void Init() { *this = {}; }
    bool operator==(const TDiploObjectStruc&) const = default;

    /// A record that starts this turn and lasts as long as its option says.
    static TDiploObjectStruc Starting(const TFaction& from, const TFaction& to, const TDiplomacyDef& option,
                                      DiploState state);
};

enum class TermLines : bool { OneEach, Joined };

class TDiploObject : public TDiploObjectStruc {
public:
    /// Stands before and after each saved record.
    static constexpr std::string_view Marker = "#DO#";

    TDiploObject() { Reserved7 = 0; }
    explicit TDiploObject(const TDiploObjectStruc& record) : TDiploObjectStruc(record) {}

    /// Nothing when the game has no such faction or option.
    TFaction* GetFromFaction() const;
    TFaction* GetToFaction() const;
    const TDiplomacyDef* GetDefinition() const;
    /// The name of its option.
    std::string_view GetName() const;
    bool Has(DiploTrait trait) const;
    /// NoUID: whatever its option is.
    bool IsFrom(int factionUID, int optionUID) const {
        return FromFactionUID == factionUID && (optionUID == NoUID || DefUID == optionUID);
    }

    /// Logs and gives nothing for a faction that is no party.
    TFaction* GetOtherSide(const TFaction& faction) const;
    int GetBalanceFor(const TFaction& faction) const;
    TFaction* GetWinner() const;
    TFaction* GetLoser() const;

    bool CanPayCosts(const TFaction& faction) const;
    void PayCosts(TFaction& faction) const;
    /// A cause for war was paid for when it was made.
    bool CostsToEnd() const;
    /// Whether the first party's rulers bring it off.
    bool RollSuccess() const;

    /// With the "#DO#" markers.
    std::string Serialize() const;
    /// Takes the text between the markers.
    bool UnSerialize(std::string_view text);

    // --- Terms and crisis data: factions/diplomacy/UDiploObject_Terms.cpp

    bool HasTerm(std::string_view tag) const;
    /// These read what is asked, else what is given.
    TReparations GetReparations() const;
    TDemobilization GetDemobilization() const;
    std::vector<int> GetClaims() const; ///< region UIDs
    Lines NameClaims() const;
    std::vector<int> GetColonies() const;    ///< colonial area UIDs
    std::vector<int> GetFreeNations() const; ///< faction UIDs

    void AddReparationsTerm(TermSide side, int amount, int payments);
    void AddDemobilizationTerm(TermSide side, int first, int second);
    void AddClaimsTerm(TermSide side, std::span<const int> regionUIDs);
    void AddColoniesTerm(TermSide side, std::span<const int> areaUIDs);
    void AddFreeNationsTerm(TermSide side, std::span<const int> factionUIDs);
    void RemoveTerm(std::string_view tag);
    /// The terms, a line for each region, colony and nation; or one for each kind of term, land first.
    std::string GetProposalText(TermLines lines = TermLines::OneEach) const;

    void SetCrisisValues(const TCrisisValues& values);
    TCrisisValues GetCrisisValues() const;
    /// Rounds count from 1.
    TCrisisRoundSave ReadCrisisRound(int round) const;
    void AddCrisisRound(const TCrisisRoundSave& round);
    void SetCrisisOutcome(const TCrisisOutcome& outcome);
    /// The number of rounds played.
    int GetCrisisDataInt() const;
    /// The tag of the faction that declared war, or lost control of the crisis; may be "NULL".
    std::string GetCrisisDataText() const;
    bool IsDOWCrisis() const;
    /// Whether the initiator has won the stake.
    bool HasStake() const;
    TCrisisPrize GetCrisisPrize() const;
    /// Pairs count from 1: the final prestige of the initiator, then of the target.
    TCrisisDataPair GetCrisisDataPair(int number) const;
    /// Counts from 0.
    TFaction* GetParticipant(int index) const;
    bool IsParticipant(const TFaction& faction) const;
    /// Cards count from 1.
    const TDiplomacyDef* GetPlanOption(int number) const;

    // --- Effects: factions/diplomacy/UDiploObject_Effects.cpp, factions/diplomacy/UPeaceSettlement.cpp

    /// Carries out all that the option stands for. `inEffect` is the game's list.
    void ApplyGameEffects(TDiploObjectList& inEffect);
    /// Runs an event of a script file for the first party.
    void TriggerScript(std::string_view fileName, std::string_view eventName, TFaction& second, TFaction& first) const;
    /// The war score that is left once the terms are paid for; 0 without a war.
    int GetPeaceMargin() const;
    /// What the terms are worth in war score, and what the best of the same side's pleas was that has been refused.
    int GetWorthOfTerms() const;
    int GetWorthRefused() const;
    /// A plea for peace that hardly adds to what has been refused already is nothing new.
    bool OffersMore() const;
    void NoteRefusal() const;
    /// Of the regions that its sender cedes, with the capitals of colonies and freed nations, those that he doesn't
    /// hold.
    int CountLandLost() const;
    /// The war goes on while a peace waits for its answer. Only a winner can demand, and only a loser pays or disarms.
    /// Land that a loser offered would not be handed over once he is the winner or has won it back, nor what a winner
    /// can no longer pay for.
    bool HasWarTurned() const;
};

enum class DiploLookup : bool { No, Yes };

/// The game has one list with a lookup, of all that is in effect; each faction has two without, of its requests.
/// An object that is removed is retired, so it may still be read until the step ends.
class TDiploObjectList {
public:
    explicit TDiploObjectList(DiploLookup lookup = DiploLookup::No);
    ~TDiploObjectList();

    int Count() const { return Items.Count(); }
    bool IsEmpty() const { return Items.IsEmpty(); }
    /// Nothing for an index outside the list.
    TDiploObject* Get(int index) const { return Items.TryGet(index); }
    int IndexOf(const TDiploObject* object) const { return Items.IndexOf(object); }
    TDiploObject* const* begin() const { return Items.begin(); }
    TDiploObject* const* end() const { return Items.end(); }
    TDiploObjects Snapshot() const { return Items.Snapshot(); }

    /// Gives the new index.
    int Add(std::unique_ptr<TDiploObject> object);
    TDiploObject& AddFromStruc(const TDiploObjectStruc& record);
    void Delete(int index);
    void Remove(const TDiploObject* object);
    void RemoveCharged(TFaction& payer, const TDiploObject& object, ChargeCosts charge);
    void Clear();

    bool HasLookup() const { return Lookup != nullptr; }
    /// The lookup checks the parties, so it is switched off while the factions are not loaded yet.
    void SetLookup(DiploLookup lookup);

    /// Empty for an empty list.
    std::string Serialize() const;
    bool UnSerialize(std::string_view text);

    // --- Finding. With a lookup the objects come in option order, one for each option and direction.

    TDiploObject* FindByTarget(const TFaction& to, int optionUID) const;
    TDiploObject* FetchDiploObjectUniDir(const TFaction& from, const TFaction& to, int optionUID) const;
    TDiploObjects FetchDiploObjectsUniDir(const TFaction& from, const TFaction& to) const;
    TDiploObjects FetchDiploObjectsBiDir(const TFaction& first, const TFaction& second) const;
    /// `attributes` are entries joined by "|", of which the option must have one.
    TDiploObjects FetchDiploObjectsUniDirWithAttrib(const TFaction& from, const TFaction& to,
                                                    std::string_view attributes) const;
    TDiploObjects FetchDiploObjectsBiDirWithAttrib(const TFaction& first, const TFaction& second,
                                                   std::string_view attributes) const;
    /// These two need the lookup. They give the objects with any other faction, in the order of the faction table.
    TDiploObjects FetchAllDiploObjects(const TFaction& faction) const;
    TDiploObjects FetchAllDiploObjectsThisAttrib(const TFaction& faction, std::string_view attribute) const;

    /// The tests of the inner loops. With the lookup they cost the same however many objects there are.
    bool Holds(int fromUID, int toUID, DiploTrait trait) const;
    bool Joins(int firstUID, int secondUID, DiploTrait trait) const;
    /// With any other faction of the game. There are far fewer objects than pairs of factions.
    bool JoinsAnybody(int factionUID, DiploTrait trait) const;

    /// Moves the balance of the war between the two in favour of `gainer`.
    void ChangeWarBalance(const TFaction& gainer, const TFaction& other, int amount);

    // --- Requests, asked of the game's list: factions/diplomacy/UDiploObject_Requests.cpp

    DiploCheck CheckObject(const TDiploObject& object) const;
    DiploCheck CheckNewObject(const TDiploObjectStruc& record) const;
    DiploCheck CheckProposal(const TFaction& from, const TFaction& to, AtOnce atOnce,
                             const TDiplomacyDef& option) const;
    /// Sends a new request or applies an accepted one. Gives what is to be stored: in this list when it is in
    /// effect, else in the receiver's incoming list; nothing is when its FromFactionUID is NoUID.
    TDiploObjectStruc ProcessDiploRequest(TDiploObject& request);

private:
    class TLookup;

    TOwnedList<TDiploObject> Items;
    std::unique_ptr<TLookup> Lookup;
};
