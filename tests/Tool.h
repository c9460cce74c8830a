#pragma once

#include <cstdio>
#include <filesystem>
#include <string>

#include <sys/wait.h>

// What a tool of this build prints: RunTool("peek a.ini"). A result other than 0 stands behind it as "[1]".
inline std::string RunTool(const std::string &command) {
    const std::filesystem::path bin = std::filesystem::canonical("/proc/self/exe").parent_path();
    std::string output;
    FILE *pipe = popen((bin / command).c_str(), "r");
    for(int c = getc(pipe); c != EOF; c = getc(pipe))
        output += static_cast<char>(c);
    const int status = pclose(pipe);
    return status == 0 ? output : output + "[" + std::to_string(WEXITSTATUS(status)) + "]";
}
