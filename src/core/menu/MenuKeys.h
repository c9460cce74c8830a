#pragma once

class CMenuManager;

// The page on which the player binds keys, mouse and controller buttons by pressing them.
bool UseKeyList(CMenuManager &menu, bool hasMouseMoved); // once a frame; true when the player wants to go back
void DrawKeyList(const CMenuManager &menu);

int FindListStep(); // -1 up, 1 down; a held key goes on. For the page that is open, once a frame
