// The buttons that open the list of messages.
#include "windows/hud/UGUIMsgBar.h"

#include "commands/UMessageCategories.h"
#include "foundation/display/UDisplay.h"
#include "windows/hud/UGUIMsgCat.h"

void TGUIMsgBar::Init() {
    for (int category = 0; category < MessageCategories; ++category) {
        for (const std::string_view part : CategoryParts) {
            const std::string widget = Concat(part, category + 1);
            SetHint(widget, GetCategoryHint(category));
            OnClick(widget, [category] {
                Display().PlaySound("$sndGUIObjSmallClick");
                if (auto* list = Window<TGUIMsgCat>) list->OpenCategory(category);
            });
        }
    }
}

void TGUIMsgBar::Fill() {
    const auto counts = CountMessages();
    for (int category = 0; category < MessageCategories; ++category)
        SetText(Concat("btnNumMsg", category + 1), std::to_string(std::min(counts[category], 99)));
}
