/*
 * Supplies the vector, quaternion, box and matrix arithmetic of the engine, with a few text
 * helpers at the end. Vectors are rows multiplied from the left, so in a matrix product the left
 * operand acts first; COMBINE_PRE puts a new transform before the existing one and COMBINE_POST
 * after it. A Matrix carries flags about its shape which mult and invert trust without looking at
 * the numbers. Code that writes the fields by hand must therefore call optimize afterwards.
 */
#include "rwmath.h"

#include "rwengine.h"
#include "rwstream.h"

#include <cctype>

namespace rw {

// The flags matter as much as the numbers: they let mult and invert simply copy.
const Matrix identMat = {
    { 1, 0, 0 }, Matrix::IDENTITY | Matrix::ORTHONORMAL, { 0, 1, 0 }, 0, { 0, 0, 1 }, 0, { 0, 0, 0 }, 0
};
Matrix::Tolerance matrixDefaultTolerance = { 0.01f, 0.01f, 0.01f };

// ---------------------------------------------------------------- vectors

V3d cross(const V3d &a, const V3d &b) {
    // The order of the operands sets the sign: (1,0,0) with (0,1,0) gives (0,0,1), and swapped it
    // gives (0,0,-1).
    return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x };
}

V3d normalize(const V3d &a) {
    const float32 len = length(a);
    // A zero vector comes back unchanged instead of being divided by zero, so the result is not
    // sure to have length 1.
    return len > 0.0f ? scale(a, 1.0f / len) : a;
}

// Computes x * right + y * up + z * at and leaves pos out, so (2,0,0) becomes twice the right row.
static V3d turned(const V3d &v, const Matrix &m) {
    return { v.x * m.right.x + v.y * m.up.x + v.z * m.at.x, v.x * m.right.y + v.y * m.up.y + v.z * m.at.y,
             v.x * m.right.z + v.y * m.up.z + v.z * m.at.z };
}

void V3d::transformPoints(V3d *out, const V3d *in, int32 count, const Matrix *matrix) {
    // The copy keeps the matrix intact even if out overlaps it. Passing the same array as in and
    // out works, since an element is read in full before it is written.
    const Matrix m = *matrix;
    for(int32 i = 0; i < count; i++)
        out[i] = add(turned(in[i], m), m.pos);
}

void V3d::transformVectors(V3d *out, const V3d *in, int32 count, const Matrix *matrix) {
    // Without pos, as fits directions: moving a matrix does not change what comes out.
    const Matrix m = *matrix;
    for(int32 i = 0; i < count; i++)
        out[i] = turned(in[i], m);
}

// ---------------------------------------------------------------- quaternions

Quat mult(const Quat &q, const Quat &p) {
    // The result turns by p first and by q second, the reverse of the matrix product, where the
    // left operand comes first.
    return { q.w * p.x + q.x * p.w + q.y * p.z - q.z * p.y, q.w * p.y + q.y * p.w + q.z * p.x - q.x * p.z,
             q.w * p.z + q.z * p.w + q.x * p.y - q.y * p.x, q.w * p.w - q.x * p.x - q.y * p.y - q.z * p.z };
}

Quat *Quat::rotate(const V3d *axis, float32 radians, CombineOp op) {
    // A quaternion holds the sine and cosine of half the angle: half a turn about x gives
    // (1,0,0,0). The axis may have any length but zero. The angle is in radians, whereas
    // Matrix::rotate takes degrees.
    const V3d v = rw::scale(normalize(*axis), std::sin(radians * 0.5f));
    const Quat r = { v.x, v.y, v.z, std::cos(radians * 0.5f) };
    switch(op) {
    case COMBINE_REPLACE: *this = r; break;
    // With r on the right it acts before the present rotation, which agrees with COMBINE_PRE on
    // matrices.
    case COMBINE_PRE: *this = mult(*this, r); break;
    case COMBINE_POST: *this = mult(r, *this); break;
    }
    return this;
}

Quat lerp(const Quat &q, const Quat &p, float32 t) {
    const float32 sign = dot(q, p) < 0.0f ? -1.0f : 1.0f; // the shorter way round
    const Quat a = { q.x * sign, q.y * sign, q.z * sign, q.w * sign };
    // The result is not brought back to length 1. For unit quaternions with a dot product of 0,
    // the one at t = 0.5 has a length of about 0.71, so normalize it where a pure rotation is
    // needed.
    return { a.x + t * (p.x - a.x), a.y + t * (p.y - a.y), a.z + t * (p.z - a.z), a.w + t * (p.w - a.w) };
}

Quat slerp(const Quat &q, const Quat &p, float32 t) {
    const float32 c = dot(q, p);
    const float32 sign = c < 0.0f ? -1.0f : 1.0f;
    const Quat a = { q.x * sign, q.y * sign, q.z * sign, q.w * sign };
    // The absolute value goes with the sign flip above: it is the cosine between a and p.
    const float32 angle = std::acos(std::fabs(c));
    // Nearly equal inputs would divide by a sine close to 0. The negated test also catches the NaN
    // that acos gives for arguments above 1, which a plain "angle <= 0.00001f" would let pass.
    if(!(angle > 0.00001f)) // also when rounding made the cosine larger than 1
        return a;
    const float32 invSin = 1.0f / std::sin(angle);
    // The weights are 1 and 0 at t = 0, and 0 and 1 at t = 1. For an angle of 60 degrees and t =
    // 0.5 both are 0.5 / 0.866, about 0.577, which keeps the length at 1.
    const float32 wa = std::sin((1.0f - t) * angle) * invSin;
    const float32 wp = std::sin(t * angle) * invSin;
    return { a.x * wa + p.x * wp, a.y * wa + p.y * wp, a.z * wa + p.z * wp, a.w * wa + p.w * wp };
}

// ---------------------------------------------------------------- boxes

void BBox::initialize(const V3d *point) { sup = inf = *point; }

void BBox::addPoint(const V3d *point) {
    // Needs a box that already holds a point, see initialize. fmax and fmin pass over a NaN
    // coordinate when the other value is a number.
    sup = { std::fmax(sup.x, point->x), std::fmax(sup.y, point->y), std::fmax(sup.z, point->z) };
    inf = { std::fmin(inf.x, point->x), std::fmin(inf.y, point->y), std::fmin(inf.z, point->z) };
}

void BBox::calculate(const V3d *points, int32 count) {
    // Reads the first point without looking at count, so there must be at least one.
    initialize(&points[0]);
    for(int32 i = 1; i < count; i++)
        addPoint(&points[i]);
}

bool BBox::containsPoint(const V3d *point) const {
    // Points on the faces count as inside, so a box made from a single point contains that point.
    return point->x >= inf.x && point->x <= sup.x && point->y >= inf.y && point->y <= sup.y && point->z >= inf.z &&
           point->z <= sup.z;
}

// ---------------------------------------------------------------- raw matrices

void RawMatrix::mult(RawMatrix *dst, const RawMatrix *a, const RawMatrix *b) {
    // Treats the matrix as 16 floats in a row, four to each line. All four columns take part,
    // unlike in Matrix, where the last one is taken as 0, 0, 0, 1.
    const float32 *ma = &a->right.x, *mb = &b->right.x;
    // Results are stored while the inputs are still being read, so dst must be a different matrix
    // from a and b.
    float32 *out = &dst->right.x;
    for(int row = 0; row < 4; row++)
        for(int col = 0; col < 4; col++)
            out[row * 4 + col] = ma[row * 4] * mb[col] + ma[row * 4 + 1] * mb[4 + col] + ma[row * 4 + 2] * mb[8 + col] +
                                 ma[row * 4 + 3] * mb[12 + col];
}

void RawMatrix::transpose(RawMatrix *dst, const RawMatrix *src) {
    const float32 *in = &src->right.x;
    // Here too dst must not be src: writing one element would destroy its mirror image before that
    // is read.
    float32 *out = &dst->right.x;
    for(int row = 0; row < 4; row++)
        for(int col = 0; col < 4; col++)
            out[col * 4 + row] = in[row * 4 + col];
}

void RawMatrix::setIdentity(RawMatrix *dst) {
    *dst = { { 1, 0, 0 }, 0, { 0, 1, 0 }, 0, { 0, 0, 1 }, 0, { 0, 0, 0 }, 1 };
}

// ---------------------------------------------------------------- matrices

Matrix *Matrix::create() {
    Matrix *matrix = static_cast<Matrix *>(RW_ALLOC(sizeof(Matrix), LIFE_OBJECT | ID_MATRIX));
    // Null is passed on if the allocation fails. A matrix obtained here goes back through destroy.
    if(matrix)
        matrix->setIdentity();
    return matrix;
}

void Matrix::destroy() { RW_FREE(this); }

void Matrix::setIdentity() { *this = identMat; }

static Matrix fromRows(const V3d &right, const V3d &up, const V3d &at, const V3d &pos, uint32 flags) {
    return { right, flags, up, 0, at, 0, pos, 0 };
}

static Matrix product(const Matrix &a, const Matrix &b, uint32 flags) {
    // Applies a, then b: the axes of a are turned and its pos is carried along like a point. If a
    // moves by (1,0,0) and b doubles x, pos becomes (2,0,0); with the operands swapped it stays
    // (1,0,0).
    return fromRows(turned(a.right, b), turned(a.up, b), turned(a.at, b), add(turned(a.pos, b), b.pos), flags);
}

void Matrix::mult(Matrix *dst, const Matrix *a, const Matrix *b) {
    // An operand flagged as identity is skipped whatever its numbers are. Otherwise a flag
    // survives only if both operands have it. The product is complete before it is assigned, so
    // dst may be a or b.
    if(a->flags & IDENTITY)
        *dst = *b;
    else if(b->flags & IDENTITY)
        *dst = *a;
    else
        *dst = product(*a, *b, a->flags & b->flags);
}

Matrix *Matrix::invert(Matrix *dst, const Matrix *src) {
    // The flags alone choose the method, from a plain copy through a transpose to the full
    // inverse.
    if(src->flags & IDENTITY)
        *dst = *src;
    else if((src->flags & ORTHONORMAL) == ORTHONORMAL)
        invertOrthonormal(dst, src);
    else
        invertGeneral(dst, src);
    return dst;
}

void Matrix::invertOrthonormal(Matrix *dst, const Matrix *src) {
    // For perpendicular unit axes the transpose is the inverse, and pos becomes its negated
    // projection on each axis: no turn and a pos of (3,0,0) give (-3,0,0). The copy lets dst be
    // src.
    const Matrix m = *src;
    *dst = fromRows({ m.right.x, m.up.x, m.at.x }, { m.right.y, m.up.y, m.at.y }, { m.right.z, m.up.z, m.at.z },
                    { -dot(m.pos, m.right), -dot(m.pos, m.up), -dot(m.pos, m.at) }, ORTHONORMAL);
}

void Matrix::invertGeneral(Matrix *dst, const Matrix *src) {
    const Matrix m = *src;
    // These cross products, divided by the determinant, are the columns of the inverse.
    const V3d c0 = cross(m.up, m.at), c1 = cross(m.at, m.right), c2 = cross(m.right, m.up);
    const float32 det = dot(m.right, c0);
    // A determinant of 0 has no inverse; dividing by 1 instead keeps the numbers finite, but the
    // result does not undo src.
    const float32 f = 1.0f / (det != 0.0f ? det : 1.0f);
    *dst = fromRows({ c0.x * f, c1.x * f, c2.x * f }, { c0.y * f, c1.y * f, c2.y * f },
                    { c0.z * f, c1.z * f, c2.z * f }, { 0, 0, 0 }, dst->flags & ~IDENTITY);
    // Has to come after the axes are stored, as it turns the old pos by the new ones. With a scale
    // of 2 and a pos of (4,0,0) the axes become 0.5 and pos (-2,0,0).
    dst->pos = neg(turned(m.pos, *dst));
}

void Matrix::transpose(Matrix *dst, const Matrix *src) {
    if(src->flags & IDENTITY)
        *dst = *src;
    const Matrix m = *src;
    *dst = fromRows({ m.right.x, m.up.x, m.at.x }, { m.right.y, m.up.y, m.at.y }, { m.right.z, m.up.z, m.at.z },
                    { 0, 0, 0 }, dst->flags);
}

void Matrix::makeRotation(Matrix *dst, const V3d *axis, float32 degrees) {
    const V3d a = normalize(*axis);
    const float32 angle = degrees * 3.1415927f / 180.0f;
    // Check the signs with 90 degrees about z: s = 1, c = 0 and t = 1 give right = (0,1,0) and up
    // = (-1,0,0).
    const float32 s = std::sin(angle), c = std::cos(angle), t = 1.0f - c;
    *dst = fromRows({ a.x * a.x * t + c, a.x * a.y * t + a.z * s, a.z * a.x * t - a.y * s },
                    { a.x * a.y * t - a.z * s, a.y * a.y * t + c, a.y * a.z * t + a.x * s },
                    { a.z * a.x * t + a.y * s, a.y * a.z * t - a.x * s, a.z * a.z * t + c }, { 0, 0, 0 }, ORTHONORMAL);
}

void Matrix::makeRotation(Matrix *dst, const Quat &q) {
    // Expects a quaternion of length 1, or the axes will not match the ORTHONORMAL flag set below.
    // For z = w = 0.707 both zz and zw are 0.5, so right becomes (0,1,0), a quarter turn about z.
    const float32 xx = q.x * q.x, yy = q.y * q.y, zz = q.z * q.z;
    const float32 xy = q.x * q.y, yz = q.y * q.z, zx = q.z * q.x;
    const float32 xw = q.x * q.w, yw = q.y * q.w, zw = q.z * q.w;
    *dst = fromRows({ 1 - 2 * (yy + zz), 2 * (xy + zw), 2 * (zx - yw) },
                    { 2 * (xy - zw), 1 - 2 * (xx + zz), 2 * (yz + xw) },
                    { 2 * (zx + yw), 2 * (yz - xw), 1 - 2 * (xx + yy) }, { 0, 0, 0 }, ORTHONORMAL);
}

static void combineRotation(Matrix *m, const Matrix &r, CombineOp op) {
    // Masks out IDENTITY, which no longer holds after a turn.
    const uint32 flags = m->flags & Matrix::ORTHONORMAL;
    // PRE turns about the matrix's own position and leaves pos alone; POST turns about the origin
    // and takes pos along. For a pos of (1,0,0) and 90 degrees about z, PRE keeps it and POST
    // makes it (0,1,0). REPLACE discards the old pos too, since r has none.
    if(op == COMBINE_REPLACE || ((m->flags & Matrix::IDENTITY) && (op == COMBINE_PRE || op == COMBINE_POST)))
        *m = r;
    else if(op == COMBINE_PRE)
        *m = fromRows(turned(r.right, *m), turned(r.up, *m), turned(r.at, *m), m->pos, flags);
    else if(op == COMBINE_POST)
        *m = product(*m, r, flags);
}

Matrix *Matrix::rotate(const V3d *axis, float32 degrees, CombineOp op) {
    Matrix r;
    makeRotation(&r, axis, degrees);
    combineRotation(this, r, op);
    return this;
}

Matrix *Matrix::rotate(const Quat &q, CombineOp op) {
    Matrix r;
    makeRotation(&r, q);
    combineRotation(this, r, op);
    return this;
}

Matrix *Matrix::translate(const V3d *translation, CombineOp op) {
    const bool onIdentity = (flags & IDENTITY) && (op == COMBINE_PRE || op == COMBINE_POST);
    if(op == COMBINE_REPLACE || onIdentity) {
        *this = fromRows({ 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }, *translation, ORTHONORMAL);
    } else if(op == COMBINE_PRE || op == COMBINE_POST) {
        // PRE measures the translation along the matrix's own axes, POST along the outer ones. If
        // the rows have length 2, PRE by (1,0,0) moves pos by twice the right row, POST by exactly
        // (1,0,0).
        const V3d moved = op == COMBINE_PRE ? turned(*translation, *this) : *translation;
        *this = fromRows(right, up, at, add(pos, moved), flags & ORTHONORMAL);
    }
    return this;
}

// The flags keep saying "orthonormal" after a scale, so invert() of such a matrix transposes it: callers rely on it.
Matrix *Matrix::scale(const V3d *factors, CombineOp op) {
    const V3d &f = *factors;
    // Used by POST, which scales along the outer axes and so changes pos as well: factors (2,1,1)
    // take a pos of (3,0,0) to (6,0,0). PRE lengthens whole rows and leaves pos where it is.
    const auto each = [&f](const V3d &v) { return V3d{ v.x * f.x, v.y * f.y, v.z * f.z }; };
    const bool onIdentity = (flags & IDENTITY) && (op == COMBINE_PRE || op == COMBINE_POST);
    if(op == COMBINE_REPLACE || onIdentity)
        *this = fromRows({ f.x, 0, 0 }, { 0, f.y, 0 }, { 0, 0, f.z }, { 0, 0, 0 }, ORTHONORMAL);
    else if(op == COMBINE_PRE)
        *this = fromRows(rw::scale(right, f.x), rw::scale(up, f.y), rw::scale(at, f.z), pos, flags & ORTHONORMAL);
    else if(op == COMBINE_POST)
        *this = fromRows(each(right), each(up), each(at), each(pos), flags & ORTHONORMAL);
    return this;
}

Matrix *Matrix::transform(const Matrix *matrix, CombineOp op) {
    // Passing this as both source and destination is fine, because mult finishes its result before
    // storing it.
    if(op == COMBINE_REPLACE)
        *this = *matrix;
    else if(op == COMBINE_PRE)
        mult(this, matrix, this);
    else if(op == COMBINE_POST)
        mult(this, this, matrix);
    return this;
}

void Matrix::lookAt(const V3d &direction, const V3d &upwards) {
    // Neither vector needs length 1, nor must they be perpendicular, but they must not be
    // parallel: the cross product would then be zero, and right and up with it. The position is
    // kept.
    const V3d newAt = normalize(direction);
    const V3d newRight = normalize(cross(upwards, newAt));
    *this = fromRows(newRight, cross(newAt, newRight), newAt, pos, ORTHONORMAL);
}

float32 Matrix::normalError() const {
    // Compares squared lengths with 1 and squares the differences. One axis of length 1.04 gives
    // 0.0816 squared, about 0.007, which is within the default limit of 0.01; 1.06 gives about
    // 0.015, which is not.
    const float32 a = dot(right, right) - 1.0f, b = dot(up, up) - 1.0f, c = dot(at, at) - 1.0f;
    return a * a + b * b + c * c;
}

float32 Matrix::orthogonalError() const {
    const float32 a = dot(right, up), b = dot(right, at), c = dot(up, at);
    return a * a + b * b + c * c;
}

float32 Matrix::identityError() const {
    // Position counts as well, so a matrix that merely moves by 0.2 has an error of 0.04 and is no
    // identity under the default limit.
    const V3d r = sub(right, { 1, 0, 0 }), u = sub(up, { 0, 1, 0 }), a = sub(at, { 0, 0, 1 });
    return dot(r, r) + dot(u, u) + dot(a, a) + dot(pos, pos);
}

void Matrix::optimize(const Tolerance *tolerance) {
    const Tolerance &t = tolerance ? *tolerance : matrixDefaultTolerance;
    // Works the flags out anew from the numbers; a null tolerance means the default.
    flags &= ~(IDENTITY | ORTHONORMAL);
    if(normalError() <= t.normal)
        flags |= NORMAL;
    if(orthogonalError() <= t.orthogonal)
        flags |= ORTHOGONAL;
    // Once this flag is set, mult ignores the matrix altogether, so small differences within the
    // tolerance vanish: an offset of 0.05, squared 0.0025, no longer moves anything.
    if((flags & ORTHONORMAL) == ORTHONORMAL && identityError() <= t.identity)
        flags |= IDENTITY;
}

Quat Matrix::getRotation() const {
    // Expects perpendicular unit axes. Each branch starts from a component that is large enough,
    // with s four times its value, so that no division comes near 0. The identity has a trace of
    // 3, so s = 4 and w = 1; half a turn about x has a trace of -1 and takes the next branch,
    // where s = 4 gives x = 1.
    const float32 trace = right.x + up.y + at.z;
    if(trace > 0.0f) {
        const float32 s = 2.0f * std::sqrt(trace + 1.0f);
        return { (up.z - at.y) / s, (at.x - right.z) / s, (right.y - up.x) / s, s / 4.0f };
    }
    if(right.x > up.y && right.x > at.z) {
        const float32 s = 2.0f * std::sqrt(1.0f + right.x - up.y - at.z);
        return { s / 4.0f, (up.x + right.y) / s, (at.x + right.z) / s, (up.z - at.y) / s };
    }
    if(up.y > at.z) {
        const float32 s = 2.0f * std::sqrt(1.0f + up.y - right.x - at.z);
        return { (up.x + right.y) / s, s / 4.0f, (at.y + up.z) / s, (at.x - right.z) / s };
    }
    const float32 s = 2.0f * std::sqrt(1.0f + at.z - right.x - up.y);
    return { (at.x + right.z) / s, (at.y + up.z) / s, s / 4.0f, (right.y - up.x) / s };
}

// ---------------------------------------------------------------- texts

int32 strncmp_ci(const char *a, const char *b, int32 count) {
    for(; count > 0; a++, b++, count--) {
        // tolower is undefined for negative values other than EOF, so plain chars above 127 must
        // be made unsigned first.
        const int32 la = std::tolower(static_cast<uint8>(*a)), lb = std::tolower(static_cast<uint8>(*b));
        if(la != lb)
            return la - lb;
        // Both texts end here, as a difference would have returned above. Going on would read past
        // their ends.
        if(la == 0)
            break;
    }
    return 0;
}

int32 strcmp_ci(const char *a, const char *b) { return strncmp_ci(a, b, INT32_MAX); }

void makePath(char *path) {
    // Changes the text in place, so it must be writable; its length stays the same.
    for(; *path; path++)
        if(*path == '\\')
            *path = '/';
}

void correctPathCase(char *) {} // here the game's own look-up finds files in any letter case

int32 findPointer(const void *pointer, void *const *array, int32 count) {
    // With duplicates the first index wins. The pointers themselves are compared, not what they
    // point at.
    for(int32 i = 0; i < count; i++)
        if(array[i] == pointer)
            return i;
    return -1;
}

} // namespace rw
