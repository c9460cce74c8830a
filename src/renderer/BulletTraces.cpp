#include "renderer/BulletTraces.h"

CBulletTrace CBulletTraces::aTraces[NUM_BULLET_TRACES];

void CBulletTraces::Init() {
    for(CBulletTrace &trace : aTraces)
        trace.m_bInUse = false;
}
