#include "people/Easel.h"

namespace democity {

static Colour HairColour(const Look &look) {
    return look.old ? Mix(look.hairColour, Colour(0.72f, 0.72f, 0.72f), 0.7f) : look.hairColour;
}

// Metres to the right of the middle of the face, and over the ground.
static Vec2 OnFace(float x, float z) {
    const float side = std::asin(Clamp(x / 0.080f, -1, 1)) / PI;
    return PATCH_HEAD.Pixel(side, z);
}

void PaintFace(Easel &c, const Look &l) {
    const Colour shade = l.skin * Colour(0.66f, 0.52f, 0.48f), light = Mix(l.skin, Colour(1, 0.95f, 0.9f), 0.25f);
    const Colour hair = HairColour(l);
    const auto area = [&c](float from, float to, float top, float bottom, Colour colour) {
        const Vec2 a = PATCH_HEAD.Pixel(from, top), b = PATCH_HEAD.Pixel(to, bottom);
        c.Rect(a.x, a.y, b.x, b.y, colour);
    };
    const auto spot = [&](float x, float z, float rx, float ry, Colour colour) {
        for(float side : { -1.0f, 1.0f }) {
            const Vec2 p = OnFace(x * side, z);
            c.Ellipse(p.x, p.y, rx, ry, colour);
        }
    };
    spot(0.033f, 1.690f, 7.5f, 4.2f, shade.WithAlpha(0.45f)); // hollows of the eyes
    spot(0.046f, 1.650f, 6, 4, Colour(0.86f, 0.36f, 0.30f).WithAlpha(l.woman ? 0.20f : 0.10f));
    spot(0.030f, 1.655f, 3, 2, light.WithAlpha(0.3f));
    const Vec2 nose = OnFace(0, 1.640f), chin = OnFace(0, 1.588f), mouth = OnFace(0, 1.617f);
    c.Ellipse(nose.x, nose.y, 5, 1.8f, shade.WithAlpha(0.6f));
    for(const float under : { 1.568f, 1.560f, 1.552f }) // the shadow of the chin
        area(-1, 1, under, 1.530f, shade.WithAlpha(0.12f));
    c.Ellipse(chin.x, chin.y, 6, 2.5f, light.WithAlpha(0.25f));
    // Eyes: white, iris, a dark line above.
    spot(0.032f, 1.689f, 5.2f, 2.3f, Colour(0.95f, 0.94f, 0.90f));
    const Colour iris = l.seed % 3 == 0 ? Colour(0x3F6E8Cu) : l.seed % 3 == 1 ? Colour(0x4A331Fu) : Colour(0x55683Au);
    spot(0.031f, 1.689f, 2.2f, 2.2f, iris);
    spot(0.031f, 1.689f, 1.0f, 1.1f, Colour(0.05f, 0.04f, 0.04f));
    for(float side : { -1.0f, 1.0f }) {
        const Vec2 in = OnFace(0.017f * side, 1.695f), out = OnFace(0.047f * side, 1.694f);
        c.Line(in.x, in.y - 0.2f, out.x, out.y, l.woman ? 1.7f : 1.2f, Colour(0.08f, 0.05f, 0.05f));
        const Vec2 browIn = OnFace(0.014f * side, 1.707f), browOut = OnFace(0.050f * side, 1.711f);
        c.Line(browIn.x, browIn.y, browOut.x, browOut.y, l.woman ? 1.4f : 2.6f, (hair * 0.8f).WithAlpha(0.9f));
    }
    const Colour lips = l.woman ? Colour(0.72f, 0.20f, 0.22f) : l.skin * Colour(0.78f, 0.52f, 0.48f);
    c.Ellipse(mouth.x, mouth.y, 8, l.woman ? 2.4f : 1.8f, lips);
    c.Line(mouth.x - 8, mouth.y, mouth.x + 8, mouth.y, 0.9f, shade * 0.5f);
    if(l.moustache || l.beard) {
        const Vec2 m = OnFace(0, 1.629f);
        c.Ellipse(m.x, m.y, 10, 2.4f, hair);
    }
    if(!l.woman && !l.beard) // stubble
        area(-0.42f, 0.42f, 1.630f, 1.560f, (hair * 0.6f).WithAlpha(0.16f));
    if(l.old)
        for(float z : { 1.730f, 1.738f }) {
            const Vec2 a = OnFace(-0.04f, z), b = OnFace(0.04f, z);
            c.Line(a.x, a.y, b.x, b.y, 0.9f, shade.WithAlpha(0.6f));
        }
    // Hair close to the skin: above the brow, over the ears and in the neck.
    if(l.hair != Hair::NONE) {
        area(-1, 1, 1.82f, l.woman ? 1.758f : 1.764f, hair);
        for(float side : { -1.0f, 1.0f }) {
            const float near = side * 0.46f;
            area(side < 0 ? -1 : near, side < 0 ? near : 1, 1.78f, 1.690f, hair);
            const float back = side * 0.66f;
            area(side < 0 ? -1 : back, side < 0 ? back : 1, 1.70f, 1.625f, hair);
        }
    }
    if(l.glasses || l.sunglasses) {
        const Colour frame = Colour(0.07f, 0.07f, 0.08f);
        for(float side : { -1.0f, 1.0f }) {
            const Vec2 eye = OnFace(0.033f * side, 1.687f), temple = OnFace(0.078f * side, 1.694f);
            c.Ellipse(eye.x, eye.y, 8.2f, 5.6f, frame);
            c.Ellipse(eye.x, eye.y, 6.8f, 4.4f,
                      l.sunglasses ? Colour(0.12f, 0.12f, 0.15f) : Mix(l.skin, Colour(0.85f, 0.95f, 1), 0.35f));
            if(!l.sunglasses) {
                c.Ellipse(eye.x, eye.y, 2.0f, 2.0f, iris);
                c.Ellipse(eye.x, eye.y, 1.0f, 1.0f, Colour(0.05f, 0.04f, 0.04f));
            }
            c.Line(eye.x, eye.y - 2, temple.x, temple.y, 1.6f, frame);
        }
        const Vec2 bridge = OnFace(0, 1.692f);
        c.Rect(bridge.x - 4, bridge.y - 0.8f, bridge.x + 4, bridge.y + 0.8f, frame);
    }
}

// Strands run down from the crown. Above the neck and the ears short hair ends in a ragged line, or fades when cropped.
void PaintHair(Easel &easel, const Look &look) {
    const Colour hair = HairColour(look), light = Mix(hair, Colour(1, 0.88f, 0.72f), 0.30f);
    const bool isLong = HasLongHair(look.hair), isCurly = look.hair == Hair::CURLY || look.hair == Hair::AFRO;
    const bool isCrop = look.hair == Hair::CROP, endsAtNeck = !isLong && look.hair != Hair::BUN;
    easel.Each(HairPatch(look.hat != Hat::NONE, isLong), [&](Easel::Spot p, Colour) {
        const float round = (p.side + 1) / 2, side = std::abs(p.side);
        const float strand = isCurly ? Noise(round * 26, p.z * 70, 26, look.seed)
                                     : Noise(round * 34 + 0.8f * std::sin(p.z * 40), p.z * 11, 34, look.seed);
        const float shine = Bump(p.z, 1.772f, 0.040f) * (isCurly ? 0.3f : 0.6f) * strand;
        Colour colour = Mix(hair * (0.55f + 0.75f * strand), light, shine);
        colour = colour * Mix(0.78f, 1.05f, SmoothStep(1.62f, 1.76f, p.z));
        if(endsAtNeck && side > 0.40f) {
            const float line = Mix(1.672f, 1.614f, SmoothStep(0.56f, 0.72f, side)) +
                               0.016f * (Noise(round * 40, 2, 40, look.seed + 3) - 0.5f);
            const float isHair = SmoothStep(line - 0.006f, line + (isCrop ? 0.060f : 0.010f), p.z);
            colour = Mix(Mix(look.skin * 0.92f, hair, 0.22f), colour, isHair);
        }
        return colour;
    });
}

} // namespace democity
