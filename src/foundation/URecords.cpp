// The few operations of the small shared records.
#include "foundation/URecords.h"

#include "foundation/lists/UUIDObject.h"

#include <algorithm>
#include <utility>

TLoss* TLossList::Get(int index) {
    if (IsIndexOf(index, *this)) return &at(index);
    ReportIndexOutOfRange("TLossList.Get", "TLossList", index, Count());
    return empty() ? nullptr : &front();
}

const TRegionLink* TRegionLinks::FindByUID(int regionUID) const {
    for (const TRegionLink& link : *this)
        if (link.UID == regionUID) return &link;
    return nullptr;
}

TRegionLink* TRegionLinks::FindByUID(int regionUID) {
    return const_cast<TRegionLink*>(std::as_const(*this).FindByUID(regionUID));
}

TSupplyInfo& TSupplyInfos::AddNew(int regionUID) {
    TSupplyInfo& info = emplace_back();
    info.RegionUID = regionUID;
    return info;
}

TSupplyInfo* TSupplyInfos::Find(int regionUID, CreateMissing create) {
    for (TSupplyInfo& info : *this)
        if (info.RegionUID == regionUID) return &info;
    return create == CreateMissing::Yes ? &AddNew(regionUID) : nullptr;
}

bool TBattleBonusAbiDesc::IsModified() const {
    for (const int percent : {Off, Def, Aslt, LandingPerc, CrossingPerc})
        if (percent != 100) return true;
    for (const int points : {Init, ROF, Prot, DiscTQ, ChargerMod, CChargeMod})
        if (points != 0) return true;
    return false;
}

bool TRempls::IsEmpty() const {
    return std::all_of(Counters.begin(), Counters.end(), [](int count) { return count == 0; });
}
