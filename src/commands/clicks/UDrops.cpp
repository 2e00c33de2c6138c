// What can be dragged, and orders to raise units, to build, and to take regional decisions, by dropping them on a
// region.
#include "commands/clicks/UDrops.h"

#include "commands/UAfterOrder.h"
#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/nation/UShortfall.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/military/URecruitRefusals.h"
#include "factions/politics/UDecisionRefusals.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// What is dropped, and where.
struct TPlan {
    int DefUID;
    int Region;
    TFaction& Player;
};

void Say(std::string_view key) {
    ShowNotice(GetLocalString(key));
}

void UpdateAfterPlan(int region) {
    GameSim->Regions->Update(region);
    UpdateAfterOrder();
}

// --- Recruits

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

bool DropUnitDef(const TPlan& plan) {
    return OrderUnit(plan.DefUID, plan.Region);
}

// --- Structures

bool DropStructure(const TPlan& plan) {
    const TStrucDef& def = *StrucDefs.Get(plan.DefUID);
    TFaction& player = plan.Player;
    if (!EditorMode && !player.IsRegionKnown(plan.Region)) {
        Say("strNoStrucInUnknown");
        return false;
    }
    if (const BuildCode refusal = player.CanBuildStructure(plan.Region, def); refusal != BuildCode::Allowed) {
        SetStatusMessage(IsOrdered(def, plan.Region)
                             ? GetOrderedText()
                             : Concat(def.Name, ": ", TGameSim::GetStrucBuildCondText(def, plan.Region, refusal)),
                         3000);
        return false;
    }
    player.RecountStructures();
    const auto getPrice = [&](int region) { return player.GetStructureCost(def.UID, region, CountNewOne::Yes); };
    if (const TCosts price = getPrice(plan.Region); !EditorMode && !player.HasResourcesFor(price)) {
        const bool isDueToTerrain = player.HasResourcesFor(getPrice(NoUID));
        RefuseToPay(GetLocalString(isDueToTerrain ? "strNotEnoughAssetStrucTerrain" : "strNotEnoughAssetStruc"), price);
        return true;
    }
    constexpr int notBegun = 0, finished = 100;
    TStructure* structure = player.BuildStructure(def.UID, plan.Region, GenName, BuildEffects::Skip, CheckFirst::No,
                                                  EditorMode ? finished : notBegun, 1);
    if (!structure) return false;
    SelectStructure(*structure);
    UpdateAfterPlan(plan.Region);
    SetStatusMessage(FormatLocal(GetLocalString("strStrucOrdered"), {def.Name, RegionDefs.Get(plan.Region)->Name}));
    Display().PlaySound("$sndConstruc");
    return true;
}

// --- Regional decisions

bool DropDecision(const TPlan& plan) {
    TFaction& player = plan.Player;
    const TRgnDecisionDef& def = *RgnDecisionDefs.Get(plan.DefUID);
    if (const DecisionCode refusal = CheckDecision(def, plan.Region); refusal != DecisionCode::Valid) {
        SetStatusMessage(
            IsOrdered(def, plan.Region) ? GetOrderedText() : DescribeDecisionCode(def, plan.Region, refusal), 3000);
        return false;
    }
    if (!player.AddTakenDecision(plan.Region, plan.DefUID, GameSim->CurrentTurn)) {
        Say("strNoDropDecision");
        return true;
    }
    UpdateAfterPlan(plan.Region);
    Display().PlaySound(def.GetRandomSound());
    Say("strGUI_RGDP_NewRGDOrdered");
    return true;
}

// --- The table

struct TPlanRow {
    std::string_view EltType;
    const char* Operation; ///< for the log
    const char* Thing;
    std::vector<int> TPanelRows::* Rows;
    bool (*IsDef)(int uid);
    bool (*Drop)(const TPlan&);
};

constexpr TPlanRow PlanRows[] = {
    {EltType::UnitDef, "TGameSim.DropUnit", "Widget unit of UID", &TPanelRows::Recruits,
     [](int uid) { return UnitDefs.TryGet(uid) != nullptr; }, DropUnitDef},
    {EltType::StructEco, "TGameSim.DropStruc", "Widget structure of UID", &TPanelRows::Buildings,
     [](int uid) { return StrucDefs.TryGet(uid) != nullptr; }, DropStructure},
    {EltType::RegionDecision, "TGameSim.DropDecision", "Widget Decision of UID", &TPanelRows::Decisions,
     [](int uid) { return RgnDecisionDefs.TryGet(uid) != nullptr; }, DropDecision},
};

const TPlanRow* FindPlanRow(const TGameElt& card) {
    const auto* kind = std::ranges::find(PlanRows, std::string_view(card.EltType), &TPlanRow::EltType);
    return kind == std::end(PlanRows) ? nullptr : kind;
}

bool DropPlan(const TPlanRow& kind, const TGameElt& dropped, const TThing& target) {
    const int region = Screen.Mouse.HoveredRegion;
    const int uid = GetDefOfCard(dropped);
    if (IsHosting() || !GameSim->PlayerFaction || uid == NoUID) return false;
    if (region == NoUID || (target.UID != MainMapUID && target.FrontEndUID != MainMapUID)) {
        ExplainWhereToDrop(dropped, &target);
        return false;
    }
    if (!kind.IsDef(uid)) {
        LogMsg({kind.Operation, kind.Thing, uid, "was not found"}, Critical);
        return false;
    }
    return kind.Drop({uid, region, *GameSim->PlayerFaction});
}

} // namespace

bool CanDragGameElt(const TGameElt& elt) {
    constexpr std::string_view Draggable[] = {EltType::Group, EltType::Unit, EltType::UnitDef, EltType::RegionDecision,
                                              EltType::StructEco};
    if (!Contains(Draggable, elt.EltType)) return false;
    // The panels of recruits and decisions open in every mode.
    if (elt.EltType == EltType::UnitDef || elt.EltType == EltType::RegionDecision) return true;
    if (GameStates.IsInState(stEconomy) && !GameStates.IsBuildingSubMode()) return false;
    if (elt.EltType == EltType::StructEco) return elt.Supar == NoUID; // otherwise it stands on the map already
    // The forces of allies are only looked at.
    const int owner = elt.EltType == EltType::Group ? elt.Parent : elt.Supar;
    if (!GameSim->PlayerFaction || owner != GameSim->PlayerFaction->UID) return false;
    if (elt.EltType == EltType::Group) return true;
    const TUnit* unit = GetUnitFromGME(elt);
    const TGroup* group = unit ? unit->GetParentGroup() : nullptr;
    return group && group->Count() > 1;
}

/// The rows of the classic panels have UIDs of their own; elsewhere a card has that of its definition.
int GetDefOfCard(const TGameElt& card) {
    const TPlanRow* kind = FindPlanRow(card);
    const int row = IndexOfSlot(PanelSlot::ListRow, card.UID);
    if (!kind || row < 0) return card.UID;
    const std::vector<int>& rows = Screen.Rows.*kind->Rows;
    return IsIndexOf(row, rows) ? rows[row] : NoUID;
}

bool DropGameObject(const TGameElt& dropped, const TThing& target) {
    return Guarded({"TGameSim.DropGameObject", Critical}, false, [&] {
        if (dropped.EltType == EltType::Group || dropped.EltType == EltType::Unit) {
            DropForce(dropped, target);
            return false;
        }
        if (const TPlanRow* kind = FindPlanRow(dropped)) return DropPlan(*kind, dropped, target);
        LogMsg({"TGameSim.DropGameObject", "Unknown game object - no drop"}, Warning);
        return false;
    });
}

void ExplainWhereToDrop(const TGameElt& dropped, const TThing* target) {
    const int home = dropped.FrontEndUID;
    const bool isHome = target && home != NoUID && (target->UID == home || target->FrontEndUID == home);
    if (isHome && home != MainMapUID) return;
    const bool isForce = dropped.EltType == EltType::Group || dropped.EltType == EltType::Unit;
    ShowNotice(isForce ? strDropOnMapOnly : GetLocalString("strDropCardOnMap"));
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
