#include "core/files/DataFile.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/files/TextWalk.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <map>
#include <set>
#include <string_view>

CDataFile *CDataFile::ms_current;
int CDataFile::ms_numBadLines, CDataFile::ms_numTold;

CDataFile::CDataFile(const char *path, const char *mode, const char *const *keywords, const char *reader)
    : m_fd(CFileMgr::OpenFile(path, mode)), m_path(path), m_keywords(keywords), m_outer(ms_current) {
    kx7_check(m_fd > 0, "fd > 0", "src/core/FileLoader", __LINE__, reader);
    ms_current = this;
}

CDataFile::~CDataFile() {
    if(m_fd > 0)
        CFileMgr::CloseFile(m_fd);
    ms_current = m_outer;
}

// The line goes on in the file.
static bool IsCut(const char (&text)[CDataFile::LINE_SIZE]) {
    const size_t length = strlen(text);
    return length == sizeof(text) - 1 && text[length - 1] != '\n';
}

const char *CDataFile::LoadLine(int fd, char (&buffer)[LINE_SIZE]) {
    if(!CFileMgr::ReadLine(fd, buffer, sizeof(buffer)))
        return nullptr;
    char rest[LINE_SIZE]; // must not pass for a line of its own
    for(bool isCut = IsCut(buffer); isCut && CFileMgr::ReadLine(fd, rest, sizeof(rest));)
        isCut = IsCut(rest);
    const char MARK[] = "\xEF\xBB\xBF"; // some editors begin a text with it
    const size_t markLength = strncmp(buffer, MARK, strlen(MARK)) == 0 ? strlen(MARK) : 0;
    char *line = CleanDataLine(buffer + markLength);
    for(size_t length = strlen(line); length > 0 && line[length - 1] == ' '; length--)
        line[length - 1] = '\0'; // names of files reach to the end of the line
    return line;
}

const char *CDataFile::NextRecord() {
    while(const char *line = LoadLine(m_fd, m_text)) {
        m_line++;
        if(!*line || *line == '#')
            continue;
        if(m_section >= 0) {
            if(strncmp(line, "end", 3) != 0)
                return line;
            m_section = -1;
            continue;
        }
        for(int i = 0; m_keywords[i]; i++)
            if(strncmp(line, m_keywords[i], 4) == 0) {
                m_section = i;
                m_numSections++;
            }
    }
    return nullptr;
}

// Whoever makes data reads it in the terminal at once; the log has all of it.
void CDataFile::Tell(bool isForUser, const char *text) {
    char place[LINE_SIZE] = "";
    if(ms_current)
        snprintf(place, sizeof(place), "%s, line %d: ", ms_current->m_path, ms_current->m_line);
    if(isForUser)
        kx7_tell("%s%s", place, text);
    else
        kx7_debug("[DBG]: %s%s\n", place, text);
    ms_numTold += isForUser;
    ms_numBadLines++;
}

void CDataFile::BadLine(const char *format, ...) {
    const int MOST = 5; // a program that writes data makes its mistake in every line
    static std::map<std::string_view, int> numTold;
    char text[256];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    Tell(numTold[format]++ < MOST, text);
}

void CDataFile::CheckEnd(const char *rest) {
    rest += strspn(rest, " ");
    if(*rest && strchr("-.0123456789", *rest))
        BadLine("too many numbers: decimals are written with a point, not with a comma");
}

void CDataFile::NoRoom(int limit, const char *what) {
    static std::set<std::string_view> known;
    char text[256];
    snprintf(text, sizeof(text), "there is room for %d %s: the others are left out", limit, what);
    Tell(known.insert(what).second, text);
}

void CDataFile::TellOfOthers() {
    if(ms_numBadLines > ms_numTold)
        kx7_tell("More messages of this kind in Pelto.log: %d", ms_numBadLines - ms_numTold);
    ms_numTold = ms_numBadLines;
}

CUnknownNames::~CUnknownNames() {
    if(m_names.empty())
        return;
    const size_t MOST = 5;
    std::string list = m_names[0];
    for(size_t i = 1; i < std::min(m_names.size(), MOST); i++)
        list += ", " + m_names[i];
    CDataFile::BadLine("%s: no %s are called %s%s", m_table, m_kind, list.c_str(), m_names.size() > MOST ? " ..." : "");
}

void CUnknownNames::Add(const char *name) {
    kx7_debug("[DBG]: %s: no %s are called %s\n", m_table, m_kind, name);
    if(std::ranges::find(m_names, name) == m_names.end())
        m_names.emplace_back(name);
}
