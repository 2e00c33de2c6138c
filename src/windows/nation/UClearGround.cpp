// Looking for room round the place where a mark belongs.
#include "windows/nation/UClearGround.h"

#include "drawing/UMediaLibrarian.h"
#include "gui/UClearPlace.h"

#include <algorithm>

namespace {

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

bool DoCornersPass(const TRect& place, int margin, const std::function<bool(TPoint corner)>& test) {
    for (const int x : {place.Left - margin, place.Right + margin})
        for (const int y : {place.Top - margin, place.Bottom + margin})
            if (!test({x, y})) return false;
    return true;
}

TClearGround::TClearGround(std::string names, TPoint size) : Names(std::move(names)), Size(size) {}

bool TClearGround::IsTaken(const TRect& place, int besideNames) const {
    constexpr int frame = 8; // painted round the map
    if (place.Left < frame || place.Top < frame || place.Right > Size.X - frame || place.Bottom > Size.Y - frame)
        return true;
    if (std::ranges::any_of(Marks, [&](const TRect& mark) { return DoMeet(mark, place); })) return true;
    constexpr int step = 3; // less than the height of a letter
    const int right = std::min(place.Right + besideNames, Size.X),
              bottom = std::min(place.Bottom + besideNames, Size.Y);
    for (int y = std::max(place.Top - besideNames, 0); y < bottom; y += step)
        for (int x = std::max(place.Left - besideNames, 0); x < right; x += step)
            if (!Media->IsTransparentAt(Names, x, y, 0, 0)) return true;
    return false;
}

TPoint TClearGround::Settle(const std::string& picture, TPoint wanted, std::initializer_list<TTest> tests) {
    static const std::vector<TPoint> shifts = ListShifts();
    if (!Media) return wanted;
    const TRect ink = Media->GetInk(picture);
    const auto placeAt = [&](TPoint at) {
        return TRect{at.X + ink.Left, at.Y + ink.Top, at.X + ink.Right, at.Y + ink.Bottom};
    };
    const auto isClear = [&](TPoint shift, int besideNames, const TTest& isGood) {
        const TRect place = placeAt({wanted.X + shift.X, wanted.Y + shift.Y});
        return isGood(place) && !IsTaken(place, besideNames);
    };
    const auto find = [&] {
        constexpr int airy = 4, close = 0;
        for (const TTest& isGood : tests)
            for (const int besideNames : {airy, close})
                if (const auto shift =
                        std::ranges::find_if(shifts, [&](TPoint by) { return isClear(by, besideNames, isGood); });
                    shift != shifts.end())
                    return TPoint{wanted.X + shift->X, wanted.Y + shift->Y};
        return wanted;
    };
    const TPoint found = find();
    Marks.push_back(placeAt(found));
    return found;
}
