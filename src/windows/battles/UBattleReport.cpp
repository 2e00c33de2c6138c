// Reading the report of a battle, and the parts that both of its windows have.
#include "windows/battles/UBattleReport.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/game/UReplayCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UModel.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/files/UFileNames.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UMarkup.h"
#include "game/UGameSim.h"
#include "presentation/parts/UUnitTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UBarFigures.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/structures/UStructures.h"

namespace {

/// Whoever had been promoted before the battle led it in his new rank.
std::string GetTitleInBattle(const TModel& leader, const TSideSummary& side, const TFactionDef& nation) {
    const std::string* const titles[] = {&nation.LeaderRank1, &nation.LeaderRank2, &nation.LeaderRank3};
    const int rank = FindLeaderRecord(side, leader).Rank;
    const bool hasRisen = leader.Kind == ForceKind::Land && rank != leader.LeaderRank && IsIndexOf(rank - 1, titles);
    return hasRisen ? *titles[rank - 1] : leader.Title;
}

// --- Equipment

struct TEquipment {
    Strength Kind;
    int TForceTotals::* Count;
    int Blur; ///< losses are known but for one part in so many
};
constexpr TEquipment Equipment[] = {
    {Strength::Men, &TForceTotals::Men, 40},           {Strength::Horses, &TForceTotals::Horses, 60},
    {Strength::Guns, &TForceTotals::Guns, 80},         {Strength::Armour, &TForceTotals::Armoured, 120},
    {Strength::Vehicles, &TForceTotals::Vehicles, 80}, {Strength::Planes, &TForceTotals::Planes, 120},
    {Strength::Ships, &TForceTotals::Ships, 0},
};

/// An element that is one ship is lost whole, however damaged it was before. Of those with several, as of men, the hits
/// tell.
int CountShipsLost(const TSideSummary& side) {
    constexpr double partsOfShip = 100;
    int single = 0;
    bool hasOthers = false;
    for (const TModelCounts::TEntry& sent : side.StartElements.Entries) {
        const TModel* model = Models.TryGet(sent.ModelUID);
        const int ships = model ? model->GetShips() : 0;
        hasOthers |= ships > 1;
        if (ships == 1) single += side.CountLostOf(sent.ModelUID);
    }
    const int byHits = hasOthers ? Round(side.LossTotals.Ships / partsOfShip) : 0;
    return std::min(std::max(single, byHits), side.StartTotals.Ships);
}

int EstimateLoss(const TEquipment& kind, const TSideSummary& side) {
    if (kind.Kind == Strength::Ships) return CountShipsLost(side);
    const int count = side.StartTotals.*kind.Count, loss = side.LossTotals.*kind.Count;
    if (loss >= count) return count;
    const int spread = std::max(loss / (kind.Blur / 2), 1);
    return std::min(count, loss + loss / kind.Blur - LcgRandom(spread));
}

/// The same figures at every look.
void SeedEstimates(const TBattleSummary& battle) {
    LcgSeed = battle.Own.StartTotals.Men + battle.Enemy.StartTotals.Men;
}

/// The figures of each kind stay beside its sign.
std::string DescribeEquipment(const TSideSummary& side, int lineCount) {
    Lines lines(lineCount);
    std::size_t shown = 0;
    for (const TEquipment& kind : Equipment) {
        const int count = side.StartTotals.*kind.Count;
        if (count <= 0) continue;
        const int loss = EstimateLoss(kind, side);
        lines[shown++ % lines.size()] += Concat(
            "@image=", FileNameNoExt(GetStrengthKind(kind.Kind).Picture), "_Ink.png@", DefaultColorTag(), UnbrokenBlank,
            WriteFigure(count),
            loss > 0 ? Concat(ColorTagText(GetLocalString("$colTomato")), UnbrokenBlank, WriteFigure(-loss)) : "",
            "  ");
    }
    return Join(lines, "\xA7");
}

/// Something that can tell in a battle.
struct TSign {
    std::string_view Picture, Text, Without;
    int First, Second;
    bool IsShown, AtStart = false; ///< known before the first shot
    bool MayLack = false;          ///< then it tells as well when there was none
    bool Hinders = false;

    bool HasTold() const { return First + Second > 0; }
    bool HasHelped() const { return HasTold() != Hinders; }
};
using TSigns = std::vector<TSign>;

/// What nearly everybody has comes last: there may be no room for all.
TSigns ListSigns(const TSideSummary& side, const TSideSummary& other, bool atSea, bool hasGround) {
    return {
        {atSea ? "navalsurprise" : "ambush", "Surprise", "Fail", side.MeanHideValue, 0, true, true},
        {"cross", "Crossed", "", side.ElementsCrossing, 0, true, true, false, true},
        {"beach", "Landed", "", side.ElementsLanding, 0, true, true, false, true},
        {"city", "Cs", "Fail", side.ShelteredPercent, 0, !atSea, true},
        {"navalweather", "Wind", "Fail", side.MeanNavalPosition > other.MeanNavalPosition, 0, atSea, true},
        {"entranch", "Trench", "Fail", side.MeanEntrenchment, 0, !atSea, true},
        {"terrain", "Ground", "", side.ElementsDefending, 0, !atSea && hasGround},
        {"march", side.GroupsCornered > 0 ? "Cornered" : "Retreat", "None", side.RetreatDecisions, side.GroupsCornered,
         !atSea, false, false, true},
        {"prisoners", "Prisoners", "Fail", other.ConscriptsLost, side.ElementsCaptured, !atSea && rulPrisoners},
        {"rout", "Routed", "Fail", side.ElementsRouted, 0, !atSea && rulCohesion, false, false, true},
        {"wavered", "Wavered", "", side.FailedQualityTests, 0, !atSea && rulCohesion, false, false, true},
        {"underCom", "Orders", "", side.ElementsOutOfCommand, 0, true, false, false, true},
        {"capture", "WSUCapt", "Fail", other.WarSupplyLost, 0, !atSea && rulCaptureWSU},
        {"supply", "Supply", "Fail", side.SuppliedPercent, 0, true, true, true},
        {"ammo", "Ammo", "Fail", side.AmmoPercent, 0, true, true, true},
    };
}

/// What only one side had or lacked comes first. Without room for all, what helped both is left out first, and what
/// hindered this one last.
TSigns ChooseSigns(const TSigns& ours, const TSigns& theirs, bool onlyKnownBefore, int places) {
    const auto tells = [&](const TSign& sign) {
        return sign.IsShown && (sign.AtStart || !onlyKnownBefore) && (sign.HasTold() || sign.MayLack);
    };
    TSigns alone, shared;
    for (std::size_t i = 0; i < ours.size(); ++i)
        if (tells(ours[i])) (ours[i].HasTold() != theirs[i].HasTold() ? alone : shared).push_back(ours[i]);
    int excess = CountOf(alone) + CountOf(shared) - places;
    for (const bool helped : {true, false})
        for (TSigns* signs : {&shared, &alone})
            for (int i = CountOf(*signs) - 1; i >= 0 && excess > 0; --i)
                if ((*signs)[i].HasHelped() == helped) {
                    signs->erase(signs->begin() + i);
                    --excess;
                }
    alone.insert(alone.end(), shared.begin(), shared.end());
    return alone;
}

/// What is rare and decides a fight comes before what nearly every unit has.
constexpr int FlagsByWeight[CombatFlagCount] = {31, 32, 23, 18, 19, 12, 13, 9,  26, 25, 30, 29, 11, 8, 4,  21,
                                                15, 10, 22, 24, 7,  17, 14, 16, 6,  28, 27, 3,  1,  5, 20, 2};

/// As data/pictures/Battles.txt colours them.
constexpr int HinderingFlags[] = {3, 4, 12, 13, 18, 19, 21, 23, 24, 26, 28, 29}, IdleFlags[] = {2, 5};

Effect GetEffect(int flag) {
    return Contains(HinderingFlags, flag) ? Effect::Hindered
           : Contains(IdleFlags, flag)    ? Effect::Neither
                                          : Effect::Helped;
}

/// The text has a clause for each of the sign's figures; that of a 0 is left out.
std::string TellSign(const std::string& key, const TSign& sign, std::string_view between) {
    const std::string text = GetLocalString(key);
    const Lines clauses = SplitToList(text);
    if (clauses.size() < 2 || !sign.HasTold()) return FormatLocal(text, {sign.First, sign.Second});
    Lines told;
    if (sign.First > 0) told.push_back(FormatLocal(clauses.front(), {sign.First}));
    if (sign.Second > 0) told.push_back(FormatLocal(clauses.back(), {sign.Second}));
    return Join(told, between);
}

/// A nation's colour, pale enough to be read on dark ground.
TColor MakeLegible(TColor color) {
    return WithAlpha(Mix(color, 50, colWhite, 50), 255);
}

} // namespace

TFlagTexts GetCombatFlag(int flag) {
    const std::string number = Concat(flag < 10 ? "0" : "", flag);
    return {Concat("CbtFlag", number, ".png"), GetLocalString(Concat("strGUIBRD_CbtFlag", number)), GetEffect(flag)};
}

std::string TellDefences(const TSideSummary& side, bool hasGround) {
    constexpr std::string_view defences[] = {"Cs", "Trench", "Ground"};
    std::string told;
    for (const TSign& sign : ListSigns(side, side, false, hasGround)) {
        if (!Contains(defences, sign.Text) || !sign.IsShown || !sign.HasTold()) continue;
        std::string name = GetLocalString(Concat("strBattleSign", sign.Text));
        if (!told.empty()) name.replace(0, 1, LowerCase(name.substr(0, 1)));
        told += Concat(told.empty() ? "" : ", ", name);
    }
    return told;
}

bool IsTrain(const TBattleLogUnitInfo& unit) {
    int trains = 0;
    for (const TElement& element : ListElements(unit)) {
        if (element.Model->IsLeaderOnly()) continue;
        if (element.Model->SubType != SubType::Supply) return false;
        ++trains;
    }
    return trains > 0;
}

std::uint32_t GetToldFlags(const TBattleLogUnitInfo& unit) {
    using namespace CombatFlag;
    constexpr std::uint32_t luck = Lucky | Unlucky;
    constexpr std::uint32_t sufferings = Exhausted | Tired | Unsupplied | Ambushed | EasyTarget | CriticalHitTaken;
    const std::uint32_t flags = IsTrain(unit) ? unit.CombatFlags & sufferings : unit.CombatFlags;
    return (flags & luck) == luck ? flags & ~luck : flags;
}

std::vector<TFlagTexts> ListFlags(std::uint32_t flags) {
    std::vector<TFlagTexts> found;
    for (const int flag : FlagsByWeight)
        if (flags >> (flag - 1) & 1) found.push_back(GetCombatFlag(flag));
    return found;
}

std::uint32_t KeepWeightiest(std::uint32_t flags, int count) {
    std::uint32_t kept = 0;
    for (const int flag : FlagsByWeight)
        if (const std::uint32_t bit = flags & (1U << (flag - 1)); bit != 0 && count-- > 0) kept |= bit;
    return kept;
}

std::vector<TElement> ListElements(const TBattleLogUnitInfo& unit) {
    std::vector<TElement> elements;
    Fields fields(unit.Elements, '{');
    while (CountOf(elements) < unit.ElementCount && !fields.AtEnd()) {
        std::string name(fields.Next());
        const TModel* model = Models.TryGet(fields.NextInt());
        if (!model) break;
        elements.push_back({std::move(name), model});
    }
    return elements;
}

int CountTroops(const TBattleLogUnitInfo& unit) {
    return unit.ElementCount - int(std::ranges::count_if(ListElements(unit), [](const TElement& element) {
               return element.Model->IsLeaderOnly();
           }));
}

int CountCommitted(const TBattleLogUnitInfo& unit) {
    return std::min(unit.ElementsCommitted, CountTroops(unit));
}

bool HasTroops(const TBattleLogUnitInfo& unit) {
    return unit.LeaderModelUID == NoUID || unit.ElementCount > 1;
}

bool TBattleReportWindow::ReadReport() {
    std::optional<TReadReport> report = ReadBattleReport();
    ShowContent(report.has_value());
    if (!report) return false;
    Heading = GetBattleHeading(*report);
    Date = GetBattleDate(*report);
    Battle = std::move(report->Battle);
    Left = report->Left;
    Right = report->Right;
    FirstRound = report->FirstRound;
    LastRound = report->LastRound;
    return true;
}

void TBattleReportWindow::ShowContent(bool hasReport) {
    for (TZekDxComponent* widget : Hidden) widget->Show();
    Hidden.clear();
    Root->SetFold({});
    if (hasReport) return;
    const TZekDxComponent *title = Find("lbTitle"), *close = Find("btnClose");
    SetText("lbTitle", GetLocalString("strBattleNoReport"));
    for (TZekDxComponent* widget : Root->GetWidgets()) {
        if (widget == title || widget == close || !widget->Visible) continue;
        widget->Hide();
        Hidden.push_back(widget);
    }
    constexpr int endOfHead = 104, foot = 28, fade = 12;
    Root->FitPicture();
    Root->SetFold({endOfHead, std::max(Root->Height - endOfHead - foot, 0), fade});
}

void TBattleReportWindow::BindSwitch(bool summaryWanted, std::string_view hint) {
    SetHint("btnSwitch", GetLocalString(hint));
    OnClick(
        "btnSwitch",
        [summaryWanted] {
            PlayTick();
            GameStates.BattleSummaryWanted = summaryWanted;
            GameStates.Show(stGUIBattleSummary, true);
        },
        WhileHosting::Answer);
}

// --- What it cost

TSideActivity TBattleReportWindow::CountRound(TRecordSide side, int round) const {
    TSideActivity total;
    for (int n = 0; n < Battle.Log.CountRoundEntries(round, side); ++n) {
        const TBattleLogUnitInfo& unit = *Battle.Log.GetNthRoundEntry(n, round, side);
        total.Units += HasTroops(unit);
        total.Committed += CountCommitted(unit);
        total.Hits += unit.HitsReceived;
        total.Cohesion += unit.CohesionReceived;
    }
    return total;
}

TBattleReportWindow::TUnits TBattleReportWindow::ListWhole(TRecordSide side) const {
    TUnits units;
    for (int round = 0; round <= LastRound; ++round)
        for (int n = 0; n < Battle.Log.CountRoundEntries(round, side); ++n) {
            const TBattleLogUnitInfo& unit = *Battle.Log.GetNthRoundEntry(n, round, side);
            const auto listed = std::ranges::find(units, unit.UnitUID, &TBattleLogUnitInfo::UnitUID);
            if (listed == units.end()) {
                units.push_back(unit);
                continue;
            }
            listed->Current.Hits = std::min(listed->Current.Hits, unit.Current.Hits);
            listed->Current.Cohesion = std::min(listed->Current.Cohesion, unit.Current.Cohesion);
            listed->HitsDone += unit.HitsDone;
            listed->CohesionDone += unit.CohesionDone;
            listed->CombatFlags |= unit.CombatFlags;
        }
    for (TBattleLogUnitInfo& unit : units) {
        unit.CombatFlags = GetToldFlags(unit);
        unit.HitsReceived = std::max(unit.Start.Hits - unit.Current.Hits, 0);
        unit.CohesionReceived = std::max(unit.Start.Cohesion - unit.Current.Cohesion, 0);
    }
    return units;
}

TSideActivity TBattleReportWindow::CountWhole(TRecordSide side) const {
    TSideActivity total;
    for (const TBattleLogUnitInfo& unit : ListWhole(side)) {
        if (!HasTroops(unit)) continue;
        total.Hits += unit.HitsReceived;
        total.Cohesion += unit.CohesionReceived;
    }
    return total;
}

void TBattleReportWindow::FillTotals(const TSideActivity& own, const TSideActivity& enemy) const {
    SetText("lbTotalDone", GetLocalString("strGUIBRD_TotalInflicted"));
    SetText("lbTotalRec", GetLocalString("strGUIBRD_TotalSuffered"));
    SetText("lbTotalHitsDone", WriteFigure(enemy.Hits));
    SetText("lbTotalHitsRec", WriteFigure(own.Hits));
    SetText("lbTotalCohDone", WriteFigure(enemy.Cohesion));
    SetText("lbTotalCohRec", WriteFigure(own.Cohesion));
    const std::string hint = DescribeBattle();
    for (const char* name : {"imgTotalHitsDone", "imgTotalCohDone"})
        if (auto* image = Find(name)) {
            image->PlainHint = true;
            image->SetHint(hint);
        }
}

/// What each side lost, and how.
std::string TBattleReportWindow::DescribeBattle() const {
    const TSideSummary &own = Battle.Own, &enemy = Battle.Enemy;
    const auto line = [](std::string_view key, int value, bool good) {
        return Concat("\xA7", GetLocalString(key), " ",
                      ColorTagText(GetLocalString(good ? "$colAlmondGreen2" : "$colTomato")), value, DefaultColorTag());
    };
    const auto title = [](std::string_view key, const TFactionDef& nation) {
        return Concat(ColorTag(MakeLegible(nation.Color)), GetLocalString(key), DefaultColorTag());
    };
    const bool range = own.LongestRange >= enemy.LongestRange;
    const bool start = own.StartElements.Total() >= enemy.StartElements.Total();
    const bool fire = enemy.LostToFire.Total() >= own.LostToFire.Total();
    const bool assault = enemy.LostInAssault.Total() >= own.LostInAssault.Total();
    return Concat(
        title("strGUIBRD_TTSumUp_OwnTitle", *Left), line("strGUIBRD_TTSumUp_OwnRange", own.LongestRange, range),
        line("strGUIBRD_TTSumUp_OwnStart", own.StartElements.Total(), start),
        line("strGUIBRD_TTSumUp_OwnFire", own.LostToFire.Total(), fire),
        line("strGUIBRD_TTSumUp_OwnAssault", own.LostInAssault.Total(), assault), "\xA7\xA7",
        title("strGUIBRD_TTSumUp_OppTitle", *Right), line("strGUIBRD_TTSumUp_OppRange", enemy.LongestRange, range),
        line("strGUIBRD_TTSumUp_OppStart", enemy.StartElements.Total(), start),
        line("strGUIBRD_TTSumUp_OppFire", enemy.LostToFire.Total(), fire),
        line("strGUIBRD_TTSumUp_OppAssault", enemy.LostInAssault.Total(), assault));
}

void TBattleReportWindow::FillCommitments(int round) const {
    const auto fill = [&](std::string_view label, std::string_view key, TRecordSide side) {
        if (round < 0) return SetText(label, "");
        const TSideActivity sent = CountRound(side, round);
        SetText(label, Concat(GetLocalString(key), " ",
                              FormatLocal(GetLocalString(sent.Units == 1 ? "strBattleOneUnit" : "strBattleUnits"),
                                          {sent.Units}),
                              ", ", CountElements(sent.Committed)));
    };
    fill("lbOwnUnitsCommited", "strGUIBRD_FriendlyCommitTotal", TRecordSide::Own);
    fill("lbOppUnitsCommited", "strGUIBRD_EnemyCommitTotal", TRecordSide::Enemy);
}

void TBattleReportWindow::FillEquipment(BeforeTheFight before) const {
    const auto fill = [&](std::string_view label, const TSideSummary& side) {
        SeedEstimates(Battle);
        auto* text = Find<TZekLabel>(label);
        if (!text) return;
        text->OnPaper = true;
        constexpr int lineHeight = 20, mostLines = 4;
        const TSideSummary unharmed{.StartTotals = side.StartTotals};
        SetText(label, DescribeEquipment(before == BeforeTheFight::Yes ? unharmed : side,
                                         std::clamp(text->Height / lineHeight, 1, mostLines)));
    };
    fill("lbLeftTOE", Battle.Own);
    fill("lbRightTOE", Battle.Enemy);
}

void TBattleReportWindow::FillSigns(Signs shown) const {
    FillSigns("Own", Battle.Own, Battle.Enemy, shown);
    FillSigns("Enm", Battle.Enemy, Battle.Own, shown);
}

void TBattleReportWindow::FillSigns(std::string_view whose, const TSideSummary& side, const TSideSummary& other,
                                    Signs shown) const {
    const bool atSea = IsAtSea();
    const bool hasGround = HasGroundToDefend(Battle.RegionUID, Battle.WeatherID);
    const TSigns signs = ListSigns(side, other, atSea, hasGround), theirs = ListSigns(other, side, atSea, hasGround);
    int places = 0, place = 0;
    while (Find(Concat("imgSign", whose, places), Missing::Ignore)) ++places;
    const auto show = [&](const TSign& sign) {
        const std::string image = Concat("imgSign", whose, place), word = Concat("lbSign", whose, place++);
        const std::string key = Concat(sign.Text, sign.HasTold() ? "" : sign.Without);
        SetVisible(image, true);
        SetImage(image, Concat("BR-small_", sign.Picture, sign.HasHelped() ? "_good.png" : "_bad.png"));
        SetHint(image, TellSign(Concat("strGUI_ABR_CbtIndic", key), sign, "\xA7"));
        SetVisible(word, true);
        SetText(word, TellSign(Concat("strBattleSign", key), sign, ", "));
    };
    if (shown != Signs::None)
        for (const TSign& sign : ChooseSigns(signs, theirs, shown == Signs::KnownBefore, places)) show(sign);
    for (; Find(Concat("imgSign", whose, place), Missing::Ignore); ++place)
        for (const char* part : {"imgSign", "lbSign"}) SetVisible(Concat(part, whose, place), false);
}

int TBattleReportWindow::NameFlags(std::vector<TFlagTexts> named, std::string_view last) const {
    constexpr int leastGap = 8, mostGap = 18;
    const auto *first = Find("imgSign0"), *end = Find(last);
    if (!first || !end) return 0;
    std::vector<TBarFigure> row;
    const auto fill = [&] {
        std::vector<TFlagTexts> shown = named;
        std::ranges::stable_sort(shown, {}, &TFlagTexts::Told);
        row.clear();
        ForEach<TZekLabel>("lbSign", [&](TZekLabel& word, int place) {
            auto* sign = Find<TZekImage>(Concat("imgSign", place));
            if (!sign) return;
            const bool isNamed = IsIndexOf(place, shown);
            sign->Show(isNamed);
            word.Show(isNamed);
            if (!isNamed) return;
            sign->SetImage(shown[place].Picture);
            sign->ScalePercent = SmallFlag;
            word.SetCaption(shown[place].Text);
            word.Width = word.DesignWidth = TextWidthByFont(word.GetCaption(), word.FontID) + 2;
            row.push_back({sign, &word});
        });
    };
    const int room = end->Left + end->Width - first->Left;
    const auto getFree = [&] { return (room - GetWidthOf(row)) / std::max(CountOf(row) - 1, 1); };
    for (fill(); !row.empty() && (CountOf(row) < CountOf(named) || getFree() < leastGap); fill()) named.pop_back();
    SetOutInRow(row, std::min(getFree(), mostGap));
    return CountOf(row);
}

// --- Who and where

void TBattleReportWindow::FillHeads(int round) const {
    SetText("lbTitle", Heading);
    SetText("lbWhen", Date);
    FillPlace(Battle.RegionUID, Battle.WeatherID);
    SetImage("imgLeftFlag", Left->LeftFlagImg);
    SetImage("imgRightFlag", Right->RightFlagImg);
    FillLeader("Left", Battle.Own, *Left, FindCommander(TRecordSide::Own, round));
    FillLeader("Right", Battle.Enemy, *Right, FindCommander(TRecordSide::Enemy, round));
    FillTolls(round != NoRound);
}

TBattleReportWindow::TToll TBattleReportWindow::CountToll(const TSideSummary& side, bool atSea) const {
    const TEquipment& kind = atSea ? *std::prev(std::end(Equipment)) : *std::begin(Equipment);
    const int count = side.StartTotals.*kind.Count;
    SeedEstimates(Battle);
    return {count, count > 0 ? EstimateLoss(kind, side) : 0};
}

bool TBattleReportWindow::IsAtSea() const {
    return RegionDefs.IsNavigableWater(Battle.RegionUID, Battle.WeatherID);
}

std::string TBattleReportWindow::DescribeVerdict() const {
    const bool atSea = IsAtSea();
    return ExplainOutcome(Battle, CountToll(Battle.Own, atSea).Lost, CountToll(Battle.Enemy, atSea).Lost);
}

void TBattleReportWindow::FillTolls(bool besidePart) const {
    const bool atSea = IsAtSea();
    const TToll own = CountToll(Battle.Own, atSea), enemy = CountToll(Battle.Enemy, atSea);
    const std::string nothingLost = GetLocalString(atSea ? "strBattleNoShipLost" : "strBattleNothingLost");
    const auto fill = [&](std::string_view label, const TToll& toll) {
        const std::string told = toll.Lost <= 0
                                     ? nothingLost
                                     : FormatLocal(GetLocalString(atSea ? "strBattleShipsLost" : "strBattleMenLost"),
                                                   {toll.Lost, toll.Count});
        const std::string_view inAll = atSea ? "strBattleShipsLostInAll" : "strBattleMenLostInAll";
        SetText(label, besidePart && toll.Lost > 0 ? FormatLocal(GetLocalString(inAll), {toll.Lost}) : told);
        SetHint(label, besidePart ? Concat(GetLocalString("strBattleWhole"), "\xA7", told) : "");
    };
    fill("lbLeftToll", own);
    fill("lbRightToll", enemy);
    const int share = GetPercentOfBoth(enemy.Lost, own.Lost);
    SetImage("imgGauge", GetSharePicture(share));
    const std::string gauge = Concat("strBattleGauge", atSea ? "Ships" : "", besidePart ? "OfWhole" : "");
    SetText("lbGauge", own.Lost + enemy.Lost > 0 ? FormatLocal(GetLocalString(gauge), {share}) : "");
    SetHint("imgGauge",
            own.Lost + enemy.Lost > 0
                ? FormatLocal(GetLocalString(atSea ? "strBattleGaugeShipsHint" : "strBattleGaugeHint"), {share})
                : nothingLost);
}

/// Of the whole battle, also when the troops that he led were spared, unless they only fought in other rounds: then the
/// highest of those who led in that one.
const TModel* TBattleReportWindow::FindCommander(TRecordSide side, int round) const {
    const TSideSummary& summary = side == TRecordSide::Own ? Battle.Own : Battle.Enemy;
    const TModel *chief = Models.TryGet(summary.LeaderModelUID), *highest = nullptr;
    if (!chief || round == NoRound) return chief;
    const auto isUnderChief = [&](const TBattleLogUnitInfo& unit) {
        return unit.LeaderModelUID == chief->UID || unit.CommanderName == chief->Name;
    };
    if (std::ranges::none_of(ListWhole(side), isUnderChief)) return chief;
    for (int n = 0; n < Battle.Log.CountRoundEntries(round, side); ++n) {
        const TBattleLogUnitInfo& unit = *Battle.Log.GetNthRoundEntry(n, round, side);
        if (isUnderChief(unit)) return chief;
        const TModel* leader = Models.TryGet(unit.LeaderModelUID);
        const auto rankOf = [&](const TModel& model) { return FindLeaderRecord(summary, model).Rank; };
        if (leader && (!highest || rankOf(*leader) > rankOf(*highest))) highest = leader;
    }
    return highest ? highest : chief;
}

void TBattleReportWindow::FillLeader(std::string_view side, const TSideSummary& summary, const TFactionDef& nation,
                                     const TModel* leader) const {
    SetImage(Concat("img", side, "Portrait"),
             leader ? leader->Portrait : Concat("Unit_", nation.FactionTag, "_unknown.png"));
    SetText(Concat("lb", side, "LeaderName"),
            leader ? NameCommander(*leader, GetTitleInBattle(*leader, summary, nation), leader->Name)
                   : GetLocalString("strNoGeneral"));
}

void TBattleReportWindow::FillPostures() const {
    FillPosture("Left", Battle.Own.GetPosture(Battle.Enemy), "Own");
    FillPosture("Right", Battle.Enemy.GetPosture(Battle.Own), "Opp");
}

void TBattleReportWindow::FillPosture(std::string_view side, int posture, std::string_view whose) const {
    constexpr std::string_view names[] = {"Ass", "Off", "Def", "Pas"}; // from -1 on
    const std::string image = Concat("img", side, "Posture");
    SetVisible(image, true);
    if (!IsIndexOf(posture + 1, names)) return;
    SetImage(image, Concat("StackPosture", posture + 1, ".png"));
    SetHint(image, GetLocalString(Concat("strCbtIndicPos", names[posture + 1], whose)));
    SetText(Concat("lb", side, "Posture"), GetLocalString(Concat("strBattlePosture", names[posture + 1])));
}
