/*
 * Builds collision models and placements, either from random numbers or in fixed shapes. The Make
 * functions gather volumes in a MadeModel, whose vectors can still be added to; Fill then copies
 * them into a CColModel and works out its bounds. The random helpers draw from one shared
 * generator, so it must be seeded first, and one draw more or less changes what follows.
 */
#pragma once

#include "collision/Collision.h"
#include "core/math/General.h"
#include "fakerw/Rw.h"

#include <vector>

// Collision models made up for tests and benchmarks. Chance comes from myrand(), so a seed gives a model.

inline float Chance(float low, float high) { return CGeneral::GetRandomNumberInRange(low, high); }
// A braced list is evaluated from left to right, so x, y and z take their draws in that order. The
// point lies in a cube, not a ball.
inline CVector ChancePoint(float size) { return { Chance(-size, size), Chance(-size, size), Chance(-size, size) }; }

// Turns about all three axes, with each coordinate of the position within size of 0. There is no
// scaling, so radii and distances stay the same between spaces.
inline CMatrix ChancePlace(float size) {
    CMatrix matrix;
    matrix.SetRotate(Chance(0, TWOPI), Chance(0, TWOPI), Chance(0, TWOPI));
    matrix.pos = ChancePoint(size);
    return matrix;
}

// Puts copies of the volumes into a model and gives it tight bounds.
struct MadeModel {
    std::vector<CColSphere> spheres;
    std::vector<CColLine> lines;
    std::vector<CColBox> boxes;
    std::vector<CVector> vertices;
    // Each triangle holds three indices into vertices.
    std::vector<CColTriangle> triangles;

    void AddSphere(const CVector &centre, float radius, uint8_t surface = 0, uint8_t piece = 0) {
        spheres.emplace_back().Set(radius, centre, surface, piece);
    }
    void AddBox(const CVector &min, const CVector &max, uint8_t surface = 0, uint8_t piece = 0) {
        boxes.emplace_back().Set(min, max, surface, piece);
    }
    void AddTriangle(const CVector &a, const CVector &b, const CVector &c, uint8_t surface = 0) {
        // Corners are never shared: the second triangle gets 3, 4 and 5, even where it touches the
        // first. Indices have 16 bits, which limits a model to 65536 vertices.
        const uint16_t first = static_cast<uint16_t>(vertices.size());
        vertices.insert(vertices.end(), { a, b, c });
        triangles.push_back({ first, static_cast<uint16_t>(first + 1), static_cast<uint16_t>(first + 2), surface });
    }

    // Can be called again, also for another model, as the vectors stay unchanged and the model
    // gets its own copies. The old volumes have to go first, because their pointers are
    // overwritten.
    void Fill(CColModel &model) {
        model.RemoveCollisionVolumes();
        model.spheres = Copy(spheres);
        model.lines = Copy(lines);
        model.boxes = Copy(boxes);
        model.vertices = Copy(vertices);
        model.triangles = Copy(triangles);
        model.numSpheres = static_cast<int16_t>(spheres.size());
        // The count has 8 bits, so at most 127 lines fit; the other counts have 16.
        model.numLines = static_cast<int8_t>(lines.size());
        model.numBoxes = static_cast<int16_t>(boxes.size());
        model.numTriangles = static_cast<int16_t>(triangles.size());

        // Starts inside out, so that the first volume sets both corners. At least one sphere, box
        // or vertex is needed for real bounds; lines are not included and may stick out.
        CVector low(1e9f, 1e9f, 1e9f), high = -low;
        const auto include = [&](const CVector &point, float radius) {
            low = { std::min(low.x, point.x - radius), std::min(low.y, point.y - radius),
                    std::min(low.z, point.z - radius) };
            high = { std::max(high.x, point.x + radius), std::max(high.y, point.y + radius),
                     std::max(high.z, point.z + radius) };
        };
        for(const CColSphere &sphere : spheres)
            include(sphere.centre, sphere.radius);
        for(const CColBox &box : boxes)
            include(box.min, 0.0f), include(box.max, 0.0f);
        for(const CVector &vertex : vertices)
            include(vertex, 0.0f);
        model.boundingBox = { low, high };
        // Half the diagonal of the box, so the sphere encloses the box: a cube with sides of 2
        // gets a radius of about 1.73.
        model.boundingSphere = { (low + high) * 0.5f, (high - low).Magnitude() * 0.5f };
    }

private:
    // An empty list becomes a null pointer with a count of 0. Other arrays come from RwMalloc and
    // belong to the model from then on.
    template <class T>
    static T *Copy(const std::vector<T> &from) {
        if(from.empty())
            return nullptr;
        T *to = static_cast<T *>(RwMalloc(from.size() * sizeof(T)));
        std::copy(from.begin(), from.end(), to);
        return to;
    }
};

// Street level: a bumpy square of size x size metres, cut into cells x cells pairs of triangles, with low walls.
inline MadeModel MakeGround(float size, int cells) {
    MadeModel ground;
    const auto corner = [&](int x, int y) {
        // Depends on the indices alone, so neighbouring cells agree on the height of a shared
        // corner and leave no gap. Corners are raised where x and y have the same remainder by 5,
        // such as (1, 1), where 20 % 5 is 0.
        const float height = (x * 7 + y * 13) % 5 == 0 ? 0.15f : 0.0f;
        return CVector(size * (static_cast<float>(x) / cells - 0.5f), size * (static_cast<float>(y) / cells - 0.5f),
                       height);
    };
    for(int x = 0; x < cells; x++)
        for(int y = 0; y < cells; y++) {
            const CVector a = corner(x, y), b = corner(x + 1, y), c = corner(x + 1, y + 1), d = corner(x, y + 1);
            // Both triangles run clockwise seen from above, which makes their planes face up.
            ground.AddTriangle(a, c, b);
            ground.AddTriangle(a, d, c);
        }
    return ground;
}

// Four wheels' worth of body and the lines of the suspension.
inline MadeModel MakeCar() {
    MadeModel car;
    // Ten spheres in two rows of five. Along a row they are 1 apart with a radius of 0.55, so they
    // overlap and leave no gap.
    for(float y = -2.0f; y <= 2.0f; y += 1.0f)
        for(float x : { -0.6f, 0.6f })
            car.AddSphere({ x, y, 0 }, 0.55f);
    for(float y : { -1.4f, 1.4f })
        for(float x : { -0.8f, 0.8f })
            car.lines.emplace_back(CVector(x, y, 0), CVector(x, y, -0.9f));
    return car;
}

// Sizes start at 0.1, so no sphere or box is empty, and boxes have min below max. Volumes may
// reach beyond size, as it limits only centres and first corners. Surfaces run from 0 to 34, which
// includes those that lines can be told to ignore.
inline MadeModel MakeRandomModel(float size, int numSpheres, int numBoxes, int numTriangles) {
    MadeModel model;
    for(int i = 0; i < numSpheres; i++)
        model.AddSphere(ChancePoint(size), Chance(0.1f, size * 0.3f), myrand() % 35, myrand() % 8);
    for(int i = 0; i < numBoxes; i++) {
        const CVector min = ChancePoint(size);
        model.AddBox(min, min + CVector(Chance(0.1f, size), Chance(0.1f, size), Chance(0.1f, size)), myrand() % 35,
                     myrand() % 8);
    }
    for(int i = 0; i < numTriangles; i++) {
        const CVector a = ChancePoint(size);
        model.AddTriangle(a, a + ChancePoint(size * 0.5f), a + ChancePoint(size * 0.5f), myrand() % 35);
    }
    return model;
}
