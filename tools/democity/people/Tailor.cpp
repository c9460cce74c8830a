/*
 * Paints the picture of one person in layers, from the skin outwards, so that what is painted
 * later covers what lies beneath. Tailor chooses garments from the Look and places them by side
 * and height on a patch, where side 0 is the middle of the front and -1 and 1 meet at the back.
 * Area, Band and Cloth turn these places into pixels, and the garments are built from them and
 * from the lines and ellipses of the Easel. Neck and Hem are shared by the tops, so that cloth,
 * seams and openings end at the same heights. Heights are in metres above the ground of the
 * standing person.
 */
#include "people/Easel.h"
#include <algorithm>

// The picture of a person: skin, face and clothes, each in its patch.
namespace democity {

// Holds the canvas for one picture. Several layers are translucent and would add up if Paint ran
// twice, so each picture needs its own Tailor.
class Tailor {
public:
    explicit Tailor(const Look &look) : m_look(look), m_canvas(look.isAlwaysNear ? 2 : 1, look.skin) {}

    // The order matters: clothes cover the marks on the skin, the hat comes after the hair, and
    // shading comes last because it works on the finished clothes.
    Image Paint() {
        Skin();
        PaintFace(m_canvas, m_look);
        Trunk();
        Arms();
        Legwear();
        Shoes();
        PaintHair(m_canvas, m_look);
        if(m_look.hat != Hat::NONE)
            Headgear();
        ShadeClothes(m_canvas, m_look);
        return m_canvas.ToImage();
    }

private:
    // Kept as a reference, so the Look must outlive the Tailor.
    const Look &m_look;
    Easel m_canvas;

    // Pixels run downwards while heights run upwards: the greater height gives the smaller y.
    static float Y(const Patch &patch, float z) { return patch.Pixel(0, z).y; }
    static float X(const Patch &patch, float side) { return patch.Pixel(side, 0).x; }

    // Part of a patch, between two heights.
    void Area(const Patch &patch, float from, float to, float top, float bottom, Colour colour) {
        // What reaches an edge fills what is free there.
        const float x0 = from <= -1 ? patch.x : X(patch, from), x1 = to >= 1 ? patch.x + patch.width : X(patch, to);
        // Callers give the greater height as `top` and the smaller side as `from`; the rectangle
        // would be inside out otherwise.
        const float y0 = top >= patch.top ? patch.y : Y(patch, top);
        const float y1 = bottom <= patch.bottom ? patch.y + patch.height : Y(patch, bottom);
        m_canvas.Rect(x0, y0, x1, y1, colour);
    }
    void Band(const Patch &patch, float top, float bottom, Colour colour) { Area(patch, -1, 1, top, bottom, colour); }

    // Cloth with its pattern.
    void Cloth(const Patch &patch, float top, float bottom, Colour colour, Pattern pattern, Colour second) {
        // The pattern starts and ends at the exact heights, while the ground colour laid by Band
        // may run on to the edge of the patch.
        const float y0 = Y(patch, top), y1 = Y(patch, bottom);
        Easel &c = m_canvas;
        Band(patch, top, bottom, colour);
        switch(pattern) {
        case Pattern::PLAIN: break;
        case Pattern::STRIPES:
            for(float x = patch.x + 2; x < patch.x + patch.width; x += 8)
                c.Rect(x, y0, x + 3, y1, second);
            break;
        case Pattern::HOOPS:
            // Seven pixels of every fourteen. The last hoop is cut at y1, so that it does not run
            // out below the hem.
            for(float y = y0 + 4; y < y1; y += 14)
                c.Rect(patch.x, y, patch.x + patch.width, std::min(y + 7, y1), second);
            break;
        case Pattern::CHECK:
            // Bars both ways let half of the ground through, so the squares where they cross come
            // out stronger than a single bar.
            for(float x = patch.x + 2; x < patch.x + patch.width; x += 12)
                c.Rect(x, y0, x + 5, y1, second.WithAlpha(0.5f));
            for(float y = y0 + 2; y < y1; y += 12)
                c.Rect(patch.x, y, patch.x + patch.width, std::min(y + 5, y1), second.WithAlpha(0.5f));
            break;
        case Pattern::FLOWERS: {
            // Seeded from the look, so the same look gets the same flowers each time it is
            // painted. Each piece of cloth starts the sequence anew.
            Random random(m_look.seed + 5);
            // One flower for each 130 square pixels: cloth of 100 by 65 gets 50. Centres keep 4
            // pixels from the edges, and the max keeps the range from going negative on cloth less
            // than 8 pixels high.
            for(int i = 0; i < int(patch.width * (y1 - y0) / 130); i++) {
                const float x = patch.x + 4 + random.Unit() * (patch.width - 8),
                            y = y0 + 4 + random.Unit() * std::max(y1 - y0 - 8, 0.0f);
                // A pixel of a patch may show more height than width.
                const float flat = patch.height / (patch.top - patch.bottom) / patch.width * 0.95f;
                // Five petals, 1.257 being a fifth of a full turn in radians. Both their distance
                // and their shape are squeezed by `flat`: a patch 200 pixels high for 1 m and 190
                // wide gives 1, and one half as high gives 0.5.
                for(int leaf = 0; leaf < 5; leaf++) {
                    const float turn = float(leaf) * 1.257f;
                    c.Ellipse(x + 2.6f * std::cos(turn), y + 2.6f * flat * std::sin(turn), 1.8f, 1.8f * flat, second);
                }
                c.Ellipse(x, y, 1.4f, 1.4f * flat, Colour(0xF2D060u));
            }
            break;
        }
        case Pattern::CAMOUFLAGE:
            c.Each(patch, top, bottom, [&](Easel::Spot p, Colour) {
                // Side and height go in, not pixels, and the look's seed does not, so blotches lie
                // alike on everyone and differ by colour. A value of 0.5 keeps the ground colour;
                // lower ones turn to the second colour, higher ones to a dark shade.
                const float n = Clouds((p.side + 1) / 2, p.z, 6, 3, 11);
                return n < 0.42f ? second : n > 0.58f ? colour * 0.55f : colour;
            });
            break;
        }
    }

    void Skin() {
        // Red is dimmed least, so shadows on skin turn warm instead of grey.
        const Colour shade = m_look.skin * Colour(0.72f, 0.60f, 0.56f);
        // Muscles and joints, told by little more than light and dark.
        const Patch &trunk = PATCH_TRUNK;
        if(!m_look.woman) {
            m_canvas.Ellipse(X(trunk, -0.16f), Y(trunk, 1.335f), 13, 3, shade.WithAlpha(0.25f));
            m_canvas.Ellipse(X(trunk, 0.16f), Y(trunk, 1.335f), 13, 3, shade.WithAlpha(0.25f));
            m_canvas.Ellipse(X(trunk, -0.14f), Y(trunk, 1.335f), 1.6f, 1.4f, shade);
            m_canvas.Ellipse(X(trunk, 0.14f), Y(trunk, 1.335f), 1.6f, 1.4f, shade);
            m_canvas.Line(X(trunk, 0), Y(trunk, 1.32f), X(trunk, 0), Y(trunk, 1.08f), 1.2f, shade.WithAlpha(0.35f));
        }
        m_canvas.Ellipse(X(trunk, 0), Y(trunk, 1.075f), 1.3f, 1.5f, shade);
        // Down the back: -0.98 is just inside the edge where the patch closes.
        m_canvas.Line(X(trunk, -0.98f), Y(trunk, 1.40f), X(trunk, -0.98f), Y(trunk, 1.05f), 3, shade.WithAlpha(0.3f));
        // The knee, which is at 0.98 - 0.05 - 0.43 = 0.50 in the standing person.
        m_canvas.Ellipse(X(PATCH_LEG, 0), Y(PATCH_LEG, 0.50f), 9, 5, shade.WithAlpha(0.25f));
        Hand(shade);
    }

    // Back and palm lie to the left and right of the thumb's edge. Fingers part below the knuckles, and end in nails.
    void Hand(Colour shade) {
        const Patch &hand = PATCH_HAND;
        const Colour light = Mix(m_look.skin, Colour(1, 0.92f, 0.86f), 0.35f);
        // The same marks on both faces of the hand. Three lines part four fingers.
        for(const float back : { -1.0f, 1.0f }) {
            for(const float finger : { 0.34f, 0.50f, 0.66f })
                m_canvas.Line(X(hand, finger * back), Y(hand, 0.778f), X(hand, finger * back), Y(hand, 0.70f), 1.1f,
                              shade.WithAlpha(0.75f));
            for(const float finger : { 0.42f, 0.58f, 0.74f })
                m_canvas.Ellipse(X(hand, finger * back), Y(hand, 0.783f), 1.3f, 1.6f, light.WithAlpha(0.3f));
        }
        Band(hand, 0.752f, 0.747f, shade.WithAlpha(0.25f));
        // Finger ends, tinted by a half transparent band so that the lines between the fingers
        // still show through.
        Band(hand, 0.722f, 0.66f, Mix(m_look.skin, Colour(0.95f, 0.66f, 0.6f), 0.3f).WithAlpha(0.5f));
    }

    // What is tucked in ends at the belt.
    float Hem() const { return HemOf(m_look) > 0 ? HemOf(m_look) : m_look.top == Top::COAT ? 0.84f : 0.985f; }

    void Trunk() {
        // From the inside out: the top covers the waistband, and armour, bands and belt cover the
        // top.
        WaistBelow();
        Topwear();
        OverTop();
    }

    // First what is worn below the top, up to the waist.
    void WaistBelow() {
        const Look &l = m_look;
        const Patch &p = PATCH_TRUNK;
        if(l.legs == Legs::SWIM) {
            Band(p, l.woman ? 1.00f : 1.01f, 0.80f, l.legsColour);
        } else {
            // Begins at 1.04, above the hem of a tucked top at 0.985, so no skin shows between the
            // two.
            Cloth(p, 1.04f, 0.80f, l.legsColour, Pattern::PLAIN, l.legsColour);
            Area(p, -0.03f, 0.03f, 1.03f, 0.84f, (l.legsColour * 0.6f).WithAlpha(0.6f));
        }
    }

    // Tops with a collar start higher up. Openings and seams measure from here too, so a change
    // moves them along with the cloth.
    float Neck() const { return HasCollar(m_look.top) ? 1.52f : 1.478f; }

    void Topwear() {
        const Look &l = m_look;
        if(l.top == Top::BARE)
            return;
        if(l.top == Top::BIKINI)
            return Bikini();
        if(l.top == Top::DRESS || l.top == Top::VEST)
            return OpenAtShoulders();
        // The cloth has to lie before the details, which are openings, seams and buttons painted
        // over it. Bare, bikini and open tops have left by now because they do not cover the
        // shoulders.
        Cloth(PATCH_TRUNK, Neck(), Hem(), l.topColour, l.pattern, l.topSecond);
        switch(l.top) {
        case Top::TSHIRT: return TShirt();
        case Top::SUIT:
        case Top::COAT: return Suit();
        case Top::JACKET:
        case Top::HOODIE: return Jacket();
        // Uniforms land here as well; Shirt tells them apart.
        default: return Shirt();
        }
    }

    void Bikini() {
        const Patch &p = PATCH_TRUNK;
        const Colour colour = m_look.topColour;
        Band(p, 1.325f, 1.295f, colour);
        for(float side : { -1.0f, 1.0f }) {
            m_canvas.Ellipse(X(p, 0.17f * side), Y(p, 1.305f), 10, 8, colour);
            m_canvas.Line(X(p, 0.20f * side), Y(p, 1.34f), X(p, 0.16f * side), Y(p, 1.46f), 1.6f, colour);
        }
    }

    void OpenAtShoulders() {
        const Look &l = m_look;
        const Patch &p = PATCH_TRUNK;
        // The cloth ends at 1.40 and the straps reach down to 1.38, so the two overlap without a
        // gap.
        Cloth(p, 1.40f, l.top == Top::DRESS ? 0.80f : Hem(), l.topColour, l.pattern, l.topSecond);
        for(float side : { -1.0f, 1.0f }) {
            // Straps over the front, and below them those over the back. Left and right are
            // written out because mirroring by sign alone would swap `from` and `to`: -0.42 to
            // -0.24 answers 0.24 to 0.42.
            Area(p, side < 0 ? -0.42f : 0.24f, side < 0 ? -0.24f : 0.42f, 1.47f, 1.38f, l.topColour);
            Area(p, side < 0 ? -0.80f : 0.62f, side < 0 ? -0.62f : 0.80f, 1.47f, 1.38f, l.topColour);
        }
    }

    // An open front: a wedge from the neck down, with what is worn under it.
    void OpenFront(float width, float depth, Colour colour) {
        const Patch &p = PATCH_TRUNK;
        const float top = Y(p, Neck() + 0.01f), bottom = Y(p, depth);
        for(float y = top; y < bottom; y += 0.5f) {
            // `width` is a side as Area takes it. With 0.22 on a patch 100 pixels wide the wedge
            // reaches 11 pixels to each side at the top, 5.5 halfway down and none at `depth`.
            const float half = width * (1 - (y - top) / (bottom - top)) * p.width * 0.5f;
            m_canvas.Rect(X(p, 0) - half, y, X(p, 0) + half, y + 0.5f, colour);
        }
    }

    // On the trunk, between two places that are told by their side and their height.
    void TrunkLine(Vec2 from, Vec2 to, float thickness, Colour colour) {
        const Patch &p = PATCH_TRUNK;
        m_canvas.Line(X(p, from.x), Y(p, from.y), X(p, to.x), Y(p, to.y), thickness, colour);
    }

    void TShirt() {
        const Look &l = m_look;
        const Patch &p = PATCH_TRUNK;
        // Skin goes over a darker ellipse that is slightly larger and lower, which leaves a rim:
        // the neckband.
        m_canvas.Ellipse(X(p, 0), Y(p, Neck()), 11, 4, l.topColour * 0.6f);
        m_canvas.Ellipse(X(p, 0), Y(p, Neck() + 0.006f), 9.5f, 3.6f, l.skin * 0.88f);
        // Two seeds in three get a print: 7 does, 6 does not. Patterned cloth stays without.
        if(l.pattern == Pattern::PLAIN && l.seed % 3 != 0) { // something printed on it
            const float x = X(p, 0), y = Y(p, 1.31f);
            m_canvas.Ellipse(x, y, 11, 8, l.topSecond);
            m_canvas.Ellipse(x + 2, y - 1, 7, 5, l.topColour * 0.8f);
        }
    }

    void Suit() {
        const Look &l = m_look;
        const Patch &p = PATCH_TRUNK;
        const Colour dark = l.topColour * 0.6f;
        // Shirt first, then the tie on it, then the lapels, which cover the ragged edges of the
        // wedge. The front closes at 1.16, where the seam starts and the buttons follow.
        OpenFront(0.22f, 1.16f, l.topSecond);
        if(l.tie) {
            TrunkLine({ 0, 1.45f }, { 0, 1.17f }, 4, Colour(0x8C2A2Au));
            m_canvas.Ellipse(X(p, 0), Y(p, 1.45f), 3, 2.4f, Colour(0x6C1E1Eu));
        }
        for(float side : { -1.0f, 1.0f })
            TrunkLine({ 0.12f * side, 1.47f }, { 0.01f * side, 1.16f }, 2.6f, dark);
        TrunkLine({ 0, 1.16f }, { 0, Hem() }, 1.2f, dark);
        for(float z : { 1.14f, 1.06f })
            m_canvas.Ellipse(X(p, 0.03f), Y(p, z), 1.3f, 1.3f, l.topColour * 0.35f);
    }

    void Jacket() {
        const bool isHoodie = m_look.top == Top::HOODIE;
        const Patch &p = PATCH_TRUNK;
        const Colour dark = m_look.topColour * 0.6f;
        if(isHoodie) {
            OpenFront(0.10f, 1.38f, m_look.topSecond);
            TrunkLine({ 0, 1.42f }, { 0, Hem() }, 1.6f, dark);
        } else { // over a shirt with its first button undone; half of the zip on each side
            constexpr float WIDTH = 0.18f, END = 0.95f;
            const Colour shirt = m_look.topSecond, seam = shirt * 0.78f;
            // The shirt fills the whole opening, and a smaller wedge of skin lies on top of it at
            // the throat.
            OpenFront(WIDTH, END, shirt);
            OpenFront(0.06f, 1.42f, m_look.skin * 0.9f);
            TrunkLine({ 0, 1.42f }, { 0, 1.02f }, 0.8f, seam);
            // Five buttons, from 1.39 down to 1.09. The first sits below the skin, which ends at
            // 1.42.
            for(float z = 1.39f; z > 1.05f; z -= 0.075f)
                m_canvas.Ellipse(X(p, 0), Y(p, z), 0.9f, 0.9f, seam * 0.75f);
            // Follows the edges of the opening, so it has to use the same WIDTH and END.
            for(float side : { -1.0f, 1.0f })
                TrunkLine({ WIDTH * side, Neck() }, { 0, END }, 1.6f, dark);
        }
        Area(p, -0.36f, -0.12f, 1.16f, 1.15f, dark), Area(p, 0.12f, 0.36f, 1.16f, 1.15f, dark);
        // Last, so that the waistband closes over seams and opening.
        Band(p, Hem() + 0.03f, Hem(), dark);
    }

    // Also of uniforms: a collar, buttons, pockets.
    void Shirt() {
        const Look &l = m_look;
        const Patch &p = PATCH_TRUNK;
        const bool isUniform = l.top == Top::UNIFORM;
        OpenFront(0.10f, 1.40f, l.skin * 0.9f);
        for(float side : { -1.0f, 1.0f }) {
            // Each half of the collar runs along the edge of the opening, lighter than the cloth
            // to stand out from it.
            TrunkLine({ 0.10f * side, 1.475f }, { 0.03f * side, 1.405f }, 4, Mix(l.topColour, Colour(1, 1, 1), 0.15f));
            if(isUniform)
                Area(p, side < 0 ? -0.30f : 0.12f, side < 0 ? -0.12f : 0.30f, 1.345f, 1.28f, l.topColour * 0.78f);
        }
        TrunkLine({ 0, 1.40f }, { 0, Hem() }, 1.0f, (l.topColour * 0.6f).WithAlpha(0.7f));
        // Six buttons, from 1.37 down to 1.02. A tie is painted after them and hides those above
        // 1.12.
        for(float z = 1.37f; z > 1.0f; z -= 0.07f)
            m_canvas.Ellipse(X(p, 0), Y(p, z), 0.9f, 0.9f, Colour(0.92f, 0.9f, 0.85f));
        if(l.tie)
            TrunkLine({ 0, 1.44f }, { 0, 1.12f }, 4, Colour(0x1E2430u));
        if(isUniform)
            m_canvas.Ellipse(X(p, 0.20f), Y(p, 1.365f), 2.6f, 3, Colour(0xE0C060u));
    }

    // Vests, bands that shine, belts, and letters on the back.
    void OverTop() {
        const Look &l = m_look;
        const Patch &p = PATCH_TRUNK;
        if(l.armour) {
            // Covers the buttons, pockets and tie that lie between these heights, so it has to
            // come after Topwear.
            Band(p, 1.425f, 1.09f, l.topSecond);
            for(float z : { 1.33f, 1.25f, 1.17f })
                Band(p, z, z - 0.008f, l.topSecond * 0.55f);
        }
        if(l.stripes)
            for(float z : { 1.30f, 1.12f }) {
                // A narrower band within a wider one: 1.2 cm of the first stay visible above and
                // below the second.
                Band(p, z, z - 0.045f, Colour(0xE8E070u));
                Band(p, z - 0.012f, z - 0.033f, Colour(0xE6E6E0u));
            }
        if(l.belt) {
            // The buckle is slightly taller than the belt and sits at the front. The pouches leave
            // the middle free for it.
            Band(p, 1.015f, 0.980f, Colour(0x221C18u));
            Area(p, -0.06f, 0.06f, 1.018f, 0.978f, Colour(0xC9B277u));
            if(l.top == Top::UNIFORM) // pouches
                for(float side : { -0.62f, -0.36f, 0.28f, 0.52f })
                    Area(p, side, side + 0.14f, 1.012f, 0.945f, Colour(0x1A1613u));
        }
        if(l.hasBadge) { // bright letters on the back: the patch begins and ends there, so they are told twice
            Area(p, -1, -0.74f, 1.36f, 1.28f, Colour(0xF0F0E8u));
            Area(p, 0.74f, 1, 1.36f, 1.28f, Colour(0xF0F0E8u));
            for(float x = 0; x < 14; x += 4)
                for(float side : { -1.0f, 1.0f }) {
                    // Four bars from each edge inwards, counted in pixels from the edge itself so
                    // that the two halves match where they meet.
                    const float at = side < 0 ? p.x + 1 + x : p.x + p.width - 3 - x;
                    m_canvas.Rect(at, Y(p, 1.345f), at + 1.6f, Y(p, 1.295f), l.topColour * 0.6f);
                }
        }
    }

    void Arms() {
        const Look &l = m_look;
        const Patch &p = PATCH_ARM;
        if(HasBareArms(l.top)) {
            // One seed in five, such as 6 or 11, and men only.
            if(l.seed % 5 == 1 && !l.woman) // a tattoo
                for(float z : { 1.32f, 1.30f, 1.27f })
                    Area(p, -0.5f, 0.5f, z, z - 0.012f, Colour(0x2A3A4Au).WithAlpha(0.6f));
            return;
        }
        const bool shortSleeves = HasShortSleeves(l);
        // Short sleeves end at 1.198, above the elbow at 1.42 - 0.28 = 1.14. Long ones run past
        // the wrist, which is at 0.89.
        Cloth(p, 1.52f, shortSleeves ? 1.198f : 0.85f, l.topColour, l.pattern, l.topSecond);
        // Starts where the band still ends at the sleeve's edge: 1.220 - 0.022 = 1.198.
        const float cuff = shortSleeves ? 1.220f : 0.935f;
        Band(p, cuff, cuff - (shortSleeves ? 0.022f : 0.09f), l.topColour * 0.85f);
        if(l.top == Top::UNIFORM)
            Area(p, -0.4f, 0.4f, 1.38f, 1.32f, Mix(l.topColour, Colour(0xE0C060u), 0.6f));
        if(l.stripes)
            Band(p, 1.12f, 1.08f, Colour(0xE8E070u));
    }

    void Legwear() {
        const Look &l = m_look;
        const Patch &p = PATCH_LEG;
        if(l.legs == Legs::SWIM)
            Band(p, 1.0f, l.woman ? 0.90f : 0.72f, l.legsColour);
        else if(l.legs != Legs::SKIRT && l.top != Top::DRESS) {
            // Shorts stop 4 cm above the knee. Skirts and dresses do not come here, so their legs
            // stay bare.
            const float end = l.legs == Legs::SHORTS ? 0.54f : 0.0f;
            // The pattern of the top goes on over the legs for camouflage uniforms alone, with the
            // same second colour; other legwear is plain.
            Cloth(p, 1.05f, end, l.legsColour,
                  l.top == Top::UNIFORM && l.pattern == Pattern::CAMOUFLAGE ? l.pattern : Pattern::PLAIN, l.topSecond);
            if(l.legs == Legs::JEANS) {
                // Five ellipses, each smaller than the last and almost transparent. They add up
                // towards the middle, so the worn place fades out softly.
                for(float size = 1; size > 0.3f; size -= 0.15f) // worn thighs
                    m_canvas.Ellipse(X(p, 0), Y(p, 0.66f), 14 * size, 24 * size,
                                     Mix(l.legsColour, Colour(1, 1, 1), 0.5f).WithAlpha(0.06f));
                for(float side : { -0.5f, 0.5f })
                    m_canvas.Line(X(p, side), Y(p, 1.0f), X(p, side), Y(p, 0.08f), 1,
                                  (l.legsColour * 0.6f).WithAlpha(0.7f));
                Band(p, 0.10f, 0.085f, l.legsColour * 0.65f);
            } else if(l.legs == Legs::TROUSERS) {
                m_canvas.Line(X(p, 0), Y(p, 0.95f), X(p, 0), Y(p, 0.08f), 1.2f, (l.legsColour * 0.7f).WithAlpha(0.6f));
            }
            if(l.stripes)
                Band(p, 0.30f, 0.25f, Colour(0xE8E070u));
        }
        const bool dress = l.top == Top::DRESS || l.top == Top::COAT;
        const Colour skirt = dress ? l.topColour : l.legsColour;
        // Painted for every look, whatever the legs wear. Dresses and coats continue here in the
        // colour and pattern of the top; otherwise the colour of the legwear is used.
        Cloth(PATCH_SKIRT, 1.06f, 0.40f, skirt, dress ? l.pattern : Pattern::PLAIN, l.topSecond);
    }

    // Sports shoes are light, with a stripe; others shine at the toes.
    void ClosedShoe() {
        const Colour colour = m_look.shoes;
        const Patch &shoe = PATCH_SHOE;
        // The brightness of the shoe colour alone decides: above a half it is a sports shoe.
        const bool isSporty = colour.Brightness() > 0.5f;
        const Colour second = isSporty ? Mix(m_look.topColour, colour * 0.5f, 0.3f) : colour * 0.72f;
        m_canvas.Rect(shoe.x, shoe.y, shoe.x + shoe.width, shoe.y + shoe.height, colour);
        // The heel is at the back, so it takes both ends of the patch.
        Area(shoe, -1, -0.72f, 0.14f, 0, second), Area(shoe, 0.72f, 1, 0.14f, 0, second); // heel
        if(isSporty)
            for(const float side : { -0.55f, 0.40f })
                Area(shoe, side, side + 0.15f, 0.066f, 0.02f, second);
        Area(shoe, -0.16f, 0.16f, 0.14f, 0.066f, colour * 0.62f); // the tongue
        // Laces, which go over the tongue and so come after it.
        for(const float z : { 0.108f, 0.096f, 0.085f, 0.075f })
            Area(shoe, -0.15f, 0.15f, z, z - 0.004f, isSporty ? Colour(0.96f, 0.95f, 0.92f) : colour * 0.3f);
        Band(shoe, 0.054f, 0.051f, (colour * 0.55f).WithAlpha(0.7f)); // the cap
        m_canvas.Ellipse(X(shoe, 0), Y(shoe, 0.042f), 5, 2.4f, Mix(colour, Colour(1, 1, 1), 0.5f).WithAlpha(0.35f));
    }

    void Shoes() {
        const Look &l = m_look;
        const Patch &shoe = PATCH_SHOE;
        if(l.woman && l.legs != Legs::JEANS && l.legs != Legs::TROUSERS) { // light shoes: the instep is free
            m_canvas.Rect(shoe.x, shoe.y, shoe.x + shoe.width, shoe.y + shoe.height, l.skin);
            // A low rim all round, then higher sides towards the heel; the skin laid first stays
            // visible on top of the foot.
            Band(shoe, 0.045f, 0, l.shoes);
            Area(shoe, -1, -0.5f, 0.09f, 0, l.shoes), Area(shoe, 0.5f, 1, 0.09f, 0, l.shoes);
        } else {
            ClosedShoe();
        }
        const bool isLight = l.shoes.Brightness() > 0.5f;
        // After either kind of shoe, since both paint down to the ground and would cover the sole.
        Band(shoe, 0.021f, 0, isLight ? Colour(0.93f, 0.92f, 0.88f) : Colour(0.10f, 0.09f, 0.08f));
        Band(shoe, 0.024f, 0.020f, (l.shoes * 0.5f).WithAlpha(0.8f)); // where the sole is sewn on
    }

    void Headgear() {
        const Look &l = m_look;
        Easel &c = m_canvas;
        const Patch &hat = PATCH_HAT;
        // The whole patch is filled first, so kinds of hat without details of their own are plain.
        c.Rect(hat.x, hat.y, hat.x + hat.width, hat.y + hat.height, l.hatColour);
        if(l.hat == Hat::PEAKED || l.hat == Hat::STRAW)
            Band(hat, 1.790f, 1.762f, l.hatColour * 0.35f);
        // Caps carry a badge in the second colour of the top; the other two have one of a fixed
        // colour.
        if(l.hat == Hat::PEAKED || l.hat == Hat::CAP || l.hat == Hat::FIREMAN)
            c.Ellipse(X(hat, 0), Y(hat, 1.80f), 3.2f, 3.8f, l.hat == Hat::CAP ? l.topSecond : Colour(0xE0C060u));
        if(l.hat == Hat::PEAKED)
            Band(hat, 1.70f, 1.60f, Colour(0.06f, 0.06f, 0.07f)); // the peak
        if(l.hat == Hat::HELMET)
            Area(hat, -0.55f, 0.55f, 1.74f, 1.70f, Colour(0.25f, 0.30f, 0.34f)); // a visor pushed up
    }
};

// The Tailor lives for this one call, so its reference to `look` stays valid throughout.
Image PaintPerson(const Look &look) { return Tailor(look).Paint(); }

} // namespace democity
