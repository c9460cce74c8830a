#include "sounds/Sounds.h"

#include "base/Parallel.h"
#include "sounds/Effects.h"

namespace democity {

static const char README[] =
    "The sounds of the city. Put files of your own in their place, or beside them:\n"
    "\n"
    "sfx/NAME.wav, sfx/NAME_2.wav ... up to _6   effects; takes are played in turn. 16 bits, one channel\n"
    "\n"
    "What is not there is silent.\n";

static void AddEffects(DataFolder &data) {
    struct File {
        eSample sample;
        int take;
        Bytes bytes;
    };
    std::vector<File> files;
    for(int i = 0; i < NUM_SAMPLES; i++)
        for(int take = 0; take < NumTakes(eSample(i)); take++)
            files.push_back({ eSample(i), take, {} });
    InParallel(files.size(), [&files](size_t i) {
        File &file = files[i];
        file.bytes = WriteWave(MakeEffect(file.sample, file.take), sampleInfo[file.sample].kind == SampleInfo::LOOP);
    });
    for(File &file : files)
        data.AddFile("audio/sfx/" + GetSampleFile(file.sample, file.take), std::move(file.bytes));
}

void AddSounds(DataFolder &data) {
    data.AddText("audio/README.txt", README);
    AddEffects(data);
}

} // namespace democity
