// The text of a battle log: four sections between markers, each a run of entries with a fixed number of fields.
#include "combat/records/UBattleLog.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

namespace {

constexpr std::string_view Marker = "#BtlLog#";

/// The fields of an entry in their order. Each is handed to `field`, and so is every placeholder, as a literal.
template <class Entry, class Visit>
    requires std::same_as<std::remove_const_t<Entry>, TBattleLogSUInfo>
void ForEachField(Entry& entry, Visit&& field) {
    field(entry.Name);
    for (auto& value : entry.Values) field(value);
    for (const char* placeholder : {"PH1", "PH2", "PH3", "PH4", "PH5", "PH6"}) field(placeholder);
}

template <class Entry, class Visit>
    requires std::same_as<std::remove_const_t<Entry>, TBattleLogUnitInfo>
void ForEachField(Entry& entry, Visit&& field) {
    const auto each = [&](auto&... values) { (field(values), ...); };
    each(entry.UnitUID, entry.Round, entry.UnitName, entry.GroupName, entry.CommanderName, entry.UnitDefUID);
    each(entry.Start.Hits, entry.Start.Cohesion, entry.Start.ExperienceLevel);
    each(entry.Current.Hits, entry.Current.Cohesion, entry.Current.ExperienceLevel);
    each(entry.HitsDone, entry.CohesionDone, entry.HitsReceived, entry.CohesionReceived);
    each(entry.LeaderModelUID, entry.LeaderStrategic, entry.LeaderOffensive, entry.LeaderDefensive);
    each(entry.CombatFlags, entry.ElementsCommitted, entry.ElementCount, entry.Elements);
    for (const char* placeholder : {"PH3", "PH4", "PH5", "PH6", "PH7", "PH8"}) field(placeholder);
}

struct TFieldWriter {
    std::string& Text;

    void operator()(int value) const {
        AppendInt(Text, value);
        Text += '|';
    }
    void operator()(std::uint32_t flags) const { (*this)(static_cast<int>(flags)); }
    void operator()(const char* placeholder) const { Text.append(placeholder) += '|'; }
    /// Players name their forces, and a separator in one name would spoil the whole log.
    void operator()(const std::string& name) const {
        for (char c : ReplaceEach(name, Marker, " ")) Text += c == '|' || c == SummarySeparator ? ' ' : c;
        Text += '|';
    }
};

struct TFieldReader {
    Fields& Source;

    void operator()(int& value) const { value = Source.NextInt(); }
    void operator()(std::uint32_t& flags) const { flags = static_cast<std::uint32_t>(Source.NextInt()); }
    void operator()(const char* /*placeholder*/) const { Source.Next(); }
    void operator()(std::string& name) const { name = Source.Next(); }
};

template <class Entries>
void WriteSection(const Entries& entries, std::string& text) {
    if (entries.empty()) text += NullText;
    for (const auto& entry : entries) ForEachField(entry, TFieldWriter{text});
    text += Marker;
}

/// Nothing unless the fields make whole entries.
template <class Entry>
std::vector<Entry> ReadSection(std::string_view section) {
    int fieldsPerEntry = 0;
    const Entry blank;
    ForEachField(blank, [&](const auto&) { ++fieldsPerEntry; });
    const int fieldCount = CountFields(section);
    if (fieldCount % fieldsPerEntry != 0) return {};

    std::vector<Entry> entries(fieldCount / fieldsPerEntry);
    Fields fields(section, '|', Collapse::No);
    for (Entry& entry : entries) ForEachField(entry, TFieldReader{fields});
    return entries;
}

} // namespace

std::string TBattleLog::Serialize() const {
    std::string text(Marker);
    WriteSection(Own.Elements, text);
    WriteSection(Enemy.Elements, text);
    WriteSection(Own.Units, text);
    WriteSection(Enemy.Units, text);
    return text;
}

void TBattleLog::UnSerialize(std::string_view text) {
    Clear();
    Own.Elements = ReadSection<TBattleLogSUInfo>(TextBetween(text, Marker, 1));
    Enemy.Elements = ReadSection<TBattleLogSUInfo>(TextBetween(text, Marker, 2));
    for (auto& entry : ReadSection<TBattleLogUnitInfo>(TextBetween(text, Marker, 3))) Own.Add(std::move(entry));
    for (auto& entry : ReadSection<TBattleLogUnitInfo>(TextBetween(text, Marker, 4))) Enemy.Add(std::move(entry));
}
