#include "extras/debugmenu/TweakVars.h"

#include <vector>

// Modules register before main, in no certain order.
static std::vector<CTweakVar *> &GetVars() {
    static std::vector<CTweakVar *> vars;
    return vars;
}
static const char *defaultPath; // null until the menu is made

CTweakVar::CTweakVar(const char *path, const char *name) : m_path(path), m_name(name) {}

void CTweakVars::Add(CTweakVar *var) {
    GetVars().push_back(var);
    if(defaultPath)
        var->AddDBG(defaultPath);
}

void CTweakVars::AddDBG(const char *path) {
    defaultPath = path;
    for(CTweakVar *var : GetVars())
        var->AddDBG(path);
}
