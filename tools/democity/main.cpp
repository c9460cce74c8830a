// Makes the data files of a small city: see README.md beside this file.
#include "anims/Anims.h"
#include "art/EffectTextures.h"
#include "art/FarAtlas.h"
#include "art/GroundTextures.h"
#include "art/HudTextures.h"
#include "art/LandmarkTextures.h"
#include "art/MenuTextures.h"
#include "art/Papers.h"
#include "art/PropAtlas.h"
#include "art/ShineTextures.h"
#include "art/Trees.h"
#include "base/Parallel.h"
#include "base/Problem.h"
#include "check/Checker.h"
#include "check/Sweeps.h"
#include "city/Filling.h"
#include "city/Light.h"
#include "city/Output.h"
#include "city/Paths.h"
#include "city/RadarMap.h"
#include "city/Shade.h"
#include "city/Surroundings.h"
#include "people/People.h"
#include "scenes/Scenes.h"
#include "sounds/Sounds.h"
#include "tables/SurfaceTable.h"
#include "tables/TimeCycle.h"
#include "tables/TweakTables.h"
#include "texts/Fonts.h"
#include "texts/Texts.h"
#include "vehicles/Vehicles.h"
#include "view/FarPairs.h"
#include "view/Renderer.h"
#include "view/Splash.h"
#include "view/Stage.h"
#include "weapons/Weapons.h"

#include <cstdio>
#include <filesystem>

#include <malloc.h>

using namespace democity;

// Neither dictionary depends on the town, so this can run before there is one.
static void AddSharedDictionaries(DataFolder &data) {
    data.AddFile("models/particle.txd", WriteTextureDictionary(MakeParticleTextures()));
    data.AddFile("models/hud.txd", WriteTextureDictionary(MakeHudTextures()));
}

// What every model may use.
static void AddGenericTextures(const LampLight &lampLight, DataFolder &data) {
    std::vector<Texture> textures = MakeGenericTextures();
    // The lamps' texture comes from the town's own lights, so this has to wait until LampLight has
    // been made.
    textures.push_back(lampLight.MakeTexture());
    data.AddFile("models/generic.txd", WriteTextureDictionary(textures));
}

// The map in the menu is drawn from the town and shares one dictionary with the icons, so the town
// has to be complete.
static void AddMenuPictures(const Town &town, DataFolder &data) {
    std::vector<Texture> pictures = MakeMenuMap(town);
    for(Texture &icon : MakeMenuIcons())
        pictures.push_back(std::move(icon));
    data.AddFile("models/fronten2.txd", WriteTextureDictionary(pictures));
}

// Pictures take a while to paint and to compress, so several are made at once.
static void AddTownTextures(MapWriter &map) {
    std::vector<NamedDictionary> all = MakeLandmarkDictionaries();
    const size_t firstSheet = all.size(), numSheets = FacadeSheets().size();
    // All places are made before the work starts, and each task fills only its own. Adding to the
    // vector while tasks run could move it under them. With four landmark dictionaries and three
    // sheets, the sheets go to places 4 to 6, whichever is done first, so the result is the same
    // each time.
    all.resize(firstSheet + numSheets);
    InParallel(numSheets, [&](size_t i) {
        const FacadeSheet &sheet = FacadeSheets()[i];
        all[firstSheet + i] = { sheet.name, MakeFacadeTextures(sheet) };
    });
    all.push_back({ "ground", MakeGroundTextures() });
    all.push_back({ "street", MakeStreetTextures() });
    all.push_back({ "lights", { MakeLitWindows() } });
    all.push_back({ "props", { MakePropTexture() } });
    all.push_back({ "shade", { MakeSoftShade() } });
    const std::vector<Texture> plants = MakeTreeTextures();
    // Textures are matched to kinds by number, so MakeTreeTextures() has to return them in the
    // order of TreeKind.
    for(size_t kind = 0; kind < plants.size(); kind++) {
        const char *name = DictionaryOf(TreeKind(kind));
        // Looks only at the last dictionary, so kinds that share one must follow each other. Kinds
        // in dictionaries A, A, B make two entries, but A, B, A would make three, two of them with
        // the same name.
        if(all.back().name != std::string(name))
            all.push_back({ name, {} });
        all.back().textures.push_back(plants[kind]);
    }
    all.push_back({ "far", MakeThinThings() });
    // MakeFarTexture() is handed everything gathered so far, so a dictionary that it should see
    // has to be added above.
    all.back().textures.push_back(MakeFarTexture(all));

    std::vector<Bytes> files(all.size());
    // Only the compression runs at once. The results are handed over one by one below, so their
    // order does not depend on which task finishes first.
    InParallel(all.size(), [&](size_t i) { files[i] = WriteTextureDictionary(all[i].textures); });
    for(size_t i = 0; i < all.size(); i++)
        map.AddDictionary(all[i].name, std::move(files[i]));
    // The map learns which textures have alpha in any of their pixels before WriteTown() uses it.
    for(const NamedDictionary &dictionary : all)
        for(const Texture &texture : dictionary.textures)
            if(texture.image.HasAlpha())
                map.AddSeeThrough(texture.name);
}

// Tables, people, vehicles, weapons and sounds come first, as they are made without the town. Then
// the town is built, and what is derived from it is written. The order must not depend on chance,
// because a second run is compared with the first byte by byte.
static DataFolder MakeCity(bool isFull = false) {
    DataFolder data;
    AddSurfaceTable(data);
    data.AddText("DATA/TIMECYC.DAT", WriteTimeCycle());
    AddSharedDictionaries(data);
    AddFonts(data);
    AddTexts(data);
    AddAnimations(data);
    AddPeople(data);
    AddVehicles(data);
    AddWeapons(data);
    AddSounds(data);
    data.AddFile("neo/neo.txd", WriteTextureDictionary(MakeShineTextures()));
    data.AddFile("models/deed.txd", WriteTextureDictionary(MakeDeed()));
    AddTweakTables(data);
    MapWriter map(data, 300);
    // The calls below work on this one town in turn, each on what the earlier ones left. Whatever
    // places things has to come before the light is baked and the shade is laid under them.
    Town town;
    BuildGround(town);
    BuildQuarters(town);
    FurnishStreets(town);
    BuildPlaces(town);
    BakeLight(town);
    ShadeUnderThings(town);
    // Made once from the finished town and used for both the shared texture and the town's models,
    // so that the two fit together.
    const LampLight lampLight(town);
    AddGenericTextures(lampLight, data);
    AddTownTextures(map);
    WriteTown(town, lampLight, map, data);
    WritePaths(town, data);
    WriteWater(town, data);
    WriteZones(town, data);
    WriteRadarMap(town, map);
    AddMenuPictures(town, data);
    WriteScriptPlaces(town, data);
    AddCutscenes(town, data);
    // Both maps of files have to be closed in this order: the map writer adds to the data folder,
    // and the filling for a full map still needs it open.
    map.Finish();
    if(isFull)
        FillMap(data);
    data.Finish();
    // Comes after Finish(), so it may add nothing but files outside the archive.
    AddSplashScreens(data);
    return data;
}

// Returns 2 as the exit status, to tell a wrong call from the 1 of a check or comparison that
// found something.
static int Usage() {
    std::fputs(
        "democity FOLDER                                        writes the city\n"
        "democity FOLDER --full                                 the same with the largest map that the game takes\n"
        "democity FOLDER --check                                reads it back and reports what does not fit\n"
        "democity FOLDER --again                                makes it once more and compares every byte\n"
        "democity FOLDER --map PICTURE.png [WIDTH [X Y]]        draws it from above; writes it first where there is "
        "none\n"
        "democity FOLDER --ways PICTURE.png [WIDTH [X Y]]       the same with the ways of people, cars and boats\n"
        "democity FOLDER --view X,Y,Z,HEADING[,PITCH[,HOUR]] PICTURE.png\n"
        "                                                       draws what stands in the folder. Z below 5 is\n"
        "                                                       taken from the ground; heading 0 looks north\n"
        "democity FOLDER --ground X Y [X Y...]                  says how high the ground is there\n"
        "democity FOLDER --vehicles PICTURE.png [NAME...]       draws people in vehicles and at their doors\n"
        "democity FOLDER --blows PICTURE.png                    draws each blow where it lands\n"
        "democity FOLDER --far [PICTURE.png]                    compares what is seen from afar with the real things\n",
        stderr);
    return 2;
}

// Text that is no number counts as 0, and letters behind a number are ignored. Neither is
// reported.
static float Number(const std::string &text) { return std::strtof(text.c_str(), nullptr); }

// The ways are painted over the finished picture by the camera's position and map width, so they
// suit only a view from above. DrawView() leaves them out.
static int SavePicture(Renderer &renderer, const Camera &camera, const std::string &path,
                       const ReadFolder *ways = nullptr) {
    ViewCounts counts;
    Image picture = renderer.Draw(camera, &counts);
    if(ways)
        DrawWays(*ways, picture, camera.pos.Flat(), camera.mapWidth);
    Require(picture.SavePng(path), "cannot write %s", path.c_str());
    std::printf("%d models, %d draws, %zu triangles\n", counts.models, counts.meshes, counts.triangles);
    return 0;
}

// PICTURE.png [WIDTH [X Y]]
static int DrawMap(const std::string &place, const std::vector<std::string> &values, bool hasWays) {
    // Only a missing folder is written. One that exists is drawn as it stands, even if the
    // generator has changed since. This has to happen before the folder is read.
    if(!std::filesystem::exists(place))
        MakeCity().Write(place);
    const ReadFolder folder(place);
    Renderer renderer(folder);
    Camera camera;
    camera.mapWidth = values.size() > 1 ? Number(values[1]) : 1500;
    camera.pos = { 0, 0, 500 };
    // The first two values are the picture and the width, so the centre needs four in all. An X
    // without a Y is ignored, and the map stays centred on 0, 0.
    if(values.size() > 3)
        camera.pos.x = Number(values[2]), camera.pos.y = Number(values[3]);
    camera.width = 1600, camera.height = 1100;
    return SavePicture(renderer, camera, values[0], hasWays ? &folder : nullptr);
}

// X,Y,Z,HEADING[,PITCH[,HOUR]]
static int DrawView(const ReadFolder &folder, const std::string &view, const std::string &path) {
    const std::vector<std::string> values = SplitWords(view);
    // Four values are needed; pitch and hour may be missing. "10,20,2,90" looks level at noon.
    if(values.size() < 4)
        return Usage();
    Renderer renderer(folder);
    Camera camera;
    camera.pos = { Number(values[0]), Number(values[1]), Number(values[2]) };
    // A low Z is a height above the ground: 2 over ground at 8 puts the camera at 10. From 5 on, Z
    // is taken as given.
    if(camera.pos.z < 5)
        camera.pos.z += renderer.GroundUnder(camera.pos.x, camera.pos.y, 60);
    camera.heading = Number(values[3]);
    camera.pitch = values.size() > 4 ? Number(values[4]) : 0;
    camera.hour = values.size() > 5 ? Number(values[5]) : 12;
    return SavePicture(renderer, camera, path);
}

static int TellGround(const ReadFolder &folder, const std::vector<std::string> &values) {
    const Renderer renderer(folder);
    // Takes the values in pairs. A last X without its Y is left out, so five values give two
    // lines.
    for(size_t i = 0; i + 1 < values.size(); i += 2) {
        const float x = Number(values[i]), y = Number(values[i + 1]);
        std::printf("%.1f %.1f %.1f\n", double(x), double(y), double(renderer.GroundUnder(x, y, 60)));
    }
    return 0;
}

// Pictures and songs are large and soon gone. Giving their memory back and asking for it again would take a fifth of
// the time.
static void KeepMemory() {
    // Blocks of less than 32 MB come from the heap instead of a mapping of their own, which would
    // go back to the system as soon as they are freed.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    // The heap shrinks only when more than 1 GB is free at its top, and it grows by 64 MB more
    // than was asked for, so both happen seldom.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);
    // With one arena for all threads, what one task frees can be used by the next, whichever
    // thread that runs on.
    mallopt(M_ARENA_MAX, 1);
}

int main(int argc, char **argv) {
    // Comes before anything large is allocated, since the settings act on later requests.
    KeepMemory();
    if(argc < 2 || argv[1][0] == '-') // an option is no folder
        return Usage();
    const std::string folder = argv[1], option = argc > 2 ? argv[2] : "";
    // Everything behind the option. With a folder alone, argc is 2 and the range is empty;
    // starting at 3 regardless would begin behind its end.
    const std::vector<std::string> values(argv + std::min(argc, 3), argv + argc);
    if(option.empty() || option == "--full") {
        MakeCity(option == "--full").Write(folder);
        return 0;
    }
    // The exit status follows the shell: 0 when the folder is the same, 1 when it differs. The
    // checks below turn their results round in the same way.
    if(option == "--again")
        return MakeCity().IsSameAs(folder) ? 0 : 1;
    if(option == "--check")
        return CheckFolder(ReadFolder(folder)) == 0 ? 0 : 1;
    if(option == "--far")
        return CompareFarVersions(ReadFolder(folder), values.empty() ? "" : values[0]) == 0 ? 0 : 1;
    // From here on an option also has to come with a fitting number of values. If not, no branch
    // takes it and the usage is printed at the end.
    if(option == "--ground" && values.size() >= 2)
        return TellGround(ReadFolder(folder), values);
    if(option == "--view" && values.size() == 2)
        return DrawView(ReadFolder(folder), values[0], values[1]);
    if((option == "--map" || option == "--ways") && !values.empty())
        return DrawMap(folder, values, option == "--ways");
    if(option == "--blows" && values.size() == 1) {
        DrawBlowSheet(ReadFolder(folder), values[0]);
        return 0;
    }
    if(option == "--vehicles" && !values.empty()) {
        // The first value is the picture and the others are names. Without names the list is
        // empty.
        DrawVehicleSheet(ReadFolder(folder), values[0], { values.begin() + 1, values.end() });
        return 0;
    }
    return Usage();
}
