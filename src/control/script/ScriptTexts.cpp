// What scripts tell the player: messages, help and the texts of missions.
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "renderer/hud/Hud.h"
#include "text/Messages.h"
#include "text/Text.h"

#include <algorithm>
#include <string_view>

// Numbers for the text, how long it is shown (ms), and its flag or style.
struct PrintedText {
    wchar *text;
    int32_t numbers[NUM_MESSAGE_NUMBERS];
    uint32_t time;
    uint16_t flag;

    uint16_t Style() const { return static_cast<uint16_t>(flag - 1); } // scripts count from 1
};

static PrintedText TakeText(const char *key, int numNumbers) {
    PrintedText printed = { TheText.Get(key), { -1, -1, -1, -1, -1, -1 }, 0, 0 };
    for(int i = 0; i < numNumbers; i++)
        printed.numbers[i] = ScriptParams[i].i;
    printed.time = static_cast<uint32_t>(ScriptParams[numNumbers].i);
    printed.flag = static_cast<uint16_t>(ScriptParams[numNumbers + 1].i);
    return printed;
}

eScriptResult CRunningScript::ProcessPrintCommand(int32_t command, int numNumbers) {
    const CTextKey key = CollectKey(&m_nIp);
    CollectParameters(&m_nIp, numNumbers + 2);
    const PrintedText p = TakeText(key, numNumbers);
    const int32_t(&n)[NUM_MESSAGE_NUMBERS] = p.numbers;
    switch(command) {
    case 186: // PRINT_BIG
        if(key == CTextKey("M_FAIL")) {
            if(AllowMissionReplay == REPLAY_LEAVING)
                AllowMissionReplay = REPLAY_NONE;
            if(CanAllowMissionReplay())
                AllowMissionReplay = REPLAY_ALLOWED;
        }
        CMessages::AddBigMessage(p.text, p.time, p.Style());
        break;
    case 535: CMessages::AddBigMessageQ(p.text, p.time, p.Style()); break;
    case 483:
    case 877: CMessages::AddBigMessageWithNumber(p.text, p.time, p.Style(), n[0], n[1], n[2], n[3], n[4], n[5]); break;
    case 188:
    case 485:
    case 765: CMessages::AddMessageJumpQWithNumber(p.text, p.time, p.flag, n[0], n[1], n[2], n[3], n[4], n[5]); break;
    default: CMessages::AddMessageWithNumber(p.text, p.time, p.flag, n[0], n[1], n[2], n[3], n[4], n[5]); break;
    }
    return SCRIPT_CONTINUE;
}

eScriptResult CRunningScript::ProcessTextCommand(int32_t command) {
    switch(command) {
    case 186: // PRINT_BIG
    case 187: // PRINT
    case 188: // PRINT_NOW
    case 535: return ProcessPrintCommand(command, 0);
    case 483: // PRINT_WITH_NUMBER_BIG
    case 484:
    case 485: return ProcessPrintCommand(command, 1);
    case 765: // PRINT_WITH_2_NUMBERS_NOW
    case 877: return ProcessPrintCommand(command, 2);
    case 767: return ProcessPrintCommand(command, 3);
    case 770: return ProcessPrintCommand(command, 4);
    case 776: return ProcessPrintCommand(command, 6);
    case 900: { // PRINT_STRING_IN_STRING_NOW
        const CTextKey key = CollectKey(&m_nIp), inserted = CollectKey(&m_nIp);
        CollectParameters(&m_nIp, 2);
        const PrintedText p = TakeText(key, 0);
        CMessages::AddMessageJumpQWithString(p.text, p.time, p.flag, TheText.Get(inserted));
        return SCRIPT_CONTINUE;
    }
    case 190: CMessages::ClearMessages(); return SCRIPT_CONTINUE;
    case 981: CMessages::ClearThisPrint(TheText.Get(CollectKey(&m_nIp))); return SCRIPT_CONTINUE;
    case 982: CMessages::ClearThisBigPrint(TheText.Get(CollectKey(&m_nIp))); return SCRIPT_CONTINUE;
    case 997: { // PRINT_HELP
        // They explain how to aim with a controller.
        static const char *const controllerOnly[] = { "HELP15", "GUN_2A", "GUN_2C", "GUN_2D" };
        const CTextKey key = CollectKey(&m_nIp);
        const bool isIdle =
            CCamera::m_bUseMouse3rdPerson && std::any_of(std::begin(controllerOnly), std::end(controllerOnly),
                                                         [&key](const char *other) { return key == CTextKey(other); });
        if(!isIdle)
            CHud::SetHelpMessage(TheText.Get(key), false, false);
        return SCRIPT_CONTINUE;
    }
    case 998: CHud::SetHelpMessage(nullptr, false, false); return SCRIPT_CONTINUE;
    case 999: // FLASH_HUD_OBJECT
        CollectParameters(&m_nIp, 1);
        CHud::m_ItemToFlash = static_cast<int16_t>(ScriptParams[0].i);
        return SCRIPT_CONTINUE;
    case 1003: CMessages::ClearSmallMessagesOnly(); return SCRIPT_CONTINUE;
    case 1298: CHud::SetHelpMessage(TheText.Get(CollectKey(&m_nIp)), false, true); return SCRIPT_CONTINUE;
    case 1356: TheText.LoadMissionText(CollectKey(&m_nIp)); return SCRIPT_CONTINUE;
    default: return ReportUnknownCommand(command);
    }
}
