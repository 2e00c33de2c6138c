// The battle report of the classic interface: both sides face each other, with what told for and against them.
#include "commands/UForceTexts.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/USteps.h"
#include "presentation/classic/ULandPictures.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UBattleTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

constexpr std::string_view TextFont = Font::SmallBold, CountFont = Font::Small;

/// The grounds of the marks that have words: what hindered a side, and what helped it.
constexpr TColor HinderedColor = MakeRGBA(210, 87, 63, 255), HelpedColor = MakeRGBA(47, 88, 102, 255);

/// Marks of one side, for and against it. The first is the player's.
enum Sides { Own, Enemy, BothSides };

/// Texts of the panel's file. Where there are two, the second is the enemy's.
enum Place {
    TitlePlace = 0,
    FlagPlace = 11,
    WeatherPlace = 13,
    PlateValuePlace = 26,
    LandPlace = 33,
    LossesPlace = 34,
    ForcesPlace = 36,
    PortraitPlace = 40,
    LeadersPlace = 51,
    FallenPlace = 53,
    LeaderNamePlace = 55,
    PowerPlace = 63,
    HitsPlace,
    MarksPlace,
    TerrainPlace = 72,
    // Only where the panel has room for words
    MarkStep = 79, ///< how wide a mark with its words is, and from it to the one below
    PowerWords,
    HitsWords,
    FireWords,
    AssaultWords = 84,
    ColorWords = 86, ///< from the title of the marks
    UnitLines,       ///< of both sides
    UnitStep = 89,
    DatePlace,
    MarksTitle,        ///< of both sides
    ComparePlace = 93, ///< the corner of what both sides are compared by
    CompareSize,       ///< how wide that is, and from line to line
    CompareTitle,      ///< whose figures stand on which side
    LossesScale,
    LossesWords,
    WatersPlace,    ///< the name of the terrain at sea
    RatingsPlace,   ///< of both leaders, in words; without it they stand behind their names
    ArmsPlace = 101 ///< of both sides
};
enum Number {
    IconGap = 0,
    IconLineGap = 5,
    MarkGap,
    NarrowMarkGap,
    MarksThatFit,
    HitsPerHeart = 10,
    MostHearts,
    MostMarks, ///< with words
    IconsPerLine,
    MostUnitLines,
    LandScale ///< in percent
};
enum Picture { IconBack = 21, Fallen, Heart = 24 };

// --- What told in the battle: a plate for each, lit where it did

struct TPlate {
    std::string_view Picture; ///< lit or dark
    int Place;                ///< the enemy's is the next
    int TSideSummary::* Value;
    const char* Hint;
    const char* Words; ///< where the panel has room for them
    enum { Everywhere, OnLand, AtSea } Where = Everywhere;
    bool ShowsValue = false;
    bool IsBad = false;
    const bool* Rule = nullptr; ///< without it there is nothing to tell
    bool OnlyForTheBetter = false;
    int Weight = 100; ///< percent: how much its value has told beside that of the others
    const char* WordsForAll = nullptr;
};

constexpr int Outcome = 0; ///< the weight of what the battle brought, and did not decide it

/// What told but a little is still no outcome.
int Weigh(int weight, int part, int whole) {
    return weight == Outcome ? Outcome : std::max(part * weight / std::max(whole, 1), Outcome + 1);
}

constexpr TPlate Plates[] = {
    {"supply", 14, &TSideSummary::SuppliedPercent, "strCbtIndicSupply", "strBRSupply"},
    {"ammo", 16, &TSideSummary::AmmoPercent, "strCbtIndicAmmo", "strBRAmmo"},
    {"ambush", 18, &TSideSummary::MeanHideValue, "strCbtIndicSurprise", "strBRSurprise", TPlate::OnLand},
    {"navalsurprise", 18, &TSideSummary::MeanHideValue, "strCbtIndicSurprise", "strBRSurprise", TPlate::AtSea},
    {"city", 20, &TSideSummary::ShelteredPercent, "strCbtIndicCs", "strBRCs", TPlate::OnLand, true, false, nullptr,
     false, 100, "strBRCsAll"},
    {"navalweather", 20, &TSideSummary::MeanNavalPosition, "strCbtIndicWind", "strBRWind", TPlate::AtSea, false, false,
     nullptr, true},
    {"entranch", 22, &TSideSummary::MeanEntrenchment, "strCbtIndicTrench", "strBRTrench", TPlate::OnLand, false, false,
     nullptr, false, 50},
    {"march", 24, &TSideSummary::ForceMarchPercent, "strCbtIndicMarch", "strBRMarch", TPlate::OnLand, false, true},
    {"prisoners", 73, &TSideSummary::ConscriptsLost, "strCbtIndicPrisoners", "strBRPrisoners", TPlate::OnLand, true,
     true, &rulPrisoners, false, Outcome},
    {"rout", 75, &TSideSummary::ElementsRouted, "strCbtIndicRouted", "strBRRouted", TPlate::OnLand, true, true,
     &rulCohesion, false, Outcome},
    {"capture", 77, &TSideSummary::WarSupplyLost, "strCbtIndicWSUCapt", "strBRWSUCapt", TPlate::OnLand, true, true,
     &rulCaptureWSU, false, Outcome},
};

// --- Figures in which the sides are compared: the worse one is marked by a warning colour

constexpr TColor Red = colOverlayRed, Blue = colBattleReportBlue, Orange = colBattleReportOrange,
                 Green = colOverlayGreen;

struct TMark {
    std::string_view Picture;
    int TSideSummary::* Value;
    const char* Hint; ///< "Own" or "Opp" follows
    enum { MoreIsBetter, MoreIsWorse } Better;
    enum { Always, OnLand, IfAny } Shown = Always; ///< at sea what counts on land is only shown if there is any
    TColor Warning = Red, Other = Blue;
    int Weight = 100; ///< as that of a plate, of the elements that it touched
};

constexpr TMark Marks[] = {
    {"retreat", &TSideSummary::RetreatDecisions, "strCbtIndicRetreat", TMark::MoreIsWorse, TMark::IfAny, Orange, Green,
     Outcome},
    {"range", &TSideSummary::LongestRange, "strCbtIndicMaxRng", TMark::MoreIsBetter},
    {"SUnumber", &TSideSummary::Elements, "strCbtIndicSUNumber", TMark::MoreIsBetter},
    {"underCom", &TSideSummary::ElementsOutOfCommand, "strCbtIndicUnderCmd", TMark::MoreIsWorse, TMark::IfAny},
    {"MissedCheck", &TSideSummary::FailedQualityTests, "strCbtIndicTQFailed", TMark::MoreIsWorse, TMark::Always, Red,
     Blue, 40},
    {"capture", &TSideSummary::ElementsCaptured, "strCbtIndicCaptured", TMark::MoreIsBetter, TMark::IfAny, Red, Blue,
     Outcome},
    {"terrain", &TSideSummary::ElementsDefending, "strCbtIndicTerrain", TMark::MoreIsBetter, TMark::OnLand, Orange,
     Green},
    {"cross", &TSideSummary::ElementsCrossing, "strCbtIndicCrossing", TMark::MoreIsWorse, TMark::IfAny, Orange, Green},
    {"beach", &TSideSummary::ElementsLanding, "strCbtIndicLanding", TMark::MoreIsWorse, TMark::IfAny, Orange, Green},
    {"luck", &TSideSummary::Luck, "strCbtIndicLuck", TMark::MoreIsBetter, TMark::IfAny},
    {"surround", &TSideSummary::GroupsCornered, "strCbtIndicSurround", TMark::MoreIsWorse, TMark::IfAny, Orange, Green},
};

// What both sides are compared by, where the panel has room for words

struct TComparison {
    int TSideSummary::* Value;
    const char* Words;
    enum { Gain, Percent, Inflicted, Fate, FateInHundreds } Kind = Gain; ///< what is inflicted is what the others took
    bool IsFate() const { return Kind >= Fate; }
};
/// What only tells when one side has clearly more of it.
struct TAdvantage {
    int TSideSummary::* Value;
    std::string_view Picture;
    const char* Words;
    int Weight;
};
constexpr TAdvantage Advantages[] = {{&TSideSummary::Elements, "SUnumber", "strBRMoreTroops", 101},
                                     {&TSideSummary::LongestRange, "range", "strBRLongerRange", 42}};

constexpr TComparison Compared[] = {
    {&TSideSummary::FireHitsTaken, "strBRByFire", TComparison::Inflicted},
    {&TSideSummary::AssaultHitsTaken, "strBRAtCloseQuarters", TComparison::Inflicted},
    {&TSideSummary::SuppliedPercent, "strBRSupplied", TComparison::Percent},
    {&TSideSummary::AmmoPercent, "strBRWithAmmo", TComparison::Percent},
    {&TSideSummary::Luck, "strBRLuck"},
    {&TSideSummary::ElementsCaptured, "strBRTookElements"},
    {&TSideSummary::ElementsRouted, "strBRRanAway", TComparison::Fate},
    {&TSideSummary::ConscriptsLost, "strBRMenCaptured", TComparison::FateInHundreds},
    {&TSideSummary::WarSupplyLost, "strBRSuppliesLost", TComparison::Fate},
    {&TSideSummary::RetreatDecisions, "strBRRetreats", TComparison::Fate},
};

struct TPostureMark {
    std::string_view Picture;
    const char* Hint;
    TColor Color;
};
constexpr TPostureMark Postures[] = {{"assault", "strCbtIndicPosAss", Red}, // from -1 on
                                     {"offensive", "strCbtIndicPosOff", Orange},
                                     {"defensive", "strCbtIndicPosDef", Green},
                                     {"passive", "strCbtIndicPosPas", Blue}};

// --- The elements of both sides, by their models

struct TUnitRow {
    TModelCounts TSideSummary::* Counts;
    int FirstIcon[BothSides], Total[BothSides];
    const char* Title;
    const char* Compared = nullptr; ///< where both sides are compared by it
};
constexpr TUnitRow UnitRows[] = {
    {&TSideSummary::StartElements, {27, 30}, {5, 8}, "strBattleInitForces"},
    {&TSideSummary::LostToFire, {28, 31}, {6, 9}, "strBattleKillFire", "strBRLostFire"},
    {&TSideSummary::LostInAssault, {29, 32}, {7, 10}, "strBattleKillAssault", "strBRLostAssault"},
};
constexpr int FirstRowTitle = 57;

/// The first named ratio that the share does not exceed.
std::string GetScalePicture(std::string_view name, int ours, int theirs) {
    constexpr int steps[] = {25, 50, 75, 110, 150, 200}, highest = 300;
    const int ratio = Round(ours * 100.0 / std::max(theirs, 1));
    const auto step = std::ranges::lower_bound(steps, ratio);
    return Concat(name, step == std::end(steps) ? highest : *step, ".png");
}

/// "1,457 horses, 24 guns"
std::string DescribeArms(int horses, int guns) {
    const std::string ridden = horses > 0 ? Concat(WriteFigure(horses), " ", strHorses) : "";
    if (guns <= 0) return ridden;
    return Concat(ridden, ridden.empty() ? "" : ", ", WriteFigure(guns), " ", strGuns);
}

std::string DescribeForce(int men, int horses, int guns) {
    const std::string arms = DescribeArms(horses, guns);
    return Concat(WriteFigure(men), " ", strMen, arms.empty() ? "" : ", ", arms);
}

/// The enemy's losses are only known about, and ours were counted in haste.
int BlurLoss(int loss, int engaged) {
    constexpr int parts = 40;
    return std::min(engaged, loss + loss / parts - LcgRandom(loss / (parts / 2)));
}

class TBattlePainter {
public:
    TBattlePainter(const TPanelView& panel, const TReadReport& report) : Panel(panel), Report(report) {}

    void Draw() {
        AddLand();
        for (const Sides side : {Own, Enemy}) {
            AddHead(side);
            for (const TPlate& plate : Plates)
                if (CanTell(plate)) HasWords(MarkStep) ? AddPlateInWords(side, plate) : AddPlate(side, plate);
            AddMarks(side);
            ListMarks(side);
            AddHearts(side);
            AddLeaders(side);
        }
        if (HasWords(DatePlace))
            AddHeadOfWindow();
        else
            Panel.AddCentredText(GetBattleTitle(Report), Font::Heading, TitlePlace, InkTitleColor);
        AddBalance();
        if (HasWords(ComparePlace)) CompareSides();
        AddUnits();
    }

private:
    const TSideSummary& SideOf(Sides side) const { return side == Own ? Report.Battle.Own : Report.Battle.Enemy; }
    bool IsNaval() const { return RegionDefs.IsNavigableWater(Report.Battle.RegionUID, Report.Battle.WeatherID); }
    bool CanTell(const TPlate& plate) const {
        return (plate.Where == TPlate::Everywhere || (plate.Where == TPlate::AtSea) == IsNaval()) &&
               (!plate.Rule || *plate.Rule);
    }
    /// The player's parts go to the left, those of the enemy to the right.
    static int DirectionOf(Sides side) { return side == Own ? -1 : 1; }
    int TakeMark() { return GetSlotUID(PanelSlot::ReportMark, NextMark++); }

    void AddSideText(std::string_view text, int place, Sides side, std::string_view font, bool endsThere,
                     const std::string& hint = {}, TColor color = InkColor) const {
        Panel.Thing.AddFEETextFormatted({.CooIndex = place + side,
                                         .Text = std::string(text),
                                         .FontID = std::string(font),
                                         .Color = color,
                                         .RightAlign = endsThere,
                                         .Tooltip = hint});
    }

    struct THeadStyle {
        std::string_view Font = TextFont;
        TColor Color = InkColor;
    };
    /// Beside the portrait, where the panel has room for words, and otherwise in the middle.
    void AddHeadText(std::string_view text, int place, Sides side, const THeadStyle& style,
                     const std::string& hint = {}) const {
        AddSideText(text, place, side, style.Font, (side == Own) != HasWords(MarkStep), hint, style.Color);
    }

    /// Once the losses have been estimated, or its verdict would not agree with them.
    void AddHeadOfWindow() const {
        Panel.AddText(GetBattleOutcome(Report), Font::Title, Panel.Place(TitlePlace), GiltColor, {.Shadow = true});
        const std::string verdict = ExplainOutcome(Report.Battle, Lost[Own].Men, Lost[Enemy].Men);
        Panel.AddText(Concat(GetBattlePlaceAndDate(Report), verdict.empty() ? "" : Concat(". ", verdict, ".")),
                      Font::Note, Panel.Place(DatePlace), MutedColor);
    }

    void AddLand() const {
        const int region = Report.Battle.RegionUID, weather = Report.Battle.WeatherID;
        Panel.AddPicture(GetLandscapePicture(region, weather), LandPlace).Scale =
            std::max(Panel.Def.GetParam(LandScale, false), NaturalSize);
        Panel.AddPicture(GetWeatherPicture(weather), WeatherPlace);
        if (const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region))
            AddLandName(Panel, Panel.Place(IsNaval() && HasWords(WatersPlace) ? WatersPlace : TerrainPlace),
                        terrain->Name, TextFont);
    }

    void AddHead(Sides side) {
        const TSideSummary& summary = SideOf(side);
        const TFactionDef& nation = side == Own ? *Report.Left : *Report.Right;
        const TModel* leader = Models.TryGet(summary.LeaderModelUID);
        Panel.AddPicture(side == Own ? nation.LeftFlagImg : nation.RightFlagImg, FlagPlace + int(side));
        const std::string portrait = leader ? leader->Portrait : Concat("Unit_", nation.FactionTag, "_unknown.png");
        Panel.AddPicture(portrait, PortraitPlace + int(side)).Mirror = side == Enemy; // they face each other
        if (leader)
            AddCommander(side, *leader);
        else
            AddHeadText(GetLocalString("strNoGeneral"), LeaderNamePlace, side, {});
        LcgSeed = Report.Battle.Own.StartMen + Report.Battle.Enemy.StartMen; // the same figures in every frame
        AddForce(side, summary);
        TToll& lost = Lost[side];
        lost.Men = BlurLoss(summary.MenLost, summary.StartMen);
        lost.Horses = BlurLoss(summary.HorsesLost, summary.StartHorses);
        lost.Guns = BlurLoss(summary.GunsLost, summary.StartGuns);
        if (!HasWords(ComparePlace))
            AddHeadText(Concat(DescribeForce(lost.Men, lost.Horses, lost.Guns), " ", GetLocalString("strCbtLost")),
                        LossesPlace, side, {.Color = InkWarningColor});
    }

    /// Where the panel has room for words, horses and guns have a line of their own. Without a general they move up.
    void AddForce(Sides side, const TSideSummary& summary) const {
        const bool isSplit = HasWords(ArmsPlace);
        const int horses = summary.StartHorses, guns = summary.StartGuns;
        const bool isLed = !isSplit || Models.TryGet(summary.LeaderModelUID);
        AddHeadText(DescribeForce(summary.StartMen, isSplit ? 0 : horses, isSplit ? 0 : guns),
                    isLed ? ForcesPlace : RatingsPlace, side, {.Font = CountFont});
        if (isSplit)
            AddHeadText(DescribeArms(horses, guns), isLed ? ArmsPlace : ForcesPlace, side, {.Font = CountFont});
    }

    void AddCommander(Sides side, const TModel& leader) const {
        const TLeaderRecord record = FindLeaderRecord(SideOf(side), leader);
        const bool hasRoom = HasWords(RatingsPlace);
        constexpr int beforeLand = 172;
        std::string name = NameCommander(leader, leader.Title, leader.Name);
        if (hasRoom && TextWidthByFont(name, TextFont) > beforeLand)
            name = NameCommander(leader, leader.Title, leader.ShortName);
        AddHeadText(hasRoom ? name
                            : Concat(name, " (", record.Strategic, "-", record.Offensive, "-", record.Defensive, ")"),
                    LeaderNamePlace, side, {}, DescribeLeader(side, leader));
        if (hasRoom)
            AddHeadText(DescribeRatings({record.Strategic, record.Offensive, record.Defensive}), RatingsPlace, side,
                        {.Font = CountFont});
        if (HasFallen(side, leader)) Panel.AddPicture(Panel.Def.GetStrParam(Fallen), FallenPlace + int(side));
    }

    std::string DescribeLeader(Sides side, const TModel& leader) const {
        const TLeaderRecord record = FindLeaderRecord(SideOf(side), leader);
        return Concat(NameWithRatings(leader.Name, {record.Strategic, record.Offensive, record.Defensive}),
                      HasFallen(side, leader) ? "\xA7" + GetLocalString("strCbtLeaderFallen") : "");
    }

    bool HasFallen(Sides side, const TModel& leader) const { return Contains(SideOf(side).LostLeaders, leader.UID); }

    int ValueOf(Sides side, const TPlate& plate) const {
        const int value = SideOf(side).*plate.Value;
        return plate.OnlyForTheBetter && value <= SideOf(side == Own ? Enemy : Own).*plate.Value ? 0 : value;
    }

    void AddPlate(Sides side, const TPlate& plate) {
        const int value = ValueOf(side, plate), uid = TakeMark();
        const TPoint place = Panel.Place(plate.Place + side);
        Panel.AddPicture(Concat("BR-", plate.Picture, value >= 1 ? "_on.png" : "_off.png"), place, uid);
        if (plate.ShowsValue && value >= 1)
            Panel.AddText(std::to_string(value), CountFont, place + Panel.Place(PlateValuePlace), InkColor);
        Panel.AddHint(uid, {GetLocalString(plate.Hint)});
    }

    /// Panels of other games can leave out the places of words: the pictures stand alone then, and hints explain them.
    bool HasWords(int place) const { return Panel.Place(place) != TPoint{}; }

    struct TMarkWithWords {
        std::string Picture;
        TColor Ground;
        std::string Words, Hint;
        int Weight = 0; ///< how much it told
    };

    void AddMarkWithWords(Sides side, std::string_view picture, TColor color, const std::string& words,
                          const std::string& hint, int weight) {
        const TColor ground = color == Red || color == Orange ? HinderedColor : HelpedColor;
        Listed[side].push_back({std::string(picture), ground, words, hint, weight});
    }

    /// What told most stands first. What has no room is told by the hint of the last line.
    void ListMarks(Sides side) {
        std::vector<TMarkWithWords>& marks = Listed[side];
        if (marks.empty()) return;
        if (HasWords(MarksTitle)) {
            const TPoint title = Panel.Place(MarksTitle + int(side));
            Panel.AddText(GetLocalString(side == Own ? "strBRWhyOwn" : "strBRWhyOpp"), Font::Strong, title,
                          InkTitleColor);
            Panel.AddText(GetLocalString("strBRColors"), Font::Note, title + Panel.Place(ColorWords), InkPaleColor);
        }
        std::ranges::stable_sort(marks, std::greater(), &TMarkWithWords::Weight);
        const int most = std::max(Panel.Def.GetParam(MostMarks, false), 1);
        const auto end = marks.begin() + (CountOf(marks) > most ? most - 1 : CountOf(marks));
        std::for_each(marks.begin(), end, [&](const auto& mark) { ShowMark(side, mark); });
        if (end == marks.end()) return;
        Lines others;
        std::transform(end, marks.end(), std::back_inserter(others), [](const auto& mark) { return mark.Words; });
        ShowMark(side,
                 {"", HelpedColor, FormatLocal(GetLocalString("strBRMore"), {CountOf(others)}), Join(others, "\xA7")});
    }

    void ShowMark(Sides side, const TMarkWithWords& mark) {
        constexpr TPoint wordsFromMark{36, 4};
        const int uid = TakeMark();
        const TPoint step = Panel.Place(MarkStep),
                     at = Panel.Place(MarksPlace + int(side)) + TPoint{0, EndOfMarks[side]};
        EndOfMarks[side] += step.Y;
        if (!mark.Picture.empty()) {
            Panel.AddPicture("abi_square.png", at, uid).Color = mark.Ground;
            Panel.AddPicture(mark.Picture, at, uid);
        }
        Panel.AddClickedText(FitTextToWidth(mark.Words, Font::Text, step.X - wordsFromMark.X), Font::Text,
                             at + wordsFromMark, InkColor, uid);
        Panel.AddHint(uid, {mark.Hint});
    }

    /// What did not happen needs no words, and neither do full stores.
    void AddPlateInWords(Sides side, const TPlate& plate) {
        constexpr int enough = 50, all = 100;
        if (plate.Weight == Outcome && IsCompared(plate.Value)) return;
        const int value = ValueOf(side, plate);
        const bool isStore = plate.Where == TPlate::Everywhere;
        if (isStore ? value >= enough : value < 1) return;
        const std::string words =
            FormatLocal(GetLocalString(plate.WordsForAll && value >= all ? plate.WordsForAll : plate.Words), {value});
        AddMarkWithWords(side, Concat("BR-sign_", plate.Picture, ".png"), isStore || plate.IsBad ? Red : Blue, words,
                         words, Weigh(plate.Weight, std::min(isStore ? all - value : value, all), all));
    }

    bool IsCompared(int TSideSummary::* value) const {
        return HasWords(ComparePlace) &&
               (std::ranges::find(Compared, value, &TComparison::Value) != std::end(Compared) ||
                std::ranges::find(Advantages, value, &TAdvantage::Value) != std::end(Advantages));
    }

    void AddAdvantages(Sides side) {
        constexpr int clearly = 125; // percent
        for (const TAdvantage& mark : Advantages) {
            const int ours = SideOf(side).*mark.Value, theirs = SideOf(side == Own ? Enemy : Own).*mark.Value;
            if (ours == 0 || ours * 100 < theirs * clearly) continue;
            const std::string words = FormatLocal(GetLocalString(mark.Words), {ours, theirs});
            AddMarkWithWords(side, Concat("BR-indic_", mark.Picture, ".png"), Blue, words, words, mark.Weight);
        }
    }

    void AddMarks(Sides side) {
        constexpr int postureWeight = 45, talentWeight = 30;
        const char* whose = side == Own ? "Own" : "Opp";
        const TSideSummary& summary = SideOf(side);
        const auto isShown = [&](const TMark& mark) {
            if (HasWords(MarkStep) && (summary.*mark.Value == 0 || IsCompared(mark.Value))) return false;
            if (mark.Value == &TSideSummary::ElementsDefending && !HasGroundToDefend(Report.Battle)) return false;
            const bool always = mark.Shown == TMark::Always || (mark.Shown == TMark::OnLand && !IsNaval());
            return always || summary.*mark.Value > 0;
        };
        const int count = int(std::ranges::count_if(Marks, isShown)) + CountOf(summary.LeaderAbilities) + 1;
        const bool crowded = count > Panel.Def.GetParam(MarksThatFit, false);
        const int step = DirectionOf(side) * Panel.Def.GetParam(crowded ? NarrowMarkGap : MarkGap, false);
        TPoint at = Panel.Place(MarksPlace + int(side));
        const auto add = [&](std::string_view picture, TColor color, const std::string& words, int weight,
                             const std::string& explanation = {}) {
            const std::string hint = explanation.empty() ? words : Concat(words, "\xA7", explanation);
            if (HasWords(MarkStep)) return AddMarkWithWords(side, picture, color, words, hint, weight);
            const int uid = TakeMark();
            Panel.AddPicture("abi_square.png", at, uid).Color = color;
            Panel.AddPicture(picture, at, uid);
            Panel.AddHint(uid, {hint});
            at.X += step;
        };
        for (const TMark& mark : Marks) {
            if (!isShown(mark)) continue;
            const int ours = summary.*mark.Value, theirs = SideOf(side == Own ? Enemy : Own).*mark.Value;
            // Words tell what happened: that helped or hindered, whatever the other side had more of.
            const bool isWorse = mark.Better == TMark::MoreIsBetter ? ours < theirs && !HasWords(MarkStep)
                                                                    : theirs < ours || HasWords(MarkStep);
            add(Concat("BR-indic_", mark.Picture, ".png"), isWorse ? mark.Warning : mark.Other,
                FormatLocal(GetLocalString(Concat(mark.Hint, whose)), {ours}),
                Weigh(mark.Weight, std::min(ours, summary.Elements), summary.Elements));
        }
        if (HasWords(ComparePlace)) AddAdvantages(side);
        if (const int posture = summary.GetPosture(SideOf(side == Own ? Enemy : Own)) + 1;
            IsIndexOf(posture, Postures)) {
            const TPostureMark& mark = Postures[posture];
            add(Concat("BR-indic_", mark.Picture, ".png"), mark.Color, GetLocalString(Concat(mark.Hint, whose)),
                postureWeight);
        }
        for (const int ability : summary.LeaderAbilities)
            if (const TAbiDef* def = AbilityDefs.TryGet(ability))
                add(HasWords(MarkStep) ? "BR-" + def->ImageID : def->ImageID, HasWords(MarkStep) ? Blue : def->Color,
                    HasWords(MarkStep) ? FormatLocal(GetLocalString("strBRTalent"), {def->Name}) : def->Name,
                    talentWeight, def->Text);
    }

    // --- Hits

    void AddHearts(Sides side) {
        struct TLine {
            int TSideSummary::* Taken;
            int Place[BothSides];
            const char* Hint;
            int WordsPlace;
            const char* Words;
        };
        constexpr TLine lines[] = {
            {&TSideSummary::FireHitsTaken, {68, 70}, "strCbtHeartsHitFire", FireWords, "strBRFireHits"},
            {&TSideSummary::AssaultHitsTaken, {69, 71}, "strCbtHeartsHitClose", AssaultWords, "strBRCloseHits"}};
        constexpr int width = 16;
        for (const TLine& line : lines) {
            // What a side inflicts is what the other takes.
            const int ours = Report.Battle.Enemy.*line.Taken, theirs = Report.Battle.Own.*line.Taken;
            const int hits = side == Own ? ours : theirs, uid = TakeMark();
            const int perHeart = std::max(Panel.Def.GetParam(HitsPerHeart, false), 1);
            const int hearts = std::min(Round(hits / double(perHeart)), Panel.Def.GetParam(MostHearts, false));
            for (int i = 1; i <= hearts && HasWords(line.Place[side]); ++i)
                Panel.AddPicture(Panel.Def.GetStrParam(Heart),
                                 Panel.Place(line.Place[side]) + TPoint{DirectionOf(side) * i * width, 0}, uid);
            if (HasWords(line.WordsPlace))
                AddSideText(FormatLocal(GetLocalString(line.Words), {hits}), line.WordsPlace, side, Font::Text,
                            side == Own);
            Panel.AddHint(uid, {FormatLocal(GetLocalString(line.Hint), {ours, theirs})});
        }
    }

    // --- What both sides are compared by, the better one in bold

    static std::string DescribeLuck(int luck) {
        constexpr int bad = 40, poor = 48, fair = 52, good = 60; // 50 is even
        return GetLocalString(luck < bad     ? "strBRLuckBad"
                              : luck < poor  ? "strBRLuckPoor"
                              : luck <= fair ? "strBRLuckEven"
                              : luck <= good ? "strBRLuckFair"
                                             : "strBRLuckGood");
    }

    /// Ours to the left, what is compared in the middle, and theirs to the right.
    void AddComparison(int y, const std::string& ours, const std::string& words, const std::string& theirs,
                       int lead) const {
        const TPoint at{Panel.Place(ComparePlace).X, y};
        const int width = Panel.Place(CompareSize).X;
        const std::string_view theirFont = lead < 0 ? Font::Head : Font::Text;
        Panel.AddText(ours, lead > 0 ? Font::Head : Font::Text, at, InkColor);
        Panel.AddText(words, Font::Text, at + TPoint{(width - TextWidthByFont(words, Font::Text)) / 2, 0}, InkColor);
        Panel.AddText(theirs, theirFont, at + TPoint{width - TextWidthByFont(theirs, theirFont), 0}, InkColor);
    }

    void AddRule(int y) const {
        constexpr TColor thin = MakeRGBA(122, 100, 72, 130);
        Panel.AddBoxes({{0, 0, Panel.Place(CompareSize).X, 1, thin}}, {Panel.Place(ComparePlace).X, y});
    }

    struct TComparedLine {
        std::string Ours, Words, Theirs;
        int Lead;
        bool IsFate;
    };

    /// What the sides did stands above a rule, and what befell them below it.
    void CompareSides() {
        constexpr int ruleBelowTitle = 21, aroundRule = 4;
        const int title = Panel.Place(CompareTitle).Y;
        AddComparison(title, GetLocalString("strBRWe"), "", GetLocalString("strBRThey"), 0);
        const std::string colors = GetLocalString("strBRBarColors");
        const int width = TextWidthByFont(colors, Font::Note);
        Panel.AddText(colors, Font::Note,
                      {Panel.Place(ComparePlace).X + (Panel.Place(CompareSize).X - width) / 2, title}, InkPaleColor);
        AddRule(title + ruleBelowTitle);
        const std::vector<TComparedLine> lines = ListCompared();
        int y = Panel.Place(ComparePlace).Y;
        const int room = Panel.Thing.GetHeight() - FootMargin - 2 * aroundRule - y;
        const int step = std::min(Panel.Place(CompareSize).Y, room / std::max(CountOf(lines), 1));
        bool wasFate = false;
        for (const TComparedLine& line : lines) {
            if (line.IsFate && !wasFate) {
                AddRule(y + aroundRule);
                y += 2 * aroundRule;
            }
            wasFate = line.IsFate;
            // One word can be true of both.
            AddComparison(y, line.Ours, line.Words, line.Theirs, line.Ours == line.Theirs ? 0 : line.Lead);
            y += step;
        }
        EndOfComparison = y;
    }

    std::vector<TComparedLine> ListCompared() const {
        constexpr int all = 100;
        std::vector<TComparedLine> lines;
        for (const TComparison& row : Compared) {
            const auto valueOf = [&](Sides side) {
                return SideOf((row.Kind == TComparison::Inflicted) == (side == Own) ? Enemy : Own).*row.Value;
            };
            const int ours = valueOf(Own), theirs = valueOf(Enemy);
            const auto* plate = std::ranges::find(Plates, row.Value, &TPlate::Value);
            if ((ours == 0 && theirs == 0) || (plate != std::end(Plates) && !CanTell(*plate))) continue;
            if (row.Kind == TComparison::Percent && ours >= all && theirs >= all) continue; // nobody wanted for it
            lines.push_back({WriteCompared(row, ours), GetLocalString(row.Words), WriteCompared(row, theirs),
                             row.IsFate() ? theirs - ours : ours - theirs, row.IsFate()});
        }
        for (const auto& [count, words] :
             {std::pair{&TToll::Horses, "strBRHorsesLost"}, std::pair{&TToll::Guns, "strBRGunsLost"}}) {
            const int ours = Lost[Own].*count, theirs = Lost[Enemy].*count;
            if (ours > 0 || theirs > 0)
                lines.push_back({WriteOrDash(ours), GetLocalString(words), WriteOrDash(theirs), theirs - ours, true});
        }
        for (const TUnitRow& row : UnitRows) {
            const int ours = (SideOf(Own).*row.Counts).Total(), theirs = (SideOf(Enemy).*row.Counts).Total();
            if (!row.Compared || (ours == 0 && theirs == 0)) continue;
            lines.push_back({WriteOrDash(ours), GetLocalString(Concat(row.Compared, IsNaval() ? "Nav" : "Land")),
                             WriteOrDash(theirs), theirs - ours, true});
        }
        return lines;
    }

    static std::string WriteOrDash(int value) { return value == 0 ? "\x96" : WriteFigure(value); }

    static std::string WriteCompared(const TComparison& row, int value) {
        constexpr int hundred = 100;
        if (row.Value == &TSideSummary::Luck) return DescribeLuck(value);
        if (row.Kind == TComparison::Percent) return Concat(value, "%");
        return WriteOrDash(row.Kind == TComparison::FateInHundreds ? value * hundred : value);
    }

    /// A large share can be good or bad: the side that did better has the colour of what helped, as its marks.
    void AddShares(TPoint at, int ours, int theirs, int lead, int uid) const {
        const TSize bar{Panel.Place(CompareSize).X, 12};
        const auto pick = [](int better) {
            return better > 0 ? HelpedColor : better < 0 ? HinderedColor : InkPaleColor;
        };
        Panel.AddBoxes(PaintShares(bar, ours + theirs, {{ours, pick(lead)}, {theirs, pick(-lead)}}), at);
        Panel.AddClickedPlace(at, bar.Width, uid);
    }

    void AddBalance() {
        const TBattleSummary& battle = Report.Battle;
        const int ours = battle.Enemy.HitsTaken(), theirs = battle.Own.HitsTaken();
        struct TScale {
            std::string_view Picture;
            int Place, WordsPlace;
            const char *Words, *Hint;
            int Ours, Theirs;
            bool MoreIsWorse = false;
        };
        for (const TScale& scale :
             {TScale{"", LossesScale, LossesWords, "strBRMenLost", "strBRMenLostBalance", Lost[Own].Men,
                     Lost[Enemy].Men, true},
              TScale{"scale-advantage", PowerPlace, PowerWords, "strBRPower", "strCbtPowBalance", battle.Own.Strength,
                     battle.Enemy.Strength},
              TScale{"scale-hits", HitsPlace, HitsWords, "strBRHits", "strCbtHitBalance", ours, theirs}}) {
            if (scale.MoreIsWorse && !HasWords(scale.Place)) continue;
            const int uid = TakeMark();
            const int lead = scale.MoreIsWorse ? scale.Theirs - scale.Ours : scale.Ours - scale.Theirs;
            if (HasWords(ComparePlace))
                AddShares(Panel.Place(scale.Place), scale.Ours, scale.Theirs, lead, uid);
            else
                Panel.AddPicture(GetScalePicture(scale.Picture, scale.Ours, scale.Theirs), scale.Place, uid);
            if (HasWords(scale.WordsPlace))
                AddComparison(Panel.Place(scale.WordsPlace).Y, WriteFigure(scale.Ours), GetLocalString(scale.Words),
                              WriteFigure(scale.Theirs), lead);
            Panel.AddHint(uid, {FormatLocal(GetLocalString(scale.Hint), {scale.Ours, scale.Theirs})});
        }
    }

    // --- Elements and leaders

    void AddSign(TPoint place, const TModel& model, const std::string& picture, int uid) const {
        Panel.AddPicture(Panel.Def.GetStrParam(IconBack), place, uid).Color = model.Color;
        Panel.AddPicture(picture, place, uid);
    }

    /// Gives its corner.
    TPoint AddIcon(TPoint middle, const TModel& model, const std::string& picture, const std::string& hint) {
        const int uid = TakeMark(), width = Media ? Media->GetImageWidth(picture) : 0;
        const TPoint place{middle.X - width / 2, middle.Y};
        AddSign(place, model, picture, uid);
        Panel.AddHint(uid, {hint});
        return place;
    }

    void AddLeaders(Sides side) {
        constexpr int most = 8, step = 34;
        std::vector<const TModel*> leaders;
        for (const int uid : SideOf(side).StartLeaders)
            if (const TModel* leader = Models.TryGet(uid); leader && uid != SideOf(side).LeaderModelUID)
                leaders.push_back(leader);
        std::ranges::stable_sort(leaders, std::greater(), [](const TModel* leader) {
            constexpr int rankWeight = 1000;
            return leader->LeaderRank * rankWeight - leader->Seniority;
        });
        TPoint at = Panel.Place(LeadersPlace + int(side));
        if (CountOf(leaders) > most) leaders.resize(most);
        for (const TModel* leader : leaders) {
            AddLeader(side, *leader, at);
            at.X += DirectionOf(side) * step;
        }
    }

    void AddLeader(Sides side, const TModel& leader, TPoint at) {
        const int rank = FindLeaderRecord(SideOf(side), leader).Rank;
        const TPoint corner =
            AddIcon(at, leader, rank == leader.LeaderRank ? leader.ImageID : GetGeneralSymbol(leader.LandLeader, rank),
                    DescribeLeader(side, leader));
        if (HasFallen(side, leader)) Panel.AddPicture(Panel.Def.GetStrParam(Fallen), corner);
    }

    /// "Our forces: 19"
    std::string GetRowTitle(const TUnitRow& row, Sides side) const {
        return Concat(GetLocalString(Concat(row.Title, side + 1, IsNaval() ? "Nav" : "Land")), " ",
                      (SideOf(side).*row.Counts).Total());
    }

    bool HasRoomForNames() const {
        const int most = Panel.Def.GetParam(MostUnitLines, false);
        return HasWords(UnitLines) && CountOf(ListKinds(SideOf(Own).StartElements)) <= most &&
               CountOf(ListKinds(SideOf(Enemy).StartElements)) <= most;
    }

    /// "Our forces: 19 elements, of which 14 fight"
    std::string GetForcesTitle(Sides side) const {
        if (IsNaval()) return GetRowTitle(UnitRows[0], side);
        const int all = SideOf(side).StartElements.Total(), fighting = SideOf(side).Elements;
        return Concat(GetLocalString(Concat(UnitRows[0].Title, side + 1, "Land")), " ", CountElements(all),
                      fighting < all ? FormatLocal(GetLocalString("strBROfWhichFight"), {fighting}) : "");
    }

    /// Each model with its name and what it lost. Returns where the list ends.
    int ListUnits(Sides side) {
        constexpr TPoint wordsFromSign{34, 1};
        constexpr int gap = 8;
        const TSideSummary& summary = SideOf(side);
        const int step = Panel.Place(UnitStep).Y;
        constexpr int belowMarks = 12;
        TPoint at = Panel.Place(UnitLines + int(side));
        at.Y = std::max(at.Y, GetEndOfMarks() + belowMarks);
        Panel.AddText(GetForcesTitle(side), TextFont, at, InkTitleColor);
        for (const TModel* model : ListKinds(summary.StartElements)) {
            at.Y += step;
            const int uid = TakeMark(), count = CountKind(summary.StartElements, *model);
            const int lost = CountKind(summary.LostToFire, *model) + CountKind(summary.LostInAssault, *model);
            AddSign(at, *model, model->ImageID, uid);
            const std::string words = FormatLocal(GetLocalString("strBattleKindOfTroops"), {count, model->Name});
            Panel.AddClickedText(words, CountFont, at + wordsFromSign, InkColor, uid);
            if (lost > 0)
                Panel.AddText(Concat(lost, " ", GetLocalString("strCbtLost")), TextFont,
                              at + wordsFromSign + TPoint{TextWidthByFont(words, CountFont) + gap, 0}, InkWarningColor);
            Panel.AddHint(uid, {DescribeModel(*model)});
        }
        at.Y += step;
        if (side == Enemy || IsNaval() || at.Y + step > Panel.Thing.GetHeight() - FootMargin) return at.Y;
        Panel.AddText(GetLocalString("strBRElements"), Font::Note, at, InkPaleColor);
        return at.Y + step;
    }

    void AddUnits() {
        if (HasRoomForNames()) return FoldBelow(std::max({ListUnits(Own), ListUnits(Enemy), GetEndOfMarks()}));
        int shown = 0, raised = 0; // over lines of icons that are not needed
        for (const TUnitRow& row : UnitRows) {
            const auto isEmpty = [&](Sides side) { return (SideOf(side).*row.Counts).Total() == 0; };
            if (HasWords(MarkStep) && isEmpty(Own) && isEmpty(Enemy)) continue; // the next one takes its place
            const int title = FirstRowTitle + shown * BothSides;
            const TUnitRow& places = UnitRows[shown++];
            for (const Sides side : {Own, Enemy}) {
                if (HasWords(MarkStep) && isEmpty(side)) continue;
                const TModelCounts& counts = SideOf(side).*row.Counts;
                const std::string words = GetRowTitle(row, side);
                const TPoint toStart{side == Own ? -TextWidthByFont(words, TextFont) : 0, -raised};
                Panel.AddText(words, TextFont, Panel.Place(title + side) + toStart, InkTitleColor);
                AddModels(side, counts, Panel.Place(places.FirstIcon[side]) + TPoint{0, -raised});
            }
            const auto fitsALine = [&](Sides side) {
                return CountOf(ListKinds(SideOf(side).*row.Counts)) <= GetIconsPerLine();
            };
            if (HasWords(MarkStep) && shown == 1 && fitsALine(Own) && fitsALine(Enemy))
                raised = IconHeight + Panel.Def.GetParam(IconLineGap, false);
        }
        if (HasWords(MarkStep) && shown < CountOf(UnitRows))
            FoldBelow(std::max(Panel.Place(FirstRowTitle + shown * BothSides).Y - raised, GetEndOfMarks()));
    }

    int GetEndOfMarks() const { return Panel.Place(MarksPlace).Y + std::max(EndOfMarks[Own], EndOfMarks[Enemy]); }

    /// The report ends below its last line.
    void FoldBelow(int y) {
        const int height = Panel.Thing.GetHeight() - FootMargin - std::max(y, EndOfComparison);
        if (height <= 0) return;
        Panel.Thing.Fold = {y, height};
        Panel.Thing.Y += height / 2;
    }

    int GetIconsPerLine() const {
        constexpr int usual = 9;
        const int own = Panel.Def.GetParam(IconsPerLine, false);
        return own > 0 ? own : usual;
    }

    static std::string DescribeModel(const TModel& model) {
        return Concat(model.Name, ", ", ModelFamilyLabel(model.Family), " (", strOffFire, " ", model.OffFire, ", ",
                      strDefFire, " ", model.DefFire, ", ", strQuality, " ", model.TQ, ")");
    }

    /// The first model of each name: nations that fight together have their own models of the same troops.
    static std::vector<const TModel*> ListKinds(const TModelCounts& counts) {
        std::vector<TModelCounts::TEntry> entries = counts.Entries;
        std::ranges::sort(entries, {}, &TModelCounts::TEntry::ModelUID);
        std::vector<const TModel*> kinds;
        for (const TModelCounts::TEntry& entry : entries)
            if (const TModel* model = Models.TryGet(entry.ModelUID);
                model && std::ranges::find(kinds, model->Name, &TModel::Name) == kinds.end())
                kinds.push_back(model);
        return kinds;
    }

    static int CountKind(const TModelCounts& counts, const TModel& kind) {
        int count = 0;
        for (const TModelCounts::TEntry& entry : counts.Entries)
            if (const TModel* model = Models.TryGet(entry.ModelUID); model && model->Name == kind.Name)
                count += entry.Count;
        return count;
    }

    void AddModels(Sides side, const TModelCounts& counts, TPoint first) {
        constexpr int lines = 2, iconWidth = 26;
        constexpr TPoint countFromIcon{-8, 17};
        const int perLine = GetIconsPerLine(), most = std::min(perLine * lines, cbtReportModelsNb);
        int place = 0;
        for (const TModel* model : ListKinds(counts)) {
            if (place == most) break;
            const TPoint at =
                first + TPoint{DirectionOf(side) * (place % perLine) * (iconWidth + Panel.Def.GetParam(IconGap, false)),
                               place / perLine * (IconHeight + Panel.Def.GetParam(IconLineGap, false))};
            AddIcon(at, *model, model->ImageID, DescribeModel(*model));
            Panel.AddText(Concat("x", CountKind(counts, *model)), CountFont, at + countFromIcon, InkColor);
            ++place;
        }
    }

    static constexpr int IconHeight = 17, FootMargin = 44;

    const TPanelView& Panel;
    const TReadReport& Report;
    int NextMark = 0, EndOfMarks[BothSides] = {}, EndOfComparison = 0;
    struct TToll {
        int Men = 0, Horses = 0, Guns = 0;
    };
    TToll Lost[BothSides];
    std::vector<TMarkWithWords> Listed[BothSides];
};

/// The report is long, and only read when another is opened, or when the battle goes on.
const TReadReport* GetReport() {
    static std::optional<TReadReport> report;
    static std::string readFrom;
    const TGameEvent* message = Screen.Selection.Message;
    const bool inReplay = GameStates.IsInState(stReplay);
    const std::string source = inReplay || !message ? "" : message->Detail;
    if (inReplay || source != readFrom || !report) report = ReadBattleReport();
    readFrom = source;
    return report ? &*report : nullptr;
}

} // namespace

void ExportBattleReport(TListThings& list) {
    if (inoUseNewWindowsCW || !GameStates.IsInState(stBattleReport)) return;
    if (GameStates.IsInState(stTutorWin)) GameStates.Show(stTutorWin, false);
    if (GameStates.IsInState(stBattleLog)) return;
    const TReadReport* report = GetReport();
    if (!report) return GameStates.Show(stBattleReport, false);
    if (const auto panel = TPanelView::Find(list, "BATTLEREPORT")) TBattlePainter(*panel, *report).Draw();
}
