// Filling the score window from the message that opened it, and from the ranking.
#include "windows/menus/UGUIScoreWin.h"

#include "commands/UScreen.h"
#include "factions/politics/URuler.h"
#include "rules/UFactionDef.h"
#include "rules/URulerDef.h"

namespace {

constexpr int BestShown = 3;

struct TCategory {
    std::string_view Name;
    TRanking::Field Field;
    const int& Mode; ///< the rule without which it does not count
};

const TCategory Categories[] = {
    {"Colonial", TRanking::Colonies, rulColonialMode}, {"Commerce", TRanking::MerchantFleet, rulCommerceMode},
    {"Social", TRanking::Society, rulSocialMode},      {"Military", TRanking::Military, rulSocialMode},
    {"Economy", TRanking::Industry, rulCommerceMode},  {"Diplomacy", TRanking::Victory, rulDiplomacyMode},
};

/// A place among those who have nothing either would tell nothing.
std::string DescribeRank(const TRanking& ranking, TRanking::Field field) {
    return ranking.Scores[field] == 0 ? GetLocalString("$strGUI_Score_None")
                                      : FormatLocal(GetLocalString("$strGUI_Score_Rank"), {ranking.Ranks[field]});
}

} // namespace

void TGUIScoreWin::Fill() {
    const TFaction* player = GameSim->PlayerFaction;
    const TGameEvent* message = Screen.Selection.Message;
    if (!player || !message) return;
    SetText("lbScoreWinTitle", GetLocalString(message->Title));
    const TFaction* partner = player->Diplomacy.MasterFaction;
    SetText("lbGameDescriptionTitle",
            FormatLocal(GetLocalString(message->Body), {player->GetVP(), partner ? partner->GetVP() : 0}));
    SetText("lbPrestigeLabel", std::to_string(player->GetVP()));
    SetHint("imgPrestigeHitBox", Concat(GetLocalString("$strGUI_Score_PrestigeTotal"), " ", player->GetVP()));
    SetImage("imgEvent", message->Name1);
    SetText("lbRankTitle",
            Concat(GetLocalString("$strGUI_Score_OwnRank"), " ", player->GetRanking().Ranks[TRanking::Total]));
    ShowBestNations();
    ShowCategories();
    ShowRuler();
}

/// Rebels have scores too, and are no nation.
void TGUIScoreWin::ShowBestNations() const {
    std::vector<const TFaction*> nations;
    for (const TFaction* faction : *GameSim->Factions)
        if (!faction->IsRebelOrNeutral() && faction->GetRanking().Ranks[TRanking::Total] > 0)
            nations.push_back(faction);
    std::ranges::stable_sort(nations, {},
                             [](const TFaction* nation) { return nation->GetRanking().Ranks[TRanking::Total]; });
    for (int place = 0; place < BestShown; ++place) {
        auto* button = Find<TZekGraphicButton>(Concat("btRank", place + 1));
        if (!button) continue;
        Clear(*button);
        if (place >= CountOf(nations)) continue;
        const TFaction& nation = *nations[place];
        button->SetAllImages(nation.GetDef().MiniFlagImage());
        button->SetHint(Concat(nation.GetName(), " ", GetLocalString("$strGUI_Score_Total"), " ",
                               nation.GetRanking().Scores[TRanking::Total]));
    }
}

void TGUIScoreWin::ShowCategories() const {
    const TRanking& ranking = GameSim->PlayerFaction->GetRanking();
    for (const TCategory& category : Categories) {
        const std::string image = Concat("img", category.Name), label = Concat("lb", category.Name, "Title");
        const bool counts = category.Mode == RuleMode::Advanced;
        SetVisible(image, counts);
        SetText(label, counts ? DescribeRank(ranking, category.Field) : "");
        if (!counts) continue;
        SetImage(image, Concat("EndScreen_", category.Name, ".png"));
        SetHint(image, FormatLocal(GetLocalString(Concat("$strGUI_Score_", category.Name, "Hint")),
                                   {ranking.Scores[category.Field]}));
    }
}

void TGUIScoreWin::ShowRuler() const {
    const auto& rulers = *GameSim->PlayerFaction->Rulers;
    const TRulerDef* ruler = rulers.Count() > 0 ? rulers[0]->GetDefinition() : nullptr;
    SetImage("imgGeneral", ruler ? ruler->ImageLarge : "blank");
    if (!ruler) return SetHint("imgGeneral", "");
    const bool hasText = !ruler->Text.empty() && !ContainsStr(ruler->Text, "_TXT_");
    SetHint("imgGeneral", Concat(ruler->Title, " ", ruler->Name, hasText ? "\xA7" : "", hasText ? ruler->Text : ""));
}
