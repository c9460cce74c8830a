#pragma once

#include "audio/Samples.h"
#include "audio/WaveFile.h"

#include <functional>
#include <map>
#include <string>

// All effects of the data folder, or the stand-ins when it has none. What is missing there is silent, and named once.
class cSampleBank {
public:
    cSampleBank(); // lists the files: main thread, from the root of the data

    // Reads them one after the other. Any thread may: it takes a while.
    void Read(const std::function<void(eSample, const cWave &)> &take) const;

private:
    std::map<std::string, std::string> m_files; // lower case to the whole path on disk
};
