#include "core/debug/Debug.h"
#include "fakerw/Rw.h"
#include "skel/PsGlobal.h"

#include <algorithm>
#include <condition_variable>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <mutex>
#include <queue>
#include <string>
#include <thread>
#include <vector>

// DUNX_SCREENSHOT_EVERY: so many seconds apart, the picture on the screen becomes a file in DUNX_SCREENSHOT_DIR. The
// frame only pays for a copy of its pixels; one thread encodes and writes.

namespace {

const size_t MAX_FILES = 300; // of ours in the folder; the oldest go

struct Job {
    std::vector<uint8_t> pixels; // 3 bytes each
    int width, height;
    std::string path;
    uint64_t serial;
};

// 000042-140509.png. Eight digits in front would be a date: other programs name their pictures so.
bool isOurName(const std::string &name) {
    const size_t dash = name.find('-');
    if((dash != 6 && dash != 7) || name.size() != dash + 11 || name.substr(dash + 7) != ".png")
        return false;
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    return std::all_of(name.begin(), name.begin() + dash, isDigit) &&
           std::all_of(name.begin() + dash + 1, name.end() - 4, isDigit);
}

void removeOldFiles(const std::filesystem::path &folder) {
    std::vector<std::filesystem::path> files;
    std::error_code error;
    for(const auto &entry : std::filesystem::directory_iterator(folder, error))
        if(isOurName(entry.path().filename()))
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for(size_t i = 0; i + MAX_FILES < files.size(); i++)
        std::filesystem::remove(files[i], error);
}

class Writer {
public:
    ~Writer() { finish(); }

    void finish() {
        if(!m_thread.joinable())
            return;
        {
            std::lock_guard lock(m_mutex);
            m_isClosing = true;
        }
        m_wake.notify_one();
        m_thread.join();
    }

    void add(Job job) {
        if(!m_thread.joinable())
            m_thread = std::thread([this] { run(); });
        {
            std::lock_guard lock(m_mutex);
            m_jobs.push(std::move(job));
        }
        m_wake.notify_one();
    }

private:
    void run() {
        std::unique_lock lock(m_mutex);
        for(;;) {
            m_wake.wait(lock, [this] { return m_isClosing || !m_jobs.empty(); });
            if(m_jobs.empty())
                return;
            Job job = std::move(m_jobs.front());
            m_jobs.pop();
            lock.unlock();
            write(job);
            lock.lock();
        }
    }

    static void write(Job &job) {
        RwImage image = {}; // on the stack: the engine's counters belong to the main thread
        image.width = job.width;
        image.height = job.height;
        image.depth = 24;
        image.bpp = 3;
        image.stride = job.width * 3;
        image.pixels = job.pixels.data();
        rw::writePNG(&image, job.path.c_str());
        if(job.serial > MAX_FILES)
            removeOldFiles(std::filesystem::path(job.path).parent_path());
    }

    std::thread m_thread;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::queue<Job> m_jobs;
    bool m_isClosing = false;
};

double interval = -1.0; // seconds; negative: not read yet
std::string folder;
Writer writer;

void readSettings() {
    const char *every = getenv("DUNX_SCREENSHOT_EVERY"), *where = getenv("DUNX_SCREENSHOT_DIR");
    interval = every ? std::max(atof(every), 0.0) : 0.0;
    if(interval == 0.0)
        return;
    folder = where ? where : "/tmp/dunx-screens";
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    kx7_debug("[DBG]: periodic screenshots every %.2fs into %s\n", interval, folder.c_str());
}

} // namespace

void psFinishScreenshots() { writer.finish(); }

void psPeriodicScreenshot() {
    static double lastRequest;
    static bool isPending;
    static uint64_t serial;

    if(interval < 0.0)
        readSettings();
    if(interval == 0.0)
        return;
    if(!isPending) {
        const double now = platform::time();
        if(serial == 0 || now - lastRequest >= interval) {
            lastRequest = now;
            isPending = true;
            rw::mtl::mfxRequestOutputCapture();
        }
        return;
    }
    int32_t width, height;
    const uint8_t *pixels = rw::mtl::mfxOutputCapture(&width, &height);
    if(!pixels)
        return;
    isPending = false;
    serial++;
    const time_t now = time(nullptr);
    tm local;
    localtime_r(&now, &local);
    char name[64];
    snprintf(name, sizeof(name), "/%06lu-%02d%02d%02d.png", static_cast<unsigned long>(serial), local.tm_hour,
             local.tm_min, local.tm_sec);
    writer.add({ { pixels, pixels + size_t(width) * height * 3 }, width, height, folder + name, serial });
}
