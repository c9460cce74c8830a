/*
 * Keeps a fixed table of places with a heading and a second position each, and puts up a hospital
 * or police sign beside each of them.
 */
#include "city/Places.h"

namespace democity {

const std::vector<Comeback> &Comebacks() {
    // Static, as callers get a reference and the signs below take addresses in it.
    static const std::vector<Comeback> comebacks = {
        { true, { 232, -68 }, 90, { 224.2f, -68.4f }, 1 },    { true, { -434, 55 }, 20, { -440, 53.4f }, 16 },
        { true, { 388, 286 }, 180, { 386.7f, 280.4f }, 79 },  { false, { 232, 4 }, 90, { 222.1f, 3.9f }, 1 },
        { false, { -26, 64 }, 270, { -19.9f, 60.3f }, -178 }, { false, { 136, 112 }, 180, { 136, 105.3f }, 90 },
    };
    return comebacks;
}

// A board on two posts beside him, where the camera behind him does not see it.
void BuildComebackSigns(Town &town) {
    constexpr float HALF = 1.4f, LOW = 2.1f, HIGH = 2.5f;
    for(const Comeback &c : Comebacks()) {
        const float heading = c.heading * PI / 180;
        const Vec2 looks = Ahead(heading);
        const Vec2 foot = c.place - looks * 1.6f + looks.Right() * 4.6f;
        // The distance from the first entry gives the number: the first sign is comeback1.
        Piece &sign = town.NewPiece("comeback" + std::to_string(&c - &Comebacks()[0] + 1), "garage", 0);
        sign.drawDistance = 150;
        Works works(sign, { foot, town.ground.At(foot, 8) }, heading + PI); // its front looks where he does
        // The posts go 0.3 m into the ground and end 0.1 m above the board.
        for(float x : { -HALF, HALF })
            works.Box("garagefloor", { x - 0.06f, -0.06f, -0.3f }, { x + 0.06f, 0.06f, HIGH + 0.1f }, 2);
        const char *board = c.isHospital ? "hospitalsign" : "policesign";
        // The board hangs 1 cm before the posts, whose front is at -0.06, so the two do not
        // flicker.
        works.TwoSided(board, { -HALF, -0.07f, LOW }, { HALF, -0.07f, LOW }, { HALF, -0.07f, HIGH },
                       { -HALF, -0.07f, HIGH }, { 1, 1 });
    }
}

} // namespace democity
