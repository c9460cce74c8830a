#pragma once

#include "extras/debugmenu/debugmenu.h"

#include <cstdint>

// Switches and values of any module for the debug menu, as static objects beside the code that reads them:
//     static CTweakBool tweakRoutes(nullptr, "Show routes of ferries", &showRoutes);
// They come into the menu when it is made, or at once when it is there already. Without a path they go to "Debug".
class CTweakVar {
public:
    virtual void AddDBG(const char *path) = 0;

protected:
    CTweakVar(const char *path, const char *name);
    ~CTweakVar() = default;
    const char *PathOr(const char *path) const { return m_path ? m_path : path; }

    const char *m_path;
    const char *m_name;
};

class CTweakVars {
public:
    static void Add(CTweakVar *var);
    static void AddDBG(const char *path); // all that came until now
};

class CTweakFunc final : public CTweakVar {
public:
    CTweakFunc(const char *path, const char *name, TriggerFunc func) : CTweakVar(path, name), m_func(func) {
        CTweakVars::Add(this);
    }
    void AddDBG(const char *path) override { DebugMenuAddCmd(PathOr(path), m_name, m_func); }

private:
    TriggerFunc m_func;
};

class CTweakBool final : public CTweakVar {
public:
    CTweakBool(const char *path, const char *name, bool *target) : CTweakVar(path, name), m_target(target) {
        CTweakVars::Add(this);
    }
    void AddDBG(const char *path) override { DebugMenuAddVarBool(PathOr(path), m_name, m_target, nullptr); }

private:
    bool *m_target;
};

class CTweakSwitch final : public CTweakVar {
public:
    // One text for each value from the lower to the upper bound.
    CTweakSwitch(const char *path, const char *name, int32_t *target, int32_t lower, int32_t upper, const char **texts,
                 TriggerFunc trigger)
        : CTweakVar(path, name), m_target(target), m_lower(lower), m_upper(upper), m_texts(texts), m_trigger(trigger) {
        CTweakVars::Add(this);
    }
    void AddDBG(const char *path) override {
        DebugMenuEntrySetWrap(
            DebugMenuAddInt32(PathOr(path), m_name, m_target, m_trigger, 1, m_lower, m_upper, m_texts), true);
    }

private:
    int32_t *m_target;
    int32_t m_lower, m_upper;
    const char **m_texts;
    TriggerFunc m_trigger;
};

template <class T, MenuEntry *(*AddEntry)(const char *, const char *, T *, TriggerFunc, T, T, T, const char **)>
class CTweakInteger final : public CTweakVar {
public:
    CTweakInteger(const char *path, const char *name, T *target, T lower, T upper, T step)
        : CTweakVar(path, name), m_target(target), m_lower(lower), m_upper(upper), m_step(step) {
        CTweakVars::Add(this);
    }
    void AddDBG(const char *path) override {
        AddEntry(PathOr(path), m_name, m_target, nullptr, m_step, m_lower, m_upper, nullptr);
    }

private:
    T *m_target;
    T m_lower, m_upper, m_step;
};
using CTweakInt8 = CTweakInteger<int8_t, DebugMenuAddInt8>;
using CTweakUInt8 = CTweakInteger<uint8_t, DebugMenuAddUInt8>;
using CTweakInt16 = CTweakInteger<int16_t, DebugMenuAddInt16>;
using CTweakUInt16 = CTweakInteger<uint16_t, DebugMenuAddUInt16>;
using CTweakInt32 = CTweakInteger<int32_t, DebugMenuAddInt32>;
using CTweakUInt32 = CTweakInteger<uint32_t, DebugMenuAddUInt32>;

class CTweakFloat final : public CTweakVar {
public:
    CTweakFloat(const char *path, const char *name, float *target, float lower, float upper, float step)
        : CTweakVar(path, name), m_target(target), m_lower(lower), m_upper(upper), m_step(step) {
        CTweakVars::Add(this);
    }
    void AddDBG(const char *path) override {
        DebugMenuAddFloat32(PathOr(path), m_name, m_target, nullptr, m_step, m_lower, m_upper);
    }

private:
    float *m_target;
    float m_lower, m_upper, m_step;
};
