#pragma once

#include "peds/body/Ped.h"

class CPtrList;
struct C2dEffect;

const int STEAL_WISH_LIST_SIZE = 16;

// Passers-by, gang members, criminals: everybody without an office.
class CCivilianPed : public CPed {
public:
    bool m_bSeeksCarsToSteal;
    int32_t m_nCarScanCounter = 0; // frames
    bool m_bStealOccupiedCars = false;
    bool m_bHeadingForCar = false;
    int32_t m_aStealWishList[STEAL_WISH_LIST_SIZE] = {}; // models
    bool m_bSeeksAttractorsWhenDry = true;
    int32_t m_nAttractorScanCounter = 0; // frames

    explicit CCivilianPed(ePedType type, int model = -1); // -1: looks like nobody yet

    void ProcessControl() override;
    void CivilianAI(); // CivilianThreats.cpp: how he takes threats
    void EnterVacantNearbyCars();
    void UseNearbyAttractors();
    void FindNearbyAttractorsSectorList(CPtrList &list, float &bestDistSq, C2dEffect *&effect, CEntity *&entity);
    bool IsAttractedTo(int8_t attractorType);
    bool IsOnStealWishList(int model);
    void KeepCompany(); // PaidCompany.cpp: to a player who has picked her up

private:
    CVehicle *FindCarToSteal();
};
