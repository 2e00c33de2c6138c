// Filling the page of the selected message, on the writing paper of the player's nation.
#include "windows/messages/UGUIMsgDetail.h"

#include "commands/UScreen.h"
#include "factions/messages/UArrivals.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"
#include "presentation/parts/UEventPage.h"

namespace {

std::string GetPicture(const TGameEvent& message) {
    const std::string own = GetPagePicture(message);
    const bool hasOwn = HasText(own) && Display().ImageSize(own);
    return hasOwn ? own : Concat("Event-img_CMN_NoImage", message.GetImportance(), ".png");
}

/// Some messages are a line of news only, which is their title then; reinforcements bring a list.
std::string GetBody(const TGameEvent& message) {
    if (message.SubType != MessageType::Reinforcements) return GetPageStory(message);
    constexpr int mostLines = 12;
    Lines lines;
    for (const TArrival& arrival : ListArrivals(message))
        lines.push_back(Concat(arrival.Unit ? "   " : "", arrival.Name));
    if (CountOf(lines) > mostLines) {
        lines.resize(mostLines);
        lines.push_back("...");
    }
    return Join(lines, "\xA7");
}

} // namespace

TGUIMsgDetail::TGUIMsgDetail() : TGUIWindow("GUIMsgDetail") {
    if (const auto* text = Find<TZekLabel>("lbText")) RoomForText = text->Height;
}

void TGUIMsgDetail::Init() {
    constexpr int noShadow = 0;
    StandBesideMinimap(noShadow);
}

void TGUIMsgDetail::Fill() {
    const TGameEvent* message = Screen.Selection.Message;
    if (!message) return;
    const TFaction& player = *GameSim->PlayerFaction;
    const std::string paper = player.GetEventBackImage();
    if (!paper.empty())
        Root->BackImage = paper;
    else
        LogMsg({"TGUIMsgDetail.Update", player.GetName(), "doesn't have an EventBackImg"},
               FullDebug ? Error : Reporting);
    SetImage("imgPicture", GetPicture(*message));
    SetText("lbTitle", GetPageTitle(*message));
    SetText("lbDate", TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes));
    if (auto* story = Find<TZekLabel>("lbText")) {
        story->HasParagraphs = message->SubType != MessageType::Reinforcements;
        story->Height = RoomForText; // the page before may have had less
    }
    SetText("lbText", GetBody(*message));
    FitPaper();
}

/// A few lines stand beside the middle of the picture, and the paper ends below whatever reaches further down.
void TGUIMsgDetail::FitPaper() const {
    const auto* picture = Find<TZekImage>("imgPicture");
    auto* text = Find<TZekLabel>("lbText");
    if (!picture || !text) return;
    const int height = text->GetTextHeight(), pictureEnd = picture->Top + picture->Height;
    const bool isShort = height < picture->Height;
    text->Layout = isShort ? TLayout::Center : TLayout::Top;
    text->Height = isShort ? pictureEnd - text->Top : RoomForText;
    enum Storage { PaperEnd = 1 }; // where the ornament at its foot begins
    constexpr int gap = 24, fade = 48;
    const int end = std::max(pictureEnd, text->Top + height) + gap;
    Root->FitPicture();
    Root->SetFold({end, std::max(Root->GetStorageInt(PaperEnd) - end, 0), fade});
}
