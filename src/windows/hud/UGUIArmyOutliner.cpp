// Armies as plates: the first ones with their commander and a line for each corps, the others with a name alone.
#include "windows/hud/UGUIArmyOutliner.h"

#include "commands/UClickSounds.h"
#include "commands/forces/UNextForce.h"
#include "forces/groups/UPassengers.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UFigures.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// A large plate takes two lines, a name and a corps take one.
constexpr int headingHeight = 38, lineHeight = 24, plateLines = 2;

bool LeadsArmy(const TSubUnit& leader) {
    constexpr int highestRank = 3;
    return rulCommandChain > 0 ? leader.GetUnit()->IsGHQUnit() : leader.GetLeaderRank() == highestRank;
}

/// Of an army aboard a fleet, and not the admiral. Null without one.
const TSubUnit* FindGeneral(const TGroup& group) {
    if (!group.IsNaval()) return group.GetCommander();
    for (const TUnit* unit : ListPassengers(group))
        if (const TSubUnit* leader = unit->GetLeader(); leader && LeadsArmy(*leader)) return leader;
    return nullptr;
}

/// When its commander falls, his headquarters goes with him, and the others fight on under the name of their army.
bool HasLostHeadquarters(const TGroup& group) {
    const TFactionDef* nation = group.GetFactionDef();
    return group.IsPlainStack() && !group.IsEmpty() && nation && nation->FindGHQ(group.GetName()) != -1;
}

bool IsArmy(const TGroup& group) {
    if (!group.IsNaval() && rulCommandChain > 0) return group.IsGHQStack() || HasLostHeadquarters(group);
    const TSubUnit* general = FindGeneral(group);
    return general && LeadsArmy(*general);
}

std::string DescribeGroup(const TGroup& group) {
    const TSubUnit* general = FindGeneral(group);
    const char* note = group.IsNaval()                                     ? "strGUIAO_AboardHint"
                       : rulCommandChain > 0 && HasLostHeadquarters(group) ? "strGUIAO_NoHeadquarters"
                                                                           : "";
    return Concat(general ? general->GetName() + ", " : "", group.GetName(), ", ", group.GetStartRegionName(),
                  *note ? GetLocalString(note) : "", GetLocalString("strGUIAO_ClickToJump"));
}

TGroup* FindGroup(int uid) {
    return GameSim->PlayerFaction ? GameSim->PlayerFaction->GetGroupByUID(uid) : nullptr;
}

void ShowName(TZekLabel* label, const TGroup& group) {
    if (label) label->SetCaption(ShortenName(group.GetName(), label->FontID, label->DesignWidth));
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

/// As many as a plate has places for.
int TGUIArmyOutliner::CountCorps(const TGroup& army) const {
    return army.IsGHQStack() ? std::min(CountOf(army.Chain.ChildHQStacks), CountPlates(RowName("btCorps", 1))) : 0;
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
    const bool named = HasRoomForCorps();
    int plate = 0, name = 0, line = 0;
    for (TRow* row : ListRows(Place::Expanded)) {
        const TGroup& group = *FindGroup(row->GroupUID);
        FillExpanded(++plate, *row);
        MoveTo(line, plate,
               {"btLeaderBack", "btLeaderColor", "btLeaderFace", "btLeaderStar", "lbLeaderArmy", "lbLeaderName",
                "imgLeaderBadge", "lbLeaderPower"});
        line += plateLines;
        line += FillCorps(plate, group, line, named);
    }
    for (TRow* row : ListRows(Place::Reduced)) {
        FillReduced(++name, *row, Count(Place::Expanded) < Expanded);
        MoveTo(line++, name, {"btLeaderPlate", "btLeaderStarRedux", "lbLeaderNameRedux"});
    }
    FillPanel(line);
}

std::vector<TGUIArmyOutliner::TRow*> TGUIArmyOutliner::ListRows(Place place) {
    std::vector<TRow*> rows;
    for (TRow& row : Rows)
        if (row.Shown == place) rows.push_back(&row);
    return rows;
}

/// For a line with the name of each. Otherwise those of one army share a line.
bool TGUIArmyOutliner::HasRoomForCorps() {
    constexpr int most = 12;
    int lines = CountOf(ListRows(Place::Reduced));
    for (const TRow* row : ListRows(Place::Expanded)) lines += plateLines + CountCorps(*FindGroup(row->GroupUID));
    return lines <= most;
}

/// The first of them tells where they stood.
void TGUIArmyOutliner::MoveTo(int line, int plate, std::initializer_list<std::string_view> families) const {
    const auto* first = Find(RowName(*families.begin(), plate), Missing::Ignore);
    if (!first) return;
    const int shift = headingHeight + line * lineHeight + 1 - first->Top;
    for (std::string_view family : families)
        if (auto* widget = Find(RowName(family, plate), Missing::Ignore)) widget->Top += shift;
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
         {"btLeaderFace", "btLeaderColor", "btLeaderBack", "btLeaderStar", "lbLeaderArmy", "lbLeaderName",
          "imgLeaderBadge", "lbLeaderPower", "btLeaderPlate", "btLeaderStarRedux", "lbLeaderNameRedux"})
        if (auto* widget = Find(RowName(family, plate), Missing::Ignore)) Clear(*widget);
    for (int corps = 1; auto* button = Button(RowName("btCorps", plate), corps); ++corps) {
        Clear(*button);
        for (std::string_view family : {"lbCorps", "lbCorpsPower"}) SetText(RowName(RowName(family, plate), corps), "");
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
        GoToForce(chosen);
        PlayTick();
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
    const TSubUnit* general = FindGeneral(group);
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
    const std::string face = general ? "Face_" + general->GetModel().Portrait : "";
    const TUnit& shown = general ? *general->GetUnit() : *group.GetUnit(0);
    show("btLeaderFace", general && Display().ImageSize(face) ? face : shown.GetArmyImageName());
    SetFolding(Button("btLeaderStar", plate), row, true);
    ShowName(Find<TZekLabel>(RowName("lbLeaderArmy", plate), Missing::Ignore), group);
    SetText(RowName("lbLeaderName", plate), group.IsNaval() ? GetLocalString("strGUIAO_Aboard")
                                            : general       ? general->GetModel().ShortName
                                                            : GetLocalString("strGUIAO_NoGeneral"));
    if (auto* power = Find<TZekLabel>(RowName("lbLeaderPower", plate), Missing::Ignore))
        power->SetCaption(WriteFigure(group.IsNaval() ? GetPowerOfTroops(group) : group.GetStrength()));
    const TFactionDef* nation = group.GetDisplayFaction();
    auto* badge = Find<TZekImage>(RowName("imgLeaderBadge", plate), Missing::Ignore);
    if (badge && nation && nation != &GameSim->PlayerFaction->GetDef()) {
        badge->ImageUID = NoUID; // the plate below it has the hint and takes the clicks
        badge->SetImage(nation->MiniFlagImage());
    }
}

/// From that line on. Tells how many lines they take.
int TGUIArmyOutliner::FillCorps(int plate, const TGroup& army, int line, bool named) {
    constexpr int left = 6, signWidth = 43;
    const int count = CountCorps(army);
    for (int corps = 1; corps <= count; ++corps) {
        TZekGraphicButton* button = Button(RowName("btCorps", plate), corps);
        if (!button) continue;
        const TGroup& group = *army.Chain.ChildHQStacks[corps - 1];
        button->SetAllImages(named ? "AO_Corps.png" : "AO_CorpsSign.png");
        button->Left = named ? left : left + (corps - 1) * signWidth;
        button->Top = headingHeight + (named ? line + corps - 1 : line) * lineHeight + 1;
        LeadTo(*button, group);
        button->SetHint(Concat(GetLocalString(Concat("strGUIAO_Corps", corps)), ": ", DescribeGroup(group)));
        if (named) NameCorps(plate, corps, group, button->Top);
    }
    return named ? count : std::min(count, 1);
}

void TGUIArmyOutliner::NameCorps(int plate, int corps, const TGroup& group, int top) const {
    auto* name = Find<TZekLabel>(RowName(RowName("lbCorps", plate), corps), Missing::Ignore);
    auto* power = Find<TZekLabel>(RowName(RowName("lbCorpsPower", plate), corps), Missing::Ignore);
    if (!name || !power) return;
    name->Top = power->Top = top;
    ShowName(name, group);
    power->SetCaption(WriteFigure(group.GetStrength()));
}

void TGUIArmyOutliner::FillReduced(int plate, TRow& row, bool canExpand) {
    const TGroup& group = *FindGroup(row.GroupUID);
    if (TZekGraphicButton* button = Button("btLeaderPlate", plate)) {
        button->SetAllImages("LeaderFlagNameOnly.png");
        LeadTo(*button, group);
    }
    const TSubUnit* general = FindGeneral(group);
    if (canExpand) SetFolding(Button("btLeaderStarRedux", plate), row, false);
    SetText(RowName("lbLeaderNameRedux", plate), general ? general->GetModel().ShortName : group.GetName());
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
