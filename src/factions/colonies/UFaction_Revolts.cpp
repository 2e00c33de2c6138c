// Revolts that raise units for a faction, and the settings that scripts give for smaller uprisings.
#include "factions/UFaction.h"

#include "factions/colonies/UAdvRevolts.h"
#include "factions/messages/UNews.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// A revolt raises at most one unit for so many points of its strength.
constexpr int StrengthPerUnit = 10;
/// The weight of the one unit that the people of a region rise as: it is never used up.
constexpr int UprisingWeight = 255;
constexpr int PeoplePerRegenAmount = 1000;

/// Whose revolt it is. Others may rise in his place.
const TFaction& OwnerOf(const TAdvRevolts& settings, const TFaction& rebels) {
    const TFaction* owner = FirstWhere(
        *GameSim->Factions, [&](const TFaction* faction) { return faction->Diplomacy.Revolts.get() == &settings; });
    return owner ? *owner : rebels;
}

class TRevolt {
public:
    TRevolt(TFaction& rebels, TAdvRevolts& settings, int centre, RevoltType type)
        : Rebels(rebels), Natives(OwnerOf(settings, rebels)), Settings(settings), Centre(centre), Type(type) {}

    bool Run() {
        int hits = Begin();
        THost::Log({Settings.Underway ? "Revolt was already underway" : "Revolt is starting up."});
        TRandomBag units = FillUnitBag();
        if (units.IsEmpty()) return false;
        TRandomPntBag<TRegion> places = FillRegionBag();

        const int limit = Settings.RevoltStrength / StrengthPerUnit;
        while (Raised < limit && hits > 0 && !units.IsEmpty() && !places.IsEmpty()) {
            TRegion& place = *places.Draw(RemoveDrawn::Yes);
            const TUnitDef& def = Need(UnitDefs.TryGet(units.Draw(RemoveDrawn::Yes)), "unit definition");
            if (def.IsSupportOnly() && !place.HasLandGroup()) continue;
            hits = std::max(0, hits - Raise(def, place));
            if (IsFullRevolt()) Announce(place);
            ++Raised;
        }
        if (Type == RevoltType::Tertiary && Raised > 0) Rebels.Events->MakeSocialUprisingEvent(Centre);
        Settings.Strength = hits;
        return true;
    }

private:
    bool IsFullRevolt() const { return Type == RevoltType::Primary || Type == RevoltType::Secondary; }
    bool IsLocal() const { return Type == RevoltType::Tertiary || Type == RevoltType::TribalRecruitment; }

    /// Gives the hits to be raised.
    int Begin() {
        if (IsFullRevolt()) {
            if (!std::exchange(Settings.Underway, true)) Settings.StartTurn = GameSim->CurrentTurn;
            Settings.Regenerated = 0;
        }
        auto logged = [&](const char* text, int hits) {
            THost::Log({text, "HitPool", hits, "Revolt Center", Centre});
            return hits;
        };
        switch (Type) {
        case RevoltType::Primary:
            Settings.Strength = Settings.RevoltStrength;
            return logged("Triggering a primary revolt", Settings.Strength);
        case RevoltType::Secondary:
            Settings.Strength += Settings.MaxRegen;
            return logged("Triggering a secondary revolt", Settings.Strength + Settings.MaxRegen);
        case RevoltType::Tertiary:
        case RevoltType::TribalRecruitment: return logged("Triggering a recruit or tertiary revolt", RollLocalHits());
        case RevoltType::Regeneration: return Settings.Strength;
        }
        return 0;
    }

    int RollLocalHits() const {
        if (Centre == NoUID) return Settings.RegenAmount;
        const double people = std::max(PeoplePerRegenAmount, GameSim->Regions->GetItem(Centre).GetPopTotal());
        return RandomRound(people * Settings.RegenAmount / PeoplePerRegenAmount);
    }

    TRandomBag FillUnitBag() const {
        TRandomBag units;
        if (Type == RevoltType::Tertiary && Centre != NoUID) {
            const bool inCity = GameSim->Regions->GetCityStructure(Centre) && Settings.CityUp != NoUID;
            if (const int def = inCity ? Settings.CityUp : Settings.CountryUp; def != NoUID)
                units.Add(def, UprisingWeight);
        } else if (Type == RevoltType::Tertiary) {
            for (const auto& [def, count] : Settings.ForcePool) units.Add(def, count);
        } else {
            Rebels.FillUnitsList();
            for (const auto& [uid, count] : Settings.ForcePool) {
                const TUnitDef* def = UnitDefs.Get(uid);
                if (!def || (Centre != NoUID && def->Area != NoUID && !Areas.RegionInList(def->Area, Centre))) continue;
                const int remaining = count - Rebels.GetUnitDefCounts(def->UID);
                if (remaining < 1) continue;
                units.Add(def->UID, remaining);
                THost::Log({"Adding in pool", def->UID, def->Name, "Number", remaining});
            }
        }
        return units;
    }

    /// They rise where the people stand by the natives.
    TRandomPntBag<TRegion> FillRegionBag() const {
        const TListRegions& views = *Rebels.Regions;
        TRandomPntBag<TRegion> places;
        if (Centre != NoUID && IsLocal()) {
            places.Add(&views.At(Centre), Natives.Regions->At(Centre).GetLoyalty());
        } else if (Centre != NoUID) {
            for (const auto& [uid, loyalty] : Natives.GetRegionsInRevoltReach(Centre, popAdvRevoltMaxDistanceHeur)) {
                TRegion* view = &views.At(uid);
                const TFaction* owner = view->GetCmn().Owner;
                if (uid == Centre)
                    places.Add(view, LargeBag::Yes, loyalty * popAdvRevoltCoeffForCenter);
                else if (owner == &Natives || owner == &Rebels)
                    continue;
                else if (RegionDefs.RegionAreLinked(Centre, uid))
                    places.Add(view, LargeBag::Yes, loyalty * popAdvRevoltCoeffAdjCenter);
                else
                    places.Add(view, loyalty);
            }
        } else if (IsFullRevolt() && !Settings.Locations.IsEmpty()) {
            for (const auto& [uid, weight] : Settings.Locations) places.Add(&views.At(uid), weight);
        } else {
            for (const TRegion* view : Natives.Regions->Snapshot())
                if (Type != RevoltType::TribalRecruitment || !Rebels.IsEnemyOf(view->GetCmn().Owner))
                    places.Add(&views.At(view->UID), view->GetLoyalty());
        }
        return places;
    }

    /// Gives the hits of the new unit.
    int Raise(const TUnitDef& def, TRegion& place) {
        THost::Log({"Spawning", def.UID, def.Name, "in region", place.UID, place.Name});
        TGroup* group = place.Groups.empty() || !place.Groups.back()->IsLand() ? nullptr : place.Groups.back();
        TUnit* unit = group ? group->CreateUnit(def.UID) : nullptr;
        if (!unit) {
            group = Rebels.CreateGroup(place, NewUID, Posture::Defensive, Shelter::No, 0, ForceKind::Land, GenName);
            unit = Need(group, "group").CreateUnit(def.UID);
            if (!unit) Rebels.KillGroup(*group);
        }
        Need(unit, "unit").Reinforce();
        group->Update(UpdateLevel::Values);

        TRegionCmn& region = place.GetCmn();
        if (Type == RevoltType::Tertiary)
            region.SetMilitancy(region.Militancy + RandomRound(PopBhv_MilitModRevoltH / 100.0));
        region.Update(Refresh::Structures);
        THost::Log({"Advanced Revolt / Tribal recruitment", "Raising", Rebels.GetName(), " - ", unit->GetDisplayName(),
                    "in region", place.UID, place.Name});
        return unit->GetTotalHits();
    }

    void Announce(const TRegion& place) {
        TFaction* owner = place.GetCmn().Owner;
        if (!owner || owner == &Rebels) return;
        if (Raised == 0) Rebels.Events->AddMessage(News::RevoltOfOurPeople, place.UID, {owner->GetName(), place.Name});
        if (Contains(Told, owner)) return;
        Told.push_back(owner);

        const bool colonial = GameSim->Regions->IsColonialRegion(place.UID);
        owner->Events->AddMessage(colonial ? News::ColonialRevolt : News::NationalRevolt, place.UID,
                                  {Rebels.GetName(), place.Name});
    }

    TFaction& Rebels;
    const TFaction& Natives;
    TAdvRevolts& Settings;
    const int Centre;
    const RevoltType Type;
    int Raised = 0;
    std::vector<const TFaction*> Told;
};

} // namespace

bool TFaction::TriggerAdvRevolt(TAdvRevolts& revolt, int centreUID, RevoltType type) {
    return Guarded("TFaction.TriggerAdvRevolt", false, [&] { return TRevolt(*this, revolt, centreUID, type).Run(); });
}

TDoubleList TFaction::GetRegionsInRevoltReach(int centreUID, int maxDistance) const {
    TDoubleList regions;
    for (const TRegion* view : *Regions)
        if (view->GetLoyalty() != 0 && RegionDefs.GetDistance(centreUID, view->UID, DistanceIn::Units) <= maxDistance)
            regions.Add(view->UID, view->GetLoyalty());
    return regions;
}

void TFaction::SetRevoltersInfos(const TRevoltersInfos& infos) {
    Slots[Slot::RevolterSettings] =
        Concat(infos.RevolterUID, '|', infos.CityRaiseChance, '|', infos.DismissChance, '|', infos.ConvertChance);
}

TRevoltersInfos TFaction::GetRevoltersInfos() const {
    Fields values(Slots[Slot::RevolterSettings]);
    return {values.NextInt(NoUID), values.NextInt(), values.NextInt(), values.NextInt()};
}

void TFaction::SetUprisingInfos(int cityUnitUID, int wildUnitUID, int otherUnitUID, int receiverDefUID,
                                int popPerUnit) {
    constexpr int OtherUnitFields = 6;
    TIntList values{cityUnitUID, wildUnitUID};
    values.insert(values.end(), OtherUnitFields, otherUnitUID);
    values.insert(values.end(), {receiverDefUID, popPerUnit});
    Slots[Slot::UprisingSettings] = values.ToStr() + "PH1|PH2|PH3|PH4|PH5|PH6";
}

void TFaction::SetScorchEarthInfos(const TScorchEarthInfos& infos) {
    const TIntList values{infos.SupplyLossPercent, infos.PillageChance, infos.DepotBurnChance, infos.FortBurnChance,
                          infos.VillageBurnChance};
    Slots[Slot::ScorchedEarth] = values.ToStr() + "Scorched1|Scorched2|Scorched3|Scorched4";
}

TScorchEarthInfos TFaction::GetScorchEarthInfos() const {
    constexpr int ValueCount = 5;
    if (CountFields(Slots[Slot::ScorchedEarth]) < ValueCount) return {};
    Fields values(Slots[Slot::ScorchedEarth]);
    return {values.NextInt(), values.NextInt(), values.NextInt(), values.NextInt(), values.NextInt()};
}

int TFaction::GetAutoRaiseMax(int unitDefUID) const {
    return Military.AutoRaise.GetValue(unitDefUID);
}

int TFaction::GetAutoRaiseDismiss(int unitDefUID) const {
    const int index = Military.AutoRaise.IndexOfKey(unitDefUID);
    return IsIndexOf(index, Military.AutoRaiseDismissPercs) ? Military.AutoRaiseDismissPercs[index] : 0;
}

void TFaction::SetAutoRaise(int unitDefUID, int maximum, int dismissPercent) {
    Military.AutoRaise.SetValue(unitDefUID, maximum);
    Military.AutoRaiseDismissPercs.resize(Military.AutoRaise.Count());
    Military.AutoRaiseDismissPercs[Military.AutoRaise.IndexOfKey(unitDefUID)] = dismissPercent;
}

void TFaction::ChangeAutoRaise(int unitDefUID, int maximumChange, int dismissChange) {
    const int index = Military.AutoRaise.IndexOfKey(unitDefUID);
    SetAutoRaise(unitDefUID, GetAutoRaiseMax(unitDefUID) + maximumChange,
                 GetAutoRaiseDismiss(unitDefUID) + dismissChange);
    if (index < 0 || GetAutoRaiseMax(unitDefUID) >= 0) return;
    Military.AutoRaise.Delete(index);
    Military.AutoRaiseDismissPercs.Delete(index);
}

std::vector<TGroup*> TFaction::GetOwnGroupsInRange(int regionUID, int range, int kind) const {
    return GameSim->Regions->GetGroupsInRange(regionUID, kind, Relation::Self, this, range);
}
