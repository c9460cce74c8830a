#include "renderer/Sprite.h"

#include "core/Camera.h"
#include "core/General.h"
#include "skel/Skeleton.h"

#include <cmath>

bool CSprite::CalcScreenCoors(const CVector &point, CVector *outScreen, float *outW, float *outH, bool farClip) {
    const CVector view = TheCamera.m_viewMatrix * point; // x and y from 0 to 1 across the picture, times the depth z
    if(view.z <= CDraw::ms_fNearClipZ || (farClip && view.z >= CDraw::ms_fFarClipZ))
        return false;
    const float width = static_cast<float>(RsGlobal.width), height = static_cast<float>(RsGlobal.height);
    *outScreen = CVector(view.x / view.z * width, view.y / view.z * height, view.z);

    const float seen = 2.0f * std::tan(DegToRad(CDraw::ms_fScaledFOV) * 0.5f) * view.z; // m across the picture there
    *outW = width / seen;
    *outH = height * CDraw::ms_fAspectRatio / seen;
    return true;
}
