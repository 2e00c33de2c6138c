// Carrying out the nation's orders for a region, by whatever they are given: a drop, a click or a window.
#include "commands/nation/URegionOrders.h"

#include "commands/UAfterOrder.h"
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/nation/UShortfall.h"
#include "commands/nation/UStructureCommands.h"
#include "factions/military/URecruitRefusals.h"
#include "factions/politics/UDecisionRefusals.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

void Say(std::string_view key) {
    ShowNotice(GetLocalString(key));
}

void UpdateAfterPlan(int region) {
    GameSim->Regions->Update(region);
    UpdateAfterOrder();
}

bool HasVehiclesOrGuns(const TUnitDef& def) {
    const TModel* model = def.GetFirstModel();
    return model && model->Family >= Family::LightVehicle && model->Family <= Family::ArmoredTrain;
}

std::string_view GetRecruitSound(const TUnitDef& def) {
    if (def.GetKind() == ForceKind::Naval) return "$sndShipRecruit";
    if (def.GetClass() == ModelClass::Air) return "$sndAirRecruit";
    return HasVehiclesOrGuns(def) ? "$sndGunRecruit" : "$sndSoldierRecruit";
}

void TellOfOrder(const TUnitDef& def, int region, int gathersIn) {
    if (gathersIn == NoUID || gathersIn == region) return Say("strGUI_RP_NewUnitOrdered");
    SetStatusMessage(FormatLocal(GetLocalString("strGUI_RP_SendingUnit"),
                                 {def.Name, RegionDefs.Get(region)->Name, RegionDefs.Get(gathersIn)->Name}),
                     6000);
}

} // namespace

bool OrderUnit(int unitDefUID, int region, int gathersIn) {
    const TUnitDef& def = *UnitDefs.Get(unitDefUID);
    TFaction& player = *GameSim->PlayerFaction;
    if (const int refusal = player.CanRecruitUnitIn(region, def.UID); refusal != RecruitRefusal::None) {
        ShowNotice(DescribeRefusal(player, region, def, refusal));
        return false;
    }
    if (const TCosts price = player.GetUnitDefCost(def.UID); !player.HasResourcesFor(price)) {
        RefuseToPay(GetLocalString("strNotEnoughAssetsUnits"), price);
        return true;
    }
    TGroup* group = player.CreateGroupWithUnit(region, def.UID, MarkUnit::Yes, FreshUnit::Yes);
    if (!group) return false;
    if (gathersIn != region) group->DelayedMoveTarget = gathersIn;
    player.RefreshUnitDefCounts();
    UpdateAfterPlan(region);
    TellOfOrder(def, region, gathersIn);
    if (!inoUseNewWindowsCW) SetSelGroup(group);
    Display().PlaySound(GetRecruitSound(def));
    return true;
}

bool CancelRecruit(TGroup* group) {
    TFaction* player = GameSim->PlayerFaction;
    if (IsHosting() || !group || !player || group->GetFaction() != player || !group->AllUnitsHaveValue()) return false;
    if (GetSelGroup() == group) SetSelGroup(nullptr);
    player->KillGroup(*group, KillWhen::Always);
    player->RefreshUnitDefCounts(); // they can be raised again
    UpdateAfterOrder();
    Display().PlaySound("$sndSoldierRecruit");
    SetStatusMessage(GetLocalString("strGUI_RP_NewUnitCancelled"));
    return true;
}

bool OrderStructure(int strucDefUID, int region) {
    const TStrucDef& def = *StrucDefs.Get(strucDefUID);
    TFaction& player = *GameSim->PlayerFaction;
    if (!EditorMode && !player.IsRegionKnown(region)) {
        Say("strNoStrucInUnknown");
        return false;
    }
    if (const BuildCode refusal = player.CanBuildStructure(region, def); refusal != BuildCode::Allowed) {
        SetStatusMessage(IsOrdered(def, region)
                             ? GetOrderedText()
                             : Concat(def.Name, ": ", TGameSim::GetStrucBuildCondText(def, region, refusal)),
                         3000);
        return false;
    }
    player.RecountStructures();
    const auto getPrice = [&](int site) { return player.GetStructureCost(def.UID, site, CountNewOne::Yes); };
    if (const TCosts price = getPrice(region); !EditorMode && !player.HasResourcesFor(price)) {
        const bool isDueToTerrain = player.HasResourcesFor(getPrice(NoUID));
        RefuseToPay(GetLocalString(isDueToTerrain ? "strNotEnoughAssetStrucTerrain" : "strNotEnoughAssetStruc"), price);
        return true;
    }
    constexpr int notBegun = 0, finished = 100;
    TStructure* structure = player.BuildStructure(def.UID, region, GenName, BuildEffects::Skip, CheckFirst::No,
                                                  EditorMode ? finished : notBegun, 1);
    if (!structure) return false;
    SelectStructure(*structure);
    UpdateAfterPlan(region);
    SetStatusMessage(FormatLocal(GetLocalString("strStrucOrdered"), {def.Name, RegionDefs.Get(region)->Name}));
    Display().PlaySound("$sndConstruc");
    return true;
}

bool OrderDecision(int decisionUID, int region) {
    TFaction& player = *GameSim->PlayerFaction;
    const TRgnDecisionDef& def = *RgnDecisionDefs.Get(decisionUID);
    if (const DecisionCode refusal = CheckDecision(def, region); refusal != DecisionCode::Valid) {
        SetStatusMessage(IsOrdered(def, region) ? GetOrderedText() : DescribeDecisionCode(def, region, refusal), 3000);
        return false;
    }
    if (!player.AddTakenDecision(region, decisionUID, GameSim->CurrentTurn)) {
        Say("strNoDropDecision");
        return true;
    }
    UpdateAfterPlan(region);
    Display().PlaySound(def.GetRandomSound());
    Say("strGUI_RGDP_NewRGDOrdered");
    return true;
}

bool IsOrdered(const TStrucDef& def, int region) {
    return std::ranges::any_of(GameSim->Regions->GetItem(region).Structures, [&](const TStructure* structure) {
        return structure->Faction == GameSim->PlayerFaction && structure->IsNotStarted() &&
               structure->DefUID == def.UID;
    });
}

bool IsOrdered(const TRgnDecisionDef& def, int region) {
    return GameSim->PlayerFaction->GetTakenDecisionTurn(region, def.UID) == GameSim->CurrentTurn;
}

std::string GetOrderedText() {
    return GetLocalString("strMapKeyOrdered");
}

DecisionCode CheckDecision(const TRgnDecisionDef& decision, int region) {
    const TFaction& player = *GameSim->PlayerFaction;
    if (player.GetDecisionsLeft(decision.UID) <= 0) return DecisionCode::NoneLeft;
    return player.CanTakeRegionDecision(region, decision.UID, GameSim->CurrentTurn, DecisionCheck::NewRequest);
}

std::string DescribeDecisionCode(const TRgnDecisionDef& decision, int region, DecisionCode code) {
    const auto [key, details] = GetRefusalText(*GameSim->PlayerFaction, region, decision, code);
    const std::string text = FormatLocal(GetLocalString(key), {decision.Name, details[0], details[1]});
    if (code != DecisionCode::CannotPay) return text;
    const std::string shortfall = DescribeShortfall(GameSim->PlayerFaction->GetDecisionInputCost(region, decision.UID));
    return shortfall.empty() ? text : Concat(text, " ", shortfall);
}
