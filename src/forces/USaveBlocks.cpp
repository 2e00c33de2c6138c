// The "{Group}", "{Unit}" and "{SubUnit}" blocks of saved games and orders files.
#include "ai/UAIAgenda.h"
#include "forces/UForceRules.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UUIDs.h"
#include "game/UGameSim.h"

namespace {

constexpr std::string_view GroupTag = "Group", UnitTag = "Unit", ElementTag = "SubUnit";

void VisitElement(auto& lines, auto& e) {
    lines.Ints(e.UID, e.ModelUID, e.Hits, e.Experience, e.Refit, e.SupplyGen, e.SupplyAmmo, e.SupplyPower,
               e.UnsupplyCount, e.Cohesion, e.GHQStrBonus, e.GHQOffBonus, e.GHQDefBonus, e.SeniorityMod, e.PoliticalMod,
               e.PromoteFlag, e.StrategicRnd, e.OffensiveRnd, e.DefensiveRnd, e.DeathChanceMod, e.Promotions,
               e.Upgraded, e.AirMissions, e.SpawnCount, e.SpawnerUID, e.PrevOwnerFactionUID, e.CapturedFromFactionUID);
    lines.Texts(e.Name);
}

/// `powerText` is only for tools that read saved games.
void VisitUnit(auto& lines, auto& u, std::string& powerText) {
    lines.Ints(u.UID, u.UnitType, u.CombiKind, u.StartSubSpace, u.Activated, u.ParentGroupUID, u.FactionUID,
               u.DaysSpent, u.Supplied, u.ActedThisTurn, u.NextSubSpace, u.HideOverride, u.Fixed, u.ShelterRegion,
               u.Privileged, u.RedeployRegion, u.PrevNextSubSpace, u.PrevDaysSpent, u.NewRecruit, u.ShelterStructureUID,
               u.PromotionRequest, u.SpareInt1);
    lines.Texts(u.Name, u.ShortName, u.CombiName, u.CreationName, u.ForceName, u.CombinedInfo, u.LeaderTitle,
                u.SpareText1, u.GHQText, u.HQLink, powerText, u.SpareText2);
}

/// What a group keeps in another form than its block does.
struct TGroupTexts {
    std::string PathText, SpecOrdersText, AgendasText, KindText;
};

void VisitGroup(auto& lines, auto& g, TGroupTexts& texts) {
    lines.Ints(g.UID, g.LinkedGroupUID, g.StartGameSpace, g.StartSubSpace, g.MaxUnits, g.FactionUID, g.StartX, g.StartY,
               g.EndGameSpace, g.EndSubSpace, g.TargetFactionUID, g.TargetGroupUID, g.Disengage, g.CounterParam, g.EndX,
               g.EndY, g.Posture, g.PrevSubSpace, g.InStructure, g.Entrenchment, g.SpecOrderDays, g.InterceptFactionUID,
               g.InterceptUnitUID, g.InitialPosture, g.TabOpen, g.ROE, g.RetreatRegion, g.Sentry, g.StratRedeployTarget,
               g.HideMod, g.CbtToHitCoeff, g.CbtRetPercCoeff, g.AttritionLosses, g.DelayedMoveTarget, g.SpareInt);
    lines.Texts(g.Name, g.NameSeed, texts.PathText, texts.SpecOrdersText, g.AIComment, texts.AgendasText, g.CustomName,
                texts.KindText, g.DebugName, g.SpareText);
}

/// An element of a model that the game no longer has becomes one like the troops before it.
void RepairModel(TSubUnit& element, const TUnit& unit) {
    if (!Models.TryGet(element.ModelUID)) {
        const TSubUnit* previous = unit.Elements.TryGet(unit.Count() - 1);
        element.ModelUID = previous && !previous->IsLeader() ? previous->ModelUID : 0;
        element.RebuildAbilities();
    }
    if (FullDebug && !IsValidModelFamily(element.GetFamily()))
        LogMsg({"TUnit.UnSerialize", "Unit (UID, Name):", unit.UID, unit.Name, "SubUnit:", element.UID,
                element.GetName(), "the subunit has an unknown family of", element.GetFamily()},
               Error);
}

/// Orders may hold what they like; but a saved game that has lost troops must not be saved again.
void NoteLostTroops(std::string_view folder, const auto& definitions, int uid) {
    if (!GameSim->Loading) return;
    if (!definitions.TryGet(uid)) return NoteUndefined(folder, uid);
    NoteLoss("The game holds troops that can't be read.");
}

void BoundValues(TSubUnit& e) {
    BoundNumbers({&e.Hits, &e.Cohesion, &e.Experience, &e.SupplyGen, &e.SupplyAmmo, &e.SupplyPower, &e.UnsupplyCount,
                  &e.AirMissions, &e.GHQStrBonus, &e.GHQOffBonus, &e.GHQDefBonus, &e.StrategicRnd, &e.OffensiveRnd,
                  &e.DefensiveRnd, &e.SeniorityMod, &e.DeathChanceMod, &e.Promotions, &e.PoliticalMod});
}

/// Each level of trenches multiplies the fire of guns, so that these have a much lower limit.
void BoundValues(TGroup& g) {
    constexpr int DeepestTrenches = 100;
    g.Entrenchment = std::clamp(g.Entrenchment, 0, DeepestTrenches);
    BoundNumbers({&g.SpecOrderDays, &g.AttritionLosses, &g.HideMod, &g.CbtToHitCoeff, &g.CbtRetPercCoeff});
    if (g.MaxUnits < 1) g.MaxUnits = -1;
}

bool AreApart(int fromUID, int toUID) {
    return std::ranges::none_of(RegionDefs.Get(fromUID)->Links, [&](const auto& link) { return link.UID == toUID; });
}

/// There is one map, and a way over it begins where the group stands and leaves out no region.
void RepairRoute(TGroup& group) {
    auto isRegion = [](int uid) { return RegionDefs.IsRegion(uid); };
    group.StartGameSpace = group.EndGameSpace = MainMapUID;
    for (int* region : {&group.PrevSubSpace, &group.DelayedMoveTarget})
        if (!isRegion(*region)) *region = NoUID;
    if (group.EndSubSpace == group.StartSubSpace && group.Path.empty()) return;
    const TIntList& path = group.Path;
    const int longestPath = 2 * RegionDefs.Count(); // everywhere and back
    if (isRegion(group.EndSubSpace) && std::all_of(path.begin(), path.end(), isRegion) && path.Count() <= longestPath &&
        (path.Count() < 2 || path[0] == group.StartSubSpace) &&
        std::ranges::adjacent_find(path, AreApart) == path.end())
        return;
    LogMsg({"TGroup.UnSerialize", "Group (UID, Name):", group.UID, group.Name, "has no way over the map, and stays"},
           Warning);
    group.Path.clear();
    group.EndSubSpace = group.StartSubSpace;
}

} // namespace

// --- Elements

std::unique_ptr<TSubUnit> TSubUnit::CreateFromBlock(int factionUID, int unitUID, LineSpan block) {
    auto element = std::make_unique<TSubUnit>();
    if (element->UnSerialize(factionUID, unitUID, block)) return element;
    NoteLostTroops(ModelsFolder, Models, element->ModelUID);
    return nullptr;
}

void TSubUnit::Serialize(TBlockWriter& out) const {
    out.Begin(ElementTag);
    VisitElement(out, *this);
    out.End(ElementTag);
}

bool TSubUnit::UnSerialize(int factionUID, int unitUID, LineSpan block) {
    return Guarded("TSubUnit.UnSerialize", false, [&] {
        if (!CheckBlockTags(block, ElementTag, {"TSubUnit.UnSerialize", "SubUnit (UID, Name):", UID, Name}))
            return false;
        TBlockReader lines(block);
        VisitElement(lines, *this);
        BoundValues(*this);
        MakeGameUID(UID);
        FactionUID = factionUID;
        UnitUID = unitUID;
        if (Models.TryGet(ModelUID))
            RebuildAbilities();
        else
            Need(Models.TryGet(0), "model 0"); // which RepairModel may give it
        // Its level depends on its theater, which it does not know yet.
        ExpLevel = NotComputed;
        return true;
    });
}

// --- Units

std::unique_ptr<TUnit> TUnit::CreateFromBlock(LineSpan block) {
    auto unit = std::make_unique<TUnit>();
    if (unit->UnSerialize(block)) return unit;
    NoteLostTroops(UnitsFolder, UnitDefs, unit->UnitType);
    return nullptr;
}

void TUnit::Serialize(TBlockWriter& out) const {
    std::string powerText = Concat("#CbtPower#", GetPower(), "#CbtPower#");
    out.Begin(UnitTag);
    VisitUnit(out, *this, powerText);
    for (const TSubUnit* element : Elements) element->Serialize(out);
    out.End(UnitTag);
}

bool TUnit::UnSerialize(LineSpan block) {
    return Guarded("TUnit.UnSerialize", false, [&] {
        if (!CheckBlockTags(block, UnitTag, {"TUnit.UnSerialize", "Unit (UID, Name):", UID, Name})) return false;
        TBlockReader lines(block);
        std::string powerText;
        VisitUnit(lines, *this, powerText);
        BoundNumbers({&DaysSpent, &PrevDaysSpent, &Fixed});
        MakeGameUID(UID);

        for (TSubUnit* element : Elements.Snapshot()) RemoveSubUnit(*element);
        for (LineSpan elementBlock : FindBlocks(block, ElementTag)) {
            std::unique_ptr<TSubUnit> element = TSubUnit::CreateFromBlock(FactionUID, UID, elementBlock);
            if (!element) continue;
            RepairModel(*element, *this);
            Adopt(std::move(element));
        }
        if (const int capacity = GetCapacity(); capacity != -1 && capacity < Count())
            LogMsg({"TUnit.UnSerialize", "Unit (UID, Name):", UID, Name,
                    "this unit is being overloaded, nominal capacity :", capacity, "current", Count()},
                   Warning);
        return true;
    });
}

// --- Groups

std::unique_ptr<TGroup> TGroup::CreateFromBlock(LineSpan block) {
    auto group = std::make_unique<TGroup>();
    return group->UnSerialize(block) ? std::move(group) : nullptr;
}

void TGroup::Serialize(TBlockWriter& out) const {
    const TFaction* faction = GetFaction();
    TGroupTexts texts{.PathText = Path.ToStr(),
                      .SpecOrdersText = SpecOrders.ToStr(),
                      .AgendasText = Agendas && faction && faction->IsComputerPlayer() ? Agendas->ToText() : "",
                      .KindText = Concat("#Kind#", GetKind(), "#Kind#")};
    out.Begin(GroupTag);
    VisitGroup(out, *this, texts);
    for (const TUnit* unit : Units) unit->Serialize(out);
    out.End(GroupTag);
}

void TGroup::SerializeWithoutPlans(TBlockWriter& out) {
    const ScopedValue missions(Agendas, nullptr);
    const ScopedValue path(Path, {}), orders(SpecOrders, {});
    const ScopedValue endRegion(EndSubSpace, StartSubSpace), endX(EndX, StartX), endY(EndY, StartY);
    const ScopedValue quarry(InterceptUnitUID, NoUID), quarrysNation(InterceptFactionUID, NoUID);
    const ScopedValue later(DelayedMoveTarget, NoUID), redeployment(StratRedeployTarget, NoUID);
    const ScopedValue refuge(RetreatRegion, NoUID);
    const ScopedValue comment(AIComment, {});

    std::vector<TMarch> marches;
    for (TUnit* unit : Units) {
        marches.push_back(unit->GetMarch());
        unit->ResetMoveProgress();
    }
    Serialize(out);
    for (int index = 0; index < Count(); ++index) Units[index]->SetMarch(marches[index]);
}

bool TGroup::UnSerialize(LineSpan block) {
    return Guarded("TGroup.UnSerialize", false, [&] {
        ScopedValue loading(Loading, true);
        if (!CheckBlockTags(block, GroupTag, {"TGroup.UnSerialize", "Group (UID, Name):", UID, GetName()}))
            return false;
        TBlockReader lines(block);
        TGroupTexts texts;
        VisitGroup(lines, *this, texts);
        MakeGameUID(UID);

        Path.ReadFrmStr(texts.PathText);
        SpecOrders.ReadFrmStr(texts.SpecOrdersText);
        BoundValues(*this);
        RepairRoute(*this);
        ClearAgendas();
        if (!texts.AgendasText.empty()) GetAgendas().FromText(UID, texts.AgendasText);
        Turn.EntrenchmentAtStart = Entrenchment;
        Turn.InStructureAtStart = IsSheltered();

        for (TUnit* unit : Units.Snapshot()) Retire(ExtractUnit(*unit));
        for (LineSpan unitBlock : FindBlocks(block, UnitTag))
            if (std::unique_ptr<TUnit> unit = TUnit::CreateFromBlock(unitBlock); unit && unit->Count() > 0)
                AddUnit(std::move(unit), UpdateLevel::None);
        ResetAllCaches();
        return true;
    });
}
