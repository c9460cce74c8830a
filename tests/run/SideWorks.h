#pragma once

#include <ostream>
#include <string>

// What there is to do beside the story, each from its start to its reward by somebody who drives himself: he takes the
// vehicle that stands there, and nobody sets him down at a mark. Who is late or falls off his bike tries again, as a
// player would.
struct SideWork {
    const char *name;
    std::string vehicle; // how he gets what he needs for it; none for toys
    const char *begins;  // where its mark stands; null for a shift
    int mission;         // that of the mark
    const char *won;     // the texts that tell it
    const char *lost;
    int pace = 0;         // m/s; 0 for that of somebody who has time
    std::string way = ""; // before he follows the marks
    bool followsMarks = true;

    // Its mark only stands there once he has met Tib.
    std::string Play(bool hasMark) const {
        std::string start = "key CAPSLOCK 200\nwait 1500\n";
        if(begins)
            start = std::string("stand ") + begins + "\n" +
                    (hasMark ? "wait 1000\n" : "mission " + std::to_string(mission) + "\n") + "wait 3000\n";
        const std::string texts = std::string(won) + "/" + lost;
        return "pace " + std::to_string(pace) + "\nuntil " + won + " 12\n" + vehicle + start + "shot begun\n" + way +
               (followsMarks ? "travel " + texts + " 1800000\n" : "") + "shot end\nwait 9000\nrepeat\n";
    }
};
inline void PrintTo(const SideWork &work, std::ostream *out) { *out << work.name; }

// What stands there for him is there again once he has been away.
inline std::string Take(int model, const std::string &beside, const std::string &away = "600 60 10 0") {
    return "stand " + away + "\nwait 2000\nstand " + beside + "\ntake " + std::to_string(model) + " 90000\n";
}

// He stops at a corner, where three customers come; the tune plays on to the next one.
inline std::string SellAtCorners() {
    static const char *const corners[] = { "-172 103", "-100 103", "-20 103", "60 103",
                                           "132 60",   "132 -20",  "60 -30",  "-14 -25" };
    std::string play;
    for(const char *corner : corners)
        play += std::string("travel there 60000 ") + corner + " 12\npad 0 r1 1\nwait 1500\npad 0 r1 0\n" +
                (corner == corners[0] ? "pad 0 leftstick 1\nwait 60\npad 0 leftstick 0\n" : "") +
                "await JOBLEV/ICE9 70000\n" + (corner == corners[7] ? "" : "wait 3500\n");
    return play;
}

// Round the middle of the pitch, where there is room to be pushed aside, until it is over.
inline std::string RollInCircles() {
    std::string play;
    for(int lap = 0; lap < 10; lap++)
        for(const char *corner : { "588 -88", "562 -88", "562 -114", "588 -114" })
            play += std::string("travel ROLLS/DENT/OUTOF/DEAD 60000 ") + corner + " 10\n";
    return play;
}

inline const char SHIFT_ENDS[] = "JOBLATE/JOBOFF/DEAD/BUSTED", OTHERS_WIN[] = "SECOND/THIRD/WALKS/DEAD";

inline const SideWork sideWorks[] = {
    { "Taxi", Take(150, "374 107.5 10 0"), nullptr, 0, "TAXIALL", SHIFT_ENDS, 22 },
    { "Ambulance", Take(146, "232 -50 10 180"), nullptr, 0, "AMBU9", SHIFT_ENDS },
    { "FireEngine", Take(137, "-500 26 10 90"), nullptr, 0, "FIRE9", SHIFT_ENDS },
    { "Police", Take(156, "240 -20 10 0"), nullptr, 0, "COP9", SHIFT_ENDS, 28 },
    { "FishSuppers", Take(178, "-172 106 10 0"), nullptr, 0, "FISH9", SHIFT_ENDS },
    { "IceCream", Take(153, "-170 114 10 0"), nullptr, 0, "ICE9", SHIFT_ENDS, 0, SellAtCorners() },
    { "Cars", Take(141, "-81 98 10 180"), "214 98 9 270", 0, "WON", OTHERS_WIN, 28 },
    { "Scooters", Take(192, "-120 106 10 0"), "-125 102 9 270", 0, "WON", OTHERS_WIN, 20 },
    { "DirtBikes", Take(198, "-350 86 10 0"), "-350 84 9 103", 0, "WON", OTHERS_WIN, 17 },
    { "Boats", Take(182, "-150 130 8 0", "-150 25 12 0"), "-298 146 7 0", 0, "PAR", "SLOW/DEAD", 0,
      "travel there 60000 -310 300\ntravel there 60000 -230 305\n" // round the pier
      "travel there 60000 -150 200\ntravel there 60000 0 260\ntravel there 60000 150 300\n"
      "travel there 60000 240 250\ntravel there 60000 0 260\ntravel there 60000 -230 305\n"
      "travel there 60000 -310 300\n" },
    { "Helicopters", Take(199, "474 -304 16 90", "466 -392 16 0"), "466 -325 16 0", 0, "PAR", "SLOW/DEAD" },
    { "ToyCars", "", "341 -52 10 180", 16, "TOYWON", "TOYLATE/TOYBNG" },
    { "ToyHelicopters", "", "371 -52 10 180", 16, "TOYWON", "TOYLATE/TOYBNG" },
    { "BumperSunday", Take(140, "-74 98 10 180"), "566 -101 12 0", 1, "ROLLS", "DENT/OUTOF/DEAD", 0, RollInCircles(),
      false },
};
