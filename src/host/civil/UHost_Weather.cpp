// The weather of the new turn, and the hazards that strike: storms and epidemics.
#include "foundation/texts/ULocalize.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UMapAleaDef.h"
#include "world/map/UArea.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

namespace {

/// Structures such as hospitals keep a hazard from the regions around them, or bring it there.
void ChooseExposedRegions(TMapAlea& hazard, const TMapAleaDef& def, const TArea* area) {
    const TFaction* faction = hazard.GetOwnFaction();
    for (const TRegionCmn* region : *GameSim->Regions) {
        if (area && !area->ContainsRegion(region->UID)) continue;
        const int sum = GameSim->Regions->GetStructureAttributeInRange(region->UID, def.LocalEnable_Attrib, faction,
                                                                       faction ? Relation::Self : Relation::Any,
                                                                       def.LocalEnable_Range);
        hazard.SetEnabledIn(region->UID, sum >= def.LocalEnable_MinAttrib && sum <= def.LocalEnable_MaxAttrib);
    }
}

void RollHazard(TMapAlea& hazard) {
    const bool everywhere = hazard.AreaUID == TMapAlea::Everywhere;
    if (!everywhere && !Areas.IsArea(hazard.AreaUID))
        return LogMsg({"CheckMapAleas", "Wrong Area UID", hazard.AreaUID}, Error);
    const TMapAleaDef* def = hazard.GetDef();
    const TArea* area = everywhere ? nullptr : Areas.Get(hazard.AreaUID);
    if (def && !def->LocalEnable_Attrib.empty()) ChooseExposedRegions(hazard, *def, area);
    const auto isThreatened = [&](const TRegionCmn& region) { return hazard.Threatens(region.UID); };
    hazard.SetActive(def && def->IsInSeason(GameSim->CurrentTurn) && RollChance(def->TurnProba) &&
                     AnyWhere(*GameSim->Regions, isThreatened));
    if (!hazard.Active) return;

    if (def->Effect_AreaDesc.size() > NullText.size())
        TGameEvents::AddMessageToAll(def->Effect_AreaDesc, area && !area->IsEmpty() ? area->front() : NoUID,
                                     MessageCategory::None, {area ? area->Name : GetLocalString("strWholeWorld")});
    hazard.ApplyEffects();
}

} // namespace

bool THost::CalcWeatherPatterns() {
    if (GameSim->CurrentTurn % std::max(1, rulSupplyFrequency) != 0) return true;
    return Phase("CalcWeatherPatterns", [] { GameSim->Weather->Roll(GameSim->CurrentTurn); });
}

bool THost::CheckMapAleas() {
    const TMapAleas& hazards = *GameSim->MapAleas;
    const char* ending = hazards.IsEmpty() ? "CheckMapAleas - none defined." : "CheckMapAleas";
    return NamedPhase({"CheckMapAleas", "CheckMapAleas", ending}, [&] {
        for (TMapAlea* hazard : hazards.Snapshot())
            if (hazards.IndexOf(hazard) >= 0) RollHazard(*hazard); // the script of one may remove another
    });
}
