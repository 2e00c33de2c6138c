// Titles and stories of messages.
#include "presentation/parts/UEventPage.h"

#include "factions/messages/UGameEvent.h"
#include "factions/messages/UMessageTypes.h"
#include "forces/groups/ULostCommander.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "world/map/URegionDefs.h"

namespace {

bool TellsOfGeneral(const TGameEvent& message) {
    return message.Body == LostCommanderStory;
}

} // namespace

/// The news of a town is too long for it, and opens the text. Goals go by the names of their regions.
std::string GetPageTitle(const TGameEvent& message) {
    if (TellsOfGeneral(message)) return FormatLocal(GetLocalString("strForceLeaderless"), {message.Name2});
    if (!message.TellsOfTown()) return message.GetDisplayText();
    if (message.SubType == MessageType::StrucLost)
        return FormatLocal(GetLocalString("strTownLost"), {TextBefore(message.Name1, ",")});
    const bool hasRegion = RegionDefs.IsRegion(message.RegionUID);
    return FormatLocal(GetLocalString("strTownWon"),
                       {hasRegion ? RegionDefs.Get(message.RegionUID)->Name : message.Name1});
}

std::string GetPagePicture(const TGameEvent& message) {
    return message.SubType == MessageType::StrucLost ? "News_TownLost.png"
           : TellsOfGeneral(message)                 ? "News_Review.png"
                                                     : message.Name1;
}

std::string GetPageStory(const TGameEvent& message) {
    const std::string story = GetLocalString(message.Body);
    return message.TellsOfTown() || TellsOfGeneral(message) ? Concat(message.GetDisplayText(), "\xA7", story) : story;
}
