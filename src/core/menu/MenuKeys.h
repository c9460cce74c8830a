#pragma once

class CMenuManager;

// The page on which the player binds keys, mouse and controller buttons by pressing them.
bool UseKeyList(CMenuManager &menu, bool hasMouseMoved); // once a frame; true when the player wants to go back
void DrawKeyList(const CMenuManager &menu);
