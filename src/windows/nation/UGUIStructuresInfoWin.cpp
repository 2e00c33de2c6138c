// Filling the page about production sites, and its orders.
#include "windows/nation/UGUIStructuresInfoWin.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/nation/UStructureCommands.h"
#include "drawing/UPalette.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UStockArrival.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/files/UFileNames.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "presentation/parts/UStructureTexts.h"
#include "rules/UMerchandise.h"
#include "rules/UStrucDef.h"
#include "windows/nation/UNationWidgets.h"
#include "world/structures/UStructures.h"
#include "world/views/URegion.h"

namespace {

constexpr int VisibleSites = 13, FilterPlaces = 40, GoodPlaces = 7, ScrollStep = 2;

/// The goods that the nation's sites use or make, in the order of all.
std::vector<int> ListGoodsOfSites() {
    std::set<int> used;
    for (const TStructure* site : GameSim->PlayerFaction->ListStructures())
        if (site->GetKind() == StrucKind::ProdSite)
            for (const TDoubleList& goods : {site->GetDef().GetInputs(), site->GetDef().GetOutputs()})
                for (const auto& [uid, amount] : goods) used.insert(uid);
    std::vector<int> shown;
    for (const TMerchandise* good : Merchandises)
        if (used.contains(good->UID) && (good->CanTrade || good->HasAttribute("*AddToGUIStructures*")))
            shown.push_back(good->UID);
    return shown;
}

void SetTick(TZekGraphicButton* button, bool isOn) {
    if (button) button->SetAllImages(isOn ? "structure_filter_tick_ON.png" : "structure_filter_tick_OFF.png");
}

const char* ExplainIdleness(Obstacle obstacle) {
    switch (obstacle) {
    case Obstacle::Besieged: return "strWorksBesieged";
    case Obstacle::Strike: return "strStrucNoReactivateStrike";
    case Obstacle::CutOff: return "strWorksCutOff";
    case Obstacle::Remote: return "strWorksRemote";
    case Obstacle::NoRights: return "strWorksNoRights";
    case Obstacle::NoResource: return "strWorksNoResource";
    case Obstacle::NoWorkers: return "strWorksNoWorkers";
    case Obstacle::TornRailway: return "strWorksTornRailway";
    case Obstacle::NoYield: return "strWorksNoYield";
    default: return "strWorksIdleHint";
    }
}

/// Without the ground of its card, where there is such a picture of it.
void ShowSite(TZekImage& image, const TStructure& structure) {
    constexpr int reduced = 29; // in percent
    const std::string card = FormatLocal(structure.GetDef().PanelImage, {GameSim->PlayerFaction->GetFacStyle()});
    const std::string small = Concat(StripLastExtension(card), "_Small.png");
    const bool hasSmall = Display().ImageSize(small).has_value();
    image.ScalePercent = hasSmall ? NaturalSize : reduced;
    image.SetImage(hasSmall ? small : card);
}

} // namespace

void TGUIStructuresInfoWin::Init() {
    BindScrolling(ScrollStep);
    for (const std::string_view button : {"butFilterInput", "butFilterOutput"})
        OnChoice(button, [this] { ByInput = !ByInput; });
    for (const auto& [button, selected] : {std::pair("butSelectAll", true), {"butSelectNone", false}})
        OnChoice(button, [this, selected = selected] { SelectAll(selected); });

    LetMouseThrough(*Root, {".imgMer", ".lbMer"});
    Filtered = ListGoodsOfSites();
    SelectAll(true);
    SpreadFilters();
    for (int place = 0; place < FilterPlaces; ++place) {
        auto* button = Find<TZekGraphicButton>(Concat("botMer", place + 1), Missing::Ignore);
        if (!button) break;
        const bool isUsed = place < CountOf(Filtered);
        button->Show(isUsed);
        for (std::string_view part : {"imgMer", "lbMer"}) SetVisible(Concat(part, place + 1), isUsed);
        if (!isUsed) continue;
        const TMerchandise& good = *Merchandises.Get(Filtered[place]);
        SetImage(Concat("imgMer", place + 1), good.ImageSmall);
        if (auto* name = Find<TZekLabel>(Concat("lbMer", place + 1)))
            name->SetCaption(ShortenName(GetLocalString(good.DisplayName), name->FontID, name->DesignWidth));
        button->Tag = Filtered[place];
        button->SetHint(
            FormatLocal(GetLocalString("strStructuresInfoFilterIcons"), {GetLocalString(good.DisplayName)}));
        OnClick(*button, [this, uid = Filtered[place]] {
            if (Selected.erase(uid) == 0) Selected.insert(uid);
            PlayTick();
            Update();
        });
    }
}

/// Few goods share the width of their rows.
void TGUIStructuresInfoWin::SpreadFilters() const {
    constexpr int rows = 3, fewest = 5, most = 7, gap = 2;
    const auto* first = Find("botMer1");
    if (!first) return;
    const int columns = std::clamp((CountOf(Filtered) + rows - 1) / rows, fewest, most);
    const int width = (first->Width + gap) * most / columns, height = first->Height + gap;
    for (const std::string_view part : {"botMer", "imgMer", "lbMer"}) {
        const auto* corner = Find(Concat(part, 1));
        for (int place = 1; corner && place < rows * most; ++place)
            if (auto* widget = Find(Concat(part, place + 1))) {
                widget->Left = corner->Left + place % columns * width;
                widget->Top = corner->Top + place / columns * height;
                if (auto* name = dynamic_cast<TZekLabel*>(widget))
                    name->Width = name->DesignWidth = width - gap - (corner->Left - first->Left);
            }
    }
}

void TGUIStructuresInfoWin::SelectAll(bool selected) {
    Selected.clear();
    if (selected) Selected.insert(Filtered.begin(), Filtered.end());
}

void TGUIStructuresInfoWin::Fill() {
    FillFilters();
    std::vector<TStructure*> sites = GameSim->PlayerFaction->ListStructures();
    std::erase_if(sites, [this](const TStructure* site) { return !IsListed(*site); });
    const int count = CountOf(sites);
    const TFedWorks fed = ListFedWorks(*GameSim->PlayerFaction);
    FillRows(VisibleSites, count, [&](int row, int entry) {
        ClearRow(row + 1);
        if (entry >= 0) FillRow(row + 1, *sites[entry], fed.WhyIdle(*sites[entry]));
    });
    std::erase_if(sites,
                  [&](const TStructure* site) { return !fed.Runs(*site); }); // whoever is closed or idle earns nothing
    const int working = CountOf(sites);
    int profit = 0;
    for (const TStructure* site : sites)
        profit += GameSim->Economy->GetListValue(site->BuildOutputList()) -
                  GameSim->Economy->GetListValue(site->BuildInputList());
    SetText("lbStructuresList",
            Concat(count <= VisibleSites
                       ? FormatLocal(GetLocalString("strWorksShown"), {count})
                       : FormatLocal(GetLocalString("strStructuresInfoStructuresListTitle"),
                                     {Root->ScrollPos + 1, std::min(Root->ScrollPos + VisibleSites, count), count}),
                   count == 0         ? ""
                   : working == count ? FormatLocal(GetLocalString("strWorksAllRun"), {profit})
                                      : FormatLocal(GetLocalString("strWorksTogether"), {working, profit})));
}

void TGUIStructuresInfoWin::FillFilters() {
    SetTick(Find<TZekGraphicButton>("butFilterInput"), ByInput);
    SetTick(Find<TZekGraphicButton>("butFilterOutput"), !ByInput);
    for (int place = 0; place < std::min(CountOf(Filtered), FilterPlaces); ++place) {
        if (auto* button = Find<TZekGraphicButton>(Concat("botMer", place + 1), Missing::Ignore))
            button->Checked = Selected.contains(Filtered[place]);
    }
}

bool TGUIStructuresInfoWin::IsListed(const TStructure& structure) const {
    if (structure.GetKind() != StrucKind::ProdSite) return false;
    const TDoubleList goods = ByInput ? structure.BuildInputList() : structure.BuildOutputList();
    return std::ranges::any_of(goods, [this](const auto& good) { return Selected.contains(good.Key); });
}

// --- Rows

void TGUIStructuresInfoWin::ClearRow(int row) const {
    for (const std::string_view name :
         {"imgStructure_Image", "butStructure_ActiveButton", "butStructure_ActiveSwitcher", "lbStructure_Name",
          "lbStructure_Family", "lbStructure_Location", "lbStructure_TotMargin"})
        if (auto* widget = Find(Concat(name, row))) Clear(*widget);
    for (const int path : {UpgradePath::First, UpgradePath::Second})
        if (auto* button = Find(Concat("butStructure_Upgrade", row, path))) Clear(*button);
    for (const std::string_view name : {"imgStructure_MerInput", "imgStructure_MerOutput"})
        for (int place = 1; place <= GoodPlaces; ++place)
            if (auto* image = Find(Concat(name, row, place))) Clear(*image);
}

void TGUIStructuresInfoWin::FillRow(int row, TStructure& structure, Obstacle obstacle) {
    if (auto* image = Find<TZekImage>(Concat("imgStructure_Image", row))) ShowSite(*image, structure);
    SetText(Concat("lbStructure_Name", row), structure.Name);
    const TDoubleList made = structure.BuildOutputList();
    SetText(Concat("lbStructure_Family", row),
            made.IsEmpty() ? StructureFamilyLabel(structure.GetDef().Family)
                           : GetLocalString(Merchandises.Get((*made.begin()).Key)->DisplayName));
    SetText(Concat("lbStructure_Location", row), structure.GetRegion()->GetName());
    ShowState(row, structure, obstacle);
    ShowUpgrade(row, UpgradePath::First, structure.GetUpgradeDefUID(), structure);
    ShowUpgrade(row, UpgradePath::Second, structure.GetAltUpgradeDefUID(), structure);

    const int spent = ShowGoods("imgStructure_MerInput", row, structure.BuildInputList(), "strStructuresInfoMerInput");
    const int earned = ShowGoods("imgStructure_MerOutput", row, made, "strStructuresInfoMerOutput");
    auto* margin = Find<TZekLabel>(Concat("lbStructure_TotMargin", row));
    if (!margin) return;
    margin->SetCaption(FormatLocal(GetLocalString("strStructuresInfoMargin"), {earned - spent}));
    margin->FontColor = earned < spent ? InkWarningColor : InkColor;
}

int TGUIStructuresInfoWin::ShowGoods(std::string_view images, int row, const TDoubleList& goods,
                                     std::string_view hint) const {
    int place = 0;
    for (const auto& [merchUID, quantity] : goods) {
        if (++place > GoodPlaces) break;
        const TMerchandise& good = *Merchandises.Get(merchUID);
        const std::string name = Concat(images, row, place);
        SetImage(name, good.ImageSmall);
        SetHint(name, FormatLocal(GetLocalString(hint), {quantity, GetLocalString(good.DisplayName)}));
    }
    return GameSim->Economy->GetListValue(goods);
}

void TGUIStructuresInfoWin::ShowState(int row, const TStructure& structure, Obstacle obstacle) {
    const bool runs = obstacle == Obstacle::None;
    const bool isActive = structure.IsActive(), isBuilt = structure.IsBuilt();
    const bool isOnStrike = isBuilt && !isActive && structure.GetPopBehaviourProdCoeff() == 0;
    if (auto* state = Find<TZekGraphicButton>(Concat("butStructure_ActiveButton", row))) {
        state->SetAllImages("Works_State.png");
        state->SetCaption(runs         ? ""
                          : isActive   ? GetLocalString("strWorksIdle")
                          : !isBuilt   ? Concat(structure.BuildDaysLeft, " ", strDays)
                          : isOnStrike ? GetLocalString("strWorksOnStrike")
                                       : GetLocalString("strStructuresInfoActiveClosed"));
        state->SetCaptionColor(isBuilt ? InkWarningColor : InkColor);
        state->SetHint(!isBuilt ? RemainingDaysLabel(structure.BuildDaysLeft)
                                : GetLocalString(runs         ? "strStructuresInfoActiveOpen"
                                                 : isActive   ? ExplainIdleness(obstacle)
                                                 : isOnStrike ? "strStrucNoReactivateStrike"
                                                              : "strStructuresInfoActiveClosed"));
    }
    auto* button = Find<TZekGraphicButton>(Concat("butStructure_ActiveSwitcher", row));
    if (!button || !isBuilt || isOnStrike) return;
    button->SetAllImages(isActive ? "Works_Tick_ON.png" : "Works_Tick_OFF.png"); // on paper
    button->SetHint(GetLocalString(isActive ? "strStructuresInfoSwitcherClose" : "strStructuresInfoSwitcherOpen"));
    button->Tag = structure.UID;
    OnClick(*button, [this, uid = structure.UID] { Switch(uid); });
}

void TGUIStructuresInfoWin::ShowUpgrade(int row, int path, int targetUID, TStructure& structure) {
    auto* button = Find<TZekGraphicButton>(Concat("butStructure_Upgrade", row, path));
    const TFaction& player = *GameSim->PlayerFaction;
    if (!button || !StrucDefs.TryGet(targetUID) || !structure.IsBuilt() || !player.CanUpgradeStrucDef(structure.DefUID))
        return;
    button->SetAllImages(structure.UpgradeOrder == path ? "button_upgrade_ON.png" : "button_upgrade_OFF.png");
    button->Tag = structure.UID;
    const bool isOpen =
        structure.UpgradeOrder == path || player.HasBalanceList(player.GetUpgradeCost(structure.DefUID, path));
    button->SetTint(isOpen ? colWhite : FaintTint);
    button->SetHint(DescribeUpgrade(player, structure, path));
    OnClick(*button, [this, uid = structure.UID, path] { Upgrade(uid, path); });
}

// --- Orders

void TGUIStructuresInfoWin::Switch(int structureUID) {
    TStructure* structure = GameSim->PlayerFaction->GetStructureByUID(structureUID);
    if (structure) structure->UpdateActiveState(structure->IsActive() ? Activate::No : Activate::Yes);
    PlayTick();
    UpdateAfterOrder();
}

void TGUIStructuresInfoWin::Upgrade(int structureUID, int path) {
    TStructure* structure = GameSim->PlayerFaction->GetStructureByUID(structureUID);
    if (structure)
        OrderUpgrade(*structure, structure->UpgradeOrder == UpgradePath::None ? path : structure->UpgradeOrder);
}
