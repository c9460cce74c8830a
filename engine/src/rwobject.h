#pragma once

#include "rwbase.h"

namespace rw {

enum ObjectType : uint8 {
    OBJECT_FRAME = 0,
    OBJECT_ATOMIC = 1,
    OBJECT_CLUMP = 2,
    OBJECT_LIGHT = 3,
    OBJECT_CAMERA = 4,
    OBJECT_TEXDICTIONARY = 6,
    OBJECT_WORLD = 7,
    OBJECT_GEOMETRY = 8,
};

// Head of every engine object.
struct Object {
    uint8 type;
    uint8 subType;
    uint8 flags;
    uint8 privateFlags;
    void *parent; // the frame of atomics, lights and cameras, the root frame of a clump, the parent of a frame

    void init(uint8 objectType, uint8 objectSubType = 0) {
        type = objectType;
        subType = objectSubType;
        flags = privateFlags = 0;
        parent = nullptr;
    }
};

// An object that hangs at a frame: atomic, light, camera.
struct ObjectWithFrame : Object {
    using Sync = void (*)(ObjectWithFrame *object);

    Link inFrame;
    Sync syncCB; // the frame's world matrix changed

    Frame *getFrame() const { return static_cast<Frame *>(parent); }
    void setFrame(Frame *frame); // marks the new frame dirty; null detaches
};

} // namespace rw
