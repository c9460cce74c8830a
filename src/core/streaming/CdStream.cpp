#include "core/streaming/CdStream.h"

#include "core/debug/Debug.h"
#include "fakerw/Rw.h"
#include "skel/CrossPlatform.h"

#include <algorithm>
#include <cerrno>
#include <condition_variable>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <system_error>
#include <thread>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

const uint32_t SECTOR_MASK = 0xFFFFFF;
const size_t BYTES_AT_ONCE = 1 << 20; // the reader looks up this often whether the read is still wanted

struct CdReadInfo {
    int hFile = -1;
    uint32_t nSectorOffset = 0;
    uint32_t nSectorsToRead = 0; // 0: nothing to do, or cancelled
    void *pBuffer = nullptr;
    bool bReading = false; // the reader is at it
    int32_t nStatus = STREAM_NONE;
};

// Everything that both threads touch, behind one lock that is never held during a read.
struct CdReader {
    std::mutex lock;
    std::condition_variable requested;
    std::condition_variable done;
    CdReadInfo channels[MAX_CDCHANNELS];
    int queue[MAX_CDCHANNELS]; // channels in the order of their requests, each at most once
    int queueLength = 0;
    bool isEnding = false;
    std::thread thread;
};

struct CdImage {
    int hFile = -1;
    char *name = nullptr;
};

// On the heap, so that a program that ends early does not wait for the thread.
static CdReader *gReader;
static int gNumChannels;

static CdImage gImages[MAX_CDIMAGES];
static int gNumImages;
static uint32_t lastPosnRead;

bool flushStream[MAX_CDCHANNELS];

// ---------------------------------------------------------------- the reader's thread

static bool IsWanted(CdReader &reader, const CdReadInfo &channel) {
    std::lock_guard guard(reader.lock);
    return channel.nSectorsToRead != 0 && !reader.isEnding;
}

// An archive need not be filled up behind its last file; anything else that is missing is an error.
static int32_t ReadSectors(CdReader &reader, const CdReadInfo &channel, uint32_t numSectors) {
    uint8_t *buffer = static_cast<uint8_t *>(channel.pBuffer);
    const off_t start = static_cast<off_t>(channel.nSectorOffset) * CDSTREAM_SECTOR_SIZE;
    const size_t size = static_cast<size_t>(numSectors) * CDSTREAM_SECTOR_SIZE;
    size_t numRead = 0;
    while(numRead < size && IsWanted(reader, channel)) {
        const ssize_t length =
            pread(channel.hFile, buffer + numRead, std::min(size - numRead, BYTES_AT_ONCE), start + numRead);
        if(length > 0) {
            numRead += length;
        } else if(length == 0) {
            if(numRead == 0 || size - numRead >= CDSTREAM_SECTOR_SIZE)
                return STREAM_ERROR;
            memset(buffer + numRead, 0, size - numRead);
            numRead = size;
        } else if(errno != EINTR) {
            return STREAM_ERROR;
        }
    }
    return STREAM_NONE;
}

static void CdStreamThread(CdReader *reader) {
    std::unique_lock guard(reader->lock);
    for(;;) {
        reader->requested.wait(guard, [&] { return reader->isEnding || reader->queueLength > 0; });
        if(reader->isEnding)
            return;
        CdReadInfo &channel = reader->channels[reader->queue[0]];
        std::copy(reader->queue + 1, reader->queue + reader->queueLength, reader->queue);
        reader->queueLength--;
        channel.bReading = true;
        const uint32_t numSectors = channel.nSectorsToRead;

        guard.unlock();
        const int32_t status = ReadSectors(*reader, channel, numSectors);
        RwTexDictionaryUnpackAhead(channel.pBuffer, size_t(numSectors) * CDSTREAM_SECTOR_SIZE, CDSTREAM_SECTOR_SIZE);
        guard.lock();

        channel.nStatus = channel.nSectorsToRead != 0 ? status : STREAM_NONE;
        channel.nSectorsToRead = 0;
        channel.bReading = false;
        reader->done.notify_one();
    }
}

// ---------------------------------------------------------------- life cycle

// A file system on the network can hold a read up for long; the signal ends it. It must not end the program.
static void TakeInterruptions() {
    struct sigaction action;
    if(sigaction(SIGUSR1, nullptr, &action) != 0 || action.sa_handler != SIG_DFL)
        return;
    action = {};
    action.sa_handler = [](int) {};
    sigaction(SIGUSR1, &action, nullptr);
}

static bool CdStreamInitThread() {
    kx7_debug("[DBG]: Using one streaming thread for all channels\n");
    try {
        gReader->thread = std::thread(CdStreamThread, gReader);
    } catch(const std::system_error &) {
        kx7_debug("[DBG]: %s: failed to create sync thread\n", "cdvd_stream trace");
        kx7_assert("0", __FILE__, __LINE__, __func__);
        return false;
    }
    kx7_debug("[DBG]: Created cdstream thread\n");
    return true;
}

bool CdStreamInit(int numChannels) {
    char *path = casepath("models/qor3.img", false);
    struct statvfs fileSystem;
    const bool hasArchive = statvfs(path, &fileSystem) == 0;
    free(path);
    if(!hasArchive) {
        kx7_debug("[DBG]: %s: can't get filesystem info\n", "cdvd_stream trace");
        kx7_assert("0", __FILE__, __LINE__, __func__);
        return false;
    }
    if(!kx7_check(numChannels > 0, "gNumChannels != 0", __FILE__, __LINE__, __func__) ||
       !KX7_CHECK(numChannels <= MAX_CDCHANNELS) || !KX7_CHECK(!gReader))
        return false;
    TakeInterruptions();
    gNumImages = 0;
    gNumChannels = numChannels;
    gReader = new CdReader;
    kx7_debug("[DBG]: %s: read info %p\n", "cdvd_stream", static_cast<void *>(gReader->channels));
    if(CdStreamInitThread())
        return true;
    delete gReader;
    gReader = nullptr;
    return false;
}

void CdStreamShutdown() {
    if(!gReader)
        return;
    {
        std::lock_guard guard(gReader->lock);
        gReader->isEnding = true;
    }
    gReader->requested.notify_one();
    pthread_kill(gReader->thread.native_handle(), SIGUSR1);
    gReader->thread.join();
    delete gReader;
    gReader = nullptr;
}

// ---------------------------------------------------------------- archives

bool CdStreamAddImage(const char *path) {
    if(!KX7_CHECK(gNumImages < MAX_CDIMAGES))
        return false;
    int file = open(path, O_RDONLY | O_CLOEXEC);
    if(file < 0) {
        char *onDisk = casepath(path, false);
        file = open(onDisk, O_RDONLY | O_CLOEXEC);
        free(onDisk);
    }
    if(file < 0) {
        kx7_debug("[DBG]: the archive %s cannot be opened\n", path);
        kx7_assert("false", __FILE__, __LINE__, __func__);
        return false;
    }
    gImages[gNumImages++] = { file, strdup(path) };
    return true;
}

const char *CdStreamGetImageName(int image) { return image >= 0 && image < gNumImages ? gImages[image].name : nullptr; }

int CdStreamGetNumImages() { return gNumImages; }

void CdStreamRemoveImages() {
    if(gReader)
        for(int channel = 0; channel < gNumChannels; channel++) {
            flushStream[channel] = true;
            CdStreamSync(channel);
        }
    for(int i = 0; i < gNumImages; i++) {
        close(gImages[i].hFile);
        free(gImages[i].name);
        gImages[i] = {};
    }
    gNumImages = 0;
    lastPosnRead = 0;
}

static bool GetFileSize(int image, uint64_t &size) {
    struct stat info;
    const bool isKnown = fstat(gImages[image].hFile, &info) == 0;
    size = isKnown ? info.st_size : 0;
    return isKnown;
}

uint32_t CdStreamGetImageSize(int image) {
    if(image < 0 || image >= gNumImages)
        return 0;
    uint64_t size;
    GetFileSize(image, size);
    return static_cast<uint32_t>((size + CDSTREAM_SECTOR_SIZE - 1) / CDSTREAM_SECTOR_SIZE);
}

uint64_t GetQOR3ImgSize() {
    if(!kx7_check(gNumImages > 0, "gImgFiles[0] > 0", __FILE__, __LINE__, __func__))
        return 0;
    uint64_t size;
    if(!GetFileSize(0, size)) {
        kx7_debug("[DBG]: %s: can't get size of qor3.img\n", "cdvd_stream trace");
        kx7_assert("0", __FILE__, __LINE__, __func__);
    }
    return size;
}

// ---------------------------------------------------------------- reads

static CdReadInfo *GetChannel(int channel) {
    if(!kx7_check(channel >= 0 && channel < gNumChannels, "channel < gNumChannels", __FILE__, __LINE__, __func__) ||
       !gReader)
        return nullptr;
    return &gReader->channels[channel];
}

static void Cancel(std::unique_lock<std::mutex> &guard, int number) {
    CdReadInfo &channel = gReader->channels[number];
    int *end = std::remove(gReader->queue, gReader->queue + gReader->queueLength, number);
    gReader->queueLength = static_cast<int>(end - gReader->queue);
    channel.nSectorsToRead = 0;
    if(channel.bReading)
        pthread_kill(gReader->thread.native_handle(), SIGUSR1);
    gReader->done.wait(guard, [&] { return !channel.bReading; });
    channel.nStatus = STREAM_NONE;
}

bool CdStreamRead(int number, void *buffer, uint32_t position, uint32_t numSectors) {
    CdReadInfo *channel = GetChannel(number);
    const uint32_t image = position >> 24;
    if(!channel || !kx7_check(buffer, "buffer != nil", __FILE__, __LINE__, __func__) ||
       !kx7_check(image < MAX_CDIMAGES, "_GET_INDEX(offset) < MAX_CDIMAGES", __FILE__, __LINE__, __func__) ||
       !kx7_check(gImages[image].hFile >= 0, "hImage > 0", __FILE__, __LINE__, __func__) || !KX7_CHECK(numSectors > 0))
        return false;
    const int file = gImages[image].hFile;
    const uint32_t sector = position & SECTOR_MASK;
    lastPosnRead = position + numSectors;

    std::unique_lock guard(gReader->lock);
    if(channel->nSectorsToRead != 0 || channel->bReading) {
        const bool isOnItsWay = channel->hFile == file && channel->nSectorOffset == sector &&
                                channel->nSectorsToRead >= numSectors && channel->pBuffer == buffer;
        if(isOnItsWay)
            return true;
        Cancel(guard, number);
    }
    *channel = { file, sector, numSectors, buffer };
    gReader->queue[gReader->queueLength++] = number;
    gReader->requested.notify_one();
    return true;
}

int32_t CdStreamGetStatus(int number) {
    CdReadInfo *channel = GetChannel(number);
    if(!channel)
        return STREAM_NONE;
    std::lock_guard guard(gReader->lock);
    if(channel->bReading)
        return STREAM_READING;
    if(channel->nSectorsToRead != 0)
        return STREAM_WAITING;
    const int32_t status = channel->nStatus;
    channel->nStatus = STREAM_NONE;
    return status;
}

int32_t CdStreamSync(int number) {
    CdReadInfo *channel = GetChannel(number);
    if(!channel)
        return STREAM_NONE;
    std::unique_lock guard(gReader->lock);
    if(flushStream[number]) {
        flushStream[number] = false;
        Cancel(guard, number);
    }
    gReader->done.wait(guard, [&] { return channel->nSectorsToRead == 0 && !channel->bReading; });
    return channel->nStatus;
}

uint32_t CdStreamGetLastPosn() { return lastPosnRead; }
