/*
 * Derives a camera's view from its frame and settings, and creates, copies, reads and writes
 * cameras. The setters store a value and mark the frame; the sync callback later rebuilds the view
 * matrix and, from the frustum corners, the planes and the bounding box. frustumTestSphere
 * therefore answers for the state of the last sync. The callbacks form two layers: the world
 * functions sit on the camera itself and pass on to the saved ones.
 */
#include "rwpixels.h"
#include "rwscene.h"
#include "rwstream.h"

namespace rw {

PluginList Camera::s_plglist(sizeof(Camera));
int32 Camera::numAllocated;

// ---------------------------------------------------------------- what the view follows from the frame

// From camera space to the picture: 0 to 1 from left to right and from top to bottom, before the division by depth.
static Matrix makeProjection(const Camera &camera) {
    // With a window of 1, sx is 0.5: a perspective point whose x equals its depth z gets 0.5z +
    // 0.5z = z, which is 1, the right edge, after the division.
    const float32 sx = 0.5f / camera.viewWindow.x, sy = 0.5f / camera.viewWindow.y;
    const float32 ex = camera.viewOffset.x * sx, ey = camera.viewOffset.y * sy;
    Matrix p = identMat;
    p.right = { sx, 0, 0 };
    p.up = { 0, -sy, 0 };
    if(camera.projection == Camera::PERSPECTIVE) {
        // The offset enters once with the depth and once as a constant of opposite sign, so it
        // cancels at depth 1.
        p.at = { 0.5f + ex, 0.5f - ey, 1 };
        p.pos = { -ex, ey, 0 };
    } else {
        p.at = { ex, -ey, 1 };
        p.pos = { 0.5f - ex, 0.5f + ey, 0 };
    }
    p.optimize();
    return p;
}

// Corners 0 to 3 lie on the near plane and 4 to 7 on the far plane, both in the order of signs;
// buildFrustumPlanes picks them by these numbers. With window 1, no offset and depth 10, the first
// perspective corner is (10, 10, 10), the first parallel one (1, 1, 10).
static void buildFrustumCorners(Camera *camera, const Matrix &ltm) {
    static const V2d signs[4] = { { 1, 1 }, { -1, 1 }, { -1, -1 }, { 1, -1 } };
    const V2d window = camera->viewWindow, offset = camera->viewOffset;
    V3d *corners = camera->frustumCorners;
    for(int32 i = 0; i < 4; i++) {
        const float32 x = signs[i].x * window.x, y = signs[i].y * window.y;
        for(int32 isFar = 0; isFar < 2; isFar++) {
            const float32 depth = isFar ? camera->farPlane : camera->nearPlane;
            // In camera space. The offset shears the view around the picture plane at distance 1.
            if(camera->projection == Camera::PERSPECTIVE)
                corners[i + 4 * isFar] = { depth * (x + offset.x) - offset.x, depth * (y - offset.y) + offset.y,
                                           depth };
            else
                corners[i + 4 * isFar] = { x - (1 - depth) * offset.x, y + (1 - depth) * offset.y, depth };
        }
    }
    V3d::transformPoints(corners, corners, 8, &ltm);
}

static void setPlane(FrustumPlane *plane, const V3d &normal, const V3d &point) {
    plane->normal = normal;
    plane->distance = dot(normal, point);
    plane->closestX = normal.x >= 0.0f;
    plane->closestY = normal.y >= 0.0f;
    plane->closestZ = normal.z >= 0.0f;
}

// The normals point out of the volume, as frustumTestSphere expects, and the argument order of
// side decides that. With near 1, far 10 and window 1, side(1, 6, 5) crosses (9, -9, -9) with (0,
// -20, 0) and points along (-1, 0, -1). Swapping a and b would turn the plane around.
static void buildFrustumPlanes(Camera *camera, const Matrix &ltm) {
    const V3d *c = camera->frustumCorners;
    const auto side = [c](int32 a, int32 b, int32 from) {
        return normalize(cross(sub(c[a], c[from]), sub(c[b], c[from])));
    };
    FrustumPlane *planes = camera->frustumPlanes;
    setPlane(&planes[0], ltm.at, c[4]);
    setPlane(&planes[1], neg(ltm.at), c[0]);
    setPlane(&planes[2], side(1, 6, 5), c[1]);
    setPlane(&planes[3], side(4, 1, 5), c[1]);
    setPlane(&planes[4], side(3, 4, 7), c[3]);
    setPlane(&planes[5], side(6, 3, 7), c[3]);
}

// Needs a frame whose world matrix is orthonormal, because the inverse is taken by the method for
// such matrices.
static void cameraSync(ObjectWithFrame *object) {
    Camera *camera = static_cast<Camera *>(object);
    const Matrix &ltm = *camera->getFrame()->getLTM();

    // The frame's right axis points to the left edge of the picture.
    Matrix inverse;
    Matrix::invertOrthonormal(&inverse, &ltm);
    inverse.right.x = -inverse.right.x;
    inverse.up.x = -inverse.up.x;
    inverse.at.x = -inverse.at.x;
    inverse.pos.x = -inverse.pos.x;
    const Matrix projection = makeProjection(*camera);
    Matrix::mult(&camera->viewMatrix, &inverse, &projection);

    // Corners come first: the planes and the box are computed from them.
    buildFrustumCorners(camera, ltm);
    buildFrustumPlanes(camera, ltm);
    camera->frustumBoundBox.calculate(camera->frustumCorners, 8);
}

// Fits zScale and zShift so that nearPlane maps to n and farPlane to f: with zShift + zScale / z
// in perspective, with zShift + zScale * z otherwise. The two planes must differ, since range is
// the divisor.
static void calculateDepthScale(Camera *camera) {
    const float32 zNear = engine->device.zNear, zFar = engine->device.zFar;
    // Both ends are pulled in by a ten-thousandth: a device range of 0 to 1 gives n = 0.0001 and f
    // = 0.99990001.
    const float32 n = zNear + (zFar - zNear) / 10000.0f;
    const float32 f = zFar - (zFar - n) / 10000.0f;
    const float32 nearPlane = camera->nearPlane, farPlane = camera->farPlane, range = farPlane - nearPlane;
    if(camera->projection == Camera::PERSPECTIVE) {
        camera->zScale = (n - f) * nearPlane * farPlane / range;
        camera->zShift = (f * farPlane - n * nearPlane) / range;
    } else {
        camera->zScale = (f - n) / range;
        camera->zShift = (n * farPlane - f * nearPlane) / range;
    }
}

// ---------------------------------------------------------------- updates

void defaultBeginUpdateCB(Camera *camera) {
    engine->currentCamera = camera;
    // Must precede the device call, or drawing would begin with matrices from before the latest
    // changes.
    Frame::syncDirty();
    engine->device.beginUpdate(camera);
}

void defaultEndUpdateCB(Camera *camera) { engine->device.endUpdate(camera); }

void worldBeginUpdateCB(Camera *camera) {
    engine->currentWorld = camera->world;
    camera->savedBeginUpdate(camera);
}

void worldEndUpdateCB(Camera *camera) { camera->savedEndUpdate(camera); }

void worldCameraSync(ObjectWithFrame *camera) { static_cast<Camera *>(camera)->savedSync(camera); }

void Camera::clear(RGBA *color, uint32 mode) { engine->device.clearCamera(this, color, mode); }
void Camera::showRaster(uint32 flags) { frameBuffer->show(flags); }

// ---------------------------------------------------------------- life

Camera *Camera::create() {
    Camera *camera = static_cast<Camera *>(RW_ALLOC(s_plglist.size, LIFE_OBJECT | ID_CAMERA));
    if(!camera)
        return RW_ERROR(MODULE_CAMERA, ERR_ALLOC, s_plglist.size), nullptr;
    // The assignment below resets only the Camera part; the plugin data behind it is set up by
    // construct, once the defaults are in place.
    numAllocated++;
    *camera = {};
    camera->type = OBJECT_CAMERA;
    camera->syncCB = worldCameraSync;
    camera->beginUpdateCB = worldBeginUpdateCB;
    camera->endUpdateCB = worldEndUpdateCB;
    camera->savedSync = cameraSync;
    camera->savedBeginUpdate = defaultBeginUpdateCB;
    camera->savedEndUpdate = defaultEndUpdateCB;
    camera->viewWindow = { 1.0f, 1.0f };
    camera->nearPlane = 0.05f;
    camera->farPlane = 10.0f;
    camera->fogPlane = 5.0f;
    camera->projection = PERSPECTIVE;
    s_plglist.construct(camera);
    return camera;
}

// The copy shares the frame and both buffers with the original and joins the same world.
Camera *Camera::clone() {
    Camera *copy = create();
    if(!copy)
        return nullptr;
    copy->subType = subType;
    copy->flags = flags;
    copy->privateFlags = privateFlags;
    copy->setFrame(getFrame());
    copy->viewWindow = viewWindow;
    copy->viewOffset = viewOffset;
    copy->nearPlane = nearPlane;
    copy->farPlane = farPlane;
    copy->fogPlane = fogPlane;
    copy->projection = projection;
    copy->zScale = zScale;
    copy->zShift = zShift;
    copy->frameBuffer = frameBuffer;
    copy->zBuffer = zBuffer;
    if(world)
        world->addCamera(copy);
    s_plglist.copy(copy, this);
    return copy;
}

// Plugins go first, while the frame is still attached. The buffers and the frame itself are left
// alone, and so is the link in a clump's list, which Clump::destroy removes beforehand.
void Camera::destroy() {
    s_plglist.destruct(this);
    setFrame(nullptr);
    if(engine->currentCamera == this)
        engine->currentCamera = nullptr;
    RW_FREE(this);
    numAllocated--;
}

// ---------------------------------------------------------------- the view

static void markDirty(Camera *camera) {
    if(camera->getFrame())
        camera->getFrame()->updateObjects();
}

void Camera::setNearPlane(float32 distance) {
    nearPlane = distance;
    calculateDepthScale(this);
    markDirty(this);
}

void Camera::setFarPlane(float32 distance) {
    farPlane = distance;
    calculateDepthScale(this);
    markDirty(this);
}

void Camera::setViewWindow(const V2d *window) {
    viewWindow = *window;
    markDirty(this);
}

void Camera::setViewOffset(const V2d *offset) {
    viewOffset = *offset;
    markDirty(this);
}

void Camera::setProjection(int32 newProjection) {
    projection = newProjection;
    markDirty(this);
}

// The angle is the horizontal one of a 4:3 picture; other shapes scale the tangent of a quarter of
// it. For 90 degrees at 4:3, a is 0.414, tan(b) is 0.311, times 4/3 gives 0.414 again, and
// viewWindow.x becomes tan(45 degrees) = 1. At 16:9 it is about 1.59.
void Camera::setFOV(float32 degrees, float32 aspect) {
    float32 width = frameBuffer ? frameBuffer->width : 1, height = frameBuffer ? frameBuffer->height : 1;
    if(width < 1 || height < 1)
        width = height = 1;
    const float32 a = std::tan(degrees * 3.14159f / 360.0f * 0.5f);
    const float32 b = std::atan(a / 1.3333334f);
    viewWindow.x = std::tan(2.0f * std::atan(std::tan(b) * width / height));
    viewWindow.y = viewWindow.x / aspect;
    viewOffset = { 0, 0 };
    markDirty(this);
}

// Distances are positive outside. With radius 2, a distance of 3 ends the test as outside, 1 makes
// the result partly, and -3 leaves it as it was. A sphere beyond an edge but close to both its
// planes still counts as partly.
int32 Camera::frustumTestSphere(const Sphere *sphere) const {
    int32 result = SPHERE_INSIDE;
    for(const FrustumPlane &plane : frustumPlanes) {
        const float32 distance = dot(plane.normal, sphere->center) - plane.distance;
        if(distance > sphere->radius)
            return SPHERE_OUTSIDE;
        if(distance > -sphere->radius)
            result = SPHERE_PARTLY;
    }
    return result;
}

// ---------------------------------------------------------------- files

struct StoredCamera {
    V2d viewWindow, viewOffset;
    float32 nearPlane, farPlane, fogPlane;
    int32 projection;
};
static_assert(sizeof(StoredCamera) == 32);

Camera *Camera::streamRead(Stream *stream) {
    ChunkReader chunk(stream, MODULE_CAMERA);
    ChunkReader data = chunk.open(ID_STRUCT);
    StoredCamera stored;
    if(!data || !data.read(&stored, sizeof(stored)))
        return nullptr;
    Camera *camera = create();
    if(!camera)
        return nullptr;
    camera->viewWindow = stored.viewWindow;
    camera->viewOffset = stored.viewOffset;
    // Projection and near plane must be set before setFarPlane, which computes the depth scale
    // from them.
    camera->projection = stored.projection;
    camera->fogPlane = stored.fogPlane;
    camera->nearPlane = stored.nearPlane;
    camera->setFarPlane(stored.farPlane); // and the depth scale that follows from both
    if(!s_plglist.streamRead(chunk, camera))
        return camera->destroy(), nullptr;
    return camera;
}

bool Camera::streamWrite(Stream *stream) {
    const StoredCamera stored = { viewWindow, viewOffset, nearPlane, farPlane, fogPlane, projection };
    writeChunkHeader(stream, ID_CAMERA, streamGetSize());
    writeChunkHeader(stream, ID_STRUCT, sizeof(stored));
    stream->write32(&stored, sizeof(stored));
    s_plglist.streamWrite(stream, this);
    return true;
}

// Counts the headers of the struct and the plugin data but not the camera's own. It has to change
// together with streamWrite, or the size in the header no longer fits the content.
uint32 Camera::streamGetSize() { return 2 * CHUNK_HEADER_SIZE + sizeof(StoredCamera) + s_plglist.streamGetSize(this); }

} // namespace rw
