// Finding the pictures.
#include "drawing/UMediaLibrarian.h"

TMediaLibrarian* Media = nullptr;
