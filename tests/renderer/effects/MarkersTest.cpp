#include "core/files/FileMgr.h"
#include "renderer/effects/3dMarkers.h"

#include "TestArchive.h"
#include "TestStudio.h"
#include "rw/TxdStore.h"

static bool IsBlueThere(TestStudio &studio, const char *name) {
    studio.Take(name, { 0, -12, 2 }, { 0, 0, 2 }, [] {
        C3dMarkers::PlaceMarkerSet({ .type = MARKERTYPE_ARROW,
                                     .position = ZERO_VECTOR,
                                     .size = 4.0f,
                                     .colour = CRGBA(0, 0, 255),
                                     .pulseFraction = 0.0f });
        C3dMarkers::Render();
    });
    return studio.At({ 0.6f, 0, 0.4f }).red < 50; // beside the point on which an arrow stands
}

TEST(Markers, ACityMayBringModelsOfItsOwn) {
    TestStudio studio(160, 120);
    CTxdStore::Initialise();
    CTxdStore::AddTxdSlot("particle"); // may hold its textures
    const std::string litterBin = TestArchive::ReadDemo("bin1.dff");
    const TempFolder folder;
    CFileMgr::Initialise();
    C3dMarkers::Init();
    EXPECT_FALSE(IsBlueThere(studio, "marker"));
    folder.Write("models/generic/Arrow.DFF", litterBin);
    C3dMarkers::Init();
    EXPECT_TRUE(IsBlueThere(studio, "marker_model"));
    C3dMarkers::Shutdown();
    CTxdStore::Shutdown();
}
