#pragma once

#include <cstdint>

// A paged list of the game's variables that the second controller opens (both upper shoulder buttons), walks through
// and changes while the game runs. A variable must outlive its entry; its name is not copied. A full list takes no
// more.
class CVarConsole {
public:
    static const int MAX_VARIABLES = 91;
    static const int ROWS_PER_PAGE = 30;

    void Initialise();
    // Steps go round when wrap is set, and stop at the bounds otherwise. A variable that is there already stays as it
    // is.
    void Add(const char *name, int8_t *variable, int8_t step, int8_t min, int8_t max, bool wrap);
    void Add(const char *name, int16_t *variable, int16_t step, int16_t min, int16_t max, bool wrap);
    void Add(const char *name, int32_t *variable, int32_t step, int32_t min, int32_t max, bool wrap);
    void Add(const char *name, int64_t *variable, int64_t step, int64_t min, int64_t max, bool wrap);
    void Add(const char *name, uint8_t *variable, uint8_t step, uint8_t min, uint8_t max, bool wrap);
    void Add(const char *name, uint16_t *variable, uint16_t step, uint16_t min, uint16_t max, bool wrap);
    void Add(const char *name, uint32_t *variable, uint32_t step, uint32_t min, uint32_t max, bool wrap);
    void Add(const char *name, uint64_t *variable, uint64_t step, uint64_t min, uint64_t max, bool wrap);
    void Add(const char *name, float *variable, float step, float min, float max, bool wrap);
    void Add(const char *name, bool *variable, bool wrap);
    void Add(const char *name, int8_t *variable, bool wrap);
    void Add(const char *name, int16_t *variable, bool wrap);
    void Add(const char *name, int32_t *variable, bool wrap);
    void Add(const char *name, void (*function)());
    void Remove(const char *name); // the pointer that was given to Add
    void SortPages();

    void Enter() { m_isOpen = true; }
    void Exit() { m_isOpen = false; }
    bool Open() const { return m_isOpen; }
    void Check(); // once a frame, in the 2D layer
    void Process();
    void Input();
    void Display();
    void ModifyLeft();
    void ModifyRight();

private:
    enum eType : uint8_t { I8, I16, I32, I64, U8, U16, U32, U64, FLOAT, BOOL, BOOL8, BOOL16, BOOL32, FUNCTION };
    union Value {
        int64_t i;
        uint64_t u;
        double f;
    };
    struct Entry {
        const char *name;
        void *variable; // or the function
        eType type;
        bool wrap;
        Value step, min, max;
    };
    void AddEntry(const Entry &entry);
    void Modify(int direction);
    void SelectPage(int32_t page);
    void Describe(const Entry &entry, int number, char *out, int size) const;

    int32_t m_numVariables = 0;
    bool m_isOpen = false;
    int32_t m_selection = 0;
    int32_t m_firstRow = 0; // of the page
    int32_t m_page = 1;
    int32_t m_numPages = 1;
    Entry m_entries[MAX_VARIABLES];
};
extern CVarConsole VarConsole;
