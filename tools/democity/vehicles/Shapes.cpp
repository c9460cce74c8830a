/*
 * Makes car bodies out of measures: Car takes an ordinary CarShape, lets one of the shape
 * functions change it, builds the shell, bolts on the fittings and sets the wheels. Lengths are in
 * metres, and y grows towards the front with 0 at the middle of the car, so screenLow, screenHigh,
 * roofEnd and rearLow fall in this order. A shape function assigns only what differs from the
 * ordinary car. The fittings read the shape after that change and so follow the body they sit on.
 * The part under which a fitting is added decides whether it opens with a door, is an extra, or is
 * seen from afar.
 */
#include "vehicles/Shapes.h"
#include <algorithm>

namespace democity {

// The order counts: the shape is changed before MakeCar reads it, and PlaceWheels comes last, when
// the body and its places are there. additions and extras may be empty and are then passed over,
// but change is called untested and must hold a function.
Built Car(const std::function<void(CarShape &)> &change, const Fit &additions, const Fit &extras) {
    CarShape k;
    change(k);
    Built b;
    b.shell = MakeCar(k, b.places);
    if(additions) {
        // They get a shell of their own because Smooth works out every normal in a shell anew. So
        // the body keeps the normals it has, and the additions do not blend into it.
        Shell more;
        additions(more, k);
        more.Smooth(35);
        b.shell.faces.insert(b.shell.faces.end(), more.faces.begin(), more.faces.end());
    }
    if(extras) {
        extras(b.extras, k);
        b.extras.Smooth(35);
    }
    PlaceWheels(b, k);
    return b;
}

// A bar with a blue and a red half, across the roof.
void AddLights(Shell &s, float y, float z, float half, Swatch left, Swatch right) {
    // The coloured halves are in both versions, the black middle below only in the near one. left
    // is the side of negative x. half must be more than 0.10, where the halves begin: 0.55 makes
    // each 0.45 m long.
    for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
        s.Use(part, SKIN, left);
        s.Box({ -half, y - 0.10f, z }, { -0.10f, y + 0.10f, z + 0.12f }, 0.02f);
        s.Use(part, SKIN, right);
        s.Box({ 0.10f, y - 0.10f, z }, { half, y + 0.10f, z + 0.12f }, 0.02f);
    }
    s.Use(CHASSIS, SKIN, BLACK);
    // It reaches 1 cm into both halves and is lower and narrower than they are, so there is no
    // gap, and no two faces lie in the same plane.
    s.Box({ -0.11f, y - 0.08f, z - 0.02f }, { 0.11f, y + 0.08f, z + 0.09f });
}

// A box on the bed of a truck, with a picture on its sides.
void AddLoad(Shell &s, float from, float to, float half, float low, float high, Stuff stuff, Swatch swatch) {
    // Without the second round the bed would be empty as soon as the truck is far away.
    for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
        s.Use(part, stuff, swatch);
        s.Box({ -half, from, low }, { half, to, high }, 0.05f);
    }
}

// Its front and its rear can be read.
static void AddRoofSign(Shell &s, Vec3 l, Vec3 h) {
    s.Quad({ l.x, l.y, l.z }, { h.x, l.y, l.z }, { h.x, l.y, h.z }, { l.x, l.y, h.z });
    // At the front x runs from high to low. That turns the face forward, and the picture, which
    // Quad starts at the first corner, is not mirrored for those who stand before it.
    s.Quad({ h.x, h.y, l.z }, { l.x, h.y, l.z }, { l.x, h.y, h.z }, { h.x, h.y, h.z });
    // From this index on come the two sides and the top, which get a single point of the picture.
    // Quads mirrors the right side to the left, so the sign must be centred on x = 0. It has no
    // underside: AddTaxiSign sinks it 1 cm into the roof.
    const size_t first = s.faces.size();
    s.Quads({ h.x, l.y, l.z }, { h.x, h.y, l.z }, { h.x, h.y, h.z }, { h.x, l.y, h.z });
    s.Quad({ l.x, l.y, h.z }, { h.x, l.y, h.z }, { h.x, h.y, h.z }, { l.x, h.y, h.z });
    for(size_t i = first; i < s.faces.size(); i++) // the others have its ground colour
        for(Vec2 &uv : s.faces[i].uv)
            uv = { 0.02f, 0.05f };
}

void AddTaxiSign(Shell &s, const CarShape &k) {
    s.Sharp(true);
    for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
        s.Use(part, SKIN, TAXI_SIGN);
        AddRoofSign(s, { -0.26f, -0.20f, k.height - 0.01f }, { 0.26f, -0.04f, k.height + 0.15f });
    }
    s.Sharp(false);
    // 3 mm outside the doors; in the same plane the two surfaces would flicker through each other.
    const float x = k.width * 0.5f + 0.003f, low = 0.60f, high = 0.68f;
    const float arch = k.axleRear + k.wheel * 0.5f + 0.06f; // the rear door ends there
    AddSign(s, CHECKERS, x, k.doorMiddle, k.doorFront, low, high, DOOR_LF, DOOR_RF);
    // The strip must not run over the wheel, so it starts at whichever lies further forward, the
    // door's end or the arch. With the measures of OffRoad the arch is at -1.36 + 0.38 + 0.06 =
    // -0.92 and the door ends at -1.08, so it starts at -0.92.
    AddSign(s, CHECKERS, x, std::max(k.doorRear, arch), k.doorMiddle, low, high, DOOR_LR, DOOR_RR);
}

// The feet start 10 cm below the belt line, so that their open look is hidden in the body, and the
// uprights lean inwards by a tenth. On the Convertible, with rearLow -0.95 and belt 0.80, the bar
// stands at y = -0.55 and reaches up to 1.42.
void AddRollBar(Shell &s, const CarShape &k) {
    const float y = k.rearLow + 0.40f, x = k.width * 0.5f - 0.16f, top = k.belt + 0.62f;
    s.Use(CHASSIS, SKIN, STEEL);
    s.Tube({ -x, y, k.belt - 0.1f }, { -x * 0.9f, y, top }, 0.035f, 0.035f, 6);
    s.Tube({ x, y, k.belt - 0.1f }, { x * 0.9f, y, top }, 0.035f, 0.035f, 6);
    s.Tube({ -x * 0.9f, y, top }, { x * 0.9f, y, top }, 0.035f, 0.035f, 6);
}

// from is the rear end and to the front one; the other way round both faces would look into the
// car. The left quad runs from front to rear, so its picture is not mirrored. There are two single
// quads instead of Quads because each side may belong to a different part. Sharp is off
// afterwards, even if the caller had switched it on.
void AddSign(Shell &s, Swatch swatch, float x, float from, float to, float low, float high, CarPart left,
             CarPart right) {
    s.Sharp(true);
    s.Use(right, SKIN, swatch);
    s.Quad({ x, from, low }, { x, to, low }, { x, to, high }, { x, from, high });
    s.Use(left, SKIN, swatch);
    s.Quad({ -x, to, low }, { -x, from, low }, { -x, from, high }, { -x, to, high });
    s.Sharp(false);
}

// Rails across the roof with the holiday's luggage.
void AddRoofRack(Shell &s, const CarShape &k) {
    // However long the roof is, the rack goes no further back than -1.28: an Estate, whose roof
    // ends at -1.96, gets that value, and a Hatchback with -1.30 gets -1.18.
    const float z = k.height, front = k.screenHigh - 0.20f, rear = std::max(k.roofEnd, -1.40f) + 0.12f;
    s.Use(EXTRA_1, SKIN, STEEL);
    for(int i = 0; i < 4; i++) {
        // The first bar is at the front end and the last at the rear one. On a Hatchback they
        // stand at 0.02, -0.38, -0.78 and -1.18.
        const float y = Mix(front, rear, float(i) / 3);
        s.Box({ -0.52f, y - 0.02f, z + 0.03f }, { 0.52f, y + 0.02f, z + 0.07f });
    }
    s.Boxes({ 0.50f, rear - 0.05f, z - 0.01f }, { 0.54f, front + 0.05f, z + 0.12f });
    s.Use(EXTRA_1, SKIN, WOOD);
    // The luggage starts 7 cm above the roof, which is the top of the bars. Case and bag leave 4
    // cm between them and stay inside the rails.
    s.Box({ -0.46f, rear + 0.02f, z + 0.07f }, { 0.06f, front - 0.10f, z + 0.27f }, 0.03f);
    s.Use(EXTRA_1, SKIN, CANVAS);
    s.Box({ 0.10f, rear + 0.02f, z + 0.07f }, { 0.46f, front - 0.22f, z + 0.22f }, 0.05f);
}
// It shares EXTRA_2 with the spare wheel, so a model that had both would show them together. The
// posts start 4 cm inside the tail and end at the underside of the blade. Paint needs no swatch,
// since Shell::Part finds its point in the picture from place and normal.
void AddSpoiler(Shell &s, const CarShape &k) {
    const float y = -k.length * 0.5f + 0.10f, z = k.tail;
    s.Use(EXTRA_2, PAINT);
    s.Box({ -0.64f, y, z + 0.14f }, { 0.64f, y + 0.20f, z + 0.17f }, 0.01f);
    s.Boxes({ 0.46f, y + 0.03f, z - 0.04f }, { 0.49f, y + 0.15f, z + 0.14f });
}
// The tyre reaches 2 cm into the body, so no gap shows behind it. The hub stands out 2 cm further
// than the tyre, or the tyre's end would cover it.
void AddSpareWheel(Shell &s, const CarShape &k) {
    const float y = -k.length * 0.5f, z = k.belt;
    s.Use(EXTRA_2, SKIN, TYRE);
    s.Tube({ 0, y - 0.20f, z }, { 0, y + 0.02f, z }, 0.36f, 0.36f, 14);
    s.Use(EXTRA_2, SKIN, STEEL);
    s.Tube({ 0, y - 0.22f, z }, { 0, y - 0.18f, z }, 0.20f, 0.20f, 10);
}
// A folding roof, from the top of the windscreen down behind the seats.
void AddSoftTop(Shell &s, const CarShape &k) {
    const float front = k.screenHigh, rear = k.rearLow, top = k.height + 0.01f, low = k.belt - 0.02f;
    // roof is the width of the roof as a share of the body's width. The cloth stays nearly level
    // for 62 % of the way and then drops to the belt: from 0 to -1.45 the bend would be at about
    // -0.90.
    const float edge = k.width * 0.5f * k.roof, wide = k.width * 0.5f - 0.03f, back = Mix(front, rear, 0.62f);
    s.Use(EXTRA_1, SKIN, CANVAS);
    s.Quad({ -edge, front, top }, { -edge, back, top + 0.03f }, { edge, back, top + 0.03f }, { edge, front, top });
    s.Quad({ -edge, back, top + 0.03f }, { -wide, rear, low }, { wide, rear, low }, { edge, back, top + 0.03f });
    s.Triangles({ edge, back, top + 0.03f }, { wide, rear, low }, { wide, back, low });
    // A dark swatch of the skin, not the stuff GLASS, so these windows cannot be seen through.
    s.Use(EXTRA_1, SKIN, DARK_GLASS);
    s.Quads({ edge, front, top }, { edge, back, top + 0.03f }, { wide, back, low }, { wide, front + 0.28f, low });
}

// Empty, but needed: Car always calls the change it is given, and here the ordinary car stays as
// it is.
void Sedan(CarShape &) {}
void Coupe(CarShape &k) {
    k.length = 4.2f, k.width = 1.72f, k.height = 1.30f, k.doors = 2, k.doorFront = 0.62f, k.doorMiddle = -0.56f;
    k.screenLow = 0.62f, k.screenHigh = 0, k.roofEnd = -0.70f, k.rearLow = -1.45f, k.cowl = 0.84f, k.belt = 0.86f;
    k.tail = 0.84f, k.nose = 0.58f, k.axleFront = 1.24f, k.axleRear = -1.22f, k.roof = 0.70f, k.lowSeat = true;
}
void Sports(CarShape &k) {
    k.length = 4.35f, k.width = 1.92f, k.height = 1.22f, k.doors = 2, k.doorFront = 0.58f, k.doorMiddle = -0.60f;
    k.screenLow = 0.70f, k.screenHigh = -0.10f, k.roofEnd = -0.62f, k.rearLow = -1.60f, k.cowl = 0.74f, k.belt = 0.76f;
    k.tail = 0.84f, k.nose = 0.50f, k.floor = 0.14f, k.axleFront = 1.28f, k.axleRear = -1.26f, k.roof = 0.66f;
    k.lowSeat = true, k.roundFront = 0.36f;
}
void Convertible(CarShape &k) {
    // screenHigh and roof are not set here, yet AddSoftTop reads both; they come from the ordinary
    // car, and a change there moves the folding roof too.
    k.open = true, k.length = 4.1f, k.height = 1.20f, k.doors = 2, k.doorFront = 0.50f, k.doorMiddle = -0.55f;
    k.screenLow = 0.50f, k.rearLow = -0.95f, k.cowl = 0.80f, k.belt = 0.80f, k.tail = 0.78f, k.nose = 0.56f;
    k.axleFront = 1.2f, k.axleRear = -1.2f, k.lowSeat = true, k.floor = 0.17f;
}
void OffRoad(CarShape &k) {
    k.back = Back::ESTATE, k.width = 1.84f, k.height = 1.78f, k.wheel = 0.76f, k.floor = 0.34f, k.nose = 0.92f;
    k.cowl = 1.10f, k.belt = 1.12f, k.tail = 1.12f, k.screenLow = 0.80f, k.screenHigh = 0.36f, k.roofEnd = -2.02f;
    k.rearLow = -2.18f, k.doorFront = 0.74f, k.doorMiddle = -0.22f, k.doorRear = -1.08f, k.roof = 0.84f;
    k.roundFront = 0.12f, k.roundRear = 0.08f, k.axleRear = -1.36f, k.seatUp = 0.18f;
}
void Pickup(CarShape &k) {
    // Half the length is 2.5 and the cabin ends at -0.66, which leaves 1.84 m for the bed.
    k.back = Back::PICKUP, k.length = 5.0f, k.width = 1.84f, k.height = 1.66f, k.wheel = 0.74f, k.floor = 0.32f;
    k.nose = 0.88f, k.cowl = 1.02f, k.belt = 1.04f, k.tail = 1.02f, k.screenLow = 0.86f, k.screenHigh = 0.36f;
    k.roofEnd = -0.52f, k.rearLow = -0.66f, k.doors = 2, k.doorFront = 0.80f, k.doorMiddle = -0.30f,
    k.axleFront = 1.55f;
    k.axleRear = -1.50f, k.roof = 0.82f, k.roundFront = 0.14f, k.roundRear = 0.05f, k.seatUp = 0.12f;
}
void Hatchback(CarShape &k) {
    k.back = Back::HATCH, k.length = 3.9f, k.width = 1.64f, k.wheel = 0.58f, k.doors = 2, k.doorFront = 0.70f;
    k.doorMiddle = -0.36f, k.screenLow = 0.74f, k.screenHigh = 0.22f, k.roofEnd = -1.30f, k.rearLow = -1.78f;
    k.axleFront = 1.16f, k.axleRear = -1.2f, k.roof = 0.78f;
}
void Van(CarShape &k) {
    k.back = Back::ESTATE, k.length = 4.9f, k.width = 1.96f, k.height = 2.28f, k.wheel = 0.70f, k.floor = 0.28f;
    k.nose = 0.98f, k.cowl = 1.24f, k.belt = 1.26f, k.tail = 1.26f, k.screenLow = 1.66f, k.screenHigh = 1.10f;
    k.roofEnd = -2.34f, k.rearLow = -2.36f, k.doors = 2, k.doorFront = 1.50f, k.doorMiddle = 0.46f, k.roof = 0.90f;
    k.roundFront = 0.16f, k.roundRear = 0.03f, k.axleFront = 1.50f, k.axleRear = -1.46f, k.panels = true,
    k.seatUp = 0.30f;
}
void Truck(CarShape &k) {
    // The cabin ends at 1.80 and the truck at -3.7: that gives 5.5 m of bed for AddLoad.
    k.back = Back::PICKUP, k.length = 7.4f, k.width = 2.36f, k.height = 2.52f, k.wheel = 0.94f, k.floor = 0.48f;
    k.nose = 1.32f, k.cowl = 1.42f, k.belt = 1.44f, k.tail = 1.10f, k.screenLow = 3.42f, k.screenHigh = 3.04f;
    k.roofEnd = 1.86f, k.rearLow = 1.80f, k.doors = 2, k.doorFront = 3.20f, k.doorMiddle = 2.14f, k.axleFront = 2.42f;
    k.axleRear = -1.96f, k.roof = 0.90f, k.roundFront = 0.10f, k.roundRear = 0.02f, k.seatUp = 0.66f;
}
void Coach(CarShape &k) {
    k.back = Back::ESTATE, k.length = 10.4f, k.width = 2.50f, k.height = 3.05f, k.wheel = 0.96f, k.floor = 0.36f;
    k.nose = 1.28f, k.cowl = 1.34f, k.belt = 1.36f, k.tail = 1.36f, k.screenLow = 5.02f, k.screenHigh = 4.78f;
    // The door lies wholly ahead of the front wheel, whose front edge is at 3.0 + 0.48 = 3.48,
    // while the door ends at 3.5. Moving the axle or enlarging the wheel uses up these 2 cm.
    k.roofEnd = -5.02f, k.rearLow = -5.06f, k.doors = 2, k.doorFront = 4.9f, k.doorMiddle = 3.5f, k.roof = 0.95f;
    k.roundFront = 0.10f, k.roundRear = 0.04f, k.axleFront = 3.0f, k.axleRear = -2.9f, k.sideWindows = 6,
    k.seatUp = 0.62f, k.seatAhead = 0.70f; // behind the door nobody could get on
}
void Estate(CarShape &k) {
    k.back = Back::ESTATE, k.length = 4.7f, k.roofEnd = -1.96f, k.rearLow = -2.20f, k.doorRear = -0.98f;
}
void SmallBus(CarShape &k) {
    k.back = Back::ESTATE, k.length = 7.4f, k.width = 2.30f, k.height = 2.74f, k.wheel = 0.84f, k.floor = 0.34f;
    k.nose = 1.20f, k.cowl = 1.28f, k.belt = 1.30f, k.tail = 1.30f, k.screenLow = 3.52f, k.screenHigh = 3.28f;
    k.roofEnd = -3.52f, k.rearLow = -3.56f, k.doors = 2, k.doorFront = 3.4f, k.doorMiddle = 2.0f, k.roof = 0.94f;
    k.roundFront = 0.10f, k.roundRear = 0.04f, k.axleFront = 1.42f, k.axleRear = -2.1f, k.sideWindows = 4;
    k.seatUp = 0.60f, k.seatAhead = 0.70f;
}
void Limousine(CarShape &k) {
    // The added length lies behind the doors: the rear one ends at -0.20, and 1.74 m of side are
    // left up to the end of the roof.
    k.length = 6.5f, k.height = 1.47f, k.axleFront = 2.28f, k.axleRear = -2.30f, k.screenLow = 1.84f;
    k.screenHigh = 1.20f, k.roofEnd = -1.94f, k.rearLow = -2.46f, k.doorFront = 1.80f, k.doorMiddle = 0.80f;
    k.doorRear = -0.20f, k.sideWindows = 2;
}
void Saloon(CarShape &k) {
    k.length = 5.1f, k.width = 1.90f, k.height = 1.42f, k.doors = 2, k.doorFront = 0.70f, k.doorMiddle = -0.62f;
    k.screenLow = 0.72f, k.screenHigh = 0.26f, k.roofEnd = -0.90f, k.rearLow = -1.36f, k.nose = 0.78f, k.cowl = 0.88f;
    k.belt = 0.88f, k.tail = 0.84f, k.roundFront = 0.08f, k.roundRear = 0.08f, k.axleFront = 1.55f, k.axleRear = -1.50f;
}

// Works on its own copy of the car and gives that back. Only the part numbers of the old faces
// change; their normals stay as Car left them.
Built WithMovingPart(Built car, bool doors, Vec3 hinge, const std::function<void(Shell &)> &part) {
    for(Face &face : car.shell.faces) {
        // The number of the left rear wing must be free before the new part takes it, else the old
        // wing would turn along with it.
        if(face.part == WING_LR || face.part == WING_RR || (IsDoor(face.part) && !doors))
            face.part = CHASSIS;
    }
    Shell more;
    // Set before the call, so part only has to add faces. If it calls Use itself, it must name
    // WING_LR again, or those faces will not move.
    more.Use(WING_LR, SKIN, STEEL);
    part(more);
    more.Smooth(35);
    car.shell.faces.insert(car.shell.faces.end(), more.faces.begin(), more.faces.end());
    car.places.hinges[WING_LR] = hinge;
    return car;
}

} // namespace democity
