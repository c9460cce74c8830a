// What catches the eye of somebody with time: people, cars, shop windows, a chat.

#include "collision/SurfaceTable.h"
#include "control/paths/PathFind.h"
#include "core/events/EventList.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "modelinfo/2dEffect.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/body/Ped.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/PedAttractor.h"
#include "peds/kinds/PedStats.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

static const float FIELD_OF_VIEW = 1.0472f; // radians to each side

static bool MayLookRound(CPed &ped) {
    const ePedType type = ped.m_nPedType;
    const bool hasEyes =
        IsCivilian(type) || type == PEDTYPE_CRIMINAL || type == PEDTYPE_PROSTITUTE || ped.IsGangMember();
    const bool isFree = ped.IsPedInControl() || ped.m_nPedState == PED_DRIVING;
    return hasEyes && isFree && Now() > ped.m_lookTimer;
}

static void LookFor4Seconds(CPed &ped, CEntity *entity) {
    ped.SetLookFlag(entity, true);
    ped.m_lookTimer = Now() + 4000;
}

void CPed::LookForSexyPeds() {
    const float RANGE = 10.0f; // m
    if(!MayLookRound(*this))
        return;
    for(int i = 0; i < m_numNearPeds; i++) {
        CPed *ped = m_nearPeds[i];
        const bool isNear = (ped->GetPosition() - GetPosition()).MagnitudeSqr() < RANGE * RANGE;
        const bool isSexier = ped->m_pedStats && m_pedStats && ped->m_pedStats->sexiness > m_pedStats->sexiness;
        if(!isNear || !isSexier || IsWoman(ped->m_nPedType) == IsWoman(m_nPedType) || !CanSeeEntity(ped, FIELD_OF_VIEW))
            continue;
        LookFor4Seconds(*this, ped);
        Say(IsWoman(m_nPedType) ? SPEECH_LIKES_MAN : SPEECH_LIKES_WOMAN);
        return;
    }
    // The timer goes on: whoever finds nobody looks at the cars next.
}

static const int MAX_VEHICLES = 6;

static int FindVehiclesNear(const CPed &ped, CVehicle **vehicles) {
    const float RANGE = 10.0f; // m
    int16_t count = 0;
    CWorld::FindObjectsInRange(ped.GetPosition(), RANGE, true, &count, MAX_VEHICLES,
                               reinterpret_cast<CEntity **>(vehicles), VEHICLES);
    return count;
}

// The dearest one above a price, of those that `suits` lets pass.
template <class Suits>
static CVehicle *FindDearest(const CPed &ped, int price, Suits suits) {
    CVehicle *vehicles[MAX_VEHICLES], *best = nullptr;
    const int count = FindVehiclesNear(ped, vehicles);
    for(int i = 0; i < count; i++) {
        const tHandlingData *handling = vehicles[i]->pHandling;
        if(handling && handling->m_monetaryValue > price && vehicles[i] != ped.m_pMyVehicle && suits(*vehicles[i])) {
            best = vehicles[i];
            price = handling->m_monetaryValue;
        }
    }
    return best;
}

void CPed::LookForSexyCars() {
    const int DREAM_CAR = 40000;
    if(!MayLookRound(*this))
        return;
    if(CVehicle *car = FindDearest(*this, DREAM_CAR, [](const CVehicle &) { return true; }))
        LookFor4Seconds(*this, car);
    else
        m_lookTimer = Now() + 10000;
}

// ---------------------------------------------------------------- shop windows, views

static const float SPOT_RANGE = 8.0f; // m

struct InterestingSpot {
    const C2dEffect *effect = nullptr;
    CVector position = { 0.0f, 0.0f, 0.0f };
    CVector direction = { 0.0f, 0.0f, 0.0f };
};

static bool FindSpot(const CPed &ped, CEntity &entity, InterestingSpot &spot) {
    const CBaseModelInfo *model = CModelInfo::GetModelInfo(entity.m_modelIndex);
    if(!model || model->m_num2dEffects == 0 || !entity.GetIsTouching(ped.GetPosition(), SPOT_RANGE))
        return false;
    for(int i = 0; i < model->m_num2dEffects; i++) {
        const C2dEffect *effect = model->Get2dEffect(i);
        if(!effect || effect->type != EFFECT_ATTRACTOR || effect->attractor.probability < (myrand() & 255))
            continue;
        const CVector position = entity.GetMatrix() * effect->pos;
        if((position - ped.GetPosition()).MagnitudeSqr() >= SPOT_RANGE * SPOT_RANGE)
            continue;
        spot = { effect, position, Multiply3x3(entity.GetMatrix(), effect->attractor.dir) };
        return true;
    }
    return false;
}

bool CPed::LookForInterestingNodes() {
    const float SECTORS_WITHIN = 50.0f; // m: large buildings stand in the list of their middle
    if(Now() <= m_chatTimer)
        return false;
    InterestingSpot spot;
    const CVector &pos = GetPosition();
    CSectorWalk walk(
        CRect(pos.x - SECTORS_WITHIN, pos.y - SECTORS_WITHIN, pos.x + SECTORS_WITHIN, pos.y + SECTORS_WITHIN));
    while(CSector *sector = walk.Next())
        for(const eSectorList list : { SECTORLIST_BUILDINGS, SECTORLIST_OBJECTS })
            for(const CPtrNode *node = sector->m_lists[list].first; node && !spot.effect; node = node->next)
                FindSpot(*this, *static_cast<CEntity *>(node->item), spot);
    if(!spot.effect)
        return false;

    const CVector way = spot.position - pos;
    const float heading = way.Heading();
    const bool stops = static_cast<uint16_t>(myrand()) < m_randomSeed; // some hurry all their life
    if(!stops) {
        m_chatTimer = Now() + 2000;
        if(Now() > m_lookTimer) {
            SetLookFlag(heading, true);
            SetLookTimer(1000);
        }
        return false;
    }
    // Goes there and comments on it, or scratches his head.
    const bool maybeChats = spot.effect->attractor.type != 1 || (myrand() & 1);
    SetInvestigateEvent(maybeChats ? EVENT_SIGHT_CHAT : EVENT_SIGHT_PONDER, spot.position, 0.1f, 15000,
                        spot.direction.Heading());
    return true;
}

// ---------------------------------------------------------------- company and prey

bool CPed::WillChat(CPed *other) {
    const bool crosses =
        m_pLastPathNode && m_pNextPathNode && ThePaths.TestCrossesRoad(m_pLastPathNode, m_pNextPathNode);
    if(crosses || other == this || m_surfaceTouched == SURFACE_TARMAC)
        return false;
    if(m_nPedType == other->m_nPedType)
        return true;
    return m_nPedType != PEDTYPE_CRIMINAL && other->m_nPedType != PEDTYPE_COP && !other->IsPlayer() &&
           !IsGangMember() && !other->IsGangMember();
}

void CPed::SetChat(CEntity *other, uint32_t ms) {
    if(!CanSetPedState())
        return;
    if(m_nPedState != PED_CHAT) {
        m_nLastPedState = PED_NONE;
        SetStoredState();
    }
    SetPedState(PED_CHAT);
    m_nMoveState = PEDMOVE_STILL;
    SetLookFlag(other, true, true);
    m_chatTimer = Now() + ms;
    m_lookTimer = Now() + 3000;
}

void CPed::LookForChat() {
    const float RANGE = 1.8f; // m
    if(Now() <= m_chatTimer)
        return;
    m_chatTimer = Now() + CGeneral::GetRandomNumberInRange(200, 8300); // for shop windows too
    if(myrand() & 1)
        return;
    for(int i = 0; i < m_numNearPeds; i++) {
        CPed *ped = m_nearPeds[i];
        const bool isNear = (ped->GetPosition() - GetPosition()).MagnitudeSqr() < RANGE * RANGE;
        if(ped->m_nPedState != PED_WANDER_PATH || !isNear || !CanSeeEntity(ped, FIELD_OF_VIEW) ||
           !ped->CanSeeEntity(this, FIELD_OF_VIEW) || !WillChat(ped))
            continue;
        const uint32_t ms = CGeneral::GetRandomNumberInRange(9000, 11000);
        SetChat(ped, ms);
        ped->SetChat(this, ms);
    }
}

// A thief takes a car that is worth it, or somebody's purse.
void CPed::LookForPrey() {
    const int WORTH_STEALING = 2000;
    const float ARMS_LENGTH = 7.0f; // m
    if(Now() <= m_carJackTimer)
        return;
    if(myrand() % 100 < 10) {
        m_carJackTimer = Now() + 5000;
        CVehicle *car = FindDearest(*this, WORTH_STEALING, [](const CVehicle &vehicle) {
            const bool stands = vehicle.m_vecMoveSpeed.MagnitudeSqr() <= 0.1f * 0.1f;
            return vehicle.m_entityStatus != STATUS_WRECKED && stands && vehicle.IsCar() && vehicle.IsVehicleNormal();
        });
        if(car)
            SetObjective(OBJECTIVE_ENTER_CAR_AS_DRIVER, car);
        return;
    }
    if(m_nObjective == OBJECTIVE_MUG_CHAR || (myrand() & 7) != 0)
        return;
    for(int i = 0; i < m_numNearPeds; i++) {
        CPed *ped = m_nearPeds[i];
        if((ped->GetPosition() - GetPosition()).MagnitudeSqr() > ARMS_LENGTH * ARMS_LENGTH)
            break;
        const ePedType type = ped->m_nPedType;
        const bool isVictim =
            IsCivilian(type) || type == PEDTYPE_CRIMINAL || type == PEDTYPE_SPECIAL || type == PEDTYPE_PROSTITUTE;
        if(isVictim && ped->m_nCreatedBy != PED_CREATED_BY_MISSION && ped->IsPedShootable() &&
           ped->m_nObjective != OBJECTIVE_MUG_CHAR) {
            SetObjective(OBJECTIVE_MUG_CHAR, ped);
            break;
        }
    }
    m_carJackTimer = Now() + 5000;
}

void CPed::ScanForInterestingStuff() {
    if(!IsPedInControl() || m_nObjective != OBJECTIVE_NONE || m_nCreatedBy == PED_CREATED_BY_MISSION)
        return;
    LookForSexyPeds();
    LookForSexyCars();
    if(LookForInterestingNodes())
        return;
    if(m_nPedType == PEDTYPE_CRIMINAL)
        LookForPrey();
    if(m_nPedState == PED_WANDER_PATH)
        LookForChat();
}
