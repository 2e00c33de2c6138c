// The forts and depots that a group builds out of its own units and its faction's assets.
#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "foundation/files/UBlockText.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UStrucDef.h"
#include "rules/UStrucNeeds.h"

namespace {

/// What building a structure would take.
struct TBill {
    std::vector<TUnit*> Units;
    TCosts Price;

    bool IsCoveredBy(const TFaction& faction) const {
        const auto covered = [](int amount, int stock) { return amount == 0 || stock >= amount; };
        return covered(Price.Money, faction.GetMoney()) && covered(Price.Conscripts, faction.GetConscripts()) &&
               covered(Price.WSU, faction.GetWSU());
    }
};

bool CanBeSpent(const TUnit& unit, int subType) {
    if (unit.Count() == 0 || unit.HasLeader() || unit.HasMarkedElement() || unit.GetHitsPercent() < 50) return false;
    if (subType != SubType::Supply) return unit.GetSubType() == subType;
    const int family = unit.GetSubUnit(0)->GetFamily();
    return family == Family::Supply || family == Family::TransportShip;
}

/// False when the group has too few. An amount of 0 takes no unit, but asks that one be present.
bool ChooseUnits(const TGroup& group, const TStrucDef::TElementCost& need, std::vector<TUnit*>& chosen) {
    int missing = need.Amount;
    for (TUnit* unit : group.Units) {
        if (!CanBeSpent(*unit, need.Type) || Contains(chosen, unit)) continue;
        if (missing > 0) chosen.push_back(unit);
        missing -= unit->Count();
        if (missing <= 0) return true;
    }
    return false;
}

/// Nothing when the group lacks units.
std::optional<TBill> DrawUpBill(const TGroup& group, const TStrucDef& def) {
    TBill bill;
    for (const TStrucDef::TElementCost& need : def.Elements) {
        if (need.Type == StrucNeed::Money)
            bill.Price.Money += need.Amount;
        else if (need.Type == StrucNeed::Conscripts)
            bill.Price.Conscripts += need.Amount;
        else if (need.Type == StrucNeed::WarSupply)
            bill.Price.WSU += need.Amount;
        else if (need.Type >= 0 && !ChooseUnits(group, need, bill.Units))
            return std::nullopt;
    }
    return bill;
}

/// Empty for works that it has not been told to do, or can't do.
TBill DrawUpBillOfOrder(const TGroup& group, int order) {
    if (!group.HasSpecOrder(order) || !group.CanBuildStruc(order)) return {};
    return DrawUpBill(group, *StrucDefs.GetSpecOpStruc(order)).value_or(TBill());
}

bool CanAfford(const TGroup& group, const TStrucDef& def) {
    const std::optional<TBill> bill = def.IsBuildableByUnits() ? DrawUpBill(group, def) : std::nullopt;
    return bill && bill->IsCoveredBy(OwnerOf(group));
}

void Pay(TGroup& group, const TBill& bill) {
    OwnerOf(group).PayAssets(bill.Price, 0, ForcePayment::Yes);
    for (TUnit* unit : bill.Units) group.RemoveUnit(*unit);
    group.Update(UpdateLevel::Full);
}

/// Those that it gives for the fort and the depot that it has been told to build.
std::set<const TUnit*> ListUnitsSpentOnWorks(const TGroup& group) {
    std::set<const TUnit*> spent;
    for (const int order : Works::Buildings)
        for (const TUnit* unit : DrawUpBillOfOrder(group, order).Units) spent.insert(unit);
    return spent;
}

/// After the commander, unless a fort bears his name already.
std::string NameFort(const TGroup& group, const TStrucDef& def) {
    if (const TSubUnit* commander = group.GetCommander()) {
        const std::string& shortName = commander->GetModel().ShortName;
        std::string name = Concat(def.Name, " ", shortName.empty() ? commander->GetName() : shortName);
        if (!OwnerOf(group).Regions->HasStructureNamed(name)) return name;
    }
    return Concat(def.Name, " ", group.GetStartRegionName());
}

/// Begins the structure, or adds a level to the one that stands there. False when neither can be done.
bool Erect(const TGroup& group, const TStrucDef& def) {
    TRegion& region = HomeOf(group);
    if (TStructure* standing = region.FindStructureOfDef(def.UID)) {
        if (standing->Level >= def.MaxLevel) return false;
        standing->SetLevel(standing->Level + 1);
        return true;
    }
    TStructureStruc record = InitStructureStruc(def.UID, group.FactionUID);
    record.NotStarted = true;
    if (def.IsFort) record.Name = NameFort(group, def);
    std::unique_ptr<TStructure> created = TStructure::Create(&region.Structures, record);
    TStructure* structure = created ? region.AddStructure(std::move(created)) : nullptr;
    if (!structure) return false;
    structure->UpdateActiveState(Activate::Yes);
    structure->SetLevel(def.BuildLevel);
    return true;
}

/// Of the works that it has been told to do and has not begun, in their order: all, or those before that one.
int SumDaysAhead(const TGroup& group, int before = NoUID) {
    const int underWay = GetOrderUnderWay(group);
    int days = 0;
    const auto add = [&](const auto& works) {
        for (const int work : works) {
            if (work == before) return true;
            if (work != underWay && group.HasSpecOrder(work) && group.CanUseSpecOrder(work))
                days += GetDaysOfWork(group, work);
        }
        return false;
    };
    add(Works::Buildings) || add(Works::Lasting);
    return days;
}

BuildCode CheckPlace(const TGroup& group, const TStrucDef& def) {
    const TStructure* standing = HomeOf(group).FindStructureOfDef(def.UID);
    if (standing && standing->Level < def.MaxLevel) return BuildCode::Allowed;
    return OwnerOf(group).CanBuildStructure(group.StartSubSpace, def);
}

} // namespace

int GetDaysOfWork(const TGroup& group, int order) {
    const auto hasEngineers = [&] {
        return group.CountUnitsWithAttribute("*ConstEngineer*") > 0 || group.HasElementOfFamily(Family::Engineer);
    };
    switch (order) {
    case SpecialOrder::DestroyFort: return Works::FortDemolitionDays;
    case SpecialOrder::DestroyDepot: return Works::DepotDemolitionDays;
    case SpecialOrder::RebuildRail: return hasEngineers() ? Works::RailRepairDaysWithEngineers : Works::RailRepairDays;
    default: return 1;
    }
}

int GetDaysOfDigging(const TGroup& group) {
    const bool digs = group.HasSpecOrder(SpecialOrder::Entrench) && !group.IsMoving();
    return digs && group.SpecOrderDays <= DaysPerTurn / 2 ? group.SpecOrderDays : 0;
}

int GetDaysOfWorks(const TGroup& group) {
    const bool works = Contains(Works::Lasting, GetOrderUnderWay(group));
    return (works ? group.SpecOrderDays : 0) + GetDaysOfWorksAhead(group);
}

int GetDaysOfWorksAhead(const TGroup& group) {
    return SumDaysAhead(group);
}

int GetDaysUntilDone(const TGroup& group, int order) {
    const int underWay = GetOrderUnderWay(group);
    if (order == underWay) return group.SpecOrderDays;
    return GetDaysOfDigging(group) + (Contains(Works::Lasting, underWay) ? group.SpecOrderDays : 0) +
           SumDaysAhead(group, order) + GetDaysOfWork(group, order);
}

std::vector<TUnit*> ListUnitsForBuilding(const TGroup& group, int order) {
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(order);
    return def ? DrawUpBill(group, *def).value_or(TBill()).Units : std::vector<TUnit*>{};
}

bool IsSpentOnWorks(const TGroup& group) {
    const std::set<const TUnit*> spent = ListUnitsSpentOnWorks(group);
    return !spent.empty() && CountOf(spent) == group.Count();
}

std::unique_ptr<TGroup> CopyForce(const TGroup& group, const std::set<const TUnit*>& without) {
    TBlockWriter block;
    group.Serialize(block);
    std::unique_ptr<TGroup> copy = TGroup::CreateFromBlock(SplitLines(block.Bytes()));
    Need(copy.get(), "copy of the force");
    // What its block leaves out and its march depends on.
    copy->Chain = group.Chain;
    for (TSubUnit* element : copy->Elements()) element->Turn = group.GetSubUnitByUID(element->UID)->Turn;
    for (const TUnit* unit : without) copy->Units.Extract(copy->GetUnitByUID(unit->UID));
    copy->ResetAllCaches();
    return copy;
}

std::unique_ptr<TGroup> CopyAfterWorks(const TGroup& group) {
    return CopyForce(group, IsSpentOnWorks(group) ? std::set<const TUnit*>() : ListUnitsSpentOnWorks(group));
}

std::shared_ptr<const TGroup> GetForceAfterWorks(const TGroup& group) {
    if (ListUnitsSpentOnWorks(group).empty()) return {std::shared_ptr<const TGroup>(), &group};
    return CopyAfterWorks(group);
}

std::string NameWork(int order) {
    using namespace SpecialOrder;
    if (order == RebuildRail || order == DestroyRail) return GetLocalString("strRailwayAsWork");
    const bool isFort = order == BuildFort || order == DestroyFort;
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(isFort ? BuildFort : BuildDepot);
    return def ? LowerCase(def->Name) : "";
}

TCosts GetPriceOfWorks(const TGroup& group) {
    TCosts price;
    for (const int order : Works::Buildings) AddAssets(price, DrawUpBillOfOrder(group, order).Price);
    if (group.HasSpecOrder(SpecialOrder::RebuildRail)) price.WSU += Works::RailRepairWSU;
    if (group.HasSpecOrder(SpecialOrder::DestroyFort)) price.VP += Works::FortDemolitionVP;
    return price;
}

std::vector<const TStrucDef*> TGroup::GetBuildableStrucList() const {
    std::vector<const TStrucDef*> affordable;
    std::copy_if(StrucDefs.begin(), StrucDefs.end(), std::back_inserter(affordable),
                 [&](const TStrucDef* def) { return CanAfford(*this, *def); });
    return affordable;
}

bool TGroup::CanPayStruc(int order) const {
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(order);
    if (!def) LogMsg({"TGroup.CanPayStruc", "The special operation", order, "is not handled"}, Error);
    return def && CanAfford(*this, *def);
}

bool TGroup::CanBuildStruc(int order, LogRefusal log) const {
    return Guarded("TGroup.CanBuildStruc", false, [&] {
        const TFaction& faction = OwnerOf(*this);
        if (faction.Loading) return true;
        if (HasFixedUnit()) return false;
        if (!CanPayStruc(order)) {
            if (log == LogRefusal::Yes)
                LogMsg({"Faction", faction.GetName(), "Region", GetStartRegionName(), strNotEnoughAssetStruc},
                       Reporting, HostLog);
            return false;
        }
        return CheckPlace(*this, *StrucDefs.GetSpecOpStruc(order)) == BuildCode::Allowed;
    });
}

std::string TGroup::TellStrucRefusal(int order) const {
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(order);
    const BuildCode code = def ? CheckPlace(*this, *def) : BuildCode::Allowed;
    return code == BuildCode::Allowed ? "" : TGameSim::GetStrucBuildCondText(*def, StartSubSpace, code);
}

void TGroup::BuildStructure(int order) {
    if (!Contains(Works::Buildings, order)) {
        LogMsg({"TGroup.BuildStructure", "The special operation", order, "is not handled"}, Critical);
        return;
    }
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(order);
    if (!def) {
        LogMsg({"TGroup.BuildStructure", "No related structure found in any of the structures defined"}, Critical);
        return;
    }
    const std::optional<TBill> bill = DrawUpBill(*this, *def);
    if (bill && (EditorMode || bill->IsCoveredBy(OwnerOf(*this))) && Erect(*this, *def)) Pay(*this, *bill);
}
