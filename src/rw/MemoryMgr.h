#pragma once

#include "fakerw/RwTypes.h"

// The memory functions that the game gives to the engine, and blocks with an alignment of one's choice.

extern RwMemoryFunctions memFuncs; // for RwEngineInit()
extern uintptr_t pMemoryTop;       // highest end of a block that was ever handed out

void InitMemoryMgr();
void *MemoryMgrMalloc(size_t size);
void *MemoryMgrRealloc(void *block, size_t size);
void *MemoryMgrCalloc(size_t count, size_t size);
void MemoryMgrFree(void *block);

void *RwMallocAlign(size_t size, size_t align); // align: a power of two
void RwFreeAlign(void *mem);
