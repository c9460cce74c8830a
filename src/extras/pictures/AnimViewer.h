#pragma once

// Shows one person or vehicle of the city at a time and plays its animations, in place of the game ("-animviewer").
//     Left, Right           the one before, the next one
//     Up, Down              his animations; the paint of a vehicle
//     Page up, Page down    the manners in which people move: "oldman", "player" ...
//     Space                 time stands still
//     Home                  the camera stands still; the mouse turns it, its wheel takes it nearer
class CAnimViewer {
public:
    static void Initialise();
    static void Update();
    static void Render();
    static void Shutdown();
};

void TheModelViewer(); // one frame
