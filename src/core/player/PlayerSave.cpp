// What saved games keep of the player, beside his ped.

#include "core/files/SaveBuffer.h"
#include "core/player/PlayerInfo.h"

#include <algorithm>

static const uint32_t BLOCK_SIZE = 416; // of which 108 bytes are read back

void CPlayerInfo::SavePlayerInfo(uint8_t *buffer, uint32_t *size) {
    const CPlayerInfo &info = FindPlayerInfo();
    CSaveWriter writer(buffer);
    writer.Write(info.m_nMoney);
    writer.Write(info.m_nRestartState);
    writer.Write(info.m_nRestartStateTime);
    writer.Write(info.m_nTrafficAllowance);
    writer.Write(info.m_fRoadDensity);
    writer.Write(info.m_nShownMoney);
    writer.Write(info.m_nCollectedPackages);
    writer.Write(info.m_nTotalPackages);
    writer.Write(info.m_bInfiniteSprint);
    writer.Write(info.m_bFastReload);
    writer.Write(info.m_bFireProof);
    writer.Write(info.m_nMaxHealth);
    writer.Write(info.m_nMaxArmour);
    writer.Write(info.m_bFreeArrest);
    writer.Write(info.m_bFreeDeath);
    writer.Write(info.m_bCanDoDriveBy);
    writer.Write(info.m_aSavedBytes);
    writer.Write(info.m_nBustedSpeechState);
    writer.Write(info.m_nNextBustedSpeech);
    writer.WriteZeros(BLOCK_SIZE - writer.GetCount());
    *size = BLOCK_SIZE;
}

static bool ReadBool(CSaveReader &reader) { return reader.Get<uint8_t>() != 0; }

void CPlayerInfo::LoadPlayerInfo(uint8_t *buffer, uint32_t size) {
    CPlayerInfo &info = FindPlayerInfo();
    CSaveReader reader(buffer, size);
    info.m_nMoney = TakeCount(reader.Get<int32_t>());
    info.m_nRestartState =
        static_cast<eRestartState>(std::min<uint8_t>(reader.Get<uint8_t>(), RESTART_STATE_FAILED_CRITICAL_MISSION));
    reader.Read(info.m_nRestartStateTime);
    reader.Read(info.m_nTrafficAllowance);
    info.m_fRoadDensity = TakeBetween(reader.Get<float>(), 0.0f, 10.0f, 1.0f);
    info.m_nShownMoney = TakeCount(reader.Get<int32_t>());
    info.m_nCollectedPackages = TakeCount(reader.Get<int32_t>());
    info.m_nTotalPackages = TakeCount(reader.Get<int32_t>());
    info.m_bInfiniteSprint = ReadBool(reader);
    info.m_bFastReload = ReadBool(reader);
    info.m_bFireProof = ReadBool(reader);
    reader.Read(info.m_nMaxHealth);
    reader.Read(info.m_nMaxArmour);
    info.m_bFreeArrest = ReadBool(reader);
    info.m_bFreeDeath = ReadBool(reader);
    info.m_bCanDoDriveBy = ReadBool(reader);
    reader.Read(info.m_aSavedBytes);
    reader.Read(info.m_nBustedSpeechState);
    reader.Read(info.m_nNextBustedSpeech);
    info.m_nNextBustedSpeech = std::clamp<int16_t>(info.m_nNextBustedSpeech, 1, 28);
}
