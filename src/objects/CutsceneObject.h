#pragma once

#include "objects/Object.h"

class CCutsceneShadow;

// An animated actor or prop of a cutscene. The animation's own movement is its speed, unless it follows something.
class CCutsceneObject : public CObject {
public:
    CCutsceneShadow *shadow = nullptr; // owned; characters only
    // What it follows: a frame, or with a parent a bone's matrix; null when it is free.
    void *attachFrame = nullptr;
    CEntity *attachParent = nullptr; // whose skeleton the bone belongs to
    CEntity *attachOwner = nullptr;  // registered: when it goes, the frame does
    rw::Object *attachOwnerObject = nullptr;

    CCutsceneObject();
    ~CCutsceneObject() override;

    void SetModelIndex(unsigned int id) override;
    void CreateShadow();
    void AttachTo(CEntity &owner, void *frame, bool isBone); // until the owner is gone
    void ProcessControl() override;
    void PreRender() override;
    void Render() override;
    bool SetupLighting() override;
    void RemoveLighting(bool reset) override;

private:
    bool IsCharacter() const;
    bool IsAttached();
    void FollowAttachment();
};
