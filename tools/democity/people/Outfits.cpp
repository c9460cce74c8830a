#include "people/Outfits.h"

#include "base/Problem.h"
#include "formats/Textures.h"
#include "people/Wardrobe.h"

// Whom scripts and the menu ask for by name: the player in other clothes, and the people of the story.
namespace democity {

// The player in other clothes. Scripts call for them by the names of these files, the menus by the texts OUTFT2 to 13.
static std::vector<std::pair<std::string, Look>> MakeOutfits(const Look &player) {
    const struct {
        Top top;
        uint32_t top1, top2;
        Legs legs;
        uint32_t legs1, shoes;
        Hat hat = Hat::NONE;
        uint32_t hat1 = 0;
    } outfits[] = {
        { Top::SUIT, 0x1C1C24u, 0xF0F0F0u, Legs::TROUSERS, 0x1C1C24u, 0x101014u },                        // evening
        { Top::VEST, 0x2E5A8Au, 0xC8C4B8u, Legs::JEANS, 0x2E5A8Au, 0x4A3A2Au },                           // overalls
        { Top::SHIRT, 0xE8B0B8u, 0xF0F0E8u, Legs::TROUSERS, 0xE8E0C8u, 0xF0F0F0u, Hat::CAP, 0xF0F0E8u },  // golf
        { Top::JACKET, 0x5A6A3Au, 0xB8A878u, Legs::TROUSERS, 0x6A5A3Au, 0x3A2A1Au, Hat::CAP, 0x5A4A2Au }, // country
        { Top::VEST, 0xD8D4C8u, 0x2A4470u, Legs::TROUSERS, 0x33415Au, 0x2B2622u, Hat::BERET, 0x2A4470u }, // dockers
        { Top::SUIT, 0x5A6270u, 0xE8E4DAu, Legs::TROUSERS, 0x5A6270u, 0x1A1A1Eu },                        // bank clerk
        { Top::TSHIRT, 0xD8803Au, 0xF0E8D8u, Legs::JEANS, 0x4A5A78u, 0xE8E8E8u },                         // casual
        { Top::HOODIE, 0x3A3A44u, 0xB03A30u, Legs::JEANS, 0x26262Eu, 0xD0D0D0u },                         // street
        { Top::UNIFORM, 0x5A7EA8u, 0x26324Au, Legs::TROUSERS, 0x26324Au, 0x16161Au, Hat::PEAKED, 0x26324Au },
        { Top::HOODIE, 0x2A7A5Au, 0xF0F0F0u, Legs::TROUSERS, 0x2A7A5Au, 0xF0F0F0u },                       // tracksuit
        { Top::VEST, 0xE0D040u, 0x202028u, Legs::SHORTS, 0x202028u, 0xF0F0F0u },                           // runner
        { Top::COAT, 0x1E2A44u, 0xE0C060u, Legs::TROUSERS, 0xF0F0E8u, 0x1A1A1Eu, Hat::PEAKED, 0xF0F0F0u }, // skipper
    };
    std::vector<std::pair<std::string, Look>> looks;
    for(const auto &o : outfits) {
        Look l = player;
        l.top = o.top, l.topColour = Colour(o.top1), l.topSecond = Colour(o.top2), l.legs = o.legs;
        l.legsColour = Colour(o.legs1), l.shoes = Colour(o.shoes), l.hat = o.hat, l.hatColour = Colour(o.hat1);
        l.tie = o.top == Top::SUIT;
        looks.push_back({ "player" + std::to_string(looks.size() + 2), l });
    }
    return looks;
}

// Whom the story is about. Nobody else in town looks like them.
static std::vector<std::pair<std::string, Look>> MakeStoryPeople() {
    Look orla = Dress(OLD, true, "orla"), oakum = Dress(SAILOR, false, "oakum"), tib = Dress(SKATER, true, "tib");
    Look pell = Dress(OFFICE, false, "pell"), ines = Dress(OFFICE, true, "ines"), vane = Dress(OFFICE, false, "vane");
    Look mate = Dress(SAILOR, false, "csmate");
    orla.topColour = Colour(0x7A3A50u), orla.pattern = Pattern::PLAIN, orla.skin = Colour(0xE3B08Cu);
    oakum.top = Top::COAT, oakum.topColour = Colour(0x1E2A44u), oakum.topSecond = Colour(0xE0C060u);
    oakum.pattern = Pattern::PLAIN, oakum.hat = Hat::PEAKED, oakum.hatColour = Colour(0xF0F0F0u);
    oakum.old = oakum.beard = true, oakum.fat = 0.5f;
    tib.top = Top::HOODIE, tib.topColour = Colour(0xE04A8Au), tib.legs = Legs::JEANS, tib.hat = Hat::BANDANA;
    tib.hatColour = Colour(0x40C0C0u), tib.hair = Hair::PONYTAIL, tib.hairColour = Colour(0x8A3E20u);
    pell.top = Top::UNIFORM, pell.topColour = pell.legsColour = Colour(0x26324Au), pell.tie = false;
    pell.hat = Hat::PEAKED, pell.hatColour = Colour(0x1A2236u), pell.moustache = pell.old = pell.belt = true;
    pell.fat = 0.7f;
    ines.skin = Colour(0xB07850u), ines.hair = Hair::BUN, ines.hairColour = Colour(0x241A16u), ines.glasses = true;
    ines.topColour = ines.legsColour = Colour(0x2E5A4Au), ines.legs = Legs::TROUSERS, ines.fat = 0;
    vane.topColour = vane.legsColour = Colour(0x3A2A4Au), vane.topSecond = Colour(0xF0F0F0u), vane.fat = 0.9f;
    vane.hair = Hair::CROP, vane.old = true, vane.glasses = vane.beard = vane.moustache = false;
    mate.hat = Hat::BERET, mate.strong = 0.8f;
    for(Look *look : { &orla, &oakum, &tib, &pell, &ines, &vane, &mate })
        look->isAlwaysNear = true; // films show their faces
    return { { "orla", orla }, { "oakum", oakum }, { "tib", tib },    { "pell", pell },
             { "ines", ines }, { "vane", vane },   { "csmate", mate } };
}

// An uncompressed picture as every paint program writes it: rows from below, blue first.
static Bytes WriteBitmap(const Image &image) {
    const uint32_t row = uint32_t(image.width) * 3, size = row * uint32_t(image.height);
    Require(row % 4 == 0, "rows of a bitmap are multiples of four bytes");
    ByteWriter out;
    out.Letters("BM");
    out.U32(54 + size), out.U32(0), out.U32(54);
    out.U32(40), out.U32(uint32_t(image.width)), out.U32(uint32_t(image.height));
    out.U16(1), out.U16(24), out.U32(0), out.U32(size);
    out.U32(2835), out.U32(2835), out.U32(0), out.U32(0);
    for(int y = image.height; y-- > 0;)
        for(int x = 0; x < image.width; x++) {
            const Rgba p = image.At(x, y);
            out.U8(p.b), out.U8(p.g), out.U8(p.r);
        }
    return out.Take();
}

static void AddSkins(DataFolder &data, const Look &player) {
    // Players may wear a picture of their own: the menu lists this folder.
    const std::pair<const char *, uint32_t> skins[] = { { "red_jacket", 0xA03A30u },
                                                        { "sea_jacket", 0x2E6E8Au },
                                                        { "moss_jacket", 0x5E7040u } };
    for(const auto &[name, colour] : skins) {
        Look l = player;
        l.topColour = Colour(colour);
        data.AddFile(std::string("skins/") + name + ".bmp", WriteBitmap(PaintPerson(l)));
    }
}

void AddOutfits(DataFolder &data, const Look &player) {
    AddSkins(data, player);
    // Models that only scripts ask for, by name. In cutscenes the player is a "csplay" in the clothes that he wears.
    const auto addLook = [&data](const std::string &name, const std::string &filmName, const Look &look) {
        const Bytes model = WriteModel(MakePersonModel(name, MakeBody(look)));
        const Bytes textures = WriteTextureDictionary({ { name, PaintPerson(look) } });
        for(const std::string &file : { name, filmName })
            if(!file.empty()) {
                data.AddToArchive(file + ".dff", model);
                data.AddToArchive(file + ".txd", textures);
            }
    };
    addLook("csplay", "", player);
    for(const auto &[name, look] : MakeOutfits(player))
        addLook(name, "csplay" + name.substr(6), look);
    for(const auto &[name, look] : MakeStoryPeople())
        addLook(name, "", look);
}

} // namespace democity
