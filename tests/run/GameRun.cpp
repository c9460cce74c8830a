#include "run/GameRun.h"

#include "TestData.h"

#include <lodepng.h>

#include <algorithm>
#include <csignal>
#include <set>
#include <sstream>

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

GameRun::GameRun(const std::string &script) {
    const fs::path bundle = m_folder.Path() / "Pelto.app/Contents";
    const fs::path program =
        fs::canonical("/proc/self/exe").parent_path().parent_path() / "Pelto.app/Contents/MacOS/Pelto";
    fs::create_directories(bundle / "MacOS");
    std::error_code error;
    fs::create_hard_link(program, bundle / "MacOS/Pelto", error);
    if(error)
        fs::copy_file(program, bundle / "MacOS/Pelto");

    // Folders of its own with links to the files: what the game writes stays here.
    const fs::path data = bundle / "Resources/GameData";
    fs::create_directories(data);
    for(const fs::directory_entry &entry : fs::recursive_directory_iterator(TestData())) {
        const fs::path here = data / fs::relative(entry.path(), TestData());
        if(entry.is_directory())
            fs::create_directory(here);
        else
            fs::create_symlink(entry.path(), here);
    }

    m_folder.Write("script.txt", script);
    m_environment = {
        { "HOME", (m_folder.Path() / "home").string() },
        { "DUNX_AUTOSHOT", "1" },
        { "DUNX_AUTOSHOT_DETERMINISTIC", "1" },
        { "DUNX_AUTOSHOT_BLIND", "1" },
        { "DUNX_AUTOSHOT_SETTLE", "5" },
        { "DUNX_AUTOSHOT_OUT", (m_folder.Path() / "pictures").string() },
        { "DUNX_INPUT_SCRIPT", (m_folder.Path() / "script.txt").string() },
    };
    fs::create_directory(m_folder.Path() / "home");
}

void GameRun::SetWindow(int width, int height, const std::string &settings) {
    m_folder.Write("home/Library/Application Support/Pelto/Pelto.ini", "[VideoMode]\nWidth=" + std::to_string(width) +
                                                                           "\nHeight=" + std::to_string(height) + "\n" +
                                                                           settings);
}

void GameRun::RemoveData(const std::string &name) {
    fs::remove_all(m_folder.Path() / "Pelto.app/Contents/Resources/GameData" / name);
}

void GameRun::SetData(const std::string &name, const std::vector<uint8_t> &bytes) {
    RemoveData(name); // it is a link to everybody's
    m_folder.Write("Pelto.app/Contents/Resources/GameData/" + name, std::string(bytes.begin(), bytes.end()));
}

int GameRun::Play(int secondsUntilTerm) {
    const pid_t child = fork();
    if(child == 0) {
        for(const auto &[name, value] : m_environment)
            setenv(name.c_str(), value.c_str(), 1);
        const int out = open((m_folder.Path() / "output.txt").c_str(), O_CREAT | O_WRONLY | O_TRUNC, 0644);
        dup2(out, 1);
        dup2(out, 2);
        const std::string program = m_folder.Path() / "Pelto.app/Contents/MacOS/Pelto";
        execl(program.c_str(), program.c_str(), m_argument.empty() ? nullptr : m_argument.c_str(), nullptr);
        _exit(127);
    }
    const int ticks = 100; // a second
    int status = 0, termTick = m_longestRun * ticks;
    bool isWaitingForGame = secondsUntilTerm > 0;
    for(int i = 0; i < termTick; i++) {
        if(waitpid(child, &status, WNOHANG) == child)
            return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
        usleep(1000000 / ticks);
        // A busy machine takes its time until there is a game to end.
        if(isWaitingForGame && i % 10 == 0 && Output().find("GS_INIT_PLAYING_GAME") != std::string::npos) {
            isWaitingForGame = false;
            termTick = i + secondsUntilTerm * ticks;
        }
    }
    kill(child, secondsUntilTerm ? SIGTERM : SIGKILL);
    waitpid(child, &status, 0);
    return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
}

std::string GameRun::Output() const { return m_folder.Read("output.txt"); }

std::string GameRun::Record(const std::string &picture, const std::string &field) const {
    std::istringstream record(m_folder.Read("pictures/" + picture + ".txt"));
    for(std::string line; std::getline(record, line);)
        if(line.rfind(field + ": ", 0) == 0)
            return line.substr(field.size() + 2);
    return "";
}

GameRun::Picture GameRun::Look(const std::string &picture) const {
    Picture result;
    lodepng::decode(result.pixels, result.width, result.height,
                    (m_folder.Path() / "pictures" / (picture + ".png")).string(), LCT_RGB);
    return result;
}

GameRun::Pixel GameRun::Picture::At(float x, float y) const { return Mean(x, y, x, y); }

GameRun::Pixel GameRun::Picture::Mean(float left, float top, float right, float bottom) const {
    long long sums[3] = {}, count = 0;
    const auto column = [this](float x) { return std::min(unsigned(x * width), width - 1); };
    const auto row = [this](float y) { return std::min(unsigned(y * height), height - 1); };
    for(unsigned y = row(top); width && y <= row(bottom); y++)
        for(unsigned x = column(left); x <= column(right); x++, count++)
            for(int i = 0; i < 3; i++)
                sums[i] += pixels[(size_t(y) * width + x) * 3 + i];
    count = std::max(count, 1LL);
    return { int(sums[0] / count), int(sums[1] / count), int(sums[2] / count) };
}

int GameRun::Picture::NumColours() const {
    std::set<int> colours;
    for(size_t i = 0; i + 2 < pixels.size(); i += 3)
        colours.insert(pixels[i] >> 4 << 8 | pixels[i + 1] >> 4 << 4 | pixels[i + 2] >> 4);
    return colours.size();
}
