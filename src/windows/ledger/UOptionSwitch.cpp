// Switching an option that a nation may take.
#include "windows/ledger/UOptionSwitch.h"

#include "commands/UClickSounds.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UDisplay.h"
#include "windows/messages/UGUIMultiChoiceWin.h"

void SwitchOption(int actorUID, const TActorPoolRec& option) {
    if (actorUID < Actor::FirstGenericOption) { // drafts and loans stay in force for a time
        ClickLedgerOption(actorUID - Actor::FirstVolunteers);
    } else if (option.MaxChoices >= 2) {
        if (auto* choices = Window<TGUIMultiChoiceWin>) {
            choices->Open(actorUID, option.SubType);
        } else { // the classic panel shows them
            GameStates.Show(stMultiChEvt, true);
            LedgerChoices.Asked = {actorUID, option.SubType};
        }
        PlayTick();
    } else {
        SwitchNamedOption(actorUID, option.SubType);
    }
}

std::string GetSwitchedPicture(std::string_view picture, bool on) {
    constexpr std::string_view extension = ".png", marked = "_ON";
    std::string_view stem = picture;
    if (stem.ends_with(extension)) stem.remove_suffix(extension.size());
    if (stem.ends_with(marked)) stem.remove_suffix(marked.size());
    return Concat(stem, on ? "_ON" : "_OFF", extension);
}

std::string GetOptionText(std::string_view key) {
    return HasText(key) ? GetLocalString(key) : "";
}

std::string JoinTexts(std::initializer_list<std::string_view> keys, std::string_view separator) {
    Lines texts;
    for (const std::string_view key : keys)
        if (std::string text = GetOptionText(key); !text.empty()) texts.push_back(std::move(text));
    return Join(texts, separator);
}
