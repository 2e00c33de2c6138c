// How many people live in a region, and of which classes, peoples and religions they are.
#include "factions/UFaction.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/regions/URegionActions.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr std::string_view ClassNames[SocialClass::Count] = {"Serviles", "Peasants", "Workers",
                                                             "Middle",   "Upper",    "Aristos"};

void SetPopTotalRaw(TCall& call) {
    const int people = ReadRegionValue(call, "SetPopTotalRaw", "SetPopTotalRaw", "SetPopTotal");
    WarnIfAtSea(call, "SetPopTotalRaw");
    if (call.Failed()) return;
    CurrentRecord(call).SetPopTotalRaw(people);
    call.Report({"SetPopTotalRaw", CurrentRecord(call).Name, "Set to", people});
}

void SetClassShareOf(TCall& call, int socialClass) {
    const std::string word = Concat("Pop", ClassNames[socialClass]), name = Concat("Set", word, "Perc");
    const int percent = ReadRegionValue(call, name, word + "Perc", word);
    if (!call.Engine.CurRegion) return;
    TRegionCmn& region = CurrentRecord(call);
    call.Check(!IsAtSea(call), {"=>", name, "command, not a land region."});
    call.Check(region.GetPopTotalRaw() != 0, {socialClass == SocialClass::Upper ? name : "=> " + name,
                                              "command, Population total is not set (still at 0)."});
    if (call.Failed()) return;
    region.SetPop(socialClass, PercentOf(region.GetPopTotalRaw(), percent));
    call.Report({name, region.Name, socialClass == SocialClass::Middle ? " count set to" : "count set to",
                 region.Pop[socialClass]});
}

void ChangeClassOf(TCall& call, int socialClass) {
    const int change = ReadRegionValue(call, call.Keyword, call.Keyword, Concat("Pop", ClassNames[socialClass]));
    WarnIfAtSea(call, call.Keyword);
    if (call.Failed()) return;
    TRegionCmn& region = CurrentRecord(call);
    region.SetPop(socialClass, Plus(region.Pop[socialClass], change));
    call.Report({Concat(call.Keyword, ':'), region.Name, "new count: ", region.Pop[socialClass]});
}

template <int socialClass>
void SetClassShare(TCall& call) {
    SetClassShareOf(call, socialClass);
}

template <int socialClass>
void ChangeClass(TCall& call) {
    ChangeClassOf(call, socialClass);
}

void ConvertSocClass(TCall& call) {
    call.NeedSyntax(3, 4, "ConvertSocClass",
                    "ConvertSocClass = <SourceSocClass>;<DestSocClass>;<PercConverted>;[;All]");
    if (!call.Has("ALL")) call.NeedRegion("ConvertSocClass");
    call.NeedFaction("ConvertSocClass");
    if (call.Count() < 3) return;
    const int from = call.Int(0, -1), to = call.Int(1, -1), percent = std::min(call.Int(2), 100);
    call.Check(IsIndexOf(from, ClassNames) && IsIndexOf(to, ClassNames) && percent > 0,
               {"=> ConvertSocClass command, one of the alias was not converted correctly.", from, to});
    if (call.Failed()) return;

    for (TRegionCmn* region : RegionOrNation(call, MoveSelection::No)) {
        const int moved = RandomRound(static_cast<double>(region->Pop[from]) * percent / 100);
        region->SetPop(from, region->Pop[from] - moved);
        region->SetPop(to, Plus(region->Pop[to], moved));
        call.Report({"ConvertSocClass:", call.Faction().GetName(), region->UID, region->Name, " changed",
                     "Src Pop Class", from, "Dst Pop Class", to, "Conversion Perc", percent});
    }
}

void ChangePeople(TCall& call, TRegionCmn& region) {
    if (!RegionDefs.IsLandRegion(region.UID)) return;
    const int amount = call.StrictInt(0);
    if (Plus(region.GetPopTotal(), amount) > 0) {
        region.ChangePopWithShares(amount, call.StrictInt(1), call.StrictInt(2));
        call.Report({"ChgPopulation:", region.Name, "new population: ", region.GetPopTotal()});
    } else {
        region.ResetPopulation();
        call.Report({"ChgPopulation:", region.UID, region.Name, "has now 0 population."});
    }
}

void ChgPopulation(TCall& call) {
    call.NeedSyntax(3, 4, "ChgPopulation", "ChgPopulation = Amount; EthnicUID; ReligionUID [;AreaUID]");
    if (call.Count() != 4) call.NeedRegion("ChgPopulation");
    WarnIfAtSea(call, "ChgPopulation");
    const int area = call.Count() > 3 ? NeedInteger(call, 3, "ChgPopulation", "AreaUID") : NoUID;
    if (call.Failed()) return;
    if (const int values[] = {call.StrictInt(0), call.StrictInt(1), call.StrictInt(2)};
        Contains(values, NotANumber) || values[0] == 0)
        return call.Error(
            {"=> ChgPopulation command",
             "Amount or EthnicUID or ReligionUID is not an integer (wrong alias used) or Amount equals 0."});

    if (Areas.IsArea(area)) {
        for (int uid : *Areas.Get(area))
            if (TRegionCmn* region = GameSim->Regions->Fetch(uid)) ChangePeople(call, *region);
    } else if (call.Check(area >= NoUID, {"=> ChgPopulation command", "AreaUID is not an integer", area}) &&
               call.NeedRegion("ChgPopulation")) {
        ChangePeople(call, CurrentRecord(call));
    }
}

/// The other shares stay as they are.
void ChangeShares(TCall& call, TDoubleList TRegionCmn::* shares, std::string_view kind) {
    const std::string_view name = call.Keyword;
    call.Check(call.Count() > 0, {Concat("=> ", name, ": Syntax is ", name, " = [;<", kind, "Alias|Value>] ..")});
    call.Check(call.Count() % 2 == 0,
               {Concat("=> ", name, ", Specify a list of paired values: ", kind, "Alias|Value")});
    call.NeedRegion(name);
    WarnIfAtSea(call, name);
    if (call.Failed()) return;
    TRegionCmn& region = CurrentRecord(call);
    for (int pair = 0; pair < call.Count(); pair += 2) {
        (region.*shares).SetValue(call.Int(pair), call.Int(pair + 1), Accumulate::Yes, DropBelowOne::Yes);
        call.Report({name, region.Name, kind, "of alias", call.Int(pair), "changed by:", call.Int(pair + 1), "%"});
    }
}

constexpr TKeyword Keywords[] = {
    {"SetPopTotalRaw", InActions, SetPopTotalRaw},
    {"SetServilesPercRaw", InActions, SetClassShare<SocialClass::Serviles>},
    {"SetPeasantsPercRaw", InActions, SetClassShare<SocialClass::Peasants>},
    {"SetWorkersPercRaw", InActions, SetClassShare<SocialClass::Workers>},
    {"SetMiddlePercRaw", InActions, SetClassShare<SocialClass::Middle>},
    {"SetUpperPercRaw", InActions, SetClassShare<SocialClass::Upper>},
    {"SetAristosPercRaw", InActions, SetClassShare<SocialClass::Aristos>},
    {"ChgPopServiles", InActions, ChangeClass<SocialClass::Serviles>},
    {"ChgPopPeasants", InActions, ChangeClass<SocialClass::Peasants>},
    {"ChgPopWorkers", InActions, ChangeClass<SocialClass::Workers>},
    {"ChgPopMiddle", InActions, ChangeClass<SocialClass::Middle>},
    {"ChgPopUpper", InActions, ChangeClass<SocialClass::Upper>},
    {"ChgPopAristos", InActions, ChangeClass<SocialClass::Aristos>},
    {"ConvertSocClass", InActions, ConvertSocClass},
    {"ChgPopulation", InActions, ChgPopulation},
    {"ChgPopEthnics", InActions, [](TCall& call) { ChangeShares(call, &TRegionCmn::Ethnics, "Ethnic"); }},
    {"ChgPopReligions", InActions, [](TCall& call) { ChangeShares(call, &TRegionCmn::Religions, "Religion"); }},
};

} // namespace

std::span<const TKeyword> PopulationKeywords() {
    return Keywords;
}
