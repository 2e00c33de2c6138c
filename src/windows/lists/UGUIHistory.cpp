// Filling the page of history.
#include "windows/lists/UGUIHistory.h"

#include "factions/UFactionHistory.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"

namespace {

constexpr int Turns = 10;
/// All warships, which the records keep apart by their size.
constexpr int Warships = 999;
/// What the nation began with stands faintly in the place of turns that were never played.
constexpr TColor BeforeTheStart = MakeRGBA(255, 255, 255, 70);

/// The bars are painted in 20 steps, and named from 0 to 500.
std::string GetBarPicture(int value, int highest) {
    constexpr int top = 500, step = 25, rounding = 10;
    const std::int64_t height = std::int64_t{std::max(value, 0)} * top / highest;
    return Concat("HistoryBar", static_cast<int>((height + rounding) / step * step), ".png");
}

} // namespace

TGUIHistory::TGUIHistory() : TLedgerPage("GUIHistory"), Figure(Stat::LandPower) {
    ForEach<TZekGraphicButton>("btnHistory", [this](TZekGraphicButton& button, int) {
        const int figure = std::abs(button.DatasetIdx);
        button.SetCaption(GetLocalString(Concat("strGUIHistoryType", figure)));
        OnClick(button, [this, figure] {
            Figure = figure;
            Display().PlaySound("$sndTick");
            Update();
        });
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
    if (Figure != Warships) return history.GetOverTurnsData(Figure, turn);
    return history.GetOverTurnsData(Stat::HeavyShips, turn) + history.GetOverTurnsData(Stat::LightShips, turn);
}

void TGUIHistory::Fill() {
    const TFaction* chosen = GameSim->Factions->GetFactionByUID(NationUID);
    const TFaction& nation = chosen ? *chosen : *GameSim->PlayerFaction;
    SetText("lbTitle", GetLocalString(Concat("$strGUIHistoryTitle", Figure)));
    SetText("lbNation", nation.GetName());
    ForEach<TZekGraphicButton>("btnHistory", [this](TZekGraphicButton& button, int) {
        button.Checked = std::abs(button.DatasetIdx) == Figure;
    });
    FillBars(nation);
    FillFlags();
}

void TGUIHistory::FillBars(const TFaction& nation) const {
    const auto getValue = [&](int ago) {
        return GetValue(nation, std::max(GameSim->CurrentTurn - ago, GameSim->StartTurn));
    };
    int highest = 1;
    for (int ago = 0; ago < Turns; ++ago) highest = std::max(highest, getValue(ago));
    for (int ago = 0; ago < Turns; ++ago) {
        const int turn = GameSim->CurrentTurn - ago;
        const bool wasPlayed = turn >= GameSim->StartTurn;
        SetText(Concat("lbValue", ago), std::to_string(getValue(ago)));
        SetText(Concat("lbTurn", ago), wasPlayed ? TurnNameText(turn) : "");
        auto* bar = Find<TZekImage>(Concat("imgTurn", ago));
        if (!bar) continue;
        bar->SetImage(GetBarPicture(getValue(ago), highest));
        bar->Color = wasPlayed ? 0 : BeforeTheStart;
        bar->SetHint(wasPlayed ? TurnDateLabel(turn, WithComma::Yes) : "");
    }
}

void TGUIHistory::FillFlags() {
    std::vector<TFaction*> nations = FindOtherNations();
    nations.insert(nations.begin(), GameSim->PlayerFaction);
    const auto flags = FindFamily<TZekImage>("imgNationFlag");
    for (std::size_t place = 0; place < flags.size(); ++place) {
        Clear(*flags[place]);
        if (place >= nations.size()) continue;
        flags[place]->SetImage(nations[place]->GetMiniFlagImage());
        flags[place]->SetHint(DescribeRelations(*nations[place]));
        OnClick(*flags[place], [this, uid = nations[place]->UID] {
            NationUID = uid;
            Display().PlaySound("$sndTick");
            Update();
        });
    }
}
