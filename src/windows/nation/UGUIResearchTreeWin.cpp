// Filling the window of one research.
#include "windows/nation/UGUIResearchTreeWin.h"

#include "commands/UClickSounds.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/UDates.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

constexpr int MostNeighbours = 6;
constexpr int SignSize = 36, SignGap = 8, Indent = 28, HeadingHeight = 26;

std::string PictureOf(const TResearchDef& def) {
    return Concat(def.IconImage, GameSim->PlayerFaction->Research->IsMastered(def.UID) ? "_ON" : "_OFF", "_36.png");
}

/// From below a sign to the left edge of one that stands further down.
void DrawArrow(std::vector<TPaintedBox>& boxes, TPoint from, TPoint to) {
    constexpr int thick = 2, reach = 4;
    boxes.push_back({from.X, from.Y, thick, to.Y - from.Y + thick, PaperRimColor});
    boxes.push_back({from.X, to.Y, to.X - from.X - reach, thick, PaperRimColor});
    for (int step = 0; step < reach; ++step)
        boxes.push_back({to.X - reach + step, to.Y - reach + 1 + step, 1, 2 * (reach - step), PaperRimColor});
}

/// After "Growth of education among peasants" the same of workers is "workers".
std::string WithoutBeginningOf(std::string_view first, std::string_view next) {
    const std::string_view shared(next.begin(), std::ranges::mismatch(next, first).in1);
    return std::string(next.substr(shared.rfind(' ') + 1)); // from the start where they share no word
}

} // namespace

std::string GetProgressPicture(int percent) {
    const int shown = std::clamp(percent, 0, TResearchItem::Mastery);
    return Concat("ResearchProgress_", shown < 10 ? "00" : shown < 100 ? "0" : "", shown, ".png");
}

std::string DescribeCostOfHurry(const TResearchDef& def, bool isStudied) {
    return AssetsAreEmpty(def.BoostCost)
               ? GetLocalString("strResearchByItself")
               : FormatLocal(GetLocalString(isStudied ? "strResearchHurry" : "strResearchHurryLater"),
                             {AssetsToText(def.BoostCost)});
}

/// "Offensive fire: +10% for Lancers" and the same of defensive fire become "+10% offensive fire and defensive fire for
/// lancers".
std::string DescribeEffects(const TResearchDef& def) {
    struct TEffect {
        Lines Subjects;
        std::string Change; ///< and for whom; empty for a heading
    };
    std::vector<TEffect> effects;
    constexpr std::string_view colon = ": ";
    for (const std::string& line : SplitToList(def.GetFacModTexts(), BlockDelimiter)) {
        const std::size_t end = line.find(colon);
        const std::string change = end == line.npos ? "" : line.substr(end + colon.size());
        if (change.empty() || effects.empty() || effects.back().Change != change) effects.push_back({{}, change});
        Lines& subjects = effects.back().Subjects;
        const std::string subject = line.substr(0, change.empty() ? line.npos : end);
        subjects.push_back(subjects.empty() ? subject : WithoutBeginningOf(subjects[0], subject));
    }
    Lines told;
    for (const auto& [subjects, change] : effects) {
        const std::string subject = subjects.size() == 2
                                        ? FormatLocal(GetLocalString("strBoth"), {subjects[0], subjects[1]})
                                        : Join(subjects, ", ");
        const std::size_t end = std::min(change.find(' '), change.size());
        told.push_back(change.empty()
                           ? subject
                           : Concat(change.substr(0, end), " ", LowerCase(Concat(subject, change.substr(end)))));
    }
    return Join(told, "\xA7");
}

std::string DescribeMinDate(const TResearchDef& def) {
    return def.MinDate.empty() || def.MinDate.starts_with("0000")
               ? ""
               : FormatLocal(GetLocalString("strResearchTechTreeMinDate"),
                             {TurnDateLabel(DateToTurn(def.MinDate), WithComma::Yes)});
}

void TGUIResearchTreeWin::SetTech(int defUID) {
    if (!ResearchDefs.TryGet(defUID)) return;
    Shown = defUID;
    if (OpenStates.IsInState(stResearchTreeWin)) Update();
}

void TGUIResearchTreeWin::Fill() {
    const TResearchDef* def = ResearchDefs.TryGet(Shown);
    if (!def) return;
    const TResearchItem* item = GameSim->PlayerFaction->Research->FindByDef(Shown);
    SetImage("imgTechSelected", def->ImageLarge);
    SetText("lbTechName", GetLocalString(def->Name));
    SetText("lbTechText", GetLocalString(def->Text));
    SetText("lbTechMinDate", DescribeMinDate(*def));
    ShowEffects(*def);
    SetImage("imgTechProgress", GetProgressPicture(item ? item->Progress : 0));
    SetText("lbTechCost", item && item->IsMastered() ? "" : DescribeCostOfHurry(*def, item));
    SetText("lbHasFacMods", GetLocalString(def->FacModAdd.IsEmpty() ? "strResearchTechTree_NoFacMods"
                                                                    : "strResearchTechTree_HasFacMods"));
    SetText("lbHasEevents", def->Triggers.empty() ? "" : GetLocalString("strResearchTechTree_HasEvents"));
    SetText("lbDiscoveryLevel", GetLocalString(!item                ? "strResearchTechTreeRIUnknown"
                                               : item->IsMastered() ? "strResearchTechTreeRIMastered"
                                                                    : "strResearchTechTreeRIKnown"));
    std::string excluded;
    for (const int uid : def->RIMustNotMaster)
        if (const TResearchDef* other = ResearchDefs.TryGet(uid))
            excluded += Concat("- ", GetLocalString(other->Name), "\xA7");
    SetText("lbTechMustNot",
            excluded.empty() ? "" : Concat(GetLocalString("strResearchTechTreeMustNot"), "\xA7", excluded));
    FoldEmptyPaper(FillTree(*def), !excluded.empty());
}

/// The window is as high as its texts and its tree need.
void TGUIResearchTreeWin::FoldEmptyPaper(int treeHeight, bool hasExcluded) const {
    constexpr int margin = 16;
    const auto *tree = Find("imgTree"), *picture = Find("imgTechSelected");
    auto* effects = Find<TZekLabel>("lbTechEffects");
    if (!tree || !picture || !effects) return;
    const int foot = tree->Top + tree->Height;
    const int used = hasExcluded ? foot
                                 : std::max({tree->Top + treeHeight, effects->Top + effects->GetTextHeight(),
                                             picture->Top + picture->Height});
    Root->SetFold({used + margin, std::max(foot - used - margin, 0)});
}

/// Right below the description, however long that is. Both take the place of a tree that has nothing to show.
void TGUIResearchTreeWin::ShowEffects(const TResearchDef& def) const {
    constexpr int gap = 10, width = 520;
    auto *text = Find<TZekLabel>("lbTechText"), *below = Find<TZekLabel>("lbTechEffects");
    const auto *picture = Find("imgTechSelected"), *tree = Find("imgTree");
    if (!text || !below || !picture || !tree) return;
    const bool hasTree = !def.GetPrerequisites().IsEmpty() || !def.GetUnlocked().IsEmpty();
    text->Top = hasTree ? picture->Top + picture->Height + gap : tree->Top;
    for (TZekLabel* label : {text, below}) {
        label->Left = hasTree ? picture->Left : tree->Left;
        label->Width = label->DesignWidth = hasTree ? width : tree->Width;
    }
    const std::string effects = DescribeEffects(def);
    below->SetCaption(effects.substr(effects.starts_with(BlockDelimiter)));
    below->Top = text->Top + text->GetTextHeight() + gap;
}

/// Those for which the form has a sign.
void TGUIResearchTreeWin::AddSuccessors(std::vector<TNode>& nodes, int parent) {
    const TNode node = nodes[parent];
    const auto isFull = [&] {
        const bool isNext = node.Depth < 0;
        return std::ranges::count_if(nodes, [=](const TNode& each) {
                   return each.Parent >= 0 && (each.Depth == 0) == isNext;
               }) >= MostNeighbours;
    };
    for (const int uid : node.Def->GetUnlocked()) {
        const TResearchDef* def = ResearchDefs.TryGet(uid);
        if (!def || isFull() || std::ranges::find(nodes, def, &TNode::Def) != nodes.end()) continue;
        nodes.push_back({def, node.Depth + 1, parent});
        AddSuccessors(nodes, CountOf(nodes) - 1);
    }
}

int TGUIResearchTreeWin::FillTree(const TResearchDef& def) {
    auto* tree = Find<TZekImage>("imgTree");
    if (!tree) return 0;
    tree->ImageUID = NoUID;
    tree->Marks.clear();
    const TIntList needed = def.GetPrerequisites();
    std::vector<TNode> nodes{{&def, -1, -1}};
    AddSuccessors(nodes, 0);

    const int rows = std::max(std::min(needed.Count(), MostNeighbours) + CountOf(nodes) - 1, 1);
    const int step = std::min(SignSize + SignGap, (tree->Height - 2 * HeadingHeight - SignGap) / rows);
    int y = 0;
    const auto head = [&](std::string_view name, bool isEmpty) {
        SetVisible(name, !isEmpty);
        auto* heading = Find(name);
        if (!heading || isEmpty) return;
        heading->Left = tree->Left;
        heading->Top = tree->Top + y;
        y += HeadingHeight;
    };

    head("lbInputs", needed.IsEmpty());
    for (int index = 0; index < MostNeighbours; ++index) {
        const TResearchDef* other = index < needed.Count() ? ResearchDefs.TryGet(needed[index]) : nullptr;
        ShowNode(Concat("TechInput", index + 1), other, 0, y);
        if (other) y += step;
    }
    if (!needed.IsEmpty()) y += SignGap;
    head("lbOutputs", CountOf(nodes) == 1);
    std::vector<int> tops(nodes.size());
    int next = 0, later = 0;
    for (int index = 1; index < CountOf(nodes); ++index) {
        const TNode& node = nodes[index];
        int& used = node.Depth == 0 ? next : later;
        const int left = node.Depth * Indent;
        ShowNode(Concat(node.Depth == 0 ? "TechOutput" : "TechLater", ++used), node.Def, left, y);
        tops[index] = y;
        if (node.Depth > 0)
            DrawArrow(tree->Marks, {left - Indent + SignSize / 2 - 6, tops[node.Parent] + SignSize},
                      {left - 1, y + SignSize / 2 - 1});
        y += step;
    }
    while (next < MostNeighbours) ShowNode(Concat("TechOutput", ++next), nullptr, 0, 0);
    while (later < MostNeighbours) ShowNode(Concat("TechLater", ++later), nullptr, 0, 0);
    return y;
}

void TGUIResearchTreeWin::ShowNode(const std::string& name, const TResearchDef* def, int left, int top) {
    const auto* tree = Find("imgTree");
    auto* sign = Find<TZekGraphicButton>(Concat("img", name));
    auto* label = Find<TZekLabel>(Concat("lb", name));
    if (!sign || !label) return;
    Clear(*sign);
    label->SetCaption(def ? GetLocalString(def->Name) : "");
    if (!def) return;
    sign->Left = tree->Left + left;
    label->Left = sign->Left + SignSize + SignGap;
    label->Width = tree->Left + tree->Width - label->Left;
    sign->Top = label->Top = tree->Top + top;
    sign->SetAllImages(PictureOf(*def));
    sign->Show();
    sign->SetHint(GetLocalString(def->Text));
    OnClick(*sign, [this, uid = def->UID] {
        PlayTick();
        SetTech(uid);
    });
}
