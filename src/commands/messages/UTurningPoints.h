// What nobody may pass by: the messages that open by themselves when a turn begins, and the questions that are put once
// more when it ends.
#pragma once

class TDiploObject;
class TGameEvent;

/// The next message that opens by itself, in a turn in which `opened` of them have done so. Nothing when the rest can
/// wait in the news.
TGameEvent* FindMessageToOpen(int opened);
/// What opens the player's plan for the crisis, or the report of one that is over. Nothing when he has no part in it.
TGameEvent* FindMessageOfCrisis(const TDiploObject& crisis);
/// A page that the player has to read first, or to answer, lies over the map.
bool IsReadingPage();

/// The message that tells how the game has ended. Nothing before, and once the player has chosen to play on.
TGameEvent* FindVerdict();
/// Opens it again. False when there is none.
bool ReturnToVerdict();
/// From now on the game goes on as before, though it is decided.
void PlayOn();

/// The open lesson of a tutorial makes way for another message, and comes back after it.
void KeepLesson(const TGameEvent& opening);
/// For a player who closes a lesson, or the task that opens a campaign, before he has read its next page.
void TellWhereLessonIs();

/// The open page makes way for the next that would have opened after it. False when none waits.
bool TurnToUnreadPage();
/// Shows a question of the story, a crisis or a proposal that has no answer yet, or troops whom the sea wears out, each
/// once in a turn. False when none is left.
bool AskWhatIsOpen();
/// A new turn has new questions, and asks the old ones again.
void ForgetWhatWasAsked();
