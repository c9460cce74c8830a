#pragma once

#include <cstddef>
#include <cstdint>

// Reads sectors of the archives while the game goes on. A read is started on one of the channels; a second thread
// serves them in the order of their starts. All calls are the main thread's. The buffer belongs to the reader until the
// status says otherwise, also after an error.

const int CDSTREAM_SECTOR_SIZE = 2048; // bytes; files in an archive begin and end with one
const int MAX_CDIMAGES = 8;
const int MAX_CDCHANNELS = 5;

enum eStreamStatus : int32_t {
    STREAM_NONE = 0,      // done, or nothing to do
    STREAM_WAITING = 250, // for its turn
    STREAM_ERROR = 254,
    STREAM_READING = 255
};

bool CdStreamInit(int numChannels); // false, after a message, when there is no way to read
void CdStreamShutdown();            // gives up what is not read yet

// Archives are numbered as they are added; the main archive comes first.
bool CdStreamAddImage(const char *path);
const char *CdStreamGetImageName(int image); // null for none
int CdStreamGetNumImages();
void CdStreamRemoveImages();
uint32_t CdStreamGetImageSize(int image); // in sectors; the last one may be cut short
uint64_t GetQOR3ImgSize();                // of the main archive, in bytes

// A position is a sector with the archive's number in the upper eight bits. A channel has one read: a new one takes the
// place of the old, unless it asks for what is on its way. False when nothing can be read there.
bool CdStreamRead(int channel, void *buffer, uint32_t position, uint32_t numSectors);
int32_t CdStreamGetStatus(int channel); // tells an error once
int32_t CdStreamSync(int channel);      // waits; the status stays for CdStreamGetStatus()
uint32_t CdStreamGetLastPosn();         // behind the last read that was asked for

// Set before CdStreamSync(): it ends the read instead of waiting for it, and answers STREAM_NONE.
extern bool flushStream[MAX_CDCHANNELS];
