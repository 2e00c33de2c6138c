// Choosing the views of land and weather.
#include "presentation/classic/ULandPictures.h"

#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"

std::string GetLandscapePicture(int region, int weather) {
    constexpr int kindsOfWeather = 5;
    const TTerrainDef* terrain = region == NoUID ? nullptr : RegionDefs.GetTerrainDef(region);
    return terrain ? terrain->GetText(weather >= 0 && weather < kindsOfWeather ? weather : 0) : "water_fall.bmp";
}

std::string GetWeatherPicture(int weather) {
    constexpr std::string_view names[] = {"fair", "mud", "snow", "frozen", "blizzard"};
    return Concat("weather_", names[IsIndexOf(weather, names) ? weather : 0], ".png");
}

void AddLandName(const TPanelView& panel, TPoint at, std::string_view name, std::string_view fontID) {
    constexpr int margin = 4, height = 18;
    constexpr TColor slip = LimitAlpha(PaperColor, 215);
    panel.Thing.AddRectangle(at.X - margin, at.Y, TextWidthByFont(name, fontID) + 2 * margin, height, colTransparent,
                             slip);
    panel.AddText(name, fontID, at, InkColor);
}
