// The standing guidance of a faction's computer opponent, and its one line in the faction's block.
#include "ai/UAIFactionGuide.h"

#include "factions/UFaction.h"
#include "forces/elements/USubUnit.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr std::string_view Marker = "#Aifg#";
constexpr int Neutral = 100;

constexpr struct {
    std::string_view Name;
    int TAITuning::* Field;
} TuningRows[] = {
#define TUNING(name, value) {#name, &TAITuning::name},
#include "ai/Tuning.inc"
#undef TUNING
};

/// An entry that exists never falls below 1; one that would start below 1 is not made.
void StorePercent(TDoubleList& percents, int key, std::int64_t value) {
    if (value >= 1 || percents.HasKey(key)) percents.SetValue(key, std::max(1, ClampToInt(value)));
}

std::string ListText(const TMixedDoubleList& list) {
    return list.IsEmpty() ? std::string(NullText) : list.Serialize();
}

int IndexOfTag(const TMixedDoubleList& biases, const TFaction& faction) {
    return biases.IndexOfText(faction.GetTag(), TMixedDoubleList::CaseSensitive::No);
}

std::vector<int> RegionsInScope(int regionUID, RequestScope scope) {
    if (scope == RequestScope::Region) return {regionUID};
    if (scope != RequestScope::Neighbours) {
        const TArea* area = Areas.GetMidAreaOfRegion(regionUID);
        return area ? std::vector<int>(*area) : std::vector<int>();
    }
    std::vector<int> regions = RegionDefs.IsLandRegion(regionUID) ? RegionDefs.GetAdjLandRegionsList(regionUID)
                                                                  : RegionDefs.GetAdjWaterRegionsList(regionUID);
    regions.insert(regions.begin(), regionUID);
    return regions;
}

} // namespace

std::string TAILandingOps::Serialize() {
    PlannedRegions.clear();
    return Concat(OperationCount, "&NULL&NULL&NULL&");
}

void TAILandingOps::UnSerialize(std::string_view text) {
    Clear();
    if (CountFields(text, '&') == 4) OperationCount = GetIntField(text, 1, '&');
}

int* TAITuning::Find(std::string_view name) {
    for (const auto& row : TuningRows)
        if (SameText(row.Name, name)) return &(this->*row.Field);
    return nullptr;
}

TAIFactionGuide::TAIFactionGuide(TFaction& faction) : Agents(faction), Faction(&faction) {
    ResetInterestCache();
}

// --- The saved line

std::string TAIFactionGuide::Serialize() {
    std::string tuning = "|";
    for (const auto& row : TuningRows) tuning += Concat(Tuning.*row.Field, '|');
    const Lines fields{LandingOps.Serialize(),
                       TheaterAggressivity.Serialize(),
                       LocalInterests.Serialize(),
                       Concat(LandBuildShare, '|', NavalBuildShare),
                       TheaterPrevalence.Serialize(),
                       tuning,
                       ListText(FactionBiases),
                       ListText(DiploItemBiases),
                       std::string(NullIfEmpty(Agents.Serialize())),
                       ListText(AllyRequests)};
    return Concat(Marker, Join(fields, Marker), Marker);
}

void TAIFactionGuide::UnSerialize(std::string_view text) {
    int number = 0;
    const auto next = [&] { return EmptyIfNull(Trim(TextBetween(text, Marker, ++number))); };
    // From the fourth field on, an empty one leaves things as they are.
    const auto readIfGiven = [&](auto& target) {
        if (const std::string_view field = next(); !field.empty()) target.UnSerialize(field);
    };

    LandingOps.UnSerialize(next());
    TheaterAggressivity.UnSerialize(next());
    LocalInterests.UnSerialize(next());
    if (Fields shares(next()); !shares.AtEnd()) {
        LandBuildShare = shares.NextInt();
        NavalBuildShare = shares.NextInt();
    }
    readIfGiven(TheaterPrevalence);
    if (Fields values(next()); !values.AtEnd())
        for (const auto& row : TuningRows) Tuning.*row.Field = values.NextInt();
    readIfGiven(FactionBiases);
    readIfGiven(DiploItemBiases);
    readIfGiven(Agents);
    readIfGiven(AllyRequests);
    ResetInterestCache();
}

// --- Regions and theaters

int TAIFactionGuide::GetInterest(int regionUID) const {
    if (!IsIndexOf(regionUID, InterestCache)) {
        LogMsg({"TAIFactionGuide.GetInterest", "Trouble in look-up area, RgnUID", regionUID, "LO length",
                InterestCache.size()},
               Error);
        ResetInterestCache();
        return Neutral;
    }
    int& interest = InterestCache[regionUID];
    if (interest < 1) interest = std::max(1, LocalInterests.GetValue(regionUID, Neutral));
    return interest;
}

void TAIFactionGuide::SetInterest(int regionUID, int value) {
    StorePercent(LocalInterests, regionUID, value);
    ForgetInterest(regionUID);
}

void TAIFactionGuide::ChgInterest(int regionUID, int delta) {
    StorePercent(LocalInterests, regionUID, std::int64_t{LocalInterests.GetValue(regionUID)} + delta);
    ForgetInterest(regionUID);
}

void TAIFactionGuide::ForgetInterest(int regionUID) {
    if (IsIndexOf(regionUID, InterestCache)) InterestCache[regionUID] = 0;
}

void TAIFactionGuide::ResetInterestCache() const {
    InterestCache.assign(RegionDefs.Count(), 0);
}

int TAIFactionGuide::GetRegionFactor(int theaterUID) const {
    return TheaterAggressivity.GetValue(theaterUID, Neutral);
}

void TAIFactionGuide::SetRegionFactor(int theaterUID, int value) {
    StorePercent(TheaterAggressivity, theaterUID, value);
}

void TAIFactionGuide::ChgRegionFactor(int theaterUID, int delta) {
    StorePercent(TheaterAggressivity, theaterUID, std::int64_t{TheaterAggressivity.GetValue(theaterUID)} + delta);
}

// --- Other factions

int TAIFactionGuide::GetFactionFactor(const TFaction& other) const {
    const int index = IndexOfTag(FactionBiases, other);
    return index < 0 ? Neutral : FactionBiases.KeyAt(index);
}

void TAIFactionGuide::SetFactionFactor(const TFaction& other, int value) {
    FactionBiases.Delete(IndexOfTag(FactionBiases, other));
    FactionBiases.Add(value, other.GetTag());
}

void TAIFactionGuide::ChgFactionFactor(const TFaction& other, int delta) {
    const std::int64_t before = IndexOfTag(FactionBiases, other) < 0 ? 0 : GetFactionFactor(other);
    SetFactionFactor(other, std::max(0, ClampToInt(before + delta)));
}

int TAIFactionGuide::IndexOfDiploItemBias(const TFaction& other, std::string_view attribute) const {
    for (int index = 0; index < DiploItemBiases.Count(); ++index) {
        Fields words(DiploItemBiases.TextAt(index), ' ');
        if (SameText(words.Next(), other.GetTag()) && SameText(words.Next(), attribute)) return index;
    }
    return -1;
}

int TAIFactionGuide::GetDiploItemBias(const TFaction& other, std::string_view attribute) const {
    const int index = IndexOfDiploItemBias(other, attribute);
    return index < 0 ? Neutral : DiploItemBiases.KeyAt(index);
}

void TAIFactionGuide::SetDiploItemBias(const TFaction& other, std::string_view attribute, int value) {
    DiploItemBiases.Delete(IndexOfDiploItemBias(other, attribute));
    DiploItemBiases.Add(value, Concat(other.GetTag(), ' ', attribute));
}

// --- Requests to allies

int TAIFactionGuide::IndexOfAllyRequest(int allyUID, int regionUID) const {
    for (int index = 0; index < AllyRequests.Count(); ++index)
        if (AllyRequests.KeyAt(index) == allyUID && GetIntField(AllyRequests.TextAt(index), 1, '/') == regionUID)
            return index;
    return -1;
}

int TAIFactionGuide::GetEntryValue(int allyUID, int regionUID) const {
    const int index = IndexOfAllyRequest(allyUID, regionUID);
    return index < 0 ? 0 : GetIntField(AllyRequests.TextAt(index), 2, '/');
}

void TAIFactionGuide::SetAllyRequest(int allyUID, int regionUID, int level) {
    RemoveAllyRequest(allyUID, regionUID);
    if (level > 0) AllyRequests.Add(allyUID, Concat(regionUID, '/', level));
}

void TAIFactionGuide::PaintAllyRequest(int allyUID, int regionUID, int level, RequestScope scope) {
    for (int region : RegionsInScope(regionUID, scope)) SetAllyRequest(allyUID, region, level);
}

void TAIFactionGuide::CopyAllyRequests(int fromAllyUID, int toAllyUID) {
    if (fromAllyUID == toAllyUID) return;
    ClearAllyRequestsOf(toAllyUID);
    for (const auto& request : std::vector(AllyRequests.Pairs))
        if (request.Key == fromAllyUID) AllyRequests.Add(toAllyUID, request.Text);
}

bool TAIFactionGuide::RemoveAllyRequest(int allyUID, int regionUID) {
    const int index = IndexOfAllyRequest(allyUID, regionUID);
    AllyRequests.Delete(index);
    return index >= 0;
}

bool TAIFactionGuide::ClearAllyRequestsOf(int allyUID) {
    return std::erase_if(AllyRequests.Pairs, [&](const auto& request) { return request.Key == allyUID; }) > 0;
}

// --- Agents

bool TAIFactionGuide::CanHostAgent(const TSubUnit* leader, int defIndex) const {
    if (!leader) return false;
    // Not HostedBy: an agent that was added since the hosts were last looked for counts too.
    return std::none_of(Agents.begin(), Agents.end(), [&](const TAIAgent* agent) {
        return agent->State == AgentState::Active && agent->HostUID == leader->UID && agent->DefIndex == defIndex;
    });
}

TAIAgent* TAIFactionGuide::AddLeaderAgent(const TSubUnit* leader, int defIndex) {
    if (!CanHostAgent(leader, defIndex)) return nullptr;
    TAIAgent* agent = Agents.Add(std::make_unique<TAIAgent>(*Faction, leader->UID, defIndex));
    agent->TurnAdded = GameSim->CurrentTurn;
    return agent;
}

bool TAIFactionGuide::RemAgent(const TSubUnit& leader, int defIndex, RecalcHosts recalc) {
    if (CanHostAgent(&leader, defIndex)) return false;
    if (recalc == RecalcHosts::Yes) Agents.CalcAllHosts();
    for (const TAIAgent* agent : Agents.HostedBy(leader)) {
        if (agent->DefIndex != defIndex) continue;
        Retire(Agents.Extract(agent));
        return true;
    }
    return false;
}
