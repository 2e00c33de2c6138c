// Listing games, and showing the chosen one.
#include "windows/menus/UGameChooser.h"

#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "commands/game/UUnsavedOrders.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "platform/Clock.h"
#include "presentation/parts/UEventPicture.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

#include <ranges>

namespace {

/// Storage values of the form.
constexpr int RowsValue = 1, FactionsPerSideValue = 2, FlagPrefixValue = 3, SidesValue = 7, GoalsInHintValue = 8;
constexpr int RowsPerStep = 3;
constexpr int ShortestGoal = 11, ShortestPortrait = 31; ///< shorter texts are only placeholders

struct TKind {
    std::string_view Button, Name;
};

constexpr TKind KindButtons[] = {{"btnAllFiles", "$strGUINS_FilterAll"},
                                 {"btnTutorials", "$strGUINS_FilterTutorials"},
                                 {"btnScenarios", "$strGUINS_FilterScenarios"},
                                 {"btnCampaigns", "$strGUINS_FilterCampaigns"}};

GameKinds KindOf(int button) {
    return GameKinds(-1 - button);
}

/// Of the button that opens the list of kinds ("Filter"), or of a line of that list ("Kind").
void SetKindLooks(TZekGraphicButton& button, std::string_view family, GameKinds kinds) {
    const int number = -static_cast<int>(kinds);
    const auto picture = [&](std::string_view look) { return Concat("NewGame_Files", family, look, number, ".png"); };
    button.SetDefaultImage(picture("OFF"));
    button.SetOverImage(picture("HL"));
    button.SetDownImage(picture("ON"));
    button.SetCaption(GetLocalString(KindButtons[number - 1].Name));
}

std::vector<const TFactionDef*> FindFactions(std::string_view tags) {
    std::vector<const TFactionDef*> found;
    for (std::string_view tag : Fields(tags, '|', Collapse::No)) found.push_back(FactionDefs.GetByTag(tag));
    return found;
}

} // namespace

void TGameChooser::Init() {
    BindScrolling(RowsPerStep);
    OnClick("btnGO", [this] { Accept(); });
    for (int index = 0; index < CountOf(KindButtons); ++index) {
        auto* button = Find<TZekGraphicButton>(KindButtons[index].Button);
        if (!button) continue;
        SetKindLooks(*button, "Kind", KindOf(index));
        OnClick(*button, [this, index] { ChooseKinds(KindOf(index)); });
    }
    OnClick("btnTypeScen", [this] {
        PlaySoftTick();
        const auto* first = Find<TZekGraphicButton>(KindButtons[0].Button);
        const bool isOpen = first && !first->IsShownDisabled();
        LockMenus(true);
        if (!isOpen) ShowKinds(true);
    });
}

void TGameChooser::Accept() {
    const auto* start = Find<TZekGraphicButton>("btnGO");
    if (start && start->IsShownDisabled()) return;
    PlaySoftTick();
    LockMenus(true);
    if (GetChosen() && MayStart()) Start();
}

bool TGameChooser::CloseMenu() {
    const bool wasOpen = IsMenuOpen;
    LockMenus(true);
    return wasOpen;
}

bool TGameChooser::IsSecondClick(int entry) {
    const std::int64_t before = std::exchange(ClickTime, platform::Milliseconds());
    const bool isSecond = entry == ClickedEntry && ClickTime - before <= DoubleClickTime;
    ClickedEntry = isSecond ? -1 : entry;
    return isSecond;
}

bool TGameChooser::MayStart() const {
    return MayLeaveGame();
}

void TGameChooser::OnOpen() {
    InitOnce();
    LockMenus(true);
    if (auto* button = Find<TZekGraphicButton>("btnTypeScen")) SetKindLooks(*button, "Filter", Kinds);
    ListGames();
    const auto suggested = std::ranges::find_if(Choices, [this](const TChoice& choice) { return IsSuggested(choice); });
    Choose(suggested == Choices.end() ? 0 : int(suggested - Choices.begin()));
    Root->SetScrollPos(Chosen < Root->GetStorageInt(RowsValue) ? 0 : Chosen);
    Update();
}

void TGameChooser::Choose(int entry) {
    Chosen = entry;
    Side = GetChosen() && GetChosen()->Fault.empty() ? FindSide(*GetChosen()) : nullptr;
}

/// A tutorial is for one side: nobody has to choose it.
const TFactionDef* TGameChooser::FindSide(const TChoice& choice) const {
    if (!choice.Infos.Tutorial) return nullptr;
    const std::vector<const TFactionDef*> factions = FindFactions(choice.Infos.Side1);
    return factions.size() == 1 ? factions.front() : nullptr;
}

void TGameChooser::OnClose() {
    TGUIWindow::OnClose();
    Kinds = GameKinds::All;
}

void TGameChooser::StartIfReady() {
    if (Side && MayStart()) Start();
}

void TGameChooser::LockMenus(bool locked) {
    if (locked) ShowKinds(false);
}

/// They drop down below their button.
void TGameChooser::ShowKinds(bool shown) {
    for (const TKind& kind : KindButtons) Unlock(kind.Button, shown);
}

void TGameChooser::Unlock(std::string_view name, bool unlocked) {
    auto* button = Find<TZekGraphicButton>(name, Missing::Ignore);
    if (!button) return;
    IsMenuOpen = unlocked;
    unlocked ? button->ShowNormal() : button->ShowDisabled();
    button->Show(unlocked);
}

void TGameChooser::ChooseKinds(GameKinds kinds) {
    PlaySoftTick();
    Kinds = kinds;
    OnOpen();
}

bool TGameChooser::IsOfKind(LineSpan lines) const {
    switch (Kinds) {
    case GameKinds::Tutorials: return TGameSim::IsTutorialLines(lines);
    case GameKinds::Scenarios: return TGameSim::IsShortScenarioLines(lines) && !TGameSim::IsTutorialLines(lines);
    case GameKinds::Campaigns: return TGameSim::IsLongScenarioLines(lines) && !TGameSim::IsTutorialLines(lines);
    default: return true;
    }
}

void TGameChooser::TellWhyNotOpened(std::string_view name) {
    ShowFault(FormatLocal(GetLocalString("$strGUINS_Unreadable"), {name}));
}

void TGameChooser::ListGames() {
    TBusyCursor cursor(curLoad);
    Choices.clear();
    for (const std::string& path : FindGames()) {
        const TTextLines lines = ReadGameFile(path);
        if (std::string fault = FindFault(path, lines); !fault.empty())
            Choices.push_back({path, {}, std::move(fault)});
        else if (IsListed(path, lines) && IsOfKind(lines))
            Choices.push_back({path, TGameSim::ReadScenInfosFromLines(lines), {}});
    }
    SortGames(Choices);
}

void TGameChooser::Fill() {
    FillRows(Root->GetStorageInt(RowsValue), CountOf(Choices),
             [this](int row, int entry) { ShowCard(row + 1, entry); });
    SetVisible("sbRows", CountOf(Choices) > Root->GetStorageInt(RowsValue));
    ShowDetails();
}

void TGameChooser::ShowCard(int row, int entry) {
    auto* card = Find<TZekGraphicButton>(Concat("btnFile", row));
    if (!card) return;
    Clear(*card);
    const std::string stars = Concat("imgDiff", row), label = Concat("lbFile", row);
    SetVisible(stars, false);
    SetText(label, "");
    if (entry < 0) return;

    const TChoice& choice = Choices[entry];
    const bool isChosen = entry == Chosen;
    const auto orPlain = [](const std::string& image, const char* plain) { return image.empty() ? plain : image; };
    const std::string normal = orPlain(choice.Infos.NormalImage, "Scenario_Off.png"),
                      pressed = orPlain(choice.Infos.PressedImage, "Scenario_On.png");
    card->SetDefaultImage(isChosen ? pressed : normal);
    card->SetDisabledImage(normal);
    card->SetOverImage(orPlain(choice.Infos.HighlightedImage, "Scenario_Over.png"));
    card->SetDownImage(pressed);
    card->PlainHint = true;
    card->SetHint(GetCardHint(choice, entry + 1));
    OnClick(*card, [this, entry] {
        if (IsSecondClick(entry)) return Accept();
        PlaySoftTick();
        LockMenus(true);
        Choose(entry);
        Update();
        OnChosen(Choices[entry]);
    });
    SetVisible(stars, choice.Infos.Difficulty > 0);
    if (choice.Infos.Difficulty > 0) SetImage(stars, Concat("NewGame_difficulty_", choice.Infos.Difficulty, ".png"));
    SetText(label, GetCardTitle(choice));
    card->Word = Find<TZekLabel>(label);
}

void TGameChooser::ShowDetails() {
    const TChoice* choice = GetChosen();
    const bool isFaulty = choice && !choice->Fault.empty();
    SetText("lbScenChoosen", isFaulty ? TitleOfGame(choice->Path, choice->Infos)
                             : choice ? choice->Infos.DisplayName
                                      : GetLocalString(Choices.empty() ? "strGUINS_NoGames" : "strGUINS_ChooseGame"));
    SetText("lbDuration", choice ? GetDuration(*choice) : "");
    SetText("lbDesc", isFaulty ? choice->Fault : choice ? choice->Infos.Description : GetAdvice());
    if (isFaulty) choice = nullptr;
    SetImage("imgScene", GetLandscapeOfCard(choice ? choice->Infos.NormalImage : ""));
    SetText("lbVictoryConditions", "");
    SetVisible("lbSelectSide", choice);
    if (auto* start = Find<TZekGraphicButton>("btnGO")) choice&& Side ? start->ShowNormal() : start->ShowDisabled();

    for (int side = 1; side <= std::max(2, Root->GetStorageInt(SidesValue)); ++side) {
        if (auto* portrait = Find(Concat("btnSide", side))) Clear(*portrait);
        SetText(Concat("lbSide", side), "");
        for (int slot = 2; slot <= Root->GetStorageInt(FactionsPerSideValue); ++slot)
            if (auto* flag = Find(Concat("btnSide", side, "Fac", slot), Missing::Ignore)) Clear(*flag);
    }
    if (choice) ShowSides(*choice);
}

/// A lone side stands at the edge of the sheet, where the second would.
void TGameChooser::PlaceFirstSide(bool isAlone) {
    const auto *first = Find("btnSide1"), *second = Find("btnSide2");
    if (!first || !second) return;
    const int wanted = isAlone ? second->Left - first->Left + FirstSideMoved : 0;
    const int shift = wanted - std::exchange(FirstSideMoved, wanted);
    const auto move = [&](const std::string& name) {
        if (auto* widget = Find(name, Missing::Ignore)) widget->Left += shift;
    };
    for (const char* name : {"btnSide1", "lbSide1", "btnOrders1"}) move(name);
    for (int slot = 2; slot <= Root->GetStorageInt(FactionsPerSideValue); ++slot) move(Concat("btnSide1Fac", slot));
}

void TGameChooser::ShowSides(const TChoice& choice) {
    PlaceFirstSide(choice.Infos.Tutorial);
    SetText("lbSelectSide", Side ? Side->Name : GetLocalString("$strGUINS_SelectSide"));
    const std::string* sides[] = {&choice.Infos.Side1, &choice.Infos.Side2};
    int chosenSide = 1;
    for (int side = 1; side <= (choice.Infos.Tutorial ? 1 : 2); ++side) {
        std::vector<const TFactionDef*> factions = FindFactions(*sides[side - 1]);
        for (int slot = 1; slot <= std::min(CountOf(factions), Root->GetStorageInt(FactionsPerSideValue)); ++slot) {
            const TFactionDef* faction = factions[slot - 1];
            if (!faction) continue;
            const std::string portrait = Concat("btnSide", side);
            ShowSideButton(slot == 1 ? portrait : Concat(portrait, "Fac", slot), choice, side, *faction, slot == 1);
            if (faction == Side) chosenSide = side;
        }
        std::erase(factions, nullptr);
        ShowSide(choice, side, factions);
    }
    if (!StrToBool1(Root->GetStorageValue(GoalsInHintValue)))
        SetText("lbVictoryConditions", !Side             ? GetLocalString("strGUINS_ReadSide")
                                       : chosenSide == 1 ? choice.Infos.Side1Goals
                                                         : choice.Infos.Side2Goals);
}

void TGameChooser::ShowSideButton(const std::string& name, const TChoice& choice, int side, const TFactionDef& faction,
                                  bool isPortrait) {
    auto* button = Find<TZekGraphicButton>(name);
    if (!button) return;
    std::string hint = faction.Name;
    if (isPortrait) {
        const auto picture = [&](std::string_view look) {
            return Concat("NewGame_Portrait_", faction.DisplayTag, "_", look, ".png");
        };
        button->SetDefaultImage(picture(&faction == Side ? "HL" : "OFF"));
        button->SetOverImage(picture("HL"));
        button->SetDownImage(picture("ON"));
        button->SetDisabledImage(picture("DIS"));
        if (auto* label = Find<TZekLabel>(Concat("lbSide", side))) {
            label->SetCaption(ShortenName(faction.Name, label->FontID, label->Width));
            button->Word = label;
        }
        const std::string& goals = side == 1 ? choice.Infos.Side1Goals : choice.Infos.Side2Goals;
        hint += "\xA7\xA7";
        if (StrToBool1(Root->GetStorageValue(GoalsInHintValue)) && CountOf(goals) >= ShortestGoal)
            hint += "\xA7" + goals;
        if (CountOf(faction.Text) >= ShortestPortrait) hint += "\xA7" + faction.Text;
    } else {
        button->SetAllImages(Concat(Root->GetStorageValue(FlagPrefixValue), faction.DisplayTag, ".png"));
    }
    button->PlainHint = true;
    button->SetHint(hint);
    OnClick(*button, [this, &faction] {
        PlaySoftTick();
        LockMenus(true);
        Side = &faction;
        Update();
    });
}
