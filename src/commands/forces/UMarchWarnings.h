// What the player reads of a march or voyage that he has ordered: its days, and what may befall the force on its way.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/texts/ULocalize.h"

class TGroup;

/// The days until it is where it goes; 0 when it stays.
int GetDaysLeft(TGroup& group);
/// What a month where the fleet lies costs the troops of the group, which is the fleet or may board it: in percent of
/// their power, and 0 when it is not notable.
int GetMonthlyLossAboard(const TGroup& group, const TGroup& fleet);
/// Long marches cost power, some that were to defend themselves have to attack at their end, and others bring war.
/// Nothing else says so before they are on their way.
Lines ListWarningsOfMarch(TGroup& group);
/// Of an enemy fort whose guns reach the ships on their way. Empty when they pass none.
std::string GetFortsOnWayText(const TGroup& fleet);
/// That it attacks an enemy beside it before it sets out, or that a battle there would end its boarding or landing.
/// Empty when it does not attack.
std::string GetFightOnLeavingText(const TGroup& group);
/// Where it will first have to attack, be that its goal or on the way there. Empty when it has not to.
std::string GetForcedAttackOnWayText(const TGroup& group);
/// Adds to what the player reads of his order what comes of troops that stand in the region: a war with the tribe whose
/// capital it is, or that they have to leave again.
std::string WithStayWarning(std::string_view text, int region);
