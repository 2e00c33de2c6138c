// The colonial turn: statuses, the prestige of spheres of influence, upkeep, and the work of colonial structures.
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "foundation/UProfiler.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UMerchandise.h"

namespace {

void AwardColonialPrestige() {
    const TFaction* leader = nullptr;
    int sum = 0, count = 0;
    for (TFaction* faction : *GameSim->Factions) {
        const int prestige = faction->IsTribal() ? 0 : faction->GetColonialVPGain();
        faction->Diplomacy.ColonialValue = prestige;
        if (prestige == 0) continue;
        sum += prestige;
        ++count;
        if (!leader || prestige > leader->Diplomacy.ColonialValue) leader = faction;
    }
    for (TFaction* faction : *GameSim->Factions) {
        const int prestige = faction->Diplomacy.ColonialValue;
        if (prestige == 0) continue;
        faction->SetVP(faction->GetVP() + prestige);
        faction->History->Record(Stat::VPColonies, prestige);
        TellOfDiplomacy(*faction, prestige > 0 ? News::InfluenceGainsPrestige : News::InfluenceLosesPrestige,
                        {Concat(prestige), leader->GetName(), Concat(sum / count)});
    }
}

void PayColonialUpkeep() {
    for (const auto& [factionUID, hundredths] : GameSim->Colonies->CalcColonialUpkeep(nullptr, NoUID)) {
        TFaction& faction = Need(GameSim->Factions->GetFactionByUID(factionUID), "colonial power");
        const int paid = RandomRound(hundredths / 100.0);
        faction.SetMoney(faction.GetMoney() - paid);
        TellOfDiplomacy(faction, News::ColoniesPaid, {Concat(paid)});
    }
}

void SpreadControl(const TStructure& structure, TRegion& view) {
    const TStrucDef& def = structure.GetDef();
    const int before = view.ColonialCP;
    if (def.ColCPChgTurn <= 0 || before + def.ColCPChgTurn >= def.ColCPChgCap || !RollChance(def.ColCPChgTurn) ||
        !GameSim->Regions->IsColonialRegion(view.UID))
        return;
    view.SetColonialCP(before + def.ColCPChgTurn);
    GameSim->Regions->Update(view.UID);
    if (view.ColonialCP > before)
        view.GetFaction().Events->AddMessage(News::HoldStrengthened, view.UID, {structure.Name, view.Name});
}

void ExtractResource(const TStructure& structure, const TRegion& view) {
    TFaction& owner = view.GetFaction();
    const TRegion* capital = owner.Territory.CapitalRegion;
    if (!RollChance(structure.GetDef().ColTradePost) || !capital) return;
    const TMerchandise* resource = Merchandises.TryGet(GameSim->Regions->GetRandomFoundResource(view.UID));
    if (!resource) return;
    owner.ChangeResource(resource->UID, 1);
    owner.Events->AddMessage(News::CargoFromColony, view.UID,
                             {structure.Name, view.Name, resource->Name, capital->Name});
}

void WorkColonialStructures() {
    for (const TRegionCmn* region : *GameSim->Regions)
        for (const TStructure* structure : region->Structures.Snapshot()) {
            TRegion* view = structure->GetRegion();
            if (!view || !structure->IsBuilt()) continue;
            SpreadControl(*structure, *view);
            ExtractResource(*structure, *view);
        }
}

} // namespace

bool THost::CheckColonialChanges() {
    if (rulColonialMode != RuleMode::Advanced) return true;
    return TimedPhase("CheckColonialChanges", [] {
        GameSim->Colonies->SetColonyStatus(NoUID, RivalDecay::Yes);
        AwardColonialPrestige();
        PayColonialUpkeep();
        GameSim->Colonies->CheckSOIImprovements();
        WorkColonialStructures();
    });
}
