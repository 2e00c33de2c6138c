// Conditions on the calendar, on chance and on how often an event has run.
#include "foundation/UDates.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UEventStates.h"
#include "script/conditions/UConditions.h"

namespace {

bool HasDateLength(const TCall& call) {
    return call.Count() == 0 || CountOf(call.Text(0)) == DateLength;
}

void FixedDate(TCall& call) {
    call.Check(call.Count() == 1, {"=> CheckFixedDate command, need to have a date as argument"});
    call.Check(HasDateLength(call),
               {"=> CheckFixedDate command, Erroneous format for date, the format must have 10 chars."});
    if (call.Failed()) return;
    const std::string date = NormalizeDate(call.Text(0));
    const int turn = DateToTurn(date);
    call.Require(turn == call.Engine.ScriptTurn);
    call.Report({"Fixed date evaluated:", date, "converted to turn ", turn, "current turn", GameSim->CurrentTurn,
                 call.Satisfied()});
}

/// The turns of "STEP 90", which counts in days.
int StepInTurns(std::string_view step) {
    const std::size_t word = step.find("STEP");
    const std::string_view days = SubText(step, word == step.npos ? 5 : static_cast<int>(word) + 6);
    return ReadNumber(days) / std::max(1, DaysPerTurn);
}

void MinDate(TCall& call) {
    call.Check(call.Count() == 1 || call.Count() == 2, {"=> CheckMinDate command, need to have a date as argument"});
    call.Check(HasDateLength(call),
               {"=> CheckMinDate command, Erroneous format for date, the format must have 10 chars."});
    call.Check(call.Count() < 2 || ContainsText(call.Text(1), "STEP"),
               {"=> CheckMinDate command, The second parameter must be STEP x, where x is an offset in days"});
    if (call.Failed()) return;
    const std::string date = NormalizeDate(call.Text(0));
    const int turn = DateToTurn(date), step = StepInTurns(call.Text(1));
    call.Require(call.Engine.ScriptTurn >= turn && (GameSim->CurrentTurn - turn) % std::max(1, step) == 0);
    call.Report({"Min date evaluated:", date, "converted to turn ", turn, "current turn", GameSim->CurrentTurn,
                 step != 0 ? Concat("OffSet : ", step) : "", call.Satisfied()});
}

void MaxDate(TCall& call) {
    call.Check(call.Count() == 1, {"=> CheckMaxDate command, need to have a date as argument"});
    call.Check(HasDateLength(call),
               {"=> CheckMaxDate command, Erroneous format for date, need yyyy.mm.dd or dd/mm/yyyy"});
    if (call.Failed()) return;
    const std::string date = NormalizeDate(call.Text(0));
    const int turn = DateToTurn(date);
    call.Require(call.Engine.ScriptTurn <= turn);
    call.Report({"Max date evaluated:", date, "converted to turn ", turn, "current turn", GameSim->CurrentTurn,
                 call.Satisfied()});
}

void TurnIndex(TCall& call) {
    const int index = TurnInYear(GameSim->CurrentTurn);
    for (std::string_view param : call.All())
        if (ReadNumber(param) == index)
            return call.Report({"TurnIndex:", "Testing", Concat(param, ' '), "vs current turn index:", index, true});
    call.Require(false);
    call.Report({"TurnIndex:", "Testing", "", "vs current turn index:", index, false});
}

void Probability(TCall& call) {
    call.Check(call.Count() == 1 || call.Count() == 3,
               {"=> Probability command, need to have a % as argument: Probability [;esvIntVar(x)] [;VarCoeff]"});
    if (call.Count() == 0) return;
    std::int64_t chance = call.Int(0);
    if (call.Count() == 3) {
        const std::string_view variable = call.Text(1);
        if (!call.Check(TScriptEngine::IsExposedVar(variable),
                        {"=> Probability command, unknown exposed var", variable}))
            return;
        chance += std::int64_t{call.Engine.GetExposedVar(variable)} * call.Int(2);
    }
    const int roll = Dice(100);
    call.Require(roll <= chance);
    call.Report({"Probability evaluated:", "Probability", chance, "rolled", roll, call.Satisfied()});
}

const char* RelationText(std::string_view comparator) {
    return comparator == "="    ? "equal to"
           : comparator == "<=" ? "at most equal to"
           : comparator == ">=" ? "at least equal to"
           : comparator == "<"  ? "strictly inferior to"
                                : "strictly superior to";
}

void EvalEvent(TCall& call) {
    if (!call.Check(call.Count() == 3, {"=> EvalEvent command, need to have 3 parameters: Name of Event, Operator (=, "
                                        ">=, <=) and number of occurences"}))
        return;
    const TEventState* state = GameSim->EventStates->FindByName(call.Text(0));
    if (!state) {
        call.Require(false);
        return call.Report(
            {"EvalEvent evaluated:", call.Text(0), "is unknown (or not referenced yet), Conditions set to False"});
    }
    const std::string_view comparator = call.Text(1);
    const auto holds = Compare(state->Occurences, comparator, call.Int(2));
    if (!holds) return;
    call.Require(*holds);
    call.Report({"EvalEvent evaluated:", "Checking", state->Name, state->Occurences, RelationText(comparator),
                 call.Int(2), call.Satisfied()});
}

constexpr TKeyword Keywords[] = {
    {"FixedDate", InConditions, FixedDate},     {"MinDate", InConditions, MinDate},
    {"MaxDate", InConditions, MaxDate},         {"TurnIndex", InConditions, TurnIndex},
    {"Probability", InConditions, Probability}, {"EvalEvent", InConditions, EvalEvent},
};

} // namespace

std::span<const TKeyword> TestTimeKeywords() {
    return Keywords;
}
