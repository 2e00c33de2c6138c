// What a turn may take from a nation altogether: its land, or all who buy from it.
#pragma once

class TFaction;

/// As the turn begins. TellOfReverses compares with it when the next one does.
void NoteStanding(TFaction& faction);
void TellOfReverses();
