// Filling the bar of the nation.
#include "windows/hud/UGUITopLeft.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/economy/UMissingMoney.h"
#include "factions/military/USupplyTransport.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UHistoryTexts.h"
#include "windows/hud/UBarFigures.h"
#include "windows/nation/UNationWidgets.h"

namespace {

/// What the form keeps: colours of scarce, fair and plentiful transport, and how many values there is room for.
enum Storage { ScarceColor = 1, FairColor, PlentyColor, ValuesStored };

struct TValueRow {
    std::string_view Name;
    int Asset;
    const char* Title;
    std::string (*Text)(TFaction&);
};

const std::string& GetTextOf(int asset) {
    return Merchandises.Get(AssetMerchandise[asset])->Text;
}

/// Which of the two purses pays for what is told with them.
std::string DescribeMoney(TFaction& player) {
    return Concat(GetTextOf(Asset::Money), "\xA7", GetMoneyHistoryText(player));
}

/// Many orders cost some: it must be told what for.
std::string DescribeMorale(TFaction& player) {
    return Concat(GetTextOf(Asset::Morale), HintRule(), GetMoraleHistoryText(player));
}

constexpr TValueRow ValueRows[] = {
    {"Morale", Asset::Morale, "strLEDMoraleTitle", DescribeMorale},
    {"VP", Asset::VP, "strLEDVPTitle", GetVPHistoryText},
    {"Money", Asset::Money, "strMoneys", DescribeMoney},
    {"Conscript", Asset::Conscript, "strConscripts", GetConscriptHistoryText},
    {"WSU", Asset::WSU, "strWSUs", GetWSUHistoryText},
    {"EP", Asset::EP, "strLEDEPTitle", GetEPHistoryText},
    {"Goods", Asset::Mfg, "strGoods", GetGoodsHistoryText},
};

/// The most important first: a narrow window has no room for the last. Transport stands in the second bar too.
constexpr std::string_view Places[] = {"Morale", "VP",    "Money", "Conscript", "WSU",
                                       "Ammos",  "Goods", "EP",    "Rail",      "River"};

/// With ammunition, trains and ships, which the other modes of the map leave to this one.
bool HasMilitaryBar() {
    constexpr TGameState others[] = {stEconomy, stDiplomacy, stColonial};
    return GameStates.IsInState(stTopBarUpg) && std::ranges::none_of(others, TGameStatesHandler::IsInState);
}

void OpenPanel(int state) {
    GameStates.Toggle(state);
}

void ToggleForces() {
    for (const int panel : {stGUIDecisionsPanel, stGUIRecruitPanel}) GameStates.Show(panel, false);
    GameStates.Toggle(stForcesList);
}

/// The value that counts for the nation: its own, or that of the one which it follows.
int GetForeignEntry(const TFaction& player) {
    const auto valueOf = [](const TFaction& nation) { return nation.GetResource(AssetMerchandise[Asset::FE]); };
    if (player.GetForeignEntryKind() == ForeignEntryKind::Seeker) return valueOf(player);
    const TFaction* master =
        player.GetForeignEntryKind() == ForeignEntryKind::Counterer ? player.Diplomacy.MasterFaction : nullptr;
    return master && master->GetForeignEntryKind() == ForeignEntryKind::Seeker ? valueOf(*master) : 0;
}

std::string DescribeForeignEntry(const TFaction& player) {
    return FormatLocal(GetLocalString("strForeignHelpTooltip"), {GetForeignEntry(player)});
}

// --- Transport: how many rounds of supply it can still carry

struct TSupplyTransport {
    std::string_view Kind;
    int Rounds, Free;
    int MoreFrom, AllFrom; ///< what has to be free for one more round, and for all

    bool IsPlentiful() const { return Rounds >= supNbIter; }
    bool IsFair() const { return Rounds > 0 && Rounds == supNbIter - 1; }
};

TSupplyTransport MeasureRail(const TFaction& player) {
    const int rounds = player.GetRailSupplyIterations();
    return {"Rail", rounds, player.GetFreeRail(), GetTrainsForSupply(player, rounds + 1),
            GetTrainsForSupply(player, supNbIter)};
}

TSupplyTransport MeasureBoats(const TFaction& player) {
    const int rounds = player.GetTransportSupplyIterations();
    return {"River", rounds, player.GetFreeTransport(), GetBoatsForSupply(player, rounds + 1),
            GetBoatsForSupply(player, supNbIter)};
}

std::string DescribeSupplyBy(const TSupplyTransport& means) {
    const auto text = [&](std::string_view level, int amount) {
        return FormatLocal(GetLocalString(Concat("str", means.Kind, "Pool", level)), {amount});
    };
    if (means.IsPlentiful()) return text("Full", std::max(means.Free - means.AllFrom, 0));
    return text(means.Rounds == 0 ? "None" : means.IsFair() ? "Fair" : "Few", means.MoreFrom);
}

std::string DescribeShips(int capacity) {
    if (capacity == 0) return GetLocalString("strNavalPoolNo");
    return FormatLocal(GetLocalString("strNavalPoolYes"), {capacity * SupplyPerShipCapacity});
}

std::string DescribeTransport(const TFaction& player) {
    const int ships = player.GetSeaSupplyCapacity(-1);
    return FormatLocal(GetLocalString("strTrsPoolsSummary"),
                       {player.GetFreeRail(), player.GetRailPool(), player.GetFreeTransport(),
                        rulRiverMove ? player.GetTransportPool() : -1, ships}) +
           DescribeSupplyBy(MeasureRail(player)) + DescribeSupplyBy(MeasureBoats(player)) + DescribeShips(ships);
}

std::string MakeHint(std::string_view name, std::string_view title, const std::string& text) {
    const std::string picture = Concat("Asset_", name, ".png");
    return Concat(DefaultColorTag(), HintHead(Display().ImageSize(picture) ? picture : "", Capitalised(title)),
                  text.empty() ? "" : HintRule() + text);
}

} // namespace

void TGUITopLeft::Init() {
    BindFlag(GameSim->PlayerFaction);
    Bind(
        {
            {"btn_act_ToProduction", "$BuildModeHint", [] { OpenPanel(stGUIRecruitPanel); }},
            {"btn_act_ToDecision", "$DecisionModeHint", [] { OpenPanel(stGUIDecisionsPanel); }},
            {"btn_act_ToLedger", "$LedgerHint", ToggleForces},
        },
        TickSound);
    LetMouseThrough(*Root, {"img_"});
    Root->FitPicture(); // which is as wide as the screen has room for
}

void TGUITopLeft::BindFlag(const TFaction* player) {
    auto* flag = Find<TZekGraphicButton>("btn_Flag");
    if (!flag || !player) return;
    flag->SetAllImages(Concat("left_banner", player->GetTag(), ".png"));
    flag->OnClick = nullptr;
    const bool hasCapital = player->GetCapitalRegion() != nullptr;
    flag->SetHint(hasCapital ? "$strGoToCapital" : "No capital defined");
    if (!hasCapital) return;
    OnClick(*flag, [] {
        const TRegion* capital = GameSim->PlayerFaction->GetCapitalRegion();
        if (!capital) return;
        GameStates.ShowOnMap(capital->GetDef());
        PlayTick();
    });
}

/// What the second bar tells besides is not told twice.
void TGUITopLeft::OnFrame() {
    if (std::exchange(IsBarBelowMilitary, HasMilitaryBar()) != HasMilitaryBar()) SetOutValues();
}

void TGUITopLeft::HideWhatDoesNotFit() const {
    constexpr std::string_view toldBelow[] = {"Ammos", "Rail", "River"};
    int room = GetStorageForWidth(ValuesStored);
    for (const std::string_view place : Places) {
        const bool isShown = room > 0 && !(IsBarBelowMilitary && Contains(toldBelow, place));
        if (isShown) --room;
        for (std::string_view kind : {"img_", "btn_", "lb_"})
            if (auto* widget = Find(Concat(kind, place), Missing::Ignore)) widget->Show(isShown);
    }
}

/// One after the other with equal gaps: late in a game some are long, and others stay short. The least important go
/// before any would leave the bar.
void TGUITopLeft::SetOutValues() const {
    constexpr int leastGap = 5, rim = 8;
    HideWhatDoesNotFit();
    constexpr std::string_view signs[] = {"Morale", "VP",    "Money", "1",     "Conscript", "WSU",
                                          "Ammos",  "Goods", "Rail",  "River", "EP"};
    std::vector<TBarFigure> values;
    for (std::string_view name : signs) {
        const bool isGood = name == "1";
        auto* sign = Find(Concat("img_", name), Missing::Ignore);
        auto* button = Find(Concat(isGood ? "btnResGen" : "btn_", name), Missing::Ignore);
        auto* label = Find<TZekLabel>(Concat(isGood ? "lbResGen" : "lb_", name), Missing::Ignore);
        if (sign && button && label && label->Visible) values.push_back({sign, label, button});
    }
    if (values.empty()) return;
    DrawTogether(values);
    const int room = Root->Width - rim - values.front().Sign->Left;
    const auto countFree = [&] { return room - GetWidthOf(values) - leastGap * CountOf(values); };
    for (auto place = std::rbegin(Places); place != std::rend(Places); ++place) {
        if (countFree() >= 0 || values.size() == 1) break;
        const auto* label = Find<TZekLabel>(Concat("lb_", *place), Missing::Ignore);
        const auto figure = std::ranges::find(values, label, &TBarFigure::Label);
        if (figure == values.end()) continue;
        figure->Hide();
        values.erase(figure);
    }
    SetOutInRow(values, leastGap + std::max(countFree(), 0) / CountOf(values));
}

void TGUITopLeft::Fill() {
    TFaction* player = GameSim->PlayerFaction;
    if (!player || IsHosting()) return; // the host has not paid for the orders yet, and the figures have
    for (const TValueRow& row : ValueRows)
        FillValue(row.Name, player->GetBalanceValue(AssetMerchandise[row.Asset]), row.Title, row.Text(*player));
    if (auto* money = Find<TZekLabel>("lb_Money", Missing::Ignore)) {
        const auto [pay, last] = GetMissingMoney(*player);
        money->FontColor = StrToRGBA(Root->GetStorageValue(pay + last > 0 ? ScarceColor : PlentyColor));
    }
    FillValue("FE", GetForeignEntry(*player), "strForeignEntry", DescribeForeignEntry(*player));
    FillValue("Ammos", player->GetTotalAmmoStock(), "strLEDAmmosTitle",
              FormatLocal(GetLocalString("strLEDAmmosHint"), {player->GetResource(AssetMerchandise[Asset::Ammo])}));
    FillTransport(*player);
    FillOtherGoods(*player);
    SetOutValues();
}

void TGUITopLeft::FillValue(std::string_view name, int value, std::string_view title, const std::string& text) const {
    const std::string hint = MakeHint(name, GetLocalString(title), text);
    for (std::string_view kind : {"btn_", "lb_"})
        if (auto* widget = Find(Concat(kind, name), Missing::Ignore)) {
            widget->PlainHint = true;
            widget->SetHint(hint);
        }
    if (auto* label = Find<TZekLabel>(Concat("lb_", name), Missing::Ignore)) label->SetCaption(WriteFigure(value));
}

void TGUITopLeft::FillTransport(const TFaction& player) const {
    const std::string text = DescribeTransport(player);
    const auto fill = [&](const TSupplyTransport& means, int value, const char* title) {
        FillValue(means.Kind, value, title, text);
        const int color = means.IsPlentiful() ? PlentyColor : means.IsFair() ? FairColor : ScarceColor;
        if (auto* label = Find<TZekLabel>(Concat("lb_", means.Kind), Missing::Ignore))
            label->FontColor = StrToRGBA(Root->GetStorageValue(color));
    };
    fill(MeasureRail(player), player.GetRail(), "strRailPts");
    fill(MeasureBoats(player), player.GetTrspt(), "strRiverPts");
}

void TGUITopLeft::FillOtherGoods(TFaction& player) const {
    for (int place = 1;; ++place) {
        const TMerchandise* good = Merchandises.FindByDisplayID(place);
        auto* sign = Find<TZekGraphicButton>(Concat("btnResGen", place), Missing::Ignore);
        auto* label = Find<TZekLabel>(Concat("lbResGen", place), Missing::Ignore);
        if (!good || !sign || !label) return;
        sign->PlainHint = true;
        sign->SetHint(MakeHint(Concat("ResGen", place), GetLocalString(good->DisplayName),
                               Concat(good->Text, "\xA7", GetStockText(player, good->UID))));
        label->SetCaption(WriteFigure(player.GetBalanceValue(good->UID)));
    }
}
