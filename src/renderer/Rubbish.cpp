#include "renderer/Rubbish.h"

#include "core/CallRecord.h"

void CRubbish::Update() {}

void CRubbish::StirUp(CVehicle *vehicle) { EffectCalls.Add("CRubbish::StirUp", 0, 0.0f, CVector(0, 0, 0), vehicle); }

void CRubbish::SetVisibility(bool visible) { EffectCalls.Add("CRubbish::SetVisibility", visible); }
