// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "vehicles/places/CarGen.h"

CCarGenerator CTheCarGenerators::CarGeneratorArray[NUM_CARGENS];
uint32_t CTheCarGenerators::NumOfCarGenerators;
uint32_t CTheCarGenerators::CurrentActiveCount;
uint8_t CTheCarGenerators::ProcessCounter;
uint8_t CTheCarGenerators::GenerateEvenIfPlayerIsCloseCounter;

void CCarGenerator::Setup(float, float, float, float, int, int16_t, int16_t, uint8_t, uint8_t, uint8_t, uint16_t,
                          uint16_t) {}
void CCarGenerator::SwitchOn() {}
void CCarGenerator::SwitchOff() {}
uint32_t CCarGenerator::CalcNextGen() const { return 0; }
void CCarGenerator::ResetForCapture() {}
void CCarGenerator::Process() {}
void CCarGenerator::DoInternalProcessing() {}
bool CCarGenerator::CheckForBlockage(int) { return false; }
bool CCarGenerator::CheckIfWithinRangeOfAnyPlayers() { return false; }
void CTheCarGenerators::Init() {}
void CTheCarGenerators::Process() {}
int32_t CTheCarGenerators::CreateCarGenerator(float, float, float, float, int, int16_t, int16_t, uint8_t, uint8_t,
                                              uint8_t, uint16_t, uint16_t) {
    return 0;
}
void CTheCarGenerators::SaveAllCarGenerators(uint8_t *, uint32_t *size) { *size = 0; }
void CTheCarGenerators::LoadAllCarGenerators(uint8_t *, uint32_t) {}
