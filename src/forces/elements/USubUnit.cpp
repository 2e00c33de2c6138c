// The birth of an element, whose it is, and its hits, cohesion and experience.
#include "forces/UForceRules.h"
#include "foundation/lists/UUIDs.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

const char* FindFlaw(int uid, const TSubUnitStruc& record) {
    if (uid < 0) return "Initialization failure on SubUnit creation, UID data";
    if (!Models.TryGet(record.ModelUID)) return "Initialization failure on SubUnit creation, Model data";
    if (record.FactionUID == NoUID) return "Initialization failure on SubUnit creation, FactionUID data";
    return nullptr;
}

int StartingValue(int maximum, int percent) {
    return percent == -1 ? maximum : std::max(1, PercentOf(maximum, percent));
}

std::string PickName(const TUnit* owner, const TModel& model) {
    const TFaction* faction = owner ? owner->GetFaction() : nullptr;
    if (!faction) return {};
    const TUnitDef& def = owner->GetUnitDef();
    return faction->GetNewElementName(model, def.Area != NoUID ? def.Area : def.AltArea);
}

/// The points that lie between this level and the one below.
std::int64_t PointsForLevel(int progRate, int level) {
    return std::int64_t{progRate} * level * expProgCoeff / 100;
}

} // namespace

std::unique_ptr<TSubUnit> TSubUnit::Create(const TUnit* owner, const TSubUnitStruc& record) {
    const int uid = MakeGameUID(record.UID);
    if (const char* flaw = FindFlaw(uid, record)) {
        LogMsg({"TSubUnit.Create", flaw}, Critical);
        return nullptr;
    }

    auto element = std::make_unique<TSubUnit>();
    element->UID = uid;
    element->ModelUID = record.ModelUID;
    element->FactionUID = record.FactionUID;
    element->SetHits(StartingValue(element->MaxHits(), record.HitsPerc));
    element->SetCohesion(StartingValue(element->MaxCohesion(), record.CohesionPerc));
    element->SetExperience(record.Experience);
    element->Name = record.Name == GenName ? PickName(owner, element->GetModel()) : record.Name;
    element->SupplyGen = record.SupplyGen == -1 ? element->SupplyStore() : record.SupplyGen;
    element->SupplyAmmo = record.SupplyAmmo == -1 ? element->AmmoStore() : record.SupplyAmmo;
    element->SupplyPower = record.SupplyPower == -1 ? element->PowerStore() : record.SupplyPower;
    element->UnsupplyCount = record.UnsupplyCount;
    element->UnitUID = record.UnitUID;
    element->SeniorityMod = record.SeniorityMod;
    element->DeathChanceMod = record.DeathChanceMod;
    element->PromoteFlag = record.PromoteFlag;
    element->AirMissions = record.AirMissions;
    if (GameSim && GameSim->Host && GameSim->Host->RandomGeneralsMode) element->RandomizeLeader();
    element->RebuildAbilities();
    return element;
}

void TSubUnit::BindUnit(TUnit& unit) {
    pUnit = &unit;
    UnitUID = unit.UID;
    FactionUID = unit.FactionUID;
}

const TModel& TSubUnit::GetModel() const {
    return *Models.begin()[ModelUID];
}

const TModel* TSubUnit::GetModelUnchecked() const {
    return Models.Get(ModelUID);
}

int TSubUnit::GetKind() const {
    return GetModel().Kind;
}

int TSubUnit::GetModelClass() const {
    return GetModel().Class;
}

int TSubUnit::GetFamily() const {
    return GetModel().Family;
}

int TSubUnit::GetSubType() const {
    return GetModel().SubType;
}

TFaction* TSubUnit::GetFaction() const {
    return GameSim ? GameSim->CurrentFactions->GetFactionByUID(FactionUID) : nullptr;
}

TGroup* TSubUnit::GetGroup() const {
    return pUnit ? pUnit->GetParentGroup() : nullptr;
}

int TSubUnit::GetRegionUID() const {
    return pUnit ? pUnit->StartSubSpace : NoUID;
}

const std::string& TSubUnit::GetName() const {
    return Name.empty() ? GetModel().Name : Name;
}

bool TSubUnit::IsDestroyed() const {
    return Hits < 0 || (Hits == 0 && !GetModel().SurvivesZeroHits);
}

bool TSubUnit::IsAmong(ElementsOf selection) const {
    return selection == ElementsOf::TroopsAndLeaders || IsLeader() == (selection == ElementsOf::Leaders);
}

int TSubUnit::GetModifier(int modifier) const {
    const TFaction* faction = GetFaction();
    return faction ? faction->FM_GetFacModValue(modifier, GetFamily()) : 0;
}

int TSubUnit::WithPercentModifier(int value, int modifier) const {
    const int percent = GetModifier(modifier);
    return percent == 0 ? value : ApplyPercent(value, percent);
}

int TSubUnit::GetCicBonus(int slot) const {
    const TGroup* group = GetGroup();
    const TFaction* faction = group ? GetFaction() : nullptr;
    if (!faction || faction->Military.CommanderMods.empty() || !RegionDefs.IsRegion(group->StartSubSpace)) return 0;
    return faction->GetCICAbilityMod(RegionDefs.Get(group->StartSubSpace)->GrandArea, slot);
}

int TSubUnit::GetEffectiveCohesion() const {
    const TFaction* faction = GetFaction();
    return std::max(0, Cohesion + (faction ? faction->Battle.CohesionMod : 0));
}

int TSubUnit::GetExperienceLevel() const {
    if (ExpLevel != NotComputed) return ExpLevel;
    ExpLevel = 0;
    const int progRate = GetProgRate();
    std::int64_t rest = Experience;
    while (progRate > 0 && ExpLevel < expMaxLevel && rest >= PointsForLevel(progRate, ExpLevel + 1))
        rest -= PointsForLevel(progRate, ++ExpLevel);
    return ExpLevel;
}

int TSubUnit::GetExperienceToNextLevel() const {
    const int progRate = GetProgRate();
    const int reached = GetExperienceLevel();
    if (progRate < 1 || reached >= expMaxLevel) return NoNextLevel;
    std::int64_t total = 0;
    for (int level = 1; level <= reached + 1; ++level) total += PointsForLevel(progRate, level);
    return ClampToInt(total);
}

int TSubUnit::GetExperienceTerm(int hundredthsPerLevel) const {
    const int level = GetExperienceLevel();
    return level == 0 ? 0 : PercentOf(level, hundredthsPerLevel);
}

void TSubUnit::SetHits(int hits) {
    Hits = std::max(0, hits);
}

void TSubUnit::SetCohesion(int cohesion) {
    if (IsLeader())
        if (const int maximum = MaxCohesion(); Cohesion != maximum) cohesion = maximum;
    Cohesion = std::max(0, cohesion);
}

void TSubUnit::SetExperience(int points) {
    if (points == Experience || GetProgRate() <= 0) return;
    Experience = std::max(0, points);
    ExpLevel = NotComputed;
    GetExperienceLevel();
}

void TSubUnit::SetModelUID(int uid) {
    const bool wasLeader = GetModel().IsLeader(), isLeader = Need(Models.TryGet(uid), "model").IsLeader();
    if (wasLeader == isLeader || (ModelUID == 0 && isLeader)) {
        ModelUID = uid;
        return;
    }
    LogMsg({"TSubUnit.SetModelUID", ModelUID, ">", uid,
            wasLeader ? "Conversion of a leader into a non leader is for now prohibited. If this is not an error, "
                        "contact the Team to lift the restriction."
                      : "Conversion of a non leader into a leader is for now prohibited. If this is not an error, "
                        "contact the Team to lift the restriction."},
           Error);
}

int GetMaxLongRange(const TSubUnits& elements) {
    return MaxOver(elements, [](TSubUnit* element) { return element->Range(RangeBand::Long); });
}
