// What the keywords that select and those that test have in common.
#include "script/conditions/UConditions.h"

#include "factions/politics/UGameActors.h"
#include "foundation/files/UFileParser.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

#include <numeric>

bool IsHeldByEnemy(const TRegion& region) {
    return region.IsContested({.LowLoyaltyCounts = true});
}

std::vector<TRegion*> FreeLandNeighbours(TRegion& region) {
    region.BuildNeighbourList(CreateViews::Yes);
    std::vector<TRegion*> free = region.Neighbours;
    std::erase_if(free,
                  [](const TRegion* each) { return !RegionDefs.IsLandRegion(each->UID) || IsHeldByEnemy(*each); });
    return free;
}

const TArea* FindArea(int uid) {
    return Areas.IsArea(uid) ? Areas.Get(uid) : nullptr;
}

std::vector<int> AllRegionUIDs() {
    std::vector<int> regions(RegionDefs.Count());
    std::iota(regions.begin(), regions.end(), 0);
    return regions;
}

const std::string& RegionName(int uid) {
    return RegionDefs.Get(uid)->Name;
}

bool CheckFaction(TCall& call) {
    return call.Engine.CurFaction || call.Check(false, {Concat("=> ", call.Keyword, ": No faction selected")});
}

bool CheckRegion(TCall& call) {
    return call.Engine.CurRegion || call.Check(false, {Concat("=> ", call.Keyword, ": No region selected")});
}

bool CheckSyntaxAndFaction(TCall& call, bool wellFormed, std::string_view syntaxLine) {
    call.Check(wellFormed, {syntaxLine});
    CheckFaction(call);
    return !call.Failed();
}

void CheckActorRange(TCall& call, std::string_view name) {
    const int uid = call.Int(0);
    call.Check(Actor::IsComplex(uid), {Concat("=> ", name, ": Erroneous value for the Actor UID, the correct range is"),
                                       Actor::FirstVolunteers, "to", Actor::LastUID, "and the parameter was:", uid,
                                       "if you get a 0, then the alias can be incorrect."});
}

void RequireComparison(TCall& call, int value, std::string_view comparator, int reference) {
    call.Require(Compare(value, comparator, reference).value_or(true));
}

bool CompareOrRoll(int value, std::string_view comparator, int reference) {
    if (SameText(comparator, "DICE")) return value >= Dice(reference);
    return Compare(value, comparator, reference).value_or(true);
}

std::string ResolveAliases(std::string_view text) {
    std::string line(text);
    TFileParser::ParseLine(line);
    return line;
}

bool LooksLikeTag(std::string_view text) {
    return text.size() >= 3 && text.front() >= 'A' && text.front() <= 'Z';
}

void AddToActiveRegistry(TCall& call, std::string_view name, int amount) {
    const int active = call.Engine.ActiveRegistry;
    if (active <= 0) return;
    int& registry = call.Engine.Registries.at(active);
    registry = ClampToInt(std::int64_t{registry} + amount);
    call.Report({name, "Registry", active, "used, adding", amount, "to it, for an end value of", registry});
}
