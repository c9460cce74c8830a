#include "GameRun.h"

#include <gtest/gtest.h>

#include <cstdlib>

static void takeCard(GameRun &run) {
    run.SetEnvironment("LD_PRELOAD",
                       std::filesystem::canonical("/proc/self/exe").parent_path() / "libpretended_card.so");
    run.SetEnvironment("ASAN_OPTIONS", "verify_asan_link_order=0:detect_leaks=0"); // the card comes before its library
}

TEST(Card, HdrThatWasSwitchedOffStaysOff) {
    GameRun run("quit\n");
    run.SetWindow(320, 180, "[Display]\nHDR=0\n[Graphics]\nMultiSampling=0\n");
    takeCard(run);
    EXPECT_EQ(run.Play(), 0) << run.Output();
    EXPECT_NE(run.Output().find("Metal backend: Pretended card"), std::string::npos) << run.Output();
    EXPECT_EQ(run.Output().find("EDR: FP16"), std::string::npos) << run.Output();
}

// What only a graphics card does: memory of its own, more bytes a colour, details gathered over frames, frames between.
TEST(Card, DrawsTheTownAsTheProcessorDoes) {
    const std::string script = "weather 0\ntime 12\nview -60 78 12.5 -15 -12\nwait 400\nshot market\nquit\n";
    const auto play = [&script](GameRun &run, const char *settings) {
        run.SetWindow(320, 180, settings);
        run.SetEnvironment("DUNX_AUTOSHOT_BLIND", "0");
        run.SetEnvironment("PELTO_VALIDATE", "1");
        EXPECT_EQ(run.Play(), 0) << run.Output();
        EXPECT_EQ(run.Output().find("gpu: validation"), std::string::npos) << run.Output();
    };
    GameRun plain(script), card(script);
    play(plain, "[Graphics]\nMetalFXUpscaling=6\n");
    takeCard(card);
    play(card, "[Graphics]\nMetalFXUpscaling=0\nFrameGeneration=1\nMultiSampling=0\n");
    for(const char *line : { "Metal backend: Pretended card", "EDR: FP16 backbuffer active",
                             "MetalFX: temporal upscaling active", "MetalFX: frame generation active" })
        EXPECT_NE(card.Output().find(line), std::string::npos) << line << "\n" << card.Output();

    const GameRun::Picture expected = plain.Look("market"), picture = card.Look("market");
    ASSERT_EQ(picture.pixels.size(), expected.pixels.size());
    const int PARTS = 16; // of each side: larger than what the two scale differently
    for(int i = 0; i < PARTS * PARTS; i++) {
        const float x = float(i % PARTS) / PARTS, y = float(i / PARTS) / PARTS, size = 0.99f / PARTS;
        const GameRun::Pixel a = expected.Mean(x, y, x + size, y + size), b = picture.Mean(x, y, x + size, y + size);
        EXPECT_LT(std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b), 75) << x << " " << y;
    }
}
