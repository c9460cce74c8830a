// Lines of text and rectangles that a script lays on the screen, anew in each frame. The style of a line is set before
// it. What does not fit into a frame is left out.
#include "control/script/Command.h"
#include "core/files/FileMgr.h"
#include "core/game/LoadingScreen.h"
#include "renderer/hud/Sprite2d.h"
#include "rw/TxdStore.h"
#include "text/Messages.h"
#include "text/Text.h"

#include <algorithm>
#include <cstdio>

// ---------------------------------------------------------------- lines

template <class Change>
static void ChangeLine(Change change) {
    if(CTheScripts::NumberOfIntroTextLinesThisFrame < NUM_INTRO_TEXT_LINES)
        change(CTheScripts::IntroTextLines[CTheScripts::NumberOfIntroTextLinesThisFrame]);
}

COMMAND(void, SET_TEXT_SCALE, CVector2D scale) {
    ChangeLine([&](CIntroTextLine &line) {
        line.m_fScaleX = scale.x;
        line.m_fScaleY = scale.y;
    });
}
COMMAND(void, SET_TEXT_COLOUR, CRGBA colour, int alpha) {
    colour.a = static_cast<uint8_t>(alpha);
    ChangeLine([&](CIntroTextLine &line) { line.m_sColor = colour; });
}
COMMAND(void, SET_TEXT_JUSTIFY, bool on) {
    ChangeLine([&](CIntroTextLine &line) { line.m_bJustify = on; });
}
COMMAND(void, SET_TEXT_RIGHT_JUSTIFY, bool on) {
    ChangeLine([&](CIntroTextLine &line) { line.m_bRightJustify = on; });
}
COMMAND(void, SET_TEXT_CENTRE, bool on) {
    ChangeLine([&](CIntroTextLine &line) { line.m_bCentered = on; });
}
COMMAND(void, SET_TEXT_WRAPX, float x) {
    ChangeLine([&](CIntroTextLine &line) { line.m_fWrapX = x; });
}
COMMAND(void, SET_TEXT_BACKGROUND, bool on) {
    ChangeLine([&](CIntroTextLine &line) { line.m_bBackground = on; });
}
COMMAND(void, SET_TEXT_PROPORTIONAL, bool on) {
    ChangeLine([&](CIntroTextLine &line) { line.m_bTextProportional = on; });
}

static void Display(const CVector2D &place, const CTextKey &key, int number1 = -1, int number2 = -1) {
    ChangeLine([&](CIntroTextLine &line) {
        line.m_fAtX = place.x;
        line.m_fAtY = place.y;
        std::ranges::fill(line.m_Text, 0);
        CMessages::InsertNumberInString(TheText.Get(key), number1, number2, -1, -1, -1, -1, line.m_Text,
                                        INTRO_TEXT_LENGTH);
        CTheScripts::NumberOfIntroTextLinesThisFrame++;
    });
}
COMMAND(void, DISPLAY_TEXT, CVector2D place, CTextKey key) { Display(place, key); }
COMMAND(void, DISPLAY_TEXT_WITH_NUMBER, CVector2D place, CTextKey key, int number) { Display(place, key, number); }
COMMAND(void, DISPLAY_TEXT_WITH_TWO_NUMBERS, CVector2D place, CTextKey key, int number1, int number2) {
    Display(place, key, number1, number2);
}

// ---------------------------------------------------------------- rectangles, plain or with a picture

template <class Change>
static void ChangeRectangle(Change change) {
    if(CTheScripts::NumberOfIntroRectanglesThisFrame < NUM_INTRO_RECTANGLES)
        change(CTheScripts::IntroRectangles[CTheScripts::NumberOfIntroRectanglesThisFrame]);
}

COMMAND(void, SET_SPRITES_DRAW_BEFORE_FADE, bool on) {
    ChangeRectangle([&](CIntroRectangle &rectangle) { rectangle.m_bBeforeFade = on; });
}

static void Draw(int picture, const CVector2D &place, const CVector2D &size, CRGBA colour, int alpha) {
    colour.a = static_cast<uint8_t>(alpha);
    ChangeRectangle([&](CIntroRectangle &rectangle) {
        rectangle.m_bIsUsed = true;
        rectangle.m_nTextureId = static_cast<int16_t>(picture);
        rectangle.m_sRect = CRect(place.x, place.y, place.x + size.x, place.y + size.y);
        rectangle.m_sColor = colour;
        CTheScripts::NumberOfIntroRectanglesThisFrame++;
    });
}
COMMAND(void, DRAW_RECT, CVector2D place, CVector2D size, CRGBA colour, int alpha) {
    Draw(-1, place, size, colour, alpha);
}
// Pictures count from 1 here, their places from 0.
COMMAND(void, DRAW_SPRITE, Index<NUM_SCRIPT_SPRITES, 1> picture, CVector2D place, CVector2D size, CRGBA colour,
        int alpha) {
    Draw(picture, place, size, colour, alpha);
}

// ---------------------------------------------------------------- pictures

static const char *const DICTIONARY = "script";

COMMAND(void, LOAD_TEXTURE_DICTIONARY, CRunningScript &script, CTextKey name) {
    if(!name.IsFileName())
        return script.Report("name of a file");
    char path[32];
    snprintf(path, sizeof(path), "models\\%s.txd", name.text);
    const int file = CFileMgr::OpenFile(path, "rb");
    if(!file)
        return script.Report("texture dictionary");
    CFileMgr::CloseFile(file);
    CTheScripts::RemoveScriptTextureDictionary();
    int slot = CTxdStore::FindTxdSlot(DICTIONARY);
    if(slot < 0)
        slot = CTxdStore::AddTxdSlot(DICTIONARY);
    if(!CTxdStore::LoadTxd(slot, path))
        return script.Report("texture dictionary");
    if(CTxdStore::GetNumRefs(slot) == 0)
        CTxdStore::AddRef(slot);
}
COMMAND(void, REMOVE_TEXTURE_DICTIONARY) { CTheScripts::RemoveScriptTextureDictionary(); }

COMMAND(void, LOAD_SPRITE, CRunningScript &script, Index<NUM_SCRIPT_SPRITES> place, CTextKey name) {
    const int slot = CTxdStore::FindTxdSlot(DICTIONARY);
    if(slot < 0 || !CTxdStore::IsTxdLoaded(slot))
        return script.Report("texture dictionary");
    name.ToLower();
    CTxdStore::PushCurrentTxd();
    CTxdStore::SetCurrentTxd(slot);
    CTheScripts::ScriptSprites[place].SetTexture(name);
    CTxdStore::PopCurrentTxd();
}

COMMAND(void, LOAD_SPLASH_SCREEN, CRunningScript &script, CTextKey name) {
    if(!name.IsFileName())
        return script.Report("name of a file");
    name.ToLower();
    LoadSplash(name);
}
