#pragma once

// Small scenes of the debug menu, "Places|...": what missions do with garages and phones.
class CPlaceScenes {
public:
    static void Init(); // once
};
