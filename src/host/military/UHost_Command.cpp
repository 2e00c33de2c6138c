// High command: allied troops that rally to a leader, what a GHQ gives its corps, and the price of appointments.
#include "factions/military/USlights.h"
#include "host/military/UMilitaryPhase.h"

namespace {

constexpr int BonusDie = 6, GrudgeDie = 4;
constexpr int ComputerCostPercent = 25;
constexpr int ArmyRadius = 6;

// --- Allies

void RallyAllies(TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    if (!commander || !commander->GetBestAbility(Appliance::Leader, AbilityKind::GatherAllies)) return;
    const TFaction& faction = FactionOf(group);
    ForEachGroupOf(RecordOf(group).Groups, [&](TGroup& other) {
        if (other.FactionUID != faction.UID && other.GetKind() == group.GetKind() && !other.IsSheltered() &&
            other.Posture == Posture::Passive && !other.GetCommander() && faction.IsAllyOfUID(other.FactionUID))
            group.AddGroup(other, FreeEmpty::Yes, TakeOver::Yes);
    });
}

// --- The bonuses of a GHQ

/// A good chief lifts a subordinate's rating step by step, but not above his own.
void RollBonus(TSubUnit& subordinate, const TSubUnit& chief, int (TSubUnit::*rating)() const, int TSubUnit::* bonus,
               int base, int perRoll) {
    const int chiefRating = (chief.*rating)();
    for (int roll = 0; roll < ldrGHQBonusMaxIter && (subordinate.*rating)() < chiefRating; ++roll) {
        if (chiefRating + base + roll * perRoll < Dice(BonusDie)) return;
        ++(subordinate.*bonus);
    }
}

void GrantBonuses(TGroup& group) {
    group.CalcCommander();
    for (TSubUnit* element : group.Elements())
        if (element->IsLeader()) element->GHQStrBonus = element->GHQOffBonus = element->GHQDefBonus = 0;
    TSubUnit* commander = group.GetCommander();
    if (!commander) return;
    TGroup* ghq = group.GetGHQGroup();
    if (!ghq) return;

    const auto leaveAlone = [&] { commander->GHQStrBonus = commander->GHQOffBonus = -1; };
    if (!group.IsInRegionList(RegionDefs.GetRegionsList(ghq->StartSubSpace, ghq->GetGHQBonus(GHQRangeFor::Actions)))) {
        THost::Log({group.UID, group.GetName(), "too far away from parent GHQ", ghq->GetName()});
        return leaveAlone();
    }
    const TSubUnit* chief = ghq->GetGHQLeader();
    if (!chief) return;
    if (const int strategic = chief->StrategicRating(); strategic <= 2)
        commander->GHQStrBonus = strategic == 2 ? -1 : -2;
    if (!ghq->HasInGHQRange(group.StartSubSpace)) return leaveAlone();

    RollBonus(*commander, *chief, &TSubUnit::StrategicRating, &TSubUnit::GHQStrBonus, ldrGHQBonusRollBaseStrat,
              ldrGHQBonusRollModStrat);
    RollBonus(*commander, *chief, &TSubUnit::OffensiveRating, &TSubUnit::GHQOffBonus, ldrGHQBonusRollBaseOff,
              ldrGHQBonusRollModOff);
    RollBonus(*commander, *chief, &TSubUnit::DefensiveRating, &TSubUnit::GHQDefBonus, ldrGHQBonusRollBaseDef,
              ldrGHQBonusRollModDef);
}

// --- Political costs

/// The amounts become what was paid.
void Charge(TFaction& faction, TCosts& price) {
    if (faction.IsComputerPlayer()) {
        price.Morale = PercentOf(price.Morale, ComputerCostPercent);
        price.VP = PercentOf(price.VP, ComputerCostPercent);
    }
    ChangeStanding(faction, -price.VP, Stat::VPLeaderPromotions, -price.Morale, Stat::MoraleLeaderPromotions);
}

/// Gives the leader who has been passed over, if any.
const TSubUnit* PayForPassingOver(TFaction& faction, const TSubUnit& chosen) {
    TSubUnit* senior = FindPassedOver(chosen);
    if (!senior) return nullptr;
    TCosts slight = GetPriceOfSlight(*senior);
    LogMsg({chosen.GetName(), "has been appointed before", senior->GetName(), "Player will pay", slight.Morale,
            "POL points."});
    senior->SeniorityMod += Dice(GrudgeDie);
    Charge(faction, slight);
    faction.Events->MakePOLCostLowerSeniorityEvent(NewCommander::Yes, senior->GetName(), chosen.GetName(),
                                                   chosen.GetRegionUID(), slight.VP, slight.Morale);
    return senior;
}

/// `post` is the unit with which he headed his army before the orders were given. It may be his own.
void PayForRemoving(TFaction& faction, TSubUnit& removed, const TUnit& post) {
    TCosts slight = GetPriceOfSlight(removed);
    const TSubUnit* successor = post.GetParentGroup()->GetGHQLeader();
    const bool stillChief = removed.GetUnit()->IsGHQUnit();
    if (!stillChief) removed.SeniorityMod += Dice(GrudgeDie);
    const bool outranked = successor && successor->GetSeniority() <= removed.GetSeniority();

    if (!stillChief && !outranked) {
        LogMsg({removed.GetName(), "is not in a formed GHQ anymore. Player will pay", slight.Morale, "POL points."});
        Charge(faction, slight);
        faction.Events->MakePOLCostDismissedArmyEvent(removed.GetName(), removed.GetRegionUID(), slight.VP,
                                                      slight.Morale);
    } else if (successor && !outranked &&
               removed.GetGroup()->GetStrengthWithChildHQs(ArmyRadius) <
                   post.GetParentGroup()->GetStrengthWithChildHQs(ArmyRadius)) {
        LogMsg({removed.GetName(),
                "The leader appointed to his previous GHQ had a lower seniority or his new army is weaker. Player will "
                "pay",
                slight.Morale, "POL points."});
        Charge(faction, slight);
        faction.Events->MakePOLCostLowerSeniorityEvent(NewCommander::No, removed.GetName(), successor->GetName(),
                                                       post.StartSubSpace, slight.VP, slight.Morale);
    }
}

void PayForAppointments(TFaction& faction) {
    std::vector<TUnit*> posts;
    std::vector<int> appointed;
    for (const TGroup* group : faction.Groups)
        for (TUnit* unit : group->Units) {
            if ((unit->GetAppointedLeader() <= 0 && !unit->IsGHQUnit()) ||
                (rulCommandChain == CommandChain::ByStaffUnit && !unit->HasFamily11Element()))
                continue;
            posts.push_back(unit);
            if (unit->GetAppointedLeader() > 0) appointed.push_back(unit->GetAppointedLeader());
        }

    std::vector<const TSubUnit*> passedOver;
    for (const TUnit* post : posts)
        if (const TSubUnit* chief = post->GetLeader(); chief && post->IsGHQUnit() && !Contains(appointed, chief->UID))
            passedOver.push_back(PayForPassingOver(faction, *chief));
    for (TUnit* post : posts) {
        TSubUnit* former =
            post->GetAppointedLeader() > 0 ? faction.GetSubUnitByUID(post->GetAppointedLeader()) : nullptr;
        // Who has lost his army to a junior is offended once.
        if (!former || (former == post->GetLeader() && post->IsGHQUnit()) || Contains(passedOver, former)) continue;
        if (former->IsLeader())
            PayForRemoving(faction, *former, *post);
        else
            THost::Log({"Erroneous logic in Pay Political Cost"});
        post->SetAppointedLeader(NoUID);
    }
}

void PayForChiefsUnderBlame(TFaction& faction) {
    for (const TGroup* group : faction.Groups) {
        const TSubUnit* chief = group->IsGHQStack() ? group->GetCommander() : nullptr;
        const int change = chief && chief->SeniorityMod > 0 ? PercentOf(chief->SeniorityMod, -ldrVPLossSenChangeH) : 0;
        if (change >= 0) continue;
        faction.SetVP(faction.GetVP() + change);
        faction.Events->AddMessage(News::ChiefUnderBlame, NoUID, {chief->GetName(), Concat(change)});
        faction.History->Record(Stat::VPLeaderPromotions, change);
        THost::Log({"PayPoliticalCost", chief->GetName(), "is maintained as GHQ leader but is under blame, VP change:",
                    change, "to faction", faction.GetName()});
    }
}

} // namespace

bool THost::GetUnitsFromAllies() {
    return Phase("GetUnitsFromAllies", [] {
        for (const TFaction* faction : *GameSim->Factions)
            for (const TRegion* view : faction->Regions->Snapshot())
                for (TGroup* group : TListGroups(view->Groups)) RallyAllies(*group);
    });
}

bool THost::GrantGHQStackBonus() {
    return Phase("GrantGHQStackBonus", [] {
        for (const TFaction* faction : *GameSim->Factions)
            for (TGroup* group : faction->Groups) GrantBonuses(*group);
        // Battles go by the commands and the strength that follow from the ratings.
        ForEachGroup([](const TGroup& group) {
            group.CalcCommands();
            group.CalcStrength();
        });
    });
}

bool THost::PayPoliticalCost() {
    Log({"PayPoliticalCost"});
    return QuietPhase("PayPoliticalCost", [] {
        for (TFaction* faction : *GameSim->Factions) {
            PayForAppointments(*faction);
            if (rulHQtoGHQXP && !faction->IsComputerPlayer()) PayForChiefsUnderBlame(*faction);
        }
        Log({"PayPoliticalCost"});
    });
}
