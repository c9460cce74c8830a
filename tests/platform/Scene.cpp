/*
 * Draws a small scene into a texture twice, once filling it and once as an inset seen from above.
 * The projection is done on the CPU: Eye turns world points into vertices, addFace and addBox
 * gather them into triangle lists, and the canvas draws these. Drawing goes to textures with four
 * samples, which are resolved into the caller's texture when the pass ends. Both views share one
 * pass and one encoder, whose state carries over from draw to draw, so the order of the calls
 * matters.
 */
#include "Scene.h"
#include <cmath>

using namespace gpu;

struct Point {
    float x, y, z;
};
static Point operator-(Point a, Point b) { return { a.x - b.x, a.y - b.y, a.z - b.z }; }
static float dot(Point a, Point b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
static Point cross(Point a, Point b) { return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x }; }
static Point normalised(Point a) {
    const float length = std::sqrt(dot(a, a));
    return { a.x / length, a.y / length, a.z / length };
}

// From somewhere to somewhere else, z being up.
class Eye {
public:
    // The two points must differ and up must not be parallel to the line between them, or a zero
    // length is divided by. Up need not be at right angles to the view: m_up is made anew from the
    // other two directions, which are perpendicular unit vectors, so it has length 1 without being
    // normalised.
    Eye(Point from, Point to, Point up, float aspect) : m_from(from), m_aspect(aspect) {
        m_at = normalised(to - from);
        m_right = normalised(cross(m_at, up));
        m_up = cross(m_right, m_at);
    }
    Vertex see(Point point, float u, float v, float brightness, float alpha) const {
        const Point p = point - m_from;
        const float near = 0.5f, far = 50.0f, zoom = 2.2f, depth = dot(p, m_at);
        // The fourth component is the distance along the view, by which the GPU divides the
        // others. After that, depth is 0 at near and 1 at far: at 50 it is (50 - 0.5) * 50 / 49.5
        // = 50, divided by 50. Dividing x by the aspect keeps shapes from being stretched on a
        // wide target.
        return { { dot(p, m_right) * zoom / m_aspect, dot(p, m_up) * zoom, (depth - near) * far / (far - near), depth },
                 { u, v, brightness, alpha } };
    }

private:
    Point m_from, m_at, m_right, m_up;
    float m_aspect;
};

// Corners counter-clockwise from the top left one, as seen from the front.
static void addFace(std::vector<Vertex> &out, const Eye &eye, const Point (&corners)[4], float tiles, float brightness,
                    float alpha = 1.0f) {
    // Texture coordinates in the order of the corners: top left, bottom left, bottom right, top
    // right. With tiles above 1 they run past the texture's edge, which needs a repeating sampler.
    const float u[] = { 0, 0, tiles, tiles }, v[] = { 0, tiles, tiles, 0 };
    // Two triangles share the diagonal from 0 to 2 and turn the same way round, as culling of back
    // faces requires.
    for(int i : { 0, 1, 2, 0, 2, 3 })
        out.push_back(eye.see(corners[i], u[i], v[i], brightness, alpha));
}

static void addBox(std::vector<Vertex> &out, const Eye &eye, Point low, Point high) {
    // Corners 0 to 3 go round the bottom and 4 to 7 lie above them in the same order.
    const Point c[8] = { { low.x, low.y, low.z },    { high.x, low.y, low.z }, { high.x, high.y, low.z },
                         { low.x, high.y, low.z },   { low.x, low.y, high.z }, { high.x, low.y, high.z },
                         { high.x, high.y, high.z }, { low.x, high.y, high.z } };
    // Each side has a fixed brightness in place of lighting. There is no bottom face, because both
    // eyes in drawScene are above all the boxes.
    addFace(out, eye, { c[4], c[0], c[1], c[5] }, 1, 0.9f);  // south
    addFace(out, eye, { c[5], c[1], c[2], c[6] }, 1, 0.65f); // east
    addFace(out, eye, { c[6], c[2], c[3], c[7] }, 1, 0.5f);  // north
    addFace(out, eye, { c[7], c[3], c[0], c[4] }, 1, 0.75f); // west
    addFace(out, eye, { c[7], c[4], c[5], c[6] }, 1, 1.0f);  // top
}

// A letter F on a coloured tile: it shows when something is mirrored or upside down.
static Ref<Texture> letterTexture(Canvas &canvas, uint32_t ground) {
    const uint32_t size = 64;
    std::vector<uint32_t> pixels(size * size);
    for(uint32_t y = 0; y < size; y++)
        for(uint32_t x = 0; x < size; x++) {
            const bool border = x < 2 || y < 2 || x >= size - 2 || y >= size - 2;
            const bool stem = x >= 20 && x < 28 && y >= 12 && y < 52;
            const bool arms = x >= 28 && ((x < 46 && y >= 12 && y < 20) || (x < 40 && y >= 28 && y < 36));
            // The border wins over the letter and the letter over the ground.
            pixels[y * size + x] = border ? 0xFF303030 : stem || arms ? 0xFFF0F0F0 : ground;
        }
    // Seven levels are the full chain for 64 pixels: 64, 32, 16, 8, 4, 2, 1.
    const Ref<Texture> texture = canvas.device->newTexture({ .width = size, .height = size, .levels = 7 });
    texture->write(0, pixels.data(), size * 4);
    // The levels are made from level 0, so this comes after the write; it is also recorded before
    // drawScene opens its render pass, as blits cannot be recorded inside one.
    canvas.commands->blitEncoder("letters")->generateMipmaps(texture.get());
    return texture;
}

void drawScene(Canvas &canvas, Texture *into) {
    const uint32_t width = into->width(), height = into->height();
    const PixelFormat depthFormat = PixelFormat::DEPTH32_FLOAT_STENCIL8;
    const Ref<Texture> samples = canvas.device->newTexture(
        { .format = into->format(), .width = width, .height = height, .samples = 4, .usage = USAGE_TARGET });
    const Ref<Texture> depth = canvas.device->newTexture(
        { .format = depthFormat, .width = width, .height = height, .samples = 4, .usage = USAGE_TARGET });
    // The lowest byte is red: 0xFF2060C0 has red 0xC0, green 0x60 and blue 0x20, hence the orange
    // crate that the scene's tests look for.
    const Ref<Texture> tiles = letterTexture(canvas, 0xFF907860), crate = letterTexture(canvas, 0xFF2060C0);
    // A pipeline's formats and sample count must match the attachments of the pass it is used in,
    // so both pipelines take them from here.
    const auto common = [&](RenderPipelineDesc &desc) {
        desc.colour[0].format = into->format();
        desc.depthFormat = depthFormat;
        desc.samples = 4;
    };
    const Ref<RenderPipeline> solid = canvas.pipeline("scene_fs", common);
    const Ref<RenderPipeline> glass = canvas.pipeline("scene_fs", [&](RenderPipelineDesc &desc) {
        common(desc);
        desc.colour[0].blending = true;
        desc.colour[0].srcColour = Blend::SRC_ALPHA;
        desc.colour[0].dstColour = Blend::INV_SRC_ALPHA;
        // These two factors leave the target's alpha as it was, so the pane does not make the
        // picture itself translucent. Only colour is mixed: with the pane's alpha of 0.4, 0.4 of
        // the glass and 0.6 of what is behind it.
        desc.colour[0].srcAlpha = Blend::ZERO;
        desc.colour[0].dstAlpha = Blend::ONE;
    });
    const uint32_t yellow = 0xFF40E0FF;
    const Ref<Texture> paint = canvas.texture(1, 1, &yellow);

    RenderPass pass;
    pass.label = "scene";
    pass.colour[0] = {
        .texture = samples.get(), .resolve = into, .load = Load::CLEAR, .clear = { 0.45, 0.65, 0.9, 1.0 }
    };
    pass.depth = depth.get();
    pass.depthLoad = pass.stencilLoad = Load::CLEAR;
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
    const Ref<Sampler> sampler = canvas.device->newSampler({ .mipFilter = MipFilter::LINEAR,
                                                             .addressU = Address::REPEAT,
                                                             .addressV = Address::REPEAT,
                                                             .maxAnisotropy = 8 });
    encoder->setSampler(0, sampler.get());
    encoder->setCull(Cull::BACK);
    const auto solidDepth =
        canvas.device->newDepthStencilState({ .depthCompare = Compare::LESS_EQUAL, .depthWrite = true });
    const auto glassDepth = canvas.device->newDepthStencilState({ .depthCompare = Compare::LESS_EQUAL });

    // The vertices hold projected positions, so the lists are built anew for each eye. Floor and
    // boxes go first and write depth; the pane comes last, since blending needs the colours behind
    // it to be there already.
    const auto drawFrom = [&](const Eye &eye) {
        std::vector<Vertex> floor, boxes, pane;
        addFace(floor, eye, { { -8, 8, 0 }, { -8, -8, 0 }, { 8, -8, 0 }, { 8, 8, 0 } }, 16, 0.8f);
        addBox(boxes, eye, { -2.5f, -1, 0 }, { -0.5f, 1, 2 });
        addBox(boxes, eye, { 0.5f, 0, 0 }, { 2, 1.5f, 1.5f });
        addBox(boxes, eye, { -1, -0.5f, 0.5f }, { 1, 0.5f, 1 }); // through the first one
        addFace(pane, eye, { { -0.5f, -2, 2.2f }, { -0.5f, -2, 0 }, { 2.5f, -2, 0 }, { 2.5f, -2, 2.2f } }, 1, 1, 0.4f);
        encoder->setPipeline(solid.get());
        encoder->setDepthStencilState(solidDepth.get());
        encoder->setTexture(0, tiles.get());
        canvas.draw(*encoder, floor);
        encoder->setTexture(0, crate.get());
        canvas.draw(*encoder, boxes);
        encoder->setPipeline(glass.get());
        encoder->setDepthStencilState(glassDepth.get());
        encoder->setTexture(0, paint.get());
        canvas.draw(*encoder, pane);
    };
    drawFrom(Eye({ 3, -7, 3.5f }, { 0, 0, 0.8f }, { 0, 0, 1 }, float(width) / float(height)));

    // From above, a part of a larger picture: what the scissor leaves of it.
    const Rect corner = { width * 3 / 4, height / 16, width / 5, height / 4 };
    encoder->setScissor(corner);
    // The corner is the middle third of this viewport in both directions. For 640 by 360 it is 128
    // by 90 at (480, 22), and the viewport 384 by 270 at (352, -68). Depth is squeezed into 0 to
    // 0.01, while a point 5 units from the first eye has about 0.91, so the inset passes the depth
    // test without a clear. At this size the floor fills the whole corner.
    encoder->setViewport({ double(corner.x) - corner.width, double(corner.y) - corner.height, corner.width * 3.0,
                           corner.height * 3.0, 0.0, 0.01 }); // in front of all that is there
    // Up is y here: the eye looks straight down, and with z as up the cross product in Eye would
    // be zero.
    drawFrom(Eye({ 0, 0, 18 }, { 0, 0, 0 }, { 0, 1, 0 }, float(corner.width) / float(corner.height)));
}
