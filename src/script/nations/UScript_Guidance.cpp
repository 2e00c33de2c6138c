// Actions that guide the computer opponent: what it builds, where it fights, and whom it likes.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

TAIFactionGuide& Guide(const TCall& call) {
    return *call.Faction().AI.Guide;
}

/// Sets one of the guide's percentages, or adds to it.
using TChange = void (TAIFactionGuide::*)(int uid, int value);

// --- Building

void SetPoolRatio(TCall& call) {
    call.Check(call.Count() > 0, {"=> AI.SetPoolRatio: Syntax is AI.SetPoolRatio = [;<FamilyAlias>|Value] .."});
    if (call.Check(call.Count() % 2 == 0,
                   {"=> AI.SetPoolRatio, Specify a list of paired values: Family UID (or alias) | Pool value"}))
        call.Check(call.Engine.CurFaction, {"=> AI.SetPoolRatio: No faction selected"});
    if (call.Failed()) return;
    for (const auto& [family, ratio] : ReadPairs(call))
        call.Faction().AI.PoolRatios.SetValue(family, ratio, Accumulate::No, DropBelowOne::Yes);
}

template <int TAIFactionGuide::* share>
void SetBuildShare(TCall& call) {
    const std::string name = Concat("=> ", call.Keyword, ':');
    call.Check(call.Count() == 1, {name, "Syntax is", call.Keyword, "= Value"});
    call.Check(call.Engine.CurFaction, {name, "No Defined faction."});
    if (!call.Failed()) Guide(call).*share = call.Int(0);
}

// --- Theaters and regions

template <TChange change>
void AlterAggressivity(TCall& call) {
    if (!CheckPairs(call, call.Keyword, "TheaterUID|Aggro_Coeff")) return;
    for (const auto& [uid, value] : ReadPairs(call)) {
        const TArea* area = FindArea(uid);
        if (!call.Check(area, {"=> AI.SetAggro, Not a valid area, skipped."}) ||
            !call.Check(area->IsTheater(), {"=> AI.SetAggro, Not a valid theater, skipped."}))
            continue;
        if (call.Failed()) return;
        (Guide(call).*change)(uid, value);
        call.Report({call.Keyword, call.Faction().GetName(), "Aggressivity coeff in Theater", uid, "is now at",
                     Guide(call).GetRegionFactor(uid)});
    }
}

template <Accumulate add>
void AlterPrevalence(TCall& call) {
    if (!CheckPairs(call, call.Keyword, "TheaterUID|Prevalence_Coeff")) return;
    TDoubleList& prevalence = Guide(call).TheaterPrevalence;
    for (const auto& [uid, value] : ReadPairs(call)) {
        prevalence.SetValue(uid, value, add, DropBelowOne::Yes);
        call.Report({call.Keyword, call.Faction().GetName(), "Prevalence coeff in Theater", uid, "is now at",
                     prevalence.GetValue(uid)});
    }
}

void ReportInterest(TCall& call, int region) {
    call.Report({"Region", region, "Interest Coeff.:", Guide(call).GetInterest(region)});
}

template <TChange change>
void AlterInterest(TCall& call) {
    if (!CheckPairs(call, call.Keyword, "RegionUID|Interest_Coeff")) return;
    std::vector<int> changed;
    for (const auto& [region, value] : ReadPairs(call)) {
        if (!call.Check(RegionDefs.IsRegion(region),
                        {"=> Syntax is", call.Keyword, "= [;<RegionUID|Interest_Coeff>] ..", region}))
            break;
        (Guide(call).*change)(region, value);
        changed.push_back(region);
    }
    if (changed.empty()) return;
    call.Report({call.Keyword, call.Faction().GetName(), "Interests changed by this command:"});
    for (int region : changed) ReportInterest(call, region);
}

const TArea* ReadInterestArea(TCall& call, int index) {
    const int uid = call.Int(index, NotANumber);
    const TArea* area = FindArea(uid);
    call.Check(area, {Concat("=> ", call.Keyword, ", Erroneous AreaUID"), uid});
    return area;
}

template <TChange change>
void AlterAreaInterest(TCall& call) {
    call.Check(call.Count() > 0 && call.Count() % 2 == 0,
               {"=> Syntax is", call.Keyword, "= AreaUID|Interest_Coeff .."});
    RequireFaction(call, call.Keyword);
    for (int index = 0; index < call.Count(); index += 2) {
        const TArea* area = ReadInterestArea(call, index);
        if (call.Failed()) return;
        for (int region : *area) {
            (Guide(call).*change)(region, call.Int(index + 1));
            ReportInterest(call, region);
        }
    }
}

void SetParams(TCall& call) {
    if (!call.Check(call.Count() > 0, {"=> AI.SetParams, Specify paired data (eg: an param identifier and its value). "
                                       "<Param1 Value1> [;<Param2 Value 2>] [;<Param3 Value 3>] ... See the wiki for a "
                                       "full list of correct params, example: 'aiLRV_RegionBaseVal 3'"}) ||
        !call.NeedFaction("AI.SetParams"))
        return;
    for (int index = 0; index + 1 < call.Count(); index += 2) {
        const std::string name = UpperCase(call.Text(index));
        const int value = call.Int(index + 1);
        int* tuning = Guide(call).Tuning.Find(name);
        if (tuning) *tuning = value;
        call.Report({"AI.SetParams", call.Faction().GetName(),
                     tuning ? "A param have been redefined" : "Unknown parameter", name, "=", value});
    }
}

// --- Diplomacy

constexpr int NoBias = 100;

const TFaction* ReadTarget(TCall& call, int index) {
    const TFaction* target = GameSim->Factions->GetFactionByTag(call.Text(index));
    if (!target)
        call.Report({Concat("[WARNING] ", call.Keyword, ','), "No target faction selected:", call.Text(index),
                     "not understood."});
    return target;
}

template <Accumulate add>
void AlterRelationshipBias(TCall& call) {
    call.Check(call.Count() >= 2, {"=> Syntax is", call.Keyword, "= FacTag;Value <FacTag;Value> .."});
    RequireFaction(call, call.Keyword);
    if (call.Failed()) return;
    const std::string& name = call.Faction().GetName();
    for (int index = 1; index < call.Count(); index += 2) {
        const TFaction* target = ReadTarget(call, index - 1);
        if (!target) continue;
        if (add == Accumulate::No) {
            Guide(call).SetFactionFactor(*target, call.Int(index, NoBias));
            call.Report(
                {call.Keyword, name, "bias in relationships toward", target->GetName(), "is", call.Text(index)});
        } else {
            Guide(call).ChgFactionFactor(*target, call.Int(index, NoBias));
            call.Report({call.Keyword, name, "bias in relationships toward", target->GetName(), "changed by",
                         call.Text(index), "end value being", Guide(call).GetFactionFactor(*target)});
        }
    }
}

std::string_view WithoutStars(std::string_view text) {
    if (text.starts_with('*')) text.remove_prefix(1);
    if (!text.empty() && text.find('*') == text.size() - 1) text.remove_suffix(1);
    return text;
}

void SetDiploItemBias(TCall& call) {
    call.Check(call.Count() >= 3,
               {"=> Syntax is AI.SetDiploItemBias = FacTag;TreatyAttrib;Value <TreatyAttrib;Value> .."});
    RequireFaction(call, "AI.SetDiploItemBias");
    const TFaction* target = call.Failed() ? nullptr : ReadTarget(call, 0);
    if (!target) return;
    for (int index = 1; index + 1 < call.Count(); index += 2) {
        const std::string_view attribute = call.Text(index), value = WithoutStars(call.Text(index + 1));
        Guide(call).SetDiploItemBias(*target, attribute, ReadNumber(value, NoBias));
        call.Report({"AI.SetDiploItemBias", call.Faction().GetName(), "bias for Diplo Item Attribute", attribute,
                     "toward", target->GetName(), "is", value});
    }
}

constexpr TKeyword Keywords[] = {
    {"AI.SetPoolRatio", InActions, SetPoolRatio},
    {"SetAIPoolRatios", InActions, SetPoolRatio},
    {"AI.SetLandBuild", InActions, SetBuildShare<&TAIFactionGuide::LandBuildShare>},
    {"AI.SetNavBuild", InActions, SetBuildShare<&TAIFactionGuide::NavalBuildShare>},
    {"AI.SetAggro", InActions, AlterAggressivity<&TAIFactionGuide::SetRegionFactor>},
    {"AI.ChgAggro", InActions, AlterAggressivity<&TAIFactionGuide::ChgRegionFactor>},
    {"AI.SetTheaPrev", InActions, AlterPrevalence<Accumulate::No>},
    {"AI.ChgTheaPrev", InActions, AlterPrevalence<Accumulate::Yes>},
    {"AI.SetLocalInterest", InActions, AlterInterest<&TAIFactionGuide::SetInterest>},
    {"AI.ChgLocalInterest", InActions, AlterInterest<&TAIFactionGuide::ChgInterest>},
    {"AI.SetAreaLocalInterest", InActions, AlterAreaInterest<&TAIFactionGuide::SetInterest>},
    {"AI.ChgAreaLocalInterest", InActions, AlterAreaInterest<&TAIFactionGuide::ChgInterest>},
    {"AI.SetParams", InActions, SetParams},
    {"AI.SetDiploRelBias", InActions, AlterRelationshipBias<Accumulate::No>},
    {"AI.ChgDiploRelBias", InActions, AlterRelationshipBias<Accumulate::Yes>},
    {"AI.SetDiploItemBias", InActions, SetDiploItemBias},
};

} // namespace

std::span<const TKeyword> GuidanceKeywords() {
    return Keywords;
}
