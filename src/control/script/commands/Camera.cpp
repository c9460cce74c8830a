// What the camera shows, its fades and shakes.
#include "core/camera/Camera.h"
#include "control/script/Command.h"
#include "renderer/effects/SpecialFX.h"

COMMAND(void, SHAKE_CAMERA, int strength) { CamShakeNoPos(&TheCamera, static_cast<float>(strength) / 1000.0f); }

COMMAND(void, SET_FADING_COLOUR, CRGBA colour) { TheCamera.SetFadeColour(colour.r, colour.g, colour.b); }
COMMAND(void, DO_FADE, int ms, int direction) {
    TheCamera.Fade(static_cast<float>(ms) / 1000.0f, static_cast<int16_t>(direction));
}
COMMAND(bool, GET_FADING_STATUS) { return TheCamera.GetFading(); }
COMMAND(void, SET_CAMERA_MUSIC_FADE_FLAG, bool fadesMusic) { TheCamera.m_bNoMusicFadeWithScreenFade = !fadesMusic; }

COMMAND(void, SWITCH_WIDESCREEN, bool on) { on ? TheCamera.SetWideScreenOn() : TheCamera.SetWideScreenOff(); }
COMMAND(void, SET_VIDEO_CAMERA_EFFECT, bool on) { CSpecialFX::bVideoCam = on; }
COMMAND(void, SET_LIFT_CAMERA_EFFECT, bool on) { CSpecialFX::bLiftCam = on; }

COMMAND(bool, IS_POINT_ON_SCREEN, Place centre, float radius) { return TheCamera.IsSphereVisible(centre, radius); }
COMMAND(CVector, GET_CAMERA_POSITION) { return TheCamera.GetActiveCam().Source; }
COMMAND(CVector, GET_CAMERA_POINT_AHEAD) { return TheCamera.GetActiveCam().Source + TheCamera.GetActiveCam().Front; }
