// How an event speaks to the players, and how it changes the counts of other events.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "script/UActionParams.h"
#include "script/UAmounts.h"
#include "script/UEventStates.h"
#include "script/UKeywords.h"
#include "world/views/URegion.h"

namespace {

int FocusOf(const TCall& call) {
    return call.Engine.CurRegion ? call.Region().UID : NoUID;
}

std::string WithRegionName(const TCall& call, std::string_view title) {
    return FormatLocal(title, {call.Engine.CurRegion ? call.Region().GetName() : ""});
}

void GenMsg(TCall& call) {
    auto& message = call.Engine.Event.Message;
    if (!call.Engine.CurFaction && !message.Broadcast)
        return call.Report({"[WARNING] GenMsg: No Selected Faction and not a broadcast, exiting."});
    const int focus = message.RegionFocus = FocusOf(call);
    if (call.Engine.MsgNeedRegion && focus == NoUID)
        return call.Report({"[WARNING] Message generation ignored, no focus region and flag MsgNeedRegion set to ON."});
    const int displayType = std::exchange(message.DisplayType, NoMessage);
    if (displayType == NoMessage) return;

    PostScriptMessage(
        {WithRegionName(call, message.Title), message.FlavorText, message.ImageID, displayType, focus, message.SoundID},
        message.Broadcast ? nullptr : call.Engine.CurFaction);
    if (!message.Broadcast)
        call.Report({"Flavor Message Generated:", message.Title,
                     focus == NoUID ? "no focus region" : Concat("Region ", focus, ' ', call.Region().GetName())});
}

void GenTextMsg(TCall& call) {
    const TFaction* reader = call.Engine.CurFaction;
    if (reader && reader->GetDef().FactionTag == FactionTag::Common) reader = nullptr;
    if (!reader) call.Report({"GenTextMsg: This is a broadcast."});
    if (call.Count() < 5)
        return call.Error(
            {"=> GenTextMsg need 5 params: Title, DisplayType, FlavorText, ImageID, SoundID ;[ForcedMsgCat]"});
    PostScriptMessage({.Title = WithRegionName(call, GetLocalString(call.Text(0))),
                       .Body = call.Text(2),
                       .Picture = call.Text(3),
                       .DisplayKind = call.Int(1),
                       .RegionUID = FocusOf(call),
                       .SoundIndex = call.Text(4) == NullText ? -1 : call.Int(4),
                       .Importance = call.Count() > 5 ? call.Int(5) : -1},
                      reader);
    call.Report({reader ? "GenTextMsg Message Generated:" : "GenTextMsg Message Broadcasted:", call.Text(0)});
}

void GenMCEvent(TCall& call) {
    if (call.Count() != 2) return call.Error({"=> GenMCEvent need 2 params: Title, EventID"});
    if (!call.Engine.CurFaction) return call.Error({"[Warning] GenMCEvent: No Selected Faction"});
    call.Faction().Events->MakeMultipleChoiceEvent(call.Text(0), call.Text(1));
    call.Report({"MC Event linked to message panel", call.Text(0), call.Text(1)});
}

template <TGameEvent* (TGameEvents::*make)(const TPopUpMessage&)>
void PopUp(TCall& call) {
    if (!call.Engine.CurFaction) return call.Error({"[Warning]", Concat(call.Keyword, ':'), "No Selected Faction"});
    if (call.Count() != 6)
        return call.Error(
            {"=>", call.Keyword, "need 6 params: Title, DisplayType, Verbosity, FlavorText, ImageID, SoundID"});
    (*call.Faction().Events.*make)({.Title = call.Text(0),
                                    .DisplayType = call.Text(1),
                                    .Flavour = call.Text(3),
                                    .Picture = call.Text(4),
                                    .SoundIndex = call.Int(5),
                                    .Top = AtTop::Yes});
    call.Report({call.Keyword, "Message Generated:", call.Text(0)});
}

template <Accumulate add>
void SetOccurrences(TCall& call) {
    const std::string_view verb = add == Accumulate::Yes ? "Change" : "Set";
    if (call.Count() != 3)
        return call.Error({"=>", verb, "Event Occurs command, erroneous number of params", call.Count(),
                           "you need 3:", call.Keyword, Concat("<Name>;MaxOccurs/CuOccurs;<", verb, "Amount>")});
    TEventState* state = GameSim->EventStates->FindByName(call.Text(0));
    if (!state) return call.Report({"[Warning] Event", call.Text(0), "not yet referenced"});
    int& count = SameText(call.Text(1), "CUOCCURS") ? state->Occurences : state->MaxOccurs;
    count = Plus(add == Accumulate::Yes ? count : 0, call.Int(2));
    call.Report({verb, "Event Occurs command:", call.Text(0), "Max Occurences:", state->MaxOccurs,
                 "Current Occurences:", state->Occurences});
}

constexpr TKeyword Keywords[] = {
    {"GenMsg", InActions, GenMsg},
    {"GenTextMsg", InActions, GenTextMsg},
    {"GenMCEvent", InActions, GenMCEvent},
    {"PopUpText", InActions, PopUp<&TGameEvents::MakePopUpTextEvent>},
    {"PopUpAdvText", InActions, PopUp<&TGameEvents::MakePopUpAdvTextEvent>},
    {"ChgEvtOccurs", InActions, SetOccurrences<Accumulate::Yes>},
    {"SetEvtOccurs", InActions, SetOccurrences<Accumulate::No>},
};

} // namespace

void PostScriptMessage(const TScriptMessage& message, const TFaction* reader) {
    for (TFaction* faction : *GameSim->Factions)
        if (!reader || faction == reader) faction->Events->MakeScriptEventMessage(message);
}

std::span<const TKeyword> MessagesKeywords() {
    return Keywords;
}
