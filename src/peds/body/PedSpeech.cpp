#include "peds/body/PedSpeech.h"

#include "animation/AnimManager.h"
#include "audio/RzAudio.h"
#include "core/camera/Camera.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "peds/body/Ped.h"

#include <algorithm>
#include <array>

// ms. Random parts come on top.
struct CommentPause {
    uint32_t wait = 1000, randomWait = 1000;     // until he says anything else
    uint32_t repeat = 3000, randomRepeat = 2000; // until he says the same again
};
static constexpr CommentPause PAIN = { 500, 800, 500, 2 }, HUNT = { 5000, 1000, 6000, 2000 },
                              LOUDSPEAKER = { 6000, 6000, 6000, 6000 }, CHAT = { 1000, 1000, 5000, 5000 };

// By comment, from SPEECH_DIES on. Those that are not named here have the usual pauses.
static constexpr auto CommentWaitTime = [] {
    std::array<CommentPause, SPEECH_WAITS - SPEECH_DIES + 1> times;
    const auto set = [&times](ePedSpeech first, ePedSpeech last, const CommentPause &pause) {
        std::fill(&times[first - SPEECH_DIES], &times[last - SPEECH_DIES] + 1, pause);
    };
    set(SPEECH_DIES, SPEECH_FALLS, PAIN);
    set(SPEECH_SHOT, SPEECH_SHOT, { 100, 2, 100, 2 });
    set(SPEECH_BURNS, SPEECH_BURNS, { 500, 500, 2000, 1000 });
    set(SPEECH_ORDERS_FROM_HELI, SPEECH_ORDERS_FROM_BOAT, LOUDSPEAKER);
    set(SPEECH_LOCKS_ON, SPEECH_LOCKS_ON, { 1000, 1000, 2000, 2000 });
    set(SPEECH_SERVES, SPEECH_STOPS_SOMEBODY, HUNT);
    set(SPEECH_THREATENS, SPEECH_THREATENS, { 200, 200, 200, 200 });
    set(SPEECH_BEATEN, SPEECH_BEATEN, PAIN);
    set(SPEECH_SOLICITS, SPEECH_SOLICITS, { 2000, 1000, 3000, 2000 });
    set(SPEECH_CHATS, SPEECH_WAITS, CHAT);
    return times;
}();

static uint32_t Draw(uint32_t fixed, uint32_t random) {
    return fixed + static_cast<uint32_t>((myrand() & 0xFFFF) * static_cast<uint64_t>(random) / 65536);
}

// Who races past hears only what matters.
static bool IsHeardAtSpeed(uint16_t comment, float cameraSpeed) {
    const bool isPain = comment >= SPEECH_THROWN && comment <= SPEECH_FALLS;
    if(cameraSpeed > 1.65f)
        return isPain;
    const bool isLoud =
        isPain || comment == SPEECH_DIES || comment == SPEECH_CALLS_TAXI || comment == SPEECH_JUMPS_ASIDE;
    if(cameraSpeed > 1.25f)
        return isLoud;
    const bool isAngry = comment >= SPEECH_CRASHES && comment <= SPEECH_CURSES_DRIVER;
    return cameraSpeed <= 0.9f || isLoud || isAngry || comment == SPEECH_BURNS || comment == SPEECH_FLEES;
}

void CPed::Say(uint16_t comment) {
    const float HIGH_ABOVE = 3.0f; // m
    if(comment < SPEECH_DIES || comment > SPEECH_WAITS || GetPosition().z > TheCamera.GetPosition().z + HIGH_ABOVE ||
       !IsHeardAtSpeed(comment, TheCamera.m_fCameraAverageSpeed) || comment >= m_pendingComment)
        return;
    const CommentPause &pause = CommentWaitTime[comment - SPEECH_DIES];
    if(comment != SPEECH_DIES && comment == m_lastComment &&
       Now() < m_commentStartTime + Draw(pause.repeat, pause.randomRepeat))
        return;
    m_pendingComment = comment;
}

void CPed::Say(uint16_t comment, int32_t delayMs) {
    if(m_queuedSound != PED_SOUND_NONE)
        return;
    m_queuedSound = comment;
    m_queuedSoundTime = Now() + delayMs;
}

bool CPed::ServiceTalkingWhenDead() { return m_pendingComment == SPEECH_DIES; }

void CPed::ServiceTalking() {
    if(m_queuedSound != PED_SOUND_NONE && Now() > m_queuedSoundTime) {
        Say(static_cast<uint16_t>(m_queuedSound));
        m_queuedSound = PED_SOUND_NONE;
    }
    if(bHasBodyPartMissing && m_bodyPartBleeding == PED_NODE_HEAD)
        return;
    if(m_pFire && !CGameInfo::germanGame)
        m_pendingComment = SPEECH_BURNS;
    if(m_pendingComment == PED_COMMENT_NONE)
        return;
    if(m_pendingComment == SPEECH_DIES)
        m_commentWaitUntil = Now() - 1; // interrupts everything
    if(m_commentWaitUntil >= Now())
        return;

    RzAudio.PlayOneShot(m_audioEntityId, m_pendingComment, 1.0f);
    const CommentPause &pause = CommentWaitTime[m_pendingComment - SPEECH_DIES];
    m_commentStartTime = Now();
    m_commentWaitUntil = Now() + Draw(pause.wait, pause.randomWait);
    if(m_pendingComment == SPEECH_SERVES && IsPlayer())
        m_commentWaitUntil += 2000;
    m_lastComment = m_pendingComment;
    m_pendingComment = PED_COMMENT_NONE;
}
