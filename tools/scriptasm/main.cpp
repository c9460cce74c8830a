/*
 * Runs one of three commands, chosen by the first argument and the exact or least number of
 * arguments. Reading, assembling and writing all append to one error string, which Finish prints
 * and turns into exit code 0 or 1. A call that fits no command gets the usage text and 2.
 */
#include "ScriptText.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>

static const char *usage = "scriptasm build OUT.scm TEXT...   makes a mission script from one or more texts\n"
                           "scriptasm show SCRIPT.scm         prints the text of a mission script\n"
                           "scriptasm commands                lists every command with its operands\n";

static std::string ReadFile(const char *name, std::string &errors) {
    std::ifstream file(name, std::ios::binary);
    if(!file)
        errors += std::string(name) + ": cannot be read\n";
    // A file that did not open yields an empty text here, so only the error string tells it from
    // an empty file.
    return { std::istreambuf_iterator<char>(file), {} };
}

static int Finish(const std::string &errors) {
    fputs(errors.c_str(), stderr);
    return errors.empty() ? 0 : 1;
}

int main(int argc, char **argv) {
    std::string errors;
    if(argc >= 4 && strcmp(argv[1], "build") == 0) {
        std::vector<ScriptSource> sources;
        for(int i = 3; i < argc; i++)
            sources.push_back({ argv[i], ReadFile(argv[i], errors) });
        const std::filesystem::path folder = std::filesystem::path(argv[2]).parent_path();
        // The names come from the folder above the one that holds OUT: for data/main.scm that is
        // data/.., for a bare main.scm it is "..".
        const GameNames names = ReadGameNames(folder.empty() ? ".." : folder / "..");
        const std::vector<uint8_t> script = AssembleScript(sources, errors, &names);
        // Opening the output empties it, so a failed build must not get that far and leaves the
        // old script as it was.
        if(errors.empty()) {
            std::ofstream file(argv[2], std::ios::binary);
            file.write(reinterpret_cast<const char *>(script.data()), static_cast<std::streamsize>(script.size()));
            // Flushing brings out write errors while they can still be reported; the destructor
            // would swallow them.
            if(!file.flush())
                errors += std::string(argv[2]) + ": cannot be written\n";
        }
        return Finish(errors);
    }
    if(argc == 3 && strcmp(argv[1], "show") == 0) {
        const std::string file = ReadFile(argv[2], errors);
        fputs(DisassembleScript({ file.begin(), file.end() }, errors).c_str(), stdout);
        return Finish(errors);
    }
    if(argc == 2 && strcmp(argv[1], "commands") == 0) {
        fputs(ListScriptCommands().c_str(), stdout);
        return 0;
    }
    fputs(usage, stderr);
    return 2;
}
