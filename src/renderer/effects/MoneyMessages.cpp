#include "renderer/effects/MoneyMessages.h"

#include "core/debug/CallRecord.h"
#include "core/game/Timer.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/Sprite.h"
#include "text/Text.h"

#include <algorithm>
#include <cstdio>

static const float RISE = 1.2f; // m, over its life

static struct Message {
    CVector position;
    char text[16];
    CRGBA colour;
    float size;
    uint32_t start, life; // ms; no life: unused
} messages[CMoneyMessages::MAX_MESSAGES];

void CMoneyMessages::RegisterOne(CVector position, const char *text, uint8_t red, uint8_t green, uint8_t blue,
                                 float size, float fade) {
    EffectCalls.Add("CMoneyMessages::RegisterOne", 0, size, position);
    Message *const last = messages + MAX_MESSAGES;
    Message *const message = std::find_if(messages, last, [](const Message &m) { return m.life == 0; });
    if(message == last)
        return;
    message->position = position;
    snprintf(message->text, sizeof(message->text), "%s", text);
    message->colour = CRGBA(red, green, blue);
    message->size = size;
    message->start = Now();
    message->life = static_cast<uint32_t>(1000.0f / std::clamp(fade, 0.1f, 10.0f));
}

void CMoneyMessages::Render() {
    static const float LETTER = 20.0f; // pixels high at a scale of 1
    for(Message &message : messages) {
        const uint32_t age = Now() - message.start;
        if(age >= message.life) {
            message.life = 0;
            continue;
        }
        const float share = static_cast<float>(age) / static_cast<float>(message.life);
        CVector screen;
        float w, h;
        if(!CSprite::CalcScreenCoors(message.position + CVector(0.0f, 0.0f, RISE * share), &screen, &w, &h, true))
            continue;
        wchar text[sizeof(message.text)];
        AsciiToUnicode(message.text, text);
        const float scale = std::min(h * message.size / LETTER, 4.0f);
        CRGBA colour = message.colour;
        colour.a = static_cast<uint8_t>(255.0f * (1.0f - share));
        CFont::SetBackgroundOff();
        CFont::SetPropOn();
        CFont::SetFontStyle(1);
        CFont::SetScale(scale, scale);
        CFont::SetCentreOn();
        CFont::SetCentreSize(1000.0f);
        CFont::SetDropShadowPosition(0);
        CFont::SetColor(colour);
        CFont::PrintString(screen.x, screen.y, text);
    }
}
