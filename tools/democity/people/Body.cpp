/*
 * Builds the skinned mesh of a standing person from a Look. Tables of bare cuts are blended by
 * height, widened by fat, muscle and cloth, and laid as rows of corners into one BodyMesh that the
 * steps share. The trunk goes first, because it leaves two openings whose corner numbers become
 * the start of the arms. Skirt, legs, hands and shoes are tubes of their own that overlap their
 * neighbours instead of sharing corners with them. Heights are metres over the ground and y points
 * to the front; BodyMesh moves both to the model's origin.
 */
#include "people/BodyMesh.h"
#include <algorithm>
#include <span>

namespace democity {

// ROUND has to be a multiple of 4, as AddTrunk takes corner ROUND / 4 for the left side and 3 *
// ROUND / 4 for the right. LIMB has to stay 8, the number of corners round an armhole: three at
// the top, two at the middle, three at the armpit.
constexpr int ROUND = 12, LIMB = 8; // corners of the trunk's and of a limb's cuts

// Women's arms hang closer to the middle than the skeleton's.
static constexpr float WOMANS_SHOULDER = 0.171f;

// Distance of the arm's joint from the middle. Arm, hand, trunk weights and the rest bones in
// MakeBody have to agree on it, or an arm would turn about a point beside its own joint.
static float ShoulderOf(const Look &look) { return look.woman ? WOMANS_SHOULDER : boneInfo[BONE_R_UPPERARM].rest.x; }

// What each top is like. Bare arms come with tops that end at the shoulders.
struct Cut {
    float cloth, sleeve; // m that it adds to the trunk and to the arms
    float hem;           // height over the ground; 0: tucked in
    bool hasCollar;
};
// The widths go on at both sides, so a coat's 0.015 makes the trunk 3 cm wider. Dress and coat
// have a hem of 0 because AddSkirt makes their lower part.
static Cut CutOf(Top top) {
    switch(top) {
    case Top::BARE:
    case Top::BIKINI: return { 0, 0, 0, false };
    case Top::DRESS: return { 0.004f, 0, 0, false };
    case Top::VEST: return { 0.005f, 0, 0.945f, false };
    case Top::TSHIRT: return { 0.007f, 0.007f, 0.930f, false };
    case Top::SHIRT: return { 0.008f, 0.006f, 0.925f, true };
    case Top::UNIFORM: return { 0.007f, 0.006f, 0, true };
    case Top::HOODIE: return { 0.012f, 0.010f, 0.935f, true };
    case Top::SUIT: return { 0.010f, 0.007f, 0.870f, true };
    case Top::JACKET: return { 0.011f, 0.008f, 0.950f, true };
    case Top::COAT: return { 0.015f, 0.011f, 0, true };
    }
    return {};
}

float HemOf(const Look &look) { return look.legs == Legs::SKIRT ? 0 : CutOf(look.top).hem; } // tucked into skirts
bool HasCollar(Top top) { return CutOf(top).hasCollar; }
// The test for exactly 0 fits bare, bikini, dress and vest. Giving one of them even a thin sleeve
// would make AddArm draw it down to the wrist.
bool HasBareArms(Top top) { return CutOf(top).sleeve == 0; }
bool HasShortSleeves(const Look &look) {
    return look.top == Top::TSHIRT || (look.top == Top::UNIFORM && !look.stripes && !look.armour);
}

// Cuts through a bare trunk, from the neck to the crotch. Three of them meet the arms: the top of the shoulder, its
// middle and the armpit.
struct Girth {
    // Half-widths from the centre of the cut, with front and back apart. A negative `y` moves the
    // centre backwards; `fall` lowers the sides while front and back keep their height, which lets
    // the shoulders slope.
    float z, side, front, back, y, fall;
};
// Rows of both tables below, so man and woman need these cuts at the same places. Exactly one cut
// may lie between the two, or the armhole would no longer have LIMB corners.
constexpr size_t SHOULDER = 2, ARMPIT = 4;
static const Girth man[] = {
    { 1.500f, 0.058f, 0.044f, 0.050f, -0.006f, 0 },
    { 1.482f, 0.106f, 0.056f, 0.070f, -0.010f, 0.006f },
    { 1.462f, 0.160f, 0.070f, 0.082f, -0.012f, 0.010f },
    { 1.395f, 0.166f, 0.098f, 0.098f, -0.008f, 0 },
    { 1.325f, 0.161f, 0.108f, 0.100f, -0.004f, 0 },
    { 1.235f, 0.153f, 0.104f, 0.092f, 0, 0 },
    { 1.150f, 0.143f, 0.097f, 0.084f, 0, 0 },
    { 1.070f, 0.139f, 0.093f, 0.084f, 0, 0 },
    { 0.990f, 0.150f, 0.095f, 0.098f, 0, 0 },
    { 0.915f, 0.160f, 0.095f, 0.116f, 0, 0 },
    { 0.860f, 0.150f, 0.088f, 0.106f, 0, 0 },
    { 0.828f, 0.084f, 0.064f, 0.068f, 0, 0 },
};
static const Girth woman[] = {
    { 1.488f, 0.048f, 0.038f, 0.044f, -0.006f, 0 },
    { 1.470f, 0.088f, 0.048f, 0.060f, -0.010f, 0.006f },
    { 1.450f, 0.138f, 0.060f, 0.072f, -0.010f, 0.010f },
    { 1.390f, 0.143f, 0.086f, 0.086f, -0.008f, 0 },
    { 1.330f, 0.138f, 0.116f, 0.086f, -0.004f, 0 },
    { 1.285f, 0.134f, 0.126f, 0.082f, -0.002f, 0 },
    { 1.225f, 0.124f, 0.098f, 0.076f, 0, 0 },
    { 1.130f, 0.111f, 0.082f, 0.074f, 0, 0 },
    { 1.040f, 0.138f, 0.091f, 0.092f, 0, 0 },
    { 0.960f, 0.162f, 0.095f, 0.119f, 0, 0 },
    { 0.885f, 0.164f, 0.090f, 0.116f, 0, 0 },
    { 0.828f, 0.080f, 0.060f, 0.066f, 0, 0 },
};

// The trunk at a height, bare.
static Ring TrunkAt(const Look &look, float z) {
    const std::span<const Girth> girths = look.woman ? std::span(woman) : std::span(man);
    // Looks for the two cuts round z and blends them. The tables must fall strictly in height, as
    // their difference is a divisor. For a man at 1.04 the cuts are 1.070 and 0.990, t is 0.375
    // and the slim side is 0.143. Heights beyond the table take its end cut.
    size_t i = 1;
    while(i + 1 < girths.size() && girths[i].z > z)
        i++;
    const Girth &a = girths[i - 1], &b = girths[i];
    const float t = Clamp((a.z - z) / (a.z - b.z), 0, 1);
    // Belly and hips are hills over height: with fat 1 at 1.09 the belly adds 12.5 cm in front and
    // 7 cm at the sides, while the hips' hill has just reached 0 there.
    const float belly = look.fat * Bump(z, 1.09f, 0.30f), hips = look.fat * Bump(z, 0.93f, 0.16f);
    const float chest = look.strong * SmoothStep(1.15f, 1.33f, z) * SmoothStep(1.50f, 1.46f, z);
    Ring ring = { z, Mix(a.side, b.side, t) + 0.070f * belly + 0.020f * hips + 0.012f * chest,
                  Mix(a.front, b.front, t) + 0.125f * belly + 0.010f * hips + 0.008f * chest,
                  Mix(a.back, b.back, t) + 0.024f * belly + 0.015f * hips + 0.006f * chest };
    ring.y = Mix(a.y, b.y, t), ring.fall = Mix(a.fall, b.fall, t);
    ring.square = 0.2f * SmoothStep(1.0f, 1.2f, z) * SmoothStep(1.48f, 1.42f, z);
    return ring;
}

static void Widen(Ring &ring, float by) { ring.side += by, ring.front += by, ring.back += by; }

// The same with what is worn there.
static Ring DressedTrunkAt(const Look &look, float z, bool isUnderHem) {
    Cut cut = CutOf(look.top);
    // HemOf instead of the table's value, since a skirt makes it 0 and the top then counts as
    // tucked in.
    cut.hem = HemOf(look);
    Ring ring = TrunkAt(look, z);
    // Below the hem, or below 1.0 with a tucked top, the trunk shows legwear or skin and gets just
    // a thin layer. The coat is left out because its own cloth goes on down.
    if(isUnderHem || (cut.hem == 0 && z < 1.0f && look.top != Top::COAT)) {
        Widen(ring, look.legs == Legs::SWIM || HasBareArms(look.top) ? 0.002f : 0.005f);
        return ring;
    }
    // The cloth fades out between 1.44 and 1.52, so the neck keeps its bare width.
    Widen(ring, cut.cloth * SmoothStep(1.52f, 1.44f, z));
    // At a jacket's hem of 0.950 the hill is 0 and the band takes 4 of the 11 mm. The 7 mm left
    // still stand out over the 5 mm of trousers beneath.
    if(look.top == Top::JACKET || look.top == Top::HOODIE) // a tight band below, and cloth that falls over it
        Widen(ring, 0.012f * Bump(z, 1.06f, 0.10f) - 0.004f * SmoothStep(1.0f, 0.96f, z));
    else if(cut.hem > 0) // hangs over the hips
        ring.side += 0.026f * SmoothStep(1.0f, 0.88f, z), ring.back += 0.004f;
    if(look.armour && z < 1.44f && z > 1.08f)
        ring.side += 0.010f, ring.front += 0.030f, ring.back += 0.026f, ring.square = 0.35f;
    return ring;
}

// Where an arm begins: the corners round the opening that the trunk leaves for it, in the order of the arm's.
using Armhole = std::array<size_t, LIMB>;
struct Armholes {
    Armhole left, right;
};

static void WeighTrunk(const Look &look, SkinVertex &vertex, Vec3 p) {
    if(p.z < 0.96f) { // the seat of the trousers goes a little with each leg
        // Left and right thigh share the seat over 12 cm: at x = 0 half each, at x = 0.03 a
        // quarter left and three quarters right. The pelvis keeps at least 0.4, so the seat does
        // not tear apart in a stride.
        const float leg = SmoothStep(0.97f, 0.84f, p.z) * 0.6f, left = Clamp(0.5f - p.x / 0.12f, 0, 1);
        return SetWeights(
            vertex, { { BONE_PELVIS, 1 - leg }, { BONE_L_THIGH, leg * left }, { BONE_R_THIGH, leg * (1 - left) } });
    }
    const float reach = std::abs(p.x) / ShoulderOf(look); // shoulders and armpits go with the arms
    const float arm = 0.42f * SmoothStep(0.45f, 0.88f, reach) * SmoothStep(1.22f, 1.32f, p.z);
    const float neck = SmoothStep(1.46f, 1.54f, p.z), spine = SmoothStep(1.26f, 1.12f, p.z),
                pelvis = SmoothStep(1.12f, 1.02f, p.z);
    // The shares need not add up to 1, as SetWeights scales them. Five bones are named but four
    // fit; that works because the neck begins at 1.46 and the spine ends at 1.26, so one of them
    // is 0. At 1.07 spine and pelvis have half each.
    SetWeights(vertex, { { BONE_CHEST, (1 - arm) * (1 - neck) * (1 - spine) },
                         { p.x < 0 ? BONE_L_UPPERARM : BONE_R_UPPERARM, arm },
                         { BONE_NECK, neck },
                         { BONE_SPINE, spine * (1 - pelvis) },
                         { BONE_PELVIS, pelvis } });
}

// A collar stands up round the neck, higher behind than in front; a hood lies behind it.
static std::vector<Ring> CollarOf(const Look &look) {
    const float up = look.woman ? -0.010f : 0, wide = look.woman ? -0.008f : 0;
    const float hood = look.top == Top::HOODIE ? 0.026f : 0;
    // From the neck up to the edge and down again on the outside, so the collar has an inner and
    // an outer face. A hood widens just the back of the last two rings.
    std::vector<Ring> rings = { { 1.518f + up, 0.052f + wide, 0.040f, 0.046f },
                                { 1.546f + up, 0.071f + wide, 0.058f, 0.064f + hood },
                                { 1.502f + up, 0.080f + wide, 0.062f, 0.072f + hood * 1.4f } };
    // `lean` lowers the front by 3.4 cm and leaves the back where it is.
    for(Ring &ring : rings)
        ring.y = -0.005f, ring.lean = 0.034f;
    return rings;
}

// Lays rows from the neck to the crotch, covers the fields between them except at the arms, and
// returns the corners round both openings. Rows have to come from top to bottom, or the faces
// would look inwards.
static Armholes AddTrunk(BodyMesh &b, const Look &look) {
    const std::span<const Girth> girths = look.woman ? std::span(woman) : std::span(man);
    const Weigh weigh = [&look](SkinVertex &vertex, Vec3 p) { WeighTrunk(look, vertex, p); };
    std::vector<BodyMesh::Row> rows;
    const auto add = [&](const Ring &ring, float colourFrom = 0) {
        rows.push_back(b.AddRow(BodyMesh::Corners(ring, ROUND), PATCH_TRUNK, weigh, colourFrom));
    };
    size_t next = 0, shoulder = SHOULDER;
    if(HasCollar(look.top)) {
        // A leaning ring has corners at many heights, some above the patch. One fixed height gives
        // the whole ring the colour of a single line of the picture.
        for(const Ring &ring : CollarOf(look))
            add(ring, rows.size() == 2 ? 1.497f : 1.517f);
        // The collar takes the place of the first cut, so three rows stand where one would be and
        // the shoulder moves down by two.
        next = 1, shoulder = SHOULDER + 2;
    }
    const float hem = HemOf(look);
    bool isUnderHem = false;
    for(; next < girths.size(); next++) {
        const float z = girths[next].z;
        // The hem is a step of two rows: the top's edge, then the trousers' cut 2 mm higher inside
        // it, coloured from 6 mm below the hem. A table cut too close is dropped. With a T-shirt's
        // hem of 0.930, a man's cut at 0.915 triggers the step and is skipped, and 0.860 follows.
        // The armpit lies above all hems, so its row number stays right.
        if(hem > 0 && !isUnderHem && z < hem + 0.015f) {
            add(DressedTrunkAt(look, hem, false));
            add(DressedTrunkAt(look, hem + 0.002f, true), hem - 0.006f);
            isUnderHem = true;
            if(z > hem - 0.02f)
                continue;
        }
        add(DressedTrunkAt(look, z, isUnderHem));
    }
    const size_t armpit = shoulder + ARMPIT - SHOULDER;
    for(size_t row = 0; row + 1 < rows.size(); row++) {
        const bool hasArms = row >= shoulder && row < armpit;
        b.Cover(rows[row], rows[row + 1], [hasArms](int field) {
            // Leaves out the two fields that meet at each side corner: 2 and 3 on the left, 8 and
            // 9 on the right. Over two rows that makes one opening with 8 corners round it.
            const int side = field % (ROUND / 2); // a quarter of the way round is the side
            return hasArms && (side == ROUND / 4 - 1 || side == ROUND / 4);
        });
    }
    b.Close(rows.back(), false);

    const auto corner = [&](size_t row, int i) { return rows[row].Corner(i); };
    const size_t t = shoulder, m = shoulder + 1, p = armpit;
    const int l = ROUND / 4, r = 3 * ROUND / 4;
    // Both lists begin at the back, like a ring from Corners. The left one then goes over the top
    // and the right one through the armpit, because the second quarter point of a ring is the
    // outer side of a left arm and the inner side of a right one. Another order would twist the
    // arm's first faces.
    return { { corner(m, l - 1), corner(t, l - 1), corner(t, l), corner(t, l + 1), corner(m, l + 1), corner(p, l + 1),
               corner(p, l), corner(p, l - 1) },
             { corner(m, r + 1), corner(p, r + 1), corner(p, r), corner(p, r - 1), corner(m, r - 1), corner(t, r - 1),
               corner(t, r), corner(t, r + 1) } };
}

// Also the lower part of dresses and coats. Its cuts start from the bare trunk and add their own
// room, so fat and hips carry over into the cloth.
static void AddSkirt(BodyMesh &b, const Look &look) {
    const bool coat = look.top == Top::COAT;
    const float hem = coat ? 0.52f : look.old ? 0.46f : 0.62f, wide = coat ? 0.03f : 0.02f;
    const Ring hips = TrunkAt(look, look.woman ? 0.92f : 0.93f), waist = TrunkAt(look, 1.07f),
               belly = TrunkAt(look, 1.0f);
    const float cloth = CutOf(look.top).cloth;
    b.Tube(
        { { waist.z, waist.side + cloth, waist.front + cloth, waist.back + cloth },
          { belly.z, belly.side + 0.012f + cloth, belly.front + 0.01f + cloth, belly.back + 0.008f + cloth },
          { hips.z, hips.side + 0.022f + cloth, hips.front + 0.014f + cloth, hips.back + 0.012f + cloth },
          { Mix(hips.z, hem, 0.5f), hips.side + 0.016f + wide, hips.front + 0.02f + wide, hips.back + wide },
          { hem, hips.side + wide * 1.8f, hips.front + 0.03f + wide, hips.back + wide * 1.6f } },
        ROUND, PATCH_SKIRT,
        [](SkinVertex &vertex, Vec3 p) {
            // Split over 20 cm, wider than the seat of the trousers, so the cloth between the legs
            // follows both. The pelvis keeps at least a tenth.
            const float leg = SmoothStep(1.0f, 0.62f, p.z) * 0.9f, left = Clamp(0.5f - p.x / 0.20f, 0, 1);
            SetWeights(vertex,
                       { { BONE_PELVIS, 1 - leg }, { BONE_L_THIGH, leg * left }, { BONE_R_THIGH, leg * (1 - left) } });
        },
        BodyMesh::BOTTOM_CLOSED);
}

static void AddHand(BodyMesh &b, const Look &look, float side) {
    const int upper = side < 0 ? BONE_L_UPPERARM : BONE_R_UPPERARM;
    const float x = ShoulderOf(look) * side, y = -0.01f, s = look.woman ? 0.88f : 1.0f, in = -side;
    // Counts on the bones of an arm following one another in the enum, from the upper arm to the
    // fingers.
    const Weigh weigh =
        Along({ { 0.91f, upper + 1 }, { 0.87f, upper + 2 }, { 0.82f, upper + 2 }, { 0.78f, upper + 3 } });
    // A loose hand: the fingers curl a little towards the leg.
    b.Tube({ { 0.930f, 0.023f * s, 0.026f * s, 0.026f * s, x, y },
             { 0.875f, 0.020f * s, 0.032f * s, 0.030f * s, x, y },
             { 0.820f, 0.017f * s, 0.043f * s, 0.039f * s, x + in * 0.002f, y },
             { 0.775f, 0.016f * s, 0.039f * s, 0.040f * s, x + in * 0.008f, y },
             { 0.715f, 0.011f * s, 0.030f * s, 0.034f * s, x + in * 0.024f, y } },
           6, PATCH_HAND, weigh, BodyMesh::BOTTOM_CLOSED);
    b.Tube({ { 0.866f, 0.012f * s, 0.014f * s, 0.016f * s, x, y + 0.018f * s },
             { 0.816f, 0.012f * s, 0.014f * s, 0.015f * s, x + in * 0.008f, y + 0.043f * s },
             { 0.768f, 0.007f * s, 0.008f * s, 0.009f * s, x + in * 0.016f, y + 0.052f * s } },
           5, PATCH_HAND, weigh, BodyMesh::BOTTOM_CLOSED);
}

// Starts with the trunk's armhole, turns three cuts down over the shoulder and then hangs straight
// cuts to the wrist. Sets isLeftLimb, which the hand at the end relies on too.
static void AddArm(BodyMesh &b, const Look &look, float side, const Armhole &armhole) {
    const int upper = side < 0 ? BONE_L_UPPERARM : BONE_R_UPPERARM;
    const float joint = ShoulderOf(look), y = -0.01f, sleeve = CutOf(look.top).sleeve;
    const float strong = look.strong * 0.009f + look.fat * 0.009f - (look.woman ? 0.009f : 0);
    b.isLeftLimb = side < 0;

    std::vector<Vec3> rim;
    for(const size_t corner : armhole)
        rim.push_back(b.At(corner).pos + Vec3(0, 0, ORIGIN_HEIGHT));
    // The rim repeats the trunk's corners because it needs places on the arm's patch. It copies
    // their weights as well, including the doubled last corner; otherwise a gap would open at the
    // shoulder when the arm moves.
    BodyMesh::Row last = b.AddRow(
        rim, PATCH_ARM, [](SkinVertex &, Vec3) {}, 1.475f);
    for(int i = 0; i <= LIMB; i++)
        b.TakeWeights(last.Corner(i), b.At(armhole[size_t(i % LIMB)]));

    // A cut across the arm; `out` points from its inner to its outer side.
    const auto add = [&](Vec3 middle, Vec3 out, float half, float depth, const Weigh &weigh, float colourFrom) {
        std::vector<Vec3> corners;
        for(int i = 0; i < LIMB; i++) {
            const float angle = float(i) / LIMB * 2 * PI;
            corners.push_back(middle + out * (-std::sin(angle) * side * half) + Vec3(0, -std::cos(angle) * depth, 0));
        }
        const BodyMesh::Row row = b.AddRow(corners, PATCH_ARM, weigh, colourFrom);
        b.Cover(last, row);
        last = row;
    };
    // Over the shoulder the cuts turn about the armpit like a fan, until the arm hangs. Its outer edge is a part of an
    // ellipse from the top of the shoulder down to the arm.
    const size_t below = side < 0 ? 6 : 2, above = (below + LIMB / 2) % LIMB;
    const Vec3 armpit = { rim[below].x, y, rim[below].z };
    // `wide` ends where the first hanging cut has its outer edge, so the curve of the shoulder
    // runs into the arm without a step.
    const float wide = joint + 0.049f + strong + sleeve - std::abs(armpit.x), high = rim[above].z - armpit.z;
    const struct {
        float degrees, inside, depth, share, colourFrom;
    } fan[] = { { 70, 0, 0.051f, 0.62f, 1.44f },
                { 42, 0.008f, 0.054f, 0.86f, 1.39f },
                { 8, 0.016f, 0.053f, 1, 1.33f } };
    for(const auto &f : fan) {
        const float angle = Radians(f.degrees), c = std::cos(angle), s = std::sin(angle);
        // Distance from the armpit to the ellipse in the direction of the angle, 3 % further out.
        // The cut then reaches from `inside` behind the armpit to this point: its middle is half
        // the difference, its half-width half the sum.
        const float reach = 1.03f / std::sqrt(c * c / (wide * wide) + s * s / (high * high));
        const Vec3 out = { c * side, 0, s };
        add(
            armpit + out * ((reach - f.inside) / 2), out, (reach + f.inside) / 2, f.depth + strong + sleeve,
            [&](SkinVertex &vertex, Vec3) {
                SetWeights(vertex, { { upper, f.share }, { BONE_CHEST, 1 - f.share } });
            },
            f.colourFrom);
    }
    const Weigh weigh = Along({ { 1.20f, upper }, { 1.08f, upper + 1 }, { 0.93f, upper + 1 }, { 0.87f, upper + 2 } });
    const auto hang = [&](float z, float outer, float inner, float depth, float cloth, float colourFrom = 0) {
        // Outer and inner are measured from the joint: 0.049 and 0.038 put the middle 5.5 mm
        // outwards with a half-width of 43.5 mm, before muscle and cloth.
        const float middle = joint + (outer - inner) / 2, half = (outer + inner) / 2 + strong + cloth;
        add({ middle * side, y, z }, { side, 0, 0 }, half, depth + strong + cloth, weigh, colourFrom);
    };
    // Cloth covers the cuts at or above the cuff. A cuff of 2 lies over the whole body, so bare
    // arms get none.
    const float cuff = HasBareArms(look.top) ? 2 : HasShortSleeves(look) ? 1.205f : 0.905f;
    const auto cloth = [&](float z) { return z >= cuff ? sleeve : 0; };
    hang(1.255f, 0.049f, 0.038f, 0.052f, cloth(1.255f));
    // A short sleeve ends in a step like the trunk's hem: its edge, then the bare arm 2 mm higher
    // inside.
    if(cuff > 1 && cuff < 2)
        hang(cuff, 0.045f, 0.042f, 0.049f, sleeve + 0.002f),
            hang(cuff + 0.002f, 0.044f, 0.041f, 0.046f, 0, cuff - 0.008f);
    else
        hang(1.195f, 0.044f, 0.041f, 0.047f, cloth(1.195f));
    hang(1.140f, 0.040f, 0.038f, 0.043f, cloth(1.140f));
    hang(1.085f, 0.042f, 0.038f, 0.043f, cloth(1.085f));
    hang(1.010f, 0.037f, 0.035f, 0.039f, cloth(1.010f));
    hang(0.905f, 0.026f, 0.026f, 0.029f, cloth(0.905f) * 0.8f);
    // Turns the end of a long sleeve inwards, 3 mm up. The hand starts at 0.930, above this end,
    // so the two overlap.
    if(cuff < 1)
        hang(0.908f, 0.018f, 0.018f, 0.020f, 0);
    AddHand(b, look, side);
}

// A tube from inside the trunk to the ankle, then one for the shoe. The leg begins at 0.965 while
// the trunk goes down to 0.828, so no gap shows between them. Fat counts in full down to 0.670, by
// 0.6 at the knee's upper side and not at all from 0.490 down.
static void AddLeg(BodyMesh &b, const Look &look, float side) {
    const int thigh = side < 0 ? BONE_L_THIGH : BONE_R_THIGH;
    const float x = HIP_SIDE * side, f = look.fat * 0.022f + (look.woman ? 0.003f : 0) + look.strong * 0.004f;
    const bool bare = look.legs == Legs::SKIRT || look.legs == Legs::SWIM || look.top == Top::DRESS;
    const bool isLong = !bare && look.legs != Legs::SHORTS;
    // Cloth goes on cuts at or above this height: 2 means none, 0 means the whole leg, and 0.54
    // ends shorts between the cuts at 0.560 and 0.535.
    const float hem = bare ? 2 : look.legs == Legs::SHORTS ? 0.54f : 0.0f;
    const float cloth = look.legs == Legs::SHORTS ? 0.018f : look.legs == Legs::TROUSERS ? 0.010f : 0.006f;
    b.isLeftLimb = side < 0;
    std::vector<Ring> rings;
    const auto ring = [&](float z, float side2, float front, float back, float y = 0) {
        const float c = z >= hem && z > 0.05f ? cloth : 0;
        rings.push_back({ z, side2 + c, front + c, back + c, x, y });
    };
    ring(0.965f, 0.058f + f, 0.068f + f, 0.078f + f);
    ring(0.885f, 0.080f + f, 0.083f + f, 0.096f + f);
    ring(0.790f, 0.077f + f, 0.080f + f, 0.086f + f);
    ring(0.670f, 0.066f + f, 0.072f + f, 0.071f + f);
    ring(0.560f, 0.055f + f * 0.6f, 0.064f + f * 0.6f, 0.055f + f * 0.6f);
    if(hem > 0.5f && hem < 1)
        ring(0.535f, 0.050f + f * 0.6f, 0.057f, 0.050f);
    ring(0.490f, 0.050f, 0.060f, 0.050f);
    ring(0.430f, 0.049f, 0.050f, 0.058f, -0.004f);
    ring(0.340f, 0.051f, 0.044f, 0.068f, -0.006f);
    ring(0.200f, isLong ? 0.049f : 0.036f, isLong ? 0.046f : 0.036f, isLong ? 0.056f : 0.044f, -0.004f);
    ring(0.072f, isLong ? 0.053f : 0.032f, isLong ? 0.064f : 0.036f, isLong ? 0.054f : 0.042f, -0.002f);
    // Between two levels with different bones the joint bends softly: at 0.505 thigh and shin have
    // half each. From 0.57 up to 0.89 the thigh alone holds the leg.
    b.Tube(rings, LIMB, PATCH_LEG,
           Along({ { 1.0f, BONE_PELVIS },
                   { 0.89f, thigh },
                   { 0.57f, thigh },
                   { 0.44f, thigh + 1 },
                   { 0.13f, thigh + 1 },
                   { 0.07f, thigh + 2 } }),
           BodyMesh::BOTTOM_CLOSED);

    const float small = look.woman ? 0.90f : 1.0f;
    const Weigh foot = Along({ { 0.14f, thigh + 1 }, { 0.09f, thigh + 2 } });
    const auto cut = [&](float z, float half, float toe, float heel, float blunt) {
        return Ring{ z, half * small, toe * small, heel, x, 0, blunt };
    };
    b.Tube({ cut(0.125f, 0.036f, 0.040f, 0.044f, 0), cut(0.090f, 0.040f, 0.074f, 0.057f, 0.1f),
             cut(0.064f, 0.043f, 0.132f, 0.064f, 0.4f), cut(0.040f, 0.045f, 0.180f, 0.068f, 0.7f),
             cut(0.020f, 0.047f, 0.194f, 0.072f, 0.8f), cut(0.000f, 0.046f, 0.192f, 0.071f, 0.8f) },
           LIMB, PATCH_SHOE, foot, BodyMesh::BOTTOM_CLOSED);
}

// The arms need the trunk's corners, so AddTrunk has to run before them. The rest matrices are set
// after Finish, which hands over the body.
Body MakeBody(const Look &look) {
    BodyMesh b;
    const Armholes armholes = AddTrunk(b, look);
    if(look.top == Top::DRESS || look.top == Top::COAT || look.legs == Legs::SKIRT)
        AddSkirt(b, look);
    for(float side : { -1.0f, 1.0f }) {
        AddArm(b, look, side, side < 0 ? armholes.left : armholes.right);
        AddLeg(b, look, side);
    }
    // The last leg was a right one, but the head should not depend on that order.
    b.isLeftLimb = false;
    AddHead(b, look);
    Body body = b.Finish();
    body.rest = RestMatrices();
    // The woman's arms were built round a narrower joint, so their bones move there too. The loop
    // runs from the left upper arm to the right fingers; the right collarbone lies between both
    // arms in the enum and keeps its place.
    for(int bone = BONE_L_UPPERARM; bone <= BONE_R_FINGERS; bone++)
        if(look.woman && bone != BONE_R_CLAVICLE)
            body.rest[size_t(bone)].pos.x = bone < BONE_R_CLAVICLE ? -WOMANS_SHOULDER : WOMANS_SHOULDER;
    return body;
}

} // namespace democity
