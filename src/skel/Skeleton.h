#pragma once

#include <cstdint>

// The event layer between the game and the machine. Names of the platform stay below it.

// Milliseconds since some moment in the past; never jumps back.
double RsTimer();

enum RsEventStatus : int32_t { rsEVENTERROR, rsEVENTPROCESSED, rsEVENTNOTPROCESSED };

enum RsInputDeviceType : int32_t { rsKEYBOARD, rsMOUSE, rsPAD };

struct RsInputDevice {
    RsInputDeviceType inputDeviceType;
    int32_t used;
    RsEventStatus (*inputEventHandler)(int32_t event, void *param);
};

struct RsGlobalType {
    const char *appName;
    int32_t width; // of the picture that is drawn, in pixels
    int32_t height;
    int32_t maximumWidth; // of the window's drawable
    int32_t maximumHeight;
    int32_t maxFPS;
    int32_t quit;
    void *ps; // the platform's own record
    RsInputDevice keyboard;
    RsInputDevice mouse;
    RsInputDevice pad;
};
extern RsGlobalType RsGlobal;

enum eGameState : uint32_t {
    GS_START_UP,
    GS_PREPARE_LOGO_MPEG, // 1 to 4 are never entered: there are no films
    GS_LOGO_MPEG,
    GS_PREPARE_INTRO_MPEG,
    GS_INTRO_MPEG,
    GS_INIT_ONCE,
    GS_INIT_FRONTEND,
    GS_FRONTEND,
    GS_INIT_PLAYING_GAME,
    GS_PLAYING_GAME,
};
extern uint32_t gGameState;

extern bool gbModelViewer; // the model viewer runs instead of the game
