// Choosing the views of land and weather.
#include "presentation/panels/ULandPictures.h"

std::string GetLandscapePicture(int region, int weather) {
    constexpr int kindsOfWeather = 5;
    const TTerrainDef* terrain = region == NoUID ? nullptr : RegionDefs.GetTerrainDef(region);
    return terrain ? terrain->GetText(weather >= 0 && weather < kindsOfWeather ? weather : 0) : "water_fall.bmp";
}

std::string GetWeatherPicture(int weather) {
    constexpr std::string_view names[] = {"fair", "mud", "snow", "frozen", "blizzard"};
    return Concat("weather_", names[IsIndexOf(weather, names) ? weather : 0], ".png");
}
