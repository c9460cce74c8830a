#pragma once

#include "control/script/Operands.h"

class CAutomobile;
class CBoat;

// Commands that only one kind of vehicle understands: another one is reported.
template <>
CAutomobile *FindEntity(CRunningScript &script, int32_t handle, bool mustExist);
template <>
CBoat *FindEntity(CRunningScript &script, int32_t handle, bool mustExist);
