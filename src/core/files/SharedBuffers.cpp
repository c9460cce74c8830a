#include "core/files/SharedBuffers.h"

char gString[SHARED_TEXT_LENGTH];
wchar gUString[SHARED_TEXT_LENGTH];
wchar gUString2[SHARED_TEXT_LENGTH];
alignas(16) uint8_t work_buff[WORK_BUFF_SIZE];
