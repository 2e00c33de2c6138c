// The battle report in words: what told for and against both sides, and between them what they are compared by.
#include "commands/forces/UForceTexts.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/classic/UBattleMarks.h"
#include "presentation/classic/UBattleSheet.h"
#include "presentation/parts/UUnitTexts.h"

namespace {

/// The grounds of the marks: what hindered a side, and what helped it.
constexpr TColor HinderedColor = MakeRGBA(210, 87, 63, 255), HelpedColor = MakeRGBA(47, 88, 102, 255);
constexpr int EnoughStores = 50, All = 100; ///< percent

enum Place {
    MarkStep = 79, ///< how wide a mark with its words is, and from it to the one below
    PowerWords,
    HitsWords,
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
    RatingsPlace,   ///< of both leaders
    ArmsPlace = 101 ///< of both sides
};
enum Number { MostMarks = 12, MostUnitLines = 14 };

struct TComparison {
    int TSideSummary::* Value;
    const char* Words;
    enum { Gain, Percent, Inflicted, Fate, FateInHundreds } Kind = Gain; ///< what is inflicted is what the others took
    bool IsFate() const { return Kind >= Fate; }
};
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

/// What only tells when one side has clearly more of it.
struct TAdvantage {
    int TSideSummary::* Value;
    std::string_view Picture;
    const char* Words;
    int Weight;
};
constexpr TAdvantage Advantages[] = {{&TSideSummary::Fighting, "SUnumber", "strBRMoreTroops", 101},
                                     {&TSideSummary::LongestRange, "range", "strBRLongerRange", 42}};

/// What told but a little still told.
int Weigh(int weight, int part, int whole) {
    return std::max(part * weight / std::max(whole, 1), 1);
}

std::string DescribeLuck(int luck) {
    constexpr int bad = 40, poor = 48, fair = 52, good = 60; // 50 is even
    return GetLocalString(luck < bad     ? "strBRLuckBad"
                          : luck < poor  ? "strBRLuckPoor"
                          : luck <= fair ? "strBRLuckEven"
                          : luck <= good ? "strBRLuckFair"
                                         : "strBRLuckGood");
}

std::string WriteOrDash(int value) {
    return value == 0 ? "\x96" : WriteFigure(value);
}

std::string WriteCompared(const TComparison& row, int value) {
    constexpr int hundred = 100;
    if (row.Value == &TSideSummary::Luck) return DescribeLuck(value);
    if (row.Kind == TComparison::Percent) return Concat(value, "%");
    return WriteOrDash(row.Kind == TComparison::FateInHundreds ? value * hundred : value);
}

class TBattleWords : TBattleSheet {
public:
    TBattleWords(const TPanelView& panel, const TReadReport& report) : TBattleSheet(panel, report) {}

    void Draw() {
        AddTitle();
        AddPictures(IsNaval() ? WatersPlace : TerrainPlace);
        for (const Sides side : {Own, Enemy}) {
            AddHead(side);
            AddMarks(side);
            AddLeaders(side);
        }
        AddScales();
        CompareSides();
        AddUnits();
    }

private:
    void AddTitle() const {
        Panel.AddText(GetBattleOutcome(Report), Font::Title, Panel.Place(TitlePlace), GiltColor, {.Shadow = true});
        const std::string verdict = ExplainOutcome(Report.Battle, Lost[Own].Men, Lost[Enemy].Men);
        Panel.AddText(Concat(GetBattlePlaceAndDate(Report), verdict.empty() ? "" : Concat(". ", verdict, ".")),
                      Font::Note, Panel.Place(DatePlace), MutedColor);
    }

    /// Without a general the forces move up.
    void AddHead(Sides side) const {
        const TSideSummary& summary = SideOf(side);
        const TModel* leader = GetCommander(side);
        const auto add = [&](int place, const std::string& text, std::string_view font, const std::string& hint = {}) {
            AddSideText(text, place, side, side == Enemy, font, InkColor, hint);
        };
        if (leader) {
            const TLeaderRecord record = FindLeaderRecord(summary, *leader);
            add(LeaderNamePlace, FitName(*leader), TextFont, DescribeLeader(side, *leader));
            add(RatingsPlace, DescribeRatings({record.Strategic, record.Offensive, record.Defensive}), CountFont);
        } else
            add(LeaderNamePlace, GetLocalString("strNoGeneral"), TextFont);
        add(leader ? ForcesPlace : RatingsPlace, Concat(WriteFigure(summary.StartMen), " ", strMen), CountFont);
        add(leader ? ArmsPlace : ForcesPlace, DescribeArms(summary.StartHorses, summary.StartGuns), CountFont);
    }

    static std::string FitName(const TModel& leader) {
        constexpr int beforeLand = 172;
        const std::string name = NameCommander(leader, leader.Title, leader.Name);
        return TextWidthByFont(name, TextFont) > beforeLand ? NameCommander(leader, leader.Title, leader.ShortName)
                                                            : name;
    }

    // --- What told for and against each side

    struct TReason {
        std::string Picture;
        bool Hindered;
        std::string Words, Explanation;
        int Weight = 0; ///< how much it told
    };

    /// What did not happen needs no words, and neither do full stores.
    void ListPlates(Sides side, std::vector<TReason>& reasons) const {
        for (const TPlate& plate : Plates) {
            const int value = ValueOf(plate, SideOf(side), SideOf(Other(side)));
            const bool isStore = plate.Where == Ground::Any;
            if (!plate.Words.Text || !CanTell(plate, IsNaval()) || (isStore ? value >= EnoughStores : value < 1))
                continue;
            const char* words = plate.Words.ForAll && value >= All ? plate.Words.ForAll : plate.Words.Text;
            reasons.push_back({Concat("BR-sign_", plate.Picture, ".png"), isStore || plate.IsBad,
                               FormatLocal(GetLocalString(words), {value}), "",
                               Weigh(plate.Words.Weight, std::min(isStore ? All - value : value, All), All)});
        }
    }

    void ListMarks(Sides side, std::vector<TReason>& reasons) const {
        const TSideSummary& summary = SideOf(side);
        for (const TMark& mark : Marks)
            if (const int value = summary.*mark.Value; value != 0 && mark.Weight > 0 && CanTell(mark, Report.Battle))
                reasons.push_back({GetSign(mark.Picture), mark.Better == TMark::MoreIsWorse,
                                   FormatLocal(GetMarkText(mark.Hint, side == Own), {value}), "",
                                   Weigh(mark.Weight, std::min(value, summary.Elements), summary.Elements)});
    }

    void ListAdvantages(Sides side, std::vector<TReason>& reasons) const {
        constexpr int clearly = 125; // percent
        for (const TAdvantage& mark : Advantages)
            if (const int ours = SideOf(side).*mark.Value, theirs = SideOf(Other(side)).*mark.Value;
                ours != 0 && ours * All >= theirs * clearly)
                reasons.push_back({GetSign(mark.Picture), false,
                                   FormatLocal(GetLocalString(mark.Words), {ours, theirs}), "", mark.Weight});
    }

    /// What told most stands first.
    std::vector<TReason> ListReasons(Sides side) const {
        constexpr int postureWeight = 45, talentWeight = 30;
        std::vector<TReason> reasons;
        ListPlates(side, reasons);
        ListMarks(side, reasons);
        ListAdvantages(side, reasons);
        if (const TPostureMark* mark = FindPosture(SideOf(side), SideOf(Other(side))))
            reasons.push_back(
                {GetSign(mark->Picture), mark->IsBad, GetMarkText(mark->Hint, side == Own), "", postureWeight});
        for (const int ability : SideOf(side).LeaderAbilities)
            if (const TAbiDef* def = AbilityDefs.TryGet(ability))
                reasons.push_back({"BR-" + def->ImageID, false, FormatLocal(GetLocalString("strBRTalent"), {def->Name}),
                                   def->Text, talentWeight});
        std::ranges::stable_sort(reasons, std::greater(), &TReason::Weight);
        return reasons;
    }

    /// What has no room is told by the hint of the last line.
    void AddMarks(Sides side) {
        const std::vector<TReason> reasons = ListReasons(side);
        if (reasons.empty()) return;
        const TPoint title = Panel.Place(MarksTitle + int(side));
        Panel.AddText(GetLocalString(side == Own ? "strBRWhyOwn" : "strBRWhyOpp"), Font::Strong, title, InkTitleColor);
        Panel.AddText(GetLocalString("strBRColors"), Font::Note, title + Panel.Place(ColorWords), InkPaleColor);
        const int most = std::max(Panel.Def.GetParam(MostMarks, false), 1);
        const auto end = reasons.begin() + (CountOf(reasons) > most ? most - 1 : CountOf(reasons));
        TPoint at = Panel.Place(MarksPlace + int(side));
        std::for_each(reasons.begin(), end, [&](const TReason& reason) { AddReason(reason, at); });
        if (end != reasons.end()) {
            Lines others;
            std::transform(end, reasons.end(), std::back_inserter(others), std::mem_fn(&TReason::Words));
            AddReason({"", false, FormatLocal(GetLocalString("strBRMore"), {CountOf(others)}), Join(others, "\xA7")},
                      at);
        }
        EndOfMarks = std::max(EndOfMarks, at.Y);
    }

    void AddReason(const TReason& reason, TPoint& at) {
        constexpr TPoint wordsFromMark{36, 2};
        const int uid = TakeMark();
        const TPoint step = Panel.Place(MarkStep);
        if (!reason.Picture.empty()) {
            Panel.AddPicture("abi_square.png", at, uid).Color = reason.Hindered ? HinderedColor : HelpedColor;
            Panel.AddPicture(reason.Picture, at, uid);
        }
        Panel.AddClickedText(FitTextToWidth(reason.Words, Font::Text, step.X - wordsFromMark.X), Font::Text,
                             at + wordsFromMark, InkColor, uid);
        Panel.AddHint(uid, {reason.Picture.empty()       ? reason.Explanation
                            : reason.Explanation.empty() ? reason.Words
                                                         : Concat(reason.Words, "\xA7", reason.Explanation)});
        at.Y += step.Y;
    }

    // --- What both sides are compared by, the better one in bold

    struct TComparedLine {
        std::string Ours, Words, Theirs;
        int Lead;
        bool IsFate;
    };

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

    /// Its words, and a bar below them. The side that did better has the colour of what helped, as its marks.
    void AddScale(int scale, int words, const char* text, const char* hint, int ours, int theirs, int lead) {
        const TSize bar{Panel.Place(CompareSize).X, 12};
        const auto pick = [](int better) {
            return better > 0 ? HelpedColor : better < 0 ? HinderedColor : InkPaleColor;
        };
        const int uid = TakeMark();
        Panel.AddBoxes(PaintShares(bar, ours + theirs, {{ours, pick(lead)}, {theirs, pick(-lead)}}),
                       Panel.Place(scale));
        Panel.AddClickedPlace(Panel.Place(scale), bar.Width, uid);
        AddComparison(Panel.Place(words).Y, WriteFigure(ours), GetLocalString(text), WriteFigure(theirs), lead);
        Panel.AddHint(uid, {FormatLocal(GetLocalString(hint), {ours, theirs})});
    }

    void AddScales() {
        const TBattleSummary& battle = Report.Battle;
        const int lost = Lost[Own].Men, killed = Lost[Enemy].Men;
        const int power = battle.Own.Strength, theirPower = battle.Enemy.Strength;
        const int hits = battle.Enemy.HitsTaken(), theirHits = battle.Own.HitsTaken();
        AddScale(LossesScale, LossesWords, "strBRMenLost", "strBRMenLostBalance", lost, killed, killed - lost);
        AddScale(PowerPlace, PowerWords, "strBRPower", "strCbtPowBalance", power, theirPower, power - theirPower);
        AddScale(HitsPlace, HitsWords, "strBRHits", "strCbtHitBalance", hits, theirHits, hits - theirHits);
    }

    void AddRule(int y) const {
        constexpr TColor thin = MakeRGBA(122, 100, 72, 130);
        Panel.AddBoxes({{0, 0, Panel.Place(CompareSize).X, 1, thin}}, {Panel.Place(ComparePlace).X, y});
    }

    void AddCompareTitle() const {
        constexpr int ruleBelowTitle = 21;
        const int y = Panel.Place(CompareTitle).Y;
        AddComparison(y, GetLocalString("strBRWe"), "", GetLocalString("strBRThey"), 0);
        const std::string colors = GetLocalString("strBRBarColors");
        const int room = Panel.Place(CompareSize).X - TextWidthByFont(colors, Font::Note);
        Panel.AddText(colors, Font::Note, {Panel.Place(ComparePlace).X + room / 2, y}, InkPaleColor);
        AddRule(y + ruleBelowTitle);
    }

    /// What the sides did stands above a rule, and what befell them below it.
    void CompareSides() {
        constexpr int aroundRule = 4;
        AddCompareTitle();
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

    /// Nothing to compare where a rule is off, or where it happened to nobody.
    bool IsCompared(const TComparison& row, int ours, int theirs) const {
        const auto* plate = std::ranges::find(Plates, row.Value, &TPlate::Value);
        if ((ours == 0 && theirs == 0) || (plate != std::end(Plates) && !CanTell(*plate, IsNaval()))) return false;
        return row.Kind != TComparison::Percent || ours < All || theirs < All; // nobody wanted for it
    }

    std::vector<TComparedLine> ListCompared() const {
        std::vector<TComparedLine> lines;
        for (const TComparison& row : Compared) {
            const auto valueOf = [&](Sides side) {
                return SideOf(row.Kind == TComparison::Inflicted ? Other(side) : side).*row.Value;
            };
            const int ours = valueOf(Own), theirs = valueOf(Enemy);
            if (IsCompared(row, ours, theirs))
                lines.push_back({WriteCompared(row, ours), GetLocalString(row.Words), WriteCompared(row, theirs),
                                 row.IsFate() ? theirs - ours : ours - theirs, row.IsFate()});
        }
        const auto addLoss = [&](int ours, const std::string& words, int theirs) {
            if (ours != 0 || theirs != 0)
                lines.push_back({WriteOrDash(ours), GetLocalString(words), WriteOrDash(theirs), theirs - ours, true});
        };
        addLoss(Lost[Own].Horses, "strBRHorsesLost", Lost[Enemy].Horses);
        addLoss(Lost[Own].Guns, "strBRGunsLost", Lost[Enemy].Guns);
        for (const TUnitRow& row : UnitRows)
            if (row.Compared)
                addLoss(CountElementsIn(row, Own), Concat(row.Compared, IsNaval() ? "Nav" : "Land"),
                        CountElementsIn(row, Enemy));
        return lines;
    }

    // --- Elements: with their names, or as signs where there are too many for that

    void AddUnits() {
        const int most = Panel.Def.GetParam(MostUnitLines, false);
        const bool haveRoom = CountOf(ListKinds(SideOf(Own).StartElements)) <= most &&
                              CountOf(ListKinds(SideOf(Enemy).StartElements)) <= most;
        haveRoom ? FoldBelow(std::max(ListUnits(Own), ListUnits(Enemy))) : AddRows();
    }

    /// "Our forces: 19 elements, of which 14 fight"
    std::string GetForcesTitle(Sides side) const {
        if (IsNaval()) return GetRowTitle(UnitRows[0], side);
        const int all = CountElementsIn(UnitRows[0], side), fighting = SideOf(side).Fighting;
        return Concat(GetLocalString(Concat(UnitRows[0].Title, side + 1, "Land")), " ", CountElements(all),
                      fighting < all ? FormatLocal(GetLocalString("strBROfWhichFight"), {fighting}) : "");
    }

    /// Each model with its name and what it lost. Returns where the list ends.
    int ListUnits(Sides side) {
        constexpr int belowMarks = 12;
        const int step = Panel.Place(UnitStep).Y;
        TPoint at = Panel.Place(UnitLines + int(side));
        at.Y = std::max(at.Y, EndOfMarks + belowMarks);
        Panel.AddText(GetForcesTitle(side), TextFont, at, InkTitleColor);
        for (const TModel* model : ListKinds(SideOf(side).StartElements)) {
            at.Y += step;
            ListUnit(SideOf(side), *model, at);
        }
        at.Y += step;
        if (side == Enemy || IsNaval() || at.Y + step > Panel.Thing.GetHeight() - FootMargin) return at.Y;
        Panel.AddText(GetLocalString("strBRElements"), Font::Note, at, InkPaleColor);
        return at.Y + step;
    }

    void ListUnit(const TSideSummary& summary, const TModel& model, TPoint at) {
        constexpr TPoint wordsFromSign{34, 1};
        constexpr int gap = 8;
        const int uid = TakeMark(), count = CountKind(summary.StartElements, model);
        const int lost = CountKind(summary.LostToFire, model) + CountKind(summary.LostInAssault, model);
        AddSign(at, model, model.ImageID, uid);
        const std::string words = FormatLocal(GetLocalString("strBattleKindOfTroops"), {count, model.Name});
        Panel.AddClickedText(words, CountFont, at + wordsFromSign, InkColor, uid);
        if (lost > 0)
            Panel.AddText(Concat(lost, " ", GetLocalString("strCbtLost")), TextFont,
                          at + wordsFromSign + TPoint{TextWidthByFont(words, CountFont) + gap, 0}, InkWarningColor);
        Panel.AddHint(uid, {DescribeModel(model)});
    }

    /// Rows that are not needed leave their place to the next, and so does the second line of the first.
    void AddRows() {
        int shown = 0, raised = 0;
        for (const TUnitRow& row : UnitRows) {
            if (CountElementsIn(row, Own) == 0 && CountElementsIn(row, Enemy) == 0) continue;
            bool fitsALine = true;
            for (const Sides side : {Own, Enemy}) {
                if (CountElementsIn(row, side) == 0) continue;
                const TPoint up{0, -raised};
                AddRow(row, side, Panel.Place(FirstRowTitle + shown * BothSides + side) + up,
                       Panel.Place(UnitRows[shown].FirstIcon[side]) + up);
                fitsALine &= CountOf(ListKinds(SideOf(side).*row.Counts)) <= GetIconsPerLine();
            }
            if (shown++ == 0 && fitsALine) raised = IconHeight + Panel.Def.GetParam(IconLineGap, false);
        }
        if (shown < CountOf(UnitRows)) FoldBelow(Panel.Place(FirstRowTitle + shown * BothSides).Y - raised);
    }

    /// The report ends below its last line.
    void FoldBelow(int y) {
        y = std::max(y, EndOfMarks);
        const int height = Panel.Thing.GetHeight() - FootMargin - std::max(y, EndOfComparison);
        if (height <= 0) return;
        Panel.Thing.Fold = {y, height};
        Panel.Thing.Y += height / 2;
    }

    static constexpr int FootMargin = 44;
    int EndOfMarks = 0, EndOfComparison = 0;
};

} // namespace

void DrawBattleInWords(const TPanelView& panel, const TReadReport& report) {
    TBattleWords(panel, report).Draw();
}
