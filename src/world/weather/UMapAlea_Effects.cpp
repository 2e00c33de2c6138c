// What a hazard does to the groups in its regions.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMapAleaDef.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

namespace {

int FirstRegion() {
    return sysErroneousZero ? 1 : 0;
}

bool CheckRegion(int region, const char* operation) {
    if (region >= FirstRegion() && region < RegionDefs.Count()) return true;
    LogMsg({operation, "Erroneous Region UID", region}, Error);
    return false;
}

/// The percent of all losses that the faction suffers.
int LossFactor(const TFaction& faction) {
    switch (faction.AILevel) {
    case PlayedBy::NormalAI: return 50;
    case PlayedBy::HardAI: return 30;
    case PlayedBy::VeryHardAI: return 15;
    default: return 100;
    }
}

/// Changes whenever the hazard has done anything to the element.
int Condition(const TSubUnit& element, const TUnit& unit) {
    return element.GetEffectiveCohesion() + element.Hits + element.SupplyGen + unit.Fixed;
}

void RemoveLosses(TGroup& group) {
    TFaction& faction = Need(group.GetFaction(), "faction");
    {
        faction.Losses.Cause = LossCause::Weather;
        const OnExit stopRecording([&] { faction.Losses.Cause = LossCause::NotRecorded; });
        for (TUnit* unit : LastToFirst(group.Units))
            if (unit->RemoveDestroyedElements(UpdateGroup::No) == DamageResult::Destroyed) group.RemoveUnit(*unit);
        if (group.IsEmpty()) faction.KillGroup(group, KillWhen::Always);
    }
    faction.FlushLossEvents();
}

/// One hazard at work in one region.
class TStrike {
public:
    TStrike(const TMapAleaDef& def, int type, int region) : Def(def), Type(type), Region(region) {}

    bool IsPossible();
    void HitGroups(const TGroup* only);

    bool Reported = false;
    std::string Context = "init";

private:
    bool IsSpent() const { return StruckElements > Def.Effect_MaxOccurs; }
    int ElementsInRegion();
    bool Spares(const TGroup& group) const;
    bool RollFor(const TGroup& group);
    void HitGroup(TGroup& group);
    void HitElement(TSubUnit& element, TUnit& unit, int exposure, int factor) const;

    const TMapAleaDef& Def;
    int Type, Region;
    int StruckElements = 0;
    std::optional<int> ElementCount;
};

bool TStrike::IsPossible() {
    if (!Def.AllowsWeather(GameSim->Weather->GetWeather(Region))) return false;
    return Def.MinSUTrigger <= 0 || ElementsInRegion() >= Def.MinSUTrigger;
}

/// Counted once, so that the losses of one group do not better the chances of the next.
int TStrike::ElementsInRegion() {
    if (!ElementCount)
        ElementCount = GameSim->Regions->CountGroups(AnyKind, nullptr, Tally::Elements, GroupMask::NotOnlyLeaders,
                                                     WallSide::Any, Relation::Any, Region);
    return *ElementCount;
}

void TStrike::HitGroups(const TGroup* only) {
    const TListGroups& present = Need(GameSim->Regions->Fetch(Region), "region").Groups;
    const TListGroups groups = present;
    for (auto next = groups.rbegin(); next != groups.rend() && !IsSpent(); ++next) {
        TGroup& group = **next;
        // A script may have moved or removed it meanwhile.
        if (!Contains(present, &group) || Spares(group) || (only && only != &group)) continue;
        Context = Concat("Group ", group.UID, " ", group.GetName());
        if (!RollFor(group)) continue;

        HitGroup(group);
        if (!group.IsEmpty() && !Def.Effect_ScriptFileName.empty()) Def.TriggerScript(group.StartSubSpace, group);
        Context += " Cleanup";
        if (!group.Killed) RemoveLosses(group);
    }
}

bool TStrike::Spares(const TGroup& group) const {
    const TFaction& faction = Need(group.GetFaction(), "faction");
    if (!aiLocalInterestMoveCost || faction.AILevel <= PlayedBy::EasyAI || !faction.AI.Guide) return false;
    if (faction.AI.Guide->GetInterest(Region) > TAIFactionGuide::ForbiddenInterest) return false;
    LogMsg({"TMapAlea.ApplyEffectsSingle", group.UID, group.GetName(),
            "is spared any effect, as the region is forbidden for AI."});
    return true;
}

bool TStrike::RollFor(const TGroup& group) {
    const int protection = group.CountElementsWithAttribute(Concat("*ProtectMapAlea", Type, "*"));
    const int crowding = PercentOf(ElementsInRegion(), Def.RgnProbaChgPerSU);
    return Dice(100) <= Def.RegionProba + crowding - protection;
}

void TStrike::HitGroup(TGroup& group) {
    TFaction& faction = Need(group.GetFaction(), "faction");
    const std::string resistanceTag = Concat("*MapAlea", Type, "*");
    bool told = false;
    for (TSubUnit* element : group.Elements()) {
        if (IsSpent()) break;
        const int resistance = element->GetAttributeValue(resistanceTag);
        if (resistance >= 100 || (Def.Effect_OnlyIfAttrib && resistance == 0)) continue;

        TUnit& unit = Need(element->GetUnit(), "unit");
        const int before = Condition(*element, unit);
        HitElement(*element, unit, 100 - resistance, LossFactor(faction));
        ++StruckElements;
        if (told || Def.Effect_UnitDesc.empty() || Condition(*element, unit) == before) continue;
        told = Reported = true;
        faction.Events->AddMessage(Def.Effect_UnitDesc, Region, MessageCategory::Movement,
                                   {group.GetName(), group.GetStartRegionName()});
    }
}

void TStrike::HitElement(TSubUnit& element, TUnit& unit, int exposure, int factor) const {
    const auto loss = [&](int amount, int percent) {
        return RandomRound(double(amount) * percent / 100 * exposure / 100 * factor / 100);
    };
    const int cohesion = element.GetEffectiveCohesion();
    element.SetCohesion(cohesion - loss(cohesion, Def.Effect_CohLossPerc));

    const int leastHits = Def.Effect_CanKill && !element.IsLeader() ? 0 : 1;
    element.SetHits(std::max(leastHits, element.Hits - loss(element.MaxHits(), Def.Effect_HitLossPerc)));

    element.SupplyGen = std::max(0, element.SupplyGen - loss(element.SupplyGen, Def.Effect_SupLossPerc));

    if (unit.Fixed >= 0)
        unit.Fixed = std::max(unit.Fixed, RandomRound(double(Def.Effect_LockDuration) * exposure / 100));
}

} // namespace

bool TMapAlea::Threatens(int regionUID) const {
    const TMapAleaDef* def = GetDef();
    return def && def->TurnProba > 0 && def->IsInSeason(GameSim->CurrentTurn) &&
           (AreaUID == Everywhere || (Areas.IsArea(AreaUID) && Areas.RegionInList(AreaUID, regionUID))) &&
           IsEnabledIn(regionUID) && def->AllowsWeather(GameSim->Weather->GetWeather(regionUID));
}

bool TMapAlea::ApplyEffects(int regionUID, const TGroup* only) const {
    if (regionUID != Everywhere)
        return CheckRegion(regionUID, "TMapAlea.ApplyEffects") && ApplyEffectsSingle(regionUID, only);
    if (AreaUID >= Areas.Count()) {
        LogMsg({"TMapAlea.ApplyEffects", "Erroneous Area UID", AreaUID}, Error);
        return false;
    }

    bool reported = false;
    if (AreaUID < 0) {
        for (int region = FirstRegion(); region < RegionDefs.Count(); ++region)
            reported |= ApplyEffectsSingle(region, only);
    } else {
        for (int region : *Areas.Get(AreaUID)) reported |= ApplyEffectsSingle(region, only);
    }
    return reported;
}

bool TMapAlea::ApplyEffectsSingle(int regionUID, const TGroup* only) const {
    if (!CheckRegion(regionUID, "TMapAlea.ApplyEffectsSingle") || !IsEnabledIn(regionUID)) return false;
    const TMapAleaDef* def = GetDef();
    if (!def) return false;

    TStrike strike(*def, TypeUID, regionUID);
    try {
        if (strike.IsPossible()) strike.HitGroups(only);
    } catch (const std::exception& failure) {
        LogMsg({"TMapAlea.ApplyEffectsSingle", "Exception caught:", failure.what(), strike.Context}, Error);
    }
    return strike.Reported;
}
