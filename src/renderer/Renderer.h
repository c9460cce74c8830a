#pragma once

class CEntity;
class CVector;

// Chooses what is drawn of the city.
class CRenderer {
public:
    static bool m_loadingPriority; // something right in front of the camera is missing: the rest can wait

    // Whether the entity is seen, or nearly, by somebody who stands at the point and looks that way.
    static bool ShouldModelBeStreamed(const CEntity *entity, const CVector &point);
};
