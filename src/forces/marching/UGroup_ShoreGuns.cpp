// Guns on the shore, and the ships that run past them. Fleets shell the shore in host/military/UHost_Bombardment.cpp.
#include "forces/marching/UShoreGuns.h"

#include "forces/groups/UGroup_Common.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

/// The regions whose guns reach whoever sails from one to the other.
std::vector<int> ListShoresOfStrait(int from, int to) {
    const TRegionDef *first = RegionDefs.Get(from), *second = RegionDefs.Get(to);
    if (!first || !second || (rulStraitBlockOn && first->StraitBlock == 0 && second->StraitBlock == 0)) return {};
    return RegionDefs.GetCommonRegion(from, to);
}

bool FiresOn(const TGroup& battery, const TGroup& passing) {
    if (!battery.CanBombard() || !(battery.HasSpecOrder(SpecialOrder::Bombard) || battery.IsInFort())) return false;
    const TFaction& enemy = OwnerOf(battery);
    return OwnerOf(passing).IsAtWarWith(enemy) && passing.IsSeenBy(enemy);
}

std::string NameOfBattery(const TGroup& battery) {
    const TStructure* fort = GameSim->Regions->GetFortStructure(battery.StartSubSpace);
    return fort ? fort->Name : battery.GetName();
}

/// The exchange of fire between a passing group and the guns on the shores.
class TStraitPassage {
public:
    explicit TStraitPassage(TGroup& passing) : Passing(passing) {}

    /// True when the passing group is destroyed.
    bool Run(const TListGroups& blockers) {
        TRandomPntBag<TGroup> bag;
        for (TGroup* battery : blockers) bag.Add(battery, battery->Count());
        bool destroyed = false;
        while (!destroyed && !bag.IsEmpty())
            if (TGroup& battery = *bag.DrawOnce(); !SlipsPast(battery)) destroyed = TakeFireFrom(battery);
        if (Firing.empty()) return false;

        if (!destroyed) ReturnFire();
        const int region = Passing.StartSubSpace;
        OwnerOf(*Firing.back())
            .Events->MakeBombardingEvent(FiringName, Passing.GetName(), region, HitsInflicted, HitsReceived);
        OwnerOf(Passing).Events->MakeBombardedEvent(FiringName, Passing.GetName(), region, HitsInflicted, HitsReceived);
        OwnerOf(Passing).FlushLossEvents();
        for (const TGroup* battery : Firing) OwnerOf(*battery).FlushLossEvents();
        return destroyed;
    }

private:
    /// There is one roll for each shore.
    bool SlipsPast(const TGroup& battery) {
        const int shore = battery.StartSubSpace;
        if (TestedShores.AddUnique(shore) && Dice(100) > 100 / Passing.GetEvasionValue()) {
            EvadedShores.push_back(shore);
            for (TFaction* faction : {&OwnerOf(Passing), &OwnerOf(battery)})
                faction->Events->MakeDefenceRunningEvent(Passing.GetName(), HomeOf(battery).GetMainStructureName(),
                                                         shore);
        }
        return EvadedShores.Contains(shore);
    }

    bool TakeFireFrom(TGroup& battery) {
        Firing.push_back(&battery);
        FiringName = NameOfBattery(battery);
        TDamageRecord damage{.Hits = FireGuns(battery, bmbRange, ForceKind::Naval), .Bombardment = true};
        if (const TAbiSubU* ability = Passing.GetBestCommanderAbility(AbilityKind::Scouting))
            if (const int percent = ability->Def->GetParam(ScoutingParam::ShoreFire); percent > 0)
                damage.Hits = PercentOf(damage.Hits, percent);

        Show(battery);
        const bool destroyed = Passing.MakeDamage(damage);
        HitsReceived += damage.Losses;
        return destroyed;
    }

    void Show(const TGroup& battery) const {
        const TRegionDef &shore = HomeOf(battery).GetDef(), &water = HomeOf(Passing).GetDef();
        const ScopedValue busy(GameSim->Host->BusyDepth, GameSim->Host->BusyDepth + 1);
        Display().ShowBombardment((shore.XC + water.XC) / 2, (shore.YC + water.YC) / 2);
    }

    void ReturnFire() {
        const int hits =
            Passing.HasSpecOrder(SpecialOrder::RiverTransport) ? 0 : FireGuns(Passing, bmbRange, ForceKind::Land);
        TRandomPntBag<TGroup> bag;
        int strongest = 0;
        for (TGroup* battery : Firing) {
            const int value = battery->GetDamageCapabilityAtRange({.Range = bmbRange, .TargetKind = ForceKind::Naval});
            bag.Add(battery, std::min(MaxBagWeight, value));
            if (value > strongest) {
                strongest = value;
                FiringName = NameOfBattery(*battery);
            }
        }
        if (TGroup* target = bag.Draw()) {
            TDamageRecord damage{.Hits = hits, .Bombardment = true};
            OwnerOf(*target).DamageGroup(*target, damage);
            HitsInflicted += damage.Losses;
        }
    }

    TGroup& Passing;
    TIntList TestedShores, EvadedShores;
    TListGroups Firing;
    std::string FiringName;
    int HitsInflicted = 0, HitsReceived = 0; ///< By the passing group.
};

} // namespace

int FireGuns(TGroup& group, int range, int targetKind) {
    return group.GetDamageCapabilityAtRange(
        {.Range = range, .TargetKind = targetKind, .Spread = true, .UseAmmo = true});
}

bool TGroup::CanBombard() const {
    return IsLand() && GetMaxRange() >= bmbRange && (Entrenchment >= bmbMinEntrenchLevel || IsInFort());
}

bool TGroup::IsInFort() const {
    return IsSheltered() && GameSim->Regions->GetFortStructure(StartSubSpace);
}

const TStructure* FindFortOnStrait(const TFaction& faction, int from, int to) {
    for (const int shore : ListShoresOfStrait(from, to)) {
        const TStructure* fort = GameSim->Regions->GetFortStructure(shore);
        if (fort && faction.IsFoeAtSea(fort->Faction)) return fort;
    }
    return nullptr;
}

TListGroups TGroup::GetStraitBlockers(int fromUID, int toUID) const {
    if (fromUID == NoUID) fromUID = toUID;
    // A fleet that stays where it is draws fire only when it attacks on a river.
    const bool onRiver = GetTerrainType() == Terrain::Shallow || GetTerrainType() == Terrain::FreezingShallow;
    if (fromUID == toUID && !(Posture == Posture::Offensive && onRiver)) return {};

    TListGroups blockers;
    for (int shore : ListShoresOfStrait(fromUID, toUID))
        if (const TRegionCmn& region = GameSim->Regions->GetItem(shore); !region.IsBlocked())
            std::copy_if(region.Groups.rbegin(), region.Groups.rend(), std::back_inserter(blockers),
                         [&](const TGroup* group) { return FiresOn(*group, *this); });
    return blockers;
}

bool TGroup::StraitCrossingFire(ForceAction force) {
    if (IsEmpty()) return true;
    if (force == ForceAction::No && PrevSubSpace == NoUID) return false;
    if (!IsNaval() && !HasSpecOrder(SpecialOrder::RiverTransport)) return false;
    return TStraitPassage(*this).Run(GetStraitBlockers(PrevSubSpace, StartSubSpace));
}
