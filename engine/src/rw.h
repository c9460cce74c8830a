#pragma once

// The engine. Knows no game.

#include "rwanim.h"
#include "rwbase.h"
#include "rwengine.h"
#include "rwgeometry.h"
#include "rwmath.h"
#include "rwobject.h"
#include "rwpixels.h"
#include "rwplugin.h"
#include "rwscene.h"
#include "rwstream.h"
