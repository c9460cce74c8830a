#pragma once

// PELTO_TRACE=FILE writes one line for each frame: what the pad asked for, how player, car and camera moved, and a sum
// of everything that moves. The first line names the columns. It is how the feel of driving and walking is measured,
// and how the first frame is found in which two runs differ.
//
// With PELTO_TRACE_LOST=1 there is a picture of each moment in which the camera has lost the player for a third of a
// second: off the picture, hidden, or too near. The column `lost` tells how long that lasts.
//
// PELTO_TRACE_TRAFFIC=FILE writes one line for each vehicle of the traffic, four times a second: where it is, how fast,
// what its driver does and wants, whether the ground there is loaded, and how far it is beside the nearest street's
// middle and above it.
//
// PELTO_TRACE_TEXTS=FILE writes each text that he is told, with the time, where he was, his health and stars, how many
// marks the radar had, and whether he was on a mission and without control.
class CTrace {
public:
    static void Process(); // once a frame, when everything has moved
};
