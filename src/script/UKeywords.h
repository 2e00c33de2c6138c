// The vocabulary of the scripts, and the frame in which the handler of a keyword works.
//
// A new keyword is one short function and one row in the table at the end of its topic's file:
//
//     void SetLamp(TCall& call) {
//         call.NeedCount(1, "SetLamp");
//         call.NeedRegion("SetLamp");
//         if (call.Failed()) return;
//         ...
//         call.Report({"SetLamp", call.Region().GetName(), call.Int(0)});
//     }
//     constexpr TKeyword Keywords[] = {{"SetLamp", InActions, SetLamp}};
#pragma once

#include "script/UScriptEngine.h"

#include <optional>

class TCall;

/// A word, or a misspelt alias, in the place of a number. It ends its line.
struct TNoNumber {
    std::string Text;
};

/// What the report says of a parameter that its keyword has no use for.
inline constexpr std::string_view PassedOver = "has no use for";

/// Where a keyword runs; anywhere else it is passed over in silence.
enum Where {
    Nowhere = 0,
    InConditions = 1,
    InActions = 2,
    InBoth = InConditions | InActions,
    InEvent = 4, ///< whatever its section and state
    Anywhere = 8,
};

struct TKeyword {
    const char* Name;
    Where Runs;
    void (*Handle)(TCall&);
};

/// The decimal number in a script's line, which may have a "+"; the fallback for any other text.
int ReadNumber(std::string_view text, int fallback = 0);

/// What stands behind the keyword of a line, cut at every ";" and "|". The blanks beside them don't count, but a
/// parameter that is all blanks keeps them, and so its place in a list.
std::vector<std::string_view> ParametersOf(std::string_view value);

/// The first word of a line; empty for a comment, and for a line that says nothing.
std::string_view KeywordOf(std::string_view line);
/// In any letter case; nothing for an unknown word.
const TKeyword* FindKeyword(std::string_view name);
std::vector<const TKeyword*> AllKeywords();

/// A parameter of several words, such as "Best 2": the option's name and its values.
class TOption {
public:
    explicit TOption(std::string_view text = {});

    explicit operator bool() const { return !Text.empty(); }
    /// Value 0 is the word after the name. Empty, or the fallback, past the end.
    std::string_view Word(int index) const { return IsIndexOf(index, Values) ? Values[index] : std::string_view(); }
    int Int(int index) const;
    int Int(int index, int fallback) const;

    std::string_view Text; ///< the whole parameter
    std::vector<std::string_view> Values;
};

/// The comparison that "<", "<=", "=", ">=" or ">" names, exactly so written; nothing for any other text.
std::optional<bool> Compare(double left, std::string_view comparator, double right);

/// One line of a script, as its handler sees it.
class TCall {
public:
    /// The call points into the value.
    TCall(TScriptEngine& engine, std::string_view keyword, std::string_view value);

    TScriptEngine& Engine;
    std::string_view Keyword; ///< as the table spells it
    int Errors = 0;           ///< what the line adds to the script's total

    // --- Parameters, counted from 0. One that is not there is an empty text.
    int Count() const { return CountOf(Params); }
    std::string_view Text(int index) const {
        return IsIndexOf(index, Params) ? Seen(Params[index]) : std::string_view();
    }
    /// None is empty.
    const std::vector<std::string_view>& All() const;
    void DropFirst() { Params.erase(Params.begin()); }
    void Replace(int count, std::string_view each) { Params.assign(count, each); }
    /// Nothing and "NULL" read as 0. Any other text throws TNoNumber.
    int Int(int index) const;
    /// A word reads as the fallback, which the handler checks.
    int Int(int index, int fallback) const;
    /// NotANumber unless it is an integer.
    int StrictInt(int index) const;
    /// The variable's value where it names one, else as Int.
    int IntOrVar(int index) const;
    /// Only the exact text "1" is yes.
    bool Flag(int index) const { return Text(index) == "1"; }
    /// The turn of a date, which may be written with the day first.
    int Turn(int index) const;
    /// The first parameter that holds the word anywhere, in any letter case.
    TOption FindOption(std::string_view word) const;
    bool Has(std::string_view word) const;
    /// All of them, each followed by "|".
    std::string PackedParams() const;

    // --- The report
    void Report(LogValues values) { Engine.AddReportLine(values); }
    /// A line that counts as an error; nearly always its text begins with "=> ".
    void Error(LogValues values);
    bool Failed() const { return Errors > 0; }

    // --- Checks. Each is true when it holds and else writes an error line, so several can fail on one line.
    bool Check(bool holds, LogValues error);
    /// "=> <name> command, erroneous number of params" and the number found.
    bool NeedCount(int count, std::string_view name) { return NeedCount(count, count, name); }
    bool NeedCount(int least, int most, std::string_view name);
    /// The same line, continued by ", Syntax is: <syntax>", and the number found.
    bool NeedSyntax(int least, int most, std::string_view name, std::string_view syntax);
    /// "=> <name> command, no faction selected"
    bool NeedFaction(std::string_view name);
    /// "=> <name> command, no region selected"
    bool NeedRegion(std::string_view name);

    // --- The selection, after its check; a missing one throws.
    TFaction& Faction() const;
    TRegion& Region() const;

    // --- Conditions
    /// Fails the event unless it holds.
    void Require(bool holds);
    /// "True" or "False", with which a condition's report line ends.
    bool Satisfied() const { return Engine.Event.State == CondState::Satisfied; }

    // --- For tools that look for slips
    /// Whether the report has a warning for each parameter that the keyword has not looked at.
    static inline bool ReportsPassedOver = false;
    void ReportPassedOver();

private:
    std::string_view Seen(std::string_view param) const {
        if (ReportsPassedOver) SeenParams.push_back(param.data());
        return param;
    }

    std::vector<std::string_view> Params;
    mutable std::vector<const char*> SeenParams;
};
