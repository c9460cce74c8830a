#include "core/player/Wanted.h"

int32_t CWanted::MaximumWantedLevel = 6;
int32_t CWanted::nMaximumWantedLevel = 9600;
