// The windows that take most of the screen and exclude each other.
#pragma once

bool IsLargeWindowOpen();
