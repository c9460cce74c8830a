// Who gets a voice, and what becomes of it.
#include "audio/AudioManager.h"

#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/world/ZoneCull.h"
#include "entities/Physical.h"
#include "extras/debugmenu/TweakVars.h"

#include <algorithm>

static const int MAX_SAME = 4;            // voices with the same sound
// Compared with the gain after distance but before the player's volume settings, so turning the
// volume down does not change which sounds get a voice.
static const float INAUDIBLE = 0.004f;    // gain
static const float TAKEOVER_SHARE = 1.3f; // so much louder than the loop that it replaces: else they take turns
static const float SLOWEST_PITCH = 0.5f;  // in slow motion

// A reach of zero marks a sound without a place. It must be sorted out before the distance formula
// in FindGain, which would divide zero by zero.
static bool IsPlain(eSample sample) { return sampleInfo[sample].reach == 0.0f; }

// Off: no echo, and all comes from the middle.
static bool hasSurround = true;
static CTweakBool tweakSurround("Audio", "Surround/Reverb", &hasSurround);

static bool namesVoices;
static CTweakBool tweakNames("Audio", "Name each sound that begins", &namesVoices);

// Where the ears are: at the person whom the camera follows rather than at the camera.
void cAudioManager::UpdateListener() {
    const bool isInHisHead =
        TheCamera.GetActiveCam().IsFirstPerson() && TheCamera.m_pTargetEntity && TheCamera.m_pTargetEntity->IsPed();
    // FindGain and FindDirection measure from this point, so the voices follow the camera only as
    // far as this has been brought up to date.
    m_listener = TheCamera.GetPosition() + TheCamera.GetForward() * (isInHisHead ? 0.5f : 5.0f);
    SampleManager.SetListener(TheCamera.GetForward(), TheCamera.GetUp());
    const float SKY = 19.0f, ROOM = 3.0f; // m above the ears
    // A ceiling 3 m up or lower gives 1, one at 11 m gives (19 - 11) / 16 = 0.5, and from 19 m on
    // there is no echo.
    const float echo = std::clamp((SKY - TheCamera.m_fCeilingDistance) / (SKY - ROOM), 0.0f, 1.0f);
    // A ceiling distance of zero would come out as the fullest echo above, so it is ruled out
    // here.
    const bool hasEcho = hasSurround && RzAudio.HasEcho() && TheCamera.m_fCeilingDistance > 0.0f;
    const int place = CCullZones::CurrentFlags_Camera;
    SampleManager.SetRoom(hasEcho ? echo : 0.0f, place & CULLZONE_ROOFED, place & CULLZONE_AUDIO_200);
}

CVector cAudioManager::FindPlace(const cSoundWish &wish) const {
    CVector place = wish.position;
    // The position in the wish is the starting value, which the lookup by entity can replace. It
    // is asked anew at each use, so a voice can follow something that moves.
    RzAudio.FindPlace(wish.entity, place);
    return place;
}

CVector cAudioManager::FindDirection(const cSoundWish &wish) const {
    // Only the direction is dropped here. FindGain still measures the real distance, so far sounds
    // stay quieter without surround.
    if(!hasSurround)
        return ZERO_VECTOR;
    // A plain sound has just a side, -1 or 1 for the halves from HoldAround, and it serves as an
    // offset along x. Others get their offset from the ears in world axes.
    return IsPlain(wish.sample) ? CVector(wish.side, 0.0f, 0.0f) : FindPlace(wish) - m_listener;
}

// Full up to a fifth of its reach, then evenly less.
float cAudioManager::FindGain(const cSoundWish &wish) const {
    const SampleInfo &info = sampleInfo[wish.sample];
    const float gain = wish.volume * info.volume;
    if(IsPlain(wish.sample))
        return gain;
    // With a reach of 50 m, sounds within 10 m have their full gain, at 30 m (50 - 30) / 40 = half
    // of it, and from 50 m on none.
    const float near = info.reach * 0.2f;
    const float distance = (FindPlace(wish) - m_listener).Magnitude();
    return gain * std::clamp((info.reach - distance) / (info.reach - near), 0.0f, 1.0f);
}

// Kept apart from FindGain because it is no part of audibility: the settings and the muffling
// change what is heard, not who wins a voice.
float cAudioManager::FindVolume(const cSoundWish &wish) const {
    if(wish.role == ROLE_FRONT_END)
        return RzAudio.GetHeardVolume(cRzAudio::SOUND_OF_MENU);
    const float MUFFLED = 0.5f;
    const bool isMuffled = CCullZones::CurrentFlags_Camera & CULLZONE_AUDIO_200;
    return RzAudio.GetHeardVolume(cRzAudio::SOUND_OF_WORLD) * (isMuffled ? MUFFLED : 1.0f);
}

// What has nearly died away is missed least: 1 at its beginning, 0 at its end.
float cAudioManager::FindRest(const Voice &voice) const {
    if(voice.isHeld)
        return 1.0f;
    // Both times are in milliseconds, and a higher pitch uses the sound up faster: 250 ms into a
    // sound of 1000 ms leaves 0.75 at pitch 1, but 0.5 at pitch 2. The take must be the one really
    // playing, which is why StartVoice writes it back into the wish.
    const float length = static_cast<float>(SampleManager.GetLength(voice.wish.sample, voice.wish.take));
    return std::max(1.0f - static_cast<float>(m_time - voice.askedTime) * voice.wish.pitch / length, 0.0f);
}

int cAudioManager::ChooseVoice(const cSoundWish &wish, float audibility) const {
    // Plain sounds have the last NUM_PLAIN_VOICES voices to themselves and the others share the
    // rest, so neither group can push out the other.
    const int first = IsPlain(wish.sample) ? NUM_VOICES - NUM_PLAIN_VOICES : 0;
    const int end = IsPlain(wish.sample) ? NUM_VOICES : NUM_VOICES - NUM_PLAIN_VOICES;
    int free = -1, quietest = -1, quietestSame = -1, numSame = 0;
    const auto isQuieter = [this](int a, int b) { return b < 0 || m_voices[a].audibility < m_voices[b].audibility; };
    for(int i = first; i < end; i++) {
        const Voice &voice = m_voices[i];
        if(!voice.isUsed) {
            free = free < 0 ? i : free;
            continue;
        }
        if(isQuieter(i, quietest))
            quietest = i;
        if(voice.wish.sample != wish.sample)
            continue;
        numSame++;
        if(isQuieter(i, quietestSame))
            quietestSame = i;
    }
    // Once MAX_SAME voices play this sound, a further one may only replace the quietest of them,
    // even when another voice is free.
    const int victim = numSame >= MAX_SAME ? quietestSame : quietest;
    if(numSame < MAX_SAME && free >= 0)
        return free;
    const float share = sampleInfo[wish.sample].kind == SampleInfo::LOOP ? TAKEOVER_SHARE : 1.0f;
    // A tie goes to the newcomer, except for loops: against a voice of audibility 0.5 a loop needs
    // at least 0.65. With -1 the wish goes unheard and nobody loses a voice.
    return victim >= 0 && m_voices[victim].audibility * share <= audibility ? victim : -1;
}

int cAudioManager::FindPartner(const cSoundWish &wish) const {
    for(int i = 0; i < NUM_VOICES; i++) {
        const Voice &voice = m_voices[i];
        // Only held voices of the same entity count. Without a match the new sound starts with -1
        // as its partner.
        if(voice.isUsed && voice.isHeld && voice.wish.entity == wish.entity && voice.wish.sample == wish.inStepWith)
            return i;
    }
    return -1;
}

bool cAudioManager::StartVoice(const cSoundWish &wish, bool isHeld) {
    const int numTakes = SampleManager.GetNumTakes(wish.sample);
    const float gain = FindGain(wish);
    // Also keeps a sound without takes away from the remainder by numTakes below.
    if(numTakes == 0 || gain < INAUDIBLE)
        return false;
    // Priority weighs in the contest for a voice but does not make the sound louder.
    const float audibility = gain * sampleInfo[wish.sample].priority;
    const int chosen = ChooseVoice(wish, audibility);
    if(chosen < 0)
        return false;
    // A negative take means the next in turn: with three takes a sound goes 0, 1, 2, 0. A take
    // that was asked for is wrapped into the range too.
    const int take = (wish.take >= 0 ? wish.take : m_nextTake[wish.sample]++) % numTakes;
    if(!SampleManager.Start(chosen, wish.sample, take, FindDirection(wish), gain * FindVolume(wish), wish.pitch,
                            FindPartner(wish)))
        return false;
    // Written only after Start has succeeded, so a failure leaves the old entry as it was.
    // Overwriting it is also how a voice that lost its place is forgotten.
    m_voices[chosen] = { true, isHeld, wish, audibility, m_frame, m_time };
    m_voices[chosen].wish.take = take;
    AudioCalls.Add("voice", wish.sample, gain, FindPlace(wish));
    if(namesVoices)
        kx7_debug("[DBG]: %7.2f s %s %d, %.2f loud, %.0f m away\n", static_cast<double>(m_time) / 1000.0,
                  sampleInfo[wish.sample].name, take + 1, static_cast<double>(gain),
                  IsPlain(wish.sample) ? 0.0 : static_cast<double>(FindDirection(wish).Magnitude()));
    return true;
}

// Nothing that is struck, dropped or stepped on sounds the same twice.
void cAudioManager::Play(const cSoundWish &wish) {
    if(!SampleManager.IsOpen() || wish.sample == NO_SAMPLE)
        return;
    cSoundWish own = wish;
    if(!IsPlain(wish.sample) && sampleInfo[wish.sample].kind == SampleInfo::ONCE)
        own.pitch *= Random(0.93f, 1.07f);
    // Not held: the voice lasts until its sample stops playing, however long ago it was asked for.
    StartVoice(own, false);
}

bool cAudioManager::Hold(const cSoundWish &wish) {
    if(!SampleManager.IsOpen() || wish.sample == NO_SAMPLE)
        return false;
    for(Voice &voice : m_voices) {
        // The side belongs to the identity, or the two halves from HoldAround would fall together
        // into one voice.
        const bool isIt = voice.isUsed && voice.isHeld && voice.wish.sample == wish.sample &&
                          voice.wish.entity == wish.entity && voice.wish.role == wish.role &&
                          voice.wish.side == wish.side;
        if(!isIt)
            continue;
        // The next UpdateVoices takes place, volume and pitch from here. The take may become -1
        // again, which does no harm because FindRest does not look at it in held voices.
        voice.wish = wish;
        voice.askedFrame = m_frame;
        voice.askedTime = m_time;
        return true;
    }
    // False when the sound is too quiet or finds no voice. Since the caller asks again in each
    // frame, it can still begin later.
    return StartVoice(wish, true);
}

void cAudioManager::HoldAround(const cSoundWish &wish) {
    const float HALF = 0.6f; // as loud as one from the middle
    cSoundWish half = wish;
    half.volume *= HALF;
    half.side = -1.0f;
    // Each half takes a voice of its own, and both count towards MAX_SAME.
    Hold(half);
    half.side = 1.0f;
    half.pitch *= 0.9f; // they run apart: nobody hears where it begins again
    Hold(half);
}

void cAudioManager::EndEntity(int entity) {
    // The entity is used directly as an index, so it must be a valid one.
    m_engines[entity] = {};
    m_isSilent[entity] = false;
    EndSpeech(entity);
    for(int i = 0; i < NUM_VOICES; i++)
        if(m_voices[i].isUsed && m_voices[i].wish.entity == entity) {
            SampleManager.Stop(i);
            m_voices[i].isUsed = false;
        }
}

void cAudioManager::UpdateVoices() {
    const bool isPaused = CTimer::GetIsPaused();
    // A time scale of 0.2 still plays at pitch 0.5, and one above 1 does not raise the pitch.
    const float slowness = std::clamp(CTimer::ms_fTimeScale, SLOWEST_PITCH, 1.0f);
    for(int i = 0; i < NUM_VOICES; i++) {
        Voice &voice = m_voices[i];
        if(!voice.isUsed)
            continue;
        const bool isOfWorld = voice.wish.role != ROLE_FRONT_END;
        if(isOfWorld)
            SampleManager.Pause(i, isPaused);
        if(isOfWorld && isPaused) {
            // Moving both marks along keeps a held voice from counting as abandoned after a long
            // pause. Sounds of the front end skip this and play on.
            voice.askedTime = m_time; // it goes on where it was
            voice.askedFrame = m_frame;
            continue;
        }
        // Who asks in each frame may be late in the frame, after this; a slow machine has long frames.
        const bool isOver =
            voice.isHeld && m_frame - voice.askedFrame > 1 && m_time - voice.askedTime > voice.wish.goesOn;
        // A held voice ends only when both limits are passed: asked for in frame 100, it survives
        // frame 101 whatever the time, and ends in 102 if more than goesOn milliseconds have gone
        // by.
        if(isOver || !SampleManager.IsPlaying(i)) {
            SampleManager.Stop(i);
            voice.isUsed = false;
            continue;
        }
        const float gain = FindGain(voice.wish);
        // ChooseVoice compares newcomers with this value, so it has to follow distance and age
        // rather than stay as it was at the start.
        voice.audibility = gain * sampleInfo[voice.wish.sample].priority * FindRest(voice);
        SampleManager.Set(i, FindDirection(voice.wish), gain * FindVolume(voice.wish),
                          voice.wish.pitch * (isOfWorld ? slowness : 1.0f));
    }
}

int cAudioManager::GetNumVoices() const {
    return static_cast<int>(
        std::count_if(std::begin(m_voices), std::end(m_voices), [](const Voice &voice) { return voice.isUsed; }));
}
