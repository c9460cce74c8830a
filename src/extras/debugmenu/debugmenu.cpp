/*
 * Keeps the debug menu as a tree of named entries, in which a submenu is an entry that owns
 * another Menu, and changes program variables through pointers held by the entries. The
 * DebugMenuAdd functions build an entry, then Append finds or makes the menu for its path and
 * hands the entry over. An entry reacts in processInput, which reads the shared menuInput;
 * DebugMenuPress goes the same way with an input of its own. Numeric entries share one template
 * for steps, bounds and triggers, while a command keeps its function where the others keep their
 * variable.
 */
#include "extras/debugmenu/debugmenu.h"

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <cstring>
#include <string>
#include <type_traits>

MenuInput menuInput;
// With constinit the compiler rejects any initialisation at run time, which could otherwise come
// after the first entries and wipe them.
constinit Menu toplevel(nullptr); // other files add to it before main

// The entry has its own copy of the name, so a caller may pass a temporary buffer, as findMenu
// does.
MenuEntry::MenuEntry(const char *name, int kind) : kind(kind), name(strdup(name)) {}
MenuEntry::~MenuEntry() { free(name); }

MenuEntry_Sub::MenuEntry_Sub(const char *name, Menu *submenu) : MenuEntry(name, MENUENTRY_SUB), submenu(submenu) {}
// The submenu deletes its own entries in turn, so a whole branch goes with this one entry.
MenuEntry_Sub::~MenuEntry_Sub() { delete submenu; }

Menu::~Menu() { clear(); }

void Menu::clear() {
    while(MenuEntry *entry = entries) {
        // The head moves on before the delete, because the entry's next can't be read afterwards.
        entries = entry->next;
        delete entry;
    }
    numEntries = selection = scrollStart = 0;
    selectedEntry = nullptr;
}

// The match is exact, including case. Appending doesn't check for duplicates; of several entries
// with one name the first is found.
MenuEntry *Menu::findEntry(const char *name) {
    for(MenuEntry *entry = entries; entry; entry = entry->next)
        if(strcmp(entry->name, name) == 0)
            return entry;
    return nullptr;
}

// The place is the link that will point to the entry, either the head of the list or the next of
// another entry, so an empty list needs no case of its own. From here on the menu owns the entry.
static void Insert(Menu &menu, MenuEntry **place, MenuEntry *entry) {
    entry->next = *place;
    *place = entry;
    entry->menu = &menu;
    menu.numEntries++;
}

void Menu::insertEntrySorted(MenuEntry *entry) {
    MenuEntry **place = &entries;
    // Going past equal names keeps them in their order of arrival. The comparison is by bytes, so
    // "Zoo" comes before "apple".
    while(*place && strcmp((*place)->name, entry->name) <= 0)
        place = &(*place)->next;
    Insert(*this, place, entry);
}

void Menu::appendEntry(MenuEntry *entry) {
    MenuEntry **place = &entries;
    while(*place)
        place = &(*place)->next;
    Insert(*this, place, entry);
}

// A trial walk that changes nothing. It fails if a part of the path names an entry that isn't a
// submenu: with a variable "Speed" in "Debug", the path "Debug|Speed|More" is refused before
// findMenu has made anything.
static bool IsOnPath(Menu *menu, const char *path) {
    while(*path) {
        const size_t length = strcspn(path, "|");
        const MenuEntry *found = nullptr;
        // The lengths must agree too, or the part "Deb" would match an entry "Debug".
        for(MenuEntry *entry = menu->entries; entry && !found; entry = entry->next)
            if(strlen(entry->name) == length && strncmp(entry->name, path, length) == 0)
                found = entry;
        if(!found)
            return true; // the rest is made
        if(found->kind != MENUENTRY_SUB)
            return false;
        menu = static_cast<const MenuEntry_Sub *>(found)->submenu;
        path += length + (path[length] == '|');
    }
    return true;
}

// Makes the missing menus on the way. An empty path gives the top level; null means that the path
// is blocked, and then no menu was added.
Menu *findMenu(const char *path) {
    Menu *menu = &toplevel;
    if(!IsOnPath(menu, path))
        return nullptr;
    while(*path) {
        const size_t length = strcspn(path, "|");
        char name[256];
        snprintf(name, sizeof(name), "%.*s", static_cast<int>(length), path);
        MenuEntry *entry = menu->findEntry(name);
        if(!entry) {
            entry = new MenuEntry_Sub(name, new Menu(menu));
            // New menus at the top go in by name, deeper ones at the end in order of arrival.
            if(menu == &toplevel)
                menu->insertEntrySorted(entry);
            else
                menu->appendEntry(entry);
        }
        menu = static_cast<MenuEntry_Sub *>(entry)->submenu;
        // Steps over the separator if there is one, but not over the final zero: "Debug|Cars"
        // moves on by 6, and "Cars" then by 4.
        path += length + (path[length] == '|');
    }
    return menu;
}

// Acts as if the entry were selected and right were pressed: a number goes one step up, a command
// runs. It makes no menus, and returns false if the path is unknown or doesn't end at a variable
// or command.
bool DebugMenuPress(const char *path) {
    Menu *menu = &toplevel;
    for(;;) {
        const size_t length = strcspn(path, "|");
        MenuEntry *entry = menu->findEntry(std::string(path, length).c_str());
        path += length + (path[length] == '|');
        // What is left of the path must fit the entry: more parts need a submenu, and the last
        // part must not be one.
        if(!entry || (*path != '\0') != (entry->kind == MENUENTRY_SUB))
            return false;
        if(entry->kind == MENUENTRY_SUB) {
            menu = static_cast<MenuEntry_Sub *>(entry)->submenu;
            continue;
        }
        if(entry->kind != MENUENTRY_VAR)
            return false;
        // The real input is put aside and restored, so that other keys can't act on this entry and
        // the rest of the frame still sees them.
        const MenuInput real = menuInput;
        menuInput = {};
        menuInput.right = true;
        static_cast<MenuEntry_Var *>(entry)->processInput(false, true);
        menuInput = real;
        return true;
    }
}

namespace {

// One step down, then one step up, each only when asked for. A value that leaves its type or its bounds stops at the
// bound, or goes on at the other end.
template <class T>
T ChangeValue(T old, T step, T lower, T upper, bool wrap, bool decrease, bool increase) {
    T value = old;
    bool below = false, above = false;
    if(decrease) {
        // Integers need the checked operations, since an unsigned value wraps silently and signed
        // overflow is undefined. Floating-point values can simply be compared with the bounds
        // afterwards.
        if constexpr(std::is_integral_v<T>)
            below = __builtin_sub_overflow(value, step, &value);
        else
            value -= step;
    }
    if(increase) {
        if constexpr(std::is_integral_v<T>)
            above = __builtin_add_overflow(value, step, &value);
        else
            value += step;
    }
    // After an overflow the value itself means nothing. For a uint8_t with bounds 0 and 10, 0 - 1
    // leaves 255, which must count as below and not as above; the result is 0, or 10 with wrap.
    above = above || (!below && value > upper);
    below = !above && (below || value < lower);
    // A wrap lands on the bound itself and drops the excess: with bounds 0 to 10 and step 4, 8
    // goes to 12 and then to 0.
    if(above)
        return wrap ? lower : upper;
    if(below)
        return wrap ? upper : lower;
    return value;
}

template <class Base, class T>
class MenuEntry_Number : public Base {
public:
    T lower, upper, step;
    TriggerFunc trigger;
    // The pointer is kept without a copy, so the text must outlive the entry, and its conversion
    // must fit T.
    const char *fmt;

    MenuEntry_Number(const char *name, int vartype, int width, const char *fmt, T *target, TriggerFunc trigger, T step,
                     T lower, T upper)
        : Base(name, vartype, width, target), lower(lower), upper(upper), step(step), trigger(trigger), fmt(fmt) {}

    void processInput(bool mouseOver, bool selected) override {
        T &target = *static_cast<T *>(this->variable);
        const T old = target;
        // This runs without a key as well, so a variable that was set outside its bounds elsewhere
        // is brought back here.
        target = ChangeValue(old, step, lower, upper, this->wrapAround,
                             (selected && menuInput.left) || (mouseOver && menuInput.rightButton),
                             (selected && menuInput.right) || (mouseOver && menuInput.leftButton));
        // The trigger comes after the write and can read the new value. A press against a bound
        // without wrap changes nothing and doesn't call it.
        if(target != old && trigger)
            trigger();
    }
    void getValStr(char *buf, int size) override {
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
        snprintf(buf, size, fmt, *static_cast<T *>(this->variable));
#pragma GCC diagnostic pop
    }
};

template <class T>
class MenuEntry_Integer : public MenuEntry_Number<MenuEntry_Int, T> {
public:
    // Not copied, so the array must stay alive. It needs upper - lower + 1 texts.
    const char **strings = nullptr;

    using MenuEntry_Number<MenuEntry_Int, T>::MenuEntry_Number;

    void getValStr(char *buf, int size) override {
        if(!strings)
            return MenuEntry_Number<MenuEntry_Int, T>::getValStr(buf, size);
        const T value = *static_cast<T *>(this->variable);
        // The check keeps the index inside the array. With bounds 2 to 4, the value 3 takes
        // strings[1], and 5 shows "ERROR".
        const bool isKnown = value >= this->lower && value <= this->upper;
        snprintf(buf, size, "%*s", this->maxValWidth, isKnown ? strings[value - this->lower] : "ERROR");
    }
    void setStrings(const char **texts) override {
        strings = texts;
        this->maxValWidth = findStringLen();
    }
    int findStringLen() override {
        size_t longest = 0;
        // The difference is taken in 64 unsigned bits, so the widest range can't overflow: for -1
        // to 1 it is 2, which gives three texts. Reversed bounds would give a huge number and are
        // left out first.
        if(strings && this->upper >= this->lower)
            for(uint64_t i = 0; i <= static_cast<uint64_t>(this->upper) - static_cast<uint64_t>(this->lower); i++)
                longest = std::max(longest, strlen(strings[i]));
        return static_cast<int>(longest);
    }
};

class MenuEntry_Cmd : public MenuEntry_Var {
public:
    // The function pointer travels as a void pointer and must be cast back to TriggerFunc before
    // the call.
    MenuEntry_Cmd(const char *name, TriggerFunc command)
        : MenuEntry_Var(name, MENUVAR_CMD, 1, reinterpret_cast<void *>(command)) {}

    void processInput(bool mouseOver, bool selected) override {
        if((selected && (menuInput.left || menuInput.right)) || (mouseOver && menuInput.leftButton))
            reinterpret_cast<TriggerFunc>(variable)();
    }
    void getValStr(char *buf, int size) override { snprintf(buf, size, "<"); }
};

// Takes over the entry in either case: it is deleted if the path is blocked, and the caller gets
// null.
MenuEntry *Append(const char *path, MenuEntry *entry) {
    Menu *menu = findMenu(path);
    if(!menu) {
        delete entry;
        return nullptr;
    }
    menu->appendEntry(entry);
    return entry;
}

using MenuEntry_Int8 = MenuEntry_Integer<int8_t>;
using MenuEntry_Int16 = MenuEntry_Integer<int16_t>;
using MenuEntry_Int32 = MenuEntry_Integer<int32_t>;
using MenuEntry_Int64 = MenuEntry_Integer<int64_t>;
using MenuEntry_UInt8 = MenuEntry_Integer<uint8_t>;
using MenuEntry_UInt16 = MenuEntry_Integer<uint16_t>;
using MenuEntry_UInt32 = MenuEntry_Integer<uint32_t>;
using MenuEntry_UInt64 = MenuEntry_Integer<uint64_t>;
using MenuEntry_Float32 = MenuEntry_Number<MenuEntry_Var, float>;
using MenuEntry_Float64 = MenuEntry_Number<MenuEntry_Var, double>;

} // namespace

// The texts are set before Append, which may delete the entry.
#define ADD_INTEGER(Type, T, width, fmt)                                                                               \
    MenuEntry *DebugMenuAdd##Type(const char *path, const char *name, T *target, TriggerFunc trigger, T step, T lower, \
                                  T upper, const char **strings) {                                                     \
        auto *entry = new MenuEntry_##Type(name, MENUVAR_INT, width, fmt, target, trigger, step, lower, upper);        \
        if(strings)                                                                                                    \
            entry->setStrings(strings);                                                                                \
        return Append(path, entry);                                                                                    \
    }
// The width repeats the number in the format, and has room for the longest value: -128 takes 4
// characters, -2147483648 takes 11.
ADD_INTEGER(Int8, int8_t, 4, "%4" PRId8)
ADD_INTEGER(Int16, int16_t, 6, "%6" PRId16)
ADD_INTEGER(Int32, int32_t, 11, "%11" PRId32)
ADD_INTEGER(Int64, int64_t, 21, "%21" PRId64)
ADD_INTEGER(UInt8, uint8_t, 4, "%4" PRIu8)
ADD_INTEGER(UInt16, uint16_t, 6, "%6" PRIu16)
ADD_INTEGER(UInt32, uint32_t, 11, "%11" PRIu32)
ADD_INTEGER(UInt64, uint64_t, 21, "%21" PRIu64)
#undef ADD_INTEGER

#define ADD_FLOAT(Type, T)                                                                                             \
    MenuEntry *DebugMenuAdd##Type(const char *path, const char *name, T *target, TriggerFunc trigger, T step, T lower, \
                                  T upper) {                                                                           \
        return Append(path,                                                                                            \
                      new MenuEntry_##Type(name, MENUVAR_FLOAT, 11, "%11.3f", target, trigger, step, lower, upper));   \
    }
ADD_FLOAT(Float32, float)
ADD_FLOAT(Float64, double)
#undef ADD_FLOAT

MenuEntry *DebugMenuAddCmd(const char *path, const char *name, TriggerFunc command) {
    return Append(path, new MenuEntry_Cmd(name, command));
}

// Indexed by the value, as the lower bound of the switches is 0.
static const char *boolstr[] = { "Off", "On" };

MenuEntry *DebugMenuAddVarBool8(const char *path, const char *name, int8_t *target, TriggerFunc trigger) {
    MenuEntry *entry = DebugMenuAddInt8(path, name, target, trigger, 1, 0, 1, boolstr);
    // With wrap both directions toggle: 1 + 1 goes past the upper bound to 0, and 0 - 1 past the
    // lower one to 1.
    DebugMenuEntrySetWrap(entry, true);
    return entry;
}

MenuEntry *DebugMenuAddVarBool32(const char *path, const char *name, int32_t *target, TriggerFunc trigger) {
    MenuEntry *entry = DebugMenuAddInt32(path, name, target, trigger, 1, 0, 1, boolstr);
    DebugMenuEntrySetWrap(entry, true);
    return entry;
}

MenuEntry *DebugMenuAddVarBool(const char *path, const char *name, bool *target, TriggerFunc trigger) {
    // The bool is read and written as one byte, so the sizes must agree. The bounds 0 and 1 keep
    // what is written a valid bool.
    static_assert(sizeof(bool) == 1);
    return DebugMenuAddVarBool8(path, name, reinterpret_cast<int8_t *>(target), trigger);
}

void DebugMenuEntrySetWrap(MenuEntry *entry, bool wrap) {
    if(MenuEntry_Var *var = AsVar(entry))
        var->wrapAround = wrap;
}

void DebugMenuEntrySetStrings(MenuEntry *entry, const char **strings) {
    MenuEntry_Var *var = AsVar(entry);
    // The type is checked before the cast, because floats and commands are variables too but have
    // no texts.
    if(var && var->vartype == MENUVAR_INT)
        static_cast<MenuEntry_Int *>(var)->setStrings(strings);
}

// The new target must have the type that the entry was added with, since the entry casts the
// pointer back to that type unchecked.
void DebugMenuEntrySetAddress(MenuEntry *entry, void *target) {
    if(MenuEntry_Var *var = AsVar(entry))
        var->variable = target;
}
