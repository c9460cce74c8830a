#include "renderer/MoneyMessages.h"

#include "core/CallRecord.h"

void CMoneyMessages::RegisterOne(CVector position, const char *, uint8_t, uint8_t, uint8_t, float size, float) {
    EffectCalls.Add("CMoneyMessages::RegisterOne", 0, size, position);
}
