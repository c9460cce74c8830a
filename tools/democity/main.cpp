// Makes the data files of a small city: see README.md beside this file.
#include "anims/Anims.h"
#include "art/EffectTextures.h"
#include "art/Splash.h"
#include "city/StarterBlock.h"
#include "formats/Problem.h"
#include "people/People.h"
#include "tables/Tables.h"
#include "tables/TimeCycle.h"

#include <cstdio>

using namespace democity;

static void AddSharedDictionaries(DataFolder &data) {
    data.AddFile("models/particle.txd", WriteTextureDictionary(MakeParticleTextures()));
    data.AddFile("models/generic.txd", WriteTextureDictionary(MakeGenericTextures()));
}

static DataFolder MakeCity() {
    DataFolder data;
    AddSurfaceTable(data);
    data.AddText("DATA/TIMECYC.DAT", WriteTimeCycle());
    data.AddText("DATA/WATER.DAT", "6.0 -2448.0 -2048.0 1648.0 2048.0\n* ;end of file\n");
    data.AddText("DATA/OBJECT.DAT", "*\n");
    AddSharedDictionaries(data);
    AddSplashScreens(data);
    AddAnimations(data);
    AddPeople(data);
    MapWriter map(data, 300);
    AddStarterBlock(map);
    map.Finish();
    data.Finish();
    return data;
}

int main(int argc, char **argv) {
    if(argc != 2) {
        std::fputs("usage: democity FOLDER\n", stderr);
        return 2;
    }
    MakeCity().Write(argv[1]);
    return 0;
}
