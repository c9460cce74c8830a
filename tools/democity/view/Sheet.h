#pragma once
#include "base/Image.h"
#include "base/Rotation.h"

// Draws models into a picture without the game, so that what the generator makes can be looked at.
namespace democity {

class Sheet {
public:
    Sheet(int width, int height, Rgba background);

    // Where to look from. All later triangles are drawn into this part of the picture (pixels).
    void View(int x, int y, int width, int height, Vec3 eye, Vec3 target, float fovDegrees);
    // Corner colours are multiplied with the texture, if there is one. Without normals the triangle is flat.
    struct Corner {
        Vec3 pos, normal;
        Vec2 uv;
        Rgba colour;
    };
    void Triangle(const Corner &a, const Corner &b, const Corner &c, const Image *texture = nullptr);
    void Box(const Matrix &place, Vec3 low, Vec3 high, Rgba colour);
    void Text(int x, int y, const std::string &text, Rgba colour);

    // Four samples make a pixel.
    Image Finish() const;

private:
    static constexpr int SAMPLES = 2; // in each direction
    Image m_image;
    std::vector<float> m_depth;
    int m_x = 0, m_y = 0, m_width = 0, m_height = 0;
    Matrix m_camera; // right, forward, up and the eye
    float m_scale = 1;
};

} // namespace democity
