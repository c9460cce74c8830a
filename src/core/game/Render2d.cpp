#include "core/game/Render2d.h"

#include "control/places/Garages.h"
#include "control/places/KillFrenzy.h"
#include "control/places/Pickups.h"
#include "control/replay/Replay.h"
#include "control/replay/SceneEdit.h"
#include "core/camera/Camera.h"
#include "core/debug/Console.h"
#include "core/debug/VarConsole.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "extras/debugmenu/TextPage.h"
#include "renderer/effects/MoneyMessages.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/hud/Credits.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/RadioName.h"
#include "renderer/hud/Sprite2d.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/EffectStates.h"
#include "rw/RwHelper.h"
#include "skel/RsGlobal.h"
#include "text/Messages.h"

static void DoFade() {
    if(CDraw::FadeValue == 0)
        return;
    CFont::DrawFonts(); // what was printed lies below
    CSprite2d::DrawRect(CRect(0.0f, 0.0f, RsGlobal.width, RsGlobal.height),
                        CRGBA(CDraw::FadeRed, CDraw::FadeGreen, CDraw::FadeBlue, CDraw::FadeValue));
}

void RenderMenus() {
    DefinedState();
    FrontEndMenuManager.DrawFrontEnd();
}

static void Render2dStuffAfterFade() {
    CHud::DrawAfterFade();
    CCredits::Render();
    CTextPage::Draw();
    CPad::PrintErrorMessage();
    CFont::DrawFonts();
}

// Prices and the like lie behind the HUD. They write no depth: the radar's map would leave their letters free.
static void RenderTextsInTown() {
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CMoneyMessages::Render();
    CPickups::RenderPickUpText();
    CFont::DrawFonts();
}

// What comes later covers what came before.
void Render2dStuff() {
    if(FrontEndMenuManager.m_bMenuActive) // it covers everything
        return RenderMenus();
    DefinedState();
    CSpecialFX::Render2DFX();
    if(TheCamera.m_bWideScreenOn && FrontEndMenuManager.m_PrefsCutsceneBorders)
        TheCamera.DrawBordersForWideScreen();
    RenderTextsInTown();
    CGarages::PrintMessages();
    CKillFrenzy::DrawMessages();
    CMessages::Display();
    CHud::Draw();
    CReplay::Display();
    CSceneEdit::Draw();
    DrawRadioName();
    TheConsole.Display();
    VarConsole.Check();
    DoFade();
    Render2dStuffAfterFade();
}
