#pragma once

class CMenuManager;

// The page on which the player chooses his clothes. He wears what he looks at, and keeps it when he chooses it.
bool UseSkinList(CMenuManager &menu, bool hasMouseMoved); // once a frame; true when the player wants to go back
void DrawSkinList(const CMenuManager &menu);
void LeaveSkinList(const CMenuManager &menu); // in his old clothes, unless he chose others
