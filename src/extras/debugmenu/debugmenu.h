// extras/debugmenu: the debug menu and its pages.
#pragma once

#include <cstdint>

// A tree of named switches, values and commands, open to every module: whoever has something to turn adds it here, by a
// path of submenu names with a bar between them ("Render|Water"). Missing submenus are made. The variable must live as
// long as the program.

class Menu;

enum MenuEntryKind { MENUENTRY_PLAIN = 0, MENUENTRY_SUB = 1, MENUENTRY_VAR = 2, MENUENTRY_SCROLL = 6 };
enum MenuVarKind { MENUVAR_INT = 3, MENUVAR_FLOAT = 4, MENUVAR_CMD = 5 };

// What was pressed this frame; held keys press themselves again.
struct MenuInput {
    bool left, right, up, down, pageUp, pageDown;
    bool leftButton, middleButton, rightButton;
};
extern MenuInput menuInput;

typedef void (*TriggerFunc)();

class MenuEntry {
public:
    int kind;
    char *name; // a copy of its own
    MenuEntry *next = nullptr;
    int x = 0, y = 0, w = 0, h = 0; // pixels
    Menu *menu = nullptr;           // that it stands in

    explicit MenuEntry(const char *name, int kind = MENUENTRY_PLAIN);
    virtual ~MenuEntry();
    MenuEntry(const MenuEntry &) = delete;
    MenuEntry &operator=(const MenuEntry &) = delete;
};

class MenuEntry_Sub : public MenuEntry {
public:
    Menu *submenu; // owned

    MenuEntry_Sub(const char *name, Menu *submenu);
    ~MenuEntry_Sub() override;
};

class MenuEntry_Var : public MenuEntry {
public:
    int maxValWidth; // characters
    int vartype;
    bool wrapAround = false;
    void *variable; // a command keeps its function here

    MenuEntry_Var(const char *name, int vartype, int width, void *variable)
        : MenuEntry(name, MENUENTRY_VAR), maxValWidth(width), vartype(vartype), variable(variable) {}

    virtual void processInput(bool mouseOver, bool selected) = 0;
    virtual void getValStr(char *buf, int size) = 0;
};
inline MenuEntry_Var *AsVar(MenuEntry *entry) {
    return entry && entry->kind == MENUENTRY_VAR ? static_cast<MenuEntry_Var *>(entry) : nullptr;
}

class MenuEntry_Int : public MenuEntry_Var {
public:
    using MenuEntry_Var::MenuEntry_Var;
    virtual void setStrings(const char **strings) = 0; // one text for each value from the lower to the upper bound
    virtual int findStringLen() = 0;
};

class Menu {
public:
    Menu *parent;
    int x = 0, y = 0, w = 0, h = 0;
    MenuEntry *entries = nullptr;
    int numEntries = 0;
    int maxNameWidth = 0, maxValWidth = 0;
    bool canScrollUp = false, canScrollDown = false;
    int scrollStart = 0;
    int numVisible = 0;
    int bottom = 0; // y behind the last visible row
    int selection = 0;
    MenuEntry *selectedEntry = nullptr;

    constexpr explicit Menu(Menu *parent) : parent(parent) {}
    ~Menu();
    Menu(const Menu &) = delete;
    Menu &operator=(const Menu &) = delete;

    MenuEntry *findEntry(const char *name);
    void insertEntrySorted(MenuEntry *entry);
    void appendEntry(MenuEntry *entry);
    void clear(); // deletes the entries, and theirs

    void scroll(int offset);
    void changeSelection(int index); // and scrolls there
    void changeSelection(MenuEntry *entry);

    // Both go on through the chain of chosen submenus.
    void update(); // places the rows
    void draw();

    MenuEntry *entryAt(int index) const; // null behind the last one
};

extern Menu toplevel;

// Ctrl+M opens and closes it. Arrows choose and change, Enter and Backspace go into a submenu and back, Shift makes
// steps of five; the mouse does all of it too.
void DebugMenuInit();
void DebugMenuShutdown(); // forgets every entry
void DebugMenuProcess();  // once a frame, behind the pads; takes the controls from the player while it is open
void DebugMenuRender();   // once a picture, over everything flat; also changes what was asked for
bool DebugMenuIsOpen();

Menu *findMenu(const char *path); // null when a name on the way belongs to a value or a command

// As if somebody chose the entry and pressed "right": runs a command, turns a switch, takes the next value. Unattended
// runs do it. False when there is no such entry.
bool DebugMenuPress(const char *path);

// Each answers the new entry, or null when the path leads nowhere. trigger may be null; it runs after every change.
MenuEntry *DebugMenuAddInt8(const char *path, const char *name, int8_t *target, TriggerFunc trigger, int8_t step,
                            int8_t lower, int8_t upper, const char **strings);
MenuEntry *DebugMenuAddInt16(const char *path, const char *name, int16_t *target, TriggerFunc trigger, int16_t step,
                             int16_t lower, int16_t upper, const char **strings);
MenuEntry *DebugMenuAddInt32(const char *path, const char *name, int32_t *target, TriggerFunc trigger, int32_t step,
                             int32_t lower, int32_t upper, const char **strings);
MenuEntry *DebugMenuAddInt64(const char *path, const char *name, int64_t *target, TriggerFunc trigger, int64_t step,
                             int64_t lower, int64_t upper, const char **strings);
MenuEntry *DebugMenuAddUInt8(const char *path, const char *name, uint8_t *target, TriggerFunc trigger, uint8_t step,
                             uint8_t lower, uint8_t upper, const char **strings);
MenuEntry *DebugMenuAddUInt16(const char *path, const char *name, uint16_t *target, TriggerFunc trigger, uint16_t step,
                              uint16_t lower, uint16_t upper, const char **strings);
MenuEntry *DebugMenuAddUInt32(const char *path, const char *name, uint32_t *target, TriggerFunc trigger, uint32_t step,
                              uint32_t lower, uint32_t upper, const char **strings);
MenuEntry *DebugMenuAddUInt64(const char *path, const char *name, uint64_t *target, TriggerFunc trigger, uint64_t step,
                              uint64_t lower, uint64_t upper, const char **strings);
MenuEntry *DebugMenuAddFloat32(const char *path, const char *name, float *target, TriggerFunc trigger, float step,
                               float lower, float upper);
MenuEntry *DebugMenuAddFloat64(const char *path, const char *name, double *target, TriggerFunc trigger, double step,
                               double lower, double upper);
MenuEntry *DebugMenuAddCmd(const char *path, const char *name, TriggerFunc command);

// Off and on.
MenuEntry *DebugMenuAddVarBool8(const char *path, const char *name, int8_t *target, TriggerFunc trigger);
MenuEntry *DebugMenuAddVarBool32(const char *path, const char *name, int32_t *target, TriggerFunc trigger);
MenuEntry *DebugMenuAddVarBool(const char *path, const char *name, bool *target, TriggerFunc trigger);

// Null and entries of another kind are ignored.
void DebugMenuEntrySetWrap(MenuEntry *entry, bool wrap); // behind the last value comes the first
void DebugMenuEntrySetStrings(MenuEntry *entry, const char **strings);
void DebugMenuEntrySetAddress(MenuEntry *entry, void *target);
