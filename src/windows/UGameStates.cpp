// Which routine opens and closes each state.
#include "windows/UGameStates.h"

TGameStatesHandler GameStates;
