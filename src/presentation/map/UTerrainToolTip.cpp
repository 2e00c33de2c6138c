// What the ground of a region means for marches and battles in its present weather.
#include "commands/USelection.h"
#include "drawing/UPalette.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/map/UTipText.h"
#include "settings/UInterfaceSettings.h"
#include "world/weather/UWeather.h"

#include <cmath>

namespace {

const std::string EmptyLine = " ";

struct TGround {
    const TTerrainDef& Terrain;
    int Weather;

    explicit TGround(int region)
        : Terrain(*RegionDefs.GetTerrainDef(region)), Weather(GameSim->Weather->GetWeather(region)) {}

    std::string Heading(std::string_view key) const { return InColor(GetLocalString(key), Terrain.Color); }
};

std::string Graded(int percent) {
    return inoUseNewWindowsCW ? InColor(std::to_string(percent), percent < 100 ? InkWarningColor : colGreen)
                              : AsNumber(percent);
}

/// How many elements that take so much room fit into the width.
int CountFitting(int width, double frontage) {
    return frontage > 0 ? int(std::nearbyint(std::max(width, 1) / frontage)) : 0;
}

} // namespace

void AddTerrainToolTipLines(Lines& lines, int region) {
    const TGround ground(region);
    const TTerrainDef& terrain = ground.Terrain;
    const int weather = ground.Weather;

    lines.push_back(ground.Heading("strStandardMoveCost"));
    constexpr std::string_view classes[] = {"strPassNimble", "strPassAverage", "strPassPoor"};
    for (int kind = Passability::Nimble; kind <= Passability::Poor; ++kind) {
        const int days = terrain.GetDayCostForKind(weather, kind);
        lines.push_back(Concat(ground.Heading(classes[kind]), " ",
                               days >= Impassable ? GetLocalString("strNoPassage")
                                                  : Concat(days, " ", days < 2 ? strDay : strDays)));
    }

    lines.insert(lines.end(), {EmptyLine, ground.Heading("strOffDefness")});
    constexpr struct {
        std::string_view Name;
        int SubType;
    } arms[] = {{"strIrregularType", 1}, {"strRegularType", 0}, {"strCavalryType", 3}, {"strArtilleryType", 4}};
    for (const auto& [name, subType] : arms)
        lines.push_back(Concat(ground.Heading(name), " O: ", Graded(terrain.GetATKRating(weather, subType)),
                               "% - D: ", Graded(terrain.GetDEFRating(weather, subType)), "%"));

    lines.insert(lines.end(), {EmptyLine,
                               Concat(ground.Heading("strMaxRange"), " ", AsNumber(terrain.GetMaxRange(weather)), " - ",
                                      ground.Heading("strRangeMod"), " ", AsNumber(terrain.GetRangeMod(weather))),
                               EmptyLine, ground.Heading("strFrontageWidth")});
    const auto addWidths = [&](std::string_view key, int attacker, int defender) {
        lines.push_back(Concat(ground.Heading(key), " O: ", AsNumber(attacker), " - D: ", AsNumber(defender)));
    };
    addWidths("strFrontLineElt", terrain.GetCombatQuotaCost(weather), terrain.GetCombatQuota(weather));
    addWidths("strFrontSupportElt", terrain.GetSupportQuotaCost(weather), terrain.GetSupportQuota(weather));
}

void AddFrontageLines(Lines& lines, const TGroup& group, int region) {
    const TGround ground(region);
    const TTerrainDef& terrain = ground.Terrain;
    const int weather = ground.Weather;
    const bool attacks = group.Posture == Posture::Offensive;
    lines.insert(lines.end(), {EmptyLine, ground.Heading("strAvgFrontageNum")});
    const auto addCount = [&](std::string_view key, int width, TroopRole role) {
        lines.push_back(Concat(ground.Heading(key), ": ",
                               AsNumber(CountFitting(width, group.GetAverageLocalDayCost(role, terrain.UID)))));
    };
    addCount("strFrontLineElt", attacks ? terrain.GetCombatQuotaCost(weather) : terrain.GetCombatQuota(weather),
             TroopRole::NonSupport);
    addCount("strFrontSupportElt", attacks ? terrain.GetSupportQuotaCost(weather) : terrain.GetSupportQuota(weather),
             TroopRole::Support);
    lines.push_back(EmptyLine);
}
