// Armies as plates: the first ones with their commander and corps, the others with their name alone.
#include "windows/hud/UGUIArmyOutliner.h"

#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"

namespace {

bool IsArmy(const TGroup& group) {
    constexpr int highestRank = 3;
    if (group.IsNaval()) return false;
    if (rulCommandChain > 0) return group.IsGHQStack();
    const TSubUnit* commander = group.GetCommander();
    return commander && group.GetCommanderUnit() && commander->GetLeaderRank() == highestRank;
}

std::string DescribeGroup(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return Concat(commander ? commander->GetName() + ", " : "", group.GetName(), ", ", group.GetStartRegionName(),
                  GetLocalString("strGUIAO_ClickToJump"));
}

TGroup* FindGroup(int uid) {
    return GameSim->PlayerFaction ? GameSim->PlayerFaction->GetGroupByUID(uid) : nullptr;
}

} // namespace

TZekGraphicButton* TGUIArmyOutliner::Button(std::string_view family, int plate) const {
    return Find<TZekGraphicButton>(RowName(family, plate), Missing::Ignore);
}

int TGUIArmyOutliner::CountPlates(std::string_view family) const {
    int plates = 0;
    while (Button(family, plates + 1)) ++plates;
    return plates;
}

int TGUIArmyOutliner::Count(Place place) const {
    return static_cast<int>(std::ranges::count(Rows, place, &TRow::Shown));
}

void TGUIArmyOutliner::Fill() {
    if (!inoArmyOutlinerDefined || !GameSim->PlayerFaction) return;
    const int reduced = CountPlates("btLeaderPlate");
    for (int plate = 1; plate <= std::max(CountPlates("btLeaderFace"), reduced); ++plate) ClearPlate(plate);
    FitHeight();
    CollectRows();
    PlaceRows(reduced);
    int plate = 0, name = 0;
    for (TRow& row : Rows) {
        const TGroup& group = *FindGroup(row.GroupUID);
        if (!group.GetCommanderUnit() || !group.GetCommander()) continue;
        if (row.Shown == Place::Expanded) FillExpanded(++plate, row);
        if (row.Shown == Place::Reduced) FillReduced(++name, row, Count(Place::Expanded) < Expanded);
    }
    MoveNamesBelow(plate, reduced);
    FillPanel(2 * plate + name);
}

/// One panel for all of them, as high as its lines.
void TGUIArmyOutliner::FillPanel(int lines) const {
    const std::string panel = Concat("ArmyPanel_", lines, ".png");
    SetImage("imgArmies", lines > 0 ? panel : NoPicture);
    SetText("lbArmies", lines > 0 ? GetLocalString("strGUIAO_Armies") : "");
    Root->Height = lines > 0 ? Display().ImageSize(panel).value_or(TSize{}).Height : 0;
}

void TGUIArmyOutliner::ClearPlate(int plate) const {
    for (std::string_view family :
         {"btLeaderFace", "btLeaderColor", "btLeaderBack", "btLeaderStar", "lbLeaderName", "lbLeaderPower",
          "imgLeaderBadge", "btLeaderPlate", "btLeaderStarRedux", "lbLeaderNameRedux"})
        if (auto* widget = Find(RowName(family, plate), Missing::Ignore)) Clear(*widget);
    for (int corps = 1; auto* button = Button(RowName("btCorps", plate), corps); ++corps) {
        Clear(*button);
        button->SetCaption("");
    }
}

void TGUIArmyOutliner::CollectRows() {
    std::erase_if(Rows, [](const TRow& row) {
        const TGroup* group = FindGroup(row.GroupUID);
        return !group || !IsArmy(*group);
    });
    for (const TGroup* group : GameSim->PlayerFaction->Groups)
        if (IsArmy(*group) && std::ranges::find(Rows, group->UID, &TRow::GroupUID) == Rows.end())
            Rows.push_back({group->UID});
}

/// On a low screen there is room for three large plates.
void TGUIArmyOutliner::FitHeight() {
    constexpr int lowScreen = 800, most = 3;
    Expanded = CountPlates("btLeaderFace");
    if (RenderInfos.ScreenHeight <= lowScreen) Expanded = std::min(Expanded, most);
}

/// The names follow the last large plate that is shown.
void TGUIArmyOutliner::MoveNamesBelow(int plates, int reduced) const {
    const TZekGraphicButton *top = Button("btLeaderBack", 1), *second = Button("btLeaderBack", 2),
                            *first = Button("btLeaderPlate", 1);
    if (!top || !second || !first) return;
    const int shift = top->Top + plates * (second->Top - top->Top) - first->Top;
    for (int plate = 1; plate <= reduced; ++plate)
        for (std::string_view family : {"btLeaderPlate", "btLeaderStarRedux", "lbLeaderNameRedux"})
            if (auto* widget = Find(RowName(family, plate), Missing::Ignore)) widget->Top += shift;
}

void TGUIArmyOutliner::PlaceRows(int reduced) {
    for (TRow& row : Rows)
        if (row.Shown == Place::New)
            row.Shown = Count(Place::Expanded) < Expanded ? Place::Expanded
                        : Count(Place::Reduced) < reduced ? Place::Reduced
                                                          : Place::Hidden;
}

void TGUIArmyOutliner::LeadTo(TZekGraphicButton& button, const TGroup& group) {
    button.SetHint(DescribeGroup(group));
    OnClick(button, [uid = group.UID] {
        TGroup* chosen = FindGroup(uid);
        if (!chosen) return;
        SetSelGroup(chosen);
        PlayTick();
        if (const TRegion* view = chosen->pStartRegion()) Display().CentreMap(view->GetDef().XC, view->GetDef().YC);
    });
}

void TGUIArmyOutliner::SetFolding(TZekGraphicButton* button, TRow& row, bool isExpanded) {
    if (!button) return;
    const char* picture = isExpanded ? "LeaderFlagLess" : "LeaderFlagMore";
    button->SetAllImages(Concat(picture, "_OFF.png"));
    button->SetOverImage(Concat(picture, "_ON.png"));
    button->SetHint(isExpanded ? "$strGUIAO_ClickToCollapse" : "$strGUIAO_ClickToExpand");
    OnChoice(*button, [this, uid = row.GroupUID] { MoveRow(uid); });
}

void TGUIArmyOutliner::FillExpanded(int plate, TRow& row) {
    const TGroup& group = *FindGroup(row.GroupUID);
    const TModel& commander = group.GetCommander()->GetModel();
    const auto show = [&](std::string_view family, const std::string& picture) {
        TZekGraphicButton* button = Button(family, plate);
        if (!button) return button;
        button->SetAllImages(picture);
        LeadTo(*button, group);
        return button;
    };
    show("btLeaderBack", "LeaderFlag.png");
    if (TZekGraphicButton* color = show("btLeaderColor", "LeaderFlagBack.png"))
        color->SetTint(GameSim->PlayerFaction->GetColor1());
    const std::string face = "Face_" + commander.Portrait;
    show("btLeaderFace", Display().ImageSize(face) ? face : group.GetCommanderUnit()->GetArmyImageName());
    SetFolding(Button("btLeaderStar", plate), row, true);
    SetText(RowName("lbLeaderName", plate), commander.ShortName);
    const bool hasCorps = group.IsGHQStack() && !group.Chain.ChildHQStacks.empty();
    if (auto* told = Find<TZekLabel>(RowName("lbLeaderPower", plate), Missing::Ignore))
        told->SetCaption(hasCorps ? GetLocalString("strGUIAO_CorpsWord") : std::to_string(group.GetStrength()));
    const TFactionDef* nation = group.GetDisplayFaction();
    auto* badge = Find<TZekImage>(RowName("imgLeaderBadge", plate), Missing::Ignore);
    if (nation && badge) {
        badge->ImageUID = NoUID; // the plate below it has the hint and takes the clicks
        badge->SetImage(nation->MiniFlagImage());
    }
    FillCorps(plate, group);
}

void TGUIArmyOutliner::FillCorps(int plate, const TGroup& army) {
    const std::string family = RowName("btCorps", plate);
    for (int corps = 1; TZekGraphicButton* button = Button(family, corps); ++corps) {
        const auto& attached = army.Chain.ChildHQStacks;
        if (!army.IsGHQStack() || corps > CountOf(attached)) continue;
        button->SetAllImages("AO_Corps.png");
        button->SetCaption(std::to_string(corps));
        LeadTo(*button, *attached[corps - 1]);
        button->SetHint(
            Concat(GetLocalString(Concat("strGUIAO_Corps", corps)), ": ", DescribeGroup(*attached[corps - 1])));
    }
}

void TGUIArmyOutliner::FillReduced(int plate, TRow& row, bool canExpand) {
    const TGroup& group = *FindGroup(row.GroupUID);
    if (TZekGraphicButton* button = Button("btLeaderPlate", plate)) {
        button->SetAllImages("LeaderFlagNameOnly.png");
        LeadTo(*button, group);
    }
    if (canExpand) SetFolding(Button("btLeaderStarRedux", plate), row, false);
    SetText(RowName("lbLeaderNameRedux", plate), group.GetCommander()->GetModel().ShortName);
}

/// Between the two areas; when the other one is full, its first army gives way.
void TGUIArmyOutliner::MoveRow(int groupUID) {
    const auto row = std::ranges::find(Rows, groupUID, &TRow::GroupUID);
    if (row == Rows.end()) return;
    if (row->Shown == Place::Expanded) {
        const int places = CountPlates("btLeaderPlate");
        if (places == 0) return;
        const auto first = std::ranges::find(Rows, Place::Reduced, &TRow::Shown);
        if (Count(Place::Reduced) >= places) first->Shown = Place::Expanded;
        row->Shown = Place::Reduced;
    } else if (Count(Place::Expanded) < Expanded) {
        row->Shown = Place::Expanded;
    }
}
