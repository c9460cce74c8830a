#include "fakerw/Rp.h"
#include "fakerw/Rt.h"
