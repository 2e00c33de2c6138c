// The "{Region}" block: with sysOldLoading the short form with keys, else the full form without.
#include "factions/UFaction.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/USavedLines.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

using R = TRegion;
using Line = TSavedLine<TRegion>;

constexpr std::string_view BlockTag = "Region";
constexpr std::string_view Placeholders[] = {"PH1", "PH2", "PH3"};

void NotRead(R&, std::string_view) {}

constexpr Line UIDLine{"UID", Line::Int<&R::UID>().Write, NotRead};

/// What can be had there; where the town is cut off by now, only what it has left itself.
std::string WriteSupply(const R& view) {
    const int available = view.GetAvailableSupply();
    if (rulSupply != SupplyMode::Simple) return IntToStrZ(available);
    const int inTown = view.CalcStructureSupply(R::EvenIfCutOff::No); // which notes whether it is cut off
    return IntToStrZ(view.WasBesieged ? inTown : available);
}

constexpr Line SupplyLine{"", WriteSupply, NotRead};
constexpr int SupplyIndex = 3; ///< in the full form

/// Left out under rulSimpleLoyalty.
constexpr Line LoyaltyLine = Line::Int<&R::Loyalty, &R::SetLoyalty>("Loyalty");

constexpr Line AIValueLine{"AIValue", [](const R& view) { return IntToStrZ(view.AI.AISelfVal); },
                           [](R& view, std::string_view text) { view.AI.AISelfVal = SafeStrToInt(text); }};

template <int R::* Field>
constexpr Line CounterLine{"", Line::Int<Field>().Write,
                           [](R& view, std::string_view text) { view.*Field = std::max(0, SafeStrToInt(text)); }};

/// 0 in older files.
constexpr Line GainedLine{"ControlGained", Line::Int<&R::ControlGained>().Write, [](R& view, std::string_view text) {
                              view.ControlGained = std::clamp(SafeStrToInt(text), 0, view.Control);
                          }};

constexpr Line FullForm[] = {
    UIDLine,
    Line::Int<&R::Control, &R::SetControl>(),
    SupplyLine,
    Line::Int<&R::WasBesieged>(),
    LoyaltyLine,
    Line::Int<&R::ColonialCP, &R::SetColonialCP>(),
    Line::Int<&R::ColonialStatus, &R::SetColonialStatus>(), // after the points, which suggest a status of their own
    GainedLine,
    CounterLine<&R::ReservedB>,
    AIValueLine,
    CounterLine<&R::AirRecoMod>,
};

constexpr Line KeyedForm[] = {
    UIDLine,
    Line::Int<&R::Control, &R::SetControl>("Control"),
    Line::Int<&R::AirRecoMod, &R::SetAirRecoMod>("AirRecoMod"),
    Line::Int<&R::WasBesieged>("WasBesieged"),
    AIValueLine,
    LoyaltyLine,
    GainedLine,
};

void ForEachLine(auto visit) {
    for (const Line& line : sysOldLoading ? std::span<const Line>(KeyedForm) : FullForm)
        if (!rulSimpleLoyalty || line.Key != LoyaltyLine.Key) visit(line);
}

/// Empty past the end of the block, or under another key.
std::string ValueOf(const Line& line, LineSpan block, int index) {
    if (!IsIndexOf(index, block)) return {};
    return sysOldLoading ? TFileParser::GetStrFromLine(line.Key, block[index]) : std::string(block[index]);
}

/// A block from another machine may say anything; what stands in a view is in its region and its faction's.
void ClaimStructures(TRegion& view) {
    view.Structures.RegionUID = view.UID;
    if (GameSim->ReplayMode) return;
    TFaction& faction = view.GetFaction();
    for (TStructure* structure : view.Structures) {
        if (structure->Faction && structure->Faction->UID == faction.UID) continue;
        structure->SetFaction(faction.UID);
        if (!structure->Faction) structure->Faction = &faction;
    }
}

} // namespace

void TRegion::Serialize(TBlockWriter& out) const {
    out.Begin(BlockTag);
    ForEachLine([&](const Line& line) {
        out.Line(sysOldLoading ? TFileParser::FormatKeyLine(line.Key, line.Write(*this), Indent::Yes)
                               : line.Write(*this));
    });
    if (!sysOldLoading)
        for (const std::string_view placeholder : Placeholders) out.Line(placeholder);
    Structures.Serialize(out);
    out.End(BlockTag);
}

std::unique_ptr<TRegion> TRegion::CreateFromBlock(LineSpan lines, TListRegions& list) {
    if (!CheckBlockTags(lines, BlockTag, {"TRegion.UnSerialize", "Region (UID):", NoUID})) return nullptr;
    const int uid = SafeStrToInt(ValueOf(UIDLine, lines, 1), NoUID);
    if (!RegionDefs.IsRegion(uid)) {
        if (GameSim->Loading) NoteUndefined(RegionsFolder, uid);
        LogMsg({"TRegion.UnSerialize", "Region (UID):", uid, "is no region of the map"}, Warning);
        return nullptr;
    }
    auto view = std::make_unique<TRegion>(uid, list);
    return view->UnSerialize(lines) ? std::move(view) : nullptr;
}

bool TRegion::UnSerialize(LineSpan lines) {
    if (!CheckBlockTags(lines, BlockTag, {"TRegion.UnSerialize", "Region (UID):", UID})) return false;
    int index = 0;
    ForEachLine([&](const Line& line) { line.Read(*this, ValueOf(line, lines, ++index)); });
    if (WasBesieged && rulSupply == SupplyMode::Simple && !sysOldLoading) {
        constexpr int most = 1'000'000; // far more than any town makes
        Caches.StructureSupply = std::clamp(SafeStrToInt(ValueOf(SupplyLine, lines, SupplyIndex)), 0, most);
    }

    Structures.Clear();
    if (const std::vector<LineSpan> lists = FindBlocks(lines, "StrucList"); !lists.empty())
        Structures.UnSerialize(lists.front());
    ClaimStructures(*this);
    return true;
}
