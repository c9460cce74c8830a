#pragma once

#include "entities/Dummy.h"

class CObject;

class CDummyObject : public CDummy {
public:
    CDummyObject() = default;
    explicit CDummyObject(CObject *object); // takes over the object's model, engine object and level
};
