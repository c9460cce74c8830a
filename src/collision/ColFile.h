#pragma once

#include "core/files/ByteReader.h"

class CColModel;

// Collision files: records one after the other, each with the volumes of one model that is found by its name.

struct ColRecord {
    char name[25] = ""; // 24 letters at most
    CByteReader contents{ nullptr, 0, "" };
};

// Takes the next record off a file. False at the end, and before anything that is no record: the archive fills files up
// with zeros.
bool ReadColRecord(CByteReader &file, ColRecord &record);

// Replaces all volumes of the model. False for a damaged record: one that does not hold what it promises leaves the
// model without any, a face without corners is left out.
bool LoadCollisionModel(CByteReader &contents, CColModel &model);
