#pragma once

#include "core/player/PlayerInfo.h"
#include "peds/body/PeopleOnFlatGround.h"
#include "peds/player/PlayerPed.h"

#include <cmath>

// The player on the plain of the others, looking north, with the camera behind him and a controller in his hand.
class PlayerOnFlatGround : public PeopleOnFlatGround {
protected:
    PlayerOnFlatGround() {
        CModelInfo::GetModelInfo(0)->SetColModel(&CTempColModels::ms_colModelPed1, false);
        CPlayerPed::SetupPlayerPed(0);
        player = FindPlayerPed();
        player->SetPosition({ 0.0f, 0.0f, SOLES });
        TheCamera.m_fOrientation = 0.0f;
        Run(0.5f);
    }

    // -1 to 1, right and up positive.
    void PushStick(float x, float y) {
        pad.NewState.LeftStickX = static_cast<int16_t>(x * 128.0f);
        pad.NewState.LeftStickY = static_cast<int16_t>(-y * 128.0f);
    }
    // A frame in which the button goes down, and one in which it comes up.
    void Press(int16_t CControllerState::*button) {
        pad.OldState = pad.NewState;
        pad.NewState.*button = 255;
        Run(0.02f);
        pad.OldState = pad.NewState;
        pad.NewState.*button = 0;
        Run(0.02f);
        pad.OldState = pad.NewState;
    }
    float GetSpeed() const { return player->m_vecMoveSpeed.Magnitude2D() * 50.0f; } // m/s

    // Seconds until it is so; 10 when it never is.
    template <class Condition>
    float RunUntil(Condition isSo) {
        float seconds = 0.0f;
        while(seconds < 10.0f && !isSo()) {
            Run(0.02f);
            seconds += 0.02f;
        }
        return seconds;
    }

    CPad &pad = *CPad::GetPad(0);
    CPlayerPed *player;
};
