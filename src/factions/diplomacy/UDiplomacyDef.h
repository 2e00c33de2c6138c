// The diplomatic options: what can be proposed, declared or played in a crisis.
#pragma once

#include "factions/diplomacy/UDiplomacyTypes.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

class TFaction;

/// The attributes that inner loops ask for, as bits. An option has one when it has the tag at level 1 or above.
enum class DiploTrait : unsigned {
    War = 1 << 0,
    LimitedWar = 1 << 1,
    TotalWar = 1 << 2,
    PeaceIE = 1 << 3, ///< a peace in effect
    DOW = 1 << 4,     ///< a declaration of war
    CB = 1 << 5,      ///< a casus belli
    Military = 1 << 6,
    Commerce = 1 << 7,
    DipSupport = 1 << 8,
    CrisisMain = 1 << 9,
    GetInvestmentRight = 1 << 10,
    GiveInvestmentRight = 1 << 11,
    GetIntelRight = 1 << 12,
    GiveIntelRight = 1 << 13,
    GetPassageRight = 1 << 14,
    GivePassageRight = 1 << 15,
    GetSupplyRight = 1 << 16,
    GiveSupplyRight = 1 << 17,
    Peace = 1 << 18,         ///< a proposal of one
    PeaceLoseProp = 1 << 19, ///< a loser's plea for peace
};

/// The tags of the terms that a proposal can carry: as a demand of its first party, and as its offer.
struct TTermTags {
    std::string_view Ask, Give;
    std::string_view Of(TermSide side) const { return side == TermSide::Ask ? Ask : Give; }
};

namespace Term {
inline constexpr TTermTags Reparations{"*AskReparations*", "*GiveReparations*"};
inline constexpr TTermTags Demobilize{"*AskToDemobilize*", "*SelfDemobilize*"};
inline constexpr TTermTags Claims{"*AskClaim*", "*GiveClaim*"};
inline constexpr TTermTags Colonies{"*AskColony*", "*GiveColony*"};
inline constexpr TTermTags FreeNations{"*AskFreeNation*", "*GiveFreeNation*"};
} // namespace Term

/// An attribute entry is a tag and perhaps a level: "*Military* 2". A missing level is 1.
/// The fields are named after the keys of the file; `Kind` is a DiploKind.
class TDiplomacyDef : public TUIDObject {
public:
    std::string ShortName;
    std::string ImageSmall, ImageMedium, ImageLarge;

    bool Unilateral = false;    ///< takes effect without an answer
    bool Bidirectional = false; ///< each side may hold one towards the other
    bool Reciprocal = false;
    bool HasMargin = false;
    int IsAbortedBy = -1;
    int DIDuration = 0; ///< turns in effect

    TAttributes Attributes;                 ///< set through SetAttributes
    TAttributes SubProposals;               ///< the tags of the terms that a proposal may carry
    TAttributes AddByAttribs, RemByAttribs; ///< what it puts into effect, and what it ends

    // Who may propose it.
    TAttributes MustHaveAttribs, MustNotHaveAttribs; ///< of what is in effect between the two
    int MinWarscore = -1000, MaxWarscore = 1000;
    int MinImperialism = 0, MinDiplomacy = 0, MinAdministration = 0;
    std::string MustBeThisFacTag, MustNotBeThisFacTag;

    int PrestigeCost = 0, DiplomatCost = 0;
    int PrestigePercCostEnd = 0; ///< of the first party's victory points, when it ends
    int PrestigeChgSuccess = 0;
    int RelChangeInitial = 0, RelChangeRecurring = 0; ///< hundredths
    /// In points of the relationship, which chance rounds: at once, and in each turn that it lasts.
    double GetRelChangeAtOnce() const { return RelChangeInitial / 100.0; }
    double GetRelChangeEachTurn() const { return RelChangeRecurring / 100.0; }
    /// The chance that each point of a ruler's rating gives.
    int SuccessImperialism = 100, SuccessDiplomacy = 100, SuccessAdministration = 100;
    std::string MessageSelfSucceed, MessageSelfFail, MessageOtherSucceed, MessageOtherFail;

    // As a crisis card. "Our" side is the one that it is laid for (UCrisisRounds.h).
    static constexpr int CrisisBonus = 3; ///< what CrisisJCifDom and CrisisDomifJC add
    int CrisisType = 0;
    int CrisisControl = 0, CrisisControlOth = 0;
    int CrisisIntensity = 0, CrisisDominance = 0;
    int CrisisPrestige = 0, CrisisPrestigeOth = 0;
    int CrisisJustCause = 0, CrisisJustCauseProt = 0, CrisisDominanceProt = 0;
    int CrisisInstantOOC = 0;                        ///< the chance that it boils over at once, in percent
    int Crisis3PSide = -2;                           ///< 1 backs the initiator, -1 the target
    int CrisisRelChange = 0, CrisisRelChangeAll = 0; ///< points
    bool CrisisJCifDom = false, CrisisDomifJC = false, CrisisDOWOnOOC = false;
    bool CrisisBreakMilitary = false, CrisisBreakCommercial = false;
    bool CrisisMustHaveTroops = false, CrisisMustHaveShips = false, CrisisMobilize = false;

    int AIAcceptMod = 0, AIProposeMod = 0, AIRange = 0;
    std::string ScriptFileName, ScriptName;   ///< run when it takes effect
    std::string ScriptFileNameR, ScriptNameR; ///< run every turn while it is in effect

    void Read(const TDefFile& file);
    void SetAttributes(std::string_view text);
    unsigned GetTraits() const { return Traits; }
    bool Has(DiploTrait trait) const { return Traits & static_cast<unsigned>(trait); }
    /// It has the entry's tag at the entry's level or above.
    bool HasAttribute(std::string_view entry) const;
    /// Entries joined by "|".
    bool HasAnyAttribute(std::string_view entries) const;
    /// 0 without the tag.
    int GetAttributeLevel(std::string_view tag) const { return Attributes.GetValue(tag); }
    /// The tag that the computer opponent files it under; may be empty.
    std::string_view GetMainFamily() const;

    int SubProposalCount() const { return CountOf(SubProposals.Entries()); }
    /// In upper case. These count from 0.
    std::string GetSubProposal(int index) const;
    /// The key of its caption.
    std::string GetSubProposalLabel(int index) const;
    bool HasSubProposal(std::string_view tag) const { return SubProposals.HasTag(tag); }
    int IndexOfSubProposal(std::string_view tag) const;

    bool CanAfford(const TFaction& faction) const;
    /// In percent, by what its rulers can do.
    int GetSuccessChance(const TFaction& sender) const;
    /// What a nation loses of such a cost when the mission fails. Fractions are rounded by chance.
    static double GetLossByFailure(const TFaction& sender, int cost);
    /// In victory points, of what it has now. Below 0 it gains them.
    int GetCostOfRunningOut(const TFaction& sender) const;
    std::string GetCostText(const TFaction& sender) const;
    std::string GetCrisisEffectText() const;
    /// Each as a figure or a span. What is 0 is left out.
    static std::string ListLosses(std::string_view points, std::string_view diplomats);

private:
    unsigned Traits = 0;
};

class TDiplomacyDefList : public TDefList<TDiplomacyDef> {
public:
    TDiplomacyDefList();
    /// Empties the list and, from DiplomacyMode::ByTreaties on, reads the diplomacy folder of the game data.
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }

    /// The first that has the attribute.
    const TDiplomacyDef* GetByAttribute(std::string_view entry) const;
    /// What it is in the eyes of the other party, which gives what the first one gets: a request for passage is a grant
    /// of passage to whoever is asked. The option itself where nothing else says it.
    const TDiplomacyDef& GetCounterpart(const TDiplomacyDef& option) const;
};

extern TDiplomacyDefList DiplomacyDefs;
