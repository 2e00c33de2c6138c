// The list of researches: filtered, sorted and boosted.
#include "windows/nation/UGUIResearchWin.h"

#include "commands/UAfterOrder.h"
#include "commands/UScreen.h"
#include "commands/nation/UShortfall.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "windows/nation/UGUIResearchTreeWin.h"
#include "windows/nation/UNationWidgets.h"

namespace {

constexpr int VisibleResearches = 12, Columns = 2;

struct TField {
    std::string_view Button, Name, Picture, Caption;
};
constexpr TField ResearchFields[] = {
    {"btnFieldArmy", "CatLand", "Tech_Army_Cat", "strResearchArmy"},
    {"btnFieldNaval", "CatNaval", "Tech_Naval_Cat", "strResearchNavy"},
    {"btnFieldCommerce", "CatCommerce", "Tech_Commerce_Cat", "strResearchTrade"},
    {"btnFieldIndustry", "CatIndustry", "Tech_Industrial_Cat", "strResearchIndustry"},
    {"btnFieldDiplomacy", "CatSocial", "Tech_Diplomacy_Cat", "strResearchSociety"},
};

/// What is not known yet, the nearest first.
std::vector<const TResearchDef*> ListNext(const TFaction& nation) {
    const auto isKnown = [&](int uid) { return nation.Research->IsKnown(uid); };
    std::vector<const TResearchDef*> next;
    for (int uid = 0; uid < ResearchDefs.Count(); ++uid)
        if (const TResearchDef* def = ResearchDefs.TryGet(uid);
            def && !isKnown(uid) && FindResearchBar(nation, *def, ResearchNeeds::Lasting).empty())
            next.push_back(def);
    std::ranges::stable_sort(next, {}, [&](const TResearchDef* def) {
        return std::ranges::count_if(def->RIMustMaster, [&](int uid) { return !isKnown(uid); });
    });
    return next;
}

std::string ListNames(const std::vector<const TResearchDef*>& researches) {
    Lines names;
    for (const TResearchDef* def : researches) names.push_back(GetLocalString(def->Name));
    return Join(names, ", ");
}

/// "After Blown Steel", or the date before which nobody learns it.
std::string DescribeCondition(const TResearchDef& def) {
    std::string needed;
    for (const int uid : def.RIMustMaster)
        if (const TResearchDef* other = ResearchDefs.TryGet(uid);
            other && !GameSim->PlayerFaction->Research->IsMastered(uid))
            needed += Concat(needed.empty() ? "" : ", ", GetLocalString(other->Name));
    return needed.empty() ? DescribeMinDate(def) : FormatLocal(GetLocalString("strResearchAfter"), {needed});
}

/// In percent; 0 for what is mastered, of which no part of the way is told.
int GetWayBehind(const TResearchItem& item) {
    return item.IsMastered() ? 0 : item.Progress;
}

/// Or stop it.
bool CanBoost(const TResearchItem& item) {
    return item.BoostRequested || GameSim->PlayerFaction->HasResourcesFor(item.GetDefinition()->BoostCost);
}

/// What the nation may pay for speed, or pays already, and what that brings.
std::string DescribeBoost(const TResearchItem& item) {
    if (item.IsMastered()) return GetLocalString("strResearchTechTreeRIMastered");
    constexpr double hundredths = 100;
    const TResearchDef& def = *item.GetDefinition();
    const std::string text =
        FormatLocal(GetLocalString(item.BoostRequested ? "strResearchBoosted" : "$strResearchBoost"),
                    {AssetsToText(def.BoostCost), FloatToStr(def.BoostBonus / hundredths)});
    return CanBoost(item) ? text : Concat(text, "\xA7", DescribeShortfall(def.BoostCost));
}

void ShowTree(int uid) {
    if (auto* tree = Window<TGUIResearchTreeWin>) tree->SetTech(uid);
    GameStates.Show(stResearchTreeWin, true);
    Display().PlaySound("$sndResearchBoost");
}

} // namespace

TGUIResearchWin::TGUIResearchWin() : TLedgerPage("GUIResearch") {
    ShownFields.fill(true);
}

void TGUIResearchWin::Reset() {
    TLedgerPage::Reset();
    Detailed = NoUID;
}

void TGUIResearchWin::Init() {
    BindScrolling();
    LetMouseThrough(*Root, {".imgProgressBar"});
    BindFilter("btnFilterApp", ShowsApplied, "Applied");
    BindFilter("btnFilterTheo", ShowsInventions, "Theoretical");
    for (int field = 0; field < FieldCount; ++field)
        BindFilter(ResearchFields[field].Button, ShownFields[field], ResearchFields[field].Name);
    BindSort("btnSortDate", Sort::ByDate);
    BindSort("btnSortField", Sort::ByField);
    BindSort("btnSortProgress", Sort::ByProgress);
    ShowDetails(NoUID);
}

void TGUIResearchWin::BindFilter(std::string_view name, bool& isShown, std::string_view text) {
    auto* button = Find<TZekGraphicButton>(name);
    if (!button) return;
    const auto show = [button, &isShown, text = std::string(text)] {
        button->Checked = !isShown; // pressed while it hides something
        button->SetHint(GetLocalString(Concat("strResearchFilter", text, isShown ? "Mask" : "Show")));
    };
    show();
    OnChoice(*button, [&isShown, show] {
        isShown = !isShown;
        show();
    });
}

void TGUIResearchWin::BindSort(std::string_view name, Sort order) {
    OnChoice(name, [this, order] { Order = Order == order ? Sort::None : order; });
}

std::vector<TResearchItem*> TGUIResearchWin::ListItems() const {
    std::vector<TResearchItem*> items;
    for (const bool invention : {false, true})
        for (int field = 0; field < FieldCount; ++field)
            for (TResearchItem* item : *GameSim->PlayerFaction->Research) {
                const TResearchDef* def = item->GetDefinition();
                if (def && def->IsInvention() == invention && def->Category == field && ShownFields[field] &&
                    (invention ? ShowsInventions : ShowsApplied))
                    items.push_back(item);
            }
    const auto key = [&](const TResearchItem* item) {
        return Order == Sort::ByDate       ? item->TurnKnown
               : Order == Sort::ByField    ? item->GetDefinition()->Category
               : Order == Sort::ByProgress ? item->Progress
                                           : 0;
    };
    std::ranges::stable_sort(items, {}, key);
    return items;
}

void TGUIResearchWin::Fill() {
    const std::vector<TResearchItem*> items = ListItems();
    const int count = CountOf(items);
    FillRows(VisibleResearches, count,
             [&](int row, int entry) { FillRow(row + 1, entry < 0 ? nullptr : items[entry]); });
    FillNext(count);
    if (!items.empty() && !GameSim->PlayerFaction->Research->FindByDef(Detailed))
        ShowDetails(items.front()->GetDefinition()->UID);
    SetText("lbNoDetails", GetLocalString(count > 0                                       ? "strResearchPoint"
                                          : GameSim->PlayerFaction->Research->Count() > 0 ? "strResearchHidden"
                                                                                          : "strResearchNone"));
    const int mastered = int(std::ranges::count_if(items, [](const auto* item) { return item->IsMastered(); }));
    SetText("lbCounter", FormatLocal(GetLocalString("strResearchCounts"), {count - mastered, mastered}));
    for (const auto& [name, order] : {std::pair("btnSortDate", Sort::ByDate), std::pair("btnSortField", Sort::ByField),
                                      std::pair("btnSortProgress", Sort::ByProgress)})
        if (auto* button = Find<TZekGraphicButton>(name)) button->Checked = Order == order;
}

void TGUIResearchWin::FillRow(int row, TResearchItem* item) {
    const std::string names[] = {Concat("imgBgProgess", row), Concat("imgProgressBar", row),
                                 Concat("lbTechName", row),   Concat("lbProgressText", row),
                                 Concat("imgTech", row, "a"), Concat("imgTech", row, "b"),
                                 Concat("btnHurry", row)};
    for (const std::string& name : names) SetVisible(name, item);
    if (!item) return;

    const TResearchDef& def = *item->GetDefinition();
    const TField& field = ResearchFields[def.Category];
    const std::string more = GetLocalString("strCheckResearchDetails");
    SetText(names[2], GetLocalString(item->Name));
    SetText(names[3], Concat(GetLocalString(field.Caption), ", ", item->Progress, "%"));
    SetImage(names[1], GetProgressPicture(item->Progress));
    SetImage(names[4], Concat(field.Picture, def.IsInvention() ? "Theo" : "", ".png"));
    SetHint(names[4], Concat(GetLocalString(Concat("$strResearch", field.Name)), "\xA7", more));

    if (auto* line = Find<TZekGraphicButton>(names[0])) {
        line->Tag = def.UID;
        line->SetHint(FormatLocal(GetLocalString("$strDiscoveryPerc"), {GetWayBehind(*item), more}));
    }
    for (const std::string& name : {names[0], names[4]}) OnClick(name, [uid = def.UID] { ShowTree(uid); });
    if (auto* boost = Find<TZekGraphicButton>(names[5])) {
        boost->Tag = def.UID;
        boost->SetAllImages(Concat(def.IconImage, item->BoostRequested ? "_ON" : "_OFF", "_48.png"));
        boost->SetTint(item->IsMastered() || CanBoost(*item) ? colWhite : FaintTint);
        boost->SetHint(DescribeBoost(*item));
        OnClick(*boost, [this, uid = def.UID] { Boost(uid); });
    }
    if (auto* hurry = Find<TZekGraphicButton>(names[6], Missing::Ignore)) {
        hurry->Show(!item->IsMastered() && !AssetsAreEmpty(def.BoostCost));
        hurry->SetCaption(FormatLocal(GetLocalString("strResearchHurry"), {AssetsToText(def.BoostCost)}));
        hurry->SetTint(CanBoost(*item) ? colWhite : FaintTint);
        hurry->SetHint(DescribeBoost(*item));
        hurry->Tag = def.UID;
        hurry->Checked = item->BoostRequested;
        OnClick(*hurry, [this, uid = def.UID] { Boost(uid); });
    }
}

/// Below a short list there is room for what comes after it, and beside the last of a full page for its name.
void TGUIResearchWin::FillNext(int above) {
    constexpr int page = 468, headingHeight = 38, rowHeight = 76, columnWidth = 298, nextHeight = 64;
    const int rows = (above + Columns - 1) / Columns;
    const bool isAside = above % Columns > 0 && rows * rowHeight + headingHeight > page;
    const TPoint moved = isAside ? TPoint{columnWidth, (rows - 1) * rowHeight} : TPoint{0, rows * rowHeight};
    const TPoint before = std::exchange(NextMoved, moved), shift{moved.X - before.X, moved.Y - before.Y};
    const int room = isAside ? 0 : page - moved.Y - headingHeight;
    std::vector<const TResearchDef*> next = ListNext(*GameSim->PlayerFaction);
    if (auto* heading = Find("lbNext")) {
        heading->Left += shift.X;
        heading->Top += shift.Y;
    }
    SetVisible("lbNext", !next.empty() && room >= 0);
    const int all = CountOf(next), shown = std::clamp(room / nextHeight * Columns, 0, all);
    SetText("lbNext", shown == 0    ? FormatLocal(GetLocalString("strResearchNextNamed"), {ListNames(next)})
                      : shown < all ? FormatLocal(GetLocalString("strResearchNextSome"), {shown, all})
                                    : GetLocalString("strResearchNext"));
    next.resize(shown);
    ForEach<TZekGraphicButton>("imgNextRow", [&](TZekGraphicButton& line, int place) {
        const std::string names[] = {Concat("lbNext", place), Concat("lbNextNeeds", place),
                                     Concat("lbNextPrice", place), Concat("imgNext", place)};
        const TResearchDef* def = place < CountOf(next) ? next[place] : nullptr;
        line.Show(def);
        line.Top += shift.Y;
        for (const std::string& name : names)
            if (auto* part = Find(name)) {
                part->Show(def);
                part->Top += shift.Y;
            }
        if (!def) return;
        SetText(names[0], GetLocalString(def->Name));
        SetText(names[1], DescribeCondition(*def));
        SetText(names[2], DescribeCostOfHurry(*def, false));
        if (auto* sign = Find<TZekGraphicButton>(names[3])) sign->SetAllImages(Concat(def->IconImage, "_OFF_48.png"));
        for (const std::string& name : {names[3], Concat("imgNextRow", place)}) {
            SetHint(name, GetLocalString(def->Text));
            OnClick(name, [uid = def->UID] { ShowTree(uid); });
        }
    });
}

void TGUIResearchWin::Boost(int defUID) {
    TFaction& player = *GameSim->PlayerFaction;
    TResearchItem* item = player.Research->FindByDef(defUID);
    if (item && !item->IsMastered()) {
        if (!CanBoost(*item)) {
            RefuseToPay(GetLocalString("strCannotPay"), item->GetDefinition()->BoostCost);
        } else {
            item->BoostRequested = !item->BoostRequested;
            Display().PlaySound("$sndResearchBoost");
        }
    }
    UpdateAfterOrder();
}

void TGUIResearchWin::OnFrame() {
    // What was read last stays when the mouse leaves it.
    if (Root->HoverTag != NoUID && Root->HoverTag != Detailed) ShowDetails(Root->HoverTag);
    for (auto* line : FindFamily<TZekGraphicButton>("imgBgProgess")) line->Checked = line->Tag == Detailed;
}

void TGUIResearchWin::ShowDetails(int defUID) {
    Detailed = defUID;
    const TResearchItem* item = defUID == NoUID ? nullptr : GameSim->PlayerFaction->Research->FindByDef(defUID);
    for (const std::string_view name : {"imgTechDetail", "lbDetailedName", "lbDetailedText"}) SetVisible(name, item);
    SetVisible("lbNoDetails", !item);
    if (!item) return;
    const TResearchDef& def = *item->GetDefinition();
    SetImage("imgTechDetail", def.ImageLarge);
    SetText("lbDetailedName", GetLocalString(def.Name));
    SetText("lbDetailedText", Concat(FormatLocal(GetLocalString("$strResearchDetailsDesc"),
                                                 {GetWayBehind(*item), GetLocalString(def.Text)}),
                                     "\xA7\xA7", DescribeEffects(def)));
}
