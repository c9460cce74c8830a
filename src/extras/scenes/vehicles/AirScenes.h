#pragma once

// Debug menu, "Air and cranes": a camera that goes with what flies, hits, a crane at work.
class CAirScenes {
public:
    static void Init();
    static void Process(); // once a frame
};
