// Tables of actions that run one after the other in one event, each with what it must bring about.
#pragma once

#include "Scripts.h"
#include "factions/UFaction.h"
#include "foundation/files/UFileParser.h"
#include "world/views/URegion.h"

#include <functional>

struct TStep {
    std::string Line;
    std::function<void()> Check = {};
    std::string Says = {}; ///< a part of its report
    int Errors = 0;
};

#define GIVES(value, ...) [&] { EXPECT_EQ(value, (__VA_ARGS__)); }

inline TStep Refused(std::string line, std::string says, int errors = 1) {
    return {line, {}, says, errors};
}

/// The settled nations, with Caldrevin and Millbend selected. A test may change the selection between its tables.
class Steps : public World {
protected:
    Steps() {
        SettleNations();
        Select("CDV", "Millbend");
    }

    static void Select(std::string_view tag, std::string_view region) {
        Engine().CurFaction = &Nation(tag);
        Engine().SetCurRegion(Nation(tag).Regions->Fetch(Rgn(region)));
    }

    static void Take(std::initializer_list<TStep> steps) {
        Engine().Event = {};
        Engine().Event.Name = "Test";
        Engine().Event.InActions = true;
        for (const TStep& step : steps) {
            SCOPED_TRACE(step.Line);
            std::string line = ReplaceEach(step.Line, ";", "; "); // as the manual writes them
            TFileParser::ParseLine(line);
            Engine().Report.clear();
            const int errors = Engine().ExecuteLine(TFileParser::KeyOfLine(line), TFileParser::ValueOfLine(line));
            EXPECT_EQ(errors, step.Errors) << ReportText();
            EXPECT_TRUE(step.Says.empty() || ContainsStr(ReportText(), step.Says)) << ReportText();
            if (step.Check) step.Check();
        }
        Engine().Event = {};
    }

    TFaction& Us = Nation("CDV");
    TFaction& Them = Nation("MRV");
    const int Millbend = Rgn("Millbend");
};
