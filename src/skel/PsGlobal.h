#pragma once

#include "window/Window.h"

#include <cstdint>

// The platform's side of RsGlobal, shared by the files of this folder.
struct psGlobalType {
    void *window;                        // first: the engine writes the window that it made here
    double lastMousePosX, lastMousePosY; // seen by the pads
};
extern psGlobalType PsGlobal;

inline platform::Window *psWindow() { return static_cast<platform::Window *>(PsGlobal.window); }

void psInputEvent(int kind, void *event); // one of the window's input events
void psResetInput();
void psCentreWindow(); // on the screen where the mouse is
void psUpdateCursor(); // once a frame: captured in play, free in the menus
void psPeriodicScreenshot();
void psFinishScreenshots(); // waits until the last one is written
