// Filling the page of objectives.
#include "windows/ledger/UGUIObjectives.h"

#include "commands/UClickSounds.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UShareBar.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "rules/UFactionDef.h"
#include "rules/UMerchandise.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr TColor Hostile = MakeRGBA(138, 84, 22, 255);

/// What the form keeps: pictures of much and of little time, and of the rule of sudden death.
enum Storage { LittleTime = 1, MuchTime, SuddenDeathOn, SuddenDeathOff };

/// Nations with the same score share a rank, and rebels have none.
std::string DescribeRanking(const TFaction& nation) {
    const std::vector<const TFaction*> nations = ListRanked();
    Lines values;
    for (int field = 0; field < TRanking::FieldCount; ++field) {
        const int score = nation.GetRanking().Scores[field];
        const auto isAhead = [&](const TFaction* other) { return other->GetRanking().Scores[field] > score; };
        values.push_back(std::to_string(1 + std::ranges::count_if(nations, isAhead)));
        values.push_back(MarkNumber(score));
    }
    return FormatLocal(GetLocalString("strGUIObj_RankScore"), std::span<const std::string>(values));
}

bool HasAdvancedRules() {
    const int modes[] = {rulEconomyMode, rulCommerceMode, rulColonialMode, rulSocialMode};
    return Contains(modes, RuleMode::Advanced);
}

int GetTotalPower(const TFaction& nation) {
    return nation.Power.Ground + nation.Power.Air + nation.Power.Naval;
}

/// How near foreign powers are to joining the nation, or the one whose friends it holds off.
std::string DescribeForeignEntry(const TFaction& player) {
    const auto getValue = [](const TFaction& nation) { return nation.GetResource(AssetMerchandise[Asset::FE]); };
    const int lowest = TFaction::GetMinFEValue(), highest = TFaction::GetFEMaximum();
    if (player.GetForeignEntryKind() == ForeignEntryKind::Seeker)
        return FormatLocal(strLedgerObj_ForeignEntry, {getValue(player), lowest, highest});
    const TFaction* master = player.Diplomacy.MasterFaction;
    if (player.GetForeignEntryKind() == ForeignEntryKind::Counterer && master)
        return FormatLocal(strLedgerObj_ForeignHelp, {master->GetDef().ShortName, getValue(*master), lowest, highest});
    return GetLocalString("strGUIObj_NoFE");
}

/// One of the player's goals that he can't take as long as they are friends.
bool IsLostToAlly(int region, const TFaction* holder) {
    const TFaction& player = *GameSim->PlayerFaction;
    return holder && player.IsObjectiveRegion(region) && player.IsAllyOfOther(holder) &&
           !GameSim->Regions->IsObjectiveHeld(player, region);
}

} // namespace

void TGUIObjectives::Init() {
    SetText("lbTitle", GetLocalString("strGUIObj_Title"));
    ChosenUID = NoUID;
    OnChoice("btnSwitchObj", [this] {
        EnemyObjectives = !EnemyObjectives && !FindChosen();
        ChosenUID = NoUID;
    });
}

void TGUIObjectives::Fill() {
    SetText("lbScenNameDesc", GetLocalString(GameSim->Scenario.DisplayName));
    FillTime();
    FillCapital();
    FillStanding();
    FillPrisoners();
    FillProgress();
    FillObjectives();
    FillNations();
}

void TGUIObjectives::FillTime() const {
    constexpr int soon = 6;
    const bool isOver = GameSim->IsGameOverTurn();
    const int left = isOver ? 0 : GameSim->LastTurn - GameSim->CurrentTurn;
    SetText("lbGameLength",
            isOver
                ? strGameEnded
                : FormatLocal(GetLocalString("strGUIObj_TurnsLeft"),
                              {Concat(strScenarioEnd, " ", TurnDateLabel(GameSim->LastTurn, WithComma::Yes)), left}));
    SetHint("imgTurnRemain", FormatLocal(strHintTurnRemaining, {GameSim->CurrentTurn - GameSim->StartTurn + 1, left}));
    SetImage("imgTurnRemain", Root->GetStorageValue(left > soon ? MuchTime : LittleTime));
    const bool sudden = GameSim->PlayerFaction->Victory.VictoryEveryTurn == 1;
    SetImage("imgSuddenDeath", Root->GetStorageValue(sudden ? SuddenDeathOn : SuddenDeathOff));
    SetText("lbSuddenDeath", GetLocalString(sudden ? "strSuddenDeathON" : "strSuddenDeathOFF"));
    for (const std::string_view rule : {"imgSuddenDeath", "lbSuddenDeath"}) SetVisible(rule, !isOver);
}

void TGUIObjectives::FillCapital() {
    const TFaction& player = *GameSim->PlayerFaction;
    auto* image = Find<TZekImage>("imgCapital");
    if (!image) return;
    if (HasAdvancedRules()) image->SetHint(DescribeRanking(player));
    OnClick(*image, [] { GameStates.Toggle(stHistory); });
    const TRegion* region = player.GetCapitalRegion();
    image->SetImage(region ? player.GetCapitalSymbol() : "blank");
    SetText("lbCapital", region ? FormatLocal(strLedgerObj_Capital,
                                              {region->GetMainStructureName(TRegion::OnlyCity::Yes), region->GetName()})
                                : GetLocalString("strGUIObj_NoCapital"));
}

void TGUIObjectives::FillStanding() const {
    TFaction& player = *GameSim->PlayerFaction;
    SetText("lbMoraleOur",
            FormatLocal(strLEDCurrentMorale, {GetStanding(player, Asset::Morale), player.Victory.MoraleWinLevel,
                                              player.Victory.MoraleLoseLevel}));
    SetText("lbVPOur",
            FormatLocal(GetLocalString("strGUIObj_VPTally"),
                        {GetStanding(player, Asset::VP), WriteFigure(ForecastVPGain(player), Figure::Change)}));
    SetText("lbVPGain", DescribeVPGain(player));
    Lines unsecured;
    for (const int region : ListUnsecuredTowns(player)) unsecured.push_back(RegionDefs.Get(region)->Name);
    SetHint("lbVPGain",
            unsecured.empty() ? "" : Concat(GetLocalString("strLedgerNotSecuredHint"), "\xA7", Join(unsecured, ", ")));
    SetText("lbEngagPts", FormatLocal(GetLocalString("strGUIObj_EP"), {GetStanding(player, Asset::EP)}));
    SetText("lbFE", DescribeForeignEntry(player));
}

void TGUIObjectives::FillPrisoners() const {
    const TFaction& player = *GameSim->PlayerFaction;
    SetText("lbLosses", FormatLocal(GetLocalString("strGUIObj_Losses"), {player.Victory.LossPoints}));
    const auto flags = FindFamily<TZekImage>("imgPriso");
    std::size_t place = 0;
    const std::string tags = player.GetKeysList();
    for (const std::string_view tag : SplitFields(tags)) {
        const TFactionDef* nation = tag == player.GetDef().FactionTag ? nullptr : FactionDefs.GetByTag(tag);
        if (!nation || place >= flags.size()) continue;
        flags[place]->SetImage(nation->MiniFlagImage());
        flags[place]->SetHint(nation->Name);
        SetText(Concat("lbPrisoNum", ++place), WriteFigure(player.GetKeyValue(tag) * cbtMenPerConscriptPt));
    }
    SetText("lbPrisonersLosses", GetLocalString("strGUIObj_PrisonersTitle"));
    SetText("lbNoPrisoners", place ? "" : GetLocalString("strGUIObj_NoPrisoners"));
    for (; place < flags.size(); ++place) {
        Clear(*flags[place]);
        SetText(Concat("lbPrisoNum", place + 1), " ");
    }
}

// --- What wins the game

void TGUIObjectives::FillProgress() const {
    const TFaction* chosen = FindChosen();
    SetText("lbWinTitle", chosen ? FormatLocal(GetLocalString("strGUIObj_ForThemToWin"), {chosen->GetShortName()})
                                 : GetLocalString("strGUIObj_ForUsToWin"));
    SetText("lbWinGain",
            chosen ? FormatLocal(GetLocalString("strGUIObj_TheirGain"),
                                 {WriteFigure(ForecastVPGain(*chosen), Figure::Change), DescribeVPGain(*chosen)})
                   : "");
    const std::vector<TProgress> progress = ListProgress(chosen ? *chosen : *GameSim->PlayerFaction);
    int line = 0;
    for (auto* bar : FindFamily<TZekImage>("imgWin")) {
        const TProgress* shown = line < CountOf(progress) ? &progress[line] : nullptr;
        const std::string place = std::to_string(++line);
        SetText("lbWin" + place, shown ? shown->Name : "");
        SetText("lbWinCount" + place, shown ? shown->Figures : "");
        for (const std::string_view widget : {"lbWin", "imgWin", "lbWinCount"})
            SetHint(Concat(widget, place), shown ? shown->Hint : "");
        constexpr int width = 240, height = 12;
        bar->Marks.clear();
        if (shown) bar->Marks = PaintProgress({width, height}, shown->Reached, shown->Needed);
    }
}

// --- The objectives

const TFaction* TGUIObjectives::FindChosen() const {
    return ChosenUID == NoUID ? nullptr : GameSim->Factions->GetFactionByUID(ChosenUID);
}

/// Whose goals the page lists.
std::vector<const TFaction*> TGUIObjectives::ListSeekers() const {
    const TFaction* player = GameSim->PlayerFaction;
    if (const TFaction* chosen = FindChosen()) return {chosen};
    if (!EnemyObjectives) return {player};
    std::vector<const TFaction*> enemies;
    for (const TFaction* nation : *GameSim->Factions)
        if (player->IsEnemyOf(nation)) enemies.push_back(nation);
    return enemies;
}

std::vector<int> TGUIObjectives::ListObjectives() const {
    std::vector<int> regions;
    for (const TFaction* nation : ListSeekers())
        for (int index = 0; index < nation->GetObjectivesCount(); ++index)
            if (const int region = nation->GetObjective(index); !Contains(regions, region)) regions.push_back(region);
    return regions;
}

/// To whoever holds it as one of his objectives.
int TGUIObjectives::GetMostPointsATurn(int region) const {
    int most = 0;
    for (const TFaction* nation : ListSeekers())
        if (nation->IsObjectiveRegion(region)) most = std::max(most, GetPointsATurn(*nation, region));
    return most;
}

void TGUIObjectives::FillObjectives() {
    const std::vector<int> regions = ListObjectives();
    const TFaction* chosen = FindChosen();
    const bool areOurs = !chosen && !EnemyObjectives;
    SetText("lbObjectivesTitle", areOurs           ? std::string(strLEDObjectivesList)
                                 : chosen          ? GetLocalString("strGUIObj_TheirObjectives")
                                 : regions.empty() ? GetLocalString("strGUIObj_NoEnemyObjectives")
                                                   : GetLocalString("strGUIObj_EnemyObjectives"));
    const bool isUnsure = std::ranges::any_of(regions, [](int region) { return !FindObjectiveHolder(region); });
    const TFaction& player = *GameSim->PlayerFaction;
    const bool needsPatience = areOurs && HoldsEnoughToWin(player) && !GameSim->IsGameOverTurn();
    SetText("lbObjectivesKey", GetLocalString(!areOurs && !chosen ? "strGUIObj_PickNation"
                                              : regions.empty()   ? ""
                                              : needsPatience     ? "strGUIObj_Enough"
                                              : isUnsure          ? "strLedgerNotSecuredHint"
                                                                  : "strGUIObj_Key"));
    if (auto* button = Find<TZekGraphicButton>("btnSwitchObj", Missing::Ignore))
        button->SetCaption(GetLocalString(areOurs ? "strGUIObj_SwitchObj" : "strGUIObj_SwitchBack"));
    PlaceObjectives(CountOf(regions));
    for (auto* note : FindFamily<TZekLabel>("lbObjNote")) note->SetCaption("");
    const auto flags = FindFamily<TZekImage>("imgObj");
    for (int place = 0; place < CountOf(flags); ++place) {
        Clear(*flags[place]);
        for (const char* label : {"lbObj", "lbObjWorth"}) SetText(Concat(label, place + 1), " ");
        SetVisible(Concat("lbObjWorth", place + 1), !HasNotes);
        SetVisible(Concat("imgObjHeld", place + 1), false);
        SetVisible(Concat("btnObjGo", place + 1), false);
        if (place < CountOf(regions)) ShowObjective(*flags[place], place + 1, regions[place]);
    }
}

/// Few of them have a note each, and as much room as many.
void TGUIObjectives::PlaceObjectives(int count) {
    constexpr int columns = 3, fewRows = 3, noteHeight = 25;
    const bool hasNotes = count <= columns * fewRows;
    if (hasNotes != HasNotes)
        for (int place = columns; place < CountOf(FindFamily<TZekImage>("imgObj")); ++place)
            for (const char* family : {"btnObjGo", "imgObj", "lbObj", "lbObjWorth", "imgObjHeld", "lbObjNote"})
                if (auto* widget = Find(Concat(family, place + 1), Missing::Ignore))
                    widget->Top += place / columns * (hasNotes ? noteHeight : -noteHeight);
    HasNotes = hasNotes;
}

void TGUIObjectives::ShowObjective(TZekImage& flag, int place, int regionUID) {
    const TRegionDef& region = *RegionDefs.Get(regionUID);
    const TFaction* holder = FindObjectiveHolder(regionUID);
    SetText(Concat("lbObj", place), region.Name);
    const std::string worth = WriteFigure(GetMostPointsATurn(regionUID), Figure::Change);
    SetText(Concat("lbObjWorth", place), worth);
    if (HasNotes)
        SetText(Concat("lbObjNote", place),
                FormatLocal(GetLocalString("strGUIObj_Note"),
                            {holder ? holder->GetShortName() : GetLocalString("strLedgerNotSecured"), worth}));
    SetVisible(Concat("imgObjHeld", place), std::ranges::any_of(ListSeekers(), [&](const TFaction* nation) {
                   return GameSim->Regions->IsObjectiveHeld(*nation, regionUID);
               }));
    constexpr int ofLarge = 60, ofSmall = 120; // in percent: both are as high as the row
    flag.SetImage(holder ? holder->GetInspectorImage() : "flag_contest.bmp");
    flag.ScalePercent = holder ? ofLarge : ofSmall;
    const TArea* area = Areas.GetGrandAreaOfRegion(regionUID);
    const std::string town = NameOfPlace(regionUID);
    const std::string hint =
        Concat(town == region.Name ? "" : town + "\xA7",
               FormatLocal(GetLocalString("strGUIObj_ObjBelongs"), {area ? area->Name : region.Name}),
               holder ? "" : "\xA7" + GetLocalString("strLedgerNotSecuredHint"),
               IsLostToAlly(regionUID, holder) ? "\xA7" + GetLocalString("strGUIObj_AllyHolds") : "", "\xA7\xA7\xA7",
               strLEDClickToGoObjective);
    const auto goThere = [&region] {
        PlayTick();
        GameStates.ShowOnMap(region);
    };
    for (TZekDxComponent* way : {static_cast<TZekDxComponent*>(&flag), Find(Concat("btnObjGo", place))}) {
        if (!way) continue;
        way->Show();
        way->SetHint(hint);
        OnClick(*way, goThere);
    }
}

// --- The other nations

void TGUIObjectives::FillNations() {
    GameSim->Factions->RestorePowerTotals();
    const std::vector<TFaction*> nations = FindOtherNations();
    const auto flags = FindFamily<TZekImage>("imgEnemyFlag");
    for (int row = 0; row < CountOf(flags); ++row) {
        Clear(*flags[row]);
        for (std::string_view label :
             {"lbEnemy", "lbEnemyMorale", "lbVPEnemy", "lbVPTurnEnemy", "lbEnemyPower", "lbEnemyKIA"})
            SetText(Concat(label, row + 1), " ");
        SetHint(Concat("lbVPTurnEnemy", row + 1), "");
        SetVisible(Concat("btnEnemy", row + 1), row < CountOf(nations));
        SetVisible(Concat("imgEnemyWar", row + 1),
                   row < CountOf(nations) && GameSim->PlayerFaction->IsEnemyOf(nations[row]));
        if (row < CountOf(nations)) ShowNation(row + 1, *nations[row]);
    }
}

void TGUIObjectives::ShowNation(int row, const TFaction& nation) {
    static constexpr int leastPower = 50, muchStronger = 200;
    const TFaction& player = *GameSim->PlayerFaction;
    SetImage(Concat("imgEnemyFlag", row), nation.GetMiniFlagImage());
    SetHint(Concat("imgEnemyFlag", row),
            Concat(DescribeRelations(nation), HasAdvancedRules() ? "\xA7" + DescribeRanking(nation) : ""));

    if (auto* button = Find<TZekGraphicButton>(Concat("btnEnemy", row), Missing::Ignore)) {
        button->Checked = &nation == FindChosen();
        for (TZekDxComponent* way : {static_cast<TZekDxComponent*>(button), Find(Concat("imgEnemyFlag", row)),
                                     Find(Concat("imgEnemyWar", row))})
            if (way) OnChoice(*way, [this, uid = nation.UID] { ChosenUID = uid == ChosenUID ? NoUID : uid; });
    }
    if (auto* name = Find<TZekLabel>(Concat("lbEnemy", row))) {
        const bool isStrong =
            GetTotalPower(nation) * 100LL > muchStronger * std::max<long long>(GetTotalPower(player), 1);
        name->FontColor = !player.IsEnemyOf(nation) ? InkColor : isStrong ? InkWarningColor : Hostile;
        name->SetCaption(nation.GetDef().ShortName);
    }
    SetText(Concat("lbEnemyMorale", row), WriteFigure(nation.GetMorale()));
    SetText(Concat("lbVPEnemy", row), WriteFigure(nation.GetVP()));
    SetText(Concat("lbVPTurnEnemy", row), WriteFigure(ForecastVPGain(nation), Figure::Change));
    SetHint(Concat("lbVPTurnEnemy", row), DescribeVPGain(nation));
    SetText(Concat("lbEnemyKIA", row), WriteFigure(nation.Victory.LossPoints));

    const auto compare = [](int theirs, int ours) {
        return static_cast<int>(theirs * 100LL / std::max(leastPower, ours));
    };
    const int onLand = compare(nation.Power.Ground + nation.Power.Air, player.Power.Ground + player.Power.Air);
    const int atSea = compare(nation.Power.Naval, player.Power.Naval);
    if (auto* power = Find<TZekLabel>(Concat("lbEnemyPower", row))) {
        const int both = onLand + atSea;
        power->FontColor = both > muchStronger ? InkWarningColor : both > 100 ? Hostile : InkColor;
        power->SetCaption(Concat(WriteFigure(onLand, Figure::Percent), " / ", WriteFigure(atSea, Figure::Percent)));
    }
}
