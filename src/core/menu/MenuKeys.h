#pragma once

class CMenuManager;

// The page on which the player binds keys, mouse and controller buttons by pressing them.
// Once a frame; true when the player wants to go back. `side`: -1 to the column on foot, 1 to that of vehicles.
bool UseKeyList(CMenuManager &menu, bool hasMouseMoved, int side);
void DrawKeyList(const CMenuManager &menu);

int FindListStep(); // -1 up, 1 down; a held key goes on. For the page that is open, once a frame
