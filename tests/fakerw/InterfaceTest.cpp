#include "TempFolder.h"
#include "TestEngine.h"

#include <gtest/gtest.h>

#include <cstring>

class Interface : public ::testing::Test {
protected:
    TestEngine m_engine;
};

static void *asState(uint32_t value) { return reinterpret_cast<void *>(uintptr_t(value)); }

TEST_F(Interface, RenderStatesHaveOtherNumbersThanTheEngines) {
    struct {
        int state, engineState;
    } const pairs[] = { { 2, 1 },  { 3, 2 },  { 4, 3 },  { 6, 8 },   { 8, 9 },  { 9, 4 },
                        { 10, 6 }, { 11, 7 }, { 12, 5 }, { 14, 10 }, { 20, 12 } };
    for(const auto &pair : pairs) {
        EXPECT_TRUE(RwRenderStateSet(RwRenderState(pair.state), asState(pair.state + 100)));
        EXPECT_EQ(rw::GetRenderState(pair.engineState), uint32_t(pair.state + 100));
        uint32_t value = 0;
        EXPECT_TRUE(RwRenderStateGet(RwRenderState(pair.state), &value));
        EXPECT_EQ(value, uint32_t(pair.state + 100));
    }

    rw::recorder::takeLog();
    for(const int state : { -1, 0, 5, 7, 13, 16, 17, 18, 19, 21, 1000 })
        EXPECT_TRUE(RwRenderStateSet(RwRenderState(state), asState(1)));
    EXPECT_EQ(rw::recorder::takeLog(), "") << "nothing in the engine stands for them";
    uint32_t value = 77;
    for(const int state : { -1, 0, 18, 19, 21 })
        EXPECT_FALSE(RwRenderStateGet(RwRenderState(state), &value));
    EXPECT_EQ(value, 77u);
    EXPECT_TRUE(RwRenderStateGet(rwSTATEFOGDENSITY, &value));
    EXPECT_EQ(value, 0x3F800000u);
}

TEST_F(Interface, FogColourSwapsRedAndBlueOnItsWay) {
    RwRenderStateSet(rwSTATEFOGCOLOR, asState(0x44332211));
    EXPECT_EQ(rw::GetRenderState(rw::FOGCOLOR), 0x44112233u);
    uint32_t value = 0;
    RwRenderStateGet(rwSTATEFOGCOLOR, &value);
    EXPECT_EQ(value, 0x44332211u);
}

TEST_F(Interface, TextureRasterIsAPointer) {
    int something;
    RwRenderStateSet(rwSTATETEXTURERASTER, &something);
    void *read = nullptr;
    EXPECT_TRUE(RwRenderStateGet(rwSTATETEXTURERASTER, &read));
    EXPECT_EQ(read, &something);
}

TEST_F(Interface, StreamsOpenFilesInAnyLetterCaseAndMemory) {
    TempFolder folder;
    RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMWRITE, "Hello.bin");
    ASSERT_TRUE(stream);
    RwStreamWrite(stream, "abcdef", 6);
    RwStreamClose(stream, nullptr);
    stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, "hELLO.BIN");
    ASSERT_TRUE(stream);
    char text[8] = {};
    RwStreamSkip(stream, 2);
    EXPECT_EQ(RwStreamRead(stream, text, 8), 4u);
    EXPECT_STREQ(text, "cdef");
    RwStreamClose(stream, nullptr);
    EXPECT_EQ(RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, "missing.bin"), nullptr);

    uint8_t bytes[] = { 1, 2, 3 };
    RwMemoryBlock memory = { bytes, 3 };
    stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &memory);
    EXPECT_EQ(RwStreamRead(stream, text, 8), 3u);
    RwStreamClose(stream, nullptr);
    for(const int access : { 0, 4 })
        EXPECT_EQ(RwStreamOpen(rwSTREAMMEMORY, RwStreamAccessType(access), &memory), nullptr);
}

TEST_F(Interface, AModelIsMadeAndDrawnByTheGame) {
    RpGeometry *geometry = RpGeometryCreate(3, 1, rw::Geometry::POSITIONS | rw::Geometry::TEXTURED);
    RpMaterial *material = RpMaterialCreate();
    const RwRGBA red = { 255, 0, 0, 255 };
    RpMaterialSetColor(material, &red);
    RpTriangle *triangle = RpGeometryGetTriangles(geometry);
    RpGeometryTriangleSetVertexIndices(geometry, triangle, 0, 1, 2);
    EXPECT_EQ(RpGeometryTriangleSetMaterial(geometry, triangle, material), geometry);
    EXPECT_EQ(RpGeometryTriangleSetMaterial(geometry, triangle, material), geometry);
    EXPECT_EQ(RpGeometryGetMaterial(geometry, 0), material);
    EXPECT_EQ(geometry->materialList.count, 1);
    RpMaterialDestroy(material);
    EXPECT_EQ(RpGeometryGetVertexTexCoords(geometry, 0), nullptr);
    EXPECT_EQ(RpGeometryGetVertexTexCoords(geometry, 1), geometry->texCoords[0]);
    EXPECT_EQ(RpGeometryAddMorphTarget(geometry), 1);
    const RwSphere sphere = { { 1, 0, 0 }, 2 };
    RpMorphTargetSetBoundingSphere(RpGeometryGetMorphTarget(geometry, 0), &sphere);
    RpGeometryUnlock(geometry);

    RpAtomic *atomic = RpAtomicCreate();
    RwFrame *frame = RwFrameCreate();
    RpAtomicSetFrame(atomic, frame);
    RpAtomicSetGeometry(atomic, geometry, 0);
    RpGeometryDestroy(geometry);
    RpAtomicSetRenderCallBack(atomic, nullptr);
    EXPECT_EQ(RpAtomicGetRenderCallBack(atomic), rw::Atomic::defaultRenderCB);
    const RwV3d place = { 7, 8, 9 };
    RwFrameTranslate(frame, &place, rwREPLACE);
    RpAtomicRender(atomic);
    EXPECT_EQ(rw::recorder::takeLog(), "atomic at 7 8 9: 3 vertices\nmesh: 3 indices, color 255 0 0 255\n");
    EXPECT_EQ(RpAtomicGetBoundingSphere(atomic)->radius, 2.0f);
    RpAtomicDestroy(atomic);
    RwFrameDestroy(frame);
}

TEST_F(Interface, FrustumHoldsWhatTheCameraSees) {
    RwCamera *camera = RwCameraCreate();
    RwFrame *frame = RwFrameCreate();
    RwCameraSetFrame(camera, frame);
    RwCameraSetNearClipPlane(camera, 1.0f);
    RwCameraSetFarClipPlane(camera, 100.0f);
    const RwV2d window = { 1.0f, 0.5f };
    RwCameraSetViewWindow(camera, &window);
    RwCameraBeginUpdate(camera);
    EXPECT_EQ(RwCameraGetCurrentCamera(), camera);
    RwCameraEndUpdate(camera);
    struct {
        RwSphere sphere;
        int32_t expected;
    } const cases[] = {
        { { { 0, 0, 50 }, 5 }, 2 },     { { { 0, 0, -5 }, 5 }, 0 },  { { { 50, 0, 50 }, 1 }, 1 },
        { { { 0, 25, 50 }, 1 }, 1 },    { { { 0, 27, 50 }, 1 }, 0 }, { { { -52, 0, 50 }, 1 }, 0 },
        { { { 0, 0, 100.5f }, 1 }, 1 }, { { { 0, 0, 102 }, 1 }, 0 },
    };
    for(const auto &c : cases)
        EXPECT_EQ(RwCameraFrustumTestSphere(camera, &c.sphere), c.expected)
            << c.sphere.center.x << " " << c.sphere.center.y << " " << c.sphere.center.z;
    // The device's depths run from 0.0001 at the near plane to 0.9999 at the far plane.
    EXPECT_NEAR(camera->zShift + camera->zScale / 1.0f, 0.0001f, 1e-5f);
    EXPECT_NEAR(camera->zShift + camera->zScale / 100.0f, 0.9999f, 1e-5f);
    // A point on the frame's right axis is on the left half of the picture.
    const RwV3d onTheRight = { 5, 0, 10 };
    RwV3d seen;
    RwV3dTransformPoints(&seen, &onTheRight, 1, RwCameraGetViewMatrix(camera));
    EXPECT_NEAR(seen.x / seen.z, 0.25f, 1e-5f);
    EXPECT_NEAR(seen.y / seen.z, 0.5f, 1e-5f);
    RwCameraDestroy(camera);
    RwFrameDestroy(frame);
}

TEST_F(Interface, TexturesAreSetUpByTheGame) {
    RwTexture *texture = RwTextureCreate(nullptr);
    RwTextureSetFilterMode(texture, rw::Texture::LINEAR_MIPLINEAR);
    RwTextureSetAddressing(texture, rw::Texture::CLAMP);
    EXPECT_EQ(texture->filterAddressing, 0x3306u);
    RwTextureSetAddressingV(texture, rw::Texture::WRAP);
    EXPECT_EQ(texture->filterAddressing, 0x1306u);
    RwTextureSetName(texture, "a_name_that_is_longer_than_its_field_allows");
    EXPECT_STREQ(RwTextureGetName(texture), "a_name_that_is_longer_than_its_");

    RwTexDictionary *dictionary = RwTexDictionaryCreate();
    RwTexDictionaryAddTexture(dictionary, texture);
    RwTexture *first = RwTextureCreate(nullptr);
    RwTextureSetName(first, "First");
    RwTexDictionaryAddTexture(dictionary, first);
    EXPECT_EQ(RwTexDictionaryFindNamedTexture(dictionary, "FIRST"), first);
    std::string names;
    RwTexDictionaryForAllTextures(
        dictionary,
        [](RwTexture *one, void *data) {
            *static_cast<std::string *>(data) += RwTextureGetName(one)[0];
            RwTextureDestroy(one); // the walk goes on
            return one;
        },
        &names);
    EXPECT_EQ(names, "Fa") << "the newest stands first";
    RwTexDictionaryDestroy(dictionary);

    RwTextureSetMipmapping(true);
    EXPECT_FALSE(rw::buildMipmapsOnConvert);
    RwTextureSetAutoMipmapping(true);
    EXPECT_TRUE(rw::buildMipmapsOnConvert);
}
