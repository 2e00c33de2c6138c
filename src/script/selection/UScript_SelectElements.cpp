// SelectSubUnits: the list of all elements that pass a set of filters.
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The lines of this keyword come with their aliases unresolved.
int NumberOrAlias(std::string_view word, int fallback) {
    return ReadNumber(ResolveAliases(word), fallback);
}

/// An option that lists numbers.
struct TNumbers {
    explicit TNumbers(const TOption& option) : Given(option) {
        for (std::string_view word : option.Values) Listed.push_back(NumberOrAlias(word, 0));
    }
    bool Admits(int number) const { return !Given || Contains(Listed, number); }
    bool AdmitsOrAll(int number) const { return Admits(number) || Contains(Listed, -1); }

    bool Given;
    std::vector<int> Listed;
};

/// Two values of an option, the lower bound first.
struct TBounds {
    TBounds(const TOption& option, int first, int highest)
        : Given(option), Low(option.Int(first, 0)), High(option.Int(first + 1, highest)) {}
    bool Admits(double value) const { return !Given || (value >= Low && value <= High); }

    bool Given;
    int Low, High;
};

template <class Test>
bool AdmitsAnyWord(const TOption& option, Test test) {
    return !option || std::any_of(option.Values.begin(), option.Values.end(), test);
}

double PercentOfStore(int held, int store) {
    return held * 100.0 / std::max(store, 1);
}

class TElementFilter {
public:
    explicit TElementFilter(const TCall& call) : Call(call) {}

    /// Options that exclude each other are an error.
    bool Check(TCall& call) const {
        return call.Check(!Families.Given || !ModelUIDs.Given,
                          {"=> SelectSubUnits, You must select either by Families or by Models."}) &&
               call.Check(!OnlyFixed || !OnlyNotFixed,
                          {"=> SelectSubUnits, OnlyFixed/OnlyNotFixed: Please select something remotely possible."}) &&
               call.Check(Enemy + FriendOnly + FriendAndSelf < 2,
                          {"=> SelectSubUnits, Enemy/FriendOnly/FriendAndSelf: Please select something not absurd."});
    }

    bool Admits(const TGroup& group) const {
        return AdmitsFaction(group.FactionUID) && Trench.Admits(group.Entrenchment) &&
               (!OnlyBesieged || group.IsBesieged()) && (!OnlyBesieging || group.CanSeizeEnemyStructures());
    }

    bool Admits(const TSubUnit& element) const {
        return AdmitsType(element) && AdmitsFixation(*element.GetUnit()) && AdmitsCondition(element) &&
               (!Named || SameText(element.GetName(), Name)) &&
               (!OnlyGHQ || element.GetGroup()->GetGHQLeader() == &element) && (!OnlyHQ || element.IsHQCommander());
    }

private:
    static constexpr int NoBound = 999;

    TOption Find(std::string_view plural, std::string_view singular) const {
        return Call.FindOption(Call.Has(plural) ? plural : singular);
    }

    bool AdmitsFaction(int uid) const {
        const TFaction& faction = Call.Faction();
        if (!EveryOne && !Enemy && !FriendOnly && !FriendAndSelf) return uid == faction.UID;
        return (!Enemy || faction.IsEnemyOfUID(uid)) && (!EnemyNeutral || !faction.IsAllyOfUID(uid)) &&
               (!FriendOnly || (faction.IsAllyOfUID(uid) && uid != faction.UID)) &&
               (!FriendAndSelf || faction.IsAllyOfUID(uid));
    }

    bool AdmitsType(const TSubUnit& element) const {
        const TModel& model = element.GetModel();
        return Families.AdmitsOrAll(model.Family) && ModelUIDs.AdmitsOrAll(model.UID) && Domains.Admits(model.Class) &&
               AdmitsAnyWord(Tags,
                             [&](std::string_view tag) { return SameText(tag, element.GetNationTag(TagForm)); }) &&
               AdmitsAnyWord(Attributes, [&](std::string_view name) { return element.HasAttribute(name); }) &&
               AdmitsAnyWord(Generations, [&](std::string_view text) { return text == model.Generation; });
    }

    bool AdmitsFixation(const TUnit& unit) const {
        const bool forGood = unit.Fixed == FixedForGood || unit.Fixed == -FixedForGood;
        return !(unit.IsFixed() ? OnlyNotFixed : OnlyFixed) && !(forGood ? OnlyNotPermFixed : OnlyPermFixed);
    }

    bool AdmitsCondition(const TSubUnit& element) const {
        return (!Health.Given ||
                (Health.Admits(element.GetHitsPercent()) && Cohesion.Admits(element.GetCohesionPercent()))) &&
               Supply.Admits(PercentOfStore(element.SupplyGen, element.SupplyStore())) &&
               Ammo.Admits(PercentOfStore(element.SupplyAmmo, element.AmmoStore()));
    }

    const TCall& Call;
    TNumbers Families{Find("Families", "Family")}, ModelUIDs{Find("Models", "Model")},
        Domains{Find("Domains", "Domain")};
    TOption Tags = Find("FactionTags", "FactionTag"), Attributes = Find("Attributes", "Attribute");
    TOption Generations = Find("Generations", "Generation"), Named = Call.FindOption("UniqueName");
    std::string Name = Join(Lines(Named.Values.begin(), Named.Values.end()), " ");
    NationTagAs TagForm = Call.Has("PreserveCMN") ? NationTagAs::Raw : NationTagAs::Resolved;

    bool OnlyFixed = Call.Has("OnlyFixed"), OnlyNotFixed = Call.Has("OnlyNotFixed");
    bool OnlyPermFixed = Call.Has("OnlyPermFixed"), OnlyNotPermFixed = Call.Has("OnlyNPermFixed");
    bool Enemy = Call.Has("Enemy"), EnemyNeutral = Call.Has("EnemyNeutral"), EveryOne = Call.Has("EveryOne");
    bool FriendOnly = Call.Has("FriendOnly"), FriendAndSelf = Call.Has("FriendAndSelf");
    bool OnlyBesieged = Call.Has("OnlyBesieged"), OnlyBesieging = Call.Has("OnlyBesieging");
    bool OnlyGHQ = Call.Has("OnlyGHQCommand"), OnlyHQ = Call.Has("OnlyHQCommand");

    TBounds Health{Call.FindOption("HealthCohPerc"), 0, 100}, Cohesion{Call.FindOption("HealthCohPerc"), 2, 100};
    TBounds Trench{Call.FindOption("TrenchLevel"), 0, NoBound};
    TBounds Supply{Call.FindOption("SupplyLevel"), 0, NoBound}, Ammo{Call.FindOption("AmmoLevel"), 0, NoBound};
};

/// Those of the option Area, or else of Region.
std::vector<int> NamedRegions(TCall& call) {
    constexpr std::string_view RegionWord = "Region";
    if (const TOption option = call.FindOption("Area")) {
        const TArea* area = FindArea(NumberOrAlias(option.Word(0), NoUID));
        if (call.Check(area, {"=> SelectSubUnits, Area specified but no Area UID"}))
            return {area->begin(), area->end()};
    } else if (const TOption region = call.FindOption(RegionWord)) {
        const std::string_view value = Trim(region.Text.substr(RegionWord.size()));
        const TRegion* current = call.Engine.CurRegion;
        const int uid = !value.empty() ? NumberOrAlias(value, NoUID) : current ? current->UID : 0;
        if (call.Check(RegionDefs.IsRegion(uid), {"=> SelectSubUnits, Region specified but no Region UID"}))
            return {uid};
    }
    return {};
}

void ListElements(TCall& call, const TElementFilter& filter, std::vector<int> regions) {
    TScriptEngine& engine = call.Engine;
    const bool onlyCurrentGroup = regions.empty() && call.Has("Group");
    if (onlyCurrentGroup && engine.CurGroup) regions = {engine.CurGroup->StartSubSpace};
    if (!onlyCurrentGroup && regions.empty()) regions = AllRegionUIDs();

    for (int region : regions)
        for (const TGroup* group : GameSim->Regions->GetItem(region).Groups) {
            if ((onlyCurrentGroup && group != engine.CurGroup) || !filter.Admits(*group)) continue;
            for (TSubUnit* element : group->Elements()) {
                if (!filter.Admits(*element)) continue;
                engine.SubUnitList.push_back(element);
                call.Report({"SelectSubUnits", element->UID, element->GetName(),
                             "added, List Count now at:", CountOf(engine.SubUnitList)});
            }
        }
    engine.RegionList = std::move(regions);
}

void SelectLastListed(TScriptEngine& engine) {
    TSubUnit* last = engine.SubUnitList.empty() ? nullptr : engine.SubUnitList.back();
    engine.CurSubUnit = last;
    engine.CurUnit = last ? last->GetUnit() : nullptr;
    engine.CurGroup = last ? last->GetGroup() : nullptr;
    if (last) {
        engine.SetCurRegion(engine.CurGroup->pStartRegion());
        engine.CurFaction = last->GetFaction();
    }
    engine.RegionList.clear();
    std::vector<bool> listed(RegionDefs.Count());
    for (const TSubUnit* element : engine.SubUnitList)
        if (const int region = element->GetRegionUID(); IsIndexOf(region, listed) && !listed[region]) {
            listed[region] = true;
            engine.RegionList.push_back(region);
        }
}

void SelectSubUnits(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!call.Check(engine.CurFaction, {"=> SelectSubUnits, no faction selected"})) return;
    engine.RegionList.clear();
    engine.SubUnitList.clear();

    std::vector<int> regions = NamedRegions(call);
    const bool placeIsKnown = !call.Failed();
    if (const TElementFilter filter(call); placeIsKnown && filter.Check(call))
        ListElements(call, filter, std::move(regions));
    if (!placeIsKnown || !call.Has("noSelectorUpd")) SelectLastListed(engine);

    AddToActiveRegistry(call, "SelectSubUnits", CountOf(engine.SubUnitList));
    call.Report({"SelectSubUnits finished", "Regions Selected:", CountOf(engine.RegionList),
                 "SubUnits Selected:", CountOf(engine.SubUnitList)});
}

constexpr TKeyword Keywords[] = {
    {"SelectSubUnits", InBoth, SelectSubUnits},
    {"SelectSubUnit", InBoth, SelectSubUnits},
};

} // namespace

std::span<const TKeyword> SelectElementsKeywords() {
    return Keywords;
}
