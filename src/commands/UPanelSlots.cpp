// One block of UIDs for each kind of place.
#include "commands/UPanelSlots.h"

#include "foundation/lists/UUIDs.h"

namespace {

struct TSlots {
    PanelSlot Kind;
    int Count;
    int FirstUID = NoUID;
};

TSlots Slots[] = {
    {PanelSlot::MessageRow, 256},          {PanelSlot::YesNoValidate, 1},
    {PanelSlot::StringEditValidate, 1},    {PanelSlot::Capital, 1},
    {PanelSlot::ColonialMode, 1},          {PanelSlot::SeaTradeBox, 1},
    {PanelSlot::CapitalMark, 1},           {PanelSlot::ListRow, 512},
    {PanelSlot::StructureSwitch, 512},     {PanelSlot::StructureUpgrade, 512},
    {PanelSlot::StructureAltUpgrade, 512}, {PanelSlot::BuildFilter, 7},
    {PanelSlot::Resource, 1024},           {PanelSlot::MoveLeg, 256},
    {PanelSlot::DecisionMark, 32},         {PanelSlot::LedgerPicker, 4},
    {PanelSlot::EventChoice, 5},           {PanelSlot::LedgerReplacement, 255},
    {PanelSlot::LedgerInvestment, 50},     {PanelSlot::LedgerLoyalty, 50},
    {PanelSlot::LedgerOption, 100},        {PanelSlot::RegionMark, 16},
    {PanelSlot::ReplayButton, 7},          {PanelSlot::ReplayBattle, 64},
    {PanelSlot::MessageFilter, 6},
};
static_assert(std::size(Slots) == std::size_t(PanelSlot::Kinds));

const TSlots& SlotsOf(PanelSlot kind) {
    TSlots& slots = *std::ranges::find(Slots, kind, &TSlots::Kind);
    if (slots.FirstUID == NoUID) {
        slots.FirstUID = MakeSystemUID();
        for (int made = 1; made < slots.Count; ++made) MakeSystemUID();
    }
    return slots;
}

} // namespace

int GetSlotUID(PanelSlot kind, int index) {
    const TSlots& slots = SlotsOf(kind);
    return index >= 0 && index < slots.Count ? slots.FirstUID + index : NoUID;
}

int IndexOfSlot(PanelSlot kind, int uid) {
    const TSlots& slots = SlotsOf(kind);
    const int index = uid - slots.FirstUID;
    return uid >= 0 && index >= 0 && index < slots.Count ? index : -1;
}

void ForgetSlots() {
    for (TSlots& slots : Slots) slots.FirstUID = NoUID;
}
