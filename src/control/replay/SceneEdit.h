#pragma once

#include "core/math/Vector.h"

class CSceneEdit {
public:
    static inline bool m_bEditOn = false;
    static inline bool m_bRecording = false; // else it plays
    static inline bool m_bCameraFollowActor = false;
    static inline CVector m_vecCurrentPosition; // the cursor: the camera looks at it
    static inline CVector m_vecCamHeading;      // from the camera to the cursor
};
