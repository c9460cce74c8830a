#include "CommandStage.h"
#include "control/traffic/CarCtrl.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "modelinfo/VehicleModelInfo.h"

static const CommandTable vehicles(
    {
        DOES("SET_CAR_GARAGE_FLAG $car 0", car->bKeepsColour),
        DOES("SET_CAR_ONLY_DAMAGED_BY_PLAYER $car 1", car->bOnlyDamagedByPlayer),
        DOES("SET_CAR_PROOFS $car 0 1 0 1 0", car->bFireProof && car->bCollisionProof && !car->bBulletProof),
        DOES("SET_CAR_CAN_BE_DAMAGED $car 0", !car->bCanBeDamaged),
        DOES("SET_ALL_CARS_CAN_BE_DAMAGED 1", car->bCanBeDamaged),
        DOES("SET_CAR_ENGINE_FLAG_16 $car 1", car->bTakeLessDamage),
        DOES("SET_CAR_SCRIPT_FLAG_1 $car 0", car->bTyresDontBurst),
        DOES("SET_CAR_SCRIPT_FLAG_1 $car 1", !car->bTyresDontBurst),
        DOES("SET_CAR_SCRIPT_FLAG_30 $car 1", car->bPlayerMayNotLeave),
        DOES("SET_CAR_SCRIPT_FLAG_B $car 0", !car->bTankDestroysCars),
        DOES("SET_AUTOMOBILE_SPECIAL_FLAG $car 1", car->bNotDamagedUpsideDown),
        DOES("SET_VEHICLE_SCRIPT_FLOAT $car 1.5", car->m_aiTractionScale == 1.5f),
        DOES("SET_CAR_MUSIC_FLAG $car 1", car->m_sirenOrAlarm),
        DOES("SET_CAR_BYTE_SETTING $car 3", car->m_radioStation == 3),
        DOES("SET_CAR_FLAG_PAIR $car 1", car->bUnmovable && car->bFrozen),
        DOES_AFTER(car->bTreatAsStatic = false, "SET_CAR_FLAG_PAIR_AND_REINSERT $car 0",
                   !car->bUnmovable && !car->bFrozen && !car->bTreatAsStatic),
        DOES("SET_CAR_FLAG_PAIR_AND_REINSERT $car 1", car->bUnmovable && car->bFrozen && car->bTreatAsStatic),
        DOES("SET_CAR_FLAG_PAIR_AND_REINSERT $car 0", !car->bUnmovable && !car->bFrozen),
        DOES("SET_CAR_STATUS $car 4", car->m_entityStatus == STATUS_ABANDONED),
        DOES("SET_CAR_ROUTE_SEED $car 17", car->m_routeSeed == 17),
        DOES("SET_CAR_STAY_IN_SLOW_LANE $car 1", car->AutoPilot.bStayInSlowLane),
        DOES("SET_CAR_STAY_IN_SLOW_LANE $bike 1", bike->bRidersSafeInWater && !bike->AutoPilot.bStayInSlowLane),
        DOES("SET_CAR_ROUTE_CHOICE_FLAG $car 0", !car->AutoPilot.bStayInSlowLane),
        DOES("SET_CAR_STAY_IN_FAST_LANE $car 1", car->bStayInFastLane),
        DOES("SET_CAR_NOT_ROUTE_FLAG $car 0", car->AutoPilot.bStayOnLevel),
        DOES("SET_CAR_TEMP_ACTION $car 2 500", car->AutoPilot.m_nTempAction == TEMPACTION_REVERSE),
        DOES("SET_ALL_TAXIS_HAVE_NITRO 1", CVehicle::bAllTaxisHaveNitro),
        DOES("SET_ALL_TAXIS_HAVE_NITRO 0", !CVehicle::bAllTaxisHaveNitro),
        DOES("SET_REMOTE_DETONATION_ALLOWED 0", CVehicle::bDisableRemoteDetonation),
        DOES("SET_REMOTE_DETONATION_ALLOWED 1", !CVehicle::bDisableRemoteDetonation),
        DOES("SET_ENABLE_RC_DETONATE_ON_CONTACT 0", CVehicle::bDisableRemoteDetonationOnContact),
        DOES("SET_ENABLE_RC_DETONATE_ON_CONTACT 1", !CVehicle::bDisableRemoteDetonationOnContact),
        DOES("SET_NEXT_CAR_COMPONENTS 135 1 2", CVehicleModelInfo::ms_compsToUse[1] == 2),
        DOES("SET_NEXT_CAR_COMPONENTS 135 -2 -2", CVehicleModelInfo::ms_compsToUse[0] == -2),
        DOES_AFTER(car->m_lastWeaponDamage = WEAPONTYPE_COLT45, "CLEAR_CAR_LAST_WEAPON_DAMAGE $car",
                   car->m_lastWeaponDamage == -1),

        // --- ways
        DOES("CAR_GOTO_COORDINATES_ACCURATE $car 300.0 -170.0 Z",
             car->AutoPilot.m_nCarMission == CARMISSION_GOTOCOORDS_ACCURATE),
        DOES("CAR_RAM_CAR $car $bike", car->AutoPilot.m_pTargetCar == bike),
        DOES("SET_CAR_MISSION $car 0\nMAKE_CAR_JOIN_ROAD_TOWARDS_PLAYER $car", car->AutoPilot.IsOnNetwork()),
        DOES("BOAT_GOTO_COORDS $boat -400.0 200.0 6.0", boat->AutoPilot.m_nCarMission == CARMISSION_GOTOCOORDS_BOAT),
        DOES("SET_BOAT_CRUISE_SPEED $boat 23.9", boat->AutoPilot.m_nCruiseSpeed == 23),
        DOES("BOAT_STOP $boat", boat->AutoPilot.m_nCruiseSpeed == 0 && !boat->bEngineOn),
        DOES("ANCHOR_BOAT $boat 1", boat->m_holdStill),
        DOES("HELI_GOTO_COORDS $heli 100.0 50.0 60.0 20",
             heli->AutoPilot.m_nCarMission == CARMISSION_HELI_FLYTOCOORS && heli->AutoPilot.m_nSwitchDistance == 20),
        DOES("SET_HELI_ORIENTATION $heli 0.0", IsNear(heli->m_heliOrientation, 4.712389f)),
        DOES("CLEAR_HELI_ORIENTATION $heli", heli->m_heliOrientation == -1.0f),
        DOES("SET_HELI_SCRIPT_FLAG $heli", heli->bHeliScriptFlag),
        DOES("PLANE_GOTO_COORDS $plane 100.0 50.0 60.0 20",
             plane->AutoPilot.m_nCarMission == CARMISSION_PLANE_FLYTOCOORS),
        DOES("SET_CAR_FORWARD_SPEED $heli 30.0", IsNear(heli->m_wheelSpeed[1], 0.22f)),

        // --- what they are, and where
        DOES("SET_CAR_HEADING $car 90.0\nGET_CAR_FORWARD_X $car $a\nGET_CAR_FORWARD_Y $car $b",
             IsNear(Float('a'), -1.0f) && IsNear(Float('b'), 0.0f)),
        DOES("TURN_CAR_TO_FACE_COORD $car -80.0 300.0", IsNear(car->GetForward().y, 1.0f)),
        DOES("SET_CAR_FORWARD_SPEED $car 30.0\nGET_CAR_SPEED $car $a", std::abs(Float('a') - 25.0f) < 0.2f),
        DOES("GET_OFFSET_FROM_CAR_IN_WORLD_COORDS $car 0.0 5.0 0.0 $a $b $c",
             IsNear(Float('b'), car->GetPosition().y + 5.0f)),
        DOES("GET_CAR_COLOURS $car $a $b", Int('a') == car->m_currentColour1 && Int('b') == car->m_currentColour2),
        DOES("GET_CAR_MODEL $bike $a\nGET_NUMBER_OF_SEATS_OF_MODEL 135 $b", Int('a') == 191 && Int('b') == 4),
        DOES("CREATE_CAR 135 -60.0 110.0 Z $b\nMARK_CAR_AS_NO_LONGER_NEEDED $b\n"
             "FIND_CAR_IN_AREA -50.0 100.0 -70.0 120.0 135 $a",
             Int('a') == Int('b') && VehicleIn('b')->m_createdBy == VEHICLE_CREATED_RANDOM),
        DOES("GET_RANDOM_CAR_OF_TYPE_IN_AREA -50.0 100.0 -70.0 120.0 135 $a",
             VehicleIn('a')->m_createdBy == VEHICLE_CREATED_BY_MISSION),
        DOES("CREATE_RANDOM_CAR_FOR_CAR_PARK -60.0 70.0 Z 90.0", CCarCtrl::NumRandomCars > 0),
        DOES("CREATE_CAR 135 -60.0 70.0 Z $a\nMARK_CAR_AS_NO_LONGER_NEEDED $a\n"
             "CLEAR_AREA_OF_CARS -50.0 60.0 0.0 -70.0 80.0 30.0",
             Int('a') != 0 && !VehicleIn('a') && CPools::GetVehicleRef(car) != -1),

        DOES("ADD_STUCK_CAR_CHECK $car 5.0 20\nWAIT 80\nIS_CAR_STUCK $car\nGOTO_IF_FALSE end\n"
             "REMOVE_STUCK_CAR_CHECK $car\nnot IS_CAR_STUCK $car\nGOTO_IF_FALSE end\nSET_GLOBAL_INT $a 1",
             (RunScripts(0.2f), Int('a') == 1)),
        DOES("CREATE_CAR 153 -60.0 80.0 Z $b\nnot IS_ICECREAM_JINGLE_ON $b\nGOTO_IF_FALSE end\n"
             "SET_CAR_MUSIC_FLAG $b 1\nIS_ICECREAM_JINGLE_ON $b\nGOTO_IF_FALSE end\nSET_GLOBAL_INT $a 1",
             Int('a') == 1),

        // --- their parts
        DOES("POP_CAR_BOOT $car", car->m_doors[DOOR_BOOT].m_fCurAngle == car->m_doors[DOOR_BOOT].RetAngleWhenOpen()),
        DOES("POP_CAR_BOOT_USING_PHYSICS $car", car->m_damageManager.m_doorStatus[DOOR_BOOT] != 0),
        DOES("CLOSE_ALL_CAR_DOORS $car", car->IsDoorClosed(DOOR_FRONT_LEFT)),
        DOES("WARP_CHAR_INTO_CAR $man $car\nMAKE_OCCUPANTS_LEAVE_CAR $car",
             car->pDriver == man && man->m_nObjective == OBJECTIVE_LEAVE_CAR && man->m_carInObjective == car),
        DOES("START_CAR_FIRE $car $a", gFireManager.m_aFires[Int('a')].m_pTarget == car),
        DOES("FIRE_HUNTER_GUN $gunship", gunship->m_gunFiringTime == CTimer::m_snTimeInMilliseconds),
    },
    {
        ASKS("IS_CAR_IN_WATER $car", car->bIsInWater = true),
        ASKS("HAS_CAR_BEEN_DAMAGED_BY_WEAPON $car 17", car->m_lastWeaponDamage = WEAPONTYPE_COLT45),
        ASKS("not IS_CAR_PASSENGER_SEAT_FREE $car 0", car->AddPassenger(woman, 0)),
        ASKS("IS_CAR_TYRE_BURST $car 4", car->m_damageManager.SetWheelStatus(2, WHEEL_STATUS_BURST)),
        ASKS("BURST_CAR_TYRE $bike 3\nnot IS_CAR_TYRE_BURST $bike 1",
             (bike->bTyresDontBurst = true, bike->m_wheelStatus[1] = WHEEL_STATUS_OK)),
        ASKS("IS_CAR_ENGINE_DAMAGED $car", car->m_fHealth = 200.0f),
        ASKS("IS_CAR_CHEAT_ACTIVE", CVehicle::bHoverCheat = true),
        ASKS("not IS_CAR_CHEAT_ACTIVE", CVehicle::bHoverCheat = false),
        ASKS("IS_CAR_WAITING_FOR_WORLD_COLLISION $bike", WaitFarAway(*bike)),
        ASKS("IS_CAR_ON_SCREEN $car", car->SetPosition(market + CVector(0.0f, 10.0f, 1.0f))),
    });

TEST_F(CommandStage, VehiclesDoWhatCommandsSay) { Check(vehicles); }
