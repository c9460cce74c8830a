#include "people/BodyMesh.h"
#include <algorithm>

namespace democity {

constexpr float HEAD_Y = 0.012f; // its middle
static const Vec2 PATCH_SKIN = { PATCH_HAND.x + 16, PATCH_HAND.y + 20 };

static float HeadWidth(const Look &look) { return (look.woman ? 0.94f : 1.0f) + look.fat * 0.06f; }
static float JawWidth(const Look &look) { return HeadWidth(look) * (look.woman ? 0.90f : 1.0f) + look.fat * 0.08f; }

// Everything about the head belongs to its bone.
static void WithHead(SkinVertex &vertex, Vec3) { SetWeights(vertex, { { BONE_HEAD, 1 } }); }

static void AddEars(BodyMesh &b, const Look &look) {
    const float w = HeadWidth(look), y = HEAD_Y;
    const bool coversEars = look.hair == Hair::LONG || look.hair == Hair::BOB || look.hair == Hair::AFRO;
    if(!coversEars && look.hat != Hat::HELMET && look.hat != Hat::FIREMAN)
        for(float side : { -1.0f, 1.0f }) {
            const float x = 0.073f * w * side, out = 0.090f * w * side;
            const std::vector<Vec3> ear = { { x, y + 0.016f, 1.700f },
                                            { out, y - 0.010f, 1.706f },
                                            { x, y - 0.018f, 1.700f },
                                            { x, y + 0.010f, 1.646f },
                                            { out * 0.95f, y - 0.004f, 1.652f } };
            const std::vector<std::array<int, 3>> front = {
                { 0, 1, 4 }, { 0, 4, 3 }, { 1, 2, 4 }, { 2, 3, 4 }, { 0, 2, 1 }
            };
            std::vector<std::array<int, 3>> faces = front;
            if(side > 0)
                for(auto &face : faces)
                    std::swap(face[1], face[2]);
            b.Solid(ear, faces, PATCH_SKIN, WithHead);
        }
}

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
    const float lift = look.hat == Hat::NONE ? h : std::min(h, 0.006f);
    std::vector<Ring> shell = { { 1.806f + lift * 1.1f, 0.032f, 0.034f, 0.038f, 0, y - 0.012f },
                                { 1.793f + lift, 0.058f * w + lift, 0.060f + lift, 0.070f + lift, 0, y - 0.006f },
                                { 1.768f + lift * 0.5f, 0.071f * w + lift, 0.079f + lift * 0.8f, 0.089f + lift, 0,
                                  y - 0.004f },
                                { 1.735f, 0.076f * w + lift * 0.8f, 0.076f, 0.099f + lift, 0, y } };
    if(look.hair == Hair::LONG || look.hair == Hair::BOB) {
        const float end = look.hair == Hair::BOB ? 1.57f : 1.38f;
        shell.push_back({ 1.690f, 0.082f * w + lift, 0.030f, 0.104f + lift, 0, y });
        shell.push_back({ 1.620f, 0.082f * w + lift, 0.010f, 0.100f + lift, 0, y - 0.004f });
        if(look.hair == Hair::LONG)
            shell.push_back({ 1.500f, 0.086f, -0.034f, 0.094f + lift, 0, y - 0.016f });
        shell.push_back({ end, 0.070f, -0.044f, 0.090f + lift, 0, y - 0.020f });
    } else {
        shell.push_back({ 1.690f, 0.0755f * w + lift * 0.3f, 0.010f, 0.098f + lift * 0.7f, 0, y });
        shell.push_back({ 1.645f, 0.066f * w, -0.030f, 0.091f + lift * 0.2f, 0, y });
        shell.push_back({ 1.600f, 0.046f * w, -0.030f, 0.068f, 0, y });
    }
    const bool isLoose = look.hair == Hair::SHORT || look.hair == Hair::CURLY || look.hair == Hair::AFRO;
    for(size_t i = 0; i < 4; i++)
        shell[i].uneven = isLoose && look.hat == Hat::NONE ? 0.045f : 0.01f;
    return shell;
}

static void AddHair(BodyMesh &b, const Look &look) {
    if(look.hair == Hair::NONE || look.hat == Hat::HELMET || look.hat == Hat::FIREMAN)
        return;
    const Patch patch = HairPatchOf(look);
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

static void AddBeard(BodyMesh &b, const Look &look) {
    const float jaw = JawWidth(look), y = HEAD_Y;
    b.Tube({ { 1.648f, 0.070f * jaw, 0.086f, 0.004f, 0, y },
             { 1.625f, 0.073f * jaw, 0.096f, 0.004f, 0, y },
             { 1.590f, 0.066f * jaw, 0.100f, 0.004f, 0, y },
             { 1.555f, 0.040f * jaw, 0.078f, 0.004f, 0, y } },
           10, HairPatchOf(look), WithHead);
}

static void AddHat(BodyMesh &b, const Look &look) {
    const float y = HEAD_Y;
    const auto hat = [&](std::vector<Ring> rings) { b.Tube(rings, 12, PATCH_HAT, WithHead); };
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
        hat({ { 1.850f, 0.040f, 0.044f, 0.046f, 0, y },
              { 1.832f, 0.080f, 0.086f, 0.092f, 0, y },
              { 1.785f, 0.106f, 0.116f, 0.122f, 0, y },
              { 1.735f, 0.110f, 0.122f, 0.126f, 0, y },
              { 1.715f, 0.106f, 0.060f, 0.126f, 0, y },
              { 1.650f, 0.094f, 0.010f, 0.112f, 0, y } });
        break;
    case Hat::FIREMAN:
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

void AddHead(BodyMesh &b, const Look &look) {
    const Weigh weigh =
        Along({ { 1.565f, BONE_HEAD }, { 1.53f, BONE_NECK }, { 1.48f, BONE_NECK }, { 1.455f, BONE_CHEST } });
    const float w = HeadWidth(look), jaw = JawWidth(look);
    const float y = HEAD_Y;
    b.Tube({ { 1.812f, 0.030f, 0.030f, 0.036f, 0, y - 0.010f },
             { 1.800f, 0.052f * w, 0.054f, 0.066f, 0, y - 0.008f },
             { 1.775f, 0.068f * w, 0.074f, 0.088f, 0, y - 0.004f },
             { 1.735f, 0.076f * w, 0.086f, 0.098f, 0, y },
             { 1.705f, 0.077f * w, 0.087f, 0.099f, 0, y },
             { 1.685f, 0.076f * w, 0.083f, 0.097f, 0, y },
             { 1.655f, 0.074f * w, 0.088f, 0.092f, 0, y },
             { 1.625f, 0.068f * jaw, 0.089f, 0.082f, 0, y },
             { 1.595f, 0.058f * jaw, 0.087f, 0.064f, 0, y },
             { 1.572f, 0.042f * jaw, 0.078f, 0.040f, 0, y },
             { 1.560f, 0.030f * jaw, 0.050f, 0.030f, 0, y },
             { 1.530f, look.woman ? 0.045f : 0.061f, 0.048f, 0.054f, 0, 0 },
             { 1.455f, look.woman ? 0.050f : 0.068f, 0.044f, 0.054f, 0, -0.008f } },
           14, PATCH_HEAD, weigh, BodyMesh::TOP_CLOSED);
    const float tip = y + 0.116f, bridge = y + 0.084f;
    b.Solid({ { 0, bridge, 1.698f },
              { -0.016f, bridge, 1.648f },
              { 0.016f, bridge, 1.648f },
              { 0, tip, 1.656f },
              { 0, bridge, 1.642f } },
            { { 0, 1, 3 }, { 0, 3, 2 }, { 1, 4, 3 }, { 3, 4, 2 } }, PATCH_SKIN, WithHead);
    AddEars(b, look);
    AddHair(b, look);
    if(look.beard)
        AddBeard(b, look);
    AddHat(b, look);
}

} // namespace democity
