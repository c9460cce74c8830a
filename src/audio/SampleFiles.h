#pragma once

#include "audio/Samples.h"

#include <string>

// Where the sound effects lie in the data folder.

inline const char *GetSampleFolder(eSample sample) {
    return sampleInfo[sample].kind == SampleInfo::SPEECH ? "voice" : "sfx";
}

// Without the folder: take 0 is "step_hard.wav", take 1 "step_hard_2.wav".
inline std::string GetSampleFile(eSample sample, int take) {
    std::string name = sampleInfo[sample].name;
    for(char &c : name)
        if(c >= 'A' && c <= 'Z')
            c = static_cast<char>(c + ('a' - 'A'));
    return name + (take == 0 ? "" : "_" + std::to_string(take + 1)) + ".wav";
}
