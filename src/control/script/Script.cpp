#include "control/script/Script.h"

#include "core/debug/Debug.h"

uint8_t CTheScripts::ScriptSpace[SIZE_SCRIPT_SPACE + 256];
uint32_t CTheScripts::MainScriptBytes;
uint32_t CTheScripts::MissionScriptBytes;
CRunningScript CTheScripts::ScriptsArray[NUM_SCRIPTS];
CRunningScript *CTheScripts::pActiveScripts;
CRunningScript *CTheScripts::pIdleScripts;
CUsedObject CTheScripts::UsedObjectArray[NUM_USED_OBJECTS];
uint16_t CTheScripts::NumberOfUsedObjects;
uint32_t CTheScripts::MultiScriptArray[NUM_MISSION_SCRIPTS];
uint32_t CTheScripts::MainScriptSize;
uint32_t CTheScripts::LargestMissionScriptSize;
uint16_t CTheScripts::NumberOfMissionScripts;
uint16_t CTheScripts::NumberOfExclusiveMissionScripts;
int32_t CTheScripts::ScriptToLoad;
uint32_t CTheScripts::OnAMissionFlag;
int32_t CTheScripts::StoreVehicleIndex;
bool CTheScripts::StoreVehicleWasRandom;
uint32_t CTheScripts::LastMissionPassedTime;
int32_t CTheScripts::LastRandomPedId;
bool CTheScripts::bAlreadyRunningAMissionScript;
bool CTheScripts::bUsingAMultiScriptFile;
bool CTheScripts::bStartedAnew;
int32_t CTheScripts::NextMission = -1;
uint8_t CTheScripts::FailCurrentMission;
bool CTheScripts::DbgFlag;
uint8_t CTheScripts::RiotIntensity;
bool CTheScripts::bPlayerHasMetVelmora;
bool CTheScripts::bPlayerIsInTheStatium;
bool CTheScripts::bPlayerIsHidden;
uint32_t CTheScripts::CommandsExecuted;
uint32_t CTheScripts::ScriptsUpdated;
uint32_t CTheScripts::CommandStart;
uint32_t CTheScripts::OpenCommandsExecuted;
uint32_t CTheScripts::CommandsFailed;
CScriptSphere CTheScripts::ScriptSphereArray[NUM_SCRIPT_SPHERES];
CBuildingSwap CTheScripts::BuildingSwapArray[MAX_NUM_BUILDING_SWAPS];
CEntity *CTheScripts::InvisibilitySettingArray[MAX_NUM_INVISIBILITY_SETTINGS];
CIntroTextLine CTheScripts::IntroTextLines[NUM_INTRO_TEXT_LINES];
uint16_t CTheScripts::NumberOfIntroTextLinesThisFrame;
CIntroRectangle CTheScripts::IntroRectangles[NUM_INTRO_RECTANGLES];
uint16_t CTheScripts::NumberOfIntroRectanglesThisFrame;
uint8_t CTheScripts::UseTextCommands;

int32_t missionRetryScriptIndex;
bool UsingMobileScript;
bool AlreadySavedGame;

void CIntroTextLine::Reset() {
    *this = {};
    m_fScaleX = 0.48f;
    m_fScaleY = 1.12f;
    m_sColor = CRGBA(225, 225, 225, 255);
    m_fWrapX = 182.0f;
    m_fCenterSize = 640.0f;
    m_sBackgroundColor = CRGBA(128, 128, 128, 128);
    m_bTextProportional = true;
    m_nFont = 1;
}

void CRunningScript::Init() {
    *this = {};
    m_abScriptName = CTextKey("noname");
    m_bDeatharrestEnabled = true;
}

void CRunningScript::AddScriptToList(CRunningScript **list) {
    m_pNext = *list;
    m_pPrev = nullptr;
    if(*list)
        (*list)->m_pPrev = this;
    *list = this;
}

void CRunningScript::RemoveScriptFromList(CRunningScript **list) {
    (m_pPrev ? m_pPrev->m_pNext : *list) = m_pNext;
    if(m_pNext)
        m_pNext->m_pPrev = m_pPrev;
}

CRunningScript *CTheScripts::StartNewScript(uint32_t ip) {
    CRunningScript *pNew = pIdleScripts;
    if(!kx7_check(pNew, "pNew", "src/control/Script", __LINE__, __func__))
        return nullptr;
    pNew->RemoveScriptFromList(&pIdleScripts);
    pNew->Init();
    pNew->m_nIp = ip;
    pNew->AddScriptToList(&pActiveScripts);
    pNew->m_bIsActive = true;
    return pNew;
}
