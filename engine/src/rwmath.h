#pragma once

// Vectors are rows: a point p is moved as p x M, so in A x B the transform A comes first.

#include "rwbase.h"

#include <cmath>

namespace rw {

struct RGBA {
    uint8 red, green, blue, alpha;
    bool operator==(const RGBA &) const = default;
};

struct RGBAf {
    float32 red, green, blue, alpha;
};

struct TexCoords {
    float32 u, v;
};

struct V2d {
    float32 x, y;
};

struct V3d {
    float32 x, y, z;

    static void transformPoints(V3d *out, const V3d *in, int32 count, const Matrix *matrix);  // in place allowed
    static void transformVectors(V3d *out, const V3d *in, int32 count, const Matrix *matrix); // without the position
};

inline V3d add(const V3d &a, const V3d &b) { return { a.x + b.x, a.y + b.y, a.z + b.z }; }
inline V3d sub(const V3d &a, const V3d &b) { return { a.x - b.x, a.y - b.y, a.z - b.z }; }
inline V3d neg(const V3d &a) { return { -a.x, -a.y, -a.z }; }
inline V3d scale(const V3d &a, float32 s) { return { a.x * s, a.y * s, a.z * s }; }
inline float32 dot(const V3d &a, const V3d &b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline float32 length(const V3d &a) { return std::sqrt(dot(a, a)); }
V3d cross(const V3d &a, const V3d &b);
V3d normalize(const V3d &a); // a zero vector stays zero

struct V4d {
    float32 x, y, z, w;
};

// How an operation meets the matrix (or quaternion) that is there.
enum CombineOp {
    COMBINE_REPLACE = 0,
    COMBINE_PRE = 1,  // the new transform comes first, in the matrix's own space
    COMBINE_POST = 2, // the new transform comes last
};

struct Quat {
    float32 x, y, z, w;

    Quat *rotate(const V3d *axis, float32 radians, CombineOp op);
};

inline float32 dot(const Quat &a, const Quat &b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
Quat mult(const Quat &q, const Quat &p);
Quat lerp(const Quat &q, const Quat &p, float32 t); // not normalised
Quat slerp(const Quat &q, const Quat &p, float32 t);

struct Sphere {
    V3d center;
    float32 radius;
};

struct Rect {
    int32 x, y, w, h;
};

struct BBox {
    V3d sup, inf; // largest and smallest corner

    void initialize(const V3d *point);
    void addPoint(const V3d *point);
    void calculate(const V3d *points, int32 count); // count is at least 1
    bool containsPoint(const V3d *point) const;     // the faces belong to the box
};

// What the device takes: 16 floats, row after row.
struct RawMatrix {
    V3d right;
    float32 rightw;
    V3d up;
    float32 upw;
    V3d at;
    float32 atw;
    V3d pos;
    float32 posw;

    static void mult(RawMatrix *dst, const RawMatrix *a, const RawMatrix *b); // a first; dst is neither
    static void transpose(RawMatrix *dst, const RawMatrix *src);
    static void setIdentity(RawMatrix *dst);
};

struct Matrix {
    // What is known of the rows. The flags choose the cheap paths of mult() and invert().
    enum Flags : uint32 {
        NORMAL = 1,     // rows of length 1
        ORTHOGONAL = 2, // rows perpendicular to each other
        ORTHONORMAL = NORMAL | ORTHOGONAL,
        IDENTITY = 0x20000,
    };
    struct Tolerance {
        float32 normal, orthogonal, identity;
    };

    V3d right;
    uint32 flags;
    V3d up;
    uint32 pad1;
    V3d at;
    uint32 pad2;
    V3d pos;
    uint32 pad3;

    static Matrix *create();
    void destroy();

    void setIdentity();
    void optimize(const Tolerance *tolerance = nullptr); // sets the flags that hold; null: the default tolerance
    Matrix *rotate(const V3d *axis, float32 degrees, CombineOp op);
    Matrix *rotate(const Quat &q, CombineOp op);
    Matrix *translate(const V3d *translation, CombineOp op);
    Matrix *scale(const V3d *factors, CombineOp op);
    Matrix *transform(const Matrix *matrix, CombineOp op);
    void lookAt(const V3d &direction, const V3d &up);
    Quat getRotation() const;

    static void mult(Matrix *dst, const Matrix *a, const Matrix *b); // a first; dst may be a or b
    static Matrix *invert(Matrix *dst, const Matrix *src);           // by the flags: see invertOrthonormal
    static void invertOrthonormal(Matrix *dst, const Matrix *src);
    static void invertGeneral(Matrix *dst, const Matrix *src);
    static void transpose(Matrix *dst, const Matrix *src);
    static void makeRotation(Matrix *dst, const V3d *axis, float32 degrees);
    static void makeRotation(Matrix *dst, const Quat &q);

    float32 normalError() const;
    float32 orthogonalError() const;
    float32 identityError() const;
};
static_assert(sizeof(Matrix) == 64, "files store the record as it is");

inline RawMatrix toRaw(const Matrix &m) { return { m.right, 0.0f, m.up, 0.0f, m.at, 0.0f, m.pos, 1.0f }; }

extern const Matrix identMat;
extern Matrix::Tolerance matrixDefaultTolerance;

} // namespace rw
