// From an attack on a unit to the element that receives it, by way of a charge when the attacker can make one.
#include "combat/UBattleEngine.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

constexpr const char* Operation = "TBattleEngine.MakeAttack";

/// What an attack is after.
struct TAim {
    int SignaturePercent = 100;
    bool AtSupport = false; ///< it has found a way past the line
    bool Charging = false;
};

TAim TakeAim(const TSubUnit& attacker, const TBattlePlanDef* attackPlan, const TBattlePlanDef* defencePlan, int range) {
    TAim aim;
    const auto tryBypass = [&](int chance) {
        if (!aim.AtSupport && chance >= 1) aim.AtSupport = Dice(100) <= chance;
    };
    const auto apply = [&](const TBattlePlanDef& plan, int signature, int bypass) {
        aim.SignaturePercent = Round(signature * aim.SignaturePercent / 100.0);
        if (IsAssault(range) || plan.BypassAlsoRanged) tryBypass(bypass);
    };

    if (attacker.IsSupport()) tryBypass(cbtByPassSupportToSupport);
    if (defencePlan) apply(*defencePlan, defencePlan->ModSignature, defencePlan->OwnBypassSupport);
    if (attackPlan) apply(*attackPlan, attackPlan->ModOppSignature, attackPlan->OppBypassSupport);
    return aim;
}

// --- Charges and disruptions

int ShockValue(const TSubUnit& attacker) {
    const TGroup& group = *attacker.GetGroup();
    int value = attacker.TQ() + group.GetBattleBonuses(NoUID, attacker).ChargerMod;
    if (const TSubUnit* leader = attacker.GetUnit()->GetLeader())
        value += leader->OffensiveRating();
    else if (const TSubUnit* commander = group.GetCommander())
        value += Round(commander->OffensiveRating() / 2.0);
    return value;
}

void BreakTrench(const TSubUnit& attacker, TGroup& defenders) {
    defenders.SetEntrenchment(defenders.Entrenchment - 1);
    if (!inoNewBattleSoundSystem) Display().PlaySound("$sndDisrupterCbtActionTrench");
    TBattleEngine::Log({attacker.GetName(), "has removed one level of entrenchment"});

    TFaction& attackers = *attacker.GetFaction();
    const std::string place = defenders.GetStartRegionName();
    defenders.GetFaction()->Events->AddMessage(News::OurTrenchBroken, defenders.StartSubSpace,
                                               {place, attackers.GetName(), attacker.GetName()});
    attackers.Events->AddMessage(News::TheirTrenchBroken, defenders.StartSubSpace,
                                 {place, defenders.GetName(), attacker.GetName()});
}

/// Only in an assault in the open. Trenches and steady troops make it harder.
bool TryShock(const TSubUnit& attacker, const TUnit& target, int range) {
    constexpr int ChargeDie = 20, DisruptionDie = 30, CryChance = 30;
    TGroup& defenders = *target.GetParentGroup();
    if (!IsAssault(range) || !rulCohesion || defenders.IsSheltered()) return false;
    const bool charges = attacker.HasAttribute("*charge*"), disrupts = attacker.HasAttribute("*disrupt*");
    if (!charges && !disrupts) return false;

    const int value = ShockValue(attacker) +
                      defenders.Entrenchment * (charges ? cbtChargeTQModTrench : cbtDisruptTQModTrench) -
                      target.GetCohesionPercent() / std::max(1, charges ? cbtChargePenCohChunk : cbtDisruptPenCohChunk);
    if (Dice(charges ? ChargeDie : DisruptionDie) > value) return false;

    TBattleEngine::Trace({attacker.GetName(), charges ? "is charging!" : "is disrupting!"});
    if (!inoNewBattleSoundSystem) {
        if (charges)
            TBattleEngine::PlayUnitSound(attacker.GetRegionUID(), attacker, CryChance, BattleCry::Charge);
        else
            Display().PlaySound("$sndDisrupterCbtAction");
    }
    if (disrupts && defenders.Entrenchment > 0 && Dice(100) <= cbtDisruptRemTrenchPerc)
        BreakTrench(attacker, defenders);
    return true;
}

// --- The defender

TSubUnit* DrawDefender(const TSubUnit& attacker, const TUnit& target, const TAim& aim) {
    using Element = const TSubUnit&;
    const auto bySignature = [&](Element e) {
        return std::max(1, Round(e.Hits * e.GetCbtSignature() / 100.0 * aim.SignaturePercent / 100));
    };
    const auto byFatigue = [](Element e) { return std::min(MaxBagWeight, e.MaxCohesion() - e.GetEffectiveCohesion()); };
    const auto isMounted = [](Element e) {
        return e.GetFamily() >= Family::CavalryCategory && e.GetFamily() <= Family::SuperHeavyVehicle;
    };

    // Each choice is only tried when those before it have found nobody.
    TRandomBag bag;
    const auto orElse = [&](auto fits, auto weight) {
        if (!bag.IsEmpty()) return;
        for (int index = 0; index < target.Count(); ++index)
            if (Element element = *target.GetSubUnit(index); fits(element)) bag.Add(index, weight(element));
    };
    const auto anybody = [](Element) { return true; };
    const auto inLine = [](Element e) { return !e.IsSupport(); };

    if (attacker.GetKind() == target.GetKind()) {
        if (aim.AtSupport) orElse([](Element e) { return e.IsSupport(); }, bySignature);
        if (aim.Charging) {
            orElse([&](Element e) { return inLine(e) && !e.Battle.BattleOut; }, byFatigue);
            orElse(inLine, byFatigue);
        }
        orElse([&](Element e) { return inLine(e) && !isMounted(e); }, bySignature);
        orElse(inLine, bySignature);
        orElse(anybody, [](Element e) { return e.Hits; });
    }
    orElse(anybody, bySignature);
    return target.GetSubUnit(bag.Draw());
}

} // namespace

TSubUnit* TBattleEngine::MakeAttack(TSubUnit& attacker, TUnit*& target, int range, int round) {
    if (!target) {
        Log({Operation, "While picking DEFUnit:", "Erroneous logic"}, Critical);
        return nullptr;
    }
    const TGroup& defenders = Need(target->GetParentGroup(), "defending group");
    TAim aim =
        TakeAim(attacker, Plans.GetFollowedPlan(round, attacker), Plans.GetPlanDefForGroup(round, defenders), range);

    if (attacker.GetUnit()->IsSupportUnit())
        if (TUnit* strongest = defenders.GetUnitWithMostHits()) target = strongest;
    if (target->Count() == 0) {
        Log({Operation, "This unit dont have SU", target->UID, target->GetDisplayName()}, Critical);
        return nullptr;
    }

    aim.Charging = attacker.Battle.Charging = TryShock(attacker, *target, range);
    TSubUnit* defender = DrawDefender(attacker, *target, aim);
    Trace({"Attacker targeting", defender->UID, defender->GetName()});
    return defender;
}
