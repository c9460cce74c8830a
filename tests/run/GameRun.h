#pragma once

#include "TempFolder.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The whole program, played without a person in a bundle, a home and a data folder of its own: runs side by side never
// meet.
//     GameRun run("wait 500\n shot quay\n quit\n");
//     EXPECT_EQ(run.Play(), 0);
//     EXPECT_EQ(run.Record("quay", "assertions"), "0");
class GameRun {
public:
    struct Pixel {
        int r, g, b;
        int Sum() const { return r + g + b; }
    };
    struct Picture {
        unsigned width = 0, height = 0;
        std::vector<uint8_t> pixels;

        Pixel At(float x, float y) const; // 0 to 1, from the top left corner
        Pixel Mean(float left, float top, float right, float bottom) const;
        int NumColours() const; // roughly: colours that differ by a sixteenth
    };

    explicit GameRun(const std::string &script);

    void SetEnvironment(const std::string &name, const std::string &value) { m_environment[name] = value; }
    void SetArgument(const std::string &argument) { m_argument = argument; }
    void SetLimit(int seconds) { m_longestRun = seconds; } // a hanging game is a failure, not a hanging test
    void SetWindow(int width, int height,                  // a small one is played faster
                   const std::string &settings = "");      // more of Pelto.ini
    void RemoveData(const std::string &name);              // from this run's data folder
    void SetData(const std::string &name, const std::vector<uint8_t> &bytes);

    // Its exit status, or minus the signal that ended it. It ends by itself, or is asked to some time after it began to
    // load a game.
    int Play(int secondsUntilTerm = 0);
    std::string Output() const;                                                     // all that it printed
    std::string Record(const std::string &picture, const std::string &field) const; // "" when there is none
    Picture Look(const std::string &picture) const;

    const std::filesystem::path &Folder() const { return m_folder.Path(); }

private:
    TempFolder m_folder;
    std::map<std::string, std::string> m_environment;
    std::string m_argument; // of the program
    int m_longestRun = 240; // seconds: other games run beside it
};
