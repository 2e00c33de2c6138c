// What holds for the whole table of keywords.
#include "Scripts.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "script/UKeywords.h"
#include "world/views/URegion.h"

#include <fstream>
#include <map>
#include <set>
#include <sstream>

namespace {

enum class Selected { Nothing, Faction, Everything };

/// `count` parameters: the first, as many in the middle as it takes, and the last.
std::string Params(int count, std::string_view first, std::string_view middle, std::string_view last) {
    std::string text;
    for (int index = 0; index < count; ++index)
        text += Concat(index == 0 ? first : index == count - 1 ? last : middle, ';');
    return text;
}

/// The "=>" lines of the report from that line on, each without its line number and followed by "\n".
std::string ErrorsFrom(int firstLine) {
    std::string errors;
    for (int index = firstLine; index < CountOf(Engine().Report); ++index) {
        const std::string_view line = Engine().Report[index];
        if (const auto mark = line.find("=>"); mark != line.npos) errors += Concat(line.substr(mark), '\n');
    }
    return errors;
}

/// The keywords are dealt out to several worlds, as what they are given here ruins one in time.
class Slips : public World, public testing::WithParamInterface<int> {
public:
    static constexpr int Worlds = 12;

protected:
    Slips() { SettleNations(); }

    static void TryAllSlips(const TKeyword& keyword, std::string_view section) {
        for (const int count : {0, 1, 2, 3, 4, 5, 6, 7, 8, 20}) {
            for (const Selected selected : {Selected::Nothing, Selected::Faction})
                Try(keyword, section, selected, Params(count, "1", "1", "1"));
            // Some sound parameters let the bad ones past the first checks.
            for (const char* bad : {"word", "9999", "2147483647", "-2147483647"})
                for (const std::string& params : std::set{Params(count, bad, bad, bad), Params(count, "1", bad, bad),
                                                          Params(count, "1", "1", bad), Params(count, "MRV", bad, bad)})
                    Try(keyword, section, Selected::Everything, params);
        }
    }

    /// Gives the line's errors.
    static std::string Try(const TKeyword& keyword, std::string_view section, Selected selected,
                           std::string_view params) {
        Engine().ExecuteLine("StartEvent", "Slip|999999|0|NULL|NULL|NULL|NULL");
        Engine().ExecuteLine(section, "");
        Select(selected);
        const int firstLine = CountOf(Engine().Report);
        int counted = 0;
        EXPECT_NO_THROW(counted = Engine().ExecuteLine(keyword.Name, params)) << keyword.Name << " = " << params;
        const std::string errors = ErrorsFrom(firstLine);
        EXPECT_TRUE(CountOf(Engine().Report) - firstLine >= counted || SilentKeywords.contains(keyword.Name))
            << "Fewer report lines than errors: " << keyword.Name << " = " << params;
        Engine().ExecuteLine("EndEvent", "");
        return errors;
    }

private:
    /// These count an error of which the report says nothing.
    static inline const std::set<std::string_view> SilentKeywords = {"ChangeLoyalty", "EvalRgnOwnerKind"};

    static void Select(Selected selected) {
        TScriptEngine& engine = Engine();
        engine.ResetCreation(ClearSelection::Yes);
        engine.CurFaction = selected == Selected::Nothing ? nullptr : &Nation("CDV");
        if (selected != Selected::Everything) return;

        const int home = Rgn("Millbend");
        engine.CurRegion = engine.CurFaction->Regions->Fetch(home);
        engine.RegionList = {home};
        for (TGroup* group : engine.CurFaction->Groups)
            if (!group->Killed && group->Units.Count() > 0 && group->GetUnit(0)->Elements.Count() > 0)
                engine.CurGroup = group;
        if (!engine.CurGroup) engine.CurGroup = &Raise("CDV", home, {"LineBrigade", "General"});
        engine.CurUnit = engine.CurGroup->GetUnit(0);
        engine.SubUnitList = engine.CurUnit->Elements.Snapshot();
        engine.CurSubUnit = engine.SubUnitList.front();
    }
};

} // namespace

TEST(Keywords, EachIsInTheTableOnceAndInTheManual) {
    std::ostringstream file;
    file << std::ifstream(SourceDir() / "docs/scripts.md").rdbuf();
    const std::string manual = file.str();

    std::map<Where, int> counts;
    for (const TKeyword* keyword : AllKeywords()) {
        ++counts[keyword->Runs];
        EXPECT_EQ(FindKeyword(UpperCase(keyword->Name)), keyword) << keyword->Name;
        EXPECT_EQ(keyword->Handle == nullptr, keyword->Runs == Nowhere) << keyword->Name;
        EXPECT_TRUE(ContainsStr(manual, Concat('`', keyword->Name, '`'))) << keyword->Name;
    }
    EXPECT_EQ(CountOf(AllKeywords()), 415 + 7);
    EXPECT_EQ(counts[Nowhere], 7);
    EXPECT_EQ(counts[Anywhere], 18);
    EXPECT_EQ(counts[InEvent], 3);
    EXPECT_EQ(counts[InConditions] + counts[InBoth], 92);
    EXPECT_EQ(counts[InActions] + counts[InBoth], 323);
}

TEST_P(Slips, NoKeywordStopsTheScriptOrSpoilsTheSavedGame) {
    // Complaints in the log are in order, but not an operation that was broken off.
    SetLogListener([](LogLevel, LogChannel, std::string_view line) {
        EXPECT_FALSE(ContainsStr(line, "Exception caught")) << line;
    });
    const auto keywords = AllKeywords();
    for (int index = GetParam(); index < CountOf(keywords); index += Worlds) {
        const TKeyword& keyword = *keywords[index];
        SCOPED_TRACE(keyword.Name);
        if (keyword.Runs != InActions) TryAllSlips(keyword, "Conditions");
        if (keyword.Runs != InConditions) TryAllSlips(keyword, "Actions");

        EXPECT_EQ(RunActions("RegInit = 1"), 0) << ReportText();
        EXPECT_TRUE(Engine().ActionsRun);
    }
    SaveAndLoad();
}

using ErrorLines = Slips;

TEST_F(ErrorLines, EachSlipHasItsOwnInTheOrderOfTheChecks) {
    using enum Selected;
    const std::string actorRange = ": Erroneous value for the Actor UID, the correct range is 5000 to 9999 and the "
                                   "parameter was: ",
                      aliasHint = " if you get a 0, then the alias can be incorrect.\n";
    const struct {
        const char *Keyword, *Params;
        Selected Selection;
        std::string Errors;
    } cases[] = {
        {"ActorEnabled", "5000", Faction, ""},
        {"ActorEnabled", "9999", Faction, ""},
        {"ActorEnabled", "4999", Faction, "=> ActorEnabled" + actorRange + "4999" + aliasHint},
        {"ActorEnabled", "", Nothing,
         "=> Actor Enabled, syntax is: ActorEnabled = GameActorUID [;SubType]\n=> ActorEnabled: No faction selected\n"},
        {"PayOption", "10000", Faction, "=> PayOption" + actorRange + "10000" + aliasHint},
        {"PayOption", "10000", Nothing, "=> PayOption: No faction selected\n"},
        {"SetTaxes", "1;1", Nothing, "=> SetTaxes, Specify a list of paired data: Tax alias (UID) and then value\n"},
        {"SetTaxes", "0;1;1", Nothing, "=> SetTaxes command, no faction selected\n"},
        {"EvalRgnOwned", "9999", Faction,
         "=> EvalRgnOwned: Param0 is not a known region (check if the alias is valid): 9999\n"},
        // These speak under another name than the one they were called by.
        {"ChgOption", "5000;1;1", Nothing, "=> ChangeOption: No faction selected\n"},
        {"SetCapital", "1;1", Nothing, "=> SetCapitals: No faction selected\n"},
        {"SetCapital", "9999;1", Faction, "=> SetCapitals: The Region UID is not valid.\n"},
        {"EvalBlockade", ">;1", Nothing, "=> EvalBlockadePerc: No faction selected\n"},
    };
    for (const auto& c : cases) {
        const TKeyword& keyword = *FindKeyword(c.Keyword);
        EXPECT_EQ(Try(keyword, keyword.Runs == InActions ? "Actions" : "Conditions", c.Selection, c.Params), c.Errors)
            << c.Keyword << " = " << c.Params;
    }
}

INSTANTIATE_TEST_SUITE_P(Keywords, Slips, testing::Range(0, Slips::Worlds));
