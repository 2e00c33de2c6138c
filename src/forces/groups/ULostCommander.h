// What a player reads when troops of his lose their only general.
#pragma once

class TGameEvent;
class TGroup;
class TSubUnit;

/// Makes a page of the message that tells what has become of him, as long as he still leads them.
void TellOfLostCommander(TGameEvent* message, const TGroup& group, const TSubUnit& leader);
