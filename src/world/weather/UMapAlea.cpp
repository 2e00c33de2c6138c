// The list of hazards in play, and their line in a saved game.
#include "world/weather/UMapAlea.h"

#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "rules/UMapAleaDef.h"

namespace {

constexpr int SavedFields = 10;
constexpr std::string_view SpareFields =
    "MAPlaceholder1|MAPlaceholder2|MAPlaceholder3|MAPlaceholder4|MAPlaceholder5|MAPlaceholder6|";

void WriteError(LogValues values) {
    LogWrite(values, Error, PadFirst::Yes, ForceFlush::No, MainLog);
}

std::string NameOfType(int typeUID) {
    const TMapAleaDef* def = MapAleaDefs.Get(typeUID);
    return def ? def->Name : std::string();
}

} // namespace

TMapAlea::TMapAlea(int typeUID, int areaUID, bool active) : TypeUID(typeUID), AreaUID(areaUID), Active(active) {
    if (TypeUID != NoUID) Name = NameOfType(TypeUID);
}

std::string TMapAlea::Serialize() const {
    if (TypeUID == NoUID) {
        WriteError({"TMapAlea.Serialize", "TypeUID is not initialized."});
        return {};
    }
    const std::string disabled = DisabledRegions.ToStrDelim(' ');
    return Concat(AreaUID, "|", TypeUID, "|", int{Active}, "|", NullIfEmpty(disabled), "|", SpareFields);
}

bool TMapAlea::UnSerialize(std::string_view text) {
    if (const int count = CountFields(text); count != SavedFields) {
        WriteError({"TMapAlea.UnSerialize", "Expected count is", SavedFields, "found", count, "in", text});
        return false;
    }
    Fields fields(text);
    AreaUID = fields.NextInt();
    TypeUID = fields.NextInt();
    Active = fields.NextInt() == 1;
    DisabledRegions.clear();
    for (Fields regions(EmptyIfNull(fields.Next()), ' '); !regions.AtEnd();)
        DisabledRegions.push_back(regions.NextInt());
    Name = NameOfType(TypeUID);
    return true;
}

const TMapAleaDef* TMapAlea::GetDef() const {
    return MapAleaDefs.Get(TypeUID);
}

TFaction* TMapAlea::GetOwnFaction() const {
    const TMapAleaDef* def = GetDef();
    return def ? def->GetOwnFaction() : nullptr;
}

bool TMapAlea::IsEnabledIn(int regionUID) const {
    return !DisabledRegions.Contains(regionUID);
}

void TMapAlea::SetEnabledIn(int regionUID, bool enabled) {
    if (enabled)
        DisabledRegions.RemoveInt(regionUID);
    else
        DisabledRegions.AddUnique(regionUID);
}

std::string TMapAleas::Serialize() const {
    std::string text;
    for (const TMapAlea* hazard : *this)
        if (const std::string saved = hazard->Serialize(); !saved.empty()) text += saved + BlockDelimiter;
    return std::string(NullIfEmpty(text));
}

void TMapAleas::UnSerialize(std::string_view text) {
    Clear();
    for (std::string_view saved : Fields(EmptyIfNull(text), BlockDelimiter)) {
        auto hazard = std::make_unique<TMapAlea>();
        if (hazard->UnSerialize(saved)) Add(std::move(hazard));
    }
}

TMapAlea* TMapAleas::Get(int index) const {
    if (TMapAlea* hazard = TryGet(index)) return hazard;
    ReportIndexOutOfRange("TMapAleas.Get", "MapAleas", index, Count());
    return TryGet(0);
}

TMapAlea* TMapAleas::Find(int areaUID, int typeUID) const {
    for (TMapAlea* hazard : *this)
        if (hazard->AreaUID == areaUID && hazard->TypeUID == typeUID) return hazard;
    return nullptr;
}

bool TMapAleas::Remove(int areaUID, int typeUID) {
    const TMapAlea* hazard = Find(areaUID, typeUID);
    if (hazard) Retire(Extract(hazard));
    return hazard != nullptr;
}
