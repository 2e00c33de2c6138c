// The "{Structure}" and "{StrucList}" blocks.
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "world/structures/UStructures.h"

namespace {

constexpr std::string_view StructureTag = "Structure", ListTag = "StrucList";

void VisitNumbers(auto& lines, auto& structure) {
    lines.Ints(structure.UID, structure.DefUID, structure.Level, structure.BuildDaysLeft, structure.FactionUID,
               structure.Breaches, structure.Active, structure.Supplied, structure.Style, structure.FactionDefUID,
               structure.UpgradeOrder, structure.OrderValue2);
}

/// Unlike other blocks, this one writes an empty text as an empty line.
void WriteText(TBlockWriter& out, const std::string& text) {
    if (text.empty())
        out.Line("");
    else
        out.Texts(text);
}

} // namespace

void TStructure::Serialize(TBlockWriter& out) const {
    out.Begin(StructureTag);
    VisitNumbers(out, *this);
    WriteText(out, Name);
    WriteText(out, SecondText);
    out.End(StructureTag);
}

bool TStructure::UnSerialize(LineSpan lines) {
    if (!CheckBlockTags(lines, StructureTag, {"TStructure.UnSerialize", "Structure (UID, Name):", UID, Name}))
        return false;
    TBlockReader in(lines);
    VisitNumbers(in, *this);
    in.Texts(Name, SecondText);
    BoundNumbers({&Level, &BuildDaysLeft, &Breaches});

    UID = MakeGameUID(UID);
    if (!GameSim->ReplayMode) LinkFaction();
    if (LanguageLacksAccents()) Name = StripAccents(Name);
    return true;
}

std::unique_ptr<TStructure> TStructure::CreateFromBlock(TStructures* owner, LineSpan lines) {
    auto structure = std::make_unique<TStructure>();
    structure->Owner = owner;
    if (!structure->UnSerialize(lines)) return nullptr;
    if (StrucDefs.TryGet(structure->DefUID)) return structure;
    if (GameSim->Loading) NoteUndefined(StructuresFolder, structure->DefUID);
    LogMsg({"TStructure.AddStruc", "A structure of kind", structure->DefUID, "in the region of UID",
            structure->GetRegionUID(), "has no definition."},
           Error);
    return nullptr;
}

void TStructures::Serialize(TBlockWriter& out) const {
    out.Begin(ListTag);
    out.Line(RegionUID);
    for (const TStructure* structure : Items) structure->Serialize(out);
    out.End(ListTag);
}

bool TStructures::UnSerialize(LineSpan lines) {
    if (!CheckBlockTags(lines, ListTag, {"TStructures.UnSerialize", "Struc List of Rgn UID:", RegionUID})) return false;
    RegionUID = SafeStrToInt(lines[1]);
    // No refresh: what is being read is not part of the world yet.
    for (const LineSpan block : FindBlocks(lines, StructureTag))
        if (auto structure = TStructure::CreateFromBlock(this, block);
            structure && Accepts(*structure, LogDuplicate::Yes))
            Add(std::move(structure));
    return true;
}
