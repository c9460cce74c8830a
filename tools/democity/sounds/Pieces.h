#pragma once

#include "sounds/Synth.h"

#include <initializer_list>

// What effects are put together from.
namespace democity {

// Something soft and heavy. One feels the skin of the drum, but small speakers only have its body.
Wave Thump(float seconds, float hz);
// Something that breaks, rubs or bursts.
Wave Burst(float seconds, float hz, float q, uint64_t seed);
// Metal, glass, bells: partials in no simple order, the high ones die first.
Wave Clang(float seconds, std::initializer_list<float> partials);
// A wooden bar under a soft stick.
Wave Bar(float seconds, float hz);
Wave Tune(std::initializer_list<int> notes, float step, float ring);
Wave Shards(float seconds, int number, float low, float high, uint64_t seed);
// One of many: the next one comes before the houses answer.
Wave ShotOfBurst(float low, float crack, float length, uint64_t seed);
Wave Shot(float low, float crack, float length, uint64_t seed);
Wave Click(float hz);
Wave MakeExplosion(int take);
Wave MakeThunder(int take);
Wave MakeWave(int take); // it comes up quickly, breaks, and runs out slowly
Wave MakeGull(int take);
Wave MakeBird(int take);
// An empty shell drops from the gun, rings on the ground, and hops twice.
Wave MakeShell(float pitch);
Wave MakeStarter();
Wave MakeGarageDoor(bool isOpening);
Wave MakeIceCreamTune();
// A loop of clicks or beats: so many in its length.
Wave Beats(float length, int number, const Wave &beat);

} // namespace democity
