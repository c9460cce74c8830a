#include "TestData.h"
#include "TestScreen.h"
#include "core/files/FileMgr.h"
#include "extras/debugmenu/TextPage.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/Sprite2d.h"
#include "text/Text.h"

#include <benchmark/benchmark.h>

// A screen full of text, about 1,100 letters, until it is drawn: measured, broken into lines, and 20 draws.
static void PageOfText(benchmark::State &state) {
    TestScreen screen(1280, 720);
    std::filesystem::current_path(TestData());
    CFileMgr::Initialise();
    CFont::Initialise();
    CTextPage::ms_bShown = state.range(0) != 0; // 0: the frame alone
    for(auto _ : state)
        screen.Take([] {
            CSprite2d::InitPerFrame();
            CFont::InitPerFrame();
            CTextPage::Draw();
            CFont::DrawFonts();
        });
    CFont::Shutdown();
}
BENCHMARK(PageOfText)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

static void TextByKey(benchmark::State &state) {
    std::filesystem::current_path(TestData());
    CFileMgr::Initialise();
    TheText.Load();
    for(auto _ : state)
        benchmark::DoNotOptimize(TheText.Get("OLDTOWN"));
}
BENCHMARK(TextByKey);
