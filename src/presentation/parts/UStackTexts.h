// What the panels and windows tell of a selected force: its title, and why it can act as it can.
#pragma once

#include "commands/forces/USpecialOrders.h"
#include "foundation/display/UColors.h"

class TGroup;

/// What follows its name: units and strength, or its men, horses and guns; then where it is or goes.
std::string GetStackSummary(const TGroup& group, bool showsStrengths);
/// What of it fits into so many pixels. The less telling parts are left out, and no word is cut.
std::string FitStackSummary(const TGroup& group, bool showsStrengths, std::string_view fontID, int room);
/// Warns of a lack of supply, and pales for a force that stands sentry.
TColor GetStackTitleColor(const TGroup& group, TColor usual);
std::string_view GetStackTabImage(const TGroup& group, bool shown);
/// A sign on it, such as "Anchor": as dark as the name on the tab that is shown.
std::string GetStackTabSign(std::string_view sign, bool shown);

/// What keeps it from moving freely: its own troops or works, enemies, or those who may still come out of a town.
enum class HeldBy { Nobody, Itself, Enemies, Sally };
HeldBy FindWhoHolds(const TGroup& group);

// --- Its status in a few words
std::string TellHiding(const TGroup& group);
std::string TellSight(const TGroup& group);
std::string TellTrenches(const TGroup& group);

// --- The hints of its status
std::string DescribeActivation(const TGroup& group);
std::string DescribeSupply(const TGroup& group);
std::string DescribeAmmo(const TGroup& group);
std::string DescribeTrenches(const TGroup& group);
std::string DescribeMobility(const TGroup& group);
/// What it would do in the posture of this button.
std::string DescribePosture(const TGroup& group, PostureButton posture);
/// A rule of engagement, as it is called in the force's posture.
std::string NameROE(const TGroup& group, int roe);
/// How it would fight under that rule.
std::string DescribeROE(const TGroup& group, int roe);
