#pragma once

#include "city/Houses.h"
#include "city/Works.h"

// Places that exist once, each built by hand. They are called by the use of their block.
namespace democity {

void BuildMarket(Town &town, const Block &block);
void BuildTownHall(Town &town, const Block &block);
void BuildChapel(Town &town, const Block &block);
void BuildQuayside(Town &town, const Block &block);
void BuildFerry(Town &town, const Block &block);
void BuildLighthouse(Town &town, const Block &block);
void BuildDocks(Town &town, const Block &block);
void BuildTowers(Town &town, const Block &block);
void BuildTramDepot(Town &town, const Block &block);
void BuildSchool(Town &town, const Block &block);
void BuildAirfield(Town &town, const Block &block);
void BuildVillage(Town &town, const Block &block);
void BuildAllotments(Town &town, const Block &block);
void BuildBeach(Town &town, const Block &block);
void BuildBridges(Town &town);
void BuildSeaFloor(Town &town);

// Gravel or tarmac laid over the land between two or more points.
void AddPath(Town &town, Piece &piece, const std::vector<Vec2> &way, float width, const char *texture, float tile,
             uint8_t surface = SURFACE_GRAVEL);

// A row of round arches on pillars along x, from x0 to x1.
void AddArcade(Works &works, const char *texture, float x0, float x1, float y, int count, float spring, float top,
               float thickness);

// A house that stands free, its front towards `facing`.
void AddFreeHouse(Town &town, Piece &piece, Vec2 middle, Vec2 facing, float width, float depth, const HouseForm &form,
                  Random &random);

std::vector<Vec2> EdgeOf(const Block &block); // behind the pavements, counter-clockwise

} // namespace democity
