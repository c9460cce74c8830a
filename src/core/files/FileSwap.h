#pragma once

#include <cstddef>

// Writes a whole file beside the old one and then puts it in its place. A crash, a full disk or a lost right at any
// moment leaves either the old file or the new one, never a part; false says that it is the old one.
bool ReplaceFile(const char *name, const void *data, size_t size);

// The same, for who tells the player why.
enum eFileSwap { FILESWAP_DONE, FILESWAP_NOT_CREATED, FILESWAP_NOT_WRITTEN, FILESWAP_NOT_CLOSED };
eFileSwap SwapFile(const char *name, const void *data, size_t size);

eFileSwap TrySwap(const char *name, size_t size); // whether it would succeed now; changes nothing
void RemoveUnfinishedFiles(const char *folder);   // of programs that ended while they wrote
