// Checks and forms of parameters that the actions of several topics share.
#include "script/UActionParams.h"

#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "world/map/UArea.h"
#include "world/views/URegion.h"

TDoubleList ReadPairs(const TCall& call, int first) {
    TDoubleList pairs;
    for (int index = first; index + 1 < call.Count(); index += 2) pairs.Add(call.Int(index), call.Int(index + 1));
    return pairs;
}

std::string ParamsText(const TCall& call, std::string_view after) {
    std::string text;
    for (std::string_view param : call.All()) text.append(param).append(after);
    return text;
}

bool RequireFaction(TCall& call, std::string_view name) {
    return call.Check(call.Engine.CurFaction, {Concat("=> ", name, ", No faction selected")});
}

bool CheckPairs(TCall& call, std::string_view name, std::string_view pair) {
    call.Check(call.Count() > 0, {"=> Syntax is", name, Concat("= [;<", pair, ">] ..")});
    call.Check(call.Count() % 2 == 0, {Concat("=> ", name, ", Specify a list of paired values:"), pair});
    RequireFaction(call, name);
    return !call.Failed();
}

TFaction* TakeFaction(TCall& call, LeadingTag tag) {
    if (tag == LeadingTag::No) return call.NeedFaction(call.Keyword) ? &call.Faction() : nullptr;
    TFaction* faction = TScriptEngine::GetFactionByTag(call.Text(0));
    if (call.Check(faction, {Concat("=> ", call.Keyword, ": No faction found with tag "), call.Text(0)}))
        call.DropFirst();
    return faction;
}

TFaction* TakeFactionOfPairs(TCall& call) {
    return TakeFaction(call, LeadingTag{call.Count() % 2 == 1});
}

std::vector<TRegion*> RegionsInScope(TCall& call, std::string_view name) {
    const TListRegions& views = *call.Faction().Regions;
    if (const TOption option = call.FindOption("AREA")) {
        std::vector<TRegion*> regions;
        if (const TArea* area = FindArea(option.Int(0)))
            for (int uid : *area)
                if (TRegion* view = views.Find(uid)) regions.push_back(view);
        return regions;
    }
    if (!call.Has("REG")) return views.Snapshot();
    if (!call.Check(call.Engine.CurRegion, {"=>", name, "command, no region selected."})) return {};
    return {&call.Region()};
}
