#include "Canvas.h"

using namespace gpu;

TEST(Draw, FillsATriangleWithTheColourOfItsBlock) {
    Canvas canvas(4, 4);
    const float corners[] = { -1, 1, 0, 1, -1, -1, 0, 1, 1, 1, 0, 1 }; // the upper left half
    const float colour[] = { 1.0f, 0.5f, 0.0f, 1.0f };
    const Ref<RenderPipeline> pipeline = canvas.pipeline("flat_vs", "flat_fs");
    const Ref<Buffer> vertices = canvas.buffer(corners, sizeof corners);
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    encoder->setVertexBuffer(vertices.get(), 0);
    encoder->setBytes(1, colour, sizeof colour);
    encoder->draw(Primitive::TRIANGLES, 0, 3);
    encoder->end();
    EXPECT_EQ(canvas.pixel(0, 0), 0xFF8000FFu);
    EXPECT_EQ(canvas.pixel(3, 3), 0x00000000u);
}
