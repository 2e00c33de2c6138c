// The bars above the map.
#pragma once

/// After every order that costs or yields something.
void ShowWhatIsLeft();
