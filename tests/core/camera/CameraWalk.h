#pragma once

#include "TestDemoCity.h"
#include "TestWorld.h"
#include "collision/ColPoint.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "core/camera/views/CamMath.h"
#include "core/camera/views/CamRoom.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>
#include <cmath>

// Somebody who walks along the pavements of the demo city, and a hand that turns the camera after him by mouse. After
// each frame the picture is measured.
class CameraWalk {
public:
    struct Result {
        int frames = 0, near = 0, hidden = 0, clipped = 0, buried = 0;
        int jumpsIn = 0, jumpsOut = 0; // of the distance, above half a metre in a frame
        float fastestTurn = 0.0f;      // degrees a frame, that the hand did not ask for
        float fastestMove = 0.0f;      // m a frame, beside the player's own, without the jumps
    } result;

    bool isTalkative = false;

    CameraWalk(float framesPerSecond, float aside) : m_aside(aside) {
        CTimer::ms_fixedStepMs = 1000.0 / framesPerSecond;
        CColStore::LoadAllCollision();
        ThePaths.LoadPathFindData();
        ThePaths.PreparePathData();
        m_player = new CPlayerPed();
        m_player->m_nCreatedBy = PED_CREATED_BY_MISSION_FROZEN;
        CWorld::Players[0].m_pPed = m_player;
        CWorld::Add(m_player);
    }
    ~CameraWalk() {
        CWorld::Remove(m_player);
        CWorld::Players[0].m_pPed = nullptr;
        delete m_player;
        TheCamera.Init();
        CPad::NewMouseControllerState.Clear();
    }

    void StartAt(int node) {
        m_from = node;
        m_to = ThePaths.GetConnectedIndex(ThePaths.m_pathNodes[node].firstLink);
        m_way = 0.0f;
        Place();
        TheCamera.SetCameraDirectlyBehindForFollowPed_CamOnAString();
        TheCamera.m_aCams[0].Distance = 30.0f;
        Frame();
        m_hasBefore = false;
    }

    void Walk(float metres, float speed) {
        for(float way = 0.0f; way < metres;) {
            const float step = speed * static_cast<float>(CTimer::ms_fixedStepMs) / 1000.0f;
            way += step;
            m_way += step;
            const float length = (End(m_to) - End(m_from)).Magnitude2D();
            if(m_way >= length) {
                m_way -= length;
                Choose();
            }
            Place();
            TurnHand();
            Frame();
            if(StandsFree())
                Measure();
            else
                m_hasBefore = false;
        }
    }

private:
    CPlayerPed *m_player;
    float m_aside; // radians; where the hand wants to look beside the way ahead
    int m_from = 0, m_to = 0;
    float m_way = 0.0f, m_heading = 0.0f;
    bool m_hasBefore = false;
    float m_distance = 0.0f, m_turn = 0.0f;
    CVector m_relative;

    static CVector End(int node) { return ThePaths.m_pathNodes[node].GetPosition(); }

    void Choose() {
        const CPathNode &node = ThePaths.m_pathNodes[m_to];
        int next = ThePaths.GetConnectedIndex(node.firstLink + myrand() % node.numLinks);
        if(next == m_from && node.numLinks > 1)
            next = ThePaths.GetConnectedIndex(node.firstLink + (myrand() % node.numLinks));
        m_from = m_to;
        m_to = next;
    }

    void Place() {
        const CVector way = End(m_to) - End(m_from);
        CVector position = End(m_from) + way * (m_way / std::max(way.Magnitude2D(), 0.1f));
        bool found;
        const float ground = CWorld::FindGroundZFor3DCoord(position.x, position.y, position.z + 1.5f, &found);
        position.z = (found ? ground : position.z) + 1.04f;
        m_heading = HeadingOf(way);
        m_player->SetPosition(position);
        if(!CCamera::m_bUseMouse3rdPerson)
            m_player->SetHeading(m_heading - HALFPI);
    }

    void TurnHand() {
        const float MOST = 0.12f; // radians a frame
        const float wanted = Wrapped(m_heading + PI + m_aside - TheCamera.m_aCams[0].Beta);
        m_turn = std::clamp(wanted * 0.15f, -MOST, MOST);
        CPad::NewMouseControllerState.x = -m_turn / (2.5f * CCamera::m_fMouseAccelHorzntl * 70.0f / 80.0f);
    }

    void Frame() {
        CTimer::Update();
        CWorld::Remove(m_player);
        CWorld::Add(m_player);
        TheCamera.Process();
    }

    // This body walks through what stands in its way.
    bool StandsFree() const {
        for(float height : { -0.3f, 0.3f, 0.8f })
            if(CWorld::TestSphereAgainstWorld(m_player->GetPosition() + CVector(0.0f, 0.0f, height), 0.3f, m_player,
                                              true, true, false, true, false, false))
                return false;
        return true;
    }

    bool Sees(const CVector &from, const CVector &to) const {
        CWorld::pIgnoreEntity = m_player;
        const bool isClear = CWorld::GetIsLineOfSightClear(from, to, true, true, false, true, false, false, true);
        CWorld::pIgnoreEntity = nullptr;
        return isClear;
    }

    // For a thorough measurement: what made the camera jump, and where.
    void Tell(const char *what, const CVector &head, const CVector &camera) const {
        CColPoint hit;
        CEntity *entity = nullptr;
        CWorld::pIgnoreEntity = m_player;
        CWorld::ProcessLineOfSight(head, camera + (camera - head), hit, entity, true, true, false, true, false, false,
                                   true);
        CWorld::pIgnoreEntity = nullptr;
        const char *name = entity ? CModelInfo::GetModelInfo(entity->m_modelIndex)->GetName() : "-";
        printf("%s %s (%.1f, %.1f) from %.2f to %.2f m\n", what, name, head.x, head.y, m_distance,
               (camera - head).Magnitude());
    }

    void Measure() {
        const CVector camera = TheCamera.GetPosition();
        const CVector head = TheCamera.GetActiveCam().m_vecTargetCoorsForTransition;
        const float distance = (camera - head).Magnitude();
        const float near = GetNearClip();
        const float wide = std::tan(DegToRad(CDraw::ms_fScaledFOV) * 0.5f) * near, high = wide / CDraw::ms_fAspectRatio;
        bool isClipped = false;
        for(int i = 0; i < 4; i++)
            isClipped |=
                !Sees(camera, camera + TheCamera.GetForward() * near + TheCamera.GetRight() * (i & 1 ? wide : -wide) +
                                  TheCamera.GetUp() * (i & 2 ? high : -high));
        bool found = false;
        for(float beside : { 0.0f, 0.1f }) // there are cracks in the ground
            if(!found)
                CWorld::FindGroundZFor3DCoord(camera.x + beside, camera.y + beside, camera.z, &found);

        if(isTalkative && (isClipped || !found))
            Tell(found ? "CLIP" : "BURIED", head, camera);
        result.frames++;
        result.near += distance < 1.5f;
        result.hidden += !Sees(head, camera);
        result.clipped += isClipped;
        result.buried += !found;
        const CVector relative = camera - head;
        if(m_hasBefore) {
            if(distance - m_distance < -0.5f) {
                result.jumpsIn++;
                if(isTalkative)
                    Tell("JUMP", head, camera);
            } else if(distance - m_distance > 0.5f)
                result.jumpsOut++;
            else
                result.fastestMove = std::max(result.fastestMove, std::abs(distance - m_distance));
            const float turned = Wrapped(HeadingOf(relative) - HeadingOf(m_relative));
            result.fastestTurn = std::max(result.fastestTurn, std::abs(RadToDeg(Wrapped(turned - m_turn))));
        }
        m_hasBefore = true;
        m_distance = distance;
        m_relative = relative;
    }
};
