// What bumps into what, and what scrapes along.
#include "audio/AudioManager.h"

#include "collision/SurfaceTable.h"
#include "entities/Physical.h"

#include <algorithm>
#include <cmath>

static const uint32_t PAUSE = 100;       // ms between two sounds of the same pair
static const float SOFTEST_BLOW = 0.02f; // change of speed, m in a time step: 1 m/s
static const float HARDEST_BLOW = 0.3f;
static const float HARD_FOR_A_BODY = 0.18f;  // 9 m/s: nobody sprints as fast
static const float FAST_FOR_A_BODY = 0.03f;  // squared speed: the same
static const float CAR = 1500.0f;            // kg; what is lighter sounds higher
static const float SLOWEST_SCRAPE = 0.0016f; // squared speed: 2 m/s
static const float FASTEST_SCRAPE = 0.16f;

static eSample FindCrash(uint8_t a, uint8_t b) {
    const auto isOneOf = [a, b](uint8_t surface) { return a == surface || b == surface; };
    if(isOneOf(SURFACE_GLASS)) // whether it breaks is not known here; it then says so itself
        return SAMPLE_GLASS_CRACKS;
    const int groups[] = { CSurfaceTable::GetAdhesionGroup(a), CSurfaceTable::GetAdhesionGroup(b) };
    for(const int group : groups) {
        if(group == ADHESIVE_WATER)
            return SAMPLE_SPLASH;
        if(group == ADHESIVE_LOOSE || group == ADHESIVE_SAND)
            return SAMPLE_CRASH_LOOSE;
    }
    return isOneOf(SURFACE_CAR_PANEL) ? SAMPLE_CRASH_METAL
           : isOneOf(SURFACE_METAL)   ? SAMPLE_CLANGS
           : isOneOf(SURFACE_WOOD)    ? SAMPLE_KNOCKS
                                      : SAMPLE_CRASH_HARD;
}

// Of the one who feels it most: the lighter one, but of a person and a ball it is the person.
static float FindMass(const CEntity &a, const CEntity &b) {
    const float massA = static_cast<const CPhysical &>(a).m_fMass;
    const float massB = b.IsPhysical() ? static_cast<const CPhysical &>(b).m_fMass : 0.0f;
    if(a.IsPed() || massB <= 0.0f)
        return massA;
    return b.IsPed() ? massB : std::min(massA, massB);
}

// Comes several times a frame for one contact, and again in each frame that it lasts.
void cAudioManager::ReportCollision(CEntity *a, CEntity *b, uint8_t surfaceA, uint8_t surfaceB, float impulse,
                                    float speedSq) {
    if(!SampleManager.IsOpen() || !a || !b || !a->IsPhysical())
        return;
    const CPhysical &body = *static_cast<CPhysical *>(a);
    const bool isPed = a->IsPed() || b->IsPed();
    const float mass = FindMass(*a, *b);
    const float blow = mass > 0.0f ? impulse / mass : 0.0f;
    const bool isThrown = blow >= HARD_FOR_A_BODY && speedSq >= FAST_FOR_A_BODY;
    if(isPed && !isThrown) // he stands on the ground, walks against things, and lands on his feet
        return;
    if(blow < SOFTEST_BLOW) {
        if(!a->IsVehicle() || speedSq < SLOWEST_SCRAPE || surfaceA == SURFACE_TYRE)
            return;
        cSoundWish scrape;
        scrape.sample = SAMPLE_SCRAPE;
        scrape.entity = body.m_audioEntityId;
        scrape.volume = std::clamp(speedSq / FASTEST_SCRAPE, 0.2f, 1.0f);
        scrape.pitch = 0.8f + 0.4f * scrape.volume;
        Hold(scrape);
        return;
    }

    for(const Contact &contact : m_contacts) {
        const bool isPair = (contact.a == a && contact.b == b) || (contact.a == b && contact.b == a);
        if(isPair && m_time - contact.time < PAUSE)
            return;
    }
    m_contacts[m_nextContact] = { a, b, m_time };
    m_nextContact = (m_nextContact + 1) % NUM_CONTACTS;
    cSoundWish crash;
    crash.sample = isPed ? SAMPLE_BLOW : FindCrash(surfaceA, surfaceB);
    crash.position = a->GetPosition();
    crash.volume = std::clamp(blow / HARDEST_BLOW, 0.1f, 1.0f);
    crash.pitch = std::clamp(std::pow(CAR / std::max(body.m_fMass, 1.0f), 0.15f), 1.0f, 1.6f);
    Play(crash);
}
