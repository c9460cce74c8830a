#include "core/files/IniFile.h"

#include "control/traffic/CarCtrl.h"
#include "extras/settings/IniLibrary.h"
#include "peds/population/Population.h"
#include "skel/CrossPlatform.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

float CIniFile::PedNumberMultiplier = 1.0f;
float CIniFile::CarNumberMultiplier = 1.0f;
bool CIniFile::NeedsSubtitles;

static float ReadMultiplier(const inifile::INISection &section, const char *key) {
    const std::string *text = section.find(key);
    char *end = nullptr;
    const float value = text ? strtof(text->c_str(), &end) : 1.0f;
    const bool isNumber = !text || (end != text->c_str() && std::isfinite(value));
    return isNumber ? std::clamp(value, CIniFile::LOWEST, CIniFile::HIGHEST) : 1.0f;
}

void CIniFile::LoadIniFile() {
    char *found = casepath("qor3.ini");
    inifile::INIStructure structure;
    inifile::INIFile(found ? found : "qor3.ini").read(structure);
    free(found);
    const inifile::INISection section = structure.get("Density");
    PedNumberMultiplier = ReadMultiplier(section, "PedNumberMultiplier");
    CarNumberMultiplier = ReadMultiplier(section, "CarNumberMultiplier");
    NeedsSubtitles = atoi(structure.get("Display").get("Subtitles").c_str()) != 0;
    ApplyToStreets();
}

void PedDensityChange(float, float multiplier) {
    CPopulation::MaxNumberOfPedsInUse = static_cast<int32_t>(multiplier * 25.0f);
    CPopulation::MaxNumberOfPedsInUseInterior = static_cast<int32_t>(multiplier * 40.0f);
}
void CarDensityChange(float, float multiplier) {
    CCarCtrl::MaxNumberOfCarsInUse = static_cast<int32_t>(multiplier * 12.0f);
}

// The player's own file may hold anything; far above the menu's end every pool is full anyway.
void CIniFile::ApplyToStreets() {
    const auto limit = [](float &multiplier) { return multiplier = std::clamp(multiplier, 0.0f, 100.0f); };
    PedDensityChange(1.0f, limit(PedNumberMultiplier));
    CarDensityChange(1.0f, limit(CarNumberMultiplier));
}
