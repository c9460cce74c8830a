#include "people/BodyMesh.h"
#include "people/Easel.h"

// What makes cloth out of colours: folds, seams, and less light under arms, below hems and between the legs. Each rule
// says how bright a spot is; 1 leaves its colour.
namespace democity {

using Spot = Easel::Spot;

// A dark line with a bright one beside it, `distance` metres away.
static float Seam(float distance, float strength = 1) {
    return 1 - strength * (0.34f * Bump(distance, 0, 0.007f) - 0.12f * Bump(distance, 0.010f, 0.007f));
}

// Broad waves and thin creases that run round the body without a joint; `slant` makes them climb.
static float Folds(Spot p, float slant, uint32_t seed) {
    const float round = (p.side + 1) / 2;
    const float broad = Noise(round * 6 + p.z * slant, p.z * 9 + 2, 6, seed) - 0.5f;
    const float crease = 1 - std::abs(2 * Noise(round * 8 - p.z * slant, p.z * 15, 8, seed + 7) - 1);
    return 1 + 0.26f * broad - 0.12f * (std::pow(crease, 8.0f) - 0.25f);
}

static float Ribs(float metres) { return 0.88f + 0.12f * std::sin(metres * 2 * PI / 0.018f); }

// Half the way round a trunk is so long: places on its back as metres from the spine.
constexpr float HALF_ROUND = 0.46f;
static float FromSpine(Spot p) { return (1 - std::abs(p.side)) * HALF_ROUND; }

static float TrunkForm(Spot p) {
    const float side = std::abs(p.side);
    const float underArms = Bump(side, 0.5f, 0.17f) * SmoothStep(1.38f, 1.31f, p.z) * SmoothStep(0.95f, 1.15f, p.z);
    const float spine = Bump(side, 1, 0.09f) * SmoothStep(1.44f, 1.38f, p.z) * SmoothStep(1.0f, 1.08f, p.z);
    const float blades = 0.10f * Bump(side, 0.80f, 0.12f) * Bump(p.z, 1.37f, 0.07f) -
                         0.10f * Bump(side, 0.80f, 0.15f) * Bump(p.z, 1.25f, 0.07f);
    const float chest = 0.06f * Bump(side, 0.17f, 0.14f) * Bump(p.z, 1.37f, 0.06f) -
                        0.08f * Bump(side, 0.17f, 0.16f) * Bump(p.z, 1.265f, 0.05f);
    return Mix(0.86f, 1.10f, SmoothStep(0.92f, 1.46f, p.z)) * (1 - 0.38f * underArms) * (1 - 0.15f * spine) *
           (1 + blades + chest);
}

// Where the parts of a top are sewn together, seen from behind.
static float BackSeams(const Look &look, Spot p, float hem) {
    const float out = FromSpine(p);
    const bool isBack = std::abs(p.side) > 0.58f;
    float light = 1;
    switch(look.top) {
    case Top::JACKET:
        if(p.z < hem + 0.045f)
            return Ribs(p.side * HALF_ROUND) * Seam(hem + 0.043f - p.z);
        if(isBack && p.z < 1.387f)
            light *= Seam(out - 0.095f, 0.8f); // pleats for the arms
        return isBack ? light * Seam(1.387f - p.z) : light;
    case Top::HOODIE:
        if(p.z < hem + 0.05f)
            return Ribs(p.side * HALF_ROUND) * Seam(hem + 0.048f - p.z);
        return isBack ? Seam(p.z - 1.37f - out * out * 6) : 1; // the hood lies there
    case Top::SUIT:
    case Top::COAT: return isBack && p.z < 1.47f ? Seam(out, p.z < 1.0f ? 2 : 0.8f) : 1;
    case Top::SHIRT:
    case Top::UNIFORM: return isBack ? Seam(1.402f - p.z, 0.8f) : 1;
    default: return 1;
    }
}

// Pockets, yoke and seams of jeans. `x` metres from the middle, at the back of the body.
static float JeansBack(float x, float z) {
    const float aside = std::abs(x - 0.088f);
    const float inPocket = std::min({ 0.060f - aside, 0.925f - z, z - 0.795f - 0.25f * aside });
    return Seam(inPocket, 1.1f) * (1 + 0.05f * SmoothStep(0, 0.02f, inPocket)) * Seam(x, 0.9f);
}

static void ShadeTrunk(Easel &easel, const Look &look) {
    const float hem = HemOf(look), waist = hem > 0 ? hem : 0.985f;
    const bool isBare = look.top == Top::BARE || look.top == Top::BIKINI, hasCollar = HasCollar(look.top);
    easel.Each(PATCH_TRUNK, [&](Spot p, Colour old) {
        float light = TrunkForm(p);
        if(p.z < waist) {
            const float turn = (p.side + 1) * PI;
            light = 0.98f * Folds(p, 3, look.seed + 20) * (1 - 0.42f * SmoothStep(waist - 0.05f, waist, p.z));
            if(look.legs == Legs::JEANS && std::cos(turn) > 0.1f)
                light *= JeansBack(std::abs(std::sin(turn)) * 0.165f, p.z);
        } else if(!isBare) {
            const float loose = 0.5f + 0.8f * Bump(p.z, 1.08f, 0.20f);
            light *= 1 + (Folds(p, 5, look.seed) - 1) * loose;
            light *= BackSeams(look, p, hem);
            if(hasCollar)
                light *= 1 - 0.30f * Bump(p.z, 1.490f, 0.010f);
        }
        return old * light;
    });
}

static void ShadeArms(Easel &easel, const Look &look) {
    const bool isBare = HasBareArms(look.top), isShort = HasShortSleeves(look);
    const bool hasBand = look.top == Top::JACKET || look.top == Top::HOODIE;
    easel.Each(PATCH_ARM, [&](Spot p, Colour old) {
        float light = Mix(0.94f, 1.10f, SmoothStep(1.15f, 1.45f, p.z)) * (1 - 0.34f * Bump(p.side, -0.5f, 0.34f));
        const bool isCloth = !isBare && (!isShort || p.z > 1.2f);
        if(isCloth) {
            light *= 1 + (Folds(p, 7, look.seed + 40) - 1) * 0.8f;
            light *= Seam(1.462f - p.z, 0.9f); // where the sleeve is sewn in
            const float elbow = Bump(p.z, 1.14f, 0.085f) * (isShort ? 0 : 1);
            light *= 1 - 0.14f * elbow * std::sin(p.z * 190 + 2.5f * std::sin(p.side * PI));
            if(hasBand && p.z < 0.950f)
                light *= Ribs(p.side * 0.11f) * Seam(0.948f - p.z);
        } else if(isShort) {
            light *= 1 - 0.35f * SmoothStep(1.16f, 1.2f, p.z);
        }
        return old * light;
    });
}

static void ShadeLegs(Easel &easel, const Look &look) {
    const bool isLong = (look.legs == Legs::JEANS || look.legs == Legs::TROUSERS) && look.top != Top::DRESS;
    easel.Each(PATCH_LEG, [&](Spot p, Colour old) {
        const float turn = (p.side + 1) * PI;
        float light = 1 - 0.36f * Bump(p.side, -0.5f, 0.36f) * SmoothStep(0.35f, 0.80f, p.z);
        light *= Mix(0.86f, 1.0f, SmoothStep(0.08f, 0.5f, p.z));
        if(isLong) {
            light *= Folds(p, 4, look.seed + 60);
            const float bend = Bump(p.z, 0.50f, 0.09f) * SmoothStep(0.45f, 0.9f, std::abs(p.side));
            const float shoe = Bump(p.z, 0.12f, 0.10f);
            light *= 1 - 0.15f * bend * std::sin(p.z * 170 + 2 * std::sin(turn));
            light *= 1 - 0.13f * shoe * std::sin(p.z * 210 + 3 * std::sin(turn));
            if(look.legs == Legs::JEANS) {
                const float worn = Bump(p.z, 0.70f, 0.22f) * Bump(std::abs(p.side), p.side < 0 ? 0 : 0.05f, 0.40f) +
                                   0.6f * Bump(p.z, 0.72f, 0.16f) * Bump(std::abs(p.side), 1, 0.35f);
                light *= 1 + 0.18f * worn;
                if(p.z > 0.78f && std::cos(turn) > 0.1f)
                    light *= JeansBack(0.095f - std::sin(turn) * 0.082f, p.z);
            }
        }
        return old * light;
    });
    easel.Each(PATCH_SKIRT, [&](Spot p, Colour old) {
        return old * Mix(0.85f, 1.05f, SmoothStep(0.45f, 0.95f, p.z)) *
               Folds({ p.side, p.z * 0.3f }, 0, look.seed + 80);
    });
}

void ShadeClothes(Easel &easel, const Look &look) {
    ShadeTrunk(easel, look);
    ShadeArms(easel, look);
    ShadeLegs(easel, look);
}

} // namespace democity
