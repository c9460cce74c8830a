#pragma once

// The names under which the game knows the engine's types, and the values it passes.

#include "metal/mtl.h"
#include "rw.h"

using RwBool = int32_t;
using RwInt32 = int32_t;
using RwUInt32 = uint32_t;
using RwReal = float;

using RwV2d = rw::V2d;
using RwV3d = rw::V3d;
using RwMatrix = rw::Matrix;
using RtQuat = rw::Quat;
using RwSphere = rw::Sphere;
using RwBBox = rw::BBox;
using RwRect = rw::Rect;
using RwRGBA = rw::RGBA;
using RwRGBAf = rw::RGBAf;
using RwTexCoords = rw::TexCoords;

using RwObject = rw::Object;
using RwFrame = rw::Frame;
using RwCamera = rw::Camera;
using RwImage = rw::Image;
using RwRaster = rw::Raster;
using RwTexture = rw::Texture;
using RwTexDictionary = rw::TexDictionary;
using RwStream = rw::Stream;
using rwFrameList = rw::FrameList_;
using RwIm2DVertex = rw::mtl::Im2DVertex;
using RwIm3DVertex = rw::mtl::Im3DVertex;
using RwEngineOpenParams = rw::EngineOpenParams;
using RwSubSystemInfo = rw::SubSystemInfo;
using RwVideoMode = rw::VideoMode;

using RpMaterial = rw::Material;
using RpLight = rw::Light;
using RpGeometry = rw::Geometry;
using RpMorphTarget = rw::MorphTarget;
using RpTriangle = rw::Triangle;
using RpMesh = rw::Mesh;
using RpMeshHeader = rw::MeshHeader;
using RpAtomic = rw::Atomic;
using RpClump = rw::Clump;
using RpWorld = rw::World;

using RpSkin = rw::Skin;
using RpHAnimHierarchy = rw::HAnimHierarchy;
using RpHAnimAnimation = rw::Animation;
using RpHAnimKeyFrame = rw::HAnimKeyFrame;
using RtCharset = rw::Charset;
using RtCharsetDesc = rw::Charset::Desc;

// Callbacks of the iterators end the walk by answering null.
using RwFrameCallBack = RwFrame *(*)(RwFrame *frame, void *data);
using RwObjectCallBack = RwObject *(*)(RwObject *object, void *data);
using RwTextureCallBack = RwTexture *(*)(RwTexture *texture, void *data);
using RpAtomicCallBack = RpAtomic *(*)(RpAtomic *atomic, void *data);
using RpMaterialCallBack = RpMaterial *(*)(RpMaterial *material, void *data);
using RpAtomicRenderCallBack = rw::Atomic::Render;

// RwObjectGetType()
enum RwObjectType {
    rwFRAME = rw::OBJECT_FRAME,
    rpATOMIC = rw::OBJECT_ATOMIC,
    rpCLUMP = rw::OBJECT_CLUMP,
    rpLIGHT = rw::OBJECT_LIGHT,
    rwCAMERA = rw::OBJECT_CAMERA,
};

// Transforms replace what is there, come first (in the object's own space), or come last.
using RwOpCombineType = rw::CombineOp;
const RwOpCombineType rwREPLACE = rw::COMBINE_REPLACE;
const RwOpCombineType rwPRECOMBINE = rw::COMBINE_PRE;
const RwOpCombineType rwPOSTCOMBINE = rw::COMBINE_POST;

using RwCameraProjection = rw::Camera::Projection;
using RwTextureFilterMode = rw::Texture::FilterMode;
using RwTextureAddressMode = rw::Texture::Addressing;
using RwPrimitiveType = rw::PrimitiveType;
using RwBlendFunction = rw::BlendFunction;
using RwCullMode = rw::CullMode;
using RpMatFXMaterialFlags = rw::MatFX::Type;
using RpHAnimHierarchyFlag = rw::HAnimHierarchy::Flags;

enum RwStreamType { rwSTREAMFILENAME = 2, rwSTREAMMEMORY = 3 };
enum RwStreamAccessType { rwSTREAMREAD = 1, rwSTREAMWRITE = 2, rwSTREAMAPPEND = 3 };
struct RwMemoryBlock {
    uint8_t *start;
    uint32_t length;
};

// The game's own numbers of the render states: not the engine's. States without a counterpart there are accepted and
// have no effect.
enum RwRenderState {
    rwSTATETEXTURERASTER = 1,
    rwSTATETEXTUREADDRESS = 2,
    rwSTATETEXTUREADDRESSU = 3,
    rwSTATETEXTUREADDRESSV = 4,
    rwSTATETEXTUREPERSPECTIVE = 5, // no counterpart
    rwSTATEZTEST = 6,
    rwSTATESHADEMODE = 7, // no counterpart
    rwSTATEZWRITE = 8,
    rwSTATETEXTUREFILTER = 9,
    rwSTATESRCBLEND = 10,
    rwSTATEDESTBLEND = 11,
    rwSTATEVERTEXALPHA = 12,
    rwSTATEBORDERCOLOR = 13, // no counterpart
    rwSTATEFOG = 14,
    rwSTATEFOGCOLOR = 15,   // 0xAARRGGBB
    rwSTATEFOGTYPE = 16,    // no counterpart
    rwSTATEFOGDENSITY = 17, // no counterpart
    rwSTATECULLMODE = 20,
};

// What the game hands to RwEngineInit().
struct RwMemoryFunctions {
    void *(*allocate)(size_t size);
    void (*release)(void *block);
    void *(*reallocate)(void *block, size_t size);
    void *(*allocateCleared)(size_t count, size_t size);
};
