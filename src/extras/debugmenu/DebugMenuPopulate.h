#pragma once

// What the debug menu offers from the start. A module with something of its own to turn adds it itself: TweakVars.h.
void DebugMenuPopulate(); // once, when the engine is there
