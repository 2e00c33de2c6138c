// What the battle abilities of a group's leaders and troops give to each of its elements.
#include "forces/groups/UGroup_Common.h"

namespace {

TBattleBonusAbiDesc MakeEntry(const TAbiSubU& ability, int unitUID) {
    const TAbiDef& def = *ability.Def;
    const int extraLevels = ability.Value - 1;
    const auto percent = [&](int param) {
        const int value = def.GetParam(param);
        return value <= 0 || value == 100 ? 100 : value + value * extraLevels * 10 / 100;
    };
    const auto points = [&](int param) { return def.GetParam(param) == 0 ? 0 : def.GetParam(param) + extraLevels / 2; };
    const auto penalty = [&](int param) {
        const int value = def.GetParam(param);
        return value <= 0 || value == 100 ? 100 : std::max(0, value - extraLevels / 2);
    };
    return {.Off = percent(BattleParam::OffensiveFire),
            .Def = percent(BattleParam::DefensiveFire),
            .Aslt = percent(BattleParam::Assault),
            .LandingPerc = penalty(BattleParam::Landing),
            .CrossingPerc = penalty(BattleParam::Crossing),
            .Init = points(BattleParam::Initiative),
            .ROF = points(BattleParam::RateOfFire),
            .Prot = points(BattleParam::Protection),
            .DiscTQ = points(BattleParam::Discipline),
            .ChargerMod = def.GetParam(BattleParam::Charge),
            .CChargeMod = def.GetParam(BattleParam::CounterCharge),
            .Ability = &def,
            .UnitUID = unitUID};
}

void LogEntry(const TBattleBonusAbiDesc& entry, std::string_view source, LogChannel channel) {
    LogMsg({source, Concat("[", entry.Ability->UID, "/", entry.Ability->Name, "]"), "Off:", entry.Off,
            "Def:", entry.Def, "Aslt:", entry.Aslt, "Init:", entry.Init},
           Reporting, channel);
    LogMsg({"--->", "ROF:", entry.ROF, "Prot:", entry.Prot, "Disc(TQ):", entry.DiscTQ}, Reporting, channel);
    LogMsg({"--->", "LandingPerc:", entry.LandingPerc, "CrossingPerc:", entry.CrossingPerc,
            "ChargerMod:", entry.ChargerMod, "CChargeMod:", entry.CChargeMod},
           Reporting, channel);
}

bool IsOfCategory(const TSubUnit& element, int abilityUID) {
    return abilityUID < 0 || std::any_of(
                                 element.Abilities.begin(), element.Abilities.end(),
                                 [&](const TAbiSubU& held) {
                                     return held.AbiUID == abilityUID && held.Def->Kind == AbilityKind::Category;
                                 });
}

bool Serves(const TAbiDef& ability, const TSubUnit& own) {
    return IsOfCategory(own, ability.GetParam(BattleParam::OwnCategory)) && ability.InList1(own.GetSubType()) &&
           ability.InList2(own.GetFamily()) && own.MatchesFilter(ability.GetStrParam0()) &&
           (!ability.HasStrParam6() || ContainsStr(ability.GetStrParam6(), own.GetNationTag()));
}

bool WorksAgainst(const TAbiDef& ability, const TSubUnit& opposing) {
    return IsOfCategory(opposing, ability.GetParam(BattleParam::OpposingCategory)) &&
           ability.InList3(opposing.GetSubType());
}

bool SuitsPosition(const TAbiDef& ability, const TGroup& group, int terrain) {
    return !(ability.GetParam(BattleParam::NeedsEntrenchment) > 0 && group.Entrenchment == 0) &&
           !(ability.GetParam(BattleParam::NeedsStructure) > 0 && !group.IsSheltered()) &&
           (terrain == NoUID || ability.AllowsValue(terrain));
}

void Stack(TBattleBonusAbiDesc& total, const TBattleBonusAbiDesc& entry) {
    using B = TBattleBonusAbiDesc;
    for (int B::* percent : {&B::Off, &B::Def, &B::Aslt, &B::LandingPerc, &B::CrossingPerc})
        total.*percent = MulDiv(total.*percent, entry.*percent, 100);
    for (int B::* points : {&B::Init, &B::ROF, &B::Prot, &B::DiscTQ, &B::ChargerMod, &B::CChargeMod})
        total.*points += entry.*points;
}

} // namespace

void TGroup::CollectBattleAbilities(std::optional<LogChannel> channel) {
    constexpr int Kind = AbilityKind::Battle;
    Battle.BattleBonuses.clear();
    if (channel) LogMsg({"Checking Battle Abilities given by", UID, GetName()}, Reporting, *channel);
    const auto add = [&](const TAbilityList& abilities, std::string_view label, std::string_view name, int unitUID) {
        for (const TAbiSubU* ability : abilities) {
            Battle.BattleBonuses.push_back(MakeEntry(*ability, unitUID));
            if (channel) LogEntry(Battle.BattleBonuses.back(), Concat(label, name), *channel);
        }
    };

    const TSubUnit* commander = GetCommander();
    if (HasEntriesAt(Kind)) {
        if (commander) add(GetCommanderAbilities(Kind), "", commander->GetName(), NoUID);
        add(GetUnitAbilities(Kind), "Group Lvl", "", NoUID);
    }
    const TSubUnit* chief = HomeOf(*this).FindSubUnitInGroups(GetKind());
    if (const TGroup* his = chief && chief != commander ? chief->GetGroup() : nullptr; his && his->HasEntriesAt(Kind)) {
        add(his->GetCommanderAbilities(Kind), "CiC - Leader ", chief->GetName(), NoUID);
        add(his->GetUnitAbilities(Kind), "CiC - Group ", chief->GetName(), NoUID);
    }
    for (const TUnit* unit : Units)
        if (unit->HasAbilityKind(Kind)) add(unit->GetApplicableAbilities(Kind), "", unit->Name, unit->UID);
}

TBattleBonusAbiDesc TGroup::GetBattleBonuses(int terrain, const TSubUnit& own, const TSubUnit* opposing) const {
    // Those for the whole group stand first. Each ability counts once, by the first entry that reaches the element.
    const auto reaches = [&](const TBattleBonusAbiDesc& entry) {
        return entry.UnitUID == NoUID || entry.UnitUID == own.UnitUID;
    };
    TBattleBonusAbiDesc total;
    const auto first = Battle.BattleBonuses.begin();
    for (auto entry = first; entry != Battle.BattleBonuses.end(); ++entry) {
        const TAbiDef& ability = *entry->Ability;
        const auto isSame = [&](const auto& earlier) { return earlier.Ability == &ability && reaches(earlier); };
        if (!reaches(*entry) || std::any_of(first, entry, isSame)) continue;
        if (SuitsPosition(ability, *this, terrain) && Serves(ability, own) &&
            (!opposing || WorksAgainst(ability, *opposing)))
            Stack(total, *entry);
    }
    return total;
}
