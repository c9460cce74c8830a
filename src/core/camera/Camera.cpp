#include "core/camera/Camera.h"

#include "audio/RzAudio.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/math/Random.h"
#include "core/menu/Frontend.h"
#include "renderer/hud/ScreenLayout.h"
#include "renderer/hud/Sprite2d.h"
#include "skel/Skeleton.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <iterator>

CCamera TheCamera;
int16_t DebugCamMode;

bool CCamera::bFreeCam;
bool CCamera::m_bUseMouse3rdPerson = true;
float CCamera::m_fMouseAccelHorzntl = 0.0025f;
float CCamera::m_fMouseAccelVertical = 0.003f;
float CCamera::m_f3rdPersonCHairMultX = 0.53f;
float CCamera::m_f3rdPersonCHairMultY = 0.4f;

// The fields behind the placeable's matrix, which are zeroed as bytes: the record holds nothing that minds.
static void ZeroRecord(CCamera &camera) {
    char *start = reinterpret_cast<char *>(&camera) + sizeof(CPlaceable);
    memset(start, 0, sizeof(CCamera) - sizeof(CPlaceable));
    for(CCam &cam : camera.m_aCams)
        cam = CCam();
}

// Other globals may not exist yet: what Init asks them waits for the start of a game.
CCamera::CCamera() {
    ZeroRecord(*this);
    m_matrix.SetUnity();
    m_cameraMatrixInverse.SetUnity();
    m_viewMatrix.SetUnity();
    m_fLODDistMultiplier = m_fGenerationDistMultiplier = 1.0f;
    m_bFollowingPlayer = true;
}

void CCamera::Init() {
    for(CCamPathSplines &path : m_arrPathArray)
        delete[] path.m_arr_PathData;

    // A restart keeps the picture as covered as it is. The head bob is the player's setting, like the mouse's speed.
    const bool isRestarting = FrontEndMenuManager.m_bRestartRequested;
    const bool headBob = m_bHeadBob;
    const bool fading = m_bFading, musicFading = m_bMusicFading;
    const float fade[] = { m_fFadeAlpha, m_fMusicFadeAlpha, m_fFadeDuration, m_fMusicFadeDuration };
    const int16_t fadeDirection = m_nFadeDirection, musicFadeDirection = m_nMusicFadeDirection;

    m_viewMatrix.Detach();
    ZeroRecord(*this);
    m_bHeadBob = headBob;

    CCam &cam = m_aCams[0];
    const float distances[] = { 0.25f, 1.5f, 4.0f }, heights[] = { -0.14f, 0.16f, 0.25f };
    std::copy(std::begin(distances), std::end(distances), cam.m_afPedZoomDistance);
    std::copy(std::begin(heights), std::end(heights), cam.m_afPedZoomHeight);
    cam.m_fCloseZonePedDistance = 0.9004f;
    cam.m_fCloseZonePedHeight = 1.85f;
    cam.m_fPedFollowDistance = 0.2338f;

    PlayerWeaponMode = { MODE_NONE, 0, -1, 1 };
    m_fNearClipScript = 0.9f;
    m_fFractionInterToStopMoving = 0.25f;
    m_fFractionInterToStopCatchUp = 0.75f;
    m_nCinemaCamCarIndex = 21;
    m_nModeToGoTo = MODE_FOLLOW_PED;
    m_nTypeOfSwitch = INTERPOLATION;
    m_fFovForFixedModes = 70.0f;
    m_nCarZoomIndex = 2;
    m_nPedZoomIndex = 2;
    m_fAimZoomScale = 1.0f;
    m_fLODDistMultiplier = 1.0f;
    m_fGenerationDistMultiplier = 1.0f;
    m_nSpeedAverageFrames = 4;
    m_nZoneCheckEvery = 6;
    m_bResetSpeedMeasure = true;
    m_bFollowingPlayer = true;
    DebugCamMode = MODE_NONE;

    if(isRestarting) {
        m_bFading = fading;
        m_bMusicFading = musicFading;
        m_fFadeAlpha = fade[0];
        m_fMusicFadeAlpha = fade[1];
        m_fFadeDuration = fade[2];
        m_fMusicFadeDuration = fade[3];
        m_nFadeDirection = fadeDirection;
        m_nMusicFadeDirection = musicFadeDirection;
    } else {
        CDraw::FadeValue = 0;
    }

    SetMotionBlur(255, 255, 255, 0, 0);
    m_matrix.SetUnity();
    m_cameraMatrixInverse.SetUnity();
    m_f3rdPersonCHairMultX = 0.53f;
    m_f3rdPersonCHairMultY = 0.4f;
}

void CCamera::CalculateDerivedValues() {
    Invert(m_matrix, m_cameraMatrixInverse);

    CDraw::CalculateAspectRatio();
    const float half = DegToRad(CDraw::ms_fScaledFOV) * 0.5f;
    const float c = std::cos(half), s = std::sin(half);
    const float aspect = CDraw::ms_fAspectRatio;
    m_vecFrustumNormals[0] = CVector(c, -s, 0.0f);
    m_vecFrustumNormals[1] = CVector(-c, -s, 0.0f);
    m_vecFrustumNormals[2] = CVector(0.0f, -s / aspect, -c / aspect);
    m_vecFrustumNormals[3] = CVector(0.0f, -s / aspect, c / aspect);

    if(m_matrix.forward.x == 0.0f && m_matrix.forward.y == 0.0f)
        m_matrix.forward.x = 0.0001f;
    m_fOrientation = std::atan2(m_matrix.forward.x, m_matrix.forward.y);
    const float length = m_matrix.forward.Magnitude2D();
    m_fForwardX2D = length > 0.0f ? m_matrix.forward.x / length : 1.0f;
    m_fForwardY2D = length > 0.0f ? m_matrix.forward.y / length : m_matrix.forward.y;
}

// The picture between the borders of a filmed scene.
void CCamera::GetScreenRect(CRect &rect) const {
    const float height = static_cast<float>(RsGlobal.height);
    rect.left = 0.0f;
    rect.right = static_cast<float>(RsGlobal.width);
    rect.top = 0.0f;
    rect.bottom = height;
    if(m_bWideScreenOn && FrontEndMenuManager.m_PrefsCutsceneBorders) {
        const float border = height * 0.5f * m_fScreenReductionPercentage / 100.0f;
        rect.top = border - CDraw::ScaleY(22.0f * height / 480.0f);
        rect.bottom = height - border - CDraw::ScaleY(14.0f * height / 480.0f);
    }
}

bool CCamera::IsBoxVisible(CVector *corners, const CMatrix *toCamera) const {
    int tooNear = 0, tooFar = 0, left = 0, right = 0;
    for(int i = 0; i < 8; i++) {
        const CVector p = corners[i] = *toCamera * corners[i];
        tooNear += p.y < CDraw::ms_fNearClipZ;
        tooFar += p.y > CDraw::ms_fFarClipZ;
        left += FromSidePlane(0, p) > 0.0f;
        right += FromSidePlane(1, p) > 0.0f;
    }
    return tooNear < 8 && tooFar < 8 && left < 8 && right < 8;
}

void CCamera::Fade(float seconds, int16_t direction) {
    m_bFading = true;
    m_nFadeDirection = direction;
    m_fFadeDuration = seconds;
    m_nFadeStartTime = CTimer::m_snTimeInMilliseconds;
    if(m_bNoMusicFadeWithScreenFade)
        return;
    m_bMusicFading = true;
    m_nMusicFadeDirection = direction;
    m_fMusicFadeDuration = seconds;
    m_nMusicFadeStartTime = CTimer::m_snTimeInMilliseconds;
}

void CCamera::SetFadeColour(uint8_t red, uint8_t green, uint8_t blue) {
    m_bFadeColourIsNoFade = red == 2 && green == 2 && blue == 2;
    CDraw::FadeRed = red;
    CDraw::FadeGreen = green;
    CDraw::FadeBlue = blue;
}

int CCamera::GetScreenFadeStatus() const {
    if(m_fFadeAlpha == 0.0f)
        return FADE_0;
    return m_fFadeAlpha == 255.0f ? FADE_2 : FADE_1;
}

static void StepFade(bool &fading, float &alpha, float duration, int16_t direction) {
    if(direction != FADE_OUT && direction != FADE_IN)
        return;
    const float goal = direction == FADE_OUT ? 255.0f : 0.0f;
    const float step = duration > 0.0f ? CTimer::ms_fTimeStep / 50.0f * 255.0f / duration : 255.0f;
    alpha += direction == FADE_OUT ? step : -step;
    if(direction == FADE_OUT ? alpha >= goal : alpha <= goal) {
        alpha = goal;
        fading = false;
    }
}

void CCamera::ProcessFade() {
    if(!m_bFading)
        return;
    StepFade(m_bFading, m_fFadeAlpha, m_fFadeDuration, m_nFadeDirection);
    CDraw::FadeValue = static_cast<uint8_t>(m_fFadeAlpha);
}

void CCamera::DrawBordersForWideScreen() {
    const float width = RsGlobal.width, height = RsGlobal.height;
    const float border = height / 2.0f * m_fScreenReductionPercentage / 100.0f;
    const float top = m_bWideScreenOn ? border - ScreenY(22.0f) : 0.0f;
    const float bottom = m_bWideScreenOn ? height - border - ScreenY(14.0f) : height;
    if(m_nMotionBlurType != 1)
        m_nMotionBlurAddAlpha = 80;
    CSprite2d::DrawRect(CRect(0.0f, 0.0f, width, top), CRGBA(0, 0, 0, 255));
    CSprite2d::DrawRect(CRect(0.0f, bottom, width, height), CRGBA(0, 0, 0, 255));
}

void CCamera::ProcessMusicFade() {
    if(!m_bMusicFading)
        return;
    StepFade(m_bMusicFading, m_fMusicFadeAlpha, m_fMusicFadeDuration, m_nMusicFadeDirection);
    const uint8_t volume = static_cast<uint8_t>(127.0f - m_fMusicFadeAlpha / 255.0f * 127.0f);
    RzAudio.SetEffectsFadeVol(volume);
    RzAudio.SetMusicFadeVol(volume);
}

void CCamera::ProcessWideScreenOn() {
    if(!m_bWideScreenOn)
        return;
    if(m_bWantsWideScreenOff) {
        m_bWantsWideScreenOff = m_bWideScreenOn = false;
        m_fScreenReductionPercentage = m_fWideScreenFovAddition = 0.0f;
    } else {
        m_fScreenReductionPercentage = 30.0f;
        m_fWideScreenFovAddition = 0.3f * GetActiveCam().FOV;
    }
}

void CCamera::SetMotionBlur(int red, int green, int blue, int alpha, int type) {
    m_nMotionBlurRed = red;
    m_nMotionBlurGreen = green;
    m_nMotionBlurBlue = blue;
    m_nMotionBlurAlpha = alpha;
    m_nMotionBlurType = type;
}

static void Shake(CCamera &camera, float strength, float nearness) {
    const float seconds = static_cast<float>(CTimer::m_snTimeInMilliseconds - camera.m_nCamShakeStart) / 1000.0f;
    const float left = std::clamp((camera.m_fCamShakeForce - seconds) * nearness, 0.0f, 2.0f);
    if(left < strength * nearness) {
        camera.m_fCamShakeForce = strength * nearness;
        camera.m_nCamShakeStart = CTimer::m_snTimeInMilliseconds;
    }
}

void CCamera::CamShake(float strength, float x, float y, float z) {
    const float distance = (GetActiveCam().Source - CVector(x, y, z)).Magnitude();
    Shake(*this, strength, 1.0f - std::min(distance, 100.0f) / 100.0f);
}

void CamShakeNoPos(CCamera *camera, float strength) { Shake(*camera, strength, 1.0f); }

int CCamera::GetLookDirection() const {
    switch(GetActiveCam().Mode) {
    case MODE_BEHIND_CAR:
    case MODE_FOLLOW_PED:
    case MODE_1ST_PERSON:
    case MODE_ON_A_STRING:
    case MODE_BEHIND_BOAT: return GetActiveCam().LookDirection;
    default: return LOOKING_FORWARD;
    }
}

bool CCamera::GetLookingForwardFirstPerson() const {
    return GetActiveCam().Mode == MODE_1ST_PERSON && GetActiveCam().LookDirection == LOOKING_FORWARD;
}

bool CCamera::GetLookingLRBFirstPerson() const {
    return GetActiveCam().Mode == MODE_1ST_PERSON && GetActiveCam().LookDirection != LOOKING_FORWARD;
}

bool CCamera::Using1stPersonWeaponMode() const {
    switch(PlayerWeaponMode.Mode) {
    case MODE_SNIPER:
    case MODE_ROCKET:
    case MODE_M16:
    case MODE_HELICANNON:
    case MODE_CAMERA: return true;
    default: return false;
    }
}
