#pragma once

#include <cstdint>

// The animation file that a definition names. The archive tells its number only after all definitions are read: until
// then it is a name.
class CAnimFile {
public:
    CAnimFile() = default;
    ~CAnimFile() { ForgetName(); }
    CAnimFile(const CAnimFile &) = delete;
    CAnimFile &operator=(const CAnimFile &) = delete;

    void SetName(const char *name); // "null" names none
    // From the name to the number. Engine objects that are loaded by then get the references that they lack.
    void ConvertToIndex(int numLoaded);
    int GetIndex() const { return m_index; } // of the animation block; -1 when there is none

private:
    void ForgetName();

    char *m_name = nullptr;
    int32_t m_index = -1;
};
