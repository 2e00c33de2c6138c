// What a script can keep: exposed variables, the aliases of what it creates, and the registries with their keywords.
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "script/UKeywords.h"

namespace {

constexpr int LastRegistry = TScriptEngine::RegistryCount - 1;

/// Nothing, after an error line, for a number that is no registry.
int* FindRegistry(TCall& call, int number) {
    const bool exists = call.Check(IsIndexOf(number, call.Engine.Registries),
                                   {"=>", call.Keyword, "command, Too high registry number, maximum is", LastRegistry});
    return exists ? &call.Engine.Registries[number] : nullptr;
}

void AddTo(int& registry, std::int64_t amount) {
    registry = ClampToInt(registry + amount);
}

int* Activate(TCall& call) {
    if (!call.Check(call.Count() == 1, {"=>", call.Keyword, "command, need to have the registry number]"}))
        return nullptr;
    int* registry = FindRegistry(call, call.Int(0));
    if (registry) call.Engine.ActiveRegistry = call.Int(0);
    return registry;
}

void RegActivate(TCall& call) {
    if (const int* registry = Activate(call)) call.Report({"RegActivate", call.Int(0), "Value", *registry});
}

void RegInit(TCall& call) {
    int* registry = Activate(call);
    if (!registry) return;
    *registry = 0;
    call.Report({"RegInit", call.Int(0)});
}

void RegDeActivate(TCall& call) {
    if (!call.Check(call.Count() > 0, {"=> RegDeActivate command, No parameter needed."})) return;
    call.Engine.ActiveRegistry = -1;
    call.Report({"RegDeactivate"});
}

/// The values of the listed registries, the largest first. A 0 ends the list.
std::vector<int> ListedValues(TCall& call) {
    const TOption list = call.FindOption("REGISTRY");
    std::vector<int> values;
    for (int index = 0; list.Int(index) != 0; ++index) {
        const int number = list.Int(index);
        if (!call.Check(number != call.Engine.ActiveRegistry, {"=> RegSum, Can't sum Active registry with self."}))
            break;
        if (IsIndexOf(number, call.Engine.Registries)) values.push_back(call.Engine.Registries[number]);
    }
    std::sort(values.rbegin(), values.rend());
    return values;
}

void RegSum(TCall& call) {
    const int active = call.Engine.ActiveRegistry;
    const TOption best = call.FindOption("BEST"), worst = call.FindOption("WORST");
    if (!call.Check(active > 0, {"=> RegSum, No Active registry to hold the result."}) ||
        !call.Check(!best || !best.Values.empty(), {"=> RegSum, Best specified but now how many."}) ||
        !call.Check(!worst || !worst.Values.empty(), {"=> RegSum, Worst specified but now how many."}))
        return;
    std::vector<int> values = ListedValues(call);
    if (call.Failed()) return;

    const bool worstOnes = worst && !best;
    if (worstOnes) std::reverse(values.begin(), values.end());
    if (best || worst) values.resize(Clamp((best ? best : worst).Int(0), 0, CountOf(values)));
    int& sum = call.Engine.Registries[active];
    AddTo(sum, std::accumulate(values.begin(), values.end(), std::int64_t{0}));
    call.Report({"RegSum", best || worst ? "" : "All", best ? Concat("Best ", best.Int(0)) : "",
                 worstOnes ? Concat("Worst ", worst.Int(0)) : "", "Into Registry", active, "end value", sum});
}

void RegRem(TCall& call) {
    if (!call.Check(call.Count() == 1 || call.Count() == 3,
                    {"=> Registry Remove Command, syntax is: RegRem = <RegistryIdx1> ; <Minus> <RegistryIdx2> or "
                     "RegRem = <RegistryIdx>"}))
        return;
    const bool twoRegistries = call.Count() == 3;
    const int number = twoRegistries ? call.Int(0) : call.Engine.ActiveRegistry;
    int* registry = FindRegistry(call, number);
    const int* other = registry && twoRegistries ? FindRegistry(call, call.Int(2)) : nullptr;
    if (call.Failed()) return;
    const int amount = other ? *other : call.Int(0);
    AddTo(*registry, -std::int64_t{amount});
    call.Report({"RegRem", "Removing from Registry", number, "the value", amount, "end value", *registry});
}

void RegSumNum(TCall& call) {
    if (!call.Check(call.Count() == 2,
                    {"=> Registry Sum Numeric Command, syntax is: RegSumNum = <Registry> ; <Value>"}))
        return;
    int* registry = FindRegistry(call, call.Int(0));
    if (!registry) return;
    AddTo(*registry, call.Int(1));
    call.Report({"RegSumNum", "Into Registry", call.Int(0), "adding", call.Int(1), "to it, end value", *registry});
}

void RegEval(TCall& call) {
    if (!call.Check(call.Count() == 3,
                    {"=> Registry Evaluate Command, syntax is: RegEval = <Registry1> ; <Operator (one "
                     "of: < <= = >= >) >; <Registry2>"}))
        return;
    const int* left = FindRegistry(call, call.Int(0));
    const int* right = left ? FindRegistry(call, call.Int(2)) : nullptr;
    if (!right) return;
    call.Require(Compare(*left, call.Text(1), *right).value_or(true));
    call.Report({"RegEval:", "Registry", call.Int(0), "Value:", *left, call.Text(1), "Registry", call.Int(2),
                 "Value:", *right, ":", call.Satisfied()});
}

void RegEvalNum(TCall& call) {
    if (!call.Check(call.Count() == 3,
                    {"=> Registry Evaluate Numeric Command, syntax is: RegEvalNum = <Registry1 Idx> ; "
                     "<Operator (one of: < <= = >= >) >; <Value>"}))
        return;
    const int* left = FindRegistry(call, call.Int(0));
    if (!left) return;
    call.Require(Compare(*left, call.Text(1), call.Int(2)).value_or(true));
    call.Report({"RegEval:", "Registry", call.Int(0), "Value:", *left, call.Text(1), "Value:", call.Int(2), ":",
                 call.Satisfied()});
}

constexpr TKeyword Keywords[] = {
    {"RegActivate", Anywhere, RegActivate}, {"RegDeActivate", Anywhere, RegDeActivate},
    {"RegInit", Anywhere, RegInit},         {"RegSum", Anywhere, RegSum},
    {"RegRem", Anywhere, RegRem},           {"RegSumNum", Anywhere, RegSumNum},
    {"RegEval", Anywhere, RegEval},         {"RegEvalNum", Anywhere, RegEvalNum},
};

} // namespace

std::span<const TKeyword> VariablesKeywords() {
    return Keywords;
}

int TScriptEngine::GetExposedVarIndex(std::string_view text) {
    const int index = text.starts_with("esvIntVar") ? FirstIntInString(text) : -1;
    return index < ExposedVarCount ? index : -1;
}

int TScriptEngine::GetExposedVar(std::string_view text) const {
    return IsExposedVar(text) ? ExposedVars[GetExposedVarIndex(text)] : NotANumber;
}

void TScriptEngine::SetExposedVar(std::string_view text, int value) {
    if (IsExposedVar(text)) ExposedVars[GetExposedVarIndex(text)] = value;
}

void TScriptEngine::BindAlias(std::string_view name, int uid) {
    Aliases.emplace(name, uid);
}

int TScriptEngine::ResolveAliasInt(std::string_view name) const {
    const auto found = Aliases.find(std::string(name));
    return found == Aliases.end() ? NoUID : found->second;
}
