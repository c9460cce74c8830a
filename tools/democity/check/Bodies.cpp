#include "check/Bodies.h"
#include <algorithm>

namespace democity {

// Four letters, the size of what follows, and that.
static ByteReader Section(ByteReader &in, std::string &letters) {
    letters = in.Field(4);
    const size_t size = in.U32();
    ByteReader content = in.Part(size);
    in.Skip(size);
    return content;
}

static void ReadBone(ByteReader track, ReadMotion &motion) {
    std::string letters;
    ByteReader head = Section(track, letters);
    const std::string name = Lower(head.Field(28));
    const uint32_t count = head.U32();
    ByteReader keys = Section(track, letters);
    const bool moves = letters == "KRT0";
    if(keys.Left() != count * (moves ? 32 : 20) || count == 0)
        keys.Error("the keys of a bone have the wrong size");
    ReadTrack &result = motion.tracks[name];
    for(uint32_t i = 0; i < count; i++) {
        const float x = keys.F32(), y = keys.F32(), z = keys.F32(), w = keys.F32();
        result.turns.push_back({ -x, -y, -z, w }); // stored the other way round
        if(moves)
            result.moves.push_back(keys.Point());
        result.times.push_back(keys.F32());
        if(i > 0 && result.times[i] <= result.times[i - 1])
            keys.Error("a key comes before the one that precedes it");
    }
    motion.length = std::max(motion.length, result.times.back());
    if(moves)
        motion.end = result.moves.back();
}

ReadMotions ReadMotionFile(const Bytes &data, const std::string &where) {
    ReadMotions motions;
    ByteReader file(data, where);
    std::string letters, name;
    ByteReader book = Section(file, letters);
    Section(book, letters);
    while(book.Left() > 0) {
        ByteReader content = Section(book, letters);
        if(letters == "NAME") {
            name = Lower(content.Field(content.Left()));
        } else {
            ReadMotion &motion = motions[name];
            Section(content, letters);
            while(content.Left() > 0)
                ReadBone(Section(content, letters), motion);
        }
    }
    return motions;
}

int FindFrame(const ReadModel &model, const std::string &name) {
    for(size_t i = 0; i < model.frames.size(); i++)
        if(Lower(model.frames[i]) == Lower(name))
            return int(i);
    return -1;
}

std::vector<Matrix> PoseFrames(const ReadModel &person, const std::vector<Playing> &motions) {
    std::vector<Matrix> locals = person.locals;
    for(const Playing &playing : motions)
        for(const auto &[bone, track] : playing.motion->tracks) {
            const int frame = FindFrame(person, bone);
            if(frame < 0)
                continue;
            size_t next = 1;
            while(next + 1 < track.times.size() && track.times[next] < playing.time)
                next++;
            const size_t last = next < track.times.size() ? next : 0, first = last > 0 ? last - 1 : 0;
            const float span = track.times[last] - track.times[first],
                        t = span > 0 ? Clamp((playing.time - track.times[first]) / span, 0, 1) : 0;
            Vec3 pos = person.locals[size_t(frame)].pos;
            if(!track.moves.empty())
                pos += Mix(track.moves[first], track.moves[last], t);
            locals[size_t(frame)] = Mix(track.turns[first], track.turns[last], t).ToMatrix(pos);
        }
    return person.Places(locals);
}

std::vector<Vec3> PoseSkin(const ReadModel &person, const std::vector<Matrix> &frames) {
    const ReadAtomic &body = person.atomics.at(0);
    std::vector<Vec3> result(body.positions.size());
    for(size_t i = 0; i < result.size(); i++)
        for(size_t k = 0; k < 4; k++)
            if(const float weight = body.skin.weights[i][k]; weight > 0) {
                const size_t bone = body.skin.bones[i][k];
                const Vec3 own = body.skin.toBone[bone].Point(body.positions[i]);
                result[i] += frames[size_t(person.bones[bone])].Point(own) * weight;
            }
    return result;
}

} // namespace democity
