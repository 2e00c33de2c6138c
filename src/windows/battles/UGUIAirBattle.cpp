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

constexpr int CardWidth = 104, CardHeight = 96, Rim = 2; ///< the rim has the colour of the nation

/// Of the column that has the most.
int CountMostPlanes(const TComplexReport& report) {
    std::size_t most = 0;
    for (const TMoment& moment : Moments)
        most = std::max({most, (report.Side1.*moment.Planes).size(), (report.Side2.*moment.Planes).size()});
    return int(most);
}

std::string TellOutcome(const TComplexReport& report) {
    const bool weFlyOn = !report.Side1.EndPlanes.empty(), theyFlyOn = !report.Side2.EndPlanes.empty();
    return GetLocalString(weFlyOn     ? theyFlyOn ? "strGUIab_AllFlewOn" : "strGUIab_WeFlewOn"
                          : theyFlyOn ? "strGUIab_TheyFlewOn"
                                      : "strGUIab_NobodyFlewOn");
}

std::string DescribePlane(const TCRSUInfo& plane, std::string_view text) {
    return FormatLocal(GetLocalString(text), {plane.Name, plane.Hits, plane.Cohesion, plane.ExperienceLevel});
}

const TGameEvent* FindMessage() {
    const TGameEvent* message = Screen.Selection.Message;
    const bool isOfAir =
        message && message->SubType >= MessageType::AirMissionReco && message->SubType <= MessageType::AirCounterOther;
    return isOfAir ? message : nullptr;
}

} // namespace

const TGUIAirBattle::TArrangement TGUIAirBattle::Arrangements[] = {{1, 1, 100, 8}, {2, 2, 100, 8}, {3, 3, 76, 4},
                                                                   {8, 4, 58, 2},  {10, 5, 46, 2}, {30, 8, 29, 1}};

const TGUIAirBattle::TArrangement& TGUIAirBattle::Arrange(int mostPlanes) {
    for (const TArrangement& row : Arrangements)
        if (mostPlanes <= row.Most) return row;
    return std::end(Arrangements)[-1];
}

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
    const int most = CountMostPlanes(report);
    if (Find("lbOutcome", Missing::Ignore)) SetText("lbOutcome", most > 0 ? TellOutcome(report) : "");
    // What no plane of either side came to is left out.
    const auto isTold = [&](const TMoment& moment) {
        return !(report.Side1.*moment.Planes).empty() || !(report.Side2.*moment.Planes).empty();
    };
    for (const auto& [side, planes] : {std::pair{"Side1", &report.Side1}, std::pair{"Side2", &report.Side2}}) {
        FillNation(side, *planes);
        for (const TMoment& moment : Moments) {
            const std::string column = Concat(side, moment.Name);
            SetVisible(Concat("lb", moment.Name, side, "Title"), isTold(moment));
            SetVisible(Concat("lbNone", column), isTold(moment) && (planes->*moment.Planes).empty());
            FillPlanes(column, planes->*moment.Planes, moment.Hint, Arrange(most));
        }
    }
}

/// The flag, and what the battle has cost.
void TGUIAirBattle::FillNation(std::string_view side, const TComplexReport::TSide& report) const {
    const int planes = CountOf(report.StartPlanes), survivors = CountOf(report.InsertPlanes);
    const TFactionDef* nation = planes > 0 ? FactionDefs.Get(report.StartPlanes.front().FactionDefUID) : nullptr;
    SetImage(Concat("img", side, "Flag"), nation ? nation->LeftFlagImg : std::string(NoPicture));
    SetText(Concat("lb", side, "Nation"), nation ? nation->Name : "");
    SetText(Concat("lb", side, "Losses"), nation
                                              ? FormatLocal(GetLocalString("strGUIab_Losses"),
                                                            {planes - survivors, survivors - CountOf(report.EndPlanes)})
                                              : "");
}

void TGUIAirBattle::FillPlanes(std::string_view column, const std::vector<TCRSUInfo>& planes, std::string_view hint,
                               const TArrangement& places) const {
    const int width = CardWidth * places.Percent / 100 + places.Gap,
              height = CardHeight * places.Percent / 100 + places.Gap;
    const auto* corner = Find<TZekImage>(Concat("imgBack", column, 1));
    for (int place = 1; corner && Find(Concat("img", column, place), Missing::Ignore); ++place) {
        const TCRSUInfo* plane = place <= CountOf(planes) ? &planes[place - 1] : nullptr;
        const int index = place - 1;
        FillPlane(column, place, plane, hint, places,
                  {corner->Left + index % places.InRow * width, corner->Top + index / places.InRow * height});
    }
    const bool isAlone = places.Most == 1 && !planes.empty();
    SetText(Concat("lbState", column), isAlone ? DescribePlane(planes.front(), hint) : "");
}

void TGUIAirBattle::FillPlane(std::string_view column, int place, const TCRSUInfo* plane, std::string_view hint,
                              const TArrangement& places, TPoint corner) const {
    const int percent = places.Percent;
    auto* back = Find<TZekImage>(Concat("imgBack", column, place));
    auto* image = Find<TZekImage>(Concat("img", column, place));
    const TModel* model = plane ? Models.TryGet(plane->ModelUID) : nullptr;
    if (auto* name = Find<TZekLabel>(Concat("lbName", column, place), Missing::Ignore)) {
        name->SetCaption(model && places.Most == 2 ? plane->Name : "");
        name->Left = corner.X + (CardWidth - name->DesignWidth) / 2; // it is wider than the card
    }
    if (!back || !image) return;
    Clear(*back);
    Clear(*image);
    if (!model) return;
    back->SetImage("AirPlane_Back.png");
    back->Color = FactionDefs.Get(plane->FactionDefUID)->Color;
    back->ImageUID = NoUID; // the mouse sees the plane
    image->SetImage(Concat("Unit", model->GetPortraitSuffix()));
    image->SetHint(DescribePlane(*plane, hint));

    back->Left = corner.X;
    back->Top = corner.Y;
    image->Left = corner.X + Rim * percent / 100;
    image->Top = corner.Y + Rim * percent / 100;
    // Only the parts of the window's own thing can be reduced; the back comes first there, by its name.
    back->LevelOffset = image->LevelOffset = 0;
    back->ScalePercent = image->ScalePercent = percent;
}
