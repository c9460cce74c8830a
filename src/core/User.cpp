#include "core/User.h"

#include "control/Replay.h"

COnscreenTimer CUserDisplay::OnscnTimer;
CPager CUserDisplay::Pager;

void CUserDisplay::Init() {
    OnscnTimer.Init();
    Pager.Init();
}

void CUserDisplay::Process() {
    if(CReplay::IsPlayingBack())
        return;
    OnscnTimer.Process();
    Pager.Process();
}
