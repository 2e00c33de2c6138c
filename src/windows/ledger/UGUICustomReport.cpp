// Filling the report that the open message asks for.
#include "windows/ledger/UGUICustomReport.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/UGameStates.h"
#include "drawing/UHintCard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "gui/UFittedText.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"

namespace {

/// A column that is the same in all rows, which leaves them as they were collected.
constexpr int AsCollected = TTableRow::Columns;
constexpr int TextSlot = 100;
/// How far below the head of an army a leader stands.
constexpr int DepthColumn = 6;

struct THead {
    const char *Word, *Hint;
    int Slot;
};
constexpr int HeadCount = 8;
using THeads = std::array<THead, HeadCount>;

constexpr THeads LeaderHeads = {{{nullptr, "strGUIcustRepNationEthnic", -TextSlot - 1},
                                 {"strReportHeadLeader", "strGUIcustRepName", -TextSlot - 2},
                                 {"strReportHeadRank", "strGUIcustRepRank", -1},
                                 {"strReportHeadService", "strGUIcustRepLeaderCommand", -TextSlot - 3},
                                 {"strReportHeadSeniority", "strSeniority", -2},
                                 {"strReportHeadStrategy", "strStrategic", -3},
                                 {"strReportHeadAttack", "strOffensive", -4},
                                 {"strReportHeadDefence", "strDefensive", -5}}};
constexpr THeads CommandHeads = {{{nullptr, "strGUIcustRepNationEthnic", -AsCollected},
                                  {"strReportHeadForce", "strGUIcustRepName", -TextSlot - 2},
                                  {"strReportHeadLevel", "strGUIcustRepCmdLevel", -AsCollected},
                                  {"strReportHeadPower", "strGUIcustRepCbtPower", -2},
                                  {"strReportHeadCommander", "strGUIcustRepCmdName", -TextSlot - 3},
                                  {"strReportHeadStaff", "strGUIcustRepSubLeaders", -3},
                                  {"strReportHeadParts", "strGUIcustRepChildStacks", -4},
                                  {"strReportHeadRegion", "strGUIcustRepRegion", -TextSlot - 4}}};
constexpr THeads ModifierHeads = {{{nullptr, "strGUIcustRepFacModIcon", -TextSlot - 1},
                                   {"strReportHeadModifier", "strGUIcustRepName", -TextSlot - 2},
                                   {"strReportHeadKind", "strGUIcustRepFacModKind", -1},
                                   {"strReportHeadReason", "strGUIcustRepFacModText", -TextSlot - 3},
                                   {"strReportHeadEffect", nullptr, 0}}};

constexpr const char* ColumnNames[] = {"EntityIcon", "EntityName", "Data1", "Data2",
                                       "Data3",      "Data4",      "Data5", "Data6"};

/// Where the columns stand in the sheet, by report; those without a head have no width.
struct TColumn {
    int Left = 0, Width = 0;
};
constexpr std::array<TColumn, HeadCount> Columns[] = {
    {{{0, 50}, {50, 250}, {300, 70}, {370, 90}, {460, 90}, {550, 90}, {640, 90}, {730, 90}}},
    {{{0, 44}, {44, 306}, {350, 80}, {430, 66}, {496, 120}, {616, 100}, {716, 100}, {816, 128}}},
    {{{0, 44}, {44, 162}, {206, 58}, {264, 240}, {504, 440}}}};

/// All lines of a report together, and one of them.
constexpr int RowsHeight = 486, LeastRow = 28, TallRow = 60, TreeStep = 44;
/// How high one may become in each report.
constexpr int MostRow[] = {36, TallRow, 42};

/// By service: on land, at sea, both.
constexpr const char* Services[] = {"strGUIcustRepLeaderNone", "strGUIcustRepLeaderLand", "strGUIcustRepLeaderNaval",
                                    "strGUIcustRepLeaderBoth"};

namespace Rung {
enum : int { Army = 1, Corps, Unit, Detached };
}

int GetLevelOf(const TSubUnit& leader) {
    if (leader.IsGHQCommander()) return Rung::Army;
    if (leader.IsHQCommander()) return Rung::Corps;
    return leader.GetGroup()->IsPlainStack() ? Rung::Detached : Rung::Unit;
}

const TFactionDef* FindNation(std::string_view tag) {
    const TFactionDef* nation = FactionDefs.GetByTag(tag);
    return nation ? nation : &GameSim->PlayerFaction->GetDef();
}

/// "2 corps", "no division" or "10 elements".
std::string DescribeParts(int level, int count) {
    const std::string_view kind = level == Rung::Army ? "Corps" : level == Rung::Corps ? "Division" : "Element";
    return FormatLocal(GetLocalString(Concat("strReport", kind,
                                             count == 0   ? "None"
                                             : count == 1 ? "One"
                                                          : "Many")),
                       {count});
}

} // namespace

TGUICustomReport::TGUICustomReport() : TGUITable("GUICustomReport", "") {
    LineCount = CountOf(FindFamily<TZekImage>("imgEntityIcon"));
    if (const auto* name = Find<TZekLabel>("lbEntityName1")) NameInk = name->FontColor;
}

bool TGUICustomReport::IsTree() const {
    return Shown == Report::Hierarchy && Sort.Column == AsCollected;
}

int TGUICustomReport::GetVisibleRows() const {
    return RowHeight == 0 ? LineCount : std::min(LineCount, RowsHeight / RowHeight);
}

void TGUICustomReport::OnClose() {
    Reset();
}

TGUICustomReport::Report TGUICustomReport::GetReportOfMessage() {
    const TGameEvent* message = Screen.Selection.Message;
    if (message && message->SubType == MessageType::LeaderPromotable) return Report::Promotions;
    return message && message->SubType == MessageType::FMSummary ? Report::Modifiers : Report::Hierarchy;
}

void TGUICustomReport::Init() {
    constexpr struct {
        const char *Title, *Remark;
    } texts[] = {{"strGUIcustRepLeaderTitle", "strReportLeaderRemark"},
                 {"strGUIcustRepHierarchyTitle", "strReportHierarchyRemark"},
                 {"strGUIcustRepFacModTitle", "strReportFacModRemark"}};
    Shown = GetReportOfMessage();
    const auto& [title, remark] = texts[static_cast<int>(Shown)];
    SetText("lbTitle", GetLocalString(title));
    SetText("lbRemark", GetLocalString(remark));
    BindHeads();
    TGUITable::Init();
    Sort = {};
    if (Shown == Report::Hierarchy) Sort = {.Column = AsCollected, .Numeric = true};
    RowHeight = 0;
    TGUITable::Fill(); // empties all lines: this report may have room for fewer than the last
}

void TGUICustomReport::BindHeads() {
    const THeads& heads = Shown == Report::Promotions  ? LeaderHeads
                          : Shown == Report::Hierarchy ? CommandHeads
                                                       : ModifierHeads;
    for (int index = 0; index < HeadCount; ++index) {
        auto* button = Find<TZekGraphicButton>(Concat("btnHead", ColumnNames[index]));
        if (!button) continue;
        const THead& head = heads[index];
        button->Show(head.Hint || head.Word);
        button->SetHint(head.Hint ? GetLocalString(head.Hint) : "");
        button->DatasetIdx = head.Slot;
        SetText(Concat("lb", ColumnNames[index], "Head"), head.Word ? GetLocalString(head.Word) : "");
    }
}

void TGUICustomReport::LayOutColumns() const {
    const auto& columns = Columns[static_cast<int>(Shown)];
    const auto* first = Find("btnHeadEntityIcon");
    const int left = first ? first->Left : 0;
    const auto place = [&](const std::string& name, int from, int width) {
        if (auto* widget = Find(name, Missing::Ignore)) {
            widget->Left = left + from;
            widget->Width = width;
            if (auto* label = dynamic_cast<TZekLabel*>(widget)) label->DesignWidth = width;
        }
    };
    constexpr int gap = 4;
    for (int index = 0; index < HeadCount; ++index) {
        const auto [from, width] = columns[index];
        const std::string name = ColumnNames[index];
        const bool isWide = width > 160; // its word stands over the texts below
        place("btnHead" + name, from, width);
        if (auto* button = Find<TZekGraphicButton>("btnHead" + name); button && width > 0) {
            button->SetAllImages(Concat("ReportHead", width, "_Off.png"));
            button->SetOverImage(Concat("ReportHead", width, "_Over.png"));
            button->SetDownImage(Concat("ReportHead", width, "_Down.png"));
        }
        place(Concat("lb", name, "Head"), from + gap, width - 2 * gap);
        if (auto* word = Find<TZekLabel>(Concat("lb", name, "Head")))
            word->Alignment = isWide ? TAlignment::Left : TAlignment::Center;
        for (int row = 1; index > 0 && row <= LineCount; ++row)
            place(index == 1 ? Concat("lbEntityName", row) : Concat("lb", name, "_", row), from + gap, width - 2 * gap);
    }
    const auto &reason = Columns[static_cast<int>(Report::Modifiers)][3],
               &effect = Columns[static_cast<int>(Report::Modifiers)][4];
    for (int row = 1; row <= LineCount; ++row) {
        place(Concat("lbLong", row), reason.Left + gap, reason.Width - 4 * gap);
        place(Concat("lbEffect", row), effect.Left + gap, effect.Width - 4 * gap);
    }
}

/// As high as there is room; what remains below the last is folded away.
void TGUICustomReport::LayOutRows() {
    const int count = std::max(CountOf(Rows), 1), most = MostRow[static_cast<int>(Shown)];
    RowHeight = std::clamp(RowsHeight / count, LeastRow, most);
    if (Shown == Report::Hierarchy && RowHeight < most) RowHeight = LeastRow; // the tree is drawn for these two
    const auto* head = Find("btnHeadEntityIcon");
    if (!head) return;
    const int top = head->Top + head->Height, shown = std::min(count, GetVisibleRows());
    constexpr int rule = 1;
    for (int row = 1; row <= LineCount; ++row) {
        const int rowTop = top + (std::min(row, shown) - 1) * RowHeight;
        const auto place = [&](std::string_view family) {
            auto* widget = Find(Concat(family, row), Missing::Ignore);
            if (!widget) return;
            if (dynamic_cast<TZekLabel*>(widget)) widget->Height = RowHeight;
            widget->Top = rowTop + (RowHeight - widget->Height) / 2;
        };
        for (const char* family : {"lbEntityName", "lbData1_", "lbData2_", "lbData3_", "lbData4_", "lbData5_",
                                   "lbData6_", "lbLong", "lbEffect", "btnAction"})
            place(family);
        constexpr int flagHeight = 20;
        if (auto* flag = Find(Concat("imgEntityIcon", row))) flag->Top = rowTop + (RowHeight - flagHeight) / 2;
        if (auto* line = Find(Concat("imgRule", row))) line->Top = rowTop + RowHeight - rule;
    }
    constexpr int paper = 4; // below the last row
    const int used = shown * RowHeight + paper;
    if (auto* bar = Find("sbRows", Missing::Ignore)) bar->Height = used;
    const auto* pages = Find("btnPage1");
    const bool hasPages = count > shown || !pages;
    Root->SetFold({top + used, hasPages ? RowsHeight - used : pages->Top + pages->Height - top - used});
}

// --- Collecting

void TGUICustomReport::CollectRows() {
    switch (Shown) {
    case Report::Promotions: return CollectLeaders();
    case Report::Hierarchy: return CollectCommanders();
    case Report::Modifiers: return CollectModifiers();
    }
}

void TGUICustomReport::CollectLeaders() {
    for (const TGameEvent* message : *GameSim->PlayerFaction->Events) {
        if (message->SubType != MessageType::LeaderPromotable) continue;
        const auto number = [&](int field) { return GetIntField(message->Name3, field, '&'); };
        TTableRow& row = Rows.emplace_back();
        row.UnitUID = message->Value1;
        row.RegionUID = message->RegionUID;
        row.Texts[1] = GetField(message->Name3, 1, '&');
        row.Texts[2] = message->Name1;
        row.Texts[3] = GetField(message->Name3, 7, '&');
        row.Numbers[1] = number(5);
        row.Numbers[2] = number(6);
        for (int rating = 0; rating < 3; ++rating) row.Numbers[3 + rating] = number(2 + rating);
        row.Nation = FindNation(row.Texts[1]);
    }
}

void TGUICustomReport::CollectCommanders() {
    for (const TSubUnit* leader : GameSim->PlayerFaction->ListCommanders())
        if (leader->GetGroup() && leader->GetUnit()) CollectCommander(*leader);
}

void TGUICustomReport::CollectCommander(const TSubUnit& leader) {
    const TGroup& group = *leader.GetGroup();
    const TUnit& unit = *leader.GetUnit();
    const int level = GetLevelOf(leader);
    const std::string names[] = {group.GetName(), "   " + group.GetName(), "      " + unit.GetDisplayName(),
                                 Concat("(", unit.GetDisplayName(), ")")};
    const auto countDivisions = [&] {
        return static_cast<int>(
            std::ranges::count_if(group.Units, [](const TUnit* each) { return each->CombiKind != 0; }));
    };
    TTableRow& row = Rows.emplace_back();
    row.RegionUID = group.StartSubSpace;
    row.UnitUID = unit.UID;
    row.Numbers[DepthColumn] = level == Rung::Corps                       ? 1
                               : level == Rung::Unit && group.IsHQStack() ? 2
                               : level == Rung::Unit                      ? 1
                                                                          : 0;
    row.Numbers[1] = level;
    row.Numbers[2] = level <= Rung::Corps ? group.GetStrength() : unit.GetPower();
    row.Numbers[3] = (level <= Rung::Corps ? group.CountLeaderUnits() : unit.CountLeaders()) - 1;
    row.Numbers[4] = level == Rung::Army    ? CountOf(group.Chain.ChildHQStacks)
                     : level == Rung::Corps ? countDivisions()
                                            : unit.Count();
    row.Texts[1] = leader.GetNationTag();
    row.Texts[2] = names[level - 1];
    row.Texts[3] = leader.GetModel().ShortName;
    row.Texts[4] = group.GetStartRegionName();
    row.Nation = FindNation(row.Texts[1]);
}

void TGUICustomReport::CollectModifiers() {
    for (const int uid : GameSim->PlayerFaction->GetFacModGroups()) {
        const TFactionMod* modifier = FactionMods.TryGet(uid);
        if (!modifier) continue;
        TTableRow& row = Rows.emplace_back();
        row.Numbers[1] = modifier->Kind;
        row.Numbers[2] = uid;
        row.Texts[1] = modifier->ImageSmall;
        row.Texts[2] = modifier->Name;
        row.Texts[3] = modifier->Text;
    }
}

// --- Showing

void TGUICustomReport::Fill() {
    for (auto* button : FindFamily<TZekGraphicButton>("btnAction")) button->Hide();
    LayOutColumns();
    LayOutRows();
    TGUITable::Fill();
    for (int row = 1; row < std::min(CountOf(Rows), GetVisibleRows()); ++row) // the last has the edge of the paper
        SetImage(Concat("imgRule", row), "Report_Rule.png");
    if (IsTree()) {
        DrawTree();
        MarkHead(nullptr, true); // it is sorted by no column
    }
    FillPages();
}

void TGUICustomReport::FillPages() {
    const auto buttons = FindFamily<TZekGraphicButton>("btnPage");
    const int lines = std::max(LineCount, 1), pages = (std::max(CountOf(Rows), 1) - 1) / lines + 1;
    const int open = (Root->ScrollPos + lines - 1) / lines; // the last page is full, and begins before its first row
    for (int page = 0; page < CountOf(buttons); ++page) {
        buttons[page]->Show(pages > 1 && page < pages);
        buttons[page]->Checked = page == open;
        OnClick(*buttons[page], [this, page] {
            PlaySoftTick();
            Root->SetScrollPos(page * LineCount);
            Update();
        });
    }
}

void TGUICustomReport::ShowRow(const std::string& place, const TTableRow& row) {
    ShowName("lbEntityName" + place, row.Texts[2]);
    SetNameInk(place, NameInk);
    switch (Shown) {
    case Report::Promotions: return ShowLeader(place, row);
    case Report::Hierarchy: return ShowCommander(place, row);
    case Report::Modifiers: return ShowModifier(place, row);
    }
}

void TGUICustomReport::ShowCells(const std::string& place, std::initializer_list<std::string> texts) const {
    int cell = 0;
    for (const std::string& text : texts) ShowName(Concat("lbData", ++cell, "_", place), text);
}

void TGUICustomReport::SetNameInk(const std::string& place, TColor color) const {
    if (auto* name = Find<TZekLabel>("lbEntityName" + place)) name->FontColor = color;
}

/// Portraits, and lines that lead from each leader to those below him.
void TGUICustomReport::DrawTree() const {
    constexpr int start = 50, portraitWidth = 42, gap = 8, overlap = 4;
    const auto* first = Find("btnHeadEntityIcon");
    const int left = (first ? first->Left : 0) + start;
    const bool isTall = RowHeight == TallRow;
    const auto depthOf = [&](int entry) { return Rows[entry].Numbers[DepthColumn]; };
    /// Whether somebody of that depth follows under the same leader.
    const auto goesOn = [&](int entry, int depth) {
        while (++entry < CountOf(Rows) && depthOf(entry) > depth) {
        }
        return entry < CountOf(Rows) && depthOf(entry) == depth;
    };
    for (int row = 1; row <= GetVisibleRows(); ++row) {
        const int entry = Root->ScrollPos + row - 1;
        if (entry >= CountOf(Rows)) return;
        const int depth = depthOf(entry);
        auto* name = Find<TZekLabel>(Concat("lbEntityName", row));
        if (!name) return;
        const auto draw = [&](std::string_view family, int column, std::string_view line) {
            auto* image = Find<TZekImage>(Concat(family, row));
            if (!image) return;
            image->SetImage(Concat("Report_", line, isTall ? TallRow : LeastRow, ".png"));
            image->Left = left + column * TreeStep;
            image->Top = name->Top - overlap;
        };
        if (depth > 0) draw("imgBranch", depth - 1, goesOn(entry, depth) ? "Fork" : "End");
        if (depth > 1 && goesOn(entry, 1)) draw("imgPass", 0, "Pass");

        const int portraitLeft = left + depth * TreeStep, nameLeft = portraitLeft + portraitWidth + gap;
        const TUnit* unit = GameSim->PlayerFaction->GetUnitByUID(Rows[entry].UnitUID);
        if (auto* portrait = Find<TZekImage>(Concat("imgLeader", row)); portrait && unit && unit->GetLeader()) {
            const std::string picture =
                Concat("Report", isTall ? TallRow : LeastRow, unit->GetLeader()->GetModel().GetPortraitSuffix());
            portrait->SetImage(Display().ImageSize(picture) ? picture : "blank");
            portrait->Left = portraitLeft + (portraitWidth - portrait->Width) / 2;
            portrait->Top = name->Top + (RowHeight - portrait->Height) / 2;
        }
        // The blanks before a name tell its level where there are no lines.
        const std::string& caption = name->GetCaption();
        const std::size_t blanks = std::min(caption.find_first_not_of(' '), caption.size());
        name->Width += name->Left;
        name->Left = nameLeft - TextWidthByFont(caption.substr(0, blanks), name->FontID);
        name->Width -= name->Left;
        name->Wrapping = false;
    }
}

/// The right button goes there too, but leaves the report open.
void TGUICustomReport::ShowPlace(const std::string& place, const TTableRow& row, std::string_view hint) {
    auto* flag = Find<TZekImage>("imgEntityIcon" + place);
    if (!flag) return;
    flag->SetImage(row.Nation->MiniFlagImage());
    flag->SetHint(GetLocalString(hint));
    OnClick(*flag, [region = row.RegionUID] {
        PlaySoftTick();
        if (RegionDefs.IsRegion(region)) Display().CentreMap(RegionDefs.Get(region)->XC, RegionDefs.Get(region)->YC);
        if (!RenderInfos.RightDown) GameStates.Show(stGUICustomReport, false);
    });
}

void TGUICustomReport::ShowLeader(const std::string& place, const TTableRow& row) {
    const TUnit* unit = GameSim->PlayerFaction->GetUnitByUID(row.UnitUID);
    if (!unit) return;
    const bool isAsked = unit->PromotionRequest != 0;
    if (isAsked) SetNameInk(place, StrToRGBA(GetLocalString(Root->GetStorageValue(1))));
    ShowPlace(place, row, "strGUIcustRepLeaderGoto");
    const int service = StrToIntDef(row.Texts[3], 0);
    ShowCells(place,
              {std::to_string(row.Numbers[1]), GetLocalString(Services[IsIndexOf(service, Services) ? service : 0]),
               std::to_string(row.Numbers[2]), std::to_string(row.Numbers[3]), std::to_string(row.Numbers[4]),
               std::to_string(row.Numbers[5])});
    auto* button = Find<TZekGraphicButton>("btnAction" + place);
    if (!button) return;
    button->Show();
    button->SetCaption(GetLocalString(isAsked ? "strReportPromoteAsked" : "strReportPromote"));
    button->SetHint(TellOrder(DecidePromotion(*unit), GetLocalString("strGUIcustRepPromoteCancel")));
    OnClick(*button, [uid = row.UnitUID] {
        PlaySoftTick();
        if (TUnit* promoted = GameSim->PlayerFaction->GetUnitByUID(uid)) TogglePromotion(*promoted);
    });
}

void TGUICustomReport::ShowCommander(const std::string& place, const TTableRow& row) {
    ShowPlace(place, row, "strGUIcustRepStackGoto");
    const int level = row.Numbers[1];
    ShowCells(place, {GetLocalString(Concat("strReportLevel", level)), WriteFigure(row.Numbers[2]), row.Texts[3],
                      WriteCell(row.Numbers[3]), DescribeParts(level, row.Numbers[4]), row.Texts[4]});
}

/// The first two of its changes, a line for each. The hint has them all.
void TGUICustomReport::ShowEffects(const TFactionMod& modifier, TZekLabel& label) const {
    constexpr int most = 2;
    Lines effects = SplitToList(modifier.GetEffectText(), BlockDelimiter);
    if (effects.size() > 1) effects.erase(effects.begin()); // their heading
    const auto show = [&](int count) {
        Lines shown(effects.begin(), effects.begin() + count);
        if (count < CountOf(effects))
            shown.back() =
                FormatLocal(GetLocalString("strReportEffectAndMore"), {shown.back(), CountOf(effects) - count});
        label.SetCaption(Join(shown, "\xA7"));
    };
    int count = std::min(most, CountOf(effects));
    for (show(count); count > 1 && label.GetTextHeight() > RowHeight;) show(--count);
}

void TGUICustomReport::ShowModifier(const std::string& place, const TTableRow& row) {
    const TFactionMod& modifier = *FactionMods.Get(row.Numbers[2]);
    if (auto* image = Find<TZekImage>("imgEntityIcon" + place)) {
        image->SetImage(row.Texts[1]);
        std::string effects = modifier.GetEffectText();
        if (effects.starts_with(BlockDelimiter)) effects.erase(0, 1); // the line break before the first
        image->SetHint(effects);
        if (auto* label = Find<TZekLabel>("lbEffect" + place)) {
            ShowEffects(modifier, *label);
            label->SetHint(effects);
        }
    }
    const int kind = row.Numbers[1];
    ShowCells(place, {GetLocalString(kind == FacModKind::None ? "strFMKindNone" : Concat("strFMKind", kind))});
    SetText("lbLong" + place, row.Texts[3]);
}
