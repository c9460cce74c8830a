#pragma once

class CSprite2d;

// Pictures while something loads. Each call of the first two draws and shows one frame at once, and lets the window
// live meanwhile.
void LoadingScreen(const char *title, const char *stage, const char *splash); // null: none, or the one before
void LoadingIslandScreen(const char *island);

const char *GetRandomSplashScreen();
const char *GetLevelSplashScreen(int level);
