// Writing and reading the report of an air battle.
#include "combat/air/UComplexReport.h"

#include "factions/UFaction.h"
#include "forces/elements/USubUnit.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

namespace {

constexpr std::string_view Marker = "#CoRe#", LeaderMarker = "#LDR#", PlaneMarker = "#SU#", CombatMarker = "#CBT#";

/// The integers are written in two blocks.
constexpr int FirstBlockSize = 32;

/// The texts between neighbouring markers. What stands before the first or after the last belongs to no piece.
std::vector<std::string_view> Pieces(std::string_view text, std::string_view marker) {
    std::vector<std::string_view> pieces;
    for (std::size_t start = text.find(marker); start != text.npos;) {
        start += marker.size();
        const std::size_t end = text.find(marker, start);
        if (end != text.npos) pieces.push_back(text.substr(start, end - start));
        start = end;
    }
    return pieces;
}

template <class Record>
std::vector<Record> ParseRecords(std::string_view text, std::string_view marker) {
    if (text == marker) return {Record()};
    std::vector<Record> records;
    for (std::string_view piece : Pieces(text, marker)) records.emplace_back().Parse(piece);
    return records;
}

void ParseSide(const TComplexReport& report, int offset, TComplexReport::TSide& side) {
    side.Leaders = ParseRecords<TCRLdrInfo>(report.Texts[ReportText::Leaders + offset], LeaderMarker);
    side.StartPlanes = ParseRecords<TCRSUInfo>(report.Texts[ReportText::StartPlanes + offset], PlaneMarker);
    side.InsertPlanes = ParseRecords<TCRSUInfo>(report.Texts[ReportText::InsertPlanes + offset], PlaneMarker);
    side.EndPlanes = ParseRecords<TCRSUInfo>(report.Texts[ReportText::EndPlanes + offset], PlaneMarker);
}

} // namespace

std::string TCRSUInfo::FromSubUnit(const TSubUnit& element) {
    std::string name = element.GetName();
    ReplaceChar(name, '|', ' ');
    const TFaction* owner = element.GetFaction();
    return Concat(element.ModelUID, '|', name, '|', element.GetExperienceLevel(), '|', element.Hits, '|',
                  element.GetEffectiveCohesion(), '|', element.GetLeaderRank(), '|', owner ? owner->DefUID : NoUID,
                  "|PH1|PH2");
}

void TCRSUInfo::Parse(std::string_view text) {
    Fields fields(text);
    ModelUID = fields.NextInt();
    Name = fields.Next();
    for (int* value : {&ExperienceLevel, &Hits, &Cohesion, &LeaderRank, &FactionDefUID}) *value = fields.NextInt();
}

void TCRLdrInfo::Parse(std::string_view text) {
    Fields fields(text);
    ID = fields.NextInt();
    for (std::string& field : Texts) field = fields.Next();
    for (int& value : Values) value = fields.NextInt();
}

void TComplexReport::AddPlane(int ownSlot, const TSubUnit& element, OwnSide own) {
    std::string& planes = Texts[own == OwnSide::Yes ? ownSlot : ownSlot + 1];
    if (planes.empty()) planes = PlaneMarker;
    planes.append(TCRSUInfo::FromSubUnit(element)).append(PlaneMarker);
}

void TComplexReport::AddStartPlane(const TSubUnit& element, OwnSide own) {
    AddPlane(ReportText::StartPlanes, element, own);
}

void TComplexReport::AddInsertPlane(const TSubUnit& element, OwnSide own) {
    AddPlane(ReportText::InsertPlanes, element, own);
}

void TComplexReport::AddEndPlane(const TSubUnit& element, OwnSide own) {
    AddPlane(ReportText::EndPlanes, element, own);
}

void TComplexReport::AddCombat(std::string_view record) {
    if (ContainsStr(record, NullText)) return;
    const std::size_t bar = record.find('|');
    Combats.push_back({GetIntField(record, 1), std::string(bar == record.npos ? record : record.substr(bar + 1))});
}

std::string TComplexReport::Serialize() const {
    std::string text(Marker);
    for (int slot = 0; slot < SlotCount; ++slot) {
        if (slot == FirstBlockSize) text += Marker;
        text += Concat(Integers[slot], '|');
    }
    text += Marker;
    for (const std::string& slot : Texts) text.append(NullIfEmpty(slot)).append(Marker);
    return text;
}

void TComplexReport::Parse(std::string_view text) {
    std::vector<std::string_view> pieces = Pieces(text, Marker);
    pieces.resize(2 + SlotCount);

    Fields firstBlock(pieces[0]), secondBlock(pieces[1]);
    for (int slot = 0; slot < SlotCount; ++slot) {
        Integers[slot] = (slot < FirstBlockSize ? firstBlock : secondBlock).NextInt();
        Texts[slot] = EmptyIfNull(pieces[2 + slot]);
    }

    ParseSide(*this, 0, Side1);
    ParseSide(*this, 1, Side2);
    Combats.clear();
    for (std::string_view record : Pieces(Texts[ReportText::Combats], CombatMarker)) AddCombat(record);
}
