#include "core/Streaming.h"

CStreamingInfo CStreaming::ms_aInfoForModel[NUMSTREAMINFO];
bool CStreaming::ms_disableStreaming;

// ---------------------------------------------------------------- records

bool CStreamingInfo::GetCdPosnAndSize(uint32_t &position, uint32_t &size) const {
    if(m_size == 0)
        return false;
    position = m_position;
    size = m_size;
    return true;
}

void CStreamingInfo::SetCdPosnAndSize(uint32_t position, uint32_t size) {
    m_position = position;
    m_size = size;
}

void CStreamingInfo::AddToList(CStreamingInfo *before) {
    m_next = before->m_next;
    m_prev = before;
    before->m_next = this;
    m_next->m_prev = this;
}

void CStreamingInfo::RemoveFromList() {
    m_next->m_prev = m_prev;
    m_prev->m_next = m_next;
    m_next = nullptr;
    m_prev = nullptr;
}
