// Filmed scenes of the story: loading, actors, playing.
#include "animation/CutsceneMgr.h"
#include "control/script/Command.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "objects/CutsceneObject.h"
#include "vehicles/base/Vehicle.h"

COMMAND(void, SET_CUTSCENE_OFFSET, CVector offset) { CCutsceneMgr::ms_cutsceneOffset = offset; }
COMMAND(void, LOAD_CUTSCENE, CTextKey name) { CCutsceneMgr::LoadCutsceneData(name); }
COMMAND(void, LOAD_UNCOMPRESSED_ANIM, CTextKey anim) { CCutsceneMgr::LoadAnimationUncompressed(anim); }
COMMAND(void, START_CUTSCENE) { CCutsceneMgr::ms_cutsceneLoadStatus = 1; }
COMMAND(int, GET_CUTSCENE_TIME) { return static_cast<int>(CCutsceneMgr::ms_cutsceneTimer * 1000.0f); }
COMMAND(bool, HAS_CUTSCENE_FINISHED) { return CCutsceneMgr::HasCutsceneFinished(); }
COMMAND(bool, WAS_CUTSCENE_SKIPPED) { return CCutsceneMgr::ms_wasCutsceneSkipped; }
COMMAND(void, CLEAR_CUTSCENE) { CCutsceneMgr::DeleteCutsceneData(); }
COMMAND(void, REMOVE_EVERYTHING_FOR_BIG_CUTSCENE) { CCutsceneMgr::RemoveEverythingFromTheWorldForBigCutscene(); }

COMMAND(void, MAKE_PLAYER_SAFE_FOR_CUTSCENE, CPlayerInfo &player) {
    CPad::GetPad(static_cast<int>(&player - CWorld::Players))->SetDisabled(PLAYERCONTROL_CUTSCENE);
    player.MakePlayerSafe(true);
    CCutsceneMgr::ms_cutsceneProcessing = true;
}

// ---------------------------------------------------------------- actors and props

COMMAND(CObject *, CREATE_CUTSCENE_OBJECT, int modelId) { return CCutsceneMgr::CreateCutsceneObject(modelId); }
COMMAND(void, SET_CUTSCENE_ANIM, CObject &object, CTextKey anim) { CCutsceneMgr::SetCutsceneAnim(anim, &object); }
COMMAND(void, SET_CUTSCENE_ANIM_TO_LOOP, CTextKey anim) { CCutsceneMgr::SetCutsceneAnimToLoop(anim); }
COMMAND(void, CLEAR_CUTSCENE_SHADOWS) { CCutsceneMgr::ms_useCutsceneShadows = false; }

COMMAND(void, ATTACH_CUTSCENE_OBJECT_TO_BONE, CObject *object, CObject *parent, int bone) {
    CCutsceneMgr::AttachObjectToBone(object, parent, bone);
}
COMMAND(void, ATTACH_CUTSCENE_OBJECT_TO_FRAME, CObject *object, CObject *parent, CTextKey frame) {
    CCutsceneMgr::AttachObjectToFrame(object, parent, frame);
}
COMMAND(void, ATTACH_CUTSCENE_OBJECT_TO_VEHICLE, CObject *object, CVehicle *vehicle) {
    CCutsceneMgr::AttachObjectToParent(object, vehicle);
}
