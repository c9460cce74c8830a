#pragma once

#include "art/FarAtlas.h"
#include "city/Town.h"

// What streets, yards and shores are put together from.
namespace democity {

// A strip of ground between two lines, with the same number of points on both. The left line lies on the left.
void AddBand(Mesh &mesh, const std::string &texture, const std::vector<Vec3> &left, const std::vector<Vec3> &right,
             const std::vector<Vec2> &leftUv, const std::vector<Vec2> &rightUv);

// The same faces of a piece once more, from the first on: to stand on, and in one colour from afar.
void AddSolidFaces(Piece &piece, size_t firstFace, uint8_t surface);
void AddFarFaces(Piece &piece, size_t firstFace, FarColour colour);
void AddFarFaces(Piece &piece, size_t firstFace, Vec2 farPoint);

constexpr float WATERLINE = 5.4f; // below the lowest wave
// Of what stands in the sea: from the waterline into the dark, below an outline that runs counter-clockwise.
void AddFoot(Piece &piece, const std::vector<Vec2> &outline);

void BuildCoast(Town &town, const Block &block); // where it has one

} // namespace democity
