#include "base/Polygons.h"
#include "city/Places.h"

namespace democity {

// What the game does in one goes by its number.
enum GarageType {
    GARAGE_DROP_OFF = 1,
    GARAGE_BOMBS_TIMED,
    GARAGE_BOMBS_IGNITION,
    GARAGE_BOMBS_REMOTE,
    GARAGE_RESPRAY,
    GARAGE_EXPORT_A = 8,
    GARAGE_EXPORT_B,
    GARAGE_EXPORT_C,
    GARAGE_CLOSES_WHEN_EMPTY,
    GARAGE_PRESS = 13,
    GARAGE_DELIVERY,
    GARAGE_OPENS_ONLY,
    GARAGE_HIDEOUT_1,
    GARAGE_HIDEOUT_2,
    GARAGE_HIDEOUT_3,
    GARAGE_SCRIPT_DOOR,
    GARAGE_CAR_OUTSIDE,
    GARAGE_DELIVERY_KEPT,
    GARAGE_EXPORT_D,
    GARAGE_SHUTS_ON_CAR,
    GARAGE_HIDEOUT_4
};

static constexpr float HALF = 4, DEPTH = 9, THICK = 0.3f; // of a hall, m
static constexpr float SOUTH = 0, NORTH = PI, WEST = -PI / 2, EAST = PI / 2;
static const char *const SHOP_DOOR = "dk_paynspraydoor", *const OWN_DOOR = "svegrgedoor";

// Sign: null for none. Front: the middle of the wall with the door, and where that looks.
static const struct GarageSite {
    const char *name, *sign, *door;
    GarageType type;
    Vec2 front;
    float heading;
} sites[] = {
    { "spray", "spraysign", SHOP_DOOR, GARAGE_RESPRAY, { 500, 117 }, SOUTH },
    { "salvage", "salvagesign", SHOP_DOOR, GARAGE_DROP_OFF, { 313, 113 }, SOUTH },
    { "bombs_timed", "fusesign", SHOP_DOOR, GARAGE_BOMBS_TIMED, { 217, 113 }, SOUTH },
    { "bombs_ignition", "keysign", SHOP_DOOR, GARAGE_BOMBS_IGNITION, { 229, 113 }, SOUTH },
    { "bombs_remote", "buttonsign", SHOP_DOOR, GARAGE_BOMBS_REMOTE, { 409, 113 }, SOUTH },
    { "export_a", "exportsign", SHOP_DOOR, GARAGE_EXPORT_A, { 558.5f, 103.5f }, NORTH },
    { "export_b", "exportsign", SHOP_DOOR, GARAGE_EXPORT_B, { 567.5f, 103.5f }, NORTH },
    { "export_c", "exportsign", SHOP_DOOR, GARAGE_EXPORT_C, { 576.5f, 103.5f }, NORTH },
    { "export_d", "exportsign", SHOP_DOOR, GARAGE_EXPORT_D, { 585.5f, 103.5f }, NORTH },
    { "press", "presssign", SHOP_DOOR, GARAGE_PRESS, { 567, 74 }, NORTH },
    { "patrol", "patrolsign", SHOP_DOOR, GARAGE_CLOSES_WHEN_EMPTY, { -544.5f, -55 }, WEST },
    { "cabs", "cabsign", SHOP_DOOR, GARAGE_DELIVERY, { 372, 125 }, NORTH },
    { "hangar", "freightsign", SHOP_DOOR, GARAGE_OPENS_ONLY, { 148, -248 }, NORTH },
    { "cape", nullptr, OWN_DOOR, GARAGE_HIDEOUT_1, { 579, 46 }, WEST },
    { "loft", nullptr, OWN_DOOR, GARAGE_HIDEOUT_2, { -257, 114 }, SOUTH },
    { "south", nullptr, OWN_DOOR, GARAGE_HIDEOUT_3, { -283, -298 }, EAST },
    { "island", nullptr, OWN_DOOR, GARAGE_HIDEOUT_4, { 392, 364 }, SOUTH },
    { "foghorn", "hornsign", SHOP_DOOR, GARAGE_SCRIPT_DOOR, { -228, 111 }, SOUTH },
    { "fire", "firesign", SHOP_DOOR, GARAGE_CAR_OUTSIDE, { -527.5f, 10 }, WEST },
    { "boathouse", "boatsign", SHOP_DOOR, GARAGE_DELIVERY_KEPT, { -568, -68 }, EAST },
    { "depot", "freightsign", SHOP_DOOR, GARAGE_SHUTS_ON_CAR, { 149, -228 }, SOUTH },
};

bool IsBeforeGarage(Vec2 place) {
    const float WAY_IN = 10, MARGIN = 1.5f; // m
    for(const GarageSite &site : sites) {
        const Vec2 away = place - site.front, inwards = Ahead(site.heading);
        const float deep = Dot(away, inwards), aside = std::abs(Cross(away, inwards));
        if(deep > -WAY_IN && deep < DEPTH + MARGIN && aside < HALF + MARGIN)
            return true;
    }
    return false;
}

// Its floor lies on the highest ground below it, and a slope leads up to the door.
static void AddGarage(Town &town, const GarageSite &site) {
    constexpr float WALL = 4.4f, GATE = 2.6f, HEAD = 3.5f, SLOPE = 3;
    const bool isPress = site.type == GARAGE_PRESS; // open above, so that its jaw shows
    const float side = isPress ? 2.4f : WALL;
    Works level(town.pieces.back(), { site.front, 0 }, site.heading);
    float floor = -100;
    for(float x = -HALF; x <= HALF; x += HALF / 2)
        for(float y = 0; y <= DEPTH; y += DEPTH / 4)
            floor = std::max(floor, town.ground.At(level.At(Vec2{ x, y }), 8));
    int district = 0;
    for(const Block &block : town.network.blocks)
        if(block.area && IsInside(EdgeOf(block), site.front))
            district = block.area->district;
    Piece &hall = town.NewPiece("garage" + std::to_string(town.garages.size() + 1), "garage", district);
    Works works(hall, { site.front, floor + 0.05f }, site.heading);
    const auto wall = [&](Vec3 low, Vec3 high) { works.Box("garagebrick", low, high, 3, FAR_LIKE_NEAR); };
    wall({ -HALF, 0, -1 }, { -GATE, THICK, WALL }), wall({ GATE, 0, -1 }, { HALF, THICK, WALL });
    wall({ -GATE, 0, HEAD }, { GATE, THICK, WALL });
    wall({ -HALF, THICK, -1 }, { -HALF + THICK, DEPTH, side }),
        wall({ HALF - THICK, THICK, -1 }, { HALF, DEPTH, side });
    wall({ -HALF + THICK, DEPTH - THICK, -1 }, { HALF - THICK, DEPTH, side });
    if(isPress)
        town.furniture.push_back({ site.door, works.At(Vec3{ 0, DEPTH - 3, 1.755f }), site.heading + PI / 2 });
    else {
        works.Box("garagefloor", { -HALF - 0.2f, -0.2f, WALL }, { HALF + 0.2f, DEPTH + 0.2f, WALL + 0.3f }, 4,
                  FAR_LIKE_NEAR);
        town.roofed.push_back(works.Roofed({ -HALF, 0, -1 }, { HALF, DEPTH, WALL }));
    }
    works.Quad("garagefloor", { -HALF, 0, 0.02f }, { HALF, 0, 0.02f }, { HALF, DEPTH, 0.02f }, { -HALF, DEPTH, 0.02f },
               { 2, 2 }, NOT_FAR, true);
    const auto foot = [&](float x) {
        const float ground = town.ground.At(works.At(Vec2{ x, -SLOPE }), floor);
        return Vec3{ x, -SLOPE, ground - floor - 0.07f };
    };
    works.Quad("garagefloor", foot(-GATE), foot(GATE), { GATE, 0, 0.02f }, { -GATE, 0, 0.02f }, { 1.3f, 0.8f }, NOT_FAR,
               true);
    if(site.sign)
        works.Picture(site.sign, { -GATE, HEAD + 0.1f }, { GATE, WALL - 0.05f }, -0.03f);
    town.furniture.push_back({ site.door, works.At(Vec3{ 0, THICK + 0.1f, 1.755f }), site.heading + PI / 2 });
    constexpr float BEHIND_DOOR = THICK + 0.18f;
    const auto corner = [&](float x, float y) { return works.At(Vec2{ x, y }); };
    constexpr float SIDE = HALF - 0.5f * THICK, BACK = DEPTH - 0.5f * THICK; // into the walls: noses touch them
    town.garages.push_back({ site.name, Vec3(corner(-SIDE, BEHIND_DOOR), floor - 0.25f), corner(SIDE, BEHIND_DOOR),
                             corner(-SIDE, BACK), floor + WALL - 0.15f, site.type, !isPress });
}

void BuildGarages(Town &town) {
    for(const GarageSite &site : sites)
        AddGarage(town, site);
}

} // namespace democity
