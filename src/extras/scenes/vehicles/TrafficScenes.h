#pragma once

// Small scenes of the debug menu, "Traffic|...": the services come, the road is shut, and why the streets are as empty
// or full as they are.
class CTrafficScenes {
public:
    static void Init(); // once
};
