/*
 * Paints the skin of the head, the ears and the hair into the atlas. Each pixel of the head is
 * first turned into a place on the face in millimetres and degrees, and from that a painter mixes
 * its colour by laying layers over plain skin; later layers cover earlier ones, so their order
 * counts. Hair gets a patch of its own, with strands made by noise. One helper gives the hair
 * colour to scalp, brows, beard and strands alike, so that they match.
 */
#include "people/Easel.h"

namespace democity {

static Colour HairColour(const Look &look) {
    return look.old ? Mix(look.hairColour, Colour(0.72f, 0.72f, 0.72f), 0.7f) : look.hairColour;
}

// A face is told in millimetres: x from its middle to either side, y up from the eyes.
constexpr float EYES_HEIGHT = 1.690f, HALF_WIDTH = 76.5f;

// Left and right share one mirrored set of places: x is folded to one side, so a nostril or an eye
// is told once and shows twice. Behind the ears x shrinks again, as it follows the sine of the
// turn, and then the turn has to tell nape from nose.
struct FaceSpot {
    float x, y;
    float turn;     // degrees from the nose
    bool isOnRight; // of the person: light falls on both eyes from one side
};

// The mesh is flat between two columns of corners, so x is mixed between their two sines and not
// taken from the mixed angle. With columns at 0 and 20 degrees, the middle lies at 76.5 * 0.342 /
// 2 = 13.1 mm.
static FaceSpot FindFaceSpot(Easel::Spot p) {
    const auto pixel = [](float side) { return PATCH_HEAD.Pixel(side, 0).x; };
    const float steps = float(HEAD_COLUMNS.size() - 1), side = std::abs(p.side);
    // At a side of exactly 1 the product is the last index; the limit keeps column + 1 inside the
    // table.
    const size_t column = std::min(size_t(side * steps), HEAD_COLUMNS.size() - 2);
    const float from = pixel(float(column) / steps), to = pixel(float(column + 1) / steps);
    const float t = (pixel(side) - from) / (to - from);
    const auto aside = [](float turn) { return HALF_WIDTH * std::sin(Radians(turn)); };
    const float a = HEAD_COLUMNS[column], b = HEAD_COLUMNS[column + 1];
    // Heights fit the cuts of the head in Head.cpp: the mouth's cut at 1.618 gives -72, where
    // Mouth draws its line, and the nose's tip at 1.653 gives -37. Move one and the other must
    // follow.
    return { Mix(aside(a), aside(b), t), (p.z - EYES_HEIGHT) * 1000, Mix(a, b, t), p.side > 0 };
}

class FacePainter {
public:
    FacePainter(const Look &look, float fineness)
        : m_look(look), m_hair(HairColour(look)), m_shade(look.skin * Colour(0.62f, 0.46f, 0.42f)),
          m_edge(1.3f / fineness) {
        // From 0.6 at seed 0 to 2.6 at seed 4; Mouth lifts its corners by 1.3 times this, so by
        // 0.8 to 3.4 mm.
        m_smile = 0.6f + 0.5f * float(look.seed % 5);
    }

    Colour At(const FaceSpot &p) const {
        Colour c = m_look.skin;
        // Without this test the nose would come again at the nape: 170 degrees gives x = 13 mm,
        // just as 10 degrees does.
        if(p.turn < 88) {
            Form(c, p);
            // Fades the shading out before the test above cuts it off, so that no seam shows; the
            // features laid afterwards keep their strength.
            c = Mix(c, m_look.skin, SmoothStep(64, 88, p.turn));
            Nose(c, p);
            Mouth(c, p);
            Eye(c, p);
            Brow(c, p);
        }
        Lay(c, m_shade, 0.42f * SmoothStep(-112, -134, p.y)); // below the chin
        Beard(c, p);
        HairLine(c, p);
        if((m_look.glasses || m_look.sunglasses) && p.turn < 100)
            Glasses(c, p);
        return c;
    }

private:
    const Look &m_look;
    Colour m_hair, m_shade;
    float m_edge; // mm over which a line gets soft
    float m_smile;

    static void Lay(Colour &under, Colour colour, float share) { under = Mix(under, colour, Clamp(share, 0, 1)); }
    // 1 inside, 0 outside; `depth` mm from the edge
    float Inside(float depth) const { return SmoothStep(-m_edge, m_edge, depth); }
    float Line(float distance, float thickness) const { return Inside(thickness / 2 - std::abs(distance)); }
    static float Soft(const FaceSpot &p, float x, float y, float width, float height) {
        const float a = (p.x - x) / width, b = (p.y - y) / height;
        return std::exp(-a * a - b * b);
    }

    void Form(Colour &c, const FaceSpot &p) const {
        const Colour light = Mix(m_look.skin, Colour(1, 0.94f, 0.86f), 0.5f),
                     red = m_look.skin * Colour(1.08f, 0.6f, 0.52f);
        Lay(c, m_shade, 0.34f * Soft(p, 15, 3, 8, 9) + 0.16f * Soft(p, 33, 8, 20, 6)); // hollows of the eyes
        Lay(c, m_shade, 0.16f * Soft(p, 60, -52, 14, 26));                             // below the cheekbones
        Lay(c, red, (m_look.woman ? 0.30f : 0.15f) * Soft(p, 42, -34, 17, 14));
        Lay(c, light,
            0.34f * Soft(p, 40, -20, 16, 7) + 0.22f * Soft(p, 0, 42, 34, 16) + 0.25f * Soft(p, 0, -106, 12, 7));
        // From the nose to the corners of the mouth.
        const float fold = 17 + (-48 - p.y) * 0.55f;
        // The fold leans outwards, from 17 mm beside the middle at -48 to 30 mm at -72, just past
        // the corner of the mouth.
        if(p.y < -44 && p.y > -72)
            Lay(c, m_shade, (m_look.old ? 0.50f : 0.13f) * Bump(p.x, fold, 6));
        if(m_look.old) {
            for(const float line : { 32.0f, 41.0f })
                Lay(c, m_shade, 0.45f * Bump(p.y + p.x * p.x * 0.003f, line, 2.2f) * SmoothStep(42, 25, p.x));
            Lay(c, m_shade, 0.40f * Bump(p.y, -12 + 0.02f * (p.x - 32) * (p.x - 32), 2.4f) * Bump(p.x, 32, 18));
        }
    }

    void Nose(Colour &c, const FaceSpot &p) const {
        const Colour light = Mix(m_look.skin, Colour(1, 0.95f, 0.88f), 0.6f);
        const float onRidge = SmoothStep(-46, -30, p.y) * SmoothStep(6, -6, p.y);
        Lay(c, m_shade, 0.22f * Bump(p.x, 10, 7) * onRidge);
        Lay(c, light, 0.32f * Bump(p.x, 0, 5) * onRidge + 0.3f * Soft(p, 0, -35, 5, 4));
        Lay(c, m_shade, 0.45f * Bump(p.y, -46, 6) * SmoothStep(17, 10, p.x)); // below it
        Lay(c, m_shade * 0.45f, 0.85f * Soft(p, 6.5f, -43.5f, 3.6f, 2.2f));
        Lay(c, m_shade, 0.18f * Bump(p.x, 0, 3.5f) * Bump(p.y, -57, 8));
    }

    void Mouth(Colour &c, const FaceSpot &p) const {
        const float half = m_look.woman ? 24.0f : 27.0f, along = p.x / half;
        const float line = -72 + m_smile * 1.3f * along * along;
        Lay(c, m_shade, 0.30f * Soft(p, 0, -86, 15, 4));
        // Past the corner the power below would have a negative base and give no number.
        if(along < 1) {
            const float arch = std::pow(1 - along * along, 0.7f);
            const float upper = (m_look.woman ? 6.6f : 4.8f) * arch * (1 - 0.25f * Bump(p.x, 0, 6));
            const float lower = (m_look.woman ? 8.2f : 6.6f) * arch;
            const Colour lips = m_look.woman ? Mix(m_look.skin, Colour(0.74f, 0.20f, 0.24f), 0.62f)
                                             : m_look.skin * Colour(0.88f, 0.62f, 0.57f);
            Lay(c, lips * 0.84f, Inside(std::min(line + upper - p.y, p.y - line)));
            Lay(c, Mix(lips, Colour(1, 0.85f, 0.8f), 0.25f * Soft(p, 0, line - lower * 0.5f, 11, 2)),
                Inside(std::min(line - p.y, p.y - line + lower)));
        }
        Lay(c, m_shade * 0.42f, 0.9f * Line(p.y - line, 1.5f) * SmoothStep(half + 2, half - 2, p.x));
        Lay(c, m_shade, 0.4f * Soft(p, half + 1, line + 0.5f, 3, 3)); // corners
    }

    void Eye(Colour &c, const FaceSpot &p) const {
        const float half = 17, x = p.x - 33, along = x / half;
        const float slant = (m_look.woman ? 1.8f : 0.7f) * along;
        if(std::abs(along) > 1.25f || std::abs(p.y) > 14)
            return;
        // The test above lets along reach 1.25, so the base must be kept from going below zero.
        const float arch = std::pow(std::max(1 - along * along, 0.0f), 0.62f);
        const float top = slant + (m_look.woman ? 8.2f : 7.0f) * arch, bottom = slant - 5.2f * arch;
        // Beyond the corners top and bottom are the same line, and Inside would still give a half
        // share along it; hence the plain 0.
        const float isOpen = std::abs(along) < 1 ? Inside(std::min(top - p.y, p.y - bottom)) : 0;
        Colour eye =
            Mix(Colour(0.95f, 0.94f, 0.91f), Colour(0.74f, 0.62f, 0.58f), 0.8f * std::pow(std::abs(along), 3.0f));
        const Colour irises[] = { Colour(0x4F86A8u), Colour(0x5A3C22u), Colour(0x64784Au) };
        const Colour iris = m_look.skin.Brightness() < 0.5f ? irises[1] : irises[m_look.seed % 3];
        // Rim, iris and pupil are full discs, laid from the largest to the smallest. They may pass
        // the lids, since the finished eye is laid on the face in one go, cut out by isOpen.
        const float fromIris = std::hypot(x + 0.5f, p.y - 0.8f);
        Lay(eye, iris * 0.45f, Inside(7.4f - fromIris));
        Lay(eye, iris * (1.1f - 0.05f * p.y), Inside(6.0f - fromIris));
        Lay(eye, Colour(0.03f, 0.03f, 0.04f), Inside(3.1f - fromIris));
        // x is mirrored, so the sign must turn with the side: the glint lies away from the nose on
        // the right and towards it on the left, which is one direction on the whole face.
        const float glint = p.isOnRight ? 2.2f : -2.2f;
        Lay(eye, Colour(1, 1, 1), 0.95f * Inside(1.5f - std::hypot(x + 0.5f - glint, p.y - 3.0f)));
        Lay(eye, eye * 0.55f, 0.8f * SmoothStep(3.2f, 0, top - p.y)); // the lid's shadow
        Lay(c, eye, isOpen);
        const float reach = SmoothStep(1.15f, 0.95f, std::abs(along));
        Lay(c, Colour(0.10f, 0.06f, 0.05f), 0.92f * Line(p.y - top - 0.4f, m_look.woman ? 2.6f : 1.7f) * reach);
        Lay(c, m_shade, 0.55f * Line(p.y - bottom + 0.3f, 1.2f) * reach);
        Lay(c, m_shade, 0.50f * Bump(p.y, top + 3.8f, 1.8f) * reach); // its fold
    }

    void Brow(Colour &c, const FaceSpot &p) const {
        const float along = (p.x - 14) / 38; // from its inner end
        if(along < -0.1f || along > 1.1f)
            return;
        const float middle = 16.5f + 5.0f * std::sin(Clamp(along, 0, 1) * 2.5f) - (m_look.woman ? 0 : 1.0f);
        const float thickness = (m_look.woman ? 4.0f : 7.0f) * (1 - 0.55f * SmoothStep(0.35f, 1, along));
        const float hairs = 0.85f + 0.15f * std::sin(p.x * 2.3f + p.y * 1.1f);
        Lay(c, m_hair * 0.72f,
            0.95f * hairs * Line(p.y - middle, thickness) * SmoothStep(-0.06f, 0.06f, along) *
                SmoothStep(1.06f, 0.9f, along));
    }

    // Stubble, or a beard: over the cheeks up to the ears, not on the lips.
    void Beard(Colour &c, const FaceSpot &p) const {
        if(m_look.woman || p.turn > 100)
            return;
        // The beard's upper edge climbs from -58 beside the mouth to -22 near the ear. The share
        // for the lips falls below zero round the mouth and is limited later, so a whole area
        // stays bare and not just a point.
        const float cheek = Mix(-58, -22, SmoothStep(24, 74, p.x)), lips = 1 - Soft(p, 0, -73, 23, 6.5f) * 1.25f;
        const float belowNose = Inside(-50 - p.y) * SmoothStep(31, 27, p.x) * Inside(p.y + 69.5f);
        const float onJaw = SmoothStep(cheek + 7, cheek - 7, p.y) * SmoothStep(-138, -122, p.y) * Clamp(lips, 0, 1) *
                            SmoothStep(100, 80, p.turn);
        const float strand = 0.55f + 0.5f * Noise(p.turn * 0.5f, p.y * 0.08f + 20, 64, m_look.seed);
        if(m_look.beard)
            Lay(c, m_hair * strand, 0.94f * std::max(onJaw, belowNose));
        else
            Lay(c, m_hair * 0.6f, 0.11f * onJaw);
        if(m_look.moustache)
            Lay(c, m_hair * strand, 0.95f * belowNose);
    }

    // Hair close to the skin: above the brow, before and over the ears, and in the neck.
    void HairLine(Colour &c, const FaceSpot &p) const {
        if(m_look.hair == Hair::NONE)
            return;
        const float front = 67 - 0.0035f * p.x * p.x;
        const float ear = m_look.woman ? 6.0f : -14.0f;
        // Each step starts from the result before it, so the line walks backwards: down the
        // temple, over the ear at 2, then to -62 in the neck.
        float above = Mix(front, ear, SmoothStep(71, 77, p.turn));
        above = Mix(above, 2, SmoothStep(88, 94, p.turn));
        above = Mix(above, -62, SmoothStep(108, 124, p.turn));
        Lay(c, m_hair * 0.85f, SmoothStep(above - 3, above + 3, p.y));
    }

    void Glasses(Colour &c, const FaceSpot &p) const {
        const Colour frame = Colour(0.07f, 0.07f, 0.08f);
        const float x = std::abs(p.x - 33) / 20, y = std::abs(p.y + 2) / 15.5f;
        // This is 17 in the middle of the glass, 0 on the rim and negative outside, so Inside
        // fills the glass and Line draws the rim from the same number. Cubes give a rounded box
        // instead of an oval.
        const float toRim = (1 - std::pow(x * x * x + y * y * y, 1 / 3.0f)) * 17;
        if(m_look.sunglasses)
            Lay(c, Mix(Colour(0.05f, 0.05f, 0.07f), Colour(0.34f, 0.38f, 0.42f), SmoothStep(-14, 14, p.y)),
                Inside(toRim));
        else
            Lay(c, Colour(0.9f, 0.97f, 1), 0.13f * Inside(toRim));
        Lay(c, frame, Line(toRim, 2.4f));
        // The glass spans 13 to 53 mm, so bridge and arms overlap the rim by 1 mm.
        Lay(c, frame, Line(p.y - 3, 2.2f) * (p.x < 14 || p.x > 52 ? 1.0f : 0.0f));
    }
};

// The ear lies on its side in the patch: x runs from lobe to top and y from front to back, as
// AddEars sets the pixels. Both ears use this one picture.
static void PaintEar(Easel &c, const Look &look) {
    const Patch &p = PATCH_EAR;
    const Colour shade = look.skin * Colour(0.60f, 0.42f, 0.38f);
    c.Rect(p.x, p.y, p.x + p.width, p.y + p.height, Mix(look.skin, look.skin * Colour(0.98f, 0.72f, 0.66f), 0.30f));
    c.Ellipse(p.x + 14, p.y + 6, 7.5f, 3.6f, shade.WithAlpha(0.45f)); // inside the rim
    c.Ellipse(p.x + 15.5f, p.y + 6.6f, 4.6f, 1.6f, look.skin.WithAlpha(0.75f));
    c.Ellipse(p.x + 11, p.y + 4.6f, 3.0f, 2.0f, (shade * 0.7f).WithAlpha(0.8f));
}

void PaintFace(Easel &easel, const Look &look) {
    const FacePainter painter(look, look.isAlwaysNear ? 2 : 1);
    easel.Each(PATCH_HEAD, [&](Easel::Spot p, Colour) { return painter.At(FindFaceSpot(p)); });
    PaintEar(easel, look);
}

// Strands run down from the crown. Above the neck and the ears short hair ends in a ragged line, or fades when cropped.
void PaintHair(Easel &easel, const Look &look) {
    const Colour hair = HairColour(look), light = Mix(hair, Colour(1, 0.88f, 0.72f), 0.30f);
    const bool isLong = HasLongHair(look.hair), isCurly = look.hair == Hair::CURLY || look.hair == Hair::AFRO;
    const bool isCrop = look.hair == Hair::CROP, endsAtNeck = !isLong && look.hair != Hair::BUN;
    // The patch must be chosen by the same two answers as in HairPatchOf in Head.cpp, or the mesh
    // shows a picture that was not painted here.
    easel.Each(HairPatch(look.hat != Hat::NONE, isLong), [&](Easel::Spot p, Colour) {
        const float round = (p.side + 1) / 2, side = std::abs(p.side);
        const float strand = isCurly ? Noise(round * 26, p.z * 70, 26, look.seed)
                                     : Noise(round * 34 + 0.8f * std::sin(p.z * 40), p.z * 11, 34, look.seed);
        const float shine = Bump(p.z, 1.772f, 0.040f) * (isCurly ? 0.3f : 0.6f) * strand;
        Colour colour = Mix(hair * (0.55f + 0.75f * strand), light, shine);
        colour = colour * Mix(0.78f, 1.05f, SmoothStep(1.62f, 1.76f, p.z));
        if(endsAtNeck && side > 0.40f) {
            // The edge drops from 1.672 over the ears to 1.614 in the neck, and noise along the
            // way round makes it ragged.
            const float line = Mix(1.672f, 1.614f, SmoothStep(0.56f, 0.72f, side)) +
                               0.016f * (Noise(round * 40, 2, 40, look.seed + 3) - 0.5f);
            // Cropped hair fades over 66 mm, other short hair within 16.
            const float isHair = SmoothStep(line - 0.006f, line + (isCrop ? 0.060f : 0.010f), p.z);
            colour = Mix(Mix(look.skin * 0.92f, hair, 0.22f), colour, isHair);
        }
        return colour;
    });
}

} // namespace democity
