#pragma once

// Every small scene to try one thing. The debug menu starts them: a new one is a row in Scenes.cpp.
void AddDebugScenes();     // once, to the debug menu
void ProcessDebugScenes(); // once a frame, before the world moves
