// One block of UIDs for each kind of place.
#include "commands/UPanelSlots.h"

#include "foundation/lists/UUIDs.h"

namespace {

struct TSlots {
    PanelSlot Kind;
    int Count;
    int FirstUID = NoUID;
};

// clang-format off
TSlots Slots[] = {
    {PanelSlot::MessageRow, 4096},
    {PanelSlot::MessageText, 4096},
    {PanelSlot::SavedGame, 512},
    {PanelSlot::YesNoValidate, 1},
    {PanelSlot::StringEditValidate, 1},
    {PanelSlot::Capital, 1},
    {PanelSlot::ColonialMode, 1},
    {PanelSlot::SeaTradeBox, 1},
    {PanelSlot::CapitalMark, 4096},
    {PanelSlot::ListRow, 512},
    {PanelSlot::StructureSwitch, 512},
    {PanelSlot::StructureUpgrade, 512},
    {PanelSlot::StructureAltUpgrade, 512},
    {PanelSlot::BuildFilter, 7},
    {PanelSlot::Resource, 1024},
    {PanelSlot::MoveLeg, 256},
    {PanelSlot::DecisionMark, 32},
    {PanelSlot::LedgerPicker, 4},
    {PanelSlot::EventChoice, 5},
    {PanelSlot::LedgerReplacement, 255},
    {PanelSlot::LedgerInvestment, 50},
    {PanelSlot::LedgerLoyalty, 50},
    {PanelSlot::LedgerOption, 100},
    {PanelSlot::RegionMark, 16},
    {PanelSlot::RegionSight, 256},
    {PanelSlot::ReplayButton, 7},
    {PanelSlot::ReplayBattle, 64},
    {PanelSlot::MessageFilter, 6},
    {PanelSlot::UnitName, 256},
    {PanelSlot::NationRank, 1},
    {PanelSlot::NationalAsset, 24},
    {PanelSlot::TurnDate, 1},
    {PanelSlot::UnitSign, 256},
    {PanelSlot::AbilityIcon, 768},
    {PanelSlot::StackPosture, 4},
    {PanelSlot::StackROE, 4},
    {PanelSlot::StackStatus, 8},
    {PanelSlot::SpecialOrder, 40},
    {PanelSlot::SpecialOrderPage, 3},
    {PanelSlot::OptionRow, 14},
    {PanelSlot::RecruitFilter, 12},
    {PanelSlot::RecruitNation, 32},
    {PanelSlot::LedgerTab, 32},
    {PanelSlot::UnitColumn, 16},
    {PanelSlot::UnitFilterButton, 24},
    {PanelSlot::GroupColumn, 9},
    {PanelSlot::GroupFilterButton, 11},
    {PanelSlot::ListSwitch, 2},
    {PanelSlot::PageArrow, 2},
    {PanelSlot::ReportMark, 256},
    {PanelSlot::ModelMark, 32},
    {PanelSlot::EventRegion, 64},
    {PanelSlot::CreditLogo, 7},
    {PanelSlot::ReplacementSign, 1},
};
// clang-format on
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
