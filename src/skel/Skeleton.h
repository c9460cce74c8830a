#pragma once

#include "skel/RsGlobal.h"

#include <cstdint>

namespace rw {
struct Camera;
struct Image;
} // namespace rw

// The event layer between the game and the machine. Names of the platform stay below it.
//
// main() drives the program through numbered events. Each goes to the game's AppEventHandler first; what the game does
// not process gets the skeleton's own answer.
enum RsEvent : int32_t {
    RSEV_CAMERA_SIZE = 0,  // RwRect *
    RSEV_COMMAND_LINE = 1, // one argument
    RSEV_FILE_LOAD = 2,
    RSEV_REGISTER_IMAGE_LOADERS = 3,
    RSEV_INPUT_DEVICE_ATTACH = 4,
    RSEV_PLUGIN_ATTACH = 9,
    RSEV_ENGINE_STARTED = 10,
    RSEV_ENGINE_INITIALISE = 21, // RwEngineOpenParams *
    RSEV_ENGINE_TERMINATE = 22,
    RSEV_SELECT_DEVICE = 23,
    RSEV_INITIALISE = 24,
    RSEV_TERMINATE = 25,
    RSEV_IDLE = 26, // not null when the main loop sends it
    RSEV_FRONTEND_IDLE = 27,
    RSEV_QUIT = 30,
    RSEV_PRE_INIT_COMMAND_LINE = 37, // one argument
    RSEV_ACTIVATE = 38,              // not null: activated
};

RsEventStatus RsEventHandler(RsEvent event, void *param);
RsEventStatus AppEventHandler(RsEvent event, void *param); // the game's own, in core/game/App.cpp

bool RsInitialize();
bool RsRwInitialize(void *openParams);
void RsRwTerminate();
void RsTerminate();
bool RsInputDeviceAttach(RsInputDeviceType type, RsEventStatus (*handler)(int32_t event, void *param));
RsEventStatus RsKeyboardEventHandler(int32_t event, void *param);
RsEventStatus RsPadEventHandler(int32_t event, void *param);

void RsCameraShowRaster(rw::Camera *camera);
bool RsCameraBeginUpdate(rw::Camera *camera);
rw::Image *RsGrabScreen(rw::Camera *camera);
void RsMouseSetPos(float x, float y); // pixels of the picture

// How large the scene is drawn: 100 to 33 percent of the window's sides, and as large as the window.
const int NUM_RENDER_SCALES = 7;
void psChooseRenderScale();                                  // from the settings; before the engine starts
void psApplyRenderSettings();                                // while it runs
void psFitPictureToWindow();                                 // whose size may have changed
void psApplyRenderScale(int8_t scale);                       // the place in that list; for now, without storing it
void psGetWindowSize(int32_t *outWidth, int32_t *outHeight); // pixels
int32_t psListVideoModes(); // looks what the menu can offer; the number of the one in use
int32_t psGetNumVideoModes();
const char *psGetVideoModeName(int32_t mode);
void psApplyVideoMode(int32_t mode); // at once, and when the game starts again
bool RsSelectDevice();
bool AttachInputDevices();
bool RsRegisterImageLoader();
