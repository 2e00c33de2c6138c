// An element's condition in percent, its daily recovery of cohesion, and its readiness in battle.
#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "world/regions/UPopularMood.h"

namespace {

/// Hundredths of a cohesion point a day.
namespace Recovery {
constexpr int LandGroup = 100, Entrenched = 50, InStructure = 100, InHarbor = 200, Offensive = -50, Resting = 100;
constexpr int Tribal = 200, TradingShip = 100, Besieged = -100, EnemyStructure = -50, Embarked = -50;
constexpr int Irregular = 50, NavalEngineers = 50;
constexpr int ByAILevel[] = {0, -25, 50, 75, 100};
} // namespace Recovery

int SumParam(const TAbilityList& abilities, int param) {
    return SumOver(abilities, [&](const TAbiSubU* ability) { return ability->Def->Params[param]; });
}

/// So much that the refit would end in one turn; ships may need a yard for it.
int RefitRecovery(const TSubUnit& element, const TRegionCmn& region) {
    const int points = Round(static_cast<double>(element.MaxCohesion()) * element.GetRefitPercent() / DaysPerTurn);
    if (bldNavalBaseNeeds <= 0 || element.GetKind() != ForceKind::Naval) return points;

    constexpr int YardRequired = 2, PercentPerYardLevel = 5;
    const int yard = std::max(0, region.Structures.GetMaxAttribute("*NavalBuild*", OnlyBuilt::Yes));
    if (yard == 0 && bldNavalBaseNeeds == YardRequired) return 0;
    return std::max(0, points + PercentOf(points, yard * PercentPerYardLevel));
}

int RestRecovery(const TSubUnit& element, const TGroup& group, const TFaction& faction, int regionUID) {
    const bool sheltered = group.IsSheltered();
    int points = element.GetModifier(Modifier::CohesionRecovery);
    if (sheltered)
        points += Recovery::InStructure;
    else if (group.Entrenchment > 0)
        points += Recovery::Entrenched;
    if (group.Posture == Posture::Offensive) points += Recovery::Offensive;
    if (element.GetKind() == ForceKind::Land &&
        (sheltered || group.Posture == Posture::Passive || element.GetUnit()->HasMarkedElement()))
        points += Recovery::Resting;
    if (faction.GetKind() == FactionKind::Tribal) points += Recovery::Tribal;

    const TRegion* view = faction.Regions->Fetch(regionUID);
    if (group.IsLand()) {
        points += Recovery::LandGroup + (view ? std::max(0, view->GetLoyalty() - 50) : 0);
    } else if (group.IsNaval()) {
        if (view && view->IsPort()) points += Recovery::InHarbor;
        if (faction.Trade.CommerceZones.HasKey(regionUID) && element.HasAttribute(CommerceShipTag))
            points += Recovery::TradingShip;
    }
    return points;
}

/// What counts in refit and out of it.
int SituationRecovery(const TSubUnit& element, const TGroup& group, const TFaction& faction, const TRegionCmn& region) {
    int points = 0;
    if (group.IsLand()) {
        if (group.IsBesieged()) points += Recovery::Besieged;
        if (IsIndexOf(faction.AILevel, Recovery::ByAILevel)) points += Recovery::ByAILevel[faction.AILevel];
    }
    if (group.Posture != Posture::Passive &&
        GameSim->Regions->IsEnemyStructureRegion(faction.UID, region.UID, TRegionCmns::JudgeBy::AnyStructure))
        points += Recovery::EnemyStructure;
    if (element.GetKind() == ForceKind::Land && group.IsNaval()) points += Recovery::Embarked;
    if (element.GetSubType() == SubType::Irregular) points += Recovery::Irregular;
    if (element.GetKind() == ForceKind::Naval &&
        AnyWhere(region.Groups, [](TGroup* present) { return present->HasElementOfFamily(Family::NavalEngineer); }))
        points += Recovery::NavalEngineers;
    if (GameSim->IsTutorial && !faction.IsComputerPlayer()) points += 5 * cohMoveCoeffMilContr;
    return points;
}

/// The troop quality that its group's battle abilities give it here.
int DisciplineBonus(const TSubUnit& element) {
    const TGroup* group = element.GetGroup();
    return group ? group->GetBattleBonuses(TerrainOfRegion(group->StartSubSpace), element).DiscTQ : 0;
}

constexpr int ReadinessPerDiscipline = 10;

} // namespace

int TSubUnit::GetHitsPercent() const {
    return PercentOfMaximum(Hits, MaxHits());
}

void TSubUnit::SetHitsPercent(int percent) {
    const int maximum = MaxHits();
    SetHits(Clamp(PercentOf(maximum, percent), 1, maximum));
}

void TSubUnit::AddHitsPercent(int percent) {
    const int maximum = MaxHits();
    SetHits(Clamp(Hits + PercentOf(maximum, percent), 1, maximum));
}

int TSubUnit::GetCohesionPercent(CohesionAt when) const {
    if (!rulCohesion || IsLeaderOnly()) return 100;
    if (when == CohesionAt::Now) return PercentOfMaximum(GetEffectiveCohesion(), MaxCohesion());
    // Nothing was noted for an element that has appeared since: its present state stands in.
    if (Turn.MaxCohesionAtTurnStart == 0) return GetCohesionPercent();
    return PercentOfMaximum(Turn.CohesionAtTurnStart,
                            TurnIsBeingHosted() ? Turn.MaxCohesionAtTurnStart : MaxCohesion());
}

void TSubUnit::SetCohesionPercent(int percent) {
    if (!rulCohesion) return;
    const int maximum = MaxCohesion();
    SetCohesion(Clamp(PercentOf(maximum, percent), 1, maximum));
}

void TSubUnit::AddCohesionPercent(int percent) {
    if (!rulCohesion) return;
    const int maximum = MaxCohesion();
    SetCohesion(Clamp(Cohesion + PercentOf(maximum, percent), 1, maximum));
}

int TSubUnit::GetStrengthEfficiency() const {
    const int percent = GetHitsPercent();
    return percent <= 25 ? 50 : percent <= 50 ? 75 : 100;
}

int TSubUnit::GetRefitPercent() const {
    return GetKind() == ForceKind::Naval ? 75 : 50;
}

int TSubUnit::GetRefitCohesionThreshold() const {
    return PercentOf(MaxCohesion(), GetRefitPercent());
}

int TSubUnit::GetRecoveryModPercent() const {
    const TGroup* group = GetGroup();
    if (!rulCohesion || !group) return 100;

    int percent = 100;
    const TRegion* region = pUnit->GetRegion();
    const TSubUnit* chief = region ? region->FindSubUnitInGroups(GetKind()) : nullptr;
    if (chief && chief != group->GetCommander() && chief->GetGroup()->HasEntriesAt(AbilityKind::Cohesion))
        for (int appliance : {Appliance::Leader, Appliance::Group})
            percent += SumParam(chief->GetAbilities(appliance, AbilityKind::Cohesion), CohesionParam::Recovery);
    if (group->HasEntriesAt(AbilityKind::Cohesion))
        percent += SumParam(group->GetGroupAbilities(AbilityKind::Cohesion, this), CohesionParam::Recovery);
    if (group->HasEntriesAt(AbilityKind::HomeBonus) && IsInHomeArea(GetRegionUID()))
        percent += SumParam(group->GetGroupAbilities(AbilityKind::HomeBonus, this), HomeBonusParam::Recovery);
    if (pUnit->HasAbilityKind(AbilityKind::Cohesion))
        percent += SumParam(pUnit->GetApplicableAbilities(AbilityKind::Cohesion, this), CohesionParam::Recovery);
    return std::max(0, percent);
}

double TSubUnit::GetDailyCohesionRecovery() const {
    const TGroup* group = GetGroup();
    if (!group || GetEffectiveCohesion() >= MaxCohesion()) return 0;
    return ForecastDailyRecovery(*group, group->StartSubSpace);
}

double TSubUnit::ForecastDailyRecovery(const TGroup& group, int regionUID) const {
    const TFaction* faction = group.GetFaction();
    const TRegionCmn* region = faction ? GameSim->Regions->Fetch(regionUID) : nullptr;
    if (!rulCohesion || !region || !pUnit->IsSupplied()) return 0;

    const bool inRefit = Refit == 1;
    double hundredths = inRefit ? RefitRecovery(*this, *region) : RestRecovery(*this, group, *faction, regionUID);
    hundredths += SituationRecovery(*this, group, *faction, *region);
    hundredths += (faction->GetRulerImperialism() - rulerNoChangeValue) * rulerChangeCohesionRegain;
    if (!inRefit) hundredths = GetRecoveryModPercent() * hundredths / 100;
    if (rulNationalMorale >= 0) hundredths = faction->GetMoraleEfficiency() * hundredths / 100;

    const int mood = GetRecoveryPercent(region->PopBehaviour);
    double points = (mood == 100 ? hundredths : Round(hundredths * mood / 100)) / 100;
    if (inRefit) points = GetBuildRate() * points / 100;
    return points * (GetCicBonus(CicSlot::CohesionRecovery + GetModelClass()) + 100) / 100;
}

int TSubUnit::GetReadiness(int base) const {
    constexpr int AverageTQ = 5, ReadinessPerTQ = 5;
    const std::int64_t hits = Hits * std::int64_t{100}, maximum = MaxHits();
    const int shaken = hits < 15 * maximum ? 20 : hits < 30 * maximum ? 10 : 0;
    return base + GetEffectiveCohesion() - shaken + (TQ() - AverageTQ) * ReadinessPerTQ +
           DisciplineBonus(*this) * ReadinessPerDiscipline;
}

int TSubUnit::GetMaxReadiness(int base) const {
    return base + MaxCohesion() + DisciplineBonus(*this) * ReadinessPerDiscipline;
}

int TSubUnit::GetReadinessPercent(int base) const {
    if (!rulCohesion || GetFamily() == Family::Leader) return 100;
    return PercentOfMaximum(GetReadiness(base), std::max(1, GetMaxReadiness(base)));
}

int TSubUnit::GetFireEfficiency(int range, int base) const {
    if (!rulCohesion) return 100;
    if (GetEffectiveCohesion() == 0) return 0;
    const int threshold = range < 1 ? 60 : 40;
    return 100 - std::max(0, threshold - GetReadinessPercent(base)) / 2;
}

bool TSubUnit::PassesReadinessTest(int base) const {
    const int percent = GetReadinessPercent(base);
    return percent >= 100 || percent >= Dice(100);
}

bool TSubUnit::PassesTQTest() const {
    if (GetHitsPercent() == 100) return true;
    const TGroup* group = GetGroup();
    const TSubUnit* commander = group ? group->GetCommander() : nullptr;
    const int quality = TQ() + DisciplineBonus(*this);
    const int leadership = commander ? commander->GetRatingFor(group->Posture) : 0;
    if (quality >= Dice(10) || leadership >= Dice(10)) return true;
    if (FullDebug)
        LogMsg({"Failed TQ in battle", GetName(), "Adj Quality", quality, "Leader bonus", leadership}, Reporting,
               BattleLog);
    return false;
}

bool TSubUnit::CanAssault(const TTerrainDef& battleground) const {
    const bool city = &battleground == TerrainDefs.City, fort = &battleground == TerrainDefs.Fort;
    if ((!city && !fort) || !HasAttribute("*SkipAssault*")) return true;
    if ((city && cbtSkipCavOnAssaultCity) || (fort && cbtSkipCavOnAssaultFortB)) return false;
    if (!fort || !cbtSkipCavOnAssaultFortNB || !RegionDefs.IsRegion(GetRegionUID())) return true;
    const TStructure* walls = GameSim->Regions->GetFortStructure(GetRegionUID());
    return !walls || walls->IsFullyBreached();
}
