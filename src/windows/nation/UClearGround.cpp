// Looking for room round the place where a mark belongs.
#include "windows/nation/UClearGround.h"

#include "drawing/UMediaLibrarian.h"
#include "gui/UClearPlace.h"

#include <algorithm>

namespace {

/// The part of a mark's picture that can be seen. Such pictures are as high as they are wide.
TRect FindInk(const std::string& picture) {
    const int width = Media->GetImageWidth(picture), height = Media->GetImageHeight(picture);
    int margin = 0;
    while (margin < width / 2 && Media->IsTransparentAt(picture, margin, height / 2, 0, 0)) ++margin;
    return {margin, margin, width - margin, height - margin};
}

/// The nearest first.
std::vector<TPoint> ListShifts() {
    constexpr int reach = 48, step = 2;
    std::vector<TPoint> shifts;
    for (int x = -reach; x <= reach; x += step)
        for (int y = -reach; y <= reach; y += step) shifts.push_back({x, y});
    std::ranges::stable_sort(shifts, {}, [](TPoint shift) { return shift.X * shift.X + shift.Y * shift.Y; });
    return shifts;
}

} // namespace

TClearGround::TClearGround(std::string names, TPoint size) : Names(std::move(names)), Size(size) {}

bool TClearGround::IsTaken(const TRect& place, int besideNames) const {
    if (std::ranges::any_of(Marks, [&](const TRect& mark) { return DoMeet(mark, place); })) return true;
    constexpr int step = 3; // less than the height of a letter
    const int right = std::min(place.Right + besideNames, Size.X),
              bottom = std::min(place.Bottom + besideNames, Size.Y);
    for (int y = std::max(place.Top - besideNames, 0); y < bottom; y += step)
        for (int x = std::max(place.Left - besideNames, 0); x < right; x += step)
            if (!Media->IsTransparentAt(Names, x, y, 0, 0)) return true;
    return false;
}

TPoint TClearGround::Settle(const std::string& picture, TPoint wanted, const TTest& isAllowed, const TTest& mayDo) {
    static const std::vector<TPoint> shifts = ListShifts();
    if (!Media) return wanted;
    const TRect ink = FindInk(picture);
    const auto placeAt = [&](TPoint at) {
        return TRect{at.X + ink.Left, at.Y + ink.Top, at.X + ink.Right, at.Y + ink.Bottom};
    };
    const auto isClear = [&](TPoint shift, int besideNames, const TTest& isGood) {
        const TRect place = placeAt({wanted.X + shift.X, wanted.Y + shift.Y});
        return isGood({(place.Left + place.Right) / 2, (place.Top + place.Bottom) / 2}) && !IsTaken(place, besideNames);
    };
    TPoint found = wanted;
    struct TTry {
        int BesideNames;
        const TTest& IsGood;
    };
    for (const TTry& each : {TTry{4, isAllowed}, TTry{0, isAllowed}, TTry{0, mayDo}}) {
        if (!each.IsGood) continue;
        const auto shift =
            std::ranges::find_if(shifts, [&](TPoint by) { return isClear(by, each.BesideNames, each.IsGood); });
        if (shift == shifts.end()) continue;
        found = {wanted.X + shift->X, wanted.Y + shift->Y};
        break;
    }
    Marks.push_back(placeAt(found));
    return found;
}
