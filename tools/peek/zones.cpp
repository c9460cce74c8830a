#include "Peek.h"

#include "core/level/FileLoader.h"
#include "core/world/ZoneCull.h"
#include "core/world/Zones.h"

// The zones of a placement file, as they lie in the game once the map is loaded.
static void LoadZones(const PeekFile &file) {
    CTheZones::Init();
    CCullZones::Init();
    ForEachRecord(file, [](const std::string &section, const std::string &line) {
        if(section == "zone")
            CFileLoader::LoadZone(line.c_str());
        else if(section == "cull")
            CFileLoader::LoadCullZone(line.c_str());
    });
    CTheZones::PostZoneCreation();
}

static void Say(const Facts &facts, const CZone &zone) {
    facts.Say("label", zone.label);
    facts.Say("type", static_cast<int>(zone.type));
    facts.Say("min", { zone.minX, zone.minY, zone.minZ });
    facts.Say("max", { zone.maxX, zone.maxY, zone.maxZ });
    facts.Say("level", static_cast<int>(zone.level));
}

static bool Print(const PeekFile &file, const Facts &facts) {
    LoadZones(file);
    for(int i = 0; i < CTheZones::TotalNumberOfNavigationZones; i++)
        Say(facts.At("navigation", i), CTheZones::NavigationZoneArray[i]);
    for(int i = 0; i < CTheZones::TotalNumberOfInfoZones; i++)
        Say(facts.At("info", i), CTheZones::InfoZoneArray[i]);
    for(int i = 0; i < CTheZones::TotalNumberOfMapZones; i++)
        Say(facts.At("map", i), CTheZones::MapZoneArray[i]);
    for(int i = 0; i < CCullZones::NumAttributeZones; i++) {
        const CAttributeZone &zone = CCullZones::aAttributeZones[i];
        const Facts cull = facts.At("cull", i);
        cull.Say("min",
                 { static_cast<float>(zone.minX), static_cast<float>(zone.minY), static_cast<float>(zone.minZ) });
        cull.Say("max",
                 { static_cast<float>(zone.maxX), static_cast<float>(zone.maxY), static_cast<float>(zone.maxZ) });
        cull.Say("attributes", zone.attributes);
        cull.Say("wantedLevelDrop", zone.wantedLevelDrop);
    }
    return true;
}

static bool PrintAt(const PeekFile &file, const Facts &facts, const CVector &point) {
    LoadZones(file);
    facts.Say("level", static_cast<int>(CTheZones::GetLevelFromPosition(&point)));
    facts.Say("info", CTheZones::FindInformationZoneForPosition(&point)->label);
    facts.Say("district", CTheZones::FindSmallestNavigationZoneForPosition(&point, true, false)->label);
    if(const CZone *zone = CTheZones::FindSmallestNavigationZoneForPosition(&point, false, true))
        facts.Say("shown", zone->label);
    int32_t wantedLevelDrop;
    facts.Say("attributes", CCullZones::FindAttributesForCoors(point, &wantedLevelDrop));
    facts.Say("wantedLevelDrop", wantedLevelDrop);
    return true;
}

static const RegisterPeekFormat zones({ "map zones", { ".ipl", ".zon" }, Print, nullptr, nullptr, PrintAt });
