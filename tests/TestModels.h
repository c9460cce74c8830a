#pragma once

#include "collision/MadeModels.h"
#include "core/pools/Pools.h"
#include "core/pools/References.h"
#include "core/world/World.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"

// All that the world needs to know of a model: its collision. Nothing is drawn.
class CTestModel : public CSimpleModelInfo {
public:
    CTestModel(int id, MadeModel volumes) : m_id(id) {
        volumes.Fill(m_model);
        SetColModel(&m_model, false);
        CModelInfo::SetModelInfo(id, this);
    }
    CTestModel(int id, const CVector &halfSize) : CTestModel(id, MakeBox(halfSize)) {}
    ~CTestModel() override { CModelInfo::SetModelInfo(m_id, nullptr); }

    void DeleteRwObject() override {}
    rw::Object *CreateInstance() override { return nullptr; }
    rw::Object *CreateInstance(rw::Matrix *) override { return nullptr; }
    rw::Object *GetRwObject() override { return nullptr; }
    void SetAtomic(int, rw::Atomic *) override {}

private:
    static MadeModel MakeBox(const CVector &halfSize) {
        MadeModel model;
        model.AddBox(-halfSize, halfSize);
        return model;
    }

    int m_id;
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
