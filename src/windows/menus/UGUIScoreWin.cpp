// Filling the score window from the message that opened it, and from the ranking.
#include "windows/menus/UGUIScoreWin.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/game/UPickers.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "factions/politics/URuler.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/files/UFileNames.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "gui/UFittedText.h"
#include "presentation/parts/UEventPicture.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "rules/UFactionDef.h"
#include "rules/URulerDef.h"
#include "windows/hud/UGUITopRight.h"
#include "windows/menus/UGUINewScen.h"

namespace {

constexpr int BestShown = 3, GoalsShown = 9;

struct TCategory {
    std::string_view Name;
    TRanking::Field Field;
    const int& Mode; ///< the rule without which it does not count
};

/// In the order of their lines.
const TCategory Categories[] = {
    {"Military", TRanking::Military, rulSocialMode},        {"Economy", TRanking::Industry, rulCommerceMode},
    {"Commerce", TRanking::MerchantFleet, rulCommerceMode}, {"Diplomacy", TRanking::Victory, rulDiplomacyMode},
    {"Colonial", TRanking::Colonies, rulColonialMode},      {"Social", TRanking::Society, rulSocialMode},
};

/// The window's own buttons lead on: the one that ends the turn does not shine beside them.
void LightTurnEnd(bool isLit) {
    if (auto* bar = Window<TGUITopRight>) bar->LightTurnEnd(isLit);
}

/// A tutorial is won or lost by its goal alone, whatever else the nations have.
bool ComparesNations() {
    return !GameSim->IsTutorial;
}

std::string NameNextStep() {
    auto* games = GameSim->IsTutorial ? Window<TGUINewScen> : nullptr;
    if (!games) return GetLocalString("$NewGame");
    return HasWon(GameSim->PlayerFaction->Victory.State)
               ? FormatLocal(GetLocalString("$strScoreNext"), {games->NameNextGame()})
               : GetLocalString("$strScoreAgain");
}

/// A lesson begins at once: the next one, or the same again. Who begins a campaign chooses his side first.
void TakeNextStep() {
    ShowNewGames();
    if (auto* games = Window<TGUINewScen>) games->StartIfReady();
}

/// A place among those who have nothing either would tell nothing.
std::string DescribeRank(TRanking::Field field) {
    const int ours = GetScore(*GameSim->PlayerFaction, field);
    if (ours == 0) return GetLocalString("$strGUI_Score_None");
    const auto isAhead = [&](const TFaction* nation) { return GetScore(*nation, field) > ours; };
    return FormatLocal(GetLocalString("$strGUI_Score_Rank"), {1 + int(std::ranges::count_if(ListRanked(), isAhead))});
}

} // namespace

void TGUIScoreWin::Init() {
    Bind(
        {
            {"btnPlayOn", "$strScorePlayOnHint", PlayOn},
            {"btnMenu", "$ToMainMenu", [] { GameStates.Show(stMainMenu, true); }},
            {"btnNext", "", TakeNextStep},
        },
        TickSound);
}

void TGUIScoreWin::OnOpen() {
    TGUIWindow::OnOpen();
    LightTurnEnd(false);
}

void TGUIScoreWin::OnClose() {
    TGUIWindow::OnClose();
    LightTurnEnd(true);
}

void TGUIScoreWin::Fill() {
    const TGameEvent* message = Screen.Selection.Message;
    if (!GameSim->PlayerFaction || !message) return;
    ShowVerdict(*message);
    ShowGoals();
    const TNations nations = ListRanked();
    ShowStandings(ComparesNations() ? nations : TNations());
    ShowCategories();
    ArrangeLines(nations);
    ShowRuler();
    constexpr int rims = 24;
    if (auto* next = Find<TZekGraphicButton>("btnNext"))
        next->SetCaption(ShortenName(NameNextStep(), Font::Button, next->Width - rims));
}

void TGUIScoreWin::ShowVerdict(const TGameEvent& message) const {
    const TFaction& player = *GameSim->PlayerFaction;
    const std::string title = GetLocalString(message.Title);
    constexpr int besidePortrait = 176;
    SetText("lbScoreWinTitle", title);
    SetImage("imgVeil", GetTitleVeil(besidePortrait, title));
    SetImage("imgEvent", GetWidePicture(FileNameNoExt(message.Name1), message.Name1));
    // The list of nations tells it too: a window may leave it out.
    if (auto* points = Find<TZekLabel>("lbPrestigeLabel", Missing::Ignore))
        points->SetCaption(WriteFigure(player.GetVP()));
    SetHint("imgPrestigeHitBox",
            Concat(GetLocalString("$strGUI_Score_PrestigeTotal"), " ", WriteFigure(player.GetVP())));
    const std::string reason = ComparesNations() ? TellWhoWon() : "";
    SetText("lbReason", reason.empty() ? TellDateAndTurns("\xA7") : reason);
    auto* text = Find<TZekLabel>("lbGameDescriptionTitle");
    if (!text) return;
    constexpr int besideLines = 226, aboveNations = 130;
    text->Height = ComparesNations() ? aboveNations : besideLines;
    const TFaction* partner = player.Diplomacy.MasterFaction;
    std::string story = FormatLocal(GetLocalString(message.Body), {player.GetVP(), partner ? partner->GetVP() : 0});
    if (const std::string loss = ComparesNations() ? TellOfLostCapital() : ""; !loss.empty()) story += " " + loss;
    TellEnding(*text, story, ComparesNations() ? TellWhatWeHold() : "");
}

/// In letters as large as there is room for.
void TGUIScoreWin::TellEnding(TZekLabel& text, const std::string& story, const std::string& holdings) {
    for (const char* font : {Font::Story, Font::Large, Font::Text}) {
        text.FontID = font;
        for (const std::string& more : {holdings, std::string()}) { // in a paragraph of its own, if there is room
            text.SetCaption(Concat(story, more.empty() ? "" : "\xA7\xA7", more));
            if (text.GetTextHeight() <= text.Height) return;
        }
    }
    ShowSentencesThatFit(text, text.GetCaption());
}

/// What a tutorial asks for is told in words.
void TGUIScoreWin::ShowGoals() const {
    const TFaction& player = *GameSim->PlayerFaction;
    const bool isLesson = GameSim->IsTutorial;
    const int goals = isLesson ? 0 : player.GetObjectivesCount();
    SetText("lbGoalsTitle", GetLocalString(isLesson ? "$strScoreTask" : "$strWinObjectives"));
    SetText("lbGoalsHeld",
            isLesson ? "" : FormatLocal(GetLocalString("$strWinCount"), {player.GetObjectivesHeld(), goals}));
    SetText("lbTask", isLesson ? GetLocalString(player.Slots[Slot::VictoryConditions]) : "");
    for (int place = 0; place < GoalsShown; ++place)
        ShowGoal(place + 1, place < goals ? player.GetObjective(place) : NoUID);
    if (isLesson) ShowMark("imgGoal1", HasWon(player.Victory.State));
    if (goals <= GoalsShown) return;
    SetVisible(Concat("imgGoal", GoalsShown), false);
    SetText(Concat("lbGoal", GoalsShown), FormatLocal(GetLocalString("$strAndMore"), {goals - GoalsShown + 1}));
}

void TGUIScoreWin::ShowMark(const std::string& image, bool isReached) const {
    SetVisible(image, true);
    SetImage(image, isReached ? "Goal_Reached.png" : "Goal_Missed.png");
}

void TGUIScoreWin::ShowGoal(int place, int region) const {
    const std::string image = Concat("imgGoal", place), label = Concat("lbGoal", place);
    SetVisible(image, false);
    SetText(label, "");
    SetHint(label, "");
    if (region == NoUID) return;
    ShowMark(image, GameSim->Regions->IsObjectiveHeld(*GameSim->PlayerFaction, region));
    SetText(label, RegionDefs.Get(region)->Name);
    const TFaction* holder = FindObjectiveHolder(region);
    SetHint(label, holder ? FormatLocal(GetLocalString("$strScoreHolder"), {holder->GetName()})
                          : GetLocalString("$strLedgerNotSecured"));
}

/// The nations stand in the order of what has decided the game. Without victory points only the overall score is left.
void TGUIScoreWin::ShowStandings(const TNations& nations) const {
    const bool byGoals = IsDecidedByGoals();
    const auto hasPoints = [](const TFaction* nation) { return nation->GetVP() > 0; };
    const bool isListed = !nations.empty() && (byGoals || std::ranges::any_of(nations, hasPoints));
    for (const char* part : {"lbPrestigeName", "imgBestLine"}) SetVisible(part, isListed);
    SetVisible("imgPrestigeHitBox", isListed && !byGoals);
    SetText("lbPrestigeName", GetLocalString(byGoals ? "$strWinObjectives" : "$strGUI_Score_PrestigeTotal"));
    const TRanking& ranking = GameSim->PlayerFaction->GetRanking();
    SetVisible("lbRankTitle", !nations.empty() && !isListed);
    SetText("lbRankTitle",
            FormatLocal(GetLocalString("$strGUI_Score_Overall"),
                        {ranking.Scores[TRanking::Total], ranking.Ranks[TRanking::Total], CountOf(nations)}));

    TNations best = isListed ? nations : TNations();
    std::ranges::stable_sort(best, std::greater(), [&](const TFaction* nation) {
        const bool hasWon = byGoals && nation->Victory.State == VictoryState::Victory;
        return std::tuple(hasWon, byGoals ? nation->GetObjectivesHeld() : 0, nation->GetVP());
    });
    ShowBestNations(best, byGoals);
}

void TGUIScoreWin::ShowBestNations(const TNations& nations, bool byGoals) const {
    for (int place = 0; place < BestShown; ++place) {
        auto* button = Find<TZekGraphicButton>(Concat("btRank", place + 1));
        if (!button) continue;
        Clear(*button);
        const std::string name = Concat("lbRank", place + 1), points = Concat("lbRankPoints", place + 1);
        SetText(name, "");
        SetText(points, "");
        if (place >= CountOf(nations)) continue;
        const TFaction& nation = *nations[place];
        SetText(name, nation.GetDef().ShortName);
        SetText(points, byGoals ? FormatLocal(GetLocalString("$strWinCount"),
                                              {nation.GetObjectivesHeld(), nation.GetObjectivesCount()})
                                : WriteFigure(nation.GetVP()));
        button->SetAllImages(nation.GetDef().MiniFlagImage());
        button->SetHint(FormatLocal(GetLocalString("$strGUI_Score_Total"),
                                    {nation.GetName(), nation.GetRanking().Scores[TRanking::Total]}));
    }
}

void TGUIScoreWin::ShowCategories() const {
    for (const TCategory& category : Categories) {
        const std::string image = Concat("img", category.Name), label = Concat("lb", category.Name, "Title");
        const bool counts = category.Mode == RuleMode::Advanced;
        SetVisible(image, counts);
        SetText(label, counts ? DescribeRank(category.Field) : "");
        for (const char* part : {"Bar", "Best"}) SetVisible(Concat(image, part), counts);
        for (const char* part : {"Title", "Ours", "Best"}) SetVisible(Concat("lb", category.Name, part), counts);
        if (!counts) continue;
        CompareWithRival(category.Name, category.Field);
        SetImage(image, Concat("EndScreen_", category.Name, ".png"));
        const std::string hint = FormatLocal(GetLocalString(Concat("$strGUI_Score_", category.Name, "Hint")),
                                             {GetScore(*GameSim->PlayerFaction, category.Field)});
        SetHint(image, hint);
        SetHint(Concat("lb", category.Name, "Name"), hint);
    }
}

/// A field in which no nation has points is left out, and so are victory points that stand by nation beside the lines
/// or have decided nothing. The others share the room; the window of a tutorial ends below them.
void TGUIScoreWin::ArrangeLines(const TNations& nations) const {
    constexpr int height = 42, most = 6, roomy = 50, besideLesson = 200;
    const auto *head = Find("lbHeadCategory"), *points = Find("imgPrestigeHitBox");
    if (!head || !points) return;
    std::vector<const TCategory*> shown;
    for (const TCategory& category : Categories) {
        const auto hasPoints = [&](const TFaction* nation) { return GetScore(*nation, category.Field) > 0; };
        const bool isLeftOut = category.Field == TRanking::Victory && (points->Visible || !ComparesNations());
        if (category.Mode == RuleMode::Advanced && !isLeftOut && std::ranges::any_of(nations, hasPoints))
            shown.push_back(&category);
    }
    const int all = most * height;
    const int room = GameSim->IsTutorial ? std::clamp(CountOf(shown) * roomy, besideLesson, all) : all;
    const int first = head->Top + head->Height + 1, step = room / std::max(CountOf(shown), 1);
    for (const TCategory& category : Categories) {
        const auto place = std::ranges::find(shown, &category);
        const bool isShown = place != shown.end();
        const int top = first + int(place - shown.begin()) * step;
        for (const auto& [kind, part] : {std::pair{"img", ""},
                                         {"lb", "Name"},
                                         {"lb", "Title"},
                                         {"lb", "Ours"},
                                         {"img", "Bar"},
                                         {"img", "Best"},
                                         {"lb", "Best"},
                                         {"img", "Rule"}}) {
            auto* widget = Find(Concat(kind, category.Name, part));
            if (!widget) continue;
            const bool isRule = SameText(part, "Rule");
            widget->Top = top + (isRule ? step - 1 : (step - widget->Height) / 2);
            if (!isShown || isRule || SameText(part, "Name")) widget->Show(isShown);
        }
    }
    Root->SetFold({first + room, all - room});
}

/// Our part of what we and the best other nation have: more than half where we lead. Whoever has any points is seen.
void TGUIScoreWin::CompareWithRival(std::string_view name, int field) const {
    const TFaction* rival = FindBestRival(*GameSim->PlayerFaction, field);
    const int ours = GetScore(*GameSim->PlayerFaction, field), theirs = rival ? GetScore(*rival, field) : 0;
    constexpr int whole = 100, half = whole / 2, leastSeen = 3;
    const int exact = ours + theirs > 0 ? MulDiv(ours, whole, ours + theirs) : 0;
    const int share = std::clamp(ours < theirs ? std::min(exact, half - 1) : exact, ours > 0 ? leastSeen : 0,
                                 theirs > 0 ? whole - leastSeen : whole);
    SetText(Concat("lb", name, "Ours"), WriteFigure(ours));
    SetImage(Concat("img", name, "Bar"), ours + theirs > 0 ? Concat("ScoreBar_", share, ".png") : "blank");
    SetImage(Concat("img", name, "Best"), rival ? rival->GetDef().MiniFlagImage() : "blank");
    SetText(Concat("lb", name, "Best"), WriteCell(theirs));
}

void TGUIScoreWin::ShowRuler() const {
    const auto& rulers = *GameSim->PlayerFaction->Rulers;
    const TRulerDef* ruler = rulers.Count() > 0 ? rulers[0]->GetDefinition() : nullptr;
    SetImage("imgGeneral", ruler ? ruler->ImageLarge : "blank");
    if (!ruler) return SetHint("imgGeneral", "");
    const bool hasText = !ruler->Text.empty() && !ContainsStr(ruler->Text, "_TXT_");
    SetHint("imgGeneral", Concat(ruler->Title, " ", ruler->Name, hasText ? "\xA7" : "", hasText ? ruler->Text : ""));
}
