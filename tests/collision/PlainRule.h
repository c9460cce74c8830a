/*
 * Gives reference answers for line and model queries by calling the single-volume tests of
 * CCollision in simple loops. World lines are brought into the model's space, or volumes of one
 * model into that of the other, and only the final contact is turned back into world space.
 * Callers pass the planes from PlanesOf, which must be computed again whenever the triangles
 * change. Distances are both input and output: a hit counts only if it is nearer than what the
 * caller passed in.
 */
#pragma once

#include "collision/Collision.h"

#include <vector>

// Whole models tested without any short cut: every volume by its own full test. The game must give the same results.
namespace plain {

// Four surfaces are ignored with either flag, but 7 only with seeThrough: a line with shootThrough
// alone still stops at it.
inline bool IsIgnored(uint8_t surface, bool seeThrough, bool shootThrough) {
    const bool isClear = surface == 8 || surface == 12 || surface == 16 || surface == 31;
    return (seeThrough && (isClear || surface == 7)) || (shootThrough && isClear);
}

// Moving both ends keeps fractions along the line, so a distance found in one space is valid in
// the other.
inline CColLine Transform(const CMatrix &matrix, const CColLine &line) {
    return { matrix * line.p0, matrix * line.p1 };
}

// `planes`: those of the model, so that a comparison of speed does not count them.
inline std::vector<CColTrianglePlane> PlanesOf(const CColModel &model) {
    // Plane i belongs to triangle i; the loops below use one index for both.
    std::vector<CColTrianglePlane> planes;
    for(int i = 0; i < model.numTriangles; i++) {
        const CColTriangle &triangle = model.triangles[i];
        planes.emplace_back().Set(model.vertices[triangle.a], model.vertices[triangle.b], model.vertices[triangle.c]);
    }
    return planes;
}

inline bool ProcessLineOfSight(const CColLine &worldLine, const CMatrix &matrix, const CColModel &model,
                               const CColTrianglePlane *planes, CColPoint &point, float &mindist, bool seeThrough,
                               bool shootThrough) {
    // With the vector first, Multiply3x3 turns from world to model space, after the position has
    // been taken off. The calls with the matrix first, at the end, go the other way.
    const CColLine line = { Multiply3x3(worldLine.p0 - matrix.pos, matrix),
                            Multiply3x3(worldLine.p1 - matrix.pos, matrix) };
    // The caller may come with a distance below 1 from an earlier model.
    const float before = mindist;
    if(!CCollision::TestLineBox(line, model.boundingBox))
        return false;
    // The order of the three loops matters when two volumes are equally far, since it decides
    // whose surface is reported.
    for(int i = 0; i < model.numSpheres; i++)
        if(!IsIgnored(model.spheres[i].surface, seeThrough, shootThrough))
            CCollision::ProcessLineSphere(line, model.spheres[i], point, mindist);
    for(int i = 0; i < model.numBoxes; i++)
        if(!IsIgnored(model.boxes[i].surface, seeThrough, shootThrough))
            CCollision::ProcessLineBox(line, model.boxes[i], point, mindist);
    for(int i = 0; i < model.numTriangles; i++)
        if(!IsIgnored(model.triangles[i].surface, seeThrough, shootThrough))
            CCollision::ProcessLineTriangle(line, model.vertices, model.triangles[i], planes[i], point, mindist);
    // Without a nearer hit, point may still hold an earlier model's contact in world space, which
    // must not be transformed again.
    if(mindist >= before)
        return false;
    point.point = matrix * point.point;
    point.normal = Multiply3x3(matrix, point.normal);
    return true;
}

// Answers only whether something is in the way. The loops go on after a hit and the bounding box
// comes last, which gives the same answer as testing it first, just with all the work done.
// Nothing is shot through here, so surface 7 is the only one that needs seeThrough in particular.
inline bool TestLineOfSight(const CColLine &worldLine, const CMatrix &matrix, const CColModel &model,
                            const CColTrianglePlane *planes, bool seeThrough) {
    const CColLine line = { Multiply3x3(worldLine.p0 - matrix.pos, matrix),
                            Multiply3x3(worldLine.p1 - matrix.pos, matrix) };
    bool isMet = false;
    for(int i = 0; i < model.numSpheres; i++)
        isMet |= !IsIgnored(model.spheres[i].surface, seeThrough, false) &&
                 CCollision::TestLineSphere(line, model.spheres[i]);
    for(int i = 0; i < model.numBoxes; i++)
        isMet |= !IsIgnored(model.boxes[i].surface, seeThrough, false) && CCollision::TestLineBox(line, model.boxes[i]);
    for(int i = 0; i < model.numTriangles; i++)
        isMet |= !IsIgnored(model.triangles[i].surface, seeThrough, false) &&
                 CCollision::TestLineTriangle(line, model.vertices, model.triangles[i], planes[i]);
    return isMet && CCollision::TestLineBox(line, model.boundingBox);
}

// Returns the number of contacts, at most one for each sphere of a, packed at the start of
// spherePoints. Points and distances of lines keep the index of their line instead. The models
// must not exceed the MAXNUM limits, as the lists are not checked.
inline int ProcessColModels(const CMatrix &matrixA, const CColModel &a, const CMatrix &matrixB, const CColModel &b,
                            const CColTrianglePlane *planes, CColPoint *spherePoints, CColPoint *linePoints,
                            float *lineDists) {
    // The right-hand matrix acts first: matAB takes a point of a into the world and from there
    // into the space of b.
    const CMatrix matAB = Invert(matrixB) * matrixA, matBA = Invert(matrixA) * matrixB;
    const CSphere boundsA = { matAB * a.boundingSphere.centre, a.boundingSphere.radius };
    if(!CCollision::TestSphereBox(boundsA, b.boundingBox))
        return 0;

    // Static arrays keep the lists off the stack, so two calls must not run at the same time.
    static CColSphere spheres[MAXNUMSPHERES];
    int numSpheres = 0;
    for(int i = 0; i < a.numSpheres; i++) {
        // Written to the next free slot before the test; the count grows only if the sphere is
        // near b, otherwise the next one overwrites it.
        spheres[numSpheres] = a.spheres[i];
        spheres[numSpheres].centre = matAB * a.spheres[i].centre;
        numSpheres += CCollision::TestSphereBox(spheres[numSpheres], b.boundingBox);
    }
    // Volumes of b away from the bounds of a are dropped for lines too, so this choice is part of
    // the expected result and not just a saving.
    static int spheresB[MAXNUMSPHERES], boxesB[MAXNUMBOXES], trianglesB[MAXNUMTRIS];
    int numSpheresB = 0, numBoxesB = 0, numTrianglesB = 0;
    for(int i = 0; i < b.numSpheres; i++)
        if(CCollision::TestSphereBox({ matBA * b.spheres[i].centre, b.spheres[i].radius }, a.boundingBox))
            spheresB[numSpheresB++] = i;
    for(int i = 0; i < b.numBoxes; i++)
        if(CCollision::TestSphereBox(boundsA, b.boxes[i]))
            boxesB[numBoxesB++] = i;
    for(int i = 0; i < b.numTriangles; i++)
        if(CCollision::TestSphereTriangle(boundsA, b.vertices, b.triangles[i], planes[i]))
            trianglesB[numTrianglesB++] = i;

    const auto toWorld = [&](CColPoint &point) {
        point.point = matrixB * point.point;
        point.normal = Multiply3x3(matrixB, point.normal);
    };
    int numPoints = 0;
    for(int s = 0; s < numSpheres; s++) {
        CColPoint &point = spherePoints[numPoints];
        // Starts anew for each sphere and is shared by the three loops, so that the sphere keeps
        // only its nearest contact.
        float mindistSq = 1.0e24f;
        bool isHit = false;
        for(int i = 0; i < numSpheresB; i++)
            isHit |= CCollision::ProcessSphereSphere(spheres[s], b.spheres[spheresB[i]], point, mindistSq);
        for(int i = 0; i < numBoxesB; i++)
            isHit |= CCollision::ProcessSphereBox(spheres[s], b.boxes[boxesB[i]], point, mindistSq);
        for(int i = 0; i < numTrianglesB; i++) {
            const int t = trianglesB[i];
            isHit |=
                CCollision::ProcessSphereTriangle(spheres[s], b.vertices, b.triangles[t], planes[t], point, mindistSq);
        }
        // Transformed once, after the nearest contact is settled. Without a hit the slot is used
        // again by the next sphere.
        if(isHit)
            toWorld(point), numPoints++;
    }
    for(int l = 0; l < a.numLines; l++) {
        const CColLine line = Transform(matAB, a.lines[l]);
        const float before = lineDists[l];
        for(int i = 0; i < numSpheresB; i++)
            CCollision::ProcessLineSphere(line, b.spheres[spheresB[i]], linePoints[l], lineDists[l]);
        for(int i = 0; i < numBoxesB; i++)
            CCollision::ProcessLineBox(line, b.boxes[boxesB[i]], linePoints[l], lineDists[l]);
        for(int i = 0; i < numTrianglesB; i++) {
            const int t = trianglesB[i];
            CCollision::ProcessLineTriangle(line, b.vertices, b.triangles[t], planes[t], linePoints[l], lineDists[l]);
        }
        // An unchanged distance means that the point was not found here, so it must not be
        // transformed.
        if(lineDists[l] < before)
            toWorld(linePoints[l]);
    }
    return numPoints;
}

} // namespace plain
