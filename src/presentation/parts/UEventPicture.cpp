// Choosing pictures for pages.
#include "presentation/parts/UEventPicture.h"

#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"

std::string GetEventPicture(int period) {
    static std::string picture;
    static int calls = 0;
    if (calls == 0 || calls >= period) {
        calls = 0;
        Lines found = FindFiles(JoinPath(JoinPath(GraphicsFolder, "Events"), "evt_*.*"), Recurse::Yes);
        if (found.empty()) found = FindFiles(JoinPath(GraphicsFolder, "Event-*.*"), Recurse::Yes);
        std::erase_if(found,
                      [](const std::string& file) { return ContainsStr(file, "@"); }); // the same, painted larger
        if (!found.empty()) picture = ExtractFileName(found[ShowDice(CountOf(found)) - 1]);
    }
    ++calls;
    return picture;
}

std::string GetWidePicture(std::string_view name, std::string_view otherwise) {
    const std::string wide = Concat(name, "_Wide.png");
    return Display().ImageSize(wide) ? wide : std::string(otherwise);
}

std::string GetTitleVeil(int left, std::string_view title) {
    constexpr int shortest = 220, longest = 940, step = 40, fading = 130; // as they are painted
    const int end = left + TextWidthByFont(title, Font::Grand) + fading;
    int width = shortest;
    while (width < end && width < longest) width += step;
    return Concat("TitleVeil_", width, ".png");
}

std::string GetLandscapeOfCard(std::string_view card) {
    return GetWidePicture(card.substr(0, card.rfind('_')), "Scenario_Wide.png");
}
