#pragma once

#include "TestDemoCity.h"
#include "TestModels.h"
#include "TestVehicles.h"
#include "TestWorld.h"
#include "collision/ColPoint.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "core/camera/views/CamMath.h"
#include "core/camera/views/CamRoom.h"
#include "core/math/General.h"
#include "core/menu/Frontend.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>
#include <cmath>

// Somebody who goes along the ways of the demo city, and the camera after him. After each frame the picture is
// measured.
class CameraTour {
public:
    struct Result {
        int frames = 0;
        int near = 0;                // closer to him than 1.5 m
        int hidden = 0, clipped = 0; // he is behind something; the near clip plane cuts something
        int buried = 0;              // no ground below the camera
        int jumps = 0;               // of the distance, in a frame
        float fastestSlide = 0.0f;   // m a frame, without the jumps
    } result;

    bool isTalkative = false; // tells what went wrong, and where

    virtual ~CameraTour() {
        CWorld::Remove(m_player);
        FindPlayerInfo().m_pPed = nullptr;
        delete m_player;
        TheCamera.Init();
        FrontEndMenuManager.m_PrefsAspectRatio = m_aspectBefore;
    }

    void StartAt(int node) {
        m_from = node;
        m_to = ThePaths.GetConnectedIndex(ThePaths.m_pathNodes[node].firstLink);
        m_way = 0.0f;
        PutAtStart();
        TheCamera.SetCameraDirectlyBehindForFollowPed_CamOnAString();
        TheCamera.m_aCams[0].Distance = 30.0f;
        const int SETTLES = 50; // frames: the view may come from anywhere
        for(int i = 0; i < SETTLES; i++)
            Frame();
        m_hasBefore = false;
    }

    void Go(float metres, float speed) { // m/s
        const float step = speed * Seconds();
        for(float way = 0.0f; way < metres; way += step) {
            const float length = (End(m_to) - End(m_from)).Magnitude2D();
            if(m_way >= length) {
                m_way -= length;
                ChooseNext();
            }
            Move(step);
            Frame();
            if(StandsFree())
                Measure();
            else
                m_hasBefore = false;
        }
    }

protected:
    CPlayerPed *m_player;
    CEntity *m_body; // who or what is followed
    int m_from = 0, m_to = 0;
    float m_way = 0.0f; // m between the two
    float m_heading = 0.0f;

    CameraTour(float framesPerSecond, float jump) : m_jump(jump) {
        CTimer::ms_fixedStepMs = 1000.0 / framesPerSecond;
        m_aspectBefore = FrontEndMenuManager.m_PrefsAspectRatio;
        FrontEndMenuManager.m_PrefsAspectRatio = ASPECT_RATIO_16_9;
        CColStore::LoadAllCollision();
        ThePaths.LoadPathFindData();
        ThePaths.PreparePathData();
        m_body = m_player = new CPlayerPed();
        m_player->m_nCreatedBy = PED_CREATED_BY_MISSION_FROZEN;
        FindPlayerInfo().m_pPed = m_player;
        CWorld::Add(m_player);
    }

    virtual void PutAtStart() = 0;
    virtual void Move(float step) = 0;   // m
    virtual bool StandsFree() const = 0; // these bodies go through what stands in their way

    static float Seconds() { return static_cast<float>(CTimer::ms_fixedStepMs) / 1000.0f; }
    static CVector End(int node) { return ThePaths.m_pathNodes[node].GetPosition(); }
    static float FindGround(const CVector &place) {
        bool found;
        const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z + 1.5f, &found);
        return found ? ground : place.z;
    }

private:
    float m_jump; // m a frame
    decltype(CMenuManager::m_PrefsAspectRatio) m_aspectBefore;
    bool m_hasBefore = false;
    float m_distance = 0.0f;

    void ChooseNext() {
        const CPathNode &node = ThePaths.m_pathNodes[m_to];
        int next = ThePaths.GetConnectedIndex(node.firstLink + myrand() % node.numLinks);
        if(next == m_from && node.numLinks > 1)
            next = ThePaths.GetConnectedIndex(node.firstLink + (myrand() % node.numLinks));
        m_from = m_to;
        m_to = next;
    }

    void Frame() {
        CTimer::Update();
        CWorld::Remove(m_body);
        CWorld::Add(m_body);
        TheCamera.Process();
    }

    bool Sees(const CVector &from, const CVector &to) const {
        return CWorld::GetIsLineOfSightClear(from, to, BUILDINGS | OBJECTS, { .ignore = m_body, .asCamera = true });
    }

    bool IsClipped() const {
        const CVector camera = TheCamera.GetPosition();
        const float near = GetNearClip();
        const float wide = std::tan(DegToRad(CDraw::ms_fScaledFOV) * 0.5f) * near, high = wide / CDraw::ms_fAspectRatio;
        for(int i = 0; i < 4; i++)
            if(!Sees(camera, camera + TheCamera.GetForward() * near + TheCamera.GetRight() * (i & 1 ? wide : -wide) +
                                 TheCamera.GetUp() * (i & 2 ? high : -high)))
                return true;
        return false;
    }

    static bool IsBuried() {
        const CVector camera = TheCamera.GetPosition();
        bool found = false;
        for(float beside : { 0.0f, 0.1f }) // there are cracks in the ground
            if(!found)
                CWorld::FindGroundZFor3DCoord(camera.x + beside, camera.y + beside, camera.z, &found);
        return !found;
    }

    void Tell(const char *what, float distance) const {
        const CVector &place = m_body->GetPosition();
        printf("%s at (%.1f, %.1f), %.2f m away after %.2f m\n", what, place.x, place.y, distance, m_distance);
    }

    void Measure() {
        const CVector head = TheCamera.GetActiveCam().m_vecTargetCoorsForTransition;
        const float distance = (TheCamera.GetPosition() - head).Magnitude();
        const bool isHidden = !Sees(head, TheCamera.GetPosition()), isClipped = IsClipped(), isBuried = IsBuried();
        const float slide = m_hasBefore ? std::abs(distance - m_distance) : 0.0f;
        const bool isJump = slide > m_jump;
        const struct {
            bool isWrong;
            const char *name;
        } faults[] = { { isHidden, "hidden" }, { isClipped, "clipped" }, { isBuried, "buried" }, { isJump, "jump" } };
        for(const auto &fault : faults)
            if(fault.isWrong && isTalkative)
                Tell(fault.name, distance);
        result.frames++;
        result.near += distance < 1.5f;
        result.hidden += isHidden;
        result.clipped += isClipped;
        result.buried += isBuried;
        result.jumps += isJump;
        if(!isJump)
            result.fastestSlide = std::max(result.fastestSlide, slide);
        m_hasBefore = true;
        m_distance = distance;
    }
};

// On foot along the pavements, turning on the spot at each corner; a hand turns the camera after him by mouse.
class CameraWalk : public CameraTour {
public:
    CameraWalk(float framesPerSecond, float aside) : CameraTour(framesPerSecond, 0.5f), m_aside(aside) {}
    ~CameraWalk() override { CPad::NewMouseControllerState.Clear(); }

private:
    float m_aside; // radians; where the hand wants to look beside the way ahead

    void PutAtStart() override { Move(0.0f); }
    void Move(float step) override {
        m_way += step;
        const CVector way = End(m_to) - End(m_from);
        CVector position = End(m_from) + way * (m_way / std::max(way.Magnitude2D(), 0.1f));
        position.z = FindGround(position) + 1.04f;
        m_heading = HeadingOf(way);
        m_player->SetPosition(position);
        if(!CCamera::m_bUseMouse3rdPerson)
            m_player->SetHeading(m_heading - HALFPI);

        const float MOST = 0.12f; // radians a frame
        const float wanted = Wrapped(m_heading + PI + m_aside - TheCamera.m_aCams[0].Beta);
        const float turn = std::clamp(wanted * 0.15f, -MOST, MOST);
        CPad::NewMouseControllerState.x = -turn / (2.5f * CCamera::m_fMouseAccelHorzntl * 70.0f / 80.0f);
    }
    bool StandsFree() const override {
        for(float height : { -0.3f, 0.3f, 0.8f })
            if(CWorld::TestSphereAgainstWorld(m_player->GetPosition() + CVector(0.0f, 0.0f, height), 0.3f, m_player,
                                              BUILDINGS | VEHICLES | OBJECTS))
                return false;
        return true;
    }
};

// In a car along the streets, in its lane.
class CameraDrive : public CameraTour {
public:
    explicit CameraDrive(float framesPerSecond) : CameraTour(framesPerSecond, 1.0f) {
        m_car = new CTestCar(VEHICLE_CREATED_BY_MISSION);
        m_car->pHandling = &m_handling;
        m_car->SetModelIndexNoCreate(CAR);
        CWorld::Add(m_car);
        m_body = m_car;
        m_player->m_pMyVehicle = m_car;
        m_player->m_bInVehicle = true;
        m_player->SetPedState(PED_DRIVING);
        m_player->bRespondsToCollision = false;
    }
    ~CameraDrive() override {
        m_player->m_pMyVehicle = nullptr;
        CWorld::Remove(m_car);
        delete m_car;
    }

private:
    enum { CAR = 6450 };
    static constexpr float AHEAD = 7.0f; // m, the point that it steers for

    CTestModel m_shape{ CAR, { 1.0f, 2.4f, 0.7f } };
    tHandlingData m_handling = {};
    CTestCar *m_car;
    CVector m_place;

    CVector FindAim() const {
        const float LANE = 2.5f; // m, right of the middle
        CVector way = End(m_to) - End(m_from);
        way /= std::max(way.Magnitude2D(), 0.1f);
        return End(m_from) + way * m_way + CVector(way.y, -way.x, 0.0f) * LANE;
    }
    void PutAtStart() override {
        m_heading = HeadingOf(End(m_to) - End(m_from));
        m_place = FindAim() - FromAngles(m_heading, 0.0f) * AHEAD;
        Move(0.0f);
    }
    void Move(float step) override {
        const float MOST = 1.3f * Seconds(); // radians
        const CVector aim = FindAim();
        if((aim - m_place).Magnitude2D() < AHEAD)
            m_way += step;
        m_heading += std::clamp(Wrapped(HeadingOf(aim - m_place) - m_heading), -MOST, MOST);
        m_place += FromAngles(m_heading, 0.0f) * step;
        m_place.z = FindGround(CVector(m_place.x, m_place.y, std::max(m_place.z, aim.z))) + 0.7f;
        m_car->SetPosition(m_place);
        m_car->SetHeading(m_heading - HALFPI);
        m_car->m_vecMoveSpeed = FromAngles(m_heading, 0.0f) * (step / (Seconds() * 50.0f));
        m_player->SetPosition(m_place);
    }
    bool StandsFree() const override {
        return (FindAim() - m_place).Magnitude2D() < 2.0f * AHEAD &&
               !CWorld::TestSphereAgainstWorld(m_place + CVector(0.0f, 0.0f, 0.6f), 1.0f, m_car,
                                               BUILDINGS | VEHICLES | OBJECTS, true);
    }
};
