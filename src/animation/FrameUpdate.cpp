#include "animation/AnimBlendHierarchy.h"
#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/debug/Debug.h"
#include "fakerw/Rp.h"

#include <algorithm>

// The animations of a clump in one frame: they fade, their time passes, and what they say about each part is blended.

namespace {

// The nodes of what poses the clump, in the order of its list.
struct AnimBlendFrameUpdateData {
    bool hasNonMovement = false;
    int numArrays = 0;
    CAnimBlendNode *nodes[MAX_POSED_ASSOCIATIONS];
    int numFrames[MAX_POSED_ASSOCIATIONS]; // of each array
};

// The blended pose of one part, and how far its animations carry the clump.
struct BlendedFrame {
    CQuaternion rotation = { 0.0f, 0.0f, 0.0f, 0.0f };
    CVector translation = { 0.0f, 0.0f, 0.0f };
    float translationWeight = 0.0f; // of the animations that bring one
    CVector carried = { 0.0f, 0.0f, 0.0f };
    CVector velocity = { 0.0f, 0.0f, 0.0f };
};

} // namespace

// What a translation of the root adds to the way of the clump.
static CVector GetCarried(const CAnimBlendAssociation &association, const CVector &translation, bool is3D) {
    if(!(association.flags & ASSOC_HAS_TRANSLATION))
        return ZERO_VECTOR;
    if(is3D)
        return translation;
    return CVector(association.flags & ASSOC_HAS_X_TRANSLATION ? translation.x : 0.0f, translation.y, 0.0f);
}

// Advances the nodes of a part and blends what they say.
static BlendedFrame BlendFrame(const AnimBlendFrameUpdateData &data, int frame, bool extractsVelocity, bool is3D) {
    CAnimBlendNode *nodes[MAX_POSED_ASSOCIATIONS];
    int numNodes = 0;
    float weight = 1.0f; // what partial animations leave to the others
    for(int i = 0; i < data.numArrays; i++) {
        if(frame >= data.numFrames[i] || !data.nodes[i][frame].sequence)
            continue;
        CAnimBlendNode *node = nodes[numNodes++] = &data.nodes[i][frame];
        if(data.hasNonMovement && node->association->IsPartial())
            weight -= node->association->blendAmount;
    }

    BlendedFrame blended;
    for(int i = 0; i < numNodes; i++) {
        CAnimBlendNode &node = *nodes[i];
        const CAnimBlendAssociation &association = *node.association;
        const bool hasTranslation = node.sequence->HasTranslation();
        CVector translation;
        CQuaternion rotation;
        if(extractsVelocity && hasTranslation) {
            node.GetCurrentTranslation(translation, weight);
            blended.velocity -= GetCarried(association, translation, is3D);
        }
        const bool hasLooped = node.Update(translation, rotation, weight);

        // The same rotation has two signs; opposite ones would cancel out.
        const CQuaternion &sum = blended.rotation;
        if(sum.x * rotation.x + sum.y * rotation.y + sum.z * rotation.z + sum.w * rotation.w < 0.0f)
            blended.rotation -= rotation;
        else
            blended.rotation += rotation;
        if(!hasTranslation)
            continue;
        blended.translation += translation;
        blended.translationWeight += std::max(node.GetBlend(weight), 0.0f);
        if(!extractsVelocity)
            continue;
        const CVector carried = GetCarried(association, translation, is3D);
        blended.carried += carried;
        blended.velocity += carried;
        if(hasLooped) {
            node.GetEndTranslation(translation, weight);
            blended.velocity += GetCarried(association, translation, is3D);
        }
    }
    blended.rotation.Normalise();
    return blended;
}

// The root hangs at its height above the ground; where an animation takes it down to the ground, that must not count
// any more.
static float GetRootHeight(float z, float restHeight) {
    if(z >= -0.4f)
        return z + restHeight;
    return z >= -0.8f ? z + (2.5f * z + 2.0f) * restHeight : z;
}

static void UpdateFrame(CAnimBlendClumpData &clumpData, const AnimBlendFrameUpdateData &data, int i) {
    const AnimBlendFrameData &frame = clumpData.frames[i];
    const bool extractsVelocity = (frame.flag & ANIMFRAME_VELOCITY_EXTRACTION) && clumpData.velocity;
    const bool is3D = frame.flag & ANIMFRAME_VELOCITY_EXTRACTION_3D;
    const BlendedFrame blended = BlendFrame(data, i, extractsVelocity, is3D);

    CVector position;
    if(extractsVelocity) {
        position = blended.translation - blended.carried + frame.resetPos;
        if(!is3D)
            position.z = GetRootHeight(blended.translation.z, frame.resetPos.z);
        if(!(frame.flag & ANIMFRAME_IGNORE_TRANSLATION)) {
            clumpData.velocity->x = blended.velocity.x;
            clumpData.velocity->y = blended.velocity.y;
            if(is3D)
                clumpData.velocity->z = blended.velocity.z;
        }
    } else if(clumpData.isSkinned) // bones bring their whole place, or none
        position = blended.translation + frame.resetPos * (1.0f - blended.translationWeight);
    else
        position = blended.translation + frame.resetPos;

    const bool setsRotation = !(frame.flag & ANIMFRAME_IGNORE_ROTATION);
    const bool setsPosition = !(frame.flag & ANIMFRAME_IGNORE_TRANSLATION);
    if(clumpData.isSkinned) {
        if(setsRotation)
            frame.bone->q = { blended.rotation.x, blended.rotation.y, blended.rotation.z, blended.rotation.w };
        if(setsPosition)
            frame.bone->t = position;
    } else {
        RwMatrix *matrix = RwFrameGetMatrix(frame.frame);
        if(setsRotation)
            blended.rotation.Get(matrix);
        if(setsPosition)
            matrix->pos = position;
        RwMatrixUpdate(matrix);
    }
}

// Off screen only the root's keys follow the time. The others are sought again when somebody looks.
static void RpAnimBlendNodeUpdateKeyframes(const CAnimBlendClumpData &clumpData, const AnimBlendFrameUpdateData &data) {
    for(int i = 0; i < data.numArrays; i++)
        for(int frame = 0; frame < std::min(data.numFrames[i], clumpData.numFrames); frame++) {
            CAnimBlendNode &node = data.nodes[i][frame];
            const bool isUpToDate =
                (clumpData.frames[frame].flag & ANIMFRAME_VELOCITY_EXTRACTION) && clumpData.velocity;
            if(node.sequence && !isUpToDate)
                node.FindKeyFrame(node.association->currentTime);
        }
}

// Once for each animation, not in each frame.
static void ReportMissing(const CAnimBlendHierarchy *hierarchy) {
    static const CAnimBlendHierarchy *lastReported;
    if(lastReported != hierarchy)
        kx7_debug("[DBG]: anim %s is not loaded\n", hierarchy->name);
    lastReported = hierarchy;
}

void RpAnimBlendClumpUpdateAnimations(RpClump *clump, float timeDelta, bool onScreen) {
    CAnimBlendClumpData *clumpData = RpAnimBlendClumpGetData(clump);
    if(!clumpData || clumpData->numFrames == 0)
        return;
    if(!clumpData->link.next) {
        if(clumpData->velocity) // nothing carries it any more
            *clumpData->velocity = ZERO_VECTOR;
        return;
    }
    for(CAnimBlendWalk walk(clumpData->link); CAnimBlendAssociation *association = walk.Next();)
        association->UpdateBlend(timeDelta);

    // Movements walk in step: each takes as long as all of them together, by their share.
    AnimBlendFrameUpdateData data;
    float lengths = 0.0f, blends = 0.0f;
    for(CAnimBlendWalk walk(clumpData->link); CAnimBlendAssociation *association = walk.Next();) {
        CAnimManager::UncompressAnimation(association->hierarchy);
        if(!association->FollowHierarchy()) {
            ReportMissing(association->hierarchy);
            continue;
        }
        if(data.numArrays < MAX_POSED_ASSOCIATIONS) {
            data.nodes[data.numArrays] = association->nodes;
            data.numFrames[data.numArrays++] = association->numNodes;
        }
        if(!association->IsMovement())
            data.hasNonMovement = true;
        else if(association->blendAmount > 0.0f) {
            lengths += association->hierarchy->totalLength / association->speed * association->blendAmount;
            blends += association->blendAmount;
        }
    }
    const float relSpeed = lengths == 0.0f ? 1.0f : blends / lengths;
    for(CAnimBlendWalk walk(clumpData->link); CAnimBlendAssociation *association = walk.Next();)
        association->UpdateTimeStep(timeDelta, relSpeed);

    uint8_t &firstFlag = clumpData->frames[0].flag;
    if(onScreen) {
        if(firstFlag & ANIMFRAME_KEYS_OUT_OF_DATE)
            RpAnimBlendNodeUpdateKeyframes(*clumpData, data);
        firstFlag &= ~ANIMFRAME_KEYS_OUT_OF_DATE;
        for(int i = 0; i < clumpData->numFrames; i++)
            UpdateFrame(*clumpData, data, i);
    } else {
        firstFlag |= ANIMFRAME_KEYS_OUT_OF_DATE;
        for(int i = 0; i < clumpData->numFrames && clumpData->velocity; i++)
            if(clumpData->frames[i].flag & ANIMFRAME_VELOCITY_EXTRACTION)
                UpdateFrame(*clumpData, data, i);
    }

    for(CAnimBlendWalk walk(clumpData->link); CAnimBlendAssociation *association = walk.Next();)
        association->UpdateTime();
    RwFrameUpdateObjects(RpClumpGetFrame(clump));
}
