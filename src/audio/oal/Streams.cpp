#include "audio/oal/Streams.h"

#include "audio/oal/Sources.h"
#include "audio/oal/StreamDecoder.h"

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <mutex>
#include <string>
#include <thread>

#include <AL/al.h>
#include <AL/alext.h>

cStreams Streams;

static const float LOUDEST = 2.0f;    // quiet files of the user may be raised
static const int NUM_BLOCKS = 3;      // that the thread is ahead, and that lie in the output
static const size_t BLOCK = 2 * 8192; // numbers: 0.17 s at the highest rate

namespace {
struct Block {
    int16_t samples[BLOCK];
    size_t size; // numbers
};

// What both threads see. Only the game raises `request`, only the reader `answer`; while they differ the blocks belong
// to a file that nobody wants any more.
struct Feed {
    std::string path;
    uint32_t start = 0;
    bool isLoop = false;
    uint32_t request = 0, answer = 0;
    uint32_t length = 0, rate = 0, numChannels = 0;
    bool isAtEnd = true;
    Block blocks[NUM_BLOCKS];
    int first = 0, count = 0;
};

struct Queue {
    ALuint source = 0;
    ALuint buffers[NUM_BLOCKS] = {};
    ALuint free[NUM_BLOCKS] = {}; // those of them that are not in the queue
    int numFree = 0;
};

struct Player { // the game's own
    Queue queue;
    Queue ending; // of the file before: what is cut off clicks, so it ends unheard
    float volume = 1.0f;
    uint32_t silentFor = 0; // ms; before it pauses
    uint32_t start = 0;     // ms
    uint64_t played = 0;    // moments, in buffers that left the queue
    uint32_t rate = 1;
    bool wantsToPlay = false, isPaused = false;
};
} // namespace

static Feed feeds[NUM_STREAMS];
static Player players[NUM_STREAMS];
static std::mutex feedMutex;
static std::condition_variable feedWork, feedDone;
static bool isReaderEnding, isReaderIdle;
static bool isWaitedFor, isOutputOpen;
static bool (*spareWork)();

// A program that ends in the middle ends it too.
static struct Reader : std::thread {
    using std::thread::operator=;
    ~Reader() { End(); }
    void End() {
        if(!joinable())
            return;
        {
            const std::lock_guard<std::mutex> lock(feedMutex);
            isReaderEnding = true;
            feedWork.notify_one();
        }
        join();
    }
} reader;

// ---------------------------------------------------------------- the reading thread

// Does one piece of work; false when there was none. Files are touched without the lock.
static bool FeedOne(Feed &feed, cStreamDecoder &decoder, std::unique_lock<std::mutex> &lock) {
    if(feed.request != feed.answer) {
        const uint32_t request = feed.request, start = feed.start;
        const std::string path = feed.path;
        lock.unlock();
        const bool isOpen = !path.empty() && decoder.Open(path.c_str());
        if(isOpen)
            decoder.Seek(start);
        else
            decoder.Close();
        lock.lock();
        feed.answer = request;
        feed.length = isOpen ? decoder.GetLength() : 0;
        feed.rate = decoder.GetRate();
        feed.numChannels = decoder.GetNumChannels();
        feed.isAtEnd = !isOpen;
        feed.count = 0;
        return true;
    }
    if(feed.isAtEnd || feed.count == NUM_BLOCKS)
        return false;
    static Block block; // one thread
    const bool isLoop = feed.isLoop;
    lock.unlock();
    block.size = 0;
    bool isAtEnd = false;
    bool hasTurnedBack = false;
    while(block.size < BLOCK && !isAtEnd) {
        const size_t got = decoder.Read(block.samples + block.size, BLOCK - block.size);
        block.size += got;
        isAtEnd = got == 0 && (!isLoop || hasTurnedBack);
        hasTurnedBack = got == 0;
        if(got == 0 && isLoop)
            decoder.Seek(0);
    }
    lock.lock();
    if(feed.request != feed.answer)
        return true;
    feed.isAtEnd = isAtEnd;
    if(block.size > 0) {
        Block &next = feed.blocks[(feed.first + feed.count++) % NUM_BLOCKS];
        next.size = block.size;
        memcpy(next.samples, block.samples, block.size * sizeof(int16_t));
    }
    return true;
}

static void RunReader() {
    cStreamDecoder decoders[NUM_STREAMS];
    std::unique_lock<std::mutex> lock(feedMutex);
    while(!isReaderEnding) {
        bool hasWorked = false;
        for(int i = 0; i < NUM_STREAMS && !isReaderEnding; i++)
            hasWorked |= FeedOne(feeds[i], decoders[i], lock);
        if(hasWorked)
            continue;
        if(spareWork && !isReaderEnding) {
            lock.unlock();
            const bool isMoreLeft = spareWork();
            lock.lock();
            if(!isMoreLeft)
                spareWork = nullptr;
            continue;
        }
        isReaderIdle = true;
        feedDone.notify_all();
        feedWork.wait(lock, [] { return !isReaderIdle || isReaderEnding; });
    }
}

// With the lock held.
static void WakeReader(std::unique_lock<std::mutex> &lock) {
    const bool hasWork = std::any_of(feeds, feeds + NUM_STREAMS, [](const Feed &feed) {
        return feed.request != feed.answer || (!feed.isAtEnd && feed.count < NUM_BLOCKS);
    });
    if(!hasWork)
        return;
    isReaderIdle = false;
    feedWork.notify_one();
    if(isWaitedFor && reader.joinable())
        feedDone.wait(lock, [] { return isReaderIdle; });
}

// ---------------------------------------------------------------- the game's side

static bool IsPlaying(const Queue &queue) {
    ALint state;
    alGetSourcei(queue.source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

static void EmptyQueue(Player &player) {
    player.wantsToPlay = player.isPaused = false;
    if(!isOutputOpen)
        return;
    if(IsPlaying(player.queue)) {
        alSourcef(player.queue.source, AL_GAIN, 0.0f);
        std::swap(player.queue, player.ending);
    }
    Queue &queue = player.queue;
    alSourceStop(queue.source);
    alSourcei(queue.source, AL_BUFFER, 0);
    std::copy(queue.buffers, queue.buffers + NUM_BLOCKS, queue.free);
    queue.numFree = NUM_BLOCKS;
    player.played = 0;
}

void cStreams::Initialise(bool waitsForThread, bool (*work)()) {
    isWaitedFor = waitsForThread;
    spareWork = work;
    while(isWaitedFor && spareWork && spareWork()) {
    }
    isOutputOpen = true;
    const bool canGoStraight = alIsExtensionPresent("AL_SOFT_direct_channels");
    for(Player &player : players) {
        for(Queue *queue : { &player.queue, &player.ending }) {
            MakeSources(1, &queue->source);
            alSourcef(queue->source, AL_MAX_GAIN, LOUDEST);
            if(canGoStraight) // headphones get music as it is, not as from two small loudspeakers
                alSourcei(queue->source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
            alGenBuffers(NUM_BLOCKS, queue->buffers);
        }
        EmptyQueue(player);
    }
    isReaderEnding = isReaderIdle = false;
    reader = std::thread(RunReader);
}

void cStreams::Terminate() {
    if(!isOutputOpen)
        return;
    reader.End();
    for(int i = 0; i < NUM_STREAMS; i++) {
        Close(i);
        for(Queue *queue : { &players[i].queue, &players[i].ending }) {
            alDeleteSources(1, &queue->source);
            alDeleteBuffers(NUM_BLOCKS, queue->buffers);
        }
        players[i] = {};
    }
    isOutputOpen = false;
}

void cStreams::Open(int stream, const char *path, uint32_t startMs, bool isLoop) {
    EmptyQueue(players[stream]);
    players[stream].start = startMs;
    std::unique_lock<std::mutex> lock(feedMutex);
    Feed &feed = feeds[stream];
    feed.path = path;
    feed.start = startMs;
    feed.isLoop = isLoop;
    feed.request++;
    WakeReader(lock);
}

void cStreams::Close(int stream) {
    EmptyQueue(players[stream]);
    const std::lock_guard<std::mutex> lock(feedMutex);
    Feed &feed = feeds[stream];
    feed.path.clear();
    feed.request++;
    if(!reader.joinable()) {
        feed.answer = feed.request;
        feed.length = 0;
        feed.count = 0;
        feed.isAtEnd = true;
    }
}

bool cStreams::IsLoaded(int stream, uint32_t &lengthMs) const {
    const std::lock_guard<std::mutex> lock(feedMutex);
    const Feed &feed = feeds[stream];
    lengthMs = feed.length;
    return feed.request == feed.answer || !reader.joinable();
}

bool cStreams::IsAtEnd(int stream) const {
    const std::lock_guard<std::mutex> lock(feedMutex);
    const Feed &feed = feeds[stream];
    return feed.request == feed.answer && feed.isAtEnd && feed.count == 0 &&
           players[stream].queue.numFree == NUM_BLOCKS;
}

uint32_t cStreams::GetPosition(int stream) const {
    const Player &player = players[stream];
    ALint offset = 0;
    if(isOutputOpen)
        alGetSourcei(player.queue.source, AL_SAMPLE_OFFSET, &offset);
    return player.start +
           static_cast<uint32_t>((player.played + static_cast<uint64_t>(offset)) * 1000 / std::max(player.rate, 1u));
}

void cStreams::Play(int stream) { players[stream].wantsToPlay = true; }
void cStreams::Pause(int stream, bool isPaused) { players[stream].isPaused = isPaused; }

void cStreams::SetVolume(int stream, float gain) { players[stream].volume = std::clamp(gain, 0.0f, LOUDEST); }

void cStreams::SetPlace(int stream, const CVector &position) {
    if(!isOutputOpen)
        return;
    alSource3f(players[stream].queue.source, AL_POSITION, position.x, position.y, position.z);
}

// Hands the output what the thread has read.
static void Fill(Player &player, Feed &feed) {
    Queue &queue = player.queue;
    ALint numDone = 0;
    for(alGetSourcei(queue.source, AL_BUFFERS_PROCESSED, &numDone); numDone > 0; numDone--) {
        ALuint &buffer = queue.free[queue.numFree++];
        ALint size = 0, numChannels = 1;
        alSourceUnqueueBuffers(queue.source, 1, &buffer);
        alGetBufferi(buffer, AL_SIZE, &size);
        alGetBufferi(buffer, AL_CHANNELS, &numChannels);
        player.played += static_cast<uint64_t>(size) / sizeof(int16_t) / static_cast<uint64_t>(numChannels);
    }
    if(feed.request != feed.answer)
        return;
    player.rate = feed.rate;
    for(; feed.count > 0 && queue.numFree > 0; feed.count--) {
        const ALuint buffer = queue.free[--queue.numFree];
        const Block &block = feed.blocks[feed.first];
        alBufferData(buffer, feed.numChannels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, block.samples,
                     static_cast<ALsizei>(block.size * sizeof(int16_t)), static_cast<ALsizei>(feed.rate));
        alSourceQueueBuffers(queue.source, 1, &buffer);
        feed.first = (feed.first + 1) % NUM_BLOCKS;
    }
}

static void PauseSoftly(Player &player, uint32_t passed) {
    const uint32_t FADE_TIME = 30; // ms; the library works in steps of some 20
    if(!IsPlaying(player.queue))
        return;
    alSourcef(player.queue.source, AL_GAIN, 0.0f);
    if(player.silentFor >= FADE_TIME)
        alSourcePause(player.queue.source);
    player.silentFor += passed;
}

void cStreams::Service(uint32_t passed) {
    if(!isOutputOpen)
        return;
    std::unique_lock<std::mutex> lock(feedMutex);
    for(int i = 0; i < NUM_STREAMS; i++) {
        Player &player = players[i];
        if(!player.wantsToPlay)
            continue;
        if(player.isPaused) {
            PauseSoftly(player, passed);
            continue;
        }
        player.silentFor = 0;
        Fill(player, feeds[i]);
        const bool isBeginning = player.start == 0 && player.played == 0; // elsewhere it would begin with a click
        const bool begins = !IsPlaying(player.queue) && player.queue.numFree < NUM_BLOCKS;
        alSourcef(player.queue.source, AL_GAIN, begins && !isBeginning ? 0.0f : player.volume);
        if(begins)
            alSourcePlay(player.queue.source);
    }
    WakeReader(lock);
}
