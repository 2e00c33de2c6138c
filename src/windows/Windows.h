// All windows of the program.
#pragma once

#include "commands/states/UWindowRegistry.h"

std::span<const TWindowRow> GetWindowRows();
