// The messages and details that the player opens and closes.
#pragma once

class TGameEvent;
class TModel;
class TSubUnit;

/// Opens the window that the message asks for. It counts as read.
void OnMessageDoubleClic(TGameEvent& message);
/// The player has clicked it in the list. When a message is open, that one is only closed.
void OpenMessage(TGameEvent& message);
/// False when none was open.
bool CloseMessage();
/// The model window of an element or a model; a second time closes it.
void ToggleUnitDetail(TSubUnit& element);
void ToggleModelDetail(const TModel& model);
