#pragma once

#include "core/math/Matrix.h"

// Something with a place and an orientation in the world.
class CPlaceable {
public:
    CMatrix m_matrix;

    CPlaceable() { m_matrix.SetScale(1.0f); }

    CMatrix &GetMatrix() { return m_matrix; }
    const CMatrix &GetMatrix() const { return m_matrix; }
    const CVector &GetRight() const { return m_matrix.right; }
    const CVector &GetForward() const { return m_matrix.forward; }
    const CVector &GetUp() const { return m_matrix.up; }
    const CVector &GetPosition() const { return m_matrix.pos; }
    void SetPosition(const CVector &position) { m_matrix.pos = position; }

    // Radians: 0 looks along +y, a quarter turn to the left along -x.
    float GetHeading() const { return m_matrix.forward.Heading(); }

    // These keep the position.
    void SetHeading(float angle) { m_matrix.SetRotateZOnly(angle); }
    void SetOrientation(float x, float y, float z) { m_matrix.SetRotateOnly(x, y, z); }

    // The corners may come in any order; the edges belong to the area.
    bool IsWithinArea(float x1, float y1, float x2, float y2) const;
    bool IsWithinArea(float x1, float y1, float z1, float x2, float y2, float z2) const;
};
