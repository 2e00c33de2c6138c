// A message and its "{Event}" block; the log and its generic messages.
#include "factions/messages/UGameEvent.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/files/UBlockText.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr std::string_view BlockTag = "Event";
constexpr int SavedValues = 33;

/// The saved values, in their order.
auto SavedInts(auto& event) {
    return std::array{&event.UID,        &event.Importance,      &event.SubType,    &event.RegionUID, &event.Value4,
                      &event.FactionUID, &event.OtherFactionUID, &event.Turn,       &event.Value3,    &event.Day,
                      &event.Value1,     &event.DisplayKind,     &event.SoundIndex, &event.Value2,    &event.Spare};
}

auto SavedTexts(auto& event) {
    auto& spare = event.SpareTexts;
    return std::array{&event.Title,  &event.Body, &event.Name1, &event.Name2, &event.Name3, &spare[0],
                      &spare[1],     &spare[2],   &event.Arg1,  &event.Arg2,  &event.Arg3,  &event.Arg4,
                      &event.Detail, &spare[3],   &spare[4],    &spare[5],    &spare[6],    &spare[7]};
}

} // namespace

// --- A message

TGameEvent::TGameEvent(int subType, int factionUID, const TGameEventStruc& fields)
    : UID(NoUID), Importance(fields.Importance), SubType(subType), RegionUID(fields.RegionUID), FactionUID(factionUID),
      OtherFactionUID(fields.OtherFactionUID), Turn(fields.Turn), Day(fields.Day), Value1(fields.Value1),
      Value2(fields.Value2), Value3(fields.Value3), Value4(fields.Value4), DisplayKind(fields.DisplayKind),
      SoundIndex(fields.SoundIndex), Title(fields.Title), Body(fields.Body), Name1(fields.Name1), Name2(fields.Name2),
      Name3(fields.Name3), Arg1(fields.Arg1), Arg2(fields.Arg2), Arg3(fields.Arg3), Arg4(fields.Arg4),
      Detail(fields.Detail) {}

void TGameEvent::Serialize(TBlockWriter& out) const {
    out.Begin(BlockTag);
    for (const int* number : SavedInts(*this)) out.Line(*number);
    for (const std::string* text : SavedTexts(*this)) out.Line(*text);
    out.End(BlockTag);
}

bool TGameEvent::UnSerialize(LineSpan block) {
    constexpr const char* operation = "TGameEvent.UnSerialize";
    constexpr const char* naming = "Game Event (UID, SubType, Title):";
    if (block.size() > 1 && block.size() != SavedValues + 2) {
        LogMsg({operation, naming, UID, SubType, Title, "Wrong nb of records in container data", "found:", block.size(),
                "expected:", SavedValues},
               Error);
        return false;
    }
    if (!CheckBlockTags(block, BlockTag, {operation, naming, UID, SubType, Title})) return false;

    auto line = block.begin();
    for (int* number : SavedInts(*this)) *number = StrToIntDef(*++line, 0);
    for (std::string* text : SavedTexts(*this)) *text = Trim(*++line);
    MakeGameUID(UID);
    return true;
}

void TGameEvent::ShowAsPage(std::string_view story) {
    DisplayKind = MessageDisplay::PopUp;
    Body = story;
}

TGameEvent::TReinforcements TGameEvent::GetRenforcementList() const {
    if (SubType != MessageType::Reinforcements) {
        LogMsg({"TGameEvent.GetRenforcementList", "Event is not a reinforcement event"}, Error);
        return {};
    }

    TReinforcements list;
    const std::vector<std::string_view> entries = SplitFields(Arg1, Placeholder);
    for (std::string_view entry : entries) {
        ::Fields fields(entry);
        list.Fields.push_back(Concat(fields.NextInt()));
        while (!fields.AtEnd()) list.Fields.emplace_back(fields.Next());
    }
    list.Fields.resize(entries.size() + CountFields(Arg1));
    for (const std::string& field : list.Fields) list.UnitCount += CountChar(field, '&');
    return list;
}

int TGameEvent::GetRegionX() const {
    const TRegionDef* region = RegionUID == NoUID ? nullptr : RegionDefs.Get(RegionUID);
    return region ? region->XC : -1;
}

int TGameEvent::GetRegionY() const {
    const TRegionDef* region = RegionUID == NoUID ? nullptr : RegionDefs.Get(RegionUID);
    return region ? region->YC : -1;
}

// --- The log

TGameEvent* TGameEvents::Post(int subType, const TGameEventStruc& fields, AtTop top) {
    return Insert(top == AtTop::Yes ? 0 : Count(), std::make_unique<TGameEvent>(subType, OwnerFactionUID, fields));
}

void TGameEvents::MoveLastTo(int position) {
    if (Count() < 2 || position < 0) return;
    std::unique_ptr<TGameEvent> last = ExtractAt(Count() - 1);
    Insert(std::min(position, Count() - 1), std::move(last));
}

TGameEvent* TGameEvents::AddMessage(std::string_view title, int regionUID, MessageCategory category,
                                    const TMessageArgs& args) {
    const bool known = category >= MessageCategory::Combat && category <= MessageCategory::Politics;
    return Post(MessageType::Generic + (known ? static_cast<int>(category) : 0), {.RegionUID = regionUID,
                                                                                  .Title = title,
                                                                                  .Arg1 = args[0],
                                                                                  .Arg2 = args[1],
                                                                                  .Arg3 = args[2],
                                                                                  .Arg4 = args[3],
                                                                                  .Detail = title});
}

void TGameEvents::AddMessageToAll(std::string_view title, int regionUID, MessageCategory category,
                                  const TMessageArgs& args) {
    AddMessageToAllBut(title, regionUID, category, args, nullptr);
}

void TGameEvents::AddMessageToAllBut(std::string_view title, int regionUID, MessageCategory category,
                                     const TMessageArgs& args, const TFaction* skipped, const TFaction* alsoSkipped,
                                     AtTop top) {
    for (TFaction* faction : *GameSim->Factions) {
        if (faction == skipped || faction == alsoSkipped) continue;
        faction->Events->AddMessage(title, regionUID, category, args);
        if (top == AtTop::Yes) faction->Events->MoveLastTo(0);
    }
}
