#pragma once

// PELTO_TRACE=FILE writes one line for each frame: what the pad asked for, and how player, car and camera moved. The
// first line names the columns. It is how the feel of driving and walking is measured.
class CTrace {
public:
    static void Process(); // once a frame, when everything has moved
};
