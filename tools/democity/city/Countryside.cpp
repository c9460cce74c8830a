/*
 * Fills the blocks of the countryside: a village, allotments, a beach, a walk along the cliffs, a
 * pitch and a campsite. The builders find places along the streets or around a fixed middle,
 * mostly drop those outside the block's edge, and then add faces to pieces or put ready-made
 * things there by name. Heights come from the town's ground, which has to be known before. Where
 * positions are drawn at random, the seed holds the block's name, and every extra draw shifts the
 * ones that follow it.
 */
#include "art/Shape.h"
#include "base/Polygons.h"
#include "city/Frontage.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

// Free-standing cottages along the streets, each in a garden with a hedge.
void BuildVillage(Town &town, const Block &block) {
    Random random("village", Random::Hash(block.area->name));
    const std::string name = block.area->name;
    const int sheet = FindSheet("fac_village");
    const std::vector<Vec2> edge = EdgeOf(block);
    // Shared by all rows of the block, so that houses of two streets also keep their distance at a
    // corner.
    std::vector<Vec2> houses;
    int number = 0;
    for(const Frontage &row : FindFrontages(town.network, block, 5.5f)) {
        Piece &piece = town.NewPiece("v_" + name + "_" + std::to_string(number), "fac_village", block.area->district);
        // The number is raised only here, after the houses have used it, so both pieces of a row
        // carry the same one.
        Piece &garden = town.NewPiece("hedge_" + name + "_" + std::to_string(number++), "props", block.area->district);
        garden.drawDistance = 180;
        // The step is drawn even after a place was refused, so the search goes on along the row.
        for(float s = 11; s < row.Length() - 9; s += random.Between(17, 24)) {
            const Vec2 inwards = row.Direction(s).Left(), front = row.At(s);
            HouseForm form;
            form.sheet = sheet, form.wall = random.Below(3);
            form.storeys = 1 + random.Below(2), form.storeyHeight = 2.8f, form.bayWidth = 2.6f;
            form.roof = random.Chance(0.35f) ? ROOF_ACROSS : ROOF_ALONG;
            const float width = random.Between(8.5f, 12), depth = random.Between(7, 8.6f);
            // Half of the width that the roof spans: a house 8 m deep with its ridge along the
            // street gets a roof of 4 m, a slope of 45 degrees.
            form.roofRise = 0.5f * (form.roof == ROOF_ACROSS ? width : depth);
            form.dormers = form.storeys == 1 && random.Chance(0.7f), form.awnings = false;
            const Vec2 middle = front + inwards * (depth / 2);
            // 15 m between middles leaves room for the widest house, 12 m, and a gap of 3 m beside
            // it.
            const bool isFree =
                std::none_of(houses.begin(), houses.end(), [&](Vec2 h) { return (h - middle).Length() < 15; });
            // Tests the middle of the back wall, which reaches furthest into the block.
            if(!isFree || !IsInside(edge, middle + inwards * (depth / 2)))
                continue;
            houses.push_back(middle);
            AddFreeHouse(town, piece, middle, inwards * -1, width, depth, form, random);

            // The hedge leaves a gap before the door.
            const Vec2 along = row.Direction(s);
            // The pieces are 2.2 m long and stand 2.2 m apart, so they touch. The first covers 1.4
            // to 3.6 m on either side, which leaves 2.8 m open before the door.
            for(float side : { -1.0f, 1.0f })
                for(float t = 1.4f; t < 8; t += 2.2f) {
                    const Vec2 p = front - inwards * 4.7f + along * (side * (t + 1.1f));
                    Shape hedge;
                    // Half a metre goes into the ground, so that no gap shows on a slope.
                    hedge.Box(PROP_HEDGE, { -1.1f, -0.35f, -0.5f }, { 1.1f, 0.35f, random.Between(0.8f, 1.05f) });
                    const Matrix place = Matrix::Turned({ p, town.ground.At(p, 8) }, TurnOfX(along));
                    garden.mesh.Append(hedge.mesh, place);
                    Solid solid;
                    // A solid box has only a low and a high corner and cannot be turned with the
                    // street, so the hedge is made solid by faces: front, back and top.
                    const Vec3 a = place.Point({ -1.1f, -0.35f, 0 }), b = place.Point({ 1.1f, -0.35f, 0 }),
                               c = place.Point({ 1.1f, 0.35f, 0 });
                    // One height for all, although the drawn hedge varies from 0.8 to 1.05 m.
                    const Vec3 d = place.Point({ -1.1f, 0.35f, 0 }), up{ 0, 0, 0.95f };
                    solid.Quad(a, b, b + up, a + up, SURFACE_GRASS), solid.Quad(c, d, d + up, c + up, SURFACE_GRASS);
                    solid.Quad(a + up, b + up, c + up, d + up, SURFACE_GRASS);
                    garden.solid.Append(solid);
                }
            if(random.Chance(0.8f)) {
                static const char *const kinds[] = { "veg_treea3", "veg_birch2", "veg_lime3", "veg_bush2",
                                                     "veg_pine2" };
                // Behind the house: its middle is at most 4.3 m from the back wall, and the tree
                // stands at least 9 m away.
                town.PutTree(kinds[random.Below(5)],
                             middle + inwards * random.Between(9, 13) + along * random.Between(-5, 5), block);
            }
            if(random.Chance(0.35f))
                town.Put("parktable1", middle + inwards * 7.5f, random.Between(0, 3));
            if(random.Chance(0.5f))
                town.Put("wastebin", front - inwards * 1.5f + along * 6.2f, FacingStreet(inwards));
        }
    }
}

// What grows in a row: higher than the ground, so that one sees it from the path.
static void AddCrop(Shape &shape, const GroundIndex &ground, Vec2 from, Vec2 to, PropCell leaves, float height) {
    // A row is wider at the foot than on top. It must run along x, because at() moves its sides
    // along y.
    constexpr float HALF = 0.24f, TOP = 0.12f; // m; half its width, below and above
    const auto at = [&](Vec2 p, float aside, float up) { return Vec3{ p.x, p.y + aside, ground.At(p, 10) + up }; };
    for(float side : { -1.0f, 1.0f }) {
        // The ends change places on the second side, so that both sides face outwards.
        const Vec2 left = side < 0 ? from : to, right = side < 0 ? to : from;
        shape.Quad(leaves, at(left, side * HALF, 0), at(right, side * HALF, 0), at(right, side * TOP, height),
                   at(left, side * TOP, height));
    }
    shape.Quad(leaves, at(from, -TOP, height), at(to, -TOP, height), at(to, TOP, height), at(from, TOP, height));
}

// Beds of three rows each, where the ground's picture has them; some lie bare.
static void PlantBeds(Piece &piece, const GroundIndex &ground, Vec2 low, Vec2 high, Vec2 shed, Random &random) {
    constexpr float BED_WIDTH = 3, BED_LENGTH = 4, PATH = 0.3f, SHORTEST = 1; // m
    static const struct {
        PropCell leaves;
        float height;
    } crops[] = { { PROP_HEDGE, 1.1f },      { PROP_HEDGE, 0.35f },      { PROP_HEDGE, 0.5f },
                  { PROP_VEGETABLES, 0.3f }, { PROP_VEGETABLES, 0.45f }, { PROP_FLOWERS, 0.45f },
                  { PROP_FLOWERS, 0.6f },    { PROP_STRAW, 0.6f } };
    Shape shape;
    // Beds lie on a grid fixed to the map, not to the plot, to agree with the picture on the
    // ground. A plot that begins at x = -7 starts with the bed at -9, of which the part outside is
    // cut off below.
    for(float y = std::floor(low.y / BED_LENGTH) * BED_LENGTH; y < high.y; y += BED_LENGTH)
        for(float x = std::floor(low.x / BED_WIDTH) * BED_WIDTH; x < high.x; x += BED_WIDTH) {
            // Drawn before a bed can be skipped, like the chance below: each bed uses both draws,
            // so a skipped one does not change the next.
            const auto &crop = crops[random.Below(int(std::size(crops)))];
            const Vec2 middle{ x + BED_WIDTH / 2, y + BED_LENGTH / 2 };
            // A whole bed keeps 2.4 m of its 3 m. At the edge of the plot less may remain, and
            // below SHORTEST nothing is planted.
            const float from = std::max(x, low.x) + PATH, to = std::min(x + BED_WIDTH, high.x) - PATH;
            if(random.Chance(0.2f) || (middle - shed).Length() < 3.6f || to - from < SHORTEST)
                continue;
            // Rows at 1, 2 and 3 m of the 4 m; those too near the edge of the plot are left out.
            for(float row = y + 1; row < y + BED_LENGTH; row++)
                if(row > low.y + PATH && row < high.y - PATH)
                    AddCrop(shape, ground, { from, row }, { to, row }, crop.leaves, crop.height);
        }
    const SmallParts small(piece.mesh);
    piece.mesh.Append(shape.mesh);
}

static Shape MakeGardenShed(PropCell paint) {
    constexpr float LONG = 1.2f, DEEP = 0.9f, WALL = 2, RIDGE = 2.7f; // m; the first two are halves
    Shape shed;
    // The walls reach 0.7 m below the floor, as the shed stands level on sloping ground.
    shed.Box(paint, { -LONG, -DEEP, -0.7f }, { LONG, DEEP, WALL });
    // Door and window lie 3 cm before the wall, or they would flicker in it.
    shed.Quad(PROP_WHITE, { -0.7f, -DEEP - 0.03f, 0 }, { 0.1f, -DEEP - 0.03f, 0 }, { 0.1f, -DEEP - 0.03f, 1.8f },
              { -0.7f, -DEEP - 0.03f, 1.8f });
    shed.Quad(PROP_GLASS, { 0.4f, -DEEP - 0.03f, 1 }, { 1, -DEEP - 0.03f, 1 }, { 1, -DEEP - 0.03f, 1.6f },
              { 0.4f, -DEEP - 0.03f, 1.6f });
    const CellArea planks = PropArea(paint);
    for(float side : { -1.0f, 1.0f }) { // gables, and a roof that passes the walls
        // side turns the base around as well, so both gables face outwards.
        shed.mesh.Triangle("props", { side * LONG, side * -DEEP, WALL }, { side * LONG, side * DEEP, WALL },
                           { side * LONG, 0, RIDGE }, { planks.u0, planks.v1 }, { planks.u1, planks.v1 },
                           { planks.u1, planks.v0 });
        // The eaves lie lower than the walls because the roof runs on for 0.25 m. Over the wall
        // itself it is at about 2.04 m, just above its 2 m.
        const float end = side * -(LONG + 0.25f), eaves = side * (DEEP + 0.25f), low = WALL - 0.16f;
        shed.TwoSided(PROP_TIN_ROOF, { end, eaves, low }, { -end, eaves, low }, { -end, 0, RIDGE + 0.04f },
                      { end, 0, RIDGE + 0.04f });
    }
    shed.Turned(PROP_BLUE, { 1.6f, -0.4f, 0 }, { { 0.3f, -0.3f }, { 0.3f, 0.85f }, { 0, 0.8f } }, 8); // rain water
    return shed;
}

void BuildAllotments(Town &town, const Block &block) {
    Random random("plots", Random::Hash(block.area->name));
    // The plants have draws of their own, so a change to the beds leaves sheds, greenhouses and
    // trees where they are.
    Random crops("crops", Random::Hash(block.area->name));
    const std::vector<Vec2> edge = EdgeOf(block);
    const std::string name = block.area->name;
    Piece &beds = town.NewPiece("beds_" + name, "garden", block.area->district);
    Piece &sheds = town.NewPiece("huts_" + name, "props", block.area->district);
    // Six rows of five plots at most. Beds measure 13.6 by 11.5 m on a grid of 15 by 14, which
    // leaves paths of 1.4 and 2.5 m between them.
    for(float y = -36; y <= 36; y += 14)
        for(float x = -36; x <= 36; x += 15) {
            const Vec2 p = block.centre + Vec2{ x, y };
            if(!IsInside(edge, p, 8.5f))
                continue;
            // Beds that follow the slope.
            AddPath(town, beds, { p + Vec2{ -6.8f, 0 }, p + Vec2{ 6.8f, 0 } }, 11.5f, "beds", 12, SURFACE_GRASS);
            // The plants go into the piece of the sheds, since both use the picture of the props.
            // The last point keeps the corner of the shed or greenhouse free.
            PlantBeds(sheds, town.ground, p - Vec2{ 6.8f, 5.7f }, p + Vec2{ 6.8f, 5.7f }, p + Vec2{ 3.2f, 2.8f },
                      crops);
            const float z = town.ground.At(p + Vec2{ 4, 3 }, 10);
            if(random.Chance(0.25f)) {
                Works house(beds, { p + Vec2{ 2.5f, 2.5f }, z }, random.Below(2) ? 0 : PI / 2);
                house.Box("gardenwall", { -2, -1.3f, -0.6f }, { 2, 1.3f, 0.5f }, 3);
                house.Box("greenhouse", { -2, -1.3f, 0.5f }, { 2, 1.3f, 1.9f }, 3);
                house.Saddle("greenhouse", "greenhouse", { -2, -1.3f }, { 2, 1.3f }, 1.9f, 2.8f, false, 0.05f, 3,
                             NOT_FAR);
                // A plot has either a greenhouse or a shed; one with a greenhouse gets no tree
                // either.
                continue;
            }
            static const PropCell paints[] = { PROP_HULL_RED, PROP_HULL_BLUE, PROP_OLD_WOOD, PROP_HULL_WHITE };
            const Shape shed = MakeGardenShed(paints[random.Below(4)]);
            const Vec2 at = p + Vec2{ 4, 3 };
            const Matrix place = Matrix::Turned({ at, z }, float(random.Below(4)) * PI / 2);
            sheds.mesh.Append(shed.mesh, place);
            // The box does not turn with the shed, so it is a square: 1.1 m each way lies between
            // the shed's halves of 1.2 and 0.9 and serves for all four quarter turns.
            sheds.solid.boxes.push_back(
                { Vec3{ at, z } - Vec3{ 1.1f, 1.1f, 0.5f }, Vec3{ at, z } + Vec3{ 1.1f, 1.1f, 2.3f }, SURFACE_WOOD });
            if(random.Chance(0.3f))
                town.PutTree("veg_treea3", p + Vec2{ -5.5f, 5 }, block);
        }
}

void BuildBeach(Town &town, const Block &block) {
    Random random("beach", Random::Hash(block.area->name));
    const std::vector<Vec2> edge = EdgeOf(block);
    // Huts look at the sea from behind the promenade.
    for(const Frontage &row : FindFrontages(town.network, block, 3.5f)) {
        int number = random.Below(3);
        for(float s = 8; s < row.Length() - 8; s += 3.6f) {
            // Of nine places six get a hut and three stay free. The row begins at 8 m with place
            // 2, so four huts come before the first gap.
            if(int(s / 3.6f) % 9 >= 6) // gaps, to reach the water
                continue;
            const Vec2 out = row.Direction(s).Left();
            // Goes through the three kinds in turn; a gap does not use up a number.
            town.Put("beachhut" + std::to_string(1 + number++ % 3), row.At(s), FacingStreet(out * -1));
        }
    }
    // Grass holds the upper sand.
    for(const Frontage &row : FindFrontages(town.network, block, 9))
        for(float s = 4; s < row.Length() - 4; s += random.Between(1.6f, 4.5f)) {
            const Vec2 p = row.At(s) + row.Direction(s).Left() * random.Between(0, 9);
            // The same rule as for the huts keeps the gaps free of grass. Change both together, or
            // the ways to the water grow over.
            if(int(s / 3.6f) % 9 < 6 && IsInside(edge, p))
                town.Put(random.Chance(0.5f) ? "veg_reed1" : "veg_reed2", p, random.Between(0, 6));
        }
    std::vector<Vec2> taken;
    // Ends after 260 tries even if fewer than 34 places were found, as a small beach may not have
    // room for all.
    for(int i = 0; i < 260 && taken.size() < 34; i++) {
        const Vec2 p = block.centre + Vec2{ random.Between(-75, 75), random.Between(-45, 45) };
        if(!IsInside(edge, p, 3))
            continue;
        const float shore = town.ground.At(p, 0);
        const bool near = std::any_of(taken.begin(), taken.end(), [&](Vec2 q) { return (p - q).Length() < 5.5f; });
        // Low sand near the water stays empty, and so does all within 5.5 m of a thing already
        // there.
        if(near || shore < 6.6f)
            continue;
        taken.push_back(p);
        const float turn = random.Between(0, 6.2f);
        switch(random.Below(6)) {
        case 0:
            town.Put("lounge_wood_up", p, turn), town.Put("lounge_wood_up", p + Vec2{ 1.6f, 0.3f }, turn + 0.1f);
            break;
        case 1: town.Put("cafetable" + std::to_string(1 + random.Below(2)), p, turn); break;
        case 2: town.Put("beachtowel01", p, turn), town.Put("beachball", p + Vec2{ -0.4f, 1.4f }); break;
        case 3: town.Put("sandcastle1", p, turn); break;
        // Takes two of the six draws, so towels are the most frequent.
        default: town.Put("beachtowel0" + std::to_string(1 + random.Below(4)), p, turn); break;
        }
    }
}

// Follows the cliffs of the block 8 m inland, in the order of its sides, which keeps the land on
// the left. Empty if the block has no cliff or too little of it.
std::vector<Vec2> FindCoastWalk(const StreetNetwork &network, const Block &block) {
    constexpr float INLAND = 8;
    const std::vector<Vec2> edge = EdgeOf(block);
    std::vector<Vec2> way;
    for(Side side : block.sides) {
        const Street &street = network.StreetOf(side);
        if(street.kind != CLIFF)
            continue;
        for(size_t i = 0; i < street.stations.size(); i++) {
            const Station &s = street.stations[side.forward ? i : street.stations.size() - 1 - i];
            const Vec2 p = s.middle.Flat() + s.left * (side.forward ? INLAND : -INLAND);
            // In a bend the inner points crowd together; those within 4 m of the last one are
            // dropped, or the path would fold.
            if(IsInside(edge, p) && (way.empty() || (p - way.back()).Length() > 4))
                way.push_back(p);
        }
    }
    // Callers rely on this: a walk that is not empty has at least four points.
    return way.size() < 4 ? std::vector<Vec2>() : way;
}

// From an end of a walk to the street, or else on along the next meadow; the end itself where both are far.
static Vec2 FindWayOn(const StreetNetwork &network, const Block &block, Vec2 end) {
    constexpr float TO_STREET = 80, TO_NEXT = 30; // m
    // The street is preferred, even if another walk is nearer.
    if(const Vec2 pavement = NearestPavement(block, end); (pavement - end).Length() < TO_STREET)
        return pavement;
    Vec2 best = end; // some way into it: its own end is a bend
    // Takes the furthest point within TO_NEXT: of points at 12, 22 and 34 m it is the one at 22.
    // The two paths then overlap instead of just touching.
    for(const Block &other : network.blocks)
        if(other.area && other.area->use == USE_MEADOW && &other != &block)
            for(Vec2 p : FindCoastWalk(network, other))
                if(const float distance = (p - end).Length(); distance < TO_NEXT && distance > (best - end).Length())
                    best = p;
    return best;
}

void BuildCoastWalk(Town &town, const Block &block) {
    const std::vector<Vec2> way = FindCoastWalk(town.network, block);
    if(way.empty())
        return;
    std::vector<Vec2> path = way;
    // Both ends are searched from way, which stays unchanged: the benches below stand along the
    // walk itself, not along its links.
    path.insert(path.begin(), FindWayOn(town.network, block, way.front()));
    path.push_back(FindWayOn(town.network, block, way.back()));
    AddPath(town, town.LandOf(block), path, 2.2f, "gravel", 4);
    for(size_t i = 2; i + 2 < way.size(); i += 4) {
        const Vec2 out = (way[i + 1] - way[i]).Unit().Right(); // the land lies on the left
        // 2 m inland from the middle of a path 2.2 m wide, so the bench does not stand on it.
        town.Put("parkbench1", way[i] - out * 2, FacingStreet(out * -1));
        if(i % 2 == 0)
            town.Put("wastebin", way[i] - out * 1.8f + out.Left() * 2, 0);
    }
}

void BuildPitch(Town &town, const Block &block) {
    // A fixed place on the map: the block gives only the district, not the position.
    constexpr Vec2 middle = PITCH;
    constexpr float WIDE = PITCH_HALF.x, LONG = PITCH_HALF.y;
    Piece &lines = town.NewPiece("pitch", "street", block.area->district);
    lines.drawDistance = 200;
    // Draws a strip 12 cm wide in pieces of about 3 m, each corner 4 cm above the ground there, so
    // that it follows the slope. A line of 10 m gets three pieces, one shorter than 3 m still gets
    // one.
    const auto line = [&](Vec2 a, Vec2 b) {
        const Vec2 along = (b - a).Unit(), side = along.Left() * 0.06f;
        const int steps = std::max(1, int((b - a).Length() / 3));
        const auto at = [&](int i, float s) {
            const Vec2 p = middle + Mix(a, b, float(i) / float(steps)) + side * s;
            return Vec3(p, town.ground.At(p, 9) + 0.04f);
        };
        for(int i = 0; i < steps; i++)
            lines.mesh.Quad("street", at(i, -1), at(i + 1, -1), at(i + 1, 1), at(i, 1), { 0.003f, 0.3f },
                            { 0.004f, 0.2f });
    };
    const auto box = [&](Vec2 l, Vec2 h) {
        line(l, { h.x, l.y }), line({ h.x, l.y }, h), line(h, { l.x, h.y }), line({ l.x, h.y }, l);
    };
    box({ -WIDE, -LONG }, { WIDE, LONG }), line({ -WIDE, 0 }, { WIDE, 0 });
    for(float end : { -1.0f, 1.0f }) {
        box({ -7, std::min(end * LONG, end * (LONG - 7)) }, { 7, std::max(end * LONG, end * (LONG - 7)) });
        town.Put("goal1", middle + Vec2{ 0, end * (LONG + 0.3f) }, end < 0 ? PI : 0);
    }
    // A circle of 5 m radius from twelve chords, each 2.6 m long and so drawn in one piece.
    for(int i = 0; i < 12; i++)
        line(Vec2{ std::cos(float(i) * PI / 6), std::sin(float(i) * PI / 6) } * 5,
             Vec2{ std::cos(float(i + 1) * PI / 6), std::sin(float(i + 1) * PI / 6) } * 5);
    for(float y : { -12.0f, -4.0f, 4.0f, 12.0f })
        town.Put("parkbench1", middle + Vec2{ -WIDE - 3, y }, PI / 2);
}

void BuildCampsite(Town &town, const Block &block) {
    Random random("camp", Random::Hash(block.area->name));
    const std::vector<Vec2> edge = EdgeOf(block);
    const Vec2 middle = block.centre;
    // The lane comes from the pavement and runs between the two rows of tents.
    AddPath(town, town.LandOf(block),
            { NearestPavement(block, middle + Vec2{ -48, -6 }), middle + Vec2{ -20, 0 }, middle + Vec2{ 8, 4 },
              middle + Vec2{ 34, 0 } },
            4, "gravel", 4);
    // The step of 2 leaves out 0: one row on each side of the lane, with at most eight places
    // each.
    for(int row = -1; row <= 1; row += 2)
        for(float x = -34; x < 36; x += 9.5f) {
            // The sideways shift of 1 m is small against the 9.5 m between places, so neighbours
            // stay at least 7.5 m apart.
            const Vec2 p = middle + Vec2{ x + random.Between(-1, 1), 2 + float(row) * random.Between(9, 12) };
            if(!IsInside(edge, p, 6))
                continue;
            const bool caravan = random.Chance(0.3f);
            town.Put(caravan ? "caravan1" : "tent" + std::to_string(1 + random.Below(3)), p,
                     (row > 0 ? 0 : PI) + random.Between(-0.25f, 0.25f));
            // Minus row points to the lane, so table or chair stands 2 m nearer to it than the
            // tent.
            if(random.Chance(0.5f))
                town.Put(caravan ? "parktable1" : "lounge_wood_up", p + Vec2{ 3.6f, float(-row) * 2 },
                         random.Between(0, 6));
        }
    town.Put("bin1", middle + Vec2{ -40, 2 }), town.Put("bin1", middle + Vec2{ -39, 2 });
}

} // namespace democity
