#pragma once
#include "art/Paint.h"
#include "formats/Model.h"
#include "people/Skeleton.h"

// A person: a skinned mesh made of tubes round the bones, and one picture with everything it wears.
namespace democity {

enum class Hair { NONE, SHORT, CROP, CURLY, LONG, PONYTAIL, BOB, BUN, AFRO };
enum class Top { BARE, TSHIRT, SHIRT, JACKET, SUIT, HOODIE, VEST, BIKINI, DRESS, UNIFORM, COAT };
enum class Legs { TROUSERS, JEANS, SHORTS, SKIRT, SWIM };
enum class Hat { NONE, CAP, PEAKED, HELMET, BERET, STRAW, BANDANA, FIREMAN };
enum class Pattern { PLAIN, STRIPES, CHECK, FLOWERS, HOOPS, CAMOUFLAGE };

// What one sees of a person, one line for each.
struct Look {
    bool woman = false;
    float fat = 0;    // 0 slim to 1 round
    float strong = 0; // shoulders and arms
    Colour skin{ 0xD9A07Au };
    Hair hair = Hair::SHORT;
    Colour hairColour{ 0x3A2A1Eu };
    Top top = Top::TSHIRT;
    Colour topColour{ 0x4A6FA5u }, topSecond{ 0xE8E4DAu };
    Pattern pattern = Pattern::PLAIN;
    Legs legs = Legs::JEANS;
    Colour legsColour{ 0x3B4A66u };
    Colour shoes{ 0x2B2622u };
    Hat hat = Hat::NONE;
    Colour hatColour{ 0x222222u };
    bool glasses = false, sunglasses = false, beard = false, moustache = false, tie = false, belt = false;
    bool old = false;          // lines, grey
    bool hasBadge = false;     // letters on the back, too small to be read
    bool stripes = false;      // reflecting bands of helpers
    bool armour = false;       // a vest over the chest
    bool isAlwaysNear = false; // the player, people of the story: a picture twice as fine
    uint32_t seed = 0;
};

struct SkinVertex {
    Vec3 pos, normal; // of the standing person, the origin at the model's
    Vec2 uv;
    std::array<uint8_t, 4> bones{};
    std::array<float, 4> weights{};
};

struct Body {
    std::vector<SkinVertex> vertices;
    std::vector<std::array<uint16_t, 3>> triangles;
    std::array<Matrix, NUM_BONES> rest{}; // bones; they may lie elsewhere than the skeleton's
};

// Where the top ends over the trousers; 0: it is tucked in, or goes on as a skirt.
float HemOf(const Look &look);
bool HasCollar(Top top);
bool HasShortSleeves(const Look &look);
bool HasBareArms(Top top);
bool HasLongHair(Hair hair);

Body MakeBody(const Look &look);
Image PaintPerson(const Look &look);

// As the game reads it: bones, skin and the mesh, with one texture of the model's name.
Model MakePersonModel(const std::string &name, const Body &body);

} // namespace democity
