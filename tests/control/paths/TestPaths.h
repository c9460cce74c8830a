#pragma once

#include "control/paths/PathFind.h"
#include "core/math/Random.h"

#include <vector>

// Makes path networks from groups as the map's files hold them. Positions are in m.
//     TestPaths paths;
//     paths.AddRoad({ 0, 0, 0 }, { 100, 0, 0 });
//     paths.Build();
class TestPaths {
public:
    struct Record {
        ePathRecordType type;
        int next;
        CVector pos;
        int left = 1, right = 1;
        float width = 0.0f; // m
        bool crossing = false;
    };

    TestPaths() {
        ThePaths.Init();
        ThePaths.AllocatePathFindInfoMem(NUM_PATHMODELS);
    }

    void AddGroup(ePathType type, std::vector<Record> records, bool isWater = false) {
        records.resize(NUM_PATHRECORDS, { PATHRECORD_UNUSED, -1, { 0.0f, 0.0f, 0.0f } });
        for(int i = 0; i < NUM_PATHRECORDS; i++) {
            const Record &r = records[i];
            const CVector pos = r.pos * 16.0f;
            if(type == PATH_CAR)
                ThePaths.StoreDetachedNodeInfoCar(i, r.type, r.next, pos.x, pos.y, pos.z, r.width, r.left, r.right,
                                                  false, false, 0, false, isWater, 15, false);
            else
                ThePaths.StoreDetachedNodeInfoPed(i, r.type, r.next, pos.x, pos.y, pos.z, r.width, r.crossing, false,
                                                  false, 15);
        }
    }

    // Two joined nodes, 20 m inside of the ends at which the road meets others.
    void AddRoad(const CVector &from, const CVector &to, int left = 1, int right = 1) {
        CVector inwards = to - from;
        inwards.Normalise();
        inwards *= 20.0f;
        AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, 1, from + inwards },
                             { PATHRECORD_INTERNAL, -1, to - inwards },
                             { PATHRECORD_EXTERNAL, 0, from, left, right },
                             { PATHRECORD_EXTERNAL, 1, to, right, left } });
    }

    // Where up to eleven roads meet.
    void AddJunction(ePathType type, const CVector &middle, const std::vector<CVector> &arms) {
        std::vector<Record> records = { { PATHRECORD_INTERNAL, -1, middle } };
        for(const CVector &arm : arms)
            records.push_back({ PATHRECORD_EXTERNAL, 0, arm });
        AddGroup(type, records);
    }

    // A grid of size * size junctions, 100 m apart, with crooked streets of numNodes nodes between them.
    void AddTown(ePathType type, int size, int numNodes) {
        const float DIST = 100.0f;
        const CVector steps[] = { { DIST, 0, 0 }, { 0, DIST, 0 }, { -DIST, 0, 0 }, { 0, -DIST, 0 } };
        const CVector corner(-size * DIST / 2.0f, -size * DIST / 2.0f, 0);
        for(int x = 0; x < size; x++)
            for(int y = 0; y < size; y++) {
                const CVector middle = corner + CVector(x * DIST, y * DIST, 0);
                std::vector<CVector> arms;
                for(const CVector &step : steps)
                    arms.push_back(middle + step * 0.1f);
                AddJunction(type, middle, arms);
                if(x < size - 1)
                    AddStreet(type, middle + steps[0] * 0.1f, middle + steps[0] * 0.9f, numNodes);
                if(y < size - 1)
                    AddStreet(type, middle + steps[1] * 0.1f, middle + steps[1] * 0.9f, numNodes);
            }
    }

    void AddStreet(ePathType type, const CVector &from, const CVector &to, int numNodes) {
        std::vector<Record> records;
        for(int i = 0; i < numNodes; i++) {
            const CVector aside((myrand() & 15) - 7.5f, (myrand() & 15) - 7.5f, (myrand() & 3) - 1.5f);
            const CVector pos = from + (to - from) * ((i + 0.5f) / numNodes) + aside;
            records.push_back({ PATHRECORD_INTERNAL, i < numNodes - 1 ? i + 1 : -1, pos });
        }
        records.push_back({ PATHRECORD_EXTERNAL, 0, from });
        records.push_back({ PATHRECORD_EXTERNAL, numNodes - 1, to });
        AddGroup(type, records);
    }

    // As many nodes and connections as a whole city has: 9,421 of at most 9,650, and 19,704 of 20,400.
    void AddFullCity() {
        AddTown(PATH_CAR, 13, 9);
        AddTown(PATH_PED, 18, 10);
    }

    void Build() { ThePaths.PreparePathData(); }
};
