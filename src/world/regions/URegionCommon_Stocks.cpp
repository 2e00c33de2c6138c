// The stocks of supply, ammunition and power in regions: their growth, their limit and their decay.
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

/// Both measured against what the structures call for.
constexpr int SourceFromPercent = 500, ExcessFromFactor = 12;
constexpr int ExcessCutPercent[SupplyType::Count] = {25, 10, 10};

int WantOf(const TStrucDef& def, int type) {
    const int wants[] = {def.SupplyWant, def.AmmoWant, def.PowerWant};
    return IsIndexOf(type, wants) ? wants[type] : 0;
}

int LimitByTitle(const TRegionCmns& records, int region, const TFaction& faction) {
    if (records.IsColonialRegion(region))
        return std::min(100, records.GetFriendlyColonialPoints(faction, region)) * Round(supSSLPerColH / 100.0);
    const TFaction* owner = records.GetColonialOwner(region);
    if (owner == &faction) return supSSLNatSelf;
    return owner && !owner->IsEnemyOf(faction) ? supSSLIfNatNotEnemy : 0;
}

int LimitOnLand(const TRegionCmn& record, const TFaction& faction) {
    int limit = supSSLLandBase + record.Development * Round(supSSLPerDevH / 100.0) +
                LimitByTitle(record.Commons, record.UID, faction);
    for (const TStructure* structure : record.Structures) {
        if (structure->Faction->IsEnemyOf(faction)) continue;
        limit += structure->IsCity()
                     ? Round(double(record.GetPopTotal()) * supSSLPerPopH / 100 * record.Development / 100)
                     : Round(double(structure->GetDef().SupplyWant) * structure->Level * supSSLPerStrucWantH / 100);
    }
    return limit;
}

} // namespace

TCosts TRegionCmns::CalcProductionOf(int region) const {
    const TFaction* owner = GetStructureOwner(region);
    const TRegion* view = owner ? owner->Regions->Find(region) : nullptr;
    return view ? view->CalcSupplyProduction() : TCosts();
}

void TRegionCmns::AddRegionProduction() {
    if (rulSupply < SupplyMode::Stocks) return;
    for (TRegionCmn* record : Items) {
        const TCosts made = CalcProductionOf(record->UID);
        record->SetSupplyStock(record->SupplyStock + made.Supply);
        record->SetAmmoStock(record->AmmoStock + made.Ammo);
        record->SetPowerStock(record->PowerStock + made.Power);
    }
}

int TRegionCmns::GetTotalStock(int region) const {
    const TRegionCmn& record = GetItem(region);
    return record.SupplyStock + record.AmmoStock + record.PowerStock;
}

bool TRegionCmns::HasStock(int region) const {
    return GetTotalStock(region) > 0;
}

int TRegionCmns::GetWantCapacity(int region, int type) const {
    int capacity = 0;
    for (const TStructure* structure : GetItem(region).Structures)
        if (const int want = WantOf(structure->GetDef(), type); want != 0 && structure->IsActive())
            capacity += want * structure->Level;
    return capacity;
}

bool TRegionCmns::IsSupplySource(int region) const {
    const TRegionCmn& record = GetItem(region);
    if (record.Structures.IsEmpty()) return false;
    if (record.Structures.FindFirst([](const TStructure& each) { return each.CanSendSupply(); })) return true;
    for (int type = 0; type < SupplyType::Count; ++type)
        if (record.GetStock(type) > MulDiv(GetWantCapacity(region, type), SourceFromPercent, 100)) return true;
    return false;
}

void TRegionCmns::CutExcessStocks(int region) {
    if (!GetStructureOwner(region)) return;
    TRegionCmn& record = GetItem(region);
    for (int type = 0; type < SupplyType::Count; ++type)
        if (const int excess = record.GetStock(type) - GetWantCapacity(region, type) * ExcessFromFactor; excess > 0)
            record.SetStock(type, record.GetStock(type) - PercentOf(excess, ExcessCutPercent[type]));
}

int TRegionCmns::GetAvailableStock(int region, int type, const TFaction& faction) const {
    const TRegionCmn& record = GetItem(region);
    const int stored = record.Owner && !record.Owner->IsEnemyOf(faction) ? record.GetStock(type) : 0;
    return stored + SumOver(record.Groups, [&](const TGroup& group) {
               return IsEnemyOf(group, faction.UID) ? 0 : group.GetTotalCurrentSupplies(type);
           });
}

int TRegionCmns::GetOwnStock(int region, int type, const TFaction& faction) const {
    const TRegionCmn& record = GetItem(region);
    const int stored = record.Owner == &faction ? record.GetStock(type) : 0;
    return stored + SumOver(record.Groups, [&](const TGroup& group) {
               return group.FactionUID == faction.UID ? group.GetTotalCurrentSupplies(type) : 0;
           });
}

int TRegionCmns::GetSupplyStockLimit(int region, int type, const TFaction& faction) const {
    const TRegionCmn& record = GetItem(region);
    int limit = RegionDefs.IsWaterRegion(region) ? supSSLNavBase : LimitOnLand(record, faction);

    const int harshness = GameSim->Weather->GetHarshness(region);
    if (harshness == Harshness::Harsh) limit += supSSLModHarsh;
    if (harshness == Harshness::VeryHarsh) limit += supSSLModVHarsh;
    if (record.IsPillaged()) limit += supSSLModPillaged;

    limit = std::max(limit, supSSLMinimum);
    if (type < 0 || type >= SupplyType::Count) return limit;
    return ApplyPercent(limit, faction.FM_GetFacModValue(Modifier::SupplyStockLimit + type));
}

int TRegionCmns::GetSupplyDecay(int region, int type, const TFaction& faction) const {
    const int limit = GetSupplyStockLimit(region, type, faction), available = GetAvailableStock(region, type, faction);
    if (available <= std::max(0, limit)) return 0;
    const int own = GetOwnStock(region, type, faction);

    int decay = supBaseDecayPerc;
    if (!faction.IsComputerPlayer()) {
        if (limit < 1) return own > 0 ? supMaxDecayPerc : supMinDecayPerc;
        // The more a player hoards, the faster it rots; each further step takes a larger excess.
        for (std::int64_t excess = available - limit, step = 1; excess > limit; excess -= limit * ++step)
            decay += supIncDecayPerc;
    }
    return Clamp(Round(double(decay) * own / available), supMinDecayPerc, supMaxDecayPerc);
}

int TRegionCmns::GetSupplyUsers(int region, const TFaction& faction) const {
    const TRegionInfos* infos = GetRegionInfos(region, faction);
    return infos ? infos->GetSupplyUsers() : 0;
}

Lines TRegionCmns::GetRegionSupplyList() const {
    Lines lines;
    for (const TRegionCmn* record : Items) {
        if (!HasStock(record->UID)) continue;
        const TStructure* main = GetMainStructure(record->UID);
        lines.push_back(Concat(record->UID, ' ', record->Name, " (",
                               main ? Concat(main->Name, " - ", main->Faction->GetTag()) : "",
                               "): ", record->SupplyStock, " / ", record->AmmoStock, " / ", record->PowerStock));
    }
    return lines;
}
