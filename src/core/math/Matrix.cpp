#include "core/math/Matrix.h"

#include "core/debug/Debug.h"
#include "core/math/CompressedMatrix.h"
#include "core/math/Numbers.h"
#include "fakerw/Rw.h"

#include <initializer_list>

// The engine's matrix has the same rows in the same places: its up is our forward and its at our up.
static CMatrixRows &RowsOf(rw::Matrix *matrix) { return *reinterpret_cast<CMatrixRows *>(matrix); }
static_assert(offsetof(rw::Matrix, up) == offsetof(CMatrixRows, forward) &&
              offsetof(rw::Matrix, at) == offsetof(CMatrixRows, up) &&
              offsetof(rw::Matrix, pos) == offsetof(CMatrixRows, pos) && sizeof(rw::V3d) == sizeof(CVector));

void CMatrix::Attach(rw::Matrix *matrix, bool owner) {
    Detach();
    attachedMatrix = matrix;
    ownsAttached = owner;
    Update();
}

void CMatrix::AttachRW(rw::Matrix *matrix, bool owner) {
    Detach();
    attachedMatrix = matrix;
    ownsAttached = owner;
    UpdateRW();
}

void CMatrix::Detach() {
    if(ownsAttached && attachedMatrix)
        DestroyAttached();
    attachedMatrix = nullptr;
}

void CMatrix::Update() {
    if(!KX7_CHECK(attachedMatrix))
        return;
    const CMatrixRows &rows = RowsOf(attachedMatrix);
    right = rows.right;
    forward = rows.forward;
    up = rows.up;
    pos = rows.pos;
}

void CMatrix::CopyToRwMatrix(rw::Matrix *matrix) const {
    CMatrixRows &rows = RowsOf(matrix);
    rows.right = right;
    rows.forward = forward;
    rows.up = up;
    rows.pos = pos;
    RwMatrixUpdate(matrix);
}

void CMatrix::DestroyAttached() { RwMatrixDestroy(attachedMatrix); }

void CMatrix::SetRotateXOnly(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    right = CVector(1.0f, 0.0f, 0.0f);
    forward = CVector(0.0f, c, s);
    up = CVector(0.0f, -s, c);
}

void CMatrix::SetRotateYOnly(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    right = CVector(c, 0.0f, -s);
    forward = CVector(0.0f, 1.0f, 0.0f);
    up = CVector(s, 0.0f, c);
}

void CMatrix::SetRotateZOnly(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    right = CVector(c, s, 0.0f);
    forward = CVector(-s, c, 0.0f);
    up = CVector(0.0f, 0.0f, 1.0f);
}

void CMatrix::SetRotateOnly(float x, float y, float z) {
    const float cx = std::cos(x), sx = std::sin(x);
    const float cy = std::cos(y), sy = std::sin(y);
    const float cz = std::cos(z), sz = std::sin(z);
    right = CVector(cz * cy - sx * sy * sz, cz * sx * sy + cy * sz, -cx * sy);
    forward = CVector(-cx * sz, cx * cz, sx);
    up = CVector(sx * sz * cy + sy * cz, sz * sy - cy * sx * cz, cx * cy);
}

static void Turn(float &a, float &b, float c, float s) {
    const float turned = a * c - b * s;
    b = a * s + b * c;
    a = turned;
}

void CMatrix::RotateX(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    for(CVector *row : { &right, &forward, &up, &pos })
        Turn(row->y, row->z, c, s);
}

void CMatrix::RotateY(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    for(CVector *row : { &right, &forward, &up, &pos })
        Turn(row->z, row->x, c, s);
}

void CMatrix::RotateZ(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    for(CVector *row : { &right, &forward, &up, &pos })
        Turn(row->x, row->y, c, s);
}

void CMatrix::Rotate(float x, float y, float z) {
    CMatrix rotation;
    rotation.SetRotateOnly(x, y, z);
    for(CVector *row : { &right, &forward, &up, &pos })
        *row = Multiply3x3(rotation, *row);
}

CMatrix operator*(const CMatrix &a, const CMatrix &b) {
    CMatrix result;
    result.right = Multiply3x3(a, b.right);
    result.forward = Multiply3x3(a, b.forward);
    result.up = Multiply3x3(a, b.up);
    result.pos = a * b.pos;
    return result;
}

CMatrix &CMatrix::operator*=(const CMatrix &m) {
    const CMatrix product = *this * m;
    right = product.right;
    forward = product.forward;
    up = product.up;
    pos = product.pos;
    UpdateRW();
    return *this;
}

void CMatrix::Reorthogonalise() {
    up = CrossProduct(right, forward);
    up.Normalise();
    right = CrossProduct(forward, up);
    right.Normalise();
    forward = CrossProduct(up, right);
}

CMatrix &Invert(const CMatrix &src, CMatrix &dst) {
    dst.right = CVector(src.right.x, src.forward.x, src.up.x);
    dst.forward = CVector(src.right.y, src.forward.y, src.up.y);
    dst.up = CVector(src.right.z, src.forward.z, src.up.z);
    dst.pos = -Multiply3x3(src.pos, src);
    return dst;
}

CMatrix Invert(const CMatrix &src) {
    CMatrix inverse;
    Invert(src, inverse);
    return inverse;
}

void CCompressedMatrixNotAligned::CompressFromFullMatrix(const CMatrix &m) {
    const auto compress = [](float f) { return static_cast<int8_t>(truncToInt(f * 127.0f)); };
    m_posX = m.pos.x;
    m_posY = m.pos.y;
    m_posZ = m.pos.z;
    m_rightX = compress(m.right.x);
    m_rightY = compress(m.right.y);
    m_rightZ = compress(m.right.z);
    m_forwardX = compress(m.forward.x);
    m_forwardY = compress(m.forward.y);
    m_forwardZ = compress(m.forward.z);
}

void CCompressedMatrixNotAligned::DecompressIntoFullMatrix(CMatrix &m) const {
    m.right = CVector(m_rightX / 127.0f, m_rightY / 127.0f, m_rightZ / 127.0f);
    m.forward = CVector(m_forwardX / 127.0f, m_forwardY / 127.0f, m_forwardZ / 127.0f);
    m.pos = CVector(m_posX, m_posY, m_posZ);
    m.Reorthogonalise(); // the rounded rows are no longer perpendicular; up follows from them
}
