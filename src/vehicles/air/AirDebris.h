#pragma once

class CVector;

// The pieces that fly from an aircraft when it bursts.
void AddAircraftDebris(const CVector &place);
