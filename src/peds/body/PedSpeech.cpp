#include "peds/body/PedSpeech.h"

#include "animation/AnimManager.h"
#include "audio/RzAudio.h"
#include "core/camera/Camera.h"
#include "core/game/Game.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "peds/body/Ped.h"

#include <array>

// ms. Random parts come on top.
struct CommentPause {
    uint32_t wait, randomWait;     // until he says anything else
    uint32_t repeat, randomRepeat; // until he says the same again
};
static const CommentPause USUAL = { 1000, 1000, 3000, 2000 };
static const CommentPause PAIN = { 500, 800, 500, 2 };
static const CommentPause HUNT = { 5000, 1000, 6000, 2000 };
static const CommentPause CommentWaitTime[] = {
    PAIN,                     // 103: dies
    PAIN,                     // thrown
    PAIN,                     // hurt
    PAIN,                     // falls
    { 100, 2, 100, 2 },       // shot
    { 500, 500, 2000, 1000 }, // burns
    USUAL,                    // is arrested
    USUAL,                    // 110: arrests
    USUAL,                    // the radio of a special patrol
    USUAL,                    // on a rope
    USUAL,
    { 6000, 6000, 6000, 6000 }, // from a helicopter
    { 6000, 6000, 6000, 6000 }, // from a boat
    USUAL,
    { 1000, 1000, 2000, 2000 }, // 117: locks on
    USUAL,
    USUAL,
    USUAL, // 120: flees
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    HUNT, // 128 to 134: the police at work
    HUNT,
    HUNT,
    HUNT,
    HUNT,
    HUNT,
    HUNT,
    USUAL,
    USUAL,
    USUAL,
    { 200, 200, 200, 200 }, // 138: threatens
    PAIN,                   // beaten
    USUAL,                  // 140
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    { 2000, 1000, 3000, 2000 }, // 148: solicits
    USUAL,
    USUAL, // 150
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    USUAL,
    { 1000, 1000, 5000, 5000 }, // 157: chats
    { 1000, 1000, 5000, 5000 }, // waits
};
static_assert(std::size(CommentWaitTime) == SPEECH_WAITS - SPEECH_DIES + 1, "one row for each comment, in that order");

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
    if(m_pFire && !CGame::germanGame)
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
