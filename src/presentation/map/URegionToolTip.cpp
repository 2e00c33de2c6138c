// The hint of the region under the mouse: its land and people, as the open map mode and overlay ask for them.
#include "ai/UAIFactionGuide.h"
#include "commands/UMapForces.h"
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UGroupDrop.h"
#include "commands/forces/ULandings.h"
#include "commands/forces/UMarchRefusals.h"
#include "commands/nation/URegionOrders.h"
#include "commands/nation/UShortfall.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UFreedLand.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UStockArrival.h"
#include "factions/military/UKnowledge.h"
#include "factions/military/URecruitRefusals.h"
#include "factions/military/UStraits.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USocialClasses.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapHint.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UTipText.h"
#include "presentation/parts/UEnemiesSeen.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "presentation/parts/UStructureTexts.h"
#include "rules/UEthnic.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/views/UColonialGain.h"
#include "world/weather/UShelter.h"
#include "world/weather/UWeather.h"

namespace {

const std::string EmptyLine = " ";

bool IsOverlay(std::initializer_list<int> overlays) {
    return Contains(overlays, Screen.Map.Overlay);
}

/// And not a card.
bool IsForceInHand(const TFaction& player) {
    return GetCarriedGroup() || player.GetUnitByUID(Screen.Drag.EltUID);
}

bool IsTradeOverlay() {
    return IsOverlay({MapOverlay::Collection, MapOverlay::TradeLevel, MapOverlay::TradeAreas});
}

std::string Text(std::string_view key) {
    return GetLocalString(key);
}

std::string Labelled(std::string_view key, int number) {
    return Concat(Text(key), ": ", AsNumber(number));
}

const TRegionDef* FindRegion(int uid) {
    return RegionDefs.IsRegion(uid) ? RegionDefs.Get(uid) : nullptr;
}

std::string NameIn(const TFaction& faction) {
    return InColor(faction.GetName(), faction.GetColor1());
}

/// A new collecting point with these roads would change nothing for the region.
bool IsCollected(const TRegion& view, int roads) {
    if (view.IsCapitalOrKey(OnlyUncontested::No)) return true;
    const TRegion* hub = view.FindBestNeighbourHub(OnlyUncontested::No);
    return hub && hub->GetCmn().TransportLvl >= roads;
}

/// Nor for its neighbours, which it would serve as well.
bool IsCollectedAround(const TRegion& view, const TFaction& player) {
    const int roads = view.GetCmn().TransportLvl;
    return IsCollected(view, roads) && std::ranges::all_of(view.GetDef().Links, [&](const TRegionLink& link) {
               const TRegion* next = player.Regions->Find(link.UID);
               return !next || next->GetCmn().Owner != &player || IsCollected(*next, roads);
           });
}

class TRegionHint {
public:
    TRegionHint(const TRegionCmn& region, const TFaction& player)
        : Region(region), Def(region.GetDef()), Player(player), View(player.Regions->Find(region.UID)),
          Weather(GameSim->Weather->GetWeather(region.UID)), IsMilitary(GameStates.IsInState(stMilitary)),
          IsSocial(GameStates.IsInState(stSocial)), IsTerrain(IsOverlay({MapOverlay::Ground})),
          IsBuilding(GameStates.IsBuildingSubMode()) {}

    /// While the mouse holds something.
    Lines WriteOfDrop() {
        const TColor color = (Region.Owner ? *Region.Owner : Player).GetColor1();
        Add(Concat(Text("strOverRegion"), " ", InColor(Region.Name, color)));
        // One that was chosen earlier stays in the selection while a decision is held.
        const bool isBuilt = GameStates.GetPlanning() == TGameStatesHandler::Planning::Buildings;
        const TStrucDef* building = isBuilt ? Screen.Selection.Building : nullptr;
        if (AddBuildCondition() && building) {
            Add(FormatLocal(Text("strStrucPriceHere"),
                            {GoodsInALine(GetBuildingPrice(Player, *building, Region.UID))}));
            if (const std::string yield = DescribeYield(*building); !yield.empty()) Add(yield);
            if (const std::string loss = DescribeLoss(*building); !loss.empty()) Add(loss);
            if (const std::string influence = DescribeInfluence(*building); !influence.empty()) Add(influence);
        }
        return std::move(Result);
    }

    /// While the mouse holds a force: what awaits it there.
    TMapHint WriteOfMarch(const TDropForecast& forecast) const {
        TMapHint hint = StartFacts();
        TGroup* fleet = GetCarriedGroup();
        if (const auto landing = fleet ? DecideLanding(*fleet, Region.UID) : std::nullopt)
            AddLandingTo(hint, *fleet, *landing);
        else if (!forecast.Refusal.empty())
            hint.Warn("lock", forecast.Refusal);
        else
            AddMarchTo(hint);
        AddEnemiesTo(hint);
        if (!forecast.Offer.empty()) hint.Add("check", forecast.Offer);
        return hint;
    }

    /// The other modes and the overlays ask for something else.
    bool HasFacts() const {
        return inoUseNewWindowsCW && IsMilitary && !IsBuilding && IsOverlay({MapOverlay::None}) &&
               Region.BlockState == Block::Open;
    }

    /// Who chooses a place needs the land to be seen, and only the answer for this region. The new windows tell more of
    /// it for units.
    bool IsPlanning() const {
        using enum TGameStatesHandler::Planning;
        const TSelection& selection = Screen.Selection;
        if (Region.BlockState != Block::Open) return false;
        switch (GameStates.GetPlanning()) {
        case Buildings: return selection.Building;
        case Recruits: return !inoUseNewWindowsCW && selection.Recruit;
        case Decisions: return selection.Decision;
        default: return false;
        }
    }

    TMapHint WritePlan() {
        if (GameStates.GetPlanning() == TGameStatesHandler::Planning::Buildings) return WriteBuildingPlan();
        TMapHint hint = StartFacts();
        const bool isPossible = AddBuildCondition();
        for (const std::string& line : Result) isPossible ? hint.Add("check", line) : hint.Warn("lock", line);
        if (GameStates.GetPlanning() == TGameStatesHandler::Planning::Decisions &&
            GameSim->Regions->IsColonialRegion(Region.UID))
            for (const std::string& influence : ListInfluence()) hint.Add("handshake", influence);
        return hint;
    }

    TMapHint WriteBuildingPlan() {
        TMapHint hint = StartFacts();
        const TStrucDef& building = *Screen.Selection.Building;
        if (const TStructure* ordered = FindOrderedStructure(Region.UID))
            hint.Add("hammers", FormatLocal(Text("strStrucRightClick"), {Emphasize(ordered->Name)}));
        const bool isPossible = AddSiteCondition(building), isTooDear = isPossible && IsTooDear(building);
        const bool isAnother = IsOrdered(building, Region.UID);
        if (!isPossible && isAnother) return hint; // what keeps a second one away is the first
        if (isPossible && isAnother && !isTooDear) Result = {Text("strStrucCanBuildMore")};
        for (const std::string& line : Result)
            isTooDear ? hint.Warn("coins", line) : isPossible ? hint.Add("check", line) : hint.Warn("lock", line);
        if (!isPossible) return hint;
        hint.Add("coins", FormatLocal(Text("strStrucPriceHere"),
                                      {GoodsInALine(GetBuildingPrice(Player, building, Region.UID))}));
        if (const std::string yield = DescribeYield(building); !yield.empty()) hint.Add("factory", yield);
        if (const std::string loss = DescribeLoss(building); !loss.empty()) hint.Warn("factory", loss);
        if (const std::string influence = DescribeInfluence(building); !influence.empty()) hint.Warn("flag", influence);
        if (const TDoubleList missing = ListMissingMaterials(Player, building, GetInputs(building)); !missing.IsEmpty())
            hint.Warn("factory", FormatLocal(Text("strStrucLacksMaterials"), {GoodsInALine(missing)}));
        const bool isAbroad = Region.Owner && Region.Owner != &Player;
        // Works yield for whoever builds them, and a foothold in the colonies serves him as well.
        if (isAbroad && !building.IsProdSite && !building.ColonialStructure)
            hint.Warn("flag", FormatLocal(Text("strStrucAbroad"), {Region.Owner->GetName()}));
        if (const TFaction* seizer = FindSeizer())
            hint.Warn("flag", FormatLocal(Text("strStrucMayBeSeized"), {seizer->GetName()}));
        return hint;
    }

    /// The rightful owner, when the host may roll for him to take our works there.
    const TFaction* FindSeizer() const {
        const TFaction* owner = Region.LegitOwner;
        return owner && GetChanceOfSeizure(*owner, Player, Region.UID) > 0 ? owner : nullptr;
    }

    TMapHint WriteFacts() const {
        TMapHint hint = StartFacts();
        AddMarchTo(hint); // first, as a hint shows only so many
        AddTownFactsTo(hint);
        AddStraitTo(hint);
        AddEnemiesTo(hint);
        if (Region.IsPillaged()) hint.Warn("fire", strPillaged);
        const bool concernsUs = GetSelGroup() || (View && !View->Groups.empty());
        if (GameSim->Weather->IsIcedUp(Region.UID))
            hint.Warn("snow", Text("strFactIcedUp"));
        else if (concernsUs && GameSim->Weather->GetHarshness(Region.UID) > 0)
            hint.Warn("snow", Text(RegionDefs.IsWaterRegion(Region.UID) ? "strFactHarshSea"
                                   : IsShelter()                        ? "strFactHarshMarch"
                                                                        : "strFactHarsh"));
        return hint;
    }

    void AddTownFactsTo(TMapHint& hint) const {
        AddWorthTo(hint);
        AddTownTo(hint);
        if (Region.Owner == &Player) AddStoresTo(hint);
    }

    Lines Write() {
        if (Region.BlockState == Block::ForGood) {
            WriteClosed();
            return std::move(Result);
        }
        AddTitle();
        if (Region.BlockState != Block::Open) Add(strRegionNotPlayableTemp);
        if (RegionDefs.IsLandRegion(Region.UID))
            WriteLand();
        else
            WriteSea();
        AddMoveCost();
        AddDetection();
        AddBuildCondition();
        if (FullDebug) AddForDebugging();
        return std::move(Result);
    }

private:
    // --- Facts
    TMapHint StartFacts() const {
        TMapHint hint;
        const TTerrainDef& terrain = *Def.GetTerrainDef();
        hint.SetHead(Region.Owner ? Region.Owner->GetMiniFlagImage() : std::string(), Region.Name,
                     Concat(terrain.Name, ", ", LowerCase(TerrainDefs.GetTerrainText(terrain.UID, Weather))));
        return hint;
    }

    bool IsUnsecured() const { return GameSim->Regions->IsUnsecured(Player, Region.UID); }

    std::string WritePoints(int points) const {
        return Emphasize(IsUnsecured() ? FormatLocal(Text("strWinCount"), {0, points}) : WriteFigure(points));
    }

    /// Each turn, with what it brings as a goal of ours.
    int CountPoints() const {
        return Region.VP + (Player.IsObjectiveRegion(Region.UID) ? GetPointsATurn(Player, Region.UID) : 0);
    }

    void AddWorthTo(TMapHint& hint) const {
        const bool isOurs = Player.IsObjectiveRegion(Region.UID);
        const std::string state =
            Text(GameSim->Regions->IsObjectiveHeld(Player, Region.UID) ? "strFactHeld" : "strFactNotHeld");
        if (const int points = CountPoints(); isOurs && points > 0)
            hint.Add("star", FormatLocal(Text("strFactObjective"), {state, WritePoints(points)}));
        else if (isOurs)
            hint.Add("star", FormatLocal(Text("strFactPlainObjective"), {state}));
        else if (Region.VP > 0)
            hint.Add("star", FormatLocal(Text("strFactWorth"), {WritePoints(Region.VP)}));
        if (IsUnsecured()) hint.Warn("flag", Text("strLedgerNotSecuredHint"));
    }

    void AddTownTo(TMapHint& hint) const {
        Lines parts;
        const auto add = [&](const TStructure* structure, std::string_view key) {
            if (structure && structure->IsBuilt())
                parts.push_back(FormatLocal(Text(key), {Emphasize(structure->Level)}));
        };
        add(Region.Structures.FindCity(), "strFactTown");
        add(Region.Structures.FindFort(), "strFactFort");
        add(Region.Structures.FindDepot(), "strFactDepot");
        if (parts.empty()) return;
        if (GameSim->Regions->GetSiegeState(Region.UID) != SiegeState::None)
            parts.push_back(FormatLocal(Text("strFactBreaches"),
                                        {Emphasize(GameSim->Regions->GetMainStructure(Region.UID)->Breaches)}));
        hint.Add("tower", Capitalised(Join(parts, ", ")));
        const TStructure* town = GameSim->Regions->GetMainStructure(Region.UID);
        if (town && town->Faction && Player.IsEnemyOf(town->Faction) && HasOtherBesiegers(*town->Faction))
            hint.Warn("flag", Text("strFactStormShared"));
    }

    bool HasOtherBesiegers(const TFaction& owner) const {
        return AnyWhere(Region.Groups, [&](const TGroup* group) {
            return group->IsLand() && group->FactionUID != Player.UID && owner.IsEnemyOfUID(group->FactionUID) &&
                   IsGroupShown(*group);
        });
    }

    /// What holding its shores means.
    void AddStraitTo(TMapHint& hint) const {
        if (Def.StraitBlock == 0 || RegionDefs.IsLandRegion(Region.UID)) return;
        Lines shores;
        for (int shore : RegionDefs.GetAdjLandRegionsList(Region.UID)) shores.push_back(RegionDefs.Get(shore)->Name);
        if (shores.empty()) return;
        hint.Add("tower", FormatLocal(Text("strFactStrait"), {Join(shores, ", ")}));
        hint.Add("bomb", Text("strFactStraitGuns"));
        if (View && View->HasEnemyBombardAdjacent()) hint.Warn("sabres", Text("strFactStraitClosed"));
        if (!IsCrossedByTroops(Region.UID)) return;
        const int chance = GetChanceToCloseStrait(Player, Region.UID);
        hint.Add("anchor",
                 FormatLocal(Text(chance > 0 ? "strFactCrossingWatched" : "strFactCrossingOpen"),
                             {Emphasize(WriteFigure(chance > 0 ? chance : GetChancePerSquadron(), Figure::Percent))}));
    }

    /// A small town sends no supply away, and makes none while there is enough.
    static bool WorksOnlyForItsPlace(const TStructure& structure) {
        return structure.IsBuilt() && structure.IsActive() && structure.GetDef().SupplyProd > 0 &&
               !structure.CanSendSupply();
    }

    void AddStoresTo(TMapHint& hint) const {
        if (View && View->Structures.FindExclusive() && Region.SupplyStock + Region.AmmoStock > 0) {
            const TCosts made = View->CalcSupplyProduction();
            const auto add = [&](std::string_view sign, std::string_view key, int stock, int more) {
                hint.Add(sign,
                         FormatLocal(Text(key), {Emphasize(stock), Emphasize(WriteFigure(more, Figure::Change))}));
            };
            if (made.Supply == 0 && !View->Contested && AnyWhere(View->Structures, WorksOnlyForItsPlace))
                hint.Add("wheat", FormatLocal(Text("strFactSupplyAtNeed"), {Emphasize(Region.SupplyStock)}));
            else
                add("wheat", "strFactSupply", Region.SupplyStock, made.Supply);
            add("bomb", "strFactAmmo", Region.AmmoStock, made.Ammo);
        }
        if (const int loyalty = Region.GetLoyalty(); GameSim->LoyaltyRule && loyalty > 0)
            hint.Add("heart", FormatLocal(Text("strFactLoyal"), {Emphasize(WriteFigure(loyalty, Figure::Percent))}));
    }

    void AddEnemiesTo(TMapHint& hint) const {
        const int power = GetShownEnemyPower(Region, ForceKind::Land) + GetShownEnemyPower(Region, ForceKind::Naval);
        const bool isPart =
            HasEnemiesOfUnknownPower(Region, ForceKind::Land) || HasEnemiesOfUnknownPower(Region, ForceKind::Naval);
        if (power > 0)
            hint.Add("swords", FormatLocal(Text(isPart ? "strFactEnemyPart" : "strFactEnemy"), {Emphasize(power)}));
        else if (isPart)
            hint.Add("swords", Text("strFactEnemyUnknown"));
        else if (GameSim->IsRegionFogged(Region.UID))
            hint.Add("eye", strInFoW);
    }

    bool IsShelter() const {
        const TFaction* owner = GameSim->Regions->GetStructureOwner(Region.UID);
        return owner && owner->IsAllyOf(Player) && SheltersTroops(owner->Regions->At(Region.UID));
    }

    std::string GetPatrolsWarning(const TGroup& group) const {
        const bool isNear = Contains(group.Move.AdjacentRegions, Region.UID);
        const int lack = isNear ? GetUnmetControlNeed(group, Region.UID) : 0;
        return lack > 0 ? FormatLocal(Text("strPatrolsMayStopUs"), {AsNumber(lack)}) : "";
    }

    void AddLandingTo(TMapHint& hint, TGroup& fleet, const TLanding& landing) const {
        std::string refusal = landing.Refusal;
        if (refusal.empty() && landing.Water == NoUID)
            refusal = ForeseeDrop(fleet, landing.Troops, {Region.UID}).Drop.Refusal;
        if (refusal.empty())
            hint.Add("anchor", FormatLocal(Text("strWillLandInPort"), {fleet.GetName(), Region.Name}));
        else
            hint.Warn("lock", refusal);
    }

    void AddMarchTo(TMapHint& hint) const {
        TGroup* group = GetSelGroup();
        if (!group || group->HasFixedUnit() || IsSpentOnWorks(*group)) return;
        if (IsBarred()) return hint.Warn("lock", Text("strNoRightOfPassage"));
        if (!Contains(group->Move.AdjacentRegions, Region.UID)) return;
        const TForeseenDrop foreseen = ForeseeDrop(*group, {Region.UID});
        const TGroup& sent = *foreseen.Drop.Group;
        if (!foreseen.Drop.Refusal.empty()) return hint.Warn("lock", foreseen.Drop.Refusal);
        const TIntList& way = foreseen.Drop.Way;
        if (way.Count() < 2) return; // it would only stay where it is
        const std::string journey = TellJourney(ForecastMarch(sent, way), ForecastDelay(sent, way));
        hint.Add("hourglass", FormatLocal(Text("strFactMarch"), {sent.GetName(), Emphasize(journey)}));
        if (const std::string patrols = GetPatrolsWarning(*group); !patrols.empty()) hint.Warn("sabres", patrols);
        const TTerrainDef* crossing = RegionDefs.GetCrossing(group->StartSubSpace, Region.UID);
        if (crossing && group->IsLand() &&
            (GetShownEnemyPower(Region, ForceKind::Land) > 0 || HasEnemiesOfUnknownPower(Region, ForceKind::Land)))
            hint.Warn("wave", FormatLocal(Text("strFactCrossing"), {crossing->Name}));
    }

    void Add(std::string line) { Result.push_back(std::move(line)); }
    std::string GetAreaNames() const {
        Lines names;
        for (int area : {Def.MidArea, Def.GrandArea})
            if (Areas.IsArea(area)) names.push_back(Areas.begin()[area]->Name);
        return Join(names, ", ");
    }

    void WriteClosed() {
        Add(Region.Name);
        Add(InColor(strRegionNotPlayable, InkWarningColor));
        Add(EmptyLine);
        Add(GetAreaNames());
    }

    void AddTitle() {
        if (HasFacts()) return AddCover(); // the facts above have all else
        std::string title = InColor(Region.Name, Player.GetColor1());
        if (Region.Owner) {
            const TNativeNation native = GetNativeNation(*Region.Owner, Region.UID);
            title = InColor(Concat(Region.Name, ", ", native.GetName()), native.GetColor1());
        }
        const TTerrainDef& terrain = *Def.GetTerrainDef();
        title +=
            Concat("  (", InColor(terrain.Name, terrain.Color), ", ", TerrainDefs.GetTerrainText(terrain.UID, Weather));
        for (const std::string& effect : IsMilitary ? ListWeatherEffects() : Lines()) title += ", " + effect;
        Add(title + ")");
    }

    Lines ListWeatherEffects() const {
        Lines effects;
        if (const int hide = GameSim->Weather->GetHideBonus(Region.UID))
            effects.push_back(Concat(strHideBonus, " ", AsNumber(hide)));
        if (const int harshness = GameSim->Weather->GetHarshness(Region.UID); harshness > 0)
            effects.push_back(InColor(harshness == 1 ? strHarshness : strVHarshness, InkWarningColor));
        return effects;
    }

    void AddCover() {
        if (const int hide = GameSim->Weather->GetHideBonus(Region.UID))
            Add(Concat(Capitalised(strHideBonus), " ", AsNumber(hide)));
    }

    // --- Land
    void WriteLand() {
        if (!IsTerrain) AddDevelopment();
        if (IsMilitary) AddWorth();
        Add(EmptyLine);
        // Of our own land the facts tell it.
        const bool isTold = HasFacts() && Region.Owner == &Player;
        if (IsMilitary && !IsBuilding && !IsTerrain && !isTold) AddSupply();
        if (Region.IsPillaged()) Add(strPillaged);
        if (GameSim->LoyaltyRule && (IsMilitary || IsSocial) && !IsTerrain) AddLoyalty();
        if (!IsTerrain) Add(Concat(Text("strGeoArea"), " ", GetAreaNames()));
        AddSpecialAreas();
        if (IsTerrain && inoReplaceOverlaySeven && inoUseNewWindowsCW) {
            AddTerrainToolTipLines(Result, Region.UID);
            if (const TGroup* group = GetSelGroup()) AddFrontageLines(Result, *group, Region.UID);
        }
        if ((IsMilitary || IsSocial) && !IsTerrain) AddControl();
        AddPeople();
        if (Def.ColonialArea != NoUID) AddColonialPenetration();
    }

    void AddDevelopment() {
        const std::string development =
            rulRgnDevMoveSpeed ? Concat(" (", AsNumber(Region.Development), ")") : std::string();
        Add(Concat(strCivLevel, ": ", CivilisationLevelLabel(Region.GetDevelopmentTier()), development, ", ",
                   NetworkLabel(Region.TransportLvl)));
    }

    void AddWorth() {
        if (CountPoints() != 0 && !HasFacts())
            Add(rulPrestige ? Concat(strPrestigeVal, ": ", AsNumber(CountPoints())) : strVictoryPts);
        const auto addObjectiveOf = [&](const TFaction& faction) {
            const bool held = GameSim->Regions->IsObjectiveHeld(faction, Region.UID);
            if (!held && !faction.IsObjectiveRegion(Region.UID)) return false;
            if (&faction != &Player || !HasFacts()) // which tell it
                Add(FormatLocal(held ? strObjective : strObjectiveNotReceived, {NameIn(faction)}));
            return true;
        };
        if (!addObjectiveOf(Player) && Region.Owner) addObjectiveOf(*Region.Owner);
        if (IsUnsecured() && !HasFacts()) Add(Text("strLedgerNotSecuredHint"));
    }

    void AddSupply() {
        if (!View) return;
        if (rulSupply == SupplyMode::Simple) {
            Add(Concat(strcuSupplyLevel, ": ", AsNumber(View->GetAvailableSupply())));
            return;
        }
        if (rulSupply < SupplyMode::Simple) return;
        const bool hasStores = View->Structures.FindExclusive() != nullptr;
        if (hasStores && Region.SupplyStock + Region.AmmoStock + Region.PowerStock > 0) {
            const TCosts made = View->CalcSupplyProduction();
            Add(FormatLocal(strSupplyStocks, {AsNumber(Concat(Region.SupplyStock, " (+", made.Supply, ")")),
                                              AsNumber(Concat(Region.AmmoStock, " (+", made.Ammo, ")"))}));
        }
        if (IsOverlay({MapOverlay::Supply}) && (hasStores || !View->Groups.empty())) AddSupplyFlow();
    }

    void AddSupplyFlow() {
        const TSupplyFlow& flow = Region.SupplyFlow;
        const auto add = [&](std::string_view key, int type) {
            Add(FormatLocal(Text(key), {AsNumber(flow.LandReceived[type] + flow.NavalReceived[type]),
                                        AsNumber(flow.LandSent[type] + flow.NavalSent[type])}));
        };
        add("strSupplyFlow", 0);
        add("strAmmoFlow", 1);
        AddClosedStraits();
    }

    void AddClosedStraits() {
        Lines beyond;
        for (const TRegionLink& link : Def.Links)
            if (Player.IsLinkCut(Region.UID, link.UID)) beyond.push_back(GameSim->Regions->GetItem(link.UID).Name);
        if (!beyond.empty()) Add(FormatLocal(Text("strSupplyCut"), {Join(beyond, ", ")}));
    }

    void AddLoyalty() {
        if (const int loyalty = Region.GetLoyalty(); rulSimpleLoyalty && loyalty > 0) {
            Add(Concat(strLoyalty, ": ", FormatLocal(strLoyaltyPerc, {AsNumber(loyalty), AsNumber(100 - loyalty)})));
            return;
        }
        Lines peoples;
        const auto add = [&](const TFaction& faction, int loyalty) {
            if (loyalty > 0)
                peoples.push_back(
                    Concat(InColor(faction.GetNameField6(), faction.GetColor1()), " ", AsNumber(loyalty), "%"));
        };
        if (View) add(Player, View->GetLoyalty());
        for (const TRegionInfos& infos : Region.Infos)
            if (infos.Faction && infos.Faction != &Player) add(*infos.Faction, infos.Loyalty);
        Add(peoples.empty() ? std::string() : Concat(strLoyalty, ": ", Join(peoples, ", ")));
    }

    void AddSpecialAreas() {
        const TTradeAreaInfo* trade = GameSim->Economy->GetTradeAreaOfRegion(Region.UID);
        if (trade && (GameStates.IsEconomicSubState() || IsTradeOverlay())) {
            Add(Concat(Text("strTradeAreaName"), " ", trade->Name));
            for (int sea : trade->MTBRegions)
                if (const TRegionDef* def = FindRegion(sea)) Add(Concat(Text("strMaritimeTradeName"), " ", def->Name));
        }
        if (IsTerrain && !inoReplaceOverlaySeven && Areas.IsArea(Def.WeatherArea))
            Add(Concat(Text("strWeatherArea"), " ", Areas.begin()[Def.WeatherArea]->Name));
        if (Areas.IsArea(Def.ColonialArea) &&
            (GameStates.IsInState(stColonial) ||
             IsOverlay({MapOverlay::Penetration, MapOverlay::Colonies, MapOverlay::ColonialInterest}))) {
            const TRegionDef* capital = FindRegion(GameSim->Colonies->GetAreaCapitalUID(Def.ColonialArea));
            Add(FormatLocal(Text("strColonialArea"),
                            {Areas.begin()[Def.ColonialArea]->Name, capital ? capital->Name : std::string()}));
        }
    }

    void AddControl() {
        constexpr int wholly = 100;
        const TFaction* first = GameSim->Regions->GetDominantHostileFaction(Region.UID);
        const bool isTold = HasFacts() && first && first == Region.Owner; // by the flag above
        if (isTold && GameSim->Regions->GetMilitaryControl(Region.UID, *first) == wholly) return;
        if (!first) {
            Add(strControlByNobody);
            return;
        }
        const TNativeNation native = GetNativeNation(*first, Region.UID);
        Add(Concat(strControlBy, " ", InColor(native.GetName(), native.GetColor1()), " (",
                   AsNumber(GameSim->Regions->GetMilitaryControl(Region.UID, *first)), "%)"));
        bool isFirst = true;
        for (const TRegionInfos& infos : Region.Infos) {
            if (infos.Control <= 0 || !infos.Faction || infos.Faction == first) continue;
            if (std::exchange(isFirst, false)) {
                Result.back() += strDispOwner;
                Add(strAlsoHere);
            }
            Add(Concat(NameIn(*infos.Faction), " (", AsNumber(infos.Control), "%)"));
        }
    }

    void AddPeople() {
        if (rulSocialMode > 1 &&
            (GameStates.IsEconomicSubState() || IsSocial || IsTradeOverlay() || IsOverlay({MapOverlay::People}))) {
            Add(EmptyLine);
            for (int socialClass = SocialClass::Aristos; socialClass >= 0; --socialClass)
                if (const int people = Region.Pop[socialClass]; people > 0)
                    Add(Labelled(SocialClassNames[socialClass], people));
            Add(EmptyLine);
            const int urban = Region.GetWeightedPopulation();
            Add(Labelled("strTotalCountry", Region.GetPopTotal() - urban));
            Add(Labelled("strTotalUrban", urban));
        }
        if (Region.Ethnics.IsEmpty() ||
            !(GameStates.IsInState(stDiplomacy) || IsSocial || IsOverlay({MapOverlay::People})))
            return;
        Add(EmptyLine);
        for (const auto& [uid, share] : Region.Ethnics)
            if (const TEthnic* ethnic = Ethnics.TryGet(uid)) Add(Concat(ethnic->Name, ": ", AsNumber(share), "%"));
    }

    Lines ListInfluence() const {
        Lines lines;
        for (TFaction* faction : GameSim->Regions->GetColPenList(Region.UID).Factions) {
            const TRegionInfos* infos = GameSim->Regions->GetRegionInfos(Region.UID, *faction);
            lines.push_back(
                FormatLocal(Text("strSOIDesc"), {faction->GetName(), AsNumber(infos ? infos->ColonialCP : 0),
                                                 AsNumber(faction->GetRegionSOIValue(Region.UID)),
                                                 AsNumber(faction->GetRegionColonialGain(Region.UID))}));
        }
        return lines;
    }

    void AddColonialPenetration() {
        const TRegionCmns& regions = *GameSim->Regions;
        const Lines shares = ListInfluence();
        if (!shares.empty()) Add(Text("strColonialPen"));
        for (const std::string& share : shares) Add(share);
        if (!View || View->ColonialCP == 0)
            Add(FormatLocal(Text("strSOINoCPDesc"),
                            {Player.GetName(), AsNumber(GameSim->PlayerFaction->GetRegionSOIValue(Region.UID))}));
        const int status = regions.GetMaxColonialStatus(Region.UID);
        const TFaction* holder = regions.GetTopColonialFaction(Region.UID);
        const auto addStatus = [&](std::string_view key, const TFaction* faction, int of) {
            Add(Concat(Text(key), " ", faction ? faction->GetName() + " " : std::string(), ColonialTypeLabel(of)));
        };
        if (status < 0) {
            addStatus("strColHighestStatus", nullptr, status);
        } else if (holder) {
            addStatus("strColHighestStatus", holder, status);
            const int own = View ? View->ColonialStatus : ColonyStatus::None;
            if (holder != &Player && own != status && own >= ColonyStatus::Influence)
                addStatus("strColHighestStatusUs", nullptr, own);
        }
    }

    // --- Sea
    void WriteSea() {
        if (IsMilitary && !IsTerrain && View && Contains(GameSim->BlockadeSeaRegions, Region.UID) && Player.IsAtWar()) {
            const int missing = View->GetBlockadeNeed();
            Add(missing > 0 ? FormatLocal(strShipsNeedForBlockade, {AsNumber(missing)}) : strShipsOKForBlockade);
        }
        if (Contains(GameSim->BlockadeBoxRegions, Region.UID)) Add(strBlockadeBoxComment);
        for (const TFaction* faction : *GameSim->Factions)
            if (faction->Trade.BlockadePercent > 0 && faction->Trade.BlockadeZones.HasKey(Region.UID))
                Add(DescribeBlockedTrade(*faction));
        if (Contains(GameSim->ConvoyBoxRegions, Region.UID)) Add(strConvoyBoxComment);
        if (IsMilitary && !sysIsPrototype && !IsTerrain) Add(Concat(Text("strGeoArea"), " ", GetAreaNames()));
    }

    // --- Both
    /// Ships and lone leaders may pass where troops may not.
    bool IsBarred() const {
        const TGroup* group = GetSelGroup();
        return Player.GetEntryRestriction(Region.UID) != 0 &&
               !(group && group->CanAllUnitsMove(Region.UID, WithPartner::No));
    }

    void AddMoveCost() {
        if (!IsMilitary || IsBuilding) return;
        constexpr int manyFactions = 20;
        const TGroup* group = GetSelGroup();
        if (IsBarred()) {
            const bool isTold = HasFacts() && group;
            if (!isTold && (group || GameSim->Factions->Count() >= manyFactions)) Add(Text("strNoRightOfPassage"));
            return;
        }
        if (!group) return;
        const int days = GetStepCost(*group, group->StartSubSpace, Region.UID);
        if (!HasFacts() || !Contains(group->Move.AdjacentRegions, Region.UID))
            Add(days >= Impassable ? GetBarText(*group, Region.UID)
                                   : Concat(strCostForThisRegion, " ", AsNumber(days)));
        if (const std::string patrols = GetPatrolsWarning(*group); !HasFacts() && !patrols.empty()) Add(patrols);
    }

    void AddDetection() {
        if (!IsMilitary || IsBuilding || IsTerrain) return;
        if (GameSim->IsRegionFogged(Region.UID)) {
            if (!HasFacts()) Add(strInFoW);
            return;
        }
        const int kind = RegionDefs.IsLandRegion(Region.UID) ? ForceKind::Land : ForceKind::Naval;
        const int sight = GameSim->Regions->GetNeighbourhoodValue(Region.UID, Player, kind);
        std::string line = Concat(Text("strDetectionRating"), " ", AsNumber(sight));
        if (View && View->AirRecoMod > 0)
            line += Concat(" ", Text("strAirRecoModifier"), " ", AsNumber(View->AirRecoMod));
        if (const int more = GetSpiesHelp(); more > 0)
            line += Concat(", ", Text("strSightWithSpies"), " ", AsNumber(sight + more));
        Add(line);
    }

    /// How much more we see of the enemies there. Of those that stay hidden nothing is told.
    int GetSpiesHelp() const {
        int help = 0;
        for (const TGroup* group : GameSim->Regions->GetGroupsInRange(Region.UID, AnyKind, Relation::Enemy, &Player, 0))
            if (KnowsOfForce(Player, *group)) help = std::max(help, -group->HideMod);
        return help;
    }

    /// Whether the player can do here what he plans, or has done it, or why not.
    bool AddBuildCondition() {
        using enum TGameStatesHandler::Planning;
        const TSelection& selection = Screen.Selection;
        const auto planned = GameStates.GetPlanning();
        if (planned == Recruits && selection.Recruit) {
            return AddRecruitCondition(*selection.Recruit);
        } else if (planned == Buildings && selection.Building) {
            return AddSiteCondition(*selection.Building);
        } else if (planned == Decisions && selection.Decision) {
            const TRgnDecisionDef& decision = *selection.Decision;
            const DecisionCode code = CheckDecision(decision, Region.UID);
            const bool isOrdered = IsOrdered(decision, Region.UID);
            Add(isOrdered ? GetOrderedText() : DescribeDecisionCode(decision, Region.UID, code));
            return isOrdered || code == DecisionCode::Valid;
        }
        return true;
    }

    TCosts GetPrice(const TStrucDef& building) const {
        return Player.GetStructureCost(building.UID, Region.UID, CountNewOne::Yes);
    }
    bool IsTooDear(const TStrucDef& building) const { return !Player.HasResourcesFor(GetPrice(building)); }
    static std::string DescribeTooDear(const TCosts& price) {
        return Concat(Text("strTooDearNow"), " ", DescribeShortfall(price));
    }

    /// The people and the roads of the place make more or less of it than elsewhere.
    TDoubleList GetYield(const TStrucDef& building) const {
        return GameSim->Regions->GetItem(Region.UID).ForecastOutput(building, *GameSim->PlayerFaction);
    }

    TDoubleList GetInputs(const TStrucDef& building) const {
        return View ? GameSim->Regions->GetItem(Region.UID).ForecastInput(building, *GameSim->PlayerFaction)
                    : building.GetInputs();
    }

    std::string DescribeYield(const TStrucDef& building) const {
        const TDoubleList yield = GetYield(building);
        const std::string goods = GoodsInALine(yield);
        if (yield.IsEmpty()) return "";
        const std::string used = GoodsInALine(GetInputs(building));
        if (!goods.empty()) return FormatLocal(Text("strStrucWouldYieldFrom"), {goods, used.empty() ? "0" : used});
        const bool isCollected =
            Region.Owner && Region.Owner->Regions->At(Region.UID).IsNearCapitalOrKey(OnlyUncontested::Yes);
        if (!isCollected) return Text("strStrucYieldsOnceOurs");
        return Text(Region.HasBrokenRailway() ? "strStrucYieldsNothingNow" : "strStrucYieldsNothing");
    }

    /// What is made overseas is lost without a way home.
    std::string DescribeLoss(const TStrucDef& building) const {
        const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaOfRegion(Region.UID);
        const TDoubleList yield = GetYield(building);
        const bool arrives = std::ranges::all_of(
            yield, [&](const auto& made) { return !market || WillReachStocks(Player, made.Key, *market); });
        if (arrives || market->MTBRegions.empty()) return "";
        return FormatLocal(Text("strStrucNoWayHome"), {RegionDefs.Get(market->MTBRegions.front())->Name});
    }

    /// The works here that will bring no influence, since ours is at their limit by the time they are finished. Of
    /// those that are finished on the same day, the last ordered counts first: the planned one, if there is any.
    std::vector<const TStrucDef*> ListVainWorks(const TStrucDef* planned) const {
        std::vector<std::pair<int, const TStrucDef*>> works;
        if (planned) works.emplace_back(planned->Cost.Days, planned);
        for (const TStructure* structure : LastToFirst(View->Structures))
            if (!structure->IsBuilt()) works.emplace_back(structure->BuildDaysLeft, &structure->GetDef());
        std::ranges::stable_sort(works, {}, [](const auto& work) { return work.first; });

        std::vector<const TStrucDef*> vain;
        int influence = View->ColonialCP;
        for (const auto& [days, def] : works) {
            if (def->OnBuildColCPChgSelf <= 0 || def->OnBuildColCPChgSelfArea != 0) continue;
            const int before =
                std::exchange(influence, GetCPAfterGain(influence, def->OnBuildColCPChgSelf, def->ColCPChgCap));
            if (influence == before) vain.push_back(def);
        }
        return vain;
    }

    /// Where it finds our influence at its limit, or takes it to that of other works here before they are finished.
    std::string DescribeInfluence(const TStrucDef& building) const {
        if (!View) return "";
        const auto vain = ListVainWorks(&building), vainAnyway = ListVainWorks(nullptr);
        if (Contains(vain, &building)) return FormatLocal(Text("strStrucInfluenceAtLimit"), {building.ColCPChgCap});
        for (const TStrucDef* other : vain)
            if (!Contains(vainAnyway, other))
                return FormatLocal(Text("strStrucInfluenceForestalls"), {other->Name, other->ColCPChgCap});
        return "";
    }

    /// False where it can't stand, whatever it costs.
    bool AddSiteCondition(const TStrucDef& building) {
        const BuildCode code = Player.CanBuildStructure(Region.UID, building);
        Add(code == BuildCode::Allowed && IsTooDear(building)
                ? DescribeTooDear(GetPrice(building))
                : TGameSim::GetStrucBuildCondText(building, Region.UID, code));
        const bool onlyCollects = building.IsECC() && building.Family == StrucFamily::CollectionPoint;
        if (code == BuildCode::Allowed && onlyCollects && View && IsCollectedAround(*View, Player))
            Add(Text("strStrucCollectedAlready"));
        return code == BuildCode::Allowed;
    }

    bool AddRecruitCondition(const TUnitDef& def) {
        const int code = Player.CanRecruitUnitIn(Region.UID, def.UID);
        const TCosts price = Player.GetUnitDefCost(def.UID);
        const bool isTooDear = code == RecruitRefusal::None && !Player.HasResourcesFor(price);
        Add(isTooDear ? DescribeTooDear(price) : DescribeRefusal(Player, Region.UID, def, code));
        return code == RecruitRefusal::None && !isTooDear;
    }

    void AddForDebugging() {
        constexpr int neutral = 100;
        Add(EmptyLine);
        Add(Concat("ID# ", Region.UID));
        const TFaction* ally = GameStates.IsInState(stGUIAllyRequest) ? Screen.Selection.Ally : nullptr;
        if (!ally) return;
        const int interest = ally->AI.Guide->GetInterest(Region.UID);
        const int request = Player.AI.Guide->GetEntryValue(ally->UID, Region.UID);
        if (request != 0 || interest != neutral)
            Add(Concat("Allied AI Interest (Current/+Request)", interest, "/", request));
    }

    const TRegionCmn& Region;
    const TRegionDef& Def;
    const TFaction& Player;
    const TRegion* View; ///< the player's; nothing when he has none
    int Weather;
    bool IsMilitary, IsSocial, IsTerrain, IsBuilding;
    Lines Result;
};

} // namespace

void AddTownFacts(TMapHint& hint, const TRegionCmn& region) {
    TRegionHint(region, *GameSim->PlayerFaction).AddTownFactsTo(hint);
}

void ShowDropHint(TListThings& list, const TRegionCmn& region, const TDropForecast& forecast) {
    const TFaction& player = *GameSim->PlayerFaction;
    TRegionHint hint(region, player);
    if (IsForceInHand(player) && hint.HasFacts()) return hint.WriteOfMarch(forecast).Show(list);
    Lines lines = hint.WriteOfDrop();
    if (!forecast.Offer.empty()) lines.push_back(forecast.Offer);
    ShowDelayedToolTip(list, lines, true);
}

void ExportRegionToolTip(TListThings& list) {
    const int region = Screen.Mouse.HoveredRegion;
    const TFaction* player = GameSim->PlayerFaction;
    if (!player || !IsToolTipDue() || !GameStates.IsInSubState() || RenderInfos.HoveredUID != FrontEndUID("MAINMAP") ||
        Screen.Console.Edits == TConsoleSwitches::Edit::Sprites)
        return;
    const TRegionCmn* common = GameSim->Regions->Fetch(region);
    if (!common || !player->IsRegionKnown(region) || common->GetDef().IsOffMap()) return;
    const bool isDragging = Screen.Drag.EltUID != NoUID;
    if (isDragging && !inoUseNewWindowsCW) return;
    try {
        if (isDragging) return ShowDropHint(list, *common);
        TRegionHint hint(*common, *player);
        if (hint.IsPlanning())
            hint.WritePlan().Show(list);
        else if (hint.HasFacts())
            hint.WriteFacts().Show(list, [&hint] { return hint.Write(); });
        else
            ShowDelayedToolTip(list, hint.Write(), true);
    } catch (const std::exception& failure) {
        LogOnce({"TGameSim.ExportRegionToolTip", "Exception caught:", failure.what(), "Region:", region});
    }
}
