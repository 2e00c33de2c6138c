// The battle report as pictures: plates and marks face each other, and hints explain them.
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/classic/UBattleMarks.h"
#include "presentation/classic/UBattleSheet.h"

namespace {

constexpr int PlateValuePlace = 26, LossesPlace = 34;
enum Number { MarkGap = 6, NarrowMarkGap, MarksThatFit, HitsPerHeart = 10, MostHearts };
constexpr int Heart = 24; ///< a picture

/// The first named ratio that the share does not exceed.
std::string GetScalePicture(std::string_view name, int ours, int theirs) {
    constexpr int steps[] = {25, 50, 75, 110, 150, 200}, highest = 300;
    const int ratio = Round(ours * 100.0 / std::max(theirs, 1));
    const auto step = std::ranges::lower_bound(steps, ratio);
    return Concat(name, step == std::end(steps) ? highest : *step, ".png");
}

std::string DescribeForce(int men, int horses, int guns) {
    const std::string arms = DescribeArms(horses, guns);
    return Concat(WriteFigure(men), " ", strMen, arms.empty() ? "" : ", ", arms);
}

class TBattlePictures : TBattleSheet {
public:
    TBattlePictures(const TPanelView& panel, const TReadReport& report) : TBattleSheet(panel, report) {}

    void Draw() {
        Panel.AddCentredText(GetBattleTitle(Report), Font::Heading, TitlePlace, InkTitleColor);
        AddPictures(TerrainPlace);
        for (const Sides side : {Own, Enemy}) {
            AddHead(side);
            for (const TPlate& plate : Plates)
                if (CanTell(plate, IsNaval())) AddPlate(side, plate);
            AddMarks(side);
            AddHearts(side);
            AddLeaders(side);
            for (int row = 0; row < CountOf(UnitRows); ++row)
                AddRow(UnitRows[row], side, Panel.Place(FirstRowTitle + row * BothSides + side),
                       Panel.Place(UnitRows[row].FirstIcon[side]));
        }
        const TBattleSummary& battle = Report.Battle;
        AddScale("scale-advantage", PowerPlace, "strCbtPowBalance", battle.Own.Strength, battle.Enemy.Strength);
        AddScale("scale-hits", HitsPlace, "strCbtHitBalance", battle.Enemy.HitsTaken(), battle.Own.HitsTaken());
    }

private:
    void AddHead(Sides side) const {
        const TSideSummary& summary = SideOf(side);
        const TToll& lost = Lost[side];
        const auto add = [&](int place, const std::string& text, std::string_view font, TColor color,
                             const std::string& hint = {}) {
            AddSideText(text, place, side, side == Own, font, color, hint);
        };
        if (const TModel* leader = GetCommander(side)) {
            const TLeaderRecord record = FindLeaderRecord(summary, *leader);
            add(LeaderNamePlace,
                Concat(NameCommander(*leader, leader->Title, leader->Name), " (", record.Strategic, "-",
                       record.Offensive, "-", record.Defensive, ")"),
                TextFont, InkColor, DescribeLeader(side, *leader));
        } else
            add(LeaderNamePlace, GetLocalString("strNoGeneral"), TextFont, InkColor);
        add(ForcesPlace, DescribeForce(summary.StartMen, summary.StartHorses, summary.StartGuns), CountFont, InkColor);
        add(LossesPlace, Concat(DescribeForce(lost.Men, lost.Horses, lost.Guns), " ", GetLocalString("strCbtLost")),
            TextFont, InkWarningColor);
    }

    void AddPlate(Sides side, const TPlate& plate) {
        const int value = ValueOf(plate, SideOf(side), SideOf(Other(side))), uid = TakeMark();
        const TPoint place = Panel.Place(plate.Place + side);
        Panel.AddPicture(Concat("BR-", plate.Picture, value >= 1 ? "_on.png" : "_off.png"), place, uid);
        if (plate.ShowsValue && value >= 1)
            Panel.AddText(std::to_string(value), CountFont, place + Panel.Place(PlateValuePlace), InkColor);
        Panel.AddHint(uid, {GetLocalString(plate.Hint)});
    }

    bool IsShown(const TMark& mark, const TSideSummary& summary) const {
        if (!CanTell(mark, Report.Battle)) return false;
        const bool always = mark.Shown == TMark::Always || (mark.Shown == TMark::OnLand && !IsNaval());
        return always || summary.*mark.Value > 0;
    }

    struct TSignAndHint {
        std::string Picture;
        TColor Color;
        Lines Hint;
    };

    std::vector<TSignAndHint> ListSigns(Sides side) const {
        const TSideSummary &summary = SideOf(side), &others = SideOf(Other(side));
        std::vector<TSignAndHint> signs;
        for (const TMark& mark : Marks) {
            if (!IsShown(mark, summary)) continue;
            const int ours = summary.*mark.Value, theirs = others.*mark.Value;
            const bool isWorse = mark.Better == TMark::MoreIsBetter ? ours < theirs : theirs < ours;
            signs.push_back({GetSign(mark.Picture),
                             isWorse ? mark.Warning : mark.Other,
                             {FormatLocal(GetMarkText(mark.Hint, side == Own), {ours})}});
        }
        if (const TPostureMark* mark = FindPosture(summary, others))
            signs.push_back({GetSign(mark->Picture), mark->Color, {GetMarkText(mark->Hint, side == Own)}});
        for (const int ability : summary.LeaderAbilities)
            if (const TAbiDef* def = AbilityDefs.TryGet(ability))
                signs.push_back({def->ImageID, def->Color, {Concat(def->Name, "\xA7", def->Text)}});
        return signs;
    }

    void AddMarks(Sides side) {
        const std::vector<TSignAndHint> signs = ListSigns(side);
        const bool crowded = CountOf(signs) > Panel.Def.GetParam(MarksThatFit, false);
        const int step = DirectionOf(side) * Panel.Def.GetParam(crowded ? NarrowMarkGap : MarkGap, false);
        TPoint at = Panel.Place(MarksPlace + int(side));
        for (const TSignAndHint& sign : signs) {
            const int uid = TakeMark();
            Panel.AddPicture("abi_square.png", at, uid).Color = sign.Color;
            Panel.AddPicture(sign.Picture, at, uid);
            Panel.AddHint(uid, sign.Hint);
            at.X += step;
        }
    }

    /// What a side inflicts is what the other takes.
    void AddHearts(Sides side) {
        struct TLine {
            int TSideSummary::* Taken;
            int Place[BothSides];
            const char* Hint;
        };
        constexpr TLine lines[] = {{&TSideSummary::FireHitsTaken, {68, 70}, "strCbtHeartsHitFire"},
                                   {&TSideSummary::AssaultHitsTaken, {69, 71}, "strCbtHeartsHitClose"}};
        constexpr int width = 16;
        for (const TLine& line : lines) {
            const int ours = Report.Battle.Enemy.*line.Taken, theirs = Report.Battle.Own.*line.Taken;
            const int hits = side == Own ? ours : theirs, uid = TakeMark();
            const int perHeart = std::max(Panel.Def.GetParam(HitsPerHeart, false), 1);
            const int hearts = std::min(Round(hits / double(perHeart)), Panel.Def.GetParam(MostHearts, false));
            for (int i = 1; i <= hearts; ++i)
                Panel.AddPicture(Panel.Def.GetStrParam(Heart),
                                 Panel.Place(line.Place[side]) + TPoint{DirectionOf(side) * i * width, 0}, uid);
            Panel.AddHint(uid, {FormatLocal(GetLocalString(line.Hint), {ours, theirs})});
        }
    }

    void AddScale(std::string_view picture, int place, const char* hint, int ours, int theirs) {
        const int uid = TakeMark();
        Panel.AddPicture(GetScalePicture(picture, ours, theirs), place, uid);
        Panel.AddHint(uid, {FormatLocal(GetLocalString(hint), {ours, theirs})});
    }
};

} // namespace

void DrawBattleInPictures(const TPanelView& panel, const TReadReport& report) {
    TBattlePictures(panel, report).Draw();
}
