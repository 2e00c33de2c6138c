// Sieges, resolved once a turn: a surrender, a breach, losses behind the walls, repairs, or nothing at all.
#include "host/military/UMilitaryPhase.h"
#include "world/UGroupTests.h"

namespace {

// What each side fires off, in percent of its usage, and the percent of the siege bonus left when it cannot.
constexpr int BesiegerAmmoUse = 25, BonusKeptWithoutBesiegerAmmo = 50;
constexpr int GarrisonAmmoUse = 15, BonusKeptWithoutGarrisonAmmo = 35;
constexpr int SupplyUsePerBreach = 5;
constexpr int HungerPenalty = 2; ///< for each step of SupplyState
constexpr int ResultForBreach = 3;
constexpr int DistantGunsRange = 1, DistantGunsPerPoint = 8, MaxDistantGunsBonus = 2;
constexpr int HitsPerStrike = 5, MinElementsUnderFire = 5;
constexpr int VPPerMorale = 100, MaxMoraleLostPercent = 10;
constexpr int PrisonersPerReported = 10;

std::vector<TFaction*> NationsOf(const TListGroups& groups) {
    std::vector<TFaction*> nations;
    for (const TGroup* group : groups) AddFactionOf(*group, nations);
    return nations;
}

class TSiege {
public:
    TSiege(TRegionCmn& region, TSiegeParties parties)
        : Region(region), Besiegers(std::move(parties.Besiegers)), Garrison(std::move(parties.Defenders)),
          Attacker(FactionOf(*Besiegers.at(0))), Defender(FactionOf(*Garrison.at(0))) {}

    void Resolve() {
        Defender.Regions->Fetch(Region.UID);
        Defender.TriggerRulesOnAttack(Region.UID);
        WeighBesiegers();
        Walls = Region.Structures.GetMainStructure();
        if (!Walls) return THost::Log({"No structure found while region is under siege", Region.Name});
        WeighGarrison();
        RollResult();

        const bool tutorial = GameSim->IsTutorial;
        if (GarrisonGivesUp() && !tutorial) return Surrender();
        const bool breaches = tutorial || (Result >= ResultForBreach && CanBreach);
        if (breaches) Breach();
        if (tutorial) return;

        if (Result >= 1 && Bonus >= 1) {
            Bombard();
        } else if (Result < 0 && Walls->IsFort() && Walls->Breaches > 0 && Walls->Breaches < Walls->Level) {
            Repair();
        } else if (!breaches) {
            Report(MessageType::SiegeNothingOwn, MessageType::SiegeNothingOpp);
        }
        ReportProspects();
    }

private:
    void WeighBesiegers() {
        for (TGroup* group : Besiegers) {
            AttackValue += group->GetSiegeAttackValue();
            group->MarkUnitsReserved();
            if (AnyWhere(group->Units, [](TUnit* unit) { return unit->IsLineUnit() && !unit->CanPillage(); })) ++Bonus;
            Bonus += sieExtraModifier;
            CanBreach = CanBreach || group->CanBreach();
            if (!group->ConsumeSupplyPercent(SupplyType::Ammo, BesiegerAmmoUse))
                Bonus = PercentOf(Bonus, BonusKeptWithoutBesiegerAmmo);
        }
        const int distantGuns = GameSim->Regions->CountElementsWithAttributeInRange(
            Region.UID, DistantGunsRange, "*DistantSiege*", Relation::Self, &Attacker);
        Bonus += std::min(MaxDistantGunsBonus, distantGuns / DistantGunsPerPoint);
    }

    void WeighGarrison() {
        if (Walls->IsFort()) DefenceValue += Walls->Level;
        for (TGroup* group : Garrison) {
            DefenceValue += group->GetSiegeDefenseValue();
            if (!group->ConsumeSupplyPercent(SupplyType::Ammo, GarrisonAmmoUse))
                Bonus = PercentOf(Bonus, BonusKeptWithoutGarrisonAmmo);
            group->ConsumeSupplyPercent(SupplyType::General, SupplyUsePerBreach * Walls->Breaches);
        }
        for (const TGroup* group : Garrison) Hunger = std::max(Hunger, group->GetSupplyState());
        DefenceValue -= HungerPenalty * static_cast<int>(Hunger);
    }

    /// What the besiegers have ahead of the garrison before the dice. Each breach helps them.
    int GetEdge() const { return AttackValue + Walls->Breaches - DefenceValue + NumTurnsInRow - 1; }

    void RollResult() {
        Result = Dice(sieOutcomeDiceRollSides) + GetEdge();
        Result -= Dice(sieOutcomeDiceRollSides);
        TRandomPntBag<TGroup> groups;
        for (TGroup* group : Garrison) groups.Add(group, group->Count());
        Spokesman = &Need(groups.Draw(), "defender");
        Besieged = &FactionOf(*Spokesman);
        if (FullDebug)
            THost::Log({"Siege in region", Region.Name, "Besieger Value", AttackValue + Walls->Breaches,
                        "BesiegedValue", DefenceValue, "Net result", Result, "Picked group TQ", Spokesman->GetName(),
                        Spokesman->GetAverageTQ()});
    }

    const TRegion& GetView() const { return Defender.Regions->At(Region.UID); }

    bool HasStores() const {
        const auto isSource = [](TGroup* group) { return group->CountSupplySources() > 0; };
        return Hunger == SupplyState::AllSupplied &&
               (Region.Structures.FindDepot() || AnyWhere(GetView().Groups, isSource));
    }

    bool IsProvisioned() const {
        if (HasStores() && RollChance(sieWagonDepotProtectChance)) return true;
        return GetView().HarborOperating && RollChance(sieUnblockadedHarborProtect);
    }

    /// What the besiegers could do something about.
    const TNewsKind* FindObstacle() const {
        if (!CanBreach) return &News::SiegeNeedsGuns;
        if (GetView().HarborOperating) return &News::SiegeNeedsFleet;
        return Hunger == SupplyState::AllSupplied ? &News::SiegeNeedsTime : nullptr;
    }

    /// In percent, for a turn that begins as this one ends.
    int GetChanceOfSurrender(const TListGroups& garrison) const {
        const int sides = std::max(1, sieOutcomeDiceRollSides);
        double results = 0, surrenders = 0;
        for (const TGroup* group : garrison) {
            const int needed = GetResolve(*group) - GetEdge();
            for (int ours = 1; ours <= sides; ++ours)
                surrenders += group->Count() * std::clamp(ours - needed - 1, 0, sides);
            results += 1.0 * group->Count() * sides * sides;
        }
        const double withoutStores = HasStores() ? 1 - sieWagonDepotProtectChance / 100.0 : 1;
        const double withoutHarbor = GetView().HarborOperating ? 1 - sieUnblockadedHarborProtect / 100.0 : 1;
        return results > 0 ? Round(100 * surrenders / results * withoutStores * withoutHarbor) : 0;
    }

    /// What the besiegers may hope for, or else what keeps them from it.
    void ReportProspects() const {
        const TSiegeParties left = GameSim->Regions->GetSiegeParties(Region.UID);
        if (!left) return; // the fire has wiped them out
        constexpr int step = 5;
        const int chance = Round(1.0 * GetChanceOfSurrender(left.Defenders) / step) * step;
        const TNewsKind* prospects = chance > 0 ? &News::SiegeProspects : FindObstacle();
        if (!prospects) return;
        const std::string percent = chance > 0 ? Concat(chance) : "";
        for (const TFaction* nation : Besieging)
            nation->Events->AddMessage(*prospects, Region.UID, {Walls->Name, percent});
    }

    bool IsEndangered(const TFaction& besieged) const {
        const auto powerOf = [&](const TFaction& side) {
            return GameSim->Regions->GetAlliedPower(side, Region.UID, AnyKind);
        };
        return Hunger != SupplyState::AllSupplied && Walls->Breaches > 0 && powerOf(besieged) < powerOf(Attacker);
    }

    int GetResolve(const TGroup& group) const {
        return group.GetAverageTQ() + (IsEndangered(FactionOf(group)) ? sieSurrenderModEndangered : 0);
    }

    bool GarrisonGivesUp() const {
        const bool provisioned = IsProvisioned();
        if (IsEndangered(*Besieged))
            THost::Log({"Siege", "quality modifier because of endangered besieged", sieSurrenderModEndangered});
        return !provisioned && GetResolve(*Spokesman) < Result;
    }

    /// Allies who help to hold or to besiege the place hear of it too.
    void Report(int toBesieged, int toBesiegers, int count = 0) const {
        for (const TFaction* nation : Holding)
            nation->Events->MakeSiegeEvent(toBesieged, Attacker.GetName(), Walls->Name, Region.UID, count, 0, 0);
        for (const TFaction* nation : Besieging)
            nation->Events->MakeSiegeEvent(toBesiegers, Besieged->GetName(), Walls->Name, Region.UID, count, 0, 0);
    }

    /// One nation on each side gains or loses by it; its allies only read of it, and of the units that they lose.
    void ReportSurrender(int victoryPoints, int morale) const {
        for (const TFaction* nation : Holding) {
            const auto lost = [&](const TGroup* group) { return &FactionOf(*group) == nation ? group->Count() : 0; };
            nation->Events->MakeSiegeEvent(MessageType::SiegeSurrenderOwn, Attacker.GetName(), Walls->Name, Region.UID,
                                           SumOver(Garrison, lost), victoryPoints, nation == Besieged ? morale : 0);
        }
        const int units = SumOver(Garrison, &TGroup::Count);
        for (const TFaction* nation : Besieging) {
            const bool gains = nation == &Attacker;
            nation->Events->MakeSiegeEvent(MessageType::SiegeSurrenderOpp, Besieged->GetName(), Walls->Name, Region.UID,
                                           units, gains ? victoryPoints : 0, gains ? morale : 0);
        }
    }

    /// Its leaders are lost with it, and must not come back as new men.
    void LayDownArms(TGroup& group) const {
        TFaction& faction = FactionOf(group);
        for (const TUnit* unit : group.Units) {
            if (!unit->HasLeader()) continue;
            faction.Events->MakeSurrenderEvent(unit->GetLeader()->GetName(), Region.UID);
            faction.NoteModelSeen(*unit);
        }
        faction.KillGroup(group, KillWhen::Always);
    }

    void Surrender() {
        const int victoryPoints = SumOver(Garrison, &TGroup::GetVPValue);
        const int prisoners = SumOver(Garrison, &TGroup::GetConscriptCost);
        LogDebug({Besieged->GetName(), "surrendered", Walls->Name, "losing", Garrison.size(), "armies"});

        const int morale = rulNationalMorale < 0 ? 0
                                                 : std::min(std::max(1, Round(1.0 * victoryPoints / VPPerMorale)),
                                                            PercentOf(Besieged->GetMorale(), MaxMoraleLostPercent));
        ChangeStanding(Attacker, victoryPoints, Stat::VPSurrenders, morale, Stat::MoraleSurrenders);
        ChangeStanding(*Besieged, 0, Stat::VPSurrenders, -morale, Stat::MoraleSurrenders);
        ReportSurrender(victoryPoints, morale);
        for (TGroup* group : Garrison) LayDownArms(*group);
        Region.GarrisonLost = true;

        if (!rulPrisoners || prisoners <= 0) return;
        Attacker.AddPrisonersOf(Besieged->GetTag(), prisoners);
        if (const int reported = prisoners / PrisonersPerReported; reported > 0)
            Attacker.Events->MakeCapturePrisonersEvent(FromSurrender::Yes, reported, Region.UID);
    }

    void Breach() {
        Report(MessageType::SiegeBreachOwn, MessageType::SiegeBreachOpp, ++Walls->Breaches);
        LogDebug({Walls->Name, "suffered a breach in", Walls->Name, "current total of", Walls->Breaches});
    }

    void Repair() {
        Report(MessageType::SiegeRepairOwn, MessageType::SiegeRepairOpp, --Walls->Breaches);
        LogDebug({Walls->Name, "repaired a breach in", Walls->Name, "current total", Walls->Breaches});
    }

    void Bombard() {
        TRandomPntBag<TGroup> exposed;
        int elements = 0;
        for (TGroup* group : Garrison) {
            exposed.Add(group, group->GetSubUnitCount());
            elements += group->GetSubUnitCount();
        }
        int strikes = RandomRound(std::max(MinElementsUnderFire, elements) * (Bonus / 2.0 + Result / 2.0) *
                                  sieDmgIncPercPerSU / 100);
        int hits = 0;
        for (; strikes > 0 && !exposed.IsEmpty(); --strikes) {
            TGroup& group = *exposed.DrawOnce();
            TLossScope losses(FactionOf(group), LossCause::Siege);
            TDamageRecord strike{.Hits = HitsPerStrike, .HitsPerPick = sieHitsUnitChunk};
            if (!FactionOf(group).DamageGroup(group, strike)) group.UnfixUnits();
            hits += strike.Losses;
        }
        Report(MessageType::SiegeHitsOwn, MessageType::SiegeHitsOpp, hits);
        LogDebug({Besieged->GetName(), "armies suffered", HitsPerStrike * Result, "hits during the siege"});
    }

    TRegionCmn& Region;
    const TListGroups Besiegers, Garrison;
    const std::vector<TFaction*> Besieging = NationsOf(Besiegers), Holding = NationsOf(Garrison);
    TFaction &Attacker, &Defender;
    TStructure* Walls = nullptr;
    /// The group whose steadiness decides for the whole garrison, and its faction.
    const TGroup* Spokesman = nullptr;
    TFaction* Besieged = nullptr;

    int AttackValue = 0, DefenceValue = 0;
    int Bonus = 0; ///< how hard the besiegers' fire strikes
    bool CanBreach = false;
    SupplyState Hunger = SupplyState::AllSupplied;
    int Result = 0; ///< above 0 the besiegers have the better of it
};

/// Nobody besieges the place any more. Its owner reads of it, and so do enemies who still stand there.
void CloseBreach(const TRegionCmn& region, TStructure& walls) {
    --walls.Breaches;
    if (!walls.Faction) return;
    const auto tell = [&](const TFaction& nation, int message) {
        nation.Events->MakeSiegeEvent(message, "", walls.Name, region.UID, walls.Breaches, 0, 0);
    };
    tell(*walls.Faction, MessageType::SiegeRepairOwn);
    for (const TFaction* nation : NationsOf(region.Groups))
        if (walls.Faction->IsAtWarWith(*nation)) tell(*nation, MessageType::SiegeRepairOpp);
}

/// News of a siege that goes on: its prospects (`TSiege::ReportProspects`), or that nothing has come of it yet.
bool IsOfLastingSiege(const TGameEvent& message) {
    const TNewsKind* kind = FindNewsKind(message);
    return (kind && kind->EndsWithSiege) || message.SubType == MessageType::SiegeNothingOwn ||
           message.SubType == MessageType::SiegeNothingOpp;
}

} // namespace

void TakeBackNewsOfSieges(const TFaction& faction) {
    for (const TGameEvent* message : LastToFirst(*faction.Events))
        if (IsOfLastingSiege(*message) && !GameSim->Regions->GetSiegeParties(message->RegionUID))
            faction.Events->Extract(message);
}

bool THost::CheckSiege() {
    return Phase("CheckSiege", [] {
        for (TRegionCmn* region : *GameSim->Regions) {
            region->GarrisonLost = false;
            if (TSiegeParties parties = GameSim->Regions->GetSiegeParties(region->UID)) {
                TSiege(*region, std::move(parties)).Resolve();
                continue;
            }
            for (TStructure* structure : region->Structures)
                if (structure->Breaches > 0) CloseBreach(*region, *structure);
        }
    });
}
