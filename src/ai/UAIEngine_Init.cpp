// Preparing a faction's turn: last turn's notes are cleared, its theaters put in order and their regions rated.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "world/map/UArea.h"

namespace {

using AI = TAIEngine;

void AgeAgendas(TGroup& group) {
    constexpr int PreparationGrowthPercent = 125;
    TAIAgendas& agendas = group.GetAgendas();
    agendas.PurgeAgendas(group, GameSim->CurrentTurn);
    for (const TAIAgenda* agenda : agendas)
        AI::LogAI({" ", group.UID, group.GetName(), "Agenda Kept", agenda->GetDebugText(), "EndTurn", agenda->EndTurn});
    const auto isPreparation = [](const TAIAgenda& agenda) { return agenda.Kind == Goal::PrepareAmphibious; };
    if (TAIAgenda* preparation = FirstWhere(agendas, isPreparation))
        preparation->Value = PercentOf(preparation->Value, PreparationGrowthPercent);
}

void PrepareGroups(TFaction& faction) {
    for (TGroup* group : faction.Groups.Snapshot())
        if (group->IsEmpty()) faction.KillGroup(*group);
    for (TGroup* group : faction.Groups) {
        group->AI = {};
        group->AIComment.clear();
        AgeAgendas(*group);
        for (TUnit* unit : group->Units) unit->AIMark = false;
    }
}

/// A faction at peace keeps out of foreign land, unless that is open to colonisation or rebels hold it.
void MarkOpenRegions(const TFaction& faction, bool atPeace) {
    const TRegionCmns& regions = *GameSim->Regions;
    TPathPlanning& planning = GameSim->Host->Planning;
    planning.Pickable.assign(RegionDefs.Count(), true);
    const auto isOpen = [&](int regionUID) {
        const TRegionCmn& region = regions.GetItem(regionUID);
        const bool isRisen = region.LegitOwner == &faction && region.Owner && region.Owner->IsRebelOrNeutral();
        return region.Owner == &faction || isRisen || regions.IsColonialRegion(regionUID);
    };
    if (atPeace && rulDiplomacyMode >= DiplomacyMode::ByTreaties)
        for (int regionUID = 0; regionUID < RegionDefs.Count(); ++regionUID)
            planning.Pickable[regionUID] = !RegionDefs.IsLandRegion(regionUID) || isOpen(regionUID);
    planning.Passable = planning.Pickable;
}

/// Where the faction is weak it cares for what is its own; where it is strong enough, the theater needs less care.
double CalcPrevalence(const TFaction& faction, const TArea& theater) {
    const double ratio = theater.GetPowerRatio();
    const int own = theater.AI.OwnStrategicValue, general = theater.AI.GeneralStrategicValue;
    const double prevalence = ratio > 1 ? general / ratio : Round((1 - ratio) * own + ratio * general);
    const int percent = faction.AI.Guide->TheaterPrevalence.GetValue(theater.UID);
    return percent > 0 ? percent * prevalence / 100 : prevalence;
}

std::vector<AI::TPass::TTheater> OrderTheaters(const TFaction& faction) {
    const TAreas& theaters = *faction.AI.Theaters;
    TDoubleList order;
    for (int index = 0; index < theaters.Count(); ++index) {
        TArea& theater = *theaters.Get(index);
        const double prevalence = CalcPrevalence(faction, theater);
        order.Add(index, Round(std::max(prevalence, 1.0) * 100));
        theater.AI.GeneralStrategicValue = ClampToInt(std::int64_t{theater.AI.GeneralStrategicValue} *
                                                      Round(prevalence / std::max(1, theater.AI.OwnStrategicValue)));
        theater.AI.OwnStrategicValue = Round(prevalence);
    }
    order.Sort(Descending::Yes, ByValue::Yes);

    std::vector<AI::TPass::TTheater> ordered;
    AI::LogAI({" "});
    for (const auto& [index, prevalence] : order) {
        ordered.push_back({theaters.Get(index), prevalence});
        AI::LogAI({"Theater Prevalences", theaters.Get(index)->Name, "Ordered Value:", prevalence});
    }
    return ordered;
}

/// After a failure the later land theaters are passed over.
void EvaluateTheaters(AI& engine, TFaction& faction) {
    AI::TPass& pass = engine.Pass;
    engine.CalcBaseThreats(faction);
    engine.SpreadThreats(faction);
    engine.AddProgress(5, 10);

    bool sound = true;
    for (const auto& [theater, prevalence] : pass.Theaters) {
        AI::LogAI({" "});
        AI::LogAI({"Evaluating Theater", theater->UID, theater->Name, theater->IsKindZero() ? "(Land)" : "(Nav)"});
        pass.AllOwnPowLand += theater->AI.OwnLandPower;
        pass.AllOppPowLand += theater->AI.OppLandPower;
        pass.AllOwnPowNav += theater->AI.OwnNavalPower;
        pass.AllOppPowNav += theater->AI.OppNavalPower;
        if (sound && theater->IsKindZero()) sound = engine.PrepareLandTheater(faction, *theater);
        engine.MakeNavalValuesMap(faction, *theater);
    }
    for (const auto& [theater, prevalence] : pass.Theaters) AI::CommitNavalValuesMap(faction, *theater);
    faction.UpdateGroupNames();
    engine.UpdateAgents(faction);

    AI::LogAI({" "});
    AI::LogAI({"*** Land Theaters Special Regions ***"});
    for (const auto& [theater, prevalence] : pass.Theaters)
        if (sound && theater->IsKindZero()) sound = engine.CalcMaxRegionsAndDump(faction, *theater);
    AI::LogAI({" "});
}

/// A dump that cannot be written costs nobody his turn.
void WriteDump(const std::string& folder, const TFaction& faction, std::string_view name, std::string_view text) {
    const std::string path = JoinPath(folder, Concat(ToPlainFileName(AI::ReportFileName(faction, name)), ".txt"));
    CreateFolders(folder);
    if (!WriteFileBytes(path, text)) LogMsg({"TAIEngine.InitAndDumpData", "Unable to write", path}, Error);
}

void DumpRegions(const TFaction& faction) {
    constexpr int NameWidth = 40, ColumnWidth = 12;
    std::string text = PadRight("RgnUID - RegionName", NameWidth) +
                       "AISelfVal  - AIOwnVal  - AISelfNav - AIThreat  - AIOwnPower-AIOppPower - AINeed    "
                       "-AIOwnHarbor-AIOppHarbor-LocalRatio-AILocalInt";
    text += CRLF;
    text.reserve(text.size() * (faction.Regions->Count() + 1));
    for (const TRegion* region : *faction.Regions) {
        if (region->GetCmn().IsBlocked()) continue;
        const TRegionAIValues& values = region->AI;
        text += PadRight(Concat(region->UID, ' ', region->Name), NameWidth);
        for (int value : {values.AISelfVal, values.AIOwnVal, values.AISelfNav, values.AIThreat, values.AIOwnPower,
                          values.AIOppPower, values.AINeed, values.AIOwnHarbor, values.AIOppHarbor})
            text += PadRight(std::to_string(value), ColumnWidth);
        text += PadRight(FormatFixed(values.LocalRatio, 2), ColumnWidth);
        text += PadRight(std::to_string(faction.AI.Guide->GetInterest(region->UID)), ColumnWidth);
        text += CRLF;
    }
    WriteDump(AILogsFolder, faction, "DataDump", text);
}

bool Prepare(AI& engine, TFaction& faction) {
    const TStopwatch stopwatch;
    AI::TPass& pass = engine.Pass;
    AI::LogAI({"Entering InitAndDumpData (_IAD_)"});
    for (TArea* area : Areas) area->ResetAIFigures();
    if (!pass.Dormant && !AIInitTheaters(faction)) {
        AI::LogAI({"TAIEngine.InitAndDumpData, Error(s) during theaters initialization"}, AI::ErrorLogLevel());
        return false;
    }
    engine.AddProgress(5, 5);
    faction.AI.Guide->ResetInterestCache();
    CalcTheaterLandRatios(faction);
    if (rulEconomyMode >= RuleMode::Advanced)
        engine.InitializeAdvancedEconomics(faction);
    else
        faction.CalcResourceLevels(StockTarget::Maintain, EcoLog::AI);
    PrepareGroups(faction);
    if (pass.Dormant) return true;

    MarkOpenRegions(faction, pass.AtPeace);
    pass.Theaters = OrderTheaters(faction);
    if (!faction.Groups.IsEmpty()) EvaluateTheaters(engine, faction);
    DumpRegions(faction);
    AI::LogAI({Concat("Ended InitAndDumpData ", faction.GetName()), stopwatch.Milliseconds(), "ms"});
    return true;
}

} // namespace

bool TAIEngine::InitAndDumpData(TFaction& faction) {
    try {
        return Prepare(*this, faction);
    } catch (const std::exception& failure) {
        LogMsg({"TAIEngine.InitAndDumpData", "Exception caught:", failure.what(), faction.UID, faction.GetName()},
               Error);
        return false;
    }
}

void TAIEngine::WriteTheaterMap(const TFaction& faction, const TArea& theater, std::string_view suffix,
                                const Lines& lines) {
    WriteDump(JoinPath(AILogsFolder, "Maps"), faction, Concat(theater.InternalName, suffix), JoinLines(lines));
}
