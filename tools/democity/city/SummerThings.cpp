/*
 * Builds the models of market, beach and campsite things and enters them in the catalogue. They
 * take the same path: a Shape collects its parts in the model's own coordinates, a Solid holds
 * what one bumps into, and Add stores both under a name. The Solid is derived from the mesh by
 * BoxSolid, put together by hand, or left empty where nothing shall stop anybody. BoxSolid takes
 * the mesh as it stands, so the parts have to be in the shape before it is called. Where a thing
 * has a front, it looks along -y.
 */
#include "city/Catalogue.h"

namespace democity {

void Catalogue::AddMarket() {
    const PropCell cloths[] = { PROP_RED_STRIPES, PROP_BLUE_STRIPES, PROP_CANVAS };
    const PropCell goods[] = { PROP_VEGETABLES, PROP_FISH, PROP_FLOWERS };
    // One index picks cloth, goods and number together: look 1 gives blue stripes, fish and
    // "marketstall2". Both tables need an entry for each pass.
    for(int look = 0; look < 3; look++) {
        Shape stall;
        stall.Box(PROP_PALE_WOOD, { -1.5f, -0.9f, 0 }, { 1.5f, -0.1f, 0.8f });
        // Boxes lean towards the customer.
        stall.Quad(goods[look], { -1.45f, -0.95f, 0.82f }, { 1.45f, -0.95f, 0.82f }, { 1.45f, -0.1f, 1.08f },
                   { -1.45f, -0.1f, 1.08f });
        // Closes the back of the display: the goods rise to 1.08 at y -0.1, and this board's top
        // at 1.1 just hides their edge.
        stall.Box(PROP_PALE_WOOD, { -1.5f, -0.12f, 0.8f }, { 1.5f, -0.06f, 1.1f });
        for(float x : { -1.5f, 1.5f })
            for(float y : { -1.1f, 0.9f })
                stall.Box(PROP_WHITE, { x - 0.03f, y - 0.03f, 0 }, { x + 0.03f, y + 0.03f, 2.12f });
        for(float side : { -1.0f, 1.0f }) { // falls to both sides, so that one sees it from everywhere
            constexpr float RIDGE = -0.15f, EDGE = 2.05f;
            // x changes its sign with the side, so that the corners of both slopes run the same
            // way round and both face upwards. Side -1 puts the eave at y -1.4, side 1 at y 1.1.
            const float x = -1.75f * side, y = RIDGE + 1.25f * side;
            stall.TwoSided(cloths[look], { -x, y, EDGE }, { x, y, EDGE }, { x, RIDGE, 2.75f }, { -x, RIDGE, 2.75f });
            stall.TwoSided(cloths[look], { -x, y, EDGE - 0.23f }, { x, y, EDGE - 0.23f }, { x, y, EDGE },
                           { -x, y, EDGE });
        }
        stall.Box(PROP_CRATE, { 0.7f, 0.2f, 0 }, { 1.3f, 0.7f, 0.4f });
        FurnitureModel &open =
            Add("marketstall" + std::to_string(look + 1), 150, stall, BoxSolid(stall.mesh, SURFACE_WOOD));
        open.effects.push_back({ ModelEffect::STALL, { 0, -1.9f, 0.5f } });
    }
    // Water runs from the upper basin of the fountain into the lower one.
    Shape water;
    // Gathered here first, because the model they belong to exists only after Add.
    std::vector<ModelEffect> splashes;
    for(int i = 0; i < 8; i++) {
        const float turn = float(i) * PI / 4;
        const Vec2 out{ std::cos(turn), std::sin(turn) };
        constexpr float RIM = 1.42f, TOP = 2.66f, SURFACE = 0.66f, REACH = 0.75f;
        constexpr int PARTS = 5;
        // The way of falling water: outwards evenly, downwards with the square of t. Part 0 is at
        // radius 1.42 and height 2.66, part 2 at 1.72 and 2.34, and part 5 meets the lower basin
        // at 2.17 and 0.66.
        const auto at = [&](int part) {
            const float t = float(part) / PARTS;
            return Vec3{ out * (RIM + REACH * t), TOP - (TOP - SURFACE) * t * t };
        };
        // A jet thins as it falls, from 0.07 to 0.038 in the fifth part. With ten parts the last
        // width would be negative.
        for(int part = 0; part < PARTS; part++)
            water.Bar(PROP_GLASS, at(part), at(part + 1), 0.07f - 0.008f * float(part));
        splashes.push_back({ ModelEffect::SPLASH, at(PARTS) });
    }
    Add("fountainwater1", 100, water, {}).effects = splashes;
    // Clothes on a rail under a small roof. It ends before whoever tries them on: he wants to see himself.
    Shape rail;
    // Only the four posts are solid, so one can step in among the clothes.
    Solid posts;
    for(float x : { -1.5f, 1.5f }) // where the next roof has its own
        for(float y : { 0.35f, 0.9f }) {
            // The roof rises towards +y. It is about 2.41 high over the front posts and 2.56 over
            // the rear ones, so both pairs end just beneath it.
            rail.Box(PROP_WHITE, { x - 0.03f, y - 0.03f, 0 }, { x + 0.03f, y + 0.03f, y < 0.5f ? 2.4f : 2.55f });
            posts.Append(Post(x, y, 0.05f, 2.3f));
        }
    rail.TwoSided(PROP_BLUE_STRIPES, { -1.53f, 0.15f, 2.35f }, { 1.53f, 0.15f, 2.35f }, { 1.53f, 1.05f, 2.6f },
                  { -1.53f, 1.05f, 2.6f });
    rail.Bar(PROP_PALE_STEEL, { -1.52f, 0.9f, 1.75f }, { 1.52f, 0.9f, 1.75f }, 0.04f);
    const PropCell garments[] = { PROP_HULL_BLUE, PROP_TOWEL_B, PROP_CANVAS,    PROP_TOWEL_D, PROP_BLACK,
                                  PROP_RED,       PROP_TOWEL_A, PROP_TURQUOISE, PROP_WHITE,   PROP_TOWEL_C };
    for(int i = 0; i < 10; i++) { // seen from the side, as they hang: shoulders, and coats longer than shirts
        // Garments 0, 3, 6 and 9 are the coats and reach down to 0.6, the others to 1.0. The last
        // one hangs at x 1.225, clear of the posts at 1.5.
        const float x = -1.25f + float(i) * 0.275f, hem = i % 3 ? 1.0f : 0.6f;
        rail.Bar(garments[i], { x, 0.62f, 1.62f }, { x, 1.18f, 1.62f }, 0.09f);
        rail.Box(garments[i], { x - 0.06f, 0.68f, hem }, { x + 0.06f, 1.12f, 1.62f });
    }
    Add("clothesrail1", 150, rail, posts);

    // What shops put before their doors.
    static const PropCell wares[][6] = {
        { PROP_TOWEL_A, PROP_TOWEL_C, PROP_HULL_BLUE, PROP_TOWEL_B, PROP_CANVAS, PROP_TOWEL_D },
        { PROP_RED, PROP_TURQUOISE, PROP_YELLOW, PROP_WHITE, PROP_ORANGE, PROP_BLUE },
    };
    for(int look = 0; look < 2; look++) {
        Shape table;
        table.Box(PROP_PALE_WOOD, { -1.1f, -0.42f, 0.74f }, { 1.1f, 0.42f, 0.8f });
        table.Box(PROP_PALE_WOOD, { -1.0f, -0.36f, 0.2f }, { 1.0f, 0.36f, 0.25f });
        for(float x : { -1.02f, 1.02f })
            for(float y : { -0.34f, 0.34f })
                table.Box(PROP_WOOD, { x - 0.04f, y - 0.04f, 0 }, { x + 0.04f, y + 0.04f, 0.74f });
        for(int i = 0; i < 12; i++) { // in piles of folded cloth, or boxes of all sizes
            const float x = -0.87f + 0.35f * float(i % 6), y = i < 6 ? -0.19f : 0.19f;
            // The term i / 6 shifts the second row, so that two heaps behind each other never have
            // the same height: i = 0 gives the factor 1, i = 6 gives 31 % 3 + 1 = 2.
            const float high = (look ? 0.16f : 0.07f) * float(1 + (i * 5 + i / 6) % 3), wide = look ? 0.1f : 0.14f;
            // 5 and 6 have no common divisor, so each row shows all six wares, in the order 0, 5,
            // 4, 3, 2, 1.
            table.Box(wares[look][size_t(i * 5 % 6)], { x - wide, y - 0.14f, 0.8f },
                      { x + wide, y + 0.14f, 0.8f + high });
        }
        for(int i = 0; i < 4; i++)
            table.Box(PROP_CRATE, { -0.9f + 0.48f * float(i), -0.28f, 0.25f },
                      { -0.52f + 0.48f * float(i), 0.28f, 0.52f });
        Add(look ? "showtable2" : "showtable1", 90, table, BoxSolid(table.mesh, SURFACE_WOOD), { 90, 120, 30 });
    }

    // Little flags on a line from house to house.
    Shape bunting;
    constexpr int FLAGS = 22;
    constexpr float SPAN = 15;
    // A parabola serves as the hanging rope. Its lowest point is the model's origin, and the ends
    // at x -7.5 and 7.5 are 0.9 higher, so the height at which it is placed is that of the middle.
    const auto rope = [](float t) { return Vec3{ SPAN * (t - 0.5f), 0, 4 * 0.9f * (t - 0.5f) * (t - 0.5f) }; };
    for(int i = 0; i < FLAGS; i++) {
        const Vec3 a = rope(float(i) / FLAGS), b = rope(float(i + 1) / FLAGS);
        bunting.Bar(PROP_WHITE, a, b, 0.02f);
        const PropCell colours[] = { PROP_RED, PROP_WHITE, PROP_BLUE, PROP_YELLOW };
        const CellArea area = PropArea(colours[i % 4]);
        // A flag takes the part from 12 to 88 percent of its piece of rope, which leaves a gap to
        // the next one.
        const Vec3 p = Mix(a, b, 0.12f), q = Mix(a, b, 0.88f), tip = Mix(a, b, 0.5f) - Vec3{ 0, 0.06f, 0.5f };
        bunting.mesh.Triangle("props", p, tip, q, { area.u0, area.v0 }, { area.u1, area.v1 }, { area.u1, area.v0 });
        // The same triangle in the opposite order, each corner with its own place in the picture,
        // so that the flag has a front on both sides.
        bunting.mesh.Triangle("props", q, tip, p, { area.u1, area.v0 }, { area.u1, area.v1 }, { area.u0, area.v0 });
    }
    Add("bunting1", 120, bunting, {});
    Shape pole;
    // Pairs of radius and height from the bottom up: the pole narrows to 0.05, widens into a knob
    // and closes at radius 0.
    pole.Turned(PROP_WHITE, {}, { { 0.09f, 0 }, { 0.05f, 8 }, { 0.1f, 8.05f }, { 0, 8.2f } }, 8);
    pole.TwoSided(PROP_RED_STRIPES, { 0.06f, 0, 6.9f }, { 1.5f, 0.15f, 7.0f }, { 1.5f, 0.15f, 7.8f },
                  { 0.06f, 0, 7.9f });
    Add("flagpole1", 160, pole, Post(0, 0, 0.08f, 8), FIXED);

    Shape planter;
    planter.Box(PROP_STONE, { -0.8f, -0.4f, 0 }, { 0.8f, 0.4f, 0.5f });
    // Flowers stand highest in the middle, some above the others.
    constexpr int ACROSS = 6, DEEP = 3;
    // A grid point of the flower bed. The rim at 0.48 lies below the stone's top at 0.5, so no gap
    // shows there. Inner points have four heights from 0.7 to 0.78: (1, 1) gives 0.7, and (2, 1)
    // gives 13 % 4 = 1 and thus about 0.727.
    const auto bloom = [](int i, int k) {
        const bool isRim = i == 0 || i == ACROSS || k == 0 || k == DEEP;
        return Vec3{ -0.76f + 1.52f * float(i) / ACROSS, -0.36f + 0.72f * float(k) / DEEP,
                     isRim ? 0.48f : 0.7f + 0.08f * float((i * 5 + k * 3) % 4) / 3 };
    };
    const CellArea bed = PropArea(PROP_FLOWERS);
    // Cuts one picture of flowers by the same grid, so that it runs on from cell to cell without a
    // seam.
    const auto cut = [&bed](int i, int k) {
        return Vec2{ Mix(bed.u0, bed.u1, float(i) / ACROSS), Mix(bed.v0, bed.v1, float(k) / DEEP) };
    };
    for(int i = 0; i < ACROSS; i++)
        for(int k = 0; k < DEEP; k++) {
            const Vec3 a = bloom(i, k), b = bloom(i + 1, k), c = bloom(i + 1, k + 1), d = bloom(i, k + 1);
            planter.mesh.Triangle("props", a, b, c, cut(i, k), cut(i + 1, k), cut(i + 1, k + 1));
            planter.mesh.Triangle("props", a, c, d, cut(i, k), cut(i + 1, k + 1), cut(i, k + 1));
        }
    Add("planter1", 90, planter, BoxSolid(planter.mesh));
}

void Catalogue::AddBeachThings() {
    Shape ball;
    std::vector<Vec2> outline;
    // Seven points make half a circle, from (0, 0) over (0.3, 0.3) to (0, 0.6). So the ball rests
    // on z 0 and fits the sphere of its solid.
    for(int i = 0; i <= 6; i++)
        outline.push_back({ 0.3f * std::sin(float(i) * PI / 6), 0.3f - 0.3f * std::cos(float(i) * PI / 6) });
    ball.Turned(PROP_BALL, {}, outline, 10);
    Solid round;
    round.spheres.push_back({ 0.3f, { 0, 0, 0.3f }, SURFACE_DEFAULT });
    Add("beachball", 80, ball, round, { 2, 0.2f, 0 });

    for(int i = 0; i < 4; i++) {
        Shape towel;
        // Counts on the four towel cells following each other, beginning with PROP_TOWEL_A.
        towel.Box(PropCell(PROP_TOWEL_A + i), { -0.45f, -0.95f, 0 }, { 0.45f, 0.95f, 0.025f });
        Add("beachtowel0" + std::to_string(i + 1), 60, towel, {}); // cloth: one walks and drives over it
    }
    Shape lounger;
    lounger.Box(PROP_PALE_WOOD, { -0.35f, -0.9f, 0.28f }, { 0.35f, 0.4f, 0.34f });
    // The cloth lies 0.01 above the wood, as two surfaces at one height would flicker.
    lounger.Quad(PROP_BLUE_STRIPES, { -0.33f, -0.88f, 0.35f }, { 0.33f, -0.88f, 0.35f }, { 0.33f, 0.4f, 0.35f },
                 { -0.33f, 0.4f, 0.35f });
    lounger.TwoSided(PROP_BLUE_STRIPES, { -0.33f, 0.4f, 0.35f }, { 0.33f, 0.4f, 0.35f }, { 0.33f, 0.95f, 0.85f },
                     { -0.33f, 0.95f, 0.85f });
    for(float x : { -0.32f, 0.32f })
        for(float y : { -0.8f, 0.3f })
            lounger.Box(PROP_PALE_WOOD, { x - 0.03f, y - 0.03f, 0 }, { x + 0.03f, y + 0.03f, 0.28f });
    Add("lounge_wood_up", 80, lounger, BoxSolid(lounger.mesh, SURFACE_WOOD), { 40, 60, 0 });

    Shape castle;
    castle.Box(PROP_SAND, { -0.4f, -0.4f, 0 }, { 0.4f, 0.4f, 0.22f });
    for(float x : { -0.35f, 0.35f })
        for(float y : { -0.35f, 0.35f })
            castle.Turned(PROP_SAND, { x, y, 0 }, { { 0.17f, 0 }, { 0.13f, 0.38f }, { 0, 0.52f } }, 7);
    Add("sandcastle1", 50, castle, BoxSolid(castle.mesh, SURFACE_SAND), { 20, 20, 0, 4, 20, false });

    for(int look = 0; look < 3; look++) { // changing huts
        Shape hut;
        const PropCell paint = look == 0 ? PROP_HULL_WHITE : look == 1 ? PROP_HULL_BLUE : PROP_HULL_RED;
        hut.Box(PROP_OLD_WOOD, { -1.2f, -1.5f, 0 }, { 1.2f, 1.4f, 0.25f });
        hut.Box(paint, { -1, -1, 0.25f }, { 1, 1.3f, 2.3f });
        for(float y : { -1.001f, 1.301f }) {
            const Vec3 a{ -1, y, 2.3f }, b{ 1, y, 2.3f }, c{ 0, y, 3.1f };
            const CellArea area = PropArea(paint);
            // The order of a and b is swapped for the rear gable, so that each of the two faces
            // away from the hut.
            if(y < 0)
                hut.mesh.Triangle("props", a, b, c, { area.u0, area.v1 }, { area.u1, area.v1 }, { area.u1, area.v0 });
            else
                hut.mesh.Triangle("props", b, a, c, { area.u0, area.v1 }, { area.u1, area.v1 }, { area.u1, area.v0 });
        }
        const PropCell roof = look == 1 ? PROP_RED : PROP_TURQUOISE;
        hut.TwoSided(roof, { 1.2f, -1.25f, 2.12f }, { 1.2f, 1.5f, 2.12f }, { 0, 1.5f, 3.12f }, { 0, -1.25f, 3.12f });
        hut.TwoSided(roof, { -1.2f, 1.5f, 2.12f }, { -1.2f, -1.25f, 2.12f }, { 0, -1.25f, 3.12f }, { 0, 1.5f, 3.12f });
        // The door has to stand out from the wall at y -1 and the gable at -1.001, or they would
        // hide it.
        hut.Quad(look == 0 ? PROP_BLUE : PROP_WHITE, { -0.4f, -1.02f, 0.25f }, { 0.4f, -1.02f, 0.25f },
                 { 0.4f, -1.02f, 2.1f }, { -0.4f, -1.02f, 2.1f });
        Add("beachhut" + std::to_string(look + 1), 200, hut, BoxSolid(hut.mesh, SURFACE_WOOD));
    }
}

void Catalogue::AddCampsite() {
    const PropCell cloths[] = { PROP_CANVAS, PROP_TURQUOISE, PROP_ORANGE };
    for(int look = 0; look < 3; look++) {
        Shape tent;
        const PropCell cloth = cloths[look];
        const float wide = 1.3f, back = 2.2f, high = 1.6f;
        tent.TwoSided(cloth, { -wide, back, 0 }, { -wide, -0.4f, 0 }, { 0, -0.4f, high }, { 0, back, high });
        tent.TwoSided(cloth, { wide, -0.4f, 0 }, { wide, back, 0 }, { 0, back, high }, { 0, -0.4f, high });
        const CellArea area = PropArea(cloth), dark = PropArea(PROP_BLACK);
        const Vec3 l{ -wide, 0, 0 }, r{ wide, 0, 0 }, top{ 0, 0, high }, away{ 0, back, 0 };
        // Beginning with the right corner turns this rear wall towards +y; the front below begins
        // with the left one and looks along -y.
        tent.mesh.Triangle("props", r + away, l + away, top + away, { area.u0, area.v1 }, { area.u1, area.v1 },
                           { area.u1, area.v0 });
        // Black at y 0, while the roof reaches on to -0.4: this looks like the dark inside of an
        // open tent.
        tent.mesh.Triangle("props", l, r, top, { dark.u0, dark.v1 }, { dark.u1, dark.v1 }, { dark.u1, dark.v0 });
        // A flap drawn aside. Its outer edge keeps just under the roof: at x -0.1 that is 1.477
        // high, the flap 1.472.
        tent.TwoSided(cloth, { -wide, -0.02f, 0 }, { -0.5f, -0.25f, 0 }, { -0.1f, -0.1f, high * 0.9f },
                      { -0.1f, -0.02f, high * 0.92f });
        Add("tent" + std::to_string(look + 1), 130, tent, BoxSolid(tent.mesh, SURFACE_DEFAULT));
    }
    Shape home;
    home.Box(PROP_HULL_WHITE, { -2.2f, -1, 0.5f }, { 2.2f, 1, 2.5f });
    home.Box(PROP_TURQUOISE, { -2.21f, -1.01f, 0.8f }, { 2.21f, 1.01f, 1.0f });
    home.Box(PROP_GREY_STEEL, { -2.3f, -1.05f, 2.5f }, { 2.3f, 1.05f, 2.6f });
    for(float side : { -1.0f, 1.0f }) {
        for(float x : { -1.3f, 0.9f })
            home.Quad(PROP_GLASS, { x - side * 0.5f, side * 1.02f, 1.3f }, { x + side * 0.5f, side * 1.02f, 1.3f },
                      { x + side * 0.5f, side * 1.02f, 2.1f }, { x - side * 0.5f, side * 1.02f, 2.1f });
        home.Turned(PROP_BLACK, { 0.2f, side * 0.85f, 0 },
                    { { 0.02f, 0 }, { 0.3f, 0.1f }, { 0.3f, 0.5f }, { 0, 0.6f } }, 8);
    }
    // At y -1.02 the door lies before the coloured stripe at -1.01 and interrupts it.
    home.Quad(PROP_HULL_BLUE, { -0.4f, -1.02f, 0.55f }, { 0.3f, -1.02f, 0.55f }, { 0.3f, -1.02f, 2.3f },
              { -0.4f, -1.02f, 2.3f });
    home.Bar(PROP_GREY_STEEL, { 2.2f, 0, 0.55f }, { 3.3f, 0, 0.45f }, 0.08f);
    Add("caravan1", 170, home, BoxSolid(home.mesh));

    Shape goal;
    for(float x : { -2.4f, 2.4f })
        goal.Bar(PROP_WHITE, { x, 0, 0 }, { x, 0, 2.1f }, 0.11f);
    goal.Bar(PROP_WHITE, { -2.45f, 0, 2.1f }, { 2.45f, 0, 2.1f }, 0.11f);
    for(float x : { -2.4f, 2.4f })
        goal.Bar(PROP_WHITE, { x, 0, 2.1f }, { x, 1.2f, 0 }, 0.05f);
    Solid posts = Post(-2.4f, 0, 0.07f, 2.1f);
    // The second post, a box around x 2.4. Only the two uprights are solid; the crossbar and the
    // slanting stays stop nothing.
    posts.boxes.push_back({ { 2.33f, -0.07f, 0 }, { 2.47f, 0.07f, 2.1f }, SURFACE_METAL });
    Add("goal1", 140, goal, posts);
}

} // namespace democity
