// A faction's kind and attributes, and their saved text.
#include "factions/UFactionAtt.h"

#include "foundation/texts/UText.h"
#include "rules/UFacAttribDef.h"

namespace {

/// -1 for a number that is no code.
int PlaceOf(int code) {
    return code % 10 == 0 && code >= FacAttrib::Tech && code <= FacAttrib::Bureaucracy ? code / 10 - 1 : -1;
}

} // namespace

int TFactionAtt::GetValue(int code) const {
    if (code == FacAttrib::Organization) return Kind;
    const int place = PlaceOf(code);
    return place < 0 ? -1 : Values[place];
}

void TFactionAtt::SetValue(int code, int value) {
    if (code == FacAttrib::Organization) Kind = value;
    if (const int place = PlaceOf(code); place >= 0) Values[place] = value;
}

std::string TFactionAtt::Serialize() const {
    std::string text;
    for (int value : Values) text += Concat(value, '|');
    return Concat(text, Kind, "|PH1");
}

bool TFactionAtt::UnSerialize(std::string_view text) {
    constexpr int fieldCount = 13;
    if (text.empty()) return true;
    if (CountOf(SplitFields(text)) != fieldCount) {
        LogMsg({"TFactionAtt.UnSerialize", "String items do not match the required number."}, Error);
        return false;
    }
    Fields fields(text);
    for (int& value : Values) value = fields.NextInt();
    Kind = fields.NextInt();
    return true;
}
