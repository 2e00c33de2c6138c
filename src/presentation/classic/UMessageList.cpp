// The classic list of the turn's messages, with a button for each category.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr std::string_view Categories[] = {"event", "combat", "move", "renfort", "control", "various"};

void AddCategories(TListThings& list, TFrontEndElt& panel) {
    const auto counts = CountMessages();
    for (int category = 0; category < CountOf(Categories); ++category) {
        const int uid = GetSlotUID(PanelSlot::MessageFilter, category);
        const bool isChosen = GetListedCategory() == category;
        TPoint place{Unset, Unset};
        panel.Layout->GetVariousCoo(category, place.X, place.Y);
        if (place.X == Unset) continue;
        panel.AddImage(Concat("msg-", Categories[category],
                              counts[category] == 0 ? "_no-msg"
                              : isChosen            ? "_on"
                                                    : "_off",
                              ".bmp"),
                       place.X, place.Y, {.HasEvent = true, .UID = uid});
        if (RenderInfos.HoveredUID == uid)
            ShowDelayedToolTip(list, {GetCategoryHint(isChosen ? AllMessages : category)}, false);
    }
}

bool CanBeOpened(const TGameEvent& message) {
    return message.DisplayKind == MessageDisplay::PopUp;
}

/// Kept with the message, since it is measured letter by letter.
void Shorten(TGameEvent& message, int room) {
    const std::string text = message.GetDisplayText();
    const bool isSmall = TextWidthByFont(text, Font::Text) > room;
    message.ShortText = ShortenSentence(text, isSmall ? Font::Small : Font::Text, room);
    message.ShortTextFont = isSmall;
}

/// What the row shows in full is not told twice.
void ShowHint(TListThings& list, const TGameEvent& message) {
    const std::string text = message.GetDisplayText();
    Lines hint{text == message.ShortText ? "" : text, TellMore(message),
               CanBeOpened(message) ? GetLocalString("strDoubleClickToRead") : ""};
    std::erase(hint, "");
    if (!hint.empty()) ShowDelayedToolTip(list, hint, false);
}

void AddRow(TListThings& list, const TFrontEndElt& panel, const TFrontEndDef& def, int slot, int row) {
    constexpr int margin = 10, top = 4, signWidth = 28;
    const std::vector<int>& shown = Screen.Messages.ShownMessages;
    TGameEvent& message = *FindPlayersMessage(shown[row]);
    if (message.ShortText.empty()) Shorten(message, def.GetParam(0) - (CanBeOpened(message) ? signWidth : 0));
    const TCoo& place = panel.GetCooElt(slot);
    const int uid = GetSlotUID(PanelSlot::MessageRow, row);
    TGameElt& line = AddPanelRow(list, panel, place, uid, def.GetStrParam(0), EltType::Message);
    line.AddFormattedText(message.ShortText, message.ShortTextFont == 0 ? Font::Text : Font::Small, margin, top,
                          CanBeOpened(message) ? InkWarningColor : colBlack, {});
    if (RenderInfos.HoveredUID == uid) ShowHint(list, message);
    if (!CanBeOpened(message)) return;
    const int sign = GetSlotUID(PanelSlot::MessageText, row), width = Media ? Media->GetImageWidth(line.Picture) : 0;
    line.AddImage("Ledger_On.png", width - signWidth, 0, {.HasEvent = true, .UID = sign});
    if (RenderInfos.HoveredUID == sign) ShowDelayedToolTip(list, {GetLocalString("strReadMessage")}, false);
}

/// The button of a category without news isn't lit, so the line names it.
void AddLineForNoNews(TFrontEndElt& panel) {
    constexpr int margin = 10, top = 4;
    const int category = GetListedCategory();
    const std::string text = category == AllMessages
                                 ? GetLocalString("strMsgNone")
                                 : FormatLocal(GetLocalString("strMsgNoneOf"), {GetCategoryTitle(category)});
    const TCoo& place = panel.GetCooElt(0);
    panel.AddText(text, Font::Text, place.X + margin, place.Y + top, MutedColor);
}

} // namespace

void ExportMessageList(TListThings& list) {
    TFrontEndDef* def = FrontEnds.GetFED("MESSAGES", false);
    TFrontEndElt* panel = def && def->Visible ? FrontEnds.GetFEEByUID(def->UID, true) : nullptr;
    if (!panel || inoUseNewMsgWindows || IsHosting() || !GameSim->PlayerFaction) return;
    std::vector<int>& shown = Screen.Messages.ShownMessages;
    shown = ListMessages(GetListedCategory());
    // What can be opened stands first, or it would be missed below the fold.
    std::stable_partition(shown.begin(), shown.end(),
                          [](int index) { return CanBeOpened(*FindPlayersMessage(index)); });
    AddCategories(list, *panel);
    if (shown.empty()) AddLineForNoNews(*panel);
    const int first = StartList(*def, CountOf(shown));
    for (int slot = 0; slot < def->Capacity && first + slot < def->ItemCount; ++slot)
        AddRow(list, *panel, *def, slot, first + slot);
}
