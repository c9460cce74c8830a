#include "renderer/effects/GroundPieces.h"

#include "collision/ColModel.h"
#include "collision/ColTriangleBounds.h"
#include "core/world/Sector.h"
#include "core/world/World.h"
#include "entities/Entity.h"

#include <algorithm>
#include <cmath>

namespace {

const float LEAST_SLOPE = 0.35f; // up part of the normal: steeper faces are walls
const float LIFT = 0.03f;        // m that a piece lies above its ground, or the two would flicker

struct Corner {
    CVector point;
    float u, v;
};

struct Collector {
    const GroundArea &area;
    GroundPiece *pieces;
    int maxPieces;
    int numPieces = 0;
    float frontSqr, sideSqr;

    Collector(const GroundArea &a, GroundPiece *p, int max) : area(a), pieces(p), maxPieces(max) {
        frontSqr = a.frontX * a.frontX + a.frontY * a.frontY;
        sideSqr = a.sideX * a.sideX + a.sideY * a.sideY;
    }

    Corner Locate(const CVector &point) const {
        const float x = point.x - area.centre.x, y = point.y - area.centre.y;
        return { point, 0.5f + 0.5f * (x * area.sideX + y * area.sideY) / sideSqr,
                 0.5f - 0.5f * (x * area.frontX + y * area.frontY) / frontSqr };
    }

    // Keeps the part where `value` is not negative.
    template <class Value>
    static int Cut(const Corner *in, int count, Corner *out, Value value) {
        int kept = 0;
        for(int i = 0; i < count; i++) {
            const Corner &a = in[i], &b = in[(i + 1) % count];
            const float valueA = value(a), valueB = value(b);
            if(valueA >= 0.0f)
                out[kept++] = a;
            if((valueA >= 0.0f) != (valueB >= 0.0f)) {
                const float t = valueA / (valueA - valueB);
                out[kept++] = { a.point + (b.point - a.point) * t, a.u + (b.u - a.u) * t, a.v + (b.v - a.v) * t };
            }
        }
        return kept;
    }

    void Add(const CVector &a, const CVector &b, const CVector &c) {
        const float top = area.centre.z + area.above, bottom = area.centre.z - area.below;
        const auto [low, high] = std::minmax({ a.z, b.z, c.z });
        if(numPieces == maxPieces || low > top || high < bottom)
            return;
        CVector normal = CrossProduct(b - a, c - a);
        if(std::fabs(normal.z) < LEAST_SLOPE * normal.Magnitude() || normal.z == 0.0f)
            return;
        Corner one[GroundPiece::MAX_POINTS + 1] = { Locate(a), Locate(b), Locate(c) };
        Corner other[GroundPiece::MAX_POINTS + 1];
        int count = Cut(one, 3, other, [](const Corner &p) { return p.u; });
        count = Cut(other, count, one, [](const Corner &p) { return 1.0f - p.u; });
        count = Cut(one, count, other, [](const Corner &p) { return p.v; });
        count = Cut(other, count, one, [](const Corner &p) { return 1.0f - p.v; });
        if(count < 3)
            return;
        GroundPiece &piece = pieces[numPieces++];
        piece.numPoints = std::min(count, GroundPiece::MAX_POINTS);
        for(int i = 0; i < piece.numPoints; i++) {
            piece.points[i] = one[i].point;
            piece.points[i].z += LIFT;
            piece.u[i] = one[i].u;
            piece.v[i] = one[i].v;
        }
    }

    void AddEntity(const CEntity &entity) {
        CColModel *model = entity.GetColModel();
        if(!model || !entity.bRespondsToCollision)
            return;
        const CMatrix &matrix = entity.GetMatrix();
        const float reachSqr = frontSqr + sideSqr, height = (area.above + area.below) * 0.5f;
        CVector middle = area.centre;
        middle.z += (area.above - area.below) * 0.5f;
        const CSphere around = { Multiply3x3(middle - matrix.pos, matrix), std::sqrt(reachSqr + height * height) };
        const CVector away = around.centre - model->boundingSphere.centre;
        const float reach = around.radius + model->boundingSphere.radius;
        if(away.MagnitudeSqr() > reach * reach)
            return;
        if(model->numTriangles > 0)
            model->GetTriangleBounds().FindNearSphere(around, [&](int i) {
                const CColTriangle &triangle = model->triangles[i];
                Add(matrix * model->vertices[triangle.a], matrix * model->vertices[triangle.b],
                    matrix * model->vertices[triangle.c]);
                return numPieces == maxPieces;
            });
        for(int i = 0; i < model->numBoxes; i++) {
            const CColBox &box = model->boxes[i];
            const CVector corners[] = { matrix * CVector(box.min.x, box.min.y, box.max.z),
                                        matrix * CVector(box.max.x, box.min.y, box.max.z), matrix * box.max,
                                        matrix * CVector(box.min.x, box.max.y, box.max.z) };
            Add(corners[0], corners[1], corners[2]);
            Add(corners[0], corners[2], corners[3]);
        }
    }
};

} // namespace

int FindGroundPieces(const GroundArea &area, GroundPiece *pieces, int maxPieces) {
    Collector collector(area, pieces, maxPieces);
    if(collector.frontSqr <= 0.0f || collector.sideSqr <= 0.0f)
        return 0;
    const float reachX = std::fabs(area.frontX) + std::fabs(area.sideX);
    const float reachY = std::fabs(area.frontY) + std::fabs(area.sideY);
    const auto column = [](float x) { return std::clamp(CWorld::GetSectorIndexX(x), 0, NUMSECTORS_X - 1); };
    const auto row = [](float y) { return std::clamp(CWorld::GetSectorIndexY(y), 0, NUMSECTORS_Y - 1); };
    CWorld::AdvanceCurrentScanCode();
    for(int y = row(area.centre.y - reachY); y <= row(area.centre.y + reachY); y++)
        for(int x = column(area.centre.x - reachX); x <= column(area.centre.x + reachX); x++)
            for(const int list : { SECTORLIST_BUILDINGS, SECTORLIST_BUILDINGS_OVERLAP })
                for(const CPtrNode *node = CWorld::GetSector(x, y).m_lists[list].first; node; node = node->next) {
                    CEntity *entity = static_cast<CEntity *>(node->item);
                    if(entity->m_scanCode == CWorld::ms_nCurrentScanCode)
                        continue;
                    entity->m_scanCode = CWorld::ms_nCurrentScanCode;
                    collector.AddEntity(*entity);
                }
    return collector.numPieces;
}
