#include "renderer/hud/Credits.h"

#include "core/camera/Camera.h"
#include "core/input/NewButtons.h"
#include "core/menu/MenuState.h"
#include "renderer/hud/HudLayout.h"
#include "rw/RwHelper.h"

bool CCredits::bCreditsGoing;
uint32_t CCredits::CreditsStartTime;

static const float LINE_HEIGHT = 25.0f; // units, at scale 1
static const float MS_PER_UNIT = 24.0f; // how long the list takes to move on by one
static const int FIRST_Y = 500;         // where the list begins: below the screen
static const float TOP = 20.0f, BOTTOM = 460.0f;

struct CreditLine {
    const char *key;
    char size;               // a and c are headings
    uint8_t gap = 0;         // units free above it
    uint8_t languages = 0;   // bits by eLanguage: in these it needs more
    uint8_t languageGap = 0; // so many units
    int16_t width = 0;       // of the column from here on
};

// clang-format off
static const CreditLine lines[] = {
    { "CRED001", 'a', 0, 0, 0, 480 }, { "CRED002", 'a', 37 }, { "CRED003", 'b' }, { "CRED004", 'a', 37 },
    { "CRED005", 'b' }, { "CRED006", 'a', 37 }, { "CRED007", 'b' }, { "CRED008", 'b' }, { "CRED025", 'a', 74 },
    { "CRED026", 'b' }, { "CRED027", 'b' }, { "CRED028", 'b' }, { "CRED029", 'b' }, { "CRED030", 'b' },
    { "CRED031", 'b' }, { "CRD031A", 'b' }, { "CRD031B", 'b' }, { "CRD031C", 'b' }, { "CRD031D", 'a', 37 },
    { "CRD031E", 'b' }, { "CRD024A", 'a', 37 }, { "CRED024", 'b', 0, 26, 12 }, { "CRED023", 'a', 37 },
    { "CRD023A", 'b', 0, 2, 12 }, { "CRD023B", 'b' }, { "CRED018", 'a', 74 }, { "CRED019", 'b', 12 },
    { "CRD018A", 'a', 37 }, { "CRD019A", 'b', 0, 10, 12 }, { "CRD019B", 'b' }, { "CRED020", 'a', 74 },
    { "CRED021", 'b' }, { "CRD022A", 'a', 37 }, { "CRED022", 'b' }, { "CRD022B", 'b' }, { "CRD022C", 'b' },
    { "CRED032", 'a', 74 }, { "CRED033", 'b' }, { "CRD032A", 'a', 37 }, { "CRED034", 'b' }, { "CRED035", 'b' },
    { "CRED036", 'b' }, { "CRED037", 'b' }, { "CRD037A", 'b' }, { "CRD037B", 'b' }, { "CRD037C", 'b' },
    { "CRD041B", 'a', 74 }, { "CRED042", 'b' }, { "CRED039", 'b' }, { "CRED044", 'b' }, { "CRED040", 'b' },
    { "CRD042A", 'b' }, { "CRED142", 'a', 74 }, { "CRD142A", 'b', 12 }, { "CRED009", 'a', 74 },
    { "CRED010", 'b', 0, 2, 12 }, { "CRED011", 'b' }, { "CRED012", 'b' }, { "CRED013", 'b' }, { "CRD013A", 'b' },
    { "CRD013B", 'b' }, { "CRD013C", 'b' }, { "CRED089", 'a', 74 }, { "CRED090", 'b', 0, 16, 12 }, { "CRED347", 'b' },
    { "CRED047", 'a', 37 }, { "CRED048", 'b', 0, 16, 12 }, { "CRED049", 'b' }, { "CRED348", 'b' },
    { "CRED050", 'a', 37 }, { "CRED051", 'b' }, { "CRED052", 'b' }, { "CRED053", 'b' }, { "CRED054", 'b' },
    { "CRED055", 'b' }, { "CRED056", 'b' }, { "CRD056A", 'b' }, { "CRD056B", 'b' }, { "CRD056C", 'b' },
    { "CRD056D", 'b' }, { "CRED349", 'b' }, { "CRED350", 'b' }, { "CRED351", 'b' }, { "CRED352", 'b' },
    { "CRED353", 'b' }, { "CRED354", 'b' }, { "CRED355", 'b' }, { "CRED356", 'b' }, { "CRED357", 'b' },
    { "CRED359", 'b' }, { "CRED360", 'b' }, { "CRED361", 'b' }, { "CRED362", 'b' }, { "CRED363", 'b' },
    { "CRED364", 'b' }, { "CRED365", 'b' }, { "CRED366", 'b' }, { "CRED367", 'b' }, { "CRED368", 'b' },
    { "CRED369", 'b' }, { "CRED370", 'b' }, { "CRED371", 'b' }, { "CRED372", 'b' }, { "CRED373", 'b' },
    { "CRED256", 'a', 74 }, { "CRED257", 'b', 0, 2, 12 }, { "CRED258", 'b' }, { "CRED057", 'a', 74 },
    { "CRED058", 'b', 0, 18, 12 }, { "CRD057A", 'a', 37 }, { "CRED059", 'b' }, { "CRD060A", 'a', 74 },
    { "CRD060B", 'b' }, { "CRD060C", 'b' }, { "CRD002A", 'a', 74 }, { "CRED003", 'b', 0, 18, 12 },
    { "CRD001A", 'a', 37 }, { "CRD001B", 'b' }, { "CRED060", 'a', 148 }, { "CRED061", 'a', 74 }, { "CRED062", 'b' },
    { "CRED063", 'a', 37 }, { "CRED064", 'b' }, { "CRED069", 'a', 37 }, { "CRED070", 'b' }, { "CRED065", 'a', 37 },
    { "CRED066", 'b', 0, 18, 12 }, { "CRED067", 'a', 37 }, { "CRED068", 'b', 12 }, { "CRD071A", 'a', 37 },
    { "CRD072A", 'b', 12 }, { "CRED091", 'a', 37 }, { "CRED094", 'b' }, { "CRED095", 'a', 37 },
    { "CRED097", 'b', 0, 26, 12 }, { "CRED098", 'b' }, { "CRD098A", 'b' }, { "CRD098B", 'b' }, { "CRD098C", 'b' },
    { "CRED099", 'b' }, { "CRED096", 'b' }, { "CRED273", 'a', 74 }, { "CRD092A", 'b', 12 }, { "CRED092", 'b' },
    { "CRD092B", 'b' }, { "CRED073", 'a', 74 }, { "CRED074", 'b' }, { "CRED076", 'b' }, { "CRED075", 'b' },
    { "CRED077", 'b' }, { "CRED078", 'b' }, { "CRED081", 'b' }, { "CRED082", 'b' }, { "CRED079", 'b' },
    { "CRED080", 'b' }, { "CRED083", 'b' }, { "CRED084", 'b' }, { "CRD084A", 'b' }, { "CRD084B", 'b' },
    { "CRD084C", 'b' }, { "CRD084D", 'a', 74 }, { "CRD084E", 'b' }, { "CRED085", 'c', 37 }, { "CRED086", 'd', 12 },
    { "CRD086A", 'd' }, { "CRED087", 'c', 37 }, { "CRED088", 'd', 12 }, { "CRD088A", 'd' }, { "CRD088B", 'd' },
    { "CRD088C", 'd' }, { "CRD088D", 'd' }, { "CRD088E", 'd' }, { "CRD088F", 'd' }, { "CRD088G", 'd' },
    { "CRED107", 'a', 74 }, { "CRED108", 'd', 12 }, { "CRED109", 'd', 12 }, { "CRED110", 'd', 12, 8, 12 },
    { "CRD110A", 'd' }, { "CRED111", 'a', 37 }, { "CRED112", 'd' }, { "CRED113", 'd', 0, 8, 12 },
    { "CRED114", 'd', 0, 8, 12 }, { "CRED115", 'd', 0, 8, 12 }, { "CRED116", 'd', 0, 8, 12 },
    { "CRED117", 'd', 0, 8, 12 }, { "CRED118", 'd', 0, 8, 12 }, { "CRED119", 'd', 0, 8, 12 },
    { "CRED120", 'd', 0, 8, 12 }, { "CRED121", 'd', 0, 8, 12 }, { "CRED122", 'd', 0, 8, 12 },
    { "CRED123", 'd', 0, 8, 12 }, { "CRED124", 'd', 0, 8, 12 }, { "CRED125", 'd', 0, 8, 12 },
    { "CRED126", 'd', 0, 8, 12 }, { "CRED127", 'd', 0, 8, 12 }, { "CRED128", 'd', 0, 8, 12 },
    { "CRED129", 'd', 0, 8, 12 }, { "CRD111A", 'a', 37, 0, 0, 512 }, { "CRED130", 'd', 12, 26, 12 },
    { "CRED131", 'd', 0, 26, 12 }, { "CRED132", 'd', 0, 26, 12 }, { "CRED133", 'd', 0, 26, 12 },
    { "CRED134", 'd', 0, 26, 12 }, { "CRD134A", 'd', 0, 26, 12 }, { "CRD134B", 'd', 0, 26, 12 },
    { "CRD134C", 'd', 0, 26, 12 }, { "CRD134D", 'd', 0, 26, 12 }, { "CRD134E", 'd', 0, 26, 12 },
    { "CRD134F", 'd', 0, 26, 12 }, { "CRD134G", 'd', 0, 26, 12 }, { "CRD134H", 'd', 0, 26, 12 },
    { "CRD134I", 'd', 0, 26, 12 }, { "CRED135", 'a', 37, 0, 0, 448 }, { "CRD136A", 'b', 0, 18, 12 },
    { "CRD137A", 'b', 37 }, { "CRED138", 'a', 37 }, { "CRED066", 'b' }, { "CRD138B", 'b' }, { "CRED139", 'd', 37 },
    { "CRED140", 'a', 37 }, { "CRD140A", 'b', 12, 2, 12 }, { "CRD140B", 'b' }, { "CRD140C", 'b' }, { "CRD140D", 'b' },
    { "CRD140E", 'b' }, { "CRD140F", 'b' }, { "CRD140G", 'b' }, { "CRD140H", 'b' }, { "CRD140I", 'b' },
    { "CRD140J", 'b' }, { "CRD140K", 'b' }, { "CRD140L", 'b' }, { "CRED259", 'c', 37, 0, 0, 544 },
    { "CRED260", 'e', 12 }, { "CRED261", 'e' }, { "CRED262", 'e', 12 }, { "CRED263", 'e', 12 }, { "CRED264", 'e' },
    { "CRED265", 'e' }, { "CRED266", 'e' }, { "CRED141", 'c', 74 }, { "CRD141A", 'd' }, { "CRD141B", 'd', 12 },
    { "CRED143", 'd', 12 }, { "CRED144", 'd', 12 }, { "CRED145", 'c', 49 }, { "CRED146", 'd' },
    { "CRED147", 'd', 12 }, { "CRED148", 'd', 12 }, { "CRED149", 'd', 12 }, { "CRED150", 'd', 12 },
    { "CRED151", 'd', 12 }, { "CRED152", 'd', 12 }, { "CRED153", 'd', 12 }, { "CRED154", 'd', 12 },
    { "CRED155", 'd', 12 }, { "CRED156", 'd', 12 }, { "CRED157", 'd', 12 }, { "CRED158", 'd', 12 },
    { "CRED159", 'd', 12 }, { "CRED160", 'd', 12 }, { "CRED161", 'd', 12 }, { "CRED162", 'd', 12 },
    { "CRED163", 'd', 12 }, { "CRED164", 'd', 12 }, { "CRED165", 'd', 12 }, { "CRED166", 'd', 12 },
    { "CRED167", 'd', 12 }, { "CRED168", 'd', 12 }, { "CRED169", 'd', 12 }, { "CRED170", 'd', 12 },
    { "CRED171", 'd', 12 }, { "CRED172", 'd', 12 }, { "CRED217", 'c', 49, 0, 0, 480 }, { "CRED218", 'c', 37 },
    { "CRD218A", 'b', 25 }, { "CRED219", 'c', 37 }, { "CRED220", 'b', 25 }, { "CRED221", 'c', 37 },
    { "CRED222", 'b', 25 }, { "CRED223", 'c', 37 }, { "CRED224", 'b', 25 }, { "CRED227", 'c', 37 },
    { "CRED228", 'e', 25 }, { "CRED229", 'c', 37 }, { "CRD229A", 'd', 12 }, { "CRD229B", 'd' },
    { "CRED274", 'c', 37 }, { "CRED275", 'd', 12 }, { "CRED276", 'd' }, { "CRED277", 'd' }, { "CRED278", 'c', 37 },
    { "CRED279", 'd', 12 }, { "CRED280", 'd' }, { "CRED281", 'd' }, { "CRED282", 'c', 37 }, { "CRED283", 'd', 12 },
    { "CRED284", 'd', 12 }, { "CRED285", 'd' }, { "CRED286", 'd' }, { "CRED287", 'c', 37 }, { "CRED288", 'd', 12 },
    { "CRED289", 'd' }, { "CRED290", 'd' }, { "CRED291", 'c', 37 }, { "CRED292", 'd', 12 }, { "CRED293", 'c', 37 },
    { "CRED294", 'd', 12 }, { "CRED295", 'd' }, { "CRED296", 'd' }, { "CRED297", 'c', 37 }, { "CRED298", 'd', 12 },
    { "CRED299", 'd' }, { "CRED300", 'd' }, { "CRED301", 'd' }, { "CRED302", 'd' }, { "CRED303", 'd' },
    { "CRED304", 'd' }, { "CRED305", 'd' }, { "CRED306", 'd' }, { "CRED307", 'd' }, { "CRED308", 'd' },
    { "CRED309", 'c', 37 }, { "CRED310", 'd', 12 }, { "CRED314", 'c', 111 }, { "CRED315", 'c', 12 },
    { "CRED316", 'c', 12 }, { "CRED317", 'd', 25 }, { "CRED318", 'd', 12 }, { "CRED319", 'd', 12 },
    { "CRED320", 'd', 12 }, { "CRED321", 'd', 12 }, { "CRED322", 'd', 12 }, { "CRED323", 'd', 12 },
    { "CRED324", 'd', 12 }, { "CRED325", 'd', 12 }, { "CRED326", 'd', 12 }, { "CRED327", 'd', 12 },
    { "CRED328", 'd', 12 }, { "CRED329", 'c', 37 }, { "CRED330", 'd', 12 }, { "CRED331", 'd' }, { "CRED332", 'd' },
    { "CRED333", 'c', 37, 0, 0, 512 }, { "CRED334", 'd', 12 }, { "CRED335", 'd', 12 }, { "CRED336", 'd', 12 },
    { "CRED337", 'd', 12 }, { "CRED338", 'd', 12 }, { "CRED339", 'd', 12 }, { "CRED340", 'd', 12 },
    { "CRED341", 'd', 12 }, { "CRED342", 'd', 12 }, { "CRD344A", 'd', 37 }, { "CRED344", 'd', 0, 8, 12 },
    { "CRED345", 'd', 12 }, { "CRD345A", 'd' }, { "CRED346", 'd', 25 }, { "CRED267", 'c', 37, 8, 25, 480 },
    { "CRED268", 'd', 12 }, { "CRED269", 'c', 37 }, { "CRED270", 'd' }, { "CRED271", 'd' }, { "CRED272", 'd' },
    { "CRED230", 'c', 37 }, { "CRED231", 'e', 0, 8, 12 }, { "CRED232", 'e' }, { "CRED233", 'e' }, { "CRED234", 'e' },
    { "CRED235", 'e' }, { "CRED236", 'e' }, { "CRED237", 'e' }, { "CRED238", 'e' }, { "CRED239", 'e' },
    { "CRED240", 'e' }, { "CRED241", 'e' }, { "CRED242", 'e' }, { "CRED243", 'e' }, { "CRED244", 'e' },
    { "CRED245", 'e' }, { "CRED246", 'e' }, { "CRED247", 'e' }, { "CRED248", 'e' }, { "CRED249", 'e' },
    { "CRED358", 'e' }, { "CRED250", 'e' }, { "CRED251", 'e' }, { "CRED252", 'e' }, { "CRD251A", 'e' },
    { "CRD252A", 'e' }, { "CRED253", 'e' }, { "CRED254", 'e' }, { "CRED374", 'e' }, { "CRED375", 'e' },
    { "CRED376", 'e' }, { "CRED377", 'e' }, { "CRED378", 'e' }, { "CRED379", 'e' }, { "CRED380", 'e' },
    { "CRED381", 'e' },
};
// clang-format on

struct CreditSize {
    float x, y;
};
static CreditSize GetSize(char size) {
    switch(size) {
    case 'a': return { 1.1f, 0.8f };
    case 'b': return { 1.1f, 1.1f };
    case 'c': return { 0.95f, 0.7f };
    case 'd': return { 0.65f, 0.65f };
    default: return { 0.95f, 0.95f };
    }
}

void CCredits::Start() {
    bCreditsGoing = true;
    CreditsStartTime = Now();
}

// Over its shadow, when it is on the screen; gives the place to the next one.
static void PrintCreditText(float scaleX, float scaleY, wchar *text, int &position, float scroll) {
    const float y = static_cast<float>(position + FIRST_Y) - scroll;
    position += static_cast<int>(LINE_HEIGHT * scaleY);
    if(y <= TOP || y >= BOTTOM)
        return;
    const float middle = static_cast<float>(RsGlobal.width) / 2.0f;
    CFont::SetScale(ScreenX(scaleX), ScreenY(scaleY));
    CFont::SetColor(CRGBA(0, 0, 0));
    CFont::PrintString(middle, ScreenY(y), text);
    CFont::SetColor(CRGBA(220, 220, 220, 220));
    CFont::PrintString(middle - ScreenX(1.0f), ScreenY(y - 1.0f), text);
}

void CCredits::Render() {
    if(!bCreditsGoing || MenuState.m_bMenuActive)
        return;
    if(IsSkipNew()) {
        Stop();
        return;
    }
    DefinedState();
    SetFont(1, 1.0f, 1.0f, CRGBA(220, 220, 220));
    CFont::SetDropShadowPosition(0);
    const float scroll = static_cast<float>(Now() - CreditsStartTime) / MS_PER_UNIT;
    int position = 0;
    for(const CreditLine &line : lines) {
        if(line.width)
            SetCentred(ScreenX(line.width));
        position += line.gap;
        if(line.languages >> MenuState.m_PrefsLanguage & 1)
            position += line.languageGap;
        const CreditSize size = GetSize(line.size);
        PrintCreditText(size.x, size.y, TheText.Get(line.key), position, scroll);
    }
    CFont::DrawFonts();
    if(MenuState.m_PrefsCutsceneBorders == 1 && TheCamera.m_bWideScreenOn)
        TheCamera.DrawBordersForWideScreen();
    const int END = 2 * 37 + 480; // two empty lines, and the screen
    if(static_cast<float>(position + END) - scroll < -10.0f)
        Stop();
}
