#include "rw.h"
#include "rwplatforms.h"
