#include "objects/ParticleObject.h"

#include "audio/RzAudio.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "extras/looks/ScreenDroplets.h"

#include <algorithm>
#include <cmath>
#include <optional>

CParticleObject gPObjectArray[NUM_PARTICLE_OBJECTS];
CParticleObject *CParticleObject::pCloseListHead;
CParticleObject *CParticleObject::pFarListHead;
CParticleObject *CParticleObject::pUnusedListHead;

static const float CLOSE_RANGE = 100.0f; // m on the ground; beyond it nobody makes out single particles
static const uint32_t FAR_TURNS = 32;    // frames until each of the far ones was looked at

// ---------------------------------------------------------------- what each type emits

namespace {
struct EmitterKind {
    eParticleObjectType type;
    tParticleType particle;
    uint8_t cycles = 1, skipFrames = 1;
    int8_t chance = 0;
    float randomValue = 0.0f;
    std::optional<float> upwards = {}; // it always throws straight up, so fast, whatever direction it is asked for with
};
} // namespace

// clang-format off
static constexpr EmitterKind emitterKinds[] = {
    { .type = POBJECT_GAS, .particle = PARTICLE_GAS, .skipFrames = 3, .chance = 8 },
    { .type = POBJECT_STEAM, .particle = PARTICLE_STEAM, .chance = 8 },
    { .type = POBJECT_GAS_2, .particle = PARTICLE_GAS, .skipFrames = 3, .chance = 8 },
    { .type = POBJECT_STEAM_2, .particle = PARTICLE_STEAM, .chance = 8 },
    { .type = POBJECT_DARK_SMOKE, .particle = PARTICLE_GAS, .skipFrames = 3, .chance = 8 },
    { .type = POBJECT_FIRE_HYDRANT, .particle = PARTICLE_HYDRANT_JET, .upwards = 0.3f },
    { .type = POBJECT_SPLASHES, .particle = PARTICLE_BOAT_SPRAY, .cycles = 0 },
    { .type = POBJECT_BIG_SPLASHES, .particle = PARTICLE_BOAT_SPRAY, .cycles = 0 },
    { .type = POBJECT_RAIN_SPLASHES, .particle = PARTICLE_WATER_JET, .cycles = 15, .skipFrames = 2 },
    { .type = POBJECT_FIRE, .particle = PARTICLE_FIRE, .skipFrames = 2, .chance = 2, .upwards = 0.0f },
    { .type = POBJECT_STEADY_FIRE, .particle = PARTICLE_FIRE, .skipFrames = 2, .chance = 4, .upwards = 0.0f },
    { .type = POBJECT_SMOKE, .particle = PARTICLE_SMOKE, .upwards = 0.0f },
    { .type = POBJECT_SMOKE_2, .particle = PARTICLE_SMOKE_2, .upwards = 0.0f },
    { .type = POBJECT_SPRAY, .particle = PARTICLE_HYDRANT_JET, .upwards = 0.1f },
    { .type = POBJECT_MIST, .particle = PARTICLE_HYDRANT_JET },
    { .type = POBJECT_FIRE_TRAIL, .particle = PARTICLE_FIREBALL, .skipFrames = 3, .chance = 2, .randomValue = 0.01f },
    { .type = POBJECT_EMBERS, .particle = PARTICLE_EMBER, .chance = 2, .randomValue = 0.02f },
    { .type = POBJECT_WIDE_FIRE, .particle = PARTICLE_FIRE, .randomValue = 0.1f },
    { .type = POBJECT_SLOW_WIDE_FIRE, .particle = PARTICLE_FIRE, .skipFrames = 2, .chance = 8, .randomValue = 0.1f },
    { .type = POBJECT_ONE_BURST, .particle = PARTICLE_EARTH },
};
// clang-format on
static_assert(std::size(emitterKinds) == NUM_POBJECT_TYPES &&
                  std::ranges::is_sorted(emitterKinds, {}, &EmitterKind::type),
              "one row for each POBJECT_ type, in that order");

// ---------------------------------------------------------------- making and removing

void CParticleObject::RemoveAllParticleObjects() {
    for(int i = 0; i < CAudioHydrant::NUM_HYDRANTS; i++)
        if(CParticleObject *emitter = CAudioHydrant::Get(i)->emitter)
            CAudioHydrant::Remove(emitter);
    pCloseListHead = pFarListHead = nullptr;
    pUnusedListHead = gPObjectArray;
    for(int i = 0; i < NUM_PARTICLE_OBJECTS; i++) {
        CParticleObject &emitter = gPObjectArray[i];
        emitter.prevEmitter = i > 0 ? &gPObjectArray[i - 1] : nullptr;
        emitter.nextEmitter = i + 1 < NUM_PARTICLE_OBJECTS ? &gPObjectArray[i + 1] : nullptr;
        emitter.state = PARTICLE_OBJECT_FREE;
    }
}

void CParticleObject::RemoveAllExpireableParticleObjects() {
    for(CParticleObject *list : { pCloseListHead, pFarListHead })
        for(CParticleObject *emitter = list, *next; emitter; emitter = next) {
            next = emitter->nextEmitter;
            if(emitter->expiryTime != 0)
                emitter->Free();
        }
}

void CParticleObject::MoveToList(CParticleObject *&from, CParticleObject *&to, CParticleObject *emitter) {
    if(emitter->prevEmitter)
        emitter->prevEmitter->nextEmitter = emitter->nextEmitter;
    else
        from = emitter->nextEmitter;
    if(emitter->nextEmitter)
        emitter->nextEmitter->prevEmitter = emitter->prevEmitter;

    emitter->prevEmitter = nullptr;
    emitter->nextEmitter = to;
    if(to)
        to->prevEmitter = emitter;
    to = emitter;
}

CParticleObject *&CParticleObject::GetList() {
    switch(state) {
    case PARTICLE_OBJECT_CLOSE: return pCloseListHead;
    case PARTICLE_OBJECT_FAR: return pFarListHead;
    case PARTICLE_OBJECT_FREE: break;
    }
    return pUnusedListHead;
}

void CParticleObject::MoveTo(eParticleObjectState newState) {
    CParticleObject *&from = GetList();
    state = newState;
    MoveToList(from, GetList(), this);
}

void CParticleObject::RemoveObject() {
    if(state != PARTICLE_OBJECT_FREE)
        MoveTo(PARTICLE_OBJECT_FREE);
}

void CParticleObject::Free() {
    if(objectType == POBJECT_FIRE_HYDRANT)
        CAudioHydrant::Remove(this);
    RemoveObject();
}

CParticleObject *CParticleObject::Take(const CVector &pos, const EmitterTraits &own) {
    CParticleObject *emitter = pUnusedListHead;
    if(!emitter) {
        kx7_debug("Error: No particle objects available!\n");
        return nullptr;
    }
    emitter->MoveTo(PARTICLE_OBJECT_CLOSE);
    emitter->SetPosition(pos);
    emitter->lastParticle = nullptr;
    emitter->expiryTime = own.lifeTime != 0 ? Now() + own.lifeTime : 0;
    emitter->objectType = POBJECT_PARTICLE;
    emitter->effectCycles = emitter->skipFrames = 1;
    emitter->frameCounter = 0;
    emitter->creationChance = 0;
    emitter->direction = own.direction;
    emitter->randomValue = 0.0f;
    emitter->size = own.size;
    emitter->colour = own.colour;
    emitter->removable = own.removable;
    return emitter;
}

CParticleObject *CParticleObject::AddObject(uint16_t type, const CVector &pos, const EmitterTraits &own) {
    CParticleObject *emitter = Take(pos, own);
    if(!emitter)
        return nullptr;
    emitter->objectType = type;
    if(type >= NUM_POBJECT_TYPES) { // a script's mistake: it emits nothing worth seeing
        emitter->particleType = 0;
        return emitter;
    }
    const EmitterKind &kind = emitterKinds[type];
    emitter->particleType = kind.particle;
    emitter->effectCycles = kind.cycles;
    emitter->skipFrames = kind.skipFrames;
    emitter->creationChance = kind.chance;
    emitter->randomValue = kind.randomValue;
    if(kind.upwards)
        emitter->direction = CVector(0.0f, 0.0f, *kind.upwards);

    const uint32_t HYDRANT_TIME = 5000; // ms
    switch(type) {
    case POBJECT_DARK_SMOKE: emitter->colour = CRGBA(16, 16, 16, 255); break;
    case POBJECT_FIRE_HYDRANT:
        emitter->expiryTime = Now() + HYDRANT_TIME;
        CAudioHydrant::Add(emitter);
        break;
    case POBJECT_SPLASHES:
    case POBJECT_BIG_SPLASHES: ScreenDroplets::RegisterSplash(emitter); break;
    case POBJECT_ONE_BURST: emitter->expiryTime = Now(); break;
    default: break;
    }
    return emitter;
}

CParticleObject *CParticleObject::AddObject(tParticleType type, const CVector &pos, const EmitterTraits &own,
                                            const EmitterPace &pace) {
    CParticleObject *emitter = Take(pos, own);
    if(!kx7_check(emitter, "pobj != nil", __FILE__, __LINE__, __func__))
        return nullptr;
    emitter->particleType = type;
    emitter->effectCycles = pace.cycles;
    emitter->skipFrames = pace.skipFrames;
    emitter->creationChance = pace.chance;
    return emitter;
}

// ---------------------------------------------------------------- each frame

bool CParticleObject::IsExpired() const { return expiryTime != 0 && Now() >= expiryTime; }

bool CParticleObject::IsNearCamera() const {
    return (GetPosition() - TheCamera.GetPosition()).MagnitudeSqr2D() <= CLOSE_RANGE * CLOSE_RANGE;
}

void CParticleObject::UpdateAll() {
    for(CParticleObject *emitter = pCloseListHead, *next; emitter; emitter = next) {
        next = emitter->nextEmitter;
        emitter->UpdateClose();
    }
    uint32_t i = 0;
    for(CParticleObject *emitter = pFarListHead, *next; emitter; emitter = next) {
        next = emitter->nextEmitter;
        if(CTimer::IsTurn(i++, FAR_TURNS))
            emitter->UpdateFar();
    }
}

void CParticleObject::UpdateFar() {
    if(IsExpired())
        Free();
    else if(IsNearCamera())
        MoveTo(PARTICLE_OBJECT_CLOSE);
}

void CParticleObject::UpdateClose() {
    if(!CGameInfo::playingIntro && !IsNearCamera()) {
        if(removable)
            Free();
        else
            MoveTo(PARTICLE_OBJECT_FAR);
        return;
    }
    const uint32_t frames = objectType == POBJECT_ONE_BURST ? 1 : CTimer::GetEffectFrames();
    for(uint32_t i = 0; i < frames; i++) {
        if(++frameCounter < skipFrames)
            continue;
        frameCounter = 0;
        const bool emits = creationChance == 0 ||
                           (creationChance > 0 ? myrand() % creationChance != 0 : myrand() % -creationChance == 0);
        if(emits)
            Emit();
    }
    if(IsExpired())
        Free();
}

static CVector Spread(float range) {
    const auto part = [range] { return CGeneral::GetRandomNumberInRange(-range, range); };
    const float x = part(), y = part();
    return CVector(x, y, part());
}

void CParticleObject::AddParticle(int type, const CVector &dir, float particleSize, int lifeSpan) const {
    CParticle::AddParticle(static_cast<tParticleType>(type), GetPosition(), dir,
                           { .size = particleSize, .colour = colour, .lifeSpan = lifeSpan });
}

void CParticleObject::Emit() {
    const int LONG_LIFE = 1000; // ms
    switch(objectType) {
    case POBJECT_FIRE_HYDRANT: {
        const float TOO_NEAR = 5.0f; // m; one spray of it would fill the picture
        if((GetPosition() - TheCamera.GetPosition()).MagnitudeSqr() <= TOO_NEAR * TOO_NEAR)
            return;
        for(int i = 0; i < 4; i++)
            CParticle::AddParticle(PARTICLE_BOAT_SPRAY, GetPosition() + Spread(0.2f), direction + Spread(0.05f));
        AddParticle(particleType, direction, size);
        return;
    }
    case POBJECT_SPLASHES:
    case POBJECT_BIG_SPLASHES:
        for(int i = 0; i < 4; i++)
            AddParticle(PARTICLE_BOAT_SPRAY, direction + Spread(0.05f), size);
        return;
    case POBJECT_RAIN_SPLASHES: {
        const float OWN_SIZE = 0.035f; // m; of the crown of one drop, which the emitter's size multiplies
        for(int i = 0; i < effectCycles; i++) {
            const CVector aside = Spread(1.0f);
            CParticle::AddParticle(i % 2 == 0 ? PARTICLE_RAIN_SPLASH : PARTICLE_RAIN_DRIP,
                                   GetPosition() + CVector(aside.x, aside.y, 0.0f), direction,
                                   { .size = size * OWN_SIZE });
        }
        return;
    }
    case POBJECT_SPRAY:
        for(int i = 0; i < 8; i++)
            AddParticle(PARTICLE_WATER_JET, direction + Spread(0.05f), size, LONG_LIFE);
        return;
    case POBJECT_MIST: AddParticle(PARTICLE_BOAT_SPRAY, direction, 0.001f, LONG_LIFE); return;

    // Flames with smoke and embers above them.
    case POBJECT_FIRE:
    case POBJECT_STEADY_FIRE:
        AddParticle(PARTICLE_FIRE, direction + Spread(randomValue), size);
        AddParticle(PARTICLE_FIRE_SMOKE, direction + Spread(randomValue), size);
        return;
    case POBJECT_FIRE_TRAIL:
        AddParticle(PARTICLE_FIREBALL, direction + Spread(randomValue), size);
        AddParticle(PARTICLE_EMBER, direction + Spread(randomValue), size);
        return;
    case POBJECT_WIDE_FIRE:
    case POBJECT_SLOW_WIDE_FIRE:
        AddParticle(PARTICLE_FIRE, direction + Spread(randomValue), size);
        AddParticle(PARTICLE_FIRE_SMOKE, direction + Spread(randomValue), size);
        AddParticle(PARTICLE_EMBER, direction + Spread(randomValue), size);
        return;
    default: EmitPlain(); return;
    }
}

void CParticleObject::EmitPlain() {
    for(int i = 0; i < effectCycles; i++) {
        CVector dir = direction;
        if(randomValue != 0.0f) {
            const CVector spread = Spread(randomValue);
            dir += CVector(spread.x, spread.y, direction.z != 0.0f ? spread.z : 0.0f);
        }
        AddParticle(particleType, dir, size);
    }
}

// ---------------------------------------------------------------- saved games

static const uint32_t RECORD_SIZE = 132;

// The block has always been one record longer than what it holds, and readers insist on it.
static uint32_t GetBlockSize(int count) { return sizeof(int32_t) + RECORD_SIZE * static_cast<uint32_t>(count + 1); }

void CParticleObject::SaveParticle(uint8_t *buffer, uint32_t *size) {
    if(!kx7_check(buffer, "buffer != nil", __FILE__, __LINE__, __func__) ||
       !kx7_check(size, "length != nil", __FILE__, __LINE__, __func__))
        return;
    int32_t count = 0;
    for(CParticleObject *list : { pCloseListHead, pFarListHead })
        for(const CParticleObject *emitter = list; emitter; emitter = emitter->nextEmitter)
            count++;
    *size = GetBlockSize(count);

    CSaveWriter writer(buffer, *size);
    writer.Write(count);
    for(CParticleObject *list : { pCloseListHead, pFarListHead })
        for(const CParticleObject *emitter = list; emitter; emitter = emitter->nextEmitter) {
            writer.Write(static_cast<const CMatrixRows &>(emitter->GetMatrix()));
            writer.WriteZeros(20); // the matrix's link to the engine, and the list
            writer.Write(emitter->expiryTime);
            writer.Write(emitter->objectType);
            writer.Write(emitter->particleType);
            writer.Write(emitter->effectCycles);
            writer.Write(emitter->skipFrames);
            writer.Write(emitter->frameCounter);
            writer.Write(emitter->state);
            writer.WriteZeros(2);
            writer.Write(emitter->direction);
            writer.Write(emitter->randomValue);
            writer.Write(emitter->size);
            writer.Write(emitter->colour);
            writer.Write(emitter->removable);
            writer.Write(emitter->creationChance);
            writer.WriteZeros(2);
        }
    writer.WriteZeros(RECORD_SIZE);
    writer.Finish(*size);
}

bool CParticleObject::LoadParticle(const uint8_t *buffer, uint32_t size) {
    RemoveAllParticleObjects();
    CSaveReader reader(buffer, size);
    const int32_t count = reader.Get<int32_t>();
    const int64_t expected = static_cast<int64_t>(sizeof(int32_t)) + static_cast<int64_t>(RECORD_SIZE) * (count + 1LL);
    if(static_cast<int64_t>(size) != expected)
        return false;
    for(int i = 0; i < count; i++) {
        CParticleObject *emitter = pUnusedListHead;
        if(!emitter)
            return false;
        emitter->MoveTo(PARTICLE_OBJECT_CLOSE);
        emitter->lastParticle = nullptr;
        const CVector position = reader.Get<CMatrixRows>().pos;
        const bool isPlace = CWorld::CanBePlace(position);
        emitter->SetPosition(isPlace ? position : ZERO_VECTOR);
        reader.Skip(20);
        reader.Read(emitter->expiryTime);
        reader.Read(emitter->objectType);
        reader.Read(emitter->particleType);
        reader.Read(emitter->effectCycles);
        reader.Read(emitter->skipFrames);
        reader.Read(emitter->frameCounter);
        reader.Skip(4); // everybody starts near
        reader.Read(emitter->direction);
        reader.Read(emitter->randomValue);
        reader.Read(emitter->size);
        reader.Read(emitter->colour);
        reader.Read(emitter->removable);
        reader.Read(emitter->creationChance);
        reader.Skip(2);
        const bool isKnown = emitter->objectType >= POBJECT_PARTICLE && emitter->objectType < NUM_POBJECT_TYPES &&
                             emitter->particleType >= 0 && emitter->particleType < NUM_PARTICLE_TYPES;
        // What it throws would fly to nowhere, or cover the whole picture.
        const float FASTEST = 1000.0f, LARGEST = 100.0f;
        const bool isSane = emitter->direction.MagnitudeSqr() < FASTEST * FASTEST &&
                            std::abs(emitter->randomValue) < FASTEST && std::abs(emitter->size) < LARGEST;
        if(!isPlace || !isKnown || !isSane)
            emitter->RemoveObject();
    }
    return true;
}

// ---------------------------------------------------------------- the sound of hydrants

CAudioHydrant CAudioHydrant::List[NUM_HYDRANTS] = {
    { NO_AUDIO_ENTITY, nullptr }, { NO_AUDIO_ENTITY, nullptr }, { NO_AUDIO_ENTITY, nullptr },
    { NO_AUDIO_ENTITY, nullptr }, { NO_AUDIO_ENTITY, nullptr }, { NO_AUDIO_ENTITY, nullptr },
    { NO_AUDIO_ENTITY, nullptr }, { NO_AUDIO_ENTITY, nullptr },
};

bool CAudioHydrant::Add(CParticleObject *emitter) {
    for(CAudioHydrant &hydrant : List)
        if(!hydrant.emitter) {
            const int entity = RzAudio.CreateEntity(AUDIOTYPE_HYDRANT, emitter);
            if(entity < 0)
                return false;
            hydrant = { entity, emitter };
            RzAudio.SetEntityStatus(entity, true);
            return true;
        }
    return false;
}

void CAudioHydrant::Remove(CParticleObject *emitter) {
    for(CAudioHydrant &hydrant : List)
        if(hydrant.emitter == emitter) {
            RzAudio.DestroyEntity(hydrant.audioEntity);
            hydrant = { NO_AUDIO_ENTITY, nullptr };
        }
}
