// The buttons of the map's overlays and filters, and the minimap.
#pragma once

#include <string>
#include <string_view>

// --- By the number in the text of their button. The one that is shown is switched off.
void SelectOverlay(std::string_view buttonText);
void SwitchOverlay(int wanted);
void ShowOverlayHint();
const std::string& GetOverlayName(int overlay);
void SelectMapFilter(std::string_view buttonText);
void OnMinimapClick();
