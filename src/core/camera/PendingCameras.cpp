// Views that are still to come. Until then each shows the player as simply as it can: whoever writes one takes its body
// out of here.

#include "core/camera/CameraChoice.h"
#include "extras/pictures/FlyCamera.h"

// --- Filmed and for developers
void CCam::Process_Debug(const CVector &target, float) { CFlyCamera::Process(*this); }
void CCam::Process_Editor(const CVector &target, float) { CFlyCamera::Process(*this); }
void CCam::Process_ModelView(const CVector &target, float) {}

// --- Directed like a film
bool bDidWeProcessAnyCinemaCam;
bool CCamera::IsItTimeForNewcam(int32_t, uint32_t) { return true; }
bool CCamera::TryToStartNewCamMode(int32_t) { return true; }
void CCamera::ProcessDrumelCinemaCameraPed() { bDidWeProcessAnyCinemaCam = false; }
void CCamera::ProcessDrumelCinemaCameraCar() { bDidWeProcessAnyCinemaCam = false; }
void CCamera::ProcessDrumelCinemaCameraHeli() { bDidWeProcessAnyCinemaCam = false; }
void CCamera::DontProcessDrumelCinemaCamera() { bDidWeProcessAnyCinemaCam = false; }
