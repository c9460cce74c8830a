#pragma once

#include "modelinfo/SimpleModelInfo.h"

// A model that shows only at certain hours: lit windows, and the dark ones of the day.
class CTimeModelInfo : public CSimpleModelInfo {
public:
    int32_t m_timeOn = 0; // hour
    int32_t m_timeOff = 0;
    int32_t m_otherTimeModel = -1; // the one of the other hours

    CTimeModelInfo() : CSimpleModelInfo(MITYPE_TIME) {}

    // Names with "_nt" and "_dy" behind the same stem belong together. Remembers the other one; null when there is
    // none.
    CTimeModelInfo *FindOtherTimeModel();
};
