// The saved counts of scripted events.
#include "script/UEventStates.h"

#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileParser.h"
#include "foundation/texts/UText.h"

namespace {

constexpr std::string_view Tag = "EventState";

std::string KeyOf(std::string_view name) {
    return UpperCase(Trim(name));
}

} // namespace

void TEventState::Serialize(TBlockWriter& out) const {
    out.Begin(Tag);
    out.Line(Concat("Name=", Name));
    out.Line(Concat("Occurences=", Occurences));
    out.Line(Concat("MaxOccurs=", MaxOccurs));
    out.End(Tag);
}

bool TEventState::UnSerialize(LineSpan lines) {
    if (!CheckBlockTags(lines, Tag, {"TEventState.UnSerialize"})) return false;
    if (lines.size() < 5) {
        LogMsg({"TEventState.UnSerialize", "Too few entries", lines.size()}, Warning);
        return false;
    }
    Name = TFileParser::GetStrFromLine("Name", lines[1]);
    Occurences = TFileParser::GetIntFromLine("Occurences", lines[2]);
    MaxOccurs = TFileParser::GetIntFromLine("MaxOccurs", lines[3]);
    return true;
}

TEventState* TEventStates::Add(TEventState state) {
    TEventState* added = States.Add(std::make_unique<TEventState>(std::move(state)));
    ByName.emplace(KeyOf(added->Name), added);
    return added;
}

TEventState* TEventStates::FindByName(std::string_view name) const {
    const auto found = ByName.find(KeyOf(name));
    return found == ByName.end() ? nullptr : found->second;
}

void TEventStates::Clear() {
    ByName.clear();
    States.Clear();
    HasScript = false;
}
