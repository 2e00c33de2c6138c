// The list of unit definitions, and what is asked of a definition.
#include "forces/definitions/UUnitDef.h"

#include "forces/definitions/UModel.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFields.h"

TListUnitDefs UnitDefs;

namespace {

constexpr TDefListInfo ListInfo{.Loader = "TListUnitDefs.Create",
                                .Extension = "uni",
                                .BadUID = "UnitDef UID is not a numeric in file",
                                .SkipsBadUID = true,
                                .Loaded = " UnitDef loaded, out of ",
                                .Files = " UnitDef files in",
                                .Timed = true,
                                .Getter = "TListUnitDefs.Get",
                                .OutOfRange = "ListUnitDefs Index out of range (Index/MaxIndex):",
                                .FallsBackToFirst = false};

const TElementQuota* FindQuota(std::span<const TElementQuota> quotas, int key) {
    for (const TElementQuota& quota : quotas)
        if (quota.Key == key) return &quota;
    return nullptr;
}

int TotalOf(std::span<const TElementQuota> quotas, std::optional<int> onlyKey = std::nullopt) {
    int total = 0;
    for (const TElementQuota& quota : quotas)
        if (!onlyKey || quota.Key == *onlyKey) total += quota.Count;
    return total;
}

const TModel* FirstModelOf(const TUnitDef& def) {
    return def.Models.empty() ? nullptr : Models.TryGet(def.Models[0].Key);
}

const TModel* ModelOfEntry(const TUnitDef& def, int index, const char* operation) {
    if (!def.Models.empty()) return Models.Get(def.Models[std::min(index, CountOf(def.Models) - 1)].Key);
    LogMsg({operation, def.UID, def.Name,
            "has no models registered, check if alias parsing was done correctly for the models of this unit."},
           Error);
    return nullptr;
}

} // namespace

const TModel* FindLeadingModel(std::span<const TElementQuota> models) {
    auto rank = [&](const TModel& model) {
        return std::tuple(TotalOf(models, model.UID), !model.IsSupport, -model.UID);
    };
    const TModel* leading = nullptr;
    for (const TElementQuota& quota : models)
        if (const TModel* model = Models.TryGet(quota.Key); model && (!leading || rank(*model) > rank(*leading)))
            leading = model;
    return leading;
}

bool TUnitDef::HasModel(int modelUID) const {
    return FindQuota(Models, modelUID);
}

int TUnitDef::GetModelCount() const {
    return TotalOf(Models);
}

int TUnitDef::GetCountDifference(int modelUID, int count) const {
    const TElementQuota* quota = FindQuota(Models, modelUID);
    return quota ? count - quota->Count : count;
}

bool TUnitDef::HasFamily(int family) const {
    return FindQuota(Families, family);
}

int TUnitDef::GetFamilyCount(int family) const {
    return TotalOf(Families, family);
}

int TUnitDef::GetFamilyTotal() const {
    return TotalOf(Families);
}

const TModel* TUnitDef::GetFirstModel() const {
    return ModelOfEntry(*this, 0, "TUnitDef.GetFirstModel");
}

const TModel* TUnitDef::GetSecondModel() const {
    return ModelOfEntry(*this, 1, "TUnitDef.GetSecondModel");
}

bool TUnitDef::HasNonSupportModel() const {
    for (const TElementQuota& quota : Models)
        if (const TModel* model = ::Models.TryGet(quota.Key); model && !model->IsSupport) return true;
    return false;
}

int TUnitDef::GetKind() const {
    const TModel* model = FirstModelOf(*this);
    return model ? model->Kind : ForceKind::Land;
}

int TUnitDef::GetClass() const {
    const TModel* model = FirstModelOf(*this);
    return model ? model->Class : ModelClass::Ground;
}

int TUnitDef::GetSubType() const {
    constexpr int Unknown = -1, InshoreShip = 6, SeagoingShip = 7;
    const TModel* model = FirstModelOf(*this);
    if (!model) return Unknown;

    auto within = [&](int first, int last) { return model->Family >= first && model->Family <= last; };
    if (within(Family::RegularCategory, Family::LineInfantry)) return SubType::Regular;
    if (within(Family::IrregularCategory, Family::Raider)) return SubType::Irregular;
    if (within(Family::MilitiaCategory, Family::Militia)) return SubType::Militia;
    if (within(Family::CavalryCategory, Family::HeavyCavalry)) return SubType::Cavalry;
    if (within(Family::ArtilleryCategory, Family::HeavyArtillery)) return SubType::Artillery;
    if (model->Family == Family::ShipCategory) return SeagoingShip;
    if (model->SubType == SubType::Ship) {
        const bool inshore = model->MoveType == MoveType::Shallow || model->MoveType == MoveType::CoastalWater;
        return inshore ? InshoreShip : SeagoingShip;
    }
    return model->Family == Family::None ? Unknown : SubType::Supply;
}

int TUnitDef::GetPowerValue() const {
    int power = 0;
    for (const TElementQuota& quota : Models)
        if (const TModel* model = ::Models.TryGet(quota.Key)) power += Round(quota.Count * model->GetPowerValue());
    return power;
}

TCosts TUnitDef::GetCost(int moneyPercent) const {
    TCosts cost;
    for (const TElementQuota& quota : Models)
        if (const TModel* model = ::Models.TryGet(quota.Key))
            for (int element = 0; element < quota.Count; ++element) AddAssets(cost, model->Cost);
    cost.Money = ApplyPercent(cost.Money, moneyPercent);
    return cost;
}

bool TUnitDef::HasAttribute(std::string_view text) const {
    return Attributes.ContainsExactly(text);
}

int TUnitDef::GetBuildAttribute(std::string_view name) const {
    return BuildAttributes.GetValue(GetField(name, 1, ' '));
}

std::string TUnitDef::ComputeNameSuffix() const {
    const TModel* first = FirstModelOf(*this);
    const bool isStaff = first && (first->Family == Family::GHQ || first->Family == Family::HQDiv) && IsSupportOnly();
    const TModel* shown = isStaff || (first && first->Family == Family::Leader) ? first : FindLeadingModel(Models);
    return std::string(shown ? shown->GetPortraitSuffix() : "");
}

const std::string& TUnitDef::GetNameSuffix() const {
    if (NameSuffix.empty()) NameSuffix = ComputeNameSuffix();
    return NameSuffix;
}

std::string TUnitDef::GetUnitName() const {
    return "Unit" + GetNameSuffix();
}

std::string TUnitDef::GetArmyOrFleetName() const {
    return (GetKind() == ForceKind::Land ? "Army" : "Fleet") + GetNameSuffix();
}

TListUnitDefs::TListUnitDefs() : TDefList(ListInfo) {}

const TUnitDef* TListUnitDefs::FindSingleModelDef(int modelUID) const {
    for (int uid = Count() - 1; uid >= 0; --uid)
        if (const TUnitDef* def = begin()[uid]; def->Models.size() == 1 && def->Models[0].Key == modelUID) return def;
    return nullptr;
}

int TListUnitDefs::CountFitting(std::span<const int> uids, int start, int places) const {
    int fitting = 0;
    for (int index = start; IsIndexOf(index, uids); ++index) {
        const TUnitDef* def = Get(uids[index]);
        places -= def && def->DoubleLength ? 2 : 1;
        if (places != -1) ++fitting;
        if (places <= 0) break;
    }
    return fitting;
}

bool TListUnitDefs::CheckDatas() const {
    bool sound = true;
    for (int index = 0; index < Count(); ++index) {
        const TUnitDef& def = *TryGet(index);
        if (def.UID == index) continue;
        NoteUndefined(UnitsFolder, index); // the first of them is the one that is missing
        LogMsg({"UnitDefs.CheckDatas", "The entry", def.UID, def.Name, "has an erroneous UID"}, Critical);
        sound = false;
    }
    return sound;
}
