// Filling the page of history.
#include "windows/lists/UGUIHistory.h"

#include "commands/UClickSounds.h"
#include "factions/UFactionHistory.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"

namespace {

/// All warships, which the records keep apart by their size.
constexpr int Warships = 999;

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

/// The bars are painted in 20 steps, and named from 0 to 500.
std::string GetBarPicture(int value, std::int64_t top) {
    constexpr int full = 500, step = 25, rounding = 10;
    const std::int64_t height = std::int64_t{std::max(value, 0)} * full / top;
    return Concat("HistoryBar", static_cast<int>((height + rounding) / step * step), ".png");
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
    const int value = Figure != Warships ? history.GetOverTurnsData(Figure, turn)
                                         : history.GetOverTurnsData(Stat::HeavyShips, turn) +
                                               history.GetOverTurnsData(Stat::LightShips, turn);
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
    FillBars(nation);
    FillFlags();
}

/// A young game has fewer turns than the chart has places: they stand on its left.
void TGUIHistory::FillBars(const TFaction& nation) const {
    if (Places.empty()) return;
    const int last = GameSim->CurrentTurn, first = std::clamp(GameSim->StartTurn, last - CountOf(Places) + 1, last);
    std::vector<int> values;
    for (int turn = first; turn <= last; ++turn) values.push_back(GetValue(nation, turn));
    const int top = std::max(std::ranges::max(values), 1);
    for (int ago = 0; ago < CountOf(Places); ++ago) {
        const bool wasPlayed = ago < CountOf(values);
        const int turn = last - ago, value = wasPlayed ? values[turn - first] : 0;
        SetText(Concat("lbValue", ago), wasPlayed ? WriteFigure(value) : "");
        SetText(Concat("lbTurn", ago), wasPlayed ? TurnNameText(turn) : "");
        SetImage(Concat("imgTurn", ago), wasPlayed ? GetBarPicture(value, top) : "blank");
        SetHint(Concat("imgTurn", ago), wasPlayed ? TurnDateLabel(turn, WithComma::Yes) : "");
        if (wasPlayed)
            for (const char* part : {"imgTurn", "lbValue", "lbTurn"})
                if (auto* widget = Find(Concat(part, ago))) widget->Left = Places[turn - first];
    }
    const std::string from = TurnDateLabel(first, WithComma::Yes), to = TurnDateLabel(last, WithComma::Yes);
    SetText("lbPeriod", first == last ? to : FormatLocal(GetLocalString("strGUIHistoryPeriod"), {from, to}));
    SetText("lbScaleTop", WriteFigure(top));
    SetText("lbScaleMiddle", GetMiddle(top));
    SetText("lbScaleFoot", "0");
}

/// Of tribes nobody keeps a history.
void TGUIHistory::FillFlags() {
    std::vector<TFaction*> nations = FindOtherNations();
    std::erase_if(nations, [](const TFaction* nation) { return nation->IsTribal(); });
    nations.insert(nations.begin(), GameSim->PlayerFaction);
    constexpr TColor faded = MakeRGBA(255, 255, 255, 100); // but for the one that is shown
    const auto flags = FindFamily<TZekImage>("imgNationFlag");
    for (std::size_t place = 0; place < flags.size(); ++place) {
        Clear(*flags[place]);
        if (place >= nations.size()) continue;
        flags[place]->SetImage(nations[place]->GetMiniFlagImage());
        flags[place]->Color = nations[place] == &GetNation() ? colWhite : faded;
        flags[place]->SetHint(DescribeRelations(*nations[place]));
        OnClick(*flags[place], [this, uid = nations[place]->UID] {
            NationUID = uid;
            PlayTick();
            Update();
        });
    }
}
