#include "core/Render2d.h"

#include "core/Camera.h"
#include "core/Console.h"
#include "core/Frontend.h"
#include "core/VarConsole.h"
#include "extras/TextPage.h"
#include "renderer/Draw.h"
#include "renderer/Font.h"
#include "renderer/Hud.h"
#include "renderer/MoneyMessages.h"
#include "renderer/Sprite2d.h"
#include "rw/RwHelper.h"
#include "skel/Skeleton.h"
#include "text/Messages.h"

void InitPerFrame2d() {
    CSprite2d::InitPerFrame();
    CFont::InitPerFrame();
}

static void DoFade() {
    if(CDraw::FadeValue == 0)
        return;
    CFont::DrawFonts(); // what was printed lies below
    CSprite2d::DrawRect(CRect(0.0f, 0.0f, RsGlobal.width, RsGlobal.height),
                        CRGBA(CDraw::FadeRed, CDraw::FadeGreen, CDraw::FadeBlue, CDraw::FadeValue));
}

// What comes later covers what came before.
void Render2dStuff() {
    DefinedState();
    if(TheCamera.m_bWideScreenOn && FrontEndMenuManager.m_PrefsCutsceneBorders)
        TheCamera.DrawBordersForWideScreen();
    CMoneyMessages::Render();
    CMessages::Display();
    CHud::Draw();
    TheConsole.Display();
    VarConsole.Check();
    DoFade();
    CHud::DrawAfterFade();
    CTextPage::Draw();
    CFont::DrawFonts();
}
