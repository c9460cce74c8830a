#include "core/debug/DebugPicture.h"

#include "core/files/SharedBuffers.h"
#include "fakerw/Rw.h"
#include "renderer/hud/Font.h"
#include "renderer/scene/Lines.h"
#include "rw/RwHelper.h"
#include "text/Text.h"

bool gbDebugStuffInRelease;

static void SetPlainFont() {
    CFont::SetPropOn();
    CFont::SetBackgroundOff();
    CFont::SetScale(1.0f, 1.0f);
    CFont::SetRightJustifyOff();
    CFont::SetRightJustifyWrap(0.0f);
    CFont::SetBackGroundOnlyTextOff();
    CFont::SetFontStyle(1);
}

void CDebug::DebugDisplayTextBuffer() {
    if(!gbDebugStuffInRelease)
        return;
    SetPlainFont();
    CFont::SetJustifyOn();
    for(int i = 0; i < NUM_TEXT_LINES; i++) {
        const char *line = ms_aTextBuffer[(ms_nCurrentTextLine + i) % NUM_TEXT_LINES];
        if(!line[0])
            continue;
        const float y = 41.0f + 22.0f * i;
        AsciiToUnicode(line, gUString);
        CFont::SetColor(CRGBA(0, 0, 0, 255));
        CFont::PrintString(300.0f, y - 1.0f, gUString);
        CFont::SetColor(CRGBA(255, 128, 128, 255));
        CFont::PrintString(301.0f, y, gUString);
    }
    CFont::DrawFonts();
}

void CDebug::DisplayScreenStrings() {
    SetPlainFont();
    CFont::SetWrapx(9999.0f);
    for(int32_t i = 0; i < ms_nScreenStrs; i++) {
        const ScreenStr &str = ms_aScreenStrs[i];
        DebugPrintfString(str.text, static_cast<int16_t>(str.x), static_cast<int16_t>(str.y));
    }
    CFont::DrawFonts();
    ms_nScreenStrs = 0;
}

void CDebug::DrawLines() {
    if(ms_nLines == 0)
        return;
    RwRenderStateSet(rwSTATETEXTURERASTER, nullptr);
    RwRenderStateSet(rwSTATEZTEST, nullptr);
    for(int32_t i = 0; i < ms_nLines; i++) {
        const Line &line = ms_aLines[i];
        CLines::RenderLineWithClipping(line.start.x, line.start.y, line.start.z, line.end.x, line.end.y, line.end.z,
                                       line.colour1, line.colour2);
    }
    ms_nLines = 0;
}
