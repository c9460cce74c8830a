#include "core/files/DataFile.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

CDataFile *CDataFile::ms_current;
int CDataFile::ms_numBadLines;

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

const char *CDataFile::NextRecord() {
    while(const char *line = CFileLoader::LoadLine(m_fd, m_text)) {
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

void CDataFile::BadLine(const char *format, ...) {
    char text[256];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    const char *const path = ms_current ? ms_current->m_path : "?";
    const int line = ms_current ? ms_current->m_line : 0;
    const int NUM_TOLD = 20; // whoever makes data sees the first ones at once; all of them are in the messages
    if(ms_numBadLines < NUM_TOLD)
        kx7_tell("%s, line %d: %s", path, line, text);
    else
        kx7_debug("[DBG]: %s, line %d: %s\n", path, line, text);
    ms_numBadLines++;
}
