// What each of the criteria for structures compares.
#include "script/conditions/UStructureTest.h"

#include "rules/UStrucDef.h"
#include "world/structures/UStructures.h"

namespace {

struct TCriterion {
    const char* Option;
    bool (*Matches)(const TStructure& structure, const TOption& option);
};

constexpr TCriterion Criteria[] = {
    {"STRUCKIND", [](const TStructure& it, const TOption& option) { return it.GetKind() == option.Int(0); }},
    {"STRUCDEF", [](const TStructure& it, const TOption& option) { return it.DefUID == option.Int(0); }},
    {"STRUCSUB", [](const TStructure& it, const TOption& option) { return it.GetDef().SubKind == option.Int(0); }},
    {"STRUCFAM", [](const TStructure& it, const TOption& option) { return it.GetDef().Family == option.Int(0); }},
    {"STRUCATR", [](const TStructure& it, const TOption& option) { return it.HasAttribute(option.Word(0)); }},
};

} // namespace

TStructureTest::TStructureTest(const TCall& call) {
    for (const TCriterion& criterion : Criteria)
        if (call.Has(criterion.Option)) {
            Matches = criterion.Matches;
            Option = call.FindOption(criterion.Option);
        }
}
