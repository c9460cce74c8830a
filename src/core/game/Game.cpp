#include "core/game/Game.h"

int32_t CGame::currLevel;
int32_t CGame::currArea = AREA_MAIN_MAP;
bool CGame::nastyGame = true;
bool CGame::germanGame;
bool CGame::frenchGame;
bool CGame::russianGame;
bool CGame::japaneseGame;
bool CGame::noProstitutes;
bool CGame::bDemoMode;
bool CGame::playingIntro;
CVector CGame::PlayerCoords(0.0f, 0.0f, 0.0f);
bool CGame::VarUpdatePlayerCoords;

float CTimeStep::ms_fTimeStep = 1.0f;
float CTimeStep::ms_fFramesPerUpdate = 1.0f;
float CTimeStep::ms_fTimeScale = 1.0f;
