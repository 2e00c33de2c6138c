// The panels of what can be built, and of the decisions that can be taken in the colonies and against other nations.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "factions/economy/UStockArrival.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFittedText.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPlateList.h"
#include "presentation/parts/UDecisionCards.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UStructureTexts.h"
#include "presentation/parts/UUnitPlates.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"

#include <map>

namespace {

std::string Text(std::string_view key) {
    return GetLocalString(key);
}

/// What is selected stays so while it is listed.
template <class Defs, class Def>
void KeepSelected(const std::vector<int>& rows, const Defs& defs, const Def*& selected) {
    if (selected && Contains(rows, selected->UID)) return;
    selected = rows.empty() ? nullptr : defs.TryGet(rows.front());
}

// --- Buildings

struct TBuildingFilter {
    std::string_view Picture;
    const char* Hint;
    int First, Last; ///< sub-kinds
};

/// By the buttons of the panel.
constexpr TBuildingFilter Filters[] = {
    {"btnflt_all", "strBuildFilterAll", 1, 7},         {"btnflt_agri", "strBuildFilterAgricultural", 1, 1},
    {"btnflt_mine", "strBuildFilterMine", 2, 2},       {"btnflt_indus", "strBuildFilterIndustry", 3, 3},
    {"btnflt_colo", "strBuildFilterColony", 4, 4},     {"btnflt_milit", "strBuildFilterMilitary", 5, 5},
    {"btnflt_various", "strBuildFilterVarious", 6, 7},
};

void AddFilters(TListThings& list, TPlateList& plates) {
    constexpr int firstPlace = 20;
    for (int filter = 0; filter < CountOf(Filters); ++filter) {
        const TPoint place = plates.GetPlace(firstPlace + filter);
        const int uid = GetSlotUID(PanelSlot::BuildFilter, filter);
        const bool isChosen = filter == Screen.Pages.Buildings;
        plates.GetPanel().AddImage(Concat(Filters[filter].Picture, isChosen ? "_on.png" : "_off.png"), place.X, place.Y,
                                   {.HasEvent = true, .UID = uid});
        if (RenderInfos.HoveredUID == uid) ShowDelayedToolTip(list, {Text(Filters[filter].Hint)}, true);
    }
}

/// The places of a family are shared, so one whose own number is reached can be ordered while others leave it theirs.
bool CanOrderMore(const TFaction& player, int building) {
    return player.GetStructuresLeftToBuild(building, HideUnlisted::Yes) > 0 ||
           (player.GetStructurePoolMax(building) > 0 && player.GetFamilyLeftToBuild(building, HideUnlisted::Yes) > 0);
}

/// One of which the last has been ordered keeps its place while the panel is open: another would come under the mouse.
std::vector<int> ListBuildings(const TFaction& player, const std::vector<int>& shown) {
    const TBuildingFilter& filter = Filters[Screen.Pages.Buildings];
    std::vector<int> list;
    for (const TStrucDef* def : StrucDefs)
        if (def->SubKind >= filter.First && def->SubKind <= filter.Last &&
            (Contains(shown, def->UID) || CanOrderMore(player, def->UID)))
            list.push_back(def->UID);
    return list;
}

/// Large worlds have many regions, so they are asked only now and then, and for one card in a frame.
bool HasPlaceFor(const TStrucDef& def, const TFaction& player) {
    constexpr int interval = 20, oldest = 200; // frames
    struct TAnswer {
        int Frame = -oldest;
        bool HasPlace = false;
    };
    static std::map<int, TAnswer> answers;
    static int lastRenewal = 0;
    TAnswer& answer = answers[def.UID];
    const int frame = RenderInfos.FrameCounter, age = std::abs(frame - answer.Frame);
    if (age < interval || (age < oldest && lastRenewal == frame)) return answer.HasPlace;
    lastRenewal = frame;
    answer = {frame, AnyWhere(*player.Regions, [&](const TRegion* view) {
                  return RegionDefs.IsLandRegion(view->UID) &&
                         player.CanBuildStructure(view->UID, def) == BuildCode::Allowed;
              })};
    return answer.HasPlace;
}

Lines DescribeBuilding(const TStrucDef& def, const TFaction& player, bool hasPlace) {
    const std::string dearer = def.CostIncreaseTerrainPerc > 0 ? Concat("\xA7", Text("strStrucDearerInHills")) : "";
    return {Concat(def.Name, "\xA7", def.Text, HintRule(), Text("strStrucConstructionCost"), " ",
                   GoodsInALine(GetBuildingPrice(player, def, NoUID)), dearer, "\xA7", Text("strStrucConstructionTime"),
                   " @", def.Cost.Days, ListGoods(Text("strStrucInputCost"), def.GetInputs()),
                   ListGoods(Text("strStrucOutputCost"), def.GetOutputs()),
                   DescribeEarnings(def.GetInputs(), def.GetOutputs()),
                   ListGoods(Text("strStrucLacksNow"), ListMissingMaterials(player, def, def.GetInputs())), HintRule(),
                   Text(hasPlace ? "strStrucDragProcedure" : "strStrucNowhere"))};
}

void ShowNeededStaff(TPlateList& plates, const TStrucDef& def) {
    using namespace SocialClass;
    std::array<TPlateList::TStaffLine, Count> lines;
    int needed = 0;
    for (int each = Serviles; each <= Aristos; ++each) {
        const bool canWork = each >= Peasants && each <= Middle;
        lines[each].Used = WriteCell(canWork ? def.Population[each] : 0);
        needed += def.Population[each];
    }
    plates.ShowStaff(lines, TPlateList::NobodyYet, needed);
}

} // namespace

void ExportEcoWidgets(TListThings& list) {
    TFaction* player = GameSim->PlayerFaction;
    if (!GameStates.IsInState(stEconomy) || !GameStates.IsBuildingSubMode() || IsHosting() || !player)
        return Screen.Rows.Buildings.clear();
    TPlateList plates(list, "ECONWIN", "TGameSim.ExportEcoWidgets");
    if (!plates.IsShown()) return;
    const TStrucDef*& selected = Screen.Selection.Building;
    std::vector<int>& rows = Screen.Rows.Buildings;
    rows = ListBuildings(*player, rows);
    KeepSelected(rows, StrucDefs, selected);

    plates.SetSign("BuildingMode_Anim.png");
    plates.SetTitle(Concat(Text("strStructureListTitle"), " (", rows.size(), ")"));
    AddFilters(list, plates);
    if (rows.empty()) plates.ShowInsteadOfPlates(Text("strNothingToBuild"));
    plates.ShowRows(CountOf(rows), [&](int row) {
        const TStrucDef& def = *StrucDefs.Get(rows[row]);
        const bool isHovered = TPlateList::IsHovered(row) && Screen.Drag.EltUID == NoUID;
        if (isHovered) selected = &def;
        const int left = player->GetFamilyLeftToBuild(def.UID, HideUnlisted::No);
        const TDoubleList price = GetBuildingPrice(*player, def, NoUID);
        const bool hasPlace = HasPlaceFor(def, *player);
        TGameElt& plate = plates.AddPlate(row, {.EltType = EltType::StructEco,
                                                .Picture = def.PanelImage,
                                                .Name = def.Name,
                                                .NamePlate = std::string(GetOfferPlate(left > 0)),
                                                .Back = player->HasBalanceList(price) ? player->GetColor1() : colSilver,
                                                .IsSelected = &def == selected});
        if (!hasPlace || left <= 0) plates.Dim(plate);
        plates.AddPrice(plate, price, left);
        if (isHovered) ShowDelayedToolTip(list, DescribeBuilding(def, *player, hasPlace), true);
    });
    if (selected) ShowNeededStaff(plates, *selected);
}

// --- Decisions

namespace {

struct TDecisionPanel {
    TGameState State;
    std::string_view Panel;
    const char* Title;
    int Kind;
};

/// The first whose mode is open shows.
constexpr TDecisionPanel DecisionPanels[] = {
    {stColonial, "COLONIALWIN", "strDecisionsTitleColonial", DecisionKind::Colonial},
    {stDiplomacy, "DIPLOWIN", "strDecisionsTitleForeign", DecisionKind::Foreign},
    {stSocial, "SOCIALWIN", "strDecisionsTitleSocial", DecisionKind::Social},
};

/// As with buildings, one that has been used up keeps its place while the panel is open.
std::vector<int> ListDecisions(const TFaction& player, int kind, const std::vector<int>& shown) {
    std::vector<int> list = RgnDecisionDefs.ListOfKind(kind);
    std::erase_if(list,
                  [&](int decision) { return !Contains(shown, decision) && player.GetDecisionsLeft(decision) <= 0; });
    return list;
}

/// The panel of the mode that is open; nothing when it shows no decisions. The new windows have one of their own for
/// those at home.
const TDecisionPanel* FindDecisionPanel() {
    if (!GameStates.IsBuildingSubMode() || IsHosting() || !GameSim->PlayerFaction) return nullptr;
    for (const TDecisionPanel& panel : DecisionPanels)
        if (GameStates.IsInState(panel.State)) return panel.State == stSocial && inoUseNewWindowsCW ? nullptr : &panel;
    return nullptr;
}

/// Those of another mode give way to one for the regions in view.
void KeepDecisionSelected(const std::vector<int>& rows, const TRgnDecisionDef*& selected) {
    if (selected && Contains(rows, selected->UID)) return;
    std::vector<const TRgnDecisionDef*> decisions;
    for (const int uid : rows) decisions.push_back(RgnDecisionDefs.Get(uid));
    selected = FindMostPossible(decisions);
    KeepSelected(rows, RgnDecisionDefs, selected);
}

int CountLines(const std::string& text, std::string_view font, int width) {
    int lines = 0;
    for (const std::string& line : SplitToList(text, BlockDelimiter)) lines += CountOf(WrapSentence(line, font, width));
    return lines;
}

/// The classic interface has a panel with room for details.
void ShowDetail(TListThings& list, const TRgnDecisionDef& def) {
    TFrontEndElt* panel =
        FrontEndUID("DETAILWIN") == NoUID ? nullptr : FrontEnds.GetFEEByUID(FrontEndUID("DETAILWIN"), true);
    const std::string picture = def.GetLargePanelImage();
    if (!panel || !Media || !Media->HasImage(picture)) return;
    // Small, since its plate shows it as well, and some decisions do much.
    constexpr int top = 12, margin = 16, gap = 8, scale = 40, textWidth = 212;
    constexpr int titleWidth = 150, mostLines = 5, mostSmallLines = 9;
    const int width = Media->GetImageWidth(picture) * scale / NaturalSize,
              height = Media->GetImageHeight(picture) * scale / NaturalSize;
    panel->AddImage(picture, margin, top, {.Scale = scale});
    const bool isTitleWide = TextWidthByFont(def.Name, Font::Button) > titleWidth;
    panel->AddFormattedText(def.Name, isTitleWide ? Font::Head : Font::Button, margin + width + gap, top + gap,
                            GiltColor, {.Shadow = true});

    const int count = GameSim->PlayerFaction->GetDecisionsLeft(def.UID);
    const std::string left = FormatLocal(Text(count > 0 ? "strDecisionLeft" : "strDecisionNoneLeft"), {count});
    const std::string effects = def.GetEffectText() + def.GetTribesRisk(),
                      all = Concat(def.Text, BlockDelimiter, effects);
    const bool isLong = CountLines(all, Font::Text, textWidth) > mostLines;
    // What it does matters more than its story, which the hint of its plate tells as well.
    const bool isCrowded = CountLines(Concat(all, BlockDelimiter, left), Font::Small, textWidth) > mostSmallLines;
    AddTextBlock(list, {isCrowded ? "" : def.Text, effects, isLong ? "" : " ", left},
                 {.X = panel->X + margin,
                  .Y = panel->Y + top + height + gap,
                  .Level = panel->Level + 1,
                  .FontID = isLong ? Font::Small : Font::Text,
                  .Color = PanelTextColor,
                  .Room = textWidth});
}

/// Where the panel has room beside its plates. Its story gives way to what it does.
void TellBesidePlates(TListThings& list, const TPlateList& plates, const TRgnDecisionDef& def) {
    constexpr int plateWidth = 104, gap = 24, rim = 16, leastWidth = 240, titleHeight = 32, height = 116;
    TFrontEndElt& panel = plates.GetPanel();
    const TCoo& last = panel.GetCooElt(plates.CountShown() - 1);
    const int left = last.X + plateWidth + gap, room = panel.GetWidth() - rim - left;
    if (room < leastWidth) return;
    panel.AddFormattedText(def.Name, Font::Heading, left, last.Y, GiltColor, {.Shadow = true});
    TZekLabel text;
    text.FontID = Font::Text;
    text.FontColor = PanelTextColor;
    text.MultiLines = true;
    text.Left = panel.X + left;
    text.Top = panel.Y + last.Y + titleHeight;
    text.Width = text.DesignWidth = room;
    const Lines effects = def.GetSummary();
    text.SetCaption(Concat(def.Text, "\xA7", Join(effects, "\xA7")));
    if (def.Text.empty() || text.GetTextHeight() > height) ShowLinesThatFit(text, effects, height);
    text.SetLayer(panel.Level);
    text.Draw(list);
}

/// In words where they fit, if need be without what it yields.
void AddDecisionPrice(const TPlateList& plates, TGameElt& plate, const TRgnDecisionDef& def, int left) {
    for (const WithYield withYield : {WithYield::Yes, WithYield::No})
        if (const Lines price = DescribeDecisionPrice(def, withYield); plates.HasRoomFor(plate, price))
            return plates.AddPrice(plate, price, left);
    plates.AddPrice(plate, CostRecordToResourceList(ListDecisionPrices(def).front()), left);
}

Lines DescribeDecision(const TRgnDecisionDef& def) {
    return {Concat(def.Name, "\xA7\xA7", def.Text, "\xA7\xA7",
                   RenderInfos.Shift || inoUseNewWindowsCW ? def.GetDescription() : Text("strRGDDetailedTooltip"))};
}

} // namespace

void ExportRegionDecisions(TListThings& list) {
    const TDecisionPanel* kind = FindDecisionPanel();
    std::vector<int>& rows = Screen.Rows.Decisions;
    if (!kind) return rows.clear();
    const TFaction* player = GameSim->PlayerFaction;
    TPlateList plates(list, kind->Panel, "TGameSim.ExportRegionDecisions");
    if (!plates.IsShown()) return;
    const TRgnDecisionDef*& selected = Screen.Selection.Decision;
    rows = ListDecisions(*player, kind->Kind, rows);
    KeepDecisionSelected(rows, selected);

    plates.SetTitle(Concat(Text(kind->Title), " (", rows.size(), ")"));
    if (selected) ShowDetail(list, *selected);
    plates.ShowRows(CountOf(rows), [&](int row) {
        const TRgnDecisionDef& def = *RgnDecisionDefs.Get(rows[row]);
        const bool isHovered = TPlateList::IsHovered(row) && Screen.Drag.EltUID == NoUID;
        if (isHovered) selected = &def;
        const int left = player->GetDecisionsLeft(def.UID);
        TGameElt& plate = plates.AddPlate(row, {.EltType = EltType::RegionDecision,
                                                .Picture = def.ImagePanel,
                                                .Name = def.ShortName,
                                                .NamePlate = std::string(GetOfferPlate(left > 0)),
                                                .Back = player->GetColor1(),
                                                .IsSelected = &def == selected});
        if (left <= 0) plates.Dim(plate);
        AddDecisionPrice(plates, plate, def, left);
        if (isHovered) ShowDelayedToolTip(list, DescribeDecision(def), true);
    });
    if (selected && inoUseNewWindowsCW) TellBesidePlates(list, plates, *selected);
}
