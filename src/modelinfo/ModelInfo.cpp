#include "modelinfo/ModelInfo.h"

CBaseModelInfo *CModelInfo::ms_modelInfoPtrs[NUM_MODELS];
