#include "sounds/Radio.h"

#include "base/Parallel.h"
#include "sounds/Effects.h"
#include "sounds/Voices.h"

#include <algorithm>

namespace democity {

static constexpr int SONGS_ON_TAPE = 2;

static void Add(Stereo &to, const Wave &what, float at, float volume, float side) { // -1 left, 1 right
    Add(to.left, what, at, volume * std::min(1.0f - side, 1.0f));
    Add(to.right, what, at, volume * std::min(1.0f + side, 1.0f));
    const size_t length = std::max(to.left.size(), to.right.size());
    to.left.resize(length, 0.0f);
    to.right.resize(length, 0.0f);
}

// All songs are equally loud, as on every station. What sticks out is rounded off, so that it need not make the rest
// soft.
static void Master(Stereo &music) {
    const float AVERAGE = 0.21f, KNEE = 0.5f, LOUDEST = 0.9f;
    double power = 1e-9;
    for(const Wave *wave : { &music.left, &music.right })
        for(const float v : *wave)
            power += double(v) * double(v);
    const float scale = AVERAGE / float(std::sqrt(power / double(2 * music.left.size())));
    for(Wave *wave : { &music.left, &music.right })
        for(float &v : *wave) {
            v *= scale;
            const float over = std::abs(v) - KNEE;
            if(over > 0.0f)
                v = std::copysign(KNEE + (LOUDEST - KNEE) * std::tanh(over / (LOUDEST - KNEE)), v);
        }
}

static Wave Announce(int station, int song) {
    const eSpeaker who = station % 2 ? SPEAKER_WOMAN : SPEAKER_MAN;
    const uint64_t line = uint64_t(700 + station * 4 + song);
    Wave words = Speak(who, MOOD_CALM, line, 7 + station % 4);
    Add(words, Speak(who, MOOD_CALM, line + 50, 4 + song * 3), GetLength(words) + 0.25f);
    return words * 1.6f;
}

// What a station sends, again and again: its songs, and after each somebody who says what it was.
static Stereo MakeTape(int station, Stereo *songs) {
    Stereo tape;
    float end = 0.0f;
    for(int song = 0; song < SONGS_ON_TAPE; song++) {
        const Wave words = Announce(station, song);
        Add(tape, songs[song].left, end, 1.0f, -1.0f);
        Add(tape, songs[song].right, end, 1.0f, 1.0f);
        end = GetLength(tape.left) - 1.5f; // into the last notes
        Add(tape, words, end, 1.0f, 0.0f);
        end += GetLength(words);
        songs[song] = {};
    }
    return tape;
}

// Two who never run out of things to say about birds.
static Stereo MakeTalk(float length) {
    Stereo tape;
    Random random("talk");
    const Wave news = MakeEffect(SAMPLE_JINGLE_NEWS, 0);
    bool isHer = false;
    float nextNews = 0.0f;
    for(float at = 0.0f; at < length;) {
        if(at >= nextNews) {
            Add(tape, news, at, 0.4f, 0.0f);
            at += GetLength(news) * 0.6f;
            nextNews = at + 35.0f;
        }
        const Wave line = Speak(isHer ? SPEAKER_WOMAN : SPEAKER_MAN, random.Chance(0.15f) ? MOOD_ANGER : MOOD_CALM,
                                500 + random.Next() % 500, 5 + random.Below(14));
        if(at + GetLength(line) > length)
            break;
        Add(tape, line, at, 1.0f, isHer ? 0.3f : -0.3f);
        at += GetLength(line) + random.Between(0.15f, 0.7f);
        isHer = !isHer;
    }
    tape.left.resize(Samples(length), 0.0f);
    tape.right.resize(Samples(length), 0.0f);
    Master(tape);
    return tape;
}

// While the names roll: for five minutes and a half.
static Stereo MakeSuite(std::initializer_list<const Stereo *> songs) {
    const float LAST_NOTES = 1.5f; // seconds; the next song begins into them
    Stereo suite;
    for(const Stereo *song : songs) {
        const float at = std::max(GetLength(suite.left) - LAST_NOTES, 0.0f);
        Add(suite, song->left, at, 1.0f, -1.0f);
        Add(suite, song->right, at, 1.0f, 1.0f);
    }
    return suite;
}

void AddMusic(DataFolder &data) {
    // A station has several songs. What goes round without one is a single one, and once more a whole song.
    Stereo songs[NUM_SONGS][SONGS_ON_TAPE];
    InParallel(NUM_SONGS * SONGS_ON_TAPE, [&songs](size_t i) {
        const int kind = int(i) / SONGS_ON_TAPE, number = int(i) % SONGS_ON_TAPE;
        const Style *style = GetStyle(kind);
        const bool isOnTape = kind < NUM_STATIONS;
        if(!style)
            return;
        Stereo &song = songs[kind][number];
        song = isOnTape ? MakeSong(*style, number) : number > 0 ? MakeSong(*style, 0) : MakeLoop(*style);
        Master(song);
    });
    Bytes files[NUM_SONGS];
    InParallel(NUM_SONGS, [&](size_t i) {
        const int kind = int(i);
        if(kind >= NUM_STATIONS)
            files[i] = WriteWave(songs[kind][0]);
        else
            files[i] = WriteWave(GetStyle(kind) ? MakeTape(kind, songs[kind]) : MakeTalk(150.0f));
    });
    const auto getName = [](int song) -> std::string {
        switch(song) {
        case MENU_SONG: return "menu";
        case ARRIVAL_SONG: return "track071";
        case DEEDS_SONG: return "track056";
        default: return "radio" + std::to_string(song);
        }
    };
    data.AddFile("audio/track064.wav", files[ARRIVAL_SONG]); // the story ends with the tune of its beginning
    data.AddFile("audio/track102.wav",
                 WriteWave(MakeSuite({ &songs[DEEDS_SONG][1], &songs[MENU_SONG][1], &songs[ARRIVAL_SONG][1] })));
    for(int i = 0; i < NUM_SONGS; i++)
        data.AddFile("audio/" + getName(i) + ".wav", std::move(files[i]));
}

} // namespace democity
