// A place gets its UID when it is first asked for, so that a list can have any length.
#include "commands/UPanelSlots.h"

#include "commands/UScreen.h"
#include "foundation/lists/UUIDs.h"

#include <map>
#include <unordered_map>

namespace {

using TPlace = std::pair<PanelSlot, int>; ///< its kind and its index there

std::map<TPlace, int> UIDs;
std::unordered_map<int, TPlace> Places; ///< by UID

} // namespace

int GetSlotUID(PanelSlot kind, int index) {
    if (index < 0) return NoUID;
    const auto [place, isNew] = UIDs.try_emplace({kind, index}, NoUID);
    if (isNew) {
        place->second = MakeSystemUID();
        Places.emplace(place->second, place->first);
    }
    return place->second;
}

int IndexOfSlot(PanelSlot kind, int uid) {
    const auto place = Places.find(uid);
    return place != Places.end() && place->second.first == kind ? place->second.second : -1;
}

void ForgetSlots() {
    UIDs.clear();
    Places.clear();
}

bool IsGroupTab(std::string_view picture) {
    constexpr std::string_view Tabs[] = {"GroupTab.png",        "GroupTabOn.png",     "GroupTab_Army.png",
                                         "GroupTab_ArmyOn.png", "GroupTab_Corps.png", "GroupTab_CorpsOn.png"};
    return Contains(Tabs, picture);
}

bool IsLeftClick() {
    return Screen.Mouse.Button == 0;
}
