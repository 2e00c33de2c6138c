// Whether a regional decision may be taken, or may go on. The order of the tests decides the reason that players read.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UEnvoys.h"
#include "factions/economy/USiteRights.h"
#include "factions/politics/UDecisionRefusals.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int EndlessDuration = 999;

/// What a region has of something, and the bounds that a decision sets to it.
struct TDecisionLevel {
    int Value = 0, Lowest = INT_MIN, Highest = INT_MAX;

    bool IsTooLow() const { return Value < Lowest; }
    bool IsTooHigh() const { return Value > Highest; }
};

/// A bound of 0 or less is none.
TDecisionLevel Between(int lowest, int value, int highest) {
    return {value, lowest > 0 ? lowest : INT_MIN, highest > 0 ? highest : INT_MAX};
}

TByteSet SetOf(std::string_view numbers) {
    TByteSet set;
    ParseByteSet(numbers, set);
    return set;
}

class TDecisionTests {
public:
    using enum DecisionCode;

    TDecisionTests(const TFaction& faction, const TRegionCmn& region, const TRgnDecisionDef& def, int turn,
                   DecisionCheck check)
        : Faction(faction), Region(region), Def(def), Turn(turn), IsNew(check == DecisionCheck::NewRequest),
          Colony(GameSim->Colonies->GetAreaOfRegion(region.UID)) {}

    DecisionCode Run() const {
        constexpr DecisionCode (TDecisionTests::* Tests[])() const = {
            &TDecisionTests::TestAccess,     &TDecisionTests::TestPlace,  &TDecisionTests::TestCost,
            &TDecisionTests::TestLevels,     &TDecisionTests::TestOwner,  &TDecisionTests::TestOtherDecisions,
            &TDecisionTests::TestColony,     &TDecisionTests::TestTarget, &TDecisionTests::TestForces,
            &TDecisionTests::TestStructures,
        };
        for (auto test : Tests)
            if (const DecisionCode code = (this->*test)(); code != Valid) return code;
        return Valid;
    }

    TRefusalText GetText(DecisionCode code) const {
        const std::string key = Concat("strRGDReturnCode", static_cast<int>(code));
        const bool canChange = code != ColonialPoints || Regions.IsColonialRegion(Region.UID);
        const TDecisionLevel level = canChange ? GetLevel(code) : TDecisionLevel{};
        if (level.IsTooLow()) return {key + "Low", {Concat(level.Value), Concat(level.Lowest)}};
        if (level.IsTooHigh()) return {key + "High", {Concat(level.Value), Concat(level.Highest)}};
        if (code == CannotPay) return {key, {AssetsToText(Faction.GetDecisionInputCost(Region.UID, Def.UID))}};
        if (const TStrucDef* structure = StrucDefs.TryGet(Def.Effect_StartStructure); structure && code == CannotBuild)
            return {key + "Site",
                    {TGameSim::GetStrucBuildCondText(*structure, Region.UID,
                                                     Faction.CanBuildStructure(Region.UID, *structure))}};
        return {key, {Region.Name, GetAttributeAtFault(code)}};
    }

private:
    /// The level that the refusal speaks of. It has no bounds where it speaks of none.
    TDecisionLevel GetLevel(DecisionCode code) const {
        const TRegion& view = View();
        switch (code) {
        case Control: return Between(Def.MinControl, view.GetOwnerControl(), Def.MaxControl);
        case Loyalty: return Between(Def.MinLoyalty, view.GetLoyalty(), Def.MaxLoyalty);
        case ColonialPoints: return Between(Def.MinCP, view.ColonialCP, Def.MaxCP);
        // Works under way are paid for. They go on when the land has meanwhile developed by itself.
        case Development:
            return Between(Def.DevLevelMin, Region.Development, !IsNew && Def.Effect_PostponeEnd ? 0 : Def.DevLevelMax);
        case TransportLevel:
            return {Region.TransportLvl, Def.TrsptLevelMin,
                    Def.TrsptLevelMax < Def.BestNetwork ? Def.TrsptLevelMax : INT_MAX};
        case CityLevel:
            return {Regions.GetCityLevel(Region.UID), Def.CityMinLevel,
                    Def.CityMaxLevel < Def.AnyCityLevel ? Def.CityMaxLevel : INT_MAX};
        case AverageColonialPoints:
            return Between(Def.AvgCPColonialArea, Colony ? Colony->GetAverageCP(Faction, 1) : 0, 0);
        default: return {};
        }
    }

    std::string GetAttributeAtFault(DecisionCode code) const {
        switch (code) {
        case LacksOwnDecision: return Def.NeedThisAttribSelf;
        case ExcludedByOwnDecision: return Def.ExcludeThisAttribSelf;
        case LacksOtherDecision: return Def.NeedThisAttribOther;
        case ExcludedByOtherDecision: return Def.ExcludeThisAttribOther;
        case LacksStructure: return Def.NeedThisStrucAttribAny;
        default: return {};
        }
    }

    const TRegion& View() const { return Faction.Regions->At(Region.UID); }

    DecisionCode TestAccess() const {
        if (Region.IsBlocked() && Region.UID != Def.MustBeThisRgnUID) return RegionBlockedOrUnknown;
        const int duration = Def.GetDuration();
        if (!IsNew && duration != EndlessDuration &&
            Faction.GetTakenDecisionTurn(Region.UID, Def.UID) + duration <= Turn)
            return RunItsCourse;
        if (IsNew && Faction.IsDecisionTaken(Region.UID, Def.UID)) return ExcludedByOwnDecision;
        for (int area : Faction.Economy.DecisionExcludedAreas)
            if (Areas.RegionInList(area, Region.UID)) return ExcludedArea;
        if (!Def.Effect_RevealUnknownRgn && !Faction.IsRegionKnown(Region.UID)) return RegionBlockedOrUnknown;
        return Valid;
    }

    DecisionCode TestPlace() const {
        auto heads = [&](int area) {
            return Areas.IsArea(area) && Areas.Get(area)->GetMostValuableRegion() == Region.UID;
        };
        auto hasItAsCapital = [&](const TFaction* faction) { return faction->IsCapital(Region.UID); };
        if (Def.MustBeHeadOfMidHierarchy && !heads(Region.GetDef().MidArea)) return NotHeadOfArea;
        if (Def.MustBeHeadOfHighHierarchy && !heads(Region.GetDef().GrandArea)) return NotHeadOfArea;
        if (Def.MustBeCapital && std::none_of(GameSim->Factions->begin(), GameSim->Factions->end(), hasItAsCapital))
            return NotCapital;
        if (Def.MustBeColCapital && (!Colony || Colony->CapitalUID != Region.UID)) return NotColonialCapital;
        if (Def.MustBeOwnedRegion && Region.Owner != &Faction) return NotOwned;
        if (Def.MustNotBeOwnedRegion && Region.Owner == &Faction) return Owned;
        if (Def.MustBeLand && !RegionDefs.IsLandRegion(Region.UID)) return NotLand;
        if (Def.MustBeWater && !RegionDefs.IsWaterRegion(Region.UID)) return NotWater;
        return Valid;
    }

    /// A decision of an earlier turn has been paid for, and so has one that is asked whether it lasts into the next.
    bool Begins() const {
        return IsNew ||
               (Turn <= GameSim->CurrentTurn && Faction.IsDecisionTaken(Region.UID, Def.UID, TakenWhen::ThisTurn));
    }

    DecisionCode TestCost() const {
        if (!Begins()) return Valid;
        const TCosts cost = Faction.GetDecisionInputCost(Region.UID, Def.UID);
        const bool amongOrders = IsNew && !GameSim->Host->Hosting;
        // Those who are on their way to another nation are needed there.
        if (amongOrders && cost.Diplomats > 0 && cost.Diplomats > CountFreeDiplomats(Faction)) return CannotPay;
        return (amongOrders ? Faction.HasResourcesFor(cost) : Faction.CanChangeAssets(cost)) ? Valid : CannotPay;
    }

    bool IsOutside(DecisionCode code) const {
        const TDecisionLevel level = GetLevel(code);
        return level.IsTooLow() || level.IsTooHigh();
    }

    DecisionCode TestLevels() const {
        for (const DecisionCode code : {Control, Loyalty, ColonialPoints})
            if (IsOutside(code)) return code;
        if (Def.MaxCP > 0 && Def.MaxCP < FullColonialCP &&
            Regions.GetMaxRivalColonialPoints(Region.UID, &Faction) == FullColonialCP)
            return ColonialPoints;
        for (const DecisionCode code : {Development, TransportLevel, CityLevel})
            if (IsOutside(code)) return code;
        if (Def.AvgCPColonialArea <= 0) return Valid;
        if (!Colony) return ExcludedArea;
        return IsOutside(AverageColonialPoints) ? AverageColonialPoints : Valid;
    }

    DecisionCode TestOwner() const {
        const TFaction* owner = Region.Owner;
        if (Def.OwnerMustBeThisKind != AnyKind && (!owner || owner->GetKind() != Def.OwnerMustBeThisKind))
            return OwnerKind;
        if (!Def.MustBeUnderRevolt) return Valid;
        if (!owner) return OwnerKind;
        return owner->Diplomacy.Revolts->Underway ? Valid : NoRevolt;
    }

    DecisionCode TestOtherDecisions() const {
        auto runs = [&](const TFaction& faction, const std::string& attribute) {
            return faction.HasTakenDecisionWithAttrib(Region.UID, attribute, TakenWhen::EarlierTurn);
        };
        auto anotherRuns = [&](const std::string& attribute) {
            return std::any_of(Region.Infos.begin(), Region.Infos.end(), [&](const TRegionInfos& infos) {
                return infos.Faction != &Faction && runs(*infos.Faction, attribute);
            });
        };
        if (!Def.NeedThisAttribSelf.empty() && !runs(Faction, Def.NeedThisAttribSelf)) return LacksOwnDecision;
        if (!Def.ExcludeThisAttribSelf.empty() && runs(Faction, Def.ExcludeThisAttribSelf))
            return ExcludedByOwnDecision;
        if (!Def.NeedThisAttribOther.empty() && !anotherRuns(Def.NeedThisAttribOther)) return LacksOtherDecision;
        if (!Def.ExcludeThisAttribOther.empty() && anotherRuns(Def.ExcludeThisAttribOther))
            return ExcludedByOtherDecision;
        return Valid;
    }

    DecisionCode TestColony() const {
        const bool hasLowest = Def.MinMustHaveThisColAreaSelf > TRgnDecisionDef::NoLowestStatus;
        const bool hasHighest = Def.MaxMustHaveThisColAreaSelf < TRgnDecisionDef::NoHighestStatus;
        const bool mindsOthers = Def.ExcludeThisColAreaStatusOther < TRgnDecisionDef::NoHighestStatus;
        if (!hasLowest && !hasHighest && !mindsOthers) return Valid;
        if (!Colony) return ExcludedArea;

        const TFaction* owner = Colony->GetOwner();
        const int status = Colony->GetStatus();
        if ((hasLowest || hasHighest) && owner != &Faction) return NotColonialOwner;
        if (hasLowest && status < Def.MinMustHaveThisColAreaSelf) return ColonialStatusTooLow;
        if (hasHighest && status > Def.MaxMustHaveThisColAreaSelf) return ColonialStatusTooHigh;
        if (mindsOthers && owner && owner != &Faction && status >= Def.ExcludeThisColAreaStatusOther)
            return ColonyOfAnother;
        return Valid;
    }

    DecisionCode TestTarget() const {
        if (Def.MustBeThisRgnUID > 0 && Region.UID != Def.MustBeThisRgnUID) return WrongRegion;
        if (Areas.IsArea(Def.MustBeThisAreaUID) && !Areas.RegionInList(Def.MustBeThisAreaUID, Region.UID))
            return WrongArea;
        if (Def.Effect_StartStructure != NoUID) {
            const TStrucDef* structure = StrucDefs.TryGet(Def.Effect_StartStructure);
            if (!structure || Faction.CanBuildStructure(Region.UID, *structure) != BuildCode::Allowed)
                return CannotBuild;
        }
        const bool isExplored = rulExploration != ExplorationMode::None && Faction.IsRegionKnown(Region.UID);
        if (IsNew && Def.Effect_RevealUnknownRgn && isExplored) return NothingToDiscover;
        if (Def.HasAttribute("*Prospector*")) {
            if (!Regions.HasUndiscoveredResources(Region.UID)) return NothingToDiscover;
            if (Begins() && (IsClosedToInvestors(Faction, Region) || IsColonyOfAnother(Faction, Region)))
                return NoRightToMine;
        }
        const int terrain = Region.GetDef().GetTerrainType();
        if (Def.MustBeThisTerrain != NoUID && terrain != Def.MustBeThisTerrain) return Terrain;
        if (!Def.MustBeTheseTerrains.empty() && !TCodeSet(SetOf(Def.MustBeTheseTerrains)).Has(terrain)) return Terrain;
        return Valid;
    }

    DecisionCode TestForces() const {
        const struct {
            const std::string &Families, &Attribute;
            int Range;
        } demands[] = {{Def.MustHaveInThisSUFamily, Def.MustHaveInThisSUAttrib, 0},
                       {Def.MustHaveAdjThisSUFamily, Def.MustHaveAdjThisSUAttrib, 1},
                       {Def.MustHaveRngThisSUFamily, Def.MustHaveRngThisSUAttrib, Def.MustBeWithinRange}};
        for (const auto& demand : demands) {
            if (!demand.Families.empty() &&
                CountOfFamilies(SetOf(demand.Families), demand.Range) < Def.MustHaveNumQualify)
                return LacksFamily;
            if (!demand.Attribute.empty() &&
                Regions.CountElementsWithAttributeInRange(Region.UID, demand.Range, demand.Attribute, Relation::Self,
                                                          &Faction) < Def.MustHaveNumQualify)
                return LacksAttribute;
        }
        return Valid;
    }

    int CountOfFamilies(const TByteSet& families, int range) const {
        int elements = 0;
        for (int region : RegionDefs.GetRegionsList(Region.UID, range))
            elements += Regions.SumGroupStat(families, region, Relation::Self, &Faction);
        return elements;
    }

    DecisionCode TestStructures() const {
        auto lacks = [&](const std::string& attribute, Relation whose, int range) {
            return !attribute.empty() &&
                   Regions.GetStructureAttributeInRange(Region.UID, attribute, &Faction, whose, range) == 0;
        };
        if (Def.MustNotBePillaged && Region.IsPillaged()) return Pillaged;
        if (lacks(Def.NeedThisStrucAttribAny, Relation::Any, 0) ||
            lacks(Def.NeedThisStrucAttribAdjSelf, Relation::Self, 1) ||
            lacks(Def.NeedThisStrucAttribAdjAny, Relation::Any, 1))
            return LacksStructure;
        if (Def.MustNotBeBesieged && Regions.GetSiegeState(Region.UID) != SiegeState::None) return Besieged;
        if (Def.OwnMustBeBesieged && !View().Contested) return OwnNotBesieged;
        if (Def.OppMustBeBesieged && !Regions.IsEnemyBesieged(Faction, Region.UID)) return OpponentNotBesieged;
        return Valid;
    }

    const TRegionCmns& Regions = *GameSim->Regions;
    const TFaction& Faction;
    const TRegionCmn& Region;
    const TRgnDecisionDef& Def;
    const int Turn;
    const bool IsNew;
    const TColonialArea* const Colony;
};

} // namespace

DecisionCode TFaction::CanTakeRegionDecision(int regionUID, int decisionUID, int turn, DecisionCheck check) const {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(decisionUID);
    if (!def) return DecisionCode::UnknownDecision;
    const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
    if (!region) {
        LogMsg({"TFaction.CanTakeRegionDecision", GetName(), "names an unknown region:", regionUID}, Warning);
        return DecisionCode::RegionBlockedOrUnknown;
    }
    return TDecisionTests(*this, *region, *def, turn, check).Run();
}

TRefusalText GetRefusalText(const TFaction& faction, int region, const TRgnDecisionDef& def, DecisionCode refusal) {
    return TDecisionTests(faction, GameSim->Regions->GetItem(region), def, GameSim->CurrentTurn,
                          DecisionCheck::NewRequest)
        .GetText(refusal);
}

DecisionCode TFaction::CheckHostileRemoval(int regionUID, int decisionUID) const {
    const TRegion* view = IsIndexOf(decisionUID, RgnDecisionDefs) ? Regions->Fetch(regionUID) : nullptr;
    const TFaction* owner = view ? view->GetCmn().Owner : nullptr;
    const bool driven = owner && owner->IsTribal() && view->IsContested() && Dice(100) <= rgdRemChanceAgainstHostile;
    return driven ? DecisionCode::HostileNatives : DecisionCode::Valid;
}
