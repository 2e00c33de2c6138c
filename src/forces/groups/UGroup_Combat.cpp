// A group in battle: its target, the damage that it takes, the loss of its leaders, and its bombardment.
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/ULostCommander.h"
#include "foundation/maths/URepeats.h"
#include "game/UGameSim.h"

namespace {

constexpr int SupplyPerHitAbsorbed = 5, CohesionPerHitAbsorbed = 5;

// --- Damage

/// What is left of the weather's hits after the group's hardiness and its supply units.
int AbsorbAttrition(const TGroup& group, int hits) {
    hits = std::max(0, ApplyPercent(hits, group.GetHarshWeatherProtection()));
    for (int draws = Repeats(hits); draws > 0; --draws) {
        TUnit* train = group.PickUnitOfSubTypes({SubType::Supply}, SkipLoneLeaders::Yes, PickCriterion::Equal);
        if (!train) break;
        if (train->GetTotalCurrentSupplies(SupplyType::General) < SupplyPerHitAbsorbed) continue;
        train->RemoveSupplies(SupplyType::General, SupplyPerHitAbsorbed);
        --hits;
    }
    return hits;
}

TUnit* PickVictim(const TGroup& group, const TDamageRecord& order) {
    const auto pickOf = [&](int subType) {
        return group.PickUnitOfSubTypes({subType}, SkipLoneLeaders::Yes, PickCriterion::Strength);
    };
    TUnit* unit = order.Bombardment ? pickOf(SubType::Ship) : nullptr;
    if (!unit && order.Bombardment && !group.HasSpecOrder(SpecialOrder::RiverTransport))
        unit = pickOf(SubType::Artillery);
    if (!unit) unit = group.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::Yes);
    return unit ? unit : group.PickSupportUnit(SkipLoneLeaders{order.SpareLoneLeaders}, WeighByHits::Yes);
}

/// The share of a bombardment's hits that get through a unit's protection.
double GetExposure(const TUnit& unit) {
    const int protection = unit.GetAverageProtection();
    const int steps = protection > 0 ? protection : 1 - protection;
    const int percent = protection > 0 ? cbtProtCoef : 200 - cbtProtCoef;
    double share = 1;
    for (int step = 0; step < Repeats(steps); ++step) share = share * percent / 100;
    return share;
}

bool CohesionAbsorbsHit(const TUnit& unit) {
    if (Dice(100) > 50) return false;
    TSubUnit* element = unit.GetRandomElement(SkipLeaders::Yes);
    if (!element || element->GetEffectiveCohesion() < CohesionPerHitAbsorbed) return false;
    element->ChangeCohesion(-CohesionPerHitAbsorbed);
    return true;
}

void Strike(TGroup& group, TUnit& unit, int chunk, TDamageRecord& order) {
    const bool protectedByArmour = order.Bombardment && !group.HasSpecOrder(SpecialOrder::RiverTransport);
    TDamageRecord share = order;
    share.Hits = RandomRound(chunk * (protectedByArmour ? GetExposure(unit) : 1));
    if (rulCohesion && order.Attrition && share.Hits > 0 && CohesionAbsorbsHit(unit)) --share.Hits;
    if (share.Hits <= 0) return;

    const int before = unit.GetTotalHits();
    DamageResult result = unit.ApplyHitDamage(share);
    order.Losses += before - unit.GetTotalHits();
    if (result == DamageResult::OnlyLeadersLeft) result = unit.ResolveLeaderFate();
    if (result != DamageResult::Destroyed) return;
    OwnerOf(group).NoteModelSeen(unit);
    group.RemoveUnit(unit);
    group.CalcCommander();
}

/// Counts the order's hits down. True when only leaders are left who count for nothing.
bool DealHits(TGroup& group, TDamageRecord& order) {
    while (order.Hits > 0 && !group.IsEmpty()) {
        if (order.SpareLoneLeaders && group.IsLeadersOnly()) return true;
        TUnit* unit = PickVictim(group, order);
        if (!unit) {
            if (!order.SpareLoneLeaders) LogMsg({"TGroup.MakeDamage", "No unit picked, erroneous logic"}, Error);
            break;
        }
        const int chunk = Clamp(order.HitsPerPick, 1, order.Hits);
        order.Hits -= chunk;
        Strike(group, *unit, chunk, order);
    }
    return false;
}

// --- Leaders

/// His regiments stay.
void RemoveLeader(TGroup& group, TSubUnit& leader) {
    TUnit& led = *leader.GetUnit();
    if (led.Count() > 1) {
        if (!led.CanSplitCombined()) led.SliceToElements(SliceOff::AllElements);
        while (led.CanSplitCombined() && led.HasLeader() && led.SplitCombined()) {
        }
        group.Update(UpdateLevel::Full);
    }
    TUnit& holder = Need(leader.GetUnit(), "unit of the leader");
    if (holder.Count() > 1)
        holder.RemoveSubUnit(leader);
    else
        group.RemoveUnit(holder);
}

// --- Bombardment

bool TakesPart(const TSubUnit& element, const TGroup& group, const TBombardment& fire) {
    if (element.Range(RangeBand::Long) < fire.Range) return false;
    if (group.IsNaval() && element.GetKind() != ForceKind::Naval) return false;
    const int only = element.GetModel().TargetType;
    return !(fire.TargetKind == ForceKind::Land && only == ForceKind::Naval) &&
           !(fire.TargetKind == ForceKind::Naval && only == ForceKind::Land);
}

double GetFireValue(const TSubUnit& element, bool attacking, int range, const TBattleBonusAbiDesc& bonus) {
    if (range <= 0) return element.Assault(attacking ? AssaultRole::Attack : AssaultRole::Defence) * bonus.Aslt / 100.0;
    const int fire = attacking ? element.OffFire(range) * bonus.Off : element.DefFire(range) * bonus.Def;
    return fire / 100.0 * (element.ROF(range) + bonus.ROF);
}

/// What the ground and its own quality make of an element's fire.
double GetGroundFactor(const TSubUnit& element, bool attacking, const TTerrainDef& terrain, int weather, int tqBonus) {
    const int subType = element.GetSubType();
    const int fire = attacking ? terrain.GetATKFire(weather, subType) : terrain.GetDEFFire(weather, subType);
    const int quality =
        element.TQ() + tqBonus + (attacking ? terrain.GetATKTQ(weather, subType) : terrain.GetDEFTQ(weather, subType));
    return fire / 100.0 * (100 + 5 * (quality - 5)) / 100;
}

/// False when it has too little ammunition for all its fire. It shoots off what it has.
bool PayAmmo(TSubUnit& element, const TBombardment& fire) {
    const bool naval = element.GetKind() == ForceKind::Naval;
    if (naval) element.Battle.AmmoSpent = false;
    if (!fire.UseAmmo || element.Battle.AmmoSpent) return true;

    const int use = element.GetAmmoUsageRounded();
    if (fire.Range <= 0) return element.SupplyAmmo >= use;
    const int price = naval ? 2 * element.ROF(fire.Range) * use : use;
    element.Battle.AmmoSpent = element.SupplyAmmo >= price;
    element.SupplyAmmo = std::max(0, element.SupplyAmmo - price);
    return element.Battle.AmmoSpent;
}

bool HasAmpleShot(const TGroup& group) {
    if (!group.IsLand()) return false;
    const auto storesShotInside = [](const TGroup& other) {
        return other.IsSheltered() && other.CountSupplySources() > 0;
    };
    const TRegion& home = HomeOf(group);
    return group.CountSupplySources() > 0 || (group.IsSheltered() && AnyWhere(home.Groups, storesShotInside)) ||
           home.FindDepot();
}

/// What holds for all its guns alike: command, stores and prepared positions.
double GetBatteryFactor(const TGroup& group) {
    double factor = group.GetCommandEfficiency() / 100.0;
    if (group.Posture == Posture::Offensive) factor = factor * (100 - group.GetStackCmdPenaltyDefault()) / 100;
    if (HasAmpleShot(group)) factor = factor * 110 / 100;
    for (int level = 0; level < Repeats(group.Entrenchment); ++level) factor = factor * (200 - cbtProtCoef) / 100;
    return factor;
}

} // namespace

// --- Its target

void TGroup::SetTarget(const TGroup& enemy) {
    const bool own = enemy.FactionUID == FactionUID;
    if (own || OwnerOf(*this).IsAllyOfUID(enemy.FactionUID)) {
        LogMsg({"TGroup.SetTarget", "This group", UID, GetName(),
                own ? "is targeting a group of his faction" : "is targeting a group of a friendly faction"},
               Error);
        return;
    }
    TargetFactionUID = enemy.FactionUID;
    TargetGroupUID = enemy.UID;
    if (FullDebug) LogMsg({"TGroup.SetTarget", GetName(), "is targetting", enemy.GetName()}, Reporting, BattleLog);
}

TFaction* TGroup::GetFightAgainstFaction() const {
    if (TargetFactionUID == NoUID) return nullptr;
    TFaction* faction = GameSim->Factions->GetFactionByUID(TargetFactionUID);
    if (!faction)
        LogMsg({"TGroup.GetFightAgainstFaction", UID, GetName(), "unable to find the faction", TargetFactionUID},
               Error);
    return faction;
}

int TGroup::GetTargetAlertness() const {
    const TFaction* faction = GetFightAgainstFaction();
    const TGroup* target = faction ? faction->GetGroupByUID(TargetGroupUID) : nullptr;
    return target ? target->Battle.BattleValue : 0;
}

TGroup* TGroup::GetTargetGroup() {
    const TFaction* faction = TargetGroupUID == NoUID ? nullptr : GetFightAgainstFaction();
    if (!faction) return nullptr;
    TGroup* target = faction->GetGroupByUID(TargetGroupUID);
    if (!target) TargetFactionUID = TargetGroupUID = NoUID;
    return target;
}

int TGroup::GetCallOffChance() const {
    if (Posture != Posture::Offensive) return 0;
    if (Battle.Routed) return 100;
    const TSubUnit* commander = GetCommander();
    const TAbiSubU* ability = GetBestCommanderAbility(AbilityKind::Retreat);
    return 100 - (commander ? 10 * commander->OffensiveRating() : 0) + (ability ? ValueByLevel(*ability, 10) : 0) -
           GetCohesionPercent();
}

int TGroup::GetCommandEfficiency() const {
    const TSubUnit* commander = GetCommander();
    if (!commander) return 100;
    return ApplyPercent(100 - GetStackCmdPenaltyDefault(), commander->GetRatingFor(Posture) * cbtLeaderBonus);
}

// --- Losses

bool TGroup::MakeDamage(TDamageRecord& order) {
    const bool onlyLeadersLeft = Guarded("TGroup.MakeDamage", false, [&] {
        int& cause = OwnerOf(*this).Losses.Cause;
        const OnExit stopRecording([&] { cause = LossCause::NotRecorded; });
        if (order.Attrition) order.Hits = AbsorbAttrition(*this, order.Hits);
        if (order.Bombardment || order.Attrition)
            cause = order.Bombardment ? LossCause::Bombardment : LossCause::Weather;
        return DealHits(*this, order);
    });
    order.Hits = std::max(0, order.Hits);
    Update(UpdateLevel::Full);
    return onlyLeadersLeft || IsEmpty();
}

std::vector<int> TGroup::CheckLeaderLosses() {
    std::vector<int> lostModels;
    for (const TUnit* unit : LastToFirst(Units)) {
        TSubUnit* leader = unit->GetParentGroup() == this ? unit->GetLeader() : nullptr;
        if (!leader || GetSubUnitCount() == 1 || leader->GetCombatDeathChance() < Dice(10000)) continue;
        TellOfLostCommander(OwnerOf(*this).Events->MakeLeaderLostEvent(leader->GetName(), StartSubSpace), *this,
                            *leader);
        OwnerOf(*this).NoteModelSeen(*unit); // he must not come back as a new man
        lostModels.push_back(leader->ModelUID);
        RemoveLeader(*this, *leader);
        Update(UpdateLevel::Full);
    }
    return lostModels;
}

// --- Bombardment

int TGroup::GetDamageCapabilityAtRange(const TBombardment& fire) {
    if (!fire.IgnoreEntrenchment && IsLand() && !IsSheltered() && Entrenchment < bmbMinEntrenchLevel) return 0;
    const TTerrainDef& terrain = Need(GetBattleTerrain().Terrain, "terrain");
    const bool attacking = Posture == Posture::Offensive;
    const double battery = GetBatteryFactor(*this);
    CollectBattleAbilities();

    int sum = 0;
    for (TSubUnit* element : Elements()) {
        if (!TakesPart(*element, *this, fire)) continue;
        const TBattleBonusAbiDesc bonus = GetBattleBonuses(terrain.UID, *element);
        double value = GetFireValue(*element, attacking, fire.Range, bonus) * battery *
                       GetGroundFactor(*element, attacking, terrain, GetWeather(), bonus.DiscTQ);
        if (!PayAmmo(*element, fire)) value /= 2;
        if (FullDebug)
            LogMsg({"TGroup.GetDamageCapabilityAtRange", element->UID, element->GetName(), "bombards with a value of",
                    Round(value)},
                   Reporting, HostLog);
        sum += RandomRound(value);
    }

    int hits = RandomRound(double(sum) * (IsLand() ? bmbHitCoeffLand : bmbHitCoeffNav) / 100);
    if (fire.Spread) hits = RandomRound(double(hits) * (50 + Dice(100)) / 100);
    return Clamp(hits, 0, IsLand() ? bmbMaxHitsDoneByLand : bmbMaxHitsDoneByNav);
}

bool TGroup::CanNavalBombard() const {
    return IsNaval() && !Battle.HasBombarded && GetMaxRange() >= bmbRange && !IsInHarbor() &&
           CanAllUnitsMove(StartSubSpace, WithPartner::No);
}

// --- Power

TUnit* TGroup::GetStrongestUnit(SkipFixed skip) const {
    TUnit* strongest = nullptr;
    int highest = -1;
    for (TUnit* unit : Units) {
        if (skip == SkipFixed::Yes && unit->IsFixed()) continue;
        if (const int power = unit->GetPower(); power > highest) {
            highest = power;
            strongest = unit;
        }
    }
    return strongest;
}

int TGroup::GetAverageLinePower() const {
    return SumOver(Units, [](const TUnit& unit) { return unit.IsLineUnit() ? unit.GetPower() : 0; }) /
           NonZero(CountLineUnits());
}
