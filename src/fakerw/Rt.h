#pragma once

// The engine as the game calls it: image files and the debug font.

#include "fakerw/RwTypes.h"

// The letter case of the path need not be that of the file.
RwImage *RtBMPImageRead(const char *path);
RwImage *RtBMPImageWrite(RwImage *image, const char *path);
RwImage *RtPNGImageRead(const char *path);
RwImage *RtPNGImageWrite(RwImage *image, const char *path);

RwBool RtCharsetOpen();
void RtCharsetClose();
RtCharset *RtCharsetCreate(const RwRGBA *foreground, const RwRGBA *background);
RwBool RtCharsetDestroy(RtCharset *charset);
RtCharset *RtCharsetSetColors(RtCharset *charset, const RwRGBA *foreground, const RwRGBA *background);
RtCharset *RtCharsetPrint(RtCharset *charset, const char *text, int32_t x, int32_t y);
RtCharset *RtCharsetPrintBuffered(RtCharset *charset, const char *text, int32_t x, int32_t y, bool hideSpaces);
void RtCharsetBufferFlush();
RtCharset *RtCharsetGetDesc(RtCharset *charset, RtCharsetDesc *desc);
