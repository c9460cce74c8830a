#pragma once

// Debug menu, "Water": a boat with a wake, the layers of near water one by one, heights in the log.
class CWaterScenes {
public:
    static void Init();
};
