/*
 * Fills the data folder with the city's sounds: a README, effects, lectures at the police station,
 * dialogue, music and the jingle of a finished mission. Effects and lectures are made in parallel,
 * each job writing only to its own slot of a list that has its full size beforehand. They are
 * added to the folder afterwards, one by one, so its order does not depend on which job is done
 * first.
 */
#include "sounds/Sounds.h"

#include "audio/SampleFiles.h"
#include "base/Format.h"
#include "base/Parallel.h"
#include "sounds/Dialogue.h"
#include "sounds/Effects.h"
#include "sounds/Radio.h"
#include "sounds/Voices.h"

namespace democity {

static const char README[] =
    "The sounds of the city. Put files of your own in their place, or beside them:\n"
    "\n"
    "sfx/NAME.wav, sfx/NAME_2.wav ... up to _20  effects; takes are played in turn. 16 bits, one channel\n"
    "voice/WHO_MOOD.wav ...                      what people say in the street; the same rules\n"
    "radio0 to radio8, .mp3 or .wav              the stations; they go round and round\n"
    "menu, .mp3 or .wav                          before a game begins\n"
    "NAME and trackNNN, .mp3 or .wav             lines of missions by name, music of cutscenes by number\n"
    "bust_01 to bust_28, .mp3 or .wav            what whoever was arrested is told, one after the other\n"
    "\n"
    "Your own music for the tenth station goes into the folder \"music\" beside your saved games.\n"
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
        const SampleInfo::Kind kind = sampleInfo[file.sample].kind;
        // Levelled sounds are also held to an average loudness, not just to a highest peak.
        const bool isLevelled =
            kind == SampleInfo::LOOP || kind == SampleInfo::SPEECH; // nobody speaks louder by chance
        file.bytes = WriteWave(MakeEffect(file.sample, file.take), isLevelled);
    });
    for(File &file : files)
        data.AddFile(std::string("audio/") + GetSampleFolder(file.sample) + "/" + GetSampleFile(file.sample, file.take),
                     std::move(file.bytes));
}

// At the police station.
static void AddLectures(DataFolder &data) {
    // Added to the line's number to make the third argument of Speak, from 200 to 227.
    const int FIRST_LINE = 200; // nobody in the street says the same
    std::vector<Bytes> lectures(28);
    InParallel(lectures.size(), [&lectures](size_t i) {
        const int line = int(i);
        // Every fourth line is angry, beginning with bust_04.
        const eMood mood = line % 4 == 3 ? MOOD_ANGER : MOOD_CALM;
        // The last argument runs from 9 to 16. As 5 and 8 have no common divisor, eight lines in a
        // row all get different ones: 9, 14, 11, 16 and so on.
        lectures[i] = WriteWave(Speak(SPEAKER_POLICE, mood, uint64_t(FIRST_LINE + line), 9 + line * 5 % 8), false);
    });
    // Files count from 1, the list from 0.
    for(size_t i = 0; i < lectures.size(); i++)
        data.AddFile(Format("audio/bust_%02zu.wav", i + 1), std::move(lectures[i]));
}

void AddSounds(DataFolder &data) {
    data.AddText("audio/README.txt", README);
    AddEffects(data);
    AddLectures(data);
    AddDialogue(data);
    AddMusic(data);
    data.AddFile("audio/track101.wav", WriteWave(MakeEffect(SAMPLE_JINGLE_WON, 0), true)); // a mission is over
}

} // namespace democity
