// Showing the choices and recording the answer, which the host reads from the player's orders.
#include "windows/messages/UGUIMultiChoiceWin.h"

#include "commands/UScreen.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/nation/UShortfall.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "presentation/parts/UOptionTerms.h"
#include "settings/UInterfaceSettings.h"
#include "windows/ledger/UOptionSwitch.h"

namespace {

constexpr int Places = 4, FewestChoices = 2, ChoicesInRow = 2;
/// What the form keeps: the pictures of an answer that is not given.
constexpr int OpenAnswerStored = 1;

constexpr std::string_view AnswerParts[] = {"imgChoiceBg", "btnChoice", "lbChoice", "lbChoicePrice", "lbChoiceHint"};

/// Where the widgets take their texts and pictures from.
enum Slot { TitleSlot = 735, PictureSlot, BackSlot, CaptionSlot = 741, AnswerSlot = 745 };

} // namespace

void TGUIMultiChoiceWin::Init() {
    StandBesideMinimap();
}

void TGUIMultiChoiceWin::Open(int actorUID, std::string_view pool) {
    ActorUID = actorUID;
    Pool = pool;
    if (GameStates.IsInState(stMultiChEvt))
        Update();
    else
        GameStates.Show(stMultiChEvt, true);
}

void TGUIMultiChoiceWin::OnOpen() {
    const TGameEvent* message = Screen.Selection.Message;
    const bool isOfMessage = message && message->SubType == MessageType::MultipleChoice;
    if (Pool.empty() && (isOfMessage || !LedgerChoices.Asked.Name.empty())) {
        const TAskedOption asked = GetAskedOption();
        ActorUID = asked.ActorUID;
        Pool = asked.Name;
    }
    Update();
}

void TGUIMultiChoiceWin::OnClose() {
    Reset();
    Pool.clear();
}

void TGUIMultiChoiceWin::Fill() {
    TFaction& player = *GameSim->PlayerFaction;
    const TActorPoolRec options = player.GetActorPool(ActorUID, Pool);
    if (Pool.empty() || options.MaxChoices < FewestChoices) return GameStates.Show(stMultiChEvt, false);
    Dataset[TitleSlot] = GetOptionText(options.Title);
    Dataset[PictureSlot] = HasText(options.SParam1) ? options.SParam1 : options.ImageID;
    if (!HasText(Dataset[PictureSlot])) Dataset[PictureSlot] = "Event-img_CMN_NoImage1.png";
    SetHint("imgPhotoEvent", GetOptionText(options.ToolString));
    LayOut(options.MaxChoices <= ChoicesInRow);
    PlaceThird(options.MaxChoices == ChoicesInRow + 1);
    ShowPicture();
    ShowStory(GetOptionText(options.MsgString));
    Root->BackImage = options.MaxChoices > ChoicesInRow ? "GUIMultiChoiceWin_Back.png" : "MultiChoice_Back_low.png";
    const int chosen = player.GetComplexActor(ActorUID, Pool).Count;
    for (int choice = 0; choice < Places; ++choice)
        FillChoice(choice, choice < options.MaxChoices ? &options : nullptr, chosen);
    FoldFirstRow();
}

/// Below what its answers bring there is no more room than a gap.
void TGUIMultiChoiceWin::FoldFirstRow() const {
    constexpr int gap = 14, fade = 24;
    int end = 0, endOfRow = 0;
    for (int choice = 1; choice <= ChoicesInRow; ++choice)
        if (auto* hint = Find<TZekLabel>(Concat("lbChoiceHint", choice))) {
            end = std::max(end, hint->Top + hint->GetTextHeight() + gap);
            endOfRow = hint->Top + hint->Height;
        }
    Root->FitPicture();
    Root->SetFold({end, std::max(endOfRow - end, 0), fade});
}

/// Beside two answers there is room for a picture that is half as large again.
void TGUIMultiChoiceWin::LayOut(bool large) {
    constexpr int wider = 130, higher = 90;
    auto* picture = Find<TZekImage>("imgPhotoEvent");
    auto* story = Find<TZekLabel>("tzMultiChoiceText");
    if (large == IsLarge || !picture || !story) return;
    IsLarge = large;
    const int sign = large ? 1 : -1;
    picture->Width += sign * wider;
    picture->Height += sign * higher;
    story->Left += sign * wider;
    story->Width -= sign * wider;
    story->DesignWidth = story->Width;
    story->Height += sign * higher;
    for (int choice = 1; choice <= Places; ++choice)
        for (std::string_view family : AnswerParts)
            if (auto* widget = Find(Concat(family, choice))) widget->Top += sign * higher;
}

/// The last of three stands below the middle of the others.
void TGUIMultiChoiceWin::PlaceThird(bool isLast) const {
    const auto *first = Find("btnChoice1"), *second = Find("btnChoice2"), *third = Find("btnChoice3");
    if (!first || !second || !third) return;
    const int shift = (isLast ? (first->Left + second->Left) / 2 : first->Left) - third->Left;
    for (std::string_view family : AnswerParts)
        if (auto* widget = Find(Concat(family, 3))) widget->Left += shift;
}

/// Enlarged only where the game has none that is as large.
void TGUIMultiChoiceWin::ShowPicture() {
    constexpr int enlarged = 150;
    auto* picture = Find<TZekImage>("imgPhotoEvent");
    if (!picture) return;
    const std::string large = "Large_" + Dataset[PictureSlot];
    const bool hasLarge = IsLarge && Display().ImageSize(large);
    if (hasLarge) Dataset[PictureSlot] = large;
    picture->ScalePercent = IsLarge && !hasLarge ? enlarged : 0;
}

/// In large letters, if there is room for them.
void TGUIMultiChoiceWin::ShowStory(std::string_view text) {
    auto* label = Find<TZekLabel>("tzMultiChoiceText");
    if (!label) return;
    if (StoryFontID.empty()) StoryFontID = label->FontID;
    label->FontID = StoryFontID;
    label->HasParagraphs = true;
    label->SetCaption(text);
    if (label->GetTextHeight() > label->Height) label->FontID = Font::Large;
}

void TGUIMultiChoiceWin::FillChoice(int choice, const TActorPoolRec* options, int chosen) {
    const std::string seal = GameSim->PlayerFaction->GetSignatureSmallImage();
    const bool isSealed = choice + 1 == chosen && Display().ImageSize(seal);
    Dataset[BackSlot + choice] = options ? "MCChoiceBg.png" : "";
    Dataset[CaptionSlot + choice] = options ? GetOptionText(options->TextChoice[choice]) : "";
    Dataset[AnswerSlot + choice] = !options ? "" : isSealed ? seal : Root->GetStorageValue(OpenAnswerStored);
    const std::string hint = options ? GetOptionText(options->ToolChoice[choice]) : "";
    const std::string lack = options ? DescribeLackForAnswer(ActorUID, Pool, choice + 1) : "";
    const bool warns = choice + 1 == chosen && !lack.empty();
    const std::string price = options ? DescribeAnswerTerms(*GameSim->PlayerFaction, ActorUID, Pool, choice + 1) : "";
    SetText(Concat("lbChoicePrice", choice + 1), price);
    SetText(Concat("lbChoiceHint", choice + 1), warns ? lack : hint);
    auto* below = Find<TZekLabel>(Concat("lbChoicePrice", choice + 1));
    if (auto* label = Find<TZekLabel>(Concat("lbChoiceHint", choice + 1)); label && below) {
        below->FontColor = lack.empty() ? InkColor : InkWarningColor;
        label->FontColor = warns ? InkWarningColor : InkColor;
        const int bottom = label->Top + label->Height;
        label->Top = below->Top + (price.empty() ? 0 : below->Height);
        label->Height = bottom - label->Top;
    }
    for (std::string_view family : {"btnChoice", "imgChoiceBg"}) {
        auto* widget = Find(Concat(family, choice + 1), Missing::Ignore);
        if (!widget) continue;
        widget->Show(options != nullptr);
        widget->SetHint(hint);
        widget->OnClick = nullptr;
        if (options) OnClick(*widget, [this, choice] { Choose(choice + 1); });
    }
}

void TGUIMultiChoiceWin::Choose(int choice) {
    ChooseAnswer({ActorUID, Pool}, choice);
    Update();
}
