/*
 * Fills the screen with sample text while a debug switch is on: the letters of three font styles,
 * wrapped paragraphs, inline codes, and lines with shadow, right justification and slant. The
 * settings of CFont are shared by these prints, so a block starts with Reset and then changes what
 * it needs. The letter blocks pass their height on through the returned y, and the paragraphs
 * follow below them; the later lines stand at fixed heights.
 */
#include "extras/debugmenu/TextPage.h"

#include "extras/debugmenu/debugmenu.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/ScreenLayout.h"
#include "renderer/hud/Sprite2d.h"
#include "text/Messages.h"

bool CTextPage::ms_bShown;

void CTextPage::Initialise() { DebugMenuAddVarBool("Debug", "Show page of text", &ms_bShown, nullptr); }

// Printing may cut a blank off the end, so it gets a copy.
static void Print(float x, float y, const wchar *text) {
    wchar copy[CMessages::STRING_SIZE];
    CMessages::WideStringCopy(copy, text, CMessages::STRING_SIZE);
    CFont::PrintString(ScreenX(x), ScreenY(y), copy);
}

static void Reset(int16_t style, float scaleX, float scaleY) {
    CFont::SetFontStyle(style);
    CFont::SetScale(ScreenX(scaleX), ScreenY(scaleY));
    CFont::SetPropOn();
    CFont::SetBackgroundOff();
    CFont::SetBackGroundOnlyTextOff();
    CFont::SetJustifyOff();
    CFont::SetCentreOff();
    CFont::SetDropShadowPosition(0);
    CFont::SetDropColor(CRGBA(0, 0, 0, 255));
    CFont::SetWrapx(ScreenX(630.0f));
    CFont::SetColor(CRGBA(235, 235, 235, 255));
}

// Every letter of a font, in lines that are as long as they can be.
static float PrintAllLetters(float y, int16_t style, int last) {
    Reset(style, style == 0 ? 0.79f : 0.42f, 0.84f); // the letters of names are narrow in their picture
    // The longest run, from '!' to 175, is 143 codes less the two that are skipped, so 141 letters
    // and the final zero fit even if no line were broken.
    wchar line[160];
    int length = 0;
    for(int code = '!'; code <= last; code++) {
        // A tilde opens an inline code, as in the colour line of Draw, so it can't be printed as a
        // letter; 127 is a control code.
        if(code == '~' || code == 127)
            continue;
        line[length++] = static_cast<wchar>(code);
        // The zero is written after each letter because the width is measured on the unfinished
        // line.
        line[length] = 0;
        // The letter that crosses 595 still belongs to the line, which leaves it the room up to
        // the wrap at 630. The last code prints whatever is left.
        if(code == last || CFont::GetStringWidth(line, true) > ScreenX(595.0f)) {
            Print(10.0f, y, line);
            y += 15.0f;
            length = 0;
        }
    }
    return y + 3.0f;
}

static void PrintParagraphs(float y) {
    const wchar *const text = u"The ferry leaves the quay at seven, and whoever is late takes the long road round the "
                              u"bay, past the lighthouse.";
    const float WIDTH = 190.0f;
    Reset(1, 0.5f, 1.0f);
    // The wrap is a right edge and not a width: 10 + 190 gives 200 here, and 220 + 190 gives 410
    // for the second column.
    CFont::SetWrapx(ScreenX(10.0f + WIDTH));
    Print(10.0f, y, text);

    CFont::SetJustifyOn();
    CFont::SetWrapx(ScreenX(220.0f + WIDTH));
    Print(220.0f, y, text);

    // Centred text takes x as its middle, so 526 with a width of 190 reaches from 431 to 621.
    CFont::SetCentreOn();
    CFont::SetCentreSize(ScreenX(WIDTH));
    CFont::SetBackgroundOn();
    CFont::SetBackGroundOnlyTextOn();
    CFont::SetBackgroundColor(CRGBA(0, 0, 0, 128));
    Print(526.0f, y, text);
}

void CTextPage::Draw() {
    if(!ms_bShown)
        return;
    const float width = RsGlobal.width, height = RsGlobal.height;
    CSprite2d::DrawRect(CRect(0.0f, 0.0f, width, height), CRGBA(38, 54, 74, 255));
    float y = PrintAllLetters(6.0f, 0, 175);
    y = PrintAllLetters(y, 1, 175);
    y = PrintAllLetters(y, 2, 'Z');

    PrintParagraphs(y + 8.0f);

    Reset(1, 0.5f, 1.0f);
    CFont::SetDropShadowPosition(1);
    Print(10.0f, 238.0f,
          u"Colours: ~r~rose ~b~blue ~t~green ~y~yellow ~p~violet ~x~cyan ~o~red ~w~grey ~h~and ~B~bold~B~ again");
    Print(10.0f, 262.0f,
          u"Buttons: ~X~ go, ~Q~ jump, ~T~ enter, ~O~ fire ~K~~J~~M~~V~ ~<~~>~~U~~D~ ~(~~)~~H~~L~ ~A~~C~");

    Reset(2, 0.9f, 1.7f);
    CFont::SetDropShadowPosition(2);
    CFont::SetColor(CRGBA(220, 172, 2, 255));
    Print(10.0f, 304.0f, u"Pelto Bay");
    CFont::SetRightJustifyOn();
    CFont::SetRightJustifyWrap(0.0f);
    CFont::SetColor(CRGBA(97, 193, 247, 255));
    Print(630.0f, 304.0f, u"23:45 $00012500");

    Reset(1, 0.7f, 1.25f);
    CFont::SetRightJustifyOn();
    CFont::SetColor(CRGBA(255, 150, 225, 255));
    // Right-justified text ends at x, so this string and the next share a row with their ends at
    // 630 and 580.
    Print(630.0f, 346.0f, u"{ <");
    CFont::SetColor(CRGBA(97, 193, 247, 255));
    Print(580.0f, 346.0f, u">>>>>>");

    Reset(1, 0.5f, 1.0f);
    CFont::SetCentreOn();
    CFont::SetCentreSize(ScreenX(600.0f));
    Print(320.0f, 384.0f, u"This line ends here.~n~And ~t~this one~w~ begins behind it.");

    Reset(0, 1.7f, 1.8f);
    CFont::SetDropShadowPosition(2);
    CFont::SetColor(CRGBA(45, 155, 90, 255));
    CFont::SetSlant(0.15f);
    CFont::SetSlantRefPoint(ScreenX(10.0f), ScreenY(440.0f));
    Print(10.0f, 440.0f, u"The Harbour");
    // Reset doesn't set the slant, so it must go back to zero here or it would stay for later
    // text.
    CFont::SetSlant(0.0f);
}
