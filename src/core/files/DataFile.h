#pragma once

#include <string>
#include <vector>

// A definition or placement file: records, one a line, in sections that a keyword opens and "end" closes. What stands
// outside of the sections, empty lines and comments ("#") are passed over.
//
// While it is open, BadLine() names the file and the line read last. One may be opened while another is read.
class CDataFile {
public:
    static const int LINE_SIZE = 256;
    // The next line of a text file, with commas as blanks, from its first letter on; null at the end.
    static const char *LoadLine(int fd, char (&buffer)[LINE_SIZE]);

    // A missing file is reported, in the name of who reads it, and has no lines. The keywords are static and end with
    // null.
    CDataFile(const char *path, const char *mode, const char *const *keywords,
              const char *reader = __builtin_FUNCTION());
    ~CDataFile();
    CDataFile(const CDataFile &) = delete;

    const char *NextRecord();                            // without commas and leading blanks; null at the end
    int GetSection() const { return m_section; }         // of that record, by the order of the keywords
    int GetNumSections() const { return m_numSections; } // opened so far

    // Something is wrong with a record, which is left out. The terminal hears the first of each format.
    static void BadLine(const char *format, ...) __attribute__((format(printf, 1, 2)));
    // What follows the last number of a record: commas part words, so decimals that are written with one make too many.
    static void CheckEnd(const char *rest);
    // The game holds no more of them: this one and all behind it are left out. Also for what is no line of a file.
    static void NoRoom(int limit, const char *what);       // a literal
    static void TellOfOthers();                            // when all is read: that there is more than was told
    static int GetNumBadLines() { return ms_numBadLines; } // since the start of the program

private:
    int m_fd;
    const char *m_path;
    const char *const *m_keywords;
    char m_text[LINE_SIZE]; // of the record
    int m_line = 0;
    int m_section = -1;
    int m_numSections = 0;
    CDataFile *m_outer;

    static void Tell(bool isForUser, const char *text);

    static CDataFile *ms_current;
    static int ms_numBadLines, ms_numTold;
};

// Names in a table that nothing in the city has. They are told in one line when this goes: a table may speak of more
// than its city uses.
class CUnknownNames {
public:
    CUnknownNames(const char *table, const char *kind) : m_table(table), m_kind(kind) {} // "vehicles"
    ~CUnknownNames();
    CUnknownNames(const CUnknownNames &) = delete;
    void Add(const char *name);

private:
    const char *const m_table, *const m_kind;
    std::vector<std::string> m_names;
};
