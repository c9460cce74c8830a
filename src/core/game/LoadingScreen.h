#pragma once

class CSprite2d;

// Pictures while something loads. Each call of the first two draws and shows one frame at once, and lets the window
// live meanwhile.
void LoadingScreen(const char *title, const char *stage, const char *splash); // null: none, or the one before
void LoadingIslandScreen(const char *island);

// Reads the picture of that name (null: the one before) and leaves it to the caller to draw. It stays until the next
// one; without a file it has no texture.
CSprite2d *LoadSplash(const char *name);
void UnloadSplash();

const char *GetRandomSplashScreen();
const char *GetLevelSplashScreen(int level);
