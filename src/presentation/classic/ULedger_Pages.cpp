// The ledger's pages of replacements, objectives, the scenario's story, and options to be signed.
#include "commands/UScreen.h"
#include "commands/nation/ULedgerCommands.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "factions/UFactionTypes.h"
#include "factions/UFactions.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/classic/ULedger.h"
#include "presentation/classic/USymbols.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "presentation/parts/UOptionTerms.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

int CountPages(int entries, int perPage) {
    return std::max(entries - 1, 0) / std::max(perPage, 1) + 1;
}

// --- Replacements

enum ReplacementPlace { NameShift = 26 };

/// One sign for each, in two lines.
void AddReplacements(const TPanelView& panel, TPoint place, const TReplacementEntry& entry) {
    constexpr int perLine = 20, most = 40, overlap = 5;
    const TFactionDef* nation = FactionDefs.GetByTag(entry.Name);
    const bool isForAll = !nation || nation == FactionDefs.Common;
    const TFactionDef& def = isForAll ? GameSim->PlayerFaction->GetDef() : *nation;
    const bool isLight = entry.Slot == Family::LightInfantry || entry.Slot == Family::Skirmisher ||
                         entry.Slot == Family::Raider || entry.Slot == Family::Militia;
    const std::string sign = GetFamilySymbol(entry.Slot);
    const int width = Media ? Media->GetImageWidth(sign) : 0, height = Media ? Media->GetImageHeight(sign) : 0;
    const TPoint name = panel.Place(NameShift);
    panel.AddPicture(def.MiniFlagImage(), place);
    panel.AddText(Concat(ModelFamilyLabel(entry.Slot), ": ", entry.Count), Font::Text, place + TPoint{name.X, 0},
                  InkColor);
    const int uid = GetSlotUID(PanelSlot::ReplacementSign);
    for (int i = 0; i < std::min(entry.Count, most); ++i) {
        const TPoint at = place + TPoint{i % perLine * (width - overlap), name.Y + i / perLine * (height + 2)};
        panel.AddPicture("BR-OTANBack.bmp", at, uid).Color = isLight ? def.SecondaryColor : def.Color;
        panel.AddPicture(sign, at, uid);
    }
}

/// The rows are those of the forces, which have filters at their left. Here they begin at the margin, and few of them
/// below a picture.
TPoint ShiftReplacements(const TPanelView& panel, bool areFew) {
    constexpr int picture = 15, picturePlace = 30, gap = 24;
    const TPoint firstRow = panel.Row(0).value_or(TPoint{});
    if (!areFew || !panel.HasPlace(picturePlace)) return {panel.Place(LedgerPlace::LeftPage).X - firstRow.X, 0};
    const std::string name = panel.Def.GetStrParam(picture);
    const TPoint place = panel.Place(picturePlace);
    panel.AddPicture(name, place);
    return {place.X - firstRow.X, place.Y + (Media ? Media->GetImageHeight(name) : 0) + gap - firstRow.Y};
}

// --- Texts one below the other

class TColumn {
public:
    TColumn(const TPanelView& panel, int place) : Panel(panel), At(panel.Place(place)) {}

    void Add(std::string_view text) {
        Panel.AddText(text, Font::Text, At, InkColor);
        NextLine();
    }
    /// On as many lines as the column needs.
    void AddSentence(std::string_view text) {
        if (!IsTable()) return Add(text);
        for (const std::string& line : WrapSentence(text, Font::Text, Panel.Def.GetParam(TableWidth, false))) Add(line);
    }
    void AddHeading(std::string_view text) {
        constexpr TPoint aboveLine{0, -5};
        Panel.AddText(text, Font::Strong, At + aboveLine, InkTitleColor);
        NextLine();
    }
    /// Above a list of regions, whose last column tells their areas.
    void AddRegionsHeading(std::string_view text) {
        AreaAbove = nullptr;
        Row = 0;
        if (IsTable()) return AddTableHead(text);
        Panel.AddText(GetLocalString("strLedgerArea"), Font::Note, At + TPoint{Panel.Def.GetParam(AreaX, false), 0},
                      InkPaleColor);
        AddHeading(text);
    }
    /// The panel's file gives tables a width. Otherwise they are lines of text.
    bool IsTable() const { return Panel.Def.GetParam(TableWidth, false) > 0; }

    /// How much of what is needed there is, in figures and as a bar.
    void AddProgress(const TProgress& progress) {
        constexpr int barHeight = 11, barDown = 4;
        Panel.AddBoxes(PaintProgress({BarWidth, barHeight}, progress.Reached, progress.Needed),
                       {GetBarX(), At.Y + barDown});
        AddFigure(progress.Name, progress.Figures);
    }
    /// Below those of the progress.
    void AddFigure(std::string_view name, const std::string& figure) {
        constexpr int gap = 16;
        Panel.AddText(name, Font::Text, At, InkColor);
        AddRightAligned(figure, Font::Head, GetBarX() - gap, InkColor);
        NextLine();
    }
    void AddRemark(std::string_view text) {
        Panel.AddText(text, Font::Note, At, InkPaleColor);
        NextLine();
    }
    void NextLine() { At.Y += Panel.Def.GetParam(LineHeight, false); }
    /// Where much of the page is left, it ends with a picture.
    void AddSceneBelow() const {
        constexpr int picture = 17, margin = 60;
        if (!Media || !IsIndexOf(picture, Panel.Def.StrParams)) return;
        const std::string name = Panel.Def.GetStrParam(picture);
        const int top = Panel.Thing.GetHeight() - margin - Media->GetImageHeight(name);
        if (At.Y <= top) Panel.AddPicture(name, {At.X, top});
    }
    /// Between a list and what is told about it.
    void AddGap() { At.Y += 8; }

    /// A region with the flag of its holder, its worth and the area in which it lies. The flag leads there.
    void AddRegion(int region, const TFaction* holder, const std::string& name, int worth) {
        if (IsTable()) ShadeRow();
        const std::string flag = holder ? holder->GetMiniFlagImage() : "flag_contest.bmp";
        const TPoint flagShift{Panel.Def.GetParam(FlagX, false), Panel.Def.GetParam(FlagY, false)};
        constexpr int smallFlag = 80;
        Panel.AddPicture(flag, At + flagShift, region).Scale = IsTable() ? smallFlag : NaturalSize;
        Lines hint{strLEDClickToGoObjective};
        if (!holder) hint.insert(hint.begin(), GetLocalString("strLedgerNotSecuredHint"));
        if (Screen.Console.Edits == TConsoleSwitches::Edit::Nothing) Panel.AddHint(region, hint);
        const std::string place = IsTable() ? name : Concat(name, " (", worth, ")"),
                          words = holder ? place : Concat(place, ", ", GetLocalString("strLedgerNotSecured"));
        const int areaX = Panel.Def.GetParam(AreaX, false);
        if (IsTable()) {
            Panel.AddText(ShortenName(words, Font::Text, WorthEnd - NameX - 2 * BoxMargin), Font::Text,
                          At + TPoint{NameX, 0}, InkColor);
            AddRightAligned(std::to_string(worth), Font::Text, At.X + WorthEnd, InkColor);
        } else {
            Panel.AddText(ShortenName(words, Font::Text, flagShift.X), Font::Text, At, InkColor);
        }
        if (holder == GameSim->PlayerFaction)
            Panel.AddPicture("Objectives_Held.png", At + TPoint{areaX, 0} + GetTickShift());
        AddArea(Areas.GetGrandAreaOfRegion(region), At.X + areaX);
        NextLine();
    }

private:
    int GetBarX() const { return At.X + Panel.Def.GetParam(TableWidth, false) - BarWidth; }
    void AddRightAligned(const std::string& text, std::string_view font, int end, TColor color) const {
        Panel.AddText(text, font, {end - TextWidthByFont(text, font), At.Y}, color);
    }

    void AddTableHead(std::string_view text) {
        constexpr int height = 24, textDown = 3;
        constexpr TColor ground = MakeRGBA(220, 196, 140, 255), rim = MakeRGBA(176, 146, 88, 255);
        Panel.Thing.AddRectangle(At.X, At.Y, Panel.Def.GetParam(TableWidth, false), height, rim, ground);
        At.Y += textDown;
        Panel.AddText(text, Font::Head, At + TPoint{BoxMargin, 0}, InkTitleColor);
        AddRightAligned(GetLocalString("strLedgerWorth"), Font::Head, At.X + WorthEnd, InkTitleColor);
        const TPoint area = At + TPoint{Panel.Def.GetParam(AreaX, false), 0};
        const std::string ours = GetLocalString("strLedgerOurs");
        Panel.AddText(GetLocalString("strLedgerArea"), Font::Head, area, InkTitleColor);
        Panel.AddText(ours, Font::Head,
                      area + TPoint{GetTickShift().X + (TickWidth - TextWidthByFont(ours, Font::Head)) / 2, 0},
                      InkTitleColor);
        At.Y += height - textDown + 1;
    }

    void ShadeRow() {
        constexpr TColor shade = MakeRGBA(120, 88, 40, 26);
        if (Row++ % 2 != 0)
            Panel.Thing.AddRectangle(At.X, At.Y - 1, Panel.Def.GetParam(TableWidth, false),
                                     Panel.Def.GetParam(LineHeight, false), colTransparent, shade);
    }

    /// Where areas have colours, neighbours of one area are one block with its name on top.
    void AddArea(const TArea* area, int x) {
        const TArea* above = std::exchange(AreaAbove, area);
        if (!area) return;
        const int alpha = Panel.Def.GetParam(AreaAlpha, false);
        if (alpha > 0)
            Panel.Thing.AddRectangle(x - BoxMargin, At.Y, AreaWidth, Panel.Def.GetParam(LineHeight, false),
                                     colTransparent, LimitAlpha(area->Color, alpha));
        if (alpha == 0 || area != above)
            Panel.AddText(ShortenName(area->Name, Font::Text, AreaWidth - 2 * BoxMargin), Font::Text, {x, At.Y},
                          InkPaleColor);
    }

    /// From the area's name. In a table it has a head of its own.
    TPoint GetTickShift() const { return {IsTable() ? -38 : -22, 3}; }
    static constexpr int BarWidth = 150, AreaWidth = 150, BoxMargin = 6, TickWidth = 16;
    static constexpr int NameX = 42, WorthEnd = 250; ///< in a table
    enum Number { FlagX = 0, AreaX, LineHeight, MostTowns, AreaAlpha, FlagY = 21, TableWidth = 28 };
    const TPanelView& Panel;
    TPoint At;
    const TArea* AreaAbove = nullptr;
    int Row = 0;
};

bool HasMorale() {
    return rulNationalMorale <= VictoryMode::Morale;
}

std::string DescribeMorale(const TFaction& player, const TFaction* enemy) {
    const int morale = GetStanding(player, Asset::Morale);
    return enemy ? FormatLocal(GetLocalString("strWinRival"), {morale, enemy->GetShortName(), enemy->GetMorale()})
                 : std::to_string(morale);
}

/// The conditions, and how far the nation has come. A war tells more of points below.
void AddToWin(TColumn& column, const TFaction& player, const TFaction* enemy) {
    const int now = GameSim->CurrentTurn, last = GameSim->LastTurn;
    column.AddHeading(GetLocalString("strLedgerToWin"));
    for (const TProgress& progress : ListProgress(player)) column.AddProgress(progress);
    if (!enemy) {
        column.AddFigure(GetLocalString("strLedgerGain"), std::to_string(ForecastVPGain(player)));
        if (HasOtherVPGains(player)) column.AddRemark(DescribeVPGain(player));
    }
    if (HasMorale()) column.AddFigure(GetLocalString("strLedgerMorale"), DescribeMorale(player, enemy));
    if (GameSim->IsGameOverTurn()) return column.AddRemark(strGameEnded);
    column.AddFigure(FormatLocal(GetLocalString("strLedgerTurns"), {TurnDateLabel(last, WithComma::Yes)}),
                     std::to_string(last - now));
    column.AddRemark(GetLocalString(player.Victory.VictoryEveryTurn == 1 ? "strSuddenDeathON" : "strSuddenDeathOFF"));
}

void AddMorale(TColumn& column, const TFaction& player, const TFaction* enemy) {
    column.AddHeading(strLEDMoraleTitle);
    column.Add(FormatLocal(strLEDCurrentMorale, {GetStanding(player, Asset::Morale), player.Victory.MoraleWinLevel,
                                                 player.Victory.MoraleLoseLevel}));
    if (enemy) column.Add(FormatLocal(strLEDEnemyMorale, {enemy->GetNameField4(), enemy->GetMorale()}));
    column.NextLine();
}

void AddObjectives(TColumn& column, const TFaction& player) {
    column.AddRegionsHeading(strLedgerObjControl);
    for (int i = 0; i < player.GetObjectivesCount(); ++i) {
        const int region = player.GetObjective(i);
        // The story and the orders call them by their land, and not by their town.
        column.AddRegion(region, FindObjectiveHolder(region), RegionDefs.Get(region)->Name,
                         GetPointsATurn(player, region));
    }
    column.IsTable() ? column.AddGap() : column.NextLine();
    // In one line, since a war has many more below.
    Lines held;
    if (player.GetObjectivesCount() > 0 && !column.IsTable()) held.push_back(DescribeObjectivesHeld(player));
    // Numbers tell when objectives are missing, and these words when only the towns fall short.
    if (HoldsEnoughToWin(player))
        held.push_back(strLedgerObjOk);
    else if (GetTownsToWin(player) > 0 && player.GetObjectivesHeld() >= player.GetObjectivesCount())
        held.push_back(strLedgerObjNotOk);
    if (column.IsTable() && held.empty()) return column.AddGap();
    column.Add(Join(held, " "));
    column.NextLine();
}

std::string ListPrisoners(const TFaction& player) {
    Lines nations;
    const std::string tags = player.GetKeysList();
    for (const std::string_view tag : SplitFields(tags)) {
        const TFactionDef* nation = tag == player.GetDef().FactionTag ? nullptr : FactionDefs.GetByTag(tag);
        if (nation)
            nations.push_back(
                Concat(nation->ShortName, UnbrokenBlank, WriteFigure(player.GetKeyValue(tag) * cbtMenPerConscriptPt)));
    }
    return Join(nations, ", ");
}

void AddScore(TColumn& column, TFaction& player, TFaction* enemy) {
    const std::string prisoners = rulPrisoners ? ListPrisoners(player) : "";
    const bool pointsAreAbove = column.IsTable() && !enemy;
    if (pointsAreAbove && prisoners.empty() && player.Victory.LossPoints == 0) return;
    column.AddHeading(pointsAreAbove ? GetLocalString("strLedgerToll") : strLEDVPTitle);
    if (enemy) {
        column.Add(FormatLocal(strLEDCurrentVP, {GetStanding(player, Asset::VP), enemy->GetVP()}));
        column.Add(FormatLocal(strLEDAccruedVP, {ForecastVPGain(player), ForecastVPGain(*enemy)}));
        if (HasOtherVPGains(player)) column.AddRemark(DescribeVPGain(player));
    } else if (!pointsAreAbove) {
        column.Add(FormatLocal(GetLocalString("strLEDScoreAtPeace"),
                               {GetStanding(player, Asset::VP), ForecastVPGain(player)}));
    }
    if (!prisoners.empty()) column.AddSentence(FormatLocal(strLedgerObj_Prisoners, {prisoners}));
    if (enemy)
        column.Add(FormatLocal(strLedgerObj_TotalLosses, {player.Victory.LossPoints, enemy->Victory.LossPoints}));
    else if (player.Victory.LossPoints > 0 || !column.IsTable())
        column.Add(FormatLocal(strLedgerObj_TotalLossesNoNmy, {player.Victory.LossPoints}));
    column.NextLine();
}

void AddEnd(TColumn& column, const TFaction& player) {
    if (GameSim->IsGameOverTurn()) return column.Add(strGameEnded);
    const int now = GameSim->CurrentTurn, last = GameSim->LastTurn;
    column.Add(Concat(strScenarioEnd, " ", TurnDateLabel(last, WithComma::Yes)));
    column.Add(FormatLocal(strHintTurnRemaining, {now - GameSim->StartTurn + 1, last - now}));
    const bool sudden = player.Victory.VictoryEveryTurn == 1;
    column.Add(GetLocalString(sudden ? "strSuddenDeathON" : "strSuddenDeathOFF"));
}

/// The towns that give victory points to whoever holds them.
void AddTowns(const TLedgerView& ledger, const TFaction& player) {
    constexpr int place = 13, mostTowns = 3;
    TColumn column(ledger.Panel, place);
    column.AddRegionsHeading(GetLocalString("StrLedgerStratTownsControl"));
    const int most = ledger.Panel.Def.GetParam(mostTowns, false);
    if (GameSim->Regions->VPInfos.empty()) GameSim->Regions->UpdateVPInfos();
    int shown = 0;
    for (const TVPRegion& town : GameSim->Regions->VPInfos) {
        if (shown == most) break;
        if (GameSim->Regions->GetItem(town.Region).IsBlocked()) continue;
        column.AddRegion(town.Region, GameSim->Factions->GetFactionByUID(town.HolderUID), NameOfPlace(town.Region),
                         town.VP);
        ++shown;
    }
    column.AddGap();
    if (!column.IsTable() || !IsWonByObjectives()) column.Add(DescribeTownsHeld(player));
}

// --- Options to be signed

enum OptionPlace { FirstOption = 83, OptionName = 90, OptionText, OptionSeal, OptionPicture, OptionPrice };
enum OptionNumber { OptionsPerPage = 26, OptionScale };

struct TOptionPage {
    int Ministry;
    const std::string& Title;
    int& Page;
};

/// An option, and the place whose click takes it.
struct TListedOption {
    int ActorUID, Place;
    TActorPoolRec Option;
};

constexpr bool IsOfTheArmy(int actorUID) {
    return actorUID <= Actor::LastDraft || actorUID == Actor::ExchangePrisoners;
}

/// Those of the ministry come first. Drafts, loans and the like have windows of their own elsewhere.
std::vector<TListedOption> ListOptions(int ministry) {
    const TFaction& player = *GameSim->PlayerFaction;
    std::vector<TListedOption> options;
    const auto addAll = [&](int actorUID) {
        int place = actorUID - Actor::FirstVolunteers;
        for (const int index : player.ListActorPoolIndexes(actorUID))
            options.push_back({actorUID, place++, TFaction::ParseActorPool(player.Economy.ActorPool.TextAt(index))});
    };
    addAll(ministry);
    for (const int actorUID : {ledGameOptVal1, ledGameOptVal2, ledGameOptVal3, ledGameOptVal4, ledGameOptVal5,
                               ledGameOptVal6, ledGameOptVal7, ledGameOptVal8})
        if (Actor::IsComplex(actorUID) && actorUID < Actor::FirstGenericOption &&
            IsOfTheArmy(actorUID) == (ministry == MilitaryOption))
            addAll(actorUID);
    return options;
}

std::string DescribeOption(const TActorPoolRec& option, const std::string& lack) {
    std::string text = GetLocalString(option.ToolString);
    if (const TCosts price = SplitAssets(option.Cost).Price; !AssetsAreEmpty(price))
        text += Concat("\xA7", strCosts, ": ", AssetsToText(price));
    return Concat(text, "\xA7", GetLocalString("strCurrentAssets"), " ",
                  AssetsToText(GameSim->PlayerFaction->GetBalanceAsCosts()), LineBelow(lack));
}

/// Without a UID it can't be clicked.
void AddSignButton(const TPanelView& panel, TPoint place, int uid, bool isOpen) {
    constexpr std::string_view font = Font::Button;
    constexpr TPoint top{0, 8};
    const std::string picture = isOpen && RenderInfos.HoveredUID == uid ? "Ledger_Sign_Over.png" : "Ledger_Sign.png";
    panel.AddPicture(picture, place, uid).Color = isOpen ? colWhite : FaintTint;
    panel.AddText(strUTISignHere, font, place + top + ToMiddleOf(picture, strUTISignHere, font), PanelTextColor);
}

/// Sharp if it was painted for the ledger, and otherwise enlarged.
void AddOptionPicture(const TPanelView& panel, TPoint place, const std::string& imageID, int uid) {
    const auto exists = [](const std::string& name) { return Media && Media->HasImage(name); };
    const std::string usual = exists(imageID) ? imageID : "Option_Plain.png", own = Concat("Ledger_", usual);
    if (exists(own))
        panel.AddPicture(own, place, uid);
    else
        panel.AddPicture(usual, place, uid).Scale = std::max(panel.Def.GetParam(OptionScale, false), NaturalSize);
}

void AddOption(const TPanelView& panel, TPoint place, int entry, const TListedOption& listed) {
    constexpr int textWidth = 244, termsWidth = 300; // beyond the picture
    const TFaction& player = *GameSim->PlayerFaction;
    const TActorPoolRec& option = listed.Option;
    const bool isSigned = player.GetComplexActor(listed.ActorUID, option.SubType).Count != 0;
    const bool isIdle = IsOptionIdle(player, listed.ActorUID, option);
    const std::string lack = DescribeLackFor(player, listed.ActorUID, option);
    const int uid = isIdle ? NoUID : GetSlotUID(PanelSlot::LedgerOption, listed.Place);
    LedgerChoices.OptionTexts.at(entry) = option.SubType;
    panel.AddText(GetLocalString(option.Title), Font::Strong, place + panel.Place(OptionName), InkTitleColor);
    // The first text of a draft or a loan is the news that will tell what it has brought.
    const std::string news = GetLocalString(option.MsgString);
    panel.AddBlock({news.find(Placeholder) == news.npos ? news : GetLocalString(option.ToolString)}, Font::Text,
                   place + panel.Place(OptionText), InkColor, textWidth);
    const auto [price, gain] = DescribeOptionTerms(player, listed.ActorUID, option);
    Lines terms{price, gain};
    std::erase(terms, "");
    panel.AddBlock(terms, Font::SmallBold, place + panel.Place(OptionPrice), InkTitleColor, termsWidth);
    panel.AddPicture("ActiveArea256x64.bmp", place + panel.Place(OptionText), uid);
    AddOptionPicture(panel, place + panel.Place(OptionPicture), option.ImageID, uid);
    constexpr TPoint sealFromButton{0, -13}; // their middles are level
    if (isSigned)
        panel.AddPicture(player.GetSignatureSmallImage(), place + panel.Place(OptionSeal) + sealFromButton, uid);
    else
        AddSignButton(panel, place + panel.Place(OptionSeal), uid, !isIdle && lack.empty());
    if (!isIdle) panel.AddHint(uid, {DescribeOption(option, lack)});
}

void ExportOptionPage(const TLedgerView& ledger, const TOptionPage& page) {
    const TPanelView& panel = ledger.Panel;
    ledger.AddTitle(page.Title);
    ledger.AddPortrait();
    const std::vector<TListedOption> options = ListOptions(page.Ministry);
    const int perPage = std::max(panel.Def.GetParam(OptionsPerPage, false), 1);
    const int pages = CountPages(CountOf(options), perPage);
    if (page.Page < 0 || page.Page >= pages) page.Page = 0;
    if (pages == 1) ledger.AddRemark(GetLocalString("strLedgerSignRemark"));
    ledger.AddPageArrows(page.Page, pages - 1);
    const int first = page.Page * perPage, end = std::min({CountOf(options), TLedgerChoices::Texts, first + perPage});
    // Few of them stand in the middle of the page.
    const int step = panel.Place(FirstOption + 1).X - panel.Place(FirstOption).X;
    const TPoint toMiddle{step * (perPage - (end - first)) / 2, 0};
    for (int entry = first; entry < end; ++entry)
        AddOption(panel, panel.Place(FirstOption + entry - first) + toMiddle, entry, options[entry]);
}

} // namespace

void ExportReplacementPage(const TLedgerView& ledger) {
    const TPanelView& panel = ledger.Panel;
    const TFaction& player = *GameSim->PlayerFaction;
    ledger.AddTitle(strRPLsListTitle);
    const int count = player.CountReplacementEntries(ReplacementList::Current), perPage = panel.Def.BaseCapacity;
    const int pages = CountPages(count, perPage);
    int& page = Screen.Pages.Replacements;
    if (page < 0 || page >= pages) page = 0;
    if (pages == 1) ledger.AddRemark(strRemplToolTip);
    ledger.AddPageArrows(page, pages - 1);
    const TPoint shift = ShiftReplacements(panel, count <= perPage / 2);
    for (int entry = page * perPage; entry < std::min(count, (page + 1) * perPage); ++entry)
        if (const auto place = panel.Row(entry - page * perPage))
            AddReplacements(panel, *place + shift, player.GetReplacementEntry(entry, ReplacementList::Current));
    panel.AddHint(GetSlotUID(PanelSlot::ReplacementSign), {strRemplToolTip});
}

void ExportObjectivesPage(const TLedgerView& ledger) {
    constexpr int place = 15;
    TFaction& player = *GameSim->PlayerFaction;
    TFaction* enemy = player.FindStrongestEnemy(-1);
    if (!enemy || enemy->GetKind() != FactionKind::Major || !player.IsEnemyOf(enemy)) enemy = nullptr;
    ledger.AddTitle(strVPCountTitle);
    ledger.AddPortrait();
    ledger.AddRemark(GetLocalString(GameSim->Scenario.DisplayName));
    TColumn column(ledger.Panel, place);
    if (column.IsTable()) {
        AddToWin(column, player, enemy);
        column.AddGap();
        AddObjectives(column, player);
        AddScore(column, player, enemy);
        column.AddSceneBelow();
    } else {
        if (HasMorale()) AddMorale(column, player, enemy);
        AddObjectives(column, player);
        AddScore(column, player, enemy);
        AddEnd(column, player);
    }
    AddTowns(ledger, player);
}

/// Beside a map of the land both parts of the story stand one below the other; without it each has a page.
void ExportBackgroundPage(const TLedgerView& ledger) {
    enum Number { WrapWidth = 5 };
    constexpr int mapPicture = 14, shortest = 5;
    const TPanelView& panel = ledger.Panel;
    ledger.AddTitle(strLedgerTitleBackground);
    ledger.AddPortrait();
    ledger.AddRemark(GetLocalString(GameSim->Scenario.DisplayName));
    const auto add = [&](const Lines& lines, int place) {
        panel.AddBlock(lines, Font::Story, panel.Place(place), InkColor, panel.GetLineWidth(WrapWidth, Font::Story));
    };
    Lines parts{GetLocalString(GameSim->Scenario.Background1), GetLocalString(GameSim->Scenario.Background2)};
    for (std::string& part : parts)
        if (CountOf(part) <= shortest) part.clear(); // a place holder
    if (!IsIndexOf(mapPicture, panel.Def.StrParams)) {
        add({parts[0]}, LedgerPlace::LeftPage);
        return add({parts[1]}, LedgerPlace::RightPage);
    }
    panel.AddPicture(panel.Def.GetStrParam(mapPicture), LedgerPlace::LeftPage);
    add({parts[0], " ", parts[1]}, LedgerPlace::RightPage);
}

void ExportDraftsPage(const TLedgerView& ledger) {
    ExportOptionPage(ledger, {MilitaryOption, strLedgerTitleDrafts, Screen.Pages.MilitaryOptions});
}

void ExportPoliticsPage(const TLedgerView& ledger) {
    ExportOptionPage(ledger, {VariousOption, strLedgerTitlePolitics, Screen.Pages.VariousOptions});
}
