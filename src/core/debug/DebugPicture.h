#pragma once

#include "core/debug/Debug.h"

// What the developer sees over the picture. Once a frame each, between the camera's begin and end; what is put up anew
// in each frame is gone afterwards.
class CDebug : public CDebugNotes {
public:
    static void DebugDisplayTextBuffer(); // the lines that stay; only with gbDebugStuffInRelease
    static void DisplayScreenStrings();
    static void DrawLines();
};

extern bool gbDebugStuffInRelease; // shows the last lines of text
