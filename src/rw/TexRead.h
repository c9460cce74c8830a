#pragma once

#include "fakerw/RwTypes.h"

// Reads texture dictionaries for the device that draws. A texture that cannot be used keeps its place without pixels,
// or is left out when nothing is known of it; only a file whose chunks do not fit together fails.

// Mean time that one texture took while a game was being loaded, in milliseconds.
extern float texLoadTime;
extern int32_t texNumLoaded;

// Behind the TEXTURENATIVE header.
RwTexture *RwTextureQorStreamRead(RwStream *stream);
// Behind the TEXDICTIONARY header; null on failure.
RwTexDictionary *RwTexDictionaryQorStreamRead(RwStream *stream);

// The same in two frames of the game: the first half of the textures, then the others, from any stream over the same
// data. One dictionary at a time. A dictionary whose second half fails is gone.
RwTexDictionary *RwTexDictionaryQorStreamRead1(RwStream *stream);
RwTexDictionary *RwTexDictionaryQorStreamRead2(RwStream *stream, RwTexDictionary *dictionary);
