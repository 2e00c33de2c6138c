// What there is to say of an element or of its model alone, as texts.
#pragma once

#include "foundation/UTypes.h"

#include <string>

class TModel;
class TSubUnit;

/// Of an element, as the hint of its stars; a model has none.
std::string DescribeExperience(const TSubUnit* element);
/// Empty without one.
std::string GetFirstNickname(const TModel& model);
/// Of a leader: armies, fleets or both.
std::string DescribeCommand(const TModel& model, const TSubUnit* element);

// --- What the classic card tells. Without an element it is the model's own.
struct TCardTitle {
    std::string Name, Kind;
};
TCardTitle GetModelTitle(const TModel& model, const TSubUnit* element);
/// Fire, defence, initiative, range, rate of fire, protection, quality, assault, damage at range and at close quarters,
/// cohesion, ammunition, police, patrol and evasion, speed, support, sight on land, way of moving, weight, supply,
/// sight at sea, hiding.
Lines GetModelValues(const TModel& model, const TSubUnit* element);
