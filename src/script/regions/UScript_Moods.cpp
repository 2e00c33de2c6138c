// The militancy, education and contentment of a region's people.
#include "foundation/texts/UText.h"
#include "script/regions/URegionActions.h"
#include "world/regions/URegionRecord.h"

namespace {

struct TMood {
    int TRegionCmn::* Value;
    void (TRegionCmn::*Set)(int percent);
    void (TRegionCmn::*ChangeByClass)(const TClassValues& changes, MoodScale scale);
    // What the report lines call it
    std::string_view SetName, SetSyntax, SetValue, ChangeValue, ByClassName;
};

constexpr TMood Militancy{&TRegionCmn::Militancy, &TRegionCmn::SetMilitancy, &TRegionCmn::ChangeMilitancyByClass,
                          "SetPopMilitPerc",      "MilitancyPerc",           "Militancy",
                          "PopMilitancy",         "ChgPopMilitancyEx"};
constexpr TMood Education{&TRegionCmn::Education, &TRegionCmn::SetEducation, &TRegionCmn::ChangeEducationByClass,
                          "SetPopEducPerc",       "PopEducationPerc",        "PopEducation",
                          "PopEducation",         "ChgPopEducationEx"};
constexpr TMood Contentment{&TRegionCmn::Contentment,
                            &TRegionCmn::SetContentment,
                            &TRegionCmn::ChangeContentmentByClass,
                            "SetPopContentment",
                            "SetPopContentment",
                            "SetPopContentment",
                            "PopContent",
                            "ChgPopContentmentEx"};

template <const TMood& mood>
void SetMood(TCall& call) {
    const int percent = ReadRegionValue(call, mood.SetName, mood.SetSyntax, mood.SetValue);
    WarnIfAtSea(call, mood.SetName);
    if (call.Failed()) return;
    NoteRange(call, mood.SetName, percent, 0, 100);
    (CurrentRecord(call).*mood.Set)(percent);
    call.Report({mood.SetName, CurrentRecord(call).Name, "set to", percent});
}

template <const TMood& mood>
void ChangeMood(TCall& call) {
    const int change = ReadRegionValue(call, call.Keyword, call.Keyword, mood.ChangeValue);
    WarnIfAtSea(call, call.Keyword);
    if (call.Failed()) return;
    TRegionCmn& region = CurrentRecord(call);
    (region.*mood.Set)(Plus(region.*mood.Value, change));
    call.Report({Concat(call.Keyword, ':'), region.Name, "new value: ", region.*mood.Value});
}

/// Checks a line of so many integers and "[;ALL]", and gives these.
template <int count>
std::array<int, count> ReadChanges(TCall& call, std::string_view name, std::string_view parameters) {
    call.NeedSyntax(count, count + 1, name, Concat(name, " = ", parameters, " [;ALL]"));
    NeedRegionOrNation(call, name);
    std::array<int, count> values;
    for (int index = 0; index < count; ++index) values[index] = call.StrictInt(index);
    call.Check(call.Count() < count || !Contains(values, NotANumber),
               {"=>", name, "command", "One of the value is not an integer"});
    return values;
}

template <const TMood& mood>
void ChangeMoodByClass(TCall& call) {
    const TClassValues changes = ReadChanges<SocialClass::Count>(
        call, mood.ByClassName, "ServileValue; PeasantValue; WorkerValue; MiddleValue; UpperValue; AristoValue");
    if (call.Failed()) return;
    for (TRegionCmn* region : RegionOrNation(call, MoveSelection::Yes)) {
        (region->*mood.ChangeByClass)(changes, MoodScale::Percent);
        call.Report({Concat(mood.ByClassName, ':'), region->Name, "new (agregated) value: ", region->*mood.Value});
    }
}

void ChangeMoodsByShare(TCall& call, void (TRegionCmn::*change)(int, int, int, int), std::string_view group) {
    const auto [uid, contentment, education, militancy] =
        ReadChanges<4>(call, call.Keyword, Concat(group, "; ContentmentChg; EducationChg; MilitancyChg"));
    if (call.Failed()) return;
    const std::string speaker = Concat(call.Keyword, ':');
    for (TRegionCmn* region : RegionOrNation(call, MoveSelection::Yes)) {
        (region->*change)(uid, contentment, education, militancy);
        call.Report({speaker, region->Name, "new Contentment value: ", region->Contentment});
        call.Report({speaker, region->Name, "new Education value: ", region->Education});
        call.Report({speaker, region->Name, "new Militancy value: ", region->Militancy});
    }
}

constexpr TKeyword Keywords[] = {
    {"PopMilitancyPerc", InActions, SetMood<Militancy>},
    {"PopEducationPerc", InActions, SetMood<Education>},
    {"PopContentPerc", InActions, SetMood<Contentment>},
    {"ChgPopMilitancy", InActions, ChangeMood<Militancy>},
    {"ChgPopEducation", InActions, ChangeMood<Education>},
    {"ChgPopContent", InActions, ChangeMood<Contentment>},
    {"ChgPopMilitancyEx", InActions, ChangeMoodByClass<Militancy>},
    {"ChgPopEducationEx", InActions, ChangeMoodByClass<Education>},
    {"ChgPopContentmentEx", InActions, ChangeMoodByClass<Contentment>},
    {"ChgPopContentEx", InActions, ChangeMoodByClass<Contentment>},
    {"ChgPopDataByEthnic", InActions,
     [](TCall& call) { ChangeMoodsByShare(call, &TRegionCmn::ChangeByEthnic, "EthnicUID"); }},
    {"ChgPopDataByReligion", InActions,
     [](TCall& call) { ChangeMoodsByShare(call, &TRegionCmn::ChangeByReligion, "ReligionUID"); }},
};

} // namespace

std::span<const TKeyword> MoodsKeywords() {
    return Keywords;
}
