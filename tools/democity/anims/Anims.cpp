#include "anims/Anims.h"
#include "animation/AnimTables.h"
#include "anims/FightMoves.h"
#include "anims/Poses.h"
#include "formats/Problem.h"
#include <algorithm>

namespace democity {

static std::string Lower(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return text;
}

static MotionBook MakeMotions(const std::string &block) {
    MotionBook book;
    if(block == "ped") {
        AddMoves(book);
        AddFights(book);
        AddCarMotions(book);
        AddPastimes(book);
        AddBikeMotionsOfPeds(book);
        MotionBook grenade;
        AddWeaponMotions(grenade, "grenade");
        book["weapon_throwu"] = grenade["weapon_throwu"];
    }
    AddOtherVehicleMotions(book, block);
    AddBikeMotions(book, block);
    AddWeaponMotions(book, block);
    AddOtherMotions(book, block);
    return book;
}

struct TrackKey {
    float time;
    Quat turn;
    Vec3 move;
};

// Leaves out every key that lies between its neighbours anyway.
static std::vector<TrackKey> Thinned(const std::vector<TrackKey> &keys) {
    constexpr float ANGLE = 0.004f; // of a half turn in radians: under half a degree
    constexpr float DISTANCE = 0.002f;
    const auto between = [&](size_t from, size_t to) {
        for(size_t i = from + 1; i < to; i++) {
            const float t = (keys[i].time - keys[from].time) / (keys[to].time - keys[from].time);
            if(std::abs(Dot(Mix(keys[from].turn, keys[to].turn, t), keys[i].turn)) < 1 - ANGLE * ANGLE / 2 ||
               (Mix(keys[from].move, keys[to].move, t) - keys[i].move).Length() > DISTANCE)
                return false;
        }
        return true;
    };
    std::vector<TrackKey> kept{ keys[0] };
    for(size_t from = 0; from + 1 < keys.size();) {
        size_t to = from + 1;
        while(to + 1 < keys.size() && between(from, to + 1))
            to++;
        kept.push_back(keys[to]);
        from = to;
    }
    return kept;
}

// Sections are {letters, size, payload}. A size covers the payload only, and is a multiple of four.
static void Begin(ByteWriter &out, const char *letters, size_t size) {
    out.Letters(letters);
    out.U32(uint32_t((size + 3) / 4 * 4));
}

static void WriteName(ByteWriter &out, const std::string &name) {
    const size_t size = (name.size() + 4) / 4 * 4;
    Begin(out, "NAME", size);
    out.Field(name, size);
}

static Bytes MakeTrack(int bone, const std::vector<TrackKey> &keys) {
    const bool moves = bone == BONE_ROOT; // the root carries the whole person
    ByteWriter out;
    Begin(out, "BONE", 44);
    out.Field(boneInfo[size_t(bone)].name, 28);
    out.U32(uint32_t(keys.size()));
    out.U32(0), out.U32(0);
    out.I32(boneInfo[size_t(bone)].tag);
    Begin(out, moves ? "KRT0" : "KR00", keys.size() * (moves ? 32 : 20));
    for(const TrackKey &key : keys) {
        // Stored the other way round.
        out.F32(-key.turn.x), out.F32(-key.turn.y), out.F32(-key.turn.z), out.F32(key.turn.w);
        if(moves)
            out.Point(key.move);
        out.F32(key.time);
    }
    return out.Take();
}

static Bytes MakeAnimation(const Motion &motion) {
    // Poses between the keys are curves; the game draws straight lines between what is stored.
    constexpr float STEP = 1.0f / 30.0f;
    const int steps = std::max(int(std::ceil(motion.Length() / STEP - 0.01f)), 1);
    std::vector<std::vector<TrackKey>> tracks(NUM_BONES);
    for(int i = 0; i <= steps; i++) {
        const float time = motion.Length() * float(i) / float(steps);
        const BonePose pose = Solve(motion.At(time));
        for(size_t bone = 0; bone < NUM_BONES; bone++)
            tracks[bone].push_back({ time, pose.turn[bone], bone == BONE_ROOT ? pose.root : Vec3() });
    }
    ByteWriter sequences;
    uint32_t count = 0;
    for(int bone = 0; bone < NUM_BONES; bone++)
        if(motion.bones >> bone & 1) {
            const Bytes track = MakeTrack(bone, Thinned(tracks[size_t(bone)]));
            Begin(sequences, "TRAK", track.size());
            sequences.Raw(track);
            count++;
        }
    ByteWriter out;
    Begin(out, "INFO", 8);
    out.U32(count), out.U32(0);
    out.Raw(sequences.Data());
    return out.Take();
}

void AddAnimations(DataFolder &data) {
    data.AddText("DATA/fistfite.dat", MakeFightMoves());
    struct File {
        std::string block;
        std::vector<std::string> names;
    };
    std::vector<File> files;
    for(const AnimAssocDefinition &group : animAssocDefinitions) {
        auto file = std::find_if(files.begin(), files.end(), [&](const File &f) { return f.block == group.blockName; });
        if(file == files.end())
            file = files.insert(files.end(), { group.blockName, {} });
        for(int i = 0; i < group.numAnims; i++) {
            const std::string name = group.animNames[i];
            const auto same = [&](const std::string &other) { return Lower(other) == Lower(name); };
            if(std::none_of(file->names.begin(), file->names.end(), same))
                file->names.push_back(name);
        }
    }

    for(const File &file : files) {
        const MotionBook book = MakeMotions(file.block);
        ByteWriter content;
        Begin(content, "INFO", 4 + (file.block.size() + 4) / 4 * 4);
        content.U32(uint32_t(file.names.size()));
        content.Field(file.block, (file.block.size() + 4) / 4 * 4);
        for(const std::string &name : file.names) {
            const auto motion = book.find(Lower(name));
            Require(motion != book.end(), "nobody made the animation %s of %s", name.c_str(), file.block.c_str());
            WriteName(content, name);
            const Bytes animation = MakeAnimation(motion->second);
            Begin(content, "ANIM", animation.size());
            content.Raw(animation);
        }
        ByteWriter out;
        Begin(out, "BOOK", content.Data().size());
        out.Raw(content.Data());
        // People always need their own; the others are streamed.
        if(file.block == "ped")
            data.AddFile("ANIM/PED.IFP", out.Take());
        else
            data.AddToArchive(file.block + ".ifp", out.Take());
    }
}

} // namespace democity
