// Why a force can't go where the player sends it.
#pragma once

#include <string>

class TGroup;
enum class WithPartner : bool;

/// Whether it may go there, with those whom it carries.
bool CanEnter(const TGroup& group, int region, WithPartner partner = WithPartner{});
/// Why it could not enter the region just asked about.
std::string GetBarText(const TGroup& group, int region);
/// Why it finds no way there. Troops in training find none anywhere, and those aboard only from the water beside the
/// shore.
std::string GetNoWayText(const TGroup& group, int region);
/// For a fleet that finds no way. Empty unless ice closes where it would set out or arrive, or all sea beside that.
std::string GetIceText(int from, int to);
/// How much they weigh stands there, unless something else than their number keeps them off the ships.
std::string TellLackOfShips(const TGroup& fleet, const TGroup& troops);
/// By rail or by boat. Empty when there is room for it.
std::string TellLackOfTransport(const TGroup& group, int order);
/// Why the force could no longer travel as ordered if the others came with it. Empty when it can.
std::string GetOverloadText(const TGroup& force, const TGroup& others);
std::string GetLockedText(const TGroup& group);
