// The frame of an event: its start, its two sections and its end.
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "script/UEventStates.h"
#include "script/UKeywords.h"
#include "script/conditions/UConditions.h"
#include "world/views/URegion.h"

namespace {

using TEventMessage = TScriptEngine::TEvent::TEventMessage;

namespace Param {
enum : int { Title, Occurs, DisplayType, FlavorText, ImageID, RegionFocus, SoundID, Count };
}
constexpr int TitleOnly = 1, WithFlavorText = 2;

int NumberOrNone(std::string_view text) {
    return text == NullText ? -1 : ReadNumber(ResolveAliases(text));
}

TEventMessage ReadMessage(const TCall& call) {
    TEventMessage message{std::string(call.Text(Param::Title)),
                          std::string(EmptyIfNull(call.Text(Param::FlavorText))),
                          ResolveAliases(EmptyIfNull(call.Text(Param::ImageID))),
                          call.Int(Param::DisplayType),
                          NumberOrNone(call.Text(Param::RegionFocus)),
                          NumberOrNone(call.Text(Param::SoundID)),
                          call.Engine.CurFaction == nullptr};
    if (message.FlavorText.empty() && message.DisplayType == WithFlavorText) message.DisplayType = TitleOnly;
    return message;
}

void FocusOn(TScriptEngine& engine, int region) {
    engine.RegionList.clear();
    engine.SubUnitList.clear();
    if (engine.CurFaction && region != NoUID) {
        engine.SetCurRegion(engine.CurFaction->Regions->Fetch(region));
        if (engine.CurRegion) engine.RegionList.push_back(region);
    } else if (!engine.SubScript) {
        engine.SetCurRegion(nullptr);
    }
}

void StartEvent(TCall& call) {
    auto& event = call.Engine.Event;
    call.Check(call.Count() == Param::Count,
               {"=> Start event command, erroneous number of params, found:", call.Count(),
                "need: 7. Format is StartEvent GUIDTitle|Occurs|DisplayType|FlavorText|ImageID|RegionFocus|SoundID. "
                "Use NULL for FlavorText, ImageID, RegionFocus, SoundID as null values"});
    call.Check(event.Name.empty(),
               {"=> Start event command, there is already an event being parsed:", event.Name, "continuing on it."});
    if (call.Failed()) return;

    const TEventMessage message = ReadMessage(call);
    event = {};
    event.Name = message.Title;
    event.Occurs = call.Int(Param::Occurs);
    if (message.DisplayType != NoMessage) event.Message = message;
    call.Engine.ActionsRun = false;
    FocusOn(call.Engine, message.RegionFocus);

    call.Report({"Started processing event:", event.Name});
    if (const TEventState* count = GameSim->EventStates->FindByName(event.Name))
        call.Report({"Event already referenced, current occurences", count->Occurences,
                     "Max allowed:", count->MaxOccurs, count->IsAsleep() ? "  >>Sleeping<<" : "  <<Active>>"});
    else
        call.Report({"This event is not yet referenced, base number of allowed occurences", event.Occurs});
}

void CheckEventOccurs(TCall& call) {
    auto& event = call.Engine.Event;
    event.Count = GameSim->EventStates->FindByName(event.Name);
    if (!event.Count) event.Count = GameSim->EventStates->Add({event.Name, 0, event.Occurs});
    if (!event.Count->IsAsleep()) return;
    event.State = CondState::Failed;
    call.Report({"Too many occurences for event", event.Name, "further processing aborted."});
}

void BeginConditions(TCall& call) {
    auto& event = call.Engine.Event;
    if (!call.Check(!event.InActions, {"=> Conditions command, the Actions block is already being parsed."})) return;
    event.InConditions = true;
    event.State = CondState::Satisfied;
    CheckEventOccurs(call);
}

void PostMessage(const TEventMessage& message, const TFaction* selected) {
    if (message.DisplayType == NoMessage || message.RegionFocus == NoUID) return;
    if (message.Broadcast || selected)
        PostScriptMessage({message.Title, message.FlavorText, message.ImageID, message.DisplayType, message.RegionFocus,
                           message.SoundID},
                          message.Broadcast ? nullptr : selected);
}

void BeginActions(TCall& call) {
    auto& event = call.Engine.Event;
    if (event.State == CondState::Failed) return;
    if (!event.Count) CheckEventOccurs(call);
    call.Engine.ResetCreation(ClearSelection::No);
    if (event.State == CondState::Failed) return;

    event.InConditions = false;
    event.InActions = call.Engine.ActionsRun = true;
    event.State = CondState::None;
    PostMessage(event.Message, call.Engine.CurFaction);
    call.Report({"Entering triggered actions for event", event.Name});
}

void EndEvent(TCall& call) {
    auto& event = call.Engine.Event;
    if (call.Count() > 0) call.Report({"=> Notice: End event command, you don't need to name the ended event."});
    if (!call.Check(!event.Name.empty(), {"=> End event command, no event was being parsed."})) return;

    TEventState* count = event.State == CondState::Failed ? nullptr : event.Count;
    constexpr int endless = TEventState::Endless;
    if (count && !(count->MaxOccurs == endless && count->Occurences >= endless) &&
        count->Occurences < std::numeric_limits<int>::max())
        ++count->Occurences;
    call.Report({"Finished processing event:", event.Name});
    call.Report({std::string(30, '-')});
    event = {};
}

constexpr TKeyword Keywords[] = {
    {"StartEvent", Anywhere, StartEvent},
    {"Conditions", InEvent, BeginConditions},
    {"Actions", InEvent, BeginActions},
    {"EndEvent", Anywhere, EndEvent},
    {"ResetSelUnit", InEvent, [](TCall& call) { call.Engine.CurUnit = nullptr; }},
};

} // namespace

std::span<const TKeyword> EventsKeywords() {
    return Keywords;
}
