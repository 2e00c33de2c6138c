// The classic panel of the units that can be raised: filtered by kind and by nation, and dragged onto the map.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "foundation/display/UFontNames.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/classic/UPlateList.h"
#include "presentation/classic/UUnitDetail.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/URecruits.h"
#include "presentation/parts/UUnitPlates.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

enum Place { StaffSign = 19, KindName = 46, FirstKind = 50, FirstNation = 57 };

/// The panel has room for the names of the kinds, beside smaller buttons.
bool HasKindNames(const TPanelView& panel) {
    return panel.Place(KindName) != TPoint{};
}

std::string GetButtonEnd(const TPanelView& panel) {
    return HasKindNames(panel) ? "_small.png" : ".png";
}

void AddButton(const TPanelView& panel, int place, int uid, const std::string& picture, const std::string& hint) {
    panel.AddPicture(picture, place, uid);
    panel.AddHint(uid, {hint});
}

void AddKinds(const TPanelView& panel) {
    for (int kind = 0; kind < TroopFilterCount; ++kind) {
        const bool isChosen = kind == Screen.Pages.RecruitKind;
        const int uid = GetSlotUID(PanelSlot::RecruitFilter, kind);
        const std::string name = GetLocalString(TroopFilters[kind].Hint);
        AddButton(panel, FirstKind + kind, uid,
                  Concat(TroopFilters[kind].Picture, isChosen ? "_on" : "_off", GetButtonEnd(panel)), name);
        if (HasKindNames(panel))
            panel.AddClickedText(name, Font::Small, panel.Place(FirstKind + kind) + panel.Place(KindName),
                                 isChosen ? GiltColor : PanelTextColor, uid);
    }
}

/// All, the player's own, then each other nation that units come from.
Lines ListNations(const std::vector<TRecruit>& recruits, const TFaction& player) {
    Lines nations{"", player.GetTag()};
    const auto firstOther = nations.size();
    for (const TRecruit& recruit : recruits)
        if (!Contains(nations, recruit.Def->NationTag)) nations.push_back(recruit.Def->NationTag);
    std::sort(nations.begin() + firstOther, nations.end()); // not by the prices of what is left
    if (CountOf(nations) > inoMaxSubFactionFilterNumber) nations.resize(std::max(inoMaxSubFactionFilterNumber, 1));
    return nations;
}

void AddNations(const TPanelView& panel, const Lines& nations, const std::string& chosen) {
    for (int index = 0; index < CountOf(nations); ++index) {
        const std::string& tag = nations[index];
        const TFactionDef* nation = FactionDefs.GetByTag(tag);
        const bool isChosen = tag == chosen;
        AddButton(panel, FirstNation + index, GetSlotUID(PanelSlot::RecruitNation, index),
                  (tag.empty() ? Concat("btnnatflt_all", isChosen ? "_on" : "_off")
                               : Concat("Filter_", tag, isChosen ? "_ON" : "_OFF")) +
                      GetButtonEnd(panel),
                  nation ? nation->Name : GetLocalString("strRecFilterAllFactions"));
    }
}

bool CanBeRaised(const TRecruit& recruit) {
    return recruit.Left > 0;
}

/// Those of the chosen kind and nation. One of them is always selected.
std::vector<TRecruit> ChooseRecruits(std::vector<TRecruit> recruits, const std::string& nation) {
    std::erase_if(recruits, [&](const TRecruit& recruit) {
        return !TroopFilters[Screen.Pages.RecruitKind].Passes(*recruit.Def) ||
               (!nation.empty() && recruit.Def->NationTag != nation);
    });
    const TUnitDef*& selected = Screen.Selection.Recruit;
    if (std::ranges::find(recruits, selected, &TRecruit::Def) == recruits.end()) {
        const auto raisable = std::ranges::find_if(recruits, CanBeRaised);
        selected = recruits.empty() ? nullptr : (raisable == recruits.end() ? recruits.begin() : raisable)->Def;
    }
    std::vector<int>& rows = Screen.Rows.Recruits;
    rows.clear();
    for (const TRecruit& recruit : recruits) rows.push_back(recruit.Def->UID);
    return recruits;
}

void AddRecruit(const TPanelView& panel, TPlateList& plates, int row, const TRecruit& recruit) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TUnitDef& def = *recruit.Def;
    const bool isAffordable = player.HasResourcesFor(player.GetUnitDefCost(def.UID));
    TGameElt& plate =
        plates.AddPlate(row, {.EltType = EltType::UnitDef,
                              .Picture = GetPlatePicture(def),
                              .Name = def.Name,
                              .NamePlate = std::string(GetOfferPlate(isAffordable && CanBeRaised(recruit))),
                              .Back = GetPlateColor(def, player),
                              .IsSelected = &def == Screen.Selection.Recruit});
    if (!CanBeRaised(recruit)) plates.Dim(plate);
    const TPoint sign = plates.GetPlace(StaffSign);
    plate.AddSprite(sign.X, sign.Y, GetNATOImage(def));
    plates.AddFigure(plate, std::to_string(def.GetPowerValue()));
    plates.AddCountBadge(plate, recruit.Left);
    if (TPlateList::IsHovered(row) && Screen.Drag.EltUID == NoUID)
        panel.AddHint(GetSlotUID(PanelSlot::ListRow, row), {DescribeRecruit(def, player)});
}

} // namespace

void ExportMilSubMode_Recruit(TListThings& list) {
    const TFaction* player = GameSim->PlayerFaction;
    if (inoUseNewWindowsCW || !GameStates.IsInState(stMilitary) || !GameStates.IsBuildingSubMode() || IsHosting() ||
        !player)
        return Screen.Rows.Recruits.clear();
    TPlateList plates(list, "STACKWIN", "TGameSim.ExportMilSubMode_Recruit");
    const auto panel = TPanelView::Find(list, "STACKWIN");
    if (!plates.IsShown() || !panel) return;

    std::vector<TRecruit> recruits = ListRecruits(*player);
    AddKindsAtTheirLimit(recruits, *player);
    Lines& nations = Screen.Rows.Nations = ListNations(recruits, *player);
    const std::string nation = Contains(nations, Screen.Pages.RecruitNation) ? Screen.Pages.RecruitNation : "";
    AddKinds(*panel);
    AddNations(*panel, nations, nation);

    recruits = ChooseRecruits(std::move(recruits), nation);
    panel->AddText(Concat(GetLocalString("strListAvailableUnits"), " (", std::ranges::count_if(recruits, CanBeRaised),
                          ")  ", GetLocalString("strRecruitByDragging")),
                   Font::Button, panel->Place(0), PanelTextColor, {.Shadow = true});
    plates.ShowRows(CountOf(recruits), [&](int row) { AddRecruit(*panel, plates, row, recruits[row]); });
    if (const TUnitDef* selected = Screen.Selection.Recruit) ExportUnitDefDetail(list, *selected);
}
