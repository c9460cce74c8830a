// Bodies that are still to come: each answers as if there were none. Whoever writes one takes it out of here.

#include "control/places/Phones.h"
#include "control/places/Remote.h"

// --- Phones

void CPhoneInfo::Update() {}
int CPhoneInfo::GrabPhone(float, float) { return -1; }
void CPhoneInfo::SetPhoneMessage_JustOnce(int, const wchar *, const wchar *, const wchar *, const wchar *,
                                          const wchar *, const wchar *) {}
void CPhoneInfo::SetPhoneMessage_Repeatedly(int, const wchar *, const wchar *, const wchar *, const wchar *,
                                            const wchar *, const wchar *) {}
bool CPhoneInfo::HasMessageBeenDisplayed(int) { return false; }
bool CPhoneInfo::IsMessageBeingDisplayed(int) { return false; }
void CPhoneInfo::Save(uint8_t *, uint32_t *size) { *size = 0; }
void CPhoneInfo::Load(uint8_t *, uint32_t) {}

// --- The remote-controlled car
void CRemote::GivePlayerRemoteControlledCar(float, float, float, float, int) {}
void CRemote::TakeRemoteControlledCarFromPlayer(bool) {}
