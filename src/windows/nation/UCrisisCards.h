// What the two windows of a crisis share: finding it, and showing its cards.
#pragma once

#include "gui/UZekButton.h"

class TDiploObject;
class TDiplomacyDef;
class TFaction;

/// False, after a line in the log, for one that is missing or damaged.
bool CanShowCrisis(const char* operation, const TDiploObject* crisis, const TFaction& initiator);
/// The text of the key, or for a quarrel about something else than a region that of the key with its number.
std::string TellStake(const TDiploObject& crisis, std::string_view key);

/// "The quarrel over Palmreach".
std::string NameQuarrel(const TDiploObject& crisis);

/// Who would stand by it in a war.
std::string ListMilitaryAllies(const TFaction& nation);
/// "Dominance +7" and what else it does, a line each.
std::string TellCardInShort(const TDiplomacyDef& card);
/// The larger picture of that name, if it fits.
std::string ChooseSizeOfCard(const TZekGraphicButton& button, const std::string& picture);
/// Who holds how much of the stake, as a bar in the colours of both nations.
void ShowCrisisShares(TZekImage& bar, std::pair<const TFaction*, int> first, std::pair<const TFaction*, int> second);
/// The card lights up under the mouse. Its hint begins with the nation that laid it, if that is given.
void ShowCrisisCard(TZekGraphicButton& button, const TDiplomacyDef& card, const TFaction* laidBy = nullptr);
