#pragma once

namespace rw {
struct Object;
}

// The shadow of one actor, drawn from the light into a texture of its own. While none can be made, Create answers false
// and the actor gets the plain shadow of a ped.
class CCutsceneShadow {
public:
    bool IsInitialized() const { return m_initialised; }
    bool Create(rw::Object *clump, int size, bool blur, int intensity, bool gradient);
    void UpdateForCutscene();

private:
    bool m_initialised = false;
};
