#pragma once

// Debug menu, "Looks": something before the camera on which the switches of the page "Render" can be seen.
class CLookScenes {
public:
    static void Init(); // once
};
