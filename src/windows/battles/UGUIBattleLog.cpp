// One round of a battle, unit by unit.
#include "windows/battles/UGUIBattleLog.h"

#include "commands/UClickSounds.h"
#include "commands/states/UGameStates.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int RowsOfSide = 8, ShownFlags = 8;

/// The general who leads it, unless the unit is he, and its army, if that is to be told.
std::string DescribeCommand(const TBattleLogUnitInfo& unit, bool withArmy) {
    const TModel* leader = Models.TryGet(unit.LeaderModelUID);
    if (!leader || leader->Name == unit.UnitName) return withArmy ? unit.GroupName : "";
    return withArmy ? Concat(leader->ShortName, ", ", unit.GroupName)
                    : FormatLocal(GetLocalString("strBattleLedBy"), {leader->Name});
}

std::string DescribeFormation(const TBattleLogUnitInfo& unit) {
    const bool led = HasText(unit.CommanderName);
    return Concat(GetLocalString("strGUIBRD_SelfFormation"), " ", unit.GroupName, led ? ", " : "",
                  led ? unit.CommanderName : "");
}

} // namespace

void TGUIBattleLog::Reset() {
    TGUIWindow::Reset();
    Round = 0;
    if (Root) Root->SetScrollPos(0);
}

void TGUIBattleLog::Init() {
    BindScrolling();
    OnClick(
        "btn_ToBattleReport",
        [] {
            PlayTick();
            GameStates.Show(stBattleLog, false);
            GameStates.Show(inoUseNewWindowsCW ? stGUIBattleSummary : stBattleReport, true);
        },
        WhileHosting::Answer);
    ForEach<TZekGraphicButton>("btnRound", [&](TZekGraphicButton& button, int round) {
        button.SetCaption(Concat(GetLocalString("strGUIBRD_DisplayingRound"), " ", round + 1));
        OnChoice(
            button,
            [this, round] {
                Round = round;
                Root->SetScrollPos(0);
            },
            WhileHosting::Answer);
    });
}

void TGUIBattleLog::Fill() {
    if (!ReadReport()) {
        ForEach<TZekGraphicButton>("btnRound", [](TZekGraphicButton& button, int) { button.Hide(); });
        return;
    }
    Round = std::clamp(Round, FirstRound, std::max(LastRound, FirstRound));
    ForEach<TZekGraphicButton>("btnRound", [&](TZekGraphicButton& button, int round) {
        button.Show(WasFought(round));
        button.Checked = round == Round;
    });
    FillHeads(Round);
    SetText("lbRoundNumberTitle", Concat(GetLocalString("strGUIBRD_DisplayingRound"), " ", Round + 1));
    FillPostures();
    FillTotals(CountRound(TRecordSide::Own, Round), CountRound(TRecordSide::Enemy, Round));
    FillCommitments(Round);
    const TBattleLog& log = Battle.Log;
    const int own = log.CountRoundEntries(Round, TRecordSide::Own);
    const int enemy = log.CountRoundEntries(Round, TRecordSide::Enemy);
    std::uint32_t flags = 0;
    for (const TRecordSide side : {TRecordSide::Own, TRecordSide::Enemy})
        for (int n = 0; n < log.CountRoundEntries(Round, side); ++n)
            flags |= GetToldFlags(*log.GetNthRoundEntry(n, Round, side));
    NameFlags(ListFlags(flags), "btn_ToBattleReport");
    const bool oneArmy = FillArmy("Own", TRecordSide::Own, own), oneFoe = FillArmy("Opp", TRecordSide::Enemy, enemy);
    FillRows(RowsOfSide, std::max(own, enemy), [&](int row, int entry) {
        const auto fill = [&](int widget, TRecordSide side, int count) {
            const bool used = entry >= 0 && entry < count;
            FillRow(widget, used ? log.GetNthRoundEntry(entry, Round, side) : nullptr,
                    !(side == TRecordSide::Own ? oneArmy : oneFoe));
        };
        fill(1 + row, TRecordSide::Own, own);
        fill(1 + RowsOfSide + row, TRecordSide::Enemy, enemy);
    });
}

bool TGUIBattleLog::FillArmy(std::string_view whose, TRecordSide side, int count) const {
    const std::string label = Concat("lb", whose, "HeadGroup");
    const TBattleLogUnitInfo* first = count > 0 ? Battle.Log.GetNthRoundEntry(0, Round, side) : nullptr;
    bool isOne = first != nullptr;
    for (int n = 1; n < count; ++n)
        isOne = isOne && Battle.Log.GetNthRoundEntry(n, Round, side)->GroupName == first->GroupName;
    SetText(label, isOne ? first->GroupName : "");
    SetHint(label, isOne ? DescribeFormation(*first) : "");
    return isOne;
}

void TGUIBattleLog::FillRow(int row, const TBattleLogUnitInfo* unit, bool withArmy) const {
    for (int index = 0; index < ShownFlags; ++index)
        if (auto* image = Find<TZekImage>(CellName("imgFlag", row, index))) Clear(*image);
    SetVisible(Concat("imgRule", row), unit != nullptr);
    const TUnitDef* def = unit ? UnitDefs.TryGet(unit->UnitDefUID) : nullptr;
    if (auto* portrait = Find<TZekImage>(Concat("imgPortrait", row))) {
        constexpr int small = 44; // in percent
        portrait->SetImage(def ? def->GetArmyOrFleetName() : std::string(NoPicture));
        portrait->ScalePercent = small;
    }
    SetText(Concat("lbUnitName", row), unit ? unit->UnitName : "");
    SetText(Concat("lbGroupName", row), unit ? DescribeCommand(*unit, withArmy) : "");
    const int elements = unit ? CountCommitted(*unit) : 0;
    SetText(Concat("lbCommited", row),
            elements > 0 ? FormatLocal(GetLocalString("strBattleElementsShort"), {elements}) : "");
    SetHint(Concat("lbCommited", row), elements > 0 ? CountElements(elements) : "");
    SetHint(Concat("lbGroupName", row), unit ? DescribeFormation(*unit) : "");
    const auto pair = [&](std::string_view name, int hits, int cohesion) {
        const auto write = [&](int value) { return unit ? WriteCell(value) : ""; };
        SetText(Concat("lb", name, "Hits", row), write(hits));
        SetText(Concat("lb", name, "Coh", row), write(cohesion));
    };
    const TBattleLogUnitInfo shown = unit ? *unit : TBattleLogUnitInfo();
    pair("Start", shown.Start.Hits, shown.Start.Cohesion);
    pair("End", shown.Current.Hits, shown.Current.Cohesion);
    pair("Done", shown.HitsDone, shown.CohesionDone);
    pair("Rec", shown.HitsReceived, shown.CohesionReceived);
    const std::vector<TFlagTexts> flags = ListFlags(GetToldFlags(shown));
    for (int place = 0; place < std::min(ShownFlags, CountOf(flags)); ++place) {
        const std::string name = CellName("imgFlag", row, place);
        SetImage(name, flags[place].Picture);
        if (auto* image = Find<TZekImage>(name)) image->ScalePercent = SmallFlag;
        SetHint(name, flags[place].Text);
    }
}
