#pragma once

// One entry of the debug menu: as many people and vehicles round the camera as the game can hold, to see what a full
// street costs.
class CCrowdScenes {
public:
    static void Init(); // once
};
