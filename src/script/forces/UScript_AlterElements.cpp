// AltercuSubUnit, which draws the selected elements one by one and applies its options to each.
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UAmounts.h"
#include "script/UKeywords.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

constexpr std::string_view Speaker = "AlterCuSubUnit";

constexpr std::string_view Syntax[] = {
    "=> AlterCuSubUnit: Syntax is AlterCuSubUnit = [ApplyToList] [;Probability Value] [;Attempts Value] [;Convert "
    "NewUID/PrimUpg/SecUpg [ NewName] ]",
    "=> [ChgSeniority Value] [;ChgPtsHealth ValueInHits] [;ChgPtsCohesion ValueInPts] [;ChgXPLevel Value] [;ChgXPValue "
    "Value]",
    "=> [;Kill] [;RerollActivation] [;SetFixing Value][;SetParentGroupFixing Value]",
    "=> [SetHealthPerc Value] [;SetCohesionPerc Value] [;ChgHealthPerc Value] [;ChgCohesionPerc Value] [;Move "
    "Out/In/RgnUID]",
    "=> [SetSupplyPerc Value] [;SetAmmoPerc Value] [ChgSupplyPerc Value] [;ChgAmmoPerc Value]",
    "=> [;LeaderActive] [;LeaderUnactive] [;SetParentGroupTrench Value] [;ChgParentGroupTrench Value]",
    "=> [SkipAttribs SkipProba Attrib1 Attrib2 ...] [;SkipUnitAttribs SkipProba Attrib1 Attrib2 ..."};

// --- The options that change one value of the element

struct TValueOption {
    std::string_view Name;
    void (*Apply)(TSubUnit& element, int value);
    std::string_view Reported;
    int (*Read)(const TSubUnit& element);
};

/// In percent of what it can carry, which it never exceeds.
void SetStock(int& stock, int store, int percent) {
    stock = Clamp(PercentOf(store, percent), 0, store);
}

void AddStock(int& stock, int store, int percent) {
    stock = Clamp(Plus(stock, PercentOf(store, percent)), 0, store);
}

void RaiseLevels(TSubUnit& element, int levels) {
    for (; levels > 0; --levels) {
        const int points = element.GetExperienceToNextLevel();
        if (points == TSubUnit::NoNextLevel || points == element.Experience) return;
        element.SetExperience(points);
    }
}

constexpr auto Hits = [](const TSubUnit& e) { return e.Hits; };
constexpr auto Cohesion = [](const TSubUnit& e) { return e.GetEffectiveCohesion(); };
constexpr auto Supply = [](const TSubUnit& e) { return e.SupplyGen; };
constexpr auto Ammo = [](const TSubUnit& e) { return e.SupplyAmmo; };

constexpr TValueOption ValueOptions[] = {
    {"ChgPtsHealth", [](TSubUnit& e, int n) { e.SetHits(Clamp(Plus(e.Hits, n), 1, e.MaxHits())); },
     "health changed to ", Hits},
    {"ChgHealthPerc", [](TSubUnit& e, int p) { e.AddHitsPercent(p); }, "health changed to ", Hits},
    {"SetHealthPerc", [](TSubUnit& e, int p) { e.SetHitsPercent(p); }, "health changed to ", Hits},
    {"ChgPtsCohesion", [](TSubUnit& e, int n) { e.SetCohesion(std::min(Plus(Cohesion(e), n), e.MaxCohesion())); },
     "cohesion changed to ", Cohesion},
    {"ChgCohesionPerc", [](TSubUnit& e, int p) { e.AddCohesionPercent(p); }, "cohesion changed to ", Cohesion},
    {"SetCohesionPerc", [](TSubUnit& e, int p) { e.SetCohesionPercent(p); }, "cohesion changed to ", Cohesion},
    {"SetSupplyPerc", [](TSubUnit& e, int p) { SetStock(e.SupplyGen, e.SupplyStore(), p); },
     "general supply changed to ", Supply},
    {"SetAmmoPerc", [](TSubUnit& e, int p) { SetStock(e.SupplyAmmo, e.AmmoStore(), p); }, "Ammo supply changed to ",
     Ammo},
    {"ChgSupplyPerc", [](TSubUnit& e, int p) { AddStock(e.SupplyGen, e.SupplyStore(), p); },
     "general supply changed to ", Supply},
    {"ChgAmmoPerc", [](TSubUnit& e, int p) { AddStock(e.SupplyAmmo, e.AmmoStore(), p); }, "Ammo supply changed to ",
     Ammo},
    {"ChgXPLevel", RaiseLevels, "level changed to ", [](const TSubUnit& e) { return e.GetExperienceLevel(); }},
    {"ChgXPValue", [](TSubUnit& e, int n) { e.SetExperience(Plus(e.Experience, n)); }, "XP are now ",
     [](const TSubUnit& e) { return e.Experience; }},
};

/// Nothing when the line lacks the option or has failed; an option without its value fails it.
TOption FindWithValue(TCall& call, std::string_view name) {
    if (call.Failed()) return TOption();
    const TOption option = call.FindOption(name);
    call.Check(!option || !option.Values.empty(), {"=> AlterCuSubUnit,", name, "specified but missing argument"});
    return call.Failed() ? TOption() : option;
}

void SelectOwnersOf(TScriptEngine& engine, const TSubUnit& element) {
    engine.CurUnit = element.GetUnit();
    engine.CurGroup = element.GetGroup();
    engine.CurFaction = element.GetFaction();
}

int FindTargetModel(const TModel& model, const TOption& option) {
    const std::string_view target = option.Word(0);
    if (SameText(target, "PRIMUPG") || SameText(target, "TECHUPG")) return model.TechUpg;
    if (SameText(target, "SECUPG") || SameText(target, "TRAINUPG")) return model.TrainUpg;
    return SameText(target, "SELF") ? model.UID : option.Int(0);
}

/// The options of a line, applied to one element.
struct TAlteration {
    TCall& Call;
    TSubUnit& Element;
    TUnit& Unit;
    TGroup& Group;

    void Run() {
        if (IsSkipped(SkipBy::Group) || IsSkipped(SkipBy::Unit)) return;
        if (Call.Has("Kill")) return Kill();
        Convert();
        if (!Call.Failed() && Element.IsLeader()) AlterLeader();
        for (const TValueOption& row : ValueOptions) {
            const TOption option = FindWithValue(Call, row.Name);
            if (!option) continue;
            row.Apply(Element, Bounded(option.Int(0)));
            Report(row.Reported, row.Read(Element));
        }
        Unit.ResetAllCaches();
        AlterParents();
        if (const TOption move = FindWithValue(Call, "Move")) Move(move);
    }

    void Report(std::string_view text, int value) {
        Call.Report({Speaker, Element.UID, Element.GetName(), text, value});
    }

    void ReportParent(std::string_view kind, std::string_view name, std::string_view change) {
        Call.Report({Speaker, kind, name, "parent of:", Element.UID, Element.GetName(), change});
    }

    enum class SkipBy { Group, Unit };
    /// Also true when the option is incomplete.
    bool IsSkipped(SkipBy by) {
        const std::string_view name = by == SkipBy::Group ? "SkipAttribs" : "SkipUnitAttribs";
        const TOption option = Call.FindOption(name);
        if (!option) return false;
        if (!Call.Check(option.Values.size() > 1,
                        {"=> AlterCuSubUnit,", name, "specified but missing",
                         option.Values.empty() ? "argument for Probability" : "first attribute"}))
            return true;

        const int chance = std::max(0, option.Int(0));
        for (std::string_view tag : std::span(option.Values).subspan(1)) {
            const bool found = by == SkipBy::Group ? Group.HasElementMatching(tag) : Unit.HasElementWithAttribute(tag);
            if (!found || Dice(100) > chance) continue;
            const std::string unit =
                by == SkipBy::Unit ? Concat("Unit ", Unit.UID, ' ', Unit.GetDisplayName(), ' ') : "";
            Call.Report({Speaker, name, "in effect for", Element.UID, Element.GetName(), "in group", Group.UID,
                         Group.GetName(), unit + "SkipProba:", chance, "Triggering attribute:", tag});
            return true;
        }
        return false;
    }

    void Kill() {
        Call.Report({"AlterCuSubUnit, killed this SubUnit", Element.UID, Element.GetName()});
        Call.Faction().RemoveSubUnit(Element);
    }

    void Convert() {
        TOption option;
        for (std::string_view name : {"Convert", "ModelUID", "Model"})
            if (!option) option = Call.FindOption(name);
        if (!option) return;
        const int target = FindTargetModel(Element.GetModel(), option);
        if (option.Values.empty() || (target != NoUID && !Models.TryGet(target)))
            return Call.Error({"=> AlterCuSubUnit, ModelUID specified but erroneous arguments"});

        const int before = Element.ModelUID;
        if (target != NoUID && target != before) Element.ChangeModelType(target, RenameElement::No);
        if (!option.Word(1).empty()) Element.Name = option.Word(1);
        Report(Element.ModelUID == before ? "Upgrade could not be done, no upgrade path, found:" : "changed to model",
               target);
    }

    void AlterLeader() {
        if (const TOption seniority = Call.FindOption("ChgSeniority")) {
            if (seniority.Values.empty())
                return Call.Error({"AlterCuSubUnit, ChgSeniority specified but missing argument"});
            Element.SeniorityMod = Bounded(Plus(Element.SeniorityMod, seniority.Int(0)));
            Report("seniority changed to ", Element.GetSeniority());
        }
        if (Call.Has("RerollActivation") && Unit.GetActivationValue() == 0) {
            Unit.RollActivation(SkipActivated::Yes);
            Report("has its activation rerolled, now:", Unit.GetActivationValue());
        }
        if (Call.Has("LeaderActive")) {
            Unit.Activated = 1;
            Report("is now activated:", Unit.GetActivationValue());
        }
        if (Call.Has("LeaderUnactive")) {
            Unit.Activated = 0;
            Report("is now unactive:", Unit.GetActivationValue());
        }
    }

    void AlterParents() {
        if (const TOption turns = FindWithValue(Call, "SetFixing")) {
            Unit.Fixed = turns.Int(0);
            ReportParent("Unit", Unit.GetDisplayName(), Concat("fixation type changed to  ", Unit.Fixed));
        }
        if (const TOption turns = FindWithValue(Call, "SetParentGroupFixing")) {
            Group.SetUnitsFixed(turns.Int(0));
            ReportParent("Group", Group.GetName(), Concat("fixation type changed to  ", turns.Int(0)));
        }
        if (const TOption level = FindWithValue(Call, "SetParentGroupTrench")) Entrench(level.Int(0));
        if (const TOption change = FindWithValue(Call, "ChgParentGroupTrench"))
            Entrench(Plus(Group.Entrenchment, change.Int(0)));
    }

    void Entrench(int level) {
        Group.SetEntrenchment(std::max(0, Bounded(level)));
        ReportParent("Group", Group.GetName(), Concat("entrenchment changed to  ", Group.Entrenchment));
    }

    void Move(const TOption& where) {
        const bool in = SameText(where.Word(0), "IN") && Call.Engine.CurRegion && Call.Region().FindCityScape();
        if (Group.IsLand() && (in || SameText(where.Word(0), "OUT"))) {
            Group.SetInStructure(in);
            return ReportParent("Stack", Group.GetName(), in ? "moved inside" : "moved outside");
        }
        TRegion* target = Call.Faction().Regions->Fetch(where.Int(0, NoUID));
        if (!target || target->UID == Group.StartSubSpace || !CanStandIn(target->UID)) return;
        target->MoveGroupInto(Group);
        ReportParent(Group.IsLand() ? "Land Stack" : "Fleet", Group.GetName(),
                     Concat("moved to  ", target->UID, ' ', target->GetName()));
    }

    bool CanStandIn(int region) const {
        const int weather = GameSim->Weather->GetWeather(region);
        if (Group.IsLand()) return RegionDefs.IsShipBarrier(region, weather);
        return Group.IsNaval() && (RegionDefs.IsNavigableWater(region, weather) ||
                                   GameSim->Regions->GetDockableHarbor(Call.Faction(), region));
    }
};

int ReadSetting(TCall& call, std::string_view name, int fallback) {
    const TOption option = FindWithValue(call, name);
    if (!option) return fallback;
    const int value = std::max(0, option.Int(0));
    call.Report({Speaker, name, "set to:", value});
    return value;
}

void AlterOne(TCall& call, TSubUnit& element) {
    TGroup* group = element.GetUnit() ? element.GetGroup() : nullptr;
    if (!group || group->Killed) return;
    call.Engine.CurSubUnit = &element;
    SelectOwnersOf(call.Engine, element);
    call.Engine.SetCurRegion(group->pStartRegion());
    TAlteration{call, element, *element.GetUnit(), *group}.Run();
}

void AlterSubUnits(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (call.Count() == 0) {
        for (std::string_view line : Syntax) call.Report({line});
        call.Errors = 1;
        return;
    }
    if (!call.Has("ApplyToList")) {
        if (!engine.CurSubUnit) return call.Report({"[WARNING] AlterCuSubUnit: No Sub Unit selected"});
        engine.SubUnitList = {engine.CurSubUnit};
    }
    if (engine.SubUnitList.empty())
        return call.Report({"[WARNING] AlterCuSubUnit: Selection is empty (Apply To List)"});

    const int probability = ReadSetting(call, "Probability", 100);
    int attempts = ReadSetting(call, "Attempts", CountOf(engine.SubUnitList));
    if (call.Failed()) return;
    // However many are asked for, none can succeed.
    if (probability == 0) attempts = std::min(attempts, CountOf(engine.SubUnitList));

    TRandomPntBag<TSubUnit> bag;
    for (TSubUnit* element : engine.SubUnitList) bag.Add(element);
    engine.CurSubUnit = nullptr;
    engine.CurUnit = nullptr;
    engine.CurGroup = nullptr;
    engine.SetCurRegion(nullptr);
    for (; !bag.IsEmpty() && !call.Failed(); --attempts) {
        if (attempts == 0) return call.Report({Speaker, "All Attempts done, breaking loop"});
        if (Dice(100) <= probability) AlterOne(call, *bag.DrawOnce());
    }
}

void SetLeaderActivity(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (call.Count() != 1)
        return call.Error({"=> SetLeaderActivity: Syntax is SetLeaderActivity = [1 or 0 or REROLL]"});
    if (!engine.CurUnit) call.Report({"[Warning] SetLeaderActivity: No Selected unit"});
    if (!engine.CurSubUnit) return call.Report({"[Warning] SetLeaderActivity: No Selected unit"});
    SelectOwnersOf(engine, *engine.CurSubUnit);
    if (call.Text(0) == "REROLL")
        engine.CurUnit->RollActivation(SkipActivated::Yes);
    else
        engine.CurUnit->Activated = call.Int(0);
}

constexpr TKeyword Keywords[] = {
    {"AltercuSubUnit", InActions, AlterSubUnits},
    {"AltercuSubUnits", InActions, AlterSubUnits},
    {"SetLeaderActivity", InActions, SetLeaderActivity},
};

} // namespace

std::span<const TKeyword> AlterElementsKeywords() {
    return Keywords;
}
