/*
 * Turns a name into the looks of a person, and the same name with the same kind and sex gives the
 * same person again. Dress seeds a generator with the name, lets Somebody draw skin, hair and
 * build, and then lets DressAs put the clothes of the kind over that. The two share one generator,
 * so the order and number of draws are part of the result: a draw put in anywhere changes what
 * comes after it. Officer draws nothing and takes its colours, hat and seed from the caller.
 */
#include "people/Wardrobe.h"

#include <algorithm>

namespace democity {

static Colour Pick(Random &random, std::initializer_list<uint32_t> colours) {
    // Takes one draw whatever the length of the list, which must hold at least one colour.
    return Colour(*(colours.begin() + random.Below(int(colours.size()))));
}

// Without what the kind decides.
static Look Somebody(Random &random, bool woman) {
    // What is drawn here is a first proposal, and DressAs may replace hair, shoes, beard, glasses
    // and build afterwards.
    Look l;
    l.woman = woman;
    l.seed = random.Next() & 0xFFFF;
    l.skin = Pick(random, { 0xE3B08Cu, 0xD9A07Au, 0xC98F68u, 0xB07850u, 0x8A5A3Au, 0x6B432Au, 0xE8BC9Cu });
    // Skin below this brightness limits the hair colours to two near-blacks and opens the way to
    // Hair::AFRO further down.
    const bool dark = l.skin.Brightness() < 0.45f;
    // Both branches draw once, so the choice does not shift the draws that follow.
    l.hairColour = dark ? Pick(random, { 0x1A1412u, 0x241A16u })
                        : Pick(random, { 0x2A1E16u, 0x4A3020u, 0x7A5030u, 0xB8904Au, 0x8A3E20u });
    // Squaring makes stout people rare: a draw of 0.5 gives 0.5 * 0.5 * 0.9 = 0.225. Women skip
    // the draw for strength, so from here on a man and a woman of the same name get different
    // values.
    const float build = random.Unit();
    l.fat = build * build * 0.9f, l.strong = woman ? 0 : random.Unit() * 0.5f;
    static const Hair womensHair[] = { Hair::LONG, Hair::BOB, Hair::PONYTAIL, Hair::BUN };
    // SHORT stands here twice to come up for half of the men.
    static const Hair mensHair[] = { Hair::SHORT, Hair::CROP, Hair::CURLY, Hair::SHORT };
    if(woman)
        l.hair = womensHair[random.Below(4)];
    else
        l.hair = mensHair[random.Below(4)];
    // Replaces the hair just drawn, and the chance is only rolled for dark skin.
    if(dark && random.Chance(0.3f))
        l.hair = Hair::AFRO;
    l.beard = !woman && random.Chance(0.2f), l.moustache = !woman && random.Chance(0.15f);
    l.glasses = random.Chance(0.15f);
    l.shoes = Pick(random, { 0x2B2622u, 0x4A3426u, 0xD8D4CCu, 0x33383Eu });
    return l;
}

static void DressAs(Kind kind, Look &l, Random &random) {
    // There is no default: fields that a kind leaves alone keep what Somebody drew or what Look
    // starts with.
    const bool woman = l.woman;
    switch(kind) {
    case OFFICE:
        l.top = Top::SUIT, l.topSecond = Pick(random, { 0xF0F0F0u, 0xD8E4F0u, 0xF0E4E0u });
        // One draw serves both, so jacket and trousers match.
        l.topColour = l.legsColour = Pick(random, { 0x2E3440u, 0x3A3A3Eu, 0x4A4440u, 0x283850u, 0x6A6458u });
        l.legs = woman ? Legs::SKIRT : Legs::TROUSERS, l.tie = !woman;
        l.shoes = Colour(0x1E1A18u);
        break;
    case CASUAL:
        l.top = random.Chance(0.5f) ? Top::SHIRT : Top::TSHIRT;
        l.topColour = Pick(random, { 0x4A6FA5u, 0xB8443Au, 0x4E7A50u, 0xD0A040u, 0xE4DED2u, 0x6A5A88u });
        l.topSecond = Pick(random, { 0xF0ECE0u, 0x2A3A50u });
        // The second chance is only rolled when the first fails, which gives 40% checks, 0.6 * 0.4
        // = 24% hoops and 36% plain.
        l.pattern = random.Chance(0.4f) ? Pattern::CHECK : random.Chance(0.4f) ? Pattern::HOOPS : Pattern::PLAIN;
        l.legsColour = Pick(random, { 0x3B4A66u, 0x2E3A4Eu, 0x6A7A90u, 0x8A7A60u });
        break;
    case STUDENT:
        l.top = Top::HOODIE, l.topSecond = Colour(0xE8E4DAu);
        l.topColour = Pick(random, { 0x7A2E34u, 0x2E5A4Au, 0x50586Au, 0xC87A2Au, 0x3A3A78u });
        l.legsColour = Pick(random, { 0x3B4A66u, 0x2A2A30u });
        // The cap is a darker shade of the hoodie, so topColour has to be drawn before this. It is
        // set even when there is no hat.
        l.shoes = Colour(0xE0DCD4u), l.hat = random.Chance(0.4f) ? Hat::CAP : Hat::NONE,
        l.hatColour = l.topColour * 0.7f;
        break;
    case TOURIST:
        l.top = Top::SHIRT, l.pattern = Pattern::FLOWERS;
        l.topColour = Pick(random, { 0x2A8AA0u, 0xD0503Au, 0x3A8A5Au, 0xE0A030u }), l.topSecond = Colour(0xF4F0E0u);
        l.legs = Legs::SHORTS, l.legsColour = Pick(random, { 0xC8B890u, 0x8A9AA8u, 0xE0D8C8u });
        // Sunglasses replace the glasses that may have been drawn. The belly grows by 0.4 and
        // stops at 1, so 0.3 becomes 0.7 and 0.8 becomes 1.
        l.hat = Hat::STRAW, l.hatColour = Colour(0xD8C080u), l.sunglasses = true, l.glasses = false,
        l.fat = std::min(l.fat + 0.4f, 1.0f);
        break;
    case WORKER:
        l.top = Top::UNIFORM, l.topColour = Pick(random, { 0xD06A20u, 0x3A5A80u, 0x5A6A50u }), l.stripes = true;
        l.legs = Legs::TROUSERS, l.legsColour = Pick(random, { 0x33415Au, 0x4A4A40u });
        // Strength is fixed here for women too, whose first value was 0.
        l.hat = Hat::FIREMAN, l.hatColour = Pick(random, { 0xE8C030u, 0xE8E8E0u }), l.strong = 0.7f;
        l.shoes = Colour(0x5A4430u);
        break;
    case OLD:
        l.old = true, l.glasses = true, l.top = woman ? Top::DRESS : Top::JACKET;
        l.topColour = Pick(random, { 0x8A7A6Au, 0x6A7A88u, 0x8A6A7Au, 0xA09A80u }), l.topSecond = Colour(0xE8E0D0u);
        l.pattern = woman ? Pattern::FLOWERS : Pattern::PLAIN;
        l.legs = woman ? Legs::SKIRT : Legs::TROUSERS, l.legsColour = Pick(random, { 0x5A5448u, 0x4A4E58u });
        // Overrides the drawn hair, Hair::AFRO included.
        l.hair = woman ? Hair::BUN : Hair::CROP;
        if(!woman && random.Chance(0.5f))
            l.hat = Hat::BERET, l.hatColour = Colour(0x4A4A50u);
        break;
    case JOGGER:
        l.top = Top::VEST, l.topColour = Pick(random, { 0xE8E8E8u, 0x2A9AD0u, 0xE05A70u, 0x30B080u });
        l.legs = Legs::SHORTS, l.legsColour = Pick(random, { 0x22262Eu, 0x9A2A3Au, 0x2A4A8Au });
        l.shoes = Colour(0xF0F0F0u), l.hair = woman ? Hair::PONYTAIL : Hair::CROP;
        l.hat = random.Chance(0.5f) ? Hat::BANDANA : Hat::NONE, l.hatColour = Colour(0xF0F0F0u), l.fat = 0;
        break;
    case BEACH:
        l.top = woman ? Top::BIKINI : Top::BARE, l.legs = woman ? Legs::SWIM : Legs::SHORTS;
        l.topColour = l.legsColour = Pick(random, { 0xE0B020u, 0xD0404Au, 0x2A8AC0u, 0x30A070u, 0x8A4AA0u, 0xF08040u });
        // Shoes only a little darker than the skin make the feet look bare.
        l.shoes = l.skin * 0.9f, l.sunglasses = random.Chance(0.5f), l.glasses = false;
        break;
    case PARTY:
        l.top = woman ? Top::DRESS : Top::JACKET;
        l.topColour = Pick(random, { 0xC02A5Au, 0x2A2A30u, 0xD8D0E0u, 0x4A2A80u, 0xD0A030u }),
        l.topSecond = Colour(0xF0F0F0u);
        l.legs = woman ? Legs::SKIRT : Legs::TROUSERS, l.legsColour = Colour(0x22222Au), l.fat = 0;
        l.hair = woman ? Hair::LONG : Hair::SHORT;
        break;
    case SHOPPER:
        l.top = woman ? Top::SHIRT : Top::JACKET,
        l.topColour = Pick(random, { 0x7A9A70u, 0xC88A90u, 0x8AA0C0u, 0xD8C8A0u });
        l.topSecond = Colour(0xF0ECE0u), l.pattern = random.Chance(0.5f) ? Pattern::STRIPES : Pattern::PLAIN;
        // A man gets jeans without a draw, so his legsColour comes one draw earlier than a
        // woman's.
        l.legs = woman && random.Chance(0.5f) ? Legs::SKIRT : Legs::JEANS,
        l.legsColour = Pick(random, { 0x4A5A78u, 0x8A5A50u });
        break;
    case SAILOR:
        l.top = Top::SHIRT, l.pattern = Pattern::HOOPS, l.topColour = Colour(0xECE8DCu),
        l.topSecond = Colour(0x2A4470u);
        // Here each man has a beard, whatever was drawn before.
        l.legs = Legs::TROUSERS, l.legsColour = Colour(0x26324Au), l.beard = !woman, l.hat = Hat::BERET;
        l.hatColour = Colour(0x26324Au), l.strong = 0.6f;
        break;
    case SKATER:
        l.top = Top::TSHIRT, l.topColour = Pick(random, { 0xF0D030u, 0xE04A8Au, 0x40C0C0u }),
        l.topSecond = Colour(0x202028u);
        l.legs = Legs::SHORTS, l.legsColour = Pick(random, { 0x2A2A34u, 0x5A3A80u }), l.hat = Hat::HELMET;
        l.hatColour = Pick(random, { 0xE0E0E0u, 0x30A0C0u }), l.shoes = Colour(0xF0F0F0u), l.fat = 0;
        break;
    }
}

Look Dress(Kind kind, bool woman, const char *name) {
    Random random(name);
    // Somebody goes first, since DressAs builds on its values: the tourist's belly and the
    // bather's shoes are worked out from them.
    Look l = Somebody(random, woman);
    DressAs(kind, l, random);
    return l;
}

Look Officer(uint32_t shirt, uint32_t trousers, Hat hat, uint32_t seed) {
    // Skin, hair and the rest stay as Look sets them up; the hat takes the colour of the trousers.
    Look l;
    l.seed = seed;
    l.top = Top::UNIFORM, l.topColour = Colour(shirt), l.legs = Legs::TROUSERS, l.legsColour = Colour(trousers);
    l.hat = hat, l.hatColour = Colour(trousers), l.belt = true, l.strong = 0.5f, l.shoes = Colour(0x16161Au);
    return l;
}

} // namespace democity
