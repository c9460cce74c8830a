#include "collision/ColModel.h"

#include "collision/ColLineTree.h"
#include "collision/ColTriangleBounds.h"
#include "collision/Collision.h"
#include "core/debug/Debug.h"
#include "fakerw/Rw.h"

#include <algorithm>

// Puts a copy of `count` elements in the place of an array of `oldCount`. Memory is taken anew only for another number.
template <class T>
static void CopyVolumes(T *&array, int oldCount, const T *other, int count) {
    if(count != oldCount || !array || count <= 0) {
        RwFree(array);
        array = count > 0 ? static_cast<T *>(RwMalloc(count * sizeof(T))) : nullptr;
    }
    if(count > 0)
        std::copy(other, other + count, array);
}

CColModel &CColModel::operator=(const CColModel &other) {
    if(this == &other)
        return *this;
    if(!ownsCollisionVolumes) {
        RemoveCollisionVolumes(); // what it points at stays as it is for the others that use it
        ownsCollisionVolumes = true;
    }
    boundingSphere = other.boundingSphere;
    boundingBox = other.boundingBox;
    CopyVolumes(spheres, numSpheres, other.spheres, other.numSpheres);
    CopyVolumes(lines, numLines, other.lines, other.numLines);
    CopyVolumes(boxes, numBoxes, other.boxes, other.numBoxes);
    numSpheres = other.numSpheres;
    numLines = other.numLines;
    numBoxes = other.numBoxes;

    if(other.numTriangles > 0)
        ForgetTriangles();
    else
        ForgetTriangleBounds(); // the planes wait for the next triangles
    int numVertices = 0;
    for(int i = 0; i < other.numTriangles; i++) {
        const CColTriangle &triangle = other.triangles[i];
        numVertices = std::max({ numVertices, triangle.a + 1, triangle.b + 1, triangle.c + 1 });
    }
    CopyVolumes(vertices, 0, other.vertices, numVertices);
    CopyVolumes(triangles, numTriangles, other.triangles, other.numTriangles);
    numTriangles = other.numTriangles;
    return *this;
}

void CColModel::RemoveCollisionVolumes() {
    ForgetTriangles();
    if(ownsCollisionVolumes) {
        RwFree(spheres);
        RwFree(lines);
        RwFree(boxes);
        RwFree(vertices);
        RwFree(triangles);
    }
    numSpheres = numBoxes = numTriangles = 0;
    numLines = 0;
    spheres = nullptr;
    lines = nullptr;
    boxes = nullptr;
    vertices = nullptr;
    triangles = nullptr;
}

void CColModel::ForgetTriangles() {
    CCollision::RemoveTrianglePlanes(this);
    ForgetTriangleBounds();
}

void CColModel::ForgetTriangleBounds() {
    delete m_triangleBounds;
    m_triangleBounds = nullptr;
    if(m_lineTree)
        ms_numChanges++;
    delete m_lineTree;
    m_lineTree = nullptr;
}

const CColTriangleBounds &CColModel::GetTriangleBounds() {
    if(!m_triangleBounds)
        m_triangleBounds = new CColTriangleBounds(vertices, triangles, numTriangles);
    return *m_triangleBounds;
}

const CColLineTree &CColModel::GetLineTree() {
    if(!m_lineTree)
        m_lineTree = new CColLineTree(*this);
    return *m_lineTree;
}

// The link stands in front of the planes, where it is found whatever becomes of the number of triangles.
static void *&LinkOf(CColTrianglePlane *planes) { return reinterpret_cast<void **>(planes)[-1]; }

void CColModel::CalculateTrianglePlanes() {
    void **block = static_cast<void **>(RwMalloc(sizeof(void *) + numTriangles * sizeof(CColTrianglePlane)));
    trianglePlanes = reinterpret_cast<CColTrianglePlane *>(block + 1);
    SetLinkPtr(nullptr);
    for(int i = 0; i < numTriangles; i++)
        trianglePlanes[i].Set(vertices[triangles[i].a], vertices[triangles[i].b], vertices[triangles[i].c]);
}

void CColModel::RemoveTrianglePlanes() {
    if(trianglePlanes)
        RwFree(&LinkOf(trianglePlanes));
    trianglePlanes = nullptr;
}

void CColModel::SetLinkPtr(void *link) {
    if(KX7_CHECK(trianglePlanes))
        LinkOf(trianglePlanes) = link;
}

void *CColModel::GetLinkPtr() const { return KX7_CHECK(trianglePlanes) ? LinkOf(trianglePlanes) : nullptr; }
