// The scripts of regional decisions, map hazards, structures, researches and treaties.
#include "world/UTriggeredScript.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "rules/UMapAleaDef.h"
#include "rules/URegionDecisionsDef.h"
#include "script/UScriptEngine.h"
#include "world/views/URegion.h"

bool RunTriggeredScript(const TScriptTrigger& trigger) {
    const std::string& tag = trigger.Faction.GetTag();
    std::vector<TSubScript::Replacement> replacements{{"*FacTag*", tag}, {"XXX", tag}};
    if (trigger.Partner) replacements.push_back({"YYY", trigger.Partner->GetTag()});
    return TScriptEngine::TriggerEvent({
        .FileName = std::string(trigger.FileName),
        .EventName = std::string(trigger.EventName),
        .ReportPath = JoinPath(ResSctReportFile, ToPlainFileName(Concat(tag, "_", StripAccents(trigger.Source)))),
        .Replacements = std::move(replacements),
        .Faction = &trigger.Faction,
        .Region = trigger.Faction.Regions->Fetch(trigger.RegionUID),
        .Group = trigger.Group,
    });
}

bool TRgnDecisionDef::TriggerScript(std::string_view scriptFile, std::string_view eventName, int regionUID,
                                    TFaction& faction) const {
    return Guarded("TRgnDecisionDef.TriggerScript", false,
                   [&] { return RunTriggeredScript({scriptFile, eventName, Name, faction, regionUID}); });
}

TFaction* TMapAleaDef::GetOwnFaction() const {
    return Effect_OwnFaction.empty() ? nullptr : GameSim->Factions->GetFactionByTag(Effect_OwnFaction);
}

bool TMapAleaDef::TriggerScript(int regionUID, TGroup& group) const {
    return Guarded("TRgnDecisionDef.TriggerScript", false, [&] {
        TFaction* own = GetOwnFaction();
        TFaction& faction = Need(own ? own : group.GetFaction(), "faction");
        return RunTriggeredScript({Effect_ScriptFileName, Effect_ScriptName, Name, faction, regionUID, &group});
    });
}
