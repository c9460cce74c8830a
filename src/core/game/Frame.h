#pragma once

// One turn of the menus before a game runs, and one frame of the game: time, simulation, picture.
void FrontendIdle();
void Idle(void *param);

// Switches for debugging: the passes that make up the picture.
extern bool gbRenderRoads;
extern bool gbRenderEverythingBarRoads;
extern bool gbRenderWater;
extern bool gbRenderBoats;
extern bool gbRenderVehicles; // this and the following on the new path only: see gbNewRenderer
extern bool gbRenderWorld0;
extern bool gbRenderWorld1;
extern bool gbRenderWorld2;
extern bool gbRenderFadingInUnderwaterEntities;
extern bool gbRenderFadingInEntities;
