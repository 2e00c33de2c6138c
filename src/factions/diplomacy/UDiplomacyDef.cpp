// Reading the diplomatic options, and the questions and texts that need only an option.
#include "factions/diplomacy/UDiplomacyDef.h"

#include "factions/UFaction.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "settings/USettings.h"

TDiplomacyDefList DiplomacyDefs;

namespace {

using Def = TDiplomacyDef;

template <class Field>
struct TKey {
    const char* Name;
    Field Def::* Target;
};

#define KEY(field) {#field, &Def::field}

// A key that is absent leaves the field's default.
constexpr TKey<int> IntKeys[] = {
    KEY(DIDuration),          KEY(MinWarscore),       KEY(MaxWarscore),           KEY(RelChangeInitial),
    KEY(RelChangeRecurring),  KEY(MinImperialism),    KEY(MinDiplomacy),          KEY(MinAdministration),
    KEY(PrestigeCost),        KEY(DiplomatCost),      KEY(PrestigePercCostEnd),   KEY(PrestigeChgSuccess),
    KEY(SuccessImperialism),  KEY(SuccessDiplomacy),  KEY(SuccessAdministration), KEY(CrisisType),
    KEY(CrisisControl),       KEY(CrisisControlOth),  KEY(CrisisIntensity),       KEY(CrisisDominance),
    KEY(CrisisPrestige),      KEY(CrisisPrestigeOth), KEY(CrisisJustCause),       KEY(CrisisJustCauseProt),
    KEY(CrisisDominanceProt), KEY(CrisisInstantOOC),  KEY(Crisis3PSide),          KEY(CrisisRelChange),
    KEY(CrisisRelChangeAll),  KEY(AIAcceptMod),       KEY(AIProposeMod),          KEY(AIRange)};

constexpr TKey<bool> FlagKeys[] = {KEY(Unilateral),
                                   KEY(Bidirectional),
                                   KEY(Reciprocal),
                                   KEY(HasMargin),
                                   KEY(CrisisJCifDom),
                                   KEY(CrisisDomifJC),
                                   KEY(CrisisDOWOnOOC),
                                   KEY(CrisisBreakMilitary),
                                   KEY(CrisisBreakCommercial),
                                   KEY(CrisisMustHaveTroops),
                                   KEY(CrisisMustHaveShips),
                                   KEY(CrisisMobilize)};

constexpr TKey<std::string> TextKeys[] = {KEY(Name),
                                          KEY(ShortName),
                                          KEY(Text),
                                          KEY(ImageSmall),
                                          KEY(ImageMedium),
                                          KEY(ImageLarge),
                                          KEY(MustBeThisFacTag),
                                          KEY(MustNotBeThisFacTag),
                                          KEY(MessageSelfSucceed),
                                          KEY(MessageSelfFail),
                                          KEY(MessageOtherSucceed),
                                          KEY(MessageOtherFail),
                                          KEY(ScriptFileName),
                                          KEY(ScriptName),
                                          KEY(ScriptFileNameR),
                                          KEY(ScriptNameR)};

constexpr TKey<TAttributes> AttributeKeys[] = {KEY(SubProposals), KEY(AddByAttribs), KEY(RemByAttribs),
                                               KEY(MustHaveAttribs), KEY(MustNotHaveAttribs)};

#undef KEY

constexpr struct {
    DiploTrait Trait;
    std::string_view Tag;
} TraitTags[] = {
    {DiploTrait::War, "*War*"},
    {DiploTrait::LimitedWar, "*LimitedWar*"},
    {DiploTrait::TotalWar, "*TotalWar*"},
    {DiploTrait::PeaceIE, "*PeaceIE*"},
    {DiploTrait::DOW, "*DOW*"},
    {DiploTrait::CB, "*CB*"},
    {DiploTrait::Military, "*Military*"},
    {DiploTrait::Commerce, "*Commerce*"},
    {DiploTrait::DipSupport, "*DipSupport*"},
    {DiploTrait::CrisisMain, "*CrisisMain*"},
    {DiploTrait::GetInvestmentRight, "*GetInvestmentRight*"},
    {DiploTrait::GiveInvestmentRight, "*GiveInvestmentRight*"},
    {DiploTrait::GetIntelRight, "*GetIntelRight*"},
    {DiploTrait::GiveIntelRight, "*GiveIntelRight*"},
    {DiploTrait::GetPassageRight, "*GetPassageRight*"},
    {DiploTrait::GivePassageRight, "*GivePassageRight*"},
    {DiploTrait::GetSupplyRight, "*GetSupplyRight*"},
    {DiploTrait::GiveSupplyRight, "*GiveSupplyRight*"},
    {DiploTrait::Peace, "*Peace*"},
    {DiploTrait::PeaceLoseProp, "*PeaceLoseProp*"},
};

constexpr std::string_view MainFamilies[] = {"*Peace*", "*War*",    "*Military*", "*Commerce*", "*State*",
                                             "*CB*",    "*Supply*", "*Passage*",  "*Loan*",     "*InvestmentRight*"};

constexpr struct {
    TTermTags Tags;
    std::string_view Label;
} SubProposalLabels[] = {
    {Term::Reparations, "strProposalReparations"},
    {Term::Claims, "strProposalClaimed"},
    {Term::Colonies, "strProposalColony"},
    {Term::Demobilize, "strProposalDemobilize"},
    {Term::FreeNations, "strProposalLiberate"},
    {{"*AskLoan*", "*AskLoan*"}, "strProposalLoan"},
    {{"*Commerce*", "*Commerce*"}, "strProposalComAgree"},
};

constexpr TDefListInfo ListInfo = {
    .Loader = "TDiplomacyDefList.LoadFromFile",
    .Extension = "dpl",
    .BadUID = TDefFile::IncorrectUID,
    .Loaded = " Diplomatic Options loaded from ",
    .Files = " Diplomacy Definition files.",
    .GapIndex = "Index",
    .GapIn = "Diplomacy definitions",
    .Getter = "TDiplomacyDefList.Get",
    .OutOfRange = "Research Index out of range (Index/MaxIndex):",
};

} // namespace

void TDiplomacyDef::Read(const TDefFile& file) {
    Kind = file.RequiredInt("Kind", TDefFile::IncorrectValueOf("Kind"));
    IsAbortedBy = file.Int("IsAbortedBy", -1);
    for (const auto& key : IntKeys) this->*key.Target = file.StrictInt(key.Name, this->*key.Target);
    for (const auto& key : FlagKeys) this->*key.Target = file.Flag(key.Name);
    for (const auto& key : TextKeys) this->*key.Target = file.Text(key.Name);
    for (const auto& key : AttributeKeys) this->*key.Target = TAttributes(file.Text(key.Name));
    SetAttributes(file.Text("Attributes"));
    if (Name.size() < 3) file.Complain("Incorrect entry for database object (Name): Length < 3");
}

void TDiplomacyDef::SetAttributes(std::string_view text) {
    Attributes = TAttributes(text);
    Traits = 0;
    for (const auto& row : TraitTags)
        if (HasAttribute(row.Tag)) Traits |= static_cast<unsigned>(row.Trait);
}

bool TDiplomacyDef::HasAttribute(std::string_view entry) const {
    Fields words(Trim(entry), ' ');
    const std::string_view tag = words.Next();
    const int level = words.NextInt(1);
    for (const TAttributes::TEntry& own : Attributes.Entries())
        if (SameText(own.Tag, tag) && (own.Params.empty() ? 1 : StrToIntDef(own.Params.front(), 1)) >= level)
            return true;
    return false;
}

bool TDiplomacyDef::HasAnyAttribute(std::string_view entries) const {
    for (std::string_view entry : Fields(entries))
        if (HasAttribute(entry)) return true;
    return false;
}

std::string_view TDiplomacyDef::GetMainFamily() const {
    for (std::string_view family : MainFamilies)
        if (HasAttribute(family)) return family;
    return {};
}

std::string TDiplomacyDef::GetSubProposal(int index) const {
    return UpperCase(GetField(SubProposals.Text(), index + 1));
}

std::string TDiplomacyDef::GetSubProposalLabel(int index) const {
    if (IsIndexOf(index, SubProposals.Entries())) {
        const std::string& tag = SubProposals.Entries()[index].Tag;
        for (const auto& row : SubProposalLabels)
            if (SameText(tag, row.Tags.Ask) || SameText(tag, row.Tags.Give)) return std::string(row.Label);
    }
    return GetSubProposal(index);
}

int TDiplomacyDef::IndexOfSubProposal(std::string_view tag) const {
    const TAttributes::TEntry* entry = SubProposals.Find(tag);
    return entry ? static_cast<int>(entry - SubProposals.Entries().data()) : -1;
}

bool TDiplomacyDef::CanAfford(const TFaction& faction) const {
    // Nations in disgrace have points below 0. They can still send what costs none.
    return (PrestigeCost <= 0 || faction.GetVP() >= PrestigeCost) && faction.GetDiplomats() >= DiplomatCost;
}

int TDiplomacyDef::GetSuccessChance(const TFaction& sender) const {
    const int skill = sender.GetRulerDiplomacy() * SuccessDiplomacy +
                      sender.GetRulerImperialism() * SuccessImperialism +
                      sender.GetRulerAdministration() * SuccessAdministration;
    return Clamp(skill - 1, 0, 100); // it must beat a roll of 100, not only reach it
}

double TDiplomacyDef::GetLossByFailure(const TFaction& sender, int cost) {
    constexpr int savingPerDiplomacy = 5; // percent, for each point of the rulers
    return std::max(0.0, double(100 - savingPerDiplomacy * sender.GetRulerDiplomacy()) * cost / 100);
}

int TDiplomacyDef::GetCostOfRunningOut(const TFaction& sender) const {
    return PercentOf(sender.GetVP(), PrestigePercCostEnd);
}

std::string TDiplomacyDef::GetCostText(const TFaction& sender) const {
    if (PrestigeCost == 0 && DiplomatCost == 0) return GetLocalString("strDiploCostIsFree");
    std::string text;
    if (DiplomatCost > 0) {
        const auto* key = DiplomatCost == 1 ? "strDiploCostOneDiplomat" : "strDiploCostSeveralDiplomats";
        text += FormatLocal(GetLocalString(key), {DiplomatCost});
    }
    if (PrestigeCost > 0) text += FormatLocal(GetLocalString("strDiploCostPrestige"), {PrestigeCost});
    if (std::max({SuccessImperialism, SuccessDiplomacy, SuccessAdministration}) >= 100) return text;
    const int chance = GetSuccessChance(sender);
    text += FormatLocal(GetLocalString("strDiploCostSuccessFormula"),
                        {SuccessImperialism, SuccessDiplomacy, SuccessAdministration, chance});
    const auto describeLoss = [&](int cost) {
        const double loss = GetLossByFailure(sender, cost);
        return WriteSpan(static_cast<int>(std::floor(loss)), static_cast<int>(std::ceil(loss)));
    };
    if (chance < 100)
        text += FormatLocal(GetLocalString("strDiploCostFailure"),
                            {ListLosses(describeLoss(PrestigeCost), describeLoss(DiplomatCost))});
    return text;
}

std::string TDiplomacyDef::ListLosses(std::string_view points, std::string_view diplomats) {
    Lines losses;
    for (const auto& [key, loss] : {std::pair("strDiploLossPoints", points), {"strDiploLossDiplomats", diplomats}})
        if (loss != "0") losses.push_back(FormatLocal(GetLocalString(key), {loss}));
    return losses.empty() ? GetLocalString("strDiploLossNothing") : Join(losses, ", ");
}

std::string TDiplomacyDef::GetCrisisEffectText() const {
    const struct {
        bool Applies;
        const char* Key;
        int Value = 0;
        Figure Kind = Figure::Amount;
    } effects[] = {
        {CrisisControl != 0, "strCrisisCCR", CrisisControl, Figure::Change},
        {CrisisControlOth != 0, "strCrisisCCROther", CrisisControlOth, Figure::Change},
        {CrisisIntensity != 0, "strCrisisCI", CrisisIntensity, Figure::Change},
        {CrisisDominance > 0, "strCrisisDominanceGain", CrisisDominance},
        {CrisisDominance < 0, "strCrisisDominanceLoss", std::abs(CrisisDominance)},
        {CrisisPrestige > 0, "strCrisisPrestigeAdd", CrisisPrestige},
        {CrisisPrestige < 0, "strCrisisPrestigeSyphon", std::abs(CrisisPrestige)},
        {CrisisPrestigeOth > 0, "strCrisisPrestigeAddOther", CrisisPrestigeOth},
        {CrisisJustCause > 0, "strCrisisJCGain", CrisisJustCause},
        {CrisisJustCause < 0, "strCrisisJCLoss", std::abs(CrisisJustCause)},
        {CrisisJustCauseProt > 0, "strCrisisJCShield", CrisisJustCauseProt},
        {CrisisDominanceProt > 0, "strCrisisDomShield", CrisisDominanceProt},
        {CrisisInstantOOC > 0, "strCrisisOOC", CrisisInstantOOC},
        {CrisisJCifDom, "strCrisisJCIfDom", CrisisBonus},
        {CrisisDomifJC, "strCrisisDomIfJC", CrisisBonus},
        {CrisisDOWOnOOC, "strCrisisDOWonOOC"},
        {CrisisBreakMilitary, "strCrisisBreakMilitary"},
        {CrisisBreakCommercial, "strCrisisBreakCommerce"},
        {CrisisMustHaveTroops, "strCrisisManoeuver"},
        {CrisisMustHaveShips, "strCrisisNavalManoeuver"},
        {CrisisMobilize, "strCrisisPartialMobilize"},
        {CrisisRelChange != 0, "strCrisisRelChange", CrisisRelChange, Figure::Change},
        {CrisisRelChangeAll != 0, "strCrisisRelChangeAll", CrisisRelChangeAll, Figure::Change},
    };
    std::string text;
    for (const auto& effect : effects)
        if (effect.Applies) text += FormatLocal(GetLocalString(effect.Key), {WriteFigure(effect.Value, effect.Kind)});
    return text;
}

TDiplomacyDefList::TDiplomacyDefList() : TDefList(ListInfo) {}

void TDiplomacyDefList::Load() {
    Clear();
    if (rulDiplomacyMode >= DiplomacyMode::ByTreaties) LoadFromFile(DiplomacyFolder);
}

const TDiplomacyDef* TDiplomacyDefList::GetByAttribute(std::string_view entry) const {
    return FindIf([&](const TDiplomacyDef& option) { return option.HasAttribute(entry); });
}

const TDiplomacyDef& TDiplomacyDefList::GetCounterpart(const TDiplomacyDef& option) const {
    constexpr std::string_view get = "*Get", give = "*Give", kept = "*\1";
    const std::string turned =
        ReplaceAll(ReplaceAll(ReplaceAll(option.Attributes.Text(), get, kept), give, get), kept, give);
    const TDiplomacyDef* found = FindIf([&](const TDiplomacyDef& other) { return other.Attributes.Text() == turned; });
    return found && turned != option.Attributes.Text() ? *found : option;
}
