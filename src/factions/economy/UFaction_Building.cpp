// Whether a structure may be built or may stay, and building it. The order of the tests decides the reason given.
#include "factions/UFaction.h"

#include "factions/colonies/UColonialModule.h"
#include "factions/economy/USiteRights.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int MaxIndustriesInCity = 9;

class TBuildTests {
public:
    using enum BuildCode;

    TBuildTests(const TFaction& faction, int regionUID, const TStrucDef& def, const TStructure* existing,
                BuildCheck check, AlreadyExists exists)
        : Faction(faction), Region(Regions.Fetch(regionUID)), Def(def), Existing(existing),
          Full(check == BuildCheck::Full), Exists(exists == AlreadyExists::Yes) {}

    BuildCode Run() const {
        if (Faction.Loading) return Allowed;
        if (!Region) return RegionBlocked;
        constexpr BuildCode (TBuildTests::* Tests[])() const = {
            &TBuildTests::TestPool,       &TBuildTests::TestPlace,       &TBuildTests::TestEnemies,
            &TBuildTests::TestMarket,     &TBuildTests::TestDevelopment, &TBuildTests::TestPrerequisites,
            &TBuildTests::TestExclusions, &TBuildTests::TestColony,
        };
        for (auto test : Tests)
            if (const BuildCode code = (this->*test)(); code != Allowed) return code;
        return Allowed;
    }

private:
    TRegion& View() const { return Faction.Regions->At(Region->UID); }
    bool IsAnother(const TFaction* faction) const { return faction && faction->UID != Faction.UID; }

    BuildCode TestPool() const {
        if (!Full) return Def.DestroyedNoFP && Faction.GetStructurePoolMax(Def.UID) == 0 ? NotInPool : Allowed;
        if (rulEconomyMode != RuleMode::Advanced) return Allowed;
        const bool hasPlace = Faction.GetStructurePoolMax(Def.UID) > 0 &&
                              (Exists || Faction.GetFamilyLeftToBuild(Def.UID, HideUnlisted::No) > 0);
        return hasPlace ? Allowed : NotInPool;
    }

    BuildCode TestPlace() const {
        const int uid = Region->UID;
        if (RegionDefs.IsWaterRegion(uid)) return Water;
        if (Full && Def.IsHarbor && !RegionDefs.HasNeighbour(uid)) return NoCoast;
        if (Full && Region->IsBlocked()) return RegionBlocked;
        if ((Def.IsExclusive && IsAnother(Region->Owner)) || Regions.GetCityLevel(uid) < Def.MinCityLvl)
            return OwnerOrCity;
        if (Def.CanDuplicate) return Allowed;
        return (Existing ? Regions.StrucHasDuplicate(uid, *Existing) : Regions.HasSimilarStructure(uid, Def))
                   ? Duplicate
                   : Allowed;
    }

    BuildCode TestEnemies() const {
        if (!Full || Def.AllowEnemyPresence) return Allowed;
        if (Regions.GetEnemyControl(Faction, Region->UID) > View().Control) return EnemyControl;
        return View().IsContested() || Regions.HasHostileGroups(Region->UID) ? Contested : Allowed;
    }

    BuildCode TestMarket() const {
        if (!Full || rulEconomyMode != RuleMode::Advanced) return Allowed;
        if (Def.IsProdSite && IsClosedToInvestors(Faction, *Region)) return NoInvestmentRight;
        const bool sendsGoods = !Def.IsECC() && !Def.IsSpecial() && !Def.OutputGoods.IsEmpty();
        return sendsGoods && !View().IsNearCapitalOrKey(OnlyUncontested::Yes) ? NoCollectionPoint : Allowed;
    }

    BuildCode TestDevelopment() const {
        if (Full && Region->Development < Def.MinDev) return NotDeveloped;
        return Region->Development > Def.MaxDev ? TooDeveloped : Allowed;
    }

    BuildCode TestPrerequisites() const {
        if (!Full) return Allowed;
        const TStructureList& standing = Region->Structures;
        if (Def.HasAttribute("*StrucNeed*") &&
            !standing.HasAttribute(Def.GetAttributeParam("*StrucNeed*", 1), OnlyBuilt::Yes))
            return LacksStructure;
        if (Def.HasAttribute("*LevelUp*") && !HasStructureToRaise()) return LacksStructure;
        if (Def.SubKind == StrucSubKind::Industry &&
            (!standing.FindCity() || standing.CountSubKind(StrucSubKind::Industry) >= MaxIndustriesInCity))
            return NoRoomInCity;

        const int transport = Region->TransportLvl;
        const bool hasTracks = Region->HasRailway() || transport == Transport::DestroyedRail ||
                               transport == Transport::DestroyedDoubleRail;
        if (Def.HasAttribute("*Railroad1*") && hasTracks) return TransportLevel;
        if (Def.HasAttribute("*Railroad2*") && transport != Transport::Rail) return TransportLevel;

        if (Def.ResourceNeed != NoUID && Regions.GetAvailableResource(Region->UID, Def.ResourceNeed) < (Exists ? 0 : 1))
            return NoFreeResource;
        if (Region->LacksLabourFor(Def)) return NoWorkers;
        if (!Def.RequireOtherAttribs.empty() && !standing.HasAnyAttribute(Def.RequireOtherAttribs, OnlyBuilt::Yes))
            return LacksRequired;
        return Allowed;
    }

    bool HasStructureToRaise() const {
        const std::string_view attribute = Def.GetAttributeParam("*LevelUp*", 1);
        return Region->Structures.FindFirst([&](const TStructure& structure) {
            return structure.Faction == &Faction && structure.IsBuilt() && structure.HasAttribute(attribute) &&
                   structure.Level < structure.GetDef().MaxLevel;
        });
    }

    BuildCode TestExclusions() const {
        const bool excluded = !Def.ExcludeOtherAttribs.empty() &&
                              Region->Structures.HasAnyAttribute(Def.ExcludeOtherAttribs, OnlyBuilt::Yes);
        return excluded ? ExcludedByOther : Allowed;
    }

    BuildCode TestColony() const {
        if (rulColonialMode < RuleMode::Simple) return Allowed;
        const int uid = Region->UID, points = View().ColonialCP;
        if (points < Def.MinCP || (points > Def.MaxCP && !Def.IsExclusive)) return ColonialPoints;
        if (Def.ColonialCapitalOnly && !GameSim->Colonies->IsAreaCapital(uid)) return NotColonialCapital;

        const bool openToColonisation = Regions.IsColonialRegion(uid);
        const TColonialArea* colony = Def.ColonialStructure ? GameSim->Colonies->GetAreaOfRegion(uid) : nullptr;
        if (Def.ColonialStructure && (!colony || !openToColonisation) && !Def.AllowUnorganized) return NotColonial;
        // In spite of its name, MinAvgCPColArea is an upper bound.
        if (colony && Full && Def.MinAvgCPColArea > 0 && colony->GetAverageCP(Faction, 1) > Def.MinAvgCPColArea)
            return AverageColonialPoints;
        if (colony && Def.ExcludeColAreaStatusOther > ColonyStatus::None &&
            colony->GetMaxStatus() >= Def.ExcludeColAreaStatusOther && IsAnother(colony->GetDominantFaction(&Faction)))
            return ColonyOfAnother;
        return Def.IsProdSite && IsColonyOfAnother(Faction, *Region) ? ColonyOfAnother : Allowed;
    }

    const TRegionCmns& Regions = *GameSim->Regions;
    const TFaction& Faction;
    const TRegionCmn* const Region;
    const TStrucDef& Def;
    const TStructure* const Existing;
    const bool Full, Exists;
};

} // namespace

bool IsClosedToInvestors(const TFaction& investor, const TRegionCmn& region) {
    const auto refuses = [&](const TFaction* nation) { return nation && !investor.HasInvestmentRightIn(*nation); };
    return rulEconomyMode == RuleMode::Advanced && rulDiplomacyMode == DiplomacyMode::ByTreaties &&
           !GameSim->Regions->IsColonialRegion(region.UID) && (refuses(region.LegitOwner) || refuses(region.Owner));
}

bool IsColonyOfAnother(const TFaction& faction, const TRegionCmn& region) {
    const TRegionCmns& regions = *GameSim->Regions;
    const TFaction* leading = regions.GetTopColonialFaction(region.UID);
    return regions.IsColonialRegion(region.UID) && regions.GetMaxColonialStatus(region.UID) > ColonyStatus::Influence &&
           leading && leading->UID != faction.UID && faction.GetKind() != FactionKind::Unstable;
}

BuildCode TFaction::CanBuildStructure(int regionUID, const TStrucDef& def, BuildCheck check,
                                      AlreadyExists exists) const {
    return TBuildTests(*this, regionUID, def, nullptr, check, exists).Run();
}

BuildCode TFaction::CanBuildStructure(int regionUID, const TStructure& existing, BuildCheck check,
                                      AlreadyExists exists) const {
    return TBuildTests(*this, regionUID, existing.GetDef(), &existing, check, exists).Run();
}

TStructure* TFaction::BuildStructure(int strucDefUID, int regionUID, std::string_view name, BuildEffects effects,
                                     CheckFirst check, int percentBuilt, int level) {
    return Guarded("TFaction.BuildStructure", nullptr, [&]() -> TStructure* {
        const TStrucDef& def = Need(StrucDefs.TryGet(strucDefUID), "structure definition");
        if (check == CheckFirst::Yes && CanBuildStructure(regionUID, def) != BuildCode::Allowed) return nullptr;

        TStructureStruc record = InitStructureStruc(strucDefUID, UID);
        record.Level = level;
        record.Name = name;
        record.BuiltPercent = percentBuilt;
        TRegion& view = Regions->At(regionUID);
        std::unique_ptr<TStructure> made = TStructure::Create(&view.Structures, record);
        if (!made) return nullptr;
        const bool finished = percentBuilt == 100;
        made->UpdateActiveState(finished ? Activate::Yes : Activate::No);
        TStructure* structure = view.AddStructure(std::move(made));
        if (!structure) return nullptr;

        // The next structure that is ordered must find the pool smaller.
        CountNewStructure(def);
        if (finished && effects == BuildEffects::Run) structure->OnBuilt();
        return structure;
    });
}
