// What a player reads when troops of his lose their only general: forces/groups/UGroup_Command.cpp
#pragma once

#include <string_view>

class TGameEvent;
class TGroup;
class TSubUnit;

/// What its page tells below the news.
inline constexpr std::string_view LostCommanderStory = "strForceLeaderlessPage";

/// Makes a page of the message that tells what has become of him. It is called before he leaves the force.
void TellOfLostCommander(TGameEvent* message, const TGroup& group, const TSubUnit& leader);
