// The buttons that open the list of messages.
#include "windows/messages/UGUIMsgBar.h"

#include "commands/UClickSounds.h"
#include "commands/messages/UMessageCategories.h"
#include "windows/messages/UGUIMsgCat.h"

void TGUIMsgBar::Init() {
    for (int category = 0; category < MessageCategories; ++category) {
        const std::string button = Concat("btnMsgCat", category + 1);
        for (const std::string& part : {button, Concat("btnNumMsg", category + 1)})
            SetHint(part, GetCategoryHint(category));
        OnClick(button, [category] {
            PlaySoftTick();
            if (auto* list = Window<TGUIMsgCat>) list->OpenCategory(category);
        });
    }
    OnClick("btnOpen", [] {
        PlaySoftTick();
        if (auto* list = Window<TGUIMsgCat>) list->OpenCategory(AllMessages);
    });
}

void TGUIMsgBar::Fill() {
    const auto counts = CountMessages();
    for (int category = 0; category < MessageCategories; ++category) {
        // None is open while the bar shows.
        if (auto* button = Find<TZekGraphicButton>(Concat("btnMsgCat", category + 1))) button->Checked = false;
        SetText(Concat("btnNumMsg", category + 1), std::to_string(std::min(counts[category], 99)));
    }
}
