#include "renderer/Particle.h"

#include "core/CallRecord.h"
#include "core/Debug.h"
#include "core/General.h"
#include "objects/ParticleObject.h"

#include <cmath>

static std::array<float, 1024> MakeTable(float (*function)(float)) {
    std::array<float, 1024> table;
    for(size_t i = 0; i < table.size(); i++)
        table[i] = function(TWOPI * static_cast<float>(i) / static_cast<float>(table.size()));
    return table;
}
const std::array<float, 1024> CParticle::m_SinTable = MakeTable(std::sin);
const std::array<float, 1024> CParticle::m_CosTable = MakeTable(std::cos);

void CParticle::Initialise() { CParticleObject::Initialise(); }

void CParticle::Update() { CParticleObject::UpdateAll(); }

void CParticle::ReloadConfig() { EffectCalls.Add("CParticle::ReloadConfig"); }

void CParticle::RemovePSystem(tParticleType type) { EffectCalls.Add("CParticle::RemovePSystem", type); }

void CParticle::HandleShipsAtHorizonStuff() { EffectCalls.Add("CParticle::HandleShipsAtHorizonStuff"); }

static CParticle *Record(tParticleType type, const CVector &pos, CEntity *entity, float size) {
    if(KX7_CHECK(type >= 0 && type < NUM_PARTICLE_TYPES))
        EffectCalls.Add("CParticle::AddParticle", type, size, pos, entity);
    return nullptr;
}

CParticle *CParticle::AddParticle(tParticleType type, const CVector &pos, const CVector &, CEntity *entity, float size,
                                  int, int, int, int) {
    return Record(type, pos, entity, size);
}

CParticle *CParticle::AddParticle(tParticleType type, const CVector &pos, const CVector &, CEntity *entity, float size,
                                  const CRGBA &, int, int, int, int) {
    return Record(type, pos, entity, size);
}

void CParticle::AddJetExplosion(const CVector &pos, float size, float) {
    EffectCalls.Add("CParticle::AddJetExplosion", 0, size, pos);
}

void CParticle::AddParticlesAlongLine(tParticleType type, const CVector &start, const CVector &end, const CVector &dir,
                                      float size, int count) {
    for(int i = 0; i < count; i++)
        AddParticle(type, start + (end - start) * ((static_cast<float>(i) + 0.5f) / static_cast<float>(count)), dir,
                    nullptr, size);
}
