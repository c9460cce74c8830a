#include "Peek.h"

#include "extras/settings/IniLibrary.h"

static bool Print(const PeekFile &file, const Facts &facts) {
    inifile::INIStructure settings;
    if(!inifile::INIFile(file.path).read(settings))
        return false;
    for(const auto &[name, section] : settings)
        for(const auto &[key, value] : section)
            facts.At(name).Say(key, value);
    return true;
}

static const RegisterPeekFormat settings({ "settings", { ".ini" }, Print });
