#pragma once

#include "core/WideChar.h"

#include <cstdint>

enum eBigMessageStyle {
    BIGMESSAGE_SLIDING,
    BIGMESSAGE_MISSION_TITLE,
    BIGMESSAGE_WASTED,
    BIGMESSAGE_ODDJOB,
    BIGMESSAGE_ODDJOB_BELOW,
    BIGMESSAGE_ODDJOB_SLIDING,
    NUM_BIGMESSAGES
};

enum eHelpMessageState { HELP_NONE, HELP_SHOWN, HELP_APPEARING, HELP_DISAPPEARING, HELP_REPLACED };

// What the player is told over the picture: the texts that the message queues and the scripts hand over, until the
// drawing has shown them.
class CHud {
public:
    static const int MESSAGE_LENGTH = 256; // characters, the terminator included
    static const int BIGMESSAGE_LENGTH = 128;

    static void ReInitialise(); // for a new or loaded game
    static void GetRidOfAllHudMessages();
    static void ResetWastedText();

    static void SetMessage(const wchar *text);
    static void SetPagerMessage(const wchar *text);
    static void SetBigMessage(const wchar *text, uint16_t style); // ignored while the style still shows one
    // Null or an empty text takes the box away. Quick ones go soon, those forever stay until they are replaced.
    static void SetHelpMessage(const wchar *text, bool quick, bool forever);
    static bool IsHelpMessageBeingDisplayed() { return m_HelpMessageState != HELP_NONE; }
    // The texts stay the caller's.
    static void SetZoneName(wchar *text) { m_pZoneName = text; }
    static void SetVehicleName(wchar *text) { m_VehicleName = text; }

    static bool m_Wants_To_Draw_Hud;
    static bool m_Wants_To_Draw_3dMarkers;

    static wchar m_Message[MESSAGE_LENGTH];
    static wchar m_PagerMessage[MESSAGE_LENGTH];
    static wchar m_BigMessage[NUM_BIGMESSAGES][BIGMESSAGE_LENGTH];
    static wchar LastBigMessage[NUM_BIGMESSAGES][BIGMESSAGE_LENGTH];
    static float BigMessageInUse[NUM_BIGMESSAGES]; // how long it has been shown; 0 for not at all

    static wchar m_HelpMessage[MESSAGE_LENGTH];
    static wchar m_LastHelpMessage[MESSAGE_LENGTH];
    static wchar m_HelpMessageToPrint[MESSAGE_LENGTH];
    static int32_t m_HelpMessageState;     // eHelpMessageState
    static float m_HelpMessageDisplayTime; // s
    static bool m_HelpMessageDisplayForever;
    static bool m_HelpMessageQuick;

    static wchar *m_pZoneName;
    static int32_t m_ZoneState;
    static int32_t m_ZoneNameTimer;
    static wchar *m_VehicleName;
    static wchar *m_pVehicleNameToPrint;
    static int32_t m_VehicleState;
    static int32_t m_VehicleNameTimer;
    static int32_t m_VehicleFadeTimer;

    static int16_t m_ItemToFlash; // 3 armour, 4 health, 8 radar; -1 for none

    static int32_t OddJob2On;
    static int32_t OddJob2OffTimer;
};
