// Keys, mouse and game controller in the menus.

#include "audio/RzAudio.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "core/menu/MenuKeys.h"
#include "core/menu/MenuLayout.h"
#include "core/menu/MenuScreens.h"
#include "core/menu/MenuSkins.h"
#include "skel/PlatformShell.h"

#include <algorithm>

static bool IsNew(int16_t CKeyboardState::*key) { return CPad::NewKeyState.*key && !(CPad::OldKeyState.*key); }
static bool IsNew(int16_t CControllerState::*button) {
    const CPad &pad = *CPad::GetPad(0);
    return pad.NewState.*button && !(pad.OldState.*button);
}
static bool IsNew(bool CMouseControllerState::*button) {
    return CPad::NewMouseControllerState.*button && !(CPad::OldMouseControllerState.*button);
}

static bool IsSlider(int action) {
    return action == FEACT_SLIDER || action == FEACT_BRIGHTNESS || action == FEACT_MUSIC_VOLUME ||
           action == FEACT_SFX_VOLUME || action == FEACT_DRAW_DISTANCE || action == FEACT_MOUSE_SENSITIVITY ||
           action == FEACT_MP3_BOOST;
}

// On a page with more rows than fit.
void CMenuManager::ShowChosenRow() {
    const int last = std::max(GetOptionCount(m_nCurrScreen) - ROWS_ON_PAGE, 0);
    m_nFirstVisibleRowOnList = std::clamp(m_nFirstVisibleRowOnList, std::max(m_nCurrOption - ROWS_ON_PAGE + 1, 0),
                                          std::min(m_nCurrOption, last));
}

int CMenuManager::FindRowUnderMouse() const {
    const CMenuScreenEntry *rows = aScreens[m_nCurrScreen].m_aEntries;
    const int first = m_nFirstVisibleRowOnList, end = std::min(GetOptionCount(m_nCurrScreen), first + ROWS_ON_PAGE);
    const float height = static_cast<float>(GetLineHeight(m_nCurrScreen));
    const float y = static_cast<float>(m_nMouseY) + StretchY(static_cast<float>(rows[first].m_Y - rows[0].m_Y));
    for(int i = first; i < end; i++)
        if(rows[i].m_Action != FEACT_LABEL && y > StretchY(rows[i].m_Y) && y < StretchY(rows[i].m_Y + height))
            return i;
    return -1;
}

// On a slider the side of its last lit bar decides, so that the bars follow the mouse and then stand.
void CMenuManager::FindHover(int row) {
    const float x = static_cast<float>(m_nMouseX), y = static_cast<float>(m_nMouseY);
    m_nHoverOption = HOVER_NOTHING;
    if(m_nCurrScreen == MENUPAGE_AUDIO && y > StretchY(272.0f) && y < StretchY(342.0f)) {
        if(x > MenuX(177.0f) && x < MenuX(288.0f))
            m_nHoverOption = HOVER_RADIO_PREVIOUS;
        else if(x > MenuX(368.0f) && x < MenuX(491.0f))
            m_nHoverOption = HOVER_RADIO_NEXT;
    }
    if(row < 0 || m_nHoverOption != HOVER_NOTHING)
        return;
    const CMenuScreenEntry &entry = aScreens[m_nCurrScreen].m_aEntries[row];
    if(!IsSlider(entry.m_Action)) {
        m_nHoverOption = HOVER_ROW;
        return;
    }
    const float BAR = 100.0f / 16.0f;
    const float lastBar = 500.0f + BAR * static_cast<float>(CountLitBars(GetSliderValue(entry)) - 1);
    if(x > MenuX(490.0f) && x < MenuX(lastBar))
        m_nHoverOption = HOVER_LESS;
    else if(x > MenuX(lastBar + BAR) && x < MenuX(610.0f))
        m_nHoverOption = HOVER_MORE;
}

// A held key moves a slider on, a step at a time.
static int FindHeldStep() {
    const uint32_t STEP_TIME = 150; // ms
    static uint32_t lastLeft, lastRight;
    const CPad &pad = *CPad::GetPad(0);
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    const auto isDue = [now](bool isHeld, uint32_t &last) {
        if(!isHeld || now - last <= STEP_TIME)
            return false;
        last = now;
        return true;
    };
    int step = 0;
    if(isDue(CPad::NewKeyState.LEFT || pad.NewState.DPadLeft || pad.NewState.LeftStickX < 0, lastLeft))
        step = -1;
    if(isDue(CPad::NewKeyState.RIGHT || pad.NewState.DPadRight || pad.NewState.LeftStickX > 0, lastRight))
        step = 1;
    return step;
}

void CMenuManager::UserInput() {
    // The stick remembers by itself: it is asked in every frame.
    const bool stickUp = CPad::GetAnaloguePadUp(), stickDown = CPad::GetAnaloguePadDown();
    const bool stickLeft = CPad::GetAnaloguePadLeft(), stickRight = CPad::GetAnaloguePadRight();
    const bool isReady = m_nPageAlpha >= 255; // a page that still appears takes nothing
    if(m_nCurrScreen == MENUPAGE_QUIT)
        return;
    PlaceRows(m_nCurrScreen);

    const int oldX = m_nMouseX, oldY = m_nMouseY;
    double x, y;
    if(psGetCursorPos(&x, &y)) {
        m_nMouseX = std::clamp(static_cast<int>(x), 0, RsGlobal.width);
        m_nMouseY = std::clamp(static_cast<int>(y), 0, RsGlobal.height);
    }
    const bool hasMoved = m_nMouseX != oldX || m_nMouseY != oldY;
    m_bShowMouse |= hasMoved;
    if(!isReady)
        return;
    const bool isRight = IsNew(&CKeyboardState::RIGHT) || IsNew(&CControllerState::DPadRight) || stickRight;
    const bool isLeft = IsNew(&CKeyboardState::LEFT) || IsNew(&CControllerState::DPadLeft) || stickLeft;
    if(m_nCurrScreen == MENUPAGE_KEYS || m_nCurrScreen == MENUPAGE_SKINS) {
        if(m_nCurrScreen == MENUPAGE_KEYS ? UseKeyList(*this, hasMoved, isRight - isLeft)
                                          : UseSkinList(*this, hasMoved))
            GoBack();
        return;
    }

    const int before = m_nCurrOption, count = GetOptionCount(m_nCurrScreen);
    const CMenuScreenEntry *rows = aScreens[m_nCurrScreen].m_aEntries;
    const CMouseControllerState &mouse = CPad::NewMouseControllerState, &oldMouse = CPad::OldMouseControllerState;
    const bool isClicked = !mouse.LMB && oldMouse.LMB;
    const bool isLong = count > ROWS_ON_PAGE; // the wheel moves it
    bool goBack = false, isChosen = false;
    if(m_nCurrScreen == MENUPAGE_MAP)
        UseMap(goBack);
    else {
        const int hovered = FindRowUnderMouse();
        FindHover(hovered);
        if(m_bShowMouse && hovered >= 0 && (hasMoved || mouse.LMB || isClicked))
            m_nCurrOption = hovered;
        if(isClicked && m_nHoverOption == HOVER_RADIO_PREVIOUS)
            ChangeRadioStation(-1);
        else if(isClicked && m_nHoverOption == HOVER_RADIO_NEXT)
            ChangeRadioStation(1);
        else
            isChosen = isClicked && m_nHoverOption == HOVER_ROW;
        if(mouse.LMB && m_nHoverOption == HOVER_MORE)
            MoveSlider(1);
        else if(mouse.LMB && m_nHoverOption == HOVER_LESS)
            MoveSlider(-1);

        const bool isText = m_nCurrScreen == MENUPAGE_STATS; // these keys move it
        const bool goDown = IsNew(&CKeyboardState::DOWN) || IsNew(&CControllerState::DPadDown) || stickDown ||
                            (isLong && IsNew(&CMouseControllerState::WHEELDN));
        const bool goUp = IsNew(&CKeyboardState::UP) || IsNew(&CControllerState::DPadUp) || stickUp ||
                          (isLong && IsNew(&CMouseControllerState::WHEELUP));
        if(count > 0 && !isText && (goDown || goUp)) {
            do
                m_nCurrOption = (m_nCurrOption + (goDown ? 1 : count - 1)) % count;
            while(rows[m_nCurrOption].m_Action == FEACT_LABEL && count > 1);
            m_bShowMouse = false;
        }
        if(isText) {
            const CPad &pad = *CPad::GetPad(0);
            const bool isUp =
                CPad::NewKeyState.UP || pad.NewState.DPadUp || pad.NewState.LeftStickY < 0 || mouse.WHEELUP;
            const bool isDown =
                CPad::NewKeyState.DOWN || pad.NewState.DPadDown || pad.NewState.LeftStickY > 0 || mouse.WHEELDN;
            m_nStatsSpeed = isUp || isDown ? 20 : CPad::NewKeyState.VK_KEYS[' '] ? 0 : 150;
            m_bStatsGoDown = isUp;
            if(CPad::NewKeyState.VK_KEYS['S'] && !CPad::OldKeyState.VK_KEYS['S'] && ExportStats()) {
                m_nHelperText = HELPER_STATS_SAVED;
                m_nHelperTextAlpha = 300;
            }
        }
    }
    if(m_nCurrOption != before) {
        LeaveRow(before);
        ShowChosenRow();
        m_nGlide = 0;
        RzAudio.PlayFrontEndSound(SOUND_MENU_MOVE, 0);
    }

    // "Resume" waits until the key is up: else it would act in the game.
    static bool isPressedHere;
    const CPad &pad = *CPad::GetPad(0);
    const bool isEnterNew =
        IsNew(&CKeyboardState::ENTER) || IsNew(&CKeyboardState::EXTENTER) || IsNew(&CControllerState::Cross);
    const bool isEnterHeld = CPad::NewKeyState.ENTER || CPad::NewKeyState.EXTENTER || pad.NewState.Cross;
    const bool isMapMark = m_nCurrScreen == MENUPAGE_MAP; // there the button sets one
    if(rows[m_nCurrOption].m_Action == FEACT_RESUME) {
        isChosen |= isPressedHere && !isEnterHeld;
        isPressedHere = isEnterHeld && (isPressedHere || isEnterNew);
    } else {
        isChosen |= isEnterNew && !isMapMark;
        isPressedHere = false;
    }

    const int page = m_nCurrScreen;
    const bool cannotGoBack = page == MENUPAGE_SAVE || page == MENUPAGE_CHEATED || page == MENUPAGE_MAIN ||
                              page == MENUPAGE_PAUSE || page == MENUPAGE_MISSION_FAILED || page == MENUPAGE_LOADING ||
                              page == MENUPAGE_DELETING || page == MENUPAGE_SAVING;
    goBack |= !cannotGoBack && (IsNew(&CKeyboardState::ESC) || IsNew(&CControllerState::Triangle));

    int change = FindHeldStep();
    if(!IsSlider(rows[m_nCurrOption].m_Action) && rows[m_nCurrOption].m_Action != FEACT_RADIO)
        change = 0;
    if(isRight || (!isLong && IsNew(&CMouseControllerState::WHEELUP)))
        change = 1;
    if(isLeft || (!isLong && IsNew(&CMouseControllerState::WHEELDN)))
        change = -1;

    if(isChosen)
        ChooseRow();
    else if(goBack)
        GoBack();
    else if(change != 0 && page != MENUPAGE_MAP && page != MENUPAGE_STATS)
        ChangeRow(change);
}
