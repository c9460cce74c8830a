// What bumps into what, and what scrapes along.
#include "audio/AudioManager.h"

#include "collision/SurfaceTable.h"
#include "entities/Physical.h"

#include <algorithm>

static const uint32_t PAUSE = 100;       // ms between two sounds of the same pair
static const float SOFTEST_BLOW = 0.02f; // change of speed, m in a time step: 1 m/s
static const float HARDEST_BLOW = 0.3f;
static const float SLOWEST_SCRAPE = 0.0016f; // squared speed: 2 m/s
static const float FASTEST_SCRAPE = 0.16f;

static eSample FindCrash(uint8_t a, uint8_t b) {
    const auto isOneOf = [a, b](uint8_t surface) { return a == surface || b == surface; };
    if(isOneOf(SURFACE_GLASS))
        return SAMPLE_GLASS_BREAKS;
    const int groups[] = { CSurfaceTable::GetAdhesionGroup(a), CSurfaceTable::GetAdhesionGroup(b) };
    for(const int group : groups) {
        if(group == ADHESIVE_WATER)
            return SAMPLE_SPLASH;
        if(group == ADHESIVE_LOOSE || group == ADHESIVE_SAND)
            return SAMPLE_CRASH_LOOSE;
    }
    return isOneOf(SURFACE_CAR_PANEL) ? SAMPLE_CRASH_METAL : SAMPLE_CRASH_HARD;
}

// Comes several times a frame for one contact, and again in each frame that it lasts.
void cAudioManager::ReportCollision(CEntity *a, CEntity *b, uint8_t surfaceA, uint8_t surfaceB, float impulse,
                                    float speedSq) {
    if(!SampleManager.IsOpen() || !a || !b || !a->IsPhysical())
        return;
    const CPhysical &body = *static_cast<CPhysical *>(a);
    float mass = body.m_fMass;
    if(b->IsPhysical() && static_cast<CPhysical *>(b)->m_fMass > 0.0f)
        mass = std::min(mass, static_cast<CPhysical *>(b)->m_fMass);
    const float blow = mass > 0.0f ? impulse / mass : 0.0f;
    const bool isPed = a->IsPed() || b->IsPed(); // he stands on the ground, and lands with a sound of his own
    if(blow < SOFTEST_BLOW) {
        if(isPed || !a->IsVehicle() || speedSq < SLOWEST_SCRAPE || surfaceA == SURFACE_TYRE)
            return;
        cSoundWish scrape;
        scrape.sample = SAMPLE_SCRAPE;
        scrape.entity = body.m_audioEntityId;
        scrape.volume = std::clamp(speedSq / FASTEST_SCRAPE, 0.2f, 1.0f);
        scrape.pitch = 0.8f + 0.4f * scrape.volume;
        return Hold(scrape);
    }
    if(isPed && !a->IsVehicle() && !b->IsVehicle())
        return;

    for(const Contact &contact : m_contacts) {
        const bool isPair = (contact.a == a && contact.b == b) || (contact.a == b && contact.b == a);
        if(isPair && m_time - contact.time < PAUSE)
            return;
    }
    m_contacts[m_nextContact] = { a, b, m_time };
    m_nextContact = (m_nextContact + 1) % NUM_CONTACTS;
    cSoundWish crash;
    crash.sample = FindCrash(surfaceA, surfaceB);
    crash.position = a->GetPosition();
    crash.volume = std::clamp(blow / HARDEST_BLOW, 0.1f, 1.0f);
    crash.pitch = Random(0.9f, 1.1f) * (body.m_fMass < 500.0f ? 1.3f : 1.0f);
    Play(crash);
}
