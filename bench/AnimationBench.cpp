#include "animation/AnimatedPeople.h"

#include <benchmark/benchmark.h>

// A full street: 140 people that walk, run, stand and talk, a third of them off screen. One frame of all.
static void AnimatePeople(benchmark::State &state) {
    const AnimatedPeople people;
    std::vector<std::unique_ptr<AnimatedPerson>> crowd;
    for(int i = 0; i < 140; i++) {
        crowd.push_back(std::make_unique<AnimatedPerson>());
        RpClump *clump = crowd.back()->clump;
        const AnimationId moves[] = { ANIM_WALK, ANIM_WALK, ANIM_RUN, ANIM_IDLE_STANCE };
        CAnimManager::AddAnimation(clump, ANIMGROUP_MAN, moves[i % 4]);
        if(i % 3 == 0)
            CAnimManager::AddAnimation(clump, ANIMGROUP_MAN, ANIM_PHONE_TALK)->SetBlend(0.5f, 0.0f);
        for(int frame = 0; frame < i; frame++)
            crowd.back()->Update(0.033f);
    }
    const bool withMatrices = state.range(0);
    for(auto _ : state)
        for(int i = 0; i < 140; i++) {
            const bool onScreen = i % 3 != 1;
            crowd[i]->Update(0.033f, onScreen);
            if(withMatrices && onScreen)
                RpHAnimHierarchyUpdateMatrices(GetAnimHierarchyFromSkinClump(crowd[i]->clump));
        }
}
BENCHMARK(AnimatePeople)->ArgName("matrices")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
