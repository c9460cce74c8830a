// Collision models as one can see them, for debugging.

#include "collision/Collision.h"
#include "collision/SurfaceTable.h"
#include "core/debug/Debug.h"
#include "core/math/General.h"
#include "core/math/Rgba.h"
#include "fakerw/Rw.h"
#include "renderer/scene/Lines.h"
#include "renderer/scene/RenderBuffer.h"

#include <cmath>
#include <initializer_list>

bool gbShowCollisionPolys;
bool gbShowCollisionPolysReflections;
bool gbShowCollisionPolysNoShadows;
bool gbShowCollisionLines;

// The eight corners by their number: bit 0 is x, bit 1 y, bit 2 z.
static CVector GetCorner(const CMatrix &matrix, const CBox &box, int corner) {
    return matrix * CVector(corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
                            corner & 4 ? box.max.z : box.min.z);
}

// ---------------------------------------------------------------- edges

static void DrawLine(const CVector &a, const CVector &b, uint32_t colour) {
    CLines::RenderLineWithClipping(a.x, a.y, a.z, b.x, b.y, b.z, colour, colour);
}

static void DrawSphere(const CMatrix &matrix, const CSphere &sphere, uint32_t colour) {
    const int NUM_STEPS = 12;
    static const CVector planes[3][2] = { { { 1, 0, 0 }, { 0, 1, 0 } },
                                          { { 0, 1, 0 }, { 0, 0, 1 } },
                                          { { 0, 0, 1 }, { 1, 0, 0 } } };
    for(const auto &[u, v] : planes) {
        const auto point = [&](int step) {
            const float angle = TWOPI * static_cast<float>(step) / NUM_STEPS;
            return matrix * (sphere.centre + (u * std::cos(angle) + v * std::sin(angle)) * sphere.radius);
        };
        for(int step = 0; step < NUM_STEPS; step++)
            DrawLine(point(step), point(step + 1), colour);
    }
}

void CCollision::DrawColModel(const CMatrix &matrix, const CColModel &model) {
    const uint32_t LINE = 0x00FFFFFF, SPHERE = 0xFFFF00FF, BOX = 0x00FF00FF, TRIANGLE = 0xFF00FFFF;
    for(int i = 0; i < model.numLines; i++)
        DrawLine(matrix * model.lines[i].p0, matrix * model.lines[i].p1, LINE);
    for(int i = 0; i < model.numSpheres; i++)
        DrawSphere(matrix, model.spheres[i], SPHERE);
    for(int i = 0; i < model.numBoxes; i++)
        for(int corner = 0; corner < 8; corner++)
            for(const int axis : { 1, 2, 4 })
                if(!(corner & axis))
                    DrawLine(GetCorner(matrix, model.boxes[i], corner),
                             GetCorner(matrix, model.boxes[i], corner | axis), BOX);
    for(int i = 0; i < model.numTriangles; i++) {
        const CColTriangle &triangle = model.triangles[i];
        const CVector a = matrix * model.vertices[triangle.a], b = matrix * model.vertices[triangle.b],
                      c = matrix * model.vertices[triangle.c];
        DrawLine(a, b, TRIANGLE);
        DrawLine(b, c, TRIANGLE);
        DrawLine(c, a, TRIANGLE);
    }
}

// ---------------------------------------------------------------- surfaces

// By what a surface is, or else by its grip.
static CRGBA GetSurfaceColour(uint8_t surface, int modelIndex) {
    if(surface >= NUM_SURFACES) {
        kx7_debug("Illegal surfacetype:%d on MI:%d\n", surface, modelIndex);
        return { 255, 0, 255 };
    }
    switch(surface) {
    case SURFACE_GRASS: return { 90, 170, 70 };
    case SURFACE_DIRT: return { 140, 100, 60 };
    case SURFACE_GLASS: return { 150, 220, 240 };
    case SURFACE_CAR_PANEL: return { 210, 60, 50 };
    case SURFACE_PED: return { 230, 170, 130 };
    case SURFACE_STEEP: return { 110, 90, 80 };
    default: break;
    }
    static const CRGBA byGroup[NUM_ADHESION_GROUPS] = { { 60, 60, 60 },    { 190, 190, 200 }, { 130, 130, 130 },
                                                        { 170, 150, 110 }, { 235, 215, 150 }, { 70, 120, 220 } };
    return byGroup[CSurfaceTable::GetAdhesionGroup(surface)];
}

// Three or four corners; lit from above and a little from one side, so that edges show.
static void FillFace(const CVector *corners, int numCorners, const CRGBA &colour) {
    CVector normal = CrossProduct(corners[1] - corners[0], corners[2] - corners[0]);
    normal.Normalise();
    const float light = 0.55f + 0.3f * std::abs(normal.z) + 0.15f * std::abs(normal.x);
    const auto channel = [light](uint8_t value) { return static_cast<uint8_t>(value * light); };

    uint16_t *indices;
    RwIm3DVertex *vertices;
    RenderBuffer::StartStoring(numCorners == 4 ? 6 : 3, numCorners, &indices, &vertices);
    for(int i = 0; i < numCorners; i++) {
        RwIm3DVertexSetPos(&vertices[i], corners[i].x, corners[i].y, corners[i].z);
        RwIm3DVertexSetRGBA(&vertices[i], channel(colour.r), channel(colour.g), channel(colour.b), 255);
    }
    static const uint16_t order[] = { 0, 1, 2, 0, 2, 3 };
    for(int i = 0; i < (numCorners == 4 ? 6 : 3); i++)
        indices[i] = order[i];
    RenderBuffer::StopStoring();
}

void CCollision::DrawColModel_Coloured(const CMatrix &matrix, const CColModel &model, int modelIndex) {
    const auto set = [](RwRenderState state, uintptr_t value) {
        RwRenderStateSet(state, reinterpret_cast<void *>(value));
    };
    set(rwSTATETEXTURERASTER, 0);
    set(rwSTATEVERTEXALPHA, 0);
    set(rwSTATECULLMODE, rw::CULL_NONE);

    static const int sides[6][4] = { { 0, 1, 3, 2 }, { 4, 5, 7, 6 }, { 0, 1, 5, 4 },
                                     { 2, 3, 7, 6 }, { 0, 2, 6, 4 }, { 1, 3, 7, 5 } };
    for(int i = 0; i < model.numBoxes; i++)
        for(const auto &side : sides) {
            CVector corners[4];
            for(int corner = 0; corner < 4; corner++)
                corners[corner] = GetCorner(matrix, model.boxes[i], side[corner]);
            FillFace(corners, 4, GetSurfaceColour(model.boxes[i].surface, modelIndex));
        }
    for(int i = 0; i < model.numTriangles; i++) {
        const CColTriangle &triangle = model.triangles[i];
        const CVector corners[] = { matrix * model.vertices[triangle.a], matrix * model.vertices[triangle.b],
                                    matrix * model.vertices[triangle.c] };
        FillFace(corners, 3, GetSurfaceColour(triangle.surface, modelIndex));
    }
    RenderBuffer::RenderStuffInBuffer();
    set(rwSTATECULLMODE, rw::CULL_BACK);
}
