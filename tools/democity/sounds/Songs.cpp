/*
 * Writes songs from a Style and plays them into a Stereo sound. A Studio checks the beats of its
 * style and writes a tune for each theme; Record then goes through the sections bar by bar, where
 * PlayBar lets drums, players and leads add their notes to two buses, which are pumped, given a
 * room and joined at the end. One Random, seeded by number and tempo, serves tunes and playing
 * alike, so one draw more or less changes what comes after it. Record empties the buses, so
 * MakeSong and MakeLoop take a new Studio each time.
 */
#include "sounds/Songs.h"

#include "base/Problem.h"
#include "base/Vector.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>

namespace democity {

// ---------------------------------------------------------------- harmony

static int FloorMod(int a, int b) { return (a % b + b) % b; }

// Half tones above the tonic of a step of the scale.
static int GetHalfTones(Scale scale, int step) {
    // The rows stand in the order of the enum Scale, which is their index.
    static const int scales[][7] = {
        { 0, 2, 4, 5, 7, 9, 11 }, { 0, 2, 3, 5, 7, 8, 10 }, { 0, 2, 3, 5, 7, 9, 10 }, { 0, 2, 4, 5, 7, 9, 10 }
    };
    // Steps may be negative or beyond the octave. In MAJOR, step -1 is number 6 of its octave and
    // (-1 - 6) / 7 = -1 octaves away: 11 - 12 = -1. Step 9 gives 4 + 12 = 16.
    const int inOctave = FloorMod(step, 7);
    return scales[scale][inOctave] + 12 * ((step - inOctave) / 7);
}

// The same note in the octave that begins at `lowest`: chords that follow each other then lie close together.
static int Fold(int halfTones, int lowest) { return lowest + FloorMod(halfTones - lowest, 12); }

// Chords go round when there are more bars than letters: in "3344", bar 4 is 3 again. The string
// needs at least one letter, as its length is the divisor.
static int GetChord(const char *chords, int bar) { return chords[size_t(bar) % strlen(chords)] - '0'; }
// True for 0, 2 or 4 steps above the chord, in whatever octave. Step 0 belongs to chord 5, for -5
// becomes 2. A seventh, 6, does not count, even in a style that has them.
static bool IsInChord(int step, int chord) {
    return FloorMod(step - chord, 7) % 2 == 0 && FloorMod(step - chord, 7) < 6;
}

// ---------------------------------------------------------------- tunes

namespace {
struct Note {
    int at, length; // steps of a bar, from the beginning of the tune
    int step;       // of the scale
};
using Tune = std::vector<Note>;
} // namespace

static const int TUNE_BARS = 8;
// Kept before a note is moved into the chord, which may take it one step beyond.
static const int LOWEST = -2, HIGHEST = 9; // steps that everybody can sing

// Bars that are called alike move alike: people remember that.
static Tune TryTune(const Style &style, const char *chords, int firstMotif, int height, Random &random) {
    // A and B are the two motifs; C is the question in the fourth bar, D the answer in the eighth.
    const char PLAN[] = "ABACABAD";
    const int barLength = style.beats * style.steps;
    const char *rhythms[] = { style.motifs[firstMotif % 4], style.motifs[(firstMotif + 1) % 4], style.question,
                              style.answer };
    int moves[4][16];
    for(auto &motif : moves)
        for(int &move : motif) {
            static const int usual[] = { -2, -1, -1, -1, 0, 1, 1, 1, 2, 3 };
            move = usual[random.Below(10)];
        }
    Tune tune;
    const int start = height + random.Below(4);
    int step = start;
    for(int bar = 0; bar < TUNE_BARS; bar++) {
        const int kind = PLAN[bar] - 'A', chord = GetChord(chords, bar);
        // Bar 4 is an A again: from the same step and with the same moves, the second half begins
        // as the first did, unless its chord bends it.
        step = bar == 4 ? start : step;
        for(int i = 0, number = 0; i < barLength; i++) {
            if(rhythms[kind][i] != 'x')
                continue;
            int length = 1;
            // A note lasts through the dots, up to the next x, a _ or the end of the bar, so none
            // crosses into another bar. The last one of "x...x.x.x......_" has 7 steps.
            while(i + length < barLength && rhythms[kind][i + length] == '.')
                length++;
            int move = moves[kind][number++ % 16];
            // Turned back at the edges: from 8, a move of 3 would reach 11, so it goes down to 5.
            if(step + move < LOWEST || step + move > HIGHEST)
                move = -move;
            step += move;
            // What is long or on the beat belongs to the chord.
            const int direction = move > 0 ? 1 : -1;
            const bool isHeavy = i % style.steps == 0 || length >= style.steps;
            // Swings around the note, first in the direction of the move, until it meets the
            // chord. Over chord 0, step 5 reached from below tries 6 and settles on 4.
            for(int way = 1; isHeavy && !IsInChord(step, chord); way++)
                step += way % 2 ? way * direction : -way * direction;
            tune.push_back({ bar * barLength + i, length, step });
        }
    }
    // The nearest tonic: step 2 goes down to 0, step 5 up to 7. If the last chord lacks the tonic,
    // as chord 4 does, the tune stays open. There must be at least one note, or back() has nothing
    // to give.
    const int home = FloorMod(tune.back().step, 7);
    if(IsInChord(0, GetChord(chords, TUNE_BARS - 1))) // the answer comes home
        tune.back().step += home <= 3 ? -home : 7 - home;
    return tune;
}

// What one would hum: small steps, now and then a leap that is made good again, one summit, a fair range.
static int Rate(const Tune &tune) {
    // numSummits starts again with each new highest note. numSame counts repeats in a row, so the
    // third equal note is the first that costs points.
    int rating = 0, lowest = 99, highest = -99, numSummits = 0, numSame = 0;
    for(size_t i = 0; i < tune.size(); i++) {
        lowest = std::min(lowest, tune[i].step);
        numSummits = tune[i].step > highest ? 1 : numSummits + (tune[i].step == highest);
        highest = std::max(highest, tune[i].step);
        if(i == 0)
            continue;
        const int move = tune[i].step - tune[i - 1].step;
        numSame = move == 0 ? numSame + 1 : 0;
        rating -= numSame > 1 ? 4 : 0;
        rating += std::abs(move) == 1 ? 2 : std::abs(move) <= 2 ? 1 : std::abs(move) > 4 ? -6 : 0;
        if(std::abs(move) > 2 && i + 1 < tune.size()) {
            // After a leap of more than two steps the tune should turn round; going on or standing
            // still costs 5.
            const int next = tune[i + 1].step - tune[i].step;
            rating += next * move < 0 ? 2 : -5;
        }
    }
    // Seven steps from lowest to highest are best, and the highest note may come twice for
    // nothing. A range of 9 with four summits loses 4 * 2 + 3 * 2 = 14.
    const int range = highest - lowest;
    return rating - 4 * std::abs(range - 7) - 3 * std::max(numSummits - 2, 0);
}

// The rhythm is the same in all sixty attempts; only the start and the moves are drawn anew. Among
// equals the first one stays.
static Tune WriteTune(const Style &style, const char *chords, int firstMotif, int height, Random &random) {
    Tune best;
    int bestRating = -9999;
    for(int i = 0; i < 60; i++) {
        Tune tune = TryTune(style, chords, firstMotif, height, random);
        const int rating = Rate(tune);
        if(rating > bestRating) {
            bestRating = rating;
            best = std::move(tune);
        }
    }
    return best;
}

// ---------------------------------------------------------------- who plays what

// An octave below the flute.
static bool IsDeep(Instrument instrument) {
    return instrument == SAXOPHONE || instrument == SOLO_GUITAR || instrument == BRASS || instrument == ORGAN ||
           instrument == ACCORDION;
}

namespace {
// CALM leaves only the third drum; STEADY adds the first two; FULL adds the fourth, the colour,
// and a crash at the start if the style has a first drum.
enum Energy { CALM, STEADY, FULL };
enum Theme { VERSE, CHORUS, BRIDGE, NUM_THEMES };
struct Section {
    Theme theme;
    int bars;
    Energy energy;
    bool hasLead, hasOtherLead;
};

class Studio {
public:
    // The key rises by 5 half tones with each number, but within an octave: number 3 lies 15 % 12
    // = 3 above the style's own. At 108 beats a minute and 4 steps a beat, m_step is 60 / 108 / 4
    // = 0.139.
    Studio(const Style &style, int number)
        : m_style(style), m_random("song", uint64_t(number) * 64 + uint64_t(style.tempo)),
          m_key(style.key + 5 * number % 12), m_barLength(style.beats * style.steps),
          m_step(60.0f / style.tempo / float(style.steps)) {
        // PlayDrums and PlayBeats read m_barLength letters without looking for the end of the
        // string, so another length must stop here. Empty strings pass, since players and drums
        // that are left out have them.
        for(const char *beats :
            { style.bass.beats, style.comp.beats, style.colour.beats, style.motifs[0], style.motifs[1], style.motifs[2],
              style.motifs[3], style.question, style.answer, style.drums[0].beats, style.drums[1].beats,
              style.drums[2].beats, style.drums[3].beats })
            Require(!*beats || int(strlen(beats)) == m_barLength, "a bar has %d steps, not \"%s\"", m_barLength, beats);
        const char *const chords[NUM_THEMES] = { style.verse, style.chorus, style.bridge };
        // Verse and chorus get different pairs of motifs; the bridge, four further on, has the
        // verse's again. The chorus starts on steps 4 to 7, the others on 1 to 4.
        for(int theme = 0; theme < NUM_THEMES; theme++)
            m_tunes[theme] = WriteTune(style, chords[theme], number + 2 * theme, theme == CHORUS ? 4 : 1, m_random);
    }
    Stereo Record(const std::vector<Section> &sections, bool isLoop);

private:
    const char *GetChords(Theme theme) const {
        return theme == VERSE ? m_style.verse : theme == CHORUS ? m_style.chorus : m_style.bridge;
    }
    // Between -7 and 4 whatever the key is, so another key does not carry the tune out of reach.
    int GetTonic(Instrument lead) const { return Fold(m_key, -7) + (IsDeep(lead) ? -12 : 0); }
    // Swing delays the odd steps, and only where a beat has an even number of them. At 78 beats a
    // minute, 4 steps a beat and a swing of 0.14, that is 0.14 * 0.192 = 0.027 seconds.
    float GetTime(int bar, int step) const {
        return m_step * (float(bar * m_barLength + step) + (step % 2 && m_style.steps % 2 == 0 ? m_style.swing : 0.0f));
    }
    void PlayBar(const Section &section, int bar, int barOfSection);
    void PlayDrums(const Section &section, int bar, bool isLastBar);
    void PlayBeats(const Player &player, int chord, int nextChord, int bar, int lowest);
    void PlayTune(const Section &section, int bar, int barOfSection, Instrument lead, int above, float volume,
                  float side);
    void Play(Instrument instrument, int note, float seconds, float at, float volume, float side);
    void Strike(Drum drum, float at, float volume, float side);

    // Only a reference: the style has to outlive the Studio.
    const Style &m_style;
    Random m_random;
    int m_key, m_barLength;
    float m_step; // seconds
    Tune m_tunes[NUM_THEMES];
    Stereo m_band, m_ground; // the ground, bass and big drum, stays out of the room
    std::vector<float> m_kicks;
    // By instrument, note, length in whole steps, and side: -1 and 1 where the two ears hear
    // different pitches, 0 where they share one wave.
    std::map<std::tuple<int, int, int, int>, Wave> m_played; // the same note comes again and again
    std::map<Drum, Wave> m_drums;
};
} // namespace

// Equally loud wherever it stands: -1 left, 1 right.
static void AddAtSide(Stereo &bus, const Wave &left, const Wave &right, float at, float volume, float side) {
    // The squares of both shares add up to 1: at side -0.45 they are 0.851 and 0.524. Beyond -1 or
    // 1 there would be a root of a negative number.
    Add(bus.left, left, at, volume * std::sqrt(0.5f - 0.5f * side));
    Add(bus.right, right, at, volume * std::sqrt(0.5f + 0.5f * side));
}

void Studio::Play(Instrument instrument, int note, float seconds, float at, float volume, float side) {
    if(instrument == NOBODY)
        return;
    const float hz = GetPitch(note), width = GetWidth(instrument);
    // The two calls at the end may both add a wave, and both references are used together. That
    // works because a std::map does not move its entries when it grows.
    const auto get = [&](int half) -> const Wave & {
        // Lengths of 1.88 and 2 steps both round to 2, so they share whichever wave was made
        // first.
        Wave &wave = m_played[{ instrument, note, int(seconds / m_step + 0.5f), half }];
        if(wave.empty())
            wave = PlayNote(instrument, hz * (1.0f + width * float(half)), seconds);
        return wave;
    };
    // Decided by the instrument, not by the player: whoever else plays the bass's instrument also
    // stays out of the room and is not pumped.
    const bool isGround = instrument == m_style.bass.instrument;
    Stereo &bus = isGround ? m_ground : m_band;
    // The first note of a song must not be moved to before 0.
    at = std::max(at + m_random.Between(-0.004f, 0.004f), 0.0f); // people
    volume *= m_random.Between(0.88f, 1.0f);
    AddAtSide(bus, get(width > 0.0f ? -1 : 0), get(width > 0.0f ? 1 : 0), at, volume, side);
}

void Studio::Strike(Drum drum, float at, float volume, float side) {
    Wave &wave = m_drums[drum];
    if(wave.empty())
        wave = PlayDrum(drum);
    if(drum == KICK)
        m_kicks.push_back(at);
    Stereo &bus = drum == KICK ? m_ground : m_band;
    volume *= m_random.Between(0.85f, 1.0f);
    AddAtSide(bus, wave, wave, at, volume, side);
}

void Studio::PlayDrums(const Section &section, int bar, bool isLastBar) {
    static const float sides[] = { 0.0f, 0.1f, 0.35f, -0.4f };
    for(int row = 0; row < 4; row++) {
        const DrumPart &part = m_style.drums[row];
        if(part.drum == NO_DRUM || (row == 3 && section.energy != FULL) || (row < 2 && section.energy == CALM))
            continue;
        for(int i = 0; i < m_barLength; i++) {
            // In the second half of a section's last bar the second drum plays every step, loud
            // and soft in turn. With 16 steps that begins at step 8, and from step 12 a SNARE
            // hands over to the TOM.
            const bool isFill = isLastBar && section.energy != CALM && row == 1 && i >= m_barLength / 2;
            const char beat = isFill ? (i % 2 ? 'o' : 'x') : part.beats[i];
            if(beat == 'x' || beat == 'o')
                Strike(isFill && i >= m_barLength * 3 / 4 && part.drum == SNARE ? TOM : part.drum, GetTime(bar, i),
                       part.volume * (beat == 'o' ? 0.4f : 1.0f), sides[row]);
        }
    }
}

void Studio::PlayBeats(const Player &player, int chord, int nextChord, int bar, int lowest) {
    // NOBODY has to be ruled out before the first letter is read, since its beats may be an empty
    // string.
    for(int i = 0; i < m_barLength && player.instrument != NOBODY; i++) {
        const char beat = player.beats[i];
        if(beat == '.')
            continue;
        int length = 1;
        while(i + length < m_barLength && player.beats[i + length] == '.')
            length++;
        // Folding puts '8' on the same note as '1', which is why 12 is added for it below. An 'a'
        // is a half tone from the next chord's note, on the side it is approached from: from -31
        // to -26 it plays -27.
        const auto note = [&](int step) { return Fold(m_key + GetHalfTones(m_style.scale, step), lowest); };
        const float at = GetTime(bar, i), seconds = m_step * float(length);
        if(beat == 'x' || beat == 'X') {
            // Every second step of the scale is stacked up, each 12 ms after the one below, like a
            // hand going over strings.
            const int highest = m_style.hasSevenths ? 6 : 4;
            for(int third = 0; third <= highest; third += 2)
                Play(player.instrument, note(chord + third), beat == 'x' ? std::min(seconds, m_step * 1.3f) : seconds,
                     at + 0.006f * float(third), player.volume * 0.6f, player.side);
        } else if(beat == 'a')
            Play(player.instrument, note(nextChord) + (note(nextChord) > note(chord) ? -1 : 1), seconds, at,
                 player.volume, player.side);
        else
            Play(player.instrument, note(chord + beat - '1') + (beat == '8' ? 12 : 0), seconds, at, player.volume,
                 player.side);
    }
}

// The second half of a section is played a little differently: a note in between, or one held back.
void Studio::PlayTune(const Section &section, int bar, int barOfSection, Instrument lead, int above, float volume,
                      float side) {
    const int tuneBar = barOfSection % TUNE_BARS, first = tuneBar * m_barLength;
    const int tonic = GetTonic(lead);
    for(const Note &note : m_tunes[section.theme]) {
        if(note.at < first || note.at >= first + m_barLength)
            continue;
        // `above` shifts by steps of the scale, not by half tones, so the second voice stays in
        // the key.
        const auto half = [&](int step) { return tonic + GetHalfTones(m_style.scale, note.step + above + step); };
        const float seconds = m_step * float(note.length) * 0.94f;
        const float at = GetTime(bar, note.at - first);
        // The neighbour takes half a step and the note itself is shortened by as much, so both end
        // where the note alone would have. Two leads that play together draw separately and may
        // differ.
        const bool isOrnamented = tuneBar >= 4 && note.length >= 4 && m_random.Chance(0.3f);
        if(isOrnamented) // from the neighbour above
            Play(lead, half(1), m_step * 0.5f, at, volume * 0.8f, side);
        Play(lead, half(0), isOrnamented ? seconds - m_step * 0.5f : seconds,
             at + (isOrnamented ? m_step * 0.5f : 0.0f), volume, side);
    }
}

void Studio::PlayBar(const Section &section, int bar, int barOfSection) {
    const char *chords = GetChords(section.theme);
    // The next chord is that of the same theme even in a section's last bar, where GetChord goes
    // on or round.
    const int chord = GetChord(chords, barOfSection), next = GetChord(chords, barOfSection + 1);
    const bool isLastBar = barOfSection == section.bars - 1;
    if(barOfSection == 0 && section.energy == FULL && m_style.drums[0].drum != NO_DRUM)
        Strike(CRASH, GetTime(bar, 0), 0.25f, -0.3f);
    PlayDrums(section, bar, isLastBar);
    // The last number is the lowest note of the octave that the chords are folded into: bass from
    // -33, comp from -14, colour from -7, so they keep out of each other's way.
    PlayBeats(m_style.bass, chord, next, bar, -33);
    PlayBeats(m_style.comp, chord, next, bar, -14);
    if(section.energy == FULL || section.theme == BRIDGE)
        PlayBeats(m_style.colour, chord, next, bar, -7);
    const float volume = m_style.leadVolume;
    if(section.hasLead)
        PlayTune(section, bar, barOfSection, m_style.lead, 0, volume, -0.1f);
    if(section.hasOtherLead) // together they sing in thirds
        PlayTune(section, bar, barOfSection, m_style.otherLead, section.hasLead ? -2 : 0,
                 section.hasLead ? volume * 0.6f : volume, 0.25f);
}

Stereo Studio::Record(const std::vector<Section> &sections, bool isLoop) {
    const float REVERB = 1.3f;
    int bar = 0;
    for(const Section &section : sections)
        bar += section.bars;
    // Only a guess to save time: Add makes the waves longer when they need it.
    const size_t space = Samples(GetTime(bar + 2, 0) + 4.0f * REVERB);
    for(Wave *wave : { &m_band.left, &m_band.right, &m_ground.left, &m_ground.right })
        wave->reserve(space); // growing would take longer than playing
    bar = 0;
    for(const Section &section : sections)
        for(int i = 0; i < section.bars; i++)
            PlayBar(section, bar++, i);
    // Where the music ends by the count of bars, without what still rings. A loop is cut to
    // exactly this.
    const size_t length = Samples(GetTime(bar, 0));
    if(!isLoop) { // the last chord rings
        // Sixteen letters are enough for bars of 12 steps too, as only m_barLength of them are
        // read. Chord 0 brings the song home, together with the tonic in bass and lead.
        const Player last = { m_style.comp.instrument, "X...............", m_style.comp.volume * 1.3f,
                              m_style.comp.side };
        PlayBeats(last, 0, 0, bar, -14);
        Play(m_style.bass.instrument, Fold(m_key, -33), m_step * float(m_barLength), GetTime(bar, 0),
             m_style.bass.volume, 0.0f);
        Play(m_style.lead, GetTonic(m_style.lead), m_step * float(m_barLength), GetTime(bar, 0),
             m_style.leadVolume * 0.8f, 0.0f);
    }

    // All four get the same length, and the spare time at the end keeps the pump, 0.22 seconds
    // from the last kick, inside the waves.
    const size_t end =
        std::max({ m_band.left.size(), m_band.right.size(), m_ground.left.size(), m_ground.right.size(), length }) +
        Samples(REVERB);
    for(Wave *wave : { &m_band.left, &m_band.right, &m_ground.left, &m_ground.right })
        wave->resize(end, 0.0f);
    for(const float kick : m_kicks) { // pump
        const size_t start = Samples(kick), duration = Samples(0.22f);
        for(size_t i = 0; m_style.pump > 0.0f && i < duration; i++) {
            // With a pump of 0.6 the band drops to 0.4 at the kick, is at 0.7 halfway and back at
            // 1 after 0.22 seconds. This comes before the room, so that the echo breathes along.
            const float back = 1.0f - m_style.pump * (1.0f - float(i) / float(duration));
            m_band.left[start + i] *= back;
            m_band.right[start + i] *= back;
        }
    }
    // Each ear has walls of its own.
    m_band.left = Room(std::move(m_band.left), m_style.room, REVERB);
    m_band.right = Room(std::move(m_band.right), m_style.room, REVERB * 1.07f);
    Stereo song = { std::move(m_band.left), std::move(m_band.right) };
    Add(song.left, m_ground.left);
    Add(song.right, m_ground.right);
    // What rings on after the last bar is added to the beginning, where it is heard when the loop
    // comes round. It must happen before the waves are cut.
    for(Wave *wave : { &song.left, &song.right })
        for(size_t i = length; isLoop && i < wave->size(); i++)
            (*wave)[i - length] += (*wave)[i];
    if(isLoop) {
        song.left.resize(length);
        song.right.resize(length);
    }
    return song;
}

Stereo MakeSong(const Style &style, int number) {
    const float barTime = 60.0f / style.tempo * float(style.beats);
    std::vector<Section> sections = {
        { VERSE, 2, CALM, false, false },  { VERSE, 8, STEADY, true, false }, { CHORUS, 8, FULL, true, false },
        { VERSE, 8, STEADY, false, true }, { BRIDGE, 4, CALM, false, true },  { CHORUS, 8, FULL, true, true },
    };
    const float SLOW = 2.6f; // seconds a bar: one verse is enough, and a long bridge
    // At 92 beats a minute a bar of four takes 2.609 seconds, just too slow; at 96 it takes 2.5.
    // Without the second verse the bridge moves up to place 3 and gets 8 bars, so 38 bars become
    // 34.
    if(barTime > SLOW) {
        sections.erase(sections.begin() + 3);
        sections[3].bars = 8;
    }
    return Studio(style, number).Record(sections, false);
}

// Number 0 leaves the key as the style has it.
Stereo MakeLoop(const Style &style) {
    return Studio(style, 0).Record(
        { { VERSE, 8, CALM, true, false }, { CHORUS, 8, STEADY, true, false }, { BRIDGE, 4, CALM, false, true } },
        true);
}

} // namespace democity
