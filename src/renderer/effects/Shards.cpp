#include "renderer/effects/Shards.h"

#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/Random.h"
#include "core/world/World.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>

static const float RANGE = 70.0f;               // m; further away a piece is smaller than a pixel
static const float LIFE = 90.0f, FADES = 30.0f; // time steps of 20 ms

static struct Shard {
    CVector corners[3]; // from its middle, as it hung in the frame
    CVector position, speed;
    CVector axis;          // around which it tumbles
    float turn, turnSpeed; // radians, and in a time step
    float wait;            // time steps until the crack has reached it
    float age;
    float ground;
} shards[CShards::MAX_SHARDS]; // the living ones first
static int numShards;

void CShards::Init() { numShards = 0; }

int CShards::GetNumShards() { return numShards; }

static OwnChance chance(7);

// A net of uneven triangles over the sheet.
void CShards::Add(const GlassSheet &sheet, const CVector &hit, const CVector &speed) {
    static const float WIDTH = 0.24f;                     // m, of a piece
    static const int MOST = 9;                            // each way
    static const float CRACKS = 0.6f, TAKEN_ALONG = 0.5f; // m a time step; part of the speed
    if((sheet.middle - TheCamera.GetPosition()).MagnitudeSqr() > RANGE * RANGE)
        return;
    const auto count = [](const CVector &half) {
        return std::clamp(static_cast<int>(2.0f * half.Magnitude() / WIDTH), 2, MOST);
    };
    const int columns = count(sheet.right), rows = count(sheet.up);
    CVector net[MOST + 1][MOST + 1];
    for(int x = 0; x <= columns; x++)
        for(int y = 0; y <= rows; y++) {
            const bool isEdgeX = x == 0 || x == columns, isEdgeY = y == 0 || y == rows;
            const float u = static_cast<float>(x) + (isEdgeX ? 0.0f : chance(-0.35f, 0.35f));
            const float v = static_cast<float>(y) + (isEdgeY ? 0.0f : chance(-0.35f, 0.35f));
            net[x][y] = sheet.middle + sheet.right * (2.0f * u / static_cast<float>(columns) - 1.0f) +
                        sheet.up * (2.0f * v / static_cast<float>(rows) - 1.0f);
        }

    bool found = false;
    float ground = CWorld::FindGroundZFor3DCoord(sheet.middle.x, sheet.middle.y, sheet.middle.z, &found);
    if(!found)
        ground = sheet.middle.z - 20.0f;
    for(int i = 0; i < columns * rows * 2 && numShards < MAX_SHARDS; i++) {
        const int x = i / 2 % columns, y = i / 2 / columns;
        const CVector &a = net[x][y], &c = net[x + 1][y + 1], &b = i % 2 ? net[x][y + 1] : net[x + 1][y];
        Shard &shard = shards[numShards++];
        shard.position = (a + b + c) * (1.0f / 3.0f);
        shard.corners[0] = a - shard.position;
        shard.corners[1] = b - shard.position;
        shard.corners[2] = c - shard.position;
        const float distance = (shard.position - hit).Magnitude(), near = 1.0f / (1.0f + 2.0f * distance);
        shard.speed = speed * (TAKEN_ALONG * near) +
                      CVector(chance(-0.012f, 0.012f), chance(-0.012f, 0.012f), chance(-0.01f, 0.015f));
        shard.axis = CVector(chance(-1.0f, 1.0f), chance(-1.0f, 1.0f), chance(-1.0f, 1.0f));
        shard.axis.Normalise();
        shard.turn = 0.0f;
        shard.turnSpeed = chance(0.03f, 0.16f);
        shard.wait = distance / CRACKS + chance(0.0f, 3.0f);
        shard.age = 0.0f;
        shard.ground = ground;
    }
}

// False when it is over. On the ground it bursts, and the splinters slide a little.
static bool move(Shard &shard, float step) {
    static const float GRAVITY = 0.006f, LIFT = 0.02f;
    shard.age += step;
    if(shard.age < shard.wait)
        return true;
    shard.speed.z -= GRAVITY * step;
    shard.position += shard.speed * step;
    shard.turn += shard.turnSpeed * step;
    if(shard.position.z <= shard.ground + LIFT && shard.speed.z < 0.0f) {
        shard.position.z = shard.ground + LIFT;
        if(shard.speed.z < -0.05f)
            for(CVector &corner : shard.corners)
                corner *= 0.5f;
        shard.speed = CVector(shard.speed.x * 0.5f, shard.speed.y * 0.5f, -0.25f * shard.speed.z);
        shard.turnSpeed *= 0.4f;
    }
    return shard.age < LIFE + shard.wait;
}

void CShards::Update() {
    for(int i = 0; i < numShards;)
        if(move(shards[i], CTimer::ms_fTimeStep))
            i++;
        else
            shards[i] = shards[--numShards];
}

// Clear as it was; a piece that turns its face to the light flashes.
void CShards::Render() {
    static const float CLEAR = 90.0f, FLASH = 230.0f;
    if(numShards == 0)
        return;
    PushRendergroup("CShards::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    const CRGBA lit = LitByAir(CRGBA(214, 232, 236));
    for(int i = 0; i < numShards; i++) {
        const Shard &shard = shards[i];
        const float c = std::cos(shard.turn), s = std::sin(shard.turn);
        CVector corners[3];
        for(int k = 0; k < 3; k++) {
            const CVector &at = shard.corners[k];
            corners[k] = at * c + CrossProduct(shard.axis, at) * s +
                         shard.axis * (DotProduct(shard.axis, at) * (1.0f - c)) + shard.position;
        }
        const CVector normal = CrossProduct(corners[1] - corners[0], corners[2] - corners[0]);
        const float up = std::fabs(normal.z) / std::max(normal.Magnitude(), 1e-6f);
        const float fade = std::clamp((LIFE + shard.wait - shard.age) / FADES, 0.0f, 1.0f);
        const uint8_t alpha = static_cast<uint8_t>(fade * (CLEAR + (FLASH - CLEAR) * std::pow(up, 6.0f)));
        uint16_t *index;
        RwIm3DVertex *vertex;
        RenderBuffer::StartStoring(3, 3, &index, &vertex);
        for(int k = 0; k < 3; k++) {
            RwIm3DVertexSetPos(&vertex[k], corners[k].x, corners[k].y, corners[k].z);
            RwIm3DVertexSetRGBA(&vertex[k], lit.r, lit.g, lit.b, alpha);
            index[k] = static_cast<uint16_t>(k);
        }
        RenderBuffer::StopStoring();
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
