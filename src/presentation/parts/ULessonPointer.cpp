// Where a lesson of the tutorial points.
#include "presentation/parts/ULessonPointer.h"

#include "commands/UMapForces.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "world/map/URegionDefs.h"

std::optional<TLessonPointer> ReadLessonPointer(const std::string& text) {
    const Lines words = SplitToList(text, ' ');
    if (words.size() < 3) return std::nullopt;
    TLessonPointer pointer{words[0], StrToIntDef(words[1], 0), StrToIntDef(words[2], 0)};
    if (words.size() > 3 && SameText(words[3], "MAP")) {
        pointer.OnMap = {pointer.X, pointer.Y};
        // The arrow keeps its size: on a smaller map it stands a little further off.
        const TPoint inView = RenderInfos.GetPlaceInView(*pointer.OnMap);
        pointer.X = inView.X + RenderInfos.Zoom - 100;
        pointer.Y = inView.Y + RenderInfos.Zoom - 100;
    } else {
        if (pointer.X < 0) pointer.X += RenderInfos.ScreenWidth;
        if (pointer.Y < 0) pointer.Y += RenderInfos.ScreenHeight;
    }
    return pointer;
}

std::optional<TRect> FindPointedPlace(const std::string& pointer) {
    constexpr int around = 60;
    const auto read = ReadLessonPointer(pointer);
    if (!read) return std::nullopt;
    return TRect{read->X - around, read->Y - around, read->X + around, read->Y + around};
}

void ScrollToPointedPlace(const std::string& pointer, int panelHeight) {
    const auto read = ReadLessonPointer(pointer);
    if (!read || !read->OnMap) return;
    const TPoint goal = *read->OnMap;
    if (RenderInfos.IsPointOutOfView(goal.X, goal.Y) || read->Y > RenderInfos.ScreenHeight - panelHeight)
        Display().CentreMap(goal.X, goal.Y);
}

std::vector<TRect> FindNamedLands(const std::string& text) {
    std::vector<TRect> lands;
    for (const TRegionDef* region : RegionDefs) {
        if (region->Name.empty() || !ContainsStr(text, region->Name)) continue;
        const TPoint from = RenderInfos.GetPlaceInView({region->PolyMinX, region->PolyMinY}),
                     to = RenderInfos.GetPlaceInView({region->PolyMaxX, region->PolyMaxY});
        lands.push_back({from.X, from.Y, to.X, to.Y});
    }
    return lands;
}

std::optional<TRect> FindCounter(const TGroup& group) {
    constexpr int rim = 8, stars = 16, size = 72;
    const TPoint corner = GetGroupPlaces(group).Start;
    if (RenderInfos.IsPointOutOfView(corner.X, corner.Y) || IsGroupInside(group)) return std::nullopt;
    const TPoint from = RenderInfos.GetPlaceInView({corner.X - rim, corner.Y - stars}),
                 to = RenderInfos.GetPlaceInView({corner.X + size, corner.Y + size});
    return TRect{from.X, from.Y, to.X, to.Y};
}

std::vector<TRect> ListCounters() {
    std::vector<TRect> counters;
    for (const TGroup* group : GameSim->PlayerFaction->Groups)
        if (const auto counter = FindCounter(*group); counter && !Contains(counters, *counter))
            counters.push_back(*counter);
    return counters;
}
