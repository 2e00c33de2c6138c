// The figures of each map mode, with what stands behind them in their hints.
#include "windows/hud/UGUITopBarUpg.h"

#include "commands/USelection.h"
#include "commands/states/LedgerPages.h"
#include "commands/states/UGameStates.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/economy/UEconomyTypes.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UBarFigures.h"

namespace {

struct TIndicator {
    std::string Label, Hint;
};

/// A heading, and a line for each entry.
TIndicator CountAndList(std::string_view heading, const Lines& entries) {
    std::string hint = GetLocalString(heading);
    for (const std::string& entry : entries) hint += "\xA7" + entry;
    return {std::to_string(entries.size()), hint};
}

// --- The military mode

TIndicator TellSupply(const TFaction& player) {
    return {WriteFigure(player.GetTotalSupplyStock()), GetLocalString("strIcon1MilitaryHint")};
}

TIndicator TellAmmo(const TFaction& player) {
    return {WriteFigure(player.GetTotalAmmoStock()), GetLocalString("strIcon4MilitaryHint")};
}

TIndicator TellRail(const TFaction& player) {
    return {Concat(player.GetFreeRail(), "/", player.GetRailPool()), GetLocalString("strIcon2MilitaryHint")};
}

TIndicator TellShipping(const TFaction& player) {
    return {Concat(player.GetFreeTransport(), "/", player.GetTransportPool()), GetLocalString("strIcon3MilitaryHint")};
}

// --- The economy: farms, mines and industry, and which of them are closed

template <int SubKind>
TIndicator TellWorks(const TFaction& player) {
    const auto all = player.ListStructuresOfSubKind(SubKind, ActiveOrUnbuiltOnly::No);
    const auto working = player.ListStructuresOfSubKind(SubKind, ActiveOrUnbuiltOnly::Yes);
    std::string hint = GetLocalString(Concat("strIcon", SubKind, "EconomyHint"));
    if (all.size() != working.size()) hint += GetLocalString("strEcoMMIHintNotActiveHeader");
    for (const TStructure* structure : all) {
        if (Contains(working, structure)) continue;
        const TRegionDef& region = structure->GetRegion()->GetDef();
        const TArea* area = Areas.GetMidAreaOfRegion(region.UID);
        hint += Concat("\xA7", structure->Name, ", ", region.Name, area ? ", " + area->Name : "");
    }
    const auto closed = all.size() - working.size();
    return {Concat(all.size(), closed ? Concat(" (", closed, ")") : ""), hint};
}

// --- The colonies

TIndicator TellAreas(const TFaction& player, std::string_view heading, int lowest, int highest) {
    Lines names;
    for (const TColonialArea* area : GameSim->Colonies->ColonialAreas)
        if (area->GetOwner() == &player && area->GetStatus() >= lowest && area->GetStatus() <= highest)
            names.push_back(area->Name);
    return CountAndList(heading, names);
}

TIndicator TellInfluence(const TFaction& player) {
    return TellAreas(player, "strColMMIHintInfluencedNumHeader", 0, 0);
}

TIndicator TellRevolts(const TFaction&) {
    constexpr int leastRisk = 40; // hundredths of a percent
    Lines lines;
    for (const TRegion* view : GameSim->PlayerFaction->GetRegionsAtRevoltRisk(leastRisk)) {
        const double risk = GameSim->Colonies->GetRevoltRisk(view->UID) / 100.0;
        lines.push_back(Concat(view->GetDef().Name, " ", FormatFixed(risk, 2), "%"));
    }
    return CountAndList("strColMMIHintRevoltNumHeader", lines);
}

TIndicator TellColonies(const TFaction& player) {
    return TellAreas(player, "strColMMIHintColonyNumHeader", 1, 4);
}

// --- Diplomacy

TIndicator TellWars(const TFaction& player) {
    Lines lines;
    for (const TFaction* enemy : player.GetWarOpponents())
        if (const TDiploObject* war = player.GetWarObject(*enemy))
            lines.push_back(
                FormatLocal(GetLocalString("strDipMMIWar"), {enemy->GetName(), war->GetBalanceFor(player)}));
    return CountAndList("strIcon1DiplomacyHint", lines);
}

TIndicator TellAllies(const TFaction& player) {
    Lines lines;
    for (const TFaction* ally : player.GetMilitaryAllies()) {
        std::string line = GetLocalString("strDipMMIDefTreaty") + " " + ally->GetName();
        for (const TFaction* enemy : ally->GetWarOpponents()) {
            const char* key = player.HasCBAgainst(*enemy) ? "strDipMMIAllyWarCB" : "strDipMMIAllyWar";
            line += " " + FormatLocal(GetLocalString(key), {enemy->GetName()});
        }
        lines.push_back(line);
    }
    return CountAndList("strIcon2DiplomacyHint", lines);
}

TIndicator TellSupport(const TFaction& player) {
    Lines ours, theirs;
    for (const TFaction* faction : player.GetDipSupporters()) ours.push_back(faction->GetName());
    for (const TFaction* faction : *GameSim->Factions)
        if (Contains(faction->GetDipSupporters(), &player)) theirs.push_back(faction->GetName());
    TIndicator told = CountAndList("strIcon3DiplomacyHint", ours);
    if (theirs.empty()) return told;
    const TIndicator others = CountAndList("strDipMMIHintWeSupportNumHeader", theirs);
    return {Concat(told.Label, "/", others.Label), Concat(told.Hint, "\xA7\xA7", others.Hint)};
}

// --- The table

struct TModeRow {
    TGameState State;
    std::string_view Pictures;
    TIndicator (*Tell[3])(const TFaction&);
    std::string_view Words; ///< before the figures, where there is room: one for each place
    /// In a fourth place beside the first, or else behind a bar in the first.
    TIndicator (*TellMore)(const TFaction&) = nullptr;
};

constexpr TModeRow ModeRows[] = {
    {stMilitary, "milit", {TellSupply, TellRail, TellShipping}, "strMilMMIWord", TellAmmo},
    {stEconomy, "indus", {TellWorks<1>, TellWorks<2>, TellWorks<3>}, "strEcoMMIWord"},
    {stColonial, "coloni", {TellInfluence, TellRevolts, TellColonies}, "strColMMIWord"},
    {stDiplomacy, "diplo", {TellWars, TellAllies, TellSupport}, "strDipMMIWord"},
};

constexpr int LeastGap = 4;

/// All of them, or none.
void AddWords(std::span<const TBarFigure> figures, const Lines& words, int room) {
    constexpr int gapWithWords = 8;
    Lines plain;
    for (const TBarFigure& figure : figures) {
        const std::string& word = words[plain.size()];
        plain.push_back(figure.Label->GetCaption());
        const std::string text(Trim(Concat(word, " ", plain.back())));
        figure.Label->Width = std::max(figure.Label->Width, TextWidthByFont(text, figure.Label->FontID) + 1);
        figure.Label->DesignWidth = figure.Label->Width; // on one line
        figure.Label->SetCaption(text);
    }
    if (room - GetWidthOf(figures) >= (CountOf(figures) - 1) * gapWithWords) return;
    for (int i = 0; i < CountOf(figures); ++i) figures[i].Label->SetCaption(plain[i]);
}

/// One after the other with equal gaps, however long each is. The gaps shrink before a figure would leave the bar.
void SetOut(std::span<const TBarFigure> figures, int room) {
    constexpr int widestGap = 18;
    SetOutInRow(figures, std::clamp((room - GetWidthOf(figures)) / (CountOf(figures) - 1), LeastGap, widestGap));
}

void OpenPage(int page) {
    Display().PlaySound("$sndTab");
    SetSelGroup(nullptr);
    GameStates.ToggleLedgerPage(page);
}

} // namespace

TGUITopBarUpg::TGUITopBarUpg() : TGUIWindow("GUITopBarUpg") {
    std::vector<int> places;
    int shown = 0;
    for (int page = 0; auto* button = Find<TZekGraphicButton>(Concat("btnF", page + 1), Missing::Ignore); ++page) {
        places.push_back(button->Left);
        if (!HasLedgerPage(page)) {
            button->SetAllImages("blank");
            continue;
        }
        button->Left = places[shown++];
        button->SetHint(Concat(GetLocalString(Concat("$strGUI_Ledger", page + 1)), " (",
                               TGameStatesHandler::GetFunctionKeyName(page), ")"));
        OnClick(*button, [page] { OpenPage(page); });
    }
}

void TGUITopBarUpg::Fill() {
    if (!inoTopBarGUIExtra || !GameSim->PlayerFaction) return;
    const auto open =
        std::ranges::find_if(ModeRows, [](const TModeRow& row) { return GameStates.IsInState(row.State); });
    const TModeRow& mode = open == std::end(ModeRows) ? ModeRows[0] : *open; // the others have no figures of their own
    std::vector<TBarFigure> figures;
    Lines words;
    const auto show = [&](int place, const TIndicator& told, Missing missing) {
        auto* button = Find<TZekGraphicButton>(Concat("btnMultiModeIndic", place), missing);
        auto* label = Find<TZekLabel>(Concat("lbMMI", place), missing);
        if (!button || !label) return false;
        label->SetCaption(told.Label);
        button->SetAllImages(Concat(mode.Pictures, place, ".png"));
        for (TZekDxComponent* widget : {static_cast<TZekDxComponent*>(button), static_cast<TZekDxComponent*>(label)}) {
            widget->PlainHint = true;
            widget->SetHint(told.Hint);
        }
        figures.push_back({button, label});
        words.push_back(GetLocalString(Concat(mode.Words, place)));
        return true;
    };
    for (std::string_view part : {"btnMultiModeIndic4", "lbMMI4"})
        if (auto* widget = Find(part, Missing::Ignore)) widget->Show(mode.TellMore);
    for (int place = 1; place <= 3; ++place) {
        if (!show(place, mode.Tell[place - 1](*GameSim->PlayerFaction), Missing::Report)) return;
        if (place > 1 || !mode.TellMore) continue;
        const TIndicator more = mode.TellMore(*GameSim->PlayerFaction);
        if (show(4, more, Missing::Ignore)) continue;
        figures[0].Label->SetCaption(Concat(figures[0].Label->GetCaption(), "/", more.Label));
    }
    constexpr int rim = 12;
    Root->FitPicture(); // which is as wide as the screen has room for
    const int room = Root->Width - rim - figures.front().Sign->Left;
    DrawTogether(figures);
    AddWords(figures, words, room);
    SetOut(figures, room);
}
