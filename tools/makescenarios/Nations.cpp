// What each nation needs in a scenario, so that it can be played.
#include "makescenarios/Scripts.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/politics/URuler.h"
#include "foundation/files/UFileParser.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "rules/URulerDef.h"
#include "script/UKeywords.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

/// The line of the script that has the keyword with that first parameter; empty without one.
std::string PlaceWith(std::string_view keyword, std::string_view parameter, const std::vector<TScriptLine>& script) {
    const ScopedValue blanksEndNames(TFileParser::NamesMayContainBlanks, false);
    for (const TScriptLine& line : script) {
        if (!SameText(KeywordOf(line.Text), keyword)) continue;
        std::string text = line.Text;
        TFileParser::ParseLine(text);
        if (SameText(FirstOf(text), parameter)) return line.Place;
    }
    return {};
}

void CheckRulers(const TFaction& nation, const std::vector<TScriptLine>& script) {
    std::string_view start;
    for (const TScriptLine& line : script)
        if (SameText(KeywordOf(line.Text), "ScenStart")) start = FirstOf(line.Text);
    for (const TRulerItem* ruler : *nation.Rulers) {
        const TRulerDef* def = ruler->GetDefinition();
        if (!def) continue;
        const std::string place = PlaceWith("AddRulerToFac", std::to_string(def->UID), script);
        const std::string name = Concat(def->ShortName, " of ", nation.GetTag());
        if (def->FactionTag != nation.GetTag() && def->FactionTag != FactionTag::Common)
            Tell(place,
                 Concat(def->ShortName, " has the FactionTag ", def->FactionTag, ", and can't rule ", nation.GetTag()));
        else if (def->Position != ruler->Position)
            Tell(place, Concat(name, def->Position == RulerPosition::HeadOfState
                                         ? " is a head of state (Position 0), and no prime minister"
                                         : " is a prime minister (Position 1), and no head of state"));
        else if (ruler->Position == RulerPosition::HeadOfState && nation.GetKind() != nation.GetDef().Kind)
            Tell(place,
                 Concat(name, " has the FactionOrganization ", def->FactionOrganization, ", and the nation the Kind ",
                        nation.GetDef().Kind, ": start from a ruler of a nation of the same Kind"));
        if (def->StartDate > start)
            Ask(place, Concat(name, " can only serve from ", def->StartDate, " on"));
        else if (!def->AbsEndDate.empty() && def->AbsEndDate < start)
            Ask(place, Concat(name, " can only serve until ", def->AbsEndDate));
    }
}

void CheckCandidates(const TFaction& nation, const std::vector<TScriptLine>& script) {
    const TRulerItem* head = nation.Rulers->GetByPosition(RulerPosition::HeadOfState);
    for (const int position : {RulerPosition::HeadOfState, RulerPosition::Cabinet}) {
        const auto canBeElected = [&](const TRulerDef* def) {
            return def->FactionTag == nation.GetTag() && def->Position == position;
        };
        if (head && nation.IsElectivePosition(position) && std::ranges::none_of(RulerDefs, canBeElected))
            Tell(PlaceWith("AddRulerToFac", std::to_string(head->UID), script),
                 Concat("under the GovernmentType of ", head->Name, ' ', nation.GetTag(),
                        " elects whoever has Position ", position, ", and data/lists/Rulers.txt has nobody for it"));
    }
}

bool KnowsItsLand(const TFaction& nation) {
    return std::ranges::all_of(nation.GetNationalRegions(), [&](int region) { return nation.IsRegionKnown(region); });
}

/// As it does when it has neither objectives nor anything else to reach.
bool WinsAtOnce(const TFaction& nation) {
    return rulNationalMorale <= VictoryMode::Objectives && nation.GetTag() != FactionTag::Neutral &&
           nation.GetHeldRegionVP() >= nation.Victory.ObjectivesToWin &&
           nation.GetObjectivesHeld() >= nation.GetObjectivesCount();
}

/// The sums of victory points by which scripts say that a nation can't win.
constexpr int NeverToWin[] = {99, 999};

/// The victory points of what it holds and of its objectives.
int PointsInReach(const TFaction& nation) {
    int points = nation.GetHeldRegionVP();
    for (const auto& [region, value] : nation.Victory.Objectives)
        if (GameSim->Regions->GetVPHolder(region) != &nation) points += GameSim->Regions->GetItem(region).VP;
    return points;
}

/// The last line whose keyword has the word in it, among those of the nation.
std::string PlaceOfGoal(std::string_view part, const std::string& tag, const std::vector<TScriptLine>& script) {
    std::string place;
    bool isSelected = false;
    for (const TScriptLine& line : script) {
        const std::string_view word = KeywordOf(line.Text);
        if (SameText(word, "SelectFaction")) isSelected = SameText(FirstOf(line.Text), tag);
        if (isSelected && ContainsText(word, part)) place = line.Place;
    }
    return place;
}

void CheckGoals(const TFaction& nation, const std::vector<TScriptLine>& script) {
    const std::string tag = nation.GetTag();
    if (WinsAtOnce(nation))
        Tell(PlaceWith("CreateFaction", tag, script),
             Concat(tag, " would win at once; ",
                    nation.IsRebelOrNeutral() ? "the line Nobody.inc sets it up"
                                              : "Objectives and SetWinLevel say what it has to reach"));
    const int needed = nation.Victory.ObjectivesToWin, inReach = PointsInReach(nation);
    const bool isPlayed = ContainsStr(Concat(GameSim->Scenario.Side1, '|', GameSim->Scenario.Side2), tag);
    if (isPlayed && !Contains(NeverToWin, needed) && needed > 2 * inReach)
        Ask(PlaceOfGoal("SetWinLevel", tag, script),
            Concat("is ", needed, " meant? The towns of ", tag, " and its objectives are worth ", inReach,
                   " victory points; 99 says that it can't win"));
    for (const auto& [region, value] : nation.Victory.Objectives)
        if (!RegionDefs.IsLandRegion(region))
            Ask(PlaceOfGoal("Objective", tag, script),
                Concat("is ", RegionDefs.Get(region)->Name, " meant? Nobody can hold a region at sea, and so ", tag,
                       " can't win"));
}

} // namespace

void CheckNations(const TGameSim& game, const std::vector<TScriptLine>& script) {
    const int toldBefore = CountToldSlips();
    for (const TFaction* nation : *game.Factions) {
        if (nation->IsRebelOrNeutral() || IsSpoilt(nation->GetDef().Name)) continue;
        const std::pair<bool, std::string_view> needs[] = {
            {!nation->GetNationalRegions().IsEmpty(), "land (@land)"},
            {nation->GetCapitalRegion(NeedCity::Yes), "capital with a city (SetCapitals, @works)"},
            // The simple rules have none.
            {RulerDefs.Count() == 0 || nation->Rulers->GetByPosition(RulerPosition::HeadOfState),
             "ruler (AddRulerToFac)"},
            {nation->GetMorale() > 0, "morale (ChangeFacMorale)"},
            {KnowsItsLand(*nation), "map of its own land (SetRegionsAllKnown)"}};
        std::string missing;
        for (const auto& [isThere, what] : needs)
            if (!isThere) missing += Concat(missing.empty() ? " has no " : ", no ", what);
        const std::string tag = nation->GetTag();
        if (!missing.empty())
            Tell(PlaceWith("CreateFaction", tag, script),
                 Concat(tag, missing, "; such lines stand behind SelectFaction = ", tag));
    }
    if (CountToldSlips() > toldBefore) return; // somebody else may have got the rulers
    for (const TFaction* nation : *game.Factions) {
        CheckGoals(*nation, script);
        if (nation->IsRebelOrNeutral()) continue;
        CheckRulers(*nation, script);
        CheckCandidates(*nation, script);
    }
}
