#pragma once

#include "core/math/Vector.h"

#include <cstddef>
#include <cstdint>

namespace rw {
struct Matrix;
}

// The images of the unit x, y and z axes and the translation, each padded to 16 bytes as in the engine's matrix.
struct CMatrixRows {
    CVector right;
    uint32_t rightPad;
    CVector forward;
    uint32_t forwardPad;
    CVector up;
    uint32_t upPad;
    CVector pos;
    uint32_t posPad;
};
static_assert(sizeof(CMatrixRows) == 64);

// Where something stands and how it is turned: p maps to right * p.x + forward * p.y + up * p.z + pos.
// It can mirror a matrix of the engine. Only assignment from another matrix, *= and UpdateRW() write through to it:
// after any other change the caller ends with UpdateRW() when the engine must see it.
// The rows are not initialised by default. Angles are radians.
class CMatrix : public CMatrixRows {
public:
    rw::Matrix *attachedMatrix; // null when there is none
    bool ownsAttached;          // destroy it when letting go of it

    CMatrix() : attachedMatrix(nullptr), ownsAttached(false) {}
    CMatrix(const CMatrix &m) : CMatrixRows(m), attachedMatrix(nullptr), ownsAttached(false) {}
    CMatrix(rw::Matrix *matrix, bool owner) : CMatrix() { Attach(matrix, owner); }
    ~CMatrix() {
        if(ownsAttached && attachedMatrix)
            DestroyAttached();
    }

    CMatrix &operator=(const CMatrix &m) {
        CopyOnlyMatrix(m);
        UpdateRW();
        return *this;
    }
    void CopyOnlyMatrix(const CMatrix &m) { CMatrixRows::operator=(m); }

    void Attach(rw::Matrix *matrix, bool owner);   // the engine's rows are copied in
    void AttachRW(rw::Matrix *matrix, bool owner); // this matrix's rows are written out; null lets go only
    void Detach();
    void Update(); // reads the attached matrix, which must be there
    void UpdateRW() {
        if(attachedMatrix)
            CopyToRwMatrix(attachedMatrix);
    }
    void CopyToRwMatrix(rw::Matrix *matrix) const;

    void SetUnity() {
        ResetOrientation();
        pos = ZERO_VECTOR;
    }
    void ResetOrientation() { SetDiagonal(1.0f); }
    void SetScale(float s) {
        SetDiagonal(s);
        pos = ZERO_VECTOR;
    }
    void SetTranslate(float x, float y, float z) {
        ResetOrientation();
        pos = CVector(x, y, z);
    }
    void SetTranslate(const CVector &v) { SetTranslate(v.x, v.y, v.z); }

    // These put the position to the origin; the ones that end in Only keep it.
    void SetRotateX(float angle) { SetRotateXOnly(angle), pos = ZERO_VECTOR; }
    void SetRotateY(float angle) { SetRotateYOnly(angle), pos = ZERO_VECTOR; }
    void SetRotateZ(float angle) { SetRotateZOnly(angle), pos = ZERO_VECTOR; }
    void SetRotate(float x, float y, float z) { SetRotateOnly(x, y, z), pos = ZERO_VECTOR; }
    void SetRotateXOnly(float angle);
    void SetRotateYOnly(float angle);
    void SetRotateZOnly(float angle);
    void SetRotateOnly(float x, float y, float z); // about y first, then x, then z

    // Turn the placed thing about an axis of the world through the origin: its position moves too.
    void RotateX(float angle);
    void RotateY(float angle);
    void RotateZ(float angle);
    void Rotate(float x, float y, float z);

    CMatrix &operator*=(const CMatrix &m);
    CMatrix &operator+=(const CMatrix &m) {
        right += m.right;
        forward += m.forward;
        up += m.up;
        pos += m.pos;
        return *this;
    }

    // Makes the rows perpendicular and of unit length again; forward keeps its direction.
    void Reorthogonalise();

private:
    void SetDiagonal(float s) {
        right = CVector(s, 0.0f, 0.0f);
        forward = CVector(0.0f, s, 0.0f);
        up = CVector(0.0f, 0.0f, s);
    }
    void DestroyAttached();
};

// A direction from the matrix's space to the world ...
inline CVector Multiply3x3(const CMatrix &m, const CVector &v) {
    return CVector(m.right.x * v.x + m.forward.x * v.y + m.up.x * v.z,
                   m.right.y * v.x + m.forward.y * v.y + m.up.y * v.z,
                   m.right.z * v.x + m.forward.z * v.y + m.up.z * v.z);
}
// ... and back, as long as the matrix has no scale.
inline CVector Multiply3x3(const CVector &v, const CMatrix &m) {
    return CVector(DotProduct(v, m.right), DotProduct(v, m.forward), DotProduct(v, m.up));
}
inline CVector operator*(const CMatrix &m, const CVector &v) {
    return CVector(m.right.x * v.x + m.forward.x * v.y + m.up.x * v.z + m.pos.x,
                   m.right.y * v.x + m.forward.y * v.y + m.up.y * v.z + m.pos.y,
                   m.right.z * v.x + m.forward.z * v.y + m.up.z * v.z + m.pos.z);
}
// Applies b first, then a.
CMatrix operator*(const CMatrix &a, const CMatrix &b);

// The inverse of a matrix without scale. dst must be another object than src; its attachment stays as it is.
CMatrix &Invert(const CMatrix &src, CMatrix &dst);
CMatrix Invert(const CMatrix &src);

inline void TransformPoint(CVuVector &out, const CMatrix &m, const CVector &in) { out = m * in; }
inline void TransformPoints(CVuVector *out, int n, const CMatrix &m, const CVuVector *in) {
    for(int i = 0; i < n; i++)
        out[i] = m * in[i];
}
// The input is stepped by `stride` bytes.
inline void TransformPoints(CVuVector *out, int n, const CMatrix &m, const rw::V3d *in, int stride) {
    for(int i = 0; i < n; i++)
        out[i] = m * reinterpret_cast<const CVector &>(reinterpret_cast<const std::byte *>(in)[i * stride]);
}
