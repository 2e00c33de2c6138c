// The "{GlobalRegionData}" block: with sysOldLoading the short form with keys, else the full form without.
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileParser.h"
#include "settings/USettings.h"
#include "world/USavedLines.h"
#include "world/map/URegionDef.h"
#include "world/regions/URegionCommon.h"

namespace {

using R = TRegionCmn;
using Line = TSavedLine<TRegionCmn>;

constexpr std::string_view BlockTag = "GlobalRegionData";
/// The full form is filled up with "PH" and the number of the line.
constexpr int FullFormLines = 45;
constexpr int SupplyFlowValues = 4 * SupplyType::Count;

void VisitSupplyFlow(auto& flow, auto visit) {
    for (int type = 0; type < SupplyType::Count; ++type) visit(flow.LandReceived[type]), visit(flow.LandSent[type]);
    for (int type = 0; type < SupplyType::Count; ++type) visit(flow.NavalReceived[type]), visit(flow.NavalSent[type]);
}

template <int Class>
constexpr Line ClassLine{"", [](const R& record) { return IntToStrZ(record.Pop[Class]); },
                         [](R& record, std::string_view text) { record.SetPop(Class, SafeStrToInt(text)); }};

template <TDoubleList R::* List>
constexpr Line ListLine{"", [](const R& record) { return (record.*List).Serialize(); },
                        [](R& record, std::string_view text) { (record.*List).UnSerialize(text); }};

/// Only written: it says which record the block is for.
constexpr Line UIDLine{"UID", Line::Int<&R::UID>().Write, [](R&, std::string_view) {}};

constexpr Line CityNameLine{"", [](const R& record) { return record.CityName; },
                            [](R& record, std::string_view text) { record.CityName = text; }};

constexpr Line PopTotalLine{"", [](const R& record) { return IntToStrZ(record.GetPopTotal()); },
                            Line::Int<&R::PopTotal, &R::SetPopTotalRaw>().Read};

constexpr Line SupplyFlowLine{"SupplyFlow",
                              [](const R& record) {
                                  std::string text;
                                  VisitSupplyFlow(record.SupplyFlow, [&](int amount) {
                                      if (!text.empty()) text += '|';
                                      AppendInt(text, amount);
                                  });
                                  return text;
                              },
                              [](R& record, std::string_view text) {
                                  if (CountFields(text) != SupplyFlowValues) return;
                                  Fields fields(text);
                                  VisitSupplyFlow(record.SupplyFlow, [&](int& amount) { amount = fields.NextInt(); });
                              }};

constexpr Line ImagesLine{"DynGraphics", [](const R& record) { return record.GetDynGraphicsText(); },
                          [](R& record, std::string_view text) { record.SetDynGraphicsText(text); }};

constexpr Line NoCrossingLine{
    "",
    [](const R& record) { return Concat(record.NoCrossing[0], '|', record.NoCrossing[1], '|', record.NoCrossing[2]); },
    [](R& record, std::string_view text) {
        Fields fields(text);
        for (int& neighbour : record.NoCrossing) neighbour = fields.NextInt();
    }};

constexpr Line FullForm[] = {
    UIDLine,
    Line::Int<&R::PopBehaviour>(),
    Line::Int<&R::Forage>(),
    Line::Int<&R::Loyalty>(),
    Line::Int<&R::VP>(),
    Line::Int<&R::BlockState>(),
    Line::Int<&R::TransportLvl>(),
    Line::Int<&R::SupplyStock, &R::SetSupplyStock>(),
    Line::Int<&R::AmmoStock, &R::SetAmmoStock>(),
    Line::Int<&R::PowerStock, &R::SetPowerStock>(),
    Line::Int<&R::SupplyProd>(),
    Line::Int<&R::AmmoProd>(),
    Line::Int<&R::PowerProd>(),
    Line::Int<&R::MoneyProd, &R::SetMoneyProd>(),
    Line::Int<&R::WSUProd, &R::SetWSUProd>(),
    Line::Int<&R::ConsProd, &R::SetConsProd>(),
    Line::Int<&R::CityStyle>(),
    Line::Int<&R::Development, &R::SetDevelopment>(),
    CityNameLine,
    PopTotalLine,
    Line::Int<&R::Militancy, &R::SetMilitancy>(),
    ClassLine<SocialClass::Aristos>,
    ClassLine<SocialClass::Upper>,
    ClassLine<SocialClass::Middle>,
    ClassLine<SocialClass::Workers>,
    ClassLine<SocialClass::Peasants>,
    ClassLine<SocialClass::Serviles>,
    Line::Int<&R::Education, &R::SetEducation>(),
    ListLine<&R::Religions>,
    ListLine<&R::Ethnics>,
    ListLine<&R::ResourcesPotential>,
    Line::Int<&R::Contentment, &R::SetContentment>(),
    ListLine<&R::ResourcesFound>,
    SupplyFlowLine,
    ImagesLine,
    Line::Int<&R::LegitOwnerUID>(),
    Line::Int<&R::MaxTrench>(),
    Line::Int<&R::TrafficWeight>(),
    NoCrossingLine,
};

constexpr Line KeyedForm[] = {
    UIDLine,
    Line::Int<&R::Development, &R::SetDevelopment>("Development"),
    Line::Int<&R::Forage>("Forage"),
    Line::Int<&R::Loyalty>("Loyalty"),
    Line::Int<&R::VP>("VP"),
    Line::Int<&R::BlockState>("BlockState"),
    Line::Int<&R::TransportLvl>("TransportLvl"),
    Line::Int<&R::SupplyStock, &R::SetSupplyStock>("SupplyStock"),
    Line::Int<&R::AmmoStock, &R::SetAmmoStock>("AmmoStock"),
    Line::Int<&R::PowerStock, &R::SetPowerStock>("PowerStock"),
    Line::Int<&R::SupplyProd>("SupplyProd"),
    Line::Int<&R::AmmoProd>("AmmoProd"),
    Line::Int<&R::PowerProd>("PowerProd"),
    Line::Int<&R::MoneyProd, &R::SetMoneyProd>("MoneyProd"),
    Line::Int<&R::WSUProd, &R::SetWSUProd>("WSUProd"),
    Line::Int<&R::ConsProd, &R::SetConsProd>("ConsProd"),
    Line::Int<&R::CityStyle>("CityStyle"),
    SupplyFlowLine,
    ImagesLine,
};

} // namespace

void TRegionCmn::Serialize(TBlockWriter& out) const {
    out.Begin(BlockTag);
    if (sysOldLoading) {
        for (const Line& line : KeyedForm) out.Line(Concat(line.Key, '=', line.Write(*this)));
    } else {
        for (const Line& line : FullForm) out.Line(line.Write(*this));
        for (int number = CountOf(FullForm) + 1; number <= FullFormLines; ++number) out.Line(Concat("PH", number));
    }
    out.End(BlockTag);
}

bool TRegionCmn::UnSerialize(LineSpan lines) {
    if (!CheckBlockTags(lines, BlockTag, {"TRegionCmn.UnSerialize", "Region (UID):", UID})) return false;
    if (CountOf(lines) - 2 < (sysOldLoading ? CountOf(KeyedForm) : FullFormLines)) {
        LogMsg({"TRegionCmn.UnSerialize", "Region (UID):", UID, "Too few entries", lines.size()}, Warning);
        return false;
    }

    auto text = lines.begin();
    if (sysOldLoading) {
        for (const Line& line : KeyedForm) line.Read(*this, TFileParser::GetStrFromLine(line.Key, *++text));
    } else {
        for (const Line& line : FullForm) line.Read(*this, Trim(*++text));
        GetPopTotal();
    }
    if (GetDef().IsOffMap()) BlockState = Block::ForGood;
    return true;
}

int TRegionCmns::GetUIDFromSerializedRegion(LineSpan block) const {
    const std::string_view line = block.size() > 1 ? block[1] : "";
    const int uid = SafeStrToInt(sysOldLoading ? TFileParser::GetStrFromLine("UID", line) : line, NoUID);
    if (Fetch(uid)) return uid;
    LogMsg({"TRegionCmns.GetUIDFromSerializedRegion", "Erroneous data for a Region common, UID:", uid}, Critical);
    return NoUID;
}

bool TRegionCmns::UnSerializeRegion(LineSpan block) {
    TRegionCmn* record = Fetch(GetUIDFromSerializedRegion(block));
    return record && record->UnSerialize(block);
}
