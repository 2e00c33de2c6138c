// Filling the page of history.
#include "windows/ledger/UGUIHistory.h"

#include "commands/UClickSounds.h"
#include "drawing/UPalette.h"
#include "factions/UFactionHistory.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "rules/UFactionDef.h"

namespace {

/// The records keep them apart: large warships, raiders, and all others with the transports and merchantmen.
constexpr int AllShips = 999;
constexpr int ShipRecords[] = {Stat::HeavyShips, Stat::LightShips, Stat::RaiderShips};

/// Of the treasury, the troops and the recruits of others we only know the size.
bool IsKnownExactly(const TFaction& nation, int figure) {
    return &nation == GameSim->PlayerFaction || !FoWActivated || figure == Stat::MoraleAtEnd ||
           figure == Stat::VPAtEnd || figure == Stat::CityLevels;
}

/// To half of its first digit: 1,234 becomes 1,000, and 1,300 becomes 1,500.
int Estimate(int value) {
    int unit = 1;
    while (std::abs(value) / unit >= 10) unit *= 10;
    return Round(2.0 * value / unit) * unit / 2;
}

constexpr int ChartHeight = 360, LineWidth = 3;

int GetHeight(int value, int top) {
    return static_cast<int>(std::int64_t{std::max(value, 0)} * ChartHeight / top);
}

int GetTopOfLine(int value, int top) {
    return std::min(ChartHeight - GetHeight(value, top), ChartHeight - LineWidth);
}

/// The colour on the way to ink or to paper.
TColor Blend(TColor color, TColor other, int percent) {
    return WithAlpha(Mix(color, 100 - percent, other, percent), 255);
}

TColor GetOutline(TColor color) {
    return Blend(color, InkColor, 70);
}

/// In the middle of its place, and the wider the fewer turns there are: a dark outline, and in it strips that pass from
/// light to shade.
std::vector<TPaintedBox> MakeBar(int height, TColor color, int placeWidth, int columnWidth) {
    constexpr int widest = 50, rim = 1, strip = 2;
    constexpr int share = 45, lightest = 15, darkest = 34; // percent
    const int width = std::min({columnWidth * share / 100, widest, placeWidth}), left = (placeWidth - width) / 2;
    const int top = ChartHeight - height, inside = width - 2 * rim;
    std::vector<TPaintedBox> boxes = {{left, top, width, height, GetOutline(color)}};
    if (height <= 2 * rim) return boxes;
    for (int x = 0; x < inside; x += strip) {
        const int shade = x * (lightest + darkest) / inside - lightest;
        boxes.push_back({left + rim + x, top + rim, std::min(strip, inside - x), height - 2 * rim,
                         shade < 0 ? Blend(color, PaperColor, -shade) : Blend(color, InkColor, shade)});
    }
    return boxes;
}

/// The next round figure.
int RoundUp(int value) {
    constexpr int tenths[] = {10, 12, 16, 20, 24, 30, 40, 50, 60, 80, 100};
    std::int64_t unit = 1;
    while (value / unit >= 10) unit *= 10;
    const auto fits = std::ranges::find_if(tenths, [=](int tenth) { return tenth * unit >= 10 * std::int64_t{value}; });
    return static_cast<int>((*fits * unit + 9) / 10);
}

/// Of large figures the half is not missed.
std::string GetMiddle(int top) {
    constexpr int large = 200;
    return WriteFigure(top / 2) + (top % 2 == 0 || top > large ? "" : ".5");
}

} // namespace

TGUIHistory::TGUIHistory() : TLedgerPage("GUIHistory"), Figure(Stat::LandPower) {
    ForEach<TZekImage>("imgTurn", [this](TZekImage& bar, int) { Places.insert(Places.begin(), bar.Left); });
    ForEach<TZekGraphicButton>("btnHistory", [this](TZekGraphicButton& button, int) {
        const int figure = std::abs(button.DatasetIdx);
        button.SetCaption(GetLocalString(Concat("strGUIHistoryType", figure)));
        OnChoice(button, [this, figure] { Figure = figure; });
    });
}

void TGUIHistory::OnOpen() {
    NationUID = NoUID;
    Update();
}

void TGUIHistory::Reset() {
    TLedgerPage::Reset();
    NationUID = NoUID;
}

int TGUIHistory::GetValue(const TFaction& nation, int turn) const {
    const TFactionHistory& history = *nation.History;
    int value = 0;
    for (const int record : Figure == AllShips ? std::span(ShipRecords) : std::span(&Figure, 1))
        value += history.GetOverTurnsData(record, turn);
    return IsKnownExactly(nation, Figure) ? value : Estimate(value);
}

const TFaction& TGUIHistory::GetNation() const {
    const TFaction* chosen = GameSim->Factions->GetFactionByUID(NationUID);
    return chosen ? *chosen : *GameSim->PlayerFaction;
}

void TGUIHistory::Fill() {
    const TFaction& nation = GetNation();
    SetText("lbTitle", GetLocalString(Concat("$strGUIHistoryTitle", Figure)));
    SetText("lbNation", IsKnownExactly(nation, Figure)
                            ? nation.GetName()
                            : FormatLocal(GetLocalString("strGUIHistoryEstimate"), {nation.GetName()}));
    ForEach<TZekGraphicButton>("btnHistory", [this](TZekGraphicButton& button, int) {
        button.Checked = std::abs(button.DatasetIdx) == Figure;
    });
    FillChart(nation);
    FillFlags();
}

std::vector<int> TGUIHistory::ListValues(const TFaction& nation, int first) const {
    std::vector<int> values;
    for (int turn = first; turn <= GameSim->CurrentTurn; ++turn) values.push_back(GetValue(nation, turn));
    return values;
}

/// A young game has fewer turns than the chart has places: they share its width.
void TGUIHistory::SpreadColumns(int turns) {
    constexpr int fewest = 4;
    const int places = CountOf(Places), count = std::clamp(turns, std::min(fewest, places), places);
    const int width = places > 1 ? Places[1] - Places[0] : 0;
    Columns = {Places.front(), width * places / count, count};
}

void TGUIHistory::FillChart(const TFaction& nation) {
    if (Places.empty()) return;
    const int last = GameSim->CurrentTurn, first = std::clamp(GameSim->StartTurn, last - CountOf(Places) + 1, last);
    const std::vector<int> values = ListValues(nation, first);
    std::vector<TLine> lines;
    for (TFaction* other : ListNations())
        if (other != &nation) lines.push_back({other, ListValues(*other, first)});
    int top = std::max(std::ranges::max(values), 1);
    for (const TLine& line : lines) top = std::max(top, std::ranges::max(line.Values));
    top = RoundUp(top);
    SpreadColumns(CountOf(values));

    for (int ago = 0; ago < CountOf(Places); ++ago) {
        const bool wasPlayed = ago < CountOf(values);
        const int turn = wasPlayed ? last - ago : first + ago, value = wasPlayed ? values[turn - first] : 0;
        const bool isInGame = turn - first < Columns.Count && turn <= std::max(GameSim->LastTurn, last);
        SetText(Concat("lbValue", ago), wasPlayed ? WriteFigure(value) : "");
        SetText(Concat("lbTurn", ago), isInGame ? TurnNameText(turn) : "");
        if (auto* bar = Find<TZekImage>(Concat("imgTurn", ago))) {
            bar->SetImage(isInGame ? "HistoryPlace.png" : NoPicture);
            bar->SetHint(wasPlayed ? TurnDateLabel(turn, WithComma::Yes) : "");
            bar->Marks = wasPlayed ? MakeBar(GetHeight(value, top), nation.GetDef().Color, bar->Width, Columns.Width)
                                   : std::vector<TPaintedBox>();
        }
        const int left = Columns.First + Columns.Width * (turn - first);
        for (const char* part : {"imgTurn", "lbValue", "lbTurn"})
            if (auto* widget = Find(Concat(part, ago))) widget->Left = left + (Columns.Width - widget->Width) / 2;
    }
    FillLines(lines, top);
    const std::string from = TurnDateLabel(first, WithComma::Yes), to = TurnDateLabel(last, WithComma::Yes);
    const bool isOurs = &nation == GameSim->PlayerFaction;
    const std::string period = GetLocalString(isOurs ? "strGUIHistoryPeriod" : "strGUIHistoryPeriodOfOther");
    SetText("lbPeriod", Concat(first == last ? Concat(to, ".") : FormatLocal(period, {from, to}), DescribeMissing()));
    SetText("lbScaleTop", WriteFigure(top));
    SetText("lbScaleMiddle", GetMiddle(top));
    SetText("lbScaleFoot", "0");
}

void TGUIHistory::FillLines(std::vector<TLine>& lines, int top) {
    auto* chart = Find<TZekImage>("imgLines", Missing::Ignore);
    if (!chart) return;
    chart->ImageUID = NoUID; // the mouse sees the bars
    // The lowest first: of equal lines the next one lies above.
    std::ranges::stable_sort(lines, {}, [](const TLine& line) { return line.Values.back(); });
    DrawLines(*chart, lines, top);
    std::ranges::reverse(lines); // the flags from the highest down; none covers another
    FlagLines(*chart, lines, top);
}

/// Steps, one for each turn.
void TGUIHistory::DrawLines(TZekImage& chart, const std::vector<TLine>& lines, int top) const {
    const int step = Columns.Width;
    std::vector<TPaintedBox> boxes;
    std::map<int, std::set<int>> taken; // by place: what is equal lies side by side
    for (const TLine& line : lines) {
        const TColor color = line.Nation->GetDef().Color | MakeRGBA(0, 0, 0, 255);
        int before = NoUID;
        for (int place = 0; place < CountOf(line.Values); ++place) {
            int y = GetTopOfLine(line.Values[place], top);
            while (taken[place].contains(y / LineWidth)) y -= LineWidth;
            taken[place].insert(y / LineWidth);
            const int x = Columns.First + place * step - chart.Left;
            if (place > 0 && y != before)
                boxes.push_back({x, std::min(y, before), LineWidth, std::abs(y - before) + LineWidth, color});
            boxes.push_back({x, y, step, LineWidth, color});
            before = y;
        }
    }
    // A dark rim parts them from the bars that they cross.
    constexpr int rim = 1;
    chart.Marks.clear();
    for (const TPaintedBox& box : boxes)
        chart.Marks.push_back(
            {box.X - rim, box.Y - rim, box.Width + 2 * rim, box.Height + 2 * rim, GetOutline(box.Color)});
    chart.Marks.insert(chart.Marks.end(), boxes.begin(), boxes.end());
}

/// The nation's flag stands behind the last step.
void TGUIHistory::FlagLines(const TZekImage& chart, const std::vector<TLine>& lines, int top) {
    int free = 0;
    const int flags = std::min(CountFamily("imgLineFlag"), CountOf(lines));
    ForEach<TZekImage>("imgLineFlag", [&](TZekImage& flag, int place) {
        Clear(flag);
        auto* value = Find<TZekLabel>(Concat("lbLineValue", place), Missing::Ignore);
        if (value) value->SetCaption("");
        if (place >= flags) return;
        constexpr int height = 20, gap = 2;
        const TLine& line = lines[place];
        const int left = flags - place, lowest = ChartHeight + height / 2 - left * (height + gap);
        const int y = std::min(std::max(GetTopOfLine(line.Values.back(), top) - height / 2, free), lowest);
        free = y + height + gap;
        flag.SetImage(line.Nation->GetMiniFlagImage());
        flag.SetHint(Concat(line.Nation->GetName(), ": ", WriteFigure(line.Values.back())));
        flag.Top = chart.Top + y;
        flag.Left = Columns.First + CountOf(line.Values) * Columns.Width + gap;
        if (value) {
            constexpr int besideFlag = 34, margin = 4;
            value->SetCaption(WriteFigure(line.Values.back()));
            const int width = TextWidthByFont(value->GetCaption(), value->FontID) + margin;
            // A young game has lines of the scale there.
            if (CountOf(line.Values) < Columns.Count) flag.Marks = {{besideFlag, 0, width, height, PaperColor}};
            value->Top = flag.Top;
            value->Left = flag.Left + besideFlag;
        }
        OnClick(flag, [this, uid = line.Nation->UID] { ShowNation(uid); });
    });
}

/// Of tribes nobody keeps a history.
std::string TGUIHistory::DescribeMissing() {
    Lines tribes;
    for (const TFaction* nation : FindOtherNations())
        if (nation->IsTribal()) tribes.push_back(nation->GetShortName());
    return tribes.empty() ? "" : Concat(" ", FormatLocal(GetLocalString("strGUIHistoryTribes"), {Join(tribes, ", ")}));
}

std::vector<TFaction*> TGUIHistory::ListNations() {
    std::vector<TFaction*> nations = FindOtherNations();
    std::erase_if(nations, [](const TFaction* nation) { return nation->IsTribal(); });
    nations.insert(nations.begin(), GameSim->PlayerFaction);
    return nations;
}

void TGUIHistory::ShowNation(int uid) {
    NationUID = uid;
    PlayTick();
    Update();
}

void TGUIHistory::FillFlags() {
    const std::vector<TFaction*> nations = ListNations();
    const auto flags = FindFamily<TZekImage>("imgNationFlag");
    const std::size_t shown = std::min(nations.size(), flags.size());
    for (std::size_t place = 0; place < flags.size(); ++place) {
        Clear(*flags[place]);
        if (place >= shown) continue;
        constexpr int width = 30, height = 20, rim = 2, above = 3, gap = 8;
        // They end where the chart ends.
        flags[place]->Left = flags.back()->Left - int(shown - 1 - place) * (width + gap);
        flags[place]->SetImage(nations[place]->GetMiniFlagImage());
        if (nations[place] == &GetNation()) flags[place]->Marks = {{0, height + above, width, rim, GiltColor}};
        flags[place]->SetHint(DescribeRelations(*nations[place]));
        OnClick(*flags[place], [this, uid = nations[place]->UID] { ShowNation(uid); });
    }
    constexpr int beforeFlags = 12;
    if (auto* title = Find("lbWhose"); title && !flags.empty())
        title->Left = flags.front()->Left - beforeFlags - title->Width;
}
