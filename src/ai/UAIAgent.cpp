// How agents find their leaders, and how they are saved.
#include "ai/UAIAgent.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "rules/UAIAgentDef.h"
#include "world/map/UArea.h"

namespace {

constexpr std::string_view AgentMarker = "#AiA#";
constexpr int FieldCount = 20;

bool RidesOnLeader(const TAIAgentDef* def) {
    return def && def->HandledKind == TAIAgentDef::OnlyKind;
}

} // namespace

TAIAgent::TAIAgent(TFaction& faction, int hostUID, int defIndex)
    : UID(MakeGameUID()), DefIndex(defIndex), HostUID(hostUID), Faction(&faction) {}

const TAIAgentDef* TAIAgent::GetDefinition() const {
    const TAIAgentDef* def = AIAgentDefs.TryGet(DefIndex);
    if (!def) LogMsg({"TAIAgent.GetDefinition", "Erroneous DefUID", Name, "HostUID", HostUID}, Error);
    return def;
}

TSubUnit* TAIAgent::FindHost() const {
    return HostFound ? Faction->GetSubUnitByUID(HostUID) : nullptr;
}

TSubUnit* TAIAgent::LeaderHost() const {
    const bool active = State == AgentState::Active;
    if (active && RidesOnLeader(GetDefinition())) return FindHost();
    LogMsg({"TAIAgent.LeaderHost", active ? "Is not hosted by leader." : "Can't check the host of a non active Agent."},
           Error);
    return nullptr;
}

bool TAIAgent::IsLeaderHosted(RequireHost require) const {
    return RidesOnLeader(GetDefinition()) && (require == RequireHost::No || LeaderHost());
}

bool TAIAgent::IsRegionAllowed(int regionUID) const {
    const auto holdsRegion = [&](int area) { return Areas.RegionInList(area, regionUID); };
    return RestrictionAreas.empty() || std::any_of(RestrictionAreas.begin(), RestrictionAreas.end(), holdsRegion);
}

std::string TAIAgent::Serialize() const {
    std::string text;
    for (int number : {DefIndex, HostUID, static_cast<int>(State), Priority, TurnAdded}) text += Concat(number, '&');
    for (int number : ReservedNumbers) text += Concat(number, '&');
    for (const std::string& field :
         {ObjectiveRegions.ToStr(), RestrictionAreas.ToStr(), ReservedTexts[0], ReservedTexts[1]})
        text += Concat(field.size() < 2 ? NullText : field, '&');
    return text;
}

bool TAIAgent::UnSerialize(std::string_view text) {
    const std::vector<std::string_view> fields = SplitFields(text, '&', Collapse::No);
    if (CountOf(fields) != FieldCount) {
        LogMsg({"TAIAgent.UnSerialize", "Found", fields.size(), "values, expected:", FieldCount, "in", text}, Error);
        return false;
    }
    std::array<int, 16> numbers{};
    for (int index = 0; index < CountOf(numbers) && IsInteger(Trim(fields[index])); ++index)
        numbers[index] = StrToIntDef(fields[index]);
    DefIndex = numbers[0];
    HostUID = numbers[1];
    State = static_cast<AgentState>(numbers[2]);
    Priority = numbers[3];
    TurnAdded = numbers[4];
    std::copy(numbers.end() - ReservedNumbers.size(), numbers.end(), ReservedNumbers.begin());

    const auto textAt = [&](int index) {
        const std::string_view field = Trim(fields[numbers.size() + index]);
        return ContainsStr(field, NullText) ? std::string_view() : field;
    };
    ObjectiveRegions.ReadFrmStr(textAt(0));
    RestrictionAreas.ReadFrmStr(textAt(1));
    ReservedTexts = {std::string(textAt(2)), std::string(textAt(3))};
    return true;
}

TAIAgent* TAIAgents::Get(int index) const {
    if (TAIAgent* agent = TryGet(index)) return agent;
    ReportIndexOutOfRange("TAIAgents.Get", "AIAgent", index, Count());
    return TryGet(0);
}

std::string TAIAgents::Serialize() const {
    std::string text(IsEmpty() ? "" : AgentMarker);
    for (const TAIAgent* agent : *this) text.append(agent->Serialize()).append(AgentMarker);
    return text;
}

void TAIAgents::UnSerialize(std::string_view text) {
    Clear();
    for (auto open = text.find(AgentMarker); open != text.npos;) {
        const auto first = open + AgentMarker.size();
        open = text.find(AgentMarker, first);
        if (open != text.npos) Add(std::make_unique<TAIAgent>(*Faction))->UnSerialize(text.substr(first, open - first));
    }
}

bool TAIAgents::CalcAllHosts() {
    for (TAIAgent* agent : Snapshot()) {
        const TAIAgentDef* def = agent->GetDefinition();
        if (!def) {
            Retire(Extract(agent));
            continue;
        }
        agent->Name = def->Name;
        agent->HostFound = false;
        if (agent->State != AgentState::Active) continue;
        if (RidesOnLeader(def)) {
            const TSubUnit* host = Faction->GetSubUnitByUID(agent->HostUID);
            agent->HostFound = host && host->IsLeader();
        } else {
            LogMsg({"TAIAgents.CalcAllHosts", "This kind of Agent not handled."}, Error);
        }
        if (!agent->HostFound) agent->State = AgentState::Dormant;
    }
    return true;
}

std::vector<TAIAgent*> TAIAgents::HostedBy(const TSubUnit& leader) const {
    std::vector<TAIAgent*> hosted;
    for (TAIAgent* agent : *this)
        if (agent->HostFound && agent->State == AgentState::Active && agent->HostUID == leader.UID)
            hosted.push_back(agent);
    return hosted;
}

TAIAgent* TAIAgents::GetGroupAgent(const TGroup& group) const {
    const TSubUnit* commander = IsEmpty() ? nullptr : group.GetCommander();
    if (!commander) return nullptr;
    const std::vector<TAIAgent*> hosted = HostedBy(*commander);
    return hosted.empty() ? nullptr : hosted.front();
}

bool TAIAgents::IsRegionAllowedFor(const TGroup& group, int regionUID) const {
    const TAIAgent* agent = GetGroupAgent(group);
    return !agent || agent->IsRegionAllowed(regionUID);
}
