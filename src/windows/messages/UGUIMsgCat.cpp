// Filling the list of messages: a row has a sign, and a text that names regions and nations in colour.
#include "windows/messages/UGUIMsgCat.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "drawing/UHintCard.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UMarkup.h"

namespace {

/// What the form keeps.
enum Storage { RowsStored = 1, PlainInk = 4, ImportantInk, RegionInk };

constexpr int RowsPerStep = 3;

const TRegionDef* FindRegionOf(const TGameEvent& message) {
    return RegionDefs.IsRegion(message.RegionUID) ? RegionDefs.Get(message.RegionUID) : nullptr;
}

/// Titles of events have no full stop; in the list they stand among sentences.
std::string EndSentence(std::string text) {
    constexpr std::string_view quotes = "\"\x93\x94", ends = ".!?:\x85\xA7";
    const std::size_t last = text.find_last_not_of(quotes);
    return last == text.npos || Contains(ends, text[last]) ? text : text + ".";
}

std::string DescribeClick(const TGameEvent& message) {
    const bool opens = message.DisplayKind == MessageDisplay::PopUp;
    if (opens && message.SubType == MessageType::LeaderPromotable) return GetLocalString("strGUIMsgPromote");
    if (const TRegionDef* region = FindRegionOf(message))
        return FormatLocal(GetLocalString("strGUIMsgCenter"), {region->Name});
    return GetLocalString(opens ? "strGUIMsgDetails" : "strGUIMsgNoCenter");
}

const TFaction* FindFactionByName(std::string_view name) {
    if (name.empty()) return nullptr;
    for (const TFaction* faction : *GameSim->Factions)
        if (SameText(faction->GetName(), name)) return faction;
    return nullptr;
}

} // namespace

TGUIMsgCat::TGUIMsgCat() : TGUIWindow("GUIMsgCat") {
    BindScrolling(RowsPerStep);
}

void TGUIMsgCat::Init() {
    for (int category = 0; category < MessageCategories; ++category) {
        const std::string button = Concat("btnMsgCat", category + 1);
        for (const std::string& part : {button, Concat("btnNumMsg", category + 1)})
            SetHint(part, GetCategoryHint(category));
        OnClick(button, [this, category] {
            PlaySoftTick();
            SetFilter(Filter == category ? AllMessages : category);
            Update();
        });
    }
    OnClick("btnClose", [] { GameStates.CloseMessageList(); });
}

void TGUIMsgCat::SetFilter(int category) {
    Filter = category;
    ListedTurn = GameSim->CurrentTurn;
    Root->SetScrollPos(0);
}

void TGUIMsgCat::OpenCategory(int category) {
    SetFilter(category);
    GameStates.MsgCatKeptClosed = false;
    GameStates.Show(stGUIMsgCat, true);
}

void TGUIMsgCat::Fill() {
    if (ListedTurn != GameSim->CurrentTurn) SetFilter(AllMessages); // what is new stands first
    Screen.Messages.ShownMessages = ListMessages(Filter);
    ListLines();
    FillRows(Root->GetStorageInt(RowsStored), CountOf(MessageLines),
             [&](int row, int line) { line >= 0 ? FillRow(row + 1, line) : ClearRow(row + 1); });
    if (MessageLines.empty()) SetText("lbMsg1", GetLocalString("strMsgNone"));
    FillCategories();
}

void TGUIMsgCat::ListLines() {
    MessageLines.clear();
    const auto* label = Find<TZekLabel>("lbMsg1");
    const std::vector<int>& shown = Screen.Messages.ShownMessages;
    for (int entry = 0; label && entry < CountOf(shown); ++entry) {
        const std::string text = EndSentence(RemoveChar(FindPlayersMessage(shown[entry])->GetDisplayText(), '@'));
        bool isFirst = true;
        for (std::string& line : WrapSentence(text, label->FontID, label->DesignWidth))
            MessageLines.push_back({entry, std::exchange(isFirst, false), std::move(line)});
    }
}

void TGUIMsgCat::FillCategories() {
    const auto counts = CountMessages();
    for (int category = 0; category < MessageCategories; ++category) {
        if (auto* button = Find<TZekGraphicButton>(Concat("btnMsgCat", category + 1)))
            button->Checked = category == Filter;
        SetText(Concat("btnNumMsg", category + 1), std::to_string(std::min(counts[category], 99)));
    }
    SetText("lbTitle", GetCategoryTitle(Filter));
}

void TGUIMsgCat::ClearRow(int row) const {
    if (auto* sign = Find<TZekImage>(Concat("btnMsg", row))) Clear(*sign);
    if (auto* text = Find<TZekLabel>(Concat("lbMsg", row))) {
        Clear(*text);
        text->FontColor = StrToRGBA(Root->GetStorageValue(PlainInk));
    }
    if (auto* line = Find<TZekGraphicButton>(Concat("imgLineMsg", row))) {
        line->OnClick = nullptr;
        line->SetHint("");
        line->ShowDisabled();
    }
}

void TGUIMsgCat::FillRow(int row, int line) {
    const auto& [entry, isFirst, text] = MessageLines[line];
    const std::vector<int>& listed = Screen.Messages.ShownMessages;
    const int index = listed[entry];
    const TGameEvent& message = *FindPlayersMessage(index);
    const std::string more = TellMore(message);
    const std::string hint = Concat(more, more.empty() ? "" : "\xA7\xA7", DescribeClick(message));
    if (auto* sign = Find<TZekImage>(Concat("btnMsg", row))) {
        Clear(*sign);
        if (isFirst) sign->SetImage(Concat("MessageFiltersPanel_", MessageCategoryLabel(GetCategory(message)), ".png"));
        sign->PlainHint = true;
        sign->SetHint(hint);
        OnClick(*sign, [this, index] { ClickMessage(index); });
    }

    if (auto* label = Find<TZekLabel>(Concat("lbMsg", row))) {
        const bool isImportant = message.DisplayKind == MessageDisplay::PopUp && !IsTableOfTurn(message);
        label->FontColor = StrToRGBA(Root->GetStorageValue(isImportant ? ImportantInk : PlainInk));
        label->SetCaption(ColorNames(message, text, label->FontColor));
    }
    if (auto* button = Find<TZekGraphicButton>(Concat("imgLineMsg", row))) {
        button->PlainHint = true;
        button->SetHint(Concat(entry + 1, "/", listed.size(), "\xA7", hint));
        button->ShowNormal();
        OnClick(*button, [this, index] { ClickMessage(index); });
    }
}

/// The first time that each is named.
std::string TGUIMsgCat::ColorNames(const TGameEvent& message, std::string text, TColor ink) const {
    const TColor regionInk = StrToRGBA(Root->GetStorageValue(RegionInk));
    if (const TRegionDef* region = FindRegionOf(message)) text = ColorizeSubstring(text, region->Name, regionInk, ink);

    std::vector<const TFaction*> named = {GameSim->Factions->GetFactionByUID(message.FactionUID),
                                          GameSim->Factions->GetFactionByUID(message.OtherFactionUID)};
    for (const std::string* argument : {&message.Arg1, &message.Arg2, &message.Arg3, &message.Arg4})
        named.push_back(FindFactionByName(*argument));
    for (std::size_t i = 0; i < named.size(); ++i)
        if (named[i] && std::find(named.begin(), named.begin() + i, named[i]) == named.begin() + i)
            text = ColorizeSubstring(text, named[i]->GetName(), InkOnPaper(named[i]->GetColor1()), ink);
    return text;
}

void TGUIMsgCat::ClickMessage(int index) {
    TGameEvent* message = FindPlayersMessage(index);
    if (!message) return;
    PlaySoftTick();
    CentreOnMessage(*message);
    KeepLesson(*message);
    const TGameEvent* read = std::exchange(Screen.Selection.Message, message);
    // The page of another message makes way. A second click closes that of this one.
    while (read != message && CloseMessage()) continue;
    if (message->DisplayKind == MessageDisplay::PopUp) OpenMessage(*message);
}
