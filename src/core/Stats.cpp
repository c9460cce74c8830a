#include "core/Stats.h"

int32_t CStats::NoMoreHurricanes;
