#include "anims/Anims.h"
#include "animation/AnimTables.h"
#include "anims/AnimFile.h"
#include "anims/FightMoves.h"
#include "anims/Poses.h"
#include "base/Problem.h"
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
        AddFalls(book);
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
    AddRareMotions(book, block);
    return book;
}

void AddAnimations(DataFolder &data) {
    data.AddText("DATA/fistfite.dat", MakeFightMoves());
    struct File {
        std::string block;
        std::vector<std::string> names;
    };
    std::vector<File> files;
    for(const AnimAssocDefinition &group : ms_aAnimAssocDefinitions) {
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
        std::vector<std::pair<std::string, Bytes>> animations;
        for(const std::string &name : file.names) {
            const auto motion = book.find(Lower(name));
            Require(motion != book.end(), "nobody made the animation %s of %s", name.c_str(), file.block.c_str());
            animations.push_back({ name, MakeAnimation(motion->second) });
        }
        Bytes written = WriteAnimFile(file.block, animations);
        // People always need their own; the others are streamed.
        if(file.block == "ped")
            data.AddFile("ANIM/PED.IFP", std::move(written));
        else
            data.AddToArchive(file.block + ".ifp", std::move(written));
    }
}

} // namespace democity
