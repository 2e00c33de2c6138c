// How a nation bears the war, and what foreign powers think of it.
#include "foundation/maths/URepeats.h"
#include "host/civil/UPeoplePhase.h"

namespace {

constexpr int NormalMorale = 100, MaxMorale = 200, MaxEuphoriaLoss = 10;

void ChangeMorale(TFaction& faction, int points, int stat) {
    faction.SetMorale(faction.GetMorale() + points);
    faction.History->Record(stat, points);
}

void BearTheWar(TFaction& faction) {
    if (rulSocialMode >= RuleMode::Advanced && Dice(100) > faction.GetMorale())
        faction.ChangeContentment(-1, ContentmentUnit::Hundredths);
    if (const int weariness = faction.FM_GetFacModValue(Modifier::WarWeariness) + faction.GetWarWeariness();
        weariness > 0)
        ChangeMorale(faction, -weariness, Stat::MoraleWeariness);

    if (faction.GetMorale() >= NormalMorale || !faction.GetCapitalRegion(NeedCity::Yes)) return;
    for (int rolls = Repeats(faction.FM_GetFacModValue(Modifier::MoraleRecoveryRolls) + faction.GetResilience());
         rolls > 0; --rolls)
        if (Dice(100) > faction.GetMorale()) ChangeMorale(faction, 1, Stat::MoraleResilience);
}

/// Once no enemy has any land left, the people live as in peace.
bool FacesStandingEnemy(const TFaction& faction) {
    const std::vector<TFaction*> enemies = faction.GetWarEnemies(WarSide::Either);
    return enemies.empty() || // the war is no matter of treaties
           std::ranges::any_of(enemies, [](const TFaction* enemy) { return enemy && enemy->OwnsAnyRegion(); });
}

} // namespace

void SwayForeignEntry(TFaction& faction) {
    const TFaction* rival = faction.Diplomacy.MasterFaction;
    if (faction.GetForeignEntryKind() != ForeignEntryKind::Seeker || !rival ||
        rival->GetForeignEntryKind() != ForeignEntryKind::Counterer)
        return;
    for (const int lead : {faction.GetMorale() - rival->GetMorale(), faction.GetVP() - rival->GetVP()})
        if (lead != 0 && RollChance(50)) faction.SetFE(faction.GetFE() + (lead > 0 ? 1 : -1));
}

void SettleMorale(TFaction& faction) {
    faction.SetMorale(Clamp(faction.GetMorale(), 0, MaxMorale));
    for (int lost = 0; lost < MaxEuphoriaLoss && Dice(100) <= faction.GetMorale() - NormalMorale; ++lost)
        ChangeMorale(faction, -1, Stat::MoraleNatural);
    if (faction.Diplomacy.AtWar && FacesStandingEnemy(faction))
        BearTheWar(faction);
    else if (faction.GetMorale() < NormalMorale)
        ChangeMorale(faction, 1, Stat::MoraleNatural);
}
