#pragma once

#include <cstring>

// A name of at most 8 characters as files and scripts store it. There it may fill its field without a zero; here one
// always follows.
struct CTextKey {
    static const int LENGTH = 8;
    char text[LENGTH + 1];

    CTextKey() : text{} {}
    CTextKey(const char *name) : text{} { strncpy(text, name, LENGTH); }
    CTextKey(const void *field, size_t size) : text{} { memcpy(text, field, size < LENGTH ? size : LENGTH); }

    operator const char *() const { return text; }
    bool operator==(const CTextKey &other) const { return strcmp(text, other.text) == 0; }
    bool EqualsIgnoringCase(const char *other) const { return strncasecmp(text, other, LENGTH) == 0; }
    // Names no other folder when it becomes part of a path.
    bool IsFileName() const { return text[0] && text[0] != '.' && !strpbrk(text, "/\\:"); }
    void ToLower() {
        for(char &c : text)
            if(c >= 'A' && c <= 'Z')
                c += 'a' - 'A';
    }
};
