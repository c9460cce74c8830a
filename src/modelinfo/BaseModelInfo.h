#pragma once

#include <cstdint>

class CColModel;
struct C2dEffect;
namespace rw {
struct Matrix;
struct Object;
} // namespace rw

const int MAX_MODEL_NAME = 21; // with its end

enum ModelInfoType : uint8_t {
    MITYPE_NONE = 0,
    MITYPE_SIMPLE = 1,
    MITYPE_TIME = 3,
    MITYPE_WEAPON = 4,
    MITYPE_CLUMP = 5,
    MITYPE_VEHICLE = 6,
    MITYPE_PED = 7
};

// The definition of one model id: what it is called, how it collides, what glows or steams on it, and, once it is
// loaded, the engine object from which every entity of the model makes its own.
//
// A loaded engine object holds one reference to the texture dictionary, and one to the animations if it has some.
class CBaseModelInfo {
public:
    char m_name[MAX_MODEL_NAME] = ""; // SetName() writes it
    const ModelInfoType m_type;
    uint8_t m_num2dEffects = 0;
    bool m_ownsColModel = false;
    CColModel *m_colModel = nullptr;
    int16_t m_first2dEffect = -1; // in the store of all effects; they follow each other
    int16_t m_objectDataId = -1;  // -1: never becomes an object
    int16_t m_refCount = 0;       // living entities
    int16_t m_txdSlot = -1;

    explicit CBaseModelInfo(ModelInfoType type) : m_type(type) {}
    virtual ~CBaseModelInfo() = default;

    virtual void Shutdown();
    virtual void DeleteRwObject() = 0;
    virtual rw::Object *CreateInstance() = 0; // null while the model is not loaded
    virtual rw::Object *CreateInstance(rw::Matrix *matrix) = 0;
    virtual rw::Object *GetRwObject() = 0;
    virtual void SetAnimFile(const char *name) {}
    virtual void ConvertAnimFileIndex() {} // from the name to the number of the block
    virtual int GetAnimFileIndex() { return -1; }

    bool IsOfMap() const { return m_type == MITYPE_SIMPLE || m_type == MITYPE_TIME; }
    bool IsSimple() const { return IsOfMap() || m_type == MITYPE_WEAPON; }
    bool IsClump() const { return m_type == MITYPE_CLUMP || m_type == MITYPE_VEHICLE || m_type == MITYPE_PED; }

    const char *GetName() const { return m_name; }
    void SetName(const char *name); // cut when it is too long

    CColModel *GetColModel() const { return m_colModel; }
    void SetColModel(CColModel *model, bool owns);
    void DeleteCollisionModel();

    // For each living entity.
    void AddRef();
    void RemoveRef();

    void SetTexDictionary(const char *name); // makes a slot for a new name
    void AddTexDictionaryRef();
    void RemoveTexDictionaryRef();

    void Init2dEffects() {
        m_first2dEffect = -1;
        m_num2dEffects = 0;
    }
    void Add2dEffect(C2dEffect *effect); // of the store; the effects of a model must follow each other there
    C2dEffect *Get2dEffect(int n) const; // null when there is none

protected:
    // Of one loaded engine object.
    void AddLoadedRefs();
    void RemoveLoadedRefs();
};
