#include "renderer/scene/Occlusion.h"

#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/files/DataFile.h"
#include "core/math/General.h"
#include "renderer/scene/Lines.h"

#include <algorithm>
#include <cmath>

COccluder COcclusion::aOccluders[NUM_OCCLUSION_VOLUMES];
int COcclusion::NumOccludersOnMap;
CActiveOccluder COcclusion::aActiveOccluders[NUM_ACTIVE_OCCLUDERS];
int COcclusion::NumActiveOccluders;
bool COcclusion::ms_bEnabled = true;
bool bDispayOccDebugStuff;

static const float FARTHEST = 300.0f;       // m from the camera; what a box hides beyond is big buildings
static const float SMALLEST_WEIGHT = 0.01f; // of a box; less hides next to nothing

// ---------------------------------------------------------------- one box

// Its half axes.
struct BoxAxes {
    CVector along[3];

    explicit BoxAxes(const COccluder &box) {
        const float angle = DegToRad(box.angle), sine = std::sin(angle), cosine = std::cos(angle);
        along[0] = CVector(cosine, sine, 0.0f) * (box.width * 0.5f);
        along[1] = CVector(-sine, cosine, 0.0f) * (box.length * 0.5f);
        along[2] = CVector(0.0f, 0.0f, box.height * 0.5f);
    }
};

void CActiveOccluder::AddPlane(const CVector &normal, const CVector &point) {
    m_planes[m_numPlanes++] = { normal, DotProduct(normal, point) };
}

bool CActiveOccluder::Set(const COccluder &occluder, const CVector &camera) {
    const BoxAxes axes(occluder);
    const CVector toCamera = camera - occluder.centre;
    m_numPlanes = 0;
    m_weight = 0.0f;

    int side[3]; // of each axis: 1 or -1 when that face looks at the camera, 0 when neither does
    for(int i = 0; i < 3; i++) {
        const float halfLength = axes.along[i].Magnitude();
        if(halfLength <= 0.0f)
            return false;
        const CVector normal = axes.along[i] * (1.0f / halfLength);
        const float place = DotProduct(toCamera, normal);
        side[i] = place > halfLength ? 1 : place < -halfLength ? -1 : 0;
        if(side[i] == 0)
            continue;
        AddPlane(normal * static_cast<float>(side[i]), occluder.centre + axes.along[i] * static_cast<float>(side[i]));
        const float area = 4.0f * axes.along[(i + 1) % 3].Magnitude() * axes.along[(i + 2) % 3].Magnitude();
        const float distance = toCamera.Magnitude();
        m_weight += area * std::fabs(place) / (distance * distance * distance);
    }
    if(m_numPlanes == 0 || m_weight < SMALLEST_WEIGHT)
        return false;

    // An edge belongs to the outline when just one of its two faces looks at the camera.
    for(int i = 0; i < 3; i++)
        for(const int a : { -1, 1 })
            for(const int b : { -1, 1 }) {
                const int j = (i + 1) % 3, k = (i + 2) % 3;
                if((side[j] == a) == (side[k] == b))
                    continue;
                const CVector middle =
                    occluder.centre + axes.along[j] * static_cast<float>(a) + axes.along[k] * static_cast<float>(b);
                CVector normal = CrossProduct(axes.along[i], middle - camera);
                normal.Normalise();
                if(DotProduct(normal, occluder.centre - middle) > 0.0f)
                    normal = -normal;
                AddPlane(normal, middle);
            }
    return true;
}

bool CActiveOccluder::Hides(const CVector &centre, float radius) const {
    for(int i = 0; i < m_numPlanes; i++)
        if(DotProduct(m_planes[i].normal, centre) + radius > m_planes[i].distance)
            return false;
    return true;
}

// What is hidden has no dents, so the corners decide.
bool CActiveOccluder::HidesBetween(std::span<const CVector> corners) const {
    for(const CVector &corner : corners)
        if(!Hides(corner, 0.0f))
            return false;
    return true;
}

// ---------------------------------------------------------------- all of them

void COcclusion::Init() { NumOccludersOnMap = NumActiveOccluders = 0; }

void COcclusion::AddOne(float x, float y, float z, float width, float length, float height, float angle) {
    if(KX7_CHECK(NumOccludersOnMap < NUM_OCCLUSION_VOLUMES))
        aOccluders[NumOccludersOnMap++] = { CVector(x, y, z), width, length, height, angle };
    else
        CDataFile::NoRoom(NUM_OCCLUSION_VOLUMES, "records of the section occl");
}

void COcclusion::ProcessBeforeRendering() {
    NumActiveOccluders = 0;
    const CVector camera = TheCamera.GetPosition();
    for(int i = 0; ms_bEnabled && i < NumOccludersOnMap; i++) {
        const COccluder &box = aOccluders[i];
        const float radius = CVector(box.width, box.length, box.height).Magnitude() * 0.5f;
        CActiveOccluder active;
        if((box.centre - camera).Magnitude() - radius > FARTHEST || !TheCamera.IsSphereVisible(box.centre, radius) ||
           !active.Set(box, camera))
            continue;
        if(NumActiveOccluders < NUM_ACTIVE_OCCLUDERS) {
            aActiveOccluders[NumActiveOccluders++] = active;
            continue;
        }
        CActiveOccluder *const weakest =
            std::min_element(aActiveOccluders, aActiveOccluders + NUM_ACTIVE_OCCLUDERS,
                             [](const auto &a, const auto &b) { return a.GetWeight() < b.GetWeight(); });
        if(weakest->GetWeight() < active.GetWeight())
            *weakest = active;
    }
    // The largest hides most: asked first, it ends most questions.
    std::sort(aActiveOccluders, aActiveOccluders + NumActiveOccluders,
              [](const auto &a, const auto &b) { return a.GetWeight() > b.GetWeight(); });
}

bool COcclusion::IsPositionOccluded(const CVector &position, float radius) {
    return std::any_of(aActiveOccluders, aActiveOccluders + NumActiveOccluders,
                       [&](const CActiveOccluder &occluder) { return occluder.Hides(position, radius); });
}

bool COcclusion::IsAllOccludedBetween(std::span<const CVector> corners) {
    return std::any_of(aActiveOccluders, aActiveOccluders + NumActiveOccluders,
                       [&](const CActiveOccluder &occluder) { return occluder.HidesBetween(corners); });
}

bool COcclusion::IsAABoxOccluded(const CVector &centre, const CVector &size) {
    CVector corners[8];
    for(int i = 0; i < 8; i++)
        corners[i] =
            centre + CVector(i & 1 ? size.x : -size.x, i & 2 ? size.y : -size.y, i & 4 ? size.z : -size.z) * 0.5f;
    return IsAllOccludedBetween(corners);
}

void COcclusion::Render() {
    const uint32_t COLOUR = 0xFFFF00FF;
    for(int i = 0; i < NumOccludersOnMap; i++) {
        const BoxAxes axes(aOccluders[i]);
        const auto corner = [&](int n) {
            return aOccluders[i].centre + axes.along[0] * (n & 1 ? 1.0f : -1.0f) +
                   axes.along[1] * (n & 2 ? 1.0f : -1.0f) + axes.along[2] * (n & 4 ? 1.0f : -1.0f);
        };
        for(int n = 0; n < 8; n++)
            for(const int bit : { 1, 2, 4 }) {
                if(n & bit)
                    continue;
                const CVector a = corner(n), b = corner(n | bit);
                CLines::RenderLineWithClipping(a.x, a.y, a.z, b.x, b.y, b.z, COLOUR, COLOUR);
            }
    }
}
