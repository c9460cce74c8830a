#pragma once

// The player's settings: from the variables that they control into his file, and back. What the file has more, and his
// comments, stay as they are. See also CMenuManager::LoadSettings.
bool LoadINISettings(); // false, and nothing changed, when there is no file
bool SaveINISettings();

// Where the sliders end. A file that was edited by hand is kept between the same ends.
const int MOST_BRIGHTNESS = 384, MOST_VOLUME = 65;
const float LOWEST_LOD = 0.925f, HIGHEST_LOD = 2.5f;

void SetMouseSpeed(float horizontal); // and the vertical one, which goes by it: FrontendSettings.cpp

// Which keys and buttons do what. They stand in the same file; load the settings first.
void LoadINIControllerSettings();
void SaveINIControllerSettings();

extern char gSelectedJoystickName[128]; // the game controller that the player chose

extern bool gbDrawVersionText;
extern bool gbNoMovies;         // there are none; the file keeps it
extern char gUpdateServer[256]; // https address that publishes new versions; empty: nobody is asked
