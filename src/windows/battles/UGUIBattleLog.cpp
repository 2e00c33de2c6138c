// One round of a battle, unit by unit.
#include "windows/battles/UGUIBattleLog.h"

#include "commands/UClickSounds.h"
#include "commands/states/UGameStates.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/texts/ULocalize.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int RowsOfSide = 4, ShownFlags = 13, FlagCount = 32;

/// With the general who leads it, unless the unit is he.
std::string DescribeUnit(const TBattleLogUnitInfo& unit) {
    const TModel* leader = unit.LeaderModelUID == NoUID ? nullptr : Models.TryGet(unit.LeaderModelUID);
    return leader && leader->Name != unit.UnitName ? Concat(unit.UnitName, ", ", leader->Name) : unit.UnitName;
}

std::string DescribeFormation(const TBattleLogUnitInfo& unit) {
    const bool led = !unit.CommanderName.empty() && unit.CommanderName != NullText;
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
    Round = std::clamp(Round, 0, std::max(LastRound, 0));
    ForEach<TZekGraphicButton>("btnRound", [&](TZekGraphicButton& button, int round) {
        button.Show(round <= LastRound);
        button.Checked = round == Round;
    });
    FillHeads();
    FillPostures();
    FillTotals(CountRound(TRecordSide::Own, Round), CountRound(TRecordSide::Enemy, Round));
    FillCommitments(Round);
    const TBattleLog& log = Battle.Log;
    const int own = log.CountRoundEntries(Round, TRecordSide::Own);
    const int enemy = log.CountRoundEntries(Round, TRecordSide::Enemy);
    FillRows(RowsOfSide, std::max(own, enemy), [&](int row, int entry) {
        const auto fill = [&](int widget, TRecordSide side, int count) {
            const bool used = entry >= 0 && entry < count;
            FillRow(widget, used ? log.GetNthRoundEntry(entry, Round, side) : nullptr,
                    Concat("[", entry + 1, "/", count, "] "));
        };
        fill(1 + row, TRecordSide::Own, own);
        fill(1 + RowsOfSide + row, TRecordSide::Enemy, enemy);
    });
}

void TGUIBattleLog::FillRow(int row, const TBattleLogUnitInfo* unit, std::string_view number) const {
    for (int index = 0; index < ShownFlags; ++index)
        if (auto* image = Find<TZekImage>(CellName("imgFlag", row, index))) Clear(*image);
    const TUnitDef* def = unit ? UnitDefs.TryGet(unit->UnitDefUID) : nullptr;
    SetImage(Concat("imgPortrait", row), def ? def->GetArmyOrFleetName() : "NothingBitmap.bmp");
    SetText(Concat("lbUnitName", row), unit ? Concat(number, DescribeUnit(*unit)) : "");
    SetText(Concat("lbGroupName", row), unit ? unit->GroupName : "");
    SetHint(Concat("lbGroupName", row), unit ? DescribeFormation(*unit) : "");
    SetText(Concat("lbCommited", row),
            unit ? Concat(GetLocalString("strGUIBRD_SelfCommited"), " ", unit->ElementsCommitted) : "");
    const auto line = [&](std::string_view label, std::string_view key, int hits, int cohesion) {
        SetText(Concat(label, row), unit ? FormatLocal(GetLocalString(key), {hits, cohesion}) : "");
    };
    const TBattleLogUnitInfo shown = unit ? *unit : TBattleLogUnitInfo();
    line("lbStart", "strGUIBRD_SelfAtStart", shown.Start.Hits, shown.Start.Cohesion);
    line("lbEnd", "strGUIBRD_SelfAtEnd", shown.Current.Hits, shown.Current.Cohesion);
    line("lbDone", "strGUIBRD_SelfInflicted", shown.HitsDone, shown.CohesionDone);
    line("lbRec", "strGUIBRD_SelfSuffered", shown.HitsReceived, shown.CohesionReceived);
    int place = 0;
    for (int flag = 1; flag <= FlagCount && place < ShownFlags; ++flag) {
        if (!(shown.CombatFlags >> (flag - 1) & 1)) continue;
        const std::string name = CellName("imgFlag", row, place++), number = Concat(flag < 10 ? "0" : "", flag);
        SetImage(name, Concat("CbtFlag", number, ".png"));
        SetHint(name, GetLocalString(Concat("strGUIBRD_CbtFlag", number)));
    }
}
