#pragma once

#include "audio/Samples.h"
#include "audio/WaveFile.h"

#include <vector>

// All effects of the data folder, or the stand-ins when it has none, in memory. What is missing there is silent, and
// named once.
class cSampleBank {
public:
    void Load(); // main thread, from the root of the data
    const std::vector<cWave> &GetTakes(eSample sample) const { return m_takes[sample]; }

private:
    std::vector<cWave> m_takes[NUM_SAMPLES];
};
