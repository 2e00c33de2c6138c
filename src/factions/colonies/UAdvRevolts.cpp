// The saved text of a faction's revolt settings.
#include "factions/colonies/UAdvRevolts.h"

#include "foundation/texts/UText.h"

namespace {

constexpr std::string_view Marker = "#Revolt#";

constexpr int TAdvRevolts::* SavedInts[] = {
    &TAdvRevolts::RevoltStrength, &TAdvRevolts::RegenAmount, &TAdvRevolts::Strength,  &TAdvRevolts::MaxRegen,
    &TAdvRevolts::Regenerated,    &TAdvRevolts::CityUp,      &TAdvRevolts::CountryUp,
};

} // namespace

bool TAdvRevolts::HasNoRevolt() const {
    return ForcePool.IsEmpty() || RegenAmount == 0;
}

std::string TAdvRevolts::Serialize() const {
    std::string text = Concat(Marker, "PH0|");
    for (auto field : SavedInts) text += Concat(this->*field, '|');
    return Concat(text, "PH1|PH2|PH3|", Marker, ForcePool.Serialize(), Marker, Locations.Serialize(), Marker);
}

void TAdvRevolts::UnSerialize(std::string_view text) {
    Reset();
    Fields values(TextBetween(text, Marker, 1));
    values.Next();
    for (auto field : SavedInts) this->*field = values.NextInt(this->*field);
    ForcePool.UnSerialize(TextBetween(text, Marker, 2));
    Locations.UnSerialize(TextBetween(text, Marker, 3));
}
