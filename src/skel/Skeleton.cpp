#include "skel/Skeleton.h"

#include "skel/PlatformShell.h"

double RsTimer() { return psTimer(); }
