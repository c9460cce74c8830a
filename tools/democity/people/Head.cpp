/*
 * Builds the head with neck, ears, hair, beard and hat as skin of a BodyMesh, in metres of
 * standing height. AddHead lays rows of corners from the skull down to the chest, then calls
 * helpers for what sits on it, which choose their shapes by the look. Skull, hair and hats are
 * fitted to one another by their numbers: what one hides, another may leave open. At the end all
 * that was added is lowered together, so a new part must come before that step.
 */
#include "people/BodyMesh.h"
#include <algorithm>

namespace democity {

constexpr float HEAD_Y = 0.012f; // its middle

static float HeadWidth(const Look &look) { return (look.woman ? 0.94f : 1.0f) + look.fat * 0.06f; }
// Fat counts more at the jaw: with fat 1 a man's skull gets 1.06 and his jaw 1.06 + 0.08 = 1.14.
static float JawWidth(const Look &look) { return HeadWidth(look) * (look.woman ? 0.90f : 1.0f) + look.fat * 0.08f; }

// Everything about the head belongs to its bone.
static void WithHead(SkinVertex &vertex, Vec3) { SetWeights(vertex, { { BONE_HEAD, 1 } }); }

// An ear stands off the head at its back; behind its rim skin leads to the head again.
static void AddEars(BodyMesh &b, const Look &look) {
    const bool coversEars = look.hair == Hair::LONG || look.hair == Hair::BOB || look.hair == Hair::AFRO;
    if(coversEars || look.hat == Hat::HELMET || look.hat == Hat::FIREMAN)
        return;
    // Seen from the side: forwards, up, and away from the head.
    const Vec3 corners[] = { { 0.012f, 1.699f, 0.000f },  { 0.001f, 1.710f, 0.010f },  { -0.015f, 1.706f, 0.017f },
                             { -0.019f, 1.688f, 0.016f }, { -0.009f, 1.665f, 0.010f }, { 0.006f, 1.649f, 0.004f },
                             { 0.013f, 1.672f, -0.001f }, { -0.002f, 1.684f, 0.003f }, // the last one: its hollow
                             { -0.008f, 1.688f, -0.006f } };                           // behind it
    std::vector<std::array<int, 3>> faces = { { 7, 0, 1 }, { 7, 1, 2 }, { 7, 2, 3 }, { 7, 3, 4 },
                                              { 7, 4, 5 }, { 7, 5, 6 }, { 7, 6, 0 }, { 8, 2, 1 },
                                              { 8, 3, 2 }, { 8, 4, 3 }, { 8, 5, 4 } };
    for(const float side : { -1.0f, 1.0f }) {
        std::vector<BodyMesh::Point> points;
        // Height runs along the patch's x, so the ear lies on its side, as PaintEar paints it.
        // Height 1.649 gives share 0 and 1.710 gives 1, and a margin of 1.5 pixels stays free at
        // either end.
        for(const Vec3 &corner : corners)
            points.push_back({ { (0.0735f * HeadWidth(look) + corner.z) * side, HEAD_Y + corner.x, corner.y },
                               { PATCH_EAR.x + 1.5f + (corner.y - 1.649f) / 0.061f * (PATCH_EAR.width - 3),
                                 PATCH_EAR.y + 1.5f + (0.013f - corner.x) / 0.032f * (PATCH_EAR.height - 3) } });
        b.Skin(points, faces, WithHead);
        // Mirrored corners would turn the faces inside out, so the second ear gets them the other
        // way round.
        for(auto &face : faces)
            std::swap(face[1], face[2]);
    }
}

// Ponytails count as long although HairShell gives them the short shell; PaintHair therefore does
// not fade their picture at the neck.
bool HasLongHair(Hair hair) { return hair == Hair::LONG || hair == Hair::BOB || hair == Hair::PONYTAIL; }

static Patch HairPatchOf(const Look &look) { return HairPatch(look.hat != Hat::NONE, HasLongHair(look.hair)); }

// Hair is a shell round the skull; in front it dives below the skin where the hairline is. Short hair gets thinner
// towards the neck, where its picture fades into skin.
static std::vector<Ring> HairShell(const Look &look) {
    const float w = HeadWidth(look), y = HEAD_Y;
    const float h = look.hair == Hair::AFRO    ? 0.055f
                    : look.hair == Hair::CURLY ? 0.024f
                    : look.hair == Hair::CROP  ? 0.005f
                                               : 0.013f;
    // Hats have fixed sizes, so hair under them is pressed to 6 mm at most: an afro's 55 become 6,
    // a crop keeps its 5. At 1.768 a head of width 1 then has hair to 0.077 at the side, inside
    // the bandana's 0.080.
    const float lift = look.hat == Hat::NONE ? h : std::min(h, 0.006f);
    // The hairline lies where shell and skull cross. With 13 mm of hair the front reaches 0.085 at
    // 1.768, where the skull has 0.073, but only 0.076 at 1.735, where the skull has about 0.085.
    std::vector<Ring> shell = { { 1.811f + lift * 1.1f, 0.028f, 0.030f, 0.036f, 0, y - 0.012f },
                                { 1.796f + lift, 0.053f * w + lift, 0.058f + lift, 0.070f + lift, 0, y - 0.006f },
                                { 1.768f + lift * 0.5f, 0.071f * w + lift, 0.079f + lift * 0.8f, 0.089f + lift, 0,
                                  y - 0.004f },
                                { 1.735f, 0.076f * w + lift * 0.8f, 0.076f, 0.099f + lift, 0, y } };
    if(look.hair == Hair::LONG || look.hair == Hair::BOB) {
        const float end = look.hair == Hair::BOB ? 1.57f : 1.38f;
        shell.push_back({ 1.690f, 0.082f * w + lift, 0.030f, 0.104f + lift, 0, y });
        shell.push_back({ 1.620f, 0.082f * w + lift, 0.010f, 0.100f + lift, 0, y - 0.004f });
        // A negative front puts the front edge behind the middle, so that long hair hangs at the
        // back and leaves the throat free.
        if(look.hair == Hair::LONG)
            shell.push_back({ 1.500f, 0.086f, -0.034f, 0.094f + lift, 0, y - 0.016f });
        shell.push_back({ end, 0.070f, -0.044f, 0.090f + lift, 0, y - 0.020f });
    } else {
        shell.push_back({ 1.690f, 0.0755f * w + lift * 0.3f, 0.010f, 0.098f + lift * 0.7f, 0, y });
        shell.push_back({ 1.645f, 0.063f * JawWidth(look), -0.030f, 0.091f + lift * 0.2f, 0, y });
        // This ring lies inside the neck, 0.068 behind against the 0.074 of the skull's cut at
        // 1.602, so AddHair can leave the lower end of short hair open.
        shell.push_back({ 1.600f, 0.046f * w, -0.030f, 0.068f, 0, y });
    }
    const bool isLoose = look.hair == Hair::SHORT || look.hair == Hair::CURLY || look.hair == Hair::AFRO;
    // Touches just the four rings made before the branches, which are there for every kind of
    // hair.
    for(size_t i = 0; i < 4; i++)
        shell[i].uneven = isLoose && look.hat == Hat::NONE ? 0.045f : 0.01f;
    return shell;
}

static void AddHair(BodyMesh &b, const Look &look) {
    if(look.hair == Hair::NONE || look.hat == Hat::HELMET || look.hat == Hat::FIREMAN)
        return;
    const Patch patch = HairPatchOf(look);
    // Down to 1.50 the hair follows the head, from 1.40 on the chest, and in between both, so the
    // ends of long hair at 1.38 stay with the trunk when the head turns.
    b.Tube(HairShell(look), 12, patch, Along({ { 1.62f, BONE_HEAD }, { 1.50f, BONE_HEAD }, { 1.40f, BONE_CHEST } }),
           HasLongHair(look.hair) ? BodyMesh::BOTH_CLOSED : BodyMesh::TOP_CLOSED);
    if(look.hair == Hair::BUN)
        b.Tube({ { 1.800f, 0.020f, 0.020f, 0.020f, 0, -0.096f },
                 { 1.785f, 0.040f, 0.038f, 0.040f, 0, -0.100f },
                 { 1.755f, 0.042f, 0.040f, 0.042f, 0, -0.104f },
                 { 1.730f, 0.022f, 0.022f, 0.022f, 0, -0.100f } },
               8, patch, WithHead);
    if(look.hair == Hair::PONYTAIL)
        b.Tube({ { 1.760f, 0.018f, 0.020f, 0.016f, 0, -0.100f },
                 { 1.740f, 0.028f, 0.022f, 0.026f, 0, -0.124f },
                 { 1.640f, 0.030f, 0.022f, 0.024f, 0, -0.136f },
                 { 1.520f, 0.014f, 0.012f, 0.012f, 0, -0.122f } },
               6, patch, WithHead);
}

// What stands off the chin; cheeks and upper lip are painted.
static void AddBeard(BodyMesh &b, const Look &look) {
    const float jaw = JawWidth(look), y = HEAD_Y;
    // Starts just inside the chin, with 0.080 to the front where the skull has 0.082 at 1.602, and
    // stands out further down. The small reach to the back keeps its rear hidden in the head.
    b.Tube({ { 1.606f, 0.050f * jaw, 0.080f, 0.004f, 0, y },
             { 1.594f, 0.054f * jaw, 0.096f, 0.004f, 0, y },
             { 1.572f, 0.046f * jaw, 0.098f, 0.004f, 0, y },
             { 1.548f, 0.030f * jaw, 0.076f, 0.004f, 0, y } },
           10, HairPatchOf(look), WithHead);
}

static void AddHat(BodyMesh &b, const Look &look) {
    const float y = HEAD_Y;
    const auto hat = [&](std::vector<Ring> rings) { b.Tube(rings, 12, PATCH_HAT, WithHead); };
    // The rear edge is sunk into the hat: for the cap it lies at 0.060, while the hat's front is
    // at 0.110, and the tip at 0.090 + 0.075 * 1.2 = 0.180. The last three faces are the first
    // three turned round, so that the peak shows from below too.
    const auto peak = [&](float z, float reach, float drop, float half) {
        const Vec2 spot = { PATCH_HAT.x + 20, PATCH_HAT.y + 58 };
        const float front = y + 0.078f;
        b.Solid({ { -half, front - 0.03f, z },
                  { half, front - 0.03f, z },
                  { half * 0.7f, front + reach, z - drop },
                  { -half * 0.7f, front + reach, z - drop },
                  { 0, front + reach * 1.2f, z - drop } },
                { { 0, 1, 2 }, { 0, 2, 3 }, { 3, 2, 4 }, { 0, 2, 1 }, { 0, 3, 2 }, { 3, 4, 2 } }, spot, WithHead);
    };
    switch(look.hat) {
    case Hat::NONE: break;
    case Hat::CAP:
        hat({ { 1.836f, 0.030f, 0.034f, 0.036f, 0, y },
              { 1.822f, 0.066f, 0.070f, 0.076f, 0, y },
              { 1.785f, 0.086f, 0.096f, 0.104f, 0, y },
              { 1.742f, 0.088f, 0.098f, 0.108f, 0, y } });
        peak(1.752f, 0.075f, 0.016f, 0.072f);
        break;
    case Hat::PEAKED:
        hat({ { 1.852f, 0.096f, 0.106f, 0.100f, 0, y },
              { 1.828f, 0.118f, 0.128f, 0.122f, 0, y },
              { 1.800f, 0.092f, 0.102f, 0.110f, 0, y },
              { 1.748f, 0.087f, 0.097f, 0.107f, 0, y } });
        peak(1.756f, 0.058f, 0.024f, 0.076f);
        break;
    case Hat::BERET:
        hat({ { 1.838f, 0.060f, 0.060f, 0.060f, 0.014f, y },
              { 1.822f, 0.102f, 0.098f, 0.110f, 0.012f, y },
              { 1.790f, 0.100f, 0.096f, 0.112f, 0.008f, y },
              { 1.756f, 0.086f, 0.095f, 0.107f, 0, y } });
        break;
    case Hat::HELMET:
        // Below 1.735 the front shrinks from 0.122 to 0.010, which frees the face, while sides and
        // back still cover ears and neck.
        hat({ { 1.850f, 0.040f, 0.044f, 0.046f, 0, y },
              { 1.832f, 0.080f, 0.086f, 0.092f, 0, y },
              { 1.785f, 0.106f, 0.116f, 0.122f, 0, y },
              { 1.735f, 0.110f, 0.122f, 0.126f, 0, y },
              { 1.715f, 0.106f, 0.060f, 0.126f, 0, y },
              { 1.650f, 0.094f, 0.010f, 0.112f, 0, y } });
        break;
    case Hat::FIREMAN:
        // The ring at 1.742 is the brim, longer behind than in front; the narrower one under it
        // closes its lower side.
        hat({ { 1.866f, 0.030f, 0.046f, 0.046f, 0, y },
              { 1.846f, 0.074f, 0.090f, 0.092f, 0, y },
              { 1.790f, 0.100f, 0.112f, 0.118f, 0, y },
              { 1.756f, 0.104f, 0.118f, 0.122f, 0, y },
              { 1.742f, 0.126f, 0.150f, 0.180f, 0, y },
              { 1.734f, 0.100f, 0.100f, 0.110f, 0, y } });
        break;
    case Hat::STRAW:
        hat({ { 1.862f, 0.050f, 0.060f, 0.060f, 0, y },
              { 1.850f, 0.078f, 0.088f, 0.094f, 0, y },
              { 1.776f, 0.088f, 0.098f, 0.106f, 0, y },
              { 1.762f, 0.190f, 0.200f, 0.200f, 0, y },
              { 1.756f, 0.090f, 0.090f, 0.090f, 0, y } });
        break;
    case Hat::BANDANA:
        hat({ { 1.824f, 0.030f, 0.034f, 0.036f, 0, y },
              { 1.812f, 0.062f, 0.066f, 0.074f, 0, y },
              { 1.775f, 0.080f, 0.092f, 0.100f, 0, y },
              { 1.738f, 0.084f, 0.094f, 0.106f, 0, y } });
        break;
    }
}

// A level cut through the head: an oval, and how much further forward the face stands at its first four columns.
struct HeadCut {
    float z, side, front, back;
    float nose, besideNose, eye, temple;
    bool isJaw;
};
static const HeadCut headCuts[] = {
    { 1.812f, 0.030f, 0.020f, 0.046f, 0, 0, 0, 0, false },
    { 1.797f, 0.055f, 0.048f, 0.076f, 0, 0, 0, 0, false },
    { 1.768f, 0.070f, 0.073f, 0.093f, 0, 0, 0, 0, false },
    { 1.732f, 0.0765f, 0.085f, 0.099f, 0, 0, 0, 0, false },
    { 1.706f, 0.0770f, 0.086f, 0.099f, 0.001f, 0.003f, 0.004f, 0.002f, false }, // brows
    { 1.690f, 0.0765f, 0.084f, 0.098f, 0, -0.006f, -0.006f, -0.002f, false },   // eyes
    { 1.672f, 0.0760f, 0.084f, 0.096f, 0.011f, -0.001f, 0, 0.003f, false },     // cheekbones
    { 1.653f, 0.0745f, 0.084f, 0.093f, 0.025f, 0.005f, 0.001f, 0.002f, false }, // tip of the nose
    { 1.642f, 0.0730f, 0.084f, 0.090f, 0.011f, 0.003f, 0, 0, true },            // its end
    { 1.618f, 0.0690f, 0.084f, 0.084f, 0.009f, 0.007f, 0, -0.002f, true },      // mouth
    { 1.602f, 0.0630f, 0.082f, 0.074f, 0.004f, 0.003f, -0.002f, -0.003f, true },
    { 1.582f, 0.0530f, 0.081f, 0.056f, 0.009f, 0.007f, 0.001f, -0.003f, true }, // chin
    { 1.564f, 0.0340f, 0.070f, 0.034f, 0.004f, 0.003f, 0, 0, true },
};

// A row starts at the back, passes the nose at i = half and stops one short of the back, as AddRow
// sets the first corner there once more. The columns are those that FindFaceSpot reads, so picture
// and mesh meet.
static std::vector<Vec3> CornersOf(const HeadCut &cut, const Look &look) {
    const float side = cut.side * (cut.isJaw ? JawWidth(look) : HeadWidth(look));
    // Everybody has a nose of his own.
    const float nose = (look.woman ? 0.72f : 0.90f) + 0.04f * float(look.seed % 7), bones = look.woman ? 0.7f : 1.0f;
    // With seed 6 a man's factor is 0.90 + 0.24 = 1.14, and the tip of his nose stands out 28.5 mm
    // instead of 25. Cuts of the jaw keep their middle as it is, or mouth and chin would move with
    // the nose.
    const float forward[] = { cut.nose * (cut.isJaw ? 1 : nose), cut.besideNose * bones, cut.eye * bones, cut.temple };
    std::vector<Vec3> corners;
    const int half = int(HEAD_COLUMNS.size()) - 1;
    for(int i = 0; i < 2 * half; i++) {
        const size_t column = size_t(std::abs(i - half));
        const float turn = Radians(HEAD_COLUMNS[column]), y = std::cos(turn);
        corners.push_back({ std::sin(turn) * side * (i < half ? -1.0f : 1.0f),
                            HEAD_Y + y * (y > 0 ? cut.front : cut.back) + (column < 4 ? forward[column] : 0), cut.z });
    }
    return corners;
}

void AddHead(BodyMesh &b, const Look &look) {
    const size_t first = b.NumVertices();
    // The last cut at 1.455 follows the chest wholly, so the lower edge of the neck stays with the
    // trunk when the head turns.
    const Weigh weigh =
        Along({ { 1.565f, BONE_HEAD }, { 1.53f, BONE_NECK }, { 1.48f, BONE_NECK }, { 1.455f, BONE_CHEST } });
    const bool isBald = look.hair == Hair::NONE && look.hat == Hat::NONE;
    // With hair or a hat the first two cuts are dropped and the skull stays open above 1.768, so
    // whatever covers it must be closed at its top.
    std::vector<HeadCut> cuts(std::begin(headCuts) + (isBald ? 0 : 2), std::end(headCuts)); // nobody sees its top
    cuts.push_back({ 1.530f, look.woman ? 0.045f : 0.061f, 0.036f, 0.066f, 0, 0, 0, 0, false });
    cuts.push_back({ 1.455f, look.woman ? 0.050f : 0.068f, 0.024f, 0.074f, 0, 0, 0, 0, false });
    BodyMesh::Row last = b.AddRow(CornersOf(cuts[0], look), PATCH_HEAD, weigh);
    if(isBald)
        b.Close(last, true);
    for(size_t i = 1; i < cuts.size(); i++) {
        const BodyMesh::Row row = b.AddRow(CornersOf(cuts[i], look), PATCH_HEAD, weigh);
        b.Cover(last, row);
        last = row;
    }
    AddEars(b, look);
    AddHair(b, look);
    if(look.beard)
        AddBeard(b, look);
    AddHat(b, look);
    // Must run once and after all parts, since weights and pictures were taken from the heights
    // before it. Eyes at 1.690 sink to 1.664, the edge at 1.455 stays, and the neck between gets
    // shorter.
    for(size_t i = first; i < b.NumVertices(); i++) // shoulders hang lower than in life: the neck makes up for it
        b.Lower(i, 0.026f * SmoothStep(1.46f, 1.56f, b.At(i).pos.z + ORIGIN_HEIGHT));
}

} // namespace democity
