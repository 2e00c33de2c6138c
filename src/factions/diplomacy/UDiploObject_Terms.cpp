// What a diplomatic object keeps in its texts: the terms of a proposal, and the data of a crisis.
#include "factions/diplomacy/UDiploObject.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/messages/UJoinedNews.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr char ValueSeparator = '&';
constexpr std::string_view RoundMarker = "#CRS#";

namespace CrisisField {
enum : int { RoundsPlayed = 1, LostControlTag, War, Stake, Prize, PrizeAmount, BeforeFirstPair = PrizeAmount };
}

Fields ValuesOf(const TDiploObject& object, const TTermTags& tags) {
    const std::string_view tag = object.HasTerm(tags.Ask) ? tags.Ask : tags.Give;
    return Fields(TextBetween(object.Terms, tag, 1), ValueSeparator);
}

std::vector<int> UIDsOf(const TDiploObject& object, const TTermTags& tags) {
    std::vector<int> uids;
    for (std::string_view value : ValuesOf(object, tags)) uids.push_back(StrToIntDef(value, NoUID));
    return uids;
}

/// The numbers of a played round in the order in which they are saved; its texts follow them.
template <class Round, class Visitor>
void VisitNumbers(Round& round, Visitor visit) {
    for (auto* card : {&round.InitiatorCard, &round.TargetCard, &round.ThirdPartyCard, &round.FourthPartyCard})
        visit(*card);
    for (auto* value : {&round.Prestige, &round.Dominance, &round.JustCause, &round.Intensity}) visit(*value);
    for (auto& value : round.Control) visit(value);
    for (auto& value : round.SpareValues) visit(value);
}

template <class Round, class Visitor>
void VisitTexts(Round& round, Visitor visit) {
    for (auto* tag : {&round.ThirdPartyTag, &round.FourthPartyTag}) visit(*tag);
    for (auto& text : round.SpareTexts) visit(text);
}

std::string TermBlock(std::string_view tag, std::span<const int> values) {
    std::string block(tag);
    for (const int& value : values) {
        if (&value != values.data()) block += ValueSeparator;
        AppendInt(block, value);
    }
    return block += tag;
}

// --- The terms as texts, each with its delimiter

std::string TellTerm(std::string_view key, std::initializer_list<TLocalArgument> values) {
    return FormatLocal(GetLocalString(key), values) + BlockDelimiter;
}

std::string TellPayments(const TDiploObject& peace, const std::string& loser) {
    const TReparations sum = peace.GetReparations();
    const TDemobilization cuts = peace.GetDemobilization();
    std::string text;
    if (sum.Amount > 0) text += TellTerm("strDiploProposalReparations", {loser, sum.Amount, sum.Payments});
    if (cuts.First > 0) text += TellTerm("strDiploProposalDemobilize", {loser, cuts.First});
    if (cuts.Second > 0) text += TellTerm("strDiploProposalScuttle", {loser, cuts.Second});
    return text;
}

std::string TellLand(const TDiploObject& peace, const std::string& loser, TermLines lines) {
    Lines colonies, nations;
    for (const int area : peace.GetColonies())
        if (Areas.IsArea(area)) colonies.push_back(Areas.Get(area)->Name);
    for (const int uid : peace.GetFreeNations())
        if (const TFaction* nation = GameSim->Factions->GetFactionByUID(uid)) nations.push_back(nation->GetName());
    std::string text;
    const auto tell = [&](std::string_view key, Lines names) {
        if (lines == TermLines::Joined && !names.empty()) names = {NameAll(names)};
        for (const std::string& name : names) text += TellTerm(key, {loser, name});
    };
    tell("strDiploProposalCedeRegion", peace.NameClaims());
    tell("strDiploProposalColony", colonies);
    tell("strDiploProposalLiberateNation", nations);
    return text;
}

} // namespace

bool TDiploObject::HasTerm(std::string_view tag) const {
    return ContainsText(Terms, tag);
}

TReparations TDiploObject::GetReparations() const {
    Fields values = ValuesOf(*this, Term::Reparations);
    return {values.NextInt(), values.NextInt()};
}

TDemobilization TDiploObject::GetDemobilization() const {
    Fields values = ValuesOf(*this, Term::Demobilize);
    return {values.NextInt(), values.NextInt()};
}

std::vector<int> TDiploObject::GetClaims() const {
    return UIDsOf(*this, Term::Claims);
}

Lines TDiploObject::NameClaims() const {
    Lines names;
    for (const int region : GetClaims())
        if (RegionDefs.IsRegion(region)) names.push_back(RegionDefs.Get(region)->Name);
    return names;
}

std::vector<int> TDiploObject::GetColonies() const {
    return UIDsOf(*this, Term::Colonies);
}

std::vector<int> TDiploObject::GetFreeNations() const {
    return UIDsOf(*this, Term::FreeNations);
}

void TDiploObject::AddReparationsTerm(TermSide side, int amount, int payments) {
    Terms += TermBlock(Term::Reparations.Of(side), std::array{amount, payments});
}

void TDiploObject::AddDemobilizationTerm(TermSide side, int first, int second) {
    Terms += TermBlock(Term::Demobilize.Of(side), std::array{first, second});
}

void TDiploObject::AddClaimsTerm(TermSide side, std::span<const int> regionUIDs) {
    Terms += TermBlock(Term::Claims.Of(side), regionUIDs);
}

void TDiploObject::AddColoniesTerm(TermSide side, std::span<const int> areaUIDs) {
    Terms += TermBlock(Term::Colonies.Of(side), areaUIDs);
}

void TDiploObject::AddFreeNationsTerm(TermSide side, std::span<const int> factionUIDs) {
    Terms += TermBlock(Term::FreeNations.Of(side), factionUIDs);
}

void TDiploObject::RemoveTerm(std::string_view tag) {
    Terms = ReplaceFirst(Terms, Concat(tag, TextBetween(Terms, tag, 1), tag), {});
}

std::string TDiploObject::GetProposalText(TermLines lines) const {
    const TFaction* loser = GetLoser();
    if (!loser) return {};
    const std::string payments = TellPayments(*this, loser->GetName()), land = TellLand(*this, loser->GetName(), lines);
    return lines == TermLines::Joined ? land + payments : payments + land;
}

void TDiploObject::SetCrisisValues(const TCrisisValues& values) {
    Terms = TermBlock({}, std::array{values.PrestigeStash, values.Intensity, values.StartDominance, values.JustCause});
}

TCrisisValues TDiploObject::GetCrisisValues() const {
    Fields values(Terms, ValueSeparator);
    return {values.NextInt(), values.NextInt(), values.NextInt(), values.NextInt()};
}

TCrisisRoundSave TDiploObject::ReadCrisisRound(int round) const {
    TCrisisRoundSave saved;
    Fields values(TextBetween(CrisisRounds, RoundMarker, round), ValueSeparator);
    VisitNumbers(saved, [&](int& value) { value = values.NextInt(value); });
    VisitTexts(saved, [&](std::string& text) { text = EmptyIfNull(values.Next()); });
    return saved;
}

void TDiploObject::AddCrisisRound(const TCrisisRoundSave& round) {
    Lines fields;
    VisitNumbers(round, [&](int value) { fields.push_back(std::to_string(value)); });
    VisitTexts(round, [&](const std::string& text) { fields.emplace_back(NullIfEmpty(text)); });
    if (CrisisRounds.empty()) CrisisRounds = RoundMarker;
    CrisisRounds += Concat(Join(fields, std::string(1, ValueSeparator)), RoundMarker);
}

void TDiploObject::SetCrisisOutcome(const TCrisisOutcome& outcome) {
    CrisisData =
        Concat(outcome.Rounds, '&', NullIfEmpty(outcome.LostControlTag), '&', outcome.IsWar ? "DOW" : "NO", '&',
               outcome.InitiatorWon ? "STAKE" : "NO", '&', outcome.Prize.Kind, '&', outcome.Prize.Amount, '&');
    for (const TCrisisDataPair& pair : outcome.TakenHome) CrisisData += Concat(pair.Name, ' ', pair.Value, '&');
}

int TDiploObject::GetCrisisDataInt() const {
    return GetIntField(CrisisData, CrisisField::RoundsPlayed, ValueSeparator);
}

std::string TDiploObject::GetCrisisDataText() const {
    return std::string(GetField(CrisisData, CrisisField::LostControlTag, ValueSeparator));
}

bool TDiploObject::IsDOWCrisis() const {
    return GetField(CrisisData, CrisisField::War, ValueSeparator) == "DOW";
}

bool TDiploObject::HasStake() const {
    return GetField(CrisisData, CrisisField::Stake, ValueSeparator) == "STAKE";
}

TCrisisPrize TDiploObject::GetCrisisPrize() const {
    return {GetIntField(CrisisData, CrisisField::Prize, ValueSeparator),
            GetIntField(CrisisData, CrisisField::PrizeAmount, ValueSeparator)};
}

TCrisisDataPair TDiploObject::GetCrisisDataPair(int number) const {
    Fields words(GetField(CrisisData, CrisisField::BeforeFirstPair + number, ValueSeparator), ' ');
    return {std::string(words.Next()), words.NextInt()};
}

TFaction* TDiploObject::GetParticipant(int index) const {
    if (index < 0 || index >= CrisisMaxParticipants) return nullptr;
    const std::string_view tag = GetField(Participants, index + 1, ValueSeparator);
    return tag.empty() ? nullptr : GameSim->Factions->GetFactionByTag(tag);
}

bool TDiploObject::IsParticipant(const TFaction& faction) const {
    for (int index = 0; index < CrisisMaxParticipants; ++index)
        if (GetParticipant(index) == &faction) return true;
    return false;
}

const TDiplomacyDef* TDiploObject::GetPlanOption(int number) const {
    return DiplomacyDefs.TryGet(GetIntField(Participants, number, ValueSeparator, NoUID));
}
