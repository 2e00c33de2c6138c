// Filling the report that the open message asks for.
#include "windows/lists/UGUICustomReport.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UHintCard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFields.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"

namespace {

/// A column that is the same in all rows, which leaves them as they were collected.
constexpr int AsCollected = TTableRow::Columns;
constexpr int TextSlot = 100;

struct THead {
    const char *Picture, *Word, *Hint;
    int Slot;
};
constexpr int HeadCount = 8;
using THeads = std::array<THead, HeadCount>;

constexpr THeads LeaderHeads = {
    {{"CustRep_FacTag.png", nullptr, "strGUIcustRepNationEthnic", -TextSlot - 1},
     {"CustRep_LdrName.png", "strReportHeadLeader", "strGUIcustRepName", -TextSlot - 2},
     {"CustRep_LdrRank.png", "strReportHeadRank", "strGUIcustRepRank", -1},
     {"CustRep_LdrCommand.png", "strReportHeadService", "strGUIcustRepLeaderCommand", -TextSlot - 3},
     {"CustRep_LdrSeniority.png", "strReportHeadSeniority", "strSeniority", -2},
     {"CustRep_LdrStrategic.png", "strReportHeadStrategy", "strStrategic", -3},
     {"CustRep_LdrOffensive.png", "strReportHeadAttack", "strOffensive", -4},
     {"CustRep_LdrDefensive.png", "strReportHeadDefence", "strDefensive", -5}}};
constexpr THeads CommandHeads = {
    {{"CustRep_FacTag.png", nullptr, "strGUIcustRepNationEthnic", -AsCollected},
     {"CustRep_CmdStackName.png", "strReportHeadForce", "strGUIcustRepName", -TextSlot - 2},
     {"CustRep_LdrRank.png", "strReportHeadLevel", "strGUIcustRepCmdLevel", -AsCollected},
     {"CustRep_CmdPower.png", "strReportHeadPower", "strGUIcustRepCbtPower", -2},
     {"CustRep_CmdName.png", "strReportHeadCommander", "strGUIcustRepCmdName", -TextSlot - 3},
     {"CustRep_CmdStaff.png", "strReportHeadStaff", "strGUIcustRepSubLeaders", -3},
     {"CustRep_CmdSubs.png", "strReportHeadParts", "strGUIcustRepChildStacks", -4},
     {"CustRep_CmdRegion.png", "strReportHeadRegion", "strGUIcustRepRegion", -TextSlot - 4}}};
constexpr THeads ModifierHeads = {
    {{"CustRep_FacTag.png", nullptr, "strGUIcustRepFacModIcon", -TextSlot - 1},
     {"CustRep_FacModName.png", "strReportHeadModifier", "strGUIcustRepName", -TextSlot - 2},
     {"CustRep_FacModKind.png", "strReportHeadKind", "strGUIcustRepFacModKind", -1},
     {"CustRep_FacModText.png", "strReportHeadReason", "strGUIcustRepFacModText", -TextSlot - 3}}};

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

} // namespace

TGUICustomReport::TGUICustomReport() : TGUITable("GUICustomReport", "") {
    LineCount = CountOf(FindFamily<TZekImage>("imgEntityIcon"));
    if (const auto* name = Find<TZekLabel>("lbEntityName1")) NameInk = name->FontColor;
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
    Sort = {};
    if (Shown == Report::Hierarchy) Sort = {.Column = AsCollected, .Numeric = true};
    BindHeads();
    TGUITable::Init();
}

void TGUICustomReport::BindHeads() {
    const THeads& heads = Shown == Report::Promotions  ? LeaderHeads
                          : Shown == Report::Hierarchy ? CommandHeads
                                                       : ModifierHeads;
    constexpr const char* columns[] = {"EntityIcon", "EntityName", "Data1", "Data2",
                                       "Data3",      "Data4",      "Data5", "Data6"};
    for (int index = 0; index < HeadCount; ++index) {
        auto* button = Find<TZekGraphicButton>(Concat("btnHead", columns[index]));
        if (!button) continue;
        const THead& head = heads[index];
        button->Show(head.Picture != nullptr);
        button->SetHint(head.Hint ? GetLocalString(head.Hint) : "");
        button->DatasetIdx = head.Slot;
        SetImage(Concat("img", columns[index], "Head"), head.Picture ? head.Picture : "blank");
        SetText(Concat("lb", columns[index], "Head"), head.Word ? GetLocalString(head.Word) : "");
    }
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
    row.Numbers[1] = level;
    row.Numbers[2] = level <= Rung::Corps ? group.GetStrength() : unit.GetPower();
    row.Numbers[3] = group.CountLeaderUnits() - 1;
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
    TGUITable::Fill();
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
    button->SetHint(GetLocalString("strGUIcustRepPromoteCancel"));
    OnClick(*button, [this, uid = row.UnitUID] { TogglePromotion(uid); });
}

void TGUICustomReport::TogglePromotion(int unitUID) {
    PlaySoftTick();
    TUnit* unit = GameSim->PlayerFaction->GetUnitByUID(unitUID);
    if (!unit || !unit->GetParentGroup()) return;
    const bool isAsked = unit->PromotionRequest != 0;
    const std::string leader = unit->GetLeader() ? unit->GetLeader()->GetName() : unit->GetDisplayName();
    unit->PromotionRequest = !isAsked;
    unit->GetParentGroup()->SyncPromotionOrder();
    SetStatusMessage(FormatLocal(
        GetLocalString(isAsked ? "strGUIcustRepPromoteRequestRemoved" : "strGUIcustRepPromoteRequestSet"), {leader}));
    Update();
}

void TGUICustomReport::ShowCommander(const std::string& place, const TTableRow& row) {
    const int level = row.Numbers[1];
    if (level <= Rung::Corps)
        SetNameInk(place, InkOnPaper(level == Rung::Army ? row.Nation->Color : row.Nation->SecondaryColor));
    ShowPlace(place, row, "strGUIcustRepStackGoto");
    ShowCells(place, {std::to_string(row.Numbers[1]), std::to_string(row.Numbers[2]), row.Texts[3],
                      std::to_string(row.Numbers[3]), std::to_string(row.Numbers[4]), row.Texts[4]});
}

void TGUICustomReport::ShowModifier(const std::string& place, const TTableRow& row) {
    if (auto* image = Find<TZekImage>("imgEntityIcon" + place)) {
        image->SetImage(row.Texts[1]);
        std::string effects = FactionMods.Get(row.Numbers[2])->GetEffectText();
        if (effects.starts_with(BlockDelimiter)) effects.erase(0, 1); // the line break before the first
        image->SetHint(effects);
    }
    const int kind = row.Numbers[1];
    ShowCells(place, {GetLocalString(kind == FacModKind::None ? "strFMKindAll" : Concat("strFMKind", kind))});
    ShowName("lbLong" + place, row.Texts[3]);
}
