// What is open and takes the place of other things, or their clicks: large windows, pages of the menu, and the panels
// below the map.
// Their functions: commands/states/UGameStates_Windows.cpp, _Menus.cpp and _Panels.cpp
#pragma once

#include "gui/UOpenStates.h"

#include <string_view>

/// The one that a classic panel shows; stNone for those that follow the mode of the map.
TGameState FindStateOfPanel(std::string_view panel);

/// Those that take most of the screen exclude each other.
bool IsLargeWindowOpen();
/// One of the pages of the main menu that take its place: its edges would show beside them.
bool IsMenuPageOpen();
/// Whether only those of the window that has the input can be clicked.
bool AreButtonsTaken();

/// They take the place of the selected group and of the messages.
inline constexpr TGameState PanelsBelowMap[] = {stGUIStructuresPanel, stGUIRecruitPanel, stGUIDecisionsPanel};
bool HasPanelBelowMap();
inline constexpr TGameState MessagePanels[] = {stGUIMsgBar, stGUIMsgIcons, stGUIMsgCat, stGUIMsgDetail};
/// The classic panels there that show cards to be dropped on the map.
inline constexpr std::string_view CardPanels[] = {"ECONWIN", "COLONIALWIN", "DIPLOWIN"};

/// Of the list in a classic panel. Nothing happens where there is none.
void ScrollToTop(std::string_view panel);
/// The classic news and the panel of a force can give the map their place, up to their first line.
bool ArePanelsFolded();
void FoldPanels(bool folded);
