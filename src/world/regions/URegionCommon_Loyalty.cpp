// How the loyalty of regions changes: by events, by the fall of cities, and turn by turn under occupation.
// Under rulSimpleLoyalty a region has one value between two sides; otherwise one for each faction.
#include "factions/UFactions.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/URepeats.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/UArea.h"
#include "world/views/URegion.h"

namespace {

constexpr int NoSide = -1, HighSide = 0, LowSide = 1;

// What the fall of a city brings, and what each of its victory points does.
constexpr int GainInCity = 2, GainNextDoor = 1;
constexpr int GainInCityPerVP = 2, GainInTheaterPerVP = 1, GainInOtherVPRegions = 2;

/// The parameters of an ability of AbilityKind::Loyalty: it draws the loyalty into a band.
struct TPersuasion {
    int Low, High, Change, Bonus;

    int DriftFrom(int loyalty) const { return loyalty < Low ? Change : loyalty > High ? -Change : 0; }
    bool IsInBand(int loyalty) const { return Low < loyalty && loyalty < High; }
};

std::optional<TPersuasion> FindPersuasion(const TRegionCmn& record, const TFaction& owner, int loyalty) {
    const TSubUnit* leader = record.Commons.GetLeaderByAbiInRegion(owner.UID, record.UID, AbilityKind::Loyalty);
    const TAbiSubU* ability = leader ? GetCommandersAbility(*leader->GetGroup(), AbilityKind::Loyalty) : nullptr;
    if (!ability) return std::nullopt;
    const auto& params = ability->Def->Params;
    if ((params[LoyaltyParam::NeedsCity] == 1 && !record.Structures.FindCity()) ||
        params[LoyaltyParam::MaxLoyalty] < loyalty)
        return std::nullopt;
    return TPersuasion{params[LoyaltyParam::Low], params[LoyaltyParam::High], params[LoyaltyParam::Change],
                       params[LoyaltyParam::Bonus]};
}

int ScaledGain(const TFaction& faction, int region, int amount) {
    return RandomRound(double(amount) * faction.GetRegionGroupModifier(region) / 100);
}

void ChangeSimpleLoyalty(TRegionCmn& record, const TFaction& faction, int amount) {
    if (record.GetLoyalty() == NoLoyalty || faction.Side == NoSide) return;
    const int gain = ScaledGain(faction, record.UID, amount);
    record.SetLoyalty(Clamp(record.GetLoyalty() + (faction.Side == LowSide ? -gain : gain), 0, 100));
    record.Update(Refresh::Structures);
}

/// What one faction gains, another loses, and others where he has too little.
void ChangeFactionLoyalty(TRegionCmn& record, const TFaction& faction, int amount, OnlyIfLoyal only) {
    const int wanted = ScaledGain(faction, record.UID, amount);
    TRegion& view = faction.Regions->At(record.UID);
    const int before = view.GetLoyalty();
    if (before == NoLoyalty || (only == OnlyIfLoyal::Yes && before <= 0)) return;
    view.SetLoyalty(Clamp(before + wanted, 0, 100));
    const int gain = view.GetLoyalty() - before;
    record.Update(Refresh::Structures);

    const TFaction* rival = record.Commons.DrawLoyalFaction(record.UID, faction.UID);
    if (!rival) rival = GameSim->Factions->GetRebelFaction();
    if (!rival || rival == &faction) return;
    TRegion& rivalsView = rival->Regions->At(record.UID);
    const int left = rivalsView.GetLoyalty() - gain;
    rivalsView.SetLoyalty(Clamp(left, 0, 100));
    if (left < 0) record.Commons.TakeLoyaltyFromRivals(faction, record.UID);
    record.Update(Refresh::Structures);
}

void ConvertSimpleLoyalty(TRegionCmn& record, const TFaction& owner) {
    TRegionCmns& records = record.Commons;
    int police = records.GetPoliceValue(record.UID, owner.UID);
    for (int steps = Repeats(loyChangeByMartialLaw); police >= Dice(100) && steps > 0; --steps, police -= 100)
        records.ChangeLoyalty(&owner, record.UID, 1);

    const int loyalty = owner.Side == LowSide ? 100 - record.GetLoyalty() : record.GetLoyalty();
    if (const auto persuasion = FindPersuasion(record, owner, loyalty)) {
        int change = persuasion->DriftFrom(loyalty);
        if (persuasion->IsInBand(loyalty + change)) change += persuasion->Bonus;
        records.ChangeLoyalty(&owner, record.UID, change);
    }
    record.Update(Refresh::Structures);
}

void Persuade(TRegionCmn& record, const TFaction& owner) {
    const int loyalty = owner.Regions->At(record.UID).GetLoyalty();
    const auto persuasion = FindPersuasion(record, owner, loyalty);
    if (!persuasion) return;
    const int chance = rulSocialMode < RuleMode::Simple ? 100 : persuasion->Bonus;
    if (chance < Dice(100)) return;
    int change = persuasion->DriftFrom(loyalty);
    if (persuasion->IsInBand(loyalty + change)) change += std::max(persuasion->Change, persuasion->Bonus);
    record.Commons.ChangeLoyalty(&owner, record.UID, change);
}

void WinOverTribes(TRegionCmn& record, const TFaction& owner, const std::vector<TFaction*>& loyal) {
    constexpr int ChanceBase = 1000;
    if (owner.Regions->At(record.UID).ColonialCP < Dice(ChanceBase)) return;
    TRandomPntBag<TFaction> tribes;
    for (TFaction* faction : loyal)
        if (faction->GetKind() == FactionKind::Tribal)
            tribes.Add(faction, faction->Regions->At(record.UID).GetLoyalty());
    if (const TFaction* tribe = tribes.Draw()) {
        record.Commons.ChangeLoyalty(&owner, record.UID, 1);
        record.Commons.ChangeLoyalty(tribe, record.UID, -1);
    }
}

/// In hundredths of a point each turn, by the owner's national identity.
int ErosionRate(const TFaction& owner) {
    constexpr int Rates[] = {33, 20, 50}, OtherRate = 150;
    const int identity = owner.Attributes.GetValue(FacAttrib::NationIdent);
    return IsIndexOf(identity, Rates) ? Rates[identity] : OtherRate;
}

/// People forget a faction that has neither kin, title, structure nor troops in the region.
void ErodeAbsentFactions(TRegionCmn& record, const TFaction& owner, const std::vector<TFaction*>& loyal) {
    TRegionCmns& records = record.Commons;
    for (const TFaction* faction : loyal) {
        if (faction == &owner || faction->GetTag() == FactionTag::Rebels) continue;
        if (records.GetEthnicShare(record.UID, faction->GetNationality()) > 0) continue;
        const TRegion& view = faction->Regions->At(record.UID);
        if (view.ColonialStatus >= ColonyStatus::Controlled || view.HasStructures() || !view.Groups.empty()) continue;

        const int loss = records.CleanUpLoyalty ? 100 : RandomRound(ErosionRate(owner) / 100.0);
        records.ChangeLoyalty(&owner, record.UID, loss);
        records.ChangeLoyalty(faction, record.UID, -loss);
    }
}

void ConvertFactionLoyalties(TRegionCmn& record, const TFaction& owner) {
    TRegionCmns& records = record.Commons;
    if (rulSocialMode == RuleMode::None && records.GetPoliceValue(record.UID, owner.UID) >= Dice(100))
        records.ChangeLoyalty(&owner, record.UID, loyChangeByMartialLaw);
    Persuade(record, owner);

    if (owner.GetKind() == FactionKind::Tribal) return;
    const std::vector<TFaction*> loyal = records.GetLoyaltyList(record.UID).Factions;
    if (!records.IsColonialRegion(record.UID)) {
        if (rulSocialMode != RuleMode::None) ErodeAbsentFactions(record, owner, loyal);
    } else if (rulColonialMode >= RuleMode::Simple) {
        WinOverTribes(record, owner, loyal);
    }
}

} // namespace

void TRegionCmns::ChangeLoyalty(const TFaction* faction, int region, int amount, OnlyIfLoyal only) {
    if (!GameSim->LoyaltyRule || amount == 0 || !RegionDefs.IsLandRegion(region)) return;
    Guarded("TRegionCmns.ChangeLoyalty", [&] {
        if (!faction) {
            if (FullDebug) LogMsg({"TRegionCmns.ChangeLoyalty", "Unknown faction"}, Error);
        } else if (rulSimpleLoyalty) {
            ChangeSimpleLoyalty(GetItem(region), *faction, amount);
        } else {
            ChangeFactionLoyalty(GetItem(region), *faction, amount, only);
        }
    });
}

void TRegionCmns::TakeLoyaltyFromRivals(const TFaction& faction, int region) {
    if (!GameSim->LoyaltyRule || rulSimpleLoyalty) return;
    constexpr int whole = 100;
    Update(region);
    const TFactionShares loyalty = GetLoyaltyList(region);
    int excess = loyalty.Total - whole;
    for (const TFaction* rival : loyalty.Factions) {
        if (excess <= 0) break;
        if (rival == &faction) continue;
        TRegion& view = rival->Regions->At(region);
        const int lost = std::min(view.Loyalty, excess);
        view.SetLoyalty(view.Loyalty - lost);
        excess -= lost;
    }
}

void TRegionCmns::ChangeLoyaltyInArea(const TFaction* faction, const TArea& area, OnlyIfLoyal only, int amount) {
    for (const int region : area) ChangeLoyalty(faction, region, amount, only);
}

void TRegionCmns::LoyaltyOnCaptureCity(const TFaction& faction, int region) {
    constexpr const char* Operation = "TRegionCmns.LoyaltyOnCaptureCity";
    if (!GameSim->LoyaltyRule) return;
    Guarded(Operation, [&] {
        TRegion* view = faction.Regions->Find(region);
        if (!view) return LogMsg({Operation, "Unknown region", region}, Error);
        const TArea* theater = Areas.GetGrandAreaOfRegion(region);
        if (!theater) return LogMsg({Operation, "Unknown GrandArea", view->GetDef().GrandArea}, Error);

        if (view->FindCity()) {
            ChangeLoyalty(&faction, region, GainInCity);
            view->BuildNeighbourList(CreateViews::Yes);
            for (const TRegionLink& link : view->GetDef().Links) ChangeLoyalty(&faction, link.UID, GainNextDoor);
        }

        const int points = Repeats(GetItem(region).VP);
        const std::vector<int> vpRegions = points > 0 ? GetVPRegionsOnMap().Regions : std::vector<int>();
        for (int point = 0; point < points; ++point) {
            ChangeLoyalty(&faction, region, GainInCityPerVP);
            ChangeLoyaltyInArea(&faction, *theater, OnlyIfLoyal::Yes, GainInTheaterPerVP);
            for (const int other : vpRegions)
                if (other != region) ChangeLoyalty(&faction, other, GainInOtherVPRegions, OnlyIfLoyal::Yes);
        }
    });
}

void TRegionCmns::ConvertLoyalties() {
    if (!GameSim->LoyaltyRule) return;
    Guarded("TRegionCmns.ConvertLoyalties", [&] {
        for (TRegionCmn* record : Items) {
            const TFaction* owner = record->Owner;
            if (!owner ||
                GetEnemyGroupsNb(ForceKind::Land, owner->UID, Tally::Wholes, UnitMask::Fighting, record->UID) > 0)
                continue;
            if (!rulSimpleLoyalty) {
                if (RegionDefs.IsLandRegion(record->UID)) ConvertFactionLoyalties(*record, *owner);
            } else if (record->GetLoyalty() != NoLoyalty && !record->Groups.empty()) {
                ConvertSimpleLoyalty(*record, *owner);
            }
        }
    });
}

TFaction* TRegionCmns::GetLoyalFaction(int region) const {
    if (!GameSim->LoyaltyRule) return nullptr;
    if (!rulSimpleLoyalty) return GetMostLoyalEnemyFaction(region);
    const int loyalty = GetItem(region).GetLoyalty();
    if (loyalty == NoLoyalty) return nullptr;
    for (TFaction* faction : *GameSim->Factions)
        if (faction->Side == (loyalty > 50 ? HighSide : LowSide)) return faction;
    return nullptr;
}

TLoyaltyPoints TRegionCmns::GetLoyaltyPoints(int area) const {
    TLoyaltyPoints points;
    if (!rulSimpleLoyalty) {
        LogMsg({"TRegionCmns.GetLoyaltyPoints", "Not in simple loyalty"}, Critical);
        return points;
    }
    for (const int region : RegionsOfArea("TRegionCmns.GetLoyaltyPoints", area)) {
        const TRegionCmn& record = GetItem(region);
        if (record.GetLoyalty() == NoLoyalty) continue;
        const int weight = std::max(1, GetCityLevel(region)) + 2 * record.GetDevelopmentTier();
        points.Loyal += weight * record.GetLoyalty();
        points.Disloyal += weight * (100 - record.GetLoyalty());
    }
    return points;
}

TLoyaltyInfos TRegionCmns::GetLoyaltyInfos(int factionUID, int area) const {
    TLoyaltyInfos infos;
    const TFaction* faction = GameSim->Factions->GetFactionByUID(factionUID);
    int sum = 0, count = 0;
    for (const int region : RegionsOfArea("TRegionCmns.GetLoyaltyInfos", area)) {
        const TRegion* view = faction ? faction->Regions->Find(region) : nullptr;
        const int loyalty = view ? view->GetLoyalty() : NoLoyalty;
        if (loyalty == NoLoyalty) continue;
        if (count == 0 || loyalty < infos.Min) {
            infos.Min = loyalty;
            infos.MinRegion = region;
        }
        if (count == 0 || loyalty > infos.Max) {
            infos.Max = loyalty;
            infos.MaxRegion = region;
        }
        sum += loyalty;
        ++count;
    }
    infos.Average = sum / std::max(1, count);
    return infos;
}
