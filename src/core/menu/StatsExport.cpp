// The statistics as a text file in the player's folder.

#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "core/menu/MenuLayout.h"
#include "core/player/Stats.h"
#include "text/Text.h"

#include <cstring>
#include <ctime>
#include <string>

bool ExportStats() {
    std::string rule;
    while(rule.size() < 69)
        rule += "-=";
    rule.resize(69);
    rule += "-";
    const auto get = [](const char *key) { return std::string(UnicodeToAscii(TheText.Get(key))); };
    const time_t now = time(nullptr);
    char date[16] = "";
    strftime(date, sizeof(date), "%m/%d/%y", localtime(&now));
    const char *mission = CStats::LastMissionPassedName[0] ? CStats::LastMissionPassedName : "ITBEG";

    std::string text = rule + "\n\t\t\tQOR YARB CITY " + get("FEH_STA") + "\n" + rule + "\n\n\n";
    text += get("FES_CMI") + ": " + get(mission) + "\n" + get("FES_DAT") + ": " + date + "\n\n\n";
    text += get("CRIMRA") + "  ";
    text += UnicodeToAscii(CStats::FindCriminalRatingString());
    text += " (" + std::to_string(CStats::FindCriminalRatingNumber()) + ")\n";
    std::string dashes;
    for(int i = 0; i < 35; i++)
        dashes += "- ";
    const int count = CStats::ConstructStatLine(99999);
    for(int i = 0; i < count; i++) {
        CStats::ConstructStatLine(i);
        if(gUString[0])
            text += dashes + "\n" + UnicodeToAscii(gUString) + "\n";
        text += std::string(UnicodeToAscii(gUString2)) + "\n\n";
    }
    text += rule + "\n";

    CFileMgr::SetDirMyDocuments();
    const int file = CFileMgr::OpenFileForWriting("stats.txt");
    CFileMgr::SetDir("");
    if(!file)
        return false;
    const int size = static_cast<int>(text.size());
    const bool isWritten = CFileMgr::Write(file, text.data(), size) == size;
    CFileMgr::CloseFile(file);
    return isWritten;
}
