/*
 * Holds the sounds placed by scripts in their pool and moves them to and from a saved block.
 * Saving writes each used slot's handle, sound and position; loading builds objects in the same
 * slots, so handles kept elsewhere still fit. Both sides must read and write the fields in the
 * same order.
 */
#include "audio/AudioScriptObject.h"

#include "core/files/SaveBuffer.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"

void *cAudioScriptObject::operator new(size_t size) noexcept { return CPools::ms_pAudioScriptObjectPool->New(size); }
void cAudioScriptObject::operator delete(void *object, size_t) { CPools::ms_pAudioScriptObjectPool->Delete(object); }

// "AUD", size, i32 count, then count * { i32 handle, i16 sound, CVector position }
static const char TAG[4] = "AUD";
// Counted by field, 18 bytes, because the fields are written one by one without the padding of a
// struct. Three sounds take 54 bytes beside the header and the count.
static const uint32_t RECORD_SIZE = 4 + 2 + 12;

void cAudioScriptObject::SaveAllAudioScriptObjects(uint8_t *buffer, uint32_t *size) {
    const CPool<cAudioScriptObject> &pool = *CPools::ms_pAudioScriptObjectPool;
    const int32_t count = pool.GetNoOfUsedSpaces();
    *size = SAVE_HEADER_SIZE + 4 + static_cast<uint32_t>(count) * RECORD_SIZE;
    CSaveWriter writer(buffer, *size);
    writer.WriteHeader(TAG, *size);
    writer.Write(count);
    for(const cAudioScriptObject *object : pool) {
        writer.Write(static_cast<int32_t>(pool.GetHandle(object)));
        writer.Write(object->AudioId);
        writer.Write(object->Posn);
    }
    writer.Finish(*size);
}

bool cAudioScriptObject::LoadAllAudioScriptObjects(const uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    if(!reader.ReadHeader(TAG))
        return false;
    const int32_t count = reader.Get<int32_t>();
    // A negative count gives no rounds, and a block cut short ends the loop before a partial
    // record is read.
    for(int32_t i = 0; i < count && reader.BytesLeft() >= RECORD_SIZE; i++) {
        const int32_t handle = reader.Get<int32_t>();
        const int16_t sound = reader.Get<int16_t>();
        const CVector position = reader.Get<CVector>();
        // Tested after the whole record is read, so that skipping it leaves the reader at the next
        // one.
        if(!CWorld::CanBePlace(position))
            continue;
        void *slot = CPools::ms_pAudioScriptObjectPool->New(sizeof(cAudioScriptObject), handle);
        if(!slot)
            continue; // no handle, or one that comes twice
        // The global placement form is needed: the operator new of the class takes no address and
        // hides it.
        cAudioScriptObject *object = ::new(slot) cAudioScriptObject;
        object->AudioId = sound;
        object->Posn = position;
        // The audio entity is not in the block, so each loaded sound gets a new one.
        object->AudioEntity = RzAudio.CreateLoopingScriptObject(object);
    }
    return reader.Finish();
}
