// Somebody goes to see what has happened, stands there for a while and goes on with his day.

#include "core/events/EventList.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "peds/body/PedAnims.h"
#include "peds/body/PedSpeech.h"

#include <cmath>

static uint32_t Draw(int least, int most) { return Now() + CGeneral::GetRandomNumberInRange(least, most); }
static bool OneInFour() { return (myrand() & 3) == 0; }

void CPed::SetInvestigateEvent(eEventType event, CVector2D position, float radius, uint16_t ms, float heading) {
    if(!IsPedInControl() || m_nCreatedBy == PED_CREATED_BY_MISSION)
        return;
    SetStoredState();
    bResumeWanderAtNode = false; // by then he is somewhere else
    SetPedState(PED_INVESTIGATE);
    m_nEventTimer = Now() + ms;
    m_eventType = event;
    m_eventOrThreat = position;
    m_distanceToCountSeekDone = radius;
    m_fAngleToEvent = heading;
    if(event < EVENT_SIGHT_CHAT)
        BlendAnim(*this, ANIM_HANDSCOWER, 4.0f);
    else
        m_lookTimer = 0;
}

void CPed::ClearInvestigateEvent() {
    const uint32_t HAS_SEEN_ENOUGH = 15000; // ms
    for(const AnimationId id : { ANIM_ROADCROSS, ANIM_XPRESSSCRATCH, ANIM_IDLE_HBHB, ANIM_IDLE_CHAT })
        if(CAnimBlendAssociation *anim = GetAnim(*this, id)) {
            FadeOut(anim, 8.0f);
            break;
        }
    if(m_eventType > EVENT_EXPLOSION)
        m_nEventTimer = Now() + HAS_SEEN_ENOUGH;
    bSpottedEvent = false;
    SetReference(m_pEventEntity, nullptr);
    ClearLookFlag();
    RestorePreviousState();
    if(m_nMoveState == PEDMOVE_NONE || m_nMoveState == PEDMOVE_STILL)
        SetMoveState(PEDMOVE_WALK);
}

// ---------------------------------------------------------------- on his way

static bool StandsBehindOthers(const CPed &ped, float distance) {
    const float IN_THE_CROWD = 1.2f, SHOULDER = 0.4f; // m
    const int LAST_WITH_CROWD = 21;
    if(ped.m_eventType < EVENT_PED_SET_ON_FIRE || ped.m_eventType > LAST_WITH_CROWD || distance >= IN_THE_CROWD)
        return false;
    for(int i = 0; i < ped.m_numNearPeds; i++)
        if(ped.m_nearPeds[i] &&
           (CVector2D(ped.m_nearPeds[i]->GetPosition()) - ped.m_eventOrThreat).Magnitude() < SHOULDER)
            return true;
    return false;
}

static void GoThere(CPed &ped, float distance, float radius) {
    const float HURRIES = 5.0f; // m
    const int LAST_TO_HURRY = 19;
    ped.m_vecSeekPos = CVector(ped.m_eventOrThreat.x, ped.m_eventOrThreat.y, ped.GetPosition().z);
    ped.Seek();
    if(ped.m_eventType <= LAST_TO_HURRY && distance > radius + HURRIES)
        ped.SetMoveState(PEDMOVE_RUN);
    else
        ped.SetMoveState(StandsBehindOthers(ped, distance) ? PEDMOVE_STILL : PEDMOVE_WALK);
}

// ---------------------------------------------------------------- there

// A victim: a look to both sides, and another at the victim.
static void LookAround(CPed &ped) {
    if(CAnimBlendAssociation *glance = GetAnim(ped, ANIM_ROADCROSS)) {
        FadeOut(glance, 8.0f);
        if(ped.m_pEventEntity)
            ped.SetLookFlag(ped.m_pEventEntity, true, true);
        ped.m_lookTimer = Draw(1500, 4000);
    } else if(OneInFour())
        ped.ClearInvestigateEvent();
    else {
        ped.ClearLookFlag();
        BlendAnim(ped, ANIM_ROADCROSS, 8.0f);
        ped.m_lookTimer = Draw(1000, 2500);
        ped.Say(SPEECH_CURIOUS);
    }
}

static void React(CPed &ped, AnimationId anim, AssocGroupId group, int least, int most) {
    BlendAnim(ped, anim, 4.0f, group);
    ped.m_lookTimer = Draw(least, most);
    if(!CGameInfo::germanGame)
        ped.Say(SPEECH_CURIOUS);
}

// A fire. Curious people stand and shift their weight, the others scratch their heads.
static void Stare(CPed &ped) {
    CAnimBlendAssociation *shifts = GetAnim(ped, ANIM_IDLE_HBHB);
    const auto stand = [&] { React(ped, ANIM_IDLE_STANCE, ped.m_animGroup, 1000, 2500); };
    const auto shift = [&](int least, int most) { React(ped, ANIM_IDLE_HBHB, ANIMGROUP_MAN, least, most); };
    if(ped.bCuriousAboutEvents) {
        if(shifts) {
            FadeOut(shifts, 4.0f);
            stand();
        } else if(!OneInFour())
            shift(2500, 5000);
        else
            ped.m_nEventTimer = 0;
    } else if(shifts) {
        FadeOut(shifts, 8.0f);
        React(ped, ANIM_XPRESSSCRATCH, ANIMGROUP_MAN, 1500, 4000);
    } else if(GetAnim(ped, ANIM_IDLE_STANCE)) {
        if(myrand() & 1)
            shift(1500, 4000);
        else
            React(ped, ANIM_XPRESSSCRATCH, ANIMGROUP_MAN, 1500, 4000);
    } else if(myrand() & 1)
        shift(1000, 2500);
    else
        stand();
}

// A shop window, a view: he looks about, then talks about it or ponders, then goes.
static void Comment(CPed &ped) {
    const AnimationId comment = ped.m_eventType == EVENT_SIGHT_CHAT ? ANIM_IDLE_CHAT : ANIM_XPRESSSCRATCH;
    if(CAnimBlendAssociation *glance = GetAnim(ped, ANIM_ROADCROSS)) {
        FadeOut(glance, 8.0f);
        BlendAnim(ped, comment, 4.0f);
        ped.m_lookTimer = Draw(2000, 5000);
    } else if(CAnimBlendAssociation *said = GetAnim(ped, comment)) {
        FadeOut(said, 8.0f);
        ped.ClearInvestigateEvent();
    } else if(ped.m_lookTimer == 0) {
        BlendAnim(ped, ANIM_ROADCROSS, 8.0f);
        ped.m_lookTimer = Draw(1000, 2500);
    } else
        ped.ClearInvestigateEvent();
}

static void ReactToEvent(CPed &ped) {
    const bool isTime = Now() > ped.m_lookTimer;
    switch(ped.m_eventType) {
    case EVENT_DEAD_PED:
    case EVENT_RUN_OVER_PED:
    case EVENT_RUN_OVER_COP:
        if(isTime)
            LookAround(ped);
        break;
    case EVENT_FIRE:
    case EVENT_EXPLOSION:
        if(isTime)
            Stare(ped);
        break;
    case EVENT_SIGHT_CHAT:
    case EVENT_SIGHT_PONDER:
        ped.m_fRotationDest = ped.m_fAngleToEvent;
        if(isTime)
            Comment(ped);
        break;
    default: break; // he only stands there
    }
}

void CPed::InvestigateEvent() {
    if(m_nWaitState == WAITSTATE_TURN_180)
        return;
    if(Now() > m_nEventTimer) {
        if(m_nEventTimer == 0) {
            ClearInvestigateEvent();
            return;
        }
        if(m_eventType <= EVENT_STAB_COP)
            SetWaitState(WAITSTATE_TURN_180);
        m_nEventTimer = 0;
        return;
    }
    const CVector2D way = m_eventOrThreat - CVector2D(GetPosition());
    const float distance = way.Magnitude(), radius = m_distanceToCountSeekDone;
    if(distance > radius) {
        GoThere(*this, distance, radius);
        return;
    }
    m_fRotationDest = way.Heading();
    SetMoveState(PEDMOVE_STILL);
    ReactToEvent(*this);
}
