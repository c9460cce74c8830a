#include "skel/Skeleton.h"

#include "fakerw/Rw.h"
#include "skel/PlatformShell.h"

#include <cstdlib>
#include <cstring>

static const uint32_t RESOURCE_ARENA_SIZE = 1024 * 1024; // bytes

static RsEventStatus asStatus(bool succeeded) { return succeeded ? rsEVENTPROCESSED : rsEVENTERROR; }

static RsEventStatus preInitCommandLine(const char *argument) {
    if(strcmp(argument, "-vms") == 0)
        return rsEVENTPROCESSED;
    if(strcmp(argument, "-animviewer") == 0) {
        gbModelViewer = true;
        return rsEVENTPROCESSED;
    }
    if(strcmp(argument, "-metalhud") == 0) {
        setenv("MTL_HUD_ENABLED", "1", 1);
        return rsEVENTPROCESSED;
    }
    return rsEVENTERROR;
}

// What happens to an event that the game did not process.
static RsEventStatus defaultEventHandler(RsEvent event, void *param) {
    switch(event) {
    case RSEV_COMMAND_LINE: AppEventHandler(RSEV_FILE_LOAD, param); return rsEVENTPROCESSED;
    case RSEV_REGISTER_IMAGE_LOADERS:
    case RSEV_ENGINE_STARTED: return rsEVENTPROCESSED;
    case RSEV_ENGINE_INITIALISE: return asStatus(RsRwInitialize(param));
    case RSEV_ENGINE_TERMINATE: RsRwTerminate(); return rsEVENTPROCESSED;
    case RSEV_SELECT_DEVICE: return asStatus(psSelectDevice());
    case RSEV_INITIALISE: return asStatus(RsInitialize());
    case RSEV_TERMINATE: RsTerminate(); return rsEVENTPROCESSED;
    case RSEV_PRE_INIT_COMMAND_LINE: return preInitCommandLine(static_cast<const char *>(param));
    default: return rsEVENTNOTPROCESSED;
    }
}

RsEventStatus RsEventHandler(RsEvent event, void *param) {
    const RsEventStatus answer = AppEventHandler(event, param);
    if(event == RSEV_QUIT)
        RsGlobal.quit = 1;
    return answer != rsEVENTNOTPROCESSED ? answer : defaultEventHandler(event, param);
}

bool RsInitialize() {
    const int32_t quit = RsGlobal.quit; // somebody may have asked already
    RsGlobal = {};
    RsGlobal.quit = quit;
    return psInitialize();
}

bool RsRwInitialize(void *openParams) {
    if(!RwEngineInit(psGetMemoryFunctions(), 0, RESOURCE_ARENA_SIZE))
        return false;
    AppEventHandler(RSEV_REGISTER_IMAGE_LOADERS, nullptr);
    if(!AppEventHandler(RSEV_PLUGIN_ATTACH, nullptr) || !AppEventHandler(RSEV_INPUT_DEVICE_ATTACH, nullptr))
        return false;
    if(!RwEngineOpen(static_cast<RwEngineOpenParams *>(openParams))) {
        RwEngineTerm();
        return false;
    }
    RsEventStatus selected = AppEventHandler(RSEV_SELECT_DEVICE, openParams);
    if(selected == rsEVENTNOTPROCESSED)
        selected = asStatus(psSelectDevice());
    if(selected == rsEVENTERROR || !RwEngineStart()) {
        RwEngineClose();
        RwEngineTerm();
        return false;
    }
    AppEventHandler(RSEV_ENGINE_STARTED, nullptr);
    RwTextureSetAutoMipmapping(1);
    RwTextureSetMipmapping(1);
    return true;
}

void RsRwTerminate() {
    RwEngineStop();
    RwEngineClose();
    RwEngineTerm();
}

void RsTerminate() { psTerminate(); }

bool RsInputDeviceAttach(RsInputDeviceType type, RsEventStatus (*handler)(int32_t event, void *param)) {
    RsInputDevice *const devices[] = { &RsGlobal.keyboard, &RsGlobal.mouse, &RsGlobal.pad };
    if(type < rsKEYBOARD || type > rsPAD)
        return false;
    devices[type]->inputEventHandler = handler;
    devices[type]->used = 1;
    return true;
}

static RsEventStatus passTo(const RsInputDevice &device, int32_t event, void *param) {
    return device.used ? device.inputEventHandler(event, param) : rsEVENTNOTPROCESSED;
}

RsEventStatus RsKeyboardEventHandler(int32_t event, void *param) { return passTo(RsGlobal.keyboard, event, param); }
RsEventStatus RsPadEventHandler(int32_t event, void *param) { return passTo(RsGlobal.pad, event, param); }

void RsCameraShowRaster(rw::Camera *camera) { psCameraShowRaster(camera); }
bool RsCameraBeginUpdate(rw::Camera *camera) { return psCameraBeginUpdate(camera); }
rw::Image *RsGrabScreen(rw::Camera *camera) { return psGrabScreen(camera); }
void RsMouseSetPos(float x, float y) { psMouseSetPos(x, y); }
bool RsSelectDevice() { return psSelectDevice(); }
bool RsRegisterImageLoader() { return true; }
