#pragma once

#include <cstdint>

class CObject;
class CVehicle;
namespace rw {
struct Atomic;
struct Frame;
struct Object;
} // namespace rw

// For RwFrameForAllObjects: `atomic` becomes the last one that is shown.
rw::Object *GetCurrentAtomicObjectCB(rw::Object *object, void *atomic);
// What a part shows now, whole or dented. Null when it is gone, or was never there.
rw::Atomic *FindVisibleAtomic(rw::Frame *part);

// Something comes off: an object that looks like the part, lies where it was and goes after `lifeTime` ms. It is not in
// the world yet and has no speed. Null when there is nothing to see, or no room for another object.
CObject *MakeFlyingPart(const CVehicle &vehicle, rw::Frame *part, int model, uint32_t lifeTime);

// Spheres do not tell how the part is shaped: where it has come to rest, what is seen of it turns on its flat side and
// meets the ground. One step in each frame; true once it lies.
bool LieDown(CObject &part);
