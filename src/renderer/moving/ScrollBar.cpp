#include "collision/ColModel.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/pools/Pools.h"
#include "entities/Building.h"
#include "modelinfo/ModelInfo.h"
#include "renderer/moving/MovingThings.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "text/Text.h"

#include <algorithm>
#include <array>
#include <cstdio>

int32_t CScrollBar::TonightsEvent;

// ---------------------------------------------------------------- letters of lamps

static const int COLUMNS = 5, ROWS = 7;
struct LampLetter {
    char letter;
    uint8_t columns[COLUMNS]; // the lowest bit is the top row
};
// Four in a line.
// clang-format off
static const LampLetter letters[] = {
    { '!', { 0x00, 0x00, 0x5F, 0x00, 0x00 } }, { '\'', { 0x00, 0x05, 0x03, 0x00, 0x00 } },
    { ',', { 0x00, 0x50, 0x30, 0x00, 0x00 } }, { '-', { 0x08, 0x08, 0x08, 0x08, 0x08 } },
    { '.', { 0x00, 0x60, 0x60, 0x00, 0x00 } }, { '*', { 0x14, 0x08, 0x3E, 0x08, 0x14 } },
    { '/', { 0x20, 0x10, 0x08, 0x04, 0x02 } }, { ':', { 0x00, 0x36, 0x36, 0x00, 0x00 } },
    { '0', { 0x3E, 0x51, 0x49, 0x45, 0x3E } }, { '1', { 0x00, 0x42, 0x7F, 0x40, 0x00 } },
    { '2', { 0x42, 0x61, 0x51, 0x49, 0x46 } }, { '3', { 0x21, 0x41, 0x45, 0x4B, 0x31 } },
    { '4', { 0x18, 0x14, 0x12, 0x7F, 0x10 } }, { '5', { 0x27, 0x45, 0x45, 0x45, 0x39 } },
    { '6', { 0x3C, 0x4A, 0x49, 0x49, 0x30 } }, { '7', { 0x01, 0x71, 0x09, 0x05, 0x03 } },
    { '8', { 0x36, 0x49, 0x49, 0x49, 0x36 } }, { '9', { 0x06, 0x49, 0x49, 0x29, 0x1E } },
    { '?', { 0x02, 0x01, 0x51, 0x09, 0x06 } }, { 'A', { 0x7E, 0x11, 0x11, 0x11, 0x7E } },
    { 'B', { 0x7F, 0x49, 0x49, 0x49, 0x36 } }, { 'C', { 0x3E, 0x41, 0x41, 0x41, 0x22 } },
    { 'D', { 0x7F, 0x41, 0x41, 0x22, 0x1C } }, { 'E', { 0x7F, 0x49, 0x49, 0x49, 0x41 } },
    { 'F', { 0x7F, 0x09, 0x09, 0x09, 0x01 } }, { 'G', { 0x3E, 0x41, 0x49, 0x49, 0x7A } },
    { 'H', { 0x7F, 0x08, 0x08, 0x08, 0x7F } }, { 'I', { 0x00, 0x41, 0x7F, 0x41, 0x00 } },
    { 'J', { 0x20, 0x40, 0x41, 0x3F, 0x01 } }, { 'K', { 0x7F, 0x08, 0x14, 0x22, 0x41 } },
    { 'L', { 0x7F, 0x40, 0x40, 0x40, 0x40 } }, { 'M', { 0x7F, 0x02, 0x0C, 0x02, 0x7F } },
    { 'N', { 0x7F, 0x04, 0x08, 0x10, 0x7F } }, { 'O', { 0x3E, 0x41, 0x41, 0x41, 0x3E } },
    { 'P', { 0x7F, 0x09, 0x09, 0x09, 0x06 } }, { 'Q', { 0x3E, 0x41, 0x51, 0x21, 0x5E } },
    { 'R', { 0x7F, 0x09, 0x19, 0x29, 0x46 } }, { 'S', { 0x46, 0x49, 0x49, 0x49, 0x31 } },
    { 'T', { 0x01, 0x01, 0x7F, 0x01, 0x01 } }, { 'U', { 0x3F, 0x40, 0x40, 0x40, 0x3F } },
    { 'V', { 0x1F, 0x20, 0x40, 0x20, 0x1F } }, { 'W', { 0x3F, 0x40, 0x38, 0x40, 0x3F } },
    { 'X', { 0x63, 0x14, 0x08, 0x14, 0x63 } }, { 'Y', { 0x07, 0x08, 0x70, 0x08, 0x07 } },
    { 'Z', { 0x61, 0x51, 0x49, 0x45, 0x43 } },
};
// clang-format on

static uint8_t findColumn(wchar letter, int column) {
    const wchar capital = letter >= 'a' && letter <= 'z' ? static_cast<wchar>(letter - 'a' + 'A') : letter;
    const LampLetter *const end = std::end(letters);
    const LampLetter *found =
        std::find_if(letters, end, [capital](const LampLetter &l) { return static_cast<wchar>(l.letter) == capital; });
    return found == end || column >= COLUMNS ? 0 : found->columns[column];
}

// ---------------------------------------------------------------- the boards

static const int MAX_BOARDS = 4;
static struct Board {
    CVector middle, right, normal; // of its face; half its width
    float halfHeight;
} boards[MAX_BOARDS];
static int numBoards;

// The upper part of the model's box: below it are posts, or a wall.
void CScrollBar::Init() {
    static const float HEIGHT = 1.0f, FRAME = 0.12f; // m
    TonightsEvent = 0;
    numBoards = 0;
    int model = -1;
    if(!CModelInfo::GetModelInfo("eventboard", &model))
        return;
    for(const CBuilding *building : *CPools::ms_pBuildingPool) {
        const CColModel *shape = building->m_modelIndex == model ? building->GetColModel() : nullptr;
        if(!shape || numBoards == MAX_BOARDS)
            continue;
        const CBox &box = shape->boundingBox;
        const CMatrix &matrix = building->GetMatrix();
        const CVector middle((box.min.x + box.max.x) * 0.5f, (box.min.y + box.max.y) * 0.5f, box.max.z - HEIGHT * 0.5f);
        boards[numBoards++] = { matrix * middle, matrix.right * ((box.max.x - box.min.x) * 0.5f - FRAME),
                                matrix.forward * ((box.max.y - box.min.y) * 0.5f + 0.02f),
                                HEIGHT * 0.5f - FRAME * 0.5f };
    }
}

static void draw(const Board &board, const wchar *text, int length, float distance) {
    static const float COLUMNS_A_SECOND = 14.0f, RANGE_OF_LAMPS = 25.0f; // m; then they run into each other
    const bool isBehind = DotProduct(board.normal, TheCamera.GetPosition() - board.middle) < 0.0f;
    const CVector face = board.middle + (isBehind ? board.normal * -1.0f : board.normal);
    const float halfWidth = board.right.Magnitude(), pitch = 2.0f * board.halfHeight / ROWS;
    const CVector reads = board.right * ((isBehind ? 1.0f : -1.0f) / halfWidth); // from the reader's left
    const int numColumns = static_cast<int>(2.0f * halfWidth / pitch), textColumns = length * (COLUMNS + 1);
    const uint32_t ms = Now();
    const int round = numColumns + textColumns;
    const int first =
        static_cast<int>(static_cast<float>(ms % 3600000) / 1000.0f * COLUMNS_A_SECOND) % round - numColumns;
    const float size = pitch * (distance < RANGE_OF_LAMPS ? 0.42f : 0.5f);
    const CRGBA amber(255, 176, 48);
    for(int x = 0; x < numColumns; x++) {
        const int column = first + x;
        if(column < 0 || column >= textColumns)
            continue;
        const uint8_t lamps = findColumn(text[column / (COLUMNS + 1)], column % (COLUMNS + 1));
        for(int row = 0; row < ROWS; row++) {
            if(!(lamps >> row & 1))
                continue;
            const CVector at = face + reads * ((static_cast<float>(x) + 0.5f) * pitch - halfWidth) +
                               CVector(0.0f, 0.0f, board.halfHeight - (static_cast<float>(row) + 0.5f) * pitch);
            const CVector side = reads * size, up(0.0f, 0.0f, size);
            RenderBuffer::StoreQuad({ at - side + up, at + side + up, at + side - up, at - side - up }, amber);
        }
    }
}

void CScrollBar::Render() {
    static const float RANGE = 90.0f; // m
    wchar text[128];
    int length = -1;
    for(int i = 0; i < numBoards; i++) {
        const float distance = (boards[i].middle - TheCamera.GetPosition()).Magnitude();
        if(distance > RANGE || !TheCamera.IsSphereVisible(boards[i].middle, boards[i].right.Magnitude()))
            continue;
        if(length < 0) {
            char key[8];
            snprintf(key, sizeof(key), "EVENT%d", std::clamp(TonightsEvent, 0, NUM_EVENTS - 1));
            const wchar *words = TheText.Get(key);
            for(length = 0; length < static_cast<int>(std::size(text)) && words[length]; length++)
                text[length] = words[length];
        }
        const CEffectStates states(CEffectStates::BLEND_OVER);
        CEffectStates::SetTexture(nullptr);
        RenderBuffer::ClearRenderBuffer();
        draw(boards[i], text, length, distance);
        RenderBuffer::RenderStuffInBuffer();
    }
}
