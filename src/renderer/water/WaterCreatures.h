#pragma once

// What swims and leaps. CWaterLevel draws it; fish go by the clock alone, dolphins keep their way for as long as they
// stay.
class CWaterCreatures {
public:
    static void RemoveAll(); // others come by where the camera looks then
};
