#include "city/GroundParts.h"

#include <algorithm>

namespace democity {

void AddBand(Mesh &mesh, const std::string &texture, const std::vector<Vec3> &left, const std::vector<Vec3> &right,
             const std::vector<Vec2> &leftUv, const std::vector<Vec2> &rightUv) {
    const uint32_t first = uint32_t(mesh.vertices.size());
    const uint16_t t = mesh.Texture(texture);
    for(size_t i = 0; i < left.size(); i++) {
        const size_t a = i == 0 ? 0 : i - 1, b = std::min(i + 1, left.size() - 1);
        Vec3 normal = Cross(right[i] - left[i], (left[b] - left[a]) + (right[b] - right[a]));
        if(normal.Length() < 1e-6f)
            normal = { 0, 0, 1 };
        mesh.vertices.push_back({ left[i], normal.Unit(), leftUv[i] });
        mesh.vertices.push_back({ right[i], normal.Unit(), rightUv[i] });
    }
    for(uint32_t i = 0; i + 1 < uint32_t(left.size()); i++) {
        const uint32_t a = first + 2 * i; // left, right; then the next pair
        const auto place = [&](uint32_t k) { return mesh.vertices[k].pos; };
        if((place(a + 1) - place(a + 3)).Length() > 0.01f)
            mesh.faces.push_back({ a, a + 1, a + 3, t });
        if((place(a) - place(a + 2)).Length() > 0.01f)
            mesh.faces.push_back({ a, a + 3, a + 2, t });
    }
}

void AddSolidFaces(Piece &piece, size_t firstFace, uint8_t surface) {
    const std::vector<MeshVertex> &v = piece.mesh.vertices;
    for(size_t i = firstFace; i < piece.mesh.faces.size(); i++) {
        const MeshFace &f = piece.mesh.faces[i];
        piece.solid.Triangle(v[f.a].pos, v[f.b].pos, v[f.c].pos, surface);
    }
}

void AddFarFaces(Piece &piece, size_t firstFace, FarColour colour) { AddFarFaces(piece, firstFace, FarPoint(colour)); }
void AddFarFaces(Piece &piece, size_t firstFace, Vec2 uv) {
    const std::vector<MeshVertex> &v = piece.mesh.vertices;
    for(size_t i = firstFace; i < piece.mesh.faces.size(); i++) {
        const MeshFace &f = piece.mesh.faces[i];
        piece.far.Triangle("far", v[f.a].pos, v[f.b].pos, v[f.c].pos, uv, uv, uv);
    }
}

} // namespace democity
