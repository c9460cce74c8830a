#pragma once

#include "collision/ColModel.h"
#include "core/Pools.h"
#include "core/References.h"
#include "core/World.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"

// A box of a size of its own: all that the world needs to know of a model. Nothing is drawn.
class CTestModel : public CSimpleModelInfo {
public:
    CTestModel(int id, const CVector &halfSize) : m_id(id) {
        m_boxes[0].Set(CVector(0, 0, 0) - halfSize, halfSize, 0, 0);
        m_model.boundingBox = m_boxes[0];
        m_model.boundingSphere = { CVector(0.0f, 0.0f, 0.0f), halfSize.Magnitude() };
        m_model.boxes = m_boxes;
        m_model.numBoxes = 1;
        m_model.ownsCollisionVolumes = false;
        SetColModel(&m_model, false);
        CModelInfo::ms_modelInfoPtrs[id] = this;
    }
    ~CTestModel() override { CModelInfo::ms_modelInfoPtrs[m_id] = nullptr; }

    void DeleteRwObject() override {}
    rw::Object *CreateInstance() override { return nullptr; }
    rw::Object *CreateInstance(rw::Matrix *) override { return nullptr; }
    rw::Object *GetRwObject() override { return nullptr; }
    void SetAtomic(int, rw::Atomic *) override {}

private:
    int m_id;
    CColBox m_boxes[1];
    CColModel m_model;
};

// Pools, references and an empty city; every entity is gone at the end.
class CTestCity {
public:
    CTestCity() {
        CPools::Initialise();
        CReferences::Init();
        CWorld::Initialise();
    }
    ~CTestCity() {
        CWorld::ShutDown();
        CPools::ShutDown();
    }
    CTestCity(const CTestCity &) = delete;

    template <class Entity>
    static Entity *Place(Entity *entity, int model, const CVector &position, float heading = 0.0f) {
        entity->SetModelIndexNoCreate(model);
        entity->SetPosition(position);
        entity->SetHeading(heading);
        CWorld::Add(entity);
        return entity;
    }
};
