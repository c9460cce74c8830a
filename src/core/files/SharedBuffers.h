#pragma once

#include "core/files/WideChar.h"

#include <cstdint>

// Scratch memory that many modules share to build a text or to stage a block. Nobody may keep a pointer into it, and a
// function that calls others must expect to find it changed.

const int SHARED_TEXT_LENGTH = 512; // characters, the terminator included
extern char gString[SHARED_TEXT_LENGTH];
extern wchar gUString[SHARED_TEXT_LENGTH];
extern wchar gUString2[SHARED_TEXT_LENGTH];

// Collision models and whole text files pass through here, one at a time.
const int WORK_BUFF_SIZE = 55000;
alignas(16) extern uint8_t work_buff[WORK_BUFF_SIZE];
