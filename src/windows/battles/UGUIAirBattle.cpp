// Reading the report of an air battle, plane by plane.
#include "windows/battles/UGUIAirBattle.h"

#include "commands/UScreen.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UModel.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UFactionDef.h"
#include "world/map/URegionDefs.h"

namespace {

/// A moment of the battle, with the titles of its two sides.
struct TMoment {
    std::string_view Name, OwnTitle, EnemyTitle, Hint;
    std::vector<TCRSUInfo> TComplexReport::TSide::* Planes;
};
constexpr TMoment Moments[] = {
    {"Start", "strGUIab_InitialOwn", "strGUIab_InitialOpp", "strGUIab_HintStartPlane",
     &TComplexReport::TSide::StartPlanes},
    {"Insert", "strGUIab_FinalOwn", "strGUIab_FinalOpp", "strGUIab_HintEndPlane", &TComplexReport::TSide::InsertPlanes},
    {"End", "strGUIab_NonAbortOwn", "strGUIab_NonAbortOpp", "strGUIab_HintEndPlane", &TComplexReport::TSide::EndPlanes},
};

const TGameEvent* FindMessage() {
    const TGameEvent* message = Screen.Selection.Message;
    const bool isOfAir =
        message && message->SubType >= MessageType::AirMissionReco && message->SubType <= MessageType::AirCounterOther;
    return isOfAir ? message : nullptr;
}

} // namespace

void TGUIAirBattle::Init() {
    if (auto* picture = Find<TZekGraphicButton>("btDynEventReport")) picture->SetAllImages("CbtEvtAirBattle.png");
    for (const TMoment& moment : Moments) {
        SetText(Concat("lb", moment.Name, "Side1Title"), GetLocalString(moment.OwnTitle));
        SetText(Concat("lb", moment.Name, "Side2Title"), GetLocalString(moment.EnemyTitle));
    }
}

void TGUIAirBattle::Fill() {
    const TGameEvent* message = FindMessage();
    TComplexReport report;
    if (message) report.Parse(message->Detail);
    const int region = report.Integers[ReportInt::RegionUID];
    SetText("lbAirBattleTitle",
            message && RegionDefs.IsRegion(region)
                ? FormatLocal(GetLocalString("strGUIab_AirBattleTitle"), {RegionDefs.Get(region)->Name, message->Day})
                : "");
    for (const TMoment& moment : Moments) {
        FillPlanes(Concat("Side1", moment.Name), report.Side1.*moment.Planes, moment.Hint);
        FillPlanes(Concat("Side2", moment.Name), report.Side2.*moment.Planes, moment.Hint);
    }
}

void TGUIAirBattle::FillPlanes(std::string_view column, const std::vector<TCRSUInfo>& planes,
                               std::string_view hint) const {
    for (int place = 1;; ++place) {
        auto* back = Find<TZekImage>(Concat("imgBack", column, place), Missing::Ignore);
        auto* image = Find<TZekImage>(Concat("img", column, place), Missing::Ignore);
        if (!back || !image) return;
        Clear(*back);
        Clear(*image);
        if (place > CountOf(planes)) continue;
        const TCRSUInfo& plane = planes[place - 1];
        const TModel* model = Models.TryGet(plane.ModelUID);
        if (!model) continue;
        back->SetImage("symbol_Back26x15.png");
        back->Color = FactionDefs.Get(plane.FactionDefUID)->Color;
        image->SetImage(model->ImageID);
        image->SetHint(
            FormatLocal(GetLocalString(hint), {plane.Name, plane.Hits, plane.Cohesion, plane.ExperienceLevel}));
    }
}
