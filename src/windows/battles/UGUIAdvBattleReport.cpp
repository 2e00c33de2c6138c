// A battle unit by unit.
#include "windows/battles/UGUIAdvBattleReport.h"

#include "combat/plans/UBattlePlanDef.h"
#include "commands/UClickSounds.h"
#include "commands/forces/UForceTexts.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "forces/definitions/UModel.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "world/map/URegionDefs.h"

#include <bit>
#include <set>

namespace {

constexpr int VisibleRows = 6;
constexpr int ShownDeeds = 6;
constexpr int RoomForLeaders = 405; ///< no figures stand beside their names
constexpr int FirstRoundView = 2;   ///< after the outcome and the start

enum class PlanOutcome { Success, Failure, Countered };

/// The enemy's rows follow our own.
int FirstRowOf(TRecordSide side) {
    return side == TRecordSide::Own ? 1 : 1 + VisibleRows;
}

std::string DescribeFighting(const TBattleLogUnitInfo& unit) {
    const auto line = [](std::string_view key, int value, bool good) {
        return Concat(DefaultColorTag(), GetLocalString(key), " ",
                      ColorTagText(GetLocalString(good ? "$colAlmondGreen2" : "$colTomato")), value, "\xA7");
    };
    const bool hits = unit.HitsDone >= unit.HitsReceived, cohesion = unit.CohesionDone >= unit.CohesionReceived;
    return Concat(line("strGUIBRD_TTSumUnit_DoneHits", unit.HitsDone, hits),
                  line("strGUIBRD_TTSumUnit_DoneCoh", unit.CohesionDone, cohesion),
                  line("strGUIBRD_TTSumUnit_RecHits", unit.HitsReceived, hits),
                  line("strGUIBRD_TTSumUnit_RecCoh", unit.CohesionReceived, cohesion), "\xA7");
}

TRatingTexts GetRatingsOf(const TBattleLogUnitInfo& unit) {
    return {unit.LeaderStrategic, unit.LeaderOffensive, unit.LeaderDefensive};
}

void TellBelowName(TZekLabel& words, int room, const std::string& told) {
    words.Width = words.DesignWidth = room;
    words.SetCaption(told);
}

bool WasDestroyed(const TBattleLogUnitInfo& unit) {
    return unit.Start.Hits - unit.HitsReceived < 1;
}

/// Where the signs of a unit stand. The ribbon of the destroyed takes the first place.
struct TFlagGrid {
    int Columns, Lines, Size, ScalePercent, Gap;

    int CountPlaces(bool destroyed) const { return Columns * Lines - destroyed; }
};
/// The whole battle has room for what told most, a round for all that is counted below: in one line if they are few.
constexpr TFlagGrid FlagsOfBattle{3, 1, 22, 100, 4}, FewFlagsOfRound{4, 1, 18, SmallFlag, 4},
    FlagsOfRound{5, 2, 16, 73, 2};

PlanOutcome JudgePlan(const TBattlePlans::TOutcomes& outcomes) {
    return outcomes.Failures > outcomes.Successes   ? PlanOutcome::Failure
           : outcomes.Counters > outcomes.Successes ? PlanOutcome::Countered
                                                    : PlanOutcome::Success;
}

/// Each group carries out the plan for itself. A single failure is enough for the side to go on without one.
bool FailedForAny(const TBattlePlans::TOutcomes& outcomes) {
    return outcomes.Failures + outcomes.Counters > 0;
}

/// Follows the sentence on a plan that most have carried out.
std::string TellFailureOfSome(const TBattlePlans::TOutcomes& outcomes) {
    const bool failedForSome = JudgePlan(outcomes) == PlanOutcome::Success && FailedForAny(outcomes);
    return failedForSome ? " " + GetLocalString("strBattlePlanFailedForSome") : "";
}

} // namespace

void TGUIAdvBattleReport::Reset() {
    TBattleReportWindow::Reset();
    Choose(0);
    if (Root) Root->SetScrollPos(0);
}

// --- The choice of what is shown

void TGUIAdvBattleReport::Init() {
    BindScrolling();
    for (const TZekDxComponent* widget : Root->GetWidgets()) TopsInForm.try_emplace(widget, widget->Top);
    BindSwitch(true, "strSwitchToBtlSummaryHint");
    OnClick("btnLog", [] { GameStates.Show(stBattleLog, true); }, WhileHosting::Answer);
    ForEach<TZekGraphicButton>("btn_State", [&](TZekGraphicButton& button, int view) {
        button.SetCaption(GetLocalString(Concat("strGUI_ABR_Round", view)));
        OnClick(
            button,
            [this, view] {
                PlaySoftTick();
                Choose(view);
                Update();
            },
            WhileHosting::Answer);
    });
}

void TGUIAdvBattleReport::Choose(int view) {
    Chosen = view;
    Shown = view == 0 ? View::Outcome : view == 1 ? View::Start : View::Round;
    Round = view - FirstRoundView;
}

void TGUIAdvBattleReport::Fill() {
    if (!ReadReport()) return;
    if (Shown == View::Round && !WasFought(Round)) Choose(0);
    ForEach<TZekGraphicButton>("btn_State", [&](TZekGraphicButton& button, int view) {
        button.Show(view < FirstRoundView || WasFought(view - FirstRoundView));
        button.Checked = view == Chosen;
    });
    FillHeads(GetLedRound());
    FillPostures();
    const std::string verdict = DescribeVerdict();
    const std::string view = Shown == View::Start ? GetLocalString("strGUI_ABR_DisplayingStart")
                             : Shown == View::Outcome
                                 ? (verdict.empty() ? GetLocalString("strGUI_ABR_DisplayingResult") : verdict)
                                 : Concat(GetLocalString("strGUIBRD_DisplayingRound"), " ", Round + 1);
    const bool hasPlans = FillPlans();
    const TUnits own = ListUnits(TRecordSide::Own), enemy = ListUnits(TRecordSide::Enemy);
    Root->VisibleRows = VisibleRows;
    Root->RowCount = 1 + std::max(CountOf(ListTroops(own)), CountOf(ListTroops(enemy)));
    Root->SetScrollPos(std::clamp(Root->ScrollPos, 0, std::max(Root->RowCount - VisibleRows, 0)));
    const std::string colors = NameSigns(own, enemy);
    SetText("lbRoundNumberTitle", colors.empty() ? view : Concat(view, ". ", colors));
    FillSide(TRecordSide::Own, own);
    FillSide(TRecordSide::Enemy, enemy);

    FillSums();
    ShowHeads();
    FillCommitments(Shown == View::Round ? Round : -1);
    for (const char* label : {"lbLeftWhy", "lbRightWhy"})
        SetText(label, Shown == View::Outcome ? GetLocalString("strBattleReasons")
                       : Shown == View::Start ? GetLocalString("strBattleSetOut")
                                              : "");
    FillSigns(Shown == View::Outcome ? Signs::All : Shown == View::Start ? Signs::KnownBefore : Signs::None);
    FillDeeds("Own", "lbOwnUnitsCommited", own);
    FillDeeds("Enm", "lbOppUnitsCommited", enemy);
    FillCourse("lbLeftCourse", Battle.Own, Battle.Enemy.ElementsCaptured, Shown == View::Outcome && !hasPlans);
    FillCourse("lbRightCourse", Battle.Enemy, Battle.Own.ElementsCaptured, Shown == View::Outcome && !hasPlans);
    FillTroops("Own", own);
    FillTroops("Enm", enemy);
    SpreadGroups();
}

/// Whose commanders are named.
int TGUIAdvBattleReport::GetLedRound() const {
    return Shown == View::Round ? Round : Shown == View::Start ? FirstRound : NoRound;
}

/// Before the first shot the figures stand alone, and the heads end where they do.
void TGUIAdvBattleReport::ShowHeads() const {
    const bool isStart = Shown == View::Start;
    for (const char* side : {"lbLeft", "lbRight"}) {
        for (const char* head : {"HeadHits", "HeadCohesion", "HeadWhy"}) SetVisible(Concat(side, head), !isStart);
        for (const char* head : {"StartHits", "StartCohesion"}) SetVisible(Concat(side, head), isStart);
    }
}

/// Of both sides: in the shown round, in the whole battle, or before it.
void TGUIAdvBattleReport::FillSums() const {
    if (Shown == View::Round) {
        FillTotals(CountRound(TRecordSide::Own, Round), CountRound(TRecordSide::Enemy, Round));
        for (const char* label : {"lbLeftTOE", "lbRightTOE"}) SetText(label, "");
    } else if (Shown == View::Outcome) {
        FillTotals(CountWhole(TRecordSide::Own), CountWhole(TRecordSide::Enemy));
        FillEquipment();
    } else {
        SetText("lbTotalRec", GetLocalString("strBattleOurForces"));
        SetText("lbTotalDone", GetLocalString("strBattleTheirForces"));
        FillEquipment(BeforeTheFight::Yes);
    }
    for (const char* kind : {"Done", "Rec"}) // before the first shot there are none
        for (const char* part : {"imgTotalHits", "lbTotalHits", "imgTotalCoh", "lbTotalCoh"})
            SetVisible(Concat(part, kind), Shown != View::Start);
    ShowStrength("Rec", TRecordSide::Own);
    ShowStrength("Done", TRecordSide::Enemy);
}

/// Of all units in the list, before the battle.
void TGUIAdvBattleReport::ShowStrength(std::string_view kind, TRecordSide side) const {
    TSideActivity all;
    for (const TBattleLogUnitInfo& unit : ListTroops(ListUnits(side))) {
        all.Hits += unit.Start.Hits;
        all.Cohesion += unit.Start.Cohesion;
    }
    const bool isShown = Shown == View::Start;
    SetText(Concat("lbStrengthHits", kind), isShown ? WriteFigure(all.Hits) : "");
    SetText(Concat("lbStrengthCoh", kind), isShown ? WriteFigure(all.Cohesion) : "");
}

// --- The units

TGUIAdvBattleReport::TUnits TGUIAdvBattleReport::ListUnits(TRecordSide side) const {
    if (Shown != View::Round) return ListWhole(side);
    TUnits units;
    for (int n = 0; n < Battle.Log.CountRoundEntries(Round, side); ++n)
        units.push_back(*Battle.Log.GetNthRoundEntry(n, Round, side));
    for (TBattleLogUnitInfo& unit : units) unit.CombatFlags = GetToldFlags(unit);
    return units;
}

/// Those who lost most stand first, and staff and wagons last.
TGUIAdvBattleReport::TUnits TGUIAdvBattleReport::ListTroops(const TUnits& all) const {
    TUnits troops;
    std::ranges::copy_if(all, std::back_inserter(troops), HasTroops);
    if (Shown != View::Start)
        std::ranges::stable_sort(troops, std::greater(), [](const TBattleLogUnitInfo& unit) {
            return std::tuple(WasDestroyed(unit), !IsTrain(unit), unit.HitsReceived, unit.CohesionReceived);
        });
    return troops;
}

/// The leaders share the first row.
void TGUIAdvBattleReport::FillSide(TRecordSide side, const TUnits& all) const {
    const TUnits units = ListTroops(all);
    for (int row = 0; row < VisibleRows; ++row) {
        const int widget = FirstRowOf(side) + row, entry = Root->ScrollPos + row - 1;
        ClearRow(widget);
        SetVisible(Concat("imgRule", widget), entry < CountOf(units));
        if (entry < 0)
            FillLeaders(widget, all);
        else if (entry < CountOf(units))
            FillUnit(widget, units[entry]);
    }
}

void TGUIAdvBattleReport::ClearRow(int row) const {
    for (const char* label : {"lbUnitName", "lbElements", "lbStartHits", "lbLostHits", "lbStartCoh", "lbLostCoh",
                              "lbSentHits", "lbSentCoh"})
        SetText(Concat(label, row), "");
    for (const char* image : {"imgStartHits", "imgStartCoh", "imgBlackRibbon"}) SetVisible(Concat(image, row), false);
    if (auto* image = Find<TZekImage>(Concat("imgEltPortrait", row))) Clear(*image);
    for (int index = 0; index < FlagsOfRound.CountPlaces(false); ++index)
        if (auto* image = Find<TZekImage>(CellName("imgFlag", row, index))) Clear(*image);
}

/// Whoever commands them all stands first. Those for whom there is no room are only named in the hint.
void TGUIAdvBattleReport::FillLeaders(int row, TUnits units) const {
    SetText(Concat("lbUnitName", row), GetLocalString(row == 1 ? "strGUIBRD_OwnCmdTitle" : "strGUIBRD_OppCmdTitle"));
    auto* words = Find<TZekLabel>(Concat("lbElements", row));
    if (!words) return;
    std::string picture, names; ///< one picture for all of them
    Lines described;
    const auto add = [&](const TModel& leader, const TRatingTexts& ratings, const std::string& told) {
        if (picture.empty()) picture = GetSmallPortrait(leader);
        described.push_back(NameWithRatings(leader.Name, ratings));
        const std::string longer = Concat(names, names.empty() ? "" : ", ", told);
        if (TextWidthByFont(longer, words->FontID) <= RoomForLeaders) names = longer;
    };
    const TRecordSide side = row == 1 ? TRecordSide::Own : TRecordSide::Enemy;
    const TModel* chief = FindCommander(side, GetLedRound());
    const auto isLedByChief = [&](const TBattleLogUnitInfo& unit) {
        return chief && unit.LeaderModelUID == chief->UID;
    };
    const auto others = std::stable_partition(units.begin(), units.end(), isLedByChief);
    // He may lead a force beside them that did not fight.
    if (chief && others == units.begin()) {
        const TLeaderRecord record = FindLeaderRecord(side == TRecordSide::Own ? Battle.Own : Battle.Enemy, *chief);
        add(*chief, {record.Strategic, record.Offensive, record.Defensive}, chief->ShortName);
    }
    for (const TBattleLogUnitInfo& unit : units)
        if (const TModel* leader = Models.TryGet(unit.LeaderModelUID))
            add(*leader, GetRatingsOf(unit), TellJoining(unit, "strBattleLeaderJoined", leader->ShortName));
    ShowFigure(row, picture, described);
    TellBelowName(*words, RoomForLeaders, names);
    if (described.size() == 1) SetText(Concat("lbUnitName", row), GetLocalString("strBattleOneCommander"));
    if (described.empty()) SetText(Concat("lbUnitName", row), GetLocalString("strNoGeneral"));
}

void TGUIAdvBattleReport::FillUnit(int row, const TBattleLogUnitInfo& unit) const {
    const bool start = Shown == View::Start;
    const bool destroyed = !start && WasDestroyed(unit);
    if (auto* name = Find<TZekLabel>(Concat("lbUnitName", row))) {
        const TModel* leader = Models.TryGet(unit.LeaderModelUID);
        name->SetCaption(unit.UnitName);
        name->SetHint(leader ? NameWithRatings(leader->Name, GetRatingsOf(unit)) : "");
        name->FontColor = destroyed ? InkWarningColor : InkColor;
    }
    const auto show = [&](std::string_view kind, int before, int lost) {
        SetText(Concat(start ? "lbSent" : "lbStart", kind, row), WriteFigure(before));
        SetText(Concat("lbLost", kind, row), start || lost <= 0 ? "" : WriteFigure(-lost));
    };
    show("Hits", unit.Start.Hits, unit.HitsReceived);
    show("Coh", unit.Start.Cohesion, unit.CohesionReceived);
    for (const char* name : {"imgStartHits", "imgStartCoh"})
        if (auto* image = Find<TZekImage>(Concat(name, row))) {
            image->Show(true);
            image->PlainHint = true;
            image->SetHint(start ? "" : DescribeFighting(unit));
        }
    FillElements(row, unit);
    if (destroyed) SetText(Concat("lbElements", row), GetLocalString("strBattleDestroyed"));
    if (!start) FillFlags(row, unit, destroyed);
}

/// Told where the whole battle is listed as it began.
bool TGUIAdvBattleReport::HasJoinedLater(const TBattleLogUnitInfo& unit) const {
    return Shown == View::Start && unit.Round > FirstRound;
}

std::string TGUIAdvBattleReport::TellJoining(const TBattleLogUnitInfo& unit, std::string_view key,
                                             const std::string& told) const {
    return HasJoinedLater(unit) ? FormatLocal(GetLocalString(key), {told, unit.Round + 1}) : told;
}

/// Before the first shot the figures leave it more room.
int TGUIAdvBattleReport::GetRoomBelowName() const {
    constexpr int usual = 155, atStart = 264;
    return Shown == View::Start ? atStart : usual;
}

/// "8 infantry, 1 artillery", or how many there are, if they are all of one arm.
std::string TGUIAdvBattleReport::DescribeParts(const TBattleLogUnitInfo& unit) {
    TArmCounts arms;
    for (const TElement& element : ListElements(unit))
        if (!element.Model->IsLeaderOnly()) AddToArms(arms, element.Model->Family);
    const int troops = CountTroops(unit), others = troops - arms.Total;
    Lines parts = TellArms(arms).Words;
    if (parts.size() < 2) return CountElements(troops);
    if (others > 0) parts.push_back(FormatLocal(GetLocalString("strBattleOtherParts"), {others}));
    return Join(parts, ", ");
}

/// The picture is that of its main arm.
void TGUIAdvBattleReport::FillElements(int row, const TBattleLogUnitInfo& unit) const {
    std::map<std::string, int> pictures;
    std::string picture;
    Lines described;
    for (const auto& [name, model] : ListElements(unit)) {
        described.push_back(Concat(name, ", ", model->Name, ", ", strPowerAbr, " ", ::Round(model->GetPowerValue())));
        if (model->IsLeaderOnly()) continue;
        const std::string portrait = GetSmallPortrait(*model);
        if (++pictures[portrait] > pictures[picture]) picture = portrait;
    }
    ShowFigure(row, picture, described);
    auto* words = Find<TZekLabel>(Concat("lbElements", row));
    if (!words) return;
    const std::string parts = TellJoining(unit, "strBattleJoined", DescribeParts(unit));
    const int room = GetRoomBelowName();
    TellBelowName(*words, room,
                  TextWidthByFont(parts, words->FontID) <= room
                      ? parts
                      : TellJoining(unit, "strBattleJoined", CountElements(CountTroops(unit))));
}

void TGUIAdvBattleReport::ShowFigure(int row, const std::string& picture, const Lines& described) const {
    constexpr int scale = 60; // in percent
    auto* image = Find<TZekImage>(Concat("imgEltPortrait", row));
    if (!image || picture.empty()) return;
    image->SetImage(picture);
    image->ScalePercent = scale;
    image->SetHint(Join(described, "\xA7"));
}

/// What befell the elements of a side in the shown round, the most frequent first, as far as there are places for it.
std::vector<TGUIAdvBattleReport::TDeed> TGUIAdvBattleReport::ListDeeds(const TUnits& units) const {
    std::vector<TDeed> deeds;
    for (int flag = 1; flag <= CombatFlagCount && Shown == View::Round; ++flag) {
        int count = 0;
        for (const TBattleLogUnitInfo& unit : units)
            if (unit.CombatFlags >> (flag - 1) & 1) count += CountCommitted(unit);
        if (count > 0) deeds.push_back({flag, count});
    }
    std::ranges::stable_sort(deeds, std::greater(), &TDeed::Count);
    if (CountOf(deeds) > ShownDeeds) deeds.resize(ShownDeeds);
    return deeds;
}

/// Of the rows in view, up to the first free place of each.
std::uint32_t TGUIAdvBattleReport::GatherFlags(const TUnits& inView) const {
    const TFlagGrid& grid = Shown == View::Round ? FlagsOfRound : FlagsOfBattle;
    std::uint32_t flags = 0;
    for (const TBattleLogUnitInfo& unit : inView)
        flags |= KeepWeightiest(unit.CombatFlags & Explained, grid.CountPlaces(WasDestroyed(unit)));
    return flags;
}

/// Below the table, but for those that the deeds explain. What there is no room for is not shown in the rows either.
/// Returns what the colours mean, unless that stands there alone.
std::string TGUIAdvBattleReport::NameSigns(const TUnits& own, const TUnits& enemy) {
    Explained = ~0U;
    SetText("lbSignColors", "");
    TUnits inView;
    std::uint32_t deeds = 0;
    for (const TUnits* units : {&own, &enemy}) {
        const TUnits troops = ListTroops(*units);
        const int first = std::max(Root->ScrollPos - 1, 0), end = Root->ScrollPos + VisibleRows - 1;
        for (int entry = first; entry < std::min(end, CountOf(troops)); ++entry) inView.push_back(troops[entry]);
        for (const TDeed& deed : ListDeeds(*units)) deeds |= 1U << (deed.Flag - 1);
    }
    if (Shown == View::Start) inView.clear();
    std::vector<TFlagTexts> others;
    if (Shown == View::Outcome) others = ListPlanSigns();
    if (std::ranges::any_of(inView, WasDestroyed))
        others.push_back({"BR-deadunit.png", GetLocalString("strBattleDestroyed"), Effect::Hindered});
    const auto nameAll = [&](std::uint32_t flags) {
        std::vector<TFlagTexts> named = others;
        std::ranges::copy(ListFlags(flags), std::back_inserter(named));
        return NameFlags(named, "btnSwitch") == CountOf(named);
    };
    std::uint32_t flags = GatherFlags(inView) & ~deeds;
    for (; !nameAll(flags) && flags != 0; flags = GatherFlags(inView) & ~deeds)
        Explained &= ~flags | KeepWeightiest(flags, std::popcount(flags) - 1);
    if (Shown == View::Start) SetText("lbSignColors", GetLocalString("strBattleSignTwoColors"));
    if (inView.empty()) return "";
    const bool anyIdle = std::ranges::any_of(ListFlags(GatherFlags(inView)),
                                             [](const TFlagTexts& flag) { return flag.Told == Effect::Neither; });
    const std::string colors = GetLocalString(anyIdle ? "strBattleSignColors" : "strBattleSignTwoColors");
    if (flags != 0 || !others.empty()) return colors;
    SetText("lbSignColors", colors);
    return "";
}

/// All signs of a unit are explained at each of them, also those that have no place.
void TGUIAdvBattleReport::FillFlags(int row, const TBattleLogUnitInfo& unit, bool destroyed) const {
    constexpr int betweenLines = 1, fromMiddleToRule = 17;
    const std::vector<TFlagTexts> flags = ListFlags(unit.CombatFlags & Explained);
    const TFlagGrid& grid = Shown != View::Round                                       ? FlagsOfBattle
                            : CountOf(flags) <= FewFlagsOfRound.CountPlaces(destroyed) ? FewFlagsOfRound
                                                                                       : FlagsOfRound;
    const auto *first = Find(CellName("imgFlag", row, 0)), *rule = Find(Concat("imgRule", row));
    if (!first || !rule) return;
    Lines explained{unit.UnitName};
    for (const TFlagTexts& flag : ListFlags(unit.CombatFlags))
        explained.push_back(Concat("@image=", flag.Picture, "@  ", flag.Text));
    const int count = std::min(grid.CountPlaces(destroyed), CountOf(flags)) + destroyed;
    const int step = grid.Size + grid.Gap, lineStep = grid.Size + betweenLines,
              lines = (count + grid.Columns - 1) / grid.Columns;
    const int left = first->Left, top = rule->Top - fromMiddleToRule - lines * lineStep / 2;
    const auto put = [&](TZekImage* image, int place) {
        if (!image) return;
        image->ScalePercent = grid.ScalePercent;
        image->Left = left + place % grid.Columns * step;
        image->Top = top + place / grid.Columns * lineStep;
        image->Width = image->Height = grid.Size;
    };
    SetVisible(Concat("imgBlackRibbon", row), destroyed);
    if (destroyed) put(Find<TZekImage>(Concat("imgBlackRibbon", row)), 0);
    for (int place = destroyed; place < count; ++place) {
        auto* image = Find<TZekImage>(CellName("imgFlag", row, place));
        if (!image) continue;
        image->SetImage(flags[place - destroyed].Picture);
        image->SetHint(Join(explained, "\xA7"));
        put(image, place);
    }
}

// --- What told in the battle

void TGUIAdvBattleReport::FillDeeds(std::string_view whose, std::string_view head, const TUnits& units) const {
    const std::vector<TDeed> deeds = ListDeeds(units);
    if (const auto* sent = Find<TZekLabel>(head); sent && !deeds.empty())
        SetText(head, FormatLocal(GetLocalString("strBattleOfWhich"), {sent->GetCaption()}));
    ForEach<TZekImage>(Concat("imgDeed", whose), [&](TZekImage& image, int place) {
        const std::string word = Concat("lbDeed", whose, place);
        const bool isShown = place < CountOf(deeds);
        image.Show(isShown);
        SetVisible(word, isShown);
        if (!isShown) return;
        const TFlagTexts flag = GetCombatFlag(deeds[place].Flag);
        image.SetImage(flag.Picture);
        image.SetHint(flag.Text);
        SetText(word, Concat(flag.Text, ": ", deeds[place].Count));
    });
}

void TGUIAdvBattleReport::FillTroops(std::string_view whose, const TUnits& units) const {
    TModelCounts all;
    for (const TBattleLogUnitInfo& unit : Shown == View::Start ? ListTroops(units) : TUnits())
        for (const TElement& element : ListElements(unit))
            if (!element.Model->IsLeaderOnly()) all.AddOne(element.Model->UID);
    std::ranges::stable_sort(all.Entries, std::greater(), &TModelCounts::TEntry::Count);
    ForEach<TZekLabel>(Concat("lbKind", whose), [&](TZekLabel& word, int place) {
        const std::string sign = Concat("imgKind", whose, place);
        const bool isShown = IsIndexOf(place, all.Entries);
        word.Show(isShown);
        SetVisible(sign, isShown);
        if (!isShown) return;
        const auto& [modelUID, count] = all.Entries[place];
        const TModel& model = *Models.Get(modelUID);
        SetImage(sign, model.ImageID);
        word.SetCaption(Concat(count, " ", model.Name));
    });
}

/// Before the battle nothing stands below the troops: what was sent, the signs and the kinds share the room evenly.
/// Otherwise they stand where the form has them.
void TGUIAdvBattleReport::SpreadGroups() const {
    using TParts = std::vector<TZekDxComponent*>; // of both sides
    const auto list = [&](std::initializer_list<const char*> families) {
        TParts parts;
        for (const char* family : families)
            ForEach<TZekDxComponent>(family, [&](TZekDxComponent& part, int) { parts.push_back(&part); });
        return parts;
    };
    const TParts groups[] = {{Find("lbLeftWhy"), Find("lbRightWhy"), Find("lbLeftTOE"), Find("lbRightTOE")},
                             list({"imgSignOwn", "lbSignOwn", "imgSignEnm", "lbSignEnm"}),
                             list({"imgKindOwn", "lbKindOwn", "imgKindEnm", "lbKindEnm"})};
    const TZekDxComponent* last = Find("lbLeftCourse");
    if (!last || std::ranges::any_of(groups, [](const TParts& parts) { return parts.empty() || !parts.front(); }))
        return;
    const auto topOf = [&](const TParts& parts) { return TopsInForm.at(parts.front()); };
    const auto heightOf = [&](const TParts& parts) {
        int height = 0;
        for (const TZekDxComponent* part : parts)
            if (part->Visible) height = std::max(height, TopsInForm.at(part) + part->Height - topOf(parts));
        return height;
    };
    int free = TopsInForm.at(last) + last->Height - topOf(groups[0]), gaps = 1;
    for (const TParts& parts : groups) {
        free -= heightOf(parts);
        gaps += heightOf(parts) > 0;
    }
    int top = topOf(groups[0]) + free / gaps;
    for (const TParts& parts : groups) {
        const int shift = Shown == View::Start ? top - topOf(parts) : 0;
        for (TZekDxComponent* part : parts) part->Top = TopsInForm.at(part) + shift;
        if (heightOf(parts) > 0) top += heightOf(parts) + free / gaps;
    }
}

/// In place of the plans, when nobody had any.
void TGUIAdvBattleReport::FillCourse(std::string_view label, const TSideSummary& side, int captured,
                                     bool isShown) const {
    if (!isShown) return SetText(label, "");
    const int all = side.StartElements.Total(), byFire = side.LostToFire.Total(), byHand = side.LostInAssault.Total();
    const char* kind = byFire > 0 && byHand > 0 ? ""
                       : byFire > 0             ? "Fire"
                       : byHand > 0             ? "Hand"
                       : captured > 0           ? "Captured"
                                                : "Whole";
    const int first = byFire > 0 ? byFire : byHand > 0 ? byHand : captured > 0 ? captured : all;
    SetText(label, Concat(FormatLocal(GetLocalString(Concat("strBattleCourse", kind)), {first, all, byHand}),
                          side.LongestRange > 0
                              ? "\xA7" + FormatLocal(GetLocalString("strBattleOpenedFire"), {side.LongestRange})
                              : ""));
}

// --- The plans

bool TGUIAdvBattleReport::FillPlans() {
    for (const char* family : {"btnOwnBP", "btnEnmBP"}) HidePlanCards(family, 1);
    for (const char* label : {"lbLeftPlans", "lbRightPlans"}) SetText(label, "");
    for (const char* family : {"lbOwnPlan", "lbEnmPlan"})
        ForEach<TZekLabel>(family, [](TZekLabel& label, int) { label.SetCaption(""); });
    if (Shown == View::Start) return false;
    TBattlePlans plans;
    plans.UnSerialize(Battle.PlansText);
    for (const TPlanSide side : {TPlanSide::A, TPlanSide::B}) {
        const bool own = side == TPlanSide::A;
        if (Shown == View::Round) {
            FillPlan(plans, {Round, Round}, side, 1);
            SetText(own ? "lbLeftPlans" : "lbRightPlans", TellPlan(plans, Round, side));
            continue;
        }
        int place = 0;
        for (const TPlanSpan& span : ListPlanSpans(plans, side)) {
            NamePlan(plans, span, side, Concat(own ? "lbOwnPlan" : "lbEnmPlan", place));
            FillPlan(plans, span, side, ++place);
        }
    }
    return plans.GetPlanDef(std::max(Round, 0), TPlanSide::A) != nullptr;
}

/// The rounds in which a side kept to one plan.
std::vector<TGUIAdvBattleReport::TPlanSpan> TGUIAdvBattleReport::ListPlanSpans(const TBattlePlans& plans,
                                                                               TPlanSide side) const {
    std::vector<TPlanSpan> spans;
    const auto isSame = [&](int round, int other) {
        return plans.GetPlanDef(round, side) == plans.GetPlanDef(other, side) &&
               (FindFailure(plans, round, side) == NoRound) == (FindFailure(plans, other, side) == NoRound);
    };
    for (int round = 0; round <= LastRound && plans.GetPlanDef(round, side); ++round)
        if (!spans.empty() && isSame(spans.back().Last, round))
            spans.back().Last = round;
        else
            spans.push_back({round, round});
    return spans;
}

/// "2: Storm the Line, failed", "3-6: Balanced Deployment, as that failed"
void TGUIAdvBattleReport::NamePlan(const TBattlePlans& plans, TPlanSpan span, TPlanSide side,
                                   const std::string& label) const {
    auto* text = Find<TZekLabel>(label, Missing::Ignore);
    if (!text) return;
    const auto [first, last] = span;
    const std::string& plan = plans.GetPlanDef(first, side)->Name;
    const std::string name = first == last
                                 ? FormatLocal(GetLocalString("strBattlePlanOfRound"), {first + 1, plan})
                                 : FormatLocal(GetLocalString("strBattlePlanOfRounds"), {first + 1, last + 1, plan});
    const TBattlePlans::TOutcomes outcomes = plans.GetPlanInfo(last, side).Outcomes;
    const char* end = FindFailure(plans, first, side) != NoRound    ? "strBattlePlanAfterFailure"
                      : JudgePlan(outcomes) != PlanOutcome::Success ? "strBattlePlanAndFailure"
                      : FailedForAny(outcomes)                      ? "strBattlePlanAndFailureOfSome"
                                                                    : "";
    text->SetCaption(*end ? FormatLocal(GetLocalString(end), {name}) : name);
    if (text->GetTextHeight() > text->Height) text->SetCaption(name);
}

/// The round before it in which the side's plan failed: whoever fails goes on without one.
int TGUIAdvBattleReport::FindFailure(const TBattlePlans& plans, int round, TPlanSide side) {
    for (int before = 0; before < round; ++before)
        if (FailedForAny(plans.GetPlanInfo(before, side).Outcomes)) return before;
    return NoRound;
}

/// Its name, and what it did, or why it did nothing.
std::string TGUIAdvBattleReport::TellPlan(const TBattlePlans& plans, int round, TPlanSide side) {
    const TBattlePlanDef* plan = plans.GetPlanDef(round, side);
    if (!plan) return "";
    const TBattlePlans::TOutcomes outcomes = plans.GetPlanInfo(round, side).Outcomes;
    const PlanOutcome outcome = JudgePlan(outcomes);
    const int failure = FindFailure(plans, round, side);
    return Concat(plan->Name, "\xA7",
                  failure != NoRound                ? TellFallback(failure)
                  : outcome == PlanOutcome::Success ? plan->Text + TellFailureOfSome(outcomes)
                  : outcome == PlanOutcome::Failure ? GetLocalString("strBattlePlanFailed")
                                                    : GetLocalString("strBattlePlanCountered"));
}

std::string TGUIAdvBattleReport::TellFallback(int failure) {
    return FormatLocal(GetLocalString("strBattlePlanFallback"), {failure + 1});
}

/// Those of all rounds, each once.
std::vector<TFlagTexts> TGUIAdvBattleReport::ListPlanSigns() const {
    constexpr std::pair<std::string_view, Effect> looks[] = {{"PlanSign_Worked.png", Effect::Helped},
                                                             {"PlanSign_Failed.png", Effect::Hindered},
                                                             {"PlanSign_Countered.png", Effect::Hindered}};
    TBattlePlans plans;
    plans.UnSerialize(Battle.PlansText);
    std::set<int> outcomes;
    for (const TPlanSide side : {TPlanSide::A, TPlanSide::B})
        for (const TPlanSpan& span : ListPlanSpans(plans, side))
            if (FindFailure(plans, span.First, side) == NoRound)
                outcomes.insert(static_cast<int>(JudgePlan(plans.GetPlanInfo(span.Last, side).Outcomes)));
    std::vector<TFlagTexts> signs;
    for (const int outcome : outcomes) {
        const auto& [picture, effect] = looks[outcome];
        signs.push_back({std::string(picture), GetLocalString(Concat("strBattlePlanSign", outcome)), effect});
    }
    return signs;
}

/// What nobody had chosen has a plain rim: it neither worked nor failed.
void TGUIAdvBattleReport::FillPlan(const TBattlePlans& plans, TPlanSpan span, TPlanSide side, int place) {
    constexpr const char* results[] = {"strGUI_ABR_BPSuccess", "strGUI_ABR_BPFail", "strGUI_ABR_BPCounter"};
    constexpr std::string_view rims[] = {"PlanRim_Worked.png", "PlanRim_Failed.png", "PlanRim_Countered.png"};
    const TBattlePlanDef* plan = plans.GetPlanDef(span.First, side);
    if (!plan) return;
    const TBattlePlans::TOutcomes outcomes = plans.GetPlanInfo(span.Last, side).Outcomes;
    const int outcome = static_cast<int>(JudgePlan(outcomes));
    const int failure = FindFailure(plans, span.First, side);
    const bool own = side == TPlanSide::A, isChosen = failure == NoRound;
    FillPlanCard(own ? "btnOwnBP" : "btnEnmBP", place, own ? CardSide::Left : CardSide::Right, CardSize::Small,
                 {.Plan = plan,
                  .Hint = Concat(plan->Name, "\xA7", plan->Text, "\xA7\xA7",
                                 isChosen ? FormatLocal(GetLocalString(results[outcome]), {span.Last + 1}) +
                                                TellFailureOfSome(outcomes)
                                          : TellFallback(failure)),
                  .Name = " ",
                  .RimPicture = isChosen ? rims[outcome] : "PlanRim_Small.png"});
}
