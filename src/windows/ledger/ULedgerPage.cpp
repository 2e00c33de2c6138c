// What all pages of the ledger share.
#include "windows/ledger/ULedgerPage.h"

#include "commands/UClickSounds.h"
#include "commands/forces/UNextForce.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UPalette.h"
#include "factions/politics/UGameActors.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UOptionTerms.h"
#include "windows/ledger/UOptionSwitch.h"

namespace {

/// Tables write the word of a head into a label, which stands like the cells below.
const TZekLabel* FindWordOf(const TZekDxComponent& head, const TZekMainForm& form) {
    const auto isWithin = [](int place, int start, int length) { return place >= start && place < start + length; };
    for (const TZekDxComponent* widget : form.GetWidgets())
        if (const auto* label = dynamic_cast<const TZekLabel*>(widget);
            label && isWithin(label->Left, head.Left, head.Width) && isWithin(label->Top, head.Top, head.Height))
            return label;
    return nullptr;
}

struct TSpan {
    int Left = 0, Right = 0;
};

/// Buttons write their word in their middle. Where there is none, as in heads with a sign, the middle is given.
TSpan FindSpanOfWord(const TZekDxComponent& head, const TZekMainForm& form) {
    const auto inMiddle = [](int left, int width, int word) {
        return TSpan{left + (width - word) / 2, left + (width + word) / 2};
    };
    if (const TZekLabel* label = FindWordOf(head, form)) {
        const int width = TextWidthByFont(label->GetCaption(), label->FontID);
        if (label->Alignment == TAlignment::Center) return inMiddle(label->Left, label->Width, width);
        const int left = label->Left + (label->Alignment == TAlignment::Right ? label->Width - width : 0);
        return {left, left + width};
    }
    const auto* button = dynamic_cast<const TZekGraphicButton*>(&head);
    return inMiddle(head.Left, head.Width, button ? TextWidthByFont(button->GetCaption(), Font::Head) : 0);
}

/// Beside the word of a head, or above it where the column is too narrow.
TPoint PlaceMark(const TZekDxComponent& head, const TZekMainForm& form, int size) {
    constexpr int gap = 4;
    const TSpan word = FindSpanOfWord(head, form);
    const int middle = head.Top + (head.Height - size) / 2, before = word.Left - gap - size, after = word.Right + gap;
    if (word.Left < word.Right && after + size <= head.Left + head.Width) return {after, middle};
    if (word.Left < word.Right && before >= head.Left) return {before, middle};
    return {(word.Left + word.Right - size) / 2, head.Top + 1};
}

} // namespace

TLedgerPage::TLedgerPage(std::string_view form) : TGUIWindow(form) {
    TZekComponentManager::SetupLedgerTabs(form);
}

void TLedgerPage::MarkHead(const TZekDxComponent* head, bool ascending) const {
    auto* mark = Find<TZekImage>("imgSort", Missing::Ignore);
    if (!mark) return;
    mark->Show(head != nullptr);
    if (!head) return;
    mark->SetImage(ascending ? "Sorted_Up.png" : "Sorted_Down.png");
    const TPoint place = PlaceMark(*head, *Root, mark->Width);
    mark->Left = place.X;
    mark->Top = place.Y;
}

void TLedgerPage::BindArrows(std::string_view back, std::string_view on, int& first) {
    for (const auto& [button, step] : {std::pair(back, -1), std::pair(on, 1)})
        OnChoice(button, [&first, step = step] { first += step; });
}

void TLedgerPage::FillOptionRow(int actorUID, const TOptionRow& row) {
    const TFaction& player = *GameSim->PlayerFaction;
    const std::vector<int> entries = player.ListActorPoolIndexes(actorUID);
    const std::vector<TZekGraphicButton*> places = FindFamily<TZekGraphicButton>(row.Buttons);
    const int last = std::max(CountOf(entries) - CountOf(places), 0);
    FirstOption = std::clamp(FirstOption, 0, last);
    for (const std::string_view heading : {"lbOptions", "lbOptionsRemark"})
        if (auto* label = Find(heading, Missing::Ignore)) label->Show(!entries.empty());
    SetVisible(row.Back, FirstOption > 0);
    SetVisible(row.On, FirstOption < last);
    int entry = FirstOption, place = 0;
    for (TZekGraphicButton* button : places) {
        auto* name = Find<TZekLabel>(Concat("lbOption", ++place), Missing::Ignore);
        Clear(*button);
        if (name) Clear(*name);
        if (entry >= CountOf(entries)) continue;
        const TActorPoolRec option = TFaction::ParseActorPool(player.Economy.ActorPool.TextAt(entries[entry++]));
        const bool isTaken = player.GetComplexActor(actorUID, option.SubType).Count > 0;
        button->SetAllImages(GetSwitchedPicture(option.ImageID, isTaken));
        if (name) name->SetCaption(GetLocalString(option.Title));
        const std::string lack = DescribeLackFor(player, actorUID, option);
        button->SetTint(lack.empty() ? colWhite : FaintTint);
        button->SetHint(
            Concat(JoinTexts({option.Title, option.MsgString, option.ToolString}, "\xA7"), LineBelow(lack)));
        OnClick(*button, [actorUID, option] { SwitchOption(actorUID, option); });
    }
}

void TLedgerPage::GoTo(int regionUID, int groupUID) const {
    PlayTick();
    GameStates.Show(Root->GameState, false);
    if (RegionDefs.IsRegion(regionUID)) GameStates.ShowOnMap(*RegionDefs.Get(regionUID));
    if (TGroup* group = GameSim->PlayerFaction->GetGroupByUID(groupUID)) GoToForce(group);
}

int TLedgerPage::GetNetwork(const TRegionCmn& region) {
    return region.HasBrokenRailway() ? region.TransportLvl - Transport::Destroyed : region.TransportLvl;
}

std::vector<TFaction*> TLedgerPage::FindOtherNations() {
    constexpr int mostOfEachKind = 8;
    using Relation = TFactions::Relation;
    TDoubleList ranked;
    // The last finds those that are hostile without being at war.
    for (const Relation relation : {Relation::Enemy, Relation::Ally, Relation::Neutral, Relation::Any})
        GameSim->Factions->FindStrongests(ranked, relation, *GameSim->PlayerFaction, StrengthKind::All, mostOfEachKind);
    std::vector<TFaction*> nations;
    for (const auto& [index, power] : ranked)
        if (TFaction* nation = GameSim->Factions->Get(index); nation != GameSim->PlayerFaction)
            nations.push_back(nation);
    // Who has lost all his forces is still in the game.
    for (TFaction* nation : *GameSim->Factions)
        if (nation != GameSim->PlayerFaction && !nation->IsRebelOrNeutral() && nation->OwnsAnyRegion() &&
            !Contains(nations, nation))
            nations.push_back(nation);
    return nations;
}

std::string TLedgerPage::DescribeRelations(const TFaction& nation) {
    if (&nation == GameSim->PlayerFaction) return nation.GetName();
    return Concat(nation.GetName(), ", ", GetLocalString("strGUIObj_Relations"), " ",
                  GameSim->PlayerFaction->GetRelationship(nation));
}
