/*
 * Describes the music of the stations, of the menu and of the story as constant tables, and hands
 * them out by the number of a song. Nothing is played here: a Studio takes a style, checks its
 * beats and makes the sound. What a style leaves out keeps the default of Style, so a bar has four
 * beats of four steps and its strings sixteen letters, but twelve in waltz, with three beats, and
 * in lounge and jig, with three steps a beat. Fields must be named in the order in which Style
 * declares them. Chords may be fewer than the bars they serve.
 */
#include "sounds/Radio.h"

namespace democity {

// Harbour FM: sun, guitars and somebody who whistles.
static const Style sunnyPop = {
    .tempo = 108,
    .key = -7,
    .scale = MAJOR,
    .verse = "04530433",
    .chorus = "34053440",
    .bridge = "53105344",
    .bass = { BASS, "1..1..1.5..5..a.", 0.32f },
    .comp = { STEEL_STRING, "X...x.x.X.x.x.x.", 0.24f, -0.45f },
    .colour = { ELECTRIC_PIANO, "X.....X...X.....", 0.17f, 0.45f },
    .lead = FLUTE,
    .otherLead = BARS,
    .motifs = { "x...x.x.x...x._.", "x.x.x...x..x....", "x..x..x.x.x.x...", "x.....x.x..x..x." },
    .question = "x...x.x.x......_",
    .answer = "x.x.x...x......_",
    .drums = { { KICK, "x.....x.x.....o.", 0.62f },
               { SNARE, "....x.......x..o", 0.31f },
               { HAT, "x.x.x.x.x.x.x.xo", 0.23f },
               { TAMBOURINE, "..x...x...x...x.", 0.19f } },
};

// Radio Quay: the guitar comes late, and the bass has time.
static const Style reggae = {
    .tempo = 78,
    .key = -2,
    .scale = MAJOR,
    .verse = "03040344",
    .chorus = "05340340",
    .bridge = "15151534",
    .bass = { UPRIGHT, "1..3..5...8.5...", 0.39f },
    .comp = { MUTED_STRING, "..x...x...x...x.", 0.24f, -0.4f },
    .colour = { ORGAN, "..xx..xx..xx..xx", 0.12f, 0.4f },
    .lead = ACCORDION,
    .otherLead = BRASS,
    .leadVolume = 0.24f,
    .motifs = { "..x.x.x...x.x...", "x...x.x.x..._...", "..x.x...x.x.x...", "x..x..x.x......." },
    .question = "..x.x.x.x......_",
    .answer = "x.x.x...x......_",
    .drums = { { KICK, "........x.......", 0.61f },
               { RIM, "........x.....o.", 0.34f },
               { HAT, "x.xox.x.x.xox.x.", 0.19f },
               { CONGA, "o.....x...o.x.x.", 0.24f } },
    .swing = 0.14f,
    .room = 0.28f,
};

// Salt & Soul: sevenths, brass that answers, a busy bass.
static const Style soul = {
    .tempo = 96,
    .key = 0,
    .scale = DORIAN,
    .verse = "03030343",
    .chorus = "26354460",
    .bridge = "55445534",
    .hasSevenths = true,
    .bass = { BASS, "1..1..8.5..7..a.", 0.39f },
    .comp = { ELECTRIC_PIANO, "X.....x...X..x..", 0.24f, -0.3f },
    .colour = { BRASS, "..........x..x..", 0.28f, 0.4f },
    .lead = SAXOPHONE,
    .otherLead = ELECTRIC_PIANO,
    .motifs = { "x..x..x...x.x...", "..x.x..x..x...._", "x.x..x..x.x.....", "x..x.x..x......." },
    .question = "x..x..x.x....._.",
    .answer = "x.xx..x.x....._.",
    .drums = { { KICK, "x..x......x..o..", 0.63f },
               { SNARE, "....x..o.o..x..o", 0.33f },
               { HAT, "xoxoxoxoxoxoxoxo", 0.22f },
               { SHAKER, "xoxoxoxoxoxoxoxo", 0.16f } },
    .swing = 0.22f,
};

// The Breakwater: loud guitars.
static const Style rock = {
    .tempo = 140,
    .key = -5,
    .scale = MINOR,
    .verse = "00550066",
    .chorus = "05260560",
    .bridge = "33003344",
    .bass = { BASS, "1.1.1.1.1.1.1.5.", 0.33f },
    .comp = { POWER_CHORD, "1..1..1.1..1..1.", 0.2f, -0.6f },
    .colour = { POWER_CHORD, "1.......1.....1.", 0.19f, 0.6f },
    .lead = SOLO_GUITAR,
    .otherLead = ORGAN,
    .leadVolume = 0.28f,
    .motifs = { "x...x...x.x.x...", "x.x.x...x.......", "x.....x.x.x.x.x.", "x...x.x...x.x..." },
    .question = "x.x.x...x......_",
    .answer = "x...x.x.x......_",
    .drums = { { KICK, "x.....x.x.x.....", 0.59f },
               { SNARE, "....x.......x...", 0.38f },
               { HAT, "x.x.x.x.x.x.x.x.", 0.21f },
               { OPEN_HAT, "x...x...x...x...", 0.21f } },
    .room = 0.14f,
};

// Tide Classics: a waltz for harp, flute and strings.
static const Style waltz = {
    .tempo = 112,
    .beats = 3,
    .key = -7,
    .scale = MAJOR,
    .verse = "05140340",
    .chorus = "34051440",
    .bridge = "52305144",
    .bass = { UPRIGHT, "1...........", 0.41f },
    .comp = { STEEL_STRING, "1.3.5.8.5.3.", 0.26f, -0.35f },
    .colour = { BOWS, "X...........", 0.14f, 0.2f },
    .lead = FLUTE,
    .otherLead = FIDDLE,
    .motifs = { "x...x...x...", "x.....x.x...", "x.......x.x.", "x...x.x.x.x." },
    .question = "x...x......_",
    .answer = "x.........._",
    .room = 0.55f,
};

// Weavers' Beat: four to the floor.
static const Style dance = {
    .tempo = 124,
    .key = -12,
    .scale = MINOR,
    .verse = "00553366",
    .chorus = "56025660",
    .bridge = "55660055",
    .bass = { SYNTH_BASS, "..1...1...1..18.", 0.31f },
    .comp = { SYNTH, "x..x..x...x..x..", 0.27f, -0.2f },
    .colour = { GLASS, "1358135815835138", 0.12f, 0.5f },
    .lead = SYNTH,
    .otherLead = GLASS,
    .leadVolume = 0.36f,
    .motifs = { "x..x..x.x..x....", "x...x..x..x.....", "x..x..x...x.x.x.", "x.x...x.x.x....." },
    .question = "x..x..x.x......_",
    .answer = "x..x..x.......__",
    .drums = { { KICK, "x...x...x...x...", 0.59f },
               { CLAP, "....x.......x...", 0.22f },
               { OPEN_HAT, "..x...x...x...x.", 0.15f },
               { SHAKER, "xoxoxoxoxoxoxoxo", 0.16f } },
    .room = 0.22f,
    .pump = 0.6f,
};

// Night Ferry: late, slow, and nobody is in a hurry to be home.
static const Style lounge = {
    .tempo = 92,
    .steps = 3,
    .key = -4,
    .scale = MAJOR,
    .verse = "05140514",
    .chorus = "31403150",
    .bridge = "33221144",
    .hasSevenths = true,
    .bass = { UPRIGHT, "1..3..5..a..", 0.29f },
    .comp = { ELECTRIC_PIANO, "X....x...x..", 0.14f, -0.35f },
    .colour = { BOWS, "X...........", 0.056f, 0.3f },
    .lead = VIBES,
    .otherLead = SAXOPHONE,
    .leadVolume = 0.28f,
    .motifs = { "x.xx.x.....x", "..xx.x...x..", "x....xx.x...", "x..x.xx....." },
    .question = "x.xx......._",
    .answer = "x.xx.x....._",
    .drums = { { KICK, "x.....o.....", 0.29f },
               { BRUSH, "...x.....x..", 0.29f },
               { RIDE, "x..x.xx..x.x", 0.37f },
               { RIM, ".........x..", 0.15f } },
    .room = 0.4f,
};

// Lighthouse 98: what is danced to in the harbour's pubs.
static const Style jig = {
    .tempo = 116,
    .steps = 3,
    .key = -7,
    .scale = MIXOLYDIAN,
    .verse = "00600064",
    .chorus = "03060360",
    .bridge = "44336644",
    .bass = { UPRIGHT, "1.....5.....", 0.48f },
    .comp = { STEEL_STRING, "X..x.xX..x.x", 0.23f, -0.4f },
    .colour = { ACCORDION, "..x..x..x..x", 0.15f, 0.4f },
    .lead = FIDDLE,
    .otherLead = ACCORDION,
    .leadVolume = 0.24f,
    .motifs = { "x.xxxxx.xxxx", "xxxx.xx.xx.x", "x.xx.xxxxx..", "xxxxxxx.xx.x" },
    .question = "xxxx.xx...._",
    .answer = "xxxxxxx...._",
    .drums = { { KICK, "x.....x.....", 0.53f },
               { TAMBOURINE, "...x.....x..", 0.27f },
               { SHAKER, "x.ox.ox.ox.o", 0.27f },
               { CLAP, "...x.....x..", 0.18f } },
    .room = 0.25f,
};

// Before a game begins.
static const Style calm = {
    .tempo = 76,
    .key = -9,
    .scale = MAJOR,
    .verse = "05340534",
    .chorus = "34053405",
    .bridge = "5544",
    .bass = { BASS, "1.........5.....", 0.27f },
    .comp = { PAD, "X...............", 0.14f },
    .lead = BARS,
    .otherLead = VIBES,
    .motifs = { "x...x.....x.....", "x.....x...x...x.", "x...x.x.........", "......x...x.x..." },
    .question = "x.....x.........",
    .answer = "x...x...........",
    .drums = { {}, {}, { SHAKER, "o...x...o...x...", 0.28f } },
    .room = 0.6f,
};

// The story's own tunes: of its beginning and its end, and of the papers that everybody looks for.
static const Style arrival = {
    .tempo = 66,
    .key = -12,
    .scale = MINOR,
    .verse = "05360536",
    .chorus = "52645264",
    .bridge = "3344",
    .bass = { UPRIGHT, "1...........5...", 0.26f },
    .comp = { BOWS, "X...............", 0.096f },
    .lead = GLASS,
    .otherLead = FLUTE,
    .motifs = { "x.....x...x.....", "x...x.....x.....", "....x...x.x.....", "x.......x...x..." },
    .question = "x.....x.........",
    .answer = "x...x...........",
    .room = 0.7f,
};
// The place of a drum decides when it is heard. As the third of four, the shaker plays in every
// section, while the first two would be silent in calm ones and the last would wait for full ones;
// with an empty first place there is no crash either. Chord 4 at the end of the bridge does not
// hold the tonic, so its tune stays open, while verse and chorus end on chord 0 and come home. The
// 'a' in the bass leads on: from chord 0 to chord 3, in the style's own key, -31 goes to -26 by
// way of -27.
static const Style deeds = {
    .tempo = 88,
    .key = -7,
    .scale = MINOR,
    .verse = "03400340",
    .chorus = "53405340",
    .bridge = "3344",
    .bass = { MUTED_STRING, "1...5...1...5.a.", 0.26f },
    .comp = { PAD, "X...............", 0.096f },
    .lead = STEEL_STRING,
    .otherLead = BARS,
    .motifs = { "x.x...x...x.....", "x...x.x.x.......", "..x.x...x...x...", "x.......x.x.x..." },
    .question = "x.x...x.........",
    .answer = "x...x...........",
    .drums = { {}, {}, { SHAKER, "x...o...x...o...", 0.25f } },
    .room = 0.5f,
};

// Gives null for song 6, so callers have to look before they use the style. Numbers run from 0 to
// NUM_SONGS - 1; nothing here checks them, and another number would read outside the table. The
// styles last as long as the program, so a Studio may keep a reference to one, nobody has to free
// them, and the same number gives the same pointer each time.
const Style *GetStyle(int song) {
    // The place in this list is the number of the song, and nothing else ties a style to it. 0 to
    // 8 are the stations, with the null of the talking one between dance and lounge; then calm has
    // to stand at MENU_SONG, arrival at ARRIVAL_SONG and deeds at DEEDS_SONG. A station put in
    // between would move all that follow, and those constants with NUM_STATIONS would have to move
    // along.
    static const Style *const all[] = { &sunnyPop, &reggae, &soul, &rock, &waltz,   &dance,
                                        nullptr,   &lounge, &jig,  &calm, &arrival, &deeds };
    // Counts the null as well. It notices a style that was added or dropped without changing
    // NUM_SONGS, but not two that have changed places: then a station would simply play the
    // other's music.
    static_assert(std::size(all) == NUM_SONGS);
    // The pointer is const like the table: a style is shared by whoever asks for it, so variety
    // comes from the number given to MakeSong, not from changing the style.
    return all[song];
}

} // namespace democity
