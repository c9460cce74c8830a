#include "core/Render2d.h"

#include "core/Console.h"
#include "core/VarConsole.h"
#include "extras/TextPage.h"
#include "renderer/Font.h"
#include "renderer/Hud.h"
#include "renderer/Sprite2d.h"
#include "rw/RwHelper.h"
#include "text/Messages.h"

void InitPerFrame2d() {
    CSprite2d::InitPerFrame();
    CFont::InitPerFrame();
}

// What comes later covers what came before.
void Render2dStuff() {
    DefinedState();
    CMessages::Display();
    CHud::Draw();
    TheConsole.Display();
    VarConsole.Check();
    CHud::DrawAfterFade();
    CTextPage::Draw();
    CFont::DrawFonts();
}
